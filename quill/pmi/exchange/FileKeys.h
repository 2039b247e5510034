#pragma once

#include <quill/tarn/base/text/JtString.h>

// Keys and names that PMI has only in files. An export makes them of what the model knows otherwise; an
// import takes them in again.

namespace quill::pmi {

// Each is followed by the text of a reference.
inline const JtString originMarker = "____QuillOriginReference___",
                      intersectionMarker = "____QuillIntersectionReference___";
inline const JtString originWord = "ORIGIN";
/// The same, for what reads like a member of a model view but is the entity's own reference to the view. The
/// value says how many there are.
inline const JtString toViewMarker = "____QuillReferenceToView___";
/// What all associations of an entity are, when two of them read the same.
inline const JtString rolesKey = intersectionMarker + "Roles";

inline const JtString layerKey = "LAYER", multicadLayerKey = "QUILL MULTICAD LAYER",
                      activeLayersKey = "ActiveLayers", referenceSetsKey = "QUILL MULTICAD REFSET";
inline bool isLayerKey(const JtString& key) {
    static const JtString semantic = "layer";
    return key == layerKey || key == multicadLayerKey || key == semantic;
}

/// What each plane of a section group has for itself: lists in the group, single keys in a file.
inline const JtString planeKeys[] = {"CLIP_POSITION", "CLIP_NORMAL", "CLIP_HATCH_REF_AXIS"};
inline const JtString &positionKey = planeKeys[0], &normalKey = planeKeys[1], &axisKey = planeKeys[2];
inline const JtString groupIdKey = "CLIP_SECTION_GROUP_ID", derivesFromKey = "CLIP_DERIVES_FROM",
                      geometryTypeKey = "CLIP_GEOMETRY_TYPE", hatchKey = "CLIP_HATCH_SPACING_ANGLE_DIR";
inline const JtString parallelPlanes = "ParallelPlanes", intersectingPlanes = "IntersectingPlanes",
                      cornerPlanes = "Corner", boxPlanes = "Box";
/// How many planes a group of that geometry type has; 0 for a word that is none.
inline int planesOfType(const JtString& type) {
    if (type == parallelPlanes || type == intersectingPlanes) return 2;
    return type == cornerPlanes ? 3 : type == boxPlanes ? 6 : 0;
}

inline const JtString currentOrderKey = "CurrentExplicitOrder",
                      additionalOrderKey = "AdditionalExplicitOrder";
inline const JtString styleKey = "style";
inline const JtString wireRecordName = "Multicad Geometry", sectionName = "Section",
                      containerName = "Container";

} // namespace quill::pmi
