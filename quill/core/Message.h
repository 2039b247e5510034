#pragma once

#include <quill/core/VorInfo.h>

#include <concepts>
#include <initializer_list>
#include <ostream>

// How the library reports. The heading stays a literal that can be searched for:
//     post(VorInfo::VorWARN, "VorAssembly::addChild()\n", "NULL child detected.\n");
//     post(VorInfo::VorWARN, "Invalid index: ", index, " out of length ", length, lineEnd);
// Nothing is formatted unless somebody listens.

namespace quill {

struct LineEnd {};
inline constexpr LineEnd lineEnd; // a newline that also flushes the stream

// Any value that a stream can print, held by address until it is written.
class MessagePart {
  public:
    MessagePart(const char* text) : _value(text), _write(writeText) {}
    MessagePart(LineEnd) : _value(nullptr), _write(writeLineEnd) {}
    template <class T>
        requires(!std::convertible_to<const T&, const char*>)
    MessagePart(const T& value)
        : _value(&value), _write([](std::ostream& out, const void* v) { out << *static_cast<const T*>(v); }) {
    }

    void write(std::ostream& out) const { _write(out, _value); }

  private:
    static void writeText(std::ostream& out, const void* text);
    static void writeLineEnd(std::ostream& out, const void*);

    const void* _value;
    void (*_write)(std::ostream&, const void*);
};

void postParts(VorInfo::Streams level, std::initializer_list<MessagePart> parts);

template <class... T> void post(VorInfo::Streams level, const T&... parts) {
    if (!VorInfo::isFiltered(level)) [[unlikely]]
        postParts(level, {MessagePart(parts)...});
}

} // namespace quill
