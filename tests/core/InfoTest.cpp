#include <quill/core/Message.h>

#include <Library.h>

namespace {

class Info : public LibraryTest {
  protected:
    ~Info() override { VorInfo::setFilter(VorInfo::Streams(VorInfo::VorWARN | VorInfo::VorDEBUG)); }
};

TEST_F(Info, HidesWarningsAndDebuggingOutputAtFirst) {
    EXPECT_TRUE(VorInfo::isFiltered(VorInfo::VorWARN));
    EXPECT_TRUE(VorInfo::isFiltered(VorInfo::VorDEBUG));
    EXPECT_FALSE(VorInfo::isFiltered(VorInfo::VorERROR));
    EXPECT_FALSE(VorInfo::isFiltered(VorInfo::VorMESSAGE));
}

TEST_F(Info, FilterOutlivesTheLibrary) {
    EXPECT_EQ(VorInfo::setFilter(VorInfo::Streams(4370)), 0);
    EXPECT_EQ(VorInfo::removeFilter(VorInfo::VorWARN), 1);
    VorEntityFactory::fini();
    VorEntityFactory::init();
    EXPECT_FALSE(VorInfo::isFiltered(VorInfo::VorWARN));
    EXPECT_TRUE(VorInfo::isFiltered(VorInfo::VorDEBUG));
    VorInfo::setFilter(VorInfo::VorNONE);
    EXPECT_FALSE(VorInfo::isFiltered(VorInfo::VorDEBUG));
}

TEST_F(Info, MarksEachMessageWithItsLevel) {
    std::ostringstream all;
    for (const VorInfo::Streams level :
         {VorInfo::VorERROR, VorInfo::VorWARN, VorInfo::VorMESSAGE, VorInfo::VorDEBUG})
        EXPECT_EQ(VorInfo::setStream(level, &all), 1);
    VorInfo::setFilter(VorInfo::VorNONE);
    quill::post(VorInfo::VorERROR, "a", 1, quill::lineEnd);
    VorInfo::post(VorInfo::VorWARN) << "b\n";
    VorInfo::post(VorInfo::VorMESSAGE) << "c\n";
    VorInfo::post(VorInfo::VorDEBUG) << "d\n";
    VorInfo::post(VorInfo::Streams(17)) << "lost";
    VorInfo::setFilter(VorInfo::VorERROR);
    VorInfo::post(VorInfo::VorERROR) << "hidden";
    EXPECT_EQ(all.str(), "ERROR: a1\nWARNING: b\nc\nDEBUG: d\n");
}

TEST_F(Info, NoFullDiskEndsTheCallThatReports) {
    struct : std::streambuf {
    } nowhere; // takes nothing
    VorInfo::setFilter(VorInfo::VorNONE);
    std::ostream full(&nowhere);
    full.exceptions(std::ios::badbit);
    VorInfo::setStream(VorInfo::VorERROR, &full);
    EXPECT_NO_THROW(quill::post(VorInfo::VorERROR, "a", quill::lineEnd));
    EXPECT_TRUE(full.bad());
}

TEST_F(Info, SetsOneStreamAtATime) {
    std::ostringstream mine;
    std::ostream* stream = &mine;
    EXPECT_EQ(VorInfo::getStream(VorInfo::VorNONE, stream), 0);
    EXPECT_EQ(stream, &mine);
    EXPECT_EQ(VorInfo::setStream(VorInfo::Streams(17), &mine), 0);
}

} // namespace
