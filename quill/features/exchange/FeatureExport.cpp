/*
 * Writes the features of one node as PMI entities and links them by associations. Features outside
 * groups go first, then each group after its children, because the group's associations need the
 * ids under which the children were written. For each feature an id is chosen, the keys are
 * written from the base class down, and drawing data is added before the manager gets the record.
 * Geometry is linked only once the record is accepted. The ids and the features already written
 * are shared by the whole run, so one export object serves one list.
 */
#include <quill/core/Indexed.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/features/exchange/Drawing.h>
#include <quill/features/exchange/Exchange.h>
#include <quill/features/exchange/Keys.h>
#include <quill/features/model/Kinds.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/pmi/store/Codes.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quill::features {
namespace {

using E = VorEntity;
using Features = std::span<const VorEntityPtr<VorFeature>>;
using End = Jt::PMIAttrAssociation::End;

constexpr int reasonOfGeometry = 10, reasonOfMember = 99;
constexpr char emptyGroup[] = "VorFeatureGroup with only no child features skipping...";

// Nothing when no id was ever set, which differs from an id of 0.
std::optional<int> ownIdOf(const VorFeature& feature) {
    return feature.getImpl()->values.find<int>(VorFeatureId);
}

Features childrenOf(const VorFeature& feature) {
    return feature.isOfType(E::VorFEATUREGROUP) ? stateOf<VorFeatureGroupImpl>(feature).children : Features();
}

/// Associations name features by their ids, so one that they name must be nobody else's.
class Ids {
  public:
    // All ids are gathered before the first feature is written, so that a number handed out early
    // can't collide with an id that a later feature brings along.
    explicit Ids(Features features) {
        for (const VorFeature* feature : features) {
            note(*feature, feature->isOfType(E::VorFEATUREGROUP));
            for (const VorFeature* child : childrenOf(*feature)) note(*child, true);
        }
    }

    /// Whether associations could mean this feature or one that was written before.
    bool isAmbiguous(int id) const { return _named.contains(id) && _written.contains(id); }
    // For ids the manager has accepted; a refused feature leaves its id free for the next one that
    // has it.
    void noteWritten(int id) { _written.insert(id); }
    /// The first free one from `wanted` on, which must not fall from call to call.
    int next(int wanted) {
        // With id 1 taken, next(1) gives 2 and a following next(2) gives 3. Since _next only
        // rises, a number handed out needs no entry in _taken.
        _next = std::max(_next, wanted);
        while (_taken.contains(_next)) ++_next;
        return _next++;
    }

  private:
    void note(const VorFeature& feature, bool isNamed) {
        const auto id = ownIdOf(feature);
        if (!id) return;
        _taken.insert(*id);
        // Groups and their children are named by membership, other features only when they have
        // geometry. Two features that are never named may share an id in the file.
        if (isNamed || !feature.getImpl()->associatedGeometry.empty()) _named.insert(*id);
    }

