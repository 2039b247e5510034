#include <quill/core/system/Programs.h>

#include <quill/core/Message.h>
#include <quill/core/system/Files.h>

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

namespace quill {
namespace {

// Words between blanks; double quotes keep blanks in a word.
std::vector<JtString> splitWords(const JtString& text) {
    std::vector<JtString> words;
    bool open = false, quoted = false;
    for (const JtString::Unit unit : text) {
        if (unit == ' ' && !quoted) {
            open = false;
            continue;
        }
        if (!open) words.emplace_back();
        open = true;
        if (unit == '"')
            quoted = !quoted;
        else
            words.back().append(unit);
    }
    return words;
}

// The file that a program's name stands for: a name without directory is looked up in PATH.
JtString locate(const JtString& program) {
    JtString directory;
    dirname(program, directory);
    return directory == JtString("./") ? which(program) : program;
}

// Starts the program as a grandchild: the child in between ends at once, so that nobody has to wait for the
// program when it ends. The pipe closes by itself when the program has taken over.
bool startDetached(const std::vector<std::string>& words) {
    std::vector<char*> arguments;
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);

    int failure[2];
    if (::pipe2(failure, O_CLOEXEC) != 0) return false;
    const pid_t child = ::fork(); // from here to _exit only calls that are safe in a host with threads
    if (child == 0) {
        const pid_t program = ::fork();
        if (program == 0) {
            ::close_range(3, ~0u, CLOSE_RANGE_CLOEXEC); // the host's files are not the program's
            ::execv(arguments[0], arguments.data());
        }
        if (program <= 0 && ::write(failure[1], "x", 1) != 1) ::_exit(1);
        ::_exit(0);
    }
    ::close(failure[1]);
    while (child > 0 && ::waitpid(child, nullptr, 0) < 0 && errno == EINTR) {
    }
    char mark;
    ssize_t got;
    while ((got = ::read(failure[0], &mark, 1)) < 0 && errno == EINTR) {
    }
    ::close(failure[0]);
    return child > 0 && got == 0;
}

} // namespace

JtString which(const JtString& name) {
    const char* path = std::getenv("PATH");
    for (std::string_view rest = path ? path : ""; path;) {
        const std::size_t end = rest.find(':');
        const JtString candidate = JtString(rest.substr(0, end)) + "/" + name;
        if (fileExists(candidate)) return candidate;
        if (end == rest.npos) break;
        rest.remove_prefix(end + 1);
    }
    return {};
}

bool run(const JtString& program, const std::vector<JtString>& arguments) {
    std::vector<JtString> words = {locate(program)};
    if (words[0].empty() || !fileExists(words[0])) {
        words = splitWords(program);
        words.resize(std::max<std::size_t>(words.size(), 1));
        words[0] = locate(words[0]);
    }
    if (words[0].empty()) {
        post(VorInfo::VorWARN, "run()\n", "Unable to find '", program, "' in path.  Execution skipped.\n");
        return false;
    }
    words.insert(words.end(), arguments.begin(), arguments.end());

    std::vector<std::string> texts(words.size());
    bool ok = true;
    for (std::size_t i = 0; i < words.size(); ++i) ok = words[i].stringToMbs(texts[i]) && ok;
    if (ok && startDetached(texts)) return true;
    post(VorInfo::VorWARN, "run()\n", "Unable to start '", program, "'.\n");
    return false;
}

bool run(const JtString& program, const JtString& arguments) { return run(program, splitWords(arguments)); }

} // namespace quill
