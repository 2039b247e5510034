#pragma once

#include <quill/core/VorUnits.h>
#include <quill/hierarchy/VorHierarchy.h>

class VorCae;
class VorFeature;
class VorPMIEntity;
class VorPMIModelViewList;
class VorPMIReference;
class VorReferenceMap;
class _VorUnitHierarchy;

/// An assembly or a part: a node with content of its own, which has a length unit, mass properties, PMI, CAE
/// results and features. Any number of instances may place it.
class QUILL_API VorUnitHierarchy : public VorHierarchy {
  public:
    VOR_CLASS_TYPE(VorUnitHierarchy, VorUNITHIERARCHY)

    VOR_ENUM(VorMassUnits, VorUNKNOWN, VorMICROGRAMS, VorMILLIGRAMS, VorGRAMS, VorKILOGRAMS, VorOUNCES,
             VorPOUNDS)
    VOR_ENUM(VorForceUnits, VorFORCE_UNIT_UNKNOWN, VorFORCE_UNIT_MILLINEWTONS, VorFORCE_UNIT_NEWTONS,
             VorFORCE_UNIT_POUNDS)
    /// Whether the CAD system computed a value or somebody stated it. Both are kept side by side.
    VOR_ENUM(VorDeterminationMethod, VorDETERMINATION_CAD, VorDETERMINATION_ASSERTED)
    VOR_ENUM(VorPMISortMethod, VorPMI_SORT_UNKNOWN, VorPMI_SORT_ALPHABETIC, VorPMI_SORT_ALPHANUMERIC)
    VOR_ENUM(VorPMISortDirection, VorPMI_SORT_NONE, VorPMI_SORT_ASCENDING, VorPMI_SORT_DESCENDING)
    VOR_ENUM(VorPMISortNum, VorPMI_SORT_FIRST, VorPMI_SORT_SECOND, VorPMI_SORT_THIRD)
    VOR_ENUM(VorPMISortGrouping, VorPMI_SORT_UNSET, VorPMI_SORT_ASSEMBLY_STRUCTURE, VorPMI_SORT_PART_NAME,
             VorPMI_SORT_PMI_TYPE, VorPMI_SORT_CUSTOM)
    VOR_ENUM(VorValidationCountType, Annotation, AttributeNote, Balloon, BundleDressingNote, CalloutDimension,
             Centerline, Chamfer, CircleCentre, CoordinateNote, Crosshatch, CuttingPlaneSymbol,
             DatumFeatureSymbol, DatumTarget, Dimension, eMarking, Fastener, FeatureControlFrame,
             FitDesignation, LineWeld, Locator, MaterialSpecification, MeasurementPoint, ModelView, Note,
             Organisation, PartSpecification, ProcessSpecification, Region, SpotWeld, SurfaceFinish,
             UserDefinedSymbol, Table)

    int setUnits(VorUnits units);
    int getUnits(VorUnits& units) const;

    /// Mass properties, with 16 digits in files. A getter answers 0, and clears, what was never set.
    int setMassUnits(VorMassUnits massUnit);
    int getMassUnits(VorMassUnits& massUnit) const;
    int setForceUnits(VorForceUnits forceUnit);
    int getForceUnits(VorForceUnits& forceUnit) const;
    int setSurfaceArea(double area, VorDeterminationMethod method);
    int getSurfaceArea(double& area, VorDeterminationMethod method) const;
    int setVolume(double volume, VorDeterminationMethod method);
    int getVolume(double& volume, VorDeterminationMethod method) const;
    int setDensity(double density, VorDeterminationMethod method);
    int getDensity(double& density, VorDeterminationMethod method) const;
    int setMass(double mass, VorDeterminationMethod method);
    int getMass(double& mass, VorDeterminationMethod method) const;
    int setCenterOfGravity(double x, double y, double z, VorDeterminationMethod method);
    int getCenterOfGravity(double& x, double& y, double& z, VorDeterminationMethod method) const;
    int setMaterialThickness(double thickness);
    int getMaterialThickness(double& thickness) const;
    int setCADPartName(const VorString& name);
    int getCADPartName(VorString& name) const;
    int setCADSource(const VorString& source);
    int getCADSource(VorString& source) const;
    int setYoungsModulus(double YoungsModulus);
    int getYoungsModulus(double& YoungsModulus) const;
    int setMomentOfInertia(double xx, double yy, double zz, double xy, double xz, double yz);
    int getMomentsOfInertia(double& xx, double& yy, double& zz, double& xy, double& xz, double& yz) const;

