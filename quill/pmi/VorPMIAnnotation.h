#pragma once

#include <quill/core/VorUnits.h>
#include <quill/pmi/VorPMIVisualEntity.h>

class VorPMIAnnotationOutline;
class VorPMIDisplayAreaGeometryGroup;
class VorPMIReference;
class VorPMIText;
class VorPMITextFormat;

/// What all annotations share: the look of their text, leaders, keywords and general attributes.
class QUILL_API VorPMIAnnotation : public VorPMIVisualEntity {
  public:
    VOR_PMI_HANDLE(VorPMIAnnotation, VorPMIANNOTATION)

    VOR_ENUM(VorValidationAreaType, AttachedArea, AssociatedArea)
    VOR_ENUM(VorValidationCentroidType, PolylineCentroid)
    VOR_ENUM(VorValidationLengthType, PolylineLength, AttachedLength, AssociatedLength)
    VOR_ENUM(VorValidationOriginType, AssociatedOrigin, AttachedOrigin)

    VOR_PROPERTY(AccountabilityId, int)
    VOR_PROPERTY(AttachmentType, VorPMIAttachmentType)
    VOR_PROPERTY(Blanked, int)
    VOR_PROPERTY(Bold, int)
    VOR_PROPERTY(CommaAsDecimal, int)
    VOR_PROPERTY(Description, VorString)
    VOR_PROPERTY(FeatureIdentification, VorString)
    VOR_PROPERTY(Flag, int)
    VOR_PROPERTY(Font, VorString)
    VOR_PROPERTY(Group, VorString)
    VOR_PROPERTY(InFront, unsigned)
    VOR_PROPERTY(Italic, int)
    VOR_PROPERTY(ItalicAngle, double)
    VOR_PROPERTY(Justification, VorPMIJustification)
    VOR_PROPERTY(Language, VorString)
    VOR_PROPERTY(LineFactor, double)
    VOR_PROPERTY(OriginAnchor, VorPMIOriginAnchor)
    VOR_PROPERTY(PanZoom, int)
    VOR_POINT(ParallelToScreenRotationPoint)
    VOR_PROPERTY(ParallelToScreenScale, double)
    VOR_PROPERTY(RevisionModifier, VorString)
    VOR_PROPERTY(SafetyClassification, VorString)
    VOR_PROPERTY(SpaceFactor, double)
    VOR_PROPERTY(StackFactor, double)
    VOR_PROPERTY(Strikethrough, VorPMIStrikethrough)
    VOR_PROPERTY(Subscript, VorPMISubscript)
    VOR_PROPERTY(SymbolColour, VorString)
    VOR_PROPERTY(TextAspect, double)
    VOR_PROPERTY(TextColour, VorString)
    VOR_POINT(TextDirection)
    VOR_PROPERTY(TextHeight, double)
    VOR_POINT(TextOrigin)
    VOR_POINT(TextRotationPoint)
    VOR_PROPERTY(TextThickness, VorPMITextLineThickness)
    VOR_PROPERTY(Underline, VorPMIUnderline)
    VOR_PROPERTY(Unit, VorString)
    VOR_PROPERTY(Units, VorPMIUnits)
    VOR_PROPERTY(Usage, VorString)
    VOR_PROPERTY(Valid, VorPMITriStateBoolean)
    VOR_PROPERTY(ValueToCustomer, VorString)
    VOR_WIDTH(TextLineWidth)

    // Lists and members
    VOR_VALUES(Keyword, Keyword, VorString, int)
    VOR_VALUES(UriRefs, UriRefs, VorString, int)
    VOR_MEMBERS(UnitSymbol, VorPMIText, int)
    VOR_MEMBERS(DisplayAreaGeometryGroup, VorPMIDisplayAreaGeometryGroup, int)
    VOR_MEMBER(Outline, VorPMIAnnotationOutline)
    VOR_MEMBER(TextFormat, VorPMITextFormat)

