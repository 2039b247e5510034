#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/core/entities/Observers.h>
#include <quill/hierarchy/VorReferenceSet.h>
#include <quill/hierarchy/VorReferenceSetManager.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <map>
#include <span>
#include <unordered_map>
#include <vector>

class VorHierarchy;
class _VorHierarchy;

class _VorReferenceSet : public VorReferenceSet, public _VorObservingEntity {
  public:
    _VorReferenceSet(VorAssembly& context, const JtString& name);
    ~_VorReferenceSet() override;

    VorAssembly* node() const override;
    VorString name() const override;
    int setIsModelSet(bool trueFalse) override;
    int isModelSet() const override;
    int numMembers() const override;
    int member(int index, VorPart*& part, DataHint& hint) const override;
    VorEntity* member(int index) const override;
    int add(VorPart* part, DataHint dataset) override;
    int add(VorEntity* entity) override;
    int remove(int index, int number) override;
    int remove(VorEntity* entity) override;
    int find(VorEntity* entity) const override;

    void notify(VorEntity* subject, int event) override;
    VorEntity* entity() override { return this; }

    const JtString& nameText() const { return _name; }
    const VorAssembly* context() const { return &_context; }
    bool isModel() const;

    // Import makes a set in steps: its name, its members as text, its tags; once the assembly has all its
    // children the text is resolved.
    void setImportedMembers(const JtString& text, const JtString& places = {}) {
        _importedMembers = text;
        _importedPlaces = places;
    }
    int addTag(const JtString& tag);
    int addMember(VorEntity* entity, DataHint hint = VorNOHINT); ///< without a look at it
    void letGo(const VorEntity& entity);
    bool isInContext(VorEntity& entity) const; ///< a member may have moved since it was added
    /// What has replaced a member in the assembly becomes one, too.
    void takeIn(VorPart& next, const VorPart& old);
    struct Member {
        VorEntity* entity; // a part, a wire or reference geometry
        _VorSubjectEntity* subject;
        VorPart* part; // null for the others
        DataHint hint;
        bool isInherited; // until a host adds it
    };
    struct EntityOf {
        const VorEntity* operator()(const Member& member) const { return member.entity; }
    };
    using Members = quill::FindableList<Member, EntityOf>;
    const Members& members() const { return _members; } ///< those that were read, without reading more
    /// Of all sets that an assembly had in a file
    static void resolveImportedMembers(std::span<_VorReferenceSet* const> sets, VorEntityList* faults);

    class PartsBelow;                                   // the assembly
    JtString memberText(const PartsBelow& parts) const; ///< what a file says of the members
    /// The members with versions and ids, "bolt.part;0;3:,bolt.part;0;7:"; empty when names tell them all.
    /// Other readers go by the names alone.
    JtString placeText(const PartsBelow& parts) const;
    /// Members that wouldn't come back, or as other parts
    void reportLeft(const PartsBelow& parts, VorEntityList* faults) const;
    const std::vector<JtString>& tags() const { return _tags; }

  private:
    int addChecked(VorEntity* entity, DataHint hint, bool derive);
    void readGeometry() const; ///< reference geometry joins the set as the assembly's PMI is read
    VorPart* partAt(const JtString& place) const;
    void importMembers(const PartsBelow& parts, VorEntityList* faults);
    void importMember(const JtString& text, const JtString& place, std::size_t left, const PartsBelow& parts,
                      VorEntityList* faults);
    void removeAt(std::size_t index);

    VorAssembly& _context;
    const JtString _name;
    Members _members;
    bool _hasInherited = false;
    std::vector<JtString> _tags;
    JtString _importedMembers, _importedPlaces;
};

class _VorReferenceSetManager : public VorReferenceSetManager {
  public:
    ~_VorReferenceSetManager() override;
    static _VorReferenceSetManager* instance(); ///< null while the library is stopped

    VorReferenceSet* createReferenceSet(VorAssembly* context, const VorString& name) override;
    int destroy(VorReferenceSet* pSet) override;
    int numReferenceSets(VorAssembly* context) override;
    VorReferenceSet* getReferenceSet(int index, VorAssembly* context) override;
    int findReferenceSet(VorReferenceSet* refSet, int& index, VorAssembly* context) override;
    int findReferenceSets(const VorString& name, VorEntityList*& locatedSets, VorAssembly* context) override;
    int findModelSets(VorEntityList*& modelSets, VorAssembly* context) override;
    int findMember(VorEntity* entity, VorEntityList*& locatedSets) override;

    bool has(const _VorReferenceSet* set) const; ///< it may be gone
    /// By the exact name. False when there is none.
    bool findByName(const VorHierarchy* context, const JtString& name, VorReferenceSet*& set) const;
    static bool isGoodName(const JtString& name);
    bool isNameInUse(const VorHierarchy* context,
                     const JtString& name) const; ///< whatever the case of its letters
    _VorReferenceSet* findModelSet(const VorHierarchy* context) const;
    void noteModelSet(_VorReferenceSet& set); ///< that it became one, or no longer is

    /// Writes the sets of an assembly onto its core node. Other nodes have none.
    void exportReferenceSets(VorHierarchy* node, VorEntityList* faults = nullptr);

  private:
    using Sets = quill::FindableList<_VorReferenceSet*, quill::ByEntity>;
    struct Group {
        Sets sets;
        std::unordered_map<JtString, Sets> byName; // in capitals
        std::map<long, _VorReferenceSet*> models;  // by age
    };
    static std::array<const VorHierarchy*, 2> groupsOf(const _VorReferenceSet& set);
    const Group& groupOf(const VorHierarchy* context) const; ///< all sets for null
    const Sets& setsOf(const VorHierarchy* context) const { return groupOf(context).sets; }
    /// Whatever the case of its letters: one at most, or those of all assemblies for null.
    const Sets& setsNamed(const VorHierarchy* context, const JtString& name) const;
    static void remove(Sets& sets, const _VorReferenceSet& set);

    std::unordered_map<const VorHierarchy*, Group> _groups;
};

namespace quill {
inline constexpr char membersOfSetKey[] = "MEMBERS_OF_REFSET"; ///< and the number of the set

/// The sets that hold it, the oldest first; null when there are none.
VorEntityPtr<VorEntityList> setsThatHold(VorEntity& member);
void leaveSets(VorEntity& member); ///< as it leaves their assembly
/// The next edition of a part in an assembly takes its place in the sets of that.
void joinSetsOf(const VorAssembly& context, VorHierarchy& old, VorHierarchy& next);
/// What a file says on a wire or on reference geometry: the sets that hold it, of that context or of all.
JtString referenceSetNames(VorEntity& member, const VorHierarchy* context = nullptr);
} // namespace quill
