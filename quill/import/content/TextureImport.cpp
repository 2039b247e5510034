/*
 * Converts a core texture to a host texture, once for each pair of core and scope in the caller's
 * cache. The host texture is built on a stripped copy of the core, then gets its state, placement
 * and properties from the core itself.
 */
#include <quill/import/content/TextureImport.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/textures/_VorTexImage.h>
#include <quill/tarn/graph/attributes/TexImage.h>

#include <cmath>
#include <numbers>

using namespace quill;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

// A zero divisor gives zero, so a matrix that can't be inverted yields no translation instead of
// infinities.
float ratio(float a, float b) { return b == 0 ? 0 : a / b; }

// From 0 to below a full turn
float angleOf(float cosine, float sine) {
    const float angle = std::atan2(sine, cosine);
    return angle < 0 ? angle + 2 * pi : angle;
}

// A file has only the matrix. The values that a host sets it by are read off it: the image is moved, scaled
// and turned, in this order, about the origin.
void applyPlacement(const JtMatrix4f& matrix, VorTexImage& texture) {
    if (matrix == JtMatrix4f()) return;
    const float* m = matrix.data();
    const float angle = angleOf(m[0], m[1]);
    const float cosine = std::cos(angle), sine = std::sin(angle);
    // Near a quarter turn the cosine is too small to divide by, so the sine entries give the
    // scale. With m[0] = 0, m[1] = 2, m[4] = -3 and m[5] = 0 the scale is 2 and 3.
    const bool isUpright = std::abs(cosine) < 1e-5f;
    const float scale[2] = {isUpright ? ratio(m[1], sine) : ratio(m[0], cosine),
                            isUpright ? ratio(-m[4], sine) : ratio(m[5], cosine)};
    // The move comes before scaling and turning, so it is the last row taken back through the
    // inverse of the 2x2 part: in the example above, with m[12] = 3 and m[13] = 6, the determinant
    // is 6 and the translation (3, -1).
    const float determinant = m[0] * m[5] - m[1] * m[4];
    const float translation[2] = {ratio(m[12] * m[5] - m[13] * m[4], determinant),
                                  ratio(m[13] * m[0] - m[12] * m[1], determinant)};
    const float center[2] = {0, 0};
    texture.setRotation(angle);
    texture.setScale(scale);
    texture.setTranslation(translation);
    texture.setCenter(center);
    texture.setMatrix(m);
}

} // namespace

VorEntityPtr<VorTexImage> quill::convertJtTexImage(const Jt::SharedPtr<Jt::TexImage>& core,
                                                   TextureCache& cache, VorEntityList* faults,
                                                   VorAttrib::Scope scope) {
    if (!core) return nullptr;
    if (const auto known = cache.find({core, scope}); known != cache.end()) return known->second;
    const VorEntityPtr<_VorTexImage> texture = new _VorTexImage(VorTexImage::VorTexType(core->textureType()));
    // The core may be shared by other nodes and is still read below, so properties and marks are
    // taken off a copy.
    const Jt::SharedPtr<Jt::TexImage> own = core.clone();
    own->removeAllProps();
    own->setMarks(0, 0, 0, JtAttribute::noPalette);
    texture->init(own.get());
    applyAttributeState(core.get(), own.get(), texture, faults);
    applyPlacement(core->transform(), *texture);
    copyCorePropertiesToAttrib(core.get(), texture, faults);
    cache.emplace(std::pair(core, scope), texture.get());
    return texture.get();
}