    std::unordered_set<int> _taken, _named, _written;
    int _next = 0;
};

Jt::PMIAttrGeneric _initFeaturePMIRecord(const Kind& kind) {
    Jt::PMIAttrGeneric record;
    record.typeCode = std::uint16_t(kind.typeCode);
    record.typeName = kind.typeName;
    record.parentCode = pmi::codeFeature;
    record.parentName = "Feature";
    record.referenceType = pmi::endFeature;
    record.displayField = 1;
    record.displayKind = 2;
    return record;
}

// The keys of the bases come first.
void _writeFeatureAttributes(KeyWriter& out, const Kind& kind) {
    // The recursion ends at the kind without a base. Kinds whose values don't all fit a field
    // table have a writer of their own; the rest are written from the table.
    if (kind.base) _writeFeatureAttributes(out, *kind.base);
    switch (kind.type) {
    case E::VorFEATURE:
        return _writeCommonFeatureAttributes(out);
    case E::VorTHREADEDFEATURE:
        return _writeThreadedFeatureAttributes(out);
    case E::VorHOLEFEATURE:
        return _writeHoleFeatureAttributes(out);
    case E::VorDATUMFEATURE:
        return _writeDatumAttributes(out);
    case E::VorDISCRETEJOINFEATURE:
        return _writeDiscreteJoinAttributes(out);
    default:
        return out.write(out.feature.getImpl()->values, kind.fields);
    }
}

Jt::PolygonData shapeOf(VorFeature& feature, VorEntityList* faults) {
    if (const auto* seam = dynamic_cast<const VorArcWeldFeatureImpl*>(feature.getImpl())) {
        if (VorTriStripSet* set = seam->lightweight)
            return _topoMeshToPolygonData(_VorShape::cast(set)->topoMesh().get());
    } else if (const auto* spot = dynamic_cast<const VorDiscreteJoinFeatureImpl*>(feature.getImpl())) {
        // A join without a symbol has nothing to draw, which is no fault. One with a symbol but no
        // transform is reported and still exported, without the shape.
        if (spot->symbol.type == VorDiscreteJoinFeature::VorSYMBOLTYPE_UNSET) return {};
        if (const Value* transform = spot->values.find(VorDiscreteJoinFeatureTransform))
            return _buildWeldSymbolPolygonData(spot->symbol, std::get<Numbers>(*transform).data());
        addFault(faults, exportMessage, "Cannot create WeldSymbol as no 'transform' specified", &feature);
    }
    return {};
}

void writeLabel(const Label& label, Jt::PMIAttrGeneric& record) {
    if (label.text.isEmpty()) return;
    // The frame holds three points, not a point and two directions. Origin (1, 2, 3) with x axis
    // (1, 0, 0) puts 2, 2, 3 into entries 3 to 5, and readLabel subtracts the origin again.
    for (std::size_t i = 0; i < 3; ++i) {
        record.frame[i] = float(label.origin[i]);
        record.frame[3 + i] = float(label.origin[i] + label.xAxis[i]);
        record.frame[6 + i] = float(label.origin[i] + label.yAxis[i]);
    }
    record.textHeight = float(label.height);
    Prim2dTextData& line = record.texts.emplace_back();
    line.text = core(label.text);
    line.box = {0, 0, 0, 0, 0, record.textHeight};
    // The key is written only for a label that is flat to the screen; without it the import takes
    // the label as lying in its plane.
    if (label.flatToScreen) record.properties.push_back({textInPlaneKey, "0", 1});
}

class FeatureExport {
  public:
    FeatureExport(VorUnitHierarchy& node, Features features, PMIDataManager& manager, VorEntityList* faults)
        : _node(node), _features(features), _manager(manager), _faults(faults), _ids(features) {
        _nodeId = _VorHierarchy::cast(&node)->number();
    }

    // A feature without an id is numbered by its place in the list; groups and their children count on from
    // its end.
    bool run() {
        for (int position = 0; position < countOf(_features); ++position)
            if (VorFeature& feature = *_features[position]; !feature.isOfType(E::VorFEATUREGROUP))
                _exportFeatureToPMI(feature, position);
        // Starts behind the positions of the first pass, so the wanted numbers keep rising as
        // Ids::next requires.
        int counter = countOf(_features);
        for (VorFeature* feature : _features)
            if (feature->isOfType(E::VorFEATUREGROUP)) _exportFeatureGroupToPMI(*feature, counter);
        return _allTaken;
    }

  private:
    void _exportFeatureGroupToPMI(VorFeature& group, int& counter) {
        if (_written.contains(&group)) return;
        // An empty group that came from a file is written back; only one made by the caller is
        // dropped.
        if (childrenOf(group).empty() && !group.getImpl()->isFromFile) {
            post(VorInfo::VorWARN, "VorCADExporter::exportJt( )\n", emptyGroup, "\n");
            return addFault(_faults, exportWarning, emptyGroup, &group);
        }
        std::vector<int> members;
        // A child already written, by itself or in another group, gives its known id and still
        // becomes a member. One that is left out is no member, though its number is used up.
        for (VorFeature* child : childrenOf(group))
            if (const auto id = _exportFeatureToPMI(*child, counter++)) members.push_back(*id);
        // A group with its own id leaves the counter where it is.
        const auto id = _exportFeatureToPMI(group, ownIdOf(group) ? counter : counter++);
        if (!id) return;
        // Comes after the group is accepted. If the group is refused, its children stay in the
        // file as independent features.
        for (int member : members)
            _manager.AddPMIAssociation({endOf(*id), endOf(member), reasonOfMember}, nullptr, nullptr);
    }

