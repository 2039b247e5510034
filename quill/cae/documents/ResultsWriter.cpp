/*
 * Writes a part's CAE identifiers and results into a scene file: the numbers go into auxiliary
 * fields on vertex records, and a JSON document on the finest level of detail tells which field
 * holds what. writeJSON drives it. It first replaces the level's shapes by copies in which
 * elements no longer share records, then has the ids worked out for those records, and last lets a
 * ResultsWriter add the fields and collect the document. Document and fields are tied together by
 * the GUID of a field and by step numbers, which count from 0 in the order of the manager's steps.
 */
#include <quill/cae/documents/Documents.h>

#include <quill/cae/model/Reports.h>
#include <quill/cae/model/UnitTable.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/vertices/AuxFields.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/storage/segments/FieldLimits.h>

#include <algorithm>
#include <unordered_set>

using namespace quill;

namespace {

using Header = _VorCaeManager::Header;
using Field = Jt::AuxVertexField;

/// The primitive of a mesh that was laid together anew, over the same records: each face keeps its primitives
/// in their order. -1 when it has them no more.
int primNow(const JtTopoMesh& mesh, const JtTopoMesh& before, unsigned prim) {
    if (prim >= before.numPrims()) return -1;
    const unsigned face = before.faceGroupOfPrim(prim);
    // The count of primitives is the test for whether a face still matches. A face that gained or
    // lost one gives -1 for all its primitives.
    if (mesh.numPrims(face) != before.numPrims(face)) return -1;
    // The offset within the face is carried over to where the face starts now. If it began at 10
    // and now begins at 14, primitive 12 becomes 14 + 12 - 10 = 16.
    return int(mesh.faceGroupStart(face) + prim - before.faceGroupStart(face));
}

/// Faces that look otherwise than in the host's shapes stand in sets of their own.
void findElements(ShapeRecords& records, const JtTopoMesh& mesh, _VorPart& part, IdTable& ids) {
    // With a host shape at hand, the primitive numbers of its ids are taken as they are; only the
    // other branch has to translate them through primNow.
    if (records.shape) {
        records.sources.push_back(records.shape);
        for (_VorCaeId* id : ids.onShape(records.shape))
            if (id->key.hasElement()) records.elements.push_back({id, id->elementPrims()});
        return;
    }
    for (VorEntity* entity : part.polyShapes().front()) {
        const auto* shape = static_cast<VorShape*>(entity);
        const auto before = part.isReplaced(*shape) ? _VorShape::cast(shape)->topoMesh() : nullptr;
        // The shared record pool is what links a mesh without a host shape to the shapes it was
        // made from. Several shapes can pass this test, and each becomes a source.
        if (!before || before->vtxRecPool() != mesh.vtxRecPool()) continue;
        records.sources.push_back(shape);
        for (_VorCaeId* id : ids.onShape(shape)) {
            Jt::Few<unsigned> prims;
            if (id->key.hasElement())
                for (const unsigned prim : id->elementPrims())
                    if (const int now = primNow(mesh, *before, prim); now >= 0)
                        prims.push_back(unsigned(now));
            // An id none of whose primitives is found in this mesh is dropped, so each element
            // listed by this branch has at least one.
            if (!prims.empty()) records.elements.push_back({id, std::move(prims)});
        }
    }
}

/// A record has room for the number of one element, so elements that share records get copies of their own.
/// `before` is the mesh as it came, with the same records.
void separateElements(JtTopoMesh& mesh, const JtTopoMesh& before,
                      const std::vector<ShapeRecords::Element>& elements) {
    // One element number for each primitive, with noCaeNumber for those outside of elements. If
    // two elements name the same primitive, the later in the list gets it.
    std::vector<int> elementOf(mesh.numPrims(), noCaeNumber);
    for (const auto& [id, itsPrims] : elements)
        for (const unsigned prim : itsPrims)
            if (prim < elementOf.size()) elementOf[prim] = id->key.element;

    Jt::PrimArrays prims = mesh.prims();
    std::vector<int> owners(mesh.numVtxRecs());
    std::vector<bool> isOwned(owners.size());
    std::unordered_map<std::uint64_t, unsigned> copies; // of a record, for an element
    Jt::Array<unsigned> copied;
    // The corner index i is not reset between primitives: it passes once through all indices, and
    // primEnds[prim + 1] is where the current primitive stops.
    for (std::size_t prim = 0, i = 0; prim < elementOf.size(); ++prim)
        for (const int element = elementOf[prim]; i < prims.primEnds[prim + 1]; ++i) {
            unsigned& record = prims.indices[i];
            // The first primitive to use a record claims it for its element. noCaeNumber claims
            // like an element number does, so a record between an element and a primitive without
            // one is split too.
            if (!isOwned[record]) owners[record] = element, isOwned[record] = true;
            if (owners[record] == element) continue;
            // The key holds the record in the upper half and the element in the lower; the cast to
            // unsigned keeps a negative number from spilling into the upper half. With 10 records,
            // if element 5 owns record 3 and element 7 meets it, the first copy gets number 10 + 0
            // = 10. Later corners of element 7 at record 3 find the same key and reuse 10.
            const auto [copy, isNew] = copies.try_emplace(std::uint64_t(record) << 32 | unsigned(element),
                                                          unsigned(owners.size() + copied.size()));
            if (isNew) copied.push_back(record);
            record = copy->second;
        }
    if (copied.empty()) return;
    unsigned first;
    // The new indices count on the copies being appended behind the existing records in the order
    // of `copied`. Therefore the records are added before the mesh adopts primitives that refer to
    // them.
    if (!mesh.vtxRecPool()->addVtxRecords(first, *before.vtxRecPool(), copied) ||
        !mesh.adopt(std::move(prims)))
        Jt::throwStdExceptionFromErrorState();
    mesh.setNumFaceGroups(before.numFaceGroups());
}

/// Puts copies with records of their own in the place of the level's shapes: the host's stay as they are.
std::vector<ShapeRecords> copyShapes(JtNode& level, _VorPart& part, IdTable& ids) {
    // Leads from a node of the level back to the host's shape. A node that is not in here gets a
    // null shape below, which sends findElements to the replaced shapes instead.
    std::unordered_map<const JtNode*, VorShape*> ofCore;
    for (VorEntity* entity : part.polyShapes().front())
        if (auto* shape = static_cast<VorShape*>(entity); const _VorShape* block = _VorShape::cast(shape))
            ofCore.emplace(block->getJtShape(), shape);
    std::vector<ShapeRecords> shapes;
    for (int i = 0; i < level.numChildren(); ++i) {
        const auto core = Jt::as<JtVertexShape>(Jt::SharedPtr<JtNode>(level.child(i)));
        const auto mesh = core ? core->topoMesh() : nullptr;
        if (!mesh) continue;
        const auto compacted = mesh->compacted();
        // The copy is made deep before separateElements changes it, while `compacted` stays as it
        // was and serves as the source of the records to duplicate.
        const auto records = Jt::make<JtTopoMesh>(*compacted);
        records->_makeDeep();
        ShapeRecords& copied = shapes.emplace_back(ShapeRecords{ofCore[core.get()], records});
        copied.isOfGeometry = part.hasPreciseGeometry() && !isMarkedAsOwn(*core);
        // This takes the original mesh and not the compacted copy, since the search for replaced
        // shapes compares record pools by identity. It must come before separateElements, which
        // works on the elements found here.
        findElements(copied, *mesh, part, ids);
        separateElements(*records, *compacted, copied.elements);
        const auto copy = core.clone();
        copy->setTopoMesh(records);
        // Replacing a child in its place keeps the number and order of children, so the loop can
        // go on by index.
        level.replaceChild_(i, copy);
    }
    return shapes;
}

/// The arrays that share a header, each with the place of its step: what one field holds
struct Group {
    Header* header;
    std::vector<int> steps;
    std::vector<std::pair<const _VorCaeResultQuantityArray*, unsigned>> arrays;
};

// Groups are keyed by the address of the header, so equal headers at different addresses stay
// apart here; writeResults may still put them into one entry. Groups come in the order in which
// their headers are first met.
std::vector<Group> groupsOf(const _VorCaeManager& manager) {
    std::vector<Group> groups;
    std::unordered_map<const Header*, std::size_t> places;
    for (int step = 0; step < countOf(manager.steps); ++step)
        for (const auto& entry : entityAt(manager.steps, step)->entries()) {
            const auto [place, isNew] = places.try_emplace(&entry->array->header, groups.size());
            Group& group =
                isNew ? groups.emplace_back(Group{&entry->array->header, {}, {}}) : groups[place->second];
            // Steps are visited in ascending order, so comparing with the last one is enough to
            // keep the list sorted and free of duplicates. One array in step 0 and two in step 2
            // give steps {0, 2} and three arrays. addField relies on the last step being the
            // highest.
            if (group.steps.empty() || group.steps.back() != step) group.steps.push_back(step);
            group.arrays.emplace_back(entry->array, step);
        }
    return groups;
}

// Child steps are given as positions in the manager's list, the same numbers that stepsOf writes
// and the fields use. A result that refers to a step outside of that list makes at() throw.
JSONArray subcasesOf(const _VorCaeManager& manager) {
    std::unordered_map<const _VorCaeResultStep*, std::size_t> places;
    for (const auto& step : manager.steps) places.emplace(step.get(), places.size());
    JSONArray subcases;
    for (const auto& result : manager.results) {
        JSONArray children;
        for (const _VorCaeResultStep* step : result->steps()) children.append(double(places.at(step)));
        subcases.append(jsonObject({{"Subcase", double(subcases.size())},
                                    {"Subcase Name", jsonText(result->ownName)},
                                    {"Child Steps", std::move(children)}}));
    }
    return subcases;
}

JSONArray stepsOf(const _VorCaeManager& manager) {
    JSONArray steps;
    for (const auto& step : manager.steps)
        steps.append(jsonObject({{"Step", double(steps.size())},
                                 {"Dataset Label", jsonText(step->ownLabel)},
                                 {"Dataset Name", jsonText(step->ownName)}}));
    return steps;
}

JSONObject resultEntry(const Group& group, JSONArray fields) {
    const Header::Base& base = group.header->base;
    const VorCaeUnits::SemanticUnits unit = base.units.semanticUnits();
    // The display text stands in only where the unit has no known meaning and the text is not
    // empty. In the other cases the symbol of the semantic unit is written.
    const bool showsText = unit == VorCaeUnits::Unknown && !base.units.displayUnits().isEmpty();
    JSONObject entry =
        jsonObject({{"Result Type", jsonText(base.resultType)},
                    {"Analysis Type", jsonText(base.analysisType)},
                    {"Units", showsText ? jsonText(base.units.displayUnits()) : symbolOf(unit)},
                    {"SemanticUnits", std::string(nameOf(unit))},
                    {"Parent Steps", jsonNumbers(group.steps)},
                    {"Fields", std::move(fields)}});
    // A location without a word in the table leaves the member out; the entry is written all the
    // same.
    if (const char* location = wordOf(caeLocations, base.resultLocation))
        entry.addMember("Dataset Location", location);
    return entry;
}

JSONObject fieldEntry(const Header& header, const std::string& guid) {
    JSONArray descriptions;
    for (const VorString& text : header.descriptions) descriptions.append(jsonText(text));
    JSONObject entry = jsonObject({{"Description", std::move(descriptions)}, {"GUID", guid}});
    if (const char* type = wordOf(caeDimTypes, header.dimType)) entry.addMember("Data Characteristics", type);
    return entry;
}

// Collects the document section by section and adds the fields it refers to. The shapes must
// already have their keys and claims when write is called, as the fields are filled from them. The
// caller reads `document`, `fields`, `ambiguousIds` and `numLeftOut` afterwards.
class ResultsWriter {
  public:
    ResultsWriter(_VorCaeManager& manager, std::vector<ShapeRecords>& shapes)
        : _manager(manager), _shapes(shapes) {
        section("Version", double(manager.version));
        section("Title", jsonText(manager.title));
        section("FormatVersion", 2.0);
    }

