/*
 * Gives a part the light form of its precise geometry, from a ULP shape or by converting older
 * Libra data, and can afterwards make display shapes from it. Both ways end in takeULP, which
 * attaches the result or records the loss, and queues the part in _ulpParts when the options ask
 * for tessellation. _applyULPTessellation works through that queue, so it has to run once the
 * parts have got their geometry. Its tolerances come from properties of the part, brought to the
 * units of the part, with fallbacks for those that are missing or hold no number.
 */
#include <quill/import/ImportRun.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/Numbers.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtLibra.h>
#include <quill/xt/VorXT.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

using namespace quill;

// The light form of a part's precise geometry, and shapes that are made of it.

namespace {

/// The first number of a text such as "0,5 mm" or "0.05 0.1 0.2".
bool parseLeadingNumber(std::string text, double& value) {
    // from_chars knows only the point as decimal sign and stops at the first character that can't
    // belong to the number: "0,5 mm" turns into "0.5 mm" and gives 0.5.
    std::ranges::replace(text, ',', '.');
    // Signs are skipped together with blanks, so "-0.5" reads as 0.5. A text of nothing else gives
    // npos, which is cut down to the size: the range is then empty and the parse fails.
    const std::size_t first = std::min(text.find_first_not_of(" +-"), text.size());
    return std::from_chars(text.data() + first, text.data() + text.size(), value).ec == std::errc() &&
           std::isfinite(value);
}

// The keys are tried in their order and the first one with a readable number wins. A property
// whose text has no leading number doesn't end the search.
std::optional<double> _findTessParamValue(VorPart& part, std::initializer_list<const char*> keys) {
    for (const char* key : keys) {
        VorProperty* property = nullptr;
        if (double value; part.getProp(key, property) && parseLeadingNumber(textOf(property).utf8(), value))
            return value;
    }
    return {};
}

// A twentieth of the diagonal of the bounding box, in the units of the part: a flat box of 3 by 4
// has a diagonal of 5 and gives 0.25. Without a box it is 0.02.
double usualChord(const VorPart& part) {
    VorPoint *min = nullptr, *max = nullptr;
    const bool known = part.getBBox(min, max);
    // Holds on to both points until the length has been worked out.
    const VorEntityPtr<VorPoint> corners[] = {min, max};
    return known && min && max ? 0.05 * length(positionOf(*max) - positionOf(*min)) : 0.02;
}

/// Those of XT bodies were written in metres.
double tolerancesPerUnit(_VorPart& part) {
    VorProperty* origin = nullptr;
    const char* const key = "JT_PROP_ORIGINATING_BREPTYPE";
    double metres = 1;
    return (part.getProp(key, origin) || part.getProp((std::string(key) + "::").c_str(), origin)) &&
                   textOf(origin) == "XTBrep" && VorXT::unitsToMeters(part.getUnitsValue(), metres)
               ? metres
               : 1;
}

// Stored lengths are divided by the metres in one unit of the part. With XT data in a part
// measured in millimetres, a chord of 0.0001 becomes 0.0001 / 0.001 = 0.1. For other data the
// divisor is 1.
VorEntityPtr<VorTessParams> _readULPTessParams(_VorPart& part) {
    const double scale = tolerancesPerUnit(part);
    const auto chord = _findTessParamValue(part, {"Chordal", "Chordal::", "Chordal::Chordal"});
    const double degrees =
        _findTessParamValue(part, {"Angular", "Angular::", "Angular::Angular"}).value_or(0);
    const VorEntityPtr<VorTessParams> params = new _VorTessParams;
    params->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL,
                         0); // first: a relative one ends at 1
    // The fallback is not scaled, since it is measured on the part itself.
    params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL, chord ? *chord / scale : usualChord(part));
    // The property is in degrees and the parameter in radians: 180 becomes pi, and a missing one
    // stays 0.
    params->setParameter(VorTessParams::VorTESSELLATION_ANGULAR, degrees * std::numbers::pi / 180);
    params->setParameter(VorTessParams::VorTESSELLATION_LENGTH,
                         _findTessParamValue(part, {"SegLength"}).value_or(0) / scale);
    return params;
}

} // namespace

void ImportRun::takeULP(_VorULP* ulp, _VorPart& part, const char* failure) {
    if (ulp) {
        // Must come before setUlp: a part that already has a ULP was queued with its first one and
        // must not be queued again.
        if (_options.ulpTessellate && !part.ulp()) _ulpParts.emplace_back(&part);
        part.setUlp(ulp);
    } else {
        part.setContentLost();
        post(VorInfo::VorWARN, "VorCADImporter::import", lineEnd, failure, lineEnd);
        fault(VorFault::VorULP_FAULT, failure, &part);
    }
}

