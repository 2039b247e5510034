#pragma once

#include <quill/marbel/Codes.h>
#include <quill/marbel/GeometryRecords.h>
#include <quill/marbel/VorKernelTags.h>

#include <cstddef>
#include <string>

// The store: bodies are built and edited here, entity by entity. It keeps the promises of Kernel.h. Its
// bodies and those of the kernel are copies of each other: an edit on one side never shows on the other.

// Session. There is one at a time, with one store.

struct MBL_session_options {
    int version = 1;
    void* (*allocate)(std::size_t) = nullptr; ///< not called, nor the next
    void (*release)(void*) = nullptr;
};
struct MBL_store_options {
    int version = 2, partition = 0; ///< where prepared bodies lie
};
struct MBL_attdef {
    std::string name;
    int cls = 0;                 ///< 50205 or 50206
    std::vector<int> owners;     ///< MBL_class
    std::vector<int> fieldTypes; ///< MBL_field_type
    std::vector<std::string> fieldNames;
    std::vector<int> last;
};

int MBL_SESSION_create(const MBL_session_options&, int& session);
int MBL_SESSION_create_store(int session, const MBL_store_options&, int& store);
int MBL_STORE_delete(int store); ///< its tags die; kernel bodies stay
int MBL_SESSION_delete(int session);
template <class T> int MBL_SESSION_free_memory(int, std::vector<T>& block) { return block.clear(), MB_OK; }
int MBL_SESSION_ask_version(int& major, int& minor, int& build);
int MBL_SESSION_create_attdef(int session, const MBL_attdef&, int& attdef);
int MBL_SESSION_ask_attdef(int session, int previous, int& next); ///< from 0 until 0
int MBL_ATTDEF_ask(int attdef, MBL_attdef&);
int MBL_DEBUG_session_start(int session, const char* file); ///< not supported, nor the next
int MBL_DEBUG_session_stop(int session);
int MBL_DEBUG_session_set_clean_xt(int session, bool);

// Topology. `place` is MBL_FIRST, MBL_LAST or the sibling to follow. A child that has a parent is refused;
// only faces (two facades), edges, vertices and geometry may have several. A second single child replaces the
// first, which lives on. Senses: the front of the face, along the edge, with the curve or the normal.

int MBL_STORE_create_body(int store, int& tag);
int MBL_STORE_create_face(int store, int& tag);
int MBL_STORE_create_region(int store, int& tag);
int MBL_STORE_create_shell(int store, int& tag);
int MBL_STORE_create_facade(int store, int& tag);
int MBL_STORE_create_loop(int store, int& tag);
int MBL_STORE_create_fin(int store, int& tag);
int MBL_STORE_create_edge(int store, int& tag);
int MBL_STORE_create_spoke(int store, int& tag);
int MBL_STORE_create_vertex(int store, int& tag);

int MBL_BODY_attach_region(int body, int place, int region);
int MBL_REGION_attach_shell(int region, int place, int shell);
int MBL_SHELL_attach_facade(int shell, int place, int facade);
int MBL_SHELL_attach_edge(int shell, int place, int edge);
int MBL_SHELL_attach_vertex(int shell, int vertex);
int MBL_FACADE_attach_face(int facade, int face);
int MBL_FACE_attach_loop(int face, int place, int loop);
int MBL_FACE_attach_surf(int face, int surface, bool sense);
int MBL_FACE_detach_surf(int face); ///< no error when there is none, or no face
int MBL_LOOP_attach_fin(int loop, int place, int fin);
int MBL_LOOP_attach_vertex(int loop, int vertex);
int MBL_FIN_attach_edge(int fin, int edge);
int MBL_FIN_attach_curve(int fin, int curve, bool sense);
int MBL_EDGE_attach_spoke(int edge, int place, int spoke); ///< first: the start; last: the end
int MBL_EDGE_attach_curve(int edge, int curve, bool sense);
int MBL_SPOKE_attach_vertex(int spoke, int vertex);
int MBL_VERTEX_attach_point(int vertex, int point);

