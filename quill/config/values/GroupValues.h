#pragma once

#include <quill/config/VorConfigBoolData.h>
#include <quill/config/VorConfigLoadLODControlData.h>
#include <quill/config/VorConfigOptionData.h>

class VorCADExporter;
class VorCADImporter;

// Some options follow from several items together. The end of their group applies them, by links to the
// values of these items. It has no text in a file.

class VorConfigOrmTranslatorData : public VorConfigData {
  public:
    VorEntityPtr<VorConfigBoolData> includeBrep, includeGeom;
};

class VorConfigJTReadData : public VorConfigData {
  public:
    VorEntityPtr<VorConfigBoolData> detectBrep, detectFacets, detectLODs;
    VorEntityPtr<VorConfigLoadLODControlData> loadLODControl;
    VorEntityPtr<VorConfigBrepLoadOptionData> brepLoadOption;
};

namespace quill {

int updateOrmTranslator(VorCADExporter* exporter, VorCADImporter* importer, VorConfigData* data);
int updateOrmJTRead(VorCADExporter* exporter, VorCADImporter* importer, VorConfigData* data);
int updateLevels(VorCADExporter* exporter, VorCADImporter* importer, VorConfigData* data);

inline bool isOn(const VorConfigBoolData* value) { return value && value->getValue(); }

} // namespace quill
