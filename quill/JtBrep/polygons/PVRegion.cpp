/*
 * Triangulates a flat region by the quick monotone sweep, and when that fails, builds polygons
 * from the loops and has them triangulated as contours. Both ways answer in strips of loop and
 * point numbers.
 */
#include <quill/JtBrep/polygons/PVRegion.h>

#include <quill/JtBrep/polygons/PVTriangulate.h>

void pvTriangulateRegion(const PVLoops<double>& loops, std::vector<std::uint32_t>& ends,
                         std::vector<PVLoopPoint>& references) {
    if (pvMonotoneTriangulateModes(loops, 2, false, ends, references)) return;

    JtParaTessCntxThread context;
    std::vector<Jt::SharedPtr<PVPolygon<double>>> polygons;
    for (std::uint32_t l = 0; l < loops.size(); ++l) {
        const auto polygon = Jt::make<PVPolygon<double>>(l > 0);
        for (std::uint32_t i = 0; i < loops[l].size(); ++i) {
            PVVertex<double> vertex;
            vertex.param = loops[l][i];
            // The plane is lifted to z = 0 with unit derivatives, so that params and positions
            // measure the same lengths.
            vertex.position = {vertex.param[0], vertex.param[1], 0.0};
            vertex.normal = {0, 0, 1};
            vertex.derivU = {1, 0, 0};
            vertex.derivV = {0, 1, 0};
            // Travels with the vertex when fixOrientation reverses the order, so the result can
            // still name the caller's points.
            vertex.sourceRef = {std::int32_t(l), i, 0};
            polygon->addVertex(vertex);
        }
        polygon->fixOrientation();
        polygons.push_back(polygon);
    }
    pvTriangulateContours(polygons, context);
    ends = context.output.ends;
    // The failed sweep may have left part of its output here.
    references.clear();
    for (std::uint32_t index : context.output.indices) {
        const PVSourceRef& source = context.output.sourceRefs[index];
        references.push_back({std::uint32_t(source.id), source.first});
    }
}
