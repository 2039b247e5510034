#include <quill/cae/documents/Documents.h>

#include <quill/cae/model/Reports.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>

#include <algorithm>
#include <set>
#include <string_view>
#include <tuple>
#include <unordered_set>

// Which vertex records an id stands at, in both directions.

namespace quill {
namespace {

// Writing. Elements take the records of their primitives, and their nodes those of them that lie at the node.
// Then the part's own nodes take what lies at their place; nodes of other parts only fill what is left.
class IdWriter {
  public:
    IdWriter(IdTable& ids, _VorPart& part, const std::vector<ShapeRecords>& shapes, VorEntityList* faults)
        : _ids(ids), _part(part), _faults(faults) {
        for (const ShapeRecords& records : shapes)
            _written.insert(records.sources.begin(), records.sources.end());
        for (const _VorPart::Level& level : part.polyShapes())
            for (VorEntity* entity : level) {
                const auto* shape = static_cast<VorShape*>(entity);
                if (!_own.insert(shape).second) continue;
                for (_VorCaeId* id : ids.onShape(shape))
                    if (!id->key.hasElement() || !_written.contains(shape)) _ownNodes.add(*id);
            }
        for (const VorShape* shape : _own)
            for (const _VorCaeId* id : ids.onShape(shape))
                _areOnOwnMeshes &= std::ranges::any_of(id->allShapes(), [&](const VorShape* each) {
                    return _own.contains(each) && _VorShape::cast(each)->meshLevel(part) < 0;
                });
    }

    void write(ShapeRecords& records) {
        records.keys.assign(records.mesh->numVtxRecs(), {});
        for (const ShapeRecords::Element& element : records.elements) writeElement(records, element);
        for (unsigned record = 0; record < records.keys.size(); ++record) writeNode(records, record);
        // Whose number was replaced must not leave its values under that of another.
        std::erase_if(records.claims, [&](const ShapeRecords::Claim& claim) {
            const CaeKey own = claim.id->key, there = records.keys[claim.record];
            return (own.hasElement() && own.element != there.element) ||
                   (own.hasNode() && own.node != there.node);
        });
    }

    /// A node keeps the location that it was made with, also when its shape has moved away since. And when
    /// precise geometry is meshed anew, its new meshes don't have the ids of the old ones.
    void reportLost() const {
        std::unordered_set<const _VorCaeId*> nodes, ofOldMeshes;
        for (const VorShape* shape : _own)
            for (const _VorCaeId* id : _ids.onShape(shape)) {
                const bool isWritten = _written.contains(shape);
                if (id->key.hasElement() ? isWritten && (!id->key.hasNode() || _placed.contains(id))
                                         : _placed.contains(id) || !isOnlyOwn(*id))
                    continue;
                (isWritten ? nodes : ofOldMeshes).insert(id);
            }
        for (const _VorCaeId* id : nodes) ofOldMeshes.erase(id);
        const auto tell = [this](std::size_t count, const char* what) {
            if (count)
                report(_faults, {"VorCADExporter::exportJt( ):", VorFault::VorCAE_FAULT},
                       "Leaving out " + std::to_string(count) + what, "Nodal CAE", &_part);
        };
        tell(nodes.size(), " CAE nodes with their values: their shapes have no vertex at their locations.");
        tell(ofOldMeshes.size(), " CAE ids with their values: they lie on meshes that are not in the finest "
                                 "level of the file.");
    }

    bool anyNode = false, anyElement = false;

  private:
    void writeElement(ShapeRecords& records, const ShapeRecords::Element& element) {
        _VorCaeId& id = *element.id;
        const bool isNode = id.key.hasNode();
        if (isNode && !id.hasNodeLocation()) return;
        for (const unsigned prim : element.prims)
            for (const unsigned record : records.mesh->primIndices(prim)) {
                anyElement = true;
                anyNode |= isNode;
                if (isNode && !isSamePlace(records.position(record), id.location.data())) continue;
                CaeKey& key = records.keys[record];
                if (isNode) {
                    overwrite(key.node, id.key.node, "CAE Node Id (", "ElementNodal CAE");
                    overwrite(key.element, id.key.element, "CAE Elem Id (", "ElementNodal CAE");
                }
                key.element = id.key.element;
                if (isNode) _placed.insert(&id);
                records.claims.push_back({&id, record});
            }
    }

    void writeNode(ShapeRecords& records, unsigned record) {
        CaeKey& key = records.keys[record];
        const bool isOfElement = key.hasNode();
        _ownNodes.find(records.position(record), _found);
        if (_found.empty() && !isOfElement)
            if (_VorCaeId* other = _ids.anyNodeAt(records.position(record)); other && !isOwn(*other))
                _found.push_back(other);
        // An import reads the part's own meshes without those of its geometry. What a neighbour left there
        // would stay unread, and keep the part from being saved.
        if (records.isOfGeometry && _areOnOwnMeshes &&
            !std::ranges::all_of(_found, [this](const _VorCaeId* id) { return isOnlyOwn(*id); }))
            return;
        for (_VorCaeId* id : _found) {
            anyNode = true;
            _placed.insert(id);
            if (isOfElement && key.node != id->key.node) continue;
            overwrite(key.node, id->key.node, "CAE Node Id (", "Nodal CAE");
            records.claims.push_back({id, record});
        }
    }

