#pragma once

#include <quill/marbel/Codes.h>
#include <quill/marbel/VorKernelTags.h>

#include <array>
#include <string>
#include <vector>

// The kernel: it owns bodies and answers questions about them. Entities go by tags: 0 is none, no number
// comes twice in a process, and a dead one is an error. Lengths are metres. Every call answers an MB_result,
// and runs between MarbelSupt::init and fini, for one caller at a time. Lists keep the order of creation.

// Session, partitions and marks

struct MB_pmark_options {
    int version = 3;
    bool flags[4] = {};
};

int MB_SESSION_ask_kernel_version(int& major, int& minor, int& build);
int MB_SESSION_is_rollback_on(bool& on);           ///< true: marks count edits. Nothing rolls back
int MB_SESSION_ask_curr_partition(int& partition); ///< of bodies from files and from JT B-reps
int MB_PARTITION_create_empty(int& partition);
int MB_PARTITION_set_type(int partition, int type);
int MB_PARTITION_make_pmark_2(int partition, const MB_pmark_options&, int& mark);
int MB_PARTITION_delete(int partition, const MB_options&); ///< with its bodies
/// What happened since the mark, in any partition. Scale, face group and cache marker are no change.
int MB_PMARK_ask_entities(int mark, int& made, int& changed, int& deleted);
int MB_PMARK_delete(int mark);
template <class T> int MB_MEMORY_free(std::vector<T>& block) { return block.clear(), MB_OK; }

// Entities

int MB_ENTITY_is(int tag, bool& live); ///< a dead tag is no error here
int MB_ENTITY_ask_class(int tag, int& cls);
int MB_ENTITY_ask_partition(int body, int& partition);
int MB_ENTITY_delete(int n, const int* tags); ///< bodies, attributes and loose points; all or none
int MB_ENTITY_ask_attribs(int entity, int attdef, std::vector<int>& attribs);
int MB_ENTITY_ask_first_attrib(int entity, int attdef, int& attrib); ///< 0: none
int MB_ENTITY_delete_attribs(int entity, int attdef, int& deleted);

// Attributes. Kernel and store know the same definitions, each by a tag of its own, until the kernel stops.

struct MB_attdef {
    const char* name = nullptr;
    int cls = 0;                 ///< 5804 or 5806: both follow their entity when it is copied
    std::vector<int> owners;     ///< MB_class
    std::vector<int> fieldTypes; ///< MB_field_type
    bool flag = false;           ///< from here on only for MB_ATTDEF_create_2
    std::vector<const char*> fieldNames;
    const void* last = nullptr;
};
/// The third is called with an entity that carries the attribute and is about to be deleted.
using MB_attdef_cb = std::array<void (*)(int entity), 6>;

int MB_ATTDEF_find(const char* name, int& attdef);   ///< 0 for an unknown name, which is no error
int MB_ATTDEF_create(const MB_attdef&, int& attdef); ///< a known name with the same fields gives its tag
int MB_ATTDEF_create_2(const MB_attdef&, int& attdef);
int MB_ATTDEF_set_callback_flags(int attdef, const bool (&flags)[6]);
int MB_ATTDEF_register_cb(int attdef, const MB_attdef_cb&, const MB_options&);

int MB_ATTRIB_create_empty(int entity, int attdef, int& attrib);  ///< always one more
int MB_ATTRIB_ask_ints(int attrib, int field, std::vector<int>&); ///< empty while it has no value
int MB_ATTRIB_ask_doubles(int attrib, int field, std::vector<double>&);
int MB_ATTRIB_ask_nth_double(int attrib, int field, int index, double&);
int MB_ATTRIB_ask_string(int attrib, int field, std::string&);
int MB_ATTRIB_ask_named_ints(int attrib, const char* field, std::vector<int>&);
int MB_ATTRIB_ask_named_string(int attrib, const char* field, std::string&);
int MB_ATTRIB_set_ints(int attrib, int field, int n, const int*);
int MB_ATTRIB_set_doubles(int attrib, int field, int n, const double*);
int MB_ATTRIB_set_string(int attrib, int field, const char*);
int MB_ATTRIB_set_named_ints(int attrib, const char* field, int n, const int*);
int MB_ATTRIB_set_named_doubles(int attrib, const char* field, int n, const double*);
int MB_ATTRIB_set_named_string(int attrib, const char* field, const char*);

