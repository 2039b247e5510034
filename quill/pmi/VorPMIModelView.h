#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIModelViewImpl;

/// A way to look at the model: a camera, a style and the PMI that is shown. The layers that it shows are set
/// through VorLayerManager::addLayers.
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

    // The camera. Its numbers are kept in single precision; they start at 0, and unsetting makes them 0.
    /// An axis and the angle about it.
    int getEyeDirection(double& x, double& y, double& z, double& angle) const;
    int setEyeDirection(double x, double y, double z, double angle);
    int unsetEyeDirection();
    int getEyePosition(double& x, double& y, double& z) const;
    int setEyePosition(double x, double y, double z);
    int unsetEyePosition();
    int getTargetPoint(double& x, double& y, double& z) const;
    int setTargetPoint(double x, double y, double z);
    int unsetTargetPoint();
    int getViewAngle(double& x, double& y, double& z) const;
    int setViewAngle(double x, double y, double z);
    int unsetViewAngle();
    VOR_VISIBLE_PROPERTY(ViewportDiameter, double)
    VOR_VISIBLE_PROPERTY(ClipThickness, double)
    VOR_VISIBLE_PROPERTY(BClip, int)   ///< whether it clips
    VOR_VISIBLE_PROPERTY(BActive, int) ///< whether a viewer starts with it
    int getViewId(int& viewId) const;  ///< at first the id of the entity
    int setViewId(int viewId);
    VOR_PROPERTY(CameraType, VorPMICameraType) ///< perspective by default

    // How the model looks in it
    VOR_PROPERTY(Style, VorPMIModelViewStyle)
    VOR_PROPERTY(ShadingStyle, VorPMIShadingStyle) ///< flat by default
    VOR_PROPERTY(HiddenStyle, VorPMIHiddenStyle)   ///< invisible by default
    VOR_PROPERTY(HiddenColour, VorString)
    VOR_PROPERTY(Exploded, int)
    VOR_PROPERTY(TextReorientation, int)       ///< on by default
    VOR_PROPERTY(ViewBehavior, unsigned short) ///< 16 flags for the viewer
    int getEdgeColour(VorString& colour, int& fromBody) const;
    int setEdgeColour(const VorString& colour, int fromBody, VorPMIPropertyVisibility visibility);
    int unsetEdgeColour();
    int getBackgroundColour(VorString& bottomLeft, VorString& bottomRight, VorString& topLeft,
                            VorString& topRight) const;
    int setBackgroundColour(const VorString& bottomLeft, const VorString& bottomRight,
                            const VorString& topLeft, const VorString& topRight,
                            VorPMIPropertyVisibility visibility);
    int unsetBackgroundColour();

    // What it shows, by getId() and getCadType(); no other views. A reason of -1 takes the usual one.
    int addMember(int dstId, int dstType, const VorString& path = {}, int reason = -1);
    int numMembers(int& count) const;
    int getMember(int index, int& dstId, int& dstType, VorString& path, int& reason) const;
    int getMember(int index, int& dstId, int& dstType, VorString& path) const;
    int unsetMember(int index);

    // Any key of its table; numProperties() counts them.
    int addAttrProperty(const VorString& key, const VorString& value, int hidden);
    int getAttrProperty(const VorString& key, VorString& value, int& hidden) const;
    int getAttrProperty(int index, VorString& key, VorString& value, int& hidden) const;
    VOR_GENERAL_ATTRIBUTES()

    // By which a receiver checks it. Adding needs a validation version on the node.
    virtual int addValidationCount(VorValidationCountType type, int count);
    virtual int getValidationCount(VorValidationCountType type, int& count) const;
    int addValidationOrigin(VorValidationOriginType type, double x, double y, double z);
    int numValidationOrigins(VorValidationOriginType type, int& number) const;
    int getValidationOrigin(VorValidationOriginType type, int index, double& x, double& y, double& z) const;
    int addValidationPoint(double fromX, double fromY, double fromZ, double toX, double toY, double toZ);
    int numValidationPoints(int& number) const;
    int getValidationPoint(int index, double& fromX, double& fromY, double& fromZ, double& toX, double& toY,
                           double& toZ) const;
    int addValidationString(const VorString& unicodeString);
    int getValidationString(VorString& unicodeString) const;
};
