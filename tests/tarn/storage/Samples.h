/*
 * Builds sample models in code and takes them to bytes and back. The smaller builders make a strip
 * mesh, a transform and a texture, and everything() joins them with the other nodes, attributes
 * and properties into one partition. saved() and opened() go through a storage location in memory,
 * so they need no file. Tests rely on details of the model, such as the order of its shapes, the
 * numbers of parents and the one value set in the vertex field.
 */
#pragma once

#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/precise/JtBrep.h>
#include <quill/tarn/storage/JtPartition.h>

#include <cmath>

// Models that hold one of everything a file keeps.

namespace samples {

using Jt::make;
using Jt::SharedPtr;

/// Strips of a bent surface, one a row; every third row in a face group of its own.
inline SharedPtr<JtTriStripSet> surface(unsigned rows, unsigned columns, std::uint64_t bindings = 0xA) {
    const auto set = make<JtTriStripSet>(bindings);
    const auto mesh = set->topoMesh();
    // There are (rows + 1) * (columns + 1) vertices, row by row; neighbouring strips share the row
    // between them.
    std::vector<float> points, normals;
    for (unsigned r = 0; r <= rows; ++r)
        for (unsigned c = 0; c <= columns; ++c) {
            const float x = float(r) * 0.1f, y = float(c) * 0.1f;
            points.insert(points.end(), {x, y, std::sin(x) * std::cos(y)});
            normals.insert(normals.end(), {-std::cos(x) * 0.5f, std::sin(y) * 0.5f, 0.7f});
        }
    unsigned first = 0;
    mesh->vtxRecPool()->addVtxRecords(unsigned(points.size() / 3), first, points.data(), normals.data());
    for (unsigned r = 0; r < rows; ++r) {
        std::vector<unsigned> strip;
        for (unsigned c = 0; c <= columns; ++c)
            for (unsigned side : {0u, 1u}) strip.push_back((r + side) * (columns + 1) + c);
        const unsigned ends[] = {0, unsigned(strip.size())};
        // Each call adds one strip, from 0 to the end of the indices. With r / 3, rows 0 to 2 go
        // into face group 0, rows 3 to 5 into group 1, and ten rows make four groups.
        mesh->addPrimitives(r / 3, 1, ends, strip.data());
    }
    return set;
}

inline SharedPtr<JtXform> moved(double x, double y, double z) {
    // A quarter turn about z, with the shift in the last row: the x axis becomes y, and y becomes
    // minus x.
    const double rows[] = {0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, x, y, z, 1};
    const auto xform = make<JtXform>();
    xform->setMatrix(rows);
    return xform;
}

inline SharedPtr<Jt::TexImage> texture() {
    std::vector<unsigned char> pixels(4 * 4 * 3);
    // The largest value is 47 * 5 = 235, so all 48 bytes differ and a swapped or shifted pixel is
    // noticed.
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = static_cast<unsigned char>(i * 5);
    JtImageDescriptor image;
    image.format = 1;
    image.dataType = 3;
    image.dimensions = 2;
    image.xSize = image.ySize = 4;
    image.levels[0] = pixels.data();
    const auto texture = make<Jt::TexImage>(2);
    texture->setImageData(image);
    texture->setImageLocation(make<JtFSStorageLocation>(JtString("wood.png")));
    texture->setWrapMode(1, 2, 3);
    return texture;
}

/// A part under two instances, with every kind of node, attribute, atom and heavy data in it or beside it.
inline SharedPtr<JtPartition> everything() {
    const auto partition = make<JtPartition>();
    const auto assembly = make<KivMetaDataNode>();
    partition->appendChild(assembly);
    // Characters outside ASCII, one of them beyond 16 bits, to test the text encoding.
    partition->infoSegment().insert("Author", "Zoë 𝄞");
    partition->addProp(Jt::jtPropName, make<JtStringPropAtom>("top.asm;1;1:"));

    const auto part = make<KivPartNode>(99);
    part->addProp(Jt::jtPropName, make<JtStringPropAtom>("bolt.part;1;2:"));
    part->addProperty("Volume::", make<JtFloat32PropAtom>(0.0f), true);
    // Equal to the volume above when compared as a number; only the sign bit tells whether it was
    // kept.
    part->addProperty("Mass::", make<JtFloat32PropAtom>(-0.0f), true);
    part->addProperty("Count", make<JtInt32PropAtom>(-7), false);
    part->addProperty("Date", make<KivDatePropAtom>(2024, 1, 29, 23, 59, 58, 5.5f), false);
    part->setBrep(make<JtBrep>());
    part->setSinglePrecision(true);
    for (int i = 0; i < 2; ++i) {
        const auto instance = make<JtInstance>();
        // 1e-300 is too small for a float and would become 0, so it shows whether doubles stay
        // doubles. 0.1 has no exact binary form and shows any rounding.
        instance->appendAttribute(moved(i * 10, 0.1, 1e-300));
        // The same part goes below both instances, which gives it two parents.
        instance->appendChild(part);
        assembly->appendChild(instance);
    }

    const auto levels = make<JtRangeLOD>();
    part->appendChild(levels);
    const auto group = make<JtGroup>();
    levels->appendChild(group);
    const auto strips = surface(10, 20);
    // The strips have to stay the first shape: tests take the first hit of a search for the one
    // with ten strips and the vertex field.
    group->appendChild(strips);
    const auto material = make<Jt::Material>();
    material->setShininess(30);
    material->setFieldFinal(Jt::Material::DIFFUSE_ALPHA, true);
    material->setInhibit(Jt::Material::BUMPINESS, true);
    material->setStdMaterial("{\"a\":1}");
    material->setPaletteIndex(1);
    material->addProp(make<JtStringPropAtom>("NGID"), make<JtStringPropAtom>("1/2"));
    const auto map = make<Jt::PaletteMap>();
    map->setPaletteMap({1, 0xFFFFFFFF, 0xFFFFFFFE, 0});
    strips->appendAttribute(map);
    strips->appendAttribute(material);
    strips->appendAttribute(texture());

    const float corners[] = {0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0};
    const float colors[] = {1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 1, 1};
    const bool flags[] = {true, false, false, true};
    const auto polygons = make<JtPolygonSet>(0x52);
    // The null stands for the normals, which this set goes without; colors and flags follow with
    // one entry for each of the four corners.
    polygons->topoMesh()->addPrimitive(5, 4, corners, nullptr, colors, nullptr, flags);
    const auto lines = make<JtPolylineSet>(0x2);
    lines->topoMesh()->addPrimitive(0, 4, corners);
    lines->appendAttribute(make<JtLineStyle>());
    const auto points = make<JtPointSet>(0x2);
    points->topoMesh()->addPrimitive(0, 4, corners);
    // The list names the base type, since shapes of different classes have no common type to
    // deduce. The empty strip set among them covers a mesh without primitives.
    for (const SharedPtr<JtNode>& shape : std::initializer_list<SharedPtr<JtNode>>{
             polygons, lines, points, make<JtTriStripSet>(0xA), make<JtNullShape>()})
        group->appendChild(shape);

    const auto solids = make<JtAggPrimSet>(0xA);
    solids->add(JtAggPrimSet::SPHERE, {1.f, 2.f, 3.f}, 4, {1.f, 0.f, 0.f});
    solids->add(JtAggPrimSet::CYLINDER, {}, {0.f, 0.f, 5.f}, 2, 0);
    group->appendChild(solids);

    const auto field = make<Jt::AuxVertexField>();
    field->setGUID(JtGUID({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16}));
    // Kind and number of steps are set before the field is bound to its records, and a step is
    // activated only after that. Just step 1 of three is active, so a file has to tell active
    // steps from others.
    field->setKind(Jt::AuxVertexField::tDouble3);
    field->setSteps(3);
    strips->topoMesh()->vtxRecPool()->bindAuxField(field);
    field->activateStep(1);
    // The first of the three doubles of vertex 7; the mesh has 11 * 21 = 231 vertices.
    field->doubles(1)[3 * 7] = 0.1;

    const auto light = make<JtPointLight>();
    light->setAngle(30);
    const auto lights = make<JtLightSet>();
    lights->addLight(light);
    lights->addLight(make<JtInfiniteLight>());
    assembly->appendAttribute(lights);
    assembly->appendAttribute(make<JtShaderEffects>());
    return partition;
}

inline SharedPtr<Jt::ProxyStorageLocation> inMemory() {
    return make<Jt::ProxyStorageLocation>(make<Jt::MemoryByteStream>());
}

inline std::vector<std::uint8_t> bytesOf(const Jt::ProxyStorageLocation& location) {
    return {location.stream()->data(), location.stream()->data() + location.stream()->size()};
}

/// The bytes of the file that a model makes.
inline std::vector<std::uint8_t> saved(JtPartition& partition) {
    const auto place = inMemory();
    // An empty vector means that saving failed; callers check for it or fail when they compare.
    return partition.saveAs(place) ? bytesOf(*place) : std::vector<std::uint8_t>();
}

inline SharedPtr<JtPartition> opened(const std::vector<std::uint8_t>& bytes) {
    const auto stream = make<Jt::MemoryByteStream>();
    stream->setData(bytes.data(), bytes.size());
    SharedPtr<JtPartition> partition;
    // Cleared so that an error found afterwards comes from this opening and not from an earlier
    // one.
    JtErrorState::clearError();
    JtPartition::openPartition(make<Jt::ProxyStorageLocation>(stream), nullptr, partition);
    return partition;
}

} // namespace samples
