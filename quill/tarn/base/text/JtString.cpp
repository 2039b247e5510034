/*
 * Keeps UTF-16 text in a zero-terminated buffer and converts it from and to UTF-8. The value of
 * _room tells whether the units may be written: at 0 they are borrowed or the shared empty text.
 * Methods that change units therefore get a buffer of their own first, through makeRoom(),
 * reserve() or own(), and finish with endAt(), which sets the size and the closing zero together.
 */
#include <quill/tarn/base/text/JtString.h>

#include <quill/tarn/base/text/Utf8.h>

#include <algorithm>
#include <functional>
#include <limits>
#include <ostream>
#include <stdexcept>

namespace {

// One below the largest int, so that _room, which also counts the closing zero, still fits.
constexpr std::size_t longest = std::numeric_limits<int>::max() - 1;

JtString::Unit* allocate(std::size_t count) {
    if (count > longest) throw std::length_error("JtString");
    return new JtString::Unit[count + 1];
}

} // namespace

// Takes over `units` and frees the old ones, so whatever is needed from those must be copied
// before.
void JtString::own(Unit* units, std::size_t count) {
    if (_room) delete[] _units;
    _units = units;
    _room = int(count + 1);
}

void JtString::reserve(std::size_t count) {
    // With borrowed units _room is 0 and this never returns early, so reserve(_size) is enough to
    // get a copy that may be written.
    if (count < std::size_t(_room)) return;
    // Borrowed text of 10 units must keep all 10 even when only 3 are asked for.
    count = std::max(count, std::size_t(_size));
    Unit* const larger = allocate(count);
    std::copy_n(_units, _size + 1, larger);
    own(larger, count);
}

void JtString::makeRoom(std::size_t count) {
    // Doubling keeps repeated appends cheap: a room of 16 that must hold 16 units and a zero grows
    // to 33.
    if (count >= std::size_t(_room)) reserve(std::max(count, std::min(2 * std::size_t(_room), longest)));
}

bool JtString::set(const Unit* units, int count) {
    if (count < 0 || (!units && count > 0)) return false;
    if (count == 0) return clear();
    if (count < _room) {
        // memmove, as the units may overlap this very text.
        std::memmove(_units, units, count * sizeof(Unit));
    } else {
        Unit* const larger = allocate(count);
        std::copy_n(units, count, larger); // first: they may be a part of this very text
        own(larger, count);
    }
    endAt(count);
    return true;
}

bool JtString::set(const Unit* text) {
    if (!text) return false;
    std::size_t count = 0;
    while (text[count]) ++count;
    return count < std::size_t(std::numeric_limits<int>::max()) && set(text, int(count));
}

bool JtString::setUtf8(std::string_view utf8) {
    JtString text;
    // append() leaves the new text empty when the bytes are malformed, and this one is not touched
    // until the swap.
    if (text.append(utf8).empty() && !utf8.empty()) return false;
    swap(text);
    return true;
}

bool JtString::clear() {
    // A buffer of its own is kept for later use; borrowed units are only let go.
    if (_room)
        endAt(0);
    else
        *this = JtString();
    return true;
}

JtString& JtString::append(const JtString& other) {
    if (other.empty()) return *this;
    const std::size_t count = other.size();
    makeRoom(_size + count);
    // other._units is read after makeRoom(), so a text can be appended to itself even when its
    // buffer has just moved.
    std::copy_n(other._units, count, _units + _size);
    endAt(_size + count);
    return *this;
}

JtString& JtString::append(std::string_view utf8) {
    if (utf8.empty()) return *this;
    // One unit for each byte is enough: up to three bytes make one unit, and four make two.
    makeRoom(_size + utf8.size());
    const Unit* const end = Jt::utf8ToUtf16(utf8, _units + _size);
    // Units written before a malformed byte are cut off again by the zero at the old size.
    endAt(end ? end - _units : _size);
    return *this;
}