    /// The date that the file gave the node. With toUTC a date of known offset is converted, and isUTC says
    /// so.
    int getDate(bool toUTC, short& year, short& month, short& day, short& hour, short& minute, short& second,
                int& isUTC) const;
    int numInstances() const; ///< how many instances place this node

    /// Product manufacturing information. An entity belongs to one node; adding it elsewhere moves it.
    int numPMI(VorEntity::TypeID type);
    int addPMI(VorPMIEntity* entity);
    int getPMI(int index, VorPMIEntity*& entity, VorEntity::TypeID type);
    int deletePMI(VorPMIEntity* entity);
    int deletePMI(int index, VorEntity::TypeID type);
    int findPMI(int id, VorEntity::TypeID classTypeId, VorPMIEntity*& pmi);
    int AddPMIAssociation(int reason, const VorPMIReference& srcReference,
                          const VorPMIReference& dstReference);
    int numPMIAssociation();
    int GetPMIAssociation(int index, int& reason, VorPMIReference& srcReference,
                          VorPMIReference& dstReference, VorReferenceMap* referenceMap);
    int DeletePMIAssociation(int index, int number);
    int numPMIModelViewLists();
    int GetPMIModelViewList(int index, VorPMIModelViewList*& pMVList);
    /// How a viewer is to sort PMI. Method and direction are set together or not at all; a grouping of a rank
    /// needs those of the ranks before it.
    int setPMISortMethod(VorPMISortMethod sortMethod, VorPMISortDirection sortDir);
    int getPMISortMethod(VorPMISortMethod& sortMethod, VorPMISortDirection& sortDir) const;
    int setPMISortExcludes(int nNumTypes, int* nTypes); ///< adds to the types excluded so far
    int getPMISortExcludes(int& nNumTypes,
                           int*& nTypes) const; ///< the caller frees a non-empty array
    int addPMISortGrouping(VorPMISortNum sortNum, VorPMISortGrouping grouping, const VorString& custom);
    int getPMISortGrouping(VorPMISortNum sortNum, VorPMISortGrouping& grouping, VorString& custom) const;
    int setDefaultModelView(const VorPMIReference& viewInformation); ///< an empty one takes it away
    int getDefaultModelView(VorPMIReference& viewInformation) const;
    int AddPMITextData(const VorString& key, const VorString& value);
    int numPMITextData();
    int GetPMITextData(int index, VorString& key, VorString& value);

    int setCAE(VorCae* cae);
    int getCAE(VorCae*& cae);
    int hasCAE() const;
    /// Components come back from a file before their siblings. Needs VorEnvironment::VorIS_COMPONENT_ENABLED.
    int setIsComponent(int isComponent);
    int isComponent() const;
    int numFeatures();
    int addFeature(VorFeature* feature);
    int getFeature(int index, VorFeature*& feature);

    /// Counts by which a receiver checks that nothing was lost. They need the version first.
    int setValidationVersion(int major, int minor);
    int getValidationVersion(int& major, int& minor) const;
    int getValidationVersion(int& version) const;
    int addValidationCount(VorValidationCountType type, int count);
    int getValidationCount(VorValidationCountType type, int& count) const;

  protected:
    friend class _VorUnitHierarchy;
    VorUnitHierarchy(_VorHierarchy& block, _VorUnitHierarchy& units) : VorHierarchy(block), _units(units) {}
    ~VorUnitHierarchy() override = default;

    _VorUnitHierarchy& _units;
};
