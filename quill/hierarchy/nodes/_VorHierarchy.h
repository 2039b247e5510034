#pragma once

#include <quill/attributes/_VorAttribList.h>
#include <quill/attributes/properties/_VorPropTable.h>
#include <quill/core/entities/Observers.h>
#include <quill/core/text/SharedText.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <vector>

class JtAttribute;
class JtNode;
class JtPropAtom;
class JtStorageLocation;
class KivMetaDataNode;
class VorCrosshatchPattern;
class VorReference;
class _VorImageStamp;
class _VorAssembly;
class _VorUnitHierarchy;
namespace quill {
class NodePatterns;
class PlacedAttributes;
} // namespace quill

/// What every assembly, part and instance holds. The operations of VorHierarchy work on it; those here are
/// the library's own: nothing journals them.
class _VorHierarchy : public _VorSubjectEntity {
  public:
    /// The block of an assembly, part or instance; null for anything else.
    static _VorHierarchy* cast(const VorHierarchy* node) { return node ? &node->_block : nullptr; }

    // What a node is

    VorHierarchy& node() const { return _node; }
    VorEntity::TypeID type() const { return _type; }    ///< VorASSEMBLY, VorPART or VorINSTANCE
    _VorUnitHierarchy* units() const { return _units; } ///< null for an instance
    VorHierarchy* parentNode() const { return _parent; }
    /// The rank rises along the children of the parent, with gaps.
    void setParentNode(VorHierarchy* parent, unsigned rank = 0);
    unsigned rank() const { return _rank; }
    VorHierarchy* getRoot() const;

    /// Run once by the creators. 0 when the id is taken.
    int init(const JtString& name, int version, int instId, bool registerId);
    const JtString& nameText() const; ///< without a copy; for an instance without a name its original's
    const quill::SharedText& sharedName() const { return _name; } ///< its own
    void registerAgain();            ///< a node that outlived a stop of the library, after the new start
    int getInitialId(int& id) const; ///< the id given at first or by setId, 0 when it was issued
    /// By which texts and files tell it from siblings of its name: its id, unless one of them had that first.
    /// A node without an id gets one for it.
    int number();
    std::optional<int> knownNumber() const { ///< without issuing one
        return _idState == none || _name.empty() ? std::nullopt : std::optional(_number);
    }
    bool issueId();      ///< unless it has one; to all siblings, in their order
    bool issueIdAlone(); ///< to a node that has none
    /// For a child that has come, or has another name or id. Its number is the wanted one, which is its id,
    /// or the next free one if a sibling has that. In older files one of another version may have it too.
    void tellFromSiblings(int wanted, bool isFromFile = false);
    void tellFromSiblings(bool isFromFile = false) { tellFromSiblings(_id, isFromFile); }
    void renumber(int number);                   ///< whoever else has it
    void takeNumberOf(const _VorHierarchy& old); ///< in the place of that node
    const JtString& _getJtFullName(); ///< "bracket.part;0;3:", which names the node among its siblings
    /// Composes that name, or without an id its beginning, "bracket.part;0".
    void composeJtName(JtString& text, std::optional<int> id = {}, bool ofItem = false) const;

    /// The name of an assembly or part itself. After an import its usual name is that of its first place,
    /// which paths in files use; this one names its file and goes back into it. A new name takes the place of
    /// both.
    const JtString& itemName() const;
    bool hasItemName() const { return rare().itemName; }
    void setItemName(const JtString& name);
    /// Content that is still in a file may refer to this node by its names and its place. Paths follow their
    /// nodes once they have found them.
    void loadWhatNames();

    // While an import runs, what a renamed node is called in the file comes back at times
    struct Names;
    Names names() const;
    void swapNames(Names& others);
    void loadBeforeRenaming(); ///< what finds the node by its names, and what it holds

