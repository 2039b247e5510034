/*
 * Removes from a part's range LOD the groups in which nothing is to be seen, and reports each
 * removal twice, as a fault on the part and as a warning. A recursive test of shapes and children
 * decides what counts as empty. A part without a range LOD is left alone.
 */
#include <quill/core/Faults.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/LodParameters.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/graph/JtAggPrimSet.h>

namespace quill {
namespace {

/// Something to be seen here or below. Kinds of shapes that can't be counted here have something.
bool hasContent(const JtNode& node) {
    if (const auto* mesh = Jt::as<JtVertexShape>(&node)) return mesh->numPrims() > 0;
    if (const auto* solids = Jt::as<JtAggPrimSet>(&node)) return solids->numPrimitives() > 0;
    if (node.isA(JtShape::classTypeID())) return !node.isA(JtNullShape::classTypeID());
    // A group without children has nothing, since any_of is false for an empty range.
    return std::any_of(node.children().begin(), node.children().end(),
                       [](const Jt::SharedPtr<JtNode>& child) { return hasContent(*child); });
}

} // namespace

void pruneDegenerateLODs(VorPart& part, VorEntityList* faults) {
    const _VorPart* block = _VorPart::cast(&part);
    JtNode* levels = block ? block->rangeLOD() : nullptr;
    if (!levels) return;
    // From the last to the first, so that a removal shifts none of those still to come and the
    // index reported is the one before any pruning.
    for (int i = levels->numChildren(); i-- > 0;) {
        if (!levels->child(i)->isA(JtGroup::classTypeID()) || hasContent(*levels->child(i))) continue;
        levels->removeChild(i);
        const std::string message =
            "The part: " + utf8(part.name()) +
            " has a degenerate LOD. Due to export options the LOD at index: " + std::to_string(i) +
            " will be pruned and will not be output. Skipping...";
        addFault(faults,
                 {VorFault::VorEXPORT_DEGENERATE_LOD_FAULT, VorFault::VorMESSAGE_SEVERITY,
                  VorFault::VorEXPORT_CATEGORY},
                 message.c_str(), &part, i);
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, message, lineEnd);
    }
}

} // namespace quill
