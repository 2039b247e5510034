#pragma once

#include <quill/JtBrep/UlpBrep.h>
#include <quill/tarn/graph/Shapes.h>

class JtBrep;
class JtXTBrep;

namespace Jt {

class GeometryReader;
class GeometryWriter;

struct UlpMeshOption {
    float angular = 0, chordal = 0;
    int limit = 256;
};

/// How finely light geometry was meant to be shown. It is only kept: meshes are made when they are asked for.
class ParamMesh : public RefCounted {
  public:
    explicit ParamMesh(const UlpMeshOption& option_) : option(option_) {}
    const UlpMeshOption option;
};

/// What a file keeps of a ULP shape.
class UlpData : public JtBase {
  public:
    JT_TYPE(UlpData, JtBase)
    SharedPtr<UlpBrep<float>> brep;
    SharedPtr<ParamMesh> mesh;

    void write(GeometryWriter& out) const;
    void read(GeometryReader& in); ///< raises unless all is sound
};

/// Light precise geometry, which is tessellated where it is shown.
class UlpShape : public JtShape {
  public:
    JT_TYPE(UlpShape, JtShape)

    bool setUlp(const SharedPtr<UlpBrep<float>>& brep, const SharedPtr<ParamMesh>& mesh); ///< false for null
    bool haveUlpBrep() const { return _data.have(); }
    bool ensureUlpBrep() const { return _data.ensure(); }
    bool ensureParamMesh() const { return _data.ensure(); }
    SharedPtr<UlpBrep<float>> ulpBrep() const; ///< null until it was read
    SharedPtr<ParamMesh> paramMesh() const;

    HeavyData& ulpData() { return _data; } ///< for the reader and the writer

  protected:
    void ownBounds(Bounds& bounds, bool withArea) const override;

  private:
    HeavyData _data;
};

namespace GeometryBase {
struct ScaledUlpBrepConvOption {
    float precision = 0.01f; ///< how far free-form geometry may move to get simpler, in millimetres
    bool flag = true;
    double scale = 1; ///< metres a unit of the part

    double tolerance() const { return precision * 1e-3; } ///< in metres
};
} // namespace GeometryBase

/// The light form is in the units of the part. Null when no face could be converted.
class BrepConversion {
  public:
    using Option = GeometryBase::ScaledUlpBrepConvOption;
    static SharedPtr<UlpBrep<float>> GenerateUlpBrep(const JtBrep& brep, const Option& option);
    static SharedPtr<UlpBrep<float>> GenerateUlpBrep(const JtXTBrep& brep, const Option& option);
};

class Utility {
  public:
    static SharedPtr<ParamMesh> GenerateParamMesh(const SharedPtr<UlpBrep<float>>& brep,
                                                  const UlpMeshOption& option);
};

} // namespace Jt
