/*
 * Checks how motion groups are written to and read from .lkm files in four formats. Files
 * assembled byte by byte serve as the reference in both directions: the reader must get the
 * expected motions out of them, and the writer must produce the same bytes. The fixture joins a
 * small assembly, a motion group, save() and load(), and text() turns a group into lines that can
 * be compared. Later tests change the model between save and load, or before the save, to see
 * which node a record goes to. The last ones take the same files through the exporter and importer
 * that keep frames on the nodes themselves.
 */
#include <roads/Models.h>
#include <roads/Road.h>
#include <roads/content/Motion.h>

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <zlib.h>

#include <csignal>

using namespace content;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using M = VorMotionManager;
using G = VorMotionGroup;

namespace {

// Files put together by hand

std::string u32(std::size_t n) { return {char(n >> 24), char(n >> 16), char(n >> 8), char(n)}; }
// The length goes first and counts bytes, so counted("Inches") is 00 00 00 06 and then six
// letters. A terminating NUL is counted only if the caller has put it into the string.
std::string counted(const std::string& bytes) { return u32(bytes.size()) + bytes; }
// Makes two bytes of each ASCII character, the zero first for big-endian. The s suffix matters:
// without it, "\0" would be taken as an empty C string and the zero byte would be lost.
std::string wide(const std::string& ascii, bool bigEndian = true) {
    std::string units;
    for (const char c : ascii) units += bigEndian ? "\0"s + c : c + "\0"s;
    return units;
}
// compressBound() gives the largest size that the result can have. compress() then sets size to
// what it really used, and the rest of the buffer has to be cut off, or stray zeros would follow
// the stream.
std::string deflated(const std::string& plain) {
    uLongf size = compressBound(plain.size());
    std::string out(size, 0);
    compress(reinterpret_cast<Bytef*>(out.data()), &size, reinterpret_cast<const Bytef*>(plain.data()),
             plain.size());
    return out.substr(0, size);
}
// The title's length includes its NUL: "Larkin Motion File" has 18 characters and is counted as
// 19. The record count comes before the matrix count.
std::string header(const std::string& text, std::size_t records, std::size_t matrices) {
    return counted(text + '\0') + u32(records) + u32(matrices);
}
// Sixteen big-endian floats make an identity matrix whose thirteenth value is the shift along x.
// The caller passes the bits of that float: 0x40000000 is 2 and 0xC0400000 is -3.
std::string matrix(std::uint32_t bitsOfX) {
    const std::string one = u32(0x3F800000), zero = u32(0), gap = zero + zero + zero + zero;
    return one + gap + one + gap + one + zero + u32(bitsOfX) + zero + zero + one;
}

// The trailing NUL belongs to the path and to its size, which is 12 + 14 + 1 = 27. The s suffix
// keeps it, and also the NULs in the middle of ngid.
const std::string name = "arm.asm;1;1:hand.part;1;2:\0"s;
const std::string ngid = "$$NGID<chain>=\"JT_PROP_NAME\"\0arm.asm;1;1:\0hand.part;1;2:\0\0"s;
// A frame list is a count followed by matrix numbers that begin at 1. Here two frames use matrix 1
// and matrix 2, hence the shifts 2 and -3.
const std::string matrices = matrix(0x40000000) + matrix(0xC0400000), frames = u32(2) + u32(1) + u32(2);
const std::string units = u32(0xEEFFEEFF) + counted("Inches");
// The size in front of a wide name counts characters, not bytes: 27 is written and 54 bytes
// follow. These constants are built in the order of their definition, so each must stay below the
// ones it uses.
const std::string upToNgids =
    header("KivProducts Motion File 3.0", 1, 2) + matrices + u32(name.size()) + wide(name) + frames;
std::string ngids(const std::string& plain) { return u32(0xFFEEFFEE) + counted(deflated(plain)); }
// Indexed by the format's enumerator, whose values run from 0 to 3, so the order here must be that
// of the formats. The fourth compresses all that follows the header as one stream, while the third
// compresses only its NGID block.
const std::string byHand[] = {header("Larkin Motion File", 1, 2) + matrices + counted(name) + frames,
                              header("KivProducts Motion File 2.0", 1, 2) + matrices + counted(name) + frames,
                              upToNgids + ngids(wide(ngid)) + units,
                              header("KivProducts Motion File 4.0", 1, 2) +
                                  deflated(matrices + u32(ngid.size()) + wide(ngid) + frames + units)};
// One line for each motion: the path with each node's id behind its name, then the x shift of each
// frame. The arm has id 1 and the hand has id 2.
const std::string waving = "/arm1/hand2 2 -3\n";

// Sets up an arm in inches that holds one hand, and an empty absolute group for it. unitsRead
// starts as mils, which none of the files names, so a load that leaves it untouched shows.
class MotionFileTest : public RoadTest {
  protected:
    MotionFileTest() {
        arm->addChild(hand);
        arm->setUnits(VorINCHES);
    }
    int save(G* group, M::MotionFormat format, const char* file = "m") {
        return manager.exportMotionGroup(group, (directory / "out").c_str(), format, file);
    }
    G* load(VorHierarchy* root, const char* file = "out/m.lkm") {
        return manager.importMotionGroup(root, (directory / file).c_str(), unitsRead);
    }
    // Puts the bytes beside the "out" directory rather than into it, so that files(), which is
    // compared after a save, doesn't list them.
    G* loadBytes(const std::string& bytes) {
        std::ofstream(directory / "in.lkm", std::ios::binary) << bytes;
        return load(arm, "in.lkm");
    }
    // A load that failed reads "none" and a group without motions reads "", so the tests can tell
    // a refusal from an empty result.
    static std::string text(const G* group) { return group ? describeMotions(*group) : "none"; }

