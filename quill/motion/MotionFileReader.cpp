/*
 * Rebuilds a MotionFile from the bytes of an .lkm file and refuses, with messages, what doesn't
 * add up. MotionFile::read drives a Reader through the sections in file order, and each step goes
 * on where the one before it stopped, because they share one ByteReader. The header has to come
 * first: it gives the format, which decides on the later steps, and the counts of records and
 * matrices. For format 4 the ByteReader is then replaced by one over the unpacked bytes. A failed
 * step ends the reading, and what was read until then stays in the MotionFile.
 */
#include <quill/motion/MotionFile.h>

#include <quill/core/Message.h>
#include <quill/tarn/base/streams/JtCompressor.h>

#include <algorithm>
#include <bit>
#include <climits>
#include <exception>
#include <optional>
#include <string>

namespace quill {
namespace {

using M = VorMotionManager;
using Bytes = std::span<const std::uint8_t>;

/// Every step answers false, and takes no memory, when the bytes that it needs aren't there.
class ByteReader {
  public:
    explicit ByteReader(Bytes bytes) : _rest(bytes) {}

    Bytes rest() const { return _rest; }
    // Dividing the bytes left, not multiplying the count, keeps a huge count from overflowing:
    // with 100 bytes left and width 64 a count of 1 passes and 2 fails.
    bool has(std::size_t count, std::size_t width) const { return count <= _rest.size() / width; }

    // Puts each value together from its highest byte on, so 00 00 01 02 becomes 258 whatever the
    // byte order of the machine. On failure neither the values nor the position change.
    template <class T> bool numbers(T* values, std::size_t count) {
        if (!has(count, sizeof(T))) return false;
        const std::uint8_t* in = _rest.data();
        for (std::size_t i = 0; i < count; ++i) {
            std::uint32_t bits = 0;
            for (std::size_t b = 0; b < sizeof(T); ++b) bits = bits << 8 | *in++;
            if constexpr (std::is_same_v<T, float>)
                values[i] = std::bit_cast<float>(bits);
            else
                values[i] = T(bits);
        }
        _rest = _rest.subspan(count * sizeof(T));
        return true;
    }
    bool number(std::uint32_t& value) { return numbers(&value, 1); }
    /// A count and so many numbers
    template <class Numbers> bool counted(Numbers& values) {
        std::uint32_t count = 0;
        // The count is checked before resize, so a short file that claims billions of elements
        // gets no memory for them.
        if (!number(count) || !has(count, sizeof(values[0]))) return false;
        values.resize(count);
        return numbers(values.data(), count);
    }

  private:
    Bytes _rest;
};

// Matrices shrink to almost nothing, but their numbers don't, nor do the addresses, which all differ. What
// grows beyond this is made to fill the memory.
std::optional<std::vector<std::uint8_t>> unpacked(Bytes packed, std::size_t expected = 0) {
    constexpr std::size_t block = 1 << 14, plenty = 1 << 24, greatestRatio = 256;
    // For 1 MiB of packed bytes the limit is 16 + 256 = 272 MiB. The loop stops after the block
    // that passes it, and what has been made by then is returned like any other result, for the
    // later count checks to judge.
    const std::size_t limit = plenty + greatestRatio * packed.size();
    try {
        JtCompressor compressor;
        compressor.setAlgorithm(JtCompressor::tZLIB);
        compressor.beginUncompress();
        std::vector<std::uint8_t> out;
        // The expected size comes from counts in the header, which may be any number, so it is
        // capped before memory is reserved.
        out.reserve(std::min(expected, limit) + block);
        for (std::size_t made = block; made == block && out.size() <= limit;) {
            out.resize(out.size() + block);
            made = compressor.doUncompress(packed, std::span(out).last(block));
            out.resize(out.size() - block + made);
        }
        compressor.endUncompress();
        return out;
    } catch (const std::exception&) {
        return std::nullopt;
    }
}

// Other programs write these units in either byte order, some with a word of theirs before each NGID.
bool splitNgids(Bytes bytes, std::vector<MotionFile::Units>& ngids, std::size_t most) {
    const auto beginsWith = [&](char letter) { return bytes.size() >= 2 && bytes[0] == letter && !bytes[1]; };
    const std::ptrdiff_t dropped = beginsWith('C') ? 9 : 0;
    MotionFile::Units units(bytes.size() / 2);
    ByteReader(bytes).numbers(units.data(), units.size());
    // A letter followed by a zero byte means low byte first. The units were read high byte first,
    // so '$' came out as 0x2400, and the rotation by 8 bits makes it 0x0024.
    if (dropped || beginsWith('$'))
        for (JtString::Unit& unit : units) unit = std::rotl(unit, 8);

    // Each NGID keeps its two closing zeros: a b 0 0 c 0 0 gives one of 4 units and one of 3.
    // Stopping at most + 1 bounds the work and still lets the caller see that there are too many.
    for (auto start = units.begin(); ngids.size() <= most;) {
        const auto zeros = std::search_n(start, units.end(), 2, JtString::Unit(0));
        if (zeros == units.end()) break;
        if (zeros - start < dropped) return false;
        ngids.emplace_back(start + dropped, zeros + 2);
        start = zeros + 2;
    }
    return true;
}

template <class... Text> bool fail(const Text&... text) {
    post(VorInfo::VorWARN, text...);
    return false;
}

class Reader {
  public:
    Reader(MotionFile& file, Bytes bytes) : _file(file), _in(bytes) {}

