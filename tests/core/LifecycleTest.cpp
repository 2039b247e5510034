#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorPreReleaseEntityFactory.h>
#include <quill/core/containers/_VorEntityList.h>

#include <Library.h>

#include <iostream>

namespace {

TEST(Lifecycle, NestedCallsOnlyCount) {
    VorEntityFactory::fini(); // without an init it does nothing
    EXPECT_EQ(VorEntityFactory::initCount(), 0);
    VorEntityFactory::init();
    VorEnvironment::setOption(VorEnvironment::VorHIERARCHY_DUPLICATE_IDS, 1);
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_OFF, VorEntityFactory::VorENVIRONMENT_106);
    EXPECT_EQ(VorEntityFactory::initCount(), 2);
    EXPECT_TRUE(VorEnvironment::testOption(VorEnvironment::VorHIERARCHY_DUPLICATE_IDS, 1));
    VorEntityFactory::fini();
    EXPECT_NE(VorEntityFactory::getGuidManager(), nullptr);
    VorEntityFactory::fini();
    EXPECT_EQ(VorEntityFactory::getGuidManager(), nullptr);
    EXPECT_EQ(VorEntityFactory::initCount(), 0);
}

TEST(Lifecycle, ASecondStartIsLikeTheFirst) {
    std::ostringstream first, second;
    VorEntityFactory::init();
    VorEnvironment::print(first);
    VorEnvironment::setOption(VorEnvironment::VorXT_MAKE_MANIFOLD, 1);
    VorEnvironment::setOption(VorEnvironment::VorLAYER_FILTERS, "a");
    VorInfo::setStream(VorInfo::VorERROR, &second);
    VorEntityFactory::fini();

    VorEntityFactory::init();
    std::ostream* errors = nullptr;
    VorInfo::getStream(VorInfo::VorERROR, errors);
    EXPECT_EQ(errors, &std::cerr);
    VorEnvironment::print(second);
    EXPECT_EQ(first.str(), second.str());
    VorEntityFactory::fini();
}

TEST(Lifecycle, StartsTheKernelWhenAsked) {
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON);
    EXPECT_EQ(VorEntityFactory::getXTOption(), VorEntityFactory::VorMARBEL_ON);
    VorEntityFactory::fini();
}

TEST(Lifecycle, ReportsWhatTheHostForgot) {
    VorEntityFactory::init();
    VorEnvironment::setOption(VorEnvironment::VorENTITY_LEAK_REPORT_ENABLED, 1);
    VorEntityFactory::createEntityList()->unref();
    const VorEntityPtr<VorEntityList> held = VorEntityFactory::createEntityList();
    VorEntityList* fresh = VorEntityFactory::createEntityList();
    std::ostringstream report;
    VorInfo::setStream(VorInfo::VorMESSAGE, &report);
    VorEntityFactory::fini();
    VorInfo::setStream(VorInfo::VorMESSAGE, &std::cout);

    std::ostringstream expected;
    expected << "Leaked Quill Entities\nPointer,Type,Alloc Index,Ref Count\n"
             << static_cast<const void*>(held.get()) << ",VorEntityList," << held->allocIndex() << ",1\n"
             << static_cast<const void*>(fresh) << ",VorEntityList," << fresh->allocIndex() << ",0\n";
    EXPECT_EQ(report.str(), expected.str());
    fresh->unref(); // still possible now
}

TEST(Lifecycle, ReleasesHandedOutMemory) {
    VorEntityFactory::init();
    VorUTF8* text = nullptr;
    int length = 0;
    VorString("text").getString(text, length);
    EXPECT_EQ(VorEntityFactory::deleteMemory(text), 1);
    EXPECT_EQ(VorEntityFactory::deleteMemory(new VorString[3]), 1);
    EXPECT_EQ(VorEntityFactory::deleteMemory(static_cast<void*>(nullptr)), 0);
    EXPECT_EQ(VorEntityFactory::deleteMemory(static_cast<VorString*>(nullptr)), 0);
    VorEntityFactory::fini();
}

TEST(Lifecycle, Jt108IsChosenBeforeTheStart) {
    using P = _VorPreReleaseEntityFactory;
    VorEntityFactory::init();
    {
        Messages errors(VorInfo::VorERROR);
        P::enable(P::VorJT_VERSION_108);
        EXPECT_NE(errors.text(), "");
    }
    EXPECT_FALSE(P::enabled(P::VorJT_VERSION_108));
    VorEntityFactory::fini();
    P::enableAll();
    EXPECT_TRUE(P::enabled(P::VorJT_VERSION_108));
    VorEntityFactory::init();
    EXPECT_TRUE(P::enabled(P::VorJT_VERSION_108));
    VorEntityFactory::fini();
    P::disable(P::VorJT_VERSION_108);
    EXPECT_FALSE(P::enabled(P::VorJT_VERSION_108));
}

} // namespace
