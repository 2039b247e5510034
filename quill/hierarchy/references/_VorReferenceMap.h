/*
 * Finds nodes by key, with a second table that leads from a node back to its keys, so that its
 * entries can be dropped when the node goes.
 */
#pragma once

#include <quill/core/entities/Observers.h>
#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_map>

/// It watches its nodes, and forgets those that are gone.
class _VorReferenceMap : public VorReferenceMap, private _VorObservingEntity {
  public:
    _VorReferenceMap() : _VorObservingEntity(structure) {}
    ~_VorReferenceMap() override;

    int find(const VorString& key, VorHierarchy*& node) const override;
    int add(const VorString& key, VorHierarchy* node) override;

  private:
    void notify(VorEntity* subject, int event) override;

    std::unordered_map<JtString, VorHierarchy*> _nodes;
    // Multi, since one node may have several keys.
    std::unordered_multimap<VorEntity*, JtString> _keys; // of each node
};
