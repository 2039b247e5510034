/*
 * Creates glyphs and keeps the triangle record behind them. Primitives come in one at a time
 * through _addPrimitive, which merges equal vertices by way of _sharing, or as a whole record
 * through _setPolygonData. The glyph set table and getInternals read the result through
 * _toPolygonData, which turns outline loops into polygons first if there are any. _sharing holds
 * indices into the current record, so replacing or stripping the record here also resets it.
 */
#include <quill/core/Counts.h>
#include <quill/core/Creating.h>
#include <quill/pmi/VorPMIOutlineGlyph.h>
#include <quill/pmi/VorPMIPolygonGlyph.h>
#include <quill/pmi/glyphs/_VorPMIGlyphImpl.h>

#include <utility>

using namespace quill;

VorPMIGlyph* VorEntityFactory::createGlyph(VorEntity::TypeID type, int dimension) {
    Call call(className, "createGlyph");
    if (call) {
        call.in("type", type);
        call.in("dimension", dimension);
    }
    // Returned before the dimension check, so an outline glyph accepts any dimension.
    if (type == VorEntity::VorPMIOUTLINEGLYPH) return created<VorPMIGlyph>(call, new VorPMIOutlineGlyph);
    if (type != VorEntity::VorPMIPOLYGONGLYPH)
        return refused<VorPMIGlyph>(call, VorInfo::VorERROR, "Unexpected TypeID supplied\n");
    if (dimension != 2 && dimension != 3)
        return refused<VorPMIGlyph>(call, VorInfo::VorERROR, "Dimension must be 2 or 3\n");
    return created<VorPMIGlyph>(call, new VorPMIPolygonGlyph(dimension));
}

VorPMIGlyph::VorPMIGlyph() : _impl(new _VorPMIGlyphImpl) {}
VorPMIGlyph::~VorPMIGlyph() { delete _impl; }

void _VorPMIGlyphImpl::_setPolygonData(Jt::PolygonData record) {
    polygonData = std::move(record);
    _sharing = {};
}

// The pointer leads to the glyph's own record and is good only as long as the glyph. With optimise
// the strips replace the triangles in the glyph itself, not in a copy.
const Jt::PolygonData* _VorPMIGlyphImpl::_toPolygonData(bool optimise, const char* context) {
    if (!loops.empty()) return _convertToPolygons(optimise) ? &polygonData : nullptr;
    if (polygonData.primIndices.empty() || polygonData.numVertices() == 0) {
        post(VorInfo::VorERROR, context, lineEnd, "PolygonData definition is empty and not as expected",
             lineEnd);
        return nullptr;
    }
    if (optimise) {
        buildTriStripSetFromPolygonData(polygonData, false);
        _sharing = {};
    }
    return &polygonData;
}

int _VorPMIGlyphImpl::_addPrimitive(int type, int nVertices, int stride, const float* vertices,
                                    const float* normals, const float* colours, const float* texCoords) {
    Jt::PolygonData& record = polygonData;
    const auto refuse = [](const char* why) { return post(VorInfo::VorERROR, why, lineEnd), 0; };
    if (record.hasNormals != (normals != nullptr)) return refuse("Incorrect normals for bindings");
    if (record.hasColours != (colours != nullptr)) return refuse("Incorrect colours for bindings");
    if (record.hasTexCoords != (texCoords != nullptr))
        return refuse("Incorrect texture coordinates for bindings");
    if (!vertices) return refuse("NULL vertices are not permitied");
    if (type < 0 || type > 3) return refuse("Unsupported value for type inputted");
    if (type != Jt::PolygonData::STRIP)
        post(VorInfo::VorWARN, "Support for type not currently implemented", lineEnd);
    if (nVertices < 3) return refuse("Number of vertices insufficient to create a primitive");
    // The sum is formed in ptrdiff_t, so it can't overflow int before it is checked.
    if (!numValues(std::ssize(record.vertIndices) + nVertices, 3)) return refuse("Too many vertices");

    if (record.primIndices.empty()) record.primIndices.push_back(0);
    // Cuts off corners beyond the end of the last primitive, so that the new one starts where
    // primIndices says it does.
    record.vertIndices.resize(std::size_t(record.primIndices.back()));
    for (std::ptrdiff_t i = 0; i < nVertices; ++i) {
        const auto of = [i](const float* values, int each) { return values ? values + i * each : nullptr; };
        record.vertIndices.push_back(_sharing.indexOf(record, of(vertices, stride), of(normals, stride),
                                                      of(colours, 3), of(texCoords, 2)));
    }
    record.primIndices.push_back(int(record.vertIndices.size()));

    // Pairs of the primitive count at which a run ends and the type of that run. Two primitives of
    // type 2 give {2, 2}; one of type 0 after them gives {2, 2, 3, 0}.
    std::vector<int>& runs = record.primTypes;
    const int primitives = record.numPrimitives();
    const bool continues = runs.size() >= 2 && runs.back() == type;
    // The last run of a record that was stripped claims more primitives than there are.
    if (runs.size() >= 2) runs[runs.size() - 2] = continues ? primitives : primitives - 1;
    if (!continues) runs.insert(runs.end(), {primitives, type});
    return 1;
}
