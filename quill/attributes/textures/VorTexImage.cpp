/*
 * Sets and reads how a texture is placed, wrapped, filtered, blended and bordered. Wrapping,
 * filters, blending and the like are checked here and then live in the core TexImage that coreOf
 * gives. Translation, rotation, scale and centre live in fields instead, and rebuildMatrix makes
 * the core's transform from all four after a change to one of them. A texture of a type that
 * doesn't exist has no core, so the core is tested for null before it is used. tint and numLevels
 * derive numbers from the images and their size.
 */
#include <quill/attributes/textures/_VorTexImage.h>

#include <quill/attributes/FloatArrays.h>
#include <quill/attributes/Matrices.h>
#include <quill/core/Digest.h>
#include <quill/tarn/graph/attributes/TexImage.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

// How a texture lies on its surface. Its images are in VorTexImageData.cpp.

using namespace quill;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// Null for a type that doesn't exist: every operation then fails or does nothing.
Jt::TexImage* coreOf(const VorTexImage& t) { return impl(t).texture(); }

// Both ends belong to the range.
template <class T> bool isBetween(T value, int first, int last) { return value >= first && value <= last; }

// Null is refused, and so is a component that is not a number, since it fails both comparisons.
bool isColor(const float* color) {
    return color && std::all_of(color, color + 4, [](float c) { return c >= 0 && c <= 1; });
}

// It stands at file scope because its address is handed to the journal.
constexpr int pairSize = 2;

void getPair(const VorTexImage& self, const float (&pair)[2], float*& out, const char* name,
             const char* parameter, const char* heading) {
    Call call(&self, VorTexImage::className, name);
    if (call) call.outArray(parameter, &pairSize, &out);
    // Has to get the caller's pointer before the next line overwrites it.
    warnAboutArray(out, heading);
    out = handOut(pair, 2);
}

} // namespace

// The range is checked before a core is made. _type keeps what was asked for even when that gives
// no core.
_VorTexImage::_VorTexImage(VorTexType type)
    : _VorAttrib(isBetween(type, 0, VorTEXTYPE_SEPARATOR) ? new Jt::TexImage(type) : nullptr), _type(type) {}

Jt::TexImage* _VorTexImage::texture() const { return static_cast<Jt::TexImage*>(getJtAttribute()); }

bool _VorTexImage::isCubeMap() const {
    constexpr int cubes[] = {VorTEXTYPE_IMAGE_CUBE_POST, VorTEXTYPE_IMAGE_CUBE_PRE,
                             VorTEXTYPE_ENVMAP_CUBE,     VorTEXTYPE_GLOSSMAP_CUBE,
                             VorTEXTYPE_LMAP_CUBE_DIFF,  VorTEXTYPE_LMAP_CUBE_SPEC};
    // setBorderMode relies on this to refuse a constant border for cube maps.
    return std::find(std::begin(cubes), std::end(cubes), _type) != std::end(cubes);
}

// Of some hundred pixels: two pictures that agree in them are rare, and are compared as a whole.
std::array<double, 3> _VorTexImage::tint() const {
    // Without a core, images or their data, all three numbers are 0, which the exponentials below
    // can't give.
    if (!texture() || !texture()->images().have() || !texture()->images().ensure()) return {};
    std::uint64_t digest = 0;
    // The step spreads at most 256 samples over each block of pixels: 1000 bytes give 1000 / 256 +
    // 1 = 4, so 250 of them are mixed in. The 1 added keeps the step from being 0 for small
    // blocks, which are then read in full.
    for (const JtImage& image : static_cast<const JtImages&>(*texture()->images().value()).images)
        for (const auto& pixels : image.pixels())
            for (std::size_t i = 0; i < pixels.size(); i += pixels.size() / 256 + 1) mix(digest, pixels[i]);
    std::array<double, 3> numbers;
    // Takes three remainders from 0 to 4999 off the digest, one after the other. They become
    // numbers from exp(0) = 1 to exp(99.98), with neighbours about 2 percent apart.
    for (double& number : numbers) {
        number = std::exp(double(digest % 5000) * 0.02); // far apart in proportion, as colours are compared
        digest /= 5000;
    }
    return numbers;
}

int _VorTexImage::numLevels() const {
    // Counts the halvings of the longer side down to 1: for 256 by 64, bit_width(256) is 9, for
    // the sides 256, 128 and so on to 1. The 1 in the list keeps a size of 0 or less from reaching
    // the conversion to unsigned.
    return _mipmap ? std::max(1, int(std::bit_width(unsigned(std::max({_xSize, _ySize, 1}))))) : 1;
}

