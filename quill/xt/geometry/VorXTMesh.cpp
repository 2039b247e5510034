/*
 * Fills a mesh with triangles in batches, closes it and reads it back, either as loose facets with
 * their own corners or as shared vertices with indices. The public overloads only choose units and
 * window; addLoose, addIndexed, readLoose and readIndexed do the work. The state in _VorXTMesh
 * steers them: the first batch fixes the shape and whether there are normals, later ones must
 * agree, and complete ends the adding. Coordinates are multiplied into metres going in and divided
 * coming out, while normals pass unscaled. A refusal posts a warning and answers 0; a failure of
 * the store also sets error.
 */
#include <quill/xt/VorXTMesh.h>

#include <quill/core/HandOut.h>
#include <quill/xt/geometry/GeometryClasses.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>
#include <climits>

using namespace quill;

namespace {

// Warnings are headed with the public method, since the helpers that post them are unknown to
// callers.
constexpr char addFacetsHeading[] = "VorXTMesh::addFacets( int, double*, double*, int& )";
constexpr char addIndicesHeading[] =
    "VorXTMesh::addFacetIndices( int, int, double*, int, double*, int, int*, int*, int& )";
constexpr char readHeading[] = "VorXTMesh::getInternals( )";
// Shared by both ways of adding, as complete closes the mesh to either.
constexpr char isCompleted[] = "Unable to add facets to mesh. Mesh has been marked completed.";
constexpr char badStart[] = "Invalid 'StartFacetId' value specified. Aborting...";
constexpr char badMaximum[] = "Invalid 'MaxNumFacets' value specified. Aborting...";

// The largest use is nine numbers per facet. With a 32-bit int the limit is 238609294, and nine
// times that is 2147483646, one below INT_MAX.
constexpr int mostItems = INT_MAX / 9; // their numbers are counted in an int
// Zero is a valid count; callers that need more test for it themselves.
bool isCount(int count) { return count >= 0 && count <= mostItems; }
// Sizes an array for the journal, which happens before the counts are checked. A bad count gives
// 0, so nothing is read through the pointer and the product can't overflow.
int times(int factor, int count) { return isCount(count) ? factor * count : 0; }

// The result is 0 so that a refusal can warn and set its status in one expression.
int warnOfMesh(const char* heading, const char* text) {
    post(VorInfo::VorWARN, heading, lineEnd, text, lineEnd);
    return 0;
}

// Units without a known factor bring a warning rather than a failure, and the work goes on with
// the scale as it stands.
double scaleOf(XTUnits units, const char* heading) {
    double scale = 1;
    if (int error = 0; !getUnitsScaleFactor(resolved(units), scale, error))
        post(VorInfo::VorWARN, heading, lineEnd, assumingMeters);
    return scale;
}

// Null gives an empty vector whatever the count is. Otherwise count must have passed isCount,
// along with its factor.
template <class T> std::vector<T> copyOf(const T* values, int count) {
    return values ? std::vector<T>(values, values + count) : std::vector<T>();
}

// Works on a copy, as the caller's array is const and stays in the caller's units.
std::vector<double> inMetres(const double* values, int count, double scale) {
    std::vector<double> copy = copyOf(values, count);
    for (double& value : copy) value *= scale;
    return copy;
}

int addLoose(VorXTMesh& self, XTUnits units, int numFacets, const double* positions, const double* normals,
             int& error) {
    XTCall call(self, "addFacets", given(units), given("numFacets", numFacets),
                given("positions", times(9, numFacets), positions),
                given("normals", times(9, numFacets), normals), reported(error));
    // No facets is a success before any other check, even with null positions or a completed mesh.
    if (numFacets == 0) return call.status(1);
    _VorXTMesh& mesh = impl(self);
    // The first reason found is the one reported, so the order of the tests decides which message
    // a caller with several mistakes sees.
    const char* why = [&]() -> const char* {
        if (!isCount(numFacets)) return "Invalid 'NumFacets' parameter";
        if (!positions) return "NULL 'Positions' parameter";
        if (mesh.completed) return isCompleted;
        // An empty mesh has no shape or normals to agree with, so the comparisons below are for
        // later batches only.
        if (mesh.filling == _VorXTMesh::empty) return nullptr;
        if (normals && !mesh.hasNormals)
            return "Inconsistent 'Normals' value.\nExisting facets do not contain normal information.";
        // Normals are all or nothing: one batch without them would leave a mesh that has them for
        // some facets only.
        if (!normals && mesh.hasNormals)
            return "Inconsistent 'Normals' value.\n"
                   "Existing facets contain normal information, but no normal information specified.";
        // Stands after the tests on normals, so a batch that differs in both ways is told about
        // the normals.
        if (mesh.filling == _VorXTMesh::indexed)
            return "Unable to add facets using addFacets to mesh. Mesh has been created with "
                   "addFacetIndices.";
        return nullptr;
    }();
    if (why) return call.status(warnOfMesh(addFacetsHeading, why));

    // Each facet has three corners of three coordinates: two facets are 18 numbers, passed to the
    // store as 6 vectors.
    const std::vector<double> corners = inMetres(positions, 9 * numFacets, scaleOf(units, addFacetsHeading));
    if (int unused = 0;
        (error = MBL_MESH_add_facet_vectors(mesh.tag(), 3 * numFacets, corners.data(), normals, unused)))
        return call.status(0);
    // The state changes only once the store has accepted the batch. If the first batch fails, the
    // mesh stays empty and may still take either shape.
    mesh.filling = _VorXTMesh::loose;
    // The flag records whether the pointer was given. In later batches it keeps its value, because
    // the checks above demand the same choice.
    mesh.hasNormals = normals;
    return call.status(1);
}

int addIndexed(VorXTMesh& self, XTUnits units, int isIndexRelative, int numVertices, const double* vertices,
               int numNormals, const double* normals, int numFacets, const int* verticesIndices,
               const int* normalIndices, int& error) {
    // The counts go to the journal as given, but bad ones give arrays of length 0, as the checks
    // come afterwards.
    XTCall call(self, "addFacetIndices", given(units), given("isIndexRelative", isIndexRelative),
                given("numVertices", numVertices), given("vertices", times(3, numVertices), vertices),
                given("numNormals", numNormals), given("normals", times(3, numNormals), normals),
                given("numFacets", numFacets), given("verticesIndices", times(3, numFacets), verticesIndices),
                given("normalIndices", times(3, numFacets), normalIndices), reported(error));
    _VorXTMesh& mesh = impl(self);
    // Counts are tested first because the later tests, and the copying after them, rely on them. A
    // null array is allowed as long as its count is zero.
    const char* why = [&]() -> const char* {
        if (!isCount(numVertices)) return "Invalid 'NumVertices' parameter";
        if (!isCount(numNormals)) return "Invalid 'NumNormals' parameter";
        if (!isCount(numFacets)) return "Invalid 'NumFacets' parameter";
        if (!vertices && numVertices) return "NULL 'Vertices' parameter but NumVertices is not zero";
        if (!normals && numNormals) return "NULL 'Normals' parameter but NumNormals is not zero";
        if (!verticesIndices && numFacets)
            return "NULL 'VerticesIndices' parameter but NumFacets is not zero";
        if (isIndexRelative == 1 && !numVertices) return "NumVertices cannot be zero if IsIndexRelative = 1.";
        if (mesh.completed) return isCompleted;
        if (mesh.filling == _VorXTMesh::empty) {
            // Indices of normals in the first batch need normals from the same batch, as the mesh
            // has none yet.
            if (normalIndices && !normals)
                return "Inconsistent 'NormalIndices' value.\nNormals are NULL but NormalIndices are not "
                       "NULL.";
            if (normalIndices && !numNormals)
                return "Inconsistent 'NormalIndices' value.\nNumNormals is zero but NormalIndices are not "
                       "NULL.";
            // The first batch must bring vertices but may have no facets, so a mesh can start with
            // its points alone.
            return numVertices ? nullptr
                               : "NumVertices cannot be zero when trying to fill data for empty mesh";
        }
        // A later batch may leave out normals even where the mesh has them, but it must still
        // bring normalIndices then.
        if (normals && !mesh.hasNormals)
            return "Inconsistent 'Normals' value.\nExisting mesh do not contain normal information.";
        if (!normalIndices && mesh.hasNormals)
            return "Inconsistent 'NormalIndices' value.\n"
                   "Existing mesh contains normal information, but no NormalIndices information specified "
                   "now.";
        if (mesh.filling == _VorXTMesh::loose)
            return "Unable to add facets using addFacetIndices to mesh. Mesh has been created with "
                   "addFacets.";
        return nullptr;
    }();
    if (why) return call.status(warnOfMesh(addIndicesHeading, why));

    // The structure holds copies, with vertices in metres. The counts stand beside them because a
    // null array is an empty vector here: without normalIndices there are still 3 * numFacets in
    // numIndices.
    const MBL_indexed facets = {.relative = isIndexRelative != 0,
                                .numVertices = numVertices,
                                .vertices =
                                    inMetres(vertices, 3 * numVertices, scaleOf(units, addIndicesHeading)),
                                .numNormals = numNormals,
                                .normals = copyOf(normals, 3 * numNormals),
                                .numIndices = 3 * numFacets,
                                .vertexIndices = copyOf(verticesIndices, 3 * numFacets),
                                .normalIndices = copyOf(normalIndices, 3 * numFacets)};
    // On failure the shape and the flag for normals stay as they were before the batch.
    if (int unused = 0; (error = MBL_MESH_add_facet_indices(mesh.tag(), facets, unused)))
        return call.status(0);
    // Only the first batch decides this. A later one may come with numNormals 0, which would
    // wrongly clear the flag.
    if (mesh.filling == _VorXTMesh::empty) mesh.hasNormals = numNormals > 0;
    mesh.filling = _VorXTMesh::indexed;
    return call.status(1);
}

/// Which facets a caller wants; all of them unless it says so.
struct Window {
    // Set by the overloads that take a window. It decides whether the window is journaled and how
    // strictly readIndexed checks it.
    bool named = false;
    // -1 asks for all facets and is turned into a real count in query.
    int start = 0, maximum = -1;

