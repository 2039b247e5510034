/*
 * Collects, from the same .inc rows that elsewhere become methods, the names that each PMI class
 * uses, and looks names up among them. The row macros are redefined so that each row makes a
 * static Use, which links itself into a chain during start-up. The first call of usesName turns
 * that chain and two lists of extra names into a table; later calls only read it. A call made
 * before this file's static objects are built would leave their rows out of the table for good.
 * PMI_OWN_ROWS must precede the includes, since Rows.h would otherwise define the same macros
 * itself.
 */
#define PMI_OWN_ROWS
#include <quill/pmi/VorPMIAnnotation.h>
#include <quill/pmi/VorPMIAttributeNote.h>
#include <quill/pmi/VorPMIBalloon.h>
#include <quill/pmi/VorPMIBundleDressingNote.h>
#include <quill/pmi/VorPMICalloutDimension.h>
#include <quill/pmi/VorPMICalloutFitDesignation.h>
#include <quill/pmi/VorPMICenterline.h>
#include <quill/pmi/VorPMIChamfer.h>
#include <quill/pmi/VorPMICircleCentre.h>
#include <quill/pmi/VorPMICoordinateNote.h>
#include <quill/pmi/VorPMICrosshatch.h>
#include <quill/pmi/VorPMICuttingPlaneSymbol.h>
#include <quill/pmi/VorPMIDatumFeatureSymbol.h>
#include <quill/pmi/VorPMIDatumTarget.h>
#include <quill/pmi/VorPMIDimension.h>
#include <quill/pmi/VorPMIEdgeCondition.h>
#include <quill/pmi/VorPMIFastener.h>
#include <quill/pmi/VorPMIFeatureControlFrame.h>
#include <quill/pmi/VorPMIFitDesignation.h>
#include <quill/pmi/VorPMILineWeld.h>
#include <quill/pmi/VorPMILocator.h>
#include <quill/pmi/VorPMIMaterialSpec.h>
#include <quill/pmi/VorPMIMeasurementPoint.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/VorPMINote.h>
#include <quill/pmi/VorPMIOrganisation.h>
#include <quill/pmi/VorPMIParameterDimension.h>
#include <quill/pmi/VorPMIParameterFitDesignation.h>
#include <quill/pmi/VorPMIPartSpec.h>
#include <quill/pmi/VorPMIProcessSpec.h>
#include <quill/pmi/VorPMIReferenceCircle.h>
#include <quill/pmi/VorPMIReferenceCylinder.h>
#include <quill/pmi/VorPMIReferenceGeometry.h>
#include <quill/pmi/VorPMIRegion.h>
#include <quill/pmi/VorPMISection.h>
#include <quill/pmi/VorPMISectionGroup.h>
#include <quill/pmi/VorPMISpotWeld.h>
#include <quill/pmi/VorPMISurfaceFinish.h>
#include <quill/pmi/VorPMITable.h>
#include <quill/pmi/VorPMIUserDefinedSymbol.h>
#include <quill/pmi/VorPMIeMarking.h>
#include <quill/pmi/accessors/OwnNames.h>
#include <quill/pmi/accessors/Rows.h>
#include <quill/pmi/annotations/SharedRows.h>
#include <quill/pmi/views/PMIMulticadData.h>
#include <quill/pmi/views/SharedRows.h>

#include <algorithm>
#include <unordered_map>

// Of each row only its key and its class are wanted here.

namespace {

// One row's entry in the chain: the name it occupies at the top of an entity, and a test for the
// class that has the row. The chain holds plain addresses, so an instance must live as long as the
// program; a temporary or a copy would leave a dangling or missing link.
struct Use {
    Use(const quill::pmi::Property& row, bool (*isOf)(const VorEntity&)) : isOf(isOf), next(first) {
        // The initialiser of next has already saved the old head, so the head can move here
        // without losing the rest of the chain.
        first = this;
        name = row.key;
        // Climbs to the outermost list, because only that key stands directly under the entity. A
        // row with key "colour" in the list "Leader" ends with "Leader", so it does not claim
        // "colour" itself; with lists nested deeper, the last one reached wins.
        for (const quill::pmi::ItemList* list = row.in; list; list = list->in) name = list->key;
    }

