/*
 * Gives a host one entrance to the library: static functions that start and stop it, hand out its
 * managers and make its objects, so no instance of the factory is needed. Creators that share a
 * name are told apart by the number and types of their arguments, which means that a new overload
 * can make existing calls ambiguous. Default arguments are compiled into the caller, so a changed
 * default reaches a host only when that host is rebuilt. A node kept past the last fini stays an
 * object, but has lost its layers, sets, fonts and results.
 */
#pragma once

#include <quill/attributes/VorAttrib.h>
#include <quill/attributes/VorImageStamp.h>
#include <quill/attributes/VorShaderParam.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/config/VorParser.h>
#include <quill/core/VorEntity.h>
#include <quill/core/VorString.h>
#include <quill/features/VorFeature.h>
#include <quill/shapes/VorPrim.h>
#include <quill/shapes/VorShape.h>
#include <quill/shapes/VorVertexPool.h>

// Naming these classes is enough here, because a returned pointer or a pointer parameter needs no
// definition. A host includes the header of a class before it calls its members or passes it as
// its base, as with a part given to createInstance. The headers included above are needed in full
// for the enumerations nested in their classes, which can't be declared ahead.
class VorAdvPrimAreaDef;
class VorAdvPrimBoxDef;
class VorAdvPrimCircle;
class VorAdvPrimConeDef;
class VorAdvPrimCylinderDef;
class VorAdvPrimCylinderPipeDef;
class VorAdvPrimDiskDef;
class VorAdvPrimExtrudedAreaDef;
class VorAdvPrimExtrudedProfileDef;
class VorAdvPrimLine;
class VorAdvPrimLoop;
class VorAdvPrimNURBSCurve;
class VorAdvPrimProfile;
class VorAdvPrimRevolvedAreaDef;
class VorAdvPrimRevolvedProfileDef;
class VorAdvPrimRingDef;
class VorAdvPrimSet;
class VorAdvPrimSphereDef;
class VorAdvPrimTorusDef;
class VorAdvPrimTorusPipeDef;
class VorAssembly;
class VorBoxSet;
class VorBrep;
class VorBundle;
class VorCADExporter;
class VorCADImporter;
class VorCae;
class VorCaeColorbar;
class VorCaeLegend;
class VorCaeManager;
class VorCircleCurve;
class VorCoedge;
class VorConfig;
class VorConfigGroup;
class VorConfigItem;
class VorCrosshatchPattern;
class VorCylinderSet;
class VorEdge;
class VorEllipseCurve;
class VorEntityList;
class VorEntityStack;
class VorEntityTable;
class VorFace;
class VorGuidManager;
class VorHarness;
class VorHyperbolaCurve;
class VorImageStamp;
class VorInfiniteLight;
class VorInstance;
class VorLayerManager;
class VorLineCurve;
class VorLineStripSet;
class VorLoop;
class VorMaterial;
class VorMotionExporter;
class VorMotionManager;
class VorNURBSSurface;
class VorParabolaCurve;
class VorParserAction;
class VorParserContext;
class VorPart;
class VorPartTable;
class VorPMIEntity;
class VorPMIModelViewList;
class VorPoint;
class VorPMIGlyph;
class VorPointLight;
class VorPointSet;
class VorPolygonSet;
class VorProperty;
class VorPropertyFilter;
class VorPyramidSet;
class VorReferenceMap;
class VorReferenceSetManager;
class VorRegion;
class VorSegment;
class VorShaderEffects;
class VorShaderParam;
class VorShell;
class VorSphereSet;
class VorStack;
class VorTessAssociation;
class VorTessGroup;
class VorTessParams;
class VorTexImage;
class VorTexImageDescription;
class VorTransform;
class VorTraverser;
class VorTriPrismSet;
class VorTriStripSet;
class VorUnitHierarchy;
class VorUVCurve;
class VorVertex;
class VorVertexPool;
class VorWire;
class VorWrep;
class VorWrepWire;
class VorXYZCurve;

/// Starts and stops the library, and makes every object of its interface.
///
/// Call init before anything else and fini once for each init. What a creator answers belongs to nobody yet:
/// its reference count is 0. Hand it to a parent, or keep it with ref and give it up with unref. A creator
/// that can't do its work reports why and answers null.
class QUILL_API VorEntityFactory {
  public:
    // Names the factory in the journal, as in Call(className, "deleteMemory"). It is written out
    // by hand because the factory has no VorEntity base, and VOR_CLASS would declare a typeID that
    // overrides nothing.
    static constexpr const char* className = "VorEntityFactory";

