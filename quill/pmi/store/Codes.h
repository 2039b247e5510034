#pragma once

// The numbers by which files, and hosts in their references, tell kinds of things apart.

namespace quill::pmi {

/// What an end of an association is.
enum EndType : int {
    endCoordinateSystem = 19,
    endAxis = 26,
    endFolder = 31, ///< a design group or a view set
    endDatumFeatureSymbol = 34,
    endDatumTarget = 35,
    endFrame = 36,
    endNote = 40,
    firstGeometryEnd = 43,
    endEdge = 48,
    endFace = 49,
    endVertex = 50,
    endWire = 52,
    lastGeometryEnd = 54,
    endNode = 55,
    endWireRecord = 60, ///< the record that carries the looks of a wire
    endModelView = 98,
    endGeneric = 99,
    endContainer = 100,
    endFeature = 101,
    endBody = 102,
};

/// Whether such an end is an entity of its node's PMI.
inline bool isPMI(int type) {
    return (type >= 0 && type < firstGeometryEnd) || (type >= endModelView && type <= endContainer);
}

/// Whether the tag of such an end is its bare id. Others have their type packed into it.
inline bool hasPlainTag(int type) {
    return (type >= endEdge && type <= endVertex) || type == endWire || type == endNode || type == endBody;
}

enum Reason : int {
    reasonUnset = -1,
    reasonShows = 10, ///< of a model view, and of its style
    reasonToPMI = 11,
    reasonGroupsPMI = 14,
    reasonToGeometry = 18,
    reasonContains = 20,
    reasonShowsNote = 72,
    reasonGroupsView = 73,
    reasonOfWire = 75,
};

/// What a generic record is.
enum TypeCode : int {
    codePMI = 1,
    codeSpotWeld = 4,
    codeCoordinateSystem = 260,
    codeReferenceGeometry = 264,
    codeReferencePoint = 272,
    codeReferenceAxis = 273,
    codeReferencePlane = 274,
    codeUserDefinedSymbol = 276,
    codeRegion = 582,
    codeSectionGroup = 772,
    codeSection = 773,
    codeWeldNote = 777,
    codeReferenceCircle = 778,
    codeReferenceCylinder = 779,
    codeViewStyle = 784,
    codeFeature = 0x8000,
};

} // namespace quill::pmi
