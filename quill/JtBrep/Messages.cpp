/*
 * Formats printf-style messages, either tagged with a type onto standard error or untagged onto a
 * stream the caller names.
 */
#include <quill/JtBrep/Messages.h>

#include <cstdarg>

void pvMessage(const char* type, const char* format, ...) {
    if (!type || !format) {
        std::fprintf(stderr, "[InternalError] Message: %s == NULL.\n", type ? "pCtrlString" : "pMsgType");
        return;
    }
    std::va_list values;
    va_start(values, format);
    char text[1024]; // one write a message keeps those of several threads apart
    // Longer texts are cut to 1023 characters, as the buffer also holds the terminating zero.
    std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    std::fprintf(stderr, "[%s] %s", type, text);
}

void debugPrintf(std::FILE* out, const char* format, ...) {
    std::va_list values;
    va_start(values, format);
    std::vfprintf(out, format, values);
    va_end(values);
}
