/*
 * Saves files while chosen system calls fail, write too little or kill the process, and checks
 * what then lies in the directory. The program defines write, fsync, linkat, link and rename
 * itself; each asks the global fault whether it is due and otherwise passes the call on to the
 * system's library. The Save tests treat one file, which must end up either replaced or untouched,
 * and the BatchTest tests ask the same of 81 files replaced together. As the fault is global, it
 * has to be reset before a test looks at the result.
 */
#include "Opening.h"
#include "UseAll.h"

#include <quill/tarn/storage/bytes/Output.h>

#include <gtest/gtest.h>

#include <cerrno>
#include <csignal>
#include <dlfcn.h>
#include <fcntl.h>
#include <grp.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

// The system's calls go through these functions, so that each can be made to fail as a full or broken disk
// would.
namespace {

enum Call { NONE, WRITE, FSYNC, LINK, KEEP, RENAME };
// Tells which call fails, and when. It is an aggregate, so the tests set it in this order of
// members and leave the later ones at their defaults.
struct {
    Call call = NONE;
    int after = 0; // calls that still succeed
    int error = 0; // 0: only a part is written
    bool kill = false;
    // How many calls fail once it has begun; the default is so large that the fault lasts until it
    // is reset.
    int times = 1 << 30;
} fault;

bool hasLinks = true; // the file system
std::string held;     // the end of a path that nobody may replace

// The order of the conditions matters: other calls must not count down after, and times is counted
// only once after is used up. With after = 3, three calls succeed and the fourth is the first to
// fail.
bool due(Call call) { return fault.call == call && fault.after-- <= 0 && fault.times-- > 0; }

// RTLD_NEXT skips the program's own function of this name; without it the functions below would
// find and call themselves.
template <class F> F next(const char* name) { return reinterpret_cast<F>(dlsym(RTLD_NEXT, name)); }

template <class R> R failed() {
    // SIGKILL can't be caught, so the process ends here without any cleaning up, and errno matters
    // only when nobody is killed.
    if (fault.kill) std::raise(SIGKILL);
    errno = fault.error;
    return R(-1);
}

} // namespace

extern "C" ssize_t write(int file, const void* bytes, size_t count) {
    static const auto real = next<ssize_t (*)(int, const void*, size_t)>("write");
    if (!due(WRITE)) return real(file, bytes, count);
    // With neither error nor kill, only a part is written: 10 bytes become 6, and a single byte is
    // still written, so a caller that repeats the call gets to its end.
    return fault.error || fault.kill ? failed<ssize_t>() : real(file, bytes, count / 2 + 1);
}
extern "C" int fsync(int file) {
    static const auto real = next<int (*)(int)>("fsync");
    return due(FSYNC) ? failed<int>() : real(file);
}
extern "C" int linkat(int fromFolder, const char* from, int toFolder, const char* to, int flags) noexcept {
    static const auto real = next<int (*)(int, const char*, int, const char*, int)>("linkat");
    return due(LINK) ? failed<int>() : real(fromFolder, from, toFolder, to, flags);
}
// Counted as KEEP, apart from linkat above, so that a test can fail one of the two and let the
// other work.
extern "C" int link(const char* from, const char* to) noexcept {
    static const auto real = next<int (*)(const char*, const char*)>("link");
    if (!hasLinks) errno = EPERM;
    return !hasLinks ? -1 : due(KEEP) ? failed<int>() : real(from, to);
}
extern "C" int rename(const char* from, const char* to) noexcept {
    static const auto real = next<int (*)(const char*, const char*)>("rename");
    const bool isHeld = !held.empty() && std::string_view(to).ends_with(held);
    // A held path is refused before due() is asked, so such a refusal doesn't use up a planned
    // fault.
    if (isHeld) errno = EBUSY;
    return isHeld ? -1 : due(RENAME) ? failed<int>() : real(from, to);
}

using namespace samples;

