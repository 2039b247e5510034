/*
 * Holds a text behind a pointer that may be null, where null reads as the empty text. Methods that
 * read go through core(), which gives a shared empty JtString for null, while those that write go
 * through impl(), which makes the object at its first use. The string owns the object: the
 * destructor deletes it, a copy gets its own and a move swaps.
 */
#include <quill/core/VorString.h>

#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <ostream>
#include <utility>

using quill::core;

// Null is taken as an empty text, because a string_view must not be built from a null pointer.
bool VorStringImpl::setString(const VorUTF8* text, bool* isUTF8) {
    const bool ok = setUtf8(text ? std::string_view(text) : std::string_view());
    if (isUTF8) *isUTF8 = ok;
    return ok;
}

bool VorStringImpl::setString(const VorUTF16* text) { return set(text); }

// Null and empty input never reach impl(), so they allocate nothing. A constructor has no result
// to return, so a failure is only posted and the string stays empty.
VorString::VorString(const VorUTF8* text) {
    if (text && *text && !impl()->setString(text, nullptr))
        quill::post(VorInfo::VorWARN, "VorString::VorString( const VorUTF8* )\n",
                    "Failed to assign stringUTF8 content as not UTF-8 encoded.\n");
}

VorString::VorString(const VorUTF16* text) {
    if (text && *text && !impl()->setString(text))
        quill::post(VorInfo::VorWARN, "VorString::VorString( const VorUTF16* )", quill::lineEnd,
                    "Failed to assign stringUTF16 content.", quill::lineEnd);
}

// An empty source gives a null pointer, even when it has an object of its own.
VorString::VorString(const VorString& other)
    : _impl(other.isEmpty() ? nullptr : new VorStringImpl(core(other))) {}

VorString::~VorString() { delete _impl; }

VorString& VorString::operator=(const VorString& other) {
    // Comparing first makes self-assignment do nothing and keeps two empty strings from
    // allocating. The cast picks JtString's assignment; without it a temporary VorStringImpl would
    // be built first.
    if (!(core(*this) == core(other))) static_cast<JtString&>(*impl()) = core(other);
    return *this;
}

// The old text moves into the other string and is deleted along with that.
VorString& VorString::operator=(VorString&& other) noexcept {
    std::swap(_impl, other._impl);
    return *this;
}

VorStringImpl* VorString::impl() {
    if (!_impl) _impl = new VorStringImpl;
    return _impl;
}

int VorString::setString(const VorUTF8* text) {
    if (impl()->setString(text, nullptr)) return 1;
    quill::post(VorInfo::VorWARN, "VorString::setString( const VorUTF8* )\n",
                "Failed to assign stringUTF8 content as not UTF-8 encoded.\n");
    return 0;
}

int VorString::setString(const VorUTF16* text) { return impl()->setString(text); }
int VorString::clear() { return !_impl || _impl->clear(); }

int VorString::length() const { return core(*this).size(); }
int VorString::isEmpty() const { return core(*this).empty(); }
int VorString::operator==(const VorString& other) const { return core(*this) == core(other); }
int VorString::contains(const VorString& other) const { return core(*this).contains(core(other)); }
int VorString::find(const VorString& other, int startAt) const {
    return core(*this).find(core(other), startAt);
}

int VorString::subString(int startAt, VorString& out, int count) const {
    const JtString text = core(*this); // `out` may be this very string
    out.clear();
    // The output is cleared before the range check, so a bad start leaves it empty and returns 0.
    // With 5 characters, 4 is the last start accepted.
    return startAt >= 0 && startAt < text.size() && text.part(startAt, count, *out.impl());
}

int VorString::remove(int startAt, int count) {
    // A start below length() means that there is text, so _impl can't be null here.
    return startAt >= 0 && startAt < length() && _impl->remove(startAt, count);
}

VorString& VorString::operator+=(const VorString& other) {
    if (!other.isEmpty()) impl()->append(core(other));
    return *this;
}

VorString VorString::operator+(const VorString& other) const {
    return VorString(new VorStringImpl(core(*this) + core(other)));
}

int VorString::getString(VorUTF8*& text, int& length) const {
    text = nullptr;
    length = 0;
    std::string utf8;
    if (!core(*this).stringToMbs(utf8)) return 0;
    // The buffer comes from malloc and passes to the caller. The length counts bytes without the
    // terminator.
    text = static_cast<VorUTF8*>(std::malloc(utf8.size() + 1));
    if (!text) return 0;
    std::memcpy(text, utf8.c_str(), utf8.size() + 1);
    length = int(utf8.size());
    return 1;
}

int VorString::getString(VorUTF16*& text, int& length) const {
    text = nullptr;
    length = this->length();
    // An empty text succeeds with a null pointer, so callers must not take null for failure.
    if (length == 0) return 1;
    text = static_cast<VorUTF16*>(std::malloc((std::size_t(length) + 1) * sizeof(VorUTF16)));
    if (!text) return 0;
    // Takes the terminator along: 3 characters copy 4 units.
    std::copy_n(core(*this).data(), length + 1, text);
    return 1;
}

int VorString::isUTF8Encoded(const VorUTF8* text) { return VorStringImpl().setString(text, nullptr); }

std::ostream& operator<<(std::ostream& out, const VorString& text) {
    std::string utf8;
    // A text that can't be converted writes nothing.
    return core(text).stringToMbs(utf8) ? out << utf8 : out;
}

VorString quill::toVorString(const JtString& text) {
    VorString out;
    static_cast<JtString&>(*out.impl()) = text;
    return out;
}

VorString quill::toVorString(const std::string& utf8) {
    return toVorString(JtString(std::string_view(utf8)));
}
