/*
 * Walks a partition and reads what its nodes offer, folding most results into one sum. useAll()
 * gathers the nodes with a search traverser, then takes properties, attributes, part data and
 * shape geometry node by node, and asks the partition for its totals last; usePrimitives() serves
 * the AEC shapes. Exceptions pass on to the caller, except a StdException from a single primitive.
 */
#pragma once

#include "Samples.h"

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/precise/AecShape.h>

namespace samples {

inline double usePrimitives(Jt::AecShape& shape) {
    if (!shape.primitiveData().ensure()) return 0;
    Jt::PrimTessWorkspace workspace;
    Jt::PrimTessMesh mesh;
    // The try block is the whole loop body, so a primitive that throws is skipped and the next
    // handle still gets its turn.
    for (const std::uint32_t handle : shape.allPrimitives()) try {
            shape.getPrimitive(handle)->tessellate(0, 0, workspace, mesh);
        } catch (const Jt::StdException&) { // some can be stored, but not meshed
        }
    return mesh.numVertices();
}

/// Asks for everything below a node, as a host would. What can't be had is an error, nothing else.
inline double useAll(JtPartition& partition) {
    double sum = 0;
    JtSearchTraverser search;
    search.traverse(&partition);
    for (JtNode* node : search.hits()) {
        sum += node->numParents() + node->bBoxRaw().diagonal();
        for (const auto& prop : node->props()) sum += double(prop.key->hash() + prop.value->hash());
        for (const auto& attribute : node->attributes()) {
            JtImageDescriptor image;
            if (const auto* texture = Jt::as<Jt::TexImage>(attribute.get());
                texture && texture->getImageData(image))
                for (int level = 0; level < image.numLevels; ++level)
                    for (std::size_t i = 0; image.levels[level] && i < image.levelBytes(level); ++i)
                        sum += static_cast<const unsigned char*>(image.levels[level])[i];
        }
        if (auto* part = Jt::as<KivPartNode>(node))
            sum += part->ensureBrep() + part->ensureXTBrep() + part->ensureFerit() + part->ensurePMI();
        if (auto* primitives = Jt::as<Jt::AecShape>(node)) sum += usePrimitives(*primitives);
        const auto* shape = Jt::as<JtShape>(node);
        if (!shape) continue;
        if (const auto mesh = shape->topoMesh()) {
            const Jt::VertexArrays& records = mesh->vtxRecPool()->arrays();
            // Reads the last coordinate of the vertex, the furthest one an index can reach: index
            // 5 reads coords[17]. The cast widens the index before the product, which could wrap
            // in 32 bits.
            for (unsigned index : mesh->prims().indices) sum += records.coords[std::size_t(index) * 3 + 2];
            for (const auto& field : mesh->vtxRecPool()->auxFields())
                for (unsigned step = 0; step < field->numSteps(); ++step)
                    for (std::uint8_t byte : field->bytes(step)) sum += byte;
        }
        shape->forEachTriangle([&](const JtVec3f* p, const JtVec3f* n) { sum += p[0][0] + n[0][0]; });
        sum += shape->numPrims() + shape->numVerticesOnPrim(0);
    }
    int low = 0, high = 0;
    partition.numPolygons(low, high);
    partition.update();
    return sum + partition.area();
}

} // namespace samples
