/*
 * Checks the helpers for file names, files and starting programs. Apart from the splitting of
 * names, the tests work in a folder whose name has blanks and a letter outside ASCII, so each path
 * they build is a hard one. Programs run on their own, so the scripts leave their arguments in a
 * file for which the test waits. The current directory and PATH belong to the whole process, so
 * tests that change them put them back.
 */
#include <quill/core/system/Files.h>
#include <quill/core/system/Programs.h>

#include <Folder.h>
#include <Library.h>

#include <chrono>
#include <filesystem>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>

using namespace quill;

namespace {

TEST(Files, NamesComeApartAtAnySystemsSeparators) {
    const struct {
        const char *path, *base, *directory;
    } cases[] = {{R"(C:\data\part.jt)", "part.jt", R"(C:\data\)"},
                 {"part.jt", "part.jt", "./"},
                 {"C:part.jt", "part.jt", "C:"},
                 {"dir/", "", "dir/"}};
    for (const auto& c : cases) {
        // Both functions change the text they are given, so each needs its own copy. The directory
        // keeps its separator, and a bare name gets "./".
        JtString base = c.path, directory = c.path;
        basename(base);
        dirname(directory);
        EXPECT_EQ(base, c.base);
        EXPECT_EQ(directory, c.directory);
    }
    JtString name = "part.rev.jt";
    // Takes off the last extension alone and leaves the earlier dot.
    removeExtension(name);
    EXPECT_EQ(name, "part.rev");
}

class OddFolder : public testing::Test {
  protected:
    OddFolder() { fs::create_directory(path); }

    JtString file(const char* name) const { return JtString((path / name).string()); }
    JtString script(const char* name, const char* text) {
        // The unnamed stream is closed at the end of this statement, so the text is in the file
        // before the script can be run.
        std::ofstream(path / name) << text;
        fs::permissions(path / name, fs::perms::owner_all);
        return file(name);
    }
    std::string written(const char* name) { // by a program that nobody waits for
        // Waits up to 500 * 10 ms = 5 s. Being there is enough to be complete, because the scripts
        // write under another name and rename the file when it is done.
        for (int i = 0; i < 500 && !fs::exists(path / name); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return contents(path / name);
    }

    // Must stay above path, which is built from it.
    const Folder folder;
    const fs::path path = folder / "quill files \u00e4";
};

TEST_F(OddFolder, FilesOpenUnderAnyName) {
    const JtString name = file("\u6f22 \u00fc.txt"), other = file("other");
    std::ofstream stream;
    EXPECT_TRUE(openFileStream(stream, name));
    stream << "text";
    stream.close();
    EXPECT_TRUE(fileExists(name));
    EXPECT_TRUE(renameFile(name, other));
    std::FILE* reading = openCFile(other);
    ASSERT_TRUE(reading);
    std::fclose(reading);
    EXPECT_TRUE(removeFile(other));
    EXPECT_FALSE(fileExists(other));
    EXPECT_FALSE(openCFile(other));
    EXPECT_FALSE(openFileStream(stream, file("missing/x")));
    ASSERT_EQ(::mkfifo(file("pipe").utf8().c_str(), 0600), 0);
    // Opening a pipe without a writer would wait for one, and /dev/zero never comes to an end, so
    // both are refused.
    for (const JtString& endless : {file("pipe"), JtString("/dev/zero")}) EXPECT_FALSE(openCFile(endless));
    EXPECT_TRUE(makeDirectory(file("new")));
    EXPECT_FALSE(makeDirectory(file("new")));
}

TEST_F(OddFolder, ProgramsStartWithTheirArgumentsAsTheyAre) {
    // A path with blanks, and arguments that a shell would take apart.
    const char* const listArguments =
        "#!/bin/sh\nprintf '%s|' \"$@\" > \"$0.part\"\nmv \"$0.part\" \"$0.out\"\n";
    // The script prints each argument followed by a bar. Had a shell read them, the $(id) would
    // have been replaced and the semicolon would have split the line.
    EXPECT_TRUE(run(script("my tool", listArguments), {"a b", "$(id)", "\"", ";x"}));
    EXPECT_EQ(written("my tool.out"), "a b|$(id)|\"|;x|");

    // An interpreter with its script, and arguments as one text.
    script("list.sh", listArguments);
    const fs::path before = fs::current_path();
    // list.sh is given without a folder, so it is found just from here.
    fs::current_path(path);
    // The program text is split at its blank into interpreter and script. In the arguments the
    // quotes keep two words together and are themselves dropped.
    EXPECT_TRUE(run("/bin/sh list.sh", JtString("one \"two three\"")));
    EXPECT_EQ(written("list.sh.out"), "one|two three|");
    fs::current_path(before);
    // -1 means that there is no child at all; 0 would be one still running, and a process number
    // one that had ended without being collected.
    EXPECT_EQ(::waitpid(-1, nullptr, WNOHANG), -1) << "a program that ended is still there";
}

TEST_F(OddFolder, ProgramsThatDoNotStartAreReported) {
    Messages warnings;
    EXPECT_FALSE(run("no-such-program-anywhere", JtString("x")));
    EXPECT_EQ(warnings.text(),
              "WARNING: run()\nUnable to find 'no-such-program-anywhere' in path.  Execution skipped.\n");
    // Written without the permission to execute that script() gives, so the file exists but can't
    // be started.
    std::ofstream(path / "data") << "no program";
    EXPECT_FALSE(run(file("data"), JtString()));
    EXPECT_FALSE(run(file("missing"), JtString()));
    EXPECT_FALSE(run("", JtString()));
}

TEST_F(OddFolder, WhichTriesTheDirectoriesInOrder) {
    script("tool", "");
    // Copied into a string, since the pointer from getenv may not survive the changes below.
    const std::string before = std::getenv("PATH");
    ::setenv("PATH", ("/nowhere::" + path.string()).c_str(), 1);
    // A missing folder and an empty entry come first in PATH, and neither ends the search.
    EXPECT_EQ(quill::which("tool"), file("tool"));
    EXPECT_EQ(quill::which("other"), JtString());
    ::unsetenv("PATH");
    EXPECT_EQ(quill::which("tool"), JtString());
    ::setenv("PATH", before.c_str(), 1);
}

} // namespace
