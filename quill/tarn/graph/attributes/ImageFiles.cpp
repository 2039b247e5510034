#include <quill/tarn/graph/attributes/Image.h>

#include <quill/tarn/base/streams/RegularFile.h>

#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <memory>

#include <jerror.h>
#include <jpeglib.h>
#include <png.h>

// PNG and JPEG files, decoded to 8 bits a channel with the top row first. A file may claim any size, so
// pixels get their memory row by row, as the file fills them.

namespace {

constexpr unsigned maxSize = 65535; // what a description can hold

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};

struct Pixels {
    unsigned width = 0, height = 0, channels = 0; // 1 luminance, 2 with alpha, 3 RGB, 4 RGBA
    Jt::Array<unsigned char> bytes;

    unsigned char* addRow(std::size_t size) {
        bytes.grow(bytes.size() + size);
        return bytes.data() + bytes.size() - size;
    }
    // The seven passes of an interlaced file one after the other, put where they belong.
    void joinPasses() {
        Jt::Array<unsigned char> joined(std::size_t(width) * height * channels);
        const unsigned char* from = bytes.data();
        for (unsigned pass = 0; pass < PNG_INTERLACE_ADAM7_PASSES; ++pass) {
            const unsigned columns = PNG_PASS_COLS(width, pass), rows = PNG_PASS_ROWS(height, pass);
            for (unsigned row = 0; row < rows; ++row)
                for (unsigned column = 0; column < columns; ++column, from += channels)
                    std::memcpy(&joined[(std::size_t(PNG_ROW_FROM_PASS_ROW(row, pass)) * width +
                                         PNG_COL_FROM_PASS_COL(column, pass)) *
                                        channels],
                                from, channels);
        }
        bytes.swap(joined);
    }
};

// The libraries leave a failed call by a jump. What must be released therefore stands in these objects,
// outside the functions that are jumped out of.

class PngReader {
  public:
    explicit PngReader(std::FILE* file)
        : _png(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, fail,
                                      [](png_structp, png_const_charp) {})),
          _info(_png ? png_create_info_struct(_png) : nullptr), _file(file) {}
    ~PngReader() { png_destroy_read_struct(&_png, &_info, nullptr); }
    PngReader(const PngReader&) = delete;

    bool read(Pixels& out) {
        if (!_info || setjmp(png_jmpbuf(_png))) return false;
        png_set_user_limits(_png, maxSize, maxSize);
        png_init_io(_png, _file);
        png_read_info(_png, _info);
        png_set_expand(_png); // palettes, small depths and transparent colours
        png_set_scale_16(_png);
        png_read_update_info(_png, _info);
        out.width = png_get_image_width(_png, _info);
        out.height = png_get_image_height(_png, _info);
        out.channels = png_get_channels(_png, _info);
        const std::size_t rowSize = std::size_t(out.width) * out.channels;
        if (png_get_interlace_type(_png, _info) == PNG_INTERLACE_ADAM7)
            readPasses(out, rowSize);
        else
            for (unsigned i = 0; i < out.height; ++i) png_read_row(_png, out.addRow(rowSize), nullptr);
        png_read_end(_png, nullptr);
        return true;
    }

  private:
    [[noreturn]] static void fail(png_structp png, png_const_charp) { png_longjmp(png, 1); }

    // The library writes as much as a whole row, of which a pass fills only the start.
    void readPasses(Pixels& out, std::size_t rowSize) {
        _row.resize(rowSize);
        for (unsigned pass = 0; pass < PNG_INTERLACE_ADAM7_PASSES; ++pass) {
            const std::size_t filled = std::size_t(PNG_PASS_COLS(out.width, pass)) * out.channels;
            for (unsigned i = 0; filled > 0 && i < PNG_PASS_ROWS(out.height, pass); ++i) {
                png_read_row(_png, _row.data(), nullptr);
                std::memcpy(out.addRow(filled), _row.data(), filled);
            }
        }
        out.joinPasses();
    }

    png_structp _png;
    png_infop _info;
    std::FILE* _file;
    std::vector<unsigned char> _row;
};

class JpegReader {
  public:
    JpegReader(std::FILE* file, long fileSize) : _file(file), _fileSize(fileSize) {
        _jpeg.err = jpeg_std_error(&_errors);
        _jpeg.client_data = this;
        _errors.error_exit = [](j_common_ptr jpeg) { std::longjmp(of(jpeg)._failed, 1); };
        _errors.emit_message = [](j_common_ptr jpeg, int) {
            const int code = jpeg->err->msg_code; // a single scan may have all its pixels and no end mark
            if (code == JWRN_HIT_MARKER ||
                (code == JWRN_JPEG_EOF && jpeg_has_multiple_scans(&of(jpeg)._jpeg)))
                of(jpeg)._isCut = true;
        };
    }
    ~JpegReader() { jpeg_destroy_decompress(&_jpeg); }
    JpegReader(const JpegReader&) = delete;