// Lists are walked from `previous` 0 until `next` is 0. A single child that is missing is 0.
int MBL_BODY_ask_region(int body, int previous, int& next);
int MBL_REGION_ask_shell(int region, int previous, int& next);
int MBL_SHELL_ask_facade(int shell, int previous, int& next);
int MBL_SHELL_ask_edge(int shell, int previous, int& next);
int MBL_SHELL_ask_vertex(int shell, int& vertex);
int MBL_FACADE_ask_face(int facade, int& face);
int MBL_FACE_ask_loop(int face, int previous, int& next);
int MBL_FACE_ask_surf(int face, int& surface, int& sense);
int MBL_LOOP_ask_fin(int loop, int previous, int& next);
int MBL_LOOP_ask_vertex(int loop, int& vertex);
int MBL_FIN_ask_edge(int fin, int& edge);
int MBL_FIN_ask_curve(int fin, int& curve, int& sense);
int MBL_EDGE_ask_spoke(int edge, int previous, int& next);
int MBL_EDGE_ask_curve(int edge, int& curve, int& sense);
int MBL_SPOKE_ask_vertex(int spoke, int& vertex);
int MBL_VERTEX_ask_point(int vertex, int& point);

// An interval with equal ends is not set.
int MBL_REGION_set_solid(int region, bool);
int MBL_REGION_ask_solid(int region, int&);
int MBL_FACADE_set_sense(int facade, bool);
int MBL_FACADE_ask_sense(int facade, int&);
int MBL_FIN_set_sense(int fin, bool);
int MBL_FIN_ask_sense(int fin, int&);
int MBL_SPOKE_set_sense(int spoke, bool);
int MBL_SPOKE_ask_sense(int spoke, int&);
int MBL_FIN_set_interval(int fin, const double (&)[2]);
int MBL_FIN_ask_interval(int fin, double (&)[2]);
int MBL_EDGE_set_interval(int edge, const double (&)[2]);
int MBL_EDGE_ask_interval(int edge, double (&)[2]);
int MBL_EDGE_set_precision(int edge, double);
int MBL_EDGE_ask_precision(int edge, double&);
int MBL_VERTEX_set_precision(int vertex, double);
int MBL_VERTEX_ask_precision(int vertex, double&);

int MBL_ITEM_ask_class(int tag, int& cls);                  ///< MBL_class
int MBL_ITEM_ask_contents(int tag, std::vector<int>& tags); ///< all that is in it, at any depth
int MBL_BODY_find_type(int body, const MB_options&, int& type);
int MBL_FACE_find_uvbox(int face, const MB_options&, double (&box)[4]); ///< u1, v1, u2, v2
/// Takes it off everything that holds it, and deletes it with what nothing else holds.
int MBL_ENTITY_delete_attached(int tag, const MB_options&);

// Attributes

struct MBL_field {
    int type = 0; ///< MBL_field_type: which of the three counts
    std::vector<int> ints;
    std::vector<double> reals;
    std::vector<std::string> texts;
    bool operator==(const MBL_field&) const = default;
};
struct MBL_attrib {
    int attdef = 0;
    std::vector<MBL_field> fields; ///< those at the end may be left out
};

int MBL_STORE_create_attrib(int store, const MBL_attrib&, int& attrib);
int MBL_ENTITY_attach_attrib(int entity, int place, int attrib);
int MBL_ENTITY_ask_attrib(int entity, int previous, int& next);
int MBL_ATTRIB_ask_attdef(int attrib, int& attdef);
int MBL_ATTRIB_ask(int attrib, std::vector<MBL_field>&);

// Geometry. It never changes once it is made; asking gives the record back as it came.

int MBL_STORE_create_point(int store, const MBL_point&, int& tag);
int MBL_STORE_create_line(int store, const MBL_line&, int& tag);
int MBL_STORE_create_circle(int store, const MBL_circle&, int& tag);
int MBL_STORE_create_ellipse(int store, const MBL_ellipse&, int& tag);
int MBL_STORE_create_bcurve(int store, const MBL_bcurve&, int& tag);
int MBL_STORE_create_pline(int store, const MBL_pline&, int& tag);
int MBL_STORE_create_spcurve(int store, const MBL_spcurve&, int& tag);
int MBL_STORE_create_plane(int store, const MBL_plane&, int& tag);
int MBL_STORE_create_cyl(int store, const MBL_cyl&, int& tag);
int MBL_STORE_create_cone(int store, const MBL_cone&, int& tag);
int MBL_STORE_create_sphere(int store, const MBL_sphere&, int& tag);
int MBL_STORE_create_torus(int store, const MBL_torus&, int& tag);
int MBL_STORE_create_bsurf(int store, const MBL_bsurf&, int& tag);
int MBL_STORE_create_offset(int store, const MBL_offset&, int& tag);
int MBL_STORE_create_spun(int store, const MBL_spun&, int& tag);
int MBL_STORE_create_swept(int store, const MBL_swept&, int& tag);