    // Overloads without these parameters must not show them in their journal entry.
    void operator()(Call& call) const {
        if (!call || !named) return;
        call.in("startFacetId", start);
        call.in("maxNumFacets", maximum);
    }

    // Expects a window that the reader has already checked; start is passed on as it is.
    MBL_facet_query query(const VorXTMesh& mesh, bool normals) const {
        int count = maximum;
        // getNumberOfFacets fails for a mesh that has facets but isn't completed, so reading
        // everything from such a mesh asks for at most 100. It also sets count to 0 first, hence
        // the new value below.
        if (int error = 0; count == -1 && !mesh.getNumberOfFacets(count, error)) {
            warnOfMesh(readHeading,
                       "Unable to determine number of facets. Defaulting to requesting 100 facets.");
            count = 100;
        }
        return {.normals = normals, .maximum = count, .first = start};
    }
};

/// One array that goes out, in a new block or in the caller's own.
template <class T> class Output {
  public:
    // Keeps the address of the caller's pointer, not its value, so clearing and filling reach the
    // caller directly.
    Output(const char* name, T** array) : _name(name), _array(array) {}

    // Passes the address of _size, which fill sets later. The object must therefore outlive the
    // call whose entry reads it.
    void operator()(Call& call) const {
        if (call && _array) call.outArray(_name, &_size, _array);
    }
    // True only for an array that is wanted but has no block; an unwanted one isn't missing.
    bool isMissing() const { return _array && !*_array; }
    // Drops the pointer without freeing what it led to.
    void clear() {
        if (_array) *_array = nullptr;
    }
    // The caller's pointer decides: if it isn't null, the values are copied into that block, which
    // must have room for all of them. For new blocks the readers therefore null the pointers
    // first.
    void fill(const std::vector<T>& values) {
        if (!_array) return;
        _size = int(values.size());
        if (*_array)
            std::ranges::copy(values, *_array);
        else
            *_array = handOut(values.data(), values.size());
    }

  private:
    const char* _name;
    T** _array; // null when it isn't wanted
    // Stays 0 when the reading stops early, so the journal shows an empty array then.
    int _size = 0;
};

// Reads shared vertices and indices, into new blocks or, with useApplicationMemory, into blocks
// that the caller brings. Only normals may be unwanted, which is why it is a pointer to a pointer
// and the others are references.
int readIndexed(const VorXTMesh& self, XTUnits units, Window window, int& numFacets, int*& facetIds,
                int& numVertices, int*& vertexIds, double*& vertices, int& numNormals, double** normals,
                int*& verticesIndices, int*& normalIndices, int& error, int useApplicationMemory = 0) {
    // Declared before the call so that their sizes still exist when its entry is finished.
    Output<int> facetIdsOut("facetIds", &facetIds), vertexIdsOut("vertexIds", &vertexIds),
        indicesOut("verticesIndices", &verticesIndices), normalIndicesOut("normalIndices", &normalIndices);
    Output<double> verticesOut("vertices", &vertices), normalsOut("normals", normals);
    XTCall call(self, "getInternals", given(units), window, answered("numFacets", numFacets), facetIdsOut,
                answered("numVertices", numVertices), vertexIdsOut, verticesOut,
                answered("numNormals", numNormals), normalsOut, indicesOut, normalIndicesOut,
                reported(error));
    // Only the overloads with a window have this parameter, so it is journaled under the same
    // condition.
    if (call && window.named) call.in("useApplicationMemory", useApplicationMemory);
    numFacets = numVertices = numNormals = 0;
    // Stale pointers would be taken for the caller's blocks by fill. With application memory they
    // are such blocks and must be kept.
    if (!useApplicationMemory) {
        facetIds = vertexIds = verticesIndices = normalIndices = nullptr;
        vertices = nullptr;
        normalsOut.clear();
    }
    if (window.start < 0) return call.status(warnOfMesh(readHeading, badStart));
    // A named window needs at least 1 here, so -1 gets through only from overloads without a
    // window. readLoose is less strict.
    if (window.named && window.maximum < 1) return call.status(warnOfMesh(readHeading, badMaximum));
    // Every block must be there before anything is read. normalIndices is demanded only along with
    // normals.
    if (useApplicationMemory && (!facetIds || !vertexIds || !vertices || !verticesIndices ||
                                 normalsOut.isMissing() || (normals && !normalIndices)))
        return call.status(warnOfMesh(readHeading, "Allocated memory for passed in arrays do not match "
                                                   "UseApplicationMemory flag value. Aborting..."));
    // An empty mesh is a success with counts of 0; the store isn't asked.
    if (impl(self).filling == _VorXTMesh::empty) return call.status(1);

    // The pointer becomes a flag: normals are requested only if the caller has a place for them.
    const MBL_facet_query query = window.query(self, normals);
    const double scale = scaleOf(units, readHeading);
    MBL_indexed_answer answer;
    if ((error = MBL_MESH_ask_facet_indices(tagOf(&self), query, answer))) return call.status(0);
    // The counts are set only after the store has answered, so a failure leaves them at 0.
    numFacets = answer.numFacets, numVertices = answer.numVertices, numNormals = answer.numNormals;
    // Converted in place before the copying below. With a scale of 0.001, 0.002 metres go out as
    // 2.
    for (double& coordinate : answer.vertices) coordinate /= scale;
    facetIdsOut.fill(answer.facetIds);
    vertexIdsOut.fill(answer.vertexIds);
    verticesOut.fill(answer.vertices);
    indicesOut.fill(answer.vertexIndices);
    normalsOut.fill(answer.normals);
    // Without normals this output isn't touched: it stays null, or keeps the caller's block.
    if (normals) normalIndicesOut.fill(answer.normalIndices);
    return call.status(1);
}

// Reads facets that each carry their own corners. It has no choice of memory: every array goes out
// in a new block.
int readLoose(const VorXTMesh& self, XTUnits units, Window window, int& numFacets, int*& facetIds,
              int*& vertexIds, double*& positions, double** normals, int& error) {
    Output<int> facetIdsOut("facetIds", &facetIds), vertexIdsOut("vertexIds", &vertexIds);
    Output<double> positionsOut("positions", &positions), normalsOut("normals", normals);
    XTCall call(self, "getInternals", given(units), window, answered("numFacets", numFacets), facetIdsOut,
                vertexIdsOut, positionsOut, normalsOut, reported(error));
    numFacets = 0;
    // Nulling the pointers makes fill hand out new blocks, whatever the caller had in them.
    facetIds = vertexIds = nullptr;
    positions = nullptr;
    normalsOut.clear();
    if (window.start < 0) return call.status(warnOfMesh(readHeading, badStart));
    // -1 means all facets here even when the caller names it, and 0 passes as well; -2 and below
    // are refused.
    if (window.maximum < -1) return call.status(warnOfMesh(readHeading, badMaximum));
    if (impl(self).filling == _VorXTMesh::empty) return call.status(1);

    const MBL_facet_query query = window.query(self, normals);
    const double scale = scaleOf(units, readHeading);
    MBL_facets answer;
    if ((error = MBL_MESH_ask_facets(tagOf(&self), query, answer))) return call.status(0);
    // The store answers facet by facet, while callers get one flat array of each kind. Two facets
    // give 2 ids, 6 vertex ids and, if wanted, 18 numbers for normals, in the order of the facets.
    std::vector<int> ids, corners;
    std::vector<double> places, directions;
    for (const MBL_facet& facet : answer.facets) {
        ids.push_back(facet.id);
        corners.insert(corners.end(), facet.vertexIds, facet.vertexIds + 3);
        for (const double coordinate : facet.positions) places.push_back(coordinate / scale);
        // Skipped when normals are unwanted, since the query didn't request them. They are
        // directions and so aren't divided by the scale.
        if (normals) directions.insert(directions.end(), facet.normals, facet.normals + 9);
    }
    numFacets = answer.numFacets;
    facetIdsOut.fill(ids);
    vertexIdsOut.fill(corners);
    positionsOut.fill(places);
    // Does nothing when the caller passed no place for normals.
    normalsOut.fill(directions);
    return call.status(1);
}

} // namespace