    M& manager = *VorEntityFactory::getMotionManager();
    VorEntityPtr<VorAssembly> arm = VorEntityFactory::createAssembly("arm", 1, 1);
    VorPart* hand = VorEntityFactory::createPart("hand", 1, 2);
    G* group = manager.createMotionGroup(arm, G::MTNEXP_ABSOLUTE);
    VorUnits unitsRead = VorMILS;
};

// Runs each TEST_P below once per format. GetParam() is also the index into byHand.
class EachMotionFormat : public MotionFileTest, public testing::WithParamInterface<M::MotionFormat> {};
INSTANTIATE_TEST_SUITE_P(, EachMotionFormat,
                         testing::Values(M::VorMotionFormat1, M::VorMotionFormat2, M::VorMotionFormat3,
                                         M::VorMotionFormat4));

TEST_P(EachMotionFormat, HasItsBytes) {
    EXPECT_EQ(text(loadBytes(byHand[GetParam()])), waving);
    // The first two formats have no units block, so their units come back as unknown instead of
    // keeping the earlier value.
    EXPECT_EQ(unitsRead, GetParam() >= M::VorMotionFormat3 ? VorINCHES : VorUNKNOWN);
    addMotion(*group, {hand}, {2, -3});
    ASSERT_TRUE(save(group, GetParam()));
    EXPECT_EQ(files(), (Files{{"m.lkm", byHand[GetParam()]}}));
}

// The 1500 letters check that a long name is neither cut in the motion file nor in the model. The
// wheel lies below both axles as the same node, so its two motions differ by path alone.
TEST_P(EachMotionFormat, FindsItsOccurrencesInAModelThatWasReadAnew) {
    for (const auto type : {G::MTNEXP_ABSOLUTE, G::MTNEXP_DELTA}) {
        auto car = models::car();
        car->child(2)->setName(std::string(1500, 'b').c_str());
        G* written = addMotions(*car, type);
        VorHierarchy* wheel = static_cast<VorAssembly*>(car->child(0))->child(0);
        addMotion(*written, {car, car->child(0), wheel}, {4, 5});
        addMotion(*written, {car, car->child(1), wheel}, {6});
        exporter->setExportOption(X::VorMONOLITHIC);
        ASSERT_TRUE(save(written, GetParam()) && write(car));
        // Taken as text because the group goes away with its model at car.reset(). After that, the
        // second load has nothing but the files to go by.
        const std::string expected = text(written);
        EXPECT_EQ(text(load(car)), expected);
        car.reset();

        const auto again = read("out/car.jt");
        const G* found = load(again);
        ASSERT_EQ(text(found), expected);
        EXPECT_EQ(found->getMatrixType(), type);
    }
}

// Tries each shorter length of the file, from 0 up to one byte less than the whole. A refusal must
// come with an error, and an accepted file must come without one.
TEST_P(EachMotionFormat, ThatIsCutGivesNoGroup) {
    const std::string& whole = byHand[GetParam()];
    const auto endsAt = [](std::size_t size, std::size_t section) {
        return size >= section && size < section + 4;
    };
    for (std::size_t size = 0; size < whole.size(); ++size) {
        const Messages errors(VorInfo::VorERROR);
        // In format 3 the file may end where the NGID block or the units block would begin, or
        // inside that block's four-byte marker. The units block has 4 + 4 + 6 = 14 bytes, so cuts
        // that lack the last 14 to 11 bytes are accepted, and one that lacks 10 is not.
        const bool accepted = GetParam() == M::VorMotionFormat3 &&
                              (endsAt(size, upToNgids.size()) || endsAt(size, whole.size() - units.size()));
        EXPECT_EQ(text(loadBytes(whole.substr(0, size))), accepted ? waving : "none") << size;
        EXPECT_EQ(errors.text().empty(), accepted) << size;
    }
}

// Saves an empty group first, then one whose file would be a single byte larger than the limit
// allows. Comparing the whole directory shows that the old file keeps its content and that no
// partial file stays behind.
TEST_P(EachMotionFormat, ThatFindsNoRoomLeavesTheOldFileWhole) {
    ASSERT_TRUE(save(group, GetParam()));
    const Files before = files();
    addMotion(*group, {hand}, {2, -3});
    const Messages errors(VorInfo::VorERROR);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit tight{byHand[GetParam()].size() - 1, usual.rlim_max};
    // By default SIGXFSZ ends the process at the limit. Ignored, it lets the write fail with an
    // error that the exporter can report. Only the soft limit is lowered, so it can be raised
    // again.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &tight);
    const int saved = save(group, GetParam());
    // The limit holds for the whole process, so it is lifted before the expectations, which may
    // have output of their own to write.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_FALSE(saved);
    EXPECT_THAT(errors.text(), HasSubstr("VorMotionExporter::exportMotion()"));
    EXPECT_EQ(files(), before);
}

TEST_P(EachMotionFormat, IsForTheNodeThatTheHostSaysWhateverItsName) {
    const auto car = models::car();
    // A child with the context's own name. Once the context is called "auto", this child is the
    // one that fits the first name in the file, and yet the motions must still start from the node
    // passed to load().
    car->addChild(models::part("car"));
    G* const written = addMotions(*car);
    VorHierarchy* const wheel = static_cast<VorAssembly*>(car->child(0))->child(0);
    addMotion(*written, {car, car->child(0), wheel}, {4, 5});
    addMotion(*written, {car}, {6});
    ASSERT_TRUE(save(written, GetParam()));
    car->setName("auto");
    EXPECT_EQ(text(load(car)), text(written));
}

TEST_P(EachMotionFormat, HoldsAGroupWithoutMotions) {
    ASSERT_TRUE(save(group, GetParam()));
    EXPECT_EQ(text(load(arm)), "");
}

TEST_F(MotionFileTest, ReadsWhatOthersWriteAndRefusesTheRest) {
    const std::string body = matrices + counted(name), other = "other.asm;1;1:\0"s;
    // The plain name in this record leads nowhere in the arm, so a case built on it can reach the
    // hand only through its NGIDs. That proves that they were decoded.
    const std::string byNgid =
        header("KivProducts Motion File 3.1", 1, 2) + matrices + u32(other.size()) + wide(other) + frames;
    // Each case changes one thing in a file that would otherwise be read. In "shared matrices" the
    // numbers 2, 2, 1 give -3 -3 2. Matrices 0 and 3 lie just outside the range 1 to 2. The large
    // counts promise more than the bytes hold and must be refused. "no end" unpacks to 1 << 25
    // zero bytes, which is exactly 1 << 19 matrices of 64 bytes with nothing behind them. "twice"
    // repeats a record, and the path still gets one motion.
    const struct {
        const char* what;
        std::string bytes, motions;
    } cases[] = {
        {"shared matrices",
         header("a Larkin Motion File 2.0", 1, 2) + body + u32(3) + u32(2) + u32(2) + u32(1),
         "/arm1/hand2 -3 -3 2\n"},
        {"an NGID without names", upToNgids + ngids(wide("$$NGID<chain>=\"OTHER\"\0a\0b\0\0"s)) + units,
         waving},
        {"little-endian", byNgid + ngids(wide(ngid, false)), waving},
        {"a word before", byNgid + ngids(wide("CHAINWORD" + ngid, false)), waving},
        {"shorter than the word", byNgid + ngids(wide("CH\0\0"s, false)), "none"},
        {"too many NGIDs", byNgid + ngids(wide(ngid + ngid)), "none"},
        {"wrong marker", upToNgids + units, "none"},
        {"unknown version", header("KivProducts Motion File 5.0", 1, 2) + body + frames, "none"},
        {"matrix 0", header("Larkin Motion File", 1, 2) + body + u32(1) + u32(0), "none"},
        {"matrix 3", header("Larkin Motion File", 1, 2) + body + u32(1) + u32(3), "none"},
        {"many frames", header("Larkin Motion File", 1, 2) + body + u32(0xFFFFFFFF), "none"},
        {"many matrices", header("Larkin Motion File", 1, 0x7FFFFFFF) + body + frames, "none"},
        {"many records", header("Larkin Motion File", 0x7FFFFFFF, 2) + body + frames, "none"},
        {"no end", header("KivProducts Motion File 4.0", 0, 1 << 19) + deflated(std::string(1 << 25, 0)),
         "none"},
        {"twice", header("Larkin Motion File", 2, 2) + body + frames + counted(name) + frames, waving},
    };
    const Messages errors(VorInfo::VorERROR);
    for (const auto& [what, bytes, motions] : cases) EXPECT_EQ(text(loadBytes(bytes)), motions) << what;
}

// An absolute motion that stays where its node stands is left out: resting lies at 5 and has the
// frames 5, 5. So are motions of a node in another model and of one that no longer exists. Frames
// are counted afterwards because the export must not alter the group.
TEST_F(MotionFileTest, LeavesOutWhatIsStaticOrElsewhereAndLeavesTheModelAlone) {
    const auto elsewhere = models::car();
    VorPart *resting = VorEntityFactory::createPart("resting", 1, 3),
            *lost = VorEntityFactory::createPart("lost", 1, 4);
    arm->addChild(resting);
    resting->setTransform(movedBy(5));
    const VorMotion* rest = addMotion(*group, {resting}, {5, 5});
    addMotion(*group, {elsewhere->child(0)}, {1, 2});
    // A missing frame is written as no shift at all, so the hand reads 5 0.
    VorTransform* none = nullptr;
    addMotion(*group, {hand}, {5})->addFrames(&none, 1);
    addMotion(*group, {arm, lost}, {0});
    // The temporary takes hold of the part and lets go at the end of the statement, which destroys
    // it while the motion's path still names it.
    VorEntityPtr<VorPart>{lost};

    const Messages warnings;
    ASSERT_TRUE(save(group, M::VorMotionFormat3));
    EXPECT_THAT(warnings.text(), HasSubstr("Skipping"));
    EXPECT_EQ(rest->numFrames(), 2);
    EXPECT_EQ(text(load(arm)), "/arm1/hand2 5 0\n");

    // In a delta group the same frames mean the opposite: 5, 5 moves the resting part, while 0, 0
    // leaves the hand where it is and is dropped.
    G* changes = manager.createMotionGroup(arm, G::MTNEXP_DELTA);
    addMotion(*changes, {resting}, {5, 5});
    addMotion(*changes, {hand}, {0, 0});
    ASSERT_TRUE(save(changes, M::VorMotionFormat1));
    EXPECT_EQ(text(load(arm)), "/arm1/resting3 5 5\n");
}

TEST_P(EachMotionFormat, HasPathsFromTheContextToWhereTheNodesLie) {
    const auto lid = models::part("lid");
    const auto drawer = models::assembly("drawer", {}), desk = models::assembly("desk", {lid, drawer});
    // addMotions() gives child i the frames 0.1 * i, i + 1.5 and -7, so the first number tells
    // whose motion a line is: 0 for the lid and 0.1 for the drawer, wherever they lie.
    G* both = addMotions(*desk);
    desk->removeChild(lid);
    drawer->addChild(lid);
    ASSERT_TRUE(save(both, GetParam()));
    EXPECT_EQ(text(load(desk)), "/desk0/drawer0/lid0 0 1.5 -7\n/desk0/drawer0 0.1 2.5 -7\n");
    both = load(desk); // whose paths name every node on the way
    drawer->removeChild(lid);
    desk->addChild(lid);
    ASSERT_TRUE(save(both, GetParam()));
    EXPECT_EQ(text(load(desk)), "/desk0/lid0 0 1.5 -7\n/desk0/drawer0 0.1 2.5 -7\n");

    // The path starts at the car, above the group's context. The file must begin at the axle,
    // since that is the root it is later loaded for.
    const auto car = models::car();
    auto* axle = static_cast<VorAssembly*>(car->child(0));
    G* below = manager.createMotionGroup(axle, G::MTNEXP_ABSOLUTE);
    addMotion(*below, {car, axle, axle->child(0)}, {4, 5});
    ASSERT_TRUE(save(below, GetParam()));
    EXPECT_EQ(text(load(axle)), "/axle0/wheel0 4 5\n");
}

// A reader ends at a record that it can't place, and takes names without their ids when nothing else fits.
TEST_P(EachMotionFormat, LosesNoMotionToOneOfARemovedOccurrenceOrOfANamesake) {
    const auto car = models::car();
    G* all = addMotions(*car);
    const std::string before = text(all);
    car->removeChild(0); // its instance has the same name
    const Messages warnings;
    ASSERT_TRUE(save(all, GetParam()));
    EXPECT_THAT(warnings.text(), HasSubstr("Skipping"));
    // The first line belongs to the axle that was removed. The rest must come back unchanged, the
    // motion of its instance included.
    EXPECT_EQ(text(load(car)), before.substr(before.find('\n') + 1));

    const auto box =
        models::assembly("box", {models::part("bolt"), models::part("bolt"), models::part("lid")});
    // Now name, revision and id are the same for both bolts, so their records can't be told apart
    // by these. Each bolt must still get its own motion back.
    for (int i = 0; i < 3; ++i) box->child(i)->setId(5);
    all = addMotions(*box);
    ASSERT_TRUE(save(all, GetParam()));
    EXPECT_EQ(text(load(box)), text(all));
}

// A path in the file names the box and then the lid. Looking up the lid alone must find the same
// motion, and adding one for it must be refused as a duplicate.
TEST_P(EachMotionFormat, IsReadAsMotionsThatAnyPathFinds) {
    const auto box = models::assembly("box", {models::part("lid")});
    ASSERT_TRUE(save(addMotions(*box), GetParam()));
    G* again = load(box);
    VorReference path;
    setPath(path, {box->child(0)}); // the file begins at the box
    VorMotion* found = nullptr;
    EXPECT_TRUE(again->getMotion(path, found));
    EXPECT_EQ(again->addMotion(path), nullptr);
}

// Saves a group whose nodes are mostly unread, and expects its motions to be complete once the
// model is loaded in full. The axle and wheel added in between have fitting names and must not
// draw the motion to themselves.
TEST_P(EachMotionFormat, KeepsTheMotionsOfNodesThatWereNotRead) {
    VorEntityPtr<VorHierarchy> car = models::car().get();
    auto* const axle = static_cast<VorAssembly*>(static_cast<VorAssembly&>(*car).child(0));
    G* motions = manager.createMotionGroup(static_cast<VorAssembly*>(car.get()), G::MTNEXP_ABSOLUTE);
    addMotion(*motions, {car, axle, axle->child(0)}, {4, 5});
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(save(motions, GetParam()) && write(car));
    const std::string expected = text(motions);
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    car = read("out/car.jt");
    // Nothing there is to be taken for the wheel of the axle that wasn't read.
    static_cast<VorAssembly&>(*car).addChild(models::assembly("axle", {models::part("wheel")}));
    ASSERT_TRUE(save(load(car), GetParam()));
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    car = read("out/car.jt");
    EXPECT_EQ(text(load(car)), expected);
}

// Both groups are loaded while the files below the box are still unread, one from the top and one
// from the box. When the nodes arrive, the existing paths must lead to them without another load.
TEST_P(EachMotionFormat, FindsNodesOnceTheirFilesAreRead) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto mark = [](VorHierarchy* node) { node->addProp(VorEntityFactory::createProperty("a", "b")); };
    {
        const auto lid = models::part("lid");
        const auto top =
            models::assembly("top", {models::assembly("box", {models::assembly("frame", {lid})})});
        auto* box = static_cast<VorAssembly*>(top->child(0));
        for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{lid, box->child(0), box}) mark(node);
        G* motions = manager.createMotionGroup(top, G::MTNEXP_ABSOLUTE);
        addMotion(*motions, {box, box->child(0), lid}, {1, 2});
        addMotion(*motions, {box}, {3, 4});
        ASSERT_TRUE(save(motions, GetParam()) && write(top));
        motions = manager.createMotionGroup(box, G::MTNEXP_ABSOLUTE);
        addMotion(*motions, {box->child(0), lid}, {5, 6});
        ASSERT_TRUE(save(motions, GetParam(), "box"));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    auto* const box = static_cast<VorAssembly*>(static_cast<VorAssembly&>(*top).child(0));
    G *ofTop = load(top), *ofBox = load(box, "out/box.lkm");
    ASSERT_TRUE(box->loadAssembly((directory / "out/box.jt").c_str()));
    auto* const frame = static_cast<VorAssembly*>(box->child(0));
    frame->setName("frame"); // reads its file
    ASSERT_EQ(frame->numChildren(), 1);
    VorHierarchy* const lid = frame->child(0);
    // The first motion of either group must end at the very lid that was read, not at an equal
    // one. Saving and loading again shows that the resolved paths can also be written.
    for (const auto& [motions, count] : {std::pair(ofTop, 2), std::pair(ofBox, 1)}) {
        ASSERT_EQ(motions->numMotions(), count);
        VorMotion* motion = nullptr;
        VorHierarchy* last = nullptr;
        ASSERT_TRUE(motions->getMotion(0, motion) && motion->getOccurrencePath().getLastLinkNode(last));
        EXPECT_EQ(last, lid);
        const std::string moved = text(motions);
        ASSERT_TRUE(save(motions, GetParam(), "again"));
        EXPECT_EQ(text(load(motions->getContext(), "out/again.lkm")), moved);
    }
}

