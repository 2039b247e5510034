/*
 * Sums up the PMI of a node as a list of words between commas. One pass over the generic entities
 * sets flags for what they are and whether they are drawn, and one over the associations collects
 * the views and folders in use. A table then turns these findings into words.
 */
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <unordered_set>
#include <utility>

bool quill::pmi::isDrawn(const _VorPMIGenericImpl& entity) {
    const Jt::PMIAttrGeneric& record = entity.pmiData();
    return !entity.polylines.indices.empty() || !record.texts.empty() || !record.polygon.primIndices.empty();
}

JtString quill::pmi::buildPMIContentHint(const _VorPMIDataManager& manager, bool hasWires, bool hasFeatures) {
    using Entity = _VorPMIEntityImpl;
    static const JtString transformName = "Part Transform";
    bool geometry = false, section = false, transform = false, drawn = false;
    for (const Entity* each : manager.entities(Entity::generic)) {
        const auto& entity = static_cast<const _VorPMIGenericImpl&>(*each);
        const Jt::PMIAttrGeneric& record = entity.pmiData();
        const int code = record.typeCode;
        // Reference geometry that stands for a wire record is left out, since it holds the looks
        // of a wire and not geometry of its own.
        geometry |= code == codeCoordinateSystem ||
                    (code >= codeReferencePoint && code <= codeReferencePlane) ||
                    (code == codeReferenceGeometry && record.referenceType != endWireRecord);
        section |= code == codeSection || record.typeName == sectionName;
        transform |= record.typeName == transformName;
        drawn |= isDrawn(entity);
    }
    std::unordered_set<int> views, folders; // that have an association
    for (const auto& record : manager.associations()) {
        // A folder may be at either end. If the source isn't one, the destination is taken and
        // still has to pass the type test below.
        const End& folder = record->source.type() == endFolder ? record->source : record->destination;
        if (folder.type() == endFolder) folders.insert(folder.id());
        if (record->destination.type() == endModelView) views.insert(record->destination.id());
    }

    // The order here is the order in the hint. A word and its "Empty" counterpart can both apply:
    // with three views of which two have associations, ModelViews and EmptyModelViews both appear.
    const std::pair<bool, const char*> words[] = {
        {geometry, "ReferenceGeometry,"},
        {section, "CuttingPlane,"},
        {transform, "PartTransform,"},
        {drawn || geometry || section || transform, "VisiblePMI,"},
        {hasWires, "WireFrame,"},
        {!views.empty(), "ModelViews,"},
        {views.size() < manager.entities(Entity::modelView).size(), "EmptyModelViews,"},
        {!folders.empty(), "DesignGroups,"},
        {folders.size() < manager.entities(Entity::folder).size(), "EmptyDesignGroups,"},
        {!manager.textData.empty(), "UserAttribute,"},
        {hasFeatures, "Features,"},
    };
    JtString hint;
    for (const auto& [applies, word] : words)
        if (applies) hint.append(word);
    // Each word brings its own comma, so the last one is cut off: "WireFrame,Features," becomes
    // "WireFrame,Features".
    return hint.empty() ? "None" : hint.part(0, hint.size() - 1);
}
