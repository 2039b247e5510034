/*
 * Changes and compares attributes: flag and field bits in the base class, and the checked setters
 * of several kinds. A comparison enters through isEqualHook, which settles type, bits, palette and
 * properties before it asks the kind's own equalValues. A light set goes back into isEqualHook for
 * each light that it holds.
 */
#include <quill/tarn/graph/attributes/Attributes.h>

#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <algorithm>

bool JtAttribute::set(std::uint8_t flag, bool on) {
    _flags = std::uint8_t(on ? _flags | flag : _flags & ~flag);
    return true;
}

bool JtAttribute::mark(std::uint32_t& word, int field, bool on) {
    // The word has 32 bits, so a field from 32 on can't be marked even if the attribute has that
    // many. Field 3 switched on sets the bit of value 8.
    if (field < 0 || field >= std::min(numFields(), 32)) return false;
    word = on ? word | 1u << field : word & ~(1u << field);
    return true;
}

bool JtAttribute::setFinal(bool on) {
    _final = on ? allFields() : 0;
    return true;
}

bool JtAttribute::isEqualHook(const JtAttribute* other) const {
    if (!other || !(other->type() == type())) return false;
    if (_flags != other->_flags || _final != other->_final || _inhibit != other->_inhibit ||
        _palette != other->_palette)
        return false;
    // Properties are compared pair by pair in their stored order, by content and not by pointer.
    return std::equal(
               props().begin(), props().end(), other->props().begin(), other->props().end(),
               [](const Prop& a, const Prop& b) { return *a.key == *b.key && *a.value == *b.value; }) &&
           equalValues(*other);
}

bool JtXform::setMatrix(const double* rows) {
    if (!rows) return false;
    _matrix = JtMatrix4d(rows);
    return true;
}
bool JtXform::setMatrix(const float* rows) {
    if (!rows) return false;
    _matrix = JtMatrix4d(JtMatrix4f(rows));
    return true;
}

bool JtLineStyle::setLineType(int type) {
    if (type < 0 || type > _uLineTypeMask) return false;
    _type = std::uint8_t(type);
    return true;
}

bool JtLightSet::addLight(const Jt::SharedPtr<JtLight>& light) {
    // Null never enters the list, which lets equalValues call through each entry untested.
    if (light) _lights.push_back(light);
    return bool(light);
}
JtLight* JtLightSet::light(int i) const {
    return i >= 0 && i < numLights() ? _lights[std::size_t(i)].get() : nullptr;
}
bool JtLightSet::equalValues(const JtAttribute& other) const {
    const auto& lights = static_cast<const JtLightSet&>(other)._lights;
    return std::equal(_lights.begin(), _lights.end(), lights.begin(), lights.end(),
                      [](const auto& a, const auto& b) { return a->isEqualHook(b.get()); });
}

namespace Jt {

bool Material::set(JtVec4f& color, const float* rgba) {
    if (rgba) color = JtVec4f::from(rgba);
    return rgba != nullptr;
}

} // namespace Jt
