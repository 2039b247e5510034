#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/features/VorFeature.h>
#include <quill/pmi/exchange/Exchange.h>

#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

// Files have no place of their own for features: each is a PMI entity whose values are texts under keys.
// Neither way stops at a feature that it can't take.

namespace quill::features {

/// False when the manager refused an entity. A feature that is left out as incomplete is only a fault.
bool exportFeaturesToPMI(VorUnitHierarchy& node, std::span<const VorEntityPtr<VorFeature>> features,
                         PMIDataManager& manager, VorEntityList* faults);

/// Without its id, its geometry and its children, which associations give it. Null when it can't be rebuilt.
VorEntityPtr<VorFeature> importFeaturesFromPMI(VorUnitHierarchy& node, const PMIDataGeneric& entity,
                                               VorEntityList* faults);

/// Lets the paths that were waiting find their nodes.
void findNodesOfFeatures(VorUnitHierarchy& node, pmi::LostPaths& lost);

/// Collects the features of one node while its PMI is read.
class FeatureImport final : public pmi::FeatureReader {
  public:
    FeatureImport(VorUnitHierarchy& node, VorEntityList* faults) : _node(node), _faults(faults) {}

    void readFeature(const PMIDataGeneric& record, int id) override;
    void readAssociation(const pmi::End& feature, const pmi::End& target,
                         const JtString& targetPath) override;
    /// Gives the node those that no group has taken. True when some of their paths are open, since nodes
    /// above and beside it may be yet to come.
    bool handOver(bool isGrowing = false);

  private:
    VorFeature* find(int id) const;
    void join(VorFeature& group, VorFeature& child);

    VorUnitHierarchy& _node;
    VorEntityList* const _faults;
    std::vector<VorEntityPtr<VorFeature>> _features;
    std::unordered_map<int, VorFeature*> _byId;
    std::unordered_set<const VorFeature*> _grouped;
};

} // namespace quill::features