// Ends the adding: afterwards both adders refuse, and the number of facets can be read. An empty
// mesh can't be completed.
int VorXTMesh::complete(int& error) {
    constexpr char heading[] = "VorXTMesh::complete( int& )";
    XTCall call(*this, "complete", reported(error));
    _VorXTMesh& mesh = impl(*this);
    if (mesh.filling == _VorXTMesh::empty)
        return call.status(warnOfMesh(heading, "Empty VorXTMesh. Aborting..."));
    // Completing twice only warns and still succeeds, without asking the store again.
    if (mesh.completed)
        warnOfMesh(heading, "Mesh already completed!");
    else if ((error = MBL_MESH_complete(mesh.tag(), {})))
        return call.status(warnOfMesh(heading, "Invalid VorXTMesh. Aborting..."));
    // Reached only when the store has agreed or had done so before; after a failure the mesh stays
    // open for more facets.
    mesh.completed = true;
    return call.status(1);
}

// Has three outcomes: the store's count for a completed mesh, 0 with success for an empty one, and
// MB_MESH_OPEN for one still being filled.
int VorXTMesh::getNumberOfFacets(int& numFacets, int& error) const {
    XTCall call(*this, "getNumberOfFacets", answered("numFacets", numFacets), reported(error));
    numFacets = 0;
    if (impl(*this).completed) return call.outcome(error, MBL_MESH_ask_n_facets(tagOf(this), {}, numFacets));
    if (impl(*this).filling == _VorXTMesh::empty) return call.status(1);
    warnOfMesh("VorXTMesh::getNumberOfFacets( int& int& )",
               "Cannot access mesh contents while mesh is being populated.");
    // This failure is what makes Window::query fall back to 100 facets.
    return call.outcome(error, MB_MESH_OPEN);
}

