#include <quill/tarn/graph/attributes/ByValue.h>

#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <functional>
#include <span>

namespace Jt {
namespace {

template <class T> std::size_t hashOf(std::span<const T> numbers) {
    std::size_t sum = 0;
    for (const T number : numbers) sum = sum * 31 + std::hash<T>()(number); // 0 and -0 are equal
    return sum;
}

} // namespace

// Of each kind that there may be thousands of, what tells them apart most of the time
std::size_t ByValue::operator()(const JtAttribute* attribute) const {
    if (const auto* material = as<const Material>(attribute)) {
        std::size_t sum = std::hash<float>()(material->shininess());
        for (const JtVec4f& colour :
             {material->diffuseColor(), material->ambientColor(), material->specularColor()})
            sum = sum * 31 + hashOf(std::span(colour.data(), 4));
        return sum;
    }
    if (const auto* transform = as<const JtXform>(attribute))
        return hashOf(std::span(transform->matrix().data(), 16));
    if (const auto* light = as<const JtPointLight>(attribute))
        return hashOf(std::span(light->position().data(), 4));
    return 0;
}

} // namespace Jt