// The box held the first bolt, so removing it destroys the node. Two more bolts of the same name
// remain, one beside it and one in the shelf, and neither may get the motion. The save still
// succeeds, with an empty file and an error that names the loss.
TEST_P(EachMotionFormat, LacksTheMotionOfADeletedNodeAndSaysSo) {
    const auto shelf = models::assembly("shelf", {models::part("bolt")});
    const auto box = models::assembly("box", {models::part("bolt"), models::part("bolt"), shelf});
    G* motions = manager.createMotionGroup(box, G::MTNEXP_ABSOLUTE);
    addMotion(*motions, {box->child(0)}, {1, 2});
    box->removeChild(0);
    const Messages errors(VorInfo::VorERROR);
    ASSERT_TRUE(save(motions, GetParam()));
    EXPECT_THAT(errors.text(), HasSubstr("The motion of 'bolt.part;1;0:' has lost its node."));
    EXPECT_EQ(text(load(box)), "");
}

// Neither those that have lost their nodes nor second ones may go to it.
TEST_P(EachMotionFormat, GivesANamesakeNoMotionThatIsLeftOver) {
    const auto next = models::assembly("gripper", {models::part("jaw")});
    const auto gripper = models::assembly("gripper", {models::part("jaw"), models::part("screw")});
    const auto machine = models::assembly("machine", {gripper, models::part("screw")});
    G* motions = manager.createMotionGroup(machine, G::MTNEXP_ABSOLUTE);
    for (const int i : {0, 1}) addMotion(*motions, {gripper, gripper->child(i)}, {i + 1.0});
    // The new gripper has a jaw but no screw. The jaw's motion passes to its counterpart, while
    // the screw's keeps a path of unknown nodes, one "?" for each of its three levels, and doesn't
    // go to the machine's own screw.
    machine->replaceChild(gripper, next);
    ASSERT_TRUE(save(motions, GetParam()));
    EXPECT_EQ(text(load(machine)), "/machine0/gripper0/jaw0 1\n/?/?/? 2\n");

    const auto jaw = models::part("jaw"), spare = models::part("jaw");
    const auto twice = models::assembly("gripper", {jaw});
    const auto cell = models::assembly("cell", {twice, VorEntityFactory::createInstance(twice), spare});
    motions = manager.createMotionGroup(cell, G::MTNEXP_ABSOLUTE);
    // The jaw has a motion at each of two places, 1 and 2. Once it lies directly in the cell, both
    // lead to the same spot: the first is written, and the second must not pass to the spare jaw.
    for (const int place : {0, 1}) addMotion(*motions, {cell->child(place), jaw}, {place + 1.0});
    spare->setId(5);
    twice->removeChild(jaw);
    cell->addChild(jaw);
    ASSERT_TRUE(save(motions, GetParam()));
    EXPECT_EQ(text(load(cell)), "/cell0/jaw0 1\n");
}

