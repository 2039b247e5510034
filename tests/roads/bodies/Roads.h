#pragma once

#include "AsXT.h"

#include <brep/Meshes.h>

#include <cstdio>

// The roads from a body to its triangles, and whether these are right. All but the first two need the kernel.
namespace drawn {

using Shapes = VorEntityPtr<VorEntityList>;

/// What a call makes that answers through its last argument
template <class F> Shapes listFrom(F&& call) {
    VorEntityList* list = nullptr;
    call(list);
    return list;
}

inline VorEntityPtr<VorPart> partOf(const Body& body, unsigned seed) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("body", 1);
    part->setUnits(VorMILLIMETERS);
    part->setBrep(asBrep(body, Dialect(seed)).get());
    return part;
}
inline VorEntityPtr<VorPart> xtPartOf(const Body& body, unsigned seed) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("body", 1);
    part->setUnits(VorMILLIMETERS);
    part->addBody(asXT(body, Dialect(seed).seams), xt::Checked());
    return part;
}

/// As a file gives it back, with the mesh that the export has made
inline VorEntityPtr<VorPart> throughFile(const VorEntityPtr<VorPart>& part, double chord) {
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setNumLOD(1);
    exporter->setLODParams(0, meshes::tolerances(chord));
    exporter->setExportOption(VorCADExporter::VorTESS_AND_BREP);
    exporter->setExportOption(VorCADExporter::VorABSOLUTE);
    exporter->setExportOption(VorCADExporter::VorDOUBLE);
    exporter->setExportOption(VorCADExporter::VorPART_SIMPLIFY_OFF);
    unsigned char* bytes = nullptr;
    int length = 0;
    exporter->exportJt(part, bytes, length);
    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    importer->setBrepLoadOption(VorCADImporter::VorBREP_AND_TESS);
    const VorEntityPtr<VorPart> read = static_cast<VorPart*>(importer->import(bytes, length));
    VorEntityFactory::deleteMemory(bytes);
    return read;
}

struct Road {
    const char* name;
    meshes::Solid (*mesh)(const Body& body, unsigned dialect, double chord);
    bool sews = false; ///< joins edges that faces don't share
    double finest = 0; ///< how near it can keep to the surfaces, in millimetres
};
inline constexpr Road roads[] = {
    {"brep", [](const Body& body, unsigned dialect,
                double chord) { return meshes::of(*asBrep(body, Dialect(dialect)), chord); }},
    {"light",
     [](const Body& body, unsigned dialect, double chord) {
         const VorEntityPtr<VorPart> part = partOf(body, dialect);
         part->generateULP(float(std::clamp(chord / 10, 0.001, 0.1)));
         return meshes::ofULP(*part, chord);
     },
     false, 0.002},
    {"xt",
     [](const Body& body, unsigned dialect, double chord) {
         const xt::Ptr<VorXTBody> made = asXT(body, Dialect(dialect).seams);
         return meshes::Solid(
             listFrom([&](VorEntityList*& list) { made->tessellate(meshes::tolerances(chord), list); }));
     },
     true},
    {"converted",
     [](const Body& body, unsigned dialect, double chord) {
         const VorEntityPtr<VorPart> part = partOf(body, dialect);
         part->convertBrep();
         return meshes::Solid(listFrom(
             [&](VorEntityList*& list) { part->tessellateXTBrep(meshes::tolerances(chord), list); }));
     },
     true},
    {"exported", [](const Body& body, unsigned dialect,
                    double chord) { return meshes::Solid(*throughFile(partOf(body, dialect), chord), 0); }},
    {"read",
     [](const Body& body, unsigned dialect, double chord) {
         const VorEntityPtr<VorPart> part = throughFile(partOf(body, dialect), chord);
         return meshes::Solid(listFrom(
             [&](VorEntityList*& list) { part->tessellateVorBrep(meshes::tolerances(chord), list); }));
     }},
    {"xt read",
     [](const Body& body, unsigned dialect, double chord) {
         const VorEntityPtr<VorPart> part = throughFile(xtPartOf(body, dialect), chord);
         return meshes::Solid(listFrom(
             [&](VorEntityList*& list) { part->tessellateXTBrep(meshes::tolerances(chord), list); }));
     },
     true},
};

inline double farthest(const Body& body) {
    double farthest = 0;
    for (const Spline& edge : body.edges)
        for (const Pole& pole : edge.poles) farthest = std::max(farthest, length(pole.at));
    return farthest;
}

/// From coarse to fine, or that part of the body's thickness; never finer than single precision can show
inline double chordFor(const Body& body, unsigned seed, double part = 0) {
    if (part == 0) part = Random(seed).log(3e-4, 0.3);
    return std::max(part * 2 * body.volume / body.area, 2e-6 * farthest(body));
}

/// What is wrong with a mesh; nothing for a sound one. Its triangles may leave the surfaces by twice the
/// chord where those are curved both ways, and lie on coordinates of single precision.
inline std::string faultsOf(const Body& body, const meshes::Solid& mesh, double chord, const Road& road,
                            unsigned dialect) {
    const double off = 1.5 * std::max(chord, road.finest) + 3e-7 * farthest(body);
    std::string text;
    const auto compare = [&](const char* what, double found, double exact, double most) {
        char line[160];
        std::snprintf(line, sizeof line, "%s%s %.7g of %.7g", text.empty() ? "" : ", ", what, found, exact);
        if (!(std::abs(found - exact) <= most)) text += line;
    };
    if (mesh.triangles == 0) return "no triangles";
    if (mesh.openSides() && (road.sews || Dialect(dialect).sharedEdges))
        text = std::to_string(mesh.openSides()) + " open sides";
    compare("volume", mesh.volume, body.volume, off * body.area);
    compare("area", mesh.area(), body.area, off * body.bend);
    return text;
}

} // namespace drawn
