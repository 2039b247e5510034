/*
 * Links attributes to a node without repeating any. Small nodes are searched directly; from 16
 * attributes on, sets filled once from the node take over. Their tests also insert, so a positive
 * isNew must be followed by linking.
 */
#include <quill/attributes/PlacedAttributes.h>

#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <algorithm>

using namespace quill;

namespace {

constexpr int few = 16;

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
    if (_materials.empty())
        for (const Jt::SharedPtr<JtAttribute>& each : _node.attributes())
            if (Jt::as<const Jt::Material>(each.get())) _materials.insert(each.get());
    // Inserting doubles as the test: a failed insert means that an equal material is there.
    return !_materials.insert(&material).second;
}

bool PlacedAttributes::add(JtAttribute* attribute) {
    if (!attribute || !isNew(*attribute)) return false;
    _node.linkAttribute(Jt::SharedPtr<JtAttribute>(attribute));
    return true;
}

bool PlacedAttributes::add(const JtAttribute& attribute, Jt::SharedPtr<JtAttribute> forFile) {
    // A copy is a new object each time, so repeats are recognised by the original it stands for.
    if (forFile.get() == &attribute) return add(forFile.get());
    if (!_replaced.insert(&attribute).second) return false;
    _node.linkAttribute(std::move(forFile));
    return true;
}

bool PlacedAttributes::addMaterial(JtAttribute* material) {
    return material && !hasEqual(*material) && add(material);
}

void quill::removeAttributes(JtNode& node, std::vector<const JtAttribute*> gone) {
    // Sorted by address, as binary_search needs.
    std::ranges::sort(gone);
    node.removeAttributesIf([&](const JtAttribute& each) { return std::ranges::binary_search(gone, &each); });
}
