#pragma once

#include <quill/hierarchy/references/_VorReference.h>

#include <ranges>
#include <utility>
#include <vector>

namespace quill {

/// What leads to a place that has been given to another node, or through it, leads to that one, or to what
/// corresponds to its end in there. The old node may stand at other places, or get one: what names these
/// stays with it.
void handReferencesOn(VorHierarchy& old, VorHierarchy& next);

/// Files that aren't open may refer to what stands in the old node. They find what corresponds to it, as far
/// as both were read.
void handNamesOn(VorHierarchy& old, VorHierarchy& next);

/// The next edition of an assembly that the path of that owner led into, where several nodes have the name of
/// the one that it led to, and nothing tells which has taken its place. Null while it leads anywhere.
const VorHierarchy* findUntoldHeir(const _VorReference& path, VorHierarchy& owner);

enum class HeirSearch { goOn, passOver, stop };

/// Calls with each reference that has an heir and with that, from that edition on, until one answers `stop`;
/// true then. After `passOver` the heirs of that one are left out.
template <class F> bool forEachHeir(const _VorReference& path, F&& call) {
    std::vector<std::pair<const _VorReference*, const _VorReference*>> open;
    const auto add = [&](const _VorReference& before) {
        for (const auto& heir : std::views::reverse(before.heirs())) open.emplace_back(&before, heir.get());
    };
    for (add(path); !open.empty();) {
        const auto [before, heir] = open.back();
        open.pop_back();
        const HeirSearch answer = call(*before, *heir);
        if (answer == HeirSearch::stop) return true;
        if (answer == HeirSearch::goOn) add(*heir);
    }
    return false;
}

} // namespace quill