TEST_F(MotionFileTest, FollowsAPartToTheNextEditionInItsPlace) {
    write(models::assembly("box", {models::part("lid")}));
    const auto top = models::assembly("top", {read("out/box.jt")});
    auto* box = static_cast<VorAssembly*>(top->child(0));
    VorMotion* motion =
        addMotion(*manager.createMotionGroup(top, G::MTNEXP_ABSOLUTE), {box, box->child(0)}, {1});
    // Reading the file a second time gives new nodes. The old path must now end at the lid of the
    // new box, found by its place.
    top->replaceChild(box, read("out/box.jt"));
    VorHierarchy* last = nullptr;
    EXPECT_TRUE(motion->getOccurrencePath().getLastLinkNode(last));
    EXPECT_EQ(last, static_cast<VorAssembly*>(top->child(0))->child(0));
}

// One that rested where it stood moves once that place has another.
TEST_P(EachMotionFormat, ComparesFramesWithThePlaceWhereTheNodeStandsNow) {
    const auto lid = models::part("lid");
    const auto drawer = models::assembly("drawer", {}), desk = models::assembly("desk", {lid, drawer});
    drawer->setTransform(movedBy(5));
    G* motions = manager.createMotionGroup(desk, G::MTNEXP_ABSOLUTE);
    // At first the lid stands at 0, so the frames 0, 0 would be static. In the drawer it stands at
    // 5, and the same frames carry it away from there, so the motion has to be written.
    addMotion(*motions, {lid}, {0, 0});
    desk->removeChild(lid);
    drawer->addChild(lid);
    ASSERT_TRUE(save(motions, GetParam()));
    EXPECT_EQ(text(load(desk)), "/desk0/drawer0/lid0 0 0\n");
}

