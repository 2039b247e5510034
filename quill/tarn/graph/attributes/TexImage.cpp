/*
 * Stores the images, file locations and mapping state of a texture, and refuses what doesn't suit
 * its type. isCubeMap() decides whether the setters take one image or six, and pixels() gives the
 * getters the images only when the count is right. Numbered settings go through set(), which lets
 * isSound() judge the whole texture and takes a bad value back. Comparison leaves the pixels to
 * the end, as they may have to be unpacked first.
 */
#include <quill/tarn/graph/attributes/TexImage.h>

#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>

namespace Jt {

TexImage::TexImage(int type) : _type(type) {}
TexImage::TexImage(const TexImage&) = default;
TexImage::~TexImage() = default;

bool TexImage::isCubeMap() const {
    static constexpr int cubes[] = {5, 7, 11, 15, 21, 24};
    return std::find(std::begin(cubes), std::end(cubes), _type) != std::end(cubes);
}

// The count is checked here so that callers can use front() or an index without a check of their
// own. The pointer leads into _images and must not be kept once the images are replaced.
const std::vector<JtImage>* TexImage::pixels(std::size_t count) const {
    if (!_images.ensure()) return nullptr;
    const auto& images = static_cast<const JtImages&>(*_images.value()).images;
    return images.size() == count ? &images : nullptr;
}

bool TexImage::setImageData(const JtImageDescriptor& image, int, int, int) {
    if (isCubeMap()) return false;
    // The pixels go into a new JtImages; the one held before isn't edited in place.
    const auto images = make<JtImages>();
    images->images.emplace_back(image);
    _images.set(images);
    return true;
}
bool TexImage::getImageData(JtImageDescriptor& image) const {
    const auto* images = pixels(1);
    if (images) image = images->front().description();
    return images != nullptr;
}
bool TexImage::setCubeMapImageData(const Faces& faces, int, int, int) {
    if (!isCubeMap()) return false;
    const auto images = make<JtImages>();
    for (const JtImageDescriptor& face : faces) images->images.emplace_back(face);
    _images.set(images);
    return true;
}
bool TexImage::getCubeMapImageData(Faces& faces) const {
    const auto* images = pixels(faces.size());
    if (!images) return false;
    for (std::size_t i = 0; i < faces.size(); ++i) faces[i] = (*images)[i].description();
    return true;
}

// A null location is a valid call that just clears the old one.
bool TexImage::setImageLocation(const SharedPtr<JtStorageLocation>& location) {
    if (isCubeMap()) return false;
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
    // One null among the six refuses them all, because equalValues() calls through every stored
    // pointer.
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

bool TexImage::setLocations(const std::vector<JtString>& names) {
    // An empty list clears the locations of either kind. A wrong count, such as two, is refused
    // before anything is cleared.
    if (!names.empty() && names.size() != (isCubeMap() ? 6u : 1u)) return false;
    _locations.clear();
    for (const JtString& name : names) _locations.push_back(make<JtFSStorageLocation>(name));
    return true;
}

SharedPtr<TexImage> TexImage::s_LoadImage(const std::string& name, int type) {
    JtImage image;
    // Starts as false so that having no image manager counts as a failed load. A cube map type
    // fails too, as setImageData() refuses it.
    bool ok = false;
    if (g_pInstanceJtImageIOMgr) g_pInstanceJtImageIOMgr->loadImage(name, image, ok);
    const auto texture = make<TexImage>(type);
    if (ok && texture->setImageData(image.description())) return texture;
    throwStdError(JtUNREADABLE);
    return nullptr;
}

// Takes a value over unless that would make the texture unsound.
template <class T> bool TexImage::set(T& place, const T& value) {
    // The value is put in place first because isSound() looks at the members, so place must be one
    // of them. setBlendType(7) stores 7, finds it above 6 and restores the old value. A texture
    // built with a type outside 0 to 26 refuses every such setting.
    const T before = std::exchange(place, value);
    if (isSound()) return true;
    place = before;
    return false;
}

bool TexImage::isSound() const {
    const auto within = [](int value, int low, int high) { return value >= low && value <= high; };
    const auto all = [&](const auto& values, int high) {
        return std::all_of(values.begin(), values.end(), [&](int value) { return within(value, 0, high); });
    };
    return within(_type, 0, 26) && all(_state.wrap, 5) && within(_state.blendType, 0, 6) &&
           within(_state.magnify, 0, 2) && within(_state.minify, 0, 6) && within(_state.channel, -1, 7) &&
           within(_state.borderMode, 0, 2) && all(_state.coordGenMode, 5);
}

// The three modes are one value to set(), so a bad one leaves all three unchanged.
bool TexImage::setWrapMode(int s, int t, int r) { return set(_state.wrap, {s, t, r}); }
bool TexImage::getWrapMode(int& s, int& t, int& r) const {
    s = _state.wrap[0];
    t = _state.wrap[1];
    r = _state.wrap[2];
    return true;
}
bool TexImage::setFilterType(int magnify, int minify) {
    // Two separate steps, so the first must be undone when the second fails. From the defaults,
    // setFilterType(1, 9) stores 1, has 9 refused and puts magnify back to 2.
    const int before = _state.magnify;
    if (!set(_state.magnify, magnify)) return false;
    if (set(_state.minify, minify)) return true;
    _state.magnify = before;
    return false;
}
bool TexImage::getFilterType(int& magnify, int& minify) const {
    magnify = _state.magnify;
    minify = _state.minify;
    return true;
}
bool TexImage::setBlendType(int type) { return set(_state.blendType, type); }
bool TexImage::setTextureChannel(int channel) { return set(_state.channel, channel); }
bool TexImage::setBorderMode(int mode) { return set(_state.borderMode, mode); }

bool TexImage::setBlendColor(const float* rgba) {
    if (rgba) _state.blendColor = JtVec4f::from(rgba);
    return rgba != nullptr;
}
bool TexImage::setBorderColor(const float* rgba) {
    if (rgba) _state.borderColor = JtVec4f::from(rgba);
    return rgba != nullptr;
}

bool TexImage::_setTexCoordGenParams(int coordinate, int mode, const float* parameters) {
    if (coordinate < 0 || coordinate > 4 || !parameters) return false;
    // The mode goes first since it can be refused; the four parameters are stored only once it is
    // accepted.
    if (!set(_state.coordGenMode[std::size_t(coordinate)], mode)) return false;
    _state.coordGenParameters[std::size_t(coordinate)] = JtVec4f::from(parameters);
    return true;
}
bool TexImage::_getTexCoordGenParams(int coordinate, int& mode, float* parameters) const {
    if (coordinate < 0 || coordinate > 4 || !parameters) return false;
    mode = _state.coordGenMode[std::size_t(coordinate)];
    std::copy_n(_state.coordGenParameters[std::size_t(coordinate)].data(), 4, parameters);
    return true;
}

bool TexImage::equalValues(const JtAttribute& other) const {
    const auto& o = static_cast<const TexImage&>(other);
    const bool sameState =
        fields() == o.fields() &&
        std::equal(_locations.begin(), _locations.end(), o._locations.begin(), o._locations.end(),
                   [](const auto& a, const auto& b) { return a->isEqual(b.get()); });
    if (!sameState || _images.have() != o._images.have()) return false;
    // Two textures without images, or with the same packed data, are equal without unpacking. The
    // test for null is needed because two null pointers would match and hide different pixels.
    if (!_images.have() || (_images.packed() && _images.packed() == o._images.packed())) return true;
    const auto all = [](const HeavyData& data) -> auto& {
        return static_cast<const JtImages&>(*data.value()).images;
    };
    // Images that can't be made available count as unequal.
    return _images.ensure() && o._images.ensure() && all(_images) == all(o._images);
}

} // namespace Jt
