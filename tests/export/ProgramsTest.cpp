#include <roads/Models.h>
#include <roads/Road.h>

#include <chrono>
#include <thread>

namespace {

using ProgramsTest = RoadTest;

// What the host starts after an export gets the file's true path as one argument, whatever is in it.
TEST_F(ProgramsTest, GetTheFileThatWasWritten) {
    const fs::path script = directory / "script.sh", told = directory / "told";
    std::ofstream(script) << "#!/bin/sh\nprintf '%s|' \"$#\" \"$@\" >'" << told.string() << ".new'\nmv '"
                          << told.string() << ".new' '" << told.string() << "'\n";
    fs::permissions(script, fs::perms::owner_all);
    VorEnvironment::setOption(VorEnvironment::VorPOST_EXPORT_EXE, VorString(script.c_str()));
    const auto part = models::part("a \"quoted\" $(name)");
    exporter->setExportOption(X::VorCLEANSE_FILENAMES_OFF);
    exporter->addCleanseMacro("name", "bolt");
    ASSERT_TRUE(write(part));
    for (int i = 0; i < 500 && !fs::exists(told); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(contents(told), "1|" + (directory / "out" / "a \"quoted\" $(bolt).jt").string() + "|");
    EXPECT_TRUE(fs::exists(directory / "out" / "a \"quoted\" $(bolt).jt"));

    VorEnvironment::setOption(VorEnvironment::VorPOST_EXPORT_EXE, VorString("/no/such/program"));
    EXPECT_TRUE(write(part)); // the files are good all the same
    EXPECT_EQ(codes, Codes{VorFault::VorPOST_TRANS_SCRIPT_FAULT});

    // Nobody is to get the file of the last time.
    exporter->setPartExportPreCallback(
        [](VorCADExporter*, VorPart*, int, int) { return X::VorRESPONSE_ABORT; });
    EXPECT_FALSE(write(part));
    EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_CB_FAULT});
}

} // namespace
