/*
 * Loads the CAE results that a part carries as a JSON document into the manager: ids from integer
 * fields on the mesh vertices, then results, steps and value arrays from the fields that the
 * document names by GUID. readJSON calls readDocuments, which runs a ResultsReader over the
 * section table and then hands its steps and arrays to the legend. Two things link the stages: the
 * claims in ShapeRecords, which pair an id with a vertex record, and the document's step numbers.
 * If the ids belong to other results, the documents are kept unread with the part, unless it has
 * unread ones already.
 */
#include <quill/cae/documents/Documents.h>

#include <quill/cae/model/Reports.h>
#include <quill/cae/model/UnitTable.h>
#include <quill/core/text/UnitNames.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/vertices/AuxFields.h>
#include <quill/tarn/graph/Shapes.h>

#include <algorithm>
#include <set>
#include <unordered_set>

using namespace quill;

namespace {

using Header = _VorCaeManager::Header;
using ArrayData = _VorCaeResultQuantityArray;
using FieldPtr = Jt::SharedPtr<Jt::AuxVertexField>;

constexpr CaeReport invalidData{caeImporter, VorFault::VorCAE_INVALID_DATA};

// Null when the shape has no mesh or its vertex records have no field with this GUID.
FieldPtr fieldNamed(const ShapeRecords& records, const VorString& guid) {
    FieldPtr field;
    if (records.mesh) findAuxFieldByGuidText(records.mesh->vtxRecPool().get(), core(guid), field);
    return field;
}

// SemanticUnits wins over Units. If its name is not known, the text of Units makes the unit, so an
// unknown name beside "rpm" gives a unit made from "rpm". Without SemanticUnits, Units has to name
// a length; other text is reported and leaves the default.
VorCaeUnits unitsOf(const JsonMembers& entry) {
    const std::optional<VorString> text = entry.text("Units");
    if (const JSONValue& name = entry["SemanticUnits"]; name.kind() == JSONValue::tString) {
        const VorCaeUnits::SemanticUnits unit = unitNamed(name.string());
        return unit == VorCaeUnits::Unknown && text ? VorCaeUnits(*text) : VorCaeUnits(unit);
    }
    if (!text) return {};
    if (int length = 0; parseUnitName(core(*text), length, false)) return unitOfLength(VorUnits(length));
    entry.report("Units");
    return {};
}

// Good for one document: owners, steps and taken arrays gather in the members and are not reset.
// The document has to outlive the reader, since _sections points into it.
class ResultsReader {
  public:
    ResultsReader(_VorCaeManager& manager, _VorPart& part, VorEntityList* faults)
        : _manager(manager), _part(part), _faults(faults) {
        // Without a level there is no front() to ask. _shapes then stays empty, and reading ends
        // at the identifiers with a report.
        if (part.polyShapes().empty()) return;
        // A shape that takes no ids is listed all the same, with a null mesh, so that
        // readIdentifiers can report it.
        for (VorEntity* entity : part.polyShapes().front()) {
            auto* shape = static_cast<VorShape*>(entity);
            _shapes.push_back(
                {shape, takesCaeIds(*shape) ? _VorShape::cast(shape)->topoMesh() : nullptr, {}, {}});
        }
    }

    /// Each section needs the one before it. False, and nothing has changed, when other results have the same
    /// numbers.
    bool read(const JSONArray& document) {
        // Copies, because takeSection writes to the manager before the identifiers show whose
        // results these are.
        const auto before = std::tuple(_manager.title, _manager.version, _manager.fileFormat);
        // Gathered before the first section is read, so their order in the document doesn't
        // matter, and hasOtherValues can look ahead to Steps and Results.
        for (const JSONValue& element : document) takeSection(JsonMembers(element, _reportData));
        for (const auto& [name, readSection] : sections) {
            const JSONArray& items = section(name);
            // An empty section counts as failed. The first failure ends the loop, but what came
            // before it stays: without Steps, the ids and results are kept and no values are read.
            if (items.size() && (this->*readSection)(items)) continue;
            // Set before the first id is registered, so these three values are all there is to
            // take back. The fields stay bound to the mesh, because the unread document still
            // refers to them by GUID.
            if (_meetsOthers) {
                std::tie(_manager.title, _manager.version, _manager.fileFormat) = before;
                return false;
            }
            _reportData(name);
            break;
        }
        unbindFields();
        return true;
    }

