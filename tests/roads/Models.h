/*
 * Builds small models for the tests, from a single square to a car with properties, materials,
 * lights, layers and reference sets. The functions rest on each other: part() wraps a square(),
 * assembly() and placed() arrange nodes, car() puts them together, and decoratedCar() reaches into
 * a car by child index to add to it. Layers and reference sets come from managers that the factory
 * hands out, so they are reached through these and not through the car.
 */
#pragma once

#include <quill/quill.h>

// Models as a translator builds them.

namespace models {

inline VorEntityPtr<VorTriStripSet> square(float size = 1) {
    VorEntityPtr<VorTriStripSet> set =
        VorEntityFactory::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
    // A strip: the first three points make one triangle and the last three the other. There is one
    // normal for each point, as VorVERTEX asks.
    float points[] = {0, 0, 0, size, 0, 0, 0, size, 0, size, size, 0};
    float normals[] = {0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1};
    set->addPrim(points, 4, normals, 4);
    return set;
}

inline VorEntityPtr<VorPart> part(const char* name, float size = 1) {
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart(name, 1);
    part->setUnits(VorMILLIMETERS);
    part->addPolyShape(square(size), 0);
    return part;
}

inline VorEntityPtr<VorAssembly> assembly(const char* name, std::initializer_list<VorHierarchy*> children) {
    VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly(name, 1);
    assembly->setUnits(VorMILLIMETERS);
    // The order of the list becomes the order of child(i), on which decoratedCar() and the tests
    // rely. Temporary pointers in the list, such as those from placed(), end with the caller's
    // statement; from then on the assembly has to hold these children.
    for (VorHierarchy* child : children) assembly->addChild(child);
    return assembly;
}

inline VorEntityPtr<VorInstance> placed(VorUnitHierarchy* what, double x, double y, double z) {
    VorEntityPtr<VorInstance> instance = VorEntityFactory::createInstance(what);
    VorTransform* transform = VorEntityFactory::createTransform();
    transform->translate(x, y, z);
    instance->setTransform(transform);
    return instance;
}

/// "car" with two axles, each of two wheels; all wheels are one part, and both axles one assembly.
inline VorEntityPtr<VorAssembly> car() {
    // One part gives four wheels: at y = 0 and 1.5 on the axle, and the axle stands at x = 0 and
    // 2.5.
    const auto wheel = part("wheel");
    const auto axle = assembly("axle", {wheel, placed(wheel, 0, 1.5, 0)});
    return assembly("car", {axle, placed(axle, 2.5, 0, 0), part("body", 3)});
}

inline VorEntityPtr<VorMaterial> material(float red, VorAttrib::Scope scope) {
    using V = VorAttrib;
    VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    // Only red is free, so it is what tells one material from another.
    const float color[] = {red, 0.5f, 0.25f, 1};
    material->setAmbientColor(color, V::VorFIELD_INHERITANCE_NOCHANGE);
    material->setDiffuseColor(color, V::VorFIELD_INHERITANCE_NOCHANGE, V::VorFIELD_INHERITANCE_NOCHANGE);
    material->setShininess(30);
    material->setScope(scope);
    return material;
}

inline VorEntityPtr<VorTexImage> texture() {
    // 2 * 2 pixels of 3 bytes make 12: red, green, blue and a dark grey. Size, format and array
    // have to change together.
    unsigned char pixels[2 * 2 * 3] = {255, 0, 0, 0, 255, 0, 0, 0, 255, 9, 9, 9};
    const VorEntityPtr<VorTexImageDescription> image = VorEntityFactory::createTexImageDescription();
    image->setPixelParameters(VorTexImageDescription::VorPXLDATA_TYPE_UNSIGNED_BYTE,
                              VorTexImageDescription::VorPXLFMT_RGB);
    image->setImageDimensions(2, 2, 2, 1);
    image->setNumMipMaps(1);
    image->setImageDataPtr(0, pixels);
    VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    texture->setImageData(image);
    return texture;
}

inline void hatch(VorMaterial& material) {
    const VorEntityPtr<VorCrosshatchPattern> pattern = VorEntityFactory::createCrosshatchPattern("steel");
    VorCrosshatchGroup* group = nullptr;
    // addGroup() fills in the pointer, and the lines then go to that group. The 1 given to
    // addLine() is the number of entries in segments.
    pattern->addGroup(group);
    VorCrosshatchLineSegment segments[] = {{2, 1}};
    group->addLine(1, segments, 0.5f);
    group->setAngle(45);
    material.setPattern(pattern);
}

inline void light(VorHierarchy& node) {
    const VorEntityPtr<VorInfiniteLight> sun = VorEntityFactory::createInfiniteLight();
    const VorEntityPtr<VorPointLight> lamp = VorEntityFactory::createPointLight();
    const VorEntityPtr<VorShaderEffects> effects = VorEntityFactory::createShaderEffects(1);
    const float direction[] = {0, 1, 0}, place[] = {1, 2, 3, 1};
    sun->setDirection(direction);
    lamp->setPosition(place);
    lamp->setAngle(30);
    lamp->setSpotIntensity(7);
    effects->setEnvMap(2, 0.5f);
    // The three pointers differ in type, so the list names the common base that they convert to.
    for (VorAttrib* attrib : std::initializer_list<VorAttrib*>{sun, lamp, effects}) {
        attrib->setScope(VorAttrib::VorSHARED);
        node.addAttrib(attrib);
    }
}

/// A car whose nodes have something of every kind.
inline VorEntityPtr<VorAssembly> decoratedCar() {
    const auto car = models::car();
    // The casts are unchecked and depend on the order in car(): axle, instance of the axle, body.
    // Both places of the axle show the same axle and wheel, so what is set on these holds for
    // both, while second is one place only.
    auto* axle = static_cast<VorAssembly*>(car->child(0));
    auto* second = static_cast<VorInstance*>(car->child(1));
    auto* body = static_cast<VorPart*>(car->child(2));
    auto* wheel = static_cast<VorPart*>(axle->child(0));

    // Generic because the holder may be an assembly, a part, an instance or a material.
    const auto add = [](auto* holder, VorProperty* property, VorProperty::Visibility visibility) {
        property->setVisibility(visibility);
        holder->addProp(property);
    };
    // The last letter lies outside ASCII, so the encoding of text is tried as well. The values
    // that follow are a whole number, a float, a date with its time, and text.
    add(car.get(), VorEntityFactory::createProperty("Author", "Zo\u00eb"), VorProperty::VorPUBLIC_SHARED);
    add(axle, VorEntityFactory::createProperty("Load", 750), VorProperty::VorHIDDEN_SHARED);
    add(body, VorEntityFactory::createProperty("Length", 4.5f), VorProperty::VorPUBLIC_SHARED);
    add(wheel, VorEntityFactory::createProperty("Checked", 2024, 1, 29, 23, 59, 58),
        VorProperty::VorPUBLIC_SHARED);
    add(wheel, VorEntityFactory::createProperty("Side", "left"), VorProperty::VorPUBLIC_INSTANCE);
    for (int axles : {1, 2}) { // a key may occur again
        add(second, VorEntityFactory::createProperty("Driven", axles), VorProperty::VorPUBLIC_INSTANCE);
        add(car.get(), VorEntityFactory::createProperty("Drive", axles), VorProperty::VorPUBLIC_SHARED);
    }

    // The six materials from here on have red at 0.75, 0.5, 0.25, 0.125, 1 and 0.375. No two
    // agree, so one that lands on the wrong node can be told by its colour.
    const auto steel = material(0.75f, VorAttrib::VorSHARED);
    hatch(*steel);
    body->setMaterial(steel);
    light(*car);
    axle->setMaterial(material(0.5f, VorAttrib::VorSHARED));
    second->setMaterial(material(0.25f, VorAttrib::VorINSTANCE));
    const auto named = material(0.125f, VorAttrib::VorSHARED);
    named->setName("rubber");
    add(named.get(), VorEntityFactory::createProperty("Grip", 3), VorProperty::VorPUBLIC_SHARED);
    wheel->setMaterial(named);
    body->addAttrib(texture());
    body->setTransform(VorEntityFactory::createTransform());

    // The square that part() put into level 0. It has index 0, as the lines join that level only
    // later.
    VorShape* skin = nullptr;
    body->getPolyShape(skin, 0, 0);
    skin->setMaterial(material(1, VorAttrib::VorINHERITED));
    const auto wood = texture();
    const float scale[] = {2, 3}, translation[] = {0.5f, 0.25f};
    wood->setScale(scale);
    wood->setRotation(0.5f);
    wood->setTranslation(translation);
    skin->setTexImage(wood);
    body->addPolyShape(square(2), 1);
    const VorEntityPtr<VorLineStripSet> edge =
        VorEntityFactory::createLineStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE);
    float line[] = {0, 0, 0, 1, 2, 3};
    edge->addPrim(line, 2);
    edge->setDrawStyle(VorLineStripSet::VorDASHED, 2);
    body->addPolyShape(edge, 0);

