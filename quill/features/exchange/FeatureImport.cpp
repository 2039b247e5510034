/*
 * Rebuilds features from PMI entities and links them up again. For each entity the subtype key
 * chooses the class, then label, polylines and keys fill it, and it is kept under its id.
 * Associations come after that, because they find features by id: they attach geometry or put
 * children into groups. handOver comes last and gives the node the features that no group took.
 * Paths that stay open are followed again later by findNodesOfFeatures.
 */
#include <quill/core/VorEntityFactory.h>
#include <quill/features/VorFeatureGroup.h>
#include <quill/features/exchange/Drawing.h>
#include <quill/features/exchange/Exchange.h>
#include <quill/features/exchange/Keys.h>
#include <quill/features/model/Kinds.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/store/Association.h>
#include <quill/pmi/store/ReferringNodes.h>

namespace quill::features {
namespace {

using E = VorEntity;

// Type code and name must fit together. A missing or unknown subtype is reported and gives null,
// so the caller skips this one entity.
VorFeature* _featureFromPMISubtype(VorUnitHierarchy& node, const PMIDataGeneric& entity,
                                   VorEntityList* faults) {
    const PMIPropAtom* name = entity.getProperty(subTypeKey);
    if (!name)
        addFault(faults, importWarning, "Unable to find required attribute on Feature. Skipping feature...",
                 &node, "Missing: subtype");
    else if (const auto subType = subTypeOf(entity.typeCode(), name->text().utf8()))
        return VorEntityFactory::createFeature(*subType);
    else
        addFault(faults, importWarning,
                 "Unrecognised value for 'subtype' attribute on Feature. Skipping feature...", &node,
                 toVorString("Value: " + name->text()));
    return nullptr;
}

void readLabel(const KeyReader& in) {
    const Jt::PMIAttrGeneric& record = in.entity.record();
    if (record.texts.empty()) return;
    double origin[3], xAxis[3], yAxis[3];
    // Undoes writeLabel, which stored the ends of the axes: an end at 2 with the origin at 1 gives
    // an axis part of 1.
    for (int i = 0; i < 3; ++i) {
        origin[i] = record.frame[i];
        xAxis[i] = record.frame[3 + i] - origin[i];
        yAxis[i] = record.frame[6 + i] - origin[i];
    }
    const JtString* inPlane = in.find(textInPlaneKey);
    in.feature.setLabelParameters(toVorString(record.texts.front().text), origin, xAxis, yAxis,
                                  inPlane && *inPlane == "0", record.textHeight);
}

bool _readFeatureAttributes(KeyReader& in) {
    _readCommonFeatureAttributes(in);
    // Climbs from the feature's own kind to its bases and stops at the root, whose values were
    // read above.
    for (const Kind* kind = &kindOf(in.feature.getImpl()->subType); kind->base; kind = kind->base) {
        switch (kind->type) {
        case E::VorHOLEFEATURE:
            // Only a hole can fail here. Its reader's answer decides whether the whole feature is
            // dropped.
            return _readHoleFeatureAttributes(in);
        case E::VorTHREADEDFEATURE:
            _readThreadedFeatureAttributes(in);
            break;
        case E::VorDATUMFEATURE:
            _readDatumAttributes(in);
            break;
        case E::VorDISCRETEJOINFEATURE:
            _readDiscreteJoinAttributes(in);
            break;
        case E::VorARCWELDFEATURE:
            stateOf<VorArcWeldFeatureImpl>(in.feature).lightweight =
                readLightweightRepresentation(in.entity.record().polygon);
            // The plain fields of an arc weld are still to be read from its table.
            [[fallthrough]];
        default:
            in.read(kind->fields);
        }
    }
    return true;
}

} // namespace

VorEntityPtr<VorFeature> importFeaturesFromPMI(VorUnitHierarchy& node, const PMIDataGeneric& entity,
                                               VorEntityList* faults) {
    VorEntityPtr<VorFeature> feature = _featureFromPMISubtype(node, entity, faults);
    if (!feature) return nullptr;
    if (!entity.userLabel().empty()) feature->setName(toVorString(entity.userLabel()));
    const Jt::PMIPolylineData& lines = entity.record().polylines;
    feature->getImpl()->polylines = readPolylines(lines);
    // An entity without polylines has no indices and is not worth a warning. Damaged lines cost
    // only the lines, not the feature.
    if (!lines.indices.empty() && !lines.isSound())
        addFault(faults, importWarning, damagedPolylines, feature);
    KeyReader keys{node, *feature, entity, faults};
    readLabel(keys);
    if (!_readFeatureAttributes(keys)) return nullptr;
    // Lets a later export keep a group that has no children.
    feature->getImpl()->isFromFile = true;
    return feature;
}

void FeatureImport::readFeature(const PMIDataGeneric& record, int id) {
    VorEntityPtr<VorFeature> feature = importFeaturesFromPMI(_node, record, _faults);
    if (!feature) return;
    feature->setId(id);
    // Must come before the move below, which empties the pointer. The map doesn't own; _features
    // keeps the object alive. When an id comes twice, both features stay, but associations reach
    // the later one.
    _byId[id] = feature;
    _features.push_back(std::move(feature));
}

void FeatureImport::readAssociation(const pmi::End& source, const pmi::End& target,
                                    const JtString& targetPath) {
    VorFeature* feature = find(source.id());
    switch (target.type()) {
    case pmi::endEdge:
    case pmi::endFace:
    case pmi::endWire:
        if (!feature) return post(VorInfo::VorWARN, "unable to assign targetted brep to feature on part");
        feature->addAssociatedGeometry(target.id(), target.type(), toVorString(targetPath));
        return;
    case pmi::endFeature:
        if (!feature) return post(VorInfo::VorWARN, "unable to assign target to feature on part");
        // A target that wasn't read, or a source that is no group, is passed over without a
        // message.
        if (VorFeature* child = find(target.id()); child && feature->isOfType(E::VorFEATUREGROUP))
            join(*feature, *child);
        return;
    default:
        post(VorInfo::VorWARN, "unable to assign target to feature as it is not a supported type");
    }
}

bool FeatureImport::handOver(bool isGrowing) {
    PathFinder paths(_node, isGrowing ? Reach::child : Reach::all);
    for (VorFeature* feature : _features) {
        // A grouped feature is held by its group and would otherwise appear twice at the node.
        if (_grouped.contains(feature)) continue;
        // One finder serves all features, so its answer at the end covers each of them.
        settle(*feature, _node, paths);
        _node.addFeature(feature);
    }
    return paths.hasOpenPath();
}

void findNodesOfFeatures(VorUnitHierarchy& node, pmi::LostPaths& lost) {
    PathFinder paths(node);
    for (const VorFeature* feature : _VorUnitHierarchy::cast(&node)->features())
        forEachFeature(*feature, [&](const VorFeature& each) {
            // Follow first: only the paths that are still open afterwards are added to the lost
            // ones.
            follow(each, paths);
            forEachOpenPath(each, [&](const PathText& path) { lost.add(path.links()); });
        });
    if (paths.hasOpenPath()) pmi::noteOpenPath(node);
}

VorFeature* FeatureImport::find(int id) const {
    const auto found = _byId.find(id);
    return found == _byId.end() ? nullptr : found->second;
}

void FeatureImport::join(VorFeature& group, VorFeature& child) {
    const auto& children = stateOf<VorFeatureGroupImpl>(group).children;
    // A refused child is not entered in _grouped, so handOver gives it to the node by itself.
    const auto refuse = [&](const char* why) { addFault(_faults, importMessage, why, &group, {}, &child); };
    if (child.isOfType(E::VorFEATUREGROUP))
        return refuse("A VorFeatureGroup cannot have VorFeatureGroup child feature, will retain as an "
                      "independent feature");
    // The first child settles the class: a group that begins with a hole refuses a threaded
    // feature.
    if (!children.empty() && !children.front()->isOfType(child.typeID()))
        return refuse(
            "Could not add child feature to VorFeatureGroup, will retain as an independent feature");
    static_cast<VorFeatureGroup&>(group).addFeature(&child);
    _grouped.insert(&child);
}

} // namespace quill::features
