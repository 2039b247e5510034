#include "MeshHistory.h"

#include <Library.h>

// MeshHistory says what is right. A failure names the seed and all steps.

TEST(MeshHistories, EndWithFilesThatShowTheGeometryAsItIs) {
    const Folder folder;
    const Messages warnings, errors(VorInfo::VorERROR);
    for (unsigned seed = 0; seed < 8; ++seed)
        EXPECT_EQ(MeshHistory(folder / "model", seed).run(), "") << "seed " << seed;
}
