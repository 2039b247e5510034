/*
 * Writes model views, the lists that order them, and the styles that they share. A view is added
 * to the core first, then its table is filled, and its style is written last as a generic record
 * with associations. Lists name views by the tags made from their ids. A list that doesn't cover
 * the node's views is skipped with a warning, while a refusal by the core ends the writing with
 * false.
 */
#include <quill/attributes/layers/LayerProperties.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/PMIExport.h>
#include <quill/pmi/exchange/ViewOrder.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <utility>

namespace quill::pmi {

// "tag tag,name", each under a key of its own
bool PMIExport::writeModelViewLists() {
    bool hasCurrent = false;
    int additional = 0;
    for (const auto& handle : _manager.modelViewLists()) {
        const _VorPMIModelViewListImpl& list = *handle->getImpl();
        // Only the first list that calls itself current gets the current key; a second one is
        // numbered like the rest. The number is taken before the list is checked, so a skipped
        // list leaves a gap.
        const bool isCurrent = list.getCurrent() && !std::exchange(hasCurrent, true);
        const JtString key =
            isCurrent ? currentOrderKey : formatKey("%s%d", additionalOrderKey, ++additional);
        if (numViewsCovered(list, _manager) != int(_manager.entities(_VorPMIEntityImpl::modelView).size())) {
            const char* const why =
                "Model view list must contain all model views from the VorHierarchy node containing it.";
            fault(VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, why, handle, list.getName());
            post(VorInfo::VorWARN, why, "\n");
            continue;
        }
        JtString value;
        for (const auto& member : list.members()) {
            if (!_manager.holds(*member->getImpl())) continue; // deleted since
            const JtCADTag tag = tagOf(idOf(*member->getImpl()), member->getImpl()->referenceType());
            value.append(value.empty() ? "" : " ")
                .append(std::to_string(tag.int32Value() + tag.int64Value()));
        }
        // The name goes after the numbers, which hold no comma. The reader cuts at the first
        // comma, so a name may have commas of its own.
        if (!list.getName().isEmpty()) value.append(",").append(core(list.getName()));
        if (!_core.AddModelViewSortOrder(key, value))
            return refused("Failed to convert VorPMIModelViewList.", handle, list.getName(),
                           "Value did not convert successfully\n"
                           "the ModelViewList from the Vor PMIDataManager to JT PMIDataManager\n");
    }
    return true;
}

bool PMIExport::writeModelView(_VorPMIModelViewImpl& view) {
    auto* handle = static_cast<VorPMIModelView*>(view.getEntity());
    if (!_core.AddPMIModelView(view.record, tagOf(idOf(view), endModelView), _hierarchyId))
        return refused(
            "Unable to convert VorPMIModelView.", handle, view.id(),
            "Value did not convert successfully\n"
            "the_associationArray PMIModelView from the _VorPMIDataManager to the JT PMIDataManager\n");
    // The view just added is the last in the array. Use this reference before another view is
    // added, since growth may move the elements.
    PMIPropData& to = _core.pmiModelViewArray().back();
    writeTable(view, *handle, to);
    if (const _VorCADPropertyStore* store = view.getValidationStore(false))
        for (const auto& [key, value] : store->modelViewProperties()) put(to, key, value, false);
    if (const auto* layers = _VorLayerManager::instance()->layersOfView(handle))
        put(to, activeLayersKey, layerNumbers(*layers), true);
    return writeStyle(view);
}

// Views that look alike share a record, which is tied to the node and to each of them.
bool PMIExport::writeStyle(const _VorPMIModelViewImpl& view) {
    // A view without a style is a success with nothing to write.
    const PMIPropAtom* style = view.lookupAtom("modelViewStyle");
    if (!style || style->text().empty()) return true;
    // The style's text is the key for sharing. Three views, two of them with the same text, give
    // two records, two associations to the node and three to views.
    const auto [known, isNew] = _styles.try_emplace(style->text());
    if (isNew) known->second = newId();
    const Side record{known->second, endGeneric};
    if (isNew) {
        const Jt::PMIAttrGeneric look{.label = "MVStyle",
                                      .typeCode = codeViewStyle,
                                      .typeName = "MVStyle",
                                      .parentCode = codePMI,
                                      .parentName = "PMI",
                                      .referenceType = endGeneric,
                                      .properties = {{styleKey, style->text(), style->hidden()}}};
        if (!addGeneric(look, record.id, _hierarchyId, view.getEntity()) ||
            !writeOrStop({record, {_hierarchyId, endNode}, reasonShows}))
            return false;
    }
    return writeOrStop({record, {idOf(view), endModelView}, reasonShows});
}

} // namespace quill::pmi