    bool read(Pixels& out) {
        if (setjmp(_failed)) return false;
        jpeg_create_decompress(&_jpeg);
        jpeg_stdio_src(&_jpeg, _file);
        jpeg_read_header(&_jpeg, TRUE);
        if (!canBeFilled()) return false;
        _jpeg.out_color_space = _jpeg.num_components == 1   ? JCS_GRAYSCALE
                                : _jpeg.num_components == 4 ? JCS_CMYK
                                                            : JCS_RGB;
        jpeg_start_decompress(&_jpeg);
        out.width = _jpeg.output_width;
        out.height = _jpeg.output_height;
        out.channels = _jpeg.num_components == 1 ? 1 : 3;
        if (_jpeg.num_components == 4) _inks.resize(std::size_t(out.width) * 4);
        while (_jpeg.output_scanline < _jpeg.output_height && !_isCut) {
            unsigned char* const pixels = out.addRow(std::size_t(out.width) * out.channels);
            JSAMPROW row = _inks.empty() ? pixels : _inks.data();
            jpeg_read_scanlines(&_jpeg, &row, 1);
            if (!_inks.empty()) mixInks(pixels);
        }
        return !_isCut;
    }

  private:
    static JpegReader& of(j_common_ptr jpeg) { return *static_cast<JpegReader*>(jpeg->client_data); }

    // Files for print hold four inks: with the marker of such files how much paper shows, without it how
    // much ink there is.
    void mixInks(unsigned char* rgb) const {
        const unsigned ink = _jpeg.saw_Adobe_marker ? 0 : 255;
        for (std::size_t i = 0; i < _inks.size(); i += 4)
            for (std::size_t c = 0; c < 3; ++c)
                *rgb++ = (unsigned char)((_inks[i + c] ^ ink) * (_inks[i + 3] ^ ink) / 255);
    }

    // A file in several scans needs room for the whole image at once. Each block of it takes at least one
    // bit, but for arithmetic coding, which hardly any program writes.
    bool canBeFilled() const {
        if (_jpeg.arith_code || _jpeg.image_width > maxSize || _jpeg.image_height > maxSize) return false;
        double blocks = 0;
        for (int i = 0; i < _jpeg.num_components; ++i)
            blocks += double(_jpeg.comp_info[i].width_in_blocks) * _jpeg.comp_info[i].height_in_blocks;
        return blocks <= 8.0 * double(_fileSize);
    }

    jpeg_decompress_struct _jpeg{};
    jpeg_error_mgr _errors{};
    std::jmp_buf _failed;
    std::FILE* _file;
    long _fileSize;
    bool _isCut = false;
    std::vector<unsigned char> _inks; // a row of them
};

bool readPixels(const std::string& name, Pixels& out) {
    const std::unique_ptr<std::FILE, CloseFile> file(Jt::openRegularFile(name));
    unsigned char start[8] = {};
    if (!file || std::fread(start, 1, sizeof start, file.get()) != sizeof start) return false;
    std::fseek(file.get(), 0, SEEK_END);
    const long size = std::ftell(file.get());
    std::rewind(file.get());
    if (png_sig_cmp(start, 0, sizeof start) == 0) return PngReader(file.get()).read(out);
    if (start[0] == 0xFF && start[1] == 0xD8) return JpegReader(file.get(), size).read(out);
    return false;
}

} // namespace

void JtImageIOMgr::loadImage(const std::string& name, JtImage& image, bool& ok) {
    Pixels pixels;
    try {
        ok = readPixels(name, pixels);
    } catch (const std::exception&) { // no memory for it
        ok = false;
    }
    if (!ok) return;
    constexpr int formats[] = {0, 3, 4, 1, 2};
    JtImageDescriptor description;
    description.format = formats[pixels.channels];
    description.dataType = 3;
    description.dimensions = 2;
    description.xSize = std::uint16_t(pixels.width);
    description.ySize = std::uint16_t(pixels.height);
    description.zSize = 1;
    JtImage::Pixels levels;
    levels.push_back(std::move(pixels.bytes));
    image = JtImage(description, std::move(levels));
}
