#pragma once

#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/PathText.h>
#include <quill/tarn/pmi/PMIRecords.h>

#include <map>
#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

class PMIDataGeneric;
class PMIDataManager;
class VorEntityList;
class VorHierarchy;
class VorUnitHierarchy;
struct VorPMIAttrAssociation;
class _VorPMIDataManager;
class _VorPMIGenericImpl;

// The PMI of one node, between the model and the form that a file holds. Neither way stops at an item that it
// can't take: each becomes a message and a fault.

namespace quill::pmi {

struct End;
class LostPaths;

/// Features share their records and associations with PMI. Whoever wants them gets them in the file's order.
class FeatureReader {
  public:
    virtual void readFeature(const PMIDataGeneric& record, int id) = 0;
    virtual void readAssociation(const End& feature, const End& target, const JtString& targetPath) = 0;

  protected:
    ~FeatureReader() = default;
};

struct ImportRequest {
    _VorPMIDataManager* manager = nullptr; ///< null leaves PMI out
    FeatureReader* features = nullptr;     ///< null leaves them out
    bool retristrip = false, resolvePaths = true;
    VorEntityList* faults = nullptr;
    /// Set when references lead over an assembly above, whose other children may be yet to come. Without it
    /// they are all there.
    bool* waits = nullptr;
};
/// Adds to what the node has. `core` gains a font for each one that has to be renamed.
void importPMIData(VorUnitHierarchy& owner, PMIDataManager& core, const ImportRequest& request);
/// Lets the references that lead nowhere yet find their nodes.
void findNodesOfPMI(VorUnitHierarchy& owner, LostPaths* lost = nullptr);

/// The looks of a wire, which travel as PMI but are none in the model.
struct WireRecord {
    int wireId;
    Jt::PMIAttrGeneric record;
};
/// Whether a record of a file is one.
bool isWireRecord(const PMIDataGeneric& record, const PMIDataManager& core);

/// Whether the entity has a picture: lines, polygons or texts.
bool isDrawn(const _VorPMIGenericImpl& entity);

class FileIds;

/// What one export knows of the containers and ids of all nodes, since a node may refer to the PMI of others.
class IContainerInfo {
  public:
    using Members = std::vector<const VorPMIAttrAssociation*>;
    /// Null when the node has no container that gets this id in files.
    const Members* membersOf(VorUnitHierarchy& node, int id);
    const FileIds& idsOf(const _VorPMIDataManager& manager);

    // Whatever refers to PMI names its id. One fault tells all that no PMI has.

    void noteIfMissing(const End& end, VorUnitHierarchy& owner);
    void reportMissing(VorEntityList* faults) const;

  private:
    struct Missing {
        VorUnitHierarchy* node;
        std::set<int> ids;
    };
    std::map<long, Missing> _missing; // by the numbers of the nodes
    std::unordered_map<const VorUnitHierarchy*, std::shared_ptr<const FileIds>> _ids;
    std::unordered_map<const VorUnitHierarchy*, std::unordered_map<int, Members>> _nodes; // those asked for
};

bool anyPath(const _VorPMIDataManager& manager, const PathTest& test); ///< whether it holds for one of them

bool usesContainers(const _VorPMIDataManager& manager); ///< its own, or those of other nodes
/// Writes for the JT version that is set. False when it had to stop before the end.
bool exportPMIData(const _VorPMIDataManager& manager, const std::vector<WireRecord>& wires,
                   PMIDataManager& core, IContainerInfo& containers, VorEntityList* faults);
/// What kinds of PMI a reader will find, as words between commas.
JtString buildPMIContentHint(const _VorPMIDataManager& manager, bool hasWires, bool hasFeatures);

} // namespace quill::pmi