    bool readHeader() {
        std::string text;
        if (_in.counted(text) && takeHeader(text.c_str()) && _in.number(_numRecords) &&
            _in.number(_numMatrices))
            return true;
        return fail("_VorMotionImporter::_readHeader : ", "Error: invalid header.", lineEnd);
    }

    bool unpack() {
        _plain = unpacked(_in.rest(), MotionFile::usualSize(_numMatrices, _numRecords));
        if (!_plain)
            return fail(" _VorMotionImporter::_unCompressFile\n ", "Error occurred whilst reading motion\n");
        _in = ByteReader(*_plain);
        return true;
    }

    bool readMatrices() {
        // Once the bytes are known to be there, the reads in the loop can't fail, which is why
        // their answers are dropped.
        if (_numMatrices > INT_MAX || !_in.has(_numMatrices, sizeof(MotionFile::Matrix)))
            return fail("_VorMotionImporter::_readMatrices : ", " Invalid number of matrices... \n");
        _file.matrices.resizeToFill(_numMatrices);
        for (MotionFile::Matrix& matrix : _file.matrices) _in.numbers(matrix.data(), matrix.size());
        return true;
    }

    bool readPartData() {
        const char* const step = "_VorMotionImporter::_readPartData : ";
        // Even an empty record takes two counts of 4 bytes, that of its address and that of its
        // frames.
        constexpr std::size_t leastRecord = 8;
        if (_numRecords > INT_MAX || !_in.has(_numRecords, leastRecord))
            return fail(step, " Invalid number of moverables... \n");
        for (std::uint32_t i = 0; i < _numRecords; ++i) {
            MotionFile::Record& record = _file.records.emplace_back();
            if (!readAddress(record) || !_in.counted(record.matrices))
                return fail(step, " The file ends inside a record... \n");
            // The file counts from 1. A 0 wraps round to 0xFFFFFFFF, which is above any count that
            // readMatrices lets through, so one comparison refuses numbers at both ends.
            for (std::uint32_t& matrix : record.matrices)
                if (--matrix >= _numMatrices) return fail(step, " Invalid matrix index... \n");
        }
        return true;
    }

    bool readNGIDRefs() {
        const char* const step = "_VorMotionImporter::_readNGIDRefs : ";
        std::uint32_t marker = 0;
        if (!_in.number(marker)) {
            post(VorInfo::VorWARN, step, " There is no NGID section for this LKM verion 3 file... \n");
            return true;
        }
        if (marker != MotionFile::ngidMarker) return fail(step, " Error when reading NGID field marker! \n");
        std::vector<std::uint8_t> packed;
        if (!_in.counted(packed)) return fail(step, " Error when reading NGID string size! \n");
        const auto plain = unpacked(packed);
        std::vector<MotionFile::Units> ngids;
        if (!plain || !splitNgids(*plain, ngids, _numRecords))
            return fail(" _VorMotionImporter::_readNGIDRefs\n ", "Error occurred whilst reading motion\n");
        // NGIDs belong to records by position alone, so a different number of them could not be
        // matched up.
        if (ngids.size() != _numRecords)
            return fail(step, " NGID section length does not match the number of", " the movable parts! \n");
        for (std::size_t i = 0; i < ngids.size(); ++i) _file.records[i].ngid = std::move(ngids[i]);
        return true;
    }