    const VorEntityPtr<VorBoxSet> boxes = VorEntityFactory::createBoxSet();
    // One box: three numbers for its origin and nine for its three edges, which are 1, 2 and 3
    // long along x, y and z.
    float origin[] = {1, 2, 3}, edges[] = {1, 0, 0, 0, 2, 0, 0, 0, 3};
    boxes->addSet(origin, 3, edges, 9, nullptr, 0);
    boxes->setMaterial(material(0.375f, VorAttrib::VorINHERITED));
    body->addPrimShape(boxes, 0);

    wheel->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "item-7");
    second->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "place-2");
    wheel->setMassUnits(VorUnitHierarchy::VorKILOGRAMS);
    wheel->setMass(12.5, VorUnitHierarchy::VorDETERMINATION_CAD);
    wheel->setIsComponent(1);
    // The comma, the space and the equals sign belong to the name and must not be taken for
    // separators.
    VorReferenceSet* set = VorEntityFactory::getReferenceSetManager()->createReferenceSet(axle, "front, a=b");
    set->add(wheel);
    set->setIsModelSet(1);

    VorLayerManager* layers = VorEntityFactory::getLayerManager();
    layers->createLayer(7)->add(body);
    VorLayerFilter* filter = layers->createLayerFilter(car, "outside");
    // Asking for 7 again gives the layer made above and not a second one.
    filter->add(layers->createLayer(7));
    return car;
}

} // namespace models
