#include <quill/JtBrep/conversion/BodyConversion.h>

#include <quill/JtBrep/geometry/Boxes.h>
#include <quill/JtBrep/geometry/UlpGeometry.h>

namespace quill {

using namespace Jt;

JtBox3d BodyConversion::box() {
    for (Index f = 0; f < _faces.size(); ++f) close(f);
    JtBox3d faces, edges;
    const auto extend = [](JtBox3d& box, const JtBox3d& by) {
        if (std::isfinite(by.diagonal())) box.extend(by);
    };
    std::vector<bool> seen(_edges.size());
    for (Index f = 0; f < _faces.size(); ++f) try {
            if (_faces[f].failed) continue;
            for (Index l : _faces[f].loops)
                for (Index c : _loops[l].coedges)
                    if (const Index e = _coedges[c].edge; !seen[e]) {
                        seen[e] = true;
                        extend(edges, boxOfEdge(c));
                    }
            if (!isRuled(*_body.faces[f].surface)) extend(faces, boxOfInside(f));
        } catch (const StdException&) { // one without data has no place
        }
    return cutToEdges(faces, edges);
}

JtBox3d BodyConversion::boxOfEdge(Index c) {
    const Edge& edge = _edges[_coedges[c].edge];
    if (edge.curve) return boxOf(*edge.curve, edge.from, edge.to);
    JtBox3d box;
    for (int i = 0, n = samplesOf(c); i <= n; ++i) box.extend(pointOf(c, double(i) / n));
    return box;
}

/// Of the surface over the parameters of the loops.
JtBox3d BodyConversion::boxOfInside(Index f) {
    UVBox<double> part;
    for (Index l : _faces[f].loops)
        for (Index c : _loops[l].coedges) {
            const Coedge& coedge = _coedges[c];
            const UVBox<double> box = boxOf(*coedge.curve, coedge.from, coedge.to);
            part.extend({box.min + coedge.shift, box.max + coedge.shift});
        }
    return boxOf(*_body.faces[f].surface, cutToSurface(f, part));
}

} // namespace quill

JtBox3d Jt::boxOf(const TrimmedBody& body) { return quill::BodyConversion(body).box(); }