int MBL_POINT_ask(int tag, MBL_point&);
int MBL_LINE_ask(int tag, MBL_line&);
int MBL_CIRCLE_ask(int tag, MBL_circle&);
int MBL_ELLIPSE_ask(int tag, MBL_ellipse&);
int MBL_BCURVE_ask(int tag, MBL_bcurve&);
int MBL_PLINE_ask(int tag, MBL_pline&);
int MBL_SPCURVE_ask(int tag, MBL_spcurve&);
int MBL_PLANE_ask(int tag, MBL_plane&);
int MBL_CYL_ask(int tag, MBL_cyl&);
int MBL_CONE_ask(int tag, MBL_cone&);
int MBL_SPHERE_ask(int tag, MBL_sphere&);
int MBL_TORUS_ask(int tag, MBL_torus&);
int MBL_BSURF_ask(int tag, MBL_bsurf&);
int MBL_OFFSET_ask(int tag, MBL_offset&);
int MBL_SPUN_ask(int tag, MBL_spun&);
int MBL_SWEPT_ask(int tag, MBL_swept&);

struct MBL_as_bcurve {
    int version = 1;
    double tolerance = 1e-5;
    bool haveInterval = false;
    double interval[2] = {};
    bool cubic = false, nonRational = false;
    int continuity = MBL_G1; ///< the least that is asked for
};
struct MBL_as_bsurf {
    int version = 1;
    double tolerance = 1e-5;
    bool haveBox = true;
    double box[4] = {}; ///< u1, v1, u2, v2
    bool cubic = false, nonRational = false;
    int continuity = MBL_G1;
};

// A direction without bounds answers -1000 to 1000. A form that misses the tolerance is not supported.
int MBL_CURVE_ask_interval(int curve, double (&)[2]);
int MBL_CURVE_ask_as_bcurve(int curve, const MBL_as_bcurve&, MBL_bcurve&);
int MBL_SURF_ask_uvbox(int surface, double (&box)[4]);
int MBL_SURF_ask_as_bsurf(int surface, const MBL_as_bsurf&, MBL_bsurf&);

// Store bodies and kernel bodies

/// Body, faces, loops, fins, edges and vertices are paired.
struct MBL_pair {
    int store = 0, kernel = 0;
};
struct MBL_fault {
    int state = 0;                  ///< MB_state
    std::vector<int> first, second; ///< store tags
    double point[3] = {};
};
struct MBL_prepare_options {
    double tolerance = 1e-5; ///< gaps up to this become the precision of their edge or vertex
    int mode = 2;
    bool repair = false; ///< ... or up to the next
    double repairTolerance = 5e-5;
    int general[2] = {50551, 50572}; ///< {50552, 50571} keeps a general body whole
    bool manifold = false;           ///< cuts at edges with more than two fins, sets free edges apart
    int mark = 0;
};
struct MBL_prepare_result {
    std::vector<MBL_fault> faults;
    std::vector<MBL_pair> pairs;
};
struct MBL_part_options {
    int version = 1, code = 2, classes[2] = {50015, 50016};
};
struct MBL_repair_options {
    int version = 3, a = 0, code = 50830;
    double tolerance = 1e-5;
    int mark = 0;
};
struct MBL_inspect_options {
    int version = 3, classes[7] = {50760, 50771, 50781, 50791, 50801, 50811, 50821};
    bool a = false;
    int b = 0;
    bool c = false;
    double d = 0.2;
};