// The units apply to positions alone. Each batch may use different ones, as everything is stored
// in metres.
int VorXTMesh::addFacets(VorUnits units, int numFacets, const double* positions, const double* normals,
                         int& error) {
    return addLoose(*this, units, numFacets, positions, normals, error);
}

int VorXTMesh::addFacets(int numFacets, const double* positions, const double* normals, int& error) {
    return addLoose(*this, sessionUnits, numFacets, positions, normals, error);
}

// vertices are in these units; normals and both lists of indices are passed on unchanged.
int VorXTMesh::addFacetIndices(VorUnits units, int isIndexRelative, int numVertices, const double* vertices,
                               int numNormals, const double* normals, int numFacets,
                               const int* verticesIndices, const int* normalIndices, int& error) {
    return addIndexed(*this, units, isIndexRelative, numVertices, vertices, numNormals, normals, numFacets,
                      verticesIndices, normalIndices, error);
}

int VorXTMesh::addFacetIndices(int isIndexRelative, int numVertices, const double* vertices, int numNormals,
                               const double* normals, int numFacets, const int* verticesIndices,
                               const int* normalIndices, int& error) {
    return addIndexed(*this, sessionUnits, isIndexRelative, numVertices, vertices, numNormals, normals,
                      numFacets, verticesIndices, normalIndices, error);
}

