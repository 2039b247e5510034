/*
 * Gives a geometry kernel its file access through callbacks that work on C streams. Opening stores
 * the stream in a table and hands out a number, by which the read, write and close calls find it
 * again. Each call reports its outcome through the error pointer.
 */
#include <quill/tarn/precise/JtXTBrep.h>

#include <quill/tarn/base/streams/RegularFile.h>

#include <cstdio>
#include <map>
#include <memory>
#include <string>

namespace {

enum Error {
    NONE = 0,
    BAD_NAME = 1,
    NOT_FOUND = 2,
    END_OF_FILE = 4,
    CANNOT_OPEN = 10,
    CANNOT_WRITE = 11,
    CANNOT_READ = 13,
    CANNOT_CLOSE = 14
};

struct Closer {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
// The table owns the streams, so clearing it closes whatever is still open.
std::map<int, std::unique_ptr<std::FILE, Closer>> files;
// Numbers start at 1 and are not used again, even after a stop, so an old handle can't reach a
// newer file.
int lastHandle = 0;

std::FILE* fileOf(const int* handle) {
    const auto found = handle ? files.find(*handle) : files.end();
    return found == files.end() ? nullptr : found->second.get();
}

int open(const char* name, const int* length, const char* mode, int* handle, Error failure) {
    if (!name || !length || *length < 1 || !handle) return BAD_NAME;
    // The name comes with a length and needn't end in a zero.
    const std::string path(name, std::size_t(*length));
    std::FILE* file = *mode == 'r' ? Jt::openRegularFile(path) : std::fopen(path.c_str(), mode);
    if (!file) return failure;
    files[*handle = ++lastHandle].reset(file);
    return NONE;
}

void tell(int* error, int code) {
    if (error) *error = code;
}

} // namespace

void startFileFrustrum(int* error) { tell(error, NONE); }

void stopFileFrustrum(int* error) {
    files.clear();
    tell(error, NONE);
}

// Files get no header, so there is none to skip.
void openReadFrustrumFile(const int*, const int*, const char* name, const int* nameLength, const int*,
                          int* handle, int* error) {
    tell(error, open(name, nameLength, "rb", handle, NOT_FOUND));
}

void openWriteFrustrumFile(const int*, const int*, const char* name, const int* nameLength, const char*,
                           const int*, int* handle, int* error) {
    tell(error, open(name, nameLength, "wb", handle, CANNOT_OPEN));
}

void closeFrustrumFile(const int*, const int* handle, const int*, int* error) {
    // The entry leaves the table whatever fclose answers. The release() keeps Closer from closing
    // the stream a second time, and calling fclose here lets a failed last flush be reported.
    tell(error,
         fileOf(handle) && std::fclose(files.extract(*handle).mapped().release()) == 0 ? NONE : CANNOT_CLOSE);
}

void readFromFrustrumFile(const int*, const int* handle, const int* most, char* buffer, int* read,
                          int* error) {
    std::FILE* file = fileOf(handle);
    if (!file || !most || *most < 0 || !buffer || !read) return tell(error, CANNOT_READ);
    *read = int(std::fread(buffer, 1, *most, file));
    // A short read is a success; the end is reported only when nothing came. Ten bytes read eight
    // at a time give 8, then 2, then 0 with END_OF_FILE.
    tell(error, std::ferror(file) ? CANNOT_READ : *read == 0 && *most > 0 ? END_OF_FILE : NONE);
}

void writeToFrustrumFile(const int*, const int* handle, const int* count, const char* buffer, int* error) {
    std::FILE* file = fileOf(handle);
    // A partial write counts as a failure, while a count of zero succeeds.
    const bool written =
        file && count && *count >= 0 && buffer && std::fwrite(buffer, 1, *count, file) == std::size_t(*count);
    tell(error, written ? NONE : CANNOT_WRITE);
}
