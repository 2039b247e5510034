#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

/// Geometry that belongs to one display area of an annotation.
class QUILL_API VorPMIDisplayAreaGeometryGroup : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIDisplayAreaGeometryGroup, VorPMIDISPLAYAREAGEOMETRYGROUP)

    VOR_PROPERTY(Name, VorString)
    VOR_PROPERTY(Purpose, VorPMIGeometryGroupPurpose)
    VOR_PROPERTY(RotationAxes, VorPMIRotationAxes)
    VOR_POINT(RotationPoint)
    VOR_POINT(Direction)

    /// The polylines, polygons and texts of the annotation that belong to the group. They come back sorted,
    /// in arrays for VorEntityFactory::deleteMemory; also when the call fails over a part that it can't read.
    int getGeometry(unsigned& number, VorPMIGeometryComponent*& types, unsigned*& ids) const;
    int setGeometry(unsigned number, VorPMIGeometryComponent* types, unsigned* ids,
                    VorPMIPropertyVisibility visibility);
    int unsetGeometry();
};
