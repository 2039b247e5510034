/*
 * Lets new children of an assembly take over the ids that files have for children that stood there
 * earlier. An AwaitedNames flattens a tree of earlier children into one vector, each parent before
 * what is below it. settleAwaitedNames starts at a top assembly and, for each set awaited there,
 * has an Arrivals compare earlier children with present ones: first by number, then by full name,
 * name and item name. A match by name passes on its ids and makes the assembly that it places
 * await the names one level down, so that assembly is visited next.
 */
#include <quill/hierarchy/references/AwaitedNames.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace quill {

// Walks the tree with a stack of its own, depth first. When no child in it has an id in a file,
// the object stays empty and _all stays null.
AwaitedNames::AwaitedNames(const _VorAssembly& from, std::span<VorHierarchy* const> children) {
    constexpr std::size_t top = -1;
    std::vector<AwaitedChild> all;
    std::vector<std::size_t> above; // the place of the parent among all
    bool isMeant = false;           // by other files, some of them
    std::vector<std::pair<VorHierarchy*, std::size_t>> open;
    // Pushed from the back, so that they are popped in their order. That order counts later, when
    // children of one name are paired by position.
    for (std::size_t i = children.size(); i-- > 0;) open.emplace_back(children[i], top);
    std::unordered_set<const _VorAssembly*> seen{nullptr, &from};
    while (!open.empty()) {
        const auto [node, parent] = open.back();
        open.pop_back();
        _VorHierarchy& child = *_VorHierarchy::cast(node);
        std::vector<PathIds> ids = idsInFiles(child, *child.parentNode());
        isMeant |= !ids.empty();
        const std::size_t at = all.size();
        // The braces are evaluated from left to right, so ids is still whole when it is tested for
        // the full name and is moved only afterwards. The end starts as that of a child with
        // nothing below it.
        all.push_back({_VorReferenceLink::numberOf(node), ids.empty() ? JtString() : child._getJtFullName(),
                       child.nameText(), child.itemName(), std::move(ids), at + 1});
        above.push_back(parent);
        const _VorAssembly* const assembly = _VorAssembly::cast(placedAt(node));
        // Null is in the set from the start, so a child that places no assembly stops here. So
        // does an assembly met before: its second place is recorded with nothing below it, and
        // cycles end.
        if (!seen.insert(assembly).second) continue;
        for (int i = assembly->children().size(); i-- > 0;)
            open.emplace_back(static_cast<VorHierarchy*>(assembly->children()[i]), at);
    }
    if (!isMeant) return;
    // From the back, each end is final before it is passed up to the parent. For A with B and C
    // below it, then D, the ends are 3, 2, 3 and 4.
    for (std::size_t i = all.size(); i-- > 0;)
        if (above[i] != top) all[above[i]].end = std::max(all[above[i]].end, all[i].end);
    // The vector takes its final place before _children is made, since that holds pointers into
    // it.
    _all = std::make_shared<const std::vector<AwaitedChild>>(std::move(all));
    _children = among(*_all, 0, _all->size());
}

// Steps from sibling to sibling by jumping over what is below each. With A, B, C, D and the ends
// 3, 2, 3, 4, the range from 0 to 4 gives A and D.
AwaitedNames::Children AwaitedNames::among(const std::vector<AwaitedChild>& all, std::size_t begin,
                                           std::size_t end) {
    Children children;
    for (; begin < end; begin = all[begin].end) children.push_back(&all[begin]);
    return children;
}

// The child must be the element in this object's own vector, not a copy, because its index comes
// from its address.
AwaitedNames AwaitedNames::below(const AwaitedChild& child) const {
    return only(among(*_all, std::size_t(&child - _all->data()) + 1, child.end));
}

namespace {

/// New children of an assembly and those that may have gone by their names before
class Arrivals {
  public:
    Arrivals(_VorAssembly& assembly, const AwaitedNames& names) : _names(names) {
        std::unordered_map<long, const AwaitedChild*> byNumber;
        for (const AwaitedChild* child : names.children()) byNumber.emplace(child->number, child);
        for (VorEntity* entity : assembly.children()) {
            _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
            // Only a child that no file has and that has no former names may take some over;
            // others can still be recognized by their number.
            const bool isNew = !child.isInFile() && formerNames(child).empty();
            const auto itself = byNumber.find(_VorReferenceLink::numberOf(&child.node()));
            if (itself == byNumber.end()) {
                if (isNew) _next.push_back(&child);
                continue;
            }
            if (isNew) inheritFormerNames(itself->second->ids, child);
            // Set for any child found by its number, whether it is new or not.
            _anyCame = true;
            byNumber.erase(itself);
        }
        // Goes through the children again rather than the map, which has no order, so that _old
        // keeps theirs for the pairing in match.
        for (const AwaitedChild* child : names.children())
            if (byNumber.contains(child->number)) _old.push_back(child);
    }