TEST_P(EachMotionFormat, GivesNoOccurrenceTheMotionOfOneThatWasRenamed) {
    const auto lid = models::part("lid");
    const auto box = models::assembly("box", {lid, models::placed(lid, 0, 0, 0), models::part("bolt")});
    G* all = addMotions(*box);
    ASSERT_TRUE(save(all, GetParam()));
    lid->setName("cover");
    // Renaming the lid doesn't rename its instance, which is still "lid" with id 1. The record of
    // the lid with id 0 therefore stays without a node, although that instance has its name.
    EXPECT_EQ(text(load(box)), "/?/? 0 1.5 -7\n/box0/lid1 0.1 2.5 -7\n/box0/bolt0 0.2 3.5 -7\n");
}

// Two revisions side by side. What takes the place of one by its name alone is named in a message.
TEST_P(EachMotionFormat, KeepsToItsRevisionOfAPart) {
    // The bolts share name and id and differ only in revision. With the first one gone, its motion
    // stays unplaced beside the second. A new bolt then gets it by name, whatever id the box has
    // given it, and a warning says so.
    const auto box = models::assembly(
        "box", {VorEntityFactory::createPart("bolt", 1, 0), VorEntityFactory::createPart("bolt", 2, 0)});
    ASSERT_TRUE(save(addMotions(*box), GetParam()));
    box->removeChild(0);
    EXPECT_EQ(text(load(box)), "/?/? 0 1.5 -7\n/box0/bolt0 0.1 2.5 -7\n");
    const Messages warnings;
    box->addChild(models::part("bolt"));
    int id = 0;
    box->child(1)->getId(id);
    EXPECT_EQ(text(load(box)), "/box0/bolt" + std::to_string(id) + " 0 1.5 -7\n/box0/bolt0 0.1 2.5 -7\n");
    EXPECT_THAT(warnings.text(), HasSubstr("bolt.part;1;0: has gone to what has its name now"));
}