    /// Each section needs the one before it. False when there are no ids or no results.
    bool write(const std::array<bool, 2>& usedIdFields) {
        // Identifier fields are added first and so take their share of the room before any
        // results: each uses up one field and one step.
        JSONArray identifiers;
        for (std::size_t i = 0; i < usedIdFields.size(); ++i)
            if (usedIdFields[i])
                identifiers.append(
                    jsonObject({{"Identifier Type", idFields[i].type}, {"GUID", writeIds(idFields[i])}}));
        if (identifiers.size() == 0) return false;
        section("Identifiers", std::move(identifiers));
        if (_manager.results.empty()) return false;
        section("Subcases", subcasesOf(_manager));
        // Results without steps are complete with their subcases, so this counts as success.
        if (_manager.steps.empty()) return true;
        section("Steps", stepsOf(_manager));
        section("Results", writeResults());
        return true;
    }

    JSONArray document;
    FieldNames fields;
    std::size_t numLeftOut = 0; ///< arrays that no file has room for
    /// Those that several arrays of one kind have other values for in one step. The last value is written.
    std::unordered_set<const VorCaeId*> ambiguousIds;

  private:
    void section(const char* name, JSONValue value) {
        document.append(jsonObject({{name, std::move(value)}}));
    }

    /// A field of one name in every shape, and that name
    template <class Fill> std::string addField(unsigned kind, std::span<const int> steps, Fill&& fill) {
        JtGUID guid;
        --_roomForFields;
        // The subtraction is capped because the counter is unsigned and would wrap around below
        // zero. Result groups are checked against the room in writeResults, identifier fields are
        // not.
        _roomForSteps -= std::min(_roomForSteps, steps.size());
        for (const ShapeRecords& records : _shapes) {
            const auto field = Jt::make<Field>();
            // One past the highest step is passed along with the list: steps {0, 2} give 3. The
            // list must not be empty.
            if (!setupAuxVertexField(field.get(), kind, 1, unsigned(steps.back()) + 1, 0, steps, &guid))
                Jt::throwStdException(JtSTATE);
            records.mesh->vtxRecPool()->bindAuxField(field);
            fill(*field, records);
        }
        return guidToPlainString(guid).utf8();
    }

