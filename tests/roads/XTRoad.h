/*
 * Fixture for tests that export parts with XT bodies, import them again and compare the two. A
 * part comes from pin(), travels by through(), which joins a write and a read, and is taken out of
 * the returned root by partOf(). The exporter and importer keep their options from call to call,
 * and restart() replaces both, so other options that a test has set must be set again after it.
 */
#pragma once

#include "Road.h"
#include "content/XT.h"

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/xt/session/XTSession.h>

using xt::Ptr;

/// A host whose parts hold XT bodies
class XTRoad : WithKernel, public RoadTest {
  protected:
    XTRoad() {
        exporter->setExportOption(X::VorMONOLITHIC);
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
    }

    static Ptr<VorPart> pin(const char* name = "pin") {
        Ptr<VorPart> part = VorEntityFactory::createPart(name, 1);
        content::addXT(*part);
        return part;
    }
    // The casts are unchecked: the root, or the child at index, must be a part.
    static VorPart& partOf(VorHierarchy* root, int index = 0) {
        if (root->typeID() == VorEntity::VorASSEMBLY) root = static_cast<VorAssembly*>(root)->child(index);
        return *static_cast<VorPart*>(root);
    }
    Ptr<VorHierarchy> through(VorHierarchy* root) {
        // Each trip has its own directory, so a test can name its file later: the first trip
        // writes to out1, the second to out2.
        const std::string below = "out" + std::to_string(++_trips);
        EXPECT_TRUE(write(root, below));
        // Kept before the read, which may leave codes of its own.
        written = codes;
        return read(below + "/" + describe::text(root->name()) + ".jt");
    }
    /// In units of the part
    static double meshVolume(VorPart& part, int* triangles = nullptr) {
        std::vector<Jt::SharedPtr<JtShape>> shapes;
        _VorPart::cast(&part)->collectLODShapeNodes(0, shapes);
        double volume = 0;
        for (const auto& shape : shapes)
            shape->forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
                // Signed volume of the tetrahedron from the origin to the triangle. Over a closed
                // mesh the parts outside cancel, wherever the origin lies.
                volume += dot(p[0], cross(p[1], p[2])) / 6;
                if (triangles) ++*triangles;
            });
        return volume;
    }
    static int numKernelEntities() {
        int count = 0;
        marbel::kernel().forEach([&](marbel::Entity&) { ++count; });
        return count;
    }
    static int numBodies(VorPart& part) {
        int count = 0;
        part.numXtBodies(count);
        return count;
    }
    /// Ends the library with all that it holds, and starts it anew.
    void restart(VorEntityFactory::marbelOption kernel) {
        // Both go before the library that made them ends.
        exporter.reset(), importer.reset();
        VorEntityFactory::fini(), VorEntityFactory::fini();
        VorEntityFactory::init(kernel), VorEntityFactory::init();
        exporter = VorEntityFactory::createCADExporter();
        importer = VorEntityFactory::createCADImporter();
        exporter->setExportOption(X::VorMONOLITHIC);
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
    }

    /// As if the part had just been imported with such data.
    void giveSTT(VorPart& part) {
        auto& data = _VorPart::cast(&part)->stt() = Jt::make<Jt::Ferit>();
        data->entries = 2;
        data->checksums[0] = data->checksums[1] = {{true}};
        exporter->setExportOption(X::VorGENERATE_STT_PASSTHROUGH);
        importer->setSTTLoadOption(I::VorSTT_LOAD_PASSTHROUGH);
        quill::setXTSTTLoaded(true);
        quill::startXTEditTracking();
    }
    /// Only the plain forms of import and export track edits.
    Ptr<VorHierarchy> pass(VorHierarchy* model, const std::string& below) {
        exporter->setExportPath((directory / below).c_str());
        EXPECT_TRUE(exporter->exportJt(model));
        return importer->import((directory / below / "pin.jt").c_str());
    }

    // Radius 10 and height 30 in millimetres: 3.1416 * 100 * 30 = 9424.8.
    static constexpr double pinVolume = 9424.8;
    Codes written;

  private:
    int _trips = 0;
};