    /// Gives them the names of those that had what they go by, where there are as many.
    template <class F> void match(JtString AwaitedChild::*name, F&& nameOf) {
        struct Namesakes {
            AwaitedNames::Children old;
            std::vector<_VorHierarchy*> next;
        };
        // Empty names never become keys, so a new child for which nameOf gives an empty text finds
        // nobody.
        std::unordered_map<JtString, Namesakes> byName;
        for (const AwaitedChild* child : _old)
            if (!(child->*name).empty()) byName[child->*name].old.push_back(child);
        for (_VorHierarchy* child : _next)
            if (const auto found = byName.find(nameOf(*child)); found != byName.end())
                found->second.next.push_back(child);
        std::unordered_set<const void*> matched;
        for (const auto& [each, namesakes] : byName) {
            // With two old "Bolt" and one new, nobody can tell which is meant: none is paired, but
            // both count as tried. They stay in _old, so a later pass by another name may still
            // pair them.
            if (!namesakes.next.empty()) _tried.insert(namesakes.old.begin(), namesakes.old.end());
            if (namesakes.old.size() != namesakes.next.size()) continue;
            for (std::size_t i = 0; i < namesakes.old.size(); ++i) {
                const AwaitedChild& old = *namesakes.old[i];
                _VorHierarchy& next = *namesakes.next[i];
                inheritFormerNames(old.ids, next);
                // Only the names directly below are handed on; settling that assembly hands on the
                // next level in turn.
                if (_VorAssembly* const below = _VorAssembly::cast(placedAt(&next.node()))) {
                    below->formerChildren().await(_names.below(old));
                    filled.push_back(below);
                }
                _VorAssembly::cast(next.parentNode())->formerChildren().comeBack(old.number);
                matched.insert({&old, &next});
                _anyCame = true;
            }
        }
        const auto isMatched = [&](const void* child) { return matched.contains(child); };
        // Those paired must go before the next pass, or a weaker name could pair them a second
        // time.
        std::erase_if(_old, isMatched);
        std::erase_if(_next, isMatched);
    }

    bool anyCame() const { return _anyCame; }
    const AwaitedNames::Children& missing() const { return _old; }
    // Leaves out those whose name has turned up without a clear match, so they are missing but no
    // longer waited for.
    AwaitedNames awaitedOn() const {
        AwaitedNames::Children children = _old;
        std::erase_if(children, [&](const AwaitedChild* child) { return _tried.contains(child); });
        return _names.only(std::move(children));
    }

    std::vector<_VorAssembly*> filled; ///< that await names now

  private:
    const AwaitedNames& _names;
    AwaitedNames::Children _old;
    std::vector<_VorHierarchy*> _next;
    std::unordered_set<const AwaitedChild*> _tried; // somebody of their name has come
    bool _anyCame = false;
};

} // namespace

// True when a child was recognized in any assembly visited. Assemblies that a match fills are
// added to the stack, so the loop goes down only where names have been handed on.
bool settleAwaitedNames(_VorAssembly& top) {
    bool anyCame = false;
    for (std::vector<_VorAssembly*> open{&top}; !open.empty();) {
        _VorAssembly& assembly = *open.back();
        open.pop_back();
        FormerChildren& former = assembly.formerChildren();
        bool anyCameHere = false;
        for (const AwaitedNames& names : former.takeAwaited()) {
            Arrivals arrivals(assembly, names);
            // The passes run from the most telling name to the least, and each sees only what the
            // ones before left over. A full name counts only for a child with a given id.
            arrivals.match(&AwaitedChild::fullName, [](_VorHierarchy& child) {
                return child.hasGivenId() ? child._getJtFullName() : JtString();
            });
            arrivals.match(&AwaitedChild::name, [](_VorHierarchy& child) { return child.nameText(); });
            arrivals.match(&AwaitedChild::itemName, [](_VorHierarchy& child) { return child.itemName(); });
            // Runs after all three passes, as a child counts as missing only when none of them
            // paired it.
            for (const AwaitedChild* child : arrivals.missing()) former.leave(child->number, child->ids);
            former.await(arrivals.awaitedOn());
            open.insert(open.end(), arrivals.filled.begin(), arrivals.filled.end());
            anyCameHere |= arrivals.anyCame();
        }
        if (!anyCameHere) continue;
        anyCame = true;
        for (VorEntity* child : assembly.children()) // one may have got the former name of another by chance
            _VorHierarchy::cast(static_cast<VorHierarchy*>(child))->tellFromSiblings();
    }
    return anyCame;
}

} // namespace quill