// Points are row vectors: what comes first stands on the left. Scale and rotation keep the centre in its
// place.
void _VorTexImage::rebuildMatrix() {
    if (!texture()) return;
    // With the centre (0.5, 0.5), scale 2 and neither rotation nor translation, the point (1, 0.5)
    // goes to (0.5, 0), is scaled to (1, 0) and comes back as (1.5, 0.5). The centre itself goes
    // to the origin and back, and so stays.
    const JtMatrix4f toCenter = translation(-_center[0], -_center[1], -0.0f);
    const JtMatrix4f back = translation(_center[0], _center[1], 0.0f);
    texture()->setTransform(translation(_translation[0], _translation[1], 0.0f) * toCenter *
                            scaling(_scale[0], _scale[1], 1.0f) * rotation(2, _rotation) * back);
}

int VorTexImage::getTextureType(VorTexType& type) const {
    Call call(this, className, "getTextureType");
    if (call) call.out("type", type);
    type = impl(*this)._type;
    return call.status(1);
}

void VorTexImage::setMatrix(const float* values) {
    Call call(this, className, "setMatrix");
    if (call) call.array("values", 16, values);
    // Goes straight to the core and leaves the four placement fields as they are. The next
    // setTranslation, setRotation, setScale or setCenter with a value rebuilds the transform from
    // those fields and so replaces this matrix.
    if (Jt::TexImage* core = coreOf(*this)) core->setTransform(values ? JtMatrix4f(values) : JtMatrix4f());
}

void VorTexImage::getMatrix(float*& values) const {
    // Static, so that the address given to the journal stays valid whenever it is read.
    static constexpr int size = 16;
    Call call(this, className, "getMatrix");
    if (call) call.outArray("values", &size, &values);
    const Jt::TexImage* core = coreOf(*this);
    // Gives the transform in force, whether it came from setMatrix or from the fields.
    values = core ? handOut(core->transform().data(), size) : nullptr;
}

void VorTexImage::setTranslation(const float* translation) {
    Call call(this, className, "setTranslation");
    if (call) call.array("translation", 2, translation);
    // Null changes nothing: the field stays, and so does the matrix, even one from setMatrix.
    if (!translation) return;
    std::copy_n(translation, 2, impl(*this)._translation);
    impl(*this).rebuildMatrix();
}

void VorTexImage::getTranslation(float*& translation) const {
    getPair(*this, impl(*this)._translation, translation, "getTranslation", "translation",
            "VorTexImage::getTranslation()\n");
}

void VorTexImage::setRotation(float rotation) {
    Call call(this, className, "setRotation");
    if (call) call.in("rotation", rotation);
    // Callers use radians, the field holds the degrees that rebuildMatrix passes on: pi / 2 is
    // kept as 90.
    impl(*this)._rotation = rotation * 180 / pi;
    impl(*this).rebuildMatrix();
}

void VorTexImage::getRotation(float& rotation) const {
    Call call(this, className, "getRotation");
    if (call) call.out("rotation", rotation);
    // Read from the field, not from the core, so a rotation inside a matrix from setMatrix doesn't
    // show here.
    rotation = impl(*this)._rotation * pi / 180;
}

void VorTexImage::setScale(const float* scale) {
    Call call(this, className, "setScale");
    if (call) call.array("scale", 2, scale);
    if (!scale) return;
    std::copy_n(scale, 2, impl(*this)._scale);
    impl(*this).rebuildMatrix();
}

void VorTexImage::getScale(float*& scale) const {
    getPair(*this, impl(*this)._scale, scale, "getScale", "scale", "VorTexImage::getScale()\n");
}

void VorTexImage::setCenter(const float* center) {
    Call call(this, className, "setCenter");
    if (call) call.array("center", 2, center);
    if (!center) return;
    // While the scale is 1 and the rotation 0, a new centre makes no difference to the matrix,
    // since the moves to the centre and back cancel out.
    std::copy_n(center, 2, impl(*this)._center);
    impl(*this).rebuildMatrix();
}

void VorTexImage::getCenter(float*& center) const {
    getPair(*this, impl(*this)._center, center, "getCenter", "center", "VorTexImage::getCenter()\n");
}

int VorTexImage::setWrapMode(VorTexWrapMode wrapS, VorTexWrapMode wrapT, VorTexWrapMode wrapR) {
    Call call(this, className, "setWrapMode");
    if (call) call.in("wrapS", wrapS), call.in("wrapT", wrapT), call.in("wrapR", wrapR);
    Jt::TexImage* core = coreOf(*this);
    // All three modes are checked before the core gets one, so a single bad mode leaves the
    // wrapping as it was.
    for (VorTexWrapMode mode : {wrapS, wrapT, wrapR})
        if (!isBetween(mode, VorTEXWRAP_CLAMP, VorTEXWRAP_CLAMP_TO_BORDER)) return call.status(0);
    return call.status(core && core->setWrapMode(wrapS, wrapT, wrapR));
}