    bool isOwn(const _VorCaeId& id) const {
        return std::ranges::any_of(id.allShapes(),
                                   [this](const VorShape* shape) { return _own.contains(shape); });
    }

    bool isOnlyOwn(const _VorCaeId& id) const {
        return std::ranges::all_of(id.allShapes(),
                                   [this](const VorShape* shape) { return _own.contains(shape); });
    }

    /// Told once for each pair of numbers: solvers leave thousands of unused nodes at one place.
    void overwrite(int& field, int number, std::string_view what, const char* context) {
        const int old = std::exchange(field, number);
        if (old == noCaeNumber || old == number || !_told.emplace(old, number, what).second) return;
        const std::string text = std::string(what) + std::to_string(old) +
                                 ") exists at current vertex record. Overwriting as (" +
                                 std::to_string(number) + ").";
        report(_faults, {"VorCADExporter::exportJt( ):", VorFault::VorCAE_FAULT}, text, context, &_part);
    }

    IdTable& _ids;
    _VorPart& _part;
    VorEntityList* const _faults;
    std::unordered_set<const VorShape*> _own, _written; // the part's, and those whose elements are written
    bool _areOnOwnMeshes = true; // all ids of the part, rather than on those of its precise geometry alone
    NodePlaces _ownNodes;
    std::vector<_VorCaeId*> _found;
    std::unordered_set<const _VorCaeId*> _placed; // nodes that lie at a vertex
    std::set<std::tuple<int, int, std::string_view>> _told;
};

// Reading

/// Where a key stands in a shape
struct Occurrence {
    CaeKey key;
    unsigned firstRecord, firstPrim;
    Jt::Few<unsigned> prims; ///< of its element
};

/// In the order in which the primitives come to them; `ofRecord` tells for each record which it is.
std::vector<Occurrence> findOccurrences(const ShapeRecords& records, std::vector<int>& ofRecord) {
    std::vector<Occurrence> found;
    std::unordered_map<std::uint64_t, int> byKey;
    ofRecord.assign(records.keys.size(), -1);
    for (unsigned prim = 0; prim < records.mesh->numPrims(); ++prim) {
        const auto indices = records.mesh->primIndices(prim);
        // A record that elements share has the number of only one of them.
        const bool isOneElement = std::ranges::all_of(indices, [&](unsigned record) {
            return records.keys[record].element == records.keys[indices[0]].element;
        });
        for (const unsigned record : indices) {
            const CaeKey key = records.keys[record];
            if (!key.hasElement() && !key.hasNode()) continue;
            int& which = ofRecord[record];
            if (which < 0) which = byKey.try_emplace(key.bits(), countOf(found)).first->second;
            if (which == countOf(found)) found.push_back({key, record, prim, {}});
            Jt::Few<unsigned>& prims = found[std::size_t(which)].prims;
            if (key.hasElement() && (isOneElement || key.hasNode()) &&
                (prims.empty() || prims.back() != prim))
                prims.push_back(prim);
        }
    }
    return found;
}

/// The id with this key, also when another shape had it first; null when there can be none.
_VorCaeId* idOf(Occurrence& occurrence, IdTable& ids, const ShapeRecords& records, VorEntityList* faults) {
    const CaeKey key = occurrence.key;
    if (key.hasElement() && occurrence.prims.empty()) occurrence.prims.push_back(occurrence.firstPrim);
    const float* location = key.hasNode() ? records.position(occurrence.firstRecord) : nullptr;
    _VorCaeId* const known = ids.find(key);
    // Or a part that shares all its nodes would be written without results.
    if (known && !key.hasElement() && isSamePlace(location, known->location.data())) {
        known->addShape(records.shape);
        return known;
    }
    _VorCaeId* const made =
        registerCaeId(key, location, {records.shape, std::move(occurrence.prims), {}}, faults);
    return made ? made : known;
}

} // namespace

std::array<bool, 2> writeCaeIdsToVertexRecords(IdTable& ids, _VorPart& part,
                                               std::vector<ShapeRecords>& shapes, VorEntityList* faults) {
    IdWriter writer(ids, part, shapes, faults);
    for (ShapeRecords& records : shapes) writer.write(records);
    writer.reportLost();
    return {writer.anyNode, writer.anyElement};
}

void readCaeIdsFromVertexRecords(IdTable& ids, ShapeRecords& records, VorEntityList* faults) {
    std::vector<int> ofRecord;
    std::vector<_VorCaeId*> made;
    for (Occurrence& occurrence : findOccurrences(records, ofRecord))
        made.push_back(idOf(occurrence, ids, records, faults));
    for (unsigned record = 0; record < ofRecord.size(); ++record)
        if (_VorCaeId* id = entityAt(made, ofRecord[record])) records.claims.push_back({id, record});
}

} // namespace quill
