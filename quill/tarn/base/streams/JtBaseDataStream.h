#pragma once

#include <quill/tarn/base/Vectors.h>

#include <cstdint>
#include <span>

/// Numbers in the order they were written, little-endian, for the file.
class JtBaseDataStream {
  public:
    void write(int value) { put(std::uint32_t(value)); }
    void write(unsigned value) { put(value); }
    void write(unsigned char value) { _bytes.push_back(value); }
    void write(bool value) { _bytes.push_back(value); }
    void write(double value);
    void write(const char*) = delete; // would be taken for a bool
    void writeVec2d(const JtVec2d& v);
    void writeVec3d(const JtVec3d& v);
    void writeVecd(const JtVec<double>& v); ///< with its length

    const std::vector<std::uint8_t>& bytes() const { return _bytes; }

  private:
    template <class T> void put(T value) {
        for (std::size_t i = 0; i < sizeof value; ++i) _bytes.push_back(std::uint8_t(value >> 8 * i));
    }
    std::vector<std::uint8_t> _bytes;
};

/// Reads what a JtBaseDataStream wrote. Past the end it raises JtCORRUPT_FILE.
class JtBaseDataReader {
  public:
    explicit JtBaseDataReader(std::span<const std::uint8_t> bytes) : _rest(bytes) {}

    int readInt() { return int(readUnsigned()); }
    unsigned readUnsigned();
    unsigned char readByte();
    bool readBool() { return readByte() != 0; }
    double readDouble();
    JtVec2d readVec2d();
    JtVec3d readVec3d();
    JtVec<double> readVecd();
    std::size_t left() const { return _rest.size(); }

  private:
    std::uint64_t take(std::size_t width);
    std::span<const std::uint8_t> _rest;
};