// The first member of the braces marks the window as named, which brings the stricter checks and
// the extra journal entries.
int VorXTMesh::getInternals(VorUnits units, int startFacetId, int maxNumFacets, int& numFacets,
                            int*& facetIds, int& numVertices, int*& vertexIds, double*& vertices,
                            int& numNormals, double** normals, int*& verticesIndices, int*& normalIndices,
                            int& error, int useApplicationMemory) const {
    return readIndexed(*this, units, {true, startFacetId, maxNumFacets}, numFacets, facetIds, numVertices,
                       vertexIds, vertices, numNormals, normals, verticesIndices, normalIndices, error,
                       useApplicationMemory);
}

int VorXTMesh::getInternals(int startFacetId, int maxNumFacets, int& numFacets, int*& facetIds,
                            int& numVertices, int*& vertexIds, double*& vertices, int& numNormals,
                            double** normals, int*& verticesIndices, int*& normalIndices, int& error,
                            int useApplicationMemory) const {
    return readIndexed(*this, sessionUnits, {true, startFacetId, maxNumFacets}, numFacets, facetIds,
                       numVertices, vertexIds, vertices, numNormals, normals, verticesIndices, normalIndices,
                       error, useApplicationMemory);
}

// The empty braces leave the window at its defaults: from facet 0, all of them, and always into
// new blocks.
int VorXTMesh::getInternals(VorUnits units, int& numFacets, int*& facetIds, int& numVertices, int*& vertexIds,
                            double*& vertices, int& numNormals, double** normals, int*& verticesIndices,
                            int*& normalIndices, int& error) const {
    return readIndexed(*this, units, {}, numFacets, facetIds, numVertices, vertexIds, vertices, numNormals,
                       normals, verticesIndices, normalIndices, error);
}

