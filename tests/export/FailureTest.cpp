/*
 * Makes exports fail in many ways, by bad paths, a full disk, too deep a structure, aborts and
 * exceptions, and checks that nothing is lost. The fixture first writes a good set of files, then
 * changes the model, so that any file written by the failing export would differ from the old one.
 * Each failure is then provoked, its fault code compared, and the files, the model and the working
 * directory are compared with what was noted before. The last suite turns a model in one file into
 * several and requires that the old file survives a failure on the way.
 */
#include <roads/Models.h>
#include <roads/Road.h>

#include <sys/resource.h>

#include <csignal>
#include <random>
#include <stdexcept>

namespace {

/// After every failure the model, the old files and the process are as they were.
class FailureTest : public RoadTest {
  protected:
    // Runs after the members below are initialised, so the car and the starting directory are
    // there already. The files are noted before the renaming and the description after it.
    FailureTest() {
        car->child(2)->setName("body");
        EXPECT_TRUE(write(car));
        before = files();
        model = describe::node(*car);
        car->child(0)->setName("front axle"); // so that a new file would differ
        changed = describe::node(*car);
    }
    // Expects the model as it was after the renaming. A test that changes it again has to update
    // the noted description first.
    void expectAllAsBefore() {
        EXPECT_TRUE(files() == before);
        EXPECT_EQ(describe::node(*car), changed);
        // The working directory belongs to the whole process, so an export that changed it and
        // then failed would disturb its host.
        EXPECT_EQ(fs::current_path(), start);
    }

    /// No file may get longer than that.
    int writeWithin(rlim_t bytes, VorHierarchy* root) {
        rlimit old{};
        getrlimit(RLIMIT_FSIZE, &old);
        // The default action of this signal ends the process. Once it is ignored, the write itself
        // fails and the exporter gets an error to report.
        const auto handler = std::signal(SIGXFSZ, SIG_IGN);
        // Only the soft limit is lowered. The hard one stays, or the old value could not be set
        // again below.
        const rlimit little{bytes, old.rlim_max};
        setrlimit(RLIMIT_FSIZE, &little);
        const int written = write(root);
        setrlimit(RLIMIT_FSIZE, &old);
        std::signal(SIGXFSZ, handler);
        return written;
    }

    const fs::path start = fs::current_path();
    const VorEntityPtr<VorAssembly> car = models::decoratedCar();
    Files before;
    std::string model, changed;
};

TEST_F(FailureTest, NoPathNoFile) {
    const VorEntityPtr<VorCADExporter> fresh = VorEntityFactory::createCADExporter();
    VorEntityList* faults = nullptr;
    EXPECT_FALSE(fresh->exportJt(car, faults));
    // The call has made the list; this pointer takes it over and releases it at the end.
    const VorEntityPtr<VorEntityList> list = faults;
    ASSERT_EQ(list->length(), 1);
    EXPECT_EQ(static_cast<VorFault*>((*list)[0])->getCode(), VorFault::VorEXPORT_PATH_FAULT);
    expectAllAsBefore();
}

TEST_F(FailureTest, AFileWhereADirectoryIsNeeded) {
    // The fixture has already written a file at this path, so no directory of that name can be
    // made.
    EXPECT_FALSE(write(car, "out/car.jt"));
    EXPECT_EQ(codes, Codes{VorFault::VorDIRECTORY_FAULT});
    expectAllAsBefore();
}

TEST_F(FailureTest, ADirectoryInThePlaceOfAFile) {
    fs::create_directories(directory / "blocked/car.jt");
    EXPECT_FALSE(write(car, "blocked"));
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_CREATE_FAULT});
    // The files of the parts could have been written, but they must not be left behind when that
    // of the root fails.
    EXPECT_TRUE(fileNames("blocked").empty());
    expectAllAsBefore();
}