    const char* name; // null for a choice among several
    bool (*const isOf)(const VorEntity&);
    const Use* const next;
    // Null is a constant initialiser, so it is in place before the first constructor runs. The
    // newest row comes first, which does no harm, as the lookup does not depend on order.
    static inline const Use* first = nullptr;
};

} // namespace

// Keeps the row and adds its Use. The lambda captures nothing and so converts to a plain function
// pointer. The dynamic_cast also accepts classes derived from Class, which inherit its names, and
// it needs the complete class, hence the header of each class above. Rows made with ROW alone add
// no Use.
#define NOTE_USE(Class, Stem, ...)                                                                           \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    static const Use use##Class##Stem(row##Class##Stem, [](const VorEntity& entity) {                        \
        return dynamic_cast<const Class*>(&entity) != nullptr;                                               \
    });

// These take the same arguments as their namesakes in Rows.h but drop the parameters and types, so
// that only the cells reach ROW.
#define PROPERTY_AT(At, at, Class, Stem, T, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
#define VISIBLE_PROPERTY(Class, Stem, T, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
#define POINT_AT(At, at, Class, Stem, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
#define WIDTH_AT(At, at, Class, Stem, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
#define FLAG_AT(At, at, Class, Stem, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
#define MEMBER_AT(At, at, Class, Stem, M, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
// Index has to be named here although nothing uses it: left among the cells, it would land in the
// initialiser of the Property.
#define MEMBERS_AT(At, at, Class, Stem, M, Index, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
#define ITEMS(Class, Stem, Plural, ...) NOTE_USE(Class, Stem, __VA_ARGS__)
#define VALUES(Class, Stem, Plural, T, Index, ...) NOTE_USE(Class, Stem, __VA_ARGS__)

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIAnnotation.inc>
#include <quill/pmi/annotations/VorPMIAnnotationLeaders.inc>
#include <quill/pmi/annotations/VorPMIAttributeNote.inc>
#include <quill/pmi/annotations/VorPMIBalloon.inc>
#include <quill/pmi/annotations/VorPMIBundleDressingNote.inc>
#include <quill/pmi/annotations/VorPMICalloutDimension.inc>
#include <quill/pmi/annotations/VorPMICalloutFitDesignation.inc>
#include <quill/pmi/annotations/VorPMICenterline.inc>
#include <quill/pmi/annotations/VorPMIChamfer.inc>
#include <quill/pmi/annotations/VorPMICircleCentre.inc>
#include <quill/pmi/annotations/VorPMICoordinateNote.inc>
#include <quill/pmi/annotations/VorPMICrosshatch.inc>
#include <quill/pmi/annotations/VorPMIDatumFeatureSymbol.inc>
#include <quill/pmi/annotations/VorPMIDatumTarget.inc>
#include <quill/pmi/annotations/VorPMIDimension.inc>
#include <quill/pmi/annotations/VorPMIEdgeCondition.inc>
#include <quill/pmi/annotations/VorPMIFastener.inc>
#include <quill/pmi/annotations/VorPMIFeatureControlFrame.inc>
#include <quill/pmi/annotations/VorPMIFeatureControlFrameCompartments.inc>
#include <quill/pmi/annotations/VorPMIFitDesignation.inc>
#include <quill/pmi/annotations/VorPMILineWeld.inc>
#include <quill/pmi/annotations/VorPMILocator.inc>
#include <quill/pmi/annotations/VorPMIMaterialSpec.inc>
#include <quill/pmi/annotations/VorPMIMeasurementPoint.inc>
#include <quill/pmi/annotations/VorPMINote.inc>
#include <quill/pmi/annotations/VorPMIOrganisation.inc>
#include <quill/pmi/annotations/VorPMIParameterDimension.inc>
#include <quill/pmi/annotations/VorPMIParameterFitDesignation.inc>
#include <quill/pmi/annotations/VorPMIPartSpec.inc>
#include <quill/pmi/annotations/VorPMIProcessSpec.inc>
#include <quill/pmi/annotations/VorPMIRegion.inc>
#include <quill/pmi/annotations/VorPMISpotWeld.inc>
#include <quill/pmi/annotations/VorPMISurfaceFinish.inc>
#include <quill/pmi/annotations/VorPMITable.inc>
#include <quill/pmi/annotations/VorPMIUserDefinedSymbol.inc>
#include <quill/pmi/annotations/VorPMIeMarking.inc>
#include <quill/pmi/views/VorPMICuttingPlaneSymbol.inc>
#include <quill/pmi/views/VorPMIModelView.inc>
#include <quill/pmi/views/VorPMIReferenceCircle.inc>
#include <quill/pmi/views/VorPMIReferenceCylinder.inc>
#include <quill/pmi/views/VorPMISection.inc>
#include <quill/pmi/views/VorPMISectionGroup.inc>