namespace {

// Each test starts with an almost empty partition at the path, whose bytes are kept for
// comparison, and a full model that is to replace it.
class Save : public testing::Test {
  protected:
    Folder folder;
    const fs::path path = folder / "part.jt";
    const SharedPtr<JtPartition> model = everything();
    std::string before;

    void SetUp() override {
        ASSERT_TRUE(make<JtPartition>()->saveAs(at(path)));
        before = contents(path);
    }
    void TearDown() override { fault = {}; }

    /// The code of a save that must fail and leave all as it was.
    int failure() {
        JtErrorState::clearError();
        EXPECT_FALSE(model->saveAs(at(path)));
        // Cleared before anything else is looked at. The error code is read last and still is that
        // of the save.
        fault = {};
        EXPECT_TRUE(contents(path) == before);
        // Only the old file may be there; a second one would be a leftover of the failed save.
        EXPECT_EQ(folder.files(), 1);
        return JtErrorState::error() ? JtErrorState::error()->code() : 0;
    }
};

TEST_F(Save, AFailureLeavesTheOldFileAndSaysWhy) {
    // Tries failures at the first write and at later ones, then when flushing and when renaming. A
    // full disk and a used-up quota give the same code, and so does a file that would grow too
    // large and a plain input or output error.
    const struct {
        Call call;
        int after, error, code;
    } cases[] = {{WRITE, 0, ENOSPC, JtDISK_FULL},   {WRITE, 3, ENOSPC, JtDISK_FULL},
                 {WRITE, 1, EIO, JtWRITE},          {WRITE, 5, EFBIG, JtWRITE},
                 {FSYNC, 0, EIO, JtWRITE},          {FSYNC, 0, EDQUOT, JtDISK_FULL},
                 {RENAME, 0, EACCES, JtUNWRITABLE}, {RENAME, 0, EBUSY, JtNO_FILE}};
    for (const auto& [call, after, error, code] : cases) {
        fault = {call, after, error, false};
        EXPECT_EQ(failure(), code) << call << " " << error;
    }
    EXPECT_TRUE(model->saveAs(at(path)));
    EXPECT_TRUE(saved(*open(path)) == saved(*model));
}

TEST_F(Save, GoesOnWhenOnlyAPartWasWritten) {
    // Error 0 without a kill makes each write stop early, so the save has to go on from where the
    // last one ended.
    fault = {WRITE, 0, 0, false};
    ASSERT_TRUE(model->saveAs(at(path)));
    fault = {};
    EXPECT_TRUE(open(path));
}

TEST_F(Save, GoesOnWhenItsFileCantGetAName) {
    // If linkat is refused, the save has to reach its name in another way and leave no second file
    // behind.
    fault = {LINK, 0, EPERM, false};
    ASSERT_TRUE(model->saveAs(at(path)));
    fault = {};
    EXPECT_TRUE(saved(*open(path)) == saved(*model));
    EXPECT_EQ(folder.files(), 1);
}

TEST_F(Save, AProcessKilledInTheMiddleLeavesTheOldFileAlone) {
    // Where a file can't be without a name, what was written so far stays beside the old one.
    const int nameless = ::open(folder.path().c_str(), O_TMPFILE | O_RDWR, 0600);
    close(nameless);
    for (const Call call : {WRITE, FSYNC, LINK, RENAME}) {
        // The child has to die in the chosen call, so linkat is tried only where files without a
        // name exist.
        if (call == LINK && nameless < 0) continue;
        const pid_t child = fork();
        if (child == 0) {
            fault = {call, call == WRITE ? 4 : 0, 0, true};
            model->saveAs(at(path));
            // Reached only if the fault didn't strike. _exit keeps the child from returning into
            // the test runner and going on with the tests of its parent.
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status));
        EXPECT_TRUE(contents(path) == before);
        // By the time of the rename the new file has a name of its own, so a kill there may leave
        // it beside the old one.
        EXPECT_TRUE(folder.files() == 1 || nameless < 0 || call == RENAME) << call;
    }
}