int VorXTMesh::getInternals(int& numFacets, int*& facetIds, int& numVertices, int*& vertexIds,
                            double*& vertices, int& numNormals, double** normals, int*& verticesIndices,
                            int*& normalIndices, int& error) const {
    return readIndexed(*this, sessionUnits, {}, numFacets, facetIds, numVertices, vertexIds, vertices,
                       numNormals, normals, verticesIndices, normalIndices, error);
}

// The list of outputs alone tells this overload from the indexed one: without numVertices and the
// index arrays it reads loose facets.
int VorXTMesh::getInternals(VorUnits units, int startFacetId, int maxNumFacets, int& numFacets,
                            int*& facetIds, int*& vertexIds, double*& positions, double** normals,
                            int& error) const {
    return readLoose(*this, units, {true, startFacetId, maxNumFacets}, numFacets, facetIds, vertexIds,
                     positions, normals, error);
}

int VorXTMesh::getInternals(int startFacetId, int maxNumFacets, int& numFacets, int*& facetIds,
                            int*& vertexIds, double*& positions, double** normals, int& error) const {
    return readLoose(*this, sessionUnits, {true, startFacetId, maxNumFacets}, numFacets, facetIds, vertexIds,
                     positions, normals, error);
}

// No window here either, so an open mesh gives at most its first 100 facets, with warnings.
int VorXTMesh::getInternals(VorUnits units, int& numFacets, int*& facetIds, int*& vertexIds,
                            double*& positions, double** normals, int& error) const {
    return readLoose(*this, units, {}, numFacets, facetIds, vertexIds, positions, normals, error);
}

int VorXTMesh::getInternals(int& numFacets, int*& facetIds, int*& vertexIds, double*& positions,
                            double** normals, int& error) const {
    return readLoose(*this, sessionUnits, {}, numFacets, facetIds, vertexIds, positions, normals, error);
}
