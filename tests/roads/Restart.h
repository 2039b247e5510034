#pragma once

#include "Road.h"

/// A host that stops the library and starts it again, with the kernel.
class RestartTest : public RoadTest {
  protected:
    void restart() {
        stop();
        start();
    }
    void stop() {
        exporter.reset();
        importer.reset();
        VorEntityFactory::fini();
    }
    virtual void start() {
        VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON);
        exporter = VorEntityFactory::createCADExporter();
        importer = VorEntityFactory::createCADImporter();
        exporter->setExportOption(X::VorRETRISTRIP_OFF);
        exporter->setExportOption(X::VorPART_SIMPLIFY_OFF);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
    }
};