// A record without a place of its own takes none from another.
TEST_P(EachMotionFormat, LeavesEachOccurrenceItsOwnMotion) {
    {
        const auto bolt = models::part("bolt"), other = models::part("bolt");
        const auto shelf = models::assembly("shelf", {other});
        const auto box = models::assembly("box", {bolt, models::part("nut"), shelf});
        bolt->setId(3), other->setId(3);
        G* all = addMotions(*box);
        addMotion(*all, {box, shelf, other}, {4});
        ASSERT_TRUE(save(all, GetParam()) && write(box));
    }
    // Each turn reads the model anew, since it is changed. First the bolt is removed, and the
    // equal bolt in the shelf must not get its record. Then the nut is removed and the bolt takes
    // over the nut's name and id, so it gets the nut's motion. Both turns end in the same text.
    for (const bool isRenamed : {false, true}) {
        const VorEntityPtr<VorHierarchy> root = read("out/box.jt");
        auto* const box = static_cast<VorAssembly*>(root.get());
        box->removeChild(isRenamed ? 1 : 0);
        if (isRenamed) { // to what another record names
            box->child(0)->setName("nut");
            box->child(0)->setId(0);
        }
        const Messages warnings;
        EXPECT_EQ(text(load(box)), "/?/? 0 1.5 -7\n/box0/nut0 0.1 2.5 -7\n/box0/shelf0 0.2 3.5 -7\n"
                                   "/box0/shelf0/bolt3 4\n");
        EXPECT_THAT(warnings.text(), HasSubstr("No node found for the motion of box.asm;1;0:bolt.part;1;3:"));
    }
}

