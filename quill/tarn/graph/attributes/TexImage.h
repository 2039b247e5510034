#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/graph/HeavyData.h>
#include <quill/tarn/graph/attributes/Image.h>
#include <quill/tarn/graph/attributes/JtAttribute.h>

#include <array>

class JtStorageLocation;

namespace Jt {

/// A texture: one image, or six for a cube map, and how it lies on a surface.
class TexImage : public JtAttribute {
  public:
    JT_TYPE(TexImage, JtAttribute)
    int _contentVersion() const override { return _type > 2 ? 90 : 0; }
    explicit TexImage(int type = 0);
    TexImage(const TexImage& other);
    ~TexImage() override;

    using Faces = std::array<JtImageDescriptor, 6>; ///< +X, +Y, +Z, -X, -Y, -Z
    using Locations = std::array<SharedPtr<JtStorageLocation>, 6>;

    int textureType() const { return _type; } ///< 0 to 26
    bool isCubeMap() const;

    /// The pixels are copied. The numbers behind them are accepted as they come. A cube map refuses a single
    /// image and the other way round.
    bool setImageData(const JtImageDescriptor& image, int = 1, int = 1, int = 2);
    bool getImageData(JtImageDescriptor& image) const; ///< its pixels live as long as this texture keeps them
    bool setCubeMapImageData(const Faces& images, int = 1, int = 1, int = 0);
    bool getCubeMapImageData(Faces& images) const;

    bool setImageLocation(const SharedPtr<JtStorageLocation>& location);
    bool getImageLocation(SharedPtr<JtStorageLocation>& location) const; ///< false when there is none
    bool setCubeMapImageLocations(const Locations& locations);
    bool getCubeMapImageLocations(Locations& locations) const;

    /// Null, with the error state set, when the file can't be read as an image.
    static SharedPtr<TexImage> s_LoadImage(const std::string& name, int type = 2);

    bool setTransform(const JtMatrix4f& matrix) { return _state.transform = matrix, true; }
    const JtMatrix4f& transform() const { return _state.transform; }
    bool setWrapMode(int s, int t, int r);
    bool getWrapMode(int& s, int& t, int& r) const;
    bool setBlendType(int type); ///< 0 to 6
    int blendType() const { return _state.blendType; }
    bool setBlendColor(const float* rgba);
    const JtVec4f& blendColor() const { return _state.blendColor; }
    bool setFilterType(int magnify, int minify);
    bool getFilterType(int& magnify, int& minify) const;
    bool setTextureChannel(int channel); ///< -1 to 7
    int textureChannel() const { return _state.channel; }
    bool setBorderMode(int mode);
    int borderMode() const { return _state.borderMode; }
    bool setBorderColor(const float* rgba);
    const JtVec4f& borderColor() const { return _state.borderColor; }
    bool _setEnvironmentMapping(bool on) { return _state.environmentMapping = on, true; }
    bool environmentMapping() const { return _state.environmentMapping; }
    bool _setTexCoordGenParams(int coordinate, int mode, const float* parameters); ///< coordinate 0 to 4
    bool _getTexCoordGenParams(int coordinate, int& mode, float* parameters) const;

    // For the reader and the writer of files; the pixels are stored apart.
    auto fields() const {
        return std::tie(_type, _state.transform, _state.wrap, _state.blendType, _state.magnify, _state.minify,
                        _state.channel, _state.borderMode, _state.blendColor, _state.borderColor,
                        _state.environmentMapping, _state.coordGenMode, _state.coordGenParameters);
    }
    const std::vector<SharedPtr<JtStorageLocation>>& locations() const { return _locations; }
    bool setLocations(const std::vector<JtString>& names); ///< of files: none, one or six
    bool isSound() const; ///< whether every value is one that the setters take
    const HeavyData& images() const { return _images; }
    void setPackedImages(const SharedPtr<const PackedData>& packed) { _images.setPacked(packed); }
    void shareImages(const TexImage& other) { _images = other._images; }

  protected:
    bool equalValues(const JtAttribute& other) const override;

  private:
    template <class T> bool set(T& place, const T& value);
    const std::vector<JtImage>* pixels(std::size_t count) const; // null unless there are as many images

    struct State {
        JtMatrix4f transform;
        std::array<int, 3> wrap{2, 2, 2};
        int blendType = 1, magnify = 2, minify = 2, channel = 0, borderMode = 0;
        JtVec4f blendColor, borderColor;
        bool environmentMapping = false;
        std::array<int, 5> coordGenMode{};
        std::array<JtVec4f, 5> coordGenParameters;
    };
    int _type;
    State _state;
    HeavyData _images;                                    // none, one or six
    std::vector<SharedPtr<JtStorageLocation>> _locations; // likewise
};

} // namespace Jt