    /// Whether the solid-modelling kernel is started.
    VOR_ENUM(marbelOption, VorMARBEL_OFF, VorMARBEL_ON)
    /// The release whose defaults the options of VorEnvironment get.
    VOR_ENUM_AND(VorENVIRONMENT_63, environmentOption, VorENVIRONMENT_CURRENT, VorENVIRONMENT_106,
                 VorENVIRONMENT_103, VorENVIRONMENT_101, VorENVIRONMENT_90, VorENVIRONMENT_85,
                 VorENVIRONMENT_80, VorENVIRONMENT_71, VorENVIRONMENT_70, VorENVIRONMENT_66)

    // The library

    /// The first call starts the library; calls inside it only count. With a journal file every call that the
    /// host makes is written there.
    static void init(marbelOption xtOption = VorMARBEL_OFF,
                     environmentOption envOption = VorENVIRONMENT_CURRENT, const char* journalFile = nullptr);
    /// The call that matches the first init stops the library. Objects may still be released afterwards.
    static void fini();
    // Calls nest like brackets. After init, init, fini one init is still open and the library runs
    // on; the next fini stops it. The options of an inner init start nothing, since only the first
    // call does. When the closing fini comes from a callback of an import or export, the stop
    // waits until the last such call has ended.
    static int initCount();
    // Asking for the kernel is no proof that it runs: startKernel takes the option asked for and
    // answers with the state that it reached.
    static marbelOption getXTOption();

    /// The one manager of each kind, from the first init to the last fini; otherwise null.
    static VorLayerManager* getLayerManager();
    // Each getter is defined in the folder of its manager, beside the functions that start and
    // stop it. Ask again after a restart instead of keeping the pointer, because a manager doesn't
    // outlast the last fini.
    static VorGuidManager* getGuidManager();
    static VorReferenceSetManager* getReferenceSetManager();
    static VorCaeManager* getCaeManager();
    static VorMotionManager* getMotionManager();
    // Unlike the other functions named create, this one makes nothing for the caller alone. A
    // change to the filter is seen by every later export, whoever asked for it.
    static VorPropertyFilter* createPropertyFilter(); ///< the one filter that every export uses

    /// Releases an array that the library handed out.
    static int deleteMemory(VorString* memory);
    /// Releases a plain block that the library handed out.
    static int deleteMemory(void* memory);
    /// Leaves a remark in the journal.
    static void journalComment(const VorString& comment);

    // Product structure

    static VorAssembly* createAssembly(const VorString& name, int versionNum);
    // The version comes before the instance number. Both are plain ints, so a swapped pair still
    // compiles; the same holds for createPart.
    static VorAssembly* createAssembly(const VorString& name, int versionNum, int instId);
    static VorPart* createPart(const VorString& name, int versionNum);
    static VorPart* createPart(const VorString& name, int versionNum, int instId);
    // The argument is the common base of parts and assemblies, so one function serves both. A bolt
    // that is already placed once needs four instances to appear five times.
    static VorInstance* createInstance(VorUnitHierarchy* hier); ///< places a part or an assembly once more
    static VorInstance* createInstance(VorUnitHierarchy* hier, int instId);
    static VorPartTable* createPartTable();
    static VorReferenceMap* createReferenceMap();
    static VorTraverser* createTraverser();
    /// Visits only what the named layer filters show; their names are separated by commas.
    static VorTraverser* createTraverser(const VorString& sLayerFilters);

    // Properties

    static VorProperty* createProperty(const VorString& keyString, const VorString& value, int lateLoad = 1,
                                       int isVisible = 1);
    // The type of the value picks the overload. A double such as 1.5 converts equally well to int
    // and to float, so the call is ambiguous and doesn't compile; write 1.5f. The flags fill from
    // the left, so to change isVisible a caller has to give lateLoad as well: value, 1, 0.
    static VorProperty* createProperty(const VorString& keyString, int value, int lateLoad = 1,
                                       int isVisible = 1);
    // This form takes four arguments at most and the date form below at least seven, so their
    // number alone separates the two. There 15 March 2024 starts with 2024, 2, 15, and the second
    // mm, between hours and seconds, is the minutes.
    static VorProperty* createProperty(const VorString& keyString, float value, int lateLoad = 1,
                                       int isVisible = 1);
    /// A date; months count from 0.
    static VorProperty* createProperty(const VorString& keyString, short yyyy, short mm, short dd, short hh,
                                       short mm2, short ss, int lateLoad = 1, int isVisible = 1,
                                       int isUTC = 0);

