/*
 * Keeps the pictures, storage locations and surface settings of one texture; the type number given
 * at construction decides between one image and six. The setters here check their input first and
 * answer false with the old values still in place. Images and locations are separate lists, so
 * filling one leaves the other as it was. Wrap, filter, border and coordinate settings share one
 * state value, which equalValues compares as a whole.
 */
#include <quill/tarn/graph/TexImage.h>

#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>

namespace Jt {

TexImage::TexImage(int type) : _type(type) {}
TexImage::TexImage(const TexImage&) = default;
TexImage::~TexImage() = default;

// Looks the type up in a short table: 7 is found and gives true, 2 runs to the end and gives
// false. The image and location setters all branch on this answer.
bool TexImage::isCubeMap() const {
    static constexpr int cubes[] = {5, 7, 11, 15, 21, 24};
    return std::find(std::begin(cubes), std::end(cubes), _type) != std::end(cubes);
}

bool TexImage::setImageData(const JtImageDescriptor& image, int, int, int) {
    if (isCubeMap()) return false;
    // The new JtImage is built before the list changes, so a descriptor that its constructor
    // refuses leaves the earlier image in place.
    _images.assign(1, JtImage(image));
    return true;
}
bool TexImage::getImageData(JtImageDescriptor& image) const {
    if (_images.size() != 1) return false;
    image = _images.front().description();
    return true;
}
bool TexImage::setCubeMapImageData(const Faces& images, int, int, int) {
    if (!isCubeMap()) return false;
    _images.clear();
    for (const JtImageDescriptor& image : images) _images.emplace_back(image);
    return true;
}
bool TexImage::getCubeMapImageData(Faces& images) const {
    if (_images.size() != images.size()) return false;
    for (std::size_t i = 0; i < images.size(); ++i) images[i] = _images[i].description();
    return true;
}

bool TexImage::setImageLocation(const SharedPtr<JtStorageLocation>& location) {
    if (isCubeMap()) return false;
    // A null location is accepted and only empties the list; getImageLocation then answers false.
    _locations.clear();
    if (location) _locations.push_back(location);
    return true;
}
bool TexImage::getImageLocation(SharedPtr<JtStorageLocation>& location) const {
    if (_locations.size() != 1) return false;
    location = _locations.front();
    return true;
}
bool TexImage::setCubeMapImageLocations(const Locations& locations) {
    // One null among the six refuses the whole set. equalValues follows each held pointer without
    // a test and relies on this.
    if (!isCubeMap() || std::find(locations.begin(), locations.end(), nullptr) != locations.end())
        return false;
    _locations.assign(locations.begin(), locations.end());
    return true;
}
bool TexImage::getCubeMapImageLocations(Locations& locations) const {
    if (_locations.size() != locations.size()) return false;
    std::copy(_locations.begin(), _locations.end(), locations.begin());
    return true;
}

SharedPtr<TexImage> TexImage::s_LoadImage(const std::string& name, int type) {
    JtImage image;
    // Stays false when there is no image manager, so that case ends in the same error as an
    // unreadable file. So does a cube map type, because setImageData refuses it.
    bool ok = false;
    if (g_pInstanceJtImageIOMgr) g_pInstanceJtImageIOMgr->loadImage(name, image, ok);
    const auto texture = make<TexImage>(type);
    if (ok && texture->setImageData(image.description())) return texture;
    throwStdError(JtUNREADABLE);
    return nullptr;
}

bool TexImage::setWrapMode(int s, int t, int r) {
    const int modes[] = {s, t, r};
    // All three modes are checked before one is stored: (1, 6, 1) fails and leaves the old three.
    if (std::any_of(modes, modes + 3, [](int mode) { return mode < 0 || mode > 5; })) return false;
    std::copy(modes, modes + 3, _state.wrap);
    return true;
}
bool TexImage::getWrapMode(int& s, int& t, int& r) const {
    s = _state.wrap[0];
    t = _state.wrap[1];
    r = _state.wrap[2];
    return true;
}

bool TexImage::setFilterType(int magnify, int minify) {
    if (magnify < 0 || magnify > 2 || minify < 0 || minify > 6) return false;
    _state.magnify = magnify;
    _state.minify = minify;
    return true;
}
bool TexImage::getFilterType(int& magnify, int& minify) const {
    magnify = _state.magnify;
    minify = _state.minify;
    return true;
}

bool TexImage::setTextureChannel(int channel) {
    if (channel < -1 || channel > 7) return false;
    _state.channel = channel;
    return true;
}

bool TexImage::setBlendColor(const float* rgba) {
    if (rgba) _state.blendColor = JtVec4f::from(rgba);
    return rgba != nullptr;
}
bool TexImage::setBorderMode(int mode) {
    if (mode < 0 || mode > 2) return false;
    _state.borderMode = mode;
    return true;
}
bool TexImage::setBorderColor(const float* rgba) {
    if (rgba) _state.borderColor = JtVec4f::from(rgba);
    return rgba != nullptr;
}

bool TexImage::_setTexCoordGenParams(int coordinate, int mode, const float* parameters) {
    // The coordinate indexes arrays of five, so 4 is the last that fits.
    if (coordinate < 0 || coordinate > 4 || mode < 0 || mode > 5 || !parameters) return false;
    _state.coordGenMode[coordinate] = mode;
    _state.coordGenParameters[coordinate] = JtVec4f::from(parameters);
    return true;
}
bool TexImage::_getTexCoordGenParams(int coordinate, int& mode, float* parameters) const {
    if (coordinate < 0 || coordinate > 4 || !parameters) return false;
    mode = _state.coordGenMode[coordinate];
    // Writes four floats, so the caller's array needs room for that many.
    std::copy_n(_state.coordGenParameters[coordinate].data(), 4, parameters);
    return true;
}

bool TexImage::equalValues(const JtAttribute& other) const {
    // The cast holds because JtAttribute::isEqualHook compares the types before it calls this.
    const auto& o = static_cast<const TexImage&>(other);
    return _type == o._type && _state == o._state && _images == o._images &&
           std::equal(_locations.begin(), _locations.end(), o._locations.begin(), o._locations.end(),
                      [](const auto& a, const auto& b) { return a->isEqual(b.get()); });
}

} // namespace Jt
