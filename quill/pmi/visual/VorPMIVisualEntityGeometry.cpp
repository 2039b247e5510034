/*
 * Stores the polygons and polylines of a visual entity and hands them out again as plain arrays.
 * The setters journal their arguments, check them and copy the host's arrays; the getters make new
 * arrays that pass to the caller. Identifiers come and go with one entry a primitive but are
 * stored by runs. The overloads of getVisualPolygonData meet in getPolygons and those of
 * getVisualPolylines in getPolylines, where a null identifiers pointer marks the overload without
 * them. Several lengths are not passed at all but follow from an index array, whose last entry is
 * the total.
 */
#include <quill/core/Counts.h>
#include <quill/core/HandOut.h>
#include <quill/pmi/VorPMIVisualEntity.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/glyphs/Polygons.h>
#include <quill/pmi/visual/Polylines.h>

#include <algorithm>

using namespace quill;
using namespace quill::pmi;
using Visual = VorPMIVisualEntity;

namespace {

// Journals call the arrays of these setters writable, though nothing writes to them.
template <class T> void journalArray(Call& call, const char* name, int count, const T* values) {
    call.array(name, count, const_cast<T*>(values));
}

// Polygons

struct PolygonOutputs {
    // References to the host's own arguments, so filling this struct fills them. identifiers is a
    // pointer because one of the two overloads has no such argument.
    int &dim, &primIndexLength, &primTypeLength, &numVertices;
    int *&primTypes, *&primIndices, *&vertIndices;
    bool &hasNormals, &hasColours, &hasTexCoords;
    float *&vertices, *&normals, *&colours, *&texCoords;
    unsigned** identifiers = nullptr;
};

// How long the host takes each array to be.
struct PolygonLengths {
    PolygonLengths() = default;
    // Counts single values, not vertices. Four vertices in 3 dimensions with normals and texture
    // coordinates but no colours give 12 vertices, 12 normals, 0 colours and 8 texCoords. The last
    // entry of primIndices is the number of vertex indices.
    explicit PolygonLengths(const Jt::PolygonData& data)
        : indices(data.primIndices.empty() ? 0 : data.primIndices.back()),
          vertices(data.dimension * data.numVertices()), normals(data.hasNormals ? vertices : 0),
          colours(data.hasColours ? 3 * data.numVertices() : 0),
          texCoords(data.hasTexCoords ? 2 * data.numVertices() : 0), primitives(data.numPrimitives()) {}

    // A file may say more than it holds.
    bool fit(const Jt::PolygonData& data) const {
        return indices >= 0 && indices <= std::ssize(data.vertIndices) &&
               normals <= std::ssize(data.normals) && colours <= std::ssize(data.colours) &&
               texCoords <= std::ssize(data.texCoords);
    }