    // Attributes

    static VorMaterial* createMaterial(
        VorAttrib::VorFieldInheritanceType inheritanceType = VorAttrib::VorFIELD_INHERITANCE_UNSET);
    static VorTexImage* createTexImage(VorTexImage::VorTexType type);
    static VorTexImageDescription* createTexImageDescription();
    static VorTexImageDescription* createTexImageDescription(const VorString& fromFile);
    static VorTransform* createTransform();
    // The parameter is a bare pointer, so the compiler can't check its length: the caller must
    // provide all 16 values. Float and double need an overload each, because a pointer to one
    // doesn't convert to a pointer to the other.
    static VorTransform* createTransform(const float* xform); ///< 16 values
    static VorTransform* createTransform(const double* xform);
    static VorImageStamp* createImageStamp(const VorString& sFileName, VorImageStamp::VorScreenPosition nPos,
                                           int nXDPI, int nYDPI);
    static VorInfiniteLight* createInfiniteLight();
    static VorPointLight* createPointLight();
    static VorShaderEffects* createShaderEffects(int enable);
    static VorShaderParam* createShaderParam(VorShaderParam::VorShaderParamType type,
                                             VorShaderParam::VorShaderValueClass valueClass,
                                             VorShaderParam::VorShaderValue value);
    static VorShaderParam* createShaderParam();
    static VorCrosshatchPattern* createCrosshatchPattern(const VorString& name);

    // Shapes. A binding says where a shape's normals, colours or texture coordinates belong; dimensions are
    // given for 8 texture channels.

