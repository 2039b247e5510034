/*
 * Turns an entity from one of the older typed arrays into a generic record. A table with one row
 * per class tells which array to read and which constants the record gets. mapOlderRecord fills
 * the shared fields first and then lets the class choose the path: one takes the entity's own text
 * and polylines, the other goes through its list of texts and looks their strings up in the
 * manager. Both pass polylines through takePoints, so a record ends up with points in space
 * whether the source had two or three coordinates.
 */
#include <quill/pmi/exchange/OlderRecords.h>

#include <quill/core/Message.h>
#include <quill/pmi/store/Codes.h>
#include <quill/pmi/store/ValueTexts.h>

#include <array>
#include <cmath>

namespace quill::pmi {
namespace {

using M = PMIDataManager;
using Record = Jt::PMIAttrGeneric;

// In the order of their classes
constexpr struct OlderKind {
    M::OlderArray (M::*array)() const;
    const char *source, *name;
    // mapOlderRecord narrows code to 16 bits, so a new row must stay below 65536.
    int code, referenceType;
} olderKinds[numOlderClasses] = {
    {&M::pmiDataDimArray, "PMIAttrDim", "Generic Dim", 130, 20},
    {&M::pmiDataNoteArray, "PMIAttrNote", "Generic Note", 256, 40},
    {&M::pmiDataDfsArray, "PMIAttrDfs", "Generic Dfs", 132, 34},
    {&M::pmiDataDtArray, "PMIAttrDt", "Generic Dt", 136, 35},
    {&M::pmiDataFcfArray, "PMIAttrFcf", "Generic FCF", 129, 36},
    {&M::pmiDataLwArray, "PMIAttrLw", "Generic Lw", 8, 38},
    {&M::pmiDataSwArray, "PMIAttrSw", "Generic Sw", 4, 42},
    {&M::pmiDataMpArray, "PMIAttrMp", "Generic Mp", 66, 39},
    {&M::pmiDataSfArray, "PMIAttrSf", "Generic Sf", 65, 41},
    {&M::pmiDataLocArray, "PMIAttrLoc", "Generic Loc", 280, 37},
    {&M::pmiDataRfArray, "PMIAttrRf", "Generic Rf", 264, 99},
    {&M::pmiCoordSystemArray, "PMIAttrCs", "Generic Coordinate System", 260, 19},
};

void addVector(Record& record, const char* key, const JtVec3f& v) {
    record.properties.push_back({key, formatFixed(std::array<double, 3>{v[0], v[1], v[2]}, ' ')});
}

/// Floats a point; 0 when the arrays tell none.
int dimensionOf(const std::vector<int>& ends, const std::vector<float>& values) {
    // The last entry of ends counts as the number of points, so ends must not be empty; the
    // callers first check that it has more than one entry.
    const std::size_t points = ends.back() > 0 ? std::size_t(ends.back()) : 0;
    // With ends {0, 4} and 12 values there are 4 points and 12 / 4 gives 3. Anything above 4 is
    // cut to 4, which takePoints refuses just the same.
    return points && values.size() % points == 0 ? int(std::min<std::size_t>(values.size() / points, 4)) : 0;
}

// The frame is three points: the origin, one along x and one along y. With {1,0,0, 3,0,0, 1,5,0}
// the axes become (1,0,0) and (0,1,0), and the flat point (2,3) lands on (3,3,0).
std::vector<float> intoFrame(const std::vector<float>& flat, const std::array<float, 9>& frame) {
    const auto axis = [&](std::size_t at) {
        std::array<float, 3> to{frame[at] - frame[0], frame[at + 1] - frame[1], frame[at + 2] - frame[2]};
        // An axis of no length stays zero instead of being divided by zero; its coordinate then
        // adds nothing to a point.
        if (const float length = std::hypot(to[0], to[1], to[2]); length > 0)
            for (float& value : to) value /= length;
        return to;
    };
    const auto x = axis(3), y = axis(6);
    std::vector<float> points;
    // Values go in pairs; an odd one at the end is dropped.
    for (std::size_t i = 0; i + 1 < flat.size(); i += 2)
        for (std::size_t k = 0; k < 3; ++k) points.push_back(frame[k] + flat[i] * x[k] + flat[i + 1] * y[k]);
    return points;
}

bool takePoints(const PMI3dData& entity, int dimension, Record& record) {
    record.polylines.dimension = 3;
    // Emptied before the check, because mapCommonPMIData has already copied the entity's vertices
    // and a refused record must not keep them.
    record.polylines.vertices.clear();
    if (dimension != 2 && dimension != 3) {
        post(VorInfo::VorWARN, " Not valid polyline data for ", "PMIBasicAttr.nonTextPolyData... ", lineEnd);
        record.displayKind = 0;
        return false;
    }
    record.polylines.vertices =
        dimension == 2 ? intoFrame(entity.nonTextPolyline(), entity.frame) : entity.nonTextPolyline();
    return true;
}

bool mapCommonPMIData(const PMI3dData& entity, const M& core, Record& record) {
    for (const PMI3dData::TextItem& item : entity.texts) {
        Prim2dTextData& text = record.texts.emplace_back(item.data);
        text.text = core.GetString(item.stringId);
        // A field whose flag bit is not set is put to 0, so that its value does not get into the
        // record.
        if (!(text.flags & 0x1000)) text.spare = 0;
        if (!(text.flags & Jt::PMI_IDENTIFIERS)) text.identifier = 0;
        Prim2dTextPolyline& strokes = text.polylines;
        strokes.polyDim =
            strokes.primIndices.size() > 1 ? dimensionOf(strokes.primIndices, strokes.points) : 0;
        // Strokes whose arrays don't fit together are dropped whole, while the text itself stays.
        if (!strokes.polyDim) strokes = {};
    }
    // Fewer than two indices mean no polylines, which is no failure.
    if (const Jt::PMIPolylineData& lines = entity.polylines; lines.indices.size() > 1) {
        record.polylines = lines;
        // Here the dimension is worked out from the arrays; mapBasicPMIData takes the one that the
        // entity states.
        if (!takePoints(entity, dimensionOf(lines.indices, lines.vertices), record)) return false;
    }
    if (!entity.polygon.dimension || PMIPolygonData{entity.polygon}.extractPgonData(record.polygon))
        return true;
    // Unlike refused polylines, this leaves displayKind as mapOlderRecord set it.
    post(VorInfo::VorWARN, "Unable to extract nonTextPolygonData");
    return false;
}

bool mapBasicPMIData(const PMI3dData& entity, Record& record) {
    if (!entity.text().empty()) record.texts.emplace_back().text = entity.text();
    if (entity.polylines.indices.size() < 2) return true;
    record.polylines.indices = entity.polylines.indices;
    return takePoints(entity, entity.polylines.dimension, record);
}

// Measurement points and spot welds
bool mapPoint(const PMI3dData& entity, const char* withoutText, Record& record) {
    addVector(record, "PMI_PROP_NORMAL_DIR", entity.normalDirection);
    addVector(record, "PMI_PROP_ANCHOR_POINT", entity.anchorPoint);
    record.flag = 1;
    if (!mapBasicPMIData(entity, record)) return false;
    // The record came in without texts, so an empty list means that the entity has none of its own
    // and the label has to stand in.
    if (!record.texts.empty()) return true;
    post(VorInfo::VorWARN, withoutText, "using the userLabel for the text... \n");
    record.texts.emplace_back().text = entity.userLabel();
    // The height came from the entity's scale; at 0 the substitute text would have no size.
    if (record.textHeight == 0) record.textHeight = 1;
    return true;
}

} // namespace

// The class indexes the table unchecked, so it must lie from 0 to numOlderClasses - 1.
M::OlderArray olderArray(const M& core, PMIClass kind) { return (core.*olderKinds[kind].array)(); }

bool mapOlderRecord(PMIClass kind, const PMI3dData& entity, const M& core, Record& record) {
    const OlderKind& row = olderKinds[kind];
    record.typeName = row.name;
    record.typeCode = std::uint16_t(row.code);
    record.parentName = "PMI";
    record.parentCode = codePMI;
    record.referenceType = row.referenceType;
    record.properties.push_back({"Quill PMI Mapping", row.source});
    record.displayKind = 2;
    record.frame = entity.frame;
    // A coordinate system is done here: its label comes from another getter, and it takes no text
    // height, texts or polylines.
    if (kind == PMI_COORD_SYSTEM) {
        record.label = entity.coordSystemName();
        return true;
    }
    record.label = entity.userLabel();
    record.textHeight = entity.scale;
    record.displayField = entity.displayField;
    switch (kind) {
    case PMI_MEASUREMENT_POINT:
        record.properties.push_back({"PMI_PROP_MEAS_LEVEL", entity.level()});
        addVector(record, "PMI_PROP_MEAS_DIR", entity.measurementDirection);
        addVector(record, "PMI_PROP_COORD_DIR", entity.coordinateDirection);
        return mapPoint(entity, "TextData of PMIDataMp is empty. \n", record);
    case PMI_SPOT_WELD:
        addVector(record, "PMI_PROP_APPROACH_DIR", entity.approachDirection);
        addVector(record, "PMI_PROP_CLAMPING_DIR", entity.clampingDirection);
        return mapPoint(entity, "TextData of PMIDataSw is empty. \n", record);
    case PMI_REFERENCE_FRAME:
        return mapBasicPMIData(entity, record);
    case PMI_NOTE:
        record.properties.push_back({"PMI_PROP_NOTE_HAS_URL", entity.urlFlag == 1 ? " 1 " : " 0 "});
        [[fallthrough]];
    default:
        // A surface finish is kept even when its polylines or polygon were refused. The mapping
        // stands on the left so that it runs for that class too.
        return mapCommonPMIData(entity, core, record) || kind == PMI_SURFACE_FINISH;
    }
}

} // namespace quill::pmi
