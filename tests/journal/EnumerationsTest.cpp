/*
 * Compares the names and numbers of the library's enumerations with a table written out by hand.
 * For each type the test turns one string of names into a map from value to name, counting up as
 * the compiler does, and then asks enumName for each value from just below the range to just above
 * it. Values without an entry must come back as unknown. The highest entry is also compared with
 * the real enumerator, which ties the text to the header. A change to an enumeration therefore has
 * to be made in the table too, and is noticed here when it was not intended.
 */
#include <Library.h>
#include <quill/attributes/VorAttrib.h>
#include <quill/attributes/VorImageStamp.h>
#include <quill/attributes/VorLight.h>
#include <quill/attributes/VorProperty.h>
#include <quill/attributes/VorShaderEffects.h>
#include <quill/attributes/VorShaderParam.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/VorTexImageDescription.h>
#include <quill/attributes/VorTransform.h>
#include <quill/brep/VorCurve.h>
#include <quill/brep/VorLoop.h>
#include <quill/brep/VorSurface.h>
#include <quill/brep/VorWire.h>
#include <quill/cae/VorCaeColorbar.h>
#include <quill/cae/VorCaeManager.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityStack.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorFault.h>
#include <quill/core/VorInfo.h>
#include <quill/core/VorUnits.h>
#include <quill/export/VorCADExporter.h>
#include <quill/features/VorArcWeldFeature.h>
#include <quill/features/VorDiscreteJoinFeature.h>
#include <quill/features/VorFeature.h>
#include <quill/features/VorHoleComponent.h>
#include <quill/features/VorHoleFeature.h>
#include <quill/features/VorMeasurementLocatorFeature.h>
#include <quill/features/VorSurfaceWeldFeature.h>
#include <quill/features/VorThread.h>
#include <quill/features/VorThreadedFeature.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/hierarchy/VorReferenceLink.h>
#include <quill/hierarchy/VorReferenceSet.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/import/VorCADImporter.h>
#include <quill/journal/Values.h>
#include <quill/motion/VorMotionExporter.h>
#include <quill/motion/VorMotionManager.h>
#include <quill/pmi/VorPMIAnnotation.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/shapes/VorLineStripSet.h>
#include <quill/shapes/VorPointSet.h>
#include <quill/shapes/VorPrim.h>
#include <quill/shapes/VorShape.h>
#include <quill/shapes/VorTessGroup.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/shapes/VorVertexPool.h>
#include <quill/xt/VorXTBody.h>
#include <quill/xt/VorXTGeometry.h>

#include <map>
#include <sstream>

