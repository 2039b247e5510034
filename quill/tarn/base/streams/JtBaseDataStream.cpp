/*
 * Turns numbers and vectors into a plain run of bytes and back. No types or names are stored, so
 * the reader must ask for the same kinds in the same order as they were written.
 */
#include <quill/tarn/base/streams/JtBaseDataStream.h>

#include <bit>

void JtBaseDataStream::write(double value) { put(std::bit_cast<std::uint64_t>(value)); }

void JtBaseDataStream::writeVec2d(const JtVec2d& v) {
    for (int i = 0; i < 2; ++i) write(v[i]);
}

void JtBaseDataStream::writeVec3d(const JtVec3d& v) {
    for (int i = 0; i < 3; ++i) write(v[i]);
}

void JtBaseDataStream::writeVecd(const JtVec<double>& v) {
    // The length is stored in 4 bytes; checking first means nothing is written when it doesn't
    // fit.
    if (v.size() > 0xFFFFFFFF) Jt::throwStdException(JtINDEX);
    write(unsigned(v.size()));
    for (const double value : v) write(value);
}

std::uint64_t JtBaseDataReader::take(std::size_t width) {
    // Checked before anything is consumed, so a failed read leaves the rest as it was.
    if (_rest.size() < width) Jt::throwStdException(JtCORRUPT_FILE);
    std::uint64_t value = 0;
    // Widened before the shift, since an int can't be shifted by 32 or more.
    for (std::size_t i = 0; i < width; ++i) value |= std::uint64_t(_rest[i]) << 8 * i;
    _rest = _rest.subspan(width);
    return value;
}

unsigned JtBaseDataReader::readUnsigned() { return unsigned(take(4)); }
unsigned char JtBaseDataReader::readByte() { return static_cast<unsigned char>(take(1)); }
double JtBaseDataReader::readDouble() { return std::bit_cast<double>(take(8)); }

JtVec2d JtBaseDataReader::readVec2d() {
    const double x = readDouble();
    return {x, readDouble()};
}

JtVec3d JtBaseDataReader::readVec3d() {
    const double x = readDouble(), y = readDouble();
    return {x, y, readDouble()};
}

JtVec<double> JtBaseDataReader::readVecd() {
    const unsigned count = readUnsigned();
    // Checked before allocating, so a corrupt count can't ask for huge memory: with 20 bytes left,
    // a count of 3 raises because only 2 fit.
    if (count > _rest.size() / sizeof(double)) Jt::throwStdException(JtCORRUPT_FILE);
    JtVec<double> v(count);
    for (double& value : v) value = readDouble();
    return v;
}
