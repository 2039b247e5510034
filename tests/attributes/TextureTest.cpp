/*
 * Tests the reading of PNG and JPEG files into texture descriptions, and the textures and image
 * stamps built on them. The fixture writes small files with libpng and libjpeg into its folder,
 * loads them back through VorEntityFactory and compares the pixels with values that a formula can
 * give again. Broken files are made from good ones: read() fetches the bytes, the test cuts or
 * alters them, and write() stores them and returns the path for load(). A refusal shows as a null
 * pointer or a result of 0, and for some the test also looks for the message with said().
 */
#include <Folder.h>
#include <attributes/AttributesTest.h>

#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/VorTexImageDescription.h>
#include <quill/attributes/textures/_VorImageStamp.h>
#include <quill/attributes/textures/_VorTexImage.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/attributes/TexImage.h>

#include <cstdio>
#include <memory>

#include <jpeglib.h>
#include <png.h>
#include <zlib.h>

namespace {

using Bytes = std::vector<unsigned char>;

// 20 x 9 pixels in which no two neighbours are alike.
constexpr int width = 20, height = 9;
// Each byte follows from its index alone, so a test can call this again for the expected pixels
// instead of keeping the first copy.
Bytes pattern(int channels) {
    Bytes pixels;
    // Steps of 37 repeat after 256 bytes. Adding i / 60, which grows by one with each RGB row of
    // 20 * 3 bytes, breaks that period: byte 256 becomes 0 + 4, while byte 0 is 0.
    for (int i = 0; i < width * height * channels; ++i) pixels.push_back((unsigned char)(i * 37 + i / 60));
    return pixels;
}

class TextureTest : public AttributesTest {
  protected:
    std::string path(const char* name) const { return (folder / name).string(); }

    void writePng(const std::string& name, int colorType, int channels, int interlace) {
        // Closed by fclose when the method returns, which also flushes it, so a test may read the
        // file as soon as the call is over.
        const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(name.c_str(), "wb"),
                                                                   std::fclose);
        png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        png_init_io(png, file.get());
        png_set_IHDR(png, info, width, height, 8, colorType, interlace, 0, 0);
        Bytes pixels = pattern(channels), *all = &pixels;
        std::vector<png_bytep> rows;
        // Rows lie end to end without padding: with three channels, row 1 starts at byte 60 and
        // row 8 at byte 480. They point into pixels, which has to live until png_write_image is
        // done.
        for (int i = 0; i < height; ++i) rows.push_back(all->data() + i * width * channels);
        png_write_info(png, info);
        // Takes whole rows even for Adam7 and splits them into the seven passes by itself.
        png_write_image(png, rows.data());
        png_write_end(png, nullptr);
        png_destroy_write_struct(&png, &info);
    }