    const JtString& _getReferenceId(VorHierarchy::VorRefIdType idType); ///< empty when it has none
    int addRefIdProp(VorProperty* prop, VorHierarchy::VorRefIdType idType);
    void takePlaceIdsOf(const _VorHierarchy& old); ///< those of which it has none
    /// Before the node, which stands nowhere, takes the place of an instance: all names and ids are those of
    /// the place then. Its own name goes on naming its file.
    void goByPlace(const _VorHierarchy& place);
    /// How often any node has come, gone, moved or got another identifier. What was found out about a
    /// structure is as good as new while this stays.
    static std::size_t numChanges;
    static std::size_t numRenamings; ///< of these; where nodes stand is the same after them
    /// The change by which the node last left a place, or an instance of it did; 0 without any.
    std::size_t lastMove() const { return _lastMove; }
    static std::size_t lastMoveOfAny;
    void noteMove() { _lastMove = lastMoveOfAny = ++numChanges; }
    /// Whether a property with that key holds such an identifier.
    static bool refIdTypeOf(const JtString& key, VorHierarchy::VorRefIdType& idType);
    int numRefIdProps() const;
    int numInstanceRefIdProps() const; ///< of those the ones that belong to an occurrence

    /// Finds a node by the CAD ids from the root down; the reference, if any, gets the nodes of the way.
    static int _getVorNodeByCadIdPath2(VorHierarchy* root, const JtString& path, VorHierarchy*& node,
                                       VorReference* reference);
    /// The occurrence path of a chain of nodes, root first.
    static int _generateNGID(VorEntityList* path, JtString& text);

    VorPoint* getBBoxMin() const { return rare().bboxMin; }
    VorPoint* getBBoxMax() const { return rare().bboxMax; }

    const _VorPropTable& properties() const { return _properties; }
    _VorPropTable& properties() { return _properties; }
    const _VorAttribList& attributes() const { return _attributes; }
    int replaceAttributes(VorEntity::TypeID type, VorAttrib* attrib); ///< null only removes those of the type

    // What import keeps on a node so that export can write it back

    const JtString& getJtNameProperty() const { return rare().jtNameProperty; }
    void setJtNameProperty(const JtString& text) {
        makeRare().jtNameProperty = text;
        ++numChanges;
    }
    /// What references in the file of the node call it by, where its place has got another name since that
    /// was written.
    const JtString& nameInOwnFile() const { return rare().nameInOwnFile; }
    void setNameInOwnFile(const JtString& text) {
        if (text == rare().nameInOwnFile || (text == getJtNameProperty() && nameInOwnFile().empty())) return;
        makeRare().nameInOwnFile = text;
        ++numChanges;
    }
    int setJtFileVersion(int major, int minor);
    /// The file that the node came from: as it was opened, and as the file above it names it.
    void setImportedFilename(const Jt::SharedPtr<JtStorageLocation>& file, const JtString& belowParent);
    /// Where that file lies, whatever the host has called it since; null when the node came from none, or
    /// from one that begins with another node.
    const Jt::SharedPtr<JtStorageLocation>& source() const;
    /// The file that the node came from, with others or by itself.
    const Jt::SharedPtr<JtStorageLocation>& sourceOfAll() const { return rare().source; }
    void setSourceOfAll(const Jt::SharedPtr<JtStorageLocation>& file);
    /// The name of the node's file in an export that goes by such names; empty when it has none. What an
    /// import found never leads back to the source.
    JtString customFilename(bool isRoot) const;
    bool isFilenameImported() const { return !rare().belowParent.empty(); }
    void setImportedBBox(VorPoint* min, VorPoint* max);
    bool isBBoxImported() const {
        return rare().isBBoxImported;
    } ///< then it may not fit the content any more

    /// Core attributes without a class of the interface. Kind 1 belongs to the shared node, kind 2 to the
    /// node itself.
    int addCoreAttribute(JtAttribute* attribute, int kind);
    int getSharedCoreAttribute(int index, JtAttribute*& attribute) const;
    int getNodeCoreAttribute(int index, JtAttribute*& attribute) const;
    int numCoreAttributes(int kind) const;
    int removeCoreAttribute(int index, int kind);
    int addUnknownProperty(JtPropAtom* key, JtPropAtom* value, bool shared);
    int getUnknownProperty(int index, JtPropAtom*& key, JtPropAtom*& value, bool shared) const;
    int numUnknownProperties(bool shared) const;
    int removeUnknownProperty(int index, bool shared);

    /// The patterns that the node's materials and sections use, each with a name of its own
    int addCrosshatchPattern(VorCrosshatchPattern* pattern);
    bool freePatternName(const JtString& name); ///< false while something uses a pattern of that name
    int getCrosshatchPattern(const VorString& name, VorCrosshatchPattern*& pattern) const;
    int importCrosshatchPatterns(JtNode* coreNode);
    void givePatternsToMaterials();
    const quill::NodePatterns& patterns() const;
    quill::NodePatterns& makePatterns();

