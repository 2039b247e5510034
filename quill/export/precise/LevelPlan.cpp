#include <quill/export/precise/LevelPlan.h>

#include <quill/brep/topology/_VorBrep.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/VorXT.h>

#include <algorithm>
#include <cmath>

namespace quill {
namespace {

using P = VorTessParams;
using X = VorCADExporter;
using Levels = std::vector<VorEntityPtr<P>>;

/// Whether the host leaves all that makes a mesh to the part's file.
bool asksForNone(const _VorCADExporter& exporter) {
    const ExportOptions& options = exporter.options();
    return !exporter.lods().areAsked && options.is(X::VorRELATIVE) && options.is(X::VorSEAM_SEWING_OFF) &&
           options.is(X::VorTESS_PER_REGION_OFF);
}

Levels levelsOfFile(_VorPart& part) {
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    const double scale = 1 / part.tessParamScale();
    Levels levels;
    for (const VorEntityPtr<P>& inFile : file.tolerances) {
        if (file.count > 0 && std::ssize(levels) == file.count) break;
        P& params = *levels.emplace_back(new _VorTessParams);
        params = *inFile;
        for (const P::TessParamOption option : {P::VorTESSELLATION_CHORDAL, P::VorTESSELLATION_LENGTH}) {
            double value = 0;
            params.getParameter(option, value);
            params.setParameter(option, value * scale);
        }
    }
    return levels;
}

// A file has six decimals.
bool areAlike(const P& a, const P& b) {
    return std::ranges::all_of(std::initializer_list<P::TessParamOption>{P::VorTESSELLATION_CHORDAL,
                                                                         P::VorTESSELLATION_ANGULAR,
                                                                         P::VorTESSELLATION_LENGTH,
                                                                         P::VorBREP_HOLE_REMOVAL_FRACTION},
                               [&](P::TessParamOption option) {
                                   double x = 0, y = 0;
                                   a.getParameter(option, x);
                                   b.getParameter(option, y);
                                   return std::abs(x - y) <= 1e-6 + 1e-4 * std::abs(y);
                               });
}

} // namespace

VorEntityPtr<VorTessParams> levelOfXT(const _VorCADExporter& exporter, int level) {
    VorEntityPtr<VorTessParams> params = new _VorTessParams;
    *params = *exporter.lods().levels[level];
    params->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL,
                         int(exporter.determineChordalType(level) == VorCADExporter::VorRELATIVE));
    return params;
}

VorEntityPtr<VorTessParams> levelOfBrep(const _VorCADExporter& exporter, int level, double diagonal) {
    VorEntityPtr<VorTessParams> params = levelOfXT(exporter, level);
    params->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL,
                         0); // first: a relative one ends at 1
    if (exporter.determineChordalType(level) == VorCADExporter::VorRELATIVE)
        params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL,
                             exporter.lods().real(level, VorTessParams::VorTESSELLATION_CHORDAL) * diagonal);
    return params;
}

LevelPlan planLevels(const _VorCADExporter& exporter, _VorPart& part, const _VorBrep& brep, double diagonal) {
    _VorPart::LevelsInFile& file = part.levelsInFile();
    const bool isFromFile = brep.allocIndex() == file.brep,
               // Where there are XT bodies too, nobody can tell whose the meshes are.
        hasOldFaces = isFromFile && brep.faceEdition().geometry == 0 && !part.hasXTBrepData(),
               hasOldWires = isFromFile && brep.wireEdition() == _VorBrep::Edition();
    LevelPlan plan;
    plan.goesByFile = isFromFile && brep.faceEdition().geometry == 0 && asksForNone(exporter) &&
                      (file.count > 0 || !file.tolerances.empty());
    const Levels inFile = isFromFile ? levelsOfFile(part) : Levels();
    plan.isTold = !plan.goesByFile || !inFile.empty();
    const int count = plan.goesByFile ? std::max(int(inFile.size()), file.count) : exporter.lods().count;
    const bool mayKeep =
        exporter.options().is(X::VorSEAM_SEWING_OFF) && exporter.options().is(X::VorTESS_PER_REGION_OFF);
    const KeptMeshes faces(part, VorEntity::VorTRISTRIPSET, KeptMeshes::asInFile),
        wires(part, VorEntity::VorLINESTRIPSET, KeptMeshes::asInFile);
    for (int i = 0; i < count; ++i) {
        LevelPlan::Level& level = plan.levels.emplace_back();
        const bool isKnown = i < std::ssize(inFile);
        level.params = plan.goesByFile && isKnown
                           ? inFile[std::size_t(i)]
                           : levelOfBrep(exporter, std::min(i, exporter.lods().count - 1), diagonal);
        const bool isAsBefore =
            plan.goesByFile || (mayKeep && isKnown && areAlike(*level.params, *inFile[std::size_t(i)]));
        level.keepsFaces = isAsBefore && hasOldFaces && !faces.ofLevel(i).empty() &&
                           faces.ofLevel(i).size() == file.numMeshes[i];
        level.keepsWires = isAsBefore && hasOldWires && !wires.ofLevel(i).empty();
    }
    return plan;
}

Levels planXTLevels(const _VorCADExporter& exporter, _VorPart& part, bool& goesByFile) {
    _VorPart::LevelsInFile& file = part.levelsInFile();
    goesByFile = asksForNone(exporter) && !file.tolerances.empty() &&
                 std::ranges::equal(file.bodies, part.xtBodyTags());
    if (goesByFile) return levelsOfFile(part);
    Levels levels;
    for (int i = 0; i < exporter.lods().count; ++i) levels.push_back(levelOfXT(exporter, i));
    return levels;
}

} // namespace quill
