/*
 * Computes the byte size of image levels and keeps pixels in buffers of the image's own. The
 * constructors copy the bytes or take them over, then point the description's levels into _pixels,
 * so those pointers live only as long as the buffers do. Assignment therefore swaps description
 * and buffers together.
 */
#include <quill/tarn/graph/Image.h>

#include <algorithm>
#include <cstring>
#include <limits>

std::size_t JtImageDescriptor::levelBytes(int level) const {
    static constexpr int channels[] = {0, 3, 4, 1, 2, 1, 1, 1, 1, 1, 1, 3, 4};
    static constexpr int bits[] = {0, 8, 32, 8, 1, 16, 16, 32, 32};
    if (format < 1 || format > 12 || dataType < 1 || dataType > 8 || level < 0 || level >= maxLevels)
        return 0;
    if (rowAlignment != 1 && rowAlignment != 2 && rowAlignment != 4 && rowAlignment != 8) return 0;
    // Halves the size once per level but never goes below 1: a size of 5 at level 3 gives 5 >> 3 =
    // 0, hence 1.
    const auto extent = [&](std::uint16_t size) {
        return std::max<std::size_t>(1, std::size_t(size) >> level);
    };
    const std::size_t rowBits = extent(xSize) * std::size_t(channels[format] * bits[dataType]);
    const std::size_t alignment = std::size_t(rowAlignment);
    // Rounds up twice, first to whole bytes, then to the row alignment. Format 1 with data type 1
    // and 5 pixels in a row has 5 * 24 = 120 bits, so 15 bytes, which become 16 at alignment 4.
    const std::size_t row = ((rowBits + 7) / 8 + alignment - 1) / alignment * alignment;
    return row * extent(ySize) * extent(zSize); // below 2^54
}

JtImage::JtImage(const JtImageDescriptor& description) : _description(description) {
    const int levels = std::min<int>(description.numLevels, JtImageDescriptor::maxLevels);
    _pixels.resize(std::size_t(levels));
    for (int i = 0; i < JtImageDescriptor::maxLevels; ++i) {
        const auto* from = static_cast<const unsigned char*>(i < levels ? description.levels[i] : nullptr);
        // The caller's pointer must not stay behind; a level that was null, or lies past the
        // count, remains null.
        _description.levels[i] = nullptr;
        if (!from) continue;
        _pixels[std::size_t(i)].assign(from, from + description.levelBytes(i));
        _description.levels[i] = _pixels[std::size_t(i)].data();
    }
}

JtImage::JtImage(const JtImageDescriptor& description, std::vector<unsigned char> pixels)
    : _description(description) {
    _pixels.push_back(std::move(pixels));
    _description.numLevels = 1;
    std::fill_n(_description.levels, JtImageDescriptor::maxLevels, nullptr);
    _description.levels[0] = _pixels[0].data();
}

JtImage& JtImage::operator=(JtImage other) noexcept {
    std::swap(_description, other._description);
    _pixels.swap(other._pixels);
    return *this;
}

// Compares the pixel buffers and not the level pointers, which differ between equal images.
bool JtImage::operator==(const JtImage& other) const {
    const JtImageDescriptor &a = _description, &b = other._description;
    return a.format == b.format && a.dataType == b.dataType && a.dimensions == b.dimensions &&
           a.rowAlignment == b.rowAlignment && a.xSize == b.xSize && a.ySize == b.ySize &&
           a.zSize == b.zSize && a.numLevels == b.numLevels && a.shared == b.shared &&
           _pixels == other._pixels;
}

static JtImageIOMgr standardImages;
JtImageIOMgr* g_pInstanceJtImageIOMgr = &standardImages;
