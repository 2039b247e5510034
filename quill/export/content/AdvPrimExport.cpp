#include <quill/advprim/_VorAdvPrimSet.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/export/files/FileExport.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/graph/KivPartNode.h>

// The primitives stand beside the levels of detail, below the core node that the part has for this export
// only.
void quill::FileExport::addAdvPrims(_VorPart& part) {
    if (!part.advPrims() || !part.Jtmember()) return;
    const auto shape = impl(*part.advPrims()).buildPrimSetPalette(_run._faults);
    if (!shape) return;
    part.Jtmember()->appendChild(shape);
    markFeatures(advancedPrimitives);
}