    std::string writeIds(const IdField& which) {
        return addField(Field::tInt32, std::array{0}, [&](Field& field, const ShapeRecords& records) {
            std::ranges::transform(records.keys, field.ints(0), which.number);
        });
    }

    std::string writeValues(const Group& group) {
        // Indexed by dimType, so the order must follow that enumeration. Headers without
        // components take the first kind.
        static constexpr unsigned kinds[] = {Field::tOther, Field::tDouble, Field::tDouble3, Field::tDouble6};
        const Header& header = *group.header;
        const std::size_t components = header.components();
        return addField(kinds[components ? header.dimType : 0], group.steps,
                        [&](Field& field, const ShapeRecords& records) {
                            // Every listed step starts out as noCaeValue. This marks records
                            // without a result, and put needs it to tell a first value from a
                            // second one.
                            for (const int step : group.steps)
                                std::fill_n(field.doubles(unsigned(step)), components * records.keys.size(),
                                            noCaeValue);
                            // Must precede the search for the range of ids, since minmax is
                            // undefined for an empty range. The field then keeps its noCaeValue
                            // filling.
                            if (records.claims.empty()) return;
                            const auto [first, last] =
                                std::ranges::minmax(records.claims, {}, [](const ShapeRecords::Claim& claim) {
                                    return claim.id->allocIndex();
                                });
                            for (const auto& [array, step] : group.arrays) {
                                // The lowest and highest allocation index among the claims let an
                                // array be skipped as a whole, without asking it for each id.
                                if (!array->mayHaveValues(first.id, last.id)) continue;
                                double* const out = field.doubles(step);
                                // Values lie record by record: with 3 components, record 4 fills
                                // places 12 to 14.
                                for (const auto& [id, record] : records.claims)
                                    if (const double* values = array->valuesOf(id))
                                        put({values, components}, out + components * record, id);
                            }
                        });
    }