    // noInks is 0, so that kind can be tested as a truth value below. The other two store the same
    // picture in four channels: inks holds amounts of ink and has no Adobe marker, while paper has
    // the marker and the inverted values that go with it, where 255 means no ink.
    enum Inks { noInks, inks, paper };
    // Draws 64 x 64 pixels whose red grows with x and whose green grows with y, so that a pixel's
    // colour tells where it belongs.
    void writeJpeg(const std::string& name, bool progressive, Inks kind = noInks) {
        const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(name.c_str(), "wb"),
                                                                   std::fclose);
        jpeg_compress_struct jpeg;
        jpeg_error_mgr errors;
        jpeg.err = jpeg_std_error(&errors);
        jpeg_create_compress(&jpeg);
        jpeg_stdio_dest(&jpeg, file.get());
        jpeg.image_width = jpeg.image_height = 64;
        jpeg.input_components = kind ? 4 : 3;
        jpeg.in_color_space = kind ? JCS_CMYK : JCS_RGB;
        // Picks the colour space of the file from in_color_space, which must be set before it. It
        // also sets write_Adobe_marker, so a choice made earlier than this call would be lost.
        jpeg_set_defaults(&jpeg);
        jpeg.write_Adobe_marker = kind == paper;
        if (progressive) jpeg_simple_progression(&jpeg);
        jpeg_start_compress(&jpeg, TRUE);
        for (int y = 0; y < 64; ++y) {
            Bytes row;
            for (int x = 0; x < 64; ++x) {
                // Steps of 4 reach 252 in the last row and column and so still fit a byte.
                row.insert(row.end(), {(unsigned char)(x * 4), (unsigned char)(y * 4), 128});
                if (kind) row.push_back(255);
            }
            // Turns light into ink: 200, 40, 128, 255 becomes 55, 215, 127, 0, which stands for
            // the same colour.
            if (kind == inks)
                for (unsigned char& ink : row) ink = (unsigned char)(255 - ink);
            JSAMPROW start = row.data();
            jpeg_write_scanlines(&jpeg, &start, 1);
        }
        // Writes out what is still buffered and then the end mark, so it has to come before the
        // file is closed.
        jpeg_finish_compress(&jpeg);
        jpeg_destroy_compress(&jpeg);
    }

    static Bytes read(const std::string& name) {
        std::ifstream in(name, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    // Replaces what an earlier call left under the same name. The stream is a temporary that
    // closes at the end of its statement, so the file is complete before its path is returned.
    std::string write(const char* name, const Bytes& bytes) const {
        std::ofstream(path(name), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
        return path(name);
    }
    // Gives a null pointer when the factory refuses the file, so a test can put the result
    // straight into EXPECT_FALSE.
    static VorEntityPtr<VorTexImageDescription> load(const std::string& name) {
        return VorEntityFactory::createTexImageDescription(name.c_str());
    }

    const Folder folder;
};

TEST_F(TextureTest, LoadsPngPixelByPixel) {
    const struct {
        int colorType, channels;
        VorTexImageDescription::VorPixelFormat format;
    } kinds[] = {{PNG_COLOR_TYPE_GRAY, 1, VorTexImageDescription::VorPXLFMT_LUM},
                 {PNG_COLOR_TYPE_GRAY_ALPHA, 2, VorTexImageDescription::VorPXLFMT_LUMA},
                 {PNG_COLOR_TYPE_RGB, 3, VorTexImageDescription::VorPXLFMT_RGB},
                 {PNG_COLOR_TYPE_RGB_ALPHA, 4, VorTexImageDescription::VorPXLFMT_RGBA}};
    // Four colour types, each plain and interlaced, make eight files. Both forms must give the
    // same pixels, since interlacing only changes their order in the file.
    for (const auto& kind : kinds)
        for (int interlace : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7}) {
            writePng(path("a.png"), kind.colorType, kind.channels, interlace);
            const auto image = load(path("a.png"));
            ASSERT_TRUE(image);
            int dimensions, x, y, z;
            EXPECT_EQ(image->getImageDimensions(dimensions, x, y, z), 1);
            EXPECT_TRUE(dimensions == 2 && x == width && y == height);
            VorTexImageDescription::VorPixelDataType type;
            VorTexImageDescription::VorPixelFormat format;
            image->getPixelParameters(type, format);
            EXPECT_EQ(format, kind.format);
            void* pixels = nullptr;
            image->getImageDataPtr(0, pixels);
            const Bytes expected = pattern(kind.channels);
            // Compares the image as one run from the top row down. This works because the rows of
            // 20, 40, 60 or 80 bytes are multiples of 4 and need no padding at that alignment.
            EXPECT_TRUE(std::equal(expected.begin(), expected.end(), static_cast<unsigned char*>(pixels)));
        }
}

TEST_F(TextureTest, LoadsJpeg) {
    // The first entry names the type of the pair, and the others are converted to it.
    for (const auto& [progressive, kind] :
         {std::pair{false, noInks}, {true, noInks}, {false, inks}, {false, paper}}) {
        writeJpeg(path("a.jpg"), progressive, kind);
        const auto image = load(path("a.jpg"));
        ASSERT_TRUE(image);
        void* pixels = nullptr;
        image->getImageDataPtr(0, pixels);
        // Row 10, column 50, at three bytes a pixel: (640 + 50) * 3 = 2070. The ink files have to
        // arrive as RGB too for this offset to hit the pixel. There red is 50 * 4 = 200 and green
        // 10 * 4 = 40, while in an image turned upside down green would be near 212.
        const unsigned char* pixel = static_cast<unsigned char*>(pixels) + (10 * 64 + 50) * 3;
        // JPEG is lossy, so the values can only be near those that were written.
        EXPECT_NEAR(pixel[0], 200, 12);
        EXPECT_NEAR(pixel[1], 40, 12);
    }
}

TEST_F(TextureTest, RefusesFilesThatAreCut) {
    writePng(path("a.png"), PNG_COLOR_TYPE_RGB, 3, PNG_INTERLACE_NONE);
    writePng(path("b.png"), PNG_COLOR_TYPE_RGB, 3, PNG_INTERLACE_ADAM7);
    writeJpeg(path("a.jpg"), false);
    writeJpeg(path("b.jpg"), true);
    // The interlaced and the progressive file are cut too, because their early part already covers
    // the whole picture coarsely and could pass for an image.
    for (const char* name : {"a.png", "b.png", "a.jpg", "b.jpg"}) {
        const Bytes whole = read(path(name));
        // Begins with an empty file and goes on in steps of 23 bytes. At least three bytes are
        // missing each time, since a JPEG that lacks just the two of its end mark is accepted
        // further down.
        for (std::size_t length = 0; length + 2 < whole.size(); length += 23)
            EXPECT_FALSE(load(write("cut", Bytes(whole.begin(), whole.begin() + std::ptrdiff_t(length)))))
                << name << length;
    }
    Bytes jpeg = read(path("a.jpg"));
    jpeg.resize(jpeg.size() - 2); // as some cameras leave out the end mark
    EXPECT_TRUE(load(write("unmarked", jpeg)));
    // A third missing byte belongs to the picture data, and so the file is refused.
    jpeg.pop_back();
    EXPECT_FALSE(load(write("cut", jpeg)));
    EXPECT_FALSE(load(path("missing.png")));
    EXPECT_FALSE(load(""));
    EXPECT_TRUE(said("Cannot create from empty file name."));
}

// Would they be believed, the machine had to find 12 GB for each.
TEST_F(TextureTest, RefusesFilesThatLieAboutTheirSize) {
    for (int interlace : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7}) {
        writePng(path("a.png"), PNG_COLOR_TYPE_RGB, 3, interlace);
        Bytes png = read(path("a.png"));
        // 65535 for the width and again for the height, high byte first. They lie at offsets 16
        // and 20, behind the 8 bytes of the signature and the length and type of the IHDR chunk.
        // At three bytes a pixel this asks for 65535 * 65535 * 3, about 12.9 billion bytes.
        const unsigned char size[] = {0, 0, 0xFF, 0xFF, 0, 0, 0xFF, 0xFF};
        std::copy(std::begin(size), std::end(size), png.begin() + 16);
        // The checksum covers the chunk's type and its 13 bytes of data, 17 bytes from offset 12,
        // and is stored behind them at 29, high byte first. If it didn't match the new header, the
        // file would be refused for that and the size would never be tested.
        const unsigned long crc = crc32(0, &png[12], 17);
        for (int i = 0; i < 4; ++i) png[std::size_t(29 + i)] = (unsigned char)(crc >> (24 - 8 * i));
        EXPECT_FALSE(load(write("lie", png)));
    }
    for (bool progressive : {false, true}) {
        writeJpeg(path("a.jpg"), progressive);
        Bytes jpeg = read(path("a.jpg"));
        // The frame header starts with 0xFFC0 in a baseline file and with 0xFFC2 in a progressive
        // one.
        const unsigned char frame[] = {0xFF, (unsigned char)(progressive ? 0xC2 : 0xC0)};
        const auto at = std::search(jpeg.begin(), jpeg.end(), std::begin(frame), std::end(frame));
        ASSERT_NE(at, jpeg.end());
        // Behind the marker come two bytes of length and one of precision, then height and width
        // with two bytes each. Both become 0xFEFE, which is 65278 and stays below the 65500 that
        // libjpeg allows; 0xFFFF would already fail at that limit.
        std::fill_n(at + 5, 4, (unsigned char)0xFE);
        EXPECT_FALSE(load(write("lie", jpeg)));
    }
}

