/*
 * Lays the images of a texture out in columns and builds them again from there. The writer makes a
 * row of nine words for each image, a byte for each level, and a separate column for the pixels of
 * each level that has some. The reader goes through images and levels in the same order with two
 * running counters, one over the level bytes and one over the pixel columns, so the two sides must
 * advance them alike.
 */
#include <quill/tarn/graph/attributes/Image.h>
#include <quill/tarn/storage/HeavyKinds.h>

namespace Jt {
namespace {

/// Columns of the images of a texture. The values go into files.
enum : int {
    IMAGES,     ///< format, type of the numbers, dimensions, alignment, three sizes, levels, shared
    LEVELS,     ///< for each level of each image, whether its pixels are there
    PIXELS = 64 ///< one for each level that is there
};
constexpr int imageWords = 9;

} // namespace

void writeImages(const JtBase& value, SegmentDraft& draft) {
    Array<std::uint32_t> heads;
    Bytes levels;
    int next = PIXELS;
    for (const JtImage& image : static_cast<const JtImages&>(value).images) {
        const JtImageDescriptor& d = image.description();
        const std::uint32_t head[imageWords] = {std::uint32_t(d.format),
                                                std::uint32_t(d.dataType),
                                                std::uint32_t(d.dimensions),
                                                std::uint32_t(d.rowAlignment),
                                                d.xSize,
                                                d.ySize,
                                                d.zSize,
                                                d.numLevels,
                                                d.shared};
        heads.append(head, imageWords);
        for (const Array<unsigned char>& pixels : image.pixels()) {
            // An empty level gets a zero byte and uses up no column number: for levels that are
            // full, empty, full the bytes are 1, 0, 1 and the pixels lie in columns 64 and 65.
            levels.push_back(!pixels.empty());
            if (!pixels.empty()) draft.add(next++, std::span<const unsigned char>(pixels), 1, Content::TEXT);
        }
    }
    draft.give(IMAGES, std::move(heads), imageWords, Content::INDICES);
    draft.give(LEVELS, std::move(levels), 1, Content::TEXT);
}

SharedPtr<JtBase> readImages(SegmentReader& segment) {
    const Array<std::uint32_t> heads = segment.get<std::uint32_t>(IMAGES, imageWords);
    const Bytes levels = segment.get<std::uint8_t>(LEVELS);
    if (heads.size() > 6 * imageWords) corrupt(); // a cube map has most
    const auto images = make<JtImages>();
    int next = PIXELS;
    std::size_t level = 0;
    for (const std::uint32_t* head = heads.begin(); head != heads.end(); head += imageWords) {
        JtImageDescriptor d;
        d.format = int(head[0]);
        d.dataType = int(head[1]);
        d.dimensions = int(head[2]);
        d.rowAlignment = int(head[3]);
        d.xSize = std::uint16_t(head[4]);
        d.ySize = std::uint16_t(head[5]);
        d.zSize = std::uint16_t(head[6]);
        d.numLevels = std::uint16_t(head[7]);
        d.shared = head[8] != 0;
        // Since level never passes levels.size(), the subtraction can't wrap, and the loop below
        // may index levels without a check of its own.
        if (d.numLevels > JtImageDescriptor::maxLevels || d.numLevels > levels.size() - level) corrupt();
        JtImage::Pixels pixels(d.numLevels);
        for (auto& each : pixels) {
            if (!levels[level++]) continue;
            each = segment.get<unsigned char>(next++);
            // The byte said that there are pixels, and the writer sets it just for levels that
            // aren't empty.
            if (each.empty()) corrupt();
        }
        images->images.emplace_back(d, std::move(pixels));
    }
    // Bytes left over belong to no image, so heads and levels disagree.
    if (level != levels.size()) corrupt();
    return images;
}

} // namespace Jt
