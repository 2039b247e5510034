/*
 * Checks how names become output paths, from cleansing and macros to keeping node names below the
 * output directory, and the order in which directories are searched for common parts.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/OutputNames.h>
#include <quill/tarn/storage/JtStorageManager.h>

namespace {

using NamesTest = LibraryTest;

TEST_F(NamesTest, MacrosComeAfterTheCharactersAndNeverSearchTheirOwnWork) {
    quill::OutputPaths paths;
    // Macros apply in order, each to the result of the last, and an empty key is skipped.
    // Cleansing first gives axb_x_y, then come axxb_xx_y, bxxb_xx_y and cxxc_xx_y; no space is
    // left for the last macro.
    paths.macros = {{"x", "xx"}, {"", "never"}, {"a", "b"}, {"b", "c"}, {" ", "-"}};
    JtString name = "axb x.y";
    paths.cleanse(name, true);
    EXPECT_EQ(name, JtString("cxxc_xx_y"));
    name = "a b";
    paths.cleanse(name, false);
    EXPECT_EQ(name, JtString("c-c"));
}

TEST_F(NamesTest, NamesOfNodesStayInTheDirectory) {
    // A leading slash, a drive or a component that is exactly two dots becomes an underscore; dots
    // inside a name stay.
    const std::pair<const char*, const char*> cases[] = {{"bolt", "bolt"},
                                                         {"sub/bolt", "sub/bolt"},
                                                         {"../bolt", "_/bolt"},
                                                         {"/etc/bolt", "_etc/bolt"},
                                                         {"C:\\bolt", "_\\bolt"},
                                                         {"_:bolt", "_:bolt"},
                                                         {"a/../../b", "a/_/_/b"},
                                                         {"..", "_"},
                                                         {"a..b", "a..b"},
                                                         {"..\\..", "_\\_"},
                                                         {"\\\\server\\b", "_\\server\\b"}};
    for (const auto& [name, kept] : cases) EXPECT_EQ(quill::keptInside(name), JtString(kept)) << name;
}

TEST_F(NamesTest, CommonPartsAreSearchedFirst) {
    // The star separates directories and each gets a slash appended, even one that ends in a slash
    // already.
    quill::searchCommonParts("lib1*lib2/");
    EXPECT_EQ(JtFSStorageManager::searchPaths(),
              (std::vector<JtString>{"lib1/", "lib2//", JtFSStorageManager::relativeToParent, ""}));
    // The search paths are static and would otherwise reach later tests.
    JtFSStorageManager::reset();
}

} // namespace
