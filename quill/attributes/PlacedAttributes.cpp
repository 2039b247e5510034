#include <quill/attributes/PlacedAttributes.h>

#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <algorithm>
#include <functional>

using namespace quill;

namespace {

constexpr int few = 16;

/// The same for materials that equal each other
std::size_t lookOf(const Jt::Material& material) {
    std::size_t look = std::hash<float>()(material.shininess());
    for (const JtVec4f& colour : {material.diffuseColor(), material.ambientColor(), material.specularColor()})
        for (int i = 0; i < 4; ++i) look = look * 31 + std::hash<float>()(colour[i]);
    return look;
}

} // namespace

bool PlacedAttributes::isNew(const JtAttribute& attribute) {
    if (_node.numAttributes() < few) return _node.findAttribute(&attribute) < 0;
    if (_placed.empty())
        for (const Jt::SharedPtr<JtAttribute>& each : _node.attributes()) _placed.insert(each.get());
    return _placed.insert(&attribute).second;
}

bool PlacedAttributes::hasEqual(const JtAttribute& material) {
    if (_node.numAttributes() < few)
        return std::ranges::any_of(_node.attributes(),
                                   [&](const auto& each) { return each->isEqualHook(&material); });
    const auto note = [this](const JtAttribute& each) {
        if (const auto* look = Jt::as<const Jt::Material>(&each)) _byLook.emplace(lookOf(*look), &each);
    };
    if (_byLook.empty())
        for (const Jt::SharedPtr<JtAttribute>& each : _node.attributes()) note(*each);
    const auto [first, last] = _byLook.equal_range(lookOf(static_cast<const Jt::Material&>(material)));
    if (std::any_of(first, last, [&](const auto& each) { return each.second->isEqualHook(&material); }))
        return true;
    note(material);
    return false;
}

bool PlacedAttributes::add(JtAttribute* attribute) {
    if (!attribute || !isNew(*attribute)) return false;
    _node.linkAttribute(Jt::SharedPtr<JtAttribute>(attribute));
    return true;
}

bool PlacedAttributes::add(const JtAttribute& attribute, Jt::SharedPtr<JtAttribute> forFile) {
    if (forFile.get() == &attribute) return add(forFile.get());
    if (!_replaced.insert(&attribute).second) return false;
    _node.linkAttribute(std::move(forFile));
    return true;
}

bool PlacedAttributes::addMaterial(JtAttribute* material) {
    return material && !hasEqual(*material) && add(material);
}

void quill::removeAttributes(JtNode& node, std::vector<const JtAttribute*> gone) {
    std::ranges::sort(gone);
    node.removeAttributesIf([&](const JtAttribute& each) { return std::ranges::binary_search(gone, &each); });
}
