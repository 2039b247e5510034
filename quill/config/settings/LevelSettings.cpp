/*
 * Hands the tessellation parameters of all levels to an exporter as one list, and fetches them
 * back one level at a time into the configuration's own list. Without an exporter or level data
 * nothing happens, and updateLevels answers 1 even when the exporter refuses the list, after a
 * warning.
 */
#include <quill/config/VorConfigLODData.h>
#include <quill/config/settings/Settings.h>
#include <quill/config/values/GroupValues.h>
#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/export/VorCADExporter.h>
#include <quill/shapes/VorTessParams.h>

using namespace quill;

// The levels of detail go to an exporter, and come from it, all at once.

int quill::updateLevels(VorCADExporter* exporter, VorCADImporter*, VorConfigData* data) {
    const auto* levels = dynamic_cast<VorConfigLODData*>(data);
    if (!exporter || !levels) return 1;
    const VorEntityPtr<_VorEntityList> used = new _VorEntityList;
    // Just the first numLevels() entries go, whatever else the list holds.
    used->append(items(*levels->levels()).begin(), levels->numLevels());
    if (exporter->setLODParams(used) != 1)
        post(VorInfo::VorWARN, "VorConfig::apply( VorCADExporter* )", lineEnd,
             "Unable to set LOD params for one of the LODs", lineEnd);
    return 1;
}

void quill::takeLevels(const _VorConfigGroup& group, VorCADExporter& exporter) {
    auto* levels = dynamic_cast<VorConfigLODData*>(group.beginData());
    if (!levels) return;
    levels->updateStorage(true);
    // A level for which the exporter has no parameters keeps those of the configuration.
    for (int i = 0; i < levels->numLevels(); ++i)
        if (VorTessParams* params = nullptr; exporter.getLODParams(i, params))
            levels->levels()->replace(i, params);
}