    static VorTriStripSet* createTriStripSet();
    // A bare nullptr fits this overload and the one for a vertex pool equally well and doesn't
    // compile, so the pointer has to have a type.
    static VorTriStripSet* createTriStripSet(VorPolygonSet* origPolySet); ///< its polygons, triangulated
    // No bindings are passed here, since the pool received its own in createVertexPool. The pool
    // therefore has to be made before the shape.
    static VorTriStripSet* createTriStripSet(VorVertexPool* pool);
    static VorPointSet* createPointSet();
    static VorPointSet* createPointSet(VorVertexPool* pool);
    static VorLineStripSet* createLineStripSet();
    static VorLineStripSet* createLineStripSet(VorVertexPool* pool);
    static VorPolygonSet* createPolygonSet();
    static VorPolygonSet* createPolygonSet(VorVertexPool* pool);
    // The vertex flags come first and push the other bindings back by one place. With four
    // bindings the first belongs to the flags, with three to the normals, so adding or dropping
    // one argument changes what all the others mean while the call still compiles. Among the
    // shapes here only tri-strip sets take this binding.
    static VorTriStripSet* createTriStripSet(VorShape::Binding vertexFlagBinding,
                                             VorShape::Binding normBinding, VorShape::Binding colBinding,
                                             VorShape::Binding texBinding);
    static VorTriStripSet*
    createTriStripSet(VorShape::Binding vertexFlagBinding, VorShape::Binding normBinding,
                      VorShape::Binding colBinding,
                      const VorShape::TextureChannelBindings textureCoordinateDimensions[8]);
    static VorTriStripSet* createTriStripSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                                             VorShape::Binding texBinding);
    static VorTriStripSet*
    createTriStripSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                      const VorShape::TextureChannelBindings textureCoordinateDimensions[8]);
    // Point sets alone can be made with two bindings, leaving the texture coordinates out; the
    // other shapes need a texture argument as soon as bindings are given.
    static VorPointSet* createPointSet(VorShape::Binding normBinding, VorShape::Binding colBinding);
    static VorPointSet* createPointSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                                       VorShape::Binding texBinding);
    // The 8 is a rule for the caller and not for the compiler, because an array parameter is
    // really a pointer and a shorter array compiles too. Even a shape with one texture channel
    // needs an array of eight entries, 0 to 7.
    static VorPointSet* createPointSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                                       const VorShape::TextureChannelBindings textureCoordinateDimensions[8]);
    static VorLineStripSet* createLineStripSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                                               VorShape::Binding texBinding);
    static VorLineStripSet*
    createLineStripSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                       const VorShape::TextureChannelBindings textureCoordinateDimensions[8]);
    static VorPolygonSet* createPolygonSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                                           VorShape::Binding texBinding);
    static VorPolygonSet*
    createPolygonSet(VorShape::Binding normBinding, VorShape::Binding colBinding,
                     const VorShape::TextureChannelBindings textureCoordinateDimensions[8]);
    // There is only the form with eight channels, so a pool without texture coordinates still
    // needs the whole array.
    static VorVertexPool*
    createVertexPool(VorVertexPool::Binding normBinding, VorVertexPool::Binding colBinding,
                     const VorVertexPool::TextureChannelBindings textureCoordinateDimensions[8]);

    static VorBoxSet* createBoxSet();
    static VorCylinderSet* createCylinderSet();
    static VorPyramidSet* createPyramidSet();
    static VorSphereSet* createSphereSet();
    static VorTriPrismSet* createTriPrismSet();
    // Primitives take their bindings from VorPrim and not from VorShape, and there is none for
    // normals. Colours come before texture coordinates.
    static VorBoxSet* createBoxSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding);
    static VorCylinderSet* createCylinderSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding);
    static VorPyramidSet* createPyramidSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding);
    static VorSphereSet* createSphereSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding);
    static VorTriPrismSet* createTriPrismSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding);
    /// A chord above 0 is a part of the model's size; beyond 1 it leaves 0. Below 0 it is absolute: -0.1.
    static VorTessParams* createTessParams(float angularTol, float chordalTol, float lengthTol,
                                           float minAngle, float maxAspect, float holeRemovalFraction,
                                           float minEdgeLength, int trimSuppress, const VorString& lodName);
    static VorTessGroup* createTessGroup();
    static VorTessAssociation* createTessAssociation();

    // Precise geometry. The tag is the host's own number for the thing, -1 for none.

    static VorBrep* createBrep(int cadIdTag = -1);
    // In a boundary representation loops bound a face, and a coedge is the use of an edge by one
    // loop, so an edge between two faces has two coedges. A plain cube comes to 6 faces, 6 loops,
    // 24 coedges, 12 edges and 8 vertices. None of these creators takes a parent, so joining the
    // pieces is a separate step.
    static VorRegion* createRegion(int cadIdTag = -1);
    static VorShell* createShell(int cadIdTag = -1);
    static VorFace* createFace(int cadIdTag = -1);
    static VorLoop* createLoop(int cadIdTag = -1);
    static VorCoedge* createCoedge(int cadIdTag = -1);
    static VorEdge* createEdge(int cadIdTag = -1);
    static VorVertex* createVertex(int cadIdTag = -1);
    static VorWire* createWire(int cadIdTag = -1);
    static VorWrep* createWrep(int cadIdTag = -1);
    static VorHarness* createHarness(int cadIdTag = -1);
    static VorBundle* createBundle(int cadIdTag = -1);
    static VorWrepWire* createWrepWire(int cadIdTag = -1);
    static VorSegment* createSegment(int cadIdTag = -1);

    static VorPoint* createPoint(); ///< the origin
    static VorPoint* createPoint(double x, double y, double z);
    static VorLineCurve* createLineCurve(VorPoint* stPt, VorPoint* endPt);
    /// An arc runs anticlockwise around the normal; one that ends where it starts is whole.
    static VorCircleCurve* createCircleCurve(VorPoint* stPt, VorPoint* endPt, VorPoint* cntPt,
                                             const double* normal);
    // A circle's radius follows from its centre and one point, but an ellipse needs both radii
    // given. The major axis is passed too, because the normal settles only the plane and not which
    // way the longer radius points in it.
    static VorEllipseCurve* createEllipseCurve(VorPoint* stPt, VorPoint* endPt, VorPoint* cntPt,
                                               double majRadius, double minRadius, const double* normal,
                                               const double* majAxis);
    // Neither this creator nor the one for hyperbolas takes any geometry, so the caller still has
    // to describe the curve after making it.
    static VorParabolaCurve* createParabolaCurve();
    static VorHyperbolaCurve* createHyperbolaCurve();
    // This is the degree and not the order, which is one higher. A spline needs at least one
    // control point more than its degree: 4 for degree 3, and 16 for the highest degree, 15.
    static VorUVCurve* createUVCurve(int degree, int numCtlPoints); ///< degrees go up to 15
    static VorXYZCurve* createXYZCurve(int degree, int numCtlPoints);
    // Both degrees come first and then both counts, so the order is not u, u, v, v. The counts
    // multiply: 4 by 5 points make a net of 20.
    static VorNURBSSurface* createNURBSSurface(int uDegree, int vDegree, int uNumPoints, int vNumPoints);

    /// A character for a glyph set: an outline glyph, or a polygon glyph of 2 or 3 dimensions.
    static VorPMIGlyph* createGlyph(VorEntity::TypeID type, int dimension = 2);

    // PMI. The owner holds what is made for it.

    static VorPMIEntity* createPMI(VorEntity::TypeID type, VorUnitHierarchy* owner);
    static VorPMIModelViewList* createModelViewList(VorUnitHierarchy* owner);

    // Manufacturing features

    static VorFeature* createFeature(VorFeature::SubType type); ///< of the class that serves the sub type
    // Several sub types may share a class, so a type id alone can't say which of them is meant.
    // Use the overload above whenever the first one isn't wanted.
    static VorFeature* createFeature(VorEntity::TypeID type);   ///< with the first sub type of the class

    // Containers

    static VorEntityList* createEntityList(const VorEntityList& list); ///< of the same entities
    // A call without arguments lands here, because the copying overload has no default. The number
    // is room and not content: createEntityList(10) still holds no entity.
    static VorEntityList* createEntityList(int initSize = 0);          ///< empty, with room for so many
    static VorEntityStack* createEntityStack();
    static VorEntityTable* createEntityTable();
    static VorStack* createStack();

    // Advanced primitives. The class of each definition tells what its values mean.

    static VorAdvPrimSet* createAdvPrimSet();
    // Two axes are enough for the frame of this and the following primitives, since the third is
    // perpendicular to both. There is no height: the top has an origin and sizes of its own, so it
    // can differ from the base, as with a 4 by 4 base under a 2 by 2 top.
    static VorAdvPrimBoxDef* createAdvPrimBox(const double origin[3], const double xAxis[3],
                                              const double zAxis[3], const double topOrigin[3],
                                              double xBaseSize, double yBaseSize, double xTopSize,
                                              double yTopSize, int capped);
    // Only one radius is given, because the other follows from the half angle: the radius changes
    // by height times its tangent. At 45 degrees and height 1 that is 1, so a radius of 3 has 2 or
    // 4 at the other end.
    static VorAdvPrimConeDef* createAdvPrimCone(const double origin[3], const double xAxis[3],
                                                const double zAxis[3], double radius, double semiAngle,
                                                double height, int capped);
    static VorAdvPrimSphereDef* createAdvPrimSphere(const double origin[3], const double xAxis[3],
                                                    const double zAxis[3], double radius, double startAngle,
                                                    double endAngle, int capped);
    static VorAdvPrimCylinderDef* createAdvPrimCylinder(const double origin[3], const double xAxis[3],
                                                        const double zAxis[3], double radius, double height,
                                                        int capped);
    // The outer radius comes before the inner one, here and in the torus pipe and the ring. All
    // are doubles, so a swapped pair compiles.
    static VorAdvPrimCylinderPipeDef* createAdvPrimCylinderPipe(const double origin[3], const double xAxis[3],
                                                                const double zAxis[3], double outerRadius,
                                                                double innerRadius, double height,
                                                                int capped);
    static VorAdvPrimTorusDef* createAdvPrimTorus(const double origin[3], const double xAxis[3],
                                                  const double zAxis[3], double majRadius, double minRadius,
                                                  double angle, int capped);
    static VorAdvPrimTorusPipeDef* createAdvPrimTorusPipe(const double origin[3], const double xAxis[3],
                                                          const double zAxis[3], double majRadius,
                                                          double minOuterRadius, double minInnerRadius,
                                                          double angle, int capped);
    // Disks, rings and areas are flat and have no ends to close, which is why they take no capped
    // flag.
    static VorAdvPrimDiskDef* createAdvPrimDisk(const double origin[3], const double xAxis[3],
                                                const double zAxis[3], double radius);
    static VorAdvPrimRingDef* createAdvPrimRing(const double origin[3], const double xAxis[3],
                                                const double zAxis[3], double outerRadius,
                                                double innerRadius);
    static VorAdvPrimAreaDef* createAdvPrimArea(const double origin[3], const double xAxis[3],
                                                const double zAxis[3]);
    // No height is passed, so the path vector has to carry the length of the sweep as well as its
    // direction. With (0, 0, 5) the area moves 5 along the third coordinate.
    static VorAdvPrimExtrudedAreaDef* createAdvPrimExtrudedArea(const double origin[3], const double xAxis[3],
                                                                const double zAxis[3], const double path[3],
                                                                int capped);
    // The axis of the turn is a point and a direction, both separate from the frame of the area,
    // so the area can lie away from the axis that it turns around.
    static VorAdvPrimRevolvedAreaDef*
    createAdvPrimRevolvedArea(const double origin[3], const double xAxis[3], const double zAxis[3],
                              const double revPoint[3], const double revDir[3], double angle, int capped);
    // Profiles are swept like areas, but neither of their two creators has a capped flag. Code
    // that changes from an area to a profile has to drop that last argument.
    static VorAdvPrimExtrudedProfileDef* createAdvPrimExtrudedProfile(const double origin[3],
                                                                      const double xAxis[3],
                                                                      const double zAxis[3],
                                                                      const double path[3]);
    static VorAdvPrimRevolvedProfileDef*
    createAdvPrimRevolvedProfile(const double origin[3], const double xAxis[3], const double zAxis[3],
                                 const double revPoint[3], const double revDir[3], double angle);
    // These curves lie in a plane, so their points have two coordinates. An array of three
    // compiles as well, since the parameter is only a pointer.
    static VorAdvPrimLine* createAdvPrimLine(const double startPt[2], const double endPt[2]);
    // The radius isn't passed, because it is the distance from the centre to the start point:
    // centre (0, 0) and start (3, 4) give 5. The angle then takes the place of an end point.
    static VorAdvPrimCircle* createAdvPrimCircle(const double center[2], const double startPt[2],
                                                 double angle);
    static VorAdvPrimNURBSCurve* createAdvPrimNURBSCurve(int degree, int numCtlPoints);
    static VorAdvPrimLoop* createAdvPrimLoop();
    static VorAdvPrimProfile* createAdvPrimProfile();

    // JT files

    static VorCADImporter* createCADImporter();
    // Callbacks of an import or export may call fini. RunningCall keeps the library running until
    // the last of these calls has ended, so an exporter isn't left without its services halfway.
    static VorCADExporter* createCADExporter();

    // Motion, and what a node shows beside its CAE results

    static VorMotionExporter* createMotionExporter();
    static VorCae* createCAE();
    static VorCaeColorbar* createCAEColorbar();
    static VorCaeLegend* createCAELegend();

    // Configuration files. What is not written by default appears in a file only once it has been set.

    static VorConfig* createConfig();
    // The begin token comes before the end token. Both are strings, so the compiler doesn't notice
    // when they change places.
    static VorConfigGroup* createConfigGroup(const VorString& theBeginToken, const VorString& theEndToken,
                                             int writeByDefault);
    static VorConfigItem* createConfigItem(const VorString& theToken, int writeByDefault);
    // Truth values and whole numbers both arrive as int, so these creators would have identical
    // signatures under one name. That is why the kind stands in the name of the function and isn't
    // chosen by overloading.
    static VorConfigItem* createBoolConfigItem(const VorString& theToken, int theInitialValue,
                                               int writeByDefault);
    static VorConfigItem* createIntConfigItem(const VorString& theToken, int theInitialValue,
                                              int writeByDefault);
    // The initial value and the flag after it are both numbers that convert into each other, so
    // swapping them compiles.
    static VorConfigItem* createFPConfigItem(const VorString& theToken, double theInitialValue,
                                             int writeByDefault);
    static VorConfigItem* createStringConfigItem(const VorString& theToken, const VorString& theInitialValue,
                                                 int writeByDefault);
    static VorParser* createParser();
    // The callback is a plain function pointer, so a lambda fits only if it captures nothing. The
    // parser is its one argument, and whatever else the callback needs has to be reached through
    // that or through static data. Its answer goes back to the parser as a ParserControl.
    static VorParserAction* createParserAction(const VorString& regExprMatch,
                                               VorParser::ParserControl (*actionCB)(VorParser*));
    // The two patterns come first and then the two callbacks, not each pattern with its own
    // callback. Both callbacks have the same type, so only their place tells the beginning of the
    // context from its end.
    static VorParserContext* createParserContext(const VorString& beginRegExpr, const VorString& endRegExpr,
                                                 VorParser::ParserControl (*beginContextCB)(VorParser*),
                                                 VorParser::ParserControl (*endContextCB)(VorParser*));
};
