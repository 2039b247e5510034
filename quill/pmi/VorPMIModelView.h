#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIModelViewImpl;

/// A way to look at the model: a camera, a style and the PMI that is shown.
class QUILL_API VorPMIModelView : public VorPMIEntity {
  public:
    VOR_PMI_HANDLE(VorPMIModelView, VorPMIMODELVIEW)

    VOR_ENUM(VorValidationCountType, Annotation, AttributeNote, Balloon, BundleDressingNote, CalloutDimension,
             Centerline, Chamfer, CircleCentre, CoordinateNote, Crosshatch, CuttingPlaneSymbol,
             DatumFeatureSymbol, DatumTarget, Dimension, eMarking, Fastener, FeatureControlFrame,
             FitDesignation, LineWeld, Locator, MaterialSpecification, MeasurementPoint, Note, Organisation,
             PartSpecification, ProcessSpecification, Region, SpotWeld, SurfaceFinish, UserDefinedSymbol,
             Table)
    VOR_ENUM(VorValidationOriginType, AssociatedOrigin)

    _VorPMIModelViewImpl* getImpl() const;
};
