/*
 * Keeps, for each model view, the set of layers assigned to it, and in each of those layers the
 * list of views that show it. The two sides hold plain pointers to each other, so addLayers fills
 * both and forgetLayersOf clears both. addLayers attaches the manager to the view when its entry
 * is made, and removeLayers detaches it when the entry goes. An empty set still counts as an
 * entry: getLayers then gives an empty list, while a view without an entry gets status 0.
 */
#include <quill/attributes/VorLayer.h>
#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/Indexed.h>
#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIModelView.h>

// The layers that a model view shows. The manager observes each view that has such a set.

using namespace quill;

int VorLayerManager::addLayers(VorPMIModelView* view, VorEntityList* layers) {
    Call call(this, className, "addLayers");
    if (call) {
        call.in("view", view);
        call.in("layers", layers);
    }
    const auto refuse = [](const char* why) {
        post(VorInfo::VorERROR, "VorLayerManager::addLayers( )\n", why);
    };
    _VorSubjectEntity* subject = view ? _VorSubjectEntity::fromEntity(view) : nullptr; // none without data
    if (!subject || !layers) {
        refuse(!subject ? "Cannot assign layers to supplied NULL View.\n"
                        : "Cannot assign layers to View from NULL list.\n");
        return call.status(0);
    }
    auto& manager = static_cast<_VorLayerManager&>(*this);
    std::vector<VorLayer*> added;
    for (VorEntity* entity : items(*layers)) {
        if (VorLayer* const layer = manager.known(entity))
            added.push_back(layer);
        else
            refuse("List 'Layers' contained unexpected types\n");
    }
    // Nothing has been changed up to here, so one unknown entry refuses the whole list: with three
    // entries of which two are layers, 2 differs from 3 and neither of the two is assigned.
    if (int(added.size()) != layers->length()) return call.status(0);

    const auto [set, isNew] = manager._layersOfView.try_emplace(view);
    // Attached once per entry, to match the single detach in removeLayers. A later call for the
    // same view adds to its set and replaces nothing.
    if (isNew) subject->attach(&manager);
    for (VorLayer* layer : added)
        if (!set->second.contains(layer)) {
            set->second.push_back(layer);
            impl(*layer).views.push_back(view);
        }
    return call.status(1);
}

int VorLayerManager::getLayers(VorPMIModelView* view, VorEntityList*& layers) const {
    Call call(this, className, "getLayers");
    if (call) {
        call.in("view", view);
        call.out("layers", layers);
    }
    layers = nullptr;
    if (!view) {
        post(VorInfo::VorERROR, "VorLayerManager::getLayers( )\n", "Cannot query supplied NULL View.\n");
        return call.status(0);
    }
    const auto* set = static_cast<const _VorLayerManager&>(*this).layersOfView(view);
    if (!set) {
        post(VorInfo::VorWARN, "VorLayerManager::getLayers( )\n",
             "Supplied View has affect on Layer state.\n");
        return call.status(0);
    }
    // The list is made anew for each call, so a host that changes it leaves the manager's own set
    // as it is.
    layers = VorEntityFactory::createEntityList();
    for (VorLayer* layer : *set) layers->append(layer);
    return call.status(1);
}

int VorLayerManager::removeLayers(VorPMIModelView* view) {
    Call call(this, className, "removeLayers");
    if (call) call.in("view", view);
    if (!view) {
        post(VorInfo::VorERROR, "VorLayerManager::removeLayers( )\n",
             "Cannot remove layers from supplied NULL View.\n");
        return call.status(0);
    }
    auto& manager = static_cast<_VorLayerManager&>(*this);
    // The subject can be followed without a test, as addLayers makes an entry only once it has
    // found one. A view without an entry is left alone and also gives 1.
    if (manager.forgetLayersOf(view)) _VorSubjectEntity::fromEntity(view)->detach(&manager);
    return call.status(1);
}

bool _VorLayerManager::forgetLayersOf(VorEntity* view) {
    const auto found = _layersOfView.find(view);
    if (found == _layersOfView.end()) return false;
    // The pointers back from the layers go first, because the loop reads the set that the erase
    // destroys.
    for (VorLayer* layer : found->second) {
        auto& views = impl(*layer).views;
        removeAt(views, views.find(view), 1);
    }
    _layersOfView.erase(found);
    return true;
}

const FindableList<VorLayer*>* _VorLayerManager::layersOfView(VorEntity* view) const {
    const auto found = _layersOfView.find(view);
    return found == _layersOfView.end() ? nullptr : &found->second;
}
