/*
 * Lets the host build a glyph from primitives and read it back as flat arrays. The order matters:
 * the dimension is given on construction, the bindings must be set before the first vertex, and
 * each primitive must then bring exactly the bound arrays. All methods work on the one polygon
 * record in the impl, where _addPrimitive does the checking and storing. getInternals and
 * getOutline hand out new arrays, not pointers into the record.
 */
#include <quill/pmi/VorPMIPolygonGlyph.h>

#include <quill/core/Counts.h>
#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/pmi/glyphs/_VorPMIGlyphImpl.h>

using namespace quill;

namespace {

/// 0, with a message, for a glyph that has none.
int dimensionOf(const Jt::PolygonData& record) {
    if (record.dimension == 2 || record.dimension == 3) return record.dimension;
    post(VorInfo::VorERROR, "Could not obtain dimension", lineEnd);
    return 0;
}

} // namespace

// Stores the dimension unchecked; the methods that depend on it ask dimensionOf.
VorPMIPolygonGlyph::VorPMIPolygonGlyph(int dimension) { _impl->polygonData.dimension = dimension; }

int VorPMIPolygonGlyph::getDimension(int& dim) const {
    Call call(this, className, "getDimension");
    if (call) call.out("dim", dim);
    const int dimension = dimensionOf(_impl->polygonData);
    // On failure the host's variable keeps its former value.
    if (dimension) dim = dimension;
    return call.status(dimension != 0);
}

int VorPMIPolygonGlyph::setBindings(int normalBindings, int colourBindings, int textureBindings) {
    Call call(this, className, "setBindings");
    if (call) {
        call.in("normalBindings", normalBindings);
        call.in("colourBindings", colourBindings);
        call.in("textureBindings", textureBindings);
    }
    Jt::PolygonData& record = _impl->polygonData;
    // The bindings decide which arrays hold an entry for each vertex. Switching normals on after
    // five vertices would leave those five without any, so the arrays would no longer match.
    if (!record.vertices.empty()) {
        post(VorInfo::VorERROR, "Failed to setBindings as polygonDefinition already contains data", lineEnd);
        return call.status(0);
    }
    record.hasNormals = normalBindings != 0;
    record.hasColours = colourBindings != 0;
    record.hasTexCoords = textureBindings != 0;
    return call.status(1);
}

int VorPMIPolygonGlyph::getBindings(int& normalBindings, int& colourBindings, int& textureBindings) const {
    Call call(this, className, "getBindings");
    if (call) {
        call.out("normalBindings", normalBindings);
        call.out("colourBindings", colourBindings);
        call.out("textureBindings", textureBindings);
    }
    normalBindings = _impl->polygonData.hasNormals;
    colourBindings = _impl->polygonData.hasColours;
    textureBindings = _impl->polygonData.hasTexCoords;
    return call.status(1);
}

int VorPMIPolygonGlyph::addPrimitive(int type, int nVertices, const float* vertices, const float* normals,
                                     const float* colours, const float* textureCoordinates) {
    Call call(this, className, "addPrimitive");
    const Jt::PolygonData& record = _impl->polygonData;
    const int dimension = dimensionOf(record);
    if (call) {
        call.in("type", type);
        call.in("nVertices", nVertices);
        call.array("vertices", numValues(nVertices, dimension), vertices);
        // Unbound arrays count as empty for the journal, whatever pointer came in. For four
        // vertices in 3D, with everything bound, the lengths are 12, 12, 12 and 8.
        call.array("normals", record.hasNormals ? numValues(nVertices, dimension) : 0, normals);
        call.array("colours", record.hasColours ? numValues(nVertices, 3) : 0, colours);
        call.array("textureCoordinates", record.hasTexCoords ? numValues(nVertices, 2) : 0,
                   textureCoordinates);
    }
    // Without a dimension nothing is added; dimensionOf has already posted the reason.
    return call.status(dimension && _impl->_addPrimitive(type, nVertices, dimension, vertices, normals,
                                                         colours, textureCoordinates));
}

// For glyphs without bindings, since _addPrimitive refuses a primitive that lacks a bound array.
int VorPMIPolygonGlyph::addPrimitive(int type, int nVertices, const float* vertices) {
    Call call(this, className, "addPrimitive");
    const int dimension = dimensionOf(_impl->polygonData);
    if (call) {
        call.in("type", type);
        call.in("nVertices", nVertices);
        // Without a dimension the journal reckons with two values a vertex, though the primitive
        // is then refused.
        call.array("vertices", numValues(nVertices, dimension ? dimension : 2), vertices);
    }
    return call.status(dimension && _impl->_addPrimitive(type, nVertices, dimension, vertices));
}