// An empty name falls back to that of the context. The extension isn't doubled, but ".LKM" doesn't
// count as one. Dots and slashes become underscores, so "../up" turns into "___up" and stays in
// the directory.
TEST_F(MotionFileTest, NamesFilesAndSaysWhenItCannotWrite) {
    for (const char* file : {"", "Walk.lkm", "Walk.LKM", "../up"})
        ASSERT_TRUE(save(group, M::VorMotionFormat4, file));
    EXPECT_THAT(fileNames(), ElementsAre("Walk.lkm", "Walk_LKM.lkm", "___up.lkm", "arm.lkm"));

    const Messages errors(VorInfo::VorERROR);
    // A directory with the file's name makes opening it fail, whatever rights the user has.
    fs::create_directory(directory / "out/taken.lkm");
    EXPECT_FALSE(save(group, M::VorMotionFormat4, "taken"));
    EXPECT_THAT(errors.text(), HasSubstr("unable to open file"));
    EXPECT_FALSE(save(group, M::MotionFormat(4)));
    EXPECT_FALSE(save(nullptr, M::VorMotionFormat1));
    EXPECT_FALSE(manager.exportMotionGroup(group, "", M::VorMotionFormat1, "m"));
}

// Both "group2.0" and "group2-0" become group2_0.lkm, so the second is refused while the first may
// overwrite its own file. A load by the original name finds the changed one, unless something of
// exactly that name exists: then that is read, even if it is no motion file.
TEST_F(MotionFileTest, FindsAFileByTheNameThatItWasExportedWith) {
    ASSERT_TRUE(save(group, M::VorMotionFormat4, "group2.0"));
    EXPECT_THAT(fileNames(), ElementsAre("group2_0.lkm"));
    EXPECT_TRUE(load(arm, "out/group2.0.lkm"));
    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(save(group, M::VorMotionFormat4, "group2-0")) << "it would take the other's place";
    EXPECT_THAT(errors.text(), HasSubstr("Another motion lies in that file"));
    EXPECT_TRUE(save(group, M::VorMotionFormat4, "group2.0"));
    std::ofstream(directory / "out/group2.0.lkm") << "another";
    EXPECT_FALSE(load(arm, "out/group2.0.lkm"));
    EXPECT_FALSE(load(arm, "out/group3.0.lkm"));

    ASSERT_TRUE(save(group, M::VorMotionFormat4, "a:b/c"));
    EXPECT_THAT(fileNames(), testing::Contains("a_b_c.lkm"));
    EXPECT_TRUE(load(arm, "out/a:b/c.lkm"));
    fs::create_directories(directory / "out/a:b");
    EXPECT_FALSE(load(arm, "out/a:b/c.lkm")); // now it says a directory
}

// Nobody has a reference to the assembly, so an export that took one and gave it back would
// destroy it, and its group with it. The count of 2 is the fixture's group plus this one.
TEST_F(MotionFileTest, AContextThatNobodyHoldsSurvivesTheExport) {
    VorAssembly* loose = VorEntityFactory::createAssembly("loose", 1);
    ASSERT_TRUE(save(manager.createMotionGroup(loose, G::MTNEXP_DELTA), M::VorMotionFormat3));
    EXPECT_EQ(manager.numMotionGroups(), 2);
    VorEntityPtr<VorAssembly>{loose};
}

