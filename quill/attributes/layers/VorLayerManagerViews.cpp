#include <quill/attributes/VorLayerManager.h>
#include <quill/core/Message.h>
#include <quill/core/VorEntityList.h>
#include <quill/journal/Call.h>

// The layers that a model view shows. There are no model views yet, so that no view has any.

using namespace quill;

int VorLayerManager::addLayers(VorPMIModelView* view, VorEntityList* layers) {
    Call call(this, className, "addLayers");
    if (call) call.in("layers", layers);
    post(VorInfo::VorERROR, "VorLayerManager::addLayers( )\n",
         !view     ? "Cannot assign layers to supplied NULL View.\n"
         : !layers ? "Cannot assign layers to View from NULL list.\n"
                   : "Model views are not supported yet.\n");
    return call.status(0);
}

int VorLayerManager::getLayers(VorPMIModelView* view, VorEntityList*& layers) const {
    Call call(this, className, "getLayers");
    if (call) call.out("layers", layers);
    layers = nullptr;
    if (view)
        post(VorInfo::VorWARN, "VorLayerManager::getLayers( )\n",
             "Supplied View has affect on Layer state.\n");
    else
        post(VorInfo::VorERROR, "VorLayerManager::getLayers( )\n", "Cannot query supplied NULL View.\n");
    return call.status(0);
}

int VorLayerManager::removeLayers(VorPMIModelView* view) {
    Call call(this, className, "removeLayers");
    if (view) return call.status(1);
    post(VorInfo::VorERROR, "VorLayerManager::removeLayers( )\n",
         "Cannot remove layers from supplied NULL View.\n");
    return call.status(0);
}