// Topology and geometry

struct MB_fault {
    int state = 0;             ///< MB_state
    int first = 0, second = 0; ///< entities; may be 0
    double point[3] = {};
};
struct MB_check_options {
    int version = 5, maxFaults = 1000;
    int rest[14] = {};
};

int MB_BODY_copy(int body, int& copy);     ///< with its attributes, in its partition; no edit
int MB_BODY_ask_type(int body, int& type); ///< MB_body_type
int MB_BODY_ask_faces(int body, std::vector<int>&);
int MB_BODY_ask_edges(int body, std::vector<int>&);
int MB_BODY_ask_regions(int body, std::vector<int>&); ///< the first is void
/// Faults are no error. It doesn't look for self-intersection.
int MB_BODY_check(int body, const MB_check_options&, std::vector<MB_fault>&);
int MB_REGION_is_solid(int region, bool&);
/// The other body moves into this void region and its tag ends; its faces keep theirs. No test for clashes.
int MB_REGION_combine_bodies(int region, int body);
int MB_TOPOL_categorise_geom(int topology, const MB_options&, int& category); ///< body, face or edge
int MB_TOPOL_find_box(int topology, double (&box)[6]); ///< body, face or edge: low corner, high corner

int MB_FACE_ask_body(int face, int& body);
int MB_FACE_ask_loops(int face, std::vector<int>&);
int MB_FACE_ask_vertices(int face, std::vector<int>&);
int MB_FACE_ask_surf(int face, int& surface);
int MB_FACE_find_uvbox(int face, double (&box)[4]); ///< umin, vmin, umax, vmax of the trimmed face
int MB_FACE_find_interior_vec(int face, const MB_options&, double (&point)[3]);
int MB_FACE_find_outer_loop(int face, const MB_options&, int& loop); ///< 0: none, as on a whole sphere
int MB_LOOP_ask_edges(int loop, std::vector<int>&);                  ///< in loop order

int MB_EDGE_ask_body(int edge, int& body);
int MB_EDGE_ask_vertices(int edge, int (&vertices)[2]); ///< both 0 for a ring
int MB_EDGE_ask_precision(int edge, double&);
int MB_EDGE_ask_first_fin(int edge, int& fin);
int MB_EDGE_ask_oriented_curve(int edge, int& curve, bool& sense); ///< 0: none
int MB_EDGE_ask_geometry(int edge, bool interval, double (&ends)[2][3], double (&range)[2]);
int MB_FIN_ask_next_of_edge(int fin, int& next); ///< comes back to the first
int MB_FIN_ask_edge(int fin, int& edge);
int MB_FIN_ask_face(int fin, int& face);
int MB_FIN_ask_oriented_curve(int fin, int& curve, bool& sense); ///< 0: that of the edge holds
int MB_FIN_ask_geometry(int fin, bool interval, double (&ends)[2][3], double (&range)[2]);

int MB_VERTEX_ask_point(int vertex, int& point);
int MB_VERTEX_ask_precision(int vertex, double&);
int MB_POINT_ask(int point, double (&xyz)[3]);
int MB_POINT_create(const double (&xyz)[3], int& point);
int MB_GEOM_range(int curve, int point, int& found, double& distance); ///< found: MB_RANGE_found
int MB_SURF_eval(int surface, double u, double v, double (&point)[3]);

struct MB_transmit_options {
    int version = 4, code = 18222;
    bool a = true, b = false, nominal = false;
    int c = 0, d = 26130;
};
/// Writes key + ".x_b", in the form that bodies have inside a JT file.
int MB_PART_transmit(int n, const int* bodies, const char* key, const MB_transmit_options&);
