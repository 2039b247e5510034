/*
 * Writes a B-rep to a text file as nested blocks, wires first, then regions down to vertices, with
 * a table of totals at the end. print sees to it that the tree exists and is numbered before
 * _printBrep descends through it, since the indices in the text come from that numbering. An
 * absent entity shows as index -1 or as a warning in the log. Things are written wherever they are
 * met, so an edge used by two coedges appears twice.
 */
#include <quill/brep/Dump.h>
#include <quill/brep/topology/_VorBrep.h>

using namespace quill;

namespace {

template <class T> int indexOf(const VorEntityPtr<T>& entity) { return entity ? entity->index() : -1; }

void printVertex(std::ostream& out, const char* which, const VorVertex* given) {
    // An edge without this vertex gets no block for it at all.
    if (!given) return;
    const _VorVertex& vertex = impl(*given);
    out << which << ": {\n number of edges: " << vertex.edges.size() << "\n edge indices:\n";
    for (const _VorEdge* edge : vertex.edges) out << " " << edge->index();
    out << "\n point index: " << indexOf(vertex.point) << "\n";
    if (vertex.point) dump(out, *vertex.point);
    out << "} # end vertex\n";
}

// The caller works out atPole, since that takes the coedge and the face, which an edge alone
// doesn't lead to.
void printEdge(std::ostream& out, const _VorEdge& edge, bool atPole) {
    out << "VorEdge {\n number of Coedges: " << edge.coedges.size() << "\n coedge indices: \n";
    for (const _VorCoedge* coedge : edge.coedges) out << " " << coedge->index();
    out << "\n xyzcurve index: " << indexOf(edge.geometry) << "\n";
    if (edge.geometry)
        dump(out, *edge.geometry);
    else if (!atPole)
        warnOfMissing("edge has no xyz curve.\n");
    printVertex(out, "startVertex", edge.start);
    printVertex(out, "endVertex", edge.end);
    out << "} # end edge\n";
}

void printCoedge(std::ostream& out, const _VorCoedge& coedge, int loop, const _VorFace& face) {
    out << "VorCoedge {\nparent loop: " << loop << "\nedgeIndex: " << indexOf(coedge.used())
        << "\nuvcurveIndex: "
        << (coedge.geometry ? std::to_string(coedge.geometry->index()) : "_uvcurve=NULL")
        << "\ndirection w.r.t edge: " << coedge.direction << "\n";
    coedge.geometry ? dump(out, *coedge.geometry) : warnOfMissing("Coedge has no uv curve.\n");
    // isAtPole samples curve and surface, so it is asked only if the edge has no curve and the
    // answer matters.
    if (coedge.used())
        printEdge(out, impl(*coedge.used()), !impl(*coedge.used()).geometry && isAtPole(coedge, face));
    else
        warnOfMissing("Coedge has no edge.\n");
    out << "} # end coedge\n";
}

void printFace(std::ostream& out, const _VorFace& face, int place) {
    out << "VorFace { " << place << "\nnumber of loops: " << face.loops.size() << "\nloop indices:";
    for (const VorLoop& loop : face.loops) out << " " << loop.index();
    // The cast makes sure that a number is printed. The three fields after it are fixed text and
    // don't depend on the face.
    out << "\nreverse suface normal: " << int(face.reversed)
        << "\nmatIndex: -1\nstartPrim: -1\nendPrim: -1\n";
    face.geometry ? dump(out, *face.geometry) : warnOfMissing("Face has no surface.\n");
    // l is the place within this face, while the loop indices above run through the whole B-rep.
    // If the first face has one loop and the second has two, the second lists indices 1 and 2 but
    // heads its blocks with 0 and 1. Coedges name their parent by this place too.
    for (int l = 0; const VorLoop& loop : face.loops) {
        out << "VorLoop { " << l << "\n";
        for (const VorCoedge& coedge : impl(loop).coedges) printCoedge(out, impl(coedge), l, face);
        out << "} # end loop\n";
        ++l;
    }
    out << "} # end face\n";
}

} // namespace

void _VorBrep::_printBrep(std::ostream& out) const {
    out << "VorBrep {\n";
    for (int w = 0; VorWire & wire : wires()) {
        out << "VorWire { " << w++ << "\n";
        // A wire without a curve still gets its block, so the places of the wires after it don't
        // shift.
        if (VorXYZCurve* curve = nullptr; wire.getCurve(curve) && curve) dump(out, *curve);
        out << "} # end wire\n";
    }
    for (const VorRegion& region : _regions) {
        out << "VorRegion { " << region.index() << "\n";
        for (int s = 0; const VorShell& shell : impl(region).shells) {
            out << "VorShell { " << s++ << "\n";
            // f starts at 0 again in each shell, so a face is found by region, shell and place
            // together.
            for (int f = 0; const VorFace& face : impl(shell).faces) printFace(out, impl(face), f++);
            out << "} # end shell\n";
        }
        out << "} # end region\n";
    }
    out << "} # end brep\n";
}

int VorBrep::print(const VorString& outputFile) {
    Call call(this, className, "print");
    if (call) call.in("outputFile", outputFile);
    _VorBrep& self = impl(*this);
    // An empty name selects a fixed one, relative to the working directory.
    const VorString name = outputFile.isEmpty() ? VorString("VorBrepInfo.out") : outputFile;
    return call.status(dumpToFile("VorBrep::print()\n", name, [&](std::ostream& out) {
        out << "# Vor ascii brep v1.0\n# file: " << name << "\n\n";
        // Asked only when the tree is empty, because the call also makes the core count as out of
        // date.
        if (self._regions.size() == 0) self._ensureTopology(); // else one from a file would seem empty
        // countEntities adds to the totals that it finds, so a second run would count each face
        // twice. The flag prevents that.
        if (!self._counted) self.countEntities();
        self._printBrep(out);
        // Vertices and points are counted as well but have no line in the table.
        const _VorBrep::Counts& n = self._counts;
        out << "\n#------------------------------------\n# Entity "
               "Totals:\n#------------------------------------\n"
            << "# Regions:   " << n.regions << "\n# Shells:    " << n.shells << "\n# Faces:     " << n.faces
            << "\n# Loops:     " << n.loops << "\n# Coedges:   " << n.coedges << "\n# Edges:     " << n.edges
            << "\n# Surfaces:  " << n.surfaces << "\n# UVCurves:  " << n.uvCurves
            << "\n# XYZCurves: " << n.xyzCurves << "\n# Wires:     " << n.wires << "\n\n";
    }));
}