    /// The plane that the annotation is drawn in.
    int getDisplayPlane(double origin[3], double xAxis[3], double zAxis[3]) const;
    int setDisplayPlane(double origin[3], double xAxis[3], double zAxis[3],
                        VorPMIPropertyVisibility visibility);
    int unsetDisplayPlane();
    /// In screen coordinates from 0 to 1.
    int getParallelToScreenAnchor(double& x, double& y) const;
    int setParallelToScreenAnchor(double x, double y, VorPMIPropertyVisibility visibility);
    int unsetParallelToScreenAnchor();
    /// One of the two is enough. The setter leaves a component alone that it is given no text for.
    int getNameComponents(VorString& pmiName, VorString& pmiDisplayName) const;
    int setNameComponents(const VorString& pmiName, const VorString& pmiDisplayName,
                          VorPMIPropertyVisibility visibility);
    int unsetNameComponents();
    VOR_VISIBLE_PROPERTY(Layer, int) ///< an annotation lies on one layer at most
    VOR_VISIBLE_PROPERTY(Prime, int) ///< 1 until it is set

    VOR_GENERAL_ATTRIBUTES()
    int unsetGeneralAttrbuteListValue(int index, int listIndex); ///< as older hosts spell it

    /// References to the place where two things meet.
    int addIntersectionReference(const VorPMIReference& dst1, const VorPMIReference& dst2, int reason,
                                 int origin);
    int numIntersectionReferences(int& number) const;
    int getIntersectionReference(int index, VorPMIReference& dst1, VorPMIReference& dst2, int& reason,
                                 int& origin) const;
    int unsetIntersectionReference(int index);

    // Leaders
    VOR_ITEMS(Leader, Leaders)
    VOR_ITEM_PROPERTY(LeaderAllAroundSymbolSize, double)
    VOR_ITEM_PROPERTY(LeaderArrowAngle, double)
    VOR_ITEM_PROPERTY(LeaderArrowColour, VorString)
    VOR_ITEM_PROPERTY(LeaderArrowLength, double)
    VOR_ITEM_PROPERTY(LeaderArrowLineThickness, VorPMITextLineThickness)
    VOR_ITEM_PROPERTY(LeaderArrowLineType, VorPMILineStyle)
    VOR_ITEM_PROPERTY(LeaderArrowOutsideLength, double)
    VOR_ITEM_PROPERTY(LeaderArrowPlacement, VorPMIArrowPlacement)
    VOR_ITEM_PROPERTY(LeaderArrowType, VorPMILeaderArrowType)
    VOR_ITEM_WIDTH(LeaderArrowWidth)
    VOR_ITEM_PROPERTY(LeaderColour, VorString)
    VOR_ITEM_POINT(LeaderDirection)
    VOR_ITEM_PROPERTY(LeaderDotDiameter, double)
    VOR_ITEM_PROPERTY(LeaderExtensionJogAngle, double)
    VOR_ITEM_PROPERTY(LeaderExtensionJogDefinition, VorPMIExtensionJogDefinition)
    VOR_ITEM_PROPERTY(LeaderExtensionJogEnd, double)
    VOR_ITEM_PROPERTY(LeaderExtensionJogOut, int)
    VOR_ITEM_PROPERTY(LeaderExtensionJogStart, double)
    VOR_ITEM_PROPERTY(LeaderExtensionJogging, VorPMIExtensionJogging)
    VOR_ITEM_PROPERTY(LeaderExtensionLineColour, VorString)
    VOR_ITEM_PROPERTY(LeaderExtensionLineExtension, double)
    VOR_ITEM_PROPERTY(LeaderExtensionLineGap, double)
    VOR_ITEM_PROPERTY(LeaderExtensionLineThickness, VorPMITextLineThickness)
    VOR_ITEM_PROPERTY(LeaderExtensionLineType, VorPMILineStyle)
    VOR_ITEM_WIDTH(LeaderExtensionWidth)
    VOR_ITEM_PROPERTY(LeaderHalfArrow, VorPMIHalfArrow)
    VOR_ITEM_PROPERTY(LeaderLeaderAttachment, VorPMILeaderAttachment)
    VOR_ITEM_PROPERTY(LeaderLineTextGap, double)
    VOR_ITEM_PROPERTY(LeaderLineThickness, VorPMITextLineThickness)
    VOR_ITEM_PROPERTY(LeaderLineType, VorPMILineStyle)
    VOR_ITEM_PROPERTY(LeaderOffsetCentre, int)
    VOR_ITEM_PROPERTY(LeaderPerpendicularToStub, int)
    VOR_ITEM_PROPERTY(LeaderPerpendicularToTerminator, int)
    VOR_ITEM_PROPERTY(LeaderRadiusToCentre, int)
    VOR_ITEM_PROPERTY(LeaderStubAttachment, VorPMIStubAttachment)
    VOR_ITEM_PROPERTY(LeaderStubDirection, VorPMIDimensionStubDirection)
    VOR_ITEM_PROPERTY(LeaderStubLength, double)
    VOR_ITEM_PROPERTY(LeaderSuppressed, int)
    VOR_ITEM_POINT(LeaderTerminator)
    VOR_ITEM_PROPERTY(LeaderTextOverLeaderFactor, double)
    VOR_ITEM_PROPERTY(LeaderTextOverStubFactor, double)
    VOR_ITEM_WIDTH(LeaderWidth)
    VOR_ITEM_PROPERTY(LeadertParm, double)
    int getLeaderuvParm(int index, double& u, double& v) const;
    int setLeaderuvParm(int index, double u, double v, VorPMIPropertyVisibility visibility);
    int unsetLeaderuvParm(int index);

