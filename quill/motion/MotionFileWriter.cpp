/*
 * Writes a MotionFile to disk as big-endian bytes. MotionFile::save opens the output, walks the
 * table of sections in order and runs those whose range of formats holds the file's own. Each
 * section fills a ByteWriter of its own, which passes its bytes to the shared output in pieces and
 * is flushed at the end. Bytes that are to be compressed gather in a second ByteWriter without an
 * output. The commit comes after the last section, so a section that fails keeps it from
 * happening.
 */
#include <quill/motion/MotionFile.h>

#include <quill/core/Message.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/streams/JtCompressor.h>
#include <quill/tarn/storage/JtStorageLocation.h>
#include <quill/tarn/storage/bytes/PackedFile.h>

#include <algorithm>
#include <bit>
#include <memory>
#include <string>

namespace quill {
namespace {

using M = VorMotionManager;

class ByteWriter {
  public:
    /// Numbers of one, two or four bytes
    template <class Numbers> void numbers(const Numbers& values) {
        constexpr std::size_t width = sizeof(*std::begin(values));
        // Flushing comes before new values are added, so the buffer holds less than 256 KiB plus
        // the values of one call. Without an output nothing is flushed here and everything stays
        // in bytes.
        if (output && bytes.size() >= piece) flush();
        const std::size_t start = bytes.size();
        bytes.resize(start + width * std::size(values));
        std::uint8_t* out = bytes.data() + start;
        // The shift goes from the highest byte to the lowest, and the cast keeps one at a time:
        // 258 in four bytes is 00 00 01 02.
        for (const auto value : values)
            for (std::size_t i = width; i-- > 0;) *out++ = std::uint8_t(bitsOf(value) >> 8 * i);
    }
    void number(std::size_t value) { numbers(std::array{std::uint32_t(value)}); }
    template <class Numbers> void counted(const Numbers& values) {
        number(std::size(values));
        numbers(values);
    }
    // The zero is part of the count, so 'ab' is written as 3 and three bytes.
    void textWithZero(const std::string& text) { counted(std::span(text.c_str(), text.size() + 1)); }

    // Needs an output; writers that only gather bytes must not call it.
    void flush() {
        output->write(bytes);
        bytes.clear();
    }

    Jt::Output* output = nullptr; ///< takes the bytes piece by piece; without it they all stay here
    std::vector<std::uint8_t> bytes;

  private:
    static constexpr std::size_t piece = 1 << 18;

