/*
 * Edits, searches and converts UTF-16 text held in one vector. That vector either is empty or ends
 * in a zero unit, and each change has to restore this form, because size() subtracts the zero and
 * data() hands it out as the terminator. Operations that can fail check first or build the new
 * text aside, then swap it in.
 */
#include <quill/tarn/base/JtString.h>

#include <quill/tarn/base/Utf8.h>

#include <algorithm>
#include <functional>
#include <limits>
#include <ostream>

const JtString::Unit JtString::s_zero = 0;

bool JtString::set(const Unit* units, int count) {
    if (count < 0 || (!units && count > 0)) return false;
    std::vector<Unit> text; // built aside: the units may be a part of this very text
    if (count > 0) {
        text.reserve(std::size_t(count) + 1);
        text.assign(units, units + count);
        text.push_back(0);
    }
    _units = std::move(text);
    return true;
}

bool JtString::set(const Unit* text) {
    if (!text) return false;
    std::size_t count = 0;
    while (text[count]) ++count;
    // The longest text stays one below the greatest int, so that length(), which adds the zero,
    // still fits.
    return count < std::size_t(std::numeric_limits<int>::max()) && set(text, int(count));
}

bool JtString::setUtf8(std::string_view utf8) {
    std::vector<Unit> text;
    if (!Jt::utf8ToUtf16(utf8, text)) return false;
    if (!text.empty()) text.push_back(0);
    _units = std::move(text);
    return true;
}

bool JtString::clear() {
    _units.clear();
    return true;
}

JtString& JtString::append(const JtString& other) {
    if (other.empty()) return *this;
    const std::size_t count = other.size(), before = size();
    _units.resize(before + count + 1);
    const Unit* from =
        &other == this ? _units.data() : other.data(); // the resize may have moved its own text
    std::copy_n(from, count, _units.begin() + before);
    _units.back() = 0;
    return *this;
}

JtString& JtString::append(std::string_view utf8) {
    const bool wasEmpty = _units.empty();
    if (!wasEmpty) _units.pop_back(); // the closing zero
    Jt::utf8ToUtf16(utf8, _units);
    // The zero comes back whether or not the conversion worked; an empty text that gained nothing
    // stays without units.
    if (!wasEmpty || !_units.empty()) _units.push_back(0);
    return *this;
}

JtString& JtString::append(Unit unit) {
    if (_units.empty()) _units.push_back(0);
    // The new unit takes the place of the closing zero, and a fresh zero follows.
    _units.back() = unit;
    _units.push_back(0);
    return *this;
}

int JtString::find(const JtString& text, int from) const {
    if (from < 0 || from > size()) return -1;
    const Unit* at = std::search(begin() + from, end(), text.begin(), text.end());
    // An empty text is found right where the search starts, even at the very end, so there end()
    // is a hit and not a miss.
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
    // With 5 units, a start of 7 and a count of -1, the count becomes -2 and fails here. Comparing
    // with size() - start avoids a sum that could overflow.
    if (start < 0 || count < 0 || start > size() || count > size() - start) return false;
    // The result may go into this same text, as set() copies the units before it replaces the old
    // ones.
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
    if (count > 0) _units.erase(_units.begin() + start, _units.begin() + start + count);
    // When all units are gone only the closing zero is left, and an empty text keeps nothing.
    if (_units.size() == 1) _units.clear();
    return true;
}

void JtString::replace(const JtString& from, const JtString& to) {
    // An empty pattern would be found again at the same place without end.
    if (from.empty()) return;
    JtString result;
    int at = 0;
    // Turning "ab" into "x" in "abcab": the hit at 0 adds "x" and moves on to 2, the hit at 3 adds
    // "cx" and moves on to 5, and the empty rest is added below. Inserted text isn't searched
    // again.
    for (int hit; (hit = find(from, at)) >= 0; at = hit + from.size()) result += part(at, hit - at) + to;
    // Each hit moves at least one unit on, so 0 means no hit.
    if (at == 0) return;
    *this = result + part(at);
}

void JtString::replace(Unit from, Unit to) {
    // The closing zero is left out of the range.
    if (from && !_units.empty()) std::replace(_units.begin(), _units.end() - 1, from, to);
}

std::string JtString::utf8() const {
    std::string text;
    if (Jt::utf16ToUtf8(data(), size(), text)) return text;
    for (int i = 0; i < size(); ++i) {
        // Looking one unit ahead is within bounds, since the last unit is followed by the closing
        // zero.
        const bool pair = (_units[i] & 0xFC00) == 0xD800 && (_units[i + 1] & 0xFC00) == 0xDC00;
        if (!Jt::utf16ToUtf8(&_units[i], pair ? 2 : 1, text)) text += "\xEF\xBF\xBD";
        i += pair;
    }
    return text;
}

bool JtString::stringToMbs(std::string& buffer) const {
    buffer.clear();
    // Nothing is substituted here, unlike in utf8(): text that can't be converted answers false.
    return Jt::utf16ToUtf8(data(), size(), buffer);
}

bool JtString::operator==(const JtString& other) const {
    return size() == other.size() && std::equal(begin(), end(), other.begin());
}

bool JtString::operator<(const JtString& other) const {
    // This isn't the order of code points: U+10000 begins with the unit 0xD800 and so comes before
    // U+FFFD.
    return std::lexicographical_compare(begin(), end(), other.begin(), other.end());
}

JtString operator+(const JtString& a, const JtString& b) {
    JtString sum = a;
    return sum.append(b);
}

std::ostream& operator<<(std::ostream& out, const JtString& text) { return out << text.utf8(); }

std::size_t std::hash<JtString>::operator()(const JtString& text) const noexcept {
    std::size_t h = 0xcbf29ce484222325u;
    for (JtString::Unit unit : text) h = (h ^ unit) * 0x100000001b3u;
    return h;
}