int VorPMIPolygonGlyph::getInternals(int& polyDim, int& primIndexLength, int& primTypesLength,
                                     int& numVertices, int*& primTypes, int*& primIndices, int*& vertIndices,
                                     float*& pgVertices, float*& pgNormals, float*& pgColors,
                                     float*& pgTexcoords) const {
    // Lengths that the host doesn't get but the journal needs for its arrays. They must outlive
    // call, so they come before it.
    int corners = 0, coordinates = 0, colours = 0, texCoords = 0;
    Call call(this, className, "getInternals");
    // Cleared before anything can fail, so that a refused call returns zeros and nulls. Arrays
    // that aren't bound stay null on success too.
    polyDim = primIndexLength = primTypesLength = numVertices = 0;
    primTypes = primIndices = vertIndices = nullptr;
    pgVertices = pgNormals = pgColors = pgTexcoords = nullptr;
    if (call) {
        call.out("polyDim", polyDim);
        call.out("primIndexLength", primIndexLength);
        call.out("primTypesLength", primTypesLength);
        call.out("numVertices", numVertices);
        call.outArray("primTypes", &primTypesLength, &primTypes);
        call.outArray("primIndices", &primIndexLength, &primIndices);
        call.outArray("vertIndices", &corners, &vertIndices);
        call.outArray("pgVertices", &coordinates, &pgVertices);
        call.outArray("pgNormals", &coordinates, &pgNormals);
        call.outArray("pgColors", &colours, &pgColors);
        call.outArray("pgTexcoords", &texCoords, &pgTexcoords);
    }
    // Passing false leaves the primitives as they were added, without joining them into strips.
    const Jt::PolygonData* record = _impl->_toPolygonData(false, "VorPMIPolygonGlyph::getInternals()");
    if (!record) {
        post(VorInfo::VorWARN, "VorPMIPolygonGlyph::getInternals( )\n", "Unable to get internals.\n");
        return call.status(0);
    }
    polyDim = record->dimension;
    numVertices = record->numVertices();
    // Also the length of the normals, which have as many components as the positions. Five
    // vertices in 3D give 15 coordinates, 15 normal components, 15 colour values and 10 texture
    // coordinates.
    coordinates = polyDim * numVertices;
    // The assignment inside the argument sets the length for the host and for the journal along
    // with the copy.
    primTypes = handOut(record->primTypes, primTypesLength = int(record->primTypes.size()));
    primIndices = handOut(record->primIndices, primIndexLength = int(record->primIndices.size()));
    // The last entry of primIndices is the end of the last primitive, so {0, 4, 7} means seven
    // corners. Any corners that vertIndices holds beyond that are left out.
    vertIndices = handOut(record->vertIndices, corners = record->primIndices.back());
    pgVertices = handOut(record->vertices, coordinates);
    if (record->hasNormals) pgNormals = handOut(record->normals, coordinates);
    if (record->hasColours) pgColors = handOut(record->colours, colours = 3 * numVertices);
    if (record->hasTexCoords) pgTexcoords = handOut(record->texCoords, texCoords = 2 * numVertices);
    return call.status(1);
}

int VorPMIPolygonGlyph::getOutline(int& polyDim, int& nLines, int*& indices, float*& vertices) const {
    int ends = 0, coordinates = 0;
    Call call(this, className, "getOutline");
    polyDim = nLines = 0;
    if (call) {
        call.out("polyDim", polyDim);
        call.out("nLines", nLines);
        call.outArray("indices", &ends, &indices);
        call.outArray("vertices", &coordinates, &vertices);
    }
    // Works on the record as it stands, without going through _toPolygonData.
    if (!polygonDataOutline(_impl->polygonData, "VorPMIPolygonGlyph::getOutline", polyDim, nLines, indices,
                            vertices))
        return call.status(0);
    // indices has one entry more than there are lines, and its last entry is the number of points.
    // Two lines of four and three points in 2D give {0, 4, 7}, so ends is 3 and coordinates is 14.
    ends = nLines + 1;
    coordinates = indices[nLines] * polyDim;
    return call.status(1);
}
