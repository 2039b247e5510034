#pragma once

#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReference.h>

#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

// Who keeps paths that lead nowhere finds those again that a node may be meant by, without a look at the
// others: a path leads to a node only when both have an identifier in common.

namespace quill {

/// The identifiers of the last node that the path leads to, once there is one. An empty one stands for a path
/// that doesn't say any.
std::vector<JtString> soughtIds(const _VorReference& path);
/// Those of all nodes that it leads through, in the same way
std::vector<JtString> idsOnTheWay(const _VorReference& path);

/// All that such paths may find the node by, at any of its places, and the empty one.
std::vector<JtString> idsAtAllPlaces(VorHierarchy& node);

/// What may lead paths on that end too early
struct Arrivals {
    const VorHierarchy* read = nullptr;            ///< its file has been
    std::optional<std::vector<JtString>> ids = {}; ///< of nodes that may be meant; any may, without them
};

/// What has paths that end too early, by what may lead them on. Some of it may have found its nodes since.
template <class T> class SoughtNodes {
  public:
    /// Calls with each place where the path has to be found again.
    template <class F> void note(const _VorReference& path, F&& add) {
        const VorHierarchy* const unread = unreadEndOf(path);
        if (unread) // nothing else leads it on
            add(_inFiles[unread]);
        else
            for (const JtString& id : idsOnTheWay(path)) add(_byId[id]);
    }
    template <class F> void take(const Arrivals& arrivals, F&& use) {
        if (auto found = _inFiles.extract(arrivals.read)) use(std::move(found.mapped()));
        if (!arrivals.ids)
            for (auto& [id, found] : std::exchange(_byId, {})) use(std::move(found));
        else if (!_byId.empty())
            for (const JtString& id : *arrivals.ids)
                if (auto found = _byId.extract(id)) use(std::move(found.mapped()));
    }

  private:
    std::unordered_map<const VorHierarchy*, T> _inFiles; // by the nodes at which they end so far
    std::unordered_map<JtString, T> _byId;
};

} // namespace quill