    ResultsRead results;

  private:
    // One element may give Version together with one of the others, but of FormatVersion, Title
    // and a section just the first in this order is taken.
    void takeSection(const JsonMembers& element) {
        if (element.has("Version"))
            if (const auto version = element.number("Version"))
                _manager.setSimulationVersion(truncated(*version));
        if (element.has("FormatVersion")) {
            const auto format = element.number("FormatVersion");
            // An empty optional equals neither number, so there is a value to take here.
            if (format == 1.0 || format == 2.0)
                _manager.fileFormat = *format;
            else if (format)
                element.report("FormatVersion");
        } else if (element.has("Title")) {
            if (const auto title = element.text("Title")) _manager.title = *title;
        } else {
            // A section that isn't an array is passed over, and then fails in read() like a
            // missing one. Of a section given twice, the last counts.
            const auto* found =
                std::ranges::find_if(sections, [&](auto& each) { return element.has(each.name); });
            if (found != std::end(sections) && element[found->name].kind() == JSONValue::tArray)
                _sections[found->name] = &element[found->name];
        }
    }

    const JSONArray& section(const char* name) const {
        const auto found = _sections.find(name);
        return itemsOf(found == _sections.end() ? _nothing : *found->second);
    }

    // Picks the shapes whose records have numbers, then has these turned into ids and claims.
    // False when there are none, or when the ids belong to other results; _meetsOthers tells the
    // two apart.
    bool readIdentifiers(const JSONArray& identifiers) {
        std::vector<ShapeRecords*> found;
        for (ShapeRecords& records : _shapes) {
            if (records.mesh && records.mesh->numVtxRecs() == 0) continue;
            const bool hasKeys = records.mesh && readKeys(identifiers, records);
            // The exporter has made it of precise geometry, beside shapes that it took from an older file.
            if (records.mesh && !hasKeys && _VorShape::cast(records.shape)->meshLevel(_part) >= 0) continue;
            const char* fault = !records.mesh ? "Invalid VorShape for Semantic CAE data."
                                : !hasKeys    ? "Missing Elemental and Nodal Semantic CAE AuxFields."
                                              : nullptr;
            if (fault)
                report(_faults, invalidData, fault, {}, &_part, records.shape);
            else
                found.push_back(&records);
        }
        // Done for all shapes before the first id is registered. Afterwards find() would return
        // the part's own ids, and its elements would pass for those of others.
        _meetsOthers = !_manager.ids.all().empty() && areOfOthers(found);
        if (_meetsOthers) return false;
        for (ShapeRecords* records : found) readCaeIdsFromVertexRecords(_manager.ids, *records, _faults);
        return !found.empty();
    }

    /// Parts of one simulation share nodes where they meet, with their values. An element has one shape.
    bool areOfOthers(const std::vector<ShapeRecords*>& shapes) const {
        for (ShapeRecords* records : shapes)
            for (unsigned record = 0; record < records->keys.size(); ++record) {
                const CaeKey key = records->keys[record];
                if (!key.hasElement() && !key.hasNode()) continue;
                // A known element number settles it, and so does a node number known at another
                // place. If node 7 lies at the same place in both, it gets a claim for now, so
                // that its values can be compared.
                _VorCaeId* const known = _manager.ids.find(key);
                if (known &&
                    (key.hasElement() || !isSamePlace(records->position(record), known->location.data())))
                    return true;
                if (known) records->claims.push_back({known, record});
            }
        const bool hasOthers = hasOtherValues(); // as of another load on the same mesh
        // These claims served the comparison. readCaeIdsFromVertexRecords adds its own, and the
        // shared nodes would be listed twice.
        for (ShapeRecords* records : shapes) records->claims.clear();
        return hasOthers;
    }