/// Makes a new kernel body and links it to the store body; one that was linked before lives on.
int MBL_PART_prepare_xt(int body, const MBL_prepare_options&, MBL_prepare_result&);
int MBL_PART_prepare_xt_r_f(MBL_prepare_result&, int session);
int MBL_PART_ask_xt(int body, int& kernelBody); ///< 0: none, or deleted since
/// Whether the store body, or anything in it, was edited since it was linked to its kernel body.
int MBL_PART_ask_edited(int body, bool&);
int MBL_PART_ask_disjoint_xt(int body, bool&);
/// The connected parts of the kernel body. The first keeps its tag, and all that is in them keeps its own.
int MBL_PART_disjoin_xt(int body, const MB_options&, std::vector<int>& kernelBodies);
int MBL_PART_detach_xt(int body, const MB_options&); ///< cuts the link; the kernel body lives on
int MBL_STORE_create_part_xt(int store, int kernelBody, const MBL_part_options&, int& body,
                             std::vector<MBL_pair>&);
int MBL_STORE_create_part_xt_r_f(std::vector<MBL_pair>&, int session);
/// Moves no geometry. A face gets a body around it. A body keeps its tag and its children: the void region
/// and the second side of its faces are added to each kernel body, where no later edit can leave them stale.
int MBL_TOPOL_repair(int n, const int* entities, const MBL_repair_options&, std::vector<int>& bodies,
                     std::vector<MBL_pair>& tracking);
int MBL_ENTITY_track_r_f(std::vector<MBL_pair>& tracking, int session);
int MBL_TOPOL_inspect(int n, const int* entities, const MBL_inspect_options&, std::vector<MBL_fault>&);

// Meshes. Facets and vertices have ids from 1; indices into arrays count from 0.

struct MBL_mesh_options {
    int version = 1, sizeEstimate = 0;
};
struct MBL_indexed {
    bool relative = false; ///< indices count from the vertices and normals of this call
    int numVertices = 0;
    std::vector<double> vertices;
    int numNormals = 0;
    std::vector<double> normals;
    int numIndices = 0; ///< 3 a facet
    std::vector<int> vertexIndices, normalIndices;
};
struct MBL_facet_query {
    int version = 1;
    bool normals = false;
    int maximum = 100, first = 0; ///< the facets after this id
};
struct MBL_facet {
    int id = 0, vertexIds[3] = {};
    double positions[9] = {}, normals[9] = {};
};
struct MBL_facets {
    int numFacets = 0;
    std::vector<MBL_facet> facets;
};
struct MBL_indexed_answer {
    std::vector<double> vertices, normals;
    std::vector<int> vertexIndices, normalIndices, facetIds, vertexIds;
    int numVertices = 0, numNormals = 0, numFacets = 0;
};
struct MBL_trim {
    int code = 50870;
};
struct MBL_trimmed {
    int face = 0;
    std::vector<std::array<std::vector<int>, 2>> details; ///< stays empty
};

int MBL_STORE_create_mesh_empty(int store, const MBL_mesh_options&, int& mesh);
/// `n` corners, three a facet; the normals may be null.
int MBL_MESH_add_facet_vectors(int mesh, int n, const double* corners, const double* normals, int& unused);
int MBL_MESH_add_facet_indices(int mesh, const MBL_indexed&, int& unused);
int MBL_MESH_complete(int mesh, const MB_options&); ///< joins equal corners; only now it can be read
int MBL_MESH_ask_n_facets(int mesh, const MB_options&, int&);
int MBL_MESH_ask_facets(int mesh, const MBL_facet_query&, MBL_facets&);
int MBL_MESH_ask_facet_indices(int mesh, const MBL_facet_query&, MBL_indexed_answer&);
int MBL_MESH_ask_facet_indices_r_f(MBL_indexed_answer&, int session);
int MBL_MESH_ask_normal_type(int mesh, const MB_options&, int& type); ///< MBL_normal_type
/// A face on the whole mesh; its borders become loops.
int MBL_STORE_make_face_trimmed(int store, int mesh, const MBL_trim&, double precision, bool,
                                const MB_options&, MBL_trimmed&);

// The repair add-on

struct MBM_options {
    int version = 12;
    double tolerance = 1e-6;
};
int MBM_SESSION_ask_version(int& major, int& minor, int& build);
int MBM_BODY_output_preprocess(int body,
                               const MBM_options&); ///< not supported: tessellation cuts its own seams
