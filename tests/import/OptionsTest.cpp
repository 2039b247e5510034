/*
 * Checks the settings of an importer without importing anything: their initial values, how odd
 * values are taken, and how they depend on the environment. Each case gets a new importer from the
 * factory and compares what a setter was given with what the getter returns. The layer filter
 * depends on two settings outside the importer, an environment option and a debug option, so the
 * order in which these are set and the importer is made matters there.
 */
#include "Library.h"

#include <quill/core/VorDebug.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorEnvironment.h>
#include <quill/import/VorCADImporter.h>

using I = VorCADImporter;

namespace {

// Made through the factory and used through the public class. gtest builds the fixture anew for
// each case, so options do not carry over on the importer itself.
struct ImporterTest : LibraryTest {
    VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
};

TEST_F(ImporterTest, startsWithTheDefaultsThatHostsRelyOn) {
    // 7 is not a level the importer starts with, so the 0 below has to be written by the getter.
    int lod = 7;
    EXPECT_EQ(importer->shapeLoadOption(lod), I::VorHIGH_LOD);
    EXPECT_EQ(lod, 0);
    EXPECT_EQ(importer->assemblyOption(), I::VorINSTANCE_ASSEMBLY);
    EXPECT_EQ(importer->brepLoadOption(), I::VorBREP_ELSE_TESS);
    EXPECT_EQ(importer->pmiLoadOption(), I::VorPART_AND_ASM);
    EXPECT_EQ(importer->featureLoadOption(), I::VorFEATURE_ON);
    EXPECT_EQ(importer->ulpLoadOption(), I::VorULP_LOAD_ON);
    EXPECT_EQ(importer->lateLoadOption(), I::VorLATE_LOAD_OFF);
    EXPECT_EQ(importer->pathResolveOption(), I::VorPATH_RESOLVE_ON);
    EXPECT_EQ(importer->partStorageOption(), I::VorUSE_HASH_TABLE);
}

// There is no single rule for a value outside the enumeration. Too large a PMI option gives both
// kinds and an unknown path option leaves resolving on, while unknown late load and ULP options
// turn the feature off.
TEST_F(ImporterTest, takesValuesOutOfRangeForTheNearestMeaning) {
    importer->setPMILoadOption(I::PmiLoadOption(7));
    EXPECT_EQ(importer->pmiLoadOption(), I::VorPART_AND_ASM);
    importer->setLateLoadOption(I::LateLoadOption(2));
    EXPECT_EQ(importer->lateLoadOption(), I::VorLATE_LOAD_OFF);
    importer->setPathResolveOption(I::PathResolveOption(5));
    EXPECT_EQ(importer->pathResolveOption(), I::VorPATH_RESOLVE_ON);
    // ULP loading starts out on, so off must be the result of this call and not a value that was
    // merely left as it was.
    importer->setULPLoadOption(I::UlpLoadOption(7));
    EXPECT_EQ(importer->ulpLoadOption(), I::VorULP_LOAD_OFF);
}

TEST_F(ImporterTest, keepsTheIndexOfALevelOnlyWhenOneLevelIsAskedFor) {
    int lod = 0;
    importer->setShapeLoadOption(I::VorLOD_BY_INDEX, -1);
    // The index 4 has no meaning when the highest level is wanted. The getter gives 0, neither
    // this 4 nor the -1 stored before it.
    importer->setShapeLoadOption(I::VorHIGH_LOD, 4);
    EXPECT_EQ(importer->shapeLoadOption(lod), I::VorHIGH_LOD);
    EXPECT_EQ(lod, 0);
    importer->setShapeLoadOption(I::VorALL_LODS, 4);
    // Negative indices are kept as they are when a level is chosen by index, so -2 comes back and
    // the 4 of the call before is gone.
    importer->setShapeLoadOption(I::VorLOD_BY_INDEX, -2);
    EXPECT_EQ(importer->shapeLoadOption(lod), I::VorLOD_BY_INDEX);
    EXPECT_EQ(lod, -2);
}

TEST_F(ImporterTest, takesLayerFiltersFromTheEnvironmentAndOnlyWhileLayersAreOn) {
    VorEnvironment::setOption(VorEnvironment::VorLAYER_FILTERS, VorString("Skin,Frame"));
    // The importer of the fixture was made before the option was set. A second one, made
    // afterwards, is the one that has to start with the filters.
    const VorEntityPtr<VorCADImporter> other = VorEntityFactory::createCADImporter();
    EXPECT_EQ(other->layerFilterOption(), VorString("Skin,Frame"));
    // While layers are on, an empty filter is a valid request: it returns 1 and removes what came
    // from the environment.
    EXPECT_EQ(other->setLayerFilterOption(""), 1);
    EXPECT_TRUE(other->layerFilterOption().isEmpty());

    _VorDebug::setOption(_VorDebug::VorLAYER_MANAGER, 0);
    const Messages errors(VorInfo::VorERROR);
    // With the layer manager off, both calls return 0. Clearing a filter passes without a message,
    // since nothing is lost by it; asking for a real filter raises an error. One Messages object
    // serves both, so the first check has to come before the second call.
    EXPECT_EQ(other->setLayerFilterOption(""), 0);
    EXPECT_EQ(errors.text(), "");
    EXPECT_EQ(other->setLayerFilterOption("Skin"), 0);
    EXPECT_NE(errors.text(), "");
}

} // namespace