TEST_F(Save, PlacesThatCantBeWrittenToAreTold) {
    EXPECT_FALSE(model->saveAs(at(folder / "gone/part.jt")));
    EXPECT_EQ(JtErrorState::error()->code(), JtBAD_FILE);
    EXPECT_FALSE(model->saveAs(at(folder.path())));
    EXPECT_EQ(JtErrorState::error()->code(), JtBAD_FILE);
    EXPECT_FALSE(make<JtPartition>()->save()) << "it has no place";

    chmod(path.c_str(), 0444);
    const bool root = geteuid() == 0; // whom no permission stops
    if (root) {
        // Anybody may now write to the directory, so the refusal that follows can only come from
        // the mode of the file.
        chmod(folder.path().c_str(), 0777);
        // Only the effective user changes; the real one stays root, which lets the test come back
        // with seteuid(0).
        ASSERT_EQ(seteuid(65534), 0);
    }
    EXPECT_EQ(failure(), JtUNWRITABLE) << "a file that may not be written isn't replaced either";
    if (root) {
        // The other user may not change the mode of a directory that belongs to root, so the test
        // becomes root for this one call.
        ASSERT_EQ(seteuid(0), 0);
        chmod(folder.path().c_str(), 0755);
        ASSERT_EQ(seteuid(65534), 0);
    } else {
        chmod(folder.path().c_str(), 0555);
    }
    EXPECT_FALSE(model->saveAs(at(folder / "new.jt")));
    EXPECT_EQ(JtErrorState::error()->code(), JtUNWRITABLE);
    ASSERT_TRUE(!root || seteuid(0) == 0);
    // Writable again, so that the directory can be cleared away afterwards.
    chmod(folder.path().c_str(), 0755);
}

TEST_F(Save, RefusesWhatAFileCantKeep) {
    const auto nested = make<JtPartition>(); // would become a reference to nowhere
    nested->appendChild(make<JtGroup>());
    model->appendChild(nested);
    EXPECT_EQ(failure(), JtNOT_FOUND);
    // Taken out again, or the next refusal could come from it instead of from the depth.
    model->removeChild(nested.get());

    SharedPtr<JtNode> deep = make<JtGroup>();
    // Built from the bottom up, each group above the last, so that making the chain needs no
    // recursion.
    for (int i = 0; i < 300000; ++i) {
        const auto above = make<JtGroup>();
        above->appendChild(deep);
        deep = above;
    }
    model->appendChild(deep);
    EXPECT_EQ(failure(), JtNOT_SUPPORTED) << "nobody could read it without running out of stack";
}

