#pragma once

#include <quill/core/Words.h>
#include <quill/motion/VorMotionManager.h>
#include <quill/tarn/base/memory/Array.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// The bytes of a motion file. All numbers are big-endian; a text is its length and its bytes or UTF-16 units.
//
//     header       text with the format, number of records, number of matrices
//     matrices     16 floats each
//     records      address, number of frames, for each the number of its matrix
//     NGIDs        format 3: marker, size, the NGIDs of all records compressed
//     units        formats 3 and 4: marker, text
//
// In format 4 all that follows the header is one compressed stream.

namespace quill {

struct MotionFile {
    using Format = VorMotionManager::MotionFormat;
    using Matrix = std::array<float, 16>;
    using Units = std::vector<JtString::Unit>;

    /// One occurrence that moves
    struct Record {
        JtString name;                       ///< the CAD ids of its path; not in format 4
        Units ngid;                          ///< ends in two zeros; not in formats 1 and 2
        std::vector<std::uint32_t> matrices; ///< counted from 0 here, from 1 in the file
    };

    static constexpr std::uint32_t ngidMarker = 0xFFEEFFEE, unitsMarker = 0xEEFFEEFF;
    static constexpr Word<Format> headers[] = {
        {VorMotionManager::VorMotionFormat1, "Larkin Motion File"},
        {VorMotionManager::VorMotionFormat2, "KivProducts Motion File 2.0"},
        {VorMotionManager::VorMotionFormat3, "KivProducts Motion File 3.0"},
        {VorMotionManager::VorMotionFormat4, "KivProducts Motion File 4.0"}};
    static constexpr Word<VorUnits> unitNames[] = {{VorUNKNOWN, "Unknown"},
                                                   {VorMICROMETERS, "Micrometers"},
                                                   {VorMILLIMETERS, "Millimeters"},
                                                   {VorCENTIMETERS, "Centimeters"},
                                                   {VorDECIMETERS, "Decimeters"},
                                                   {VorMETERS, "Meters"},
                                                   {VorKILOMETERS, "Kilometers"},
                                                   {VorINCHES, "Inches"},
                                                   {VorFEET, "Feet"},
                                                   {VorYARDS, "Yards"},
                                                   {VorMILES, "Miles"},
                                                   {VorMILS, "Mils"}};

    /// Room for the bytes behind the header, so that those of a large file aren't copied as they grow
    static std::size_t usualSize(std::size_t matrices, std::size_t records) {
        return (sizeof(Matrix) + 4) * matrices + 512 * records;
    }

    bool hasNames() const { return format != VorMotionManager::VorMotionFormat4; }
    bool hasNgids() const { return format >= VorMotionManager::VorMotionFormat3; } ///< and units

    /// False, with messages, when the file can't be written. One that was there is whole then.
    bool save(const JtString& path) const;
    /// False, with messages that name the caller and the file, when the bytes are no whole motion file.
    bool read(std::span<const std::uint8_t> bytes, const char* caller, const JtString& name);

    Format format = VorMotionManager::VorMotionFormat3;
    bool delta = false;
    VorUnits units = VorUNKNOWN;
    Jt::Array<Matrix> matrices;
    std::vector<Record> records;
};

} // namespace quill