    // Whether a shared node has a value here that contradicts the manager's. Quantities or steps
    // that the manager doesn't know prove nothing, nor do nodes without values on either side. No
    // reporter is passed, since the fields are visited again, with one, when they are read.
    bool hasOtherValues() const {
        std::unordered_map<int, const FindableList<_VorCaeResultStep*>*> steps;
        for (const JSONValue& item : section("Steps")) {
            const JsonMembers entry(item);
            const VorString name = entry.text("Dataset Name").value_or(VorString());
            const VorString label = entry.text("Dataset Label").value_or(VorString());
            // The manager doesn't know the document's step numbers, so its steps are looked up by
            // name and label, and several may be alike.
            if (const auto number = entry.number("Step"))
                steps[truncated(*number)] = &_manager.steps.allOf(_VorCaeResultStep::keyOf(name, label));
        }
        bool hasOthers = false;
        std::size_t last = 0; // that matched, of steps with one name: all parts have them in one order
        forEachField(section("Results"), nullptr, [&](const StepOfField& field) {
            const Header* const header = _manager.headerLike(field.header);
            const auto known = steps.find(field.step);
            if (hasOthers || !header || known == steps.end()) return;
            const std::size_t components = header->components();
            // With `other` set, having values is enough; without it they have to equal those of
            // the field.
            const auto isKnownAs = [&](const ShapeRecords::Claim& claim, bool other) {
                const auto isIn = [&](const _VorCaeResultStep* step) {
                    return step->findArray(header->hash, [&](const ArrayData& each) {
                        const double* const values =
                            &each.header == header ? each.valuesOf(claim.id) : nullptr;
                        return values &&
                               (other || std::equal(values, values + components,
                                                    field.values + components * claim.record, isSameValue));
                    });
                };
                // Starts at the step that matched last and goes round once. With three alike and
                // last at 1, steps 1, 2 and 0 are tried; a miss leaves last at 4, which stands for
                // 1 again. The remainder also fits last to a list of another length.
                const auto& like = *known->second;
                for (std::size_t i = 0; i < like.size(); ++i, ++last)
                    if (isIn(like[last % like.size()])) return true;
                return false;
            };
            // If a node has 2.0 in one step and 3.0 in another of the same name, 3.0 here agrees
            // with the manager, while 4.0 makes these other results.
            hasOthers = std::ranges::any_of(field.records.claims, [&](const ShapeRecords::Claim& claim) {
                return hasValue(field.values + components * claim.record, components) &&
                       isKnownAs(claim, true) && !isKnownAs(claim, false);
            });
        });
        return hasOthers;
    }

    // Fills the keys from one integer field for each kind of identifier. One kind is enough; the
    // other number then stays as resize left it.
    bool readKeys(const JSONArray& identifiers, ShapeRecords& records) {
        records.keys.resize(records.mesh->numVtxRecs());
        std::set<const IdField*> found;
        for (const JSONValue& item : identifiers) {
            const VorString type = JsonMembers(item).text("Identifier Type").value_or(VorString());
            const IdField* which =
                std::ranges::find_if(idFields, [&](auto& each) { return type == each.type; });
            // Unknown types are passed over without a report, and so is whatever follows once each
            // kind has its field, duplicates included.
            if (which == std::end(idFields) || found.size() == std::size(idFields)) continue;
            if (found.contains(which)) {
                report(_faults, invalidData,
                       std::string("Duplicate ") + which->inMessages +
                           " Semantic CAE AuxField found. Skipping...",
                       {}, &_part, records.shape);
                continue;
            }
            const FieldPtr field =
                fieldNamed(records, JsonMembers(item, _reportData).text("GUID").value_or(VorString()));
            const std::int32_t* numbers = field ? field->ints(0) : nullptr;
            // The kind isn't marked as found, so a later identifier of the same type can still
            // supply the numbers.
            if (!numbers) continue;
            found.insert(which);
            for (CaeKey& key : records.keys) key.*which->number = *numbers++;
        }
        return !found.empty();
    }