// Only the part of the name before the first bracket or dot counts, and it must match an entry
// whole. Several classes may share a name, so the answer depends on whether at least one entry's
// test accepts this entity.
bool quill::pmi::usesName(const VorEntity& entity, const JtString& name) {
    static const auto uses = [] {
        std::unordered_multimap<JtString, bool (*)(const VorEntity&)> found;
        // A Use without a name, such as that of a row under a choice of keys, is passed over; such
        // keys count only where another entry names them.
        for (const Use* use = Use::first; use; use = use->next)
            if (use->name) found.emplace(use->name, use->isOf);
        // These have no rows, or say more in a file than a host's attribute may.
        for (const char* name : {"GeneralAttribute",
                                 "FCF",
                                 "ParameterDimension",
                                 "ParameterFitDesignation",
                                 "SurfaceFinish",
                                 "CrosshatchPattern",
                                 "DisplayPlane",
                                 "ConstraintPlane",
                                 "ChamferSymbol",
                                 "nameComponents",
                                 "parallelToScreenAnchor",
                                 "outlineColour",
                                 "outlineStyle",
                                 "outlineThickness",
                                 "outlineType",
                                 "outlineWidth",
                                 "edgeColour",
                                 "materialSide",
                                 "ModelViewBehavior",
                                 "topLeftBackgroundColour",
                                 "topRightBackgroundColour",
                                 "bottomLeftBackgroundColour",
                                 "bottomRightBackgroundColour",
                                 "LAYER",
                                 "layer",
                                 multicad::numberedLayerKey})
            found.emplace(name, [](const VorEntity&) { return true; });
        using namespace multicad;
        // Unlike the names above, which are taken for every entity, these are taken only for
        // reference geometry. For another entity, "thickness" is free unless a row of its class
        // claims it.
        for (const char* name :
             {"layer", "visibility", "type", "thickness", "width", "material", numberedLayerKey,
              visibilityKey, customWidthKey, drawStyleKey, colourKey, endArrowKey, nameKey, propertyTypesKey})
            found.emplace(name, [](const VorEntity& entity) {
                return dynamic_cast<const VorPMIReferenceGeometry*>(&entity) != nullptr;
            });
        return found;
    }();
    // "Leader[2].colour" stops at 6 and leaves "Leader"; a name with neither mark runs to its full
    // length. The size is tested first, so the scan does not read past the end.
    int end = 0;
    while (end < name.size() && name[end] != '[' && name[end] != '.') ++end;
    // An unknown name gives an empty range, for which any_of answers false.
    const auto [begin, last] = uses.equal_range(name.part(0, end));
    return std::any_of(begin, last, [&](const auto& use) { return use.second(entity); });
}
