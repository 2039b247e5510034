#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>
#include <quill/tarn/precise/UlpShape.h>

#include <cstdint>
#include <memory>
#include <vector>

class JtLibra;
class VorEntity;
class VorEntityList;
class VorMaterial;
namespace quill {
struct DisplacedGeometry;
}

/// The light form of a part's precise geometry, and the materials of its faces.
class _VorULP : public Jt::RefCounted {
  public:
    using Brep = Jt::UlpBrep<float>;

    // Each answers 0 when it can't be done, and none raises. `scale`: metres a unit of the part.
    int fromJtBrep(const Jt::SharedPtr<JtBrep>& brep, double scale, double precision, bool flag);
    int fromXTBrep(const Jt::SharedPtr<JtXTBrep>& brep, double scale, double precision, bool flag);
    int fromLibra(const Jt::SharedPtr<JtLibra>& data, double scale, bool flag);
    int fromUlpShape(const Jt::SharedPtr<Jt::UlpShape>& shape, bool readNow = true);
    int setUlpBrep(const Jt::SharedPtr<Brep>& brep);
    void setConvOptions(const JtBox3f& box, double scale, bool flag, double precision);

    Jt::SharedPtr<Brep> ulpBrep() const; ///< read now if it is still in its file; null when it can't be had

    // The palette says for each face which of the materials it has.
    int addMaterial(VorEntity* attribute, unsigned paletteIndex); ///< a copy; 0 for what is no material
    void setPalette(const JtVec<std::uint32_t>& indexOfFace);
    int paletteFromBrepBuckets(const JtBrep* brep, const VorEntityList& buckets);
    int paletteFromXTBrep(const JtXTBrep* brep);
    int paletteFromLibra(const JtLibra* data);
    int paletteFromNodeState(const JtNode* node);

    Jt::SharedPtr<Jt::UlpShape> shapeForFile() const; ///< a node of its own, with palette and materials

    float convPrecision = 0.01f;
    bool convFlag = true;
    Jt::UlpMeshOption meshOption;
    Jt::SharedPtr<Jt::UlpShape> ulpShape;
    Jt::SharedPtrVec<JtAttribute> materials;
    Jt::SharedPtr<Jt::PaletteMap> paletteMap;

    bool isForExport = false; ///< an export has made it, for its files alone
    std::shared_ptr<quill::DisplacedGeometry> displaced;

  private:
    template <class Source, class Box>
    int convert(const Source* source, Box&& box, double scale, double precision, bool flag);
};

namespace quill {

/// One set, in which a face has the group that it had in the B-rep that it came from, with a palette for
/// those groups. 0 and no set on a failure. `failed` are the faces without a triangle.
int tessellateUlpPart(const _VorULP& ulp, const JtBrepTessParams& params, Jt::SharedPtr<JtTriStripSet>& out,
                      std::vector<std::uint32_t>* failed = nullptr);

/// A core material of its own with all that a file says of the material.
Jt::SharedPtr<Jt::Material> writtenCopyOf(VorMaterial& material);
VorEntityPtr<VorMaterial> materialOfInstance(Jt::Material& core); ///< and back, for a shape

} // namespace quill