    // Makes the results and notes the step numbers they ask for; readSteps links them once there
    // are steps. Having no children is fine if no subcase names a step and the document has some:
    // these then belong to no result.
    bool readSubcases(const JSONArray& subcases) {
        for (const JSONValue& item : subcases) {
            const JsonMembers subcase(item);
            const VorString name = subcase.text("Subcase Name").value_or(VorString());
            auto* result = static_cast<_VorCaeResult*>(_manager.createCaeResult(name));
            for (const JSONValue& step : itemsOf(subcase["Child Steps"])) {
                if (step.kind() != JSONValue::tNumber) continue;
                const int number = truncated(step.number());
                // Entered even when the result couldn't be made. An empty list tells readSteps to
                // drop the step, whereas a number that is not entered stands for a step without a
                // result.
                FindableList<_VorCaeResult*>& owners = _owners[number];
                if (!result) continue;
                // For the child steps 1, 2, 2 the second 2 is reported, and _children gets two
                // pairs.
                if (owners.contains(result)) {
                    report(_faults, {"VorCADImporter::import( ... )", VorFault::VorCAE_INVALID_DATA},
                           "Invalid definition for VorCaeResultStep: " + utf8(name), name, &_part);
                    continue;
                }
                owners.push_back(result);
                _children.emplace_back(result, number);
            }
        }
        return !_children.empty() || (_owners.empty() && section("Steps").size() > 0);
    }

    // Every part repeats all steps. Those that an earlier part brought are used again.
    bool readSteps(const JSONArray& steps) {
        std::unordered_set<const _VorCaeResultStep*> used; // by a result, or by this document
        for (const auto& result : _manager.results)
            used.insert(result->steps().begin(), result->steps().end());
        // Steps without a result, in the manager's order under name and label. Those of a result
        // must not be given to a step that has none.
        std::unordered_map<JtString, std::vector<_VorCaeResultStep*>> free; // of the manager's
        for (const auto& step : _manager.steps)
            if (!used.contains(step.get())) free[step->searchKey()].push_back(step.get());
        for (const JSONValue& item : steps) {
            const JsonMembers entry(item);
            const auto number = entry.number("Step");
            const VorString name = entry.text("Dataset Name").value_or(VorString());
            const VorString label = entry.text("Dataset Label").value_or(VorString());
            if (!number || name.isEmpty()) continue;
            _VorCaeResultStep* step = nullptr;
            // A number that no subcase claims takes the next free step alike. Two steps called
            // Load get the manager's first and second free Load; a third is made anew if there
            // were no more.
            if (const auto owners = _owners.find(truncated(*number)); owners == _owners.end()) {
                auto& known = free[_VorCaeResultStep::keyOf(name, label)];
                if (const auto next = std::ranges::find_if(
                        known, [&](const _VorCaeResultStep* each) { return !used.contains(each); });
                    next != known.end()) {
                    step = *next;
                    known.erase(known.begin(), next + 1);
                }
            } else {
                if (owners->second.empty()) continue; // only a result without a name has it
                // The first owner that has such a step already decides for all of them.
                for (const _VorCaeResult* owner : owners->second)
                    if (!step) step = owner->stepNamed(name, label);
            }
            if (!step) step = _manager.steps.make(name, label);
            used.insert(step);
            results.steps[truncated(*number)] = step;
        }
        // A result has an order of its own, which need not be the manager's.
        for (const auto& [result, number] : _children)
            if (const auto found = results.steps.find(number); found != results.steps.end())
                if (_VorCaeResultStep* step = found->second;
                    !result->stepNamed(step->ownName, step->ownLabel))
                    result->append(*step);
        return !results.steps.empty();
    }

    bool readResultEntries(const JSONArray& entries) {
        forEachField(entries, _reportArray, [this](const StepOfField& field) {
            if (ArrayData* array = arrayOf(field.step, field.guid, field.header))
                readValues(*array, field.records, field.values);
        });
        // Nothing is read after this section, so entries that brought no values don't make it
        // fail.
        return true;
    }

    /// The values of a field for one step, in one shape
    struct StepOfField {
        // The header and the GUID last no longer than the call, so a visitor must not keep
        // references to them.
        const Header& header;
        const std::string& guid;
        int step;
        const ShapeRecords& records;
        // Laid out record by record: with three components, record 4 has its values at 12, 13 and
        // 14.
        const double* values;
    };
    using FieldVisitor = std::function<void(const StepOfField&)>;