    /// The points at which a leader bends.
    int addLeaderJog(int leaderIndex, double x, double y, double z, VorPMIPropertyVisibility visibility);
    int numLeaderJogs(int leaderIndex, int& numJogs) const;
    int getLeaderJog(int leaderIndex, int jogIndex, double& x, double& y, double& z) const;
    int unsetLeaderJog(int leaderIndex, int jogIndex);

    /// What a leader ends on: one thing, or the intersection of two. Only the getter with two destinations
    /// reads both kinds.
    int setLeaderReference(int index, const VorPMIReference& destination,
                           VorPMIPropertyVisibility visibility);
    int setLeaderReference(int index, const VorPMIReference& destination1,
                           const VorPMIReference& destination2, VorPMIPropertyVisibility visibility);
    int setLeaderReference(int index, int dstId, int dstType, const VorString& path,
                           VorPMIPropertyVisibility visibility);
    int getLeaderReference(int index, VorPMIReference& destination) const;
    int getLeaderReference(int index, VorPMIReference& destination1, VorPMIReference& destination2) const;
    int getLeaderReference(int index, int& dstId, int& dstType, VorString& path) const;
    int unsetLeaderReference(int index);

    /// Measures by which a receiver checks the translation. They can be added once the node has a validation
    /// version. Origins add up; the others replace the value of their type.
    int addValidationLength(VorValidationLengthType type, double length, VorUnits unit);
    int getValidationLength(VorValidationLengthType type, double& length, VorUnits& unit) const;
    int addValidationArea(VorValidationAreaType type, double area, VorUnits unit);
    int getValidationArea(VorValidationAreaType type, double& area, VorUnits& unit) const;
    int addValidationCentroid(VorValidationCentroidType type, double x, double y, double z);
    int getValidationCentroid(VorValidationCentroidType type, double& x, double& y, double& z) const;
    int addValidationOrigin(VorValidationOriginType type, double x, double y, double z);
    int numValidationOrigins(VorValidationOriginType type, int& number) const;
    int getValidationOrigin(VorValidationOriginType type, int index, double& x, double& y, double& z) const;
    int addValidationString(const VorString& unicodeString);
    int getValidationString(VorString& unicodeString) const;

    /// Removes from texts, outlines and the parts of a table each formatting value that they would inherit
    /// anyway. It looks at the members that were added or fetched, and fails when there is none.
    int optimizeAnnotationProperties();
};