TEST_F(TextureTest, DescriptionRefusesWhatItCannotHold) {
    const VorEntityPtr<VorTexImageDescription> d = VorEntityFactory::createTexImageDescription();
    int dimensions, x, y, z;
    EXPECT_EQ(d->setImageDimensions(2, 5, 7, 0), 1);
    // Three dimensions, a side of 0 and sides that are too long are refused. None of these calls
    // may disturb the 5 x 7 set before, which is read back below with a depth of 1, although 0 was
    // given.
    for (const auto& [n, w, h] : {std::array{3, 4, 4}, {2, 5, 0}, {1, 0, 1}, {2, 65537, 4}, {2, 4, 65536}})
        EXPECT_EQ(d->setImageDimensions(n, w, h, 1), 0) << w << ' ' << h;
    d->getImageDimensions(dimensions, x, y, z);
    EXPECT_TRUE(dimensions == 2 && x == 5 && y == 7 && z == 1);

    EXPECT_EQ(d->setRowAlignment(3), 0);
    EXPECT_EQ(d->setRowAlignment(8), 1);
    EXPECT_EQ(d->setNumMipMaps(17), 0);
    // Levels count from 0, so index 16 would be the seventeenth, the number that setNumMipMaps
    // refuses too. The pointer is a valid one, which leaves only the index as a reason.
    EXPECT_EQ(d->setImageDataPtr(16, &x), 0);
    EXPECT_EQ(d->setImageDataPtr(0, nullptr), 0);
    EXPECT_EQ(d->setPixelParameters(VorTexImageDescription::VorPXLDATA_TYPE_INT,
                                    VorTexImageDescription::VorPixelFormat(13)),
              0);
    EXPECT_EQ(d->setNumBorderPixels(1), 0);
}