    // Serves both the comparison in hasOtherValues and the reading itself, so it must change
    // nothing. reportArray may be empty, hence the test before it is called.
    void forEachField(const JSONArray& entries, const JsonMembers::Report& reportArray,
                      const FieldVisitor& visit) const {
        for (const JSONValue& item : entries) {
            if (item.kind() != JSONValue::tObject) {
                if (reportArray) reportArray("Fields");
                continue;
            }
            const JsonMembers entry(item, reportArray);
            Header::Base base;
            base.units = unitsOf(entry);
            base.resultLocation = entry.word("Dataset Location", caeLocations);
            base.resultType = entry.text("Result Type").value_or(VorString());
            base.analysisType = entry.text("Analysis Type").value_or(VorString());
            // As a set, so that a parent step listed twice is visited once.
            std::set<int> steps;
            for (const double step : entry.numbers("Parent Steps")) steps.insert(truncated(step));
            for (const JSONValue& field : itemsOf(entry["Fields"]))
                if (field.kind() == JSONValue::tObject)
                    visitField(JsonMembers(field, reportArray), base, steps, visit);
        }
    }

    void visitField(const JsonMembers& entry, const Header::Base& base, const std::set<int>& steps,
                    const FieldVisitor& visit) const {
        const VorCaeManager::DimType dimType = entry.word("Data Characteristics", caeDimTypes);
        std::vector<VorString> descriptions = entry.texts("Description");
        // The header gets a bare pointer, so the list is brought to one description for each
        // component: for three components, a list of two gets an empty third, and a list of five
        // loses two.
        descriptions.resize(Header::componentsOf(dimType));
        const Header header(base, descriptions.data(), dimType);
        const std::optional<VorString> guid = entry.text("GUID");
        if (!guid || !dimType) return;
        for (const ShapeRecords& records : _shapes) {
            const FieldPtr field = fieldNamed(records, *guid);
            if (!field || field->numRecords() == 0) continue;
            // Values are located by the header's component count. If a field of one component were
            // read as one of three, record 4 would be looked for at 12 instead of 4.
            if (std::size_t(field->numComponents()) != header.components()) {
                entry.report("Data Characteristics");
                continue;
            }
            // The document's step number is also the one under which the field has its values. A
            // step that the field lacks is reported, and the others go on.
            for (const int step : steps)
                if (const double* values = field->doubles(unsigned(step)))
                    visit({header, utf8(*guid), step, records, values});
                else
                    entry.report("Parent Steps");
        }
    }

    // One array for each step and GUID. The first shape with the field finds or makes it, and
    // later shapes get it from results.arrays, also when it is null, so a failure isn't tried
    // again.
    ArrayData* arrayOf(int number, const std::string& guid, const Header& header) {
        const auto step = results.steps.find(number);
        if (step == results.steps.end()) return nullptr;
        const auto [known, isNew] = results.arrays.try_emplace({step->second, guid}, nullptr);
        ArrayData*& array = known->second;
        if (!isNew) return array;
        // An array with the same header is used again unless a field of this document has taken
        // it, so two fields with equal headers in one step keep separate arrays.
        if (const Header* shared = _manager.headerLike(header)) // as an earlier part left it
            array = step->second->findArray(shared->hash, [&](const ArrayData& each) {
                return &each.header == shared && !_taken.contains(&each);
            });
        if (!array && (array = _manager.createArray(header))) step->second->addResultQuantityArray(array);
        if (!array) return nullptr;
        array->header.wasInFile = true;
        _taken.insert(array);
        return array;
    }

    // An id stands at several records as a rule; the first with values counts.
    static void readValues(ArrayData& array, const ShapeRecords& records, const double* values) {
        const std::size_t components = array.header.components();
        for (const auto& [id, record] : records.claims) {
            const double* own = values + components * record;
            if (hasValue(own, components)) array.add(*id, own);
        }
    }
    // One component that is set is enough; the values are then passed on whole, with the unset
    // ones among them.
    static bool hasValue(const double* values, std::size_t components) {
        return std::any_of(values, values + components, [](double v) { return v != noCaeValue; });
    }

    // Also those that couldn't be used: without the document they would go nameless into every later file.
    void unbindFields() {
        // A field is found just where there is a mesh, so the mesh needs no test of its own.
        const auto unbind = [this](const JSONArray& entries) {
            for (const JSONValue& entry : entries)
                if (const auto guid = JsonMembers(entry).text("GUID"))
                    for (const ShapeRecords& records : _shapes)
                        if (const FieldPtr field = fieldNamed(records, *guid))
                            unbindAuxField(records.mesh->vtxRecPool().get(), field.get());
        };
        // Has to follow the last section, since the ids and values are read from these fields.
        unbind(section("Identifiers"));
        for (const JSONValue& entry : section("Results")) unbind(itemsOf(JsonMembers(entry)["Fields"]));
    }

