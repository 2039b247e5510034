/*
 * Holds a face colour as four numbers from 0 to 1, the last one opacity, and converts it between
 * the floats of a host, the colour and transparency of a kernel face, and a core material. Colours
 * from a host and from the kernel pass the same range check before a material takes them.
 */
#include <quill/xt/attributes/_VorXTMaterial.h>

#include <quill/core/HandOut.h>
#include <quill/marbel/Bridge.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>

using namespace quill;

namespace {

// NaN fails both comparisons and so counts as out of range.
bool inRange(const _VorXTMaterial::Color& rgba) {
    return std::all_of(rgba.data(), rgba.data() + 4, [](double c) { return c >= 0 && c <= 1; });
}

} // namespace

int VorXTAttrib::operator==(const VorXTAttrib& otherAttrib) const {
    return equalAttribs(*this, "otherAttrib", otherAttrib);
}
int VorXTMaterial::operator==(const VorXTMaterial& otherMaterial) const {
    return equalAttribs(*this, "otherMaterial", otherMaterial);
}

// A null pointer or a value out of range answers 0 and leaves the colour as it was.
int VorXTMaterial::setColor(const float* fColor) {
    Call call(this, className, "setColor");
    if (call) call.array("fColor", 4, fColor);
    if (!fColor) post(VorInfo::VorWARN, "VorXTMaterial::setColor()\n", "NULL pointer detected.\n");
    return call.status(fColor && static_cast<_VorXTMaterial*>(this)->setColorValues(
                                     _VorXTMaterial::Color(JtVec4f::from(fColor))));
}

// The pointer that comes in is overwritten, not freed, hence the warning when it isn't null.
int VorXTMaterial::getColor(float*& fColor) const {
    const int count = 4;
    XTCall call(*this, "getColor", answered("fColor", count, fColor));
    if (fColor) post(VorInfo::VorWARN, "VorXTMaterial::getColor()\n", "non-NULL pointer detected.\n");
    fColor = handOut(JtVec4f(impl(*this).color()).data(), count);
    return call.status(1);
}

_VorXTMaterial::_VorXTMaterial() : _VorAttrib(nullptr, VorINSTANCE) {}

// On false, rgba may still hold the values that were out of range.
bool _VorXTMaterial::colorOf(int kernelFace, Color& rgba) {
    return VorXT::getXTFaceColor(kernelFace, rgba) && inRange(rgba);
}

int _VorXTMaterial::setColorValues(const Color& rgba) {
    if (!inRange(rgba)) {
        post(VorInfo::VorWARN, "VorXTMaterial::setColor()\n", "Out of range color value(s) detected in (",
             rgba[0], ",", rgba[1], ",", rgba[2], ",", rgba[3], ").\n", "Valid value range is [0.0, 1.0].\n");
        return 0;
    }
    _color = rgba;
    return 1;
}

// Opacity 0.8 is written as transparency 0.2, and only after the colour itself went in.
bool _VorXTMaterial::paint(int kernelFace) const {
    if (Color present; colorOf(kernelFace, present) && hasColor(present)) return true;
    return JtXTBrepUtil::addXtFaceColor(kernelFace, _color[0], _color[1], _color[2]) &&
           JtXTBrepUtil::addXtFaceTrans(kernelFace, 1 - _color[3]);
}

// Only the diffuse colour comes from this material; specular colour and shininess are fixed.
Jt::SharedPtr<Jt::Material> _VorXTMaterial::toCoreMaterial() const {
    constexpr float specular[] = {0.75f, 0.75f, 0.75f, 1.0f};
    auto material = Jt::make<Jt::Material>();
    material->setDiffuseColor(JtVec4f(_color).data());
    material->setSpecularColor(specular);
    material->setShininess(15);
    return material;
}

// Compares in double precision, so two materials can differ here although hasColor finds their
// colours the same.
bool _VorXTMaterial::equals(const _VorAttrib& other) const {
    const auto* material = dynamic_cast<const _VorXTMaterial*>(&other);
    return material && material->_color == _color;
}