    void put(std::span<const double> values, double* place, const VorCaeId* id) {
        const std::span before(place, values.size());
        // A conflict needs both a difference and something written earlier. {1, 2, 4} over {1, 2,
        // 3} marks the id, while the same values over untouched noCaeValue do not. The new values
        // win either way.
        if (!std::ranges::equal(before, values, isSameValue) &&
            std::ranges::any_of(before, [](double value) { return value != noCaeValue; }))
            ambiguousIds.insert(id);
        std::ranges::copy(values, place);
    }

    // A reader looks for all fields of an entry in the entry's steps, so only fields with the same share one.
    JSONArray writeResults() {
        const std::vector<Group> groups = groupsOf(_manager);
        std::vector<std::pair<const Group*, JSONArray>> entries;
        std::unordered_multimap<std::size_t, std::size_t> places; // of them, by the hash of what fields share
        for (const Group& group : groups) {
            // A group that needs too many steps is skipped, but the loop goes on: with room for 5
            // steps, a group of 8 is left out and a later one of 3 still fits.
            if (_roomForFields == 0 || group.steps.size() > _roomForSteps) {
                numLeftOut += group.arrays.size();
                continue;
            }
            const Header::Base& base = group.header->base;
            const std::size_t hash =
                (base.hash() * 31 + group.steps.size()) * 31 + std::size_t(group.steps[0]);
            auto [place, end] = places.equal_range(hash);
            // Different entries may have the same hash, so steps and header base are compared in
            // full before a field joins an entry.
            while (place != end && !(entries[place->second].first->steps == group.steps &&
                                     entries[place->second].first->header->base == base))
                ++place;
            if (place == end) {
                place = places.emplace(hash, entries.size());
                entries.push_back({&group, {}});
            }
            // The GUID is also kept by header, since the legend document is written from `fields`
            // later.
            entries[place->second].second.append(
                fieldEntry(*group.header, fields[group.header] = writeValues(group)));
            group.header->wasInFile = true;
        }
        JSONArray results;
        for (auto& [group, itsFields] : entries) results.append(resultEntry(*group, std::move(itsFields)));
        return results;
    }

