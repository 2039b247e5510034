/*
 * Checks how the importer answers input it cannot use and what it tells about a file without
 * importing it. The cases write a file through the ImportTest fixture, import it, and then look at
 * three things together: the returned model, the codes in the fault list and the text sent to the
 * error stream. Damaged bytes, a structure that multiplies without bound and a large but regular
 * product mark the line between what is refused and what is accepted. The last cases read the
 * version and the info segment through the importer directly, so they use neither the model nor
 * the fault list of the fixture.
 */
#include "Importing.h"

namespace {

using FailureTest = ImportTest;

// The call without a list has nowhere to put a fault, so its null result is the only answer. The
// two calls with a list share the fixture's pointer, and the second must show the buffer code
// alone: a code left from the call before would make the vector two long.
TEST_F(FailureTest, nothingToReadIsAFaultWhenThereIsAList) {
    EXPECT_EQ(importer->import(VorString()), nullptr);
    EXPECT_EQ(importer->import(VorString(), faults), nullptr);
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorFILE_OPEN_FAULT});
    // A real byte gives the buffer a valid address, so it is the length of 0 that is refused and
    // not a null pointer.
    unsigned char byte = 0;
    EXPECT_EQ(importer->import(&byte, 0, faults), nullptr);
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorBUFFER_OPEN_FAULT});
}

TEST_F(FailureTest, aMissingFileIsNamed) {
    // Set up before the import, because the text it is asked for below has to come from that
    // import.
    const Messages errors(VorInfo::VorERROR);
    EXPECT_EQ(import("gone.jt"), nullptr);
    // The import is given the whole path, yet the message and the context string of the fault name
    // the file without its directory.
    EXPECT_NE(errors.text().find("Unable to open 'gone.jt'.\nUnable to locate file.\nAborting import.\n"),
              std::string::npos);
    // An ASSERT, because the next line takes element 0 and must not run on an empty or missing
    // list.
    ASSERT_EQ(faultCodes(), std::vector{VorFault::VorFILE_OPEN_FAULT});
    EXPECT_EQ(static_cast<VorFault*>((*faults)[0])->getContextString(), VorString("gone.jt"));
}

// Whatever is wrong with a file, it is reported, and what could be read is sound.
TEST_F(FailureTest, damagedFilesAreReported) {
    write("good.jt", {partNode("b.part;0;1:")}, "a.asm;0;0:");
    // The intact bytes stay in memory, and every damaged variant starts from a fresh copy of them,
    // so damage does not add up from round to round.
    const std::string good = contents(path("good.jt"));
    // True when an import left both a fault code and an error text. One without the other counts
    // as not reported.
    const auto damaged = [&](const std::string& bytes) {
        // The stream is a temporary and closes at the end of this statement, so the bytes are in
        // the file before it is imported. Binary mode keeps them from being converted.
        std::ofstream(path("bad.jt"), std::ios::binary).write(bytes.data(), std::streamsize(bytes.size()));
        // A new object for each call, so the text of an earlier variant cannot make this one look
        // reported. The codes are fresh too, since import() drops the previous list first.
        const Messages errors(VorInfo::VorERROR);
        import("bad.jt");
        return !faultCodes().empty() && !errors.text().empty();
    };
    // The counter-check: written back unchanged, the same bytes raise no such report, so the
    // results in the loop come from the damage.
    EXPECT_FALSE(damaged(good));
    // Steps of 7 bytes spread the damage over the whole file without an import for each offset.
    // The first round has at = 0, which cuts the file to nothing and changes its very first byte.
    for (std::size_t at = 0; at < good.size(); at += 7) {
        std::string bytes = good;
        bytes.resize(at);
        EXPECT_TRUE(damaged(bytes)) << "cut at " << at;
        bytes = good;
        // Inverting all eight bits makes the byte differ whatever it was, for example 0x00 becomes
        // 0xFF. A fixed replacement value could happen to equal the original.
        bytes[at] = char(~bytes[at]);
        EXPECT_TRUE(damaged(bytes)) << "changed at " << at;
    }
}

