#pragma once

#include <quill/core/VorEntity.h>
#include <quill/core/VorString.h>

class VorHierarchy;
class VorLayer;

/// A named choice of layers on a node. One filter a node can be its default. The layer manager owns all
/// filters; a filter ends with its node.
class QUILL_API VorLayerFilter : public VorEntity {
    VOR_CLASS(VorLayerFilter, VorLAYERFILTER)

    VorHierarchy* node() const;
    VorString name() const;
    int isDefault() const;
    int numLayers() const;
    VorLayer* layer(int nIndex) const;
    int add(VorLayer* pLayer);
    int setDefault(int nDefault);           ///< takes the place of the node's earlier default
    int remove(int nIndex, int nNumLayers); ///< a count below 0 takes the rest
    int remove(VorLayer* pLayer);
    int find(int layerId, VorLayer*& pLayer) const;
    int find(VorLayer* pLayer, int& nIndex, int startAt) const;
};