JtString& JtString::append(Unit unit) {
    makeRoom(std::size_t(_size) + 1);
    _units[_size] = unit;
    endAt(std::size_t(_size) + 1);
    return *this;
}

int JtString::find(const JtString& text, int from) const {
    if (from < 0 || from > size() - text.size()) return -1;
    const Unit* at = std::search(begin() + from, end(), text.begin(), text.end());
    // An empty text is found at `from`, even at the very end, where the result equals end()
    // without being a miss.
    return at == end() && !text.empty() ? -1 : int(at - begin());
}

int JtString::find(Unit unit, int from) const {
    if (from < 0 || from > size()) return -1;
    const Unit* at = std::find(begin() + from, end(), unit);
    return at == end() ? -1 : int(at - begin());
}

int JtString::findLast(Unit unit) const {
    for (int i = size() - 1; i >= 0; --i)
        if ((*this)[i] == unit) return i;
    return -1;
}

bool JtString::part(int start, int count, JtString& out) const {
    if (count == -1) count = size() - start;
    // The last test subtracts because start + count could overflow.
    if (start < 0 || count < 0 || start > size() || count > size() - start) return false;
    return out.set(data() + start, count);
}

JtString JtString::part(int start, int count) const {
    JtString out;
    part(start, count, out);
    return out;
}

bool JtString::remove(int start, int count) {
    if (count == -1) count = size() - start;
    if (start < 0 || count < 0 || start > size() || count > size() - start) return false;
    if (count == 0) return true;
    reserve(_size);
    // The target lies before the source, so copying forwards is right although they overlap.
    endAt(std::copy(_units + start + count, _units + _size, _units + start) - _units);
    return true;
}

void JtString::replace(const JtString& from, const JtString& to) {
    if (from.empty()) return;
    JtString result;
    int at = 0;
    // The search goes on behind each hit, so inserted text is not searched again: "a" to "aa"
    // turns "aba" into "aabaa".
    for (int hit; (hit = find(from, at)) >= 0; at = hit + from.size()) result += part(at, hit - at) + to;
    if (at == 0) return;
    *this = result + part(at);
}

void JtString::replace(Unit from, Unit to) {
    if (!from || empty()) return;
    reserve(_size);
    std::replace(_units, _units + _size, from, to);
}

std::string JtString::utf8() const {
    std::string text;
    if (Jt::utf16ToUtf8(data(), size(), text)) return text;
    // The failed attempt left `text` empty. This goes character by character, so that only the
    // lone surrogates are replaced.
    for (int i = 0; i < size(); ++i) {
        // Reading i + 1 at the last unit meets the closing zero, which is no surrogate.
        const bool pair = (_units[i] & 0xFC00) == 0xD800 && (_units[i + 1] & 0xFC00) == 0xDC00;
        if (!Jt::utf16ToUtf8(&_units[i], pair ? 2 : 1, text)) text += "\xEF\xBF\xBD";
        i += pair;
    }
    return text;
}

bool JtString::stringToMbs(std::string& buffer) const {
    buffer.clear();
    return Jt::utf16ToUtf8(data(), size(), buffer);
}

bool JtString::operator<(const JtString& other) const {
    // Characters above U+FFFF sort before U+E000 to U+FFFF, as their surrogates are smaller units.
    return std::lexicographical_compare(begin(), end(), other.begin(), other.end());
}

JtString operator+(const JtString& a, const JtString& b) {
    JtString sum;
    // Reserving 0 would allocate a buffer for an empty sum.
    if (const std::size_t count = std::size_t(a.size()) + b.size()) sum.reserve(count);
    sum.append(a).append(b);
    return sum;
}

std::ostream& operator<<(std::ostream& out, const JtString& text) { return out << text.utf8(); }

std::size_t std::hash<JtString>::operator()(const JtString& text) const noexcept {
    return std::hash<std::string_view>()(
        {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(JtString::Unit)});
}