    int indices = 0, vertices = 0, normals = 0, colours = 0, texCoords = 0, primitives = 0;
};

unsigned* identifiersOf(const Jt::PolygonData& data) {
    // Unfolds the runs that setVisualPolygonData made. Ends 3 and 5 with identifiers 7 and 9 over
    // four primitives mean that primitives 0 and 1 are in the first run, so the result is 7, 7, 9,
    // 9. Null tells the host that there are none.
    if (!(data.flags & Jt::PMI_IDENTIFIERS) || data.identifiers.empty()) return nullptr;
    const auto runs = runsOf(data.identifierEnds, data.identifiers.size(), data.numPrimitives());
    unsigned* identifiers = handOut<unsigned>(runs.size());
    std::ranges::transform(runs, identifiers, [&](std::size_t run) { return data.identifiers[run]; });
    return identifiers;
}

int getPolygons(const Visual& entity, const PolygonOutputs& out) {
    // Declared ahead of the Call, which gets the addresses of these lengths before they are known,
    // so that they outlive it.
    PolygonLengths lengths;
    Call call(&entity, entity.className, "getVisualPolygonData");
    if (call) {
        call.out("dim", out.dim);
        call.out("primIndexLength", out.primIndexLength);
        call.out("primTypeLength", out.primTypeLength);
        call.out("iNumVertices", out.numVertices);
        call.outArray("primTypes", &out.primTypeLength, &out.primTypes);
        call.outArray("primIndices", &out.primIndexLength, &out.primIndices);
        call.outArray("vertIndices", &lengths.indices, &out.vertIndices);
        call.out("normalBinding", out.hasNormals);
        call.out("colorBinding", out.hasColours);
        call.out("texcoordBinding", out.hasTexCoords);
        call.outArray("pgVertices", &lengths.vertices, &out.vertices);
        call.outArray("pgNormals", &lengths.normals, &out.normals);
        call.outArray("pgColors", &lengths.colours, &out.colours);
        call.outArray("pgTexcoords", &lengths.texCoords, &out.texCoords);
        if (out.identifiers) call.outArray("identifiers", &lengths.primitives, out.identifiers);
    }
    const _VorPMIGenericImpl* impl = dataOf(entity, "VorPMIVisualEntity::getVisualPolygonData( )\n");
    // The empty polygon stands in for a missing implementation, and below also for a stored one
    // that is refused, so the outputs are filled by the same lines in every case.
    const Jt::PolygonData none, *stored = impl ? &impl->pmiData().polygon : &none;
    // The dimension is tested first, so lengths are worked out only for 2 or 3. Copying without
    // the test by fit could read past the end of a stored array.
    const bool ok =
        (stored->dimension == 2 || stored->dimension == 3) && PolygonLengths(*stored).fit(*stored);
    const Jt::PolygonData& data = ok ? *stored : none;

    // Has to come before the handOut calls, which copy as many values as these lengths say.
    lengths = PolygonLengths(data);
    out.dim = data.dimension;
    out.primIndexLength = int(data.primIndices.size());
    out.primTypeLength = int(data.primTypes.size());
    out.numVertices = data.numVertices();
    out.primTypes = handOut(data.primTypes, out.primTypeLength);
    out.primIndices = handOut(data.primIndices, out.primIndexLength);
    out.vertIndices = handOut(data.vertIndices, lengths.indices);
    out.hasNormals = data.hasNormals;
    out.hasColours = data.hasColours;
    out.hasTexCoords = data.hasTexCoords;
    out.vertices = handOut(data.vertices, lengths.vertices);
    out.normals = handOut(data.normals, lengths.normals);
    out.colours = handOut(data.colours, lengths.colours);
    out.texCoords = handOut(data.texCoords, lengths.texCoords);
    if (out.identifiers) *out.identifiers = identifiersOf(data);
    return call.status(ok);
}

// Polylines

struct PolylineOutputs {
    int &dimension, &indexCount, &typeCount;
    int *&indices, *&types;
    double*& vertices;
    int*& widths;
    VorPMIPolylineStyle*& styles;
    int& colourComponents;
    double*& colours;
    unsigned** identifiers = nullptr;
};

int getPolylines(const Visual& entity, const PolylineOutputs& out) {
    // The Call holds the addresses of these counts, which get their values only at the end of the
    // method.
    int coordinates = 0, polylines = 0, components = 0;
    Call call(&entity, entity.className, "getVisualPolylines");
    if (call) {
        call.out("dimension", out.dimension);
        call.out("indicesLength", out.indexCount);
        call.out("typesLength", out.typeCount);
        call.outArray("indices", &out.indexCount, &out.indices);
        call.outArray("types", &out.typeCount, &out.types);
        call.outArray("vertices", &coordinates, &out.vertices);
        call.outArray("width", &polylines, &out.widths);
        call.outArray("styles", &polylines, &out.styles);
        call.out("colourComponents", out.colourComponents);
        call.outArray("colours", &components, &out.colours);
        if (out.identifiers) call.outArray("identifiers", &polylines, out.identifiers);
    }
    const char* const heading = "VorPMIVisualEntity::getVisualPolylines( )\n";
    const _VorPMIGenericImpl* data = dataOf(entity, heading);
    PolylineOutput made;
    const bool ok = data && readPolylineSetArrays(data->polylines, made);
    if (data && !ok) post(VorInfo::VorWARN, heading, "Failed to get polyline data.\n");

    out.dimension = made.dimension;
    out.indexCount = made.indexCount;
    out.typeCount = made.typeCount;
    out.indices = made.indices;
    out.types = made.types;
    out.vertices = made.vertices;
    out.widths = made.widths;
    out.styles = made.styles;
    out.colourComponents = made.colourComponents;
    out.colours = made.colours;
    // The overload without identifiers has nowhere to put this array, so it is released here. The
    // other arrays pass to the caller.
    if (out.identifiers)
        *out.identifiers = made.identifiers;
    else
        std::free(made.identifiers);
    // The index array has one entry more than there are polylines. With indices 0, 2, 5 in 3
    // dimensions and 4 colour components there are 15 coordinates, 2 polylines and 8 components.
    coordinates = totalOf(made.indices, made.indexCount, made.dimension);
    polylines = made.indexCount - 1;
    components = polylines * made.colourComponents;
    return call.status(ok);
}

} // namespace