    // The closure keeps `this` and the bare pointer ofWhat, so the reader must stay where it was
    // made, and ofWhat has to last as long. For the key GUID, _reportData tells: Invalid or
    // Missing "GUID" for Semantic CAE Data.
    JsonMembers::Report reporter(VorFault::FaultCode code, const char* ofWhat) {
        return [this, code, ofWhat](const char* key) {
            report(_faults, {caeImporter, code}, "Invalid or Missing \"" + std::string(key) + "\"" + ofWhat,
                   key, &_part);
        };
    }

    struct Section {
        const char* name;
        bool (ResultsReader::*read)(const JSONArray&);
    };
    // In the order of reading. Each reader relies on what those before it have filled: the claims,
    // then _owners and _children, then results.steps.
    static constexpr Section sections[] = {{"Identifiers", &ResultsReader::readIdentifiers},
                                           {"Subcases", &ResultsReader::readSubcases},
                                           {"Steps", &ResultsReader::readSteps},
                                           {"Results", &ResultsReader::readResultEntries}};

    _VorCaeManager& _manager;
    _VorPart& _part;
    VorEntityList* const _faults;
    const JsonMembers::Report _reportData =
        reporter(VorFault::VorCAE_INVALID_DATA, " for Semantic CAE Data.");
    const JsonMembers::Report _reportArray =
        reporter(VorFault::VorCAE_INVALID_RESULT_ARRAY_DATA, " for VorCaeResultQuantityArray.");
    std::vector<ShapeRecords> _shapes;
    bool _meetsOthers = false; ///< results with the same ids that aren't the part's
    const JSONValue _nothing;
    // The keys are views of the names in `sections`, and the values point into the document.
    std::map<std::string_view, const JSONValue*> _sections;
    std::vector<std::pair<_VorCaeResult*, int>> _children; // each result with the numbers of its steps
    std::unordered_map<int, FindableList<_VorCaeResult*>> _owners; // the same by those numbers
    std::unordered_set<const ArrayData*> _taken;                   // by a field of this document
};

// False when the ids belong to other results; the legend is then not read either. Without a
// results document a legend is ignored.
bool readDocuments(_VorCaeManager& manager, const JtNode& node, _VorPart& part, VorEntityList* faults) {
    // Declared before the reader, which points into the first of them, and so destroyed after it.
    JSONValue resultsDocument, legendDocument;
    if (!loadDocument(node, caeResultsKey, resultsDocument)) return true;
    ResultsReader reader(manager, part, faults);
    // A document that isn't an array is passed over, and the legend is read with empty results.
    if (resultsDocument.kind() == JSONValue::tArray && !reader.read(resultsDocument.array())) return false;
    if (loadDocument(node, caeLegendKey, legendDocument))
        readLegendDocument(manager, legendDocument, reader.results, faults);
    return true;
}

} // namespace

void _VorCaeManager::keepUnread(const JtNode& node, _VorPart& part) {
    for (const char* name : {caeResultsKey, caeLegendKey}) {
        const auto key = Jt::make<JtStringPropAtom>(name);
        part.addPendingProperty(key.get(), node.propValue(key).get());
    }
}

void _VorCaeManager::readJSON(const JtNode& node, _VorPart& part, VorEntityList* faults) {
    if (readDocuments(*this, node, part, faults)) return;
    // Asked before keepUnread, which adds to the same list. A second set of documents would come
    // under the same keys as the first, so it isn't kept.
    const bool isFirst = part.pendingProperties().empty(); // or another file was loaded into the part
    if (isFirst) keepUnread(node, part);
    quill::report(faults, {caeImporter, VorFault::VorCAE_CREATE_ID_EXISTS_FAULT},
                  "Other results have the ids of those of part '" + part.nameText().utf8() +
                      (isFirst ? "'. These stay unread, and go into the next file of the part as they came."
                               : "', which has unread results already. These are left out."),
                  {}, &part);
}