TEST_F(TextureTest, CopiesThePixelsOfADescription) {
    Bytes pixels = pattern(3);
    const VorEntityPtr<VorTexImageDescription> given = VorEntityFactory::createTexImageDescription();
    const VorEntityPtr<VorTexImageDescription> read = VorEntityFactory::createTexImageDescription();
    given->setPixelParameters(VorTexImageDescription::VorPXLDATA_TYPE_UNSIGNED_BYTE,
                              VorTexImageDescription::VorPXLFMT_RGB);
    given->setImageDataPtr(0, pixels.data());

    const VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    // Format and pixels are known here, but how many bytes to copy follows only from the
    // dimensions.
    EXPECT_EQ(texture->setImageData(given), 0) << "of no size yet";
    given->setImageDimensions(2, width, height, 1);
    EXPECT_EQ(texture->setImageData(given), 1);
    // With the source wiped, the old pixels can come back only from a copy that the texture has
    // made.
    std::fill(pixels.begin(), pixels.end(), 0);
    EXPECT_EQ(texture->getImageData(read), 1);
    void* copy = nullptr;
    read->getImageDataPtr(0, copy);
    const Bytes expected = pattern(3);
    EXPECT_TRUE(std::equal(expected.begin(), expected.end(), static_cast<unsigned char*>(copy)));

    const VorEntityPtr<VorTexImage> cube =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_ENVMAP_CUBE);
    // A cube map takes six images in one call and refuses a single one, just as the 2D texture at
    // the end refuses six. One missing side spoils the whole call, but the same description may
    // serve for several sides.
    EXPECT_EQ(cube->setImageData(given), 0);
    EXPECT_EQ(cube->setCubeMapImageData(given, given, given, given, given, nullptr), 0);
    EXPECT_TRUE(said("null pointer supplied"));
    EXPECT_EQ(cube->setCubeMapImageData(given, given, given, given, given, given), 1);
    EXPECT_EQ(cube->getCubeMapImageData(read, read, read, read, read, read), 1);
    EXPECT_EQ(texture->setCubeMapImageData(given, given, given, given, given, given), 0);
}

TEST_F(TextureTest, TakesRawPixelsOfEveryLevel) {
    const VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    int levels;
    texture->setImageAttributes(8, 2);
    texture->getImageDataSize(levels);
    EXPECT_EQ(levels, 1);
    texture->useMipmap(true);
    texture->getImageDataSize(levels);
    // Each level halves both sides, though never below 1: 8 x 2, 4 x 1, 2 x 1 and 1 x 1.
    EXPECT_EQ(levels, 4);
    // Large enough for the first level at three bytes a pixel; the smaller levels need less and
    // can share it. The array below needs one pointer for each level, because setImageData is told
    // no count.
    Bytes pixels(8 * 2 * 3, 7);
    void* all[] = {pixels.data(), pixels.data(), pixels.data(), pixels.data()};
    texture->setImageData(all);
    const VorEntityPtr<VorTexImageDescription> read = VorEntityFactory::createTexImageDescription();
    EXPECT_EQ(texture->getImageData(read), 1);
    read->getNumMipMaps(levels);
    EXPECT_EQ(levels, 4);

    // The cast picks the overload for raw pixels, as setImageData also takes a description.
    texture->setImageData(static_cast<void**>(nullptr));
    EXPECT_TRUE(said("NULL image data."));
    texture->setImageDataType(0);
    texture->setImageData(static_cast<void**>(nullptr)); // nothing to read from
    texture->setImageDataType(1);
    texture->setImageAttributes(1 << 20, 1); // would need 21 levels
    // The array still has four pointers to 48 bytes, so the call has to give up before it reads
    // what 21 levels would need.
    texture->setImageData(all);
    EXPECT_TRUE(said("Unable to bind image."));
}