int Visual::setVisualPolygonData(int dim, int primIndexLength, int primTypeLength, int iNumVertices,
                                 const int* primTypes, const int* primIndices, const int* vertIndices,
                                 bool normalBinding, bool colorBinding, bool texcoordBinding,
                                 const float* pgVertices, const float* pgNormals, const float* pgColors,
                                 const float* pgTexcoords, const unsigned* identifiers) {
    // Worked out before any check, since the journal needs it too; totalOf answers 0 for a null
    // array or a negative entry.
    const int numIndices = totalOf(primIndices, primIndexLength);
    Call call(this, className, "setVisualPolygonData");
    if (call) {
        call.in("dim", dim);
        call.in("primIndexLength", primIndexLength);
        call.in("primTypeLength", primTypeLength);
        call.in("iNumVertices", iNumVertices);
        journalArray(call, "primTypes", primTypeLength, primTypes);
        journalArray(call, "primIndices", primIndexLength, primIndices);
        journalArray(call, "vertIndices", numIndices, vertIndices);
        call.in("normalBinding", normalBinding);
        call.in("colorBinding", colorBinding);
        call.in("texcoordBinding", texcoordBinding);
        // The journal is written before the arguments are checked, so each length has to be usable
        // for bad input: another dimension, or an array whose binding is off, counts as 0 values.
        const int coordinates = dim == 2 || dim == 3 ? numValues(iNumVertices, dim) : 0;
        journalArray(call, "pgVertices", coordinates, pgVertices);
        journalArray(call, "pgNormals", normalBinding ? coordinates : 0, pgNormals);
        journalArray(call, "pgColors", colorBinding ? numValues(iNumVertices, 3) : 0, pgColors);
        journalArray(call, "pgTexcoords", texcoordBinding ? numValues(iNumVertices, 2) : 0, pgTexcoords);
        // One identifier a primitive, and one primitive fewer than index entries. Taking the
        // maximum first keeps the count at 0 for a length of 0 or below.
        journalArray(call, "identifiers", std::max(primIndexLength, 1) - 1, identifiers);
    }
    _VorPMIGenericImpl* impl = dataOf(*this, "VorPMIVisualEntity::setVisualPolygonData( )\n");
    if (!impl) return call.status(0);
    // The old polygon is dropped before the new one is checked, so a refused call leaves the
    // entity without any. setVisualPolylines differs: there a refusal keeps the old set.
    Jt::PolygonData& data = impl->pmiData().polygon = {};
    // Flag and pointer have to agree both ways: an array without its flag is refused just like a
    // flag without its array.
    const bool isBound =
        normalBinding == !!pgNormals && colorBinding == !!pgColors && texcoordBinding == !!pgTexcoords;
    // Two index entries are one primitive, and nine values at 3 a vertex are three vertices; the
    // factor is 3 here even when dim is 2.
    const bool isEnough = primIndexLength >= 2 && primTypeLength >= 2 && numValues(iNumVertices, 3) >= 9;
    const bool isThere = pgVertices && primTypes && primIndices && vertIndices;
    if ((dim != 2 && dim != 3) || !isBound || !isEnough || !isThere || primIndices[primIndexLength - 1] < 0)
        return call.status(0);

    // As a ptrdiff_t it makes the products below wider than int where pointers are 64 bits long.
    const std::ptrdiff_t vertices = iNumVertices;
    data.dimension = dim;
    data.primTypes.assign(primTypes, primTypes + primTypeLength);
    data.primIndices.assign(primIndices, primIndices + primIndexLength);
    data.vertIndices.assign(vertIndices, vertIndices + numIndices);
    data.vertices.assign(pgVertices, pgVertices + dim * vertices);
    if ((data.hasNormals = normalBinding)) data.normals.assign(pgNormals, pgNormals + dim * vertices);
    if ((data.hasColours = colorBinding)) data.colours.assign(pgColors, pgColors + 3 * vertices);
    if ((data.hasTexCoords = texcoordBinding)) data.texCoords.assign(pgTexcoords, pgTexcoords + 2 * vertices);
    // Neighbours with the same identifier share one entry. Identifiers 7, 7, 9, 9 become 7 and 9
    // with the ends 3 and 5, each end being the run's last primitive plus 2. An identifier that
    // returns after another one starts a new run.
    if (identifiers) {
        data.flags = Jt::PMI_IDENTIFIERS;
        data.identifierEnds = findRuns(
            primIndexLength - 1, [&](int a, int b) { return identifiers[a] != identifiers[b]; },
            [&](int last) { data.identifiers.push_back(identifiers[last]); });
    }
    // The checks above saw only counts, pointers and the last index. The contents are judged once
    // they are copied, and a polygon that fails is emptied again.
    const bool ok = data.isSound(); // no reader would take it
    if (!ok) data = {};
    return call.status(ok);
}

