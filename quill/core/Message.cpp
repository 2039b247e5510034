/*
 * Writes texts and line ends to a stream; a line end also flushes it.
 */
#include <quill/core/Message.h>

namespace quill {

void MessagePart::writeText(std::ostream& out, const void* text) {
    // Streaming a null char pointer is undefined behaviour, so null writes nothing.
    if (text) out << static_cast<const char*>(text);
}

void MessagePart::writeLineEnd(std::ostream& out, const void*) { out << std::endl; }

} // namespace quill