TEST_F(TextureTest, KeepsItsSettingsWithinTheirRange) {
    const VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    // All of color lies within 0 to 1, while bright leaves that range in a single component.
    const float color[] = {0, 0.5f, 1, 1}, bright[] = {0, 0, 1.5f, 1};
    float params[4];
    VorTexImage::VorTexCoordGenMode mode;
    EXPECT_EQ(texture->setWrapMode(VorTexImage::VorTEXWRAP_NONE, VorTexImage::VorTEXWRAP_REPEAT,
                                   VorTexImage::VorTEXWRAP_REPEAT),
              0);
    EXPECT_EQ(texture->setBlending(VorTexImage::VorTEXBLEND_COMBINE), 0);
    EXPECT_EQ(texture->setBlendColor(bright), 0);
    EXPECT_EQ(texture->setBlendColor(color), 1);
    EXPECT_EQ(
        texture->setFilterType(VorTexImage::VorTEXFILTER_NEAREST_IN_MIP, VorTexImage::VorTEXFILTER_NEAREST),
        0);
    // Channel 8 is too high, whereas -1 is a valid setting and not an error.
    EXPECT_EQ(texture->setTextureChannel(8), 0);
    EXPECT_EQ(texture->setTextureChannel(-1), 1);
    // A border colour is taken only while the border mode is constant, so the same call fails here
    // and succeeds once the mode is set.
    EXPECT_EQ(texture->setBorderColor(color), 0);
    EXPECT_EQ(texture->setBorderMode(VorTexImage::VorTEXBORDER_CONSTANT), 1);
    EXPECT_EQ(texture->setBorderColor(color), 1);
    EXPECT_EQ(texture->setTexCoordGenParams(VorTexImage::VorTEXCOORDGENCOORD_Q,
                                            VorTexImage::VorTEXCOORDGENMODE_NORMAL_MAP, color),
              1);
    EXPECT_EQ(texture->getTexCoordGenParams(VorTexImage::VorTEXCOORDGENCOORD_Q, mode, params), 1);
    EXPECT_EQ(params[1], 0.5f);
    EXPECT_EQ(texture->getTexCoordGenParams(VorTexImage::VorTexCoordGenCoord(5), mode, params), 0);

    // The factory makes an object even for type number 27. Its setBlendColor then answers 0, and
    // setRotation has only to return.
    const VorEntityPtr<VorTexImage> unknown = VorEntityFactory::createTexImage(VorTexImage::VorTexType(27));
    EXPECT_EQ(unknown->setBlendColor(color), 0);
    unknown->setRotation(1);
}

TEST_F(TextureTest, PlacesTheImageAboutItsCentre) {
    const VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    const float center[] = {1, 1}, scale[] = {2, 3}, translation[] = {10, 0};
    // The order of these four calls is not the order in which they act: the translation is set
    // last but moves the point first.
    texture->setCenter(center);
    texture->setScale(scale);
    texture->setRotation(1.5707964f);
    texture->setTranslation(translation);
    // (-8, 1) moves to (2, 1), one right of the centre; then it is two right of it, and last two above.
    const JtVec4f p =
        static_cast<const _VorTexImage&>(*texture).texture()->transform().multVecLeft({-8, 1, 0, 1});
    // If the turn came before the scale, the point would be stretched by 3 instead of 2 and end at
    // (1, 4).
    EXPECT_NEAR(p[0], 1, 1e-5);
    EXPECT_NEAR(p[1], 3, 1e-5);
    float rotation;
    texture->getRotation(rotation);
    EXPECT_NEAR(rotation, 1.5707964, 1e-6);
}