// An export without frames fails, and so does one without a current assembly. An empty file name
// gives the assembly's name, joined by an underscore to that of the animation.
TEST_F(MotionFileTest, TheFramesOfNodesGoThroughExporterAndImporter) {
    const VorEntityPtr<VorMotionExporter> writer = VorEntityFactory::createMotionExporter();
    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(writer->exportMotion(VorMotionExporter::MTNEXP_ABSOLUTE, ""));
    EXPECT_THAT(errors.text(), HasSubstr("No motion to export."));

    VorTransform* sequence[] = {movedBy(2), movedBy(-3)};
    writer->addFrames(hand, sequence, 2);
    writer->setExportPath((directory / "out").c_str());
    writer->setMotionFormat(VorMotionExporter::VorMotionFormat3);
    writer->initAnimation("wave");
    EXPECT_FALSE(writer->exportMotion(VorMotionExporter::MTNEXP_ABSOLUTE, ""));
    writer->setCurrentAssembly(arm);
    ASSERT_TRUE(writer->exportMotion(VorMotionExporter::MTNEXP_ABSOLUTE, ""));
    EXPECT_EQ(files(), (Files{{"arm_wave.lkm", byHand[2]}}));

    writer->resetMotionList(hand);
    ASSERT_TRUE(importer->loadMotion((directory / "out/arm_wave.lkm").c_str(), arm, unitsRead));
    EXPECT_EQ(unitsRead, VorINCHES);
    VorTransform* third = movedBy(4);
    hand->addFrames(&third, 1);
    EXPECT_EQ(hand->numFrames(), 3);

    // A hundred bytes end inside the second matrix, which begins at byte 95 (31 for the header and
    // 64 for the first). The failed load must leave the three frames of the hand as they were.
    loadBytes(byHand[0].substr(0, 100));
    EXPECT_FALSE(importer->loadMotion((directory / "in.lkm").c_str(), arm));
    EXPECT_EQ(hand->numFrames(), 3);
    ASSERT_TRUE(writer->exportMotion(VorMotionExporter::MTNEXP_DELTA, "again"));
    EXPECT_EQ(text(load(arm, "out/again_wave.lkm")), "/arm1/hand2 2 -3 4\n");
}

// The frames belong to the node, and the wheel is one node at two places. The load keeps the first
// motion, with its single frame, and reports failure for the second.
TEST_F(MotionFileTest, TheFramesOfNodesCannotTellTwoPlacesApart) {
    const auto car = models::car();
    G* both = manager.createMotionGroup(car, G::MTNEXP_DELTA);
    VorHierarchy* wheel = static_cast<VorAssembly*>(car->child(0))->child(0);
    addMotion(*both, {car->child(0), wheel}, {1});
    addMotion(*both, {car->child(1), wheel}, {2, 3});
    ASSERT_TRUE(save(both, M::VorMotionFormat4));
    const Messages warnings, errors(VorInfo::VorERROR);
    EXPECT_FALSE(importer->loadMotion((directory / "out/m.lkm").c_str(), car));
    EXPECT_THAT(warnings.text(), HasSubstr("non-unique targets"));
    EXPECT_EQ(wheel->numFrames(), 1);
}

// The axle itself leaves the car, but an instance of it stays. The exporter must find the wheel
// through that instance, and the importer must bring the frame back to the same wheel.
TEST_P(EachMotionFormat, HasTheFramesOfANodeWhoseAssemblyLostItsFirstPlace) {
    const auto car = models::car();
    const VorEntityPtr<VorAssembly> axle = static_cast<VorAssembly*>(car->child(0));
    car->addChild(models::placed(axle, 5, 0, 0));
    car->removeChild(axle);
    VorTransform* frame = movedBy(2);
    axle->child(0)->addFrames(&frame, 1);
    const VorEntityPtr<VorMotionExporter> writer = VorEntityFactory::createMotionExporter();
    writer->setExportPath(directory.c_str());
    writer->setMotionFormat(VorMotionExporter::MotionFormat(GetParam()));
    writer->setCurrentAssembly(car);
    ASSERT_TRUE(writer->exportMotion(VorMotionExporter::MTNEXP_DELTA, "m"));
    axle->child(0)->resetMotionList();
    EXPECT_TRUE(importer->loadMotion((directory / "m.lkm").c_str(), car));
    EXPECT_EQ(axle->child(0)->numFrames(), 1);
}

// A record that finds no node would cost all those behind it.
TEST_P(EachMotionFormat, LeavesOutTheFramesOfNodesThatAreGoneOrOfAnotherModel) {
    // Three nodes share one transform: one that is destroyed before the export, one in another
    // model and the hand. Only the hand's frame may reach the file, or the load would stop at a
    // record without a node.
    VorEntityPtr<VorPart> gone = VorEntityFactory::createPart("gone", 1, 3);
    const auto other = models::car();
    const VorEntityPtr<VorTransform> held = movedBy(2);
    VorTransform* frame = held;
    for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{gone, other, hand})
        node->addFrames(&frame, 1);
    gone.reset();
    const VorEntityPtr<VorMotionExporter> writer = VorEntityFactory::createMotionExporter();
    writer->setExportPath(directory.c_str());
    writer->setMotionFormat(VorMotionExporter::MotionFormat(GetParam()));
    writer->setCurrentAssembly(arm);
    const Messages warnings;
    ASSERT_TRUE(writer->exportMotion(VorMotionExporter::MTNEXP_DELTA, ""));
    EXPECT_THAT(warnings.text(), HasSubstr("Skipping"));
    EXPECT_TRUE(importer->loadMotion((directory / "arm.lkm").c_str(), arm));
    EXPECT_EQ(hand->numFrames(), 1);
}

} // namespace
