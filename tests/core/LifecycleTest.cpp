#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorInfo.h>

#include <gtest/gtest.h>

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
    VorEntityFactory::fini();
    EXPECT_EQ(VorEntityFactory::initCount(), 0);
}

} // namespace
