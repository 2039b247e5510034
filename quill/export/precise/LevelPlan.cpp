/*
 * Decides for each level of detail which tessellation parameters apply and which meshes that came
 * with the part can be written again instead of being made anew. The three planning functions
 * differ in what they count as unchanged since the file and in how they ask the exporter for a
 * level; a shared template does the rest. It goes by the file's levels only if these still hold
 * and the host asks for nothing else, and otherwise by the exporter's. Meshes with CAE results are
 * the exception: in the finest level they bring the file's parameters with them, where these are
 * known.
 */
#include <quill/export/precise/LevelPlan.h>

#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/levels/LevelsOfFile.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <cmath>

namespace quill {
namespace {

using P = VorTessParams;
using X = VorCADExporter;
using Levels = std::vector<VorEntityPtr<P>>;

Levels levelsOfFile(_VorPart& part) {
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    // Lengths are divided by the part's scale, so with a scale of 1000 a chord of 0.5 becomes
    // 0.0005. The other parameters are copied as they stand.
    const double scale = 1 / part.tessParamScale();
    Levels levels;
    for (const VorEntityPtr<P>& inFile : file.tolerances) {
        // A positive count caps the list: with a count of 2 and three tolerances the third is left
        // out. A count of 0 sets no limit.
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

} // namespace

// Works on a fresh object, not on the exporter's own. A relative chord stays relative here, and
// the flag says so.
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
    // A relative chord of 0.001 on a body with a diagonal of 250 becomes 0.25. An absolute one
    // keeps the value that was copied.
    if (exporter.determineChordalType(level) == VorCADExporter::VorRELATIVE)
        params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL,
                             exporter.lods().real(level, VorTessParams::VorTESSELLATION_CHORDAL) * diagonal);
    return params;
}

namespace {

/// What of a part is still as in its file.
struct AsInFile {
    bool levels, faces, wires;
    bool wantsTexture = false; ///< which meshes may have no place for
};

template <class Asked>
LevelPlan plan(const _VorCADExporter& exporter, _VorPart& part, Shown ofWhat, const AsInFile& isAsInFile,
               Asked&& asked) {
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    LevelPlan plan;
    plan.goesByFile =
        isAsInFile.levels && asksForNone(exporter) && (file.count > 0 || !file.tolerances.empty());
    const Levels inFile = levelsOfFile(part);
    // False only if the plan goes by a file that has a number of levels but no tolerances for
    // them.
    plan.isTold = !plan.goesByFile || !inFile.empty();
    const LevelsOfFile leftInFile(part);
    const bool keepsBodies = part.hasXTBrepData() && !isXTInitialised(); // in all levels that they have
    // The largest of the three numbers wins, so that no level which has something to write is cut
    // off.
    const int count = std::max({plan.goesByFile ? int(inFile.size()) : exporter.lods().count,
                                plan.goesByFile || keepsBodies ? file.count : 0,
                                numLevelsOfOwn(part, exporter, leftInFile)});
    const KeptMeshes faces(part, ofWhat), wires(part, Shown::wires);
    for (int i = 0; i < count; ++i) {
        LevelPlan::Level& level = plan.levels.emplace_back();
        const bool isKnown = i < std::ssize(inFile);
        const Shapes facesWithResults =
                         i == 0 && isAsInFile.faces ? faces.withResults(part, leftInFile) : Shapes(),
                     wiresWithResults =
                         i == 0 && isAsInFile.wires ? wires.withResults(part, leftInFile) : Shapes();
        level.goesByFile = plan.goesByFile || !facesWithResults.empty() || !wiresWithResults.empty();
        // Past the exporter's last level its last parameters serve again: with 3 levels, index 4
        // takes those of index 2.
        level.params = level.goesByFile && isKnown ? inFile[std::size_t(i)]
                                                   : asked(std::min(i, exporter.lods().count - 1));
        const Shapes& read = faces.ofLevel(i);
        const Shapes& meshes = read.empty() ? facesWithResults : read;
        // A level that has lost some of its meshes is not reused: if 6 were read and 5 are left,
        // the faces stay empty, which tells the caller to mesh anew.
        if (level.goesByFile && isAsInFile.faces &&
            (read.empty() || read.size() == file.numRead(ofWhat, i)) &&
            (!isAsInFile.wantsTexture || KeptMeshes::areTextured(meshes)))
            level.faces = meshes;
        // Coarser meshes that nobody has read can be taken from the file, but not under other
        // parameters or for changed faces.
        if (i > 0 && read.empty() && plan.goesByFile && isAsInFile.faces && !isAsInFile.wantsTexture)
            if (Shapes left = leftInFile.shapes(ofWhat, i);
                !KeptMeshes::areTextured(left)) // or the file would hold each texture twice
                level.faces = std::move(left);
        level.wires = wires.ofLevel(i).empty() ? wiresWithResults : wires.ofLevel(i);
        // The B-rep is dereferenced last. Only planLevels can set the wires flag, and the other
        // plans may be made for a part without a B-rep.
        level.keepsWires = level.goesByFile && isAsInFile.wires && showAllWires(level.wires, *part.brep());
    }
    return plan;
}

/// A B-rep and bodies side by side have the same levels.
bool areLevelsAsInFile(_VorPart& part) {
    const bool hasBodies = part.hasXTBrepData();
    const _VorBrep* const brep = part.brep();
    // A B-rep without faces has no say where bodies stand beside it.
    return (!brep || (!brep->hasFaces() && hasBodies) || brep->allocIndex() == part.levelsInFile().brep) &&
           (!hasBodies || fitXTMeshes(part));
}

} // namespace

LevelPlan planLevels(const _VorCADExporter& exporter, _VorPart& part, const _VorBrep& brep, double diagonal) {
    // For the faces only the geometry number of the edition counts, while the wires need their
    // whole edition untouched.
    const bool isFromFile = brep.allocIndex() == part.levelsInFile().brep,
               isAsBefore = isFromFile && brep.faceEdition().geometry == 0;
    return plan(exporter, part, Shown::faces,
                {.levels = areLevelsAsInFile(part),
                 .faces = isAsBefore,
                 .wires = isFromFile && brep.wireEdition() == _VorBrep::Edition(),
                 .wantsTexture = brep.texCoordGeneration},
                [&](int level) { return levelOfBrep(exporter, level, diagonal); });
}

LevelPlan planXTLevels(const _VorCADExporter& exporter, _VorPart& part) {
    // The last body alone tells whether texture coordinates are wanted; a part without bodies
    // wants none.
    const auto& bodies = part.xtBodies();
    return plan(
        exporter, part, Shown::bodies,
        {.levels = areLevelsAsInFile(part),
         .faces = fitXTMeshes(part) && part.hasXTBrepData(),
         .wires = false,
         .wantsTexture =
             !bodies.empty() && impl(*static_cast<VorXTBody*>(bodies.back().get())).isTexCoordGenerationOn()},
        [&](int level) { return levelOfXT(exporter, level); });
}

// Takes levels and faces as unchanged without a check, and keeps no wires.
LevelPlan planUlpLevels(const _VorCADExporter& exporter, _VorPart& part) {
    return plan(exporter, part, Shown::faces, {.levels = true, .faces = true, .wires = false},
                [&](int level) { return levelOfXT(exporter, level); });
}

bool asksForNone(const _VorCADExporter& exporter) {
    const ExportOptions& options = exporter.options();
    return !exporter.lods().areAsked && options.is(X::VorRELATIVE) && options.is(X::VorSEAM_SEWING_OFF) &&
           options.is(X::VorTESS_PER_REGION_OFF);
}

// Each set in a strip stands for one visible wire: 5 visible wires against strips of 3 and 2 sets
// leave 0 lacking. Without visible wires, empty strips suffice.
bool showAllWires(const Shapes& strips, const _VorBrep& brep) {
    int lacking = 0;
    for (const VorWire& wire : brep.wires()) lacking += impl(wire).visible;
    for (const VorShape* shape : strips) lacking -= shape->numOfSets();
    return lacking <= 0;
}

bool fitXTMeshes(_VorPart& part) {
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    // An unknown unit in the file counts as metres, which is also what PreciseJob::settleUnits
    // gives to a part without one.
    const VorUnits units = file.units == VorUNKNOWN ? VorMETERS : file.units;
    JtXTBrep* bodies = nullptr;
    // Tags must match in number and order. They are compared only if the JT bodies do not already
    // report that they are as read.
    return part.getUnitsValue() == units && ((part.getJtXTBrep(bodies) && bodies->isAsRead()) ||
                                             std::ranges::equal(file.bodies, part.xtBodyTags()));
}

} // namespace quill
