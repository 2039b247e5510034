#include <quill/hierarchy/references/Heirs.h>

#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/AwaitedNames.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/FormerNames.h>
#include <quill/hierarchy/references/NodeWay.h>

#include <algorithm>
#include <iterator>
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace quill {
namespace {

struct LinkTo : _VorReferenceLink {
    explicit LinkTo(VorHierarchy* node) { setNode(node); }
};

/// The children of an assembly, each with the one that it corresponds to in the next edition.
class Counterparts {
  public:
    Counterparts(const _VorAssembly& old, const _VorAssembly& next) {
        match(old, next, [](_VorHierarchy& child) { return child.nameText(); });
        match(old, next, [](_VorHierarchy& child) { return child.itemName(); });
        matchByFormerNames(old, next);
    }
    VorHierarchy* of(VorHierarchy* child) const {
        const auto found = _next.find(child);
        return found == _next.end() ? nullptr : found->second;
    }

  private:
    struct Namesakes {
        std::vector<VorHierarchy*> old, next;
    };

    /// Those that other systems know by the same identifier, then those with all identifiers of each other,
    /// and the rest in their order, if there are as many.
    template <class F> void match(const _VorAssembly& old, const _VorAssembly& next, F&& nameOf) {
        std::unordered_map<JtString, Namesakes> byName;
        const auto add = [&](const _VorAssembly& assembly, std::vector<VorHierarchy*> Namesakes::*list) {
            for (VorEntity* entity : assembly.children()) {
                VorHierarchy* const child = static_cast<VorHierarchy*>(entity);
                (byName[nameOf(*_VorHierarchy::cast(child))].*list).push_back(child);
            }
        };
        add(old, &Namesakes::old), add(next, &Namesakes::next);
        for (auto& [name, namesakes] : byName) {
            leaveOpen(namesakes);
            for (const auto type : searchOrder)
                if (usualTypes & bitOf(type) && type != VorHierarchy::VorITEM_REFID_NAME)
                    matchBy(type, namesakes);
            if (namesakes.next.empty()) continue;
            matchByNumbers(next, namesakes);
            if (namesakes.old.size() == namesakes.next.size())
                for (std::size_t i = 0; i < namesakes.old.size(); ++i)
                    pair(namesakes.old[i], namesakes.next[i]);
        }
    }

    /// It may have been changed alone, and remembers what it called its children before.
    void matchByFormerNames(const _VorAssembly& old, const _VorAssembly& next) {
        std::unordered_map<JtString, VorHierarchy*> byName; // null where several had it
        for (VorEntity* entity : next.children()) {
            VorHierarchy* const child = static_cast<VorHierarchy*>(entity);
            if (_taken.contains(child)) continue;
            for (const PathIds& ids : formerNames(*_VorHierarchy::cast(child)))
                if (const auto [known, isNew] = byName.emplace(ids[VorHierarchy::VorITEM_REFID_NAME], child);
                    !isNew && known->second != child)
                    known->second = nullptr;
        }
        if (byName.empty()) return;
        for (VorEntity* entity : old.children()) {
            VorHierarchy* const child = static_cast<VorHierarchy*>(entity);
            const auto found = byName.find(idInPath(*child, VorHierarchy::VorITEM_REFID_NAME));
            if (found == byName.end() || !found->second || _next.contains(child)) continue;
            if (wasCalled(*_VorHierarchy::cast(found->second), LinkTo(child))) pair(child, found->second);
        }
    }

    void leaveOpen(Namesakes& namesakes) const {
        std::erase_if(namesakes.old, [&](VorHierarchy* child) { return _next.contains(child); });
        std::erase_if(namesakes.next, [&](VorHierarchy* child) { return _taken.contains(child); });
    }

    /// Copies of one item share some of them.
    void matchBy(_VorReferenceLink::RefIdType type, Namesakes& namesakes) {
        if (namesakes.old.empty() || namesakes.next.empty()) return;
        const auto byId = [&](const std::vector<VorHierarchy*>& children) {
            std::unordered_map<JtString, VorHierarchy*> nodes;
            for (VorHierarchy* child : children)
                if (const JtString& id = idInPath(*child, type); !id.empty())
                    if (const auto [known, isNew] = nodes.emplace(id, child); !isNew) known->second = nullptr;
            return nodes;
        };
        const auto old = byId(namesakes.old);
        if (old.empty()) return;
        for (const auto& [id, next] : byId(namesakes.next))
            if (const auto child = old.find(id); next && child != old.end() && child->second)
                pair(child->second, next);
        leaveOpen(namesakes);
    }

    /// Where the library has chosen them anew, some agree by chance.
    void matchByNumbers(const _VorAssembly& next, Namesakes& namesakes) {
        const auto isIssued = [](VorHierarchy* node) {
            const _VorHierarchy& child = *_VorHierarchy::cast(node);
            return !child.hasGivenId() && !child.isInFile();
        };
        if (std::ranges::any_of(namesakes.next, isIssued)) return;
        std::vector<std::pair<VorHierarchy*, VorHierarchy*>> twins;
        for (VorHierarchy* child : namesakes.old)
            if (VorHierarchy* const twin = next.childIndex().find(LinkTo(child));
                twin && !_taken.contains(twin))
                twins.emplace_back(child, twin);
        const bool areChosen = std::ranges::any_of(namesakes.next, [](VorHierarchy* child) {
            int given = 0;
            return _VorHierarchy::cast(child)->getInitialId(given) &&
                   _VorHierarchy::cast(child)->knownId() != given;
        });
        if (areChosen && twins.size() < namesakes.old.size() && namesakes.old.size() == namesakes.next.size())
            return;
        for (const auto& [child, twin] : twins) pair(child, twin);
        leaveOpen(namesakes);
    }

    bool pair(VorHierarchy* child, VorHierarchy* next) {
        return _taken.insert(next).second && _next.emplace(child, next).second;
    }

    std::unordered_map<const VorHierarchy*, VorHierarchy*> _next;
    std::unordered_set<const VorHierarchy*> _taken;
};

/// The link of the path that names the first of these nodes
int findFirst(const _VorReference& path, const NodeWay& way) {
    for (const VorHierarchy* node : way)
        for (int i = 0; i < path.numLinks(); ++i)
            if (path.link(i).node() == node) return i;
    return path.numLinks() - 1;
}

/// Whether it names no place of the assembly just before the node, and may go through any of them.
bool comesFromAnyPlace(const _VorReference& path, const VorHierarchy& node) {
    const long assembly = _VorReferenceLink::numberOf(parentOf(&node));
    for (int i = 0; i < path.numLinks(); ++i)
        if (path.link(i).node() == &node && (i == 0 || path.link(i - 1).placed() != assembly)) return true;
    return false;
}

/// The references that may lead through that place. Those to nodes which were moved there need not name it,
/// if it is the first one of the assembly.
std::vector<_VorReference*> referencesThrough(VorHierarchy& place) {
    constexpr std::size_t few = 1000; // in which they are found sooner than among all that were moved
    std::vector<_VorReference*> paths = _VorReferenceLink::referencesBy(place);
    if (firstPlace(*placedAt(&place), &place) != &place) return paths;
    std::vector<const VorHierarchy*> below{placedAt(&place)};
    for (std::size_t next = 0; next < below.size() && below.size() < few; ++next)
        if (const _VorAssembly* assembly = _VorAssembly::cast(below[next]))
            for (VorEntity* entity : assembly->children()) {
                const VorHierarchy* const child = static_cast<VorHierarchy*>(entity);
                for (_VorReference* path : _VorReferenceLink::referencesBy(*child))
                    if (comesFromAnyPlace(*path, *child)) paths.push_back(path);
                below.push_back(placedAt(child));
            }
    if (below.size() >= few)
        std::ranges::copy(_VorReferenceLink::referencesByMoved(), std::back_inserter(paths));
    // In an order that every run has: nodes get their ids in it.
    std::unordered_set<const _VorReference*> seen;
    std::erase_if(paths, [&](const _VorReference* path) { return !seen.insert(path).second; });
    return paths;
}

bool hasNameAlone(VorHierarchy& child) {
    const _VorAssembly& parent = *_VorAssembly::cast(_VorHierarchy::cast(&child)->parentNode());
    return parent.childIndex().findOnly(_VorHierarchy::cast(&child)->_getJtFullName());
}

class Succession {
  public:
    Succession(VorHierarchy& old, VorHierarchy& next) : _old(old), _next(next) {}

    void handOn() {
        while (_VorAssembly* const unread = findUnread()) readFileOf(*unread);
    }

  private:
    /// Hands them on, unless there is a file to read first, which may also change references.
    _VorAssembly* findUnread() {
        struct Heir {
            _VorReference* of;
            int firstNew;
            std::unique_ptr<_VorReference> path;
        };
        std::vector<Heir> heirs;
        _counterparts.clear();
        for (_VorReference* path : referencesThrough(_old)) {
            if (const NodeWay way = wayThrough(_old, *path); !way.empty())
                heirs.push_back({path, findFirst(*path, way), heirOf(*path, way)});
            if (_unread) return std::exchange(_unread, nullptr);
        }
        std::vector<_VorReference::Heirs> former; // which may be among them
        for (Heir& heir : heirs) {
            former.push_back(heir.of->bequeath(std::move(heir.path), heir.firstNew, *parentOf(&_next)));
            former.push_back(heir.of->takeGoneBefore());
        }
        return nullptr;
    }

    std::unique_ptr<_VorReference> heirOf(const _VorReference& path, const NodeWay& way) {
        const int first = findFirst(path, way);
        const bool isNamed = path.link(first).node() == &_old; // or its end has been moved there
        // A place on the way there may have been deleted, which the heir has to know as well.
        auto heir = isNamed ? path.copyFirst(first) : std::make_unique<_VorReference>(wayTo(_next));
        NodeWay now{&_next};
        while (now.size() < way.size()) {
            VorHierarchy* const next = counterpartOf(*way[now.size()], *now.back());
            if (!next) break;
            now.push_back(next);
        }
        if (now.size() == way.size()) _ends.insert(way.back());
        for (VorHierarchy* node : now)
            if (isNamed || node != &_next) append(*heir, LinkTo(node));
        // What has no counterpart may get one, as may what lies in a file that was not read.
        for (std::size_t i = now.size(); i < way.size(); ++i) {
            append(*heir, LinkTo(way[i]), false);
            heir->link(heir->numLinks() - 1).setMeansOnlyOne(hasNameAlone(*way[i]));
        }
        for (int i = lastKnown(path) + 1; i < path.numLinks(); ++i) append(*heir, path.link(i));
        if (const long start = path.link(0).context(); isNamed)
            heir->link(0).setContext(start == _old.allocIndex() ? _next.allocIndex() : start);
        return heir;
    }

    VorHierarchy* counterpartOf(VorHierarchy& child, VorHierarchy& next) {
        const _VorAssembly& from = *_VorAssembly::cast(_VorHierarchy::cast(&child)->parentNode());
        _VorAssembly* const to = _VorAssembly::cast(placedAt(&next));
        if (!to) return nullptr;
        if (to->loadState().isUnread() && _tried.insert(to).second) _unread = to;
        if (_unread) return nullptr;
        return _counterparts.try_emplace({&from, to}, from, *to).first->second.of(&child);
    }

    VorHierarchy &_old, &_next;
    std::unordered_set<const VorHierarchy*> _ends; // of the references
    _VorAssembly* _unread = nullptr;
    std::unordered_set<const _VorAssembly*> _tried; // to read
    std::map<std::pair<const _VorAssembly*, const _VorAssembly*>, Counterparts> _counterparts;
};

/// Below the last node that an heir of the path knows
const VorHierarchy* findNamesakes(const _VorReference& path) {
    const VorHierarchy* found = nullptr;
    forEachHeir(path, [&](const _VorReference&, const _VorReference& heir) {
        int next = 0;
        while (next < heir.numLinks() && heir.link(next).node()) ++next;
        const bool isOpen = next > 0 && next < heir.numLinks() && !heir.link(next).isOrphan();
        if (const _VorAssembly* in =
                isOpen ? _VorAssembly::cast(placedAt(heir.link(next - 1).node())) : nullptr) {
            const _DecomposeCADID sought(heir.link(next).referenceId(VorHierarchy::VorITEM_REFID_NAME));
            if (std::ranges::any_of(in->children(), [&](VorEntity* child) {
                    return _VorHierarchy::cast(static_cast<VorHierarchy*>(child))->nameText() == sought.name;
                }))
                found = &in->node();
        }
        return found ? HeirSearch::stop : HeirSearch::goOn;
    });
    return found;
}

} // namespace

void handReferencesOn(VorHierarchy& old, VorHierarchy& next) { Succession(old, next).handOn(); }

/// Whether other files may refer to a child of it, or to one that has left.
static bool isMeantInFiles(const _VorAssembly& assembly) {
    return assembly.formerChildren().haveAnyLeft() ||
           std::ranges::any_of(assembly.children(), [](VorEntity* entity) {
               const _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
               return child.isInFile() || !formerNames(child).empty();
           });
}

void handNamesOn(VorHierarchy& old, VorHierarchy& next) {
    std::vector<std::pair<VorHierarchy*, VorHierarchy*>> open{{&old, &next}};
    std::unordered_set<const VorHierarchy*> seen;
    while (!open.empty()) {
        _VorAssembly* const from = _VorAssembly::cast(placedAt(open.back().first));
        const _VorAssembly* const to = _VorAssembly::cast(placedAt(open.back().second));
        open.pop_back();
        if (!from || !to || from == to || !seen.insert(&from->node()).second) continue;
        settleAwaitedNames(*from);
        for (const AwaitedNames& names : from->formerChildren().awaited()) to->formerChildren().await(names);
        if (!isMeantInFiles(*from)) continue;
        const Counterparts counterparts(*from, *to);
        std::unordered_set<const VorHierarchy*> movedOver; // which go on by their own names
        for (VorEntity* entity : to->children()) {
            _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
            const FormerNames* const names = child.formerNames();
            if (!names || names->assembly != _VorReferenceLink::numberOf(&from->node())) continue;
            inheritFormerNames(child, from->node(), child);
            movedOver.insert(&child.node());
        }
        std::vector<VorHierarchy*> others;
        for (VorEntity* entity : from->children()) {
            VorHierarchy* const child = static_cast<VorHierarchy*>(entity);
            VorHierarchy* const twin = counterparts.of(child);
            if (!twin || movedOver.contains(twin)) {
                others.push_back(child);
                continue;
            }
            inheritFormerNames(*_VorHierarchy::cast(child), from->node(), *_VorHierarchy::cast(twin));
            open.emplace_back(child, twin);
        }
        to->formerChildren().inherit(*from);
        to->formerChildren().await(AwaitedNames(*from, others));
        for (VorEntity* entity : to->children()) // one may have got the former name of another by chance
            _VorHierarchy::cast(static_cast<VorHierarchy*>(entity))->tellFromSiblings();
    }
}

const VorHierarchy* findUntoldHeir(const _VorReference& path, VorHierarchy& owner) {
    return path.heirs().empty() || !isLost(path, owner) ? nullptr : findNamesakes(path);
}

} // namespace quill
