#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/base/memory/Array.h>

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

/// What one raw image in memory looks like. It points at pixels and owns none.
struct JtImageDescriptor {
    static constexpr int maxLevels = 16;

    int format = 0;   ///< 0 none, 1 RGB, 2 RGBA, 3 luminance, 4 luminance and alpha, 5 stencil, 6 depth, 7 to
                      ///< 10 one of red, green, blue, alpha, 11 BGR, 12 BGRA
    int dataType = 0; ///< 0 none, 1 int8, 2 float, 3 uint8, 4 bitmap, 5 uint16, 6 int16, 7 uint32, 8 int32
    int dimensions = 0;
    int rowAlignment = 1; ///< 1, 2, 4 or 8 bytes
    std::uint16_t xSize = 0, ySize = 0, zSize = 0;
    std::uint16_t numLevels = 1; ///< mipmaps, the image itself included
    void* levels[maxLevels] = {};
    bool shared = false;

    /// Bytes of one level; 0 when the description isn't complete.
    std::size_t levelBytes(int level) const;
};

/// An image that owns its pixels; a copy owns its own.
class JtImage {
  public:
    JtImage() = default;
    /// Copies the pixels that are there. A level without pixels stays without. Raises when there are some and
    /// the description doesn't say how many.
    explicit JtImage(const JtImageDescriptor& description);
    /// Takes the pixels over: an array for each level, empty where there are none. Raises when they don't
    /// fit.
    using Pixels = std::vector<Jt::Array<unsigned char>>;
    JtImage(const JtImageDescriptor& description, Pixels&& pixels);
    JtImage(const JtImage& other) : JtImage(other._description) {}
    JtImage(JtImage&& other) noexcept = default;
    JtImage& operator=(JtImage other) noexcept;

    const JtImageDescriptor& description() const { return _description; }
    const Pixels& pixels() const { return _pixels; }
    bool operator==(const JtImage& other) const;

  private:
    JtImageDescriptor _description;
    Pixels _pixels;
};

/// The images of one texture.
class JtImages : public JtBase {
  public:
    JT_TYPE(JtImages, JtBase)
    std::vector<JtImage> images;
};

/// Reads image files: PNG and JPEG.
class JtImageIOMgr {
  public:
    virtual ~JtImageIOMgr() = default;
    virtual void loadImage(const std::string& name, JtImage& image, bool& ok);
};

extern JtImageIOMgr* g_pInstanceJtImageIOMgr;
