#pragma once

#include <quill/JtBrep/primitives/AecPrimitive.h>

#include <array>

namespace Jt {

/// The numbers of a kind, in the order of its constructor; the rest are 0.
using PrimValues = std::array<double, 7>;

/// A primitive that is a frame and a few numbers. How many those are, and its topology, stand in a table.
class AnalyticPrimitive : public AecPrimitive<double> {
  public:
    const PrimFrame frame;
    const bool capped; ///< whether both ends are faces

    virtual PrimValues values() const = 0;

    PrimKind kind() const final { return _kind; }
    bool isEqual(const AecPrimitive& other) const final;

    unsigned numFaces() const final;
    unsigned numLoops() const final;
    unsigned numCoedges() const final;
    unsigned numEdges() const final;
    unsigned numFaceLoops(unsigned face) const final;
    unsigned numLoopCoedges(unsigned face, unsigned loop) const final;
    unsigned coedgeIndex(unsigned face, unsigned loop, unsigned coedge) const final;
    unsigned coedgeEdge(unsigned face, unsigned loop, unsigned coedge) const final;
    bool isCoedgeReversed(unsigned face, unsigned loop, unsigned coedge) const final;

    void write(JtBaseDataStream& stream) const final;

  protected:
    /// Raises unless the frame is valid and the kind finds its values sound.
    AnalyticPrimitive(PrimKind kind, const PrimFrame& frame, bool capped, bool sound);

  private:
    PrimKind _kind;
};

struct PrimTopology;

struct AnalyticKind {
    PrimKind kind;
    unsigned numValues;
    bool hasCaps;
    const PrimTopology& topology;
    PrimitivePtr (*make)(const PrimFrame& frame, const PrimValues& values, bool capped);
};
const AnalyticKind* findAnalyticKind(PrimKind kind); ///< null for the others

} // namespace Jt