    // Export: each step writes onto core nodes and goes on after a failure, which it reports as a fault

    void applyProperties(VorEntityList* faults); ///< onto the node's own core node
    void applyInstProperties(JtNode* coreInstance, VorEntityList* faults);
    void applyAttributes(JtNode* coreNode,
                         VorEntityList* faults);       ///< those of this place, or handed down to it
    void applySharedAttributes(VorEntityList* faults); ///< onto the assembly's own core node
    /// The core attribute with what a file has beside its own values. All holders share it, unless this one
    /// has something of its own to say.
    Jt::SharedPtr<JtAttribute> coreForFile(VorAttrib& attribute, VorEntityList* faults);
    static void applyPattern(VorMaterial& material);
    static void applyStamp(_VorImageStamp& stamp, VorEntityList* faults);
    static void markKeptAttribute(const JtAttribute& kept); ///< of a shared node
    bool hasNodeAttributes() const; ///< whether a core node of its own is needed to hold them

  protected:
    _VorHierarchy(VorHierarchy& node, VorEntity::TypeID type, _VorUnitHierarchy* units);
    ~_VorHierarchy();

  private:
    friend class VorHierarchy;
    const JtString& ownName() const { return _name.text(); }
    void setOwnName(const JtString& name);
    void releaseId();
    void unregisterNames();
    void setNumber(int number);
    bool hasNamesake(bool ofVersion);
    void beforeRenaming(); ///< or any other change of what names the node
    void afterRenaming();
    void finishRenaming();
    int appendAttribute(VorAttrib* attrib);
    int removeAttribute(VorAttrib* attrib);
    void removeAttributes(VorEntity::TypeID type);

    template <class F> void forEachProperty(F&& call) const;
    bool isReserved(const JtString& key) const;
    void applyCrosshatchPatterns(JtNode& coreNode, VorEntityList* faults);
    void applyInherited(JtNode& coreNode, VorEntityList* faults);
    void place(VorAttrib& attribute, quill::PlacedAttributes& placing, VorEntityList* faults);
    bool placesAssembly() const;
    const _VorHierarchy* ownerOfFile() const; ///< the node itself, or what an instance places; may be null

    VorHierarchy& _node;
    _VorUnitHierarchy* const _units;
    VorHierarchy* _parent = nullptr;
    const VorEntity::TypeID _type;
    int _version = 0;
    enum IdState : char { none, given, issued } _idState = none;
    unsigned _rank = 0; // among its siblings
    int _id = 0;
    int _initialId = 0;
    int _number = 0;
    short _jtMajor = -1, _jtMinor = -1;
    std::size_t _lastMove = 0;

    quill::SharedText _name; // most instances have that of their original
    JtString _fullName;      // made on demand
    VorEntityPtr<VorClientData> _clientData;

    _VorPropTable _properties;
    _VorAttribList _attributes;

    struct UnknownProperty {
        Jt::SharedPtr<JtPropAtom> key, value;
    };
    // What most instances have none of; structures may have millions of them.
    struct Rare {
        JtString jtNameProperty, nameInOwnFile, jtFilename;
        VorEntityPtr<VorProperty> itemName; // which hosts may ask for; no file has it
        JtString belowParent;               // while the file name is the import's
        Jt::SharedPtr<JtStorageLocation> source;
        bool beginsSource = false;
        bool isBBoxImported = false;
        VorEntityPtr<VorPoint> bboxMin, bboxMax;
        std::array<VorEntityPtr<VorProperty>, 7> referenceIds;
        std::unique_ptr<quill::NodePatterns> patterns;
        std::vector<Jt::SharedPtr<JtAttribute>> coreAttributes[2]; // of the shared node, of the node itself
        std::vector<UnknownProperty> unknownProperties[2];         // of the node, of its occurrence
    };
    const Rare& rare() const;
    Rare& makeRare();
    std::unique_ptr<Rare> _rare;
};

struct _VorHierarchy::Names {
    JtString name;
    int id = 0, number = 0;
    IdState idState = none;
};