void ImportRun::_constructULP(Jt::UlpShape& shape, _VorPart& part) {
    if (!shape.haveUlpBrep()) return;
    if (!_options.ulp) return leaveOut(&part, LoadState::LIGHT_FORM, shape);
    memoryProfile("VOR CAD Importer before ULP load");
    const auto ulp = Jt::make<_VorULP>();
    // Both steps have to succeed. Geometry without its palette counts as a failure, and takeULP
    // then gets null.
    const bool made = ulp->fromUlpShape(&shape, !_options.lateLoad) && ulp->paletteFromNodeState(&shape);
    takeULP(made ? ulp.get() : nullptr, part, "Failed to import ULP.");
    memoryProfile("VOR CAD Importer after ULP load");
}

void ImportRun::_constructFromLegacyULP(KivPartNode& node, _VorPart& part) {
    if (!node.haveLibra()) return;
    if (!_options.ulp) return leaveOut(&part, LoadState::LIGHT_FORM, node);
    memoryProfile("VOR CAD Importer before legacy ULP load");
    const Jt::HeavyData stored = node.heavyData(KivPartNode::LIBRA); // the unpacked form goes with this copy
    const Jt::SharedPtr<JtLibra> data = stored.ensure() ? Jt::as<JtLibra>(stored.value()) : nullptr;
    memoryProfile("VOR CAD Importer after legacy ULP load");
    double scale = 1;
    // The call may have written to the scale before it failed, so it is set back to 1.
    if (!Jt::PartUtil::obtainScaleToXtFromUnit(Jt::PartUtil::obtainMeasureUnit(&node), scale)) scale = 1;

    memoryProfile("VOR CAD Importer before generating ULP from legacy");
    const auto ulp = Jt::make<_VorULP>();
    const bool made = ulp->fromLibra(data, scale, true) && ulp->paletteFromLibra(data.get());
    takeULP(made ? ulp.get() : nullptr, part, "Failed to import legacy ULP.");
    // The brep is asked for its missing faces only after a success. A conversion that loses single
    // faces still counts as one, and each lost face gets its own warning and fault.
    if (made)
        for (std::uint32_t face : ulp->ulpBrep()->facesLeftOut()) {
            const std::string why =
                "Face " + std::to_string(face) + " could not be converted and is left out.";
            warnOfImport(why);
            fault(VorFault::VorULP_FAULT, why, &part);
        }
    memoryProfile("VOR CAD Importer after generating ULP from legacy");
}

void ImportRun::_applyULPTessellation() {
    // The queue is emptied before the work starts, so a second call finds nothing to do twice.
    for (const VorEntityPtr<VorHierarchy>& node : std::exchange(_ulpParts, {})) {
        if (node->refCount() == 1) continue; // a layer filter has left it out
        _VorPart& part = *_VorPart::cast(node);
        VorEntityList* made = nullptr;
        part.tessellateULP(_readULPTessParams(part), made);
        const VorEntityPtr<VorEntityList> shapes = made;
        if (!shapes) {
            post(VorInfo::VorWARN, "VorCADImport::tessellateULP problem.", lineEnd);
            fault(VorFault::VorULP_TESSELLATE_FAULT, "Failed to tessellate ULP.", &part, 0);
            continue;
        }
        // Reached only with new shapes in hand, so a part whose tessellation failed keeps the
        // shapes that it had.
        if (part.numPolyLODs() > 0) {
            part.deletePolyShapesOfKinds(true, true, true);
            const std::string why = "JT Data does not conform with best practices. Shape and ULP are not "
                                    "expected to be on the same part.";
            post(VorInfo::VorWARN, "VorCADImport::tessellateULP.", lineEnd, why, lineEnd);
            fault(VorFault::VorULP_TESSELLATE_FAULT,
                  why + "Imported shapes have been removed in favor ULP tessellation results.", &part);
        }
        for (int i = 0; i < shapes->length(); ++i) {
            auto* const shape = static_cast<VorShape*>((*shapes)[i]);
            _VorShape::cast(shape)->setMeshOf(part, Shown::faces, 0);
            part.addPolyShape(shape, 0);
        }
        part.levelsInFile().shapesRead[{Shown::faces, 0}] = std::size_t(shapes->length());
        // Runs from the last to the first, so that a removal doesn't move the attributes still to
        // be looked at. Those with a palette index and the palette maps go, others stay.
        for (int i = part.numCoreAttributes(VorAttrib::VorSHARED); i-- > 0;) {
            JtAttribute* kept = nullptr;
            part.getSharedCoreAttribute(i, kept);
            if (kept->paletteIndex() != JtAttribute::noPalette || kept->isA(Jt::PaletteMap::classTypeID()))
                part.removeCoreAttribute(i, VorAttrib::VorSHARED);
        }
    }
}
