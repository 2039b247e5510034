#pragma once

#include <quill/core/VorEnum.h>
#include <quill/core/VorRefCounted.h>
#include <quill/features/VorFeatureValues.h>
#include <quill/pmi/VorDataType.h>

class VorFeatureImpl;

/// How a product is made or joined: a weld, a hole, a thread, a datum. VorEntityFactory::createFeature makes
/// one; a part, an assembly or a group that it is added to holds it.
///
/// Calls answer 1 for success, or post a warning, change nothing and answer 0. Getters clear their outputs
/// first. What a getter hands out stays its container's, but for the arrays of getPolylineData.
class QUILL_API VorFeature : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorFeature, VorFEATURE)

    VOR_ENUM(SubType, Threaded, Hole, ContinuousJoin, AdhesiveBead, ArcWeld, FilletWeld, GrooveWeld,
             PlugSlotWeld, Datum, PinDatum, SurfaceDatum, MeasurementLocator, DiscreteJoin, AdhesiveDollop,
             ArcSpotWeld, MechanicalClinch, Rivet, WeldNut, WeldStud, ResistanceWeld, JointMark, AdhesiveFill,
             SurfaceWeld, Group)
    VOR_ENUM(PolylineStyle, SolidStyle, DashedStyle, DottedStyle, DashedDotted, DashedDottedDotted,
             LongDashed, CenterDashed, CenterDashedDashed, Invisible, LongDashedDotted,
             LongDashedDoubleDotted, LongDashedTripleDotted, LongDashedDoubleShortDashed, Undulating,
             SolidWithZigZags, Railway)
    VOR_ENUM(ColourSpecification, RGB = 3, RGBA)

    VorFeature(const VorFeature&) = delete;
    VorFeature& operator=(const VorFeature&) = delete;

    SubType getSubType() const;
    int getCadType() const; ///< 101: the entity type by which references name any feature

    /// Not negative. A feature without one gets a free one in the file, and has that when it is read.
    VOR_FEATURE_VALUE(Id, int)
    VOR_FEATURE_TEXT(Name)             ///< can't be emptied
    VOR_FEATURE_VALUE(Suppressed, int) ///< 0 by default
    VOR_FEATURE_VALUE(Editable, int)   ///< 0 by default
    VOR_FEATURE_TEXT(Revision)
    VOR_FEATURE_TEXT(Description)
    VOR_FEATURE_TEXT(StringId)

    // The host's own values. Names under which files keep the values of the class are refused.

    int addGeneralAttribute(const VorString& name, const VorString& value, const VorString& unit,
                            const VorString& category, VorMeasureEnum dimensionality, VorDataType type,
                            int editable);
    int numGeneralAttributes() const;
    int getGeneralAttribute(int index, VorString& name, VorString& value, VorString& unit,
                            VorString& category, VorMeasureEnum& dimensionality, VorDataType& type,
                            int& editable) const;
    int addGeneralAttributeListValue(int index, const VorString& listValue);
    int numGeneralAttributeListValues(int index) const;
    int getGeneralAttributeListValue(int index, int listIndex, VorString& listValue) const;

    /// A file keeps one value for a key.
    int addProperty(const VorString& key, const VorString& value, int hidden = 0);
    int numProperty() const;
    int getProperty(int index, VorString& key, VorString& value, int& hidden) const;

    /// An edge (type 48), a face (49) or a wire (52). The path leads from the assembly to the part that has
    /// it, and follows that once the feature has been added.
    int addAssociatedGeometry(int id, int type, const VorString& path = VorString());
    int numAssociatedGeometry() const;
    int getAssociatedGeometry(int index, int& id, int& type, VorString& path) const;
    int getAssociatedGeometry(int index, int& id, int& type) const;

    // What a viewer draws

    /// The label is ASCII.
    int setLabelParameters(const VorString& label, const double labelOrigin[3], const double labelXAxis[3],
                           const double labelYAxis[3], int flatToScreen, double height);
    int getLabelParameters(VorString& label, double labelOrigin[3], double labelXAxis[3],
                           double labelYAxis[3], int& flatToScreen, double& height) const;

    /// The indices are the first vertex of each polyline and then the number of vertices; `verticesLength`
    /// counts floats. Widths, styles and colours have one entry for each polyline, or are null.
    int setPolylineData(int indicesLength, const int* indices, int verticesLength, const float* vertices,
                        const int* widths = nullptr, const PolylineStyle* styles = nullptr,
                        ColourSpecification colourComponents = RGB, const float* colours = nullptr);
    /// The arrays are the caller's: VorEntityFactory::deleteMemory. Those that weren't set are null.
    int getPolylineData(int& indicesLength, int*& indices, int& verticesLength, float*& vertices,
                        int*& widths, PolylineStyle*& styles, ColourSpecification& colourSpecification,
                        float*& colours) const;
    int getPolylineData(int& indicesLength, int*& indices, int& verticesLength, float*& vertices) const;

    VorFeatureImpl* getImpl() const { return _impl; }

  protected:
    VorFeature() = default;
    ~VorFeature() override;
    int setSubType(SubType subType);

    VorFeatureImpl* _impl = nullptr;
};
