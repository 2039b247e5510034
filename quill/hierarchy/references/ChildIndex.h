#pragma once

#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <map>
#include <memory>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

class _VorAssembly;
class _VorHierarchy;

namespace quill {

/// What a link is looked up by, the surest first.
inline constexpr VorHierarchy::VorRefIdType searchOrder[] = {
    VorHierarchy::VorINST_CLONE_PDM,   VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorINST_REFID_PDM,
    VorHierarchy::VorITEM_REFID_CAD,   VorHierarchy::VorINST_REFID_CAD, VorHierarchy::VorINST_CSID_SUBSET,
    VorHierarchy::VorINST_CSID_MEMBER, VorHierarchy::VorITEM_REFID_NAME};

/// What other systems call a place by, whatever its name is
inline constexpr VorHierarchy::VorRefIdType lastingIds[] = {
    VorHierarchy::VorINST_CLONE_PDM, VorHierarchy::VorINST_REFID_PDM, VorHierarchy::VorINST_REFID_CAD};

/// Other systems may count the places of each assembly from 1. So a number says something only beside a name.
bool isMereNumber(const JtString& id);
/// Whether it has the name that the link says, if any, with whatever id.
bool mayHaveName(const _VorReferenceLink& link, const VorHierarchy& node);

/// Kinds of identifiers, one bit each
using Types = unsigned;
constexpr Types bitOf(int type) { return 1u << type; }

/// What a path may call the node by. Where a file places an item first, the node has the identifiers of the
/// item; at the other places it is an instance.
const JtString& idInPath(VorHierarchy& node, _VorReferenceLink::RefIdType type);
/// Whether it may have one that only a file says which was not read.
bool isIdUnread(VorHierarchy& node, _VorReferenceLink::RefIdType type);

/// Finds the children of one assembly by what names them. There is a table for each kind of identifier that
/// somebody has asked for; it follows every child that comes, goes or gets another identifier.
class ChildIndex {
  public:
    using Type = _VorReferenceLink::RefIdType;

    explicit ChildIndex(const _VorAssembly& parent) : _parent(parent) {}

    /// The child that the link means: the one with its lasting id, else with its name, kind and id, else the
    /// only one of its item.
    VorHierarchy* find(const _VorReferenceLink& link);
    VorHierarchy* findByNumber(const _VorReferenceLink& link); ///< whatever it is called
    VorHierarchy* findNamed(const JtString& name);             ///< the first with that name, kind and id
    /// Whether one of these identifiers tells the child from all others.
    bool tells(_VorHierarchy& child, Types types);
    /// Whether another child has the same name, kind and id, and the version too if that is asked.
    bool hasNamesake(_VorHierarchy& child, bool ofVersion);

    /// Gives ids to all children that have none, in their order. So they are the same whoever asks first, and
    /// again when a host builds the same assembly anew.
    void nameAll();
    int takeFreeNumber(const JtString& name); ///< the lowest that no child of the name has had

    void add(_VorHierarchy& child);
    void remove(_VorHierarchy& child); ///< while it still has its place and its identifiers

  private:
    using Key = std::tuple<JtString, JtString, unsigned>; // identifier, name beside a mere number, and rank
    using Table = std::map<Key, VorHierarchy*>;
    static Key keyOf(Type type, const _VorHierarchy& child, const JtString& id);
    Table& table(Type type);
    /// The first that have this identifier, whatever their version is. Mere numbers may ask for a name, too.
    std::vector<VorHierarchy*> having(Type type, const JtString& id, std::size_t most = -1,
                                      const JtString& called = {});
    VorHierarchy* findOnly(Type type, const _VorReferenceLink& link, bool isNamed = true);
    bool meansAnotherPlace(const _VorReferenceLink& link, VorHierarchy& child);

    const _VorAssembly& _parent;
    std::unique_ptr<Table> _tables[_VorReferenceLink::refIdTypes];
    std::map<unsigned, _VorHierarchy*> _withoutId; // by rank; they get one once somebody asks for names
    struct Taken {
        int next = 0;
        std::unique_ptr<std::unordered_set<int>> above; // that
    };
    void noteNumber(const _VorHierarchy& child);
    std::unique_ptr<std::unordered_map<JtString, Taken>> _taken; // by name
};

} // namespace quill
