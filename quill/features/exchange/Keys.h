#pragma once

#include <quill/core/Faults.h>
#include <quill/features/model/Fields.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/tarn/pmi/PMIEntities.h>

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

class VorUnitHierarchy;

// The keys of one feature's entity, as they are written and as they are read.

namespace quill::features {

inline constexpr char subTypeKey[] = "subtype";
inline constexpr char textInPlaneKey[] = "PMITextInPlane";

inline constexpr FaultKind exportWarning{VorFault::VorFEATURE_INVALID, VorFault::VorWARNING_SEVERITY,
                                         VorFault::VorEXPORT_CATEGORY};
inline constexpr FaultKind exportMessage{VorFault::VorFEATURE_INVALID, VorFault::VorMESSAGE_SEVERITY,
                                         VorFault::VorEXPORT_CATEGORY};
inline constexpr FaultKind importWarning{VorFault::VorFEATURE_INVALID, VorFault::VorWARNING_SEVERITY,
                                         VorFault::VorIMPORT_CATEGORY};
inline constexpr FaultKind importMessage{VorFault::VorFEATURE_INVALID, VorFault::VorMESSAGE_SEVERITY,
                                         VorFault::VorIMPORT_CATEGORY};

/// A word that the table lacks is empty.
JtString formatValue(Form form, const Value& value, Words words = {});
std::optional<Value> parseValue(Form form, const JtString& text, Words words = {});

/// What a part's features refer to lies in the part itself.
bool keepsPaths(const VorUnitHierarchy& node);

/// Where the paths of a part's features lead. A file has none of them, only the numbers of faces and edges.
class PartPaths {
  public:
    explicit PartPaths(VorUnitHierarchy& node) : _node(node) {}
    /// To another part, in which the number means something else. An assembly keeps such paths.
    bool leadAway(const PathText& path);

  private:
    VorUnitHierarchy& _node;
    std::unordered_map<JtString, bool> _known;
};

struct KeyWriter {
    VorUnitHierarchy& node;
    VorFeature& feature;
    std::vector<PMIKeyValue>& records;
    VorEntityList* faults;
    PartPaths& paths;
    bool keep = true; ///< false once a check has failed: the feature is left out

    void put(JtString key, JtString value, int hidden = 0);
    /// Those that are set.
    void write(const Values& values, Fields fields, const JtString& prefix = {});
    /// Warns of a value that its enumeration doesn't have.
    void reportWordless(const char* className, const char* key, int value);
    void writeFaces(const Faces& faces, const JtString& prefix);
    bool hasFaces(const Faces& faces); ///< that can be written
    /// False, with a warning, for what would be another face or edge in the file.
    bool canRefer(const PathText& path, int id);

    /// Fails a check: the class `has` "insufficient", "inconsistent" or "invalid" information.
    void refuse(const char* className, const char* has, const char* check, bool warns = true);
    void require(bool holds, const char* className, const char* check);
};

struct KeyReader {
    VorUnitHierarchy& node;
    VorFeature& feature;
    const PMIDataGeneric& entity;
    VorEntityList* faults;
    /// Indices in keys make all objects up to theirs. So many more may be made than the entity has keys.
    int spareObjects = 1024 + entity.numProperties();

    const JtString* find(const JtString& key) const;
    /// Nothing for a key that is absent, and with a fault for a value of another form.
    std::optional<Value> read(const char* key, Form form, Words words = {}) const;
    void read(Fields fields) const; ///< of the feature itself
    /// `element` is null for the feature's own.
    void readFaces(Faces& faces, const JtString& prefix, VorHoleElement* element) const;

    /// Sets the value whose key is `name`; false when `fields` has none such. The fault of a bad value says
    /// that it stood `where`, "for" or "on" the class. `part` is null for the feature's own values.
    bool take(Values& values, Fields fields, const JtString& name, const JtString& text, const char* where,
              VorEntity* part) const;
    /// The object of that index, made with those before it when the list is shorter; null past the limit.
    template <class Impl, class T> T* reach(std::vector<VorEntityPtr<T>>& list, int index) {
        const int known = int(list.size());
        if (index - known >= spareObjects) return nullptr;
        for (int i = known; i <= index; ++i, --spareObjects) addTo<T, Impl>(list);
        return list[index];
    }

    void fault(FaultKind kind, const std::string& message, VorEntity* first, const JtString& context = {},
               VorEntity* second = nullptr) const;
    void _reportUnrecognisedValue(const char* key, const JtString& text) const;
    /// `doing` is "Skipping" or "Ignoring".
    void reportUnrecognisedAttribute(const char* className, const char* doing, const JtString& name) const;
};

/// A key that goes on with "index].name" at some place.
struct IndexedKey {
    IndexedKey(const JtString& key, int indexAt);
    bool isClosed;
    int index = -1; ///< negative for what is no index
    JtString name;
};

// What the classes have besides their fields

void _writeCommonFeatureAttributes(KeyWriter& out);
void _readCommonFeatureAttributes(KeyReader& in);

void _writeDatumAttributes(KeyWriter& out);
void _readDatumAttributes(KeyReader& in);
void _writeDiscreteJoinAttributes(KeyWriter& out);
void _readDiscreteJoinAttributes(KeyReader& in);

void _writeHoleFeatureAttributes(KeyWriter& out);
bool _readHoleFeatureAttributes(KeyReader& in); ///< false when its elements are not known

void _writeThreadedFeatureAttributes(KeyWriter& out);
void _readThreadedFeatureAttributes(KeyReader& in);
/// `holeTaperAngle` is not above 0 when there is none to compare with.
void _writeThreadAttributes(KeyWriter& out, const VorThread& thread, const JtString& prefix,
                            double holeTaperAngle, bool internal);
void _readThreadAttribute(KeyReader& in, VorThread& thread, const JtString& name, const JtString& text);
/// The same for one of several. False when the key can't name one.
bool readListedThreadAttribute(KeyReader& in, Threads& threads, const IndexedKey& key, const JtString& text);

} // namespace quill::features