int VorTexImage::getWrapMode(VorTexWrapMode& wrapS, VorTexWrapMode& wrapT, VorTexWrapMode& wrapR) const {
    Call call(this, className, "getWrapMode");
    if (call) call.out("wrapS", wrapS), call.out("wrapT", wrapT), call.out("wrapR", wrapR);
    // The core reports plain integers. They go through these locals, so that the caller's modes
    // change only after a successful read.
    int s, t, r;
    if (!coreOf(*this) || !coreOf(*this)->getWrapMode(s, t, r)) return call.status(0);
    wrapS = VorTexWrapMode(s), wrapT = VorTexWrapMode(t), wrapR = VorTexWrapMode(r);
    return call.status(1);
}

int VorTexImage::setBlending(VorTexBlendType blending) {
    Call call(this, className, "setBlending");
    if (call) call.in("blending", blending);
    // The range is checked first, so the core doesn't see a value outside the enumeration; after
    // that its own answer counts.
    return call.status(isBetween(blending, VorTEXBLEND_NONE, VorTEXBLEND_ADD) && coreOf(*this) &&
                       coreOf(*this)->setBlendType(blending));
}

int VorTexImage::getBlending(VorTexBlendType& blending) const {
    Call call(this, className, "getBlending");
    if (call) call.out("blending", blending);
    if (!coreOf(*this)) return call.status(0);
    blending = VorTexBlendType(coreOf(*this)->blendType());
    return call.status(1);
}

int VorTexImage::setBlendColor(const float color[4]) {
    Call call(this, className, "setBlendColor");
    if (call) call.array("color", 4, color);
    // isColor comes first because it also catches null.
    return call.status(isColor(color) && coreOf(*this) && coreOf(*this)->setBlendColor(color));
}

int VorTexImage::getBlendColor(float color[4]) const {
    Call call(this, className, "getBlendColor");
    if (call) call.outArray("color", 4, color);
    if (!color) return call.status(0);
    // Cleared before the core is looked at: a caller who ignores the result finds zeros, not
    // leftovers.
    std::fill_n(color, 4, 0.0f);
    if (!coreOf(*this)) return call.status(0);
    std::copy_n(coreOf(*this)->blendColor().data(), 4, color);
    return call.status(1);
}

int VorTexImage::setFilterType(VorTexFilterType magFilter, VorTexFilterType minFilter) {
    Call call(this, className, "setFilterType");
    if (call) call.in("magFilter", magFilter), call.in("minFilter", minFilter);
    // The two ranges differ: a magnifying filter ends at VorTEXFILTER_LINEAR, a minifying one may
    // also be one of those that follow, up to VorTEXFILTER_LINEAR_BTWN_MIP. Every failure ends in
    // the warning below, also that of a missing core.
    if (isBetween(magFilter, VorTEXFILTER_NEAREST, VorTEXFILTER_LINEAR) &&
        isBetween(minFilter, VorTEXFILTER_NEAREST, VorTEXFILTER_LINEAR_BTWN_MIP) && coreOf(*this) &&
        coreOf(*this)->setFilterType(magFilter, minFilter))
        return call.status(1);
    post(VorInfo::VorWARN, "VorTexImage::setFilterType: \n", "Invalid input texture filter type! \n");
    return call.status(0);
}

int VorTexImage::getFilterType(VorTexFilterType& magFilter, VorTexFilterType& minFilter) const {
    Call call(this, className, "getFilterType");
    if (call) call.out("magFilter", magFilter), call.out("minFilter", minFilter);
    int magnify, minify;
    if (!coreOf(*this) || !coreOf(*this)->getFilterType(magnify, minify)) return call.status(0);
    magFilter = VorTexFilterType(magnify), minFilter = VorTexFilterType(minify);
    return call.status(1);
}

int VorTexImage::setTextureChannel(int channel) {
    Call call(this, className, "setTextureChannel");
    if (call) call.in("channel", channel);
    // Within the range a failure is silent, be it for want of a core or because the core refuses;
    // the warning is for a bad number alone.
    if (isBetween(channel, -1, 7))
        return call.status(coreOf(*this) && coreOf(*this)->setTextureChannel(channel));
    post(VorInfo::VorWARN, "VorTexImage::setTextureChannel: \n",
         "invalid channel value, should be in the range [-1,7]. \n");
    return call.status(0);
}

