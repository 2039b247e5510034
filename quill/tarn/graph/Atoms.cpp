/*
 * Gives each kind of property atom its comparison, hash and text form. Equality asks for the same
 * type first and then for the same value, and hash() draws on that same value, so equal atoms hash
 * alike. A string atom can also keep its text in the block memory right behind itself.
 */
#include <quill/tarn/graph/Atoms.h>

#include <quill/tarn/base/memory/ObjectBlocks.h>
#include <quill/tarn/base/text/Digits.h>

#include <algorithm>
#include <bit>
#include <functional>
#include <ostream>

namespace {

// The cast holds because both types are the same. Null makes operator== false, so an int 1 never
// equals a float 1.
template <class T> const T* sameKind(const T& atom, const JtPropAtom& other) {
    return atom.type() == other.type() ? static_cast<const T*>(&other) : nullptr;
}

template <class T> std::size_t hashOf(T value) { return std::hash<T>()(value); }

// Floats are equal bit by bit: a file stores equal atoms once, and must give back both zeros and what is no
// number.
std::uint32_t bitsOf(float value) { return std::bit_cast<std::uint32_t>(value); }

} // namespace

void JtStringPropAtom::fill(std::span<const JtString::Unit> text, Jt::ObjectBlocks& blocks) {
    // One unit more for the closing zero. The string only borrows this room, so the memory must
    // outlive it; without room it is set from the text instead.
    if (auto* room = blocks.roomBehindLast<JtString::Unit>(text.size() + 1)) {
        *std::copy(text.begin(), text.end(), room) = 0;
        _text = JtString::borrowing(room, int(text.size()));
    } else {
        _text.set(text.data(), int(text.size()));
    }
}

bool JtStringPropAtom::operator==(const JtPropAtom& other) const {
    const auto* atom = sameKind(*this, other);
    return atom && atom->_text == _text;
}
std::size_t JtStringPropAtom::hash() const { return hashOf(_text); }
void JtStringPropAtom::print(std::ostream& out) const { out << _text; }

bool JtInt32PropAtom::operator==(const JtPropAtom& other) const {
    const auto* atom = sameKind(*this, other);
    return atom && atom->_value == _value;
}
std::size_t JtInt32PropAtom::hash() const { return hashOf(_value); }
void JtInt32PropAtom::print(std::ostream& out) const { out << std::to_string(_value); }

bool JtFloat32PropAtom::operator==(const JtPropAtom& other) const {
    const auto* atom = sameKind(*this, other);
    return atom && bitsOf(atom->_value) == bitsOf(_value);
}
std::size_t JtFloat32PropAtom::hash() const { return hashOf(bitsOf(_value)); }
void JtFloat32PropAtom::print(std::ostream& out) const { out << std::string_view(Jt::Digits(_value)); }

bool JtVoidPtrPropAtom::operator==(const JtPropAtom& other) const {
    const auto* atom = sameKind(*this, other);
    return atom && atom->_value == _value;
}
std::size_t JtVoidPtrPropAtom::hash() const { return hashOf(_value); }
void JtVoidPtrPropAtom::print(std::ostream& out) const { out << _value; }

bool KivDatePropAtom::operator==(const JtPropAtom& other) const {
    const auto* atom = sameKind(*this, other);
    return atom && _fields == atom->_fields && bitsOf(atom->_utcOffset) == bitsOf(_utcOffset);
}
std::size_t KivDatePropAtom::hash() const {
    std::size_t sum = hashOf(bitsOf(_utcOffset));
    // Multiplying before each addition makes the position of a field count, so a swapped day and
    // month usually give another sum.
    for (short field : _fields) sum = sum * 31 + hashOf(field);
    return sum;
}
/// 2024-02-29 08:05:00, and the hours east of UTC when they are known.
void KivDatePropAtom::print(std::ostream& out) const {
    char text[96];
    // A stored month of 1 prints as 02. Six shorts take at most 6 characters each, 41 with the
    // separators, so nothing is cut off and `length` is what stands in the buffer.
    int length = std::snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d", year(), month() + 1, day(),
                               hour(), minute(), second());
    out.write(text, length);
    if (_utcOffset == localTime) return;
    // Zero and above get their plus sign here; below zero only the space comes before the number.
    out << (_utcOffset < 0 ? " " : " +");
    JtFloat32PropAtom(_utcOffset).print(out);
}