TEST_F(FailureTest, ANameLongerThanFilesHave) {
    const auto plate = models::assembly("plate", {models::part("bolt")});
    plate->setJtFilename("plate.jt");
    // 300 letters and the ending make 303 characters, more than the 255 that common file systems
    // allow for a name.
    plate->child(0)->setJtFilename(std::string(300, 'n').append(".jt").c_str());
    exporter->setExportOption(X::VorCUSTOM);
    EXPECT_FALSE(write(plate, "long"));
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_CREATE_FAULT}) << messages; // which names the file
    EXPECT_TRUE(fileNames("long").empty());
    expectAllAsBefore();
}

TEST_F(FailureTest, AStructureDeeperThanFilesGo) {
    const VorEntityPtr<VorAssembly> top = VorEntityFactory::createAssembly("top", 1);
    VorAssembly* lowest = top;
    // The chain is built in a loop without recursion. At 100,000 levels the export has to answer
    // with a fault and not run out of stack.
    for (int i = 0; i < 100'000; ++i) {
        VorAssembly* next = VorEntityFactory::createAssembly("below", 1);
        lowest->addChild(next);
        lowest = next;
    }
    exporter->setExportOption(X::VorMONOLITHIC);
    EXPECT_FALSE(write(top));
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_GENERAL_FAULT});
    expectAllAsBefore();
}

TEST_F(FailureTest, ADiskThatTakesNoMore) {
    EXPECT_FALSE(writeWithin(64, car));
    // None of the three files for wheel, body and car fits into 64 bytes, and each is reported on
    // its own.
    EXPECT_EQ(codes, Codes(3, VorFault::VorFILE_WRITE_FAULT));
    expectAllAsBefore();
}

