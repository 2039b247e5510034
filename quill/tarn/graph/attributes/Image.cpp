/*
 * Works out how many bytes an image level takes and keeps owned copies of pixels on that basis. A
 * descriptor comes in with borrowed level pointers; copyPixels duplicates what they lead to, then
 * the constructor checks the sizes and points its own descriptor at the new arrays. The global
 * image reader is set up at the end.
 */
#include <quill/tarn/graph/attributes/Image.h>

#include <algorithm>

std::size_t JtImageDescriptor::levelBytes(int level) const {
    static constexpr int channels[] = {0, 3, 4, 1, 2, 1, 1, 1, 1, 1, 1, 3, 4};
    static constexpr int bits[] = {0, 8, 32, 8, 1, 16, 16, 32, 32};
    if (format < 1 || format > 12 || dataType < 1 || dataType > 8 || level < 0 || level >= maxLevels)
        return 0;
    if (rowAlignment != 1 && rowAlignment != 2 && rowAlignment != 4 && rowAlignment != 8) return 0;
    if (xSize == 0 || (dimensions > 1 && ySize == 0)) return 0;
    // Each level halves the size but never goes below 1: 5 gives 5, 2, 1, 1. A zSize of 0
    // therefore counts as one layer.
    const auto extent = [&](std::uint16_t size) {
        return std::max<std::size_t>(1, std::size_t(size) >> level);
    };
    const std::size_t rowBits = extent(xSize) * std::size_t(channels[format] * bits[dataType]);
    const std::size_t alignment = std::size_t(rowAlignment);
    // Rounds bits up to bytes, then bytes up to the alignment. Five RGB pixels of uint8 are 120
    // bits or 15 bytes, and 16 with an alignment of 4.
    const std::size_t row = ((rowBits + 7) / 8 + alignment - 1) / alignment * alignment;
    return row * extent(ySize) * extent(zSize); // below 2^54
}

static JtImage::Pixels copyPixels(const JtImageDescriptor& description) {
    // The levels array has 16 places, so a larger numLevels must not drive the loop.
    JtImage::Pixels pixels(std::min<std::size_t>(description.numLevels, JtImageDescriptor::maxLevels));
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        const auto* from = static_cast<const unsigned char*>(description.levels[i]);
        const std::size_t size = description.levelBytes(int(i));
        if (from && size == 0) Jt::throwStdException(JtARGUMENT); // nobody knows how many there are
        if (from) pixels[i].append(from, size);
    }
    return pixels;
}

JtImage::JtImage(const JtImageDescriptor& description) : JtImage(description, copyPixels(description)) {}

JtImage::JtImage(const JtImageDescriptor& description, Pixels&& pixels)
    : _description(description), _pixels(std::move(pixels)) {
    if (_pixels.size() > JtImageDescriptor::maxLevels) Jt::throwStdException(JtARGUMENT);
    // The copied pointers still lead to the caller's memory. Clearing them first leaves null for
    // levels without pixels.
    std::fill(std::begin(_description.levels), std::end(_description.levels), nullptr);
    for (std::size_t i = 0; i < _pixels.size(); ++i) {
        if (_pixels[i].empty()) continue;
        if (_pixels[i].size() != description.levelBytes(int(i))) Jt::throwStdException(JtARGUMENT);
        _description.levels[i] = _pixels[i].data();
    }
}

// The argument is already a copy, so a failure to copy leaves this image untouched. Descriptor and
// arrays must be swapped together, since the level pointers lead into the arrays.
JtImage& JtImage::operator=(JtImage other) noexcept {
    std::swap(_description, other._description);
    _pixels.swap(other._pixels);
    return *this;
}

bool JtImage::operator==(const JtImage& other) const {
    // Level pointers are left out, as equal images that own their pixels have different addresses.
    const JtImageDescriptor &a = _description, &b = other._description;
    return a.format == b.format && a.dataType == b.dataType && a.dimensions == b.dimensions &&
           a.rowAlignment == b.rowAlignment && a.xSize == b.xSize && a.ySize == b.ySize &&
           a.zSize == b.zSize && a.numLevels == b.numLevels && a.shared == b.shared &&
           _pixels == other._pixels;
}

static JtImageIOMgr standardImages;
// Points at a static object, so it must not be deleted through this pointer.
JtImageIOMgr* g_pInstanceJtImageIOMgr = &standardImages;
