/*
 * Collects the closed loops of an outline glyph and gives them back by index. Each loop is stored
 * in the impl's list as curve types, curve indices and flat pairs of coordinates. These loops take
 * precedence over the polygon record when the glyph is asked for triangles.
 */
#include <quill/pmi/VorPMIOutlineGlyph.h>

#include <quill/core/Counts.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/pmi/glyphs/_VorPMIGlyphImpl.h>

using namespace quill;

int VorPMIOutlineGlyph::addOutlineLoop(int outer, int nCurves, const int* curveTypes, const int* curveIndices,
                                       int nVertices, const double* vertices) {
    Call call(this, className, "addOutlineLoop");
    if (call) {
        call.in("outer", outer);
        call.in("nCurves", nCurves);
        call.array("curveTypes", nCurves, curveTypes);
        call.array("curveIndices", nCurves, curveIndices);
        call.in("nVertices", nVertices);
        call.array("vertices", numValues(nVertices, 2), vertices);
    }
    // A loop needs at least one curve and three vertices, and a coordinate count that numValues
    // accepts.
    if (nCurves < 1 || !curveTypes || !curveIndices || nVertices < 3 || !vertices ||
        !numValues(nVertices, 2)) {
        post(VorInfo::VorERROR, "Invalid arguement supplied", lineEnd);
        return call.status(0);
    }
    // The arrays are copied, so the host may release its own after the call. Four vertices are
    // stored as eight doubles.
    _impl->loops.push_back({outer != 0,
                            {curveTypes, curveTypes + nCurves},
                            {curveIndices, curveIndices + nCurves},
                            {vertices, vertices + numValues(nVertices, 2)}});
    return call.status(1);
}

int VorPMIOutlineGlyph::getOutlineLoop(int iLoop, int& outer, int& nCurves, int*& curveTypes,
                                       int*& curveIndices, int& nVertices, double*& vertices) const {
    // Counts doubles for the journal, where nVertices counts points. It is declared before call
    // and so outlives it.
    int coordinates = 0;
    Call call(this, className, "getOutlineLoop");
    if (call) {
        call.in("iLoop", iLoop);
        call.out("outer", outer);
        call.out("nCurves", nCurves);
        call.outArray("curveTypes", &nCurves, &curveTypes);
        call.outArray("curveIndices", &nCurves, &curveIndices);
        call.out("nVertices", nVertices);
        call.outArray("vertices", &coordinates, &vertices);
    }
    if (iLoop < 0 || iLoop >= int(_impl->loops.size())) {
        post(VorInfo::VorERROR, "No outlineLoop to obtain", lineEnd);
        return call.status(0);
    }
    // The host gets pointers into the glyph's own vectors, not copies: it must not release them,
    // they end with the glyph, and writing through them changes the loop.
    _VorPMIGlyphImpl::OutlineLoop& loop = _impl->loops[std::size_t(iLoop)];
    outer = loop.outer;
    nCurves = int(loop.curveTypes.size());
    curveTypes = loop.curveTypes.data();
    curveIndices = loop.curveIndices.data();
    coordinates = int(loop.vertices.size());
    nVertices = coordinates / 2;
    vertices = loop.vertices.data();
    return call.status(1);
}

int VorPMIOutlineGlyph::numOutlineLoops(int& nLoops) const {
    Call call(this, className, "numOutlineLoops");
    if (call) call.out("nLoops", nLoops);
    nLoops = int(_impl->loops.size());
    return call.status(1);
}