int Visual::getVisualPolygonData(int& dim, int& primIndexLength, int& primTypeLength, int& iNumVertices,
                                 int*& primTypes, int*& primIndices, int*& vertIndices, bool& normalBinding,
                                 bool& colorBinding, bool& texcoordBinding, float*& pgVertices,
                                 float*& pgNormals, float*& pgColors, float*& pgTexcoords,
                                 unsigned*& identifiers) const {
    return getPolygons(*this, {dim, primIndexLength, primTypeLength, iNumVertices, primTypes, primIndices,
                               vertIndices, normalBinding, colorBinding, texcoordBinding, pgVertices,
                               pgNormals, pgColors, pgTexcoords, &identifiers});
}

// Leaves the identifiers pointer null, so getPolygons neither journals nor allocates them.
int Visual::getVisualPolygonData(int& dim, int& primIndexLength, int& primTypeLength, int& iNumVertices,
                                 int*& primTypes, int*& primIndices, int*& vertIndices, bool& normalBinding,
                                 bool& colorBinding, bool& texcoordBinding, float*& pgVertices,
                                 float*& pgNormals, float*& pgColors, float*& pgTexcoords) const {
    return getPolygons(*this, {dim, primIndexLength, primTypeLength, iNumVertices, primTypes, primIndices,
                               vertIndices, normalBinding, colorBinding, texcoordBinding, pgVertices,
                               pgNormals, pgColors, pgTexcoords});
}

int Visual::getVisualPolygonDataOutline(int& polyDim, int& nLines, int*& indices, float*& vertices) const {
    int numIndices = 0, coordinates = 0;
    Call call(this, className, "getVisualPolygonDataOutline");
    if (call) {
        call.out("polyDim", polyDim);
        call.out("nLines", nLines);
        call.outArray("indices", &numIndices, &indices);
        call.outArray("vertices", &coordinates, &vertices);
    }
    // Cleared first, because without an implementation polygonDataOutline is not called and
    // nothing else would set them.
    polyDim = nLines = 0;
    indices = nullptr;
    vertices = nullptr;
    const int ok = getImpl() && polygonDataOutline(getImpl()->pmiData().polygon,
                                                   "VorPMIVisualEntity::getVisualPolygonDataOutline", polyDim,
                                                   nLines, indices, vertices);
    // Each line ends where the next begins, so nLines lines take nLines + 1 entries. Indices 0, 4,
    // 9 with a polyDim of 3 give 27 coordinates. totalOf answers 0 when indices stayed null.
    numIndices = nLines + 1;
    coordinates = totalOf(indices, numIndices, polyDim);
    return call.status(ok);
}

