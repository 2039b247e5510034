#include <quill/core/VorVersion.h>

#include <quill/journal/Call.h>

using quill::Call;

namespace {

// Tools that look into a linked program find the texts by the marks before them.
struct Marked {
    char mark[33];
    char text[16];
};
constexpr Marked versionText = {"_______ORM_VERSION_MARKER_______", "11.1.1.0"};
constexpr Marked buildText = {"________ORM_BUILD_MARKER________", "211102C"};
constexpr Marked statusText = {"_______ORM_STATUS_MARKER________", "R"};

} // namespace

const char* VorVersion::version() {
    Call call(className, "version");
    return call.result(versionText.text);
}

const char* VorVersion::build() {
    Call call(className, "build");
    return call.result(buildText.text);
}

char VorVersion::status() {
    Call call(className, "status");
    call.result(int(statusText.text[0]));
    return statusText.text[0];
}