// While parts exchange their files, the root's holds both if there is room.
TEST_F(FailureTest, ADiskThatTakesEachFileButNotAllInOne) {
    const auto pair = models::assembly("pair", {models::part("left"), models::part("right")});
    std::minstd_rand random;
    // A character is one of 64 and so carries 6 bits, which means that 20,000 of them cannot be
    // compressed much below 15,000 bytes. One part fits into the limit of 25,000, two in one file
    // do not.
    for (int i = 0; i < 2; ++i) {
        std::string text;
        while (text.size() < 20'000) text += char('0' + random() % 64);
        pair->child(i)->addProp(VorEntityFactory::createProperty("text", text.c_str()));
    }
    exporter->setExportOption(X::VorCUSTOM);
    const auto saveAs = [&](VorAssembly& model, const char* first, const char* second) {
        model.setJtFilename("pair.jt");
        model.child(0)->setJtFilename(first);
        model.child(1)->setJtFilename(second);
        return writeWithin(25'000, &model);
    };
    ASSERT_TRUE(saveAs(*pair, "a.jt", "b.jt"));
    const auto back = read("out/pair.jt");
    // The names are swapped, so each new file replaces the one that the other part was read from.
    // This has to work even though there is no room for both parts in the file of the root.
    EXPECT_TRUE(saveAs(static_cast<VorAssembly&>(*back), "b.jt", "a.jt")) << messages;
    EXPECT_EQ(read("out/a.jt")->name(), "right");
}

// One way to interrupt an export: a name for the test, a function that installs the callback, and
// the fault it has to lead to.
struct Stop {
    const char* name;
    void (*at)(VorCADExporter&);
    VorFault::FaultCode fault;
};
class StopTest : public FailureTest, public testing::WithParamInterface<Stop> {};

TEST_P(StopTest, LeavesTheOldFiles) {
    exporter->setExportOption(X::VorMONOLITHIC);
    // The fixture has written several files. They are removed so that the old state consists of
    // the single file alone.
    fs::remove_all(directory / "out");
    ASSERT_TRUE(write(car));
    before = files();
    // The model changes once more after the new old file is written, and its description is
    // renewed for the comparison at the end.
    car->child(0)->setName("rear axle");
    changed = describe::node(*car);
    GetParam().at(*exporter);
    EXPECT_FALSE(write(car));
    EXPECT_EQ(codes, Codes{GetParam().fault});
    expectAllAsBefore();
}

using X = VorCADExporter;
INSTANTIATE_TEST_SUITE_P(
    Where, StopTest,
    testing::Values(Stop{"AtTheFirstStatus",
                         [](X& exporter) {
                             // Aborts at the first status message, before any part has been handed
                             // to the host.
                             exporter.setStatusCallback([](void*, X::statusType, int, int,
                                                           const VorString&) { return X::VorRESPONSE_ABORT; },
                                                        nullptr);
                         },
                         VorFault::VorEXPORT_CB_FAULT},
                    Stop{"AtTheSecondPart",
                         [](X& exporter) {
                             exporter.setPartExportPreCallback([](X*, VorPart*, int done, int) {
                                 // The count starts at one, so this stops at the second part when
                                 // the first has already been dealt with.
                                 return done == 2 ? X::VorRESPONSE_ABORT : X::VorRESPONSE_CONTINUE;
                             });
                         },
                         VorFault::VorEXPORT_CB_FAULT},
                    Stop{"WithAnException",
                         [](X& exporter) {
                             exporter.setPartExportPreCallback([](X*, VorPart*, int, int) -> X::Response {
                                 // The exporter has to catch what the host throws and turn it into
                                 // a fault; it must not leave the export call.
                                 throw std::runtime_error("host");
                             });
                         },
                         VorFault::VorUNKNOWN_FAULT}),
    [](const auto& info) { return info.param.name; });

// A model in one file is saved as several: its old file goes only when all the new ones are there.
struct Loss {
    // One way to lose an export of several files. The function gets the output directory as well,
    // since one of the causes is a directory standing in the way.
    const char* name;
    void (*cause)(VorCADExporter&, const fs::path& out);
};
class WholeSetTest : public RoadTest, public testing::WithParamInterface<Loss> {};

TEST_P(WholeSetTest, NoOldFileGoesBeforeAllNewOnesAreThere) {
    const auto car = models::decoratedCar();
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(car));
    // The model is read from the very file that the next export replaces, so losing that file
    // would lose the only copy on disk.
    const VorEntityPtr<VorHierarchy> back = read("out/car.jt");
    const Files before = files();
    const std::string model = describe::node(*back);

    exporter->setExportOption(X::VorPER_PART);
    GetParam().cause(*exporter, directory / "out");
    EXPECT_FALSE(write(back));
    EXPECT_EQ(codes.size(), 1u) << messages;
    // Only the old file is compared, as one of the causes adds something to the directory itself.
    EXPECT_TRUE(files()["car.jt"] == before.at("car.jt"));
    EXPECT_EQ(describe::node(*read("out/car.jt")), model);
    // Files under construction carry this text in their names, and none may be left over after a
    // failure.
    for (const std::string& name : fileNames()) EXPECT_EQ(name.find(".saving"), std::string::npos) << name;
}

INSTANTIATE_TEST_SUITE_P(
    After, WholeSetTest,
    testing::Values(Loss{"ADirectoryInThePlaceOfAFile",
                         [](X&, const fs::path& out) { fs::create_directories(out / "car/wheel.jt"); }},
                    Loss{"AnAbort",
                         [](X& exporter, const fs::path&) {
                             exporter.setPartExportPreCallback([](X*, VorPart*, int done, int) {
                                 // Stops before the first part is written, whereas the exception
                                 // below comes at the second one.
                                 return done == 1 ? X::VorRESPONSE_ABORT : X::VorRESPONSE_CONTINUE;
                             });
                         }},
                    Loss{"AnException",
                         [](X& exporter, const fs::path&) {
                             exporter.setPartExportPreCallback([](X*, VorPart*, int done, int) {
                                 if (done == 2) throw std::runtime_error("host");
                                 return X::VorRESPONSE_CONTINUE;
                             });
                         }}),
    [](const auto& info) { return info.param.name; });

} // namespace