    bool readUnitsDeclaration() {
        const char* const step = "_VorMotionImporter::_readUnitsDeclaration : ";
        std::uint32_t marker = 0;
        if (!_in.number(marker)) {
            post(VorInfo::VorWARN, step, " There is no Units declaration for this LKM verion 3 file... \n");
            return true;
        }
        if (marker != MotionFile::unitsMarker)
            return fail(step, " Error when reading Units field marker! \n");
        std::string name;
        if (!_in.counted(name)) return fail(step, " Error when reading Units string size! \n");
        _file.units = valueOf(MotionFile::unitNames, name.c_str()).value_or(VorUNKNOWN);
        return true;
    }

  private:
    bool takeHeader(std::string_view text) {
        static constexpr Word<MotionFile::Format> versions[] = {{M::VorMotionFormat2, "2.0"},
                                                                {M::VorMotionFormat3, "3.0"},
                                                                {M::VorMotionFormat3, "3.1"},
                                                                {M::VorMotionFormat4, "4.0"},
                                                                MotionFile::headers[0]};
        const auto holds = [&](const char* word) { return text.find(word) != text.npos; };
        if (!holds(MotionFile::headers[0].text) && !holds("KivProducts Motion File")) return false;
        // The table is searched in order with headers[0] last, so a version number in the text
        // outweighs the plain name of format 1. 'KivProducts Motion File 3.1 delta' gives format 3
        // with delta set; with '5.0' nothing matches and the header is refused.
        const auto* version = std::ranges::find_if(versions, holds, &Word<MotionFile::Format>::text);
        if (version == std::end(versions)) return false;
        _file.format = version->value;
        _file.delta = holds("delta");
        return true;
    }

    bool readAddress(MotionFile::Record& record) {
        if (_file.format == M::VorMotionFormat4) return _in.counted(record.ngid);
        if (_file.format == M::VorMotionFormat3) {
            MotionFile::Units name;
            if (!_in.counted(name)) return false;
            // set gets only a pointer, so the units need a closing zero, which writeRecord doesn't
            // put into format 3 files.
            name.push_back(0);
            return record.name.set(name.data());
        }
        std::string name;
        if (!_in.counted(name)) return false;
        record.name.setUtf8(name.c_str()); // in another encoding it names no node
        return true;
    }

    MotionFile& _file;
    ByteReader _in;
    // Owns the bytes that _in views after unpack, so it must neither change nor go while reading
    // lasts.
    std::optional<std::vector<std::uint8_t>> _plain;
    std::uint32_t _numRecords = 0, _numMatrices = 0;
};

} // namespace

// Records are appended, so this needs a MotionFile that has none yet; loadMotion passes a new one.
bool MotionFile::read(Bytes bytes, const char* caller, const JtString& name) {
    const auto failed = [&](const char* how, const char* what) {
        post(VorInfo::VorERROR, caller, "(): \n", how, name, what, lineEnd);
        return false;
    };
    const char *const error = " Error when reading ", *const failure = " Failed when reading ";
    Reader reader(*this, bytes);
    if (!reader.readHeader()) return failed(error, " hearder.");
    if ((format == M::VorMotionFormat4 && !reader.unpack()) || !reader.readMatrices())
        return failed(error, " transform matrices.");
    if (!reader.readPartData()) return failed(error, " part node information.");
    if (format == M::VorMotionFormat3 && !reader.readNGIDRefs()) return failed(failure, " NGID section ");
    if (hasNgids() && !reader.readUnitsDeclaration()) return failed(failure, " Units declaration ");
    return true;
}

} // namespace quill
