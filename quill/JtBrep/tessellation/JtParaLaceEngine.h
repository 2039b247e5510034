#pragma once

#include <quill/JtBrep/geometry/Surface.h>
#include <quill/JtBrep/tessellation/Creases.h>
#include <quill/JtBrep/tessellation/JtParaTessCntxThread.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>

/// How far diagonals of a face's polygons stray from its surface, measured by the tessellation parameters.
template <class T> class PVPTessEdgeErrFtor : public PVPgonEdgeErrFtor<T> {
  public:
    /// `range` is the part of the parameter plane that stands as the unit square in the polygons.
    PVPTessEdgeErrFtor(const Jt::Surface<T>& surface, const Jt::UVBox<T>& range,
                       const quill::Creases& creases, const JtBrepTessParams& params)
        : _surface(surface), _range(range), _creases(creases), _chordal(params.chordalTol()),
          _length(params.lengthTol()) {}
    void operator()(std::pair<T, T>& result, const PVPolygon<T>& polygon, int i, int j) const override;

  private:
    const Jt::Surface<T>& _surface;
    Jt::UVBox<T> _range;
    const quill::Creases& _creases;
    T _chordal, _length;
};

/// Fills a region of a face with triangles, adding no points. Surfaces that are straight in one direction are
/// swept along the other one; the rest, and what can't be swept, goes to the polygon triangulator. What that
/// gives up is swept all the same, or zipped when it is a sliver.
class JtParaLaceEngine {
  public:
    enum LaceMode { Bilinear, RuledAlongU, RuledAlongV, Flat, Curved }; ///< straight lines run along u or v
    static LaceMode classifySurface(const Jt::Surface<float>& surface);

    using Region = std::vector<Jt::SharedPtr<PVPolygon<float>>>; ///< its boundary first, then its holes

    JtParaLaceEngine(const Jt::Surface<float>& surface, const Jt::UVBox<float>& range,
                     const quill::Creases& creases, const JtBrepTessParams& params)
        : _mode(classifySurface(surface)), _chordal(params.chordalTol()),
          _error(surface, range, creases, params) {}

    enum Result { Failed, Laced, Swept }; ///< Swept: without regard to the surface, though it is curved
    Result lace(const Region& region, JtParaTessCntxThread& context) const;

    /// Whether a grid with inner lines of constant u or v divides the surface's straight lines, as it does
    /// where they twist. A sweep knows nothing of that. Without cells, only a surface that is straight both
    /// ways has lines that the sweep cuts.
    bool cutsRulings(bool linesOfU, bool linesOfV, bool hasCells) const {
        if (_mode == Bilinear) return linesOfU || linesOfV;
        return hasCells && ((linesOfU && _mode == RuledAlongU) || (linesOfV && _mode == RuledAlongV));
    }

  private:
    static bool uncross(const Region& region);
    bool sweep(const Region& region, int mode, JtParaTessCntxThread& context) const; ///< as PVMonotone does
    bool zip(const PVPolygon<float>& polygon, JtParaTessCntxThread& context) const;

    LaceMode _mode;
    float _chordal;
    PVPTessEdgeErrFtor<float> _error;
};
