#pragma once

// The numbers of the kernel layer. Hosts see results and fault states unchanged.

/// What a call answers. It throws nothing, and after an error its outputs are as they were.
enum MB_result : int {
    MB_OK = 0,
    MB_NO_ENTITY = 11102, ///< tag 0, unknown or dead
    MB_WRONG_CLASS = 11139,
    MB_NOT_MENDED = 11174,
    MB_MESH_OPEN = 11533, ///< still being filled
    MB_NOT_RUNNING = 11901,
    MB_BAD_ARGUMENT = 11902,
    MB_NOT_SUPPORTED = 11903, ///< it would take real modelling
    MB_BROKEN_BODY = 11904,
    MB_CANNOT_WRITE = 11905,
};

/// What a check found.
enum MB_state : int {
    MB_FACE_WITHOUT_SURFACE = 11911,
    MB_MISSING_CURVE = 11912,
    MB_OPEN_LOOP = 11913,
    MB_VERTEX_OFF_CURVE = 11914,
    MB_EDGE_OFF_SURFACE = 11915,
    MB_WRONG_FINS = 11916,
    MB_BAD_VALUE = 11917,
    MB_NOT_TESSELLATED = 11918,
    MB_TURNED_FACE = 11919, ///< against its loops or its neighbours
    MB_INSIDE_OUT = 11920,  ///< a solid whose faces look into it
    MB_EDGES_APART = 11921, ///< they lie beside each other, and might close off a space
};

enum MB_body_type : int {
    MB_BODY_solid = 5601,
    MB_BODY_sheet = 5602,
    MB_BODY_minimum = 5603,
    MB_BODY_wire = 5604,
    MB_BODY_general = 5605,
    MB_BODY_acorn = 5606,
    MB_BODY_unknown = 5607, ///< for callers to start from; never answered
};

/// Classes as the kernel names them. What has no name here goes by its number in the store.
enum MB_class : int {
    MB_CLASS_any = 500, ///< for callers; never answered
    MB_CLASS_edge = 5002,
    MB_CLASS_face = 5004,
    MB_CLASS_body = 5006,
    MB_CLASS_attdef = 6003,
};

/// Classes as the store names them. The values go into files.
enum MBL_class : int {
    MBL_CLASS_body = 50020,
    MBL_CLASS_region = 50021,
    MBL_CLASS_shell = 50022,
    MBL_CLASS_facade = 50023,
    MBL_CLASS_face = 50024,
    MBL_CLASS_loop = 50025,
    MBL_CLASS_fin = 50026,
    MBL_CLASS_edge = 50027,
    MBL_CLASS_spoke = 50028,
    MBL_CLASS_vertex = 50029,
    MBL_CLASS_point = 50030,
    MBL_CLASS_plane = 50031,
    MBL_CLASS_cyl = 50032,
    MBL_CLASS_cone = 50033,
    MBL_CLASS_sphere = 50034,
    MBL_CLASS_torus = 50035,
    MBL_CLASS_bsurf = 50036,
    MBL_CLASS_offset = 50037,
    MBL_CLASS_swept = 50039,
    MBL_CLASS_spun = 50040,
    MBL_CLASS_blend = 50041, ///< never made
    MBL_CLASS_line = 50044,
    MBL_CLASS_circle = 50045,
    MBL_CLASS_ellipse = 50046,
    MBL_CLASS_bcurve = 50047,
    MBL_CLASS_icurve = 50048, ///< never made
    MBL_CLASS_spcurve = 50050,
    MBL_CLASS_pline = 50054,
    MBL_CLASS_mesh = 50055,
    MBL_CLASS_attrib = 50060,
    MBL_CLASS_attdef = 50061,
};

enum MB_field_type : int { MB_FIELD_integer = 5901, MB_FIELD_real = 5902, MB_FIELD_text = 5903 };
enum MBL_field_type : int { MBL_FIELD_integer = 50004, MBL_FIELD_real = 50005, MBL_FIELD_text = 50006 };

enum MB_geometry_category : int { MB_GEOM_classic = 0, MB_GEOM_facets = 25871, MB_GEOM_mixed = 25874 };
inline constexpr int MB_RANGE_found = 18270;
enum MBL_normal_type : int { MBL_MESH_normals = 50890, MBL_MESH_no_normals = 50891 };
enum MBL_continuity : int { MBL_C1 = 23150, MBL_C2, MBL_C3, MBL_G1, MBL_G2, MBL_G3 };

/// Where a child goes among its siblings; any other place is the sibling that it follows.
inline constexpr int MBL_FIRST = 0, MBL_LAST = 0x7fffffff;

/// Of edges and vertices that were given none, in metres.
inline constexpr double MB_PRECISION = 5e-9;

/// Options whose values make no difference here.
struct MB_options {
    int version = 1, code = 0;
};

// Attributes that the layer itself reads or writes
inline constexpr char MB_ATT_colour[] = "KRN/TYSA_COLOUR";             ///< red, green, blue
inline constexpr char MB_ATT_translucency[] = "KRN/TYSA_TRANSLUCENCY"; ///< 1 - alpha
inline constexpr char MB_ATT_jtTag[] = "JT_ENTITY_PROP";               ///< the tag in a JT B-rep
inline constexpr char MB_ATT_scale[] = "JT_XT_SCALE";                  ///< metres a unit of the part
inline constexpr char MB_ATT_scaleField[] = "SCALE_FROM_JT_TO_XT";
inline constexpr char MB_ATT_entityId[] = "XT_ENTITY_ID";
inline constexpr char MB_ATT_bodyId[] = "XT_BODY_ID";
inline constexpr char MB_ATT_faceGroup[] = "VOR_FACE_GROUP_ID";
inline constexpr char MB_ATT_cached[] = "VORXT/TRACKED_FACE_IN_CACHE";