int Visual::unsetVisualPolygonData() {
    Call call(this, className, "unsetVisualPolygonData");
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::unsetVisualPolygonData( )\n");
    // A polygon without primitive indices is left as it is, and the call succeeds all the same.
    if (data && !data->pmiData().polygon.primIndices.empty()) data->pmiData().polygon = {};
    return call.status(data != nullptr);
}

int Visual::setVisualPolylines(int dimension, int indicesLength, int typesLength, const int* indices,
                               const int* types, const double* vertices, const int* width,
                               const VorPMIPolylineStyle* styles, int colourComponents, const double* colours,
                               const unsigned* identifiers) {
    // One fewer than the index entries, and 0 for a length of 0 or below. It is also the number of
    // widths, styles, colour records and identifiers expected from the host.
    const int polylines = std::max(indicesLength, 1) - 1;
    const bool isColour = colourComponents == 3 || colourComponents == 4;
    Call call(this, className, "setVisualPolylines");
    if (call) {
        call.in("dimension", dimension);
        call.in("indicesLength", indicesLength);
        call.in("typesLength", typesLength);
        journalArray(call, "indices", indicesLength, indices);
        journalArray(call, "types", typesLength, types);
        journalArray(call, "vertices", totalOf(indices, indicesLength, dimension <= 3 ? dimension : 0),
                     vertices);
        journalArray(call, "width", polylines, width);
        journalArray(call, "styles", polylines, styles);
        call.in("colourComponents", colourComponents);
        journalArray(call, "colours", isColour ? numValues(polylines, colourComponents) : 0, colours);
        journalArray(call, "identifiers", polylines, identifiers);
    }
    const char* const heading = "VorPMIVisualEntity::setVisualPolylines( )\n";
    // The comma posts the message first and then yields the status, so a refusal is a single
    // return statement.
    const auto refuse = [&](const char* why) {
        return post(VorInfo::VorERROR, heading, why), call.status(0);
    };
    // opaque keeps its default of true unless checkRGBAValues changes it below, so polylines
    // without colours count as opaque.
    PolylineInput input{dimension, indicesLength, typesLength,      indices, types,      vertices,
                        width,     styles,        colourComponents, colours, identifiers};
    // Has to precede the next check, which reads colourComponents values for each polyline.
    // Without colours the number of components is not tested here.
    if (colours && !isColour)
        return refuse("Supplied value for colourComponents does not meet expectations\n");
    if (colours && !checkRGBAValues(colours, polylines, colourComponents, input.opaque))
        return refuse("Supplied value for colour does not meet expected values\n");
    _VorPMIGenericImpl* data = dataOf(*this, heading);
    if (!data) return call.status(0);
    // setPMIPolylineData leaves the set alone when it answers false, so after any refusal in this
    // method the earlier polylines are still there.
    return setPMIPolylineData(data->polylines, input) ? call.status(1)
                                                      : refuse("Failed to set polyline data.\n");
}

int Visual::getVisualPolylines(int& dimension, int& indicesLength, int& typesLength, int*& indices,
                               int*& types, double*& vertices, int*& width, VorPMIPolylineStyle*& styles,
                               int& colourComponents, double*& colours, unsigned*& identifiers) const {
    return getPolylines(*this, {dimension, indicesLength, typesLength, indices, types, vertices, width,
                                styles, colourComponents, colours, &identifiers});
}

// Without an identifiers argument getPolylines frees that array itself, so the caller has nothing
// more to release.
int Visual::getVisualPolylines(int& dimension, int& indicesLength, int& typesLength, int*& indices,
                               int*& types, double*& vertices, int*& width, VorPMIPolylineStyle*& styles,
                               int& colourComponents, double*& colours) const {
    return getPolylines(*this, {dimension, indicesLength, typesLength, indices, types, vertices, width,
                                styles, colourComponents, colours});
}

int Visual::unsetVisualPolylines() {
    Call call(this, className, "unsetVisualPolylines");
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::unsetVisualPolylines( )\n");
    // Succeeds on a set that is already empty too; afterwards getVisualPolylines warns and answers
    // 0.
    if (data) data->polylines = {};
    return call.status(data != nullptr);
}
