/*
 * Stores a B-rep together with its materials and tells which material a face has; read() has to
 * follow write() field by field, the base class first and the materials before the indexes that
 * their number bounds.
 */
#include <quill/tarn/precise/JtLibra.h>

#include <quill/tarn/precise/StoredFields.h>

using Jt::Material;

std::uint32_t JtLibra::materialIndex(std::size_t face) const {
    // With two materials and two entries, face 2 has no entry and gets noPalette, as does an entry
    // of 2 or more.
    return face < materialOfFace.size() && materialOfFace[face] < materials.size() ? materialOfFace[face]
                                                                                   : JtAttribute::noPalette;
}

void JtLibra::write(Jt::GeometryWriter& out) const {
    JtBrep::write(out);
    Jt::transferList(out, materials, [&](const Jt::SharedPtr<Material>& m) {
        out(m->ambientColor()), out(m->diffuseColor()), out(m->specularColor()), out(m->emissionColor());
        out(m->shininess());
    });
    Jt::transferList(out, materialOfFace,
                     [&](std::uint32_t index) { Jt::transferIndex(out, index, materials.size()); });
}

void JtLibra::read(Jt::GeometryReader& in) {
    JtBrep::read(in);
    Jt::transferList(in, materials, [&](Jt::SharedPtr<Material>& m) {
        m = Jt::make<Material>();
        // The setters stand in the order in which write() puts the colours. The pointer is good
        // for the call alone, as the vector is a temporary.
        for (const auto set : {&Material::setAmbientColor, &Material::setDiffuseColor,
                               &Material::setSpecularColor, &Material::setEmissionColor})
            (m.get()->*set)(in.get<JtVec4f>().data());
        m->setShininess(in.get<float>());
    });
    Jt::transferList(in, materialOfFace,
                     [&](std::uint32_t& index) { Jt::transferIndex(in, index, materials.size()); });
}