namespace {

// One row of the table: a type, its highest enumerator and the names as text. The names are
// written out a second time on purpose, because names taken from the same source as the library's
// own would change along with it and show nothing. To add a type, give any value of it for
// declared, name the enumerator with the highest value for last, and list the names in the order
// of their values. The last name in the text has to be the one given as last.
struct Enumeration {
    // Stands for the type and not for a value. The rows pass a value-initialised enumerator, which
    // is 0 even where no name has that number, as in a list that starts at 1 or at 23150. The test
    // takes the type from it and supplies the value to be named separately.
    quill::EnumText declared;
    // Comes from the header through the enumerator, so the compiler supplies the number. If the
    // enumerator is renamed or removed, the table no longer compiles; if it moves, the comparison
    // with the counted names fails. It also sets how far the test looks, up to last + 1.
    int last;
    // Names separated by commas and counted from 0, each one higher than the name before. " = n"
    // after a name restarts the count there: "VorNONE, VorERROR, VorWARN = 16, VorMESSAGE = 256,
    // VorDEBUG = 4096" stands for 0, 1, 16, 256 and 4096. Long lists are spread over several
    // literals that the compiler joins, so each piece but the last has to end with its comma;
    // without it the names on both sides of the break would be read as one. At least one name is
    // needed, as the test reads the last entry of the map.
    const char* names;
};

// Programs that read journals know these names, and hosts and files these values.
const Enumeration enumerations[] = {
    {enumText(VorAssembly::VorValidationCentroidType()), VorAssembly::NotionalSolid, "NotionalSolid"},
    {enumText(VorAssembly::VorValidationCountType()), VorAssembly::ChildInstance, "ChildInstance"},
    {enumText(VorAttrib::Scope()), VorAttrib::VorINSTANCE, "VorINHERITED, VorSHARED, VorINSTANCE"},
    {enumText(VorAttrib::VorFieldInheritanceType()), VorAttrib::VorFIELD_INHERITANCE_FINALIZE,
     "VorFIELD_INHERITANCE_NOCHANGE, VorFIELD_INHERITANCE_UNSET, VorFIELD_INHERITANCE_SUPPRESS, "
     "VorFIELD_INHERITANCE_FINALIZE"},
    {enumText(VorCADExporter::Options()), VorCADExporter::VorGENERATE_STT_PASSTHROUGH,
     "VorNULL_OPTION, VorASSEMBLY_ONLY, VorPARTS_ONLY, VorASSEMBLY_AND_PARTS, VorPER_PART, VorQX_SHATTER, "
     "VorFULL_SHATTER, VorMONOLITHIC, VorCUSTOM, VorTESS_ONLY, VorBREP_ONLY, VorTESS_AND_BREP, "
     "VorJT_VERSION_64, VorJT_VERSION_70, VorJT_VERSION_80, VorJT_VERSION_81, VorJT_VERSION_82, "
     "VorJT_VERSION_83, VorJT_VERSION_AUTO, VorJT_VERSION_90, VorJT_VERSION_91, VorJT_VERSION_92, "
     "VorJT_VERSION_93, VorJT_VERSION_94, VorJT_VERSION_95, VorJT_VERSION_100, VorJT_VERSION_101, "
     "VorJT_VERSION_102, VorJT_VERSION_103, VorJT_VERSION_104, VorJT_VERSION_105, VorJT_VERSION_106, "
     "VorJT_VERSION_107, VorJT_VERSION_RESERVED, VorSINGLE, VorDOUBLE, VorALL, VorUPDATE, VorRELATIVE, "
     "VorABSOLUTE, VorPER_LOD, VorSEAM_SEWING_OFF, VorSEAM_SEWING_ON, VorRETRISTRIP_OFF, VorRETRISTRIP_ON, "
     "VorAUTO_REDUCE_OFF, VorAUTO_REDUCE_ON, VorAJT_WRITE_OFF, VorAJT_WRITE_ON, VorCLEANSE_FILENAMES_OFF, "
     "VorCLEANSE_FILENAMES_ON, VorPART_SIMPLIFY_OFF, VorPART_SIMPLIFY_ON, VorSMART_LODS_OFF, "
     "VorSMART_LODS_ON, VorAUTO_LOW_LODS_OFF, VorAUTO_LOW_LODS_ON, VorDEGEN_OUTPUT_SKIP_OFF, "
     "VorDEGEN_OUTPUT_SKIP_ON, VorDELETE_OFF, VorDELETE_ON, VorPART_MONITOR_OFF, VorPART_MONITOR_ON, "
     "VorTESS_PER_REGION_OFF, VorTESS_PER_REGION_ON, VorAUTO_XTBREP_OFF, VorAUTO_XTBREP_ON, "
     "VorINCLUDE_ULP_OFF, VorINCLUDE_ULP_ON, VorINCLUDE_ULP_PASSTHROUGH, VorGEOM_SHARING_OFF, "
     "VorGEOM_SHARING_ALL, VorGEOM_SHARING_CUSTOM, VorDEGEN_LOD_OUTPUT_SKIP_OFF = 74, "
     "VorDEGEN_LOD_OUTPUT_SKIP_ON, VorGENERATE_STT_ON, VorGENERATE_STT_OFF, VorGENERATE_STT_REGENERATE, "
     "VorGENERATE_STT_PASSTHROUGH"},
    {enumText(VorCADExporter::OptionsMask()), VorCADExporter::VorEXPORT_GENERATE_STT,
     "VorEXPORT_TARGET_TYPE = 1, VorEXPORT_FILE_FORMAT, VorEXPORT_GEOMETRY_TYPE, VorEXPORT_COMPRESSION, "
     "VorEXPORT_PRECISION, VorEXPORT_JT_OVERWRITE, VorEXPORT_CHORDAL_TYPE, VorEXPORT_SEAM_SEWING, "
     "VorEXPORT_RETRISTRIPPING, VorEXPORT_AUTO_REDUCE, VorEXPORT_AJT_WRITE, VorEXPORT_CLEANSE_FILENAMES, "
     "VorEXPORT_PART_SIMPLIFY, VorEXPORT_SMART_LODS, VorEXPORT_AUTO_LOW_LODS, VorEXPORT_DEGEN_OUTPUT_SKIP, "
     "VorEXPORT_DELETE, VorEXPORT_PART_MONITOR, VorEXPORT_TESS_PER_REGION, VorEXPORT_AUTO_XTBREP, "
     "VorEXPORT_INCLUDE_ULP, VorEXPORT_XT_GEOM_SHARING, VorEXPORT_DEGEN_LOD_OUTPUT_SKIP, "
     "VorEXPORT_GENERATE_STT"},
    {enumText(VorCADImporter::AssemblyOption()), VorCADImporter::VorEXPLODE_ASSEMBLY,
     "VorINSTANCE_ASSEMBLY, VorEXPLODE_ASSEMBLY"},
    {enumText(VorCADImporter::BrepLoadOption()), VorCADImporter::VorNO_GEOM,
     "VorTESS_ONLY, VorBREP_ONLY, VorBREP_AND_TESS, VorBREP_ELSE_TESS, VorBREP_AND_TESS_BY_TYPE, VorNO_GEOM"},
    {enumText(VorCADImporter::FeatureLoadOption()), VorCADImporter::VorFEATURE_ON,
     "VorFEATURE_OFF, VorFEATURE_ON"},
    {enumText(VorCADImporter::FileImportOption()), VorCADImporter::VorLOAD_FIRST,
     "VorLOAD_ALL, VorLOAD_FIRST"},
    {enumText(VorCADImporter::LateLoadOption()), VorCADImporter::VorLATE_LOAD_ON,
     "VorLATE_LOAD_OFF, VorLATE_LOAD_ON"},
    {enumText(VorCADImporter::PartStorageOption()), VorCADImporter::VorUSE_HASH_TABLE,
     "VorUSE_PTR_VEC, VorUSE_HASH_TABLE"},
    {enumText(VorCADImporter::PathResolveOption()), VorCADImporter::VorPATH_RESOLVE_ON,
     "VorPATH_RESOLVE_OFF, VorPATH_RESOLVE_ON"},
    {enumText(VorCADImporter::PmiLoadOption()), VorCADImporter::VorPART_AND_ASM,
     "VorNONE, VorPART_ONLY, VorASM_ONLY, VorPART_AND_ASM"},
    {enumText(VorCADImporter::PmiRetristripOption()), VorCADImporter::VorPMI_RETRISTRIP_ON,
     "VorPMI_RETRISTRIP_OFF, VorPMI_RETRISTRIP_ON"},
    {enumText(VorCADImporter::STTLoadOption()), VorCADImporter::VorSTT_LOAD_PASSTHROUGH,
     "VorSTT_LOAD_DETECT, VorSTT_LOAD_PASSTHROUGH"},
    {enumText(VorCADImporter::ShapeLoadOption()), VorCADImporter::VorHIGH_LOD, "VorALL_LODS, VorHIGH_LOD"},
    {enumText(VorCADImporter::UlpLoadOption()), VorCADImporter::VorULP_LOAD_TESSELLATE,
     "VorULP_LOAD_OFF, VorULP_LOAD_ON, VorULP_LOAD_TESSELLATE"},
    {enumText(VorCADImporter::XTBrepEditOption()), VorCADImporter::VorXTBREP_FOR_EDIT_ON,
     "VorXTBREP_FOR_EDIT_OFF, VorXTBREP_FOR_EDIT_ON"},
    {enumText(VorEntityFactory::environmentOption()), VorEntityFactory::VorENVIRONMENT_66,
     "VorENVIRONMENT_CURRENT, VorENVIRONMENT_106, VorENVIRONMENT_103, VorENVIRONMENT_101, VorENVIRONMENT_90, "
     "VorENVIRONMENT_85, VorENVIRONMENT_80, VorENVIRONMENT_71, VorENVIRONMENT_70, VorENVIRONMENT_66"},
    {enumText(VorEntityFactory::marbelOption()), VorEntityFactory::VorMARBEL_ON,
     "VorMARBEL_OFF, VorMARBEL_ON"},
    {enumText(VorEntityStack::DBGLevel()), VorEntityStack::VorERRORS,
     "VorNONE, VorSTACK_TRACE, VorHIERARCHY_TRACE, VorERRORS"},
    {enumText(VorEnvironment::Options()), VorEnvironment::VorHIERARCHY_DUPLICATE_IDS,
     "VorPMI_SEMANTIC_MAPPING_FEATURES, VorPMI_SECTION_GROUP_COMPRESSION_ENABLED, VorXT_BREP_CLEAN_ENABLED, "
     "VorXT_BREP_AUTO_CONVERT_OPTION, VorXT_BREP_AUTO_CONV_SEW_LEGACY_ENABLED, VorXT_SPLIT_PERIODICS, "
     "VorXT_IGNORE_UNSUPPORTED_GEOM, VorXT_FILTER_ATTRIBUTES, VorXT_MAKE_MANIFOLD, VorXT_ATTEMPT_REPAIR, "
     "VorXT_AGGRESSIVE_MEMORY_CLEANUP, VorXT_AUTO_POPULATE_FACE_COLOR, VorXT_BREP_BODY_FILTER, "
     "VorXT_BREP_PREPARE_BEHAVIOR, VorXT_BREP_TESS_LENGTH_BEHAVIOR, VorXT_BREP_TESS_PREFER_XT_COLOR, "
     "VorLAYER_FILTERS, VorREFSET_MANAGER_ENABLE, VorMEMORY_PROFILE_ENABLED, VorENTITY_LEAK_REPORT_ENABLED, "
     "VorPOST_EXPORT_EXE, VorTRANSLATION_DATE_BEHAVIOR, VorCAE_MANAGER_ENABLE, VorBREP_BBOX_DIAG_EXACT, "
     "VorBREP_BBOX_EXACT, VorBREP_FORCE_ENSURE, VorBREP_BBOX_WIRE_EXACT, VorULP_TESS_N_THREADS, "
     "VorMAX_TASK_THREADS, VorUSE_ALT_EXPORT, VorEXPORT_ISO_UNIT_LABELS, VorEXPORT_ISO_AUTO_JT_VERSION, "
     "VorEXPORT_AUTO_BEHAVIOR, VorIS_COMPONENT_ENABLED, VorNAME_PROPERTY_ENABLED, VorHIERARCHY_NEGATIVE_IDS, "
     "VorHIERARCHY_DUPLICATE_IDS"},
    {enumText(VorCaeColorbar::VorCaeColorbarDisplay()), VorCaeColorbar::VorCAE_COLORBAR_BOTTOM,
     "VorCAE_COLORBAR_NONE, VorCAE_COLORBAR_LEFT, VorCAE_COLORBAR_RIGHT, VorCAE_COLORBAR_TOP, "
     "VorCAE_COLORBAR_BOTTOM"},
    {enumText(VorCaeColorbar::VorCaeColorbarType()), VorCaeColorbar::VorCAE_COLORBAR_DISCRETE,
     "VorCAE_COLORBAR_BAND = 1, VorCAE_COLORBAR_SMOOTH, VorCAE_COLORBAR_SCALAR, VorCAE_COLORBAR_DISCRETE"},
    {enumText(VorCaeId::VorCaeIdType()), VorCaeId::VorCAE_TYPE_ELEMENT_NODAL,
     "VorCAE_TYPE_NONE, VorCAE_TYPE_NODAL, VorCAE_TYPE_ELEMENTAL, VorCAE_TYPE_ELEMENT_NODAL"},
    {enumText(VorCaeResultQuantityArray::VorCaeResultQuantityArrayLocation()),
     VorCaeResultQuantityArray::VorCAE_LOCATION_ELEMENT_NODAL,
     "VorCAE_LOCATION_NONE, VorCAE_LOCATION_NODAL, VorCAE_LOCATION_ELEMENTAL, VorCAE_LOCATION_ELEMENT_NODAL"},
    {enumText(VorCaeResultQuantityArray::VorCaeResultQuantityArrayType()),
     VorCaeResultQuantityArray::VorCAE_RESULT_TYPE_TENSOR,
     "VorCAE_RESULT_TYPE_NONE, VorCAE_RESULT_TYPE_SCALAR, VorCAE_RESULT_TYPE_VECTOR, "
     "VorCAE_RESULT_TYPE_TENSOR"},
    {enumText(VorCaeResultQuantityStepLegend::VorCaeResultQuantityStepLegendScale()),
     VorCaeResultQuantityStepLegend::VorCAE_SCALE_CUSTOM,
     "VorCAE_SCALE_NONE, VorCAE_SCALE_LINEAR, VorCAE_SCALE_CUSTOM"},
    {enumText(VorCaeVisual::VorCaeFormat()), VorCaeVisual::VorCAE_FORMAT_DESCRIPTION,
     "VorCAE_FORMAT_PRIMITIVE = 1, VorCAE_FORMAT_DESCRIPTION"},
    {enumText(VorCaeVisual::VorCaeFormatCoord()), VorCaeVisual::VorCAE_FORMAT_WORLD,
     "VorCAE_FORMAT_ORTHO = 1, VorCAE_FORMAT_PIXEL, VorCAE_FORMAT_WORLD"},
    {enumText(VorCaeVisual::VorCaeFormatType()), VorCaeVisual::VorCAE_FORMAT_ANCHOR,
     "VorCAE_FORMAT_FLOAT = 1, VorCAE_FORMAT_ANCHOR"},
    {enumText(VorArcWeldFeature::VorArcWeldJoint()), VorArcWeldFeature::VorARCWELDJOINT_TEE,
     "VorARCWELDJOINT_UNSET = -1, VorARCWELDJOINT_BUTT, VorARCWELDJOINT_CORNER, VorARCWELDJOINT_EDGE, "
     "VorARCWELDJOINT_LAP, VorARCWELDJOINT_TEE"},
    {enumText(VorArcWeldFeature::VorContour()), VorArcWeldFeature::VorCONTOUR_CONCAVE,
     "VorCONTOUR_UNSET = -1, VorCONTOUR_NONE, VorCONTOUR_FLUSH, VorCONTOUR_CONVEX, VorCONTOUR_CONCAVE"},
    {enumText(VorArcWeldFeature::VorGroove()), VorArcWeldFeature::VorGROOVE_FLARED_BEVEL,
     "VorGROOVE_UNSET = -1, VorGROOVE_SQUARE, VorGROOVE_V_GROOVE, VorGROOVE_BEVEL, VorGROOVE_U_GROOVE, "
     "VorGROOVE_J_GROOVE, VorGROOVE_FLARED_V, VorGROOVE_FLARED_BEVEL"},
    {enumText(VorDiscreteJoinFeature::VorSymbolType()), VorDiscreteJoinFeature::VorSYMBOLTYPE_PRISM,
     "VorSYMBOLTYPE_UNSET = -1, VorSYMBOLTYPE_SPHERE, VorSYMBOLTYPE_CYLINDER, VorSYMBOLTYPE_CONE, "
     "VorSYMBOLTYPE_PRISM"},
    {enumText(VorFeature::ColourSpecification()), VorFeature::RGBA, "RGB = 3, RGBA"},
    {enumText(VorFeature::PolylineStyle()), VorFeature::Railway,
     "SolidStyle, DashedStyle, DottedStyle, DashedDotted, DashedDottedDotted, LongDashed, CenterDashed, "
     "CenterDashedDashed, Invisible, LongDashedDotted, LongDashedDoubleDotted, LongDashedTripleDotted, "
     "LongDashedDoubleShortDashed, Undulating, SolidWithZigZags, Railway"},
    {enumText(VorFeature::SubType()), VorFeature::Group,
     "Threaded, Hole, ContinuousJoin, AdhesiveBead, ArcWeld, FilletWeld, GrooveWeld, PlugSlotWeld, "
     "Datum, PinDatum, SurfaceDatum, MeasurementLocator, DiscreteJoin, AdhesiveDollop, ArcSpotWeld, "
     "MechanicalClinch, Rivet, WeldNut, WeldStud, ResistanceWeld, JointMark, AdhesiveFill, SurfaceWeld, "
     "Group"},
    {enumText(VorHoleComponent::VorHoleExtentType()), VorHoleComponent::VorFINITE,
     "VorUNSET, VorTHROUGH_ALL, VorTHROUGH_NEXT, VorFROM_TO, VorFINITE"},
    {enumText(VorHoleFeature::VorHoleOrientationType()), VorHoleFeature::VorCOAXIAL,
     "VorUNSET, VorNORMAL_TO_PLACEMENT_PLANE, VorNORMAL_TO_ENTRY_SURFACE, VorCOAXIAL"},
    {enumText(VorMeasurementLocatorFeature::VorMeasurementType()),
     VorMeasurementLocatorFeature::VorMEASUREMENTTYPE_HEM,
     "VorMEASUREMENTTYPE_UNSET = -1, VorMEASUREMENTTYPE_SURFACE, VorMEASUREMENTTYPE_TRIM, "
     "VorMEASUREMENTTYPE_HOLE, VorMEASUREMENTTYPE_SLOT, VorMEASUREMENTTYPE_STUD, VorMEASUREMENTTYPE_HEM"},
    {enumText(VorSurfaceWeldFeature::VorSurfacing()), VorSurfaceWeldFeature::VorSURFACING_HARDFACING,
     "VorSURFACING_UNSET = -1, VorSURFACING_BUILDUP, VorSURFACING_BUTTERING, VorSURFACING_CLADDING, "
     "VorSURFACING_HARDFACING"},
    {enumText(VorThread::VorThreadExtentType()), VorThread::VorTO_EXTENT,
     "VorUNSET, VorFINITE, VorTO_EXTENT"},
    {enumText(VorThreadedFeature::VorThreadEntrySettingType()), VorThreadedFeature::VorTAPERED_PIPE,
     "VorSTANDARD = 1, VorSTRAIGHT_PIPE, VorTAPERED_PIPE"},
    {enumText(VorMotionExporter::MatrixType()), VorMotionExporter::MTNEXP_DELTA,
     "MTNEXP_ABSOLUTE, MTNEXP_DELTA"},
    {enumText(VorMotionExporter::MotionFormat()), VorMotionExporter::VorMotionFormat4,
     "VorMotionFormat1, VorMotionFormat2, VorMotionFormat3, VorMotionFormat4"},
    {enumText(VorMotionGroup::MatrixType()), VorMotionGroup::MTNEXP_DELTA, "MTNEXP_ABSOLUTE, MTNEXP_DELTA"},
    {enumText(VorMotionManager::MotionFormat()), VorMotionManager::VorMotionFormat4,
     "VorMotionFormat1, VorMotionFormat2, VorMotionFormat3, VorMotionFormat4"},
    {enumText(VorFault::FaultCategory()), VorFault::VorCAE_CATEGORY,
     "VorUNSET_CATEGORY, VorIMPORT_CATEGORY, VorEXPORT_CATEGORY, VorPMI_CATEGORY, VorXT_CATEGORY, "
     "VorVERTEXPOOL_CATEGORY, VorCAE_CATEGORY"},
    {enumText(VorFault::FaultCode()), VorFault::VorUNKNOWN_FAULT,
     "VorUNSET_FAULT, VorFILE_OPEN_FAULT, VorBUFFER_OPEN_FAULT, VorCREATE_ASSEMBLY_FAULT, "
     "VorCREATE_INSTANCE_FAULT, VorCREATE_PART_FAULT, VorCREATE_SHAPE_FAULT, VorCREATE_PRIM_FAULT, "
     "VorWIREFRAME_FAULT, VorATTRIB_CREATE_FAULT, VorHIERARCHY_NAME_FAULT, VorTEXTURE_IMAGE_FAULT, "
     "VorOVERRIDE_MATERIAL_FAULT, VorULP_TESSELLATE_FAULT, VorXT_FAULT = 15, VorPMI_FAULT, VorLAYER_FAULT, "
     "VorUNITS_FAULT, VorIS_COMPONENT_FAULT, VorXT_MONIKER_FAULT, VorXT_TESSELLATION_FAULT, "
     "VorXT_GEOMSHARE_FAULT, VorJtBREP_FAULT, VorJtBREP_TESSELLATION_FAULT, VorULP_FAULT, "
     "VorEXPORT_PATH_FAULT, VorNOT_IMPLEMENTED, VorLOD_FAULT, VorMATERIAL_PATTERN_FAULT, "
     "VorIMAGE_STAMP_FAULT, VorINVALID_ROOT, VorEXPORT_CUSTOM_FAULT, VorEXPORT_CB_FAULT, VorDIRECTORY_FAULT, "
     "VorPLAINCAST_FAULT, VorPOST_TRANS_SCRIPT_FAULT, VorPROPERTY_FAULT, VorCAE_FAULT, VorID_FAULT, "
     "VorCAD_PROPERTIES_FAULT, VorPMI_GLYPHSET_FAULT, VorPMI_SORT_FAULT, VorPMI_CONTAINER_FAULT, "
     "VorFILE_CREATE_FAULT, VorFILE_PERMISSIONS_FAULT, VorFILE_WRITE_FAULT, VorFILE_DISKFULL_FAULT, "
     "VorFILE_GENERAL_FAULT, VorBUFFER_WRITE_FAULT, VorREFSET_FAULT, VorEXPORT_DEGENERATE_FAULT, "
     "VorEXPORT_DEGENERATE_LOD_FAULT, VorVERTEX_POOL_MERGE_FAULT, VorEXPORT_DUPLICATE_FILENAME, "
     "VorFEATURE_INVALID, VorCAE_CREATE_ID_FAULT, VorCAE_CREATE_ID_EXISTS_FAULT, VorCAE_INVALID_DATA, "
     "VorCAE_INVALID_LEGEND_DATA, VorCAE_INVALID_RESULT_ARRAY_DATA, VorINVALID_PARAM_FAULT, "
     "VorLATE_LOAD_FAULT, VorLATE_LOAD_FILE_VERSION_FAULT, VorLATE_LOAD_BUFFER_FAULT, VorINDEXING_FAULT, "
     "VorFLOATING_POINT_FAULT, VorXT_MESH_CONVERSION_FAULT, VorPFGA_CONVERSION_FAULT, VorSTT_FAULT, "
     "VorUNKNOWN_FAULT"},
    {enumText(VorFault::FaultSeverity()), VorFault::VorEXCEPTION_SEVERITY,
     "VorUNSET_SEVERITY, VorERROR_SEVERITY, VorWARNING_SEVERITY, VorMESSAGE_SEVERITY, VorEXCEPTION_SEVERITY"},
    {enumText(VorHierarchy::VorRefIdType()), VorHierarchy::VorINST_CSID_MEMBER,
     "VorREFID_UNKNOWN, VorITEM_REFID_PDM, VorITEM_REFID_CAD, VorINST_REFID_PDM, VorINST_REFID_CAD, "
     "VorITEM_REFID_NAME, VorINST_CLONE_PDM, VorINST_CSID_SUBSET, VorINST_CSID_MEMBER"},
    {enumText(VorImageStamp::VorScreenPosition()), VorImageStamp::VorSCREENPOSITION_BOTTOM_RIGHT,
     "VorSCREENPOSITION_TOP_LEFT = 1, VorSCREENPOSITION_TOP_CENTER, VorSCREENPOSITION_TOP_RIGHT, "
     "VorSCREENPOSITION_MID_LEFT, VorSCREENPOSITION_MID_CENTER, VorSCREENPOSITION_MID_RIGHT, "
     "VorSCREENPOSITION_BOTTOM_LEFT, VorSCREENPOSITION_BOTTOM_CENTER, VorSCREENPOSITION_BOTTOM_RIGHT"},
    {enumText(VorInfo::Streams()), VorInfo::VorDEBUG,
     "VorNONE, VorERROR, VorWARN = 16, VorMESSAGE = 256, VorDEBUG = 4096"},
    {enumText(VorLight::VorLightCoordSys()), VorLight::VorLIGHTCOORDS_WCS,
     "VorLIGHTCOORDS_NONE, VorLIGHTCOORDS_VPCS, VorLIGHTCOORDS_MCS, VorLIGHTCOORDS_WCS"},
    {enumText(VorLineStripSet::lineType()), VorLineStripSet::VorRAILWAY,
     "VorSOLID, VorDASHED, VorDOTTED, VorDASHED_DOTTED, VorDASHED_DOTTED_DOTTED, VorLONG_DASHED, "
     "VorCENTER_DASHED_DASHED, VorINVISIBLE, VorCENTER_DASHED, VorLONG_DASHED_DOTTED, "
     "VorLONG_DASHED_DOUBLE_DOTTED, VorLONG_DASHED_TRIPLE_DOTTED, VorLONG_DASHED_DOUBLE_SHORT_DASHED, "
     "VorUNDULATING, VorSOLID_WITH_ZIGZAGS, VorRAILWAY"},
    {enumText(VorAssemblyCrosshatch()), AssemblyCrosshatchVARIABLE,
     "AssemblyCrosshatchUNSET = -1, AssemblyCrosshatchNONE, AssemblyCrosshatchDIAGONAL, "
     "AssemblyCrosshatchVARIABLE"},
    {enumText(VorDataType()), DataTypeNONE,
     "DataTypeINT, DataTypeINTS, DataTypeREAL, DataTypeREALS, DataTypeBOOLEAN, DataTypeBOOLEANS, "
     "DataTypeSTRING, DataTypeREFERENCE, DataTypeENUM, DataTypeLIST, DataTypeDATETIME, DataTypeNONE"},
    {enumText(VorMeasureEnum()), MeasureEnumMAGNETICFLUXDENSITY,
     "MeasureEnumNONE = -1, MeasureEnumLENGTH, MeasureEnumAREA, MeasureEnumVOLUME, MeasureEnumMASS, "
     "MeasureEnumMASSDENSITY, MeasureEnumFATIGUESTRENGTHCOEFFICIENT, MeasureEnumTIME, MeasureEnumANGLE, "
     "MeasureEnumVELOCITY, MeasureEnumACCELERATION, MeasureEnumFORCE, MeasureEnumFORCEPERUNITLENGTH, "
     "MeasureEnumPRESSURE, MeasureEnumMOMENT, MeasureEnumSTRESS, MeasureEnumSTRAIN, MeasureEnumSTRAINENERGY, "
     "MeasureEnumSTRAINENERGYDENSITY, MeasureEnumTEMPERATURE, MeasureEnumHEATFLUX, "
     "MeasureEnumCONVECTIONCOEFFICIENT, MeasureEnumTHERMALCONDUCTIVITY, "
     "MeasureEnumTHERMALEXPANSIONCOEFFICIENT, MeasureEnumSPECIFICHEAT, MeasureEnumANGULARVELOCITY, "
     "MeasureEnumANGULARACCELERATION, MeasureEnumFATIGUELIFE, MeasureEnumHEATFLOWRATE, "
     "MeasureEnumTHERMALENERGY, MeasureEnumMASSMOMENTOFINERTIA, MeasureEnumDYNAMICVISCOSITY, "
     "MeasureEnumHEATGENERATION, MeasureEnumTHERMALCONDUCTANCE, MeasureEnumCONDUCTANCEPERUNITLENGTH, "
     "MeasureEnumTHERMALRESISTANCE, MeasureEnumMASSFLOWRATE, MeasureEnumVOLUMEFLOWRATE, "
     "MeasureEnumTEMPERATUREDIFFERENCE, MeasureEnumFREQUENCY, MeasureEnumCOEFFICIENTPERUNITLENGTH, "
     "MeasureEnumMOMENTOFINERTIAAREA, MeasureEnumVISCOUSDAMPING, MeasureEnumENERGY, MeasureEnumPOWER, "
     "MeasureEnumMOMENTUM, MeasureEnumTEMPERATUREGRADIENT, MeasureEnumENERGYPERUNITMASS, "
     "MeasureEnumDISSIPATIONRATEOFENERGYPERUNITMASS, MeasureEnumMASSFLUX, MeasureEnumMASSPERUNITLENGTH, "
     "MeasureEnumMASSPERUNITAREA, MeasureEnumELECTRICCURRENT, MeasureEnumELECTRICALRESISTANCE, "
     "MeasureEnumELECTRICALRESISTIVITY, MeasureEnumELECTRICALCONDUCTANCE, MeasureEnumVOLTAGE, "
     "MeasureEnumVOLTAGEPERTEMPERATURE, MeasureEnumDIFFUSIVITY, MeasureEnumLATENTHEATPERMASS, "
     "MeasureEnumTHERMALENERGYPERAREA, MeasureEnumTHERMALPIDGAIN, MeasureEnumTHERMALPIDINTEGRALTERMCONSTANT, "
     "MeasureEnumTHERMALPIDDERIVATIVETERMCONSTANT, MeasureEnumHEADLOSSCOEFFICIENT, "
     "MeasureEnumTSAIWUCOEFFICIENT, MeasureEnumMASSLENGTH, MeasureEnumPERVOLUME, MeasureEnumWARPINGCONSTANT, "
     "MeasureEnumSTRESSCOMPLIANCE, MeasureEnumLENGTHPERUNITPRESSURE, MeasureEnumPRESSUREPERUNITLENGTH, "
     "MeasureEnumPRESSUREPERUNITVELOCITY, MeasureEnumMOMENTPERANGLE, MeasureEnumCOEFFICIENTPERUNITTIME, "
     "MeasureEnumANGULARMOMENTUMPERUNITANGLE, MeasureEnumTHERMALCAPACITANCE, MeasureEnumINDUCTANCE, "
     "MeasureEnumVOLTAGEPERANGULARVELOCITY, MeasureEnumPERAREA, MeasureEnumTEMPERATURECHANGERATE, "
     "MeasureEnumJERK, MeasureEnumANGULARJERK, MeasureEnumMAGNETICFIELDSTRENGTH, "
     "MeasureEnumMAGNETICFLUXDENSITY"},
    {enumText(VorPMIAngleFormat()), AngleFormatWHOLEDEGREES,
     "AngleFormatUNSET = -1, AngleFormatDEGREES, AngleFormatSECONDS, AngleFormatMINUTES, "
     "AngleFormatWHOLEDEGREES"},
    {enumText(VorPMIAnnotation::VorValidationAreaType()), VorPMIAnnotation::AssociatedArea,
     "AttachedArea, AssociatedArea"},
    {enumText(VorPMIAnnotation::VorValidationCentroidType()), VorPMIAnnotation::PolylineCentroid,
     "PolylineCentroid"},
    {enumText(VorPMIAnnotation::VorValidationLengthType()), VorPMIAnnotation::AssociatedLength,
     "PolylineLength, AttachedLength, AssociatedLength"},
    {enumText(VorPMIAnnotation::VorValidationOriginType()), VorPMIAnnotation::AttachedOrigin,
     "AssociatedOrigin, AttachedOrigin"},
    {enumText(VorPMIArrowPlacement()), ArrowPlacementIN, "ArrowPlacementOUT, ArrowPlacementIN"},
    {enumText(VorPMIAttachmentType()), AttachmentTypeSTACKEDABOVE,
     "AttachmentTypeANGULARDIMENSION, AttachmentTypeONGEOMETRY, AttachmentTypeLINEARDIMENSION, "
     "AttachmentTypeLEADER, AttachmentTypeSTACKED, AttachmentTypeORDINATEDIMENSION, "
     "AttachmentTypeRADIALDIMENSION, AttachmentTypeDIAMETRALDIMENSION, AttachmentTypeNOLEADER, "
     "AttachmentTypeSTACKEDLEFT, AttachmentTypeSTACKEDRIGHT, AttachmentTypeSTACKEDABOVE"},
    {enumText(VorPMIBundleDressingType()), TypeDRESSINGNOTE, "TypeBUNDLENOTE, TypeDRESSINGNOTE"},
    {enumText(VorPMICameraType()), CameraTypeORTHOGRAPHIC, "CameraTypePERSPECTIVE, CameraTypeORTHOGRAPHIC"},
    {enumText(VorPMICenterlineDisplay()), Centerpoint,
     "CenterlineNone, Centerline, CenterlineWithExtension, Centerpoint"},
    {enumText(VorPMICenterlineType()), OffsetCenterline,
     "Centerline2D, Centerline3D, CenterMark, CircularCenterline, BoltCircleCenterline, SymmetricCenterline, "
     "OffsetCenterline"},
    {enumText(VorPMIChamferDisplay()), ChamferDisplayANGLESIZE,
     "ChamferDisplaySYMBOL, ChamferDisplaySIZE, ChamferDisplaySIZEANGLE, ChamferDisplayANGLESIZE"},
    {enumText(VorPMIChamferLeader()), ChamferLeaderLINEAR,
     "ChamferLeaderPERPENDICULAR, ChamferLeaderPARALLEL, ChamferLeaderLINEAR"},
    {enumText(VorPMIChamferSymbol()), ChamferSymbolSUFFIX,
     "ChamferSymbolNONE, ChamferSymbolPREFIX, ChamferSymbolSUFFIX"},
    {enumText(VorPMICircularCenterlineMethod()), CircularCenterlineMethodPOINTS,
     "CircularCenterlineMethodUNSET = -1, CircularCenterlineMethodCENTER, CircularCenterlineMethodPOINTS"},
    {enumText(VorPMICrossHatchPattern()), PatternTHERMALINSULATION,
     "PatternUNSET, PatternRUBBER, PatternLEAD, PatternUSER, PatternSTEEL, PatternBRASS, PatternSOLID, "
     "PatternIRON, PatternALUMINUM, PatternGLASS, PatternELECTRICALWINDING, PatternREFRACTORY, "
     "PatternTHERMALINSULATION"},
    {enumText(VorPMICuttingPlaneStandard()), CuttingPlaneStandardASME_Y1441M,
     "CuttingPlaneStandardUNSET, CuttingPlaneStandardISO, CuttingPlaneStandardASME_Y1441M"},
    {enumText(VorPMICuttingPlaneSymbolType()), CutterTypeCLOSED,
     "CutterTypePLANE, CutterTypeOPEN, CutterTypeCLOSED"},
    {enumText(VorPMIDatumOnLeader()), DatumOnLeaderFILLED,
     "DatumOnLeaderNONE, DatumOnLeaderSOLID, DatumOnLeaderFILLED"},
    {enumText(VorPMIDatumTargetAreaShape()), AreaShapeSQUARE,
     "AreaShapeDIAMETER, AreaShapeSPHERICALDIAMETER, AreaShapeSQUARE"},
    {enumText(VorPMIDatumTargetType()), TypeSPHERICAL,
     "TypeCYLINDRICAL, TypeLINE, TypeARBITRARY, TypeCIRCULAR, TypePOINT, TypeANNULAR, TypeAREA, "
     "TypeRECTANGULAR, TypeSPHERICAL"},
    {enumText(VorPMIDimensionCausality()), CausalityPMI,
     "CausalityKEY, CausalityFUNCTIONAL, CausalityREFERENCE, CausalityASSOCIATED, CausalityPMI"},
    {enumText(VorPMIDimensionDualType()), DualTypeLINESEPARATED,
     "DualTypePOSITIONAL, DualTypeBRACKET, DualTypeLINESEPARATED"},
    {enumText(VorPMIDimensionLineSplit()), DimensionLineSplitVALUELIMITFIT,
     "DimensionLineSplitNONE, DimensionLineSplitLIMITFIT, DimensionLineSplitVALUELIMITFIT"},
    {enumText(VorPMIDimensionOrigin()), OriginSECOND, "OriginFIRST, OriginSECOND"},
    {enumText(VorPMIDimensionPlacement()), PlacementAFTER,
     "PlacementUNSET = -1, PlacementBEFORE, PlacementABOVE, PlacementBELOW, PlacementAFTER"},
    {enumText(VorPMIDimensionReferenceDisplay()), ReferenceDisplayMATCHED,
     "ReferenceDisplayPARENTHESIS, ReferenceDisplayREFERENCE, ReferenceDisplayMATCHED"},
    {enumText(VorPMIDimensionStandard()), StandardGB,
     "StandardASME_Y145M_1994, StandardJIS, StandardISO, StandardBS, StandardANSI_Y145M_1982, "
     "StandardASME_Y1441M_2003, StandardDIN, StandardGM_ADDENDUM_1994, StandardASME_Y145_2009, StandardGB"},
    {enumText(VorPMIDimensionStubDirection()), DimensionStubDirectionINFERRED,
     "DimensionStubDirectionUNSET = -1, DimensionStubDirectionLEFT, DimensionStubDirectionRIGHT, "
     "DimensionStubDirectionINFERRED"},
    {enumText(VorPMIDimensionStyle()), StyleNONE,
     "StyleLINEARDIAMETRAL, StyleRADIAL, StyleCONTROLLEDRADIAL, StyleDIAMETRAL, StyleLIMITS, StyleORDINATE, "
     "StyleSPHERICALRADIAL, StyleSPHERICALDIAMETRAL, StyleNARROW, StyleNONE"},
    {enumText(VorPMIDimensionToleranceClassISO()), ISOToleranceClassVERYCOARSE,
     "ISOToleranceClassUNSET = -1, ISOToleranceClassFINE, ISOToleranceClassMEDIUM, ISOToleranceClassCOARSE, "
     "ISOToleranceClassVERYCOARSE"},
    {enumText(VorPMIDimensionToleranceDisplay()), ToleranceDisplayLOWERUNILATERAL,
     "ToleranceDisplayUNSET = -1, ToleranceDisplayMINUSLIMIT1, ToleranceDisplayBILATERAL, "
     "ToleranceDisplayPLUSLIMIT1, ToleranceDisplayPLUSLIMIT2, ToleranceDisplayEQUALBILATERAL, "
     "ToleranceDisplayMINUSLIMIT2, ToleranceDisplayUPPERUNILATERAL, ToleranceDisplayLOWERUNILATERAL"},
    {enumText(VorPMIDimensionType()), TypeRADIAL, "TypeCURVELENGTH, TypeLINEAR, TypeANGULAR, TypeRADIAL"},
    {enumText(VorPMIDimensionZeroToleranceDisplay()), ZeroToleranceDisplayOMIT,
     "ZeroToleranceDisplayDISPLAYZERO, ZeroToleranceDisplayBLANK, ZeroToleranceDisplaySUPPRESSTRAILINGZERO, "
     "ZeroToleranceDisplayOMIT"},
    {enumText(VorPMIDisplayType()), DisplayTypeFLATTOSCREEN,
     "DisplayTypeFLATTOSURFACE, DisplayTypeFLATTOSCREEN"},
    {enumText(VorPMIEMarkingType()), TypeGOVERNMENTSECURITYINFO,
     "TypeEXPORTCONTROL, TypePRODUCTPROPRIETARYINFO, TypeGOVERNMENTSECURITYINFO"},
    {enumText(VorPMIExtensionJogDefinition()), ExtensionJogDefinitionENDANGLE,
     "ExtensionJogDefinitionSTARTEND, ExtensionJogDefinitionSTARTANGLE, ExtensionJogDefinitionENDANGLE"},
    {enumText(VorPMIExtensionJogging()), ExtensionJoggingAPPLICATION,
     "ExtensionJoggingON, ExtensionJoggingOFF, ExtensionJoggingAPPLICATION"},
    {enumText(VorPMIFCFCharacteristic()), CharacteristicAXISINTERSECTION,
     "CharacteristicPROFILEOFALINE, CharacteristicCIRCULARRUNOUT, CharacteristicPERPENDICULARITY, "
     "CharacteristicPOSITION, CharacteristicTOTALRUNOUT, CharacteristicPROFILEOFASURFACE, "
     "CharacteristicCYLINDRICITY, CharacteristicSYMMETRY, CharacteristicANGULARITY, "
     "CharacteristicPARALLELISM, CharacteristicCONCENTRICITY, CharacteristicFLATNESS, "
     "CharacteristicCIRCULARITY, CharacteristicSTRAIGHTNESS, CharacteristicAXISINTERSECTION"},
    {enumText(VorPMIFCFDatumGroup()), TERTIARY, "PRIMARY, SECONDARY, TERTIARY"},
    {enumText(VorPMIFCFIndicator()), FCFIndicatorDIRECTIONFEATURE,
     "FCFIndicatorUNSET = -1, FCFIndicatorINTERSECTIONPLANE, FCFIndicatorORIENTATIONPLANE, "
     "FCFIndicatorCOLLECTIONPLANE, FCFIndicatorDIRECTIONFEATURE"},
    {enumText(VorPMIFCFIndicatorSymbol()), FCFIndicatorSymbolINCLUDING,
     "FCFIndicatorSymbolUNSET = -1, FCFIndicatorSymbolPARALLEL, FCFIndicatorSymbolPERPENDICULAR, "
     "FCFIndicatorSymbolANGULAR, FCFIndicatorSymbolINCLUDING"},
    {enumText(VorPMIFCFModifier()), FCFModifierRFS,
     "FCFModifierUNSET = -1, FCFModifierLMC, FCFModifierMMC, FCFModifierRFS"},
    {enumText(VorPMIFCFProfileType()), ProfileTypeBILATERALUNEQUAL,
     "ProfileTypeBILATERAL, ProfileTypeUNILATERALINSIDE, ProfileTypeUNILATERALOUTSIDE, "
     "ProfileTypeBILATERALUNEQUAL"},
    {enumText(VorPMIFCFTextUnderline()), FCFTextUnderlineALL,
     "FCFTextUnderlineNONE, FCFTextUnderlineTOP, FCFTextUnderlineALL"},
    {enumText(VorPMIFCFUnequalDisplay()), UnequalDisplayUZ,
     "UnequalDisplayUNSET = -1, UnequalDisplayCIRCLEU, UnequalDisplayUZ"},
    {enumText(VorPMIFCFZoneShape()), FCFZoneShapeSQUARE,
     "FCFZoneShapeDIAMETER, FCFZoneShapeSPHERICALDIAMETER, FCFZoneShapeSQUARE"},
    {enumText(VorPMIFieldWeldDirection()), FieldWeldDirectionDOWN,
     "FieldWeldDirectionUNSET = -1, FieldWeldDirectionUP, FieldWeldDirectionDOWN"},
    {enumText(VorPMIFitDesignationAlignment()), FitDesignationAlignmentBOTTOM,
     "FitDesignationAlignmentUNSET = -1, FitDesignationAlignmentMIDDLE, FitDesignationAlignmentBOTTOM"},
    {enumText(VorPMIFractionSize()), FractionSizeTHREEQUARTERS,
     "FractionSizeFULL, FractionSizeTWOTHIRDS, FractionSizeTHREEQUARTERS"},
    {enumText(VorPMIGeometryComponent()), TextComponent,
     "UnsetComponent = -1, PolylineComponent, PolygonComponent, TextComponent"},
    {enumText(VorPMIGeometryGroupPurpose()), ReadingDirection, "PurposeUnset, ReadingDirection"},
    {enumText(VorPMIGrooveGapTextStyle()), GrooveGapTextStyleARROW,
     "GrooveGapTextStyleUNSET = -1, GrooveGapTextStyleINSIDE, GrooveGapTextStyleOUTSIDE, "
     "GrooveGapTextStyleARROW"},
    {enumText(VorPMIHalfArrow()), HalfArrowFULL,
     "HalfArrowUNSET = -1, HalfArrowLEFT, HalfArrowRIGHT, HalfArrowFULL"},
    {enumText(VorPMIHiddenStyle()), HiddenStyleDASHED,
     "HiddenStyleUNSET = -1, HiddenStyleINVISIBLE, HiddenStyleHIDDENCOLOUR, HiddenStyleDASHED"},
    {enumText(VorPMIInspectionDisplay()), InspectionDisplayALL,
     "InspectionDisplayUNSET, InspectionDisplayNONE, InspectionDisplayBEFORE, InspectionDisplayAFTER, "
     "InspectionDisplayBEFOREAFTER, InspectionDisplayALL"},
    {enumText(VorPMIJustification()), JustificationBOTTOMCENTRE,
     "JustificationUNSET = -1, JustificationRIGHT, JustificationCENTRE, JustificationLEFT, "
     "JustificationTOPLEFT, JustificationTOPRIGHT, JustificationTOPCENTRE, JustificationBOTTOMLEFT, "
     "JustificationBOTTOMRIGHT, JustificationBOTTOMCENTRE"},
    {enumText(VorPMILeaderArrowType()), ArrowTypeFILLEDROUNDBACKDART,
     "ArrowTypeCLOSED, ArrowTypeOPEN, ArrowTypeFILLED, ArrowTypeNONE, ArrowTypeORIGIN, ArrowTypeCROSS, "
     "ArrowTypeDOT, ArrowTypeFILLEDDOT, ArrowTypeWEDGE, ArrowTypePLUS, ArrowTypeX, ArrowTypeCLOSEDSOLID, "
     "ArrowTypeCLOSEDDOUBLE, ArrowTypeCLOSEDDOUBLESOLID, ArrowTypeOPENDDOUBLE, ArrowTypeFILLEDDOUBLE, "
     "ArrowTypeINTEGRAL, ArrowTypeBOX, ArrowTypeFILLEDBOX, ArrowTypeDATUM, ArrowTypeFILLEDDATUM, "
     "ArrowTypeSOLIDORIGIN, ArrowTypeFILLEDORIGIN, ArrowTypeXORIGIN, ArrowTypeSOLIDBOX, "
     "ArrowTypeROUNDBACKDART, ArrowTypeSOLIDROUNDBACKDART, ArrowTypeFILLEDROUNDBACKDART"},
    {enumText(VorPMILeaderAttachment()), LeaderAttachmentBOTTOM,
     "LeaderAttachmentTOP, LeaderAttachmentMIDDLE, LeaderAttachmentBOTTOM"},
    {enumText(VorPMILimitDisplay()), LimitDisplayLIMITFIT, "LimitDisplayNONE, LimitDisplayLIMITFIT"},
    {enumText(VorPMILimitFitOrder()), OrderVALUETOLERANCELIMITFIT,
     "OrderVALUELIMITFITTOLERANCE, OrderTOLERANCEVALUELIMITFIT, OrderVALUETOLERANCELIMITFIT"},
    {enumText(VorPMILimitFitParentheses()), ParenthesesVALUETOLERANCE,
     "ParenthesesNONE, ParenthesesVALUELIMITFIT, ParenthesesLIMITFIT, ParenthesesTOLERANCE, "
     "ParenthesesVALUE, ParenthesesVALUETOLERANCE"},
    {enumText(VorPMILineStyle()), LineStyleRAILWAY,
     "LineStyleUNSET, LineStyleLONGDASHED, LineStyleDOTTED, LineStyleDOTTEDDASHED, LineStylePHANTOM, "
     "LineStyleDASHED, LineStyleSOLID, LineStyleCENTRELINE, LineStyleLONGDASHEDDOTTED, "
     "LineStyleLONGDASHEDDOUBLEDOTTED, LineStyleLONGDASHEDTRIPLEDOTTED, "
     "LineStyleLONGDASHEDDOUBLESHORTDASHED, LineStyleUNDULATING, LineStyleSOLIDWITHZIGZAGS, "
     "LineStyleRAILWAY"},
    {enumText(VorPMILineWeldContour()), LineWeldContourALLAROUND,
     "LineWeldContourUNSET, LineWeldContourCLOSED, LineWeldContourOPEN, LineWeldContourTRILATERAL, "
     "LineWeldContourALLAROUND"},
    {enumText(VorPMILineWeldFieldWeld()), LineWeldFieldWeldESKD,
     "LineWeldFieldWeldCOMMON, LineWeldFieldWeldESKD"},
    {enumText(VorPMILineWeldFinishSymbol()), LineWeldFinishSymbolFINISHING,
     "LineWeldFinishSymbolUNSET, LineWeldFinishSymbolUNSPECIFIED, LineWeldFinishSymbolMACHINING, "
     "LineWeldFinishSymbolGRINDING, LineWeldFinishSymbolCHIPPING, LineWeldFinishSymbolNONE, "
     "LineWeldFinishSymbolHAMMERING, LineWeldFinishSymbolPEENING, LineWeldFinishSymbolROLLING, "
     "LineWeldFinishSymbolFINISHING"},
    {enumText(VorPMILineWeldReferenceSign()), LineWeldREferenceSignBOX,
     "LineWeldReferenceSignFORK, LineWeldREferenceSignBOX"},
    {enumText(VorPMILineWeldStandard()), LineWeldStandardGB,
     "StandardANSIAWS_A24MINUS98, StandardISO_2556, StandardJIS_Z_3021, LineWeldStandardDIN, "
     "LineWeldStandardESKD, LineWeldStandardGB"},
    {enumText(VorPMILineWeldSupplementalSymbol()), LineWeldSupplementalSymbolMELTTHROUGH,
     "LineWeldSupplementalSymbolUNSET, LineWeldSupplementalSymbolCONVEX, "
     "LineWeldSupplementalSymbolTOESBLENDED, LineWeldSupplementalSymbolCONCAVE, "
     "LineWeldSupplementalSymbolFLUSH, LineWeldSupplementalSymbolPERMANENTBACKINGSTRIP, "
     "LineWeldSupplementalSymbolREMOVABLEBACKINGSTRIP, LineWeldSupplementalSymbolSTUD, "
     "LineWeldSupplementalSymbolINTERMITTENT, LineWeldSupplementalSymbolBACKING, "
     "LineWeldSupplementalSymbolBACKINGREMOVEAFTERWELD, LineWeldSupplementalSymbolSPACER, "
     "LineWeldSupplementalSymbolCONSUMABLEINSERT, LineWeldSupplementalSymbolFLUSHESKD, "
     "LineWeldSupplementalSymbolMACHININGGRADEDJUNCTION, LineWeldSupplementalSymbolSURFACEFINISHBASIC, "
     "LineWeldSupplementalSymbolSURFACEFINISHBASICCOMPLETE, LineWeldSupplementalSymbolSURFACEFINISHMRR, "
     "LineWeldSupplementalSymbolSURFACEFINISHMRRCOMPLETE, LineWeldSupplementalSymbolSURFACEFINISHMRP, "
     "LineWeldSupplementalSymbolSURFACEFINISHMRPCOMPLETE, LineWeldSupplementalSymbolMELTTHROUGH"},
    {enumText(VorPMILineWeldSymbol()), LineWeldSymbolISOEDGE,
     "LineWeldSymbolUNSET, LineWeldSymbolJISSEAM, LineWeldSymbolSINGLEBEVELGROOVE, "
     "LineWeldSymbolSINGLEUGROOVE, LineWeldSymbolEDGEFLANGE, LineWeldSymbolSURFACE, "
     "LineWeldSymbolSTEEPFLANKEDSINGLEBEVEL, LineWeldSymbolFLARESINGLEVGROOVE, LineWeldSymbolSURFACEJOINT, "
     "LineWeldSymbolSINGLEVGROOVE, LineWeldSymbolINCLINEDJOINT, LineWeldSymbolPLUG, LineWeldSymbolFILLET, "
     "LineWeldSymbolSQUAREGROOVE, LineWeldSymbolSPOT, LineWeldSymbolSINGLEJ, LineWeldSymbolSQUARE, "
     "LineWeldSymbolOVERLAY, LineWeldSymbolSINGLEU, LineWeldSymbolSINGLEJGROOVE, LineWeldSymbolDOUBLEFLANGE, "
     "LineWeldSymbolSINGLEFLANGE, LineWeldSymbolSPOTPROJECTED, LineWeldSymbolPLUGANDSLOT, "
     "LineWeldSymbolSINGLEBEVELBROADROOTFACE, LineWeldSymbolEDGE, LineWeldSymbolJISSTAGGEREDFILLET1, "
     "LineWeldSymbolSINGLEV, LineWeldSymbolFLARESINGLEBEVELGROOVE, LineWeldSymbolSINGLEVBROADROOTFACE, "
     "LineWeldSymbolSTEEPFLANKEDSINGLEV, LineWeldSymbolREMOVABLEBACKINGSTRIP, "
     "LineWeldSymbolPERMANENTBACKINGSTRIP, LineWeldSymbolJISFILLET, LineWeldSymbolSINGLEBEVEL, "
     "LineWeldSymbolBACKING, LineWeldSymbolFOLDJOINT, LineWeldSymbolJISSTAGGEREDFILLET2, LineWeldSymbolSEAM, "
     "LineWeldSymbolBEAD, LineWeldSymbolSTUD, LineWeldSymbolINTERMITTENT, LineWeldSymbolBACKINGPLATE, "
     "LineWeldSymbolMELTTHROUGH, LineWeldSymbolSOLDER, LineWeldSymbolKGROOVE, LineWeldSymbolSTAKE, "
     "LineWeldSymbolKEYHOLE, LineWeldSymbolJISPOT, LineWeldSymbolJISSPOTFLATELECTRODE, "
     "LineWeldSymbolESKDHEAT, LineWeldSymbolESKDSMOOTH, LineWeldSymbolESKDSTAGGERCHAIN, "
     "LineWeldSymbolESKDSTAGGERCHECK, LineWeldSymbolESKDNOTALLAROUND, LineWeldSymbolESKDDIAMETER, "
     "LineWeldSymbolESKDNUMBER, LineWeldSymbolISOEDGE"},
    {enumText(VorPMILocatorChangeLevel()), ChangeLevelHARD,
     "ChangeLevelSOFT, ChangeLevelMEDIUM, ChangeLevelHARD"},
    {enumText(VorPMILocatorCoordinatePlane()), CoordinatePlaneX,
     "CoordinatePlaneY, CoordinatePlaneXZ, CoordinatePlaneXY, CoordinatePlaneYZ, CoordinatePlaneZ, "
     "CoordinatePlaneXYZ, CoordinatePlaneX"},
    {enumText(VorPMILocatorMainEdgeType()), MainEdgeTypeCO,
     "MainEdgeTypeCE, MainEdgeTypee, MainEdgeTypeE, MainEdgeTypeEK, MainEdgeTypeCO"},
    {enumText(VorPMILocatorMainHoleType()), MainHoleTypeCH,
     "MainHoleTypeDL, MainHoleTypeH, MainHoleTypehk, MainHoleTypech, MainHoleTypeHK, MainHoleTypeAC, "
     "MainHoleTypeh, MainHoleTypeBL, MainHoleTypeCH"},
    {enumText(VorPMILocatorMainRectSlotFreeformType()), MainRectSlotFreeformTypeCH,
     "MainRectSlotFreeformTypeDL, MainRectSlotFreeformTypeH, MainRectSlotFreeformTypehk, "
     "MainRectSlotFreeformTypeBL, MainRectSlotFreeformTypeHK, MainRectSlotFreeformTypeAC, "
     "MainRectSlotFreeformTypeh, MainRectSlotFreeformTypeCH"},
    {enumText(VorPMILocatorMainSurfaceType()), MainSurfaceTypeCK,
     "MainSurfaceTypeSK, MainSurfaceTypeCO, MainSurfaceTypeJ, MainSurfaceTypes, MainSurfaceTypeSL, "
     "MainSurfaceTypesk, MainSurfaceTypeCS, MainSurfaceTypeS, MainSurfaceTypeCK"},
    {enumText(VorPMILocatorSubtype()), SubtypeJCLAMPS,
     "SubtypeMECHANICALLYFASTENED, SubtypeMANUFACTURINGANDASSEMBLY, SubtypeDIESMOLDS, SubtypeFIXING, "
     "SubtypeTEMPORARYTRANSFERRED, SubtypePERMANENTLYTRANSFERRED, SubtypeCOORDINATION, SubtypeCORRECTABLE, "
     "SubtypeAUXILIARYREST, SubtypeSCRIBEDCOORDINATIONLINE, SubtypeACCESSCLEARANCEHOLE, SubtypeDETACHED, "
     "SubtypeBLANK, SubtypeJCLAMPS"},
    {enumText(VorPMILocatorSymbol()), SymbolSURFACE,
     "SymbolRECTANGLE, SymbolEDGE, SymbolHOLE, SymbolFREEFORM, SymbolSLOT, SymbolSURFACE"},
    {enumText(VorPMIModelView::VorValidationCountType()), VorPMIModelView::Table,
     "Annotation, AttributeNote, Balloon, BundleDressingNote, CalloutDimension, Centerline, Chamfer, "
     "CircleCentre, CoordinateNote, Crosshatch, CuttingPlaneSymbol, DatumFeatureSymbol, DatumTarget, "
     "Dimension, eMarking, Fastener, FeatureControlFrame, FitDesignation, LineWeld, Locator, "
     "MaterialSpecification, MeasurementPoint, Note, Organisation, PartSpecification, ProcessSpecification, "
     "Region, SpotWeld, SurfaceFinish, UserDefinedSymbol, Table"},
    {enumText(VorPMIModelView::VorValidationOriginType()), VorPMIModelView::AssociatedOrigin,
     "AssociatedOrigin"},
    {enumText(VorPMIModelViewStyle()), ModelViewStyleTRANSPARENT,
     "ModelViewStyleUNSET = -1, ModelViewStyleSHADED, ModelViewStyleSHADEDWITHEDGES, ModelViewStyleHIDDEN, "
     "ModelViewStyleHIDDENMARKED, ModelViewStyleWIREFRAME, ModelViewStyleTRANSPARENT"},
    {enumText(VorPMIOriginAnchor()), OriginAnchorBOTTOMRIGHT,
     "OriginAnchorTOPLEFT, OriginAnchorTOPCENTRE, OriginAnchorTOPRIGHT, OriginAnchorMIDDLELEFT, "
     "OriginAnchorMIDDLECENTRE, OriginAnchorMIDDLERIGHT, OriginAnchorBOTTOMLEFT, OriginAnchorBOTTOMCENTRE, "
     "OriginAnchorBOTTOMRIGHT"},
    {enumText(VorPMIParameterType()), ParameterTypeTHREADTOLERANCE,
     "ParameterTypeUNSET = -1, ParameterTypeDIAMETER, ParameterTypeDEPTH, ParameterTypeCOUNTERBOREDIAMETER, "
     "ParameterTypeCOUNTERBOREDEPTH, ParameterTypeCOUNTERSINKDIAMETER, ParameterTypeCOUNTERSINKANGLE, "
     "ParameterTypeTAPERANGLE, ParameterTypeFIT, ParameterTypeSCREWTYPE, ParameterTypeSCREWSIZE, "
     "ParameterTypeTHREADSIZE, ParameterTypeTHREADDEPTH, ParameterTypeSTARTCHAMFERDIAMETER, "
     "ParameterTypeSTARTCHAMFERANGLE, ParameterTypeENDCHAMFERDIAMETER, ParameterTypeENDCHAMFERANGLE, "
     "ParameterTypePITCH, ParameterTypeANGLE, ParameterTypeMINORDIAMETER, ParameterTypeMAJORDIAMETER, "
     "ParameterTypeTAPDRILLDIAMETER, ParameterTypeLENGTH, ParameterTypeTAPDRILLSIZE, "
     "ParameterTypeSYMBOLICTHREADCALLOUT, ParameterTypeSHAFTSIZE, ParameterTypeTHREADPITCH, "
     "ParameterTypeFORM, ParameterTypeINTERNALEXTERNALSYMBOL, ParameterTypeDRILLSIZE, "
     "ParameterTypeNECKCHAMFERDIAMETER, ParameterTypeNECKCHAMFERANGLE, ParameterTypeRELIEFCHAMFERDIAMETER, "
     "ParameterTypeRELIEFCHAMFERANGLE, ParameterTypeRELIEFDIAMETER, ParameterTypeRELIEFDEPTH, "
     "ParameterTypeTHREADHANDEDNESS, ParameterTypeTHREADTOLERANCE"},
    {enumText(VorPMIParenthesis()), ParenthesisBOTH,
     "ParenthesisNONE, ParenthesisLEFT, ParenthesisRIGHT, ParenthesisBOTH"},
    {enumText(VorPMIPlaneArrowPlacement()), ArrowPlacementTOPRIGHT,
     "ArrowPlacementUNSET, ArrowPlacementORIGIN, ArrowPlacementTOP, ArrowPlacementBOTTOMRIGHT, "
     "ArrowPlacementTOPRIGHT"},
    {enumText(VorPMIPolylineStyle()), Railway,
     "SolidStyle, DashedStyle, DottedStyle, DashedDotted, DashedDottedDotted, LongDashed, CenterDashed, "
     "CenterDashedDashed, Invisible, LongDashedDotted, LongDashedDoubleDotted, LongDashedTripleDotted, "
     "LongDashedDoubleShortDashed, Undulating, SolidWithZigZags, Railway"},
    {enumText(VorPMIPropertyVisibility()), Hidden, "Visible, Hidden"},
    {enumText(VorPMIRefGeomDrawType()), VorPMI_LINE_RAILWAY,
     "VorPMI_LINE_UNSET = -1, VorPMI_LINE_SOLID, VorPMI_LINE_DASHED, VorPMI_LINE_DOTTED, "
     "VorPMI_LINE_DASHED_DOTTED, VorPMI_LINE_PHANTOM, VorPMI_LINE_LONG_DASHED, VorPMI_LINE_CENTERLINE, "
     "VorPMI_LINE_INVISIBLE, VorPMI_POINT_NO_MARKER, VorPMI_POINT_POINT_MARKER, VorPMI_POINT_DOT_MARKER, "
     "VorPMI_POINT_ASTERISK_MARKER, VorPMI_POINT_CIRCLE_MARKER, VorPMI_POINT_POUNDSIGN_MARKER, "
     "VorPMI_POINT_X_MARKER, VorPMI_POINT_GRIDPOINT_MARKER, VorPMI_POINT_SQUARE_MARKER, "
     "VorPMI_POINT_TRIANGLE_MARKER, VorPMI_POINT_DIAMOND_MARKER, VorPMI_POINT_CENTERLINE_MARKER, "
     "VorPMI_POINT_ANCHOR_MARKER, VorPMI_POINT_FILLED_CIRCLE_MARKER, VorPMI_POINT_FILLED_SQUARE_MARKER, "
     "VorPMI_POINT_LARGE_FILLED_SQUARE_MARKER, VorPMI_POINT_CIRCLE_IN_CIRCLE_MARKER, "
     "VorPMI_POINT_CIRCLE_IN_SQUARE_MARKER, VorPMI_POINT_SQUARE_IN_SQUARE_MARKER, "
     "VorPMI_POINT_FILLED_LEFT_TRIANGLE_MARKER, VorPMI_POINT_FILLED_RIGHT_TRIANGLE_MARKER, "
     "VorPMI_POINT_FILLED_UP_TRIANGLE_MARKER, VorPMI_POINT_FILLED_DOWN_TRIANGLE_MARKER, "
     "VorPMI_POINT_FILLED_LEFT_TRIANGLE_IN_CIRCLE_MARKER, "
     "VorPMI_POINT_FILLED_RIGHT_TRIANGLE_IN_CIRCLE_MARKER, VorPMI_POINT_FILLED_UP_TRIANGLE_IN_CIRCLE_MARKER, "
     "VorPMI_POINT_FILLED_DOWN_TRIANGLE_IN_CIRCLE_MARKER, "
     "VorPMI_POINT_FILLED_LEFT_TRIANGLE_IN_SQUARE_MARKER, "
     "VorPMI_POINT_FILLED_RIGHT_TRIANGLE_IN_SQUARE_MARKER, VorPMI_POINT_FILLED_UP_TRIANGLE_IN_SQUARE_MARKER, "
     "VorPMI_POINT_FILLED_DOWN_TRIANGLEIN_SQUARE_MARKER, VorPMI_POINT_ROUNDED_CROSS_MARKER, "
     "VorPMI_POINT_FILLED_DIAMOND_MARKER, VorPMI_POINT_UP_DOWN_TRIANGLES_MARKER, "
     "VorPMI_POINT_LEFT_RIGHT_TRIANGLES_MARKER, VorPMI_POINT_SMALL_WHEEL_MARKER, "
     "VorPMI_POINT_LARGE_WHEEL_MARKER, VorPMI_POINT_HOLLOW_CIRCLE_MARKER, VorPMI_POINT_ARC_END_POINT_MARKER, "
     "VorPMI_POINT_BIG_ASTERISK_MARKER, VorPMI_POINT_LINE_IN_CIRCLE_MARKER, "
     "VorPMI_POINT_PLUS_IN_CIRCLE_MARKER, VorPMI_POINT_CENTER_OF_ROTATION_MARKER, "
     "VorPMI_POINT_INVALID_MARKER, VorPMI_LINE_LONG_DASHED_DOTTED, VorPMI_LINE_LONG_DASHED_DOUBLE_DOTTED, "
     "VorPMI_LINE_LONG_DASHED_TRIPLE_DOTTED, VorPMI_LINE_LONG_DASHED_DOUBLE_SHORT_DASHED, "
     "VorPMI_LINE_UNDULATING, VorPMI_LINE_SOLID_WITH_ZIGZAGS, VorPMI_LINE_RAILWAY"},
    {enumText(VorPMIReferenceContent()), ReferenceContentTOLERANCE,
     "ReferenceContentUNSET = -1, ReferenceContentVALUE, ReferenceContentPREFIX, ReferenceContentTOLERANCE"},
    {enumText(VorPMIReferenceGeometryArrowType()), RefGeomArrowTypeCone,
     "RefGeomArrowTypeUnsupported = -1, RefGeomArrowTypeNone, RefGeomArrowTypeCone"},
    {enumText(VorPMIRegionArea()), AreaGENERAL,
     "AreaRECTANGULAR, AreaCIRCULAR, AreaANNULAR, AreaCYLINDRICAL, AreaGENERAL"},
    {enumText(VorPMIRotationAxes()), None, "AxesUnset = -1, VerticalHorizontal, Horizontal, Vertical, None"},
    {enumText(VorPMISectionComponentState()), SectionComponentStateEXCLUSIVE,
     "SectionComponentStateINCLUSIVE, SectionComponentStateEXCLUSIVE"},
    {enumText(VorPMISectionDisplay()), SectionDisplayNONE,
     "SectionDisplaySLICE, SectionDisplaySECTION, SectionDisplayFAR, SectionDisplayNONE"},
    {enumText(VorPMISectionGroupGeometryType()), SectionGroupGeometryCORNER,
     "SectionGroupGeometryPARALLELPLANES, SectionGroupGeometryBOX, SectionGroupGeometryINTERSECTINGPLANES, "
     "SectionGroupGeometryCORNER"},
    {enumText(VorPMISectionStyle()), SectionStyleWIREFRAME, "SectionStyleSHADED, SectionStyleWIREFRAME"},
    {enumText(VorPMIShadingStyle()), ShadingStyleSMOOTH,
     "ShadingStyleUNSET = -1, ShadingStyleFLAT, ShadingStyleSMOOTH"},
    {enumText(VorPMISpotWeldType()), TypePROJECTION, "TypeUNSET, TypeRESISTANCE, TypePROJECTION"},
    {enumText(VorPMIStrikethrough()), StrikethroughDOUBLE,
     "StrikethroughNONE, StrikethroughSINGLE, StrikethroughDOUBLE"},
    {enumText(VorPMIStubAttachment()), StubAttachmentUNDERLINE,
     "StubAttachmentUNSET = -1, StubAttachmentSIDE, StubAttachmentUNDERLINE"},
    {enumText(VorPMISubscript()), SubscriptSUPER, "SubscriptUNSET = -1, SubscriptSUB, SubscriptSUPER"},
    {enumText(VorPMISurfaceFinishLay()), LayUSERDEFINED,
     "LayPARALLEL, LayMULTIDIRECTIONAL, LayPERPENDICULAR, LayCIRCULAR, LayPARTICULATE, LayANGULARBOTH, "
     "LayRADIAL, LayUSERDEFINED"},
    {enumText(VorPMISurfaceFinishStandard()), SurfaceFinishStandardJIS_1982,
     "SurfaceFinishStandardJIS, SurfaceFinishStandardANSI_Y1436_1993, SurfaceFinishStandardISO, "
     "SurfaceFinishStandardASME_Y1436M_1996, SurfaceFinishStandardDIN, SurfaceFinishStandardGB, "
     "SurfaceFinishStandardISO_1302_2002, SurfaceFinishStandardESKD, "
     "SurfaceFinishStandardDIN_EN_ISO_1302_2002, SurfaceFinishStandardJIS_1982"},
    {enumText(VorPMISurfaceFinishType()), SurfaceFinishTypeMRP,
     "SurfaceFinishTypeBASIC, SurfaceFinishTypeMRR, SurfaceFinishTypeMRP"},
    {enumText(VorPMITextLeaderPosition()), TextLeaderPositionAFTERSTUB,
     "TextLeaderPositionNONE, TextLeaderPositionABOVELEADER, TextLeaderPositionAFTERLEADER, "
     "TextLeaderPositionABOVESTUB, TextLeaderPositionAFTERSTUB"},
    {enumText(VorPMITextLineThickness()), TextThicknessTHIN,
     "TextThicknessUNSET = -1, TextThicknessNORMAL, TextThicknessTHICK, TextThicknessTHIN"},
    {enumText(VorPMITextOrientation()), TextOrientationUSERDEFINED,
     "TextOrientationHORIZONTAL, TextOrientationALIGNED, TextOrientationABOVE, TextOrientationPERPENDICULAR, "
     "TextOrientationUSERDEFINED"},
    {enumText(VorPMITextOrientationType()), TextOrientationTypeVERTICAL,
     "TextOrientationTypeUNSET = -1, TextOrientationTypeHORIZONTAL, TextOrientationTypeVERTICAL"},
    {enumText(VorPMITextOutlineType()), OutlineTypeSQUAREDCIRCLE,
     "OutlineTypeUNSET = -1, OutlineTypeBOX, OutlineTypeTRIANGLE, OutlineTypeCIRCLE, OutlineTypeELLIPSE, "
     "OutlineTypeUNDERLINE, OutlineTypeSQUARE, OutlineTypeSCOREDCIRCLE, OutlineTypeDIAMOND, "
     "OutlineTypeFLAGRIGHT, OutlineTypeFLAGLEFT, OutlineTypeFLAGBOTH, OutlineTypeOBLONG, "
     "OutlineTypeOBLONGRIGHT, OutlineTypeOBLONGLEFT, OutlineTypeSTICKING, OutlineTypeSET, "
     "OutlineTypeFIXEDSUPPORT, OutlineTypeNOTA, OutlineTypeSYMMETRICALPART, OutlineTypeSYMMETRICALSET, "
     "OutlineTypeSCOREDRECTANGLE, OutlineTypePARALLELOGRAM, OutlineTypeTRIANGLELEFT, "
     "OutlineTypeTRIANGLERIGHT, OutlineTypeSQUAREDCIRCLE"},
    {enumText(VorPMITextPlaneOrientation()), TextPlaneOrientationPERPENDICULAR,
     "TextPlaneOrientationUNSET, TextPlaneOrientationPARALLEL, TextPlaneOrientationPERPENDICULAR"},
    {enumText(VorPMITextSymbol()), TextSymbolDATUMTRANSLATION,
     "TextSymbolUNSET = -1, TextSymbolCENTRELINE, TextSymbolPARTINGLINE, TextSymbolDEPTH, "
     "TextSymbolCOUNTERSINK, TextSymbolCONICALTAPER, TextSymbolSLOPE, TextSymbolCOUNTERBORE, "
     "TextSymbolSQUARE, TextSymbolPHI, TextSymbolPLUSMINUS, TextSymbolDEGREES, TextSymbolBETWEEN, "
     "TextSymbolARCLENGTH, TextSymbolLEFTPARENTHESIS, TextSymbolRIGHTPARENTHESIS, "
     "TextSymbolPROJECTEDTOLERANCE, TextSymbolMMC, TextSymbolLMC, TextSymbolFREESTATE, TextSymbolOHM, "
     "TextSymbolCIRCULARRUNOUT, TextSymbolTOTALRUNOUT, TextSymbolPROFILEOFASURFACE, "
     "TextSymbolPROFILEOFALINE, TextSymbolFLATNESS, TextSymbolSTRAIGHTNESS, TextSymbolSYMMETRY, "
     "TextSymbolPERPENDICULARITY, TextSymbolPARALLELISM, TextSymbolCYLINDRICITY, TextSymbolCONCENTRICITY, "
     "TextSymbolCIRCULARITY, TextSymbolANGULARITY, TextSymbolMICRO, TextSymbolPOSITION, TextSymbolENVELOPE, "
     "TextSymbolRFS, TextSymbolTANGENTPLANE, TextSymbolLESSTHANOREQUAL, TextSymbolGREATERTHANOREQUAL, "
     "TextSymbolTHREADPREFIX, TextSymbolTRIANGLE, TextSymbolSTATISTICAL, TextSymbolRADIUS, "
     "TextSymbolCIRCLEDU, TextSymbolFITFUNCTION, TextSymbolSAFETYCOMPLIANCE, TextSymbolQUANTITY, "
     "TextSymbolINDEPENDENCY, TextSymbolCONTINUOUSFEATURE, TextSymbolSPOTFACE, TextSymbolSPHI, "
     "TextSymbolSPHERE, TextSymbolLEFTTAPER, TextSymbolRIGHTTAPER, TextSymbolLEFTPITCH, "
     "TextSymbolRIGHTPITCH, TextSymbolAPPROXIMATEDIMENSION, TextSymbolAXISINTERSECTION, "
     "TextSymbolESKDPERPENDICULAR, TextSymbolESKDPARALLEL, TextSymbolESKDCROSS, "
     "TextSymbolORIENTATIONCONSTRAINT, TextSymbolDATUMTRANSLATION"},
    {enumText(VorPMITriStateBoolean()), booleanUNKNOWN, "booleanTRUE, booleanFALSE, booleanUNKNOWN"},
    {enumText(VorPMIUnderline()), UnderlineUNDER, "UnderlineUNSET = -1, UnderlineOVER, UnderlineUNDER"},
    {enumText(VorPMIUnits()), UnitsINCHES, "UnitsMETRES, UnitsMILLIMETRES, UnitsINCHES"},
    {enumText(VorPMIUserValueDataType()), UserValueDataTypeNONE,
     "UserValueDataTypeUNSET = -1, UserValueDataTypeINT, UserValueDataTypeINTS, UserValueDataTypeREAL, "
     "UserValueDataTypeREALS, UserValueDataTypeBOOLEAN, UserValueDataTypeBOOLEANS, UserValueDataTypeSTRING, "
     "UserValueDataTypeREFERENCE, UserValueDataTypeENUM, UserValueDataTypeLIST, UserValueDataTypeDATETIME, "
     "UserValueDataTypeNONE"},
    {enumText(VorPMIZeroToleranceSign()), ZeroToleranceSignMINUS,
     "ZeroToleranceSignUNSET = -1, ZeroToleranceSignNONE, ZeroToleranceSignPLUS, ZeroToleranceSignMINUS"},
    {enumText(VorSectionCrosshatchMethod()), SectionCrosshatchMethodBYMATERIAL,
     "SectionCrosshatchMethodNONE, SectionCrosshatchMethodBYPATTERN, SectionCrosshatchMethodBYMATERIAL"},
    {enumText(VorWidthMeasurementType()), WidthMeasurementPIXELS,
     "WidthMeasurementMETERS, WidthMeasurementPIXELS"},
    {enumText(VorPointSet::pointType()), VorPointSet::VorCIRCLE, "VorSQUARE, VorCIRCLE"},
    {enumText(VorPointSet::pointWidth()), VorPointSet::VorTHIN, "VorNORMAL, VorTHICK, VorTHIN"},
    {enumText(VorPrim::Binding()), VorPrim::VorVERTEX, "VorNONE, VorVERTEX"},
    {enumText(VorProperty::SubType()), VorProperty::VorDATE, "VorSTRING, VorINT, VorFLOAT, VorDATE"},
    {enumText(VorProperty::Visibility()), VorProperty::VorHIDDEN_INSTANCE,
     "VorPUBLIC_SHARED, VorPUBLIC_INSTANCE, VorHIDDEN_SHARED, VorHIDDEN_INSTANCE"},
    {enumText(VorReferenceLink::VorAbsIdType()), VorReferenceLink::VorOCC_ABS_CONTEXT,
     "VorABSID_UNKNOWN, VorOCC_ABS_CONTEXT"},
    {enumText(VorReferenceSet::DataHint()), VorReferenceSet::VorLIGHTWEIGHT,
     "VorNOHINT = -1, VorPOINTSET, VorWIREFRAME, VorLIGHTWEIGHT"},
    {enumText(VorShaderEffects::VorBumpMapNormalInterp()), VorShaderEffects::VorOBJECT_SPACE,
     "VorTANGENT_SPACE, VorOBJECT_SPACE"},
    {enumText(VorShaderParam::VorShaderParamType()), VorShaderParam::VorPARAMTYPE_SAMPLERCUBE,
     "VorPARAMTYPE_UNKNOWN, VorPARAMTYPE_BOOL, VorPARAMTYPE_INT, VorPARAMTYPE_FLOAT, VorPARAMTYPE_V2I, "
     "VorPARAMTYPE_V3I, VorPARAMTYPE_V4I, VorPARAMTYPE_V2F, VorPARAMTYPE_V3F, VorPARAMTYPE_V4F, "
     "VorPARAMTYPE_MATRIX_2X2, VorPARAMTYPE_MATRIX_3X3, VorPARAMTYPE_MATRIX_4X4, VorPARAMTYPE_SAMPLER1D, "
     "VorPARAMTYPE_SAMPLER2D, VorPARAMTYPE_SAMPLER3D, VorPARAMTYPE_SAMPLERRECT, VorPARAMTYPE_SAMPLERCUBE"},
    {enumText(VorShaderParam::VorShaderValueClass()), VorShaderParam::VorVALUECLASS_SEMANTIC,
     "VorVALUECLASS_UNKNOWN, VorVALUECLASS_IMMEDIATE, VorVALUECLASS_SEMANTIC"},
    {enumText(VorShape::Binding()), VorShape::VorPRIM, "VorNONE, VorVERTEX, VorFACET, VorPRIM"},
    {enumText(VorShape::TextureChannelBindings()), VorShape::Vor4D_CHANNEL_BINDINGS,
     "VorNO_CHANNEL_BINDINGS, Vor1D_CHANNEL_BINDINGS, Vor2D_CHANNEL_BINDINGS, Vor3D_CHANNEL_BINDINGS, "
     "Vor4D_CHANNEL_BINDINGS"},
    {enumText(VorTessGroup::FaceType()), VorTessGroup::tFaceMBFace,
     "tFaceNone, tFaceVorFace, tFaceVorXTFace, tFaceMBFace"},
    {enumText(VorTessParams::TessParamOption()), VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL,
     "VorTESSELLATION_CHORDAL = 1, VorTESSELLATION_ANGULAR, VorTESSELLATION_LENGTH, "
     "VorTESSELLATION_MAX_ASPECT, VorTESSELLATION_MIN_ANGLE, VorBREP_HOLE_REMOVAL_FRACTION, "
     "VorTESSELLATION_MIN_EDGE_LENGTH, VorTESSELLATION_TRIM_SUPPRESS, VorTESSELLATION_LOD_LABEL, "
     "VorADV_COMPRESS_LEVEL, VorSIMPLIFIER_FRACTION, VorTESSELLATION_RELATIVE_CHORDAL"},
    {enumText(VorTexImage::VorTexBlendType()), VorTexImage::VorTEXBLEND_COMBINE,
     "VorTEXBLEND_NONE, VorTEXBLEND_DECAL, VorTEXBLEND_MODULATE, VorTEXBLEND_REPLACE, VorTEXBLEND_BLEND, "
     "VorTEXBLEND_ADD, VorTEXBLEND_COMBINE"},
    {enumText(VorTexImage::VorTexBorderMode()), VorTexImage::VorTEXBORDER_EXPLICIT,
     "VorTEXBORDER_NONE, VorTEXBORDER_CONSTANT, VorTEXBORDER_EXPLICIT"},
    {enumText(VorTexImage::VorTexCoordGenCoord()), VorTexImage::VorTEXCOORDGENCOORD_Q,
     "VorTEXCOORTGENCOORD_NONE, VorTEXCOORDGENCOORD_S, VorTEXCOORDGENCOORD_T, VorTEXCOORDGENCOORD_R, "
     "VorTEXCOORDGENCOORD_Q"},
    {enumText(VorTexImage::VorTexCoordGenMode()), VorTexImage::VorTEXCOORDGENMODE_NORMAL_MAP,
     "VorTEXCOORDGENMODE_NONE, VorTEXCOORDGENMODE_MCS_LINEAR, VorTEXCOORDGENMODE_VCS_LINEAR, "
     "VorTEXCOORDGENMODE_SPHERE_MAP, VorTEXCOORDGENMODE_REFLECTION_MAP, VorTEXCOORDGENMODE_NORMAL_MAP"},
    {enumText(VorTexImage::VorTexFilterType()), VorTexImage::VorTEXFILTER_LINEAR_BTWN_MIP,
     "VorTEXFILTER_NONE, VorTEXFILTER_NEAREST, VorTEXFILTER_LINEAR, VorTEXFILTER_NEAREST_IN_MIP, "
     "VorTEXFILTER_LINEAR_IN_MIP, VorTEXFILTER_NEAREST_BTWN_MIP, VorTEXFILTER_LINEAR_BTWN_MIP"},
    {enumText(VorTexImage::VorTexImageNamePersistence()), VorTexImage::VorTEXIMAGENAME_NAME_ONLY,
     "VorTEXIMAGENAME_VERBATIM, VorTEXIMAGENAME_NAME_ONLY"},
    {enumText(VorTexImage::VorTexType()), VorTexImage::VorTEXTYPE_SEPARATOR,
     "VorTEXTYPE_NONE, VorTEXTYPE_IMAGE_1D_POST, VorTEXTYPE_IMAGE_2D_POST, VorTEXTYPE_IMAGE_3D_POST, "
     "VorTEXTYPE_NORMALMAP_TAN, VorTEXTYPE_IMAGE_CUBE_POST, VorTEXTYPE_DEPTHMAP, VorTEXTYPE_IMAGE_CUBE_PRE, "
     "VorTEXTYPE_IMAGE_1D_PRE, VorTEXTYPE_IMAGE_2D_PRE, VorTEXTYPE_IMAGE_3D_PRE, VorTEXTYPE_ENVMAP_CUBE, "
     "VorTEXTYPE_GLOSSMAP_1D, VorTEXTYPE_GLOSSMAP_2D, VorTEXTYPE_GLOSSMAP_3D, VorTEXTYPE_GLOSSMAP_CUBE, "
     "VorTEXTYPE_BUMPMAP_HEIGHT, VorTEXTYPE_NORMALMAP_WCS, VorTEXTYPE_ENVMAP_SPHERE, "
     "VorTEXTYPE_ENVMAP_LATLONG, VorTEXTYPE_LMAP_SPHERE_DIFF, VorTEXTYPE_LMAP_CUBE_DIFF, "
     "VorTEXTYPE_LMAP_LATLONG_DIFF, VorTEXTYPE_LMAP_SPHERE_SPEC, VorTEXTYPE_LMAP_CUBE_SPEC, "
     "VorTEXTYPE_LMAP_LATLONG_SPEC, VorTEXTYPE_SEPARATOR"},
    {enumText(VorTexImage::VorTexWrapMode()), VorTexImage::VorTEXWRAP_CLAMP_TO_BORDER,
     "VorTEXWRAP_NONE, VorTEXWRAP_CLAMP, VorTEXWRAP_REPEAT, VorTEXWRAP_MIRRORED_REPEAT, "
     "VorTEXWRAP_CLAMP_TO_EDGE, VorTEXWRAP_CLAMP_TO_BORDER"},
    {enumText(VorTexImageDescription::VorPixelDataType()), VorTexImageDescription::VorPXLDATA_TYPE_INT,
     "VorPXLDATA_TYPE_NONE, VorPXLDATA_TYPE_BYTE, VorPXLDATA_TYPE_FLOAT, VorPXLDATA_TYPE_UNSIGNED_BYTE, "
     "VorPXLDATA_TYPE_BITMAP, VorPXLDATA_TYPE_UNSIGNED_SHORT, VorPXLDATA_TYPE_SHORT, "
     "VorPXLDATA_TYPE_UNSIGNED_INT, VorPXLDATA_TYPE_INT"},
    {enumText(VorTexImageDescription::VorPixelFormat()), VorTexImageDescription::VorPXLFMT_BGRA,
     "VorPXLFMT_NONE, VorPXLFMT_RGB, VorPXLFMT_RGBA, VorPXLFMT_LUM, VorPXLFMT_LUMA, VorPXLFMT_STENCIL_INDEX, "
     "VorPXLFMT_DEPTH_COMPONENT, VorPXLFMT_RED, VorPXLFMT_GREEN, VorPXLFMT_BLUE, VorPXLFMT_ALPHA, "
     "VorPXLFMT_BGR, VorPXLFMT_BGRA"},
    {enumText(VorTransform::AngleType()), VorTransform::VorDEGREES, "VorRADIANS, VorDEGREES"},
    {enumText(VorTransform::AxisID()), VorTransform::VorZ, "VorX, VorY, VorZ"},
    {enumText(VorUnitHierarchy::VorDeterminationMethod()), VorUnitHierarchy::VorDETERMINATION_ASSERTED,
     "VorDETERMINATION_CAD, VorDETERMINATION_ASSERTED"},
    {enumText(VorUnitHierarchy::VorForceUnits()), VorUnitHierarchy::VorFORCE_UNIT_POUNDS,
     "VorFORCE_UNIT_UNKNOWN, VorFORCE_UNIT_MILLINEWTONS, VorFORCE_UNIT_NEWTONS, VorFORCE_UNIT_POUNDS"},
    {enumText(VorUnitHierarchy::VorMassUnits()), VorUnitHierarchy::VorPOUNDS,
     "VorUNKNOWN, VorMICROGRAMS, VorMILLIGRAMS, VorGRAMS, VorKILOGRAMS, VorOUNCES, VorPOUNDS"},
    {enumText(VorUnitHierarchy::VorPMISortDirection()), VorUnitHierarchy::VorPMI_SORT_DESCENDING,
     "VorPMI_SORT_NONE, VorPMI_SORT_ASCENDING, VorPMI_SORT_DESCENDING"},
    {enumText(VorUnitHierarchy::VorPMISortGrouping()), VorUnitHierarchy::VorPMI_SORT_CUSTOM,
     "VorPMI_SORT_UNSET, VorPMI_SORT_ASSEMBLY_STRUCTURE, VorPMI_SORT_PART_NAME, VorPMI_SORT_PMI_TYPE, "
     "VorPMI_SORT_CUSTOM"},
    {enumText(VorUnitHierarchy::VorPMISortMethod()), VorUnitHierarchy::VorPMI_SORT_ALPHANUMERIC,
     "VorPMI_SORT_UNKNOWN, VorPMI_SORT_ALPHABETIC, VorPMI_SORT_ALPHANUMERIC"},
    {enumText(VorUnitHierarchy::VorPMISortNum()), VorUnitHierarchy::VorPMI_SORT_THIRD,
     "VorPMI_SORT_FIRST, VorPMI_SORT_SECOND, VorPMI_SORT_THIRD"},
    {enumText(VorUnitHierarchy::VorValidationCountType()), VorUnitHierarchy::Table,
     "Annotation, AttributeNote, Balloon, BundleDressingNote, CalloutDimension, Centerline, Chamfer, "
     "CircleCentre, CoordinateNote, Crosshatch, CuttingPlaneSymbol, DatumFeatureSymbol, DatumTarget, "
     "Dimension, eMarking, Fastener, FeatureControlFrame, FitDesignation, LineWeld, Locator, "
     "MaterialSpecification, MeasurementPoint, ModelView, Note, Organisation, PartSpecification, "
     "ProcessSpecification, Region, SpotWeld, SurfaceFinish, UserDefinedSymbol, Table"},
    {enumText(VorUnits()), VorMILS,
     "VorUNKNOWN, VorMICROMETERS, VorMILLIMETERS, VorCENTIMETERS, VorDECIMETERS, VorMETERS, VorKILOMETERS, "
     "VorINCHES, VorFEET, VorYARDS, VorMILES, VorMILS"},
    {enumText(VorCurve::VorCurveType()), VorCurve::DEGENERATE_CURVE,
     "SPLINE, STRAIGHT, CIRCULAR_ARC, ELLIPTIC_ARC, PARABOLIC_ARC, HYPERBOLIC_ARC, COMPOSITE, "
     "RATIONAL_SPLINE, DEGENERATE_CURVE"},
    {enumText(VorLoop::VorHoleType()), VorLoop::Vor_HOLE, "Vor_NOT_SET, Vor_ANTIHOLE, Vor_HOLE"},
    {enumText(VorSurface::VorSurfaceType()), VorSurface::PLANAR_QUADRILATERAL,
     "SCULPTURED, PLANE, CYLINDER, CONE, SPHERE, TORUS, SURFACE_OF_REVOLUTION, EXTRUDED_SURFACE, "
     "RULED_SURFACE, QUADRIC_SURFACE, PLANAR_CIRCULAR, PLANAR_QUADRILATERAL"},
    {enumText(VorWire::lineType()), VorWire::VorRAILWAY,
     "VorSOLID, VorDASHED, VorDOTTED, VorDASHED_DOTTED, VorDASHED_DOTTED_DOTTED, VorLONG_DASHED, "
     "VorCENTER_DASHED_DASHED, VorINVISIBLE, VorCENTER_DASHED, VorLONG_DASHED_DOTTED, "
     "VorLONG_DASHED_DOUBLE_DOTTED, VorLONG_DASHED_TRIPLE_DOTTED, VorLONG_DASHED_DOUBLE_SHORT_DASHED, "
     "VorUNDULATING, VorSOLID_WITH_ZIGZAGS, VorRAILWAY"},
    {enumText(VorWire::lineWidth()), VorWire::VorCUSTOM,
     "VorNORMAL, VorTHICK, VorTHIN, VorORIGINAL, VorCUSTOM"},
    {enumText(VorVertexPool::Binding()), VorVertexPool::VorVERTEX, "VorNONE, VorVERTEX"},
    {enumText(VorVertexPool::TextureChannelBindings()), VorVertexPool::Vor4D_CHANNEL_BINDINGS,
     "VorNO_CHANNEL_BINDINGS, Vor1D_CHANNEL_BINDINGS, Vor2D_CHANNEL_BINDINGS, Vor3D_CHANNEL_BINDINGS, "
     "Vor4D_CHANNEL_BINDINGS"},
    {enumText(VorXTBody::VorXTBodyType()), VorXTBody::VorBODY_TYPE_COMPOUND,
     "VorBODY_TYPE_UNKNOWN, VorBODY_TYPE_MINIMUM, VorBODY_TYPE_ACORN, VorBODY_TYPE_WIRE, VorBODY_TYPE_SHEET, "
     "VorBODY_TYPE_SOLID, VorBODY_TYPE_GENERAL, VorBODY_TYPE_COMPOUND"},
    {enumText(VorXTBody::VorXTFacetGeometryType()), VorXTBody::VorFACET_GEOMETRY_TYPE_MIXED,
     "VorFACET_GEOMETRY_TYPE_UNKNOWN, VorFACET_GEOMETRY_TYPE_NONE, VorFACET_GEOMETRY_TYPE_ALL, "
     "VorFACET_GEOMETRY_TYPE_MIXED"},
    {enumText(VorXTGeometry::ContinuityType()), VorXTGeometry::G3, "C1 = 23150, C2, C3, G1, G2, G3"},
};

// Looks at the mapping from both sides. Each listed value must give its name, and each value in
// the range that is not listed must be called unknown, so an enumerator that fills a gap or
// follows directly after the last one is noticed as soon as enumName knows it. One that lies
// beyond last + 1 is outside the range and is not seen. The checks are EXPECTs, so a run goes
// through the whole table and reports every type that differs instead of stopping at the first.
TEST(Enumerations, KeepTheirNamesAndValues) {
    for (const Enumeration& enumeration : enumerations) {
        // Serves twice: the part before the last colon is the scope for the expected names, and
        // the whole is added to failures, which would otherwise not tell which row of the table
        // they belong to.
        const std::string type = quill::enumType(enumeration.declared);
        // Sorted by value, so the last entry is the highest whatever the order in the text. Values
        // that are skipped simply have no entry, and that is what marks them as unknown further
        // down. Should two names get the same number, the later one replaces the earlier.
        std::map<int, std::string> expected;
        // A stream over the text lets getline do the splitting. It is made anew for each row, so
        // no end-of-file state is left over from the row before.
        std::istringstream names(enumeration.names);
        // The number the coming name will get unless it brings its own. It starts at 0 as an
        // enumeration does in C++.
        int next = 0;
        // std::ws drops the blank after the previous comma, so names come out without leading
        // spaces, and getline takes the text up to the next comma and swallows it. The last name
        // has no comma behind it: getline then stops at the end of the text and still succeeds,
        // and the round after that fails to read and ends the loop. A number is still attached at
        // this point, as in "VorXT_FAULT = 15".
        for (std::string name; std::getline(names >> std::ws, name, ',');) {
            // Looks for the equals sign with one blank on each side. Written without blanks in the
            // table, the number would stay part of the name, the count would run on, and the
            // comparison would fail.
            if (const std::size_t equals = name.find(" = "); equals != name.npos) {
                // The 3 skips the blank, the sign and the blank. In "VorXT_FAULT = 15" the match
                // is at 11, so the number is read from position 14 and next becomes 15. The name
                // before it had 13, which leaves 14 without a name. stoi also takes a sign, which
                // the lists that begin with an UNSET at -1 need: the name after it then gets 0.
                // Text that is no number makes it throw and ends the test.
                next = std::stoi(name.substr(equals + 3));
                // Cuts the number off after it has been read, so that "VorXT_FAULT" remains. The
                // other way round there would be nothing left to read.
                name.resize(equals);
            }
            // Enumerators of an unscoped enumeration belong to the class around it, so the
            // expected name takes the scope of the type but not the type itself. From
            // "VorFault::FaultCode" the last colon is at 9, and the first 10 characters,
            // "VorFault::", go before the name. A type outside a class has no colon: rfind gives
            // npos, adding 1 wraps it to 0, and the prefix is empty, so the bare name is expected.
            // next moves on after use, ready for a name without a number.
            expected[next++] = type.substr(0, type.rfind(':') + 1) + name;
        }
        // Compares the count with the number the compiler gave to the last enumerator. If a name
        // is missing from the middle of a list, the names after it slide down by one and the
        // highest entry ends up one too low. A number written further on sets the count right
        // again and hides such a slip here, but then the loop below finds the names that were
        // shifted before it.
        EXPECT_EQ(expected.rbegin()->first, enumeration.last) << type;
        // Starts at -2 because the lowest value in the table is -1, and ends one above the
        // highest, so a value outside is tried at both ends. Every number in between is tried as
        // well, which covers the gaps: for VorInfo::Streams that means -2 to 4097, with 5 names
        // among 4100 values. The continuity types, numbered from 23150 to 23155, take 23159 rounds
        // for their 6 names.
        for (int value = -2; value <= enumeration.last + 1; ++value) {
            // The exact text expected for a number without a name. It keeps the number, so a
            // journal that meets such a value still shows which one it was. For the fault codes,
            // 14 must give "UNKNOWN (14)".
            const std::string unknown = "UNKNOWN (" + std::to_string(value) + ")";
            // contains is asked first and the map is indexed only when the value is there.
            // Indexing a std::map with a missing key would insert an empty name, and the expected
            // text would then be empty instead of unknown. The conditional evaluates one of its
            // two sides, so the map stays as it was built.
            EXPECT_EQ(quill::enumName(enumeration.declared, value),
                      expected.contains(value) ? expected[value] : unknown)
                << type;
        }
    }
}

} // namespace
