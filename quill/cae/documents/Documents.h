#pragma once

#include <quill/cae/documents/Json.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <cmath>
#include <map>
#include <string>
#include <unordered_map>

// A part with CAE ids has two documents. That of the results repeats the structure of the whole simulation,
// and names by GUID the fields of the part's vertex records that hold the numbers: one of node ids, one of
// element ids, and one for each header with a step for each step of the manager. That of the legends names
// arrays by their step and that GUID.

namespace quill {

inline constexpr const char* caeImporter = "VorCAEImporter::import( ... )";
inline constexpr double noCaeValue = FLT_MAX;
/// Solvers leave NaN where they have no answer.
inline bool isSameValue(double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); }

inline constexpr Word<VorCaeManager::Location> caeLocations[] = {
    {VorCaeResultQuantityArray::VorCAE_LOCATION_NODAL, "Nodal"},
    {VorCaeResultQuantityArray::VorCAE_LOCATION_ELEMENTAL, "Element"},
    {VorCaeResultQuantityArray::VorCAE_LOCATION_ELEMENT_NODAL, "ElementNodal"}};
inline constexpr Word<VorCaeManager::DimType> caeDimTypes[] = {
    {VorCaeResultQuantityArray::VorCAE_RESULT_TYPE_SCALAR, "Scalar"},
    {VorCaeResultQuantityArray::VorCAE_RESULT_TYPE_VECTOR, "Vector"},
    {VorCaeResultQuantityArray::VorCAE_RESULT_TYPE_TENSOR, "Tensor"}};

/// One of the two fields of ids
struct IdField {
    const char *type, *inMessages;
    int CaeKey::* number;
};
inline constexpr IdField idFields[] = {{"Nodal", "Nodal", &CaeKey::node},
                                       {"Element", "Elemental", &CaeKey::element}};

// Ids and vertex records (RecordIds.cpp)

/// A shape of the finest level as it is written or read
struct ShapeRecords {
    VorShape* shape; ///< null for one that only the export has
    Jt::SharedPtr<JtTopoMesh> mesh;
    std::vector<CaeKey> keys; ///< one a record

    /// An id stands at a record. A node and an element may stand at the same.
    struct Claim {
        _VorCaeId* id;
        unsigned record;
    };
    std::vector<Claim> claims;

    // Writing

    struct Element {
        _VorCaeId* id;
        Jt::Few<unsigned> prims; ///< of this mesh
    };
    std::vector<Element> elements;
    Jt::Few<const VorShape*> sources; ///< the host's shapes whose elements it has
    bool isOfGeometry = false;        ///< a mesh of the part's precise geometry

    const float* position(unsigned record) const {
        return mesh->vtxRecPool()->arrays().coords.data() + 3 * std::size_t(record);
    }
};

/// Gives the records their keys and claims. For each of idFields, whether any id went into it.
std::array<bool, 2> writeCaeIdsToVertexRecords(IdTable& ids, _VorPart& part,
                                               std::vector<ShapeRecords>& shapes, VorEntityList* faults);
/// The way back: makes the ids that the keys name, and finds the claims.
void readCaeIdsFromVertexRecords(IdTable& ids, ShapeRecords& records, VorEntityList* faults);

// Legends (LegendDocument.cpp)

using FieldNames = std::unordered_map<const _VorCaeManager::Header*, std::string>;
/// Legends that it can't hold are reported.
JSONArray writeLegendDocument(const _VorCaeManager& manager, const FieldNames& fields, VorEntityList* faults);

/// What the numbers and GUIDs of one results document stand for
struct ResultsRead {
    std::unordered_map<int, _VorCaeResultStep*> steps;
    std::map<std::pair<const _VorCaeResultStep*, std::string>, _VorCaeResultQuantityArray*> arrays;
};
void readLegendDocument(_VorCaeManager& manager, const JSONValue& document, const ResultsRead& results,
                        VorEntityList* faults);

} // namespace quill