int VorTexImage::getTextureChannel(int& channel) const {
    Call call(this, className, "getTextureChannel");
    if (call) call.out("channel", channel);
    if (!coreOf(*this)) return call.status(0);
    // Written before the check, so a caller also gets to see a channel that is out of range,
    // together with the warning and the result 0.
    channel = coreOf(*this)->textureChannel();
    if (isBetween(channel, -1, 7)) return call.status(1);
    post(VorInfo::VorWARN, "VorTexImage::getTextureChannel: \n",
         "invalid channel value, should be in the range [-1,7]. \n");
    return call.status(0);
}

int VorTexImage::setBorderMode(VorTexBorderMode mode) {
    Call call(this, className, "setBorderMode");
    if (call) call.in("mode", mode);
    // Modes other than none and constant are refused for every texture, and constant for cube
    // maps.
    const bool fits =
        mode == VorTEXBORDER_NONE || (mode == VorTEXBORDER_CONSTANT && !impl(*this).isCubeMap());
    return call.status(fits && coreOf(*this) && coreOf(*this)->setBorderMode(mode));
}

int VorTexImage::getBorderMode(VorTexBorderMode& mode) const {
    Call call(this, className, "getBorderMode");
    if (call) call.out("mode", mode);
    if (!coreOf(*this)) return call.status(0);
    mode = VorTexBorderMode(coreOf(*this)->borderMode());
    return call.status(1);
}

int VorTexImage::setBorderColor(const float color[4]) {
    Call call(this, className, "setBorderColor");
    if (call) call.array("color", 4, color);
    // The mode has to be set first: until setBorderMode has made the border constant, a colour is
    // refused with the warning. A missing core ends there too.
    if (coreOf(*this) && coreOf(*this)->borderMode() == VorTEXBORDER_CONSTANT)
        return call.status(coreOf(*this)->setBorderColor(color));
    post(VorInfo::VorWARN, "VorTexImage::setBorderColor( )\n",
         "Cannot set border color with current border mode\n");
    return call.status(0);
}

int VorTexImage::getBorderColor(float color[4]) const {
    Call call(this, className, "getBorderColor");
    if (call) call.outArray("color", 4, color);
    if (!color) return call.status(0);
    // As with the blend colour, a failure leaves zeros. A border that isn't constant counts as
    // one, whatever colour the core may hold.
    std::fill_n(color, 4, 0.0f);
    if (!coreOf(*this) || coreOf(*this)->borderMode() != VorTEXBORDER_CONSTANT) return call.status(0);
    std::copy_n(coreOf(*this)->borderColor().data(), 4, color);
    return call.status(1);
}

void VorTexImage::useEnvironmentMapping(bool flag) {
    Call call(this, className, "useEnvironmentMapping");
    if (call) call.in("flag", flag);
    if (Jt::TexImage* core = coreOf(*this)) core->_setEnvironmentMapping(flag);
}

void VorTexImage::getUseEnvironmentMapping(bool& flag) const {
    Call call(this, className, "getUseEnvironmentMapping");
    if (call) call.out("flag", flag);
    // Without a core the answer is false.
    flag = coreOf(*this) && coreOf(*this)->environmentMapping();
}

int VorTexImage::setTexCoordGenParams(VorTexCoordGenCoord coord, VorTexCoordGenMode mode,
                                      const float params[4]) {
    Call call(this, className, "setTexCoordGenParams");
    if (call) call.in("coord", coord), call.in("mode", mode), call.array("params", 4, params);
    // Both enumerations are checked before the core is called, which then gets the parameters
    // unchecked.
    return call.status(isBetween(coord, VorTEXCOORTGENCOORD_NONE, VorTEXCOORDGENCOORD_Q) &&
                       isBetween(mode, VorTEXCOORDGENMODE_NONE, VorTEXCOORDGENMODE_NORMAL_MAP) &&
                       coreOf(*this) && coreOf(*this)->_setTexCoordGenParams(coord, mode, params));
}

int VorTexImage::getTexCoordGenParams(VorTexCoordGenCoord coord, VorTexCoordGenMode& mode,
                                      float params[4]) const {
    Call call(this, className, "getTexCoordGenParams");
    if (call) call.in("coord", coord), call.out("mode", mode), call.outArray("params", 4, params);
    // The core writes an integer, so the mode takes a detour through this one and changes only on
    // success. The parameters are written by the core directly.
    int coreMode = 0;
    if (!isBetween(coord, VorTEXCOORTGENCOORD_NONE, VorTEXCOORDGENCOORD_Q) || !coreOf(*this) ||
        !coreOf(*this)->_getTexCoordGenParams(coord, coreMode, params))
        return call.status(0);
    mode = VorTexCoordGenMode(coreMode);
    return call.status(1);
}

int VorTexImage::operator==(const VorTexImage& otherTexture) const {
    return equalAttribs(*this, "otherTexture", otherTexture);
}
