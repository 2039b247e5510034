#pragma once

#include <quill/JtBrep/conversion/BodyMesher.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>
#include <quill/tarn/precise/JtBrep.h>

#include <unordered_map>

/// Meshes the faces of a B-rep; the face group of a face is its tag. Each call answers false, with the error
/// state set, when no face gave a triangle. Faces that gave none stand in badFaces() either way.
///
/// The B-rep is converted for its first mesh. Further ones cost less, as long as it stays the same.
class JtBrepTessellator : public Jt::RefCounted {
  public:
    void setBrep(const Jt::SharedPtr<JtBrep>& brep);
    const Jt::SharedPtr<JtBrep>& brep() const { return _brep; }

    bool tessellate(const JtBrepTessParams& params, JtTriStripSet* set);
    bool tessellate(const JtBrepFace* face, const JtBrepTessParams& params, JtTriStripSet* set);
    /// Set k gets the faces of slot k, and is null without any; those of slot -1 come in a set after the
    /// slots. `sets` comes in with one set, whose bindings all get.
    bool tessellate(const JtBrepTessParams& params, const Jt::SharedPtrVec<Jt::Material>& slots,
                    const JtVec<int>& slotOfFace, Jt::SharedPtrVec<JtTriStripSet>& sets);

    /// For who makes meshes ahead of their time: setBrep() finds them, until they are forgotten.
    const Jt::SharedPtr<Jt::BodyMesher>& meshesOf(const Jt::SharedPtr<JtBrep>& brep);
    /// The B-rep's geometryBox(), for who is going to mesh it: both take one conversion.
    JtBox3d boxOf(const Jt::SharedPtr<JtBrep>& brep);
    void forgetMeshes();

    const std::vector<std::uint32_t>& badFaces() const { return _badFaces; }

  private:
    bool run(const JtBrepFace* only, const JtBrepTessParams& params, JtTriStripSet* set);

    Jt::SharedPtr<JtBrep> _brep;
    Jt::SharedPtr<Jt::BodyMesher> _meshes;
    std::unordered_map<Jt::SharedPtr<JtBrep>, Jt::SharedPtr<Jt::BodyMesher>> _ahead;
    std::vector<std::uint32_t> _badFaces;
};

/// Closes small holes, for coarse levels of detail.
class JtBrepSimplifier : public Jt::RefCounted {
  public:
    // A hole goes when it is no wider than this part of the body's diagonal: one with walls, one in a sheet.
    void setSolidHoleFraction(double fraction) { _solidFraction = fraction; }
    void setSheetHoleFraction(double fraction) { _sheetFraction = fraction; }

    /// A copy without those holes and their walls; all tags stay.
    bool apply(const JtBrep* brep, Jt::SharedPtr<JtBrep>& out) const;

  private:
    double _solidFraction = 0, _sheetFraction = 0;
};

/// Samples a curve. A test of 0 is off.
class JtBrepXYZCurveTessellator : public Jt::RefCounted {
  public:
    void setChordalTest(double tolerance) { _chordal = tolerance; }
    void setAngularTest(double radians) { _angular = radians; }
    void setRefSpline(const Jt::SharedPtr<JtBrepXYZCurve>& curve) { _curve = curve; }

    bool tessellate();
    const JtVec<JtVec3d>& getSpatialPoints() const { return _points; }
    const JtVec<double>& getParamPoints() const { return _params; }

  private:
    double _chordal = 0, _angular = 0;
    Jt::SharedPtr<JtBrepXYZCurve> _curve;
    JtVec<JtVec3d> _points;
    JtVec<double> _params;
};
