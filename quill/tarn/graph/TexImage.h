#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/graph/Image.h>
#include <quill/tarn/graph/JtAttribute.h>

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
    bool hasFullDescription() const { return true; }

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
    bool setBlendType(int type) { return _state.blendType = type, true; }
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
    static constexpr std::uint8_t s_uEnvironmentMapping = 8;
    std::uint8_t textureFlags() const { return _state.environmentMapping ? s_uEnvironmentMapping : 0; }
    bool _setTexCoordGenParams(int coordinate, int mode, const float* parameters); ///< coordinate 0 to 4
    bool _getTexCoordGenParams(int coordinate, int& mode, float* parameters) const;

    /// All that lies on the surface, as one value.
    struct State {
        JtMatrix4f transform;
        int wrap[3] = {2, 2, 2};
        int blendType = 1, magnify = 2, minify = 2, channel = 0, borderMode = 0;
        JtVec4f blendColor, borderColor;
        bool environmentMapping = false;
        int coordGenMode[5] = {};
        JtVec4f coordGenParameters[5];
        bool operator==(const State&) const = default;
    };
    const State& textureState() const { return _state; }
    void setTextureState(const State& state) { _state = state; }

  protected:
    bool equalValues(const JtAttribute& other) const override;

  private:
    int _type;
    State _state;
    std::vector<JtImage> _images;                         // none, one or six
    std::vector<SharedPtr<JtStorageLocation>> _locations; // likewise
};

} // namespace Jt