TEST_F(TextureTest, NamesImageFiles) {
    const VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    const VorEntityPtr<VorTexImage> cube =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_ENVMAP_CUBE);
    VorString name, names[6];
    EXPECT_EQ(texture->setImageFileName("images/wood.png", VorTexImage::VorTEXIMAGENAME_VERBATIM), 1);
    EXPECT_EQ(texture->getImageFileName(name), 1);
    EXPECT_EQ(name, "images/wood.png");
    // Even as a name only, the folder is kept: both names come back as they were given, apart from
    // details such as a leading ./ that lexically_normal removes.
    for (const char* given : {"images/wood.png", "wood.png"}) {
        texture->setImageFileName(given, VorTexImage::VorTEXIMAGENAME_NAME_ONLY);
        texture->getImageFileName(name);
        EXPECT_EQ(std::filesystem::path(quill::utf8(name)).lexically_normal(), given);
    }
    EXPECT_EQ(cube->setImageFileName("a.png", VorTexImage::VorTEXIMAGENAME_VERBATIM), 0);
    // One empty name among the six is enough for all of them to be refused.
    EXPECT_EQ(
        cube->setCubeMapImageFileNames("1", "2", "3", "4", "5", "", VorTexImage::VorTEXIMAGENAME_VERBATIM),
        0);
    EXPECT_EQ(
        cube->setCubeMapImageFileNames("1", "2", "3", "4", "5", "6", VorTexImage::VorTEXIMAGENAME_VERBATIM),
        1);
    EXPECT_EQ(cube->getCubeMapImageFileNames(names[0], names[1], names[2], names[3], names[4], names[5]), 1);
    EXPECT_EQ(names[5], "6");
}

TEST_F(TextureTest, StampCarriesItsPictureAndIsRecognised) {
    writePng(path("mark.png"), PNG_COLOR_TYPE_RGB, 3, PNG_INTERLACE_NONE);
    const VorEntityPtr<VorImageStamp> made = VorEntityFactory::createImageStamp(
        path("mark.png").c_str(), VorImageStamp::VorSCREENPOSITION_TOP_LEFT, 72, 96);
    ASSERT_TRUE(made);
    auto& stamp = static_cast<_VorImageStamp&>(*made);
    auto* core = static_cast<Jt::TexImage*>(stamp.getJtAttribute());
    JtImageDescriptor image;
    EXPECT_TRUE(core->getImageData(image));
    EXPECT_EQ(image.xSize, width);

    // The core texture carries the picture from the start but counts as a stamp only after
    // applyStampProperties has marked it.
    EXPECT_FALSE(quill::isImageStampTexture(core));
    stamp.applyStampProperties();
    EXPECT_TRUE(quill::isImageStampTexture(core));
    // This second stamp is filled from the core alone, so the DPI and position it reports must
    // have travelled with the texture.
    const VorEntityPtr<_VorImageStamp> read = new _VorImageStamp;
    EXPECT_EQ(read->initFromCore(core), 1);
    int x, y;
    VorImageStamp::VorScreenPosition position;
    read->getDPI(x, y);
    read->getScreenPosition(position);
    EXPECT_TRUE(x == 72 && y == 96 && position == VorImageStamp::VorSCREENPOSITION_TOP_LEFT);
    core->addProp(Jt::make<JtStringPropAtom>("Watermark"), Jt::make<JtStringPropAtom>("other"));
    EXPECT_FALSE(quill::isImageStampTexture(core)); // asked again, not remembered

    // A file that isn't there gives no stamp, but an empty name gives one, even with a DPI of 0.
    // That one goes into a VorEntityPtr to be released again.
    EXPECT_FALSE(VorEntityFactory::createImageStamp(path("none.png").c_str(),
                                                    VorImageStamp::VorSCREENPOSITION_TOP_LEFT, 72, 72));
    EXPECT_TRUE(VorEntityPtr<VorImageStamp>(
        VorEntityFactory::createImageStamp("", VorImageStamp::VorSCREENPOSITION_TOP_LEFT, 0, 0)));
    EXPECT_EQ(made->setDPI(72, 0), 0);
    EXPECT_TRUE(said("Y DPI") && !said("X DPI"));
    // The call answers 1 even for position 10, so only reading the position back shows that the
    // number was not taken.
    EXPECT_EQ(made->setScreenPosition(VorImageStamp::VorScreenPosition(10)), 1);
    made->getScreenPosition(position);
    EXPECT_EQ(position, VorImageStamp::VorSCREENPOSITION_TOP_LEFT);
}

} // namespace