    int idOf(VorFeature& feature, int position) {
        const std::optional<int> given = ownIdOf(feature);
        if (!given) return _ids.next(position);
        const int own = *given;
        // The feature written first keeps a disputed id. If two have 7 and one of them is named by
        // an association, the second to be written gets a new number and a warning.
        if (!_ids.isAmbiguous(own)) return own;
        const int id = _ids.next(position);
        const std::string why = "Another feature has the id " + std::to_string(own) +
                                " as well. Writing this one with the id " + std::to_string(id) + ".";
        post(VorInfo::VorWARN, "VorCADExporter::exportJt( )\n", why, "\n");
        addFault(_faults, exportWarning, why.c_str(), &_node, own, &feature);
        return id;
    }

    /// Once, however often the feature is held. Gives the id by which the file has it; nothing when it is
    /// left out.
    std::optional<int> _exportFeatureToPMI(VorFeature& feature, int position) {
        // Only successes are remembered, so a feature that was left out is tried again when it is
        // met in another place.
        if (const auto found = _written.find(&feature); found != _written.end()) return found->second;
        const int id = idOf(feature, position);
        const VorFeatureImpl& state = *feature.getImpl();
        const Kind& kind = kindOf(state.subType);
        Jt::PMIAttrGeneric record = _initFeaturePMIRecord(kind);
        if (const auto name = state.values.find<VorString>(VorFeatureName)) record.label = core(*name);
        KeyWriter keys{_node, feature, record.properties, _faults, _paths};
        // The import needs this key together with the type code to choose the class to create.
        keys.put(subTypeKey, featureCadTypeName(state.subType));
        _writeFeatureAttributes(keys, kind);
        // A writer clears this for an incomplete feature. _allTaken stays true, since the manager
        // has refused nothing.
        if (!keys.keep) return std::nullopt;
        record.polygon = shapeOf(feature, _faults);
        writeLabel(state.label, record);
        record.polylines = writePolylines(state.polylines);
        // Lines that don't fit their vertices are dropped, while the feature itself goes on.
        if (!state.polylines.empty() && !record.polylines.isSound()) {
            addFault(_faults, exportWarning, damagedPolylines, &feature);
            record.polylines = {};
        }

        const End self = endOf(id);
        // A refusal makes the whole run answer false but doesn't stop it; the features after this
        // one are still tried.
        if (!_manager.AddPMIDataGeneric(record, self.tag, _nodeId)) {
            addFault(_faults, exportWarning, "Unable to export feature. Skipping...", &_node, id, &feature);
            _allTaken = false;
            return std::nullopt;
        }
        for (const auto& geometry : state.associatedGeometry) {
            if (!keys.canRefer(geometry.path, geometry.id)) continue;
            const End target{geometry.type, geometry.id, _nodeId, JtCADTag(std::int32_t(geometry.id))};
            // The path is rewritten to start from the node that is the feature's home. It stays
            // empty where the node keeps no paths.
            const JtString path = keepsPaths(_node) ? geometry.path.from(state.home->node) : JtString();
            _manager.AddPMIAssociation({self, target, reasonOfGeometry}, nullptr, &path);
        }
        _ids.noteWritten(id);
        return _written[&feature] = id;
    }

    End endOf(int id) const {
        End end{pmi::endFeature, id, _nodeId, {}};
        makeCADTag(id, pmi::endFeature, end.tag);
        return end;
    }

    // Stands ahead of _paths, which is initialised from it.
    VorUnitHierarchy& _node;
    // Only a view: the caller's list must stay unchanged until run has ended.
    const Features _features;
    PMIDataManager& _manager;
    VorEntityList* const _faults;
    Ids _ids;
    PartPaths _paths{_node};
    std::unordered_map<const VorFeature*, int> _written; // and its id there
    int _nodeId = -1;
    bool _allTaken = true;
};

} // namespace

bool exportFeaturesToPMI(VorUnitHierarchy& node, Features features, PMIDataManager& manager,
                         VorEntityList* faults) {
    // Set before the first record is added. It is static, so it applies to every manager and is
    // not set back here.
    PMIDataManager::s_bPersistCADTags = true; // the ids lie in the tags
    return FeatureExport(node, features, manager, faults).run();
}

} // namespace quill::features