TEST_F(Save, KeepsLinksAndPermissions) {
    chmod(path.c_str(), 0640);
    fs::create_symlink("part.jt", folder / "link.jt");
    // The save goes to the link, but the new contents must arrive in part.jt, with the link and
    // the mode 0640 kept.
    ASSERT_TRUE(model->saveAs(at(folder / "link.jt")));
    EXPECT_TRUE(fs::is_symlink(folder / "link.jt"));
    EXPECT_FALSE(contents(path) == before);
    struct stat status{};
    ASSERT_EQ(stat(path.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
}

TEST_F(Save, LeavesAFileToThoseWhoHadIt) {
    if (geteuid() != 0) GTEST_SKIP() << "needs files of somebody else";
    constexpr gid_t team = 5000, users = 100;
    chmod(folder.path().c_str(), 0777);
    const short list[] = {2, 0,  1,  6,  -1, -1, 2,  6,  1003, 0,  4,
                          6, -1, -1, 16, 6,  -1, -1, 32, 4,    -1, -1}; // for 1003
    const struct {
        gid_t group; ///< of who saves
        bool hasLinks;
        mode_t mode;
    } cases[] = {{team, true, 0664}, {team, false, 0664}, {users, true, 0644}};
    // This hasLinks hides the global one. When it is false, linkat is made to fail, so that the
    // other way to name the file is tried as well.
    for (const auto& [group, hasLinks, mode] : cases) {
        SCOPED_TRACE(group);
        ASSERT_EQ(chown(path.c_str(), 1001, team), 0);
        const bool hasLists = setxattr(path.c_str(), "system.posix_acl_access", list, sizeof list, 0) == 0;
        if (!hasLists) chmod(path.c_str(), 0664);
        if (!hasLinks) fault = {LINK, 0, EPERM};
        if (fork() == 0) {
            // Groups come first and the user last, since a process that is no longer root may not
            // change its groups. User 1002 belongs to the team through its extra group, user 1003
            // doesn't.
            const bool isOther =
                setgroups(1, &group) == 0 && setgid(users) == 0 && setuid(group == team ? 1002 : 1003) == 0;
            _exit(isOther && model->saveAs(at(path)) ? 0 : 1);
        }
        int status = -1;
        wait(&status);
        fault = {};
        // A child that exits with 1 gives the status 256. Without access lists user 1003 has no
        // right to write the file.
        EXPECT_EQ(status, hasLists || group == team ? 0 : 256);
        struct stat now{};
        ASSERT_EQ(stat(path.c_str(), &now), 0);
        // Somebody outside the team can't hand a new file to it, so that file has the group of who
        // saved it, and mode 0644 keeps this other group from writing.
        EXPECT_EQ(now.st_gid, group);
        EXPECT_EQ(now.st_mode & 0777, mode);
        short kept[std::size(list)] = {};
        if (hasLists && group == team) {
            EXPECT_EQ(getxattr(path.c_str(), "system.posix_acl_access", kept, sizeof kept),
                      ssize_t(sizeof list));
            EXPECT_TRUE(std::ranges::equal(kept, list));
        }
    }
}

TEST_F(Save, KeepsWhatTheHostLogsOutOfTheFile) {
    if (fork() == 0) {
        // The system gives a new file the lowest free number, which is now that of the error
        // output. A log line would then land in the saved file.
        close(STDERR_FILENO); // the next file would get its number
        const auto output = Jt::Output::create(at(path).get());
        // Writing to the closed number must still fail; if it succeeds, the output has taken that
        // number.
        _exit(write(STDERR_FILENO, "log", 3) < 0 ? 0 : 1);
    }
    int status = -1;
    wait(&status);
    EXPECT_EQ(status, 0);
}

TEST_F(Save, MayReplaceTheFileThatTheModelCameFrom) {
    ASSERT_TRUE(model->saveAs(at(path)));
    const std::string full = contents(path);
    const auto opened = open(path);
    ASSERT_TRUE(opened);
    // The model still has its heavy data in the file that is being replaced, so the save must copy
    // it from there, and the second save must find it in the new one.
    ASSERT_TRUE(opened->save() && opened->save()); // nothing heavy was read so far
    EXPECT_TRUE(contents(path) == full);
    JtErrorState::clearError();
    useAll(*opened);
    EXPECT_EQ(JtErrorState::error(), nullptr);

    const auto place = inMemory();
    ASSERT_TRUE(model->saveAs(place));
    SharedPtr<JtPartition> inStream;
    ASSERT_TRUE(JtPartition::openPartition(place, nullptr, inStream));
    const auto bytes = bytesOf(*place);
    // Changes the bytes, so that the stream the model reads from really gets new contents, before
    // useAll() asks for the heavy data.
    inStream->removeProp(Jt::jtPropName);
    ASSERT_TRUE(inStream->save());
    EXPECT_FALSE(bytesOf(*place) == bytes);
    useAll(*inStream);
    EXPECT_EQ(JtErrorState::error(), nullptr);
}

TEST_F(Save, MayWaitUntilTheModelIsAnotherOne) {
    ASSERT_TRUE(model->saveAs(at(path)));
    const std::string whole = contents(path);
    // Both models are made before the first round, so the opened one has its handle already when
    // the path is removed.
    for (SharedPtr<JtPartition> source : {everything(), open(path)}) { // the second one hasn't read all
        Jt::FileOfBatch later;
        ASSERT_TRUE(
            source->saveAs(at(folder / "later.jt"), [&](Jt::FileOfBatch file) { later = std::move(file); }));
        ASSERT_TRUE(later.write);
        fs::remove(path);
        source->removeAllChildren();
        source.reset();
        later.write()->commit();
        EXPECT_TRUE(contents(folder / "later.jt") == whole);
        std::ofstream(path) << whole;
    }
}

// More of them than are held open at a time
struct BatchTest : testing::Test {
    static constexpr int count = 80;
    const Folder folder;

    std::string name(int i) const { return std::to_string(i) + ".jt"; }
    void put(Jt::OutputBatch& batch, const std::string& name, int number, bool mustBeNew = false) {
        // Captures by value, because the batch may call this after put() has returned.
        const auto write = [place = at(folder / name.c_str()), text = "new " + name] {
            auto output = Jt::Output::create(place.get());
            output->write({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
            return output;
        };
        Jt::FileOfBatch file;
        // Every third file is written at once and handed over as an open output; the others bring
        // a function that writes them later. One batch thus has to cope with both.
        if (number % 3 == 0)
            file.output = write();
        else
            file.write = write;
        batch.add(std::move(file), number, mustBeNew);
    }
    std::vector<Jt::OutputBatch::Failure> replaceAll() {
        Jt::OutputBatch batch;
        for (int i = 0; i < count; ++i) {
            put(batch, name(i), i);
            // Put early among the others, so that a failure later on has a new file to take away
            // again. Its number 80 is free, as the old files have 0 to 79.
            if (i == 3) put(batch, "another.jt", count);
            // Without this, all outputs would pile up as open files until replace().
            if (batch.isFull()) batch.begin();
        }
        const auto failures = batch.replace();
        fault = {};
        return failures;
    }
    void SetUp() override {
        for (int i = 0; i < count; ++i) std::ofstream(folder / name(i).c_str()) << "old " << i;
    }
    void TearDown() override { fault = {}; }
};

TEST_F(BatchTest, ReplacesOldFilesTogether) {
    const decltype(fault) cases[] = {
        {}, {LINK, 0, EPERM}, {KEEP, 0, EPERM}, {KEEP, 70, EPERM, false, 1}}; // all of them can be helped
    for (const auto& each : cases) {
        // Puts the old texts back after the round before, which had replaced them.
        SetUp();
        fault = each;
        EXPECT_TRUE(replaceAll().empty());
        EXPECT_EQ(folder.files(), count + 1);
        for (int i = 0; i < count; ++i) EXPECT_EQ(contents(folder / name(i).c_str()), "new " + name(i));
    }
}

TEST_F(BatchTest, OrNotAtAll) {
    // With times = 1 only one rename fails, so the renames that bring the old files back can
    // succeed. The failures strike near the start, in the middle and after 80 calls, when nearly
    // all is done.
    const decltype(fault) cases[] = {{FSYNC, 70, EIO},
                                     {RENAME, 1, EIO, false, 1},
                                     {RENAME, count / 2, EACCES, false, 1},
                                     {RENAME, count, EIO, false, 1}};
    for (const auto& each : cases) {
        fault = each;
        EXPECT_FALSE(replaceAll().empty());
        EXPECT_FALSE(fs::exists(folder / "another.jt"));
        EXPECT_EQ(folder.files(), count);
        for (int i = 0; i < count; ++i)
            EXPECT_EQ(contents(folder / name(i).c_str()), "old " + std::to_string(i));
    }
}

TEST_F(BatchTest, LeavesNothingWhereOnlyTheOwnerOfAFileMayReplaceIt) {
    if (geteuid() != 0) GTEST_SKIP() << "needs files of somebody else";
    // In a directory with this sticky bit only the owner of a file, of the directory or root may
    // rename or delete it. The files themselves are writable for all, so the refusal comes from
    // the directory alone.
    chmod(folder.path().c_str(), 01777);
    for (int i = 0; i < count; ++i) chmod((folder / name(i).c_str()).c_str(), 0666);
    ASSERT_EQ(seteuid(65534), 0);
    // This is told by an exception before anything is replaced, and not in the list of failures.
    EXPECT_THROW(replaceAll(), Jt::StdException);
    EXPECT_EQ(folder.files(), count);
    ASSERT_EQ(seteuid(0), 0);
}

TEST_F(BatchTest, LeavesNothingBesideAFileThatSomebodyHolds) {
    for (const bool links : {true, false}) {
        hasLinks = links;
        // The slash makes the ending stand for the whole name, here /40.jt. The other files can
        // still be renamed, there and back.
        held = "/" + name(count / 2);
        const auto failures = replaceAll();
        held.clear();
        hasLinks = true;
        // Only the file that is held is reported, although all the others go back to their old
        // texts too.
        ASSERT_EQ(failures.size(), 1U);
        EXPECT_EQ(failures[0].number, count / 2);
        EXPECT_EQ(folder.files(), count);
        for (int i = 0; i < count; ++i)
            EXPECT_EQ(contents(folder / name(i).c_str()), "old " + std::to_string(i));
    }
}

TEST_F(BatchTest, NeverDeletesWhatItCantPutBack) {
    // From here on all renames fail, also those that would bring old files back. So the test asks
    // only that each old text still exists under some name.
    fault = {RENAME, count / 2, EIO};
    EXPECT_FALSE(replaceAll().empty());
    std::set<std::string> texts;
    for (const auto& entry : fs::directory_iterator(folder.path())) texts.insert(contents(entry.path()));
    for (int i = 0; i < count; ++i) EXPECT_TRUE(texts.contains("old " + std::to_string(i))) << i;
}

TEST_F(BatchTest, LeavesNoPlaceEmptyWhenItIsKilled) {
    // Kills the child before the first rename, after one and after 40, with and without hard links
    // to keep old files by.
    for (const bool links : {true, false})
        for (const int after : {0, 1, count / 2}) {
            const pid_t child = fork();
            if (child == 0) {
                hasLinks = links;
                fault = {RENAME, after, 0, true};
                replaceAll();
                _exit(0);
            }
            int status = 0;
            waitpid(child, &status, 0);
            EXPECT_TRUE(WIFSIGNALED(status));
            for (int i = 0; i < count; ++i) {
                const std::string text = contents(folder / name(i).c_str());
                // Old and new files may be mixed after a kill, but each name must have one whole
                // text or the other.
                EXPECT_TRUE(text == "new " + name(i) || text == "old " + std::to_string(i)) << i << text;
            }
        }
}

TEST_F(BatchTest, CanLeaveWhatOthersHaveWrittenMeanwhile) {
    // The file of somebody else is there either before the batch starts or only after it has taken
    // its files, so a check made when adding them isn't enough.
    for (const auto& [links, isThereBefore] : {std::pair(true, true), {true, false}, {false, true}}) {
        hasLinks = links;
        Jt::OutputBatch batch;
        const auto writeTheirs = [&] { std::ofstream(folder / "taken.jt") << "theirs"; };
        if (isThereBefore) writeTheirs();
        put(batch, name(0), 0);
        put(batch, "free.jt", 3, true);
        // The last argument asks that the name be new, so a file found there is a failure and must
        // not be replaced.
        put(batch, "taken.jt", 6, true);
        if (!isThereBefore) writeTheirs();
        const auto failures = batch.replace();
        hasLinks = true;
        ASSERT_EQ(failures.size(), 1U);
        EXPECT_EQ(failures[0].code, JtFILE_EXISTS);
        EXPECT_EQ(contents(folder / "taken.jt"), "theirs");
        // One name that is taken holds back the whole batch: the old file keeps its text, and
        // free.jt must not be left either, as the count below shows.
        EXPECT_EQ(contents(folder / name(0).c_str()), "old 0");
        fs::remove(folder / "taken.jt");
        EXPECT_EQ(folder.files(), count);
    }
}

} // namespace
