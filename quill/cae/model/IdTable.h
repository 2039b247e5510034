#pragma once

#include <quill/cae/model/_VorCaeId.h>
#include <quill/core/containers/GapList.h>
#include <quill/shapes/association/_VorTessGroup.h>

#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

namespace quill {

/// Whether two positions are the same for a node: FLT_EPSILON apart at most, on every axis.
bool isSamePlace(const float* a, const float* b);

/// Ids by the location of their node.
class NodePlaces {
  public:
    void add(_VorCaeId& id); ///< passes by one without a location
    /// Those at the position, oldest first. The list serves again and again.
    void find(const float* position, std::vector<_VorCaeId*>& found) const;

  private:
    std::unordered_multimap<std::uint64_t, _VorCaeId*> _cells;
};

/// Owns all ids, and finds them by their numbers. For an export it also finds them by shape and by position.
class IdTable {
  public:
    _VorCaeId& add(CaeKey key, const float* location, CaeSource source); ///< the key is new
    _VorCaeId* find(CaeKey key) const;
    /// The id that a host's pointer leads to; null for that of one that is gone, which is never followed.
    _VorCaeId* known(const VorEntity* entity) const {
        return _ids.contains(entity) ? static_cast<_VorCaeId*>(const_cast<VorEntity*>(entity)) : nullptr;
    }
    void remove(const _VorCaeId& id);
    /// The numbers of all that were removed, in turn. Arrays keep values of an id until they look here.
    const std::vector<long>& removed() const { return _removed; }
    void clear();
    const auto& all() const { return _ids; }

    std::span<_VorCaeId* const> onShape(const VorShape* shape);
    /// The oldest id with a node at the position, or one of them
    _VorCaeId* anyNodeAt(const float* position);
    void forgetIndex() { _index = {}; }
    /// At the start of an export. Hosts change tessellation groups and lists of shapes without a word.
    void checkIndex() {
        if (_index.listChanges != CaeShapes::changes || _index.setChanges != _VorTessGroup::setChanges)
            forgetIndex();
    }
    void noteShape(_VorCaeId& id, const VorShape* shape) { ///< just before the id gets it
        if (_index.idsByShape == 0) return;
        onShape(shape);
        _index.byShape[shape].push_back(&id);
    }

  private:
    GapList<std::unique_ptr<_VorCaeId>, ByEntity> _ids;
    std::unordered_map<std::uint64_t, _VorCaeId*> _byKey;
    std::vector<long> _removed;

    // Both halves catch up with new ids when they are asked: hosts make some between the parts of an export.
    struct Index {
        std::unordered_map<const VorShape*, std::vector<_VorCaeId*>> byShape;
        NodePlaces byPlace;
        std::size_t idsByShape = 0, idsByPlace = 0;
        std::vector<_VorCaeId*> found;
        std::uint64_t setChanges = _VorTessGroup::setChanges, listChanges = CaeShapes::changes;
    };
    Index _index;
};

} // namespace quill
