#pragma once

#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/precise/JtBrep.h>

/// The older light form of precise geometry: faces with their materials. An import makes the newer form of
/// it, and no export writes it.
class JtLibra : public JtBrep {
  public:
    JT_TYPE(JtLibra, JtBrep)
    static Jt::SharedPtr<JtLibra> partLibra(const KivPartNode* node);

    Jt::SharedPtrVec<Jt::Material> materials;  ///< none is null; a file keeps their colours and shininess
    std::vector<std::uint32_t> materialOfFace; ///< by face tag; may be shorter
    std::uint32_t materialIndex(std::size_t face) const; ///< JtAttribute::noPalette for none

    void write(Jt::GeometryWriter& out) const;
    void read(Jt::GeometryReader& in); ///< into an empty one; raises unless all is sound
};
