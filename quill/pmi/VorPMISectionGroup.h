#pragma once

#include <quill/pmi/VorPMISection.h>

/// A cut by several planes.
class QUILL_API VorPMISectionGroup : public VorPMISection {
  public:
    VOR_PMI_HANDLE(VorPMISectionGroup, VorPMISECTIONGROUP)

    /// Set it before the planes. Another type, or none, removes them.
    VOR_PROPERTY(GeometryType, VorPMISectionGroupGeometryType)

    /// The planes must fit the type:
    ///   parallel planes       2, parallel
    ///   box                   6, in parallel pairs at right angles to each other
    ///   intersecting planes   2, not parallel
    ///   corner                3, no two of them parallel
    /// A file takes a group only when it is complete.
    int addPlane(const double position[3], const double normal[3], VorPMIPropertyVisibility visibility);
    int numPlanes(int& number) const;
    int getPlane(int index, double position[3], double normal[3]) const;
    int unsetPlane(int index); ///< leaves the reference axes where they are: unset its axis first

    /// Of the crosshatch, at a right angle to the plane's normal.
    int setPlaneReferenceAxis(int index, const double axis[3], VorPMIPropertyVisibility visibility);
    int getPlaneReferenceAxis(int index, double axis[3]) const;
    int unsetPlaneReferenceAxis(int index); ///< the later ones move down
};
