/*
 * The text grows depth first: node() writes a line for the node, then its attributes, then the
 * geometry of a part or the children of an assembly, each level two blanks deeper. Arrays that
 * getters allocate pass through numbers(), which prints and frees them. Properties and attributes
 * are sorted through multisets, while children, shapes and layers keep their order. Layers,
 * filters and reference sets come from managers outside the model, so two texts compare well only
 * while those hold matching entries.
 */
#pragma once

#include <quill/quill.h>

#include <set>
#include <sstream>
#include <string>

// A model as text, read through the getters that a host has. What an export says about itself is left out,
// and so is the order of what a file keeps in different places: the properties and attributes of a node and
// those of its occurrence.

namespace describe {

inline std::string text(const VorString& from) {
    std::ostringstream out;
    out << from;
    return out.str();
}

// A multiset runs in sorted order and keeps equal texts, so "b", "a", "b" gives "abb": order is
// lost, but a duplicate that goes missing still shows.
inline std::string join(const std::multiset<std::string>& texts) {
    std::string out;
    for (const std::string& text : texts) out += text;
    return out;
}

/// The first numbers of an array that a getter made; it is gone then.
template <class T> std::string numbers(T* made, int count) {
    // A null array gives an empty text. Otherwise the array must hold at least count values, since
    // its length is not known here. The stream keeps six significant digits, so 1, 0, 0.5 becomes
    // "1 0 0.5" and smaller differences vanish.
    std::ostringstream out;
    for (int i = 0; made && i < count; ++i) out << (i ? " " : "") << made[i];
    if (made) VorEntityFactory::deleteMemory(static_cast<void*>(made));
    return out.str();
}

inline std::string property(const VorProperty& property) {
    VorString key, value;
    int number = 0;
    float real = 0;
    short date[6];
    std::ostringstream out;
    // The getters are tried in turn and the first that accepts decides the type, also filling the
    // key. Quotes and the final f keep types apart: '5' is a string, 5 an integer, 5f a float.
    if (property.getInternal(key, value))
        out << "'" << text(value) << "'";
    else if (property.getInternal(key, number))
        out << number;
    else if (property.getInternal(key, real))
        out << real << "f";
    else if (property.getInternal(key, date[0], date[1], date[2], date[3], date[4], date[5]))
        for (short part : date) out << part << ".";
    // The key is known only after the value was read, so the filter comes this late. It matches
    // beginnings, so longer keys that start with one of these go too. The empty text returned adds
    // nothing to the joined result.
    for (const char* own : {"Translation Date", "AdvCompress", "LODLabel", "JT_PROP_ORIGINATING_BREPTYPE",
                            "JT_PMI_CONTENT_HINT", "BSphereCoverageFractionMax", "_nTrisLODs", "Chordal",
                            "Angular", "SegLength"})
        if (text(key).starts_with(own)) return {};
    VorProperty::Visibility visibility{};
    property.getVisibility(visibility);
    return " " + text(key) + "/" + std::to_string(visibility) + "=" + out.str();
}

template <class Holder> std::string properties(const Holder& holder) {
    std::multiset<std::string> all;
    int count = 0;
    holder.numProps(count);
    VorString key;
    VorProperty* found = nullptr;
    for (int i = 0; i < count; ++i)
        if (holder.getProp(i, key, found)) all.insert(property(*found));
    return join(all);
}

inline std::string material(const VorMaterial& material) {
    // A colour that its getter leaves null prints as nothing between the bars, which differs from
    // a colour of zeros.
    float *a = nullptr, *d = nullptr, *s = nullptr, *e = nullptr, shininess = 0;
    material.getAmbientColor(a);
    material.getDiffuseColor(d);
    material.getSpecularColor(s);
    material.getEmissionColor(e);
    material.getShininess(shininess);
    std::ostringstream out;
    out << " [" << numbers(a, 4) << " | " << numbers(d, 4) << " | " << numbers(s, 4) << " | " << numbers(e, 4)
        << " | " << shininess << "]";
    VorCrosshatchPattern* pattern = nullptr;
    VorCrosshatchGroup* group = nullptr;
    VorString name;
    float angle = 0;
    // The getter may succeed and still give a null pattern, hence the extra test before it is
    // used. Only the first group is described.
    if (material.getPattern(pattern) && pattern && pattern->getName(name) && pattern->getGroup(0, group) &&
        group->getAngle(angle))
        out << " hatched '" << text(name) << "' " << angle << " " << group->numLines();
    return out.str();
}

inline std::string light(const VorLight& light) {
    float *ambient = nullptr, *diffuse = nullptr, *specular = nullptr, *vector = nullptr, brightness = 0;
    light.getAmbientColor(ambient);
    light.getDiffuseColor(diffuse);
    light.getSpecularColor(specular);
    light.getBrightness(brightness);
    std::ostringstream out;
    out << " [" << numbers(ambient, 4) << " | " << numbers(diffuse, 4) << " | " << numbers(specular, 4)
        << " | " << brightness << "]";
    // A direction has three numbers, a position four. Whatever is not an infinite light is cast to
    // a point light without a check, so a further kind of light needs its own branch before this.
    if (light.isOfType(VorEntity::VorINFINITELIGHT)) {
        static_cast<const VorInfiniteLight&>(light).getDirection(vector);
        return out.str() + " from " + numbers(vector, 3);
    }
    const auto& point = static_cast<const VorPointLight&>(light);
    int intensity = 0;
    float angle = 0;
    point.getPosition(vector);
    point.getAngle(angle);
    point.getSpotIntensity(intensity);
    out << " at " << numbers(vector, 4) << " spot " << angle << " " << intensity;
    return out.str();
}

inline std::string texture(const VorTexImage& texture) {
    VorTexImage::VorTexType type{};
    texture.getTextureType(type);
    VorString file;
    texture.getImageFileName(file);
    // Held until the function returns, because the pixels are read at the very end through a
    // pointer obtained from it. Unlike the arrays below, that pointer is not freed here.
    const VorEntityPtr<VorTexImageDescription> image = VorEntityFactory::createTexImageDescription();
    int dimensions = 0, x = 0, y = 0, z = 0;
    void* pixels = nullptr;
    if (texture.getImageData(image)) {
        image->getImageDimensions(dimensions, x, y, z);
        image->getImageDataPtr(0, pixels);
    }
    float *scale = nullptr, *translation = nullptr, *matrix = nullptr, rotation = 0;
    texture.getScale(scale);
    texture.getTranslation(translation);
    texture.getRotation(rotation);
    texture.getMatrix(matrix);
    std::ostringstream out;
    out << " scaled " << numbers(scale, 2) << " turned " << rotation << " moved " << numbers(translation, 2)
        << " [" << numbers(matrix, 16) << "]";
    out << " type " << type << " '" << text(file) << "' " << x << "x" << y;
    // The first four bytes stand for the whole image, so it must have at least four. The cast to
    // int prints a byte of 65 as 65 and not as the letter A. Without image data the size reads 0x0
    // and no bytes follow.
    for (int i = 0; pixels && i < 4; ++i) out << " " << int(static_cast<unsigned char*>(pixels)[i]);
    return out.str();
}

inline std::string attribute(VorAttrib& attribute) {
    std::string out =
        text(attribute.typeIDName()) + " '" + text(attribute.name()) + "'" + properties(attribute);
    if (attribute.isOfType(VorEntity::VorMATERIAL)) out += material(static_cast<VorMaterial&>(attribute));
    if (attribute.isOfType(VorEntity::VorTEXIMAGE)) out += texture(static_cast<VorTexImage&>(attribute));
    // Asks for the subtype, since light() itself tells the kinds of light apart.
    if (attribute.isOfSubType(VorEntity::VorLIGHT)) out += light(static_cast<VorLight&>(attribute));
    if (attribute.isOfType(VorEntity::VorSHADEREFFECTS)) {
        int channel = 0;
        float reflectivity = 0;
        static_cast<VorShaderEffects&>(attribute).getEnvMap(channel, reflectivity);
        out += " surroundings " + std::to_string(channel) + " " + std::to_string(reflectivity);
    }
    if (attribute.isOfType(VorEntity::VorTRANSFORM)) {
        double* elements = nullptr;
        static_cast<VorTransform&>(attribute).getTElements(elements);
        out += " [" + numbers(elements, 16) + "]";
    }
    return out;
}

template <class Holder> std::string attributes(const Holder& holder, const std::string& indent) {
    std::multiset<std::string> all;
    VorAttrib* found = nullptr;
    // There is no count to ask for: the first index that getAttrib refuses ends the list.
    for (int i = 0; holder.getAttrib(i, found, VorEntity::VorATTRIB); ++i)
        all.insert(indent + "  has " + attribute(*found) + "\n");
    return join(all);
}

inline std::string shape(const VorShape& shape, const std::string& indent) {
    std::ostringstream out;
    out << text(shape.typeIDName()) << " of " << shape.numOfSets() << ":";
    for (int i = 0; i < shape.numOfSets(); ++i) {
        float *verts = nullptr, *norms = nullptr, *colors = nullptr, *coords = nullptr;
        int nv = 0, nn = 0, nc = 0, nt = 0;
        // The counts are in vertices, normals, colours and texture coordinates, not in floats.
        // Four vertices with texture coordinates print 12 and 8 numbers.
        shape.getInternal(verts, nv, norms, nn, colors, nc, coords, nt, i);
        out << " (" << numbers(verts, 3 * nv) << "; " << numbers(norms, 3 * nn) << "; "
            << numbers(colors, 3 * nc) << "; " << numbers(coords, 2 * nt) << ")";
    }
    return out.str() + "\n" + attributes(shape, indent);
}

inline std::string geometry(VorPart& part, const std::string& indent) {
    std::string out;
    for (int lod = 0; lod < part.numPolyLODs(); ++lod)
        for (int i = 0; i < part.numPolyShapes(lod); ++i) {
            VorShape* found = nullptr;
            part.getPolyShape(found, lod, i);
            out += indent + "level " + std::to_string(lod) + " " + shape(*found, indent);
        }
    // Primitives come after all polygon shapes, with levels counted from 0 again. Type, number of
    // sets and material are written, but no dimensions.
    for (int lod = 0; lod < part.numPrimLODs(); ++lod)
        for (int i = 0; i < part.numPrimShapes(lod); ++i) {
            VorPrim* found = nullptr;
            part.getPrimShape(found, lod, i);
            VorMaterial* look = nullptr;
            found->getMaterial(look);
            out += indent + "level " + std::to_string(lod) + " " + text(found->typeIDName()) + " of " +
                   std::to_string(found->numOfSets()) + (look ? material(*look) : "") + "\n";
        }
    return out;
}

inline std::string layers(const VorHierarchy& node) {
    std::string out;
    const VorLayerManager* manager = VorEntityFactory::getLayerManager();
    // A missing manager ends both loops at once. The id is printed rather than the index, so the
    // text doesn't depend on where a layer stands in the manager, apart from the order of several.
    for (int i = 0, id = 0, at = 0; manager && i < manager->numLayers(); ++i) {
        const VorLayer* layer = manager->layer(i);
        if (layer->find(const_cast<VorHierarchy*>(&node), at, 0) && layer->getId(id))
            out += " layer " + std::to_string(id);
    }
    // A filter is matched by the address of its node, so it shows on that very node and not on a
    // copy with the same name.
    for (int i = 0; manager && i < manager->numLayerFilters(); ++i)
        if (const VorLayerFilter* filter = manager->layerFilter(i); filter->node() == &node)
            out += " filter " + text(filter->name()) + " of " + std::to_string(filter->numLayers());
    return out;
}

inline std::string referenceSets(VorAssembly& assembly) {
    std::string out;
    VorReferenceSetManager* manager = VorEntityFactory::getReferenceSetManager();
    for (int i = 0; i < manager->numReferenceSets(&assembly); ++i) {
        const VorReferenceSet& set = *manager->getReferenceSet(i, &assembly);
        out += " set '" + text(set.name()) + (set.isModelSet() ? "' of the model:" : "':");
        VorPart* part = nullptr;
        VorReferenceSet::DataHint hint{};
        // member() returning false ends the set. Members are named with their hint in the order of
        // the set, unsorted.
        for (int m = 0; set.member(m, part, hint); ++m)
            out += " " + text(part->name()) + "/" + std::to_string(hint);
    }
    return out;
}

/// What other systems know the node by
inline std::string identity(const VorHierarchy& node) {
    std::string out;
    VorString id;
    // Steps through the enum as numbers, so a type outside these two ends is not seen. Types for
    // which the node has no id add nothing.
    for (int type = VorHierarchy::VorITEM_REFID_PDM; type <= VorHierarchy::VorINST_CSID_MEMBER; ++type)
        if (type != VorHierarchy::VorITEM_REFID_NAME &&
            node.getReferenceId(VorHierarchy::VorRefIdType(type), id))
            out += " known as " + text(id) + "/" + std::to_string(type);
    return out;
}

inline std::string node(VorHierarchy& node, const std::string& indent = "") {
    int id = 0;
    node.getId(id);
    std::string out = indent + text(node.typeIDName()) + " '" + text(node.name()) + "' " +
                      std::to_string(node.version()) + " #" + std::to_string(id) + properties(node) +
                      identity(node) + layers(node) + "\n" + attributes(node, indent);
    const std::string below = indent + "  ";
    // An instance only names its original, whose content is described where the original itself
    // stands. It must leave here, because the casts below take the node for a part or an assembly.
    if (node.isOfType(VorEntity::VorINSTANCE))
        return out + below + "of '" + text(static_cast<VorInstance&>(node).original()->name()) + "'\n";
    VorUnits units{};
    static_cast<VorUnitHierarchy&>(node).getUnits(units);
    double mass = 0;
    static_cast<VorUnitHierarchy&>(node).getMass(mass, VorUnitHierarchy::VorDETERMINATION_CAD);
    out += below + "units " + std::to_string(units) + " mass " + std::to_string(mass) +
           (static_cast<VorUnitHierarchy&>(node).isComponent() ? " component\n" : "\n");
    if (node.isOfType(VorEntity::VorPART)) return out + geometry(static_cast<VorPart&>(node), below);
    auto& assembly = static_cast<VorAssembly&>(node);
    out += below + "sets:" + referenceSets(assembly) + "\n";
    // The parameter hides the function of the same name, so the recursive call has to be
    // qualified. A root without indent puts its children at two blanks and their children at four.
    for (int i = 0; i < assembly.numChildren(); ++i) out += describe::node(*assembly.child(i), below);
    return out;
}

} // namespace describe
