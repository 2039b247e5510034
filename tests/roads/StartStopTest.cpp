/*
 * Starts, stops and leaves the library in the ways of different hosts and looks at what stays
 * behind. The first test nests two pairs of init and fini in each of three rounds and compares the
 * leak report, the id of a car and the journal with what a first run gives. The second ends child
 * processes with a product still open, once without any fini and once with a fini that comes from
 * the destructor of a static.
 */
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorProperty.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorEnvironment.h>
#include <quill/export/VorCADExporter.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/import/VorCADImporter.h>
#include <quill/shapes/VorTriStripSet.h>

#include <Folder.h>
#include <Library.h>
#include <Xml.h>

#include <iostream>
#include <regex>

namespace {

using F = VorEntityFactory;

// A car of one wheel that stands in it four times.
VorEntityPtr<VorAssembly> makeCar() {
    const VorEntityPtr<VorPart> wheel = F::createPart("wheel", 1);
    const VorEntityPtr<VorTriStripSet> tread = F::createTriStripSet();
    float corners[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    tread->addPrim(corners, 3, nullptr, 0, nullptr, 0, nullptr, 0, 0);
    tread->setMaterial(F::createMaterial());
    wheel->addPolyShape(tread, 0);
    wheel->setMaterial(F::createMaterial());
    wheel->setMass(7.5, VorPart::VorDETERMINATION_CAD);
    // Has characters that XML must escape, as the journal is checked to be XML.
    wheel->addProp(F::createProperty("Colour", "black & <shiny>"));
    VorEntityPtr<VorAssembly> car = F::createAssembly("car", 1);
    car->addChild(wheel);
    for (int i = 0; i < 3; ++i) car->addChild(F::createInstance(wheel));
    return car;
}

// Two components of a host that start and stop the library on their own, over and over. One of them forgets
// a car and a material.
TEST(StartStop, EveryRunIsLikeTheFirst) {
    const Folder folder;
    const std::string journal = folder / "journal.xml";
    // The journal is named twice, so the last round finds the file of the one before and must
    // still leave proper XML.
    for (const char* file : {static_cast<const char*>(nullptr), journal.c_str(), journal.c_str()}) {
        F::init(F::VorMARBEL_OFF, F::VorENVIRONMENT_CURRENT, file);
        VorEnvironment::setOption(VorEnvironment::VorENTITY_LEAK_REPORT_ENABLED, 1);
        std::ostringstream report;
        VorInfo::setStream(VorInfo::VorMESSAGE, &report);

        // The second component starts while the first still runs, so the next fini must not end
        // the library for both.
        F::init();
        makeCar();
        VorMaterial* material = F::createMaterial();
        F::fini();
        // Gives up the pointer's hold without deleting the car, which is why the report has it
        // with 0.
        VorAssembly* car = makeCar().handOut();
        VorCADExporter* exporter = F::createCADExporter();
        int id = -1;
        EXPECT_EQ(car->getId(id), 1);
        EXPECT_EQ(id, 0);
        // Only this fini, the last, brings the report. The wheel is held 4 times, by the car and
        // by three instances. The first car was let go at once and is not listed.
        F::fini();
        // The report ends with this round, so the library must not keep its address.
        VorInfo::setStream(VorInfo::VorMESSAGE, &std::cout);

        // Without addresses and numbers: the class and how often somebody holds it
        EXPECT_EQ(
            std::regex_replace(report.str(), std::regex("\\w+,(\\w+),\\d+,(\\d+)\n"), "$1 $2\n"),
            "Leaked Quill Entities\nPointer,Type,Alloc Index,Ref Count\n"
            "VorMaterial 0\n"
            "VorPart 4\nVorTriStripSet 1\nVorVertexPool 1\nVorMaterial 1\nVorMaterial 1\nVorProperty 1\n"
            "VorAssembly 0\nVorInstance 1\nVorInstance 1\nVorInstance 1\n"
            "VorCADExporter 0\nVorTessParams 1\nVorTessParams 1\nVorTessParams 1\n");
        if (file) {
            EXPECT_TRUE(isXml(contents(journal)));
        }
        // A host may still release its entities after the library has stopped.
        material->unref();
        car->unref();
        exporter->unref();
    }
}

// A host's static that was there before the library's own, as when a plug-in loads the library
struct Document {
    // Without a car this process has opened no product, and there is no init to match with a fini.
    // The member goes after this body, so the car is released when fini is already done.
    ~Document() {
        if (car) F::fini(), std::cerr << "closed";
    }
    VorEntityPtr<VorHierarchy> car;
} document;

TEST(StartStop, ProgramsEndWithAProductOpen) {
    // In this style a child process starts the program anew and runs it up to its own statement,
    // so in the parent both pointers stay null.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto saveAgain = [](VorEntityPtr<VorHierarchy>& car) {
        const Folder folder;
        F::init();
        const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
        exporter->setExportPath(folder.path().c_str());
        exporter->exportJt(makeCar());
        car = VorEntityPtr<VorCADImporter>(F::createCADImporter())->import((folder / "car.jt").c_str());
        exporter->exportJt(car);
    };
    VorEntityPtr<VorHierarchy> car;
    // exit does not destroy local variables, so nobody closes this car.
    EXPECT_EXIT((saveAgain(car), std::exit(0)), testing::ExitedWithCode(0), "");
    // Statics are destroyed at exit, and "closed" shows that the destructor got past its fini.
    EXPECT_EXIT((saveAgain(document.car), std::exit(0)), testing::ExitedWithCode(0), "closed");
}

} // namespace