    _VorCaeManager& _manager;
    std::vector<ShapeRecords>& _shapes;
    int _roomForFields = Jt::mostFields;
    std::size_t _roomForSteps = Jt::mostFieldSteps;
};

} // namespace

// One id on a shape of any level is enough, although the results themselves are written to the
// finest level.
bool _VorCaeManager::_partHasCaeIds(_VorPart& part) {
    if (ids.all().empty()) return false;
    for (const _VorPart::Level& level : part.polyShapes())
        for (VorEntity* shape : level)
            if (!ids.onShape(static_cast<VorShape*>(shape)).empty()) return true;
    return false;
}

bool _VorCaeManager::writeJSON(_VorPart& part, VorEntityList* faults) {
    if (!_partHasCaeIds(part)) return true;
    if (!part.rangeLOD() || part.rangeLOD()->numChildren() == 0) return false;
    JtNode& finest = *part.rangeLOD()->firstChild();
    markFeatures(extendedCae);
    if (finest.propValue(JtString(caeResultsKey))) return true; // from an earlier file of this export

    std::vector<ShapeRecords> shapes = copyShapes(finest, part, ids);
    // Fills in what copyShapes leaves open in the records, so it has to run between copyShapes and
    // the writing of results.
    const std::array<bool, 2> haveIds = writeCaeIdsToVertexRecords(ids, part, shapes, faults);
    if (haveIds == std::array{false, false}) return true; // the faults say why
    ResultsWriter results(*this, shapes);
    const bool whole = results.write(haveIds);
    constexpr CaeReport invalid{"VorCADExporter::exportJt( )", VorFault::VorCAE_INVALID_RESULT_ARRAY_DATA};
    if (!results.ambiguousIds.empty())
        quill::report(faults, invalid,
                      "Several CAE arrays of one kind have other values for " +
                          std::to_string(results.ambiguousIds.size()) + " ids of part '" +
                          part.nameText().utf8() + "' in one step. Only the last ones are written.",
                      {}, &part);
    if (results.numLeftOut)
        quill::report(faults, invalid,
                      "The CAE results of a part have room for " + std::to_string(Jt::mostFields) +
                          " kinds of arrays and " + std::to_string(Jt::mostFieldSteps) +
                          " arrays in a file. " + std::to_string(results.numLeftOut) + " of part '" +
                          part.nameText().utf8() + "' are left out.",
                      {}, &part);
    // The document is stored even if write stopped early, so the sections collected so far are
    // kept; the result is false nevertheless.
    if (!storeDocument(finest, caeResultsKey, results.document) || !whole) return false;
    const bool anyLegend = std::ranges::any_of(steps, [](const auto& step) {
        return std::ranges::any_of(step->entries(),
                                   [](const auto& entry) { return !entry->legends.empty(); });
    });
    return !anyLegend ||
           storeDocument(finest, caeLegendKey, writeLegendDocument(*this, results.fields, faults));
}
