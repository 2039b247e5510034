#pragma once

#include <quill/core/VorEntity.h>
#include <quill/core/VorString.h>

class VorEntityList;
class VorHierarchy;
class VorLayer;
class VorLayerFilter;
class VorPMIModelView;

/// Owns the layers and layer filters of all models; VorEntityFactory::getLayerManager hands it out. An
/// occurrence path lists nodes from the root side down to the occurrence, and behind each instance its
/// original, which VorReference::setPath refuses. It need not start at the root. Lists that an operation
/// makes are the caller's.
class QUILL_API VorLayerManager : public VorEntity {
    VOR_CLASS(VorLayerManager, VorLAYERMANAGER)

    VorLayerFilter* createLayerFilter(VorHierarchy* pNode,
                                      const VorString& sName); ///< or the node's filter of that name
    int destroy(VorLayer* pLayer);
    int destroy(VorLayerFilter* pFilter);
    int numLayerFilters() const;
    VorLayerFilter* layerFilter(int nIndex) const;
    int findLayerFilter(VorLayerFilter* pFilter, int& nIndex, int startAt) const;
    int findLayerFilters(const VorString& sName,
                         VorEntityList*& pLayerFilters) const; ///< an empty name finds all

    /// The default filter nearest the occurrence.
    int resolveDefaultLayerFilter(VorEntityList* pOccurrencePath, VorLayerFilter*& pDefaultLayerFilter) const;
    /// Every filter on the way to the root; a name hides the same name further up.
    int resolveLayerFilters(VorEntityList* pOccurrencePath, VorEntityList*& pLayerFilters) const;
    /// Whether the named filters ("A,B"; "DEFAULT" for the default one) select the occurrence.
    int matchLayerFilters(const VorString& sLayerFilters, VorEntityList* pOccurrencePath, int& matched) const;

    VorLayer* createLayer(int nLayerId); ///< or the layer of that number
    int numLayers() const;
    VorLayer* layer(int nIndex) const;
    int findLayer(int layerId, VorLayer*& pLayer) const;
    int findLayer(VorLayer* pLayer, int& nIndex, int startAt) const;
    /// The layers of the occurrence, or of the nearest node above it that is on any, or else of what an
    /// instance places.
    int resolveLayers(VorEntityList* pOccurrencePath, VorEntityList*& pLayers) const;

    /// The layers that a model view shows.
    int addLayers(VorPMIModelView* view, VorEntityList* layers);
    int getLayers(VorPMIModelView* view, VorEntityList*& layers) const;
    int removeLayers(VorPMIModelView* view);

    int print(const VorString& file) const; ///< all filters and layers as a text, for inspection
};