// Each of the 20 levels holds the level below twice, so the number of ways down to the part
// doubles each time: 2, 4, 8 and at last 2^20 = 1048576. The file itself stores each level once
// and stays small.
TEST_F(FailureTest, aSmallFileThatGrowsWithoutEndIsRefused) {
    SharedPtr<JtNode> level = partNode("b.part;0;1:");
    for (int i = 0; i < 20; ++i) {
        const auto above = named<KivMetaDataNode>("level" + std::to_string(i) + ".asm;0;0:");
        // Both children are appended before the assignment, so they are the old level. Only then
        // does level move up to the new node.
        level = with(with(above, level), level);
    }
    write("growing.jt", {level});
    const Messages errors(VorInfo::VorERROR);
    EXPECT_EQ(import("growing.jt"), nullptr);
    EXPECT_NE(errors.text().find("Corrupt file."), std::string::npos);
}

// A stadium has hundreds of thousands of places, and is made of a few rows.
TEST_F(FailureTest, aRegularProductIsNoSuchFile) {
    // The counterpart to the growing file: four levels of 20 places give 20^4 = 160000 seats from
    // 80 stored instances. The importer has to tell such a product from a corrupt one, although
    // both unfold to far more than they store.
    SharedPtr<JtNode> below = partNode("seat.part;0;0:");
    for (const std::string name : {"row", "block", "tier", "stadium"}) {
        const auto above = named<KivMetaDataNode>(name + ".asm;0;0:");
        // The instance takes the name of the node it places, so all 20 places in a level carry the
        // same name and id.
        for (int i = 0; i < 20; ++i) with(above, placed(quill::nameProperty(*below).utf8(), below));
        below = above;
    }
    write("stadium.jt", {below});
    // Exploding makes the importer build an assembly for each place instead of referring to the
    // first one, which is the expensive way through this structure.
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    EXPECT_TRUE(import("stadium.jt"));
}

// What a file tells

TEST_F(FailureTest, theVersionStandsAtTheHeadOfAFile) {
    // Each case gives the text of a file, the expected return value and the two numbers. A head
    // without a minor number still succeeds and yields -1 for it, as "Version 10 x" gives 10 and
    // -1. A lower case "version" or an empty file answers 0 and sets both numbers to -1.
    const struct {
        const char* text;
        int answer, major, minor;
    } cases[] = {{"Version 9.5 JT", 1, 9, 5},
                 {"Version 10 x", 1, 10, -1},
                 {"version 9.5", 0, -1, -1},
                 {"", 0, -1, -1}};
    for (const auto& c : cases) {
        // Opening truncates the file of the case before, and the temporary stream closes here, so
        // the text is complete when the version is read.
        std::ofstream(path("v.jt")) << c.text;
        // 3 is not among the expected values, so a number that the call leaves untouched shows up
        // as a mismatch.
        int major = 3, minor = 3;
        EXPECT_EQ(importer->getJtFileVersion(name("v.jt"), major, minor), c.answer) << c.text;
        EXPECT_EQ(major, c.major) << c.text;
        EXPECT_EQ(minor, c.minor) << c.text;
    }
    int major, minor;
    EXPECT_EQ(importer->getJtFileVersion(name("gone.jt"), major, minor), 0);
}

TEST_F(FailureTest, infoOfAFileIsReadAlone) {
    const auto file = partition("a.jt");
    // The info segment belongs to the partition and not to a node, so the property must come back
    // without any import of the part below.
    file->infoSegment().insert("Author", "Zoë");
    file->appendChild(partNode(""));
    ASSERT_TRUE(file->save());
    VorEntityList* props = nullptr;
    ASSERT_EQ(importer->getInfoSegmentProps(name("a.jt"), props), 1);
    // Keeps the list alive under a second name, because props is handed to a failing call below
    // that sets it to null.
    const VorEntityPtr<VorEntityList> held = props;
    ASSERT_EQ(props->length(), 1);
    VorString key, value;
    static_cast<VorProperty*>((*props)[0])->getInternal(key, value);
    EXPECT_EQ(key, VorString("Author"));
    EXPECT_EQ(value, VorString("Zoë"));
    // props still points to the first list here. The failure has to clear it, or a caller would
    // take the old properties for those of the missing file.
    EXPECT_EQ(importer->getInfoSegmentProps(name("gone.jt"), props), 0);
    EXPECT_EQ(props, nullptr);
    // A null buffer is refused even though the length claims 5 bytes.
    EXPECT_EQ(importer->getInfoSegmentProps(nullptr, 5, props), 0);
}

} // namespace