    static std::uint32_t bitsOf(float value) { return std::bit_cast<std::uint32_t>(value); }
    static std::uint32_t bitsOf(std::integral auto value) { return std::uint32_t(value); }
};

std::vector<std::uint8_t> packed(std::span<const std::uint8_t> plain) {
    constexpr std::size_t block = 1 << 14;
    JtCompressor compressor;
    compressor.setAlgorithm(JtCompressor::tZLIB);
    compressor.beginCompress();
    std::vector<std::uint8_t> out;
    // A block that isn't filled ends the loop: 40000 packed bytes take rounds of 16384, 16384 and
    // 7232. If they end exactly at the end of a block, one more round that makes nothing is
    // needed.
    for (std::size_t made = block; made == block;) {
        out.resize(out.size() + block);
        made = compressor.doCompress(plain, true, std::span(out).last(block));
        out.resize(out.size() - block + made);
    }
    compressor.endCompress();
    return out;
}

std::string narrowName(const JtString& name, MotionFile::Format format) {
    std::string text;
    const bool converted = name.stringToMbs(text);
    const auto warn = [&](const char* before, const char* after) {
        post(VorInfo::VorWARN, before, name, after);
        post(VorInfo::VorWARN, "Use of resulting LKM may not produce expected result.\n");
    };
    // Format 1 warns even when the conversion worked, and the converted name is written all the
    // same.
    if (format == M::VorMotionFormat1 && std::ranges::any_of(name, [](auto unit) { return unit > 0x7F; }))
        warn("Non-ASCII product structure name found '", "' not supported in LKM1 format\n");
    if (format == M::VorMotionFormat2 && !converted)
        warn("Non-locale supported product structure name found '", "' not supported in LKM2 format\n");
    // A name that can't be converted becomes an empty text, so the record is still written and the
    // number of records in the header stays true.
    return converted ? text : "";
}

void writeRecord(ByteWriter& out, const MotionFile::Record& record, MotionFile::Format format) {
    if (format == M::VorMotionFormat4)
        out.counted(record.ngid);
    else if (format == M::VorMotionFormat3)
        out.counted(std::span(record.name.data(), std::size_t(record.name.length())));
    else
        out.textWithZero(narrowName(record.name, format));
    out.number(record.matrices.size());
    // Indices start at 0 in memory and at 1 in the file; readPartData subtracts the 1 again.
    for (const std::uint32_t matrix : record.matrices) out.number(matrix + 1);
}

void writeNGIDRefs(ByteWriter& out, const MotionFile& file) {
    ByteWriter ngids;
    // The NGIDs are joined without counts, as each brings the two zeros that splitNgids looks for.
    for (const MotionFile::Record& record : file.records) ngids.numbers(record.ngid);
    // Stands for an empty list: splitNgids finds no pair of zeros in a single one and so counts no
    // NGIDs, which fits a file without records.
    if (ngids.bytes.empty()) ngids.numbers(MotionFile::Units{0});
    out.number(MotionFile::ngidMarker);
    out.counted(packed(ngids.bytes));
}

void writeHeader(ByteWriter& out, const MotionFile& file) {
    // takeHeader looks for the word 'delta' in this text; nothing else in the file carries that
    // flag.
    out.textWithZero(std::string(wordOf(MotionFile::headers, file.format, "")) +
                     (file.delta ? " delta" : ""));
    out.number(file.records.size());
    out.number(file.matrices.size());
}

void writeBody(ByteWriter& out, const MotionFile& file) {
    for (const MotionFile::Matrix& matrix : file.matrices) out.numbers(matrix);
    for (const MotionFile::Record& record : file.records) writeRecord(out, record, file.format);
}

void writeUnitsDeclaration(ByteWriter& out, const MotionFile& file) {
    out.number(MotionFile::unitsMarker);
    out.counted(std::string_view(wordOf(MotionFile::unitNames, file.units, "Unknown")));
}

void writeCompressed(ByteWriter& out, const MotionFile& file) {
    ByteWriter plain;
    plain.bytes.reserve(MotionFile::usualSize(file.matrices.size(), file.records.size()));
    writeBody(plain, file);
    writeUnitsDeclaration(plain, file);
    // This replaces whatever out holds, which is nothing yet, as save gives each section a new
    // writer.
    out.bytes = packed(plain.bytes);
}

const char* const writingHeading = "VorMotionExporter::exportMotion()\n";
const char* const unwritten = "Error occured whilst writing motion\n";

/// In the order of the file, each with what is said when it can't be written
const struct Section {
    MotionFile::Format first, last; // that have it
    void (*write)(ByteWriter&, const MotionFile&);
    // With step null only the error is posted; otherwise the warning goes before it.
    const char *error, *step = nullptr, *warning = nullptr;
} sections[] = {
    {M::VorMotionFormat1, M::VorMotionFormat4, writeHeader, "Failed creating motion header data. \n"},
    {M::VorMotionFormat1, M::VorMotionFormat3, writeBody, unwritten},
    {M::VorMotionFormat3, M::VorMotionFormat3, writeNGIDRefs, unwritten,
     "_VorMotionExporter::writeNGIDRefs()\n", " Failed to write the compressed NGID string to LKM file.\n"},
    {M::VorMotionFormat3, M::VorMotionFormat3, writeUnitsDeclaration,
     "Failed creating Units declaration.. \n", "_VorMotionExporter::writeUnitsDeclaration() \n",
     " Failed to write the units string to LKM file. \n"},
    {M::VorMotionFormat4, M::VorMotionFormat4, writeCompressed, unwritten,
     "_VorMotionExporter::_compressMotionFile \n", "Fail to write the compressed data to file. \n "}};

template <class F> bool succeeds(F&& work) {
    try {
        work();
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

} // namespace

bool MotionFile::save(const JtString& path) const {
    std::unique_ptr<Jt::Output> output;
    if (!succeeds([&] { output = Jt::Output::create(Jt::make<JtFSStorageLocation>(path).get()); })) {
        post(VorInfo::VorERROR, "VorMotionExporter::exportMotion( )\n",
             "Unable to export Motion - unable to open file.\n");
        return false;
    }
    for (const Section& section : sections) {
        const auto write = [&] {
            ByteWriter out{output.get(), {}};
            section.write(out, *this);
            out.flush();
        };
        // The range is tested first, so a section outside it doesn't run. Format 2 has only the
        // header and the body, format 4 the header and the compressed stream.
        if (format < section.first || format > section.last || succeeds(write)) continue;
        if (section.step) post(VorInfo::VorWARN, section.step, section.warning);
        post(VorInfo::VorERROR, writingHeading, section.error);
        return false;
    }
    if (succeeds([&] { output->commit(); })) return true;
    post(VorInfo::VorERROR, writingHeading, unwritten);
    return false;
}

} // namespace quill
