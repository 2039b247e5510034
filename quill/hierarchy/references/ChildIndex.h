#pragma once

#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <span>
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

/// What may tell a place by itself. Another one with the same identifier of an item holds the same item.
inline constexpr VorHierarchy::VorRefIdType idsOfPlace[] = {
    VorHierarchy::VorITEM_REFID_NAME, VorHierarchy::VorINST_CLONE_PDM, VorHierarchy::VorINST_REFID_PDM,
    VorHierarchy::VorINST_REFID_CAD};
inline constexpr VorHierarchy::VorRefIdType idsOfItem[] = {VorHierarchy::VorITEM_REFID_PDM,
                                                           VorHierarchy::VorITEM_REFID_CAD};

/// Kinds of identifiers, one bit each
using Types = unsigned;
constexpr Types bitOf(int type) { return 1u << type; }
inline constexpr Types allTypes = ~0u;
/// Those that any path can hold. The others only follow certain ones.
inline constexpr Types usualTypes =
    allTypes & ~bitOf(VorHierarchy::VorINST_CSID_SUBSET) & ~bitOf(VorHierarchy::VorINST_CSID_MEMBER);

/// Whether they have one of these identifiers in common, or only others; undecided where either has none.
std::optional<bool> agree(const _VorReferenceLink& link, VorHierarchy& node,
                          std::span<const VorHierarchy::VorRefIdType> types);
/// Whether other systems call the place that the link means by other identifiers, and by none of its own:
/// siblings may share all the rest.
bool meansAnotherPlace(const _VorReferenceLink& link, VorHierarchy& node);
/// Whether the node has nothing in common with what the link means but the number of a place. Each assembly
/// may count its own from 1 up.
bool sharesOnlyNumber(const _VorReferenceLink& link, VorHierarchy& node);

/// Of several nodes the one that has most identifiers of a link; none when another has as many.
class Likeliest {
  public:
    explicit Likeliest(const _VorReferenceLink& link) : _link(link) {}
    void compare(VorHierarchy& node);
    VorHierarchy* node() const { return _node; }
    const _VorReferenceLink& link() const { return _link; }

  private:
    const _VorReferenceLink& _link;
    VorHierarchy* _node = nullptr;
    int _most = 0;
};

/// What a path may call the node by. Where a file places an item first, the node has the identifiers of the
/// item; at the other places it is an instance.
const JtString& idInPath(VorHierarchy& node, _VorReferenceLink::RefIdType type);
bool isOfItem(_VorReferenceLink::RefIdType type); ///< which stands in the item's own file
/// Whether it may have one that only a file says which was not read.
bool isIdUnread(VorHierarchy& node, _VorReferenceLink::RefIdType type);

/// Finds the children of one assembly by what names them. There is a table for each kind of identifier that
/// somebody has asked for; it follows every child that comes, goes or gets another identifier.
class ChildIndex {
  public:
    using Type = _VorReferenceLink::RefIdType;

    explicit ChildIndex(const _VorAssembly& parent) : _parent(parent) {}

    /// The first child that has all identifiers of the link, or all of these types
    VorHierarchy* find(const _VorReferenceLink& link, Types types = allTypes);
    VorHierarchy* find(Type type, const JtString& id); ///< the first with that identifier
    /// The same, or else one that has the surest of them: a path may have been written before the child got
    /// its other ones.
    VorHierarchy* findLikely(const _VorReferenceLink& link);
    /// Those that have this identifier of its link
    void compare(Likeliest& likeliest, Type type);
    /// Whether no other child has all of these identifiers of it.
    bool tells(_VorHierarchy& child, Types types);
    /// Assemblies, and instances of such.
    const std::map<unsigned, VorHierarchy*>& childrenWithChildren();
    /// The first other child with the same name, version and id; null when there is none.
    VorHierarchy* namesakeOf(_VorHierarchy& child);

    /// Gives ids to all children that have none, in their order. So they are the same whoever asks first, and
    /// again when a host builds the same assembly anew.
    void nameAll();
    int takeFreeNumber(const JtString& name); ///< the lowest that no child of the name has had

    void add(_VorHierarchy& child);
    void remove(_VorHierarchy& child); ///< while it still has its place and its identifiers

  private:
    using Table = std::map<std::pair<JtString, unsigned>, VorHierarchy*>;       // by identifier and rank
    using Ids = std::array<const JtString*, _VorReferenceLink::refIdTypes + 1>; // by type; null where unknown
    Table& table(Type type);
    static Ids idsOf(_VorHierarchy& child, Types types);
    template <class F> VorHierarchy* findWith(const Ids& ids, F&& suits);
    void noteHolder(_VorHierarchy& child);

    const _VorAssembly& _parent;
    std::unique_ptr<Table> _tables[_VorReferenceLink::refIdTypes];
    std::map<unsigned, _VorHierarchy*> _withoutId; // by rank; they get one once somebody asks for names
    std::unique_ptr<std::map<unsigned, VorHierarchy*>> _holders;
    struct Taken {
        int next = 0;
        std::unique_ptr<std::unordered_set<int>> above; // that
    };
    void noteNumber(const _VorHierarchy& child);
    std::unique_ptr<std::unordered_map<JtString, Taken>> _taken; // by name
};

} // namespace quill
