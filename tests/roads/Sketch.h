#pragma once

#include "Describe.h"
#include "Models.h"

#include <cstdlib>
#include <cstring>

/// Models as a line of text: "car(bolt 1, axle(wheel 1))". The number is the edition of a part, which tells
/// it from others of its name. "bolt:2 1" is a place of that name, with a part "bolt".
namespace sketch {

inline VorEntityPtr<VorPart> part(const char* name, int edition) {
    const auto made = models::part(name, float(edition));
    made->addProp(VorEntityFactory::createProperty("Edition", edition));
    return made;
}

inline std::string shown(VorHierarchy& node) {
    if (node.isOfType(VorEntity::VorINSTANCE)) return shown(*static_cast<VorInstance&>(node).original());
    std::string text = describe::text(node.name());
    if (node.isOfType(VorEntity::VorASSEMBLY)) {
        auto& assembly = static_cast<VorAssembly&>(node);
        for (int i = 0; i < assembly.numChildren(); ++i) text += (i ? ", " : "(") + shown(*assembly.child(i));
        return text + ")";
    }
    VorProperty* property = nullptr;
    VorString key;
    int edition = 0;
    if (node.getProp("Edition::", property) && property) property->getInternal(key, edition);
    const bool hasShape = static_cast<VorPart&>(node).numPolyShapes(0) > 0;
    return text + (hasShape ? " " : " without shape ") + std::to_string(edition);
}

/// The model of a text, up to which it moves on. A part of the edition 0 is empty.
inline VorEntityPtr<VorHierarchy> built(const char*& text) {
    const std::string place(text, std::strcspn(text, " (")), name = place.substr(0, place.find(':'));
    text += place.size();
    VorEntityPtr<VorUnitHierarchy> node;
    if (*text++ == ' ') {
        const int edition = int(std::strtol(text, const_cast<char**>(&text), 10));
        if (edition)
            node = part(name.c_str(), edition).get();
        else
            node = VorEntityFactory::createPart(name.c_str(), 1);
    } else {
        const auto assembly = models::assembly(name.c_str(), {});
        while (*text != ')') {
            assembly->addChild(built(text));
            if (*text == ',') text += 2;
        }
        ++text;
        node = assembly.get();
    }
    if (place == name) return node.get();
    const VorEntityPtr<VorInstance> placed = VorEntityFactory::createInstance(node);
    placed->setName(place.c_str());
    return placed.get();
}

} // namespace sketch
