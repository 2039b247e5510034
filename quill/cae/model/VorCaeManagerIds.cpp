/*
 * Registers CAE ids for nodes, for elements and for the nodes of elements, and looks them up again
 * by number. The createCaeIds overloads lead into three helpers, which note the arguments in the
 * journal and run one Creation through the create template. A Creation first checks the arguments
 * as a whole, and if they pass it walks the entries, skipping and reporting bad ones singly. New
 * keys go into the id table of the _VorCaeManager instance, which is also asked for duplicates
 * before each registration. One skipped entry makes the call fail, yet the ids made by then are
 * still given to the caller.
 */
#include <quill/cae/model/ManagerCalls.h>

#include <quill/cae/model/Reports.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Give.h>
#include <quill/journal/Rows.h>
#include <quill/shapes/VorLineStripSet.h>
#include <quill/shapes/VorPointSet.h>
#include <quill/shapes/VorTriStripSet.h>

#include <string>

using namespace quill;

namespace {

using std::to_string;

// Heads the faults raised through Creation::fail. A key that is already in use gets a fault code
// of its own in isTaken.
constexpr CaeReport invalid{"VorCaeManager::createCaeIds( )", VorFault::VorINVALID_PARAM_FAULT};
const std::string skipping = "\nSkipping...", specified = " specified for VorCaeId";

// Serves both Creation and registerCaeId. Wording and fault context follow the numbers the key
// carries: {5, 7} is reported as a combination with 5 and 7 as context, a key with node 7 alone
// gives 7, and a key with element 5 alone gives 5.
bool isTaken(CaeKey key, VorEntityList* faults) {
    _VorCaeId* other = _VorCaeManager::instance()->ids.find(key);
    if (!other) return false;
    const bool both = key.hasElement() && key.hasNode();
    report(faults, {"VorCaeManager::createCaeIds()", VorFault::VorCAE_CREATE_ID_EXISTS_FAULT},
           "A VorCaeId matching the provided " +
               numbersOf(key, "element id ", both ? " and node id " : "node id ") +
               (both ? " combination" : "") + " already exists.  Skipping...\n",
           both ? FaultContext(key.element, key.node) : FaultContext(key.hasNode() ? key.node : key.element),
           other);
    return true;
}

/// Elements as a call names them: primitives of a set by their indices, or the groups of a list in turn.
struct Elements {
    Elements(int* ids, int count, VorPointSet* set, int* indices)
        : ids(ids), count(count), source(set), indices(indices), parameter("pS"),
          declared(VorPointSet::className), name("PS") {}
    Elements(int* ids, int count, VorLineStripSet* set, int* indices)
        : ids(ids), count(count), source(set), indices(indices), parameter("lSS"),
          declared(VorLineStripSet::className), name("LSS") {}
    // Groups are taken by their position in the list, so indices stays null here and areGroups
    // tells the later steps not to ask for it.
    Elements(int* ids, int count, VorEntityList* groups)
        : ids(ids), count(count), source(groups), areGroups(true), parameter("tessGroups"),
          declared(VorEntityList::className), name("TessGroups") {}

    // Called at the place where the source stands among the public parameters, so that the journal
    // keeps their order.
    void noteSource(Call& call) const {
        call.in(parameter, source, declared);
        if (!areGroups) call.array("indices", count, indices);
    }

    int* ids;
    int count;
    // Kept as the common base. Creation::addElement casts it back by areGroups alone, to
    // VorEntityList if set and to VorShape otherwise, so the two members must agree.
    VorEntity* source;
    int* indices = nullptr;
    bool areGroups = false;
    const char *parameter, *declared, *name; // of the source: in the journal, and in messages
};

/// For each element its nodes
struct ElementNodes {
    // One row for each element: ids[i] holds counts[i] node ids.
    int** ids;
    // Row i is flat, with three floats for each node, so node j of element i starts at
    // locations[i] + 3 * j. With four nodes the row has twelve floats.
    float** locations;
    int* counts;
};

/// One call of createCaeIds. Every step that passes something by reports it.
class Creation {
  public:
    explicit Creation(VorEntityList* faults) : _faults(faults) {}

    // The checks of the arguments do not stop one another, so a call with several bad ones reports
    // each of them before begin refuses to go on.
    void makeNodes(int* ids, int count, float** locations, VorShape* shape) {
        // The kind of shape is judged before its content, and a null shape falls through to the
        // second branch. That way a shape yields one fault at most.
        if (shape && !takesCaeIds(*shape))
            fail("Invalid type (" + utf8(shape->typeIDName()) + ") of input parameter: Shape", "Shape",
                 shape);
        else if (!shape || shape->numOfSets() < 1)
            fail("NULL / Empty input parameter: Shape", "Shape", shape);
        need(ids, "NULL input ", "NodeIds");
        need(count >= 1, "NULL input ", "NumNodeIds");
        need(locations, "NULL input ", "NodeLocations");
        if (!begin()) return;
        // Number, location and duplicate are tested in this order, and the first failure ends the
        // entry. Because add registers at once, a number repeated within the same call is caught
        // too: for ids {4, 4} the second 4 is reported as existing.
        for (int i = 0; i < count; ++i) {
            const CaeKey key{.node = ids[i]};
            if (!key.hasNode())
                failNumber("node", " at index: ", i, "NodeIds");
            else if (hasLocation(key, locations[i]) && isFree(key))
                add(key, locations[i], {shape, {}, {}});
        }
    }

    // Handles elements alone if nodes is null, otherwise one id for each pair of element and node.
    void makeElements(const Elements& elements, const ElementNodes* nodes) {
        // The chain stops at the first missing array, so one fault at most comes from these three.
        if (nodes && need(nodes->ids, "NULL input ", "NodeIds") &&
            need(nodes->counts, "NULL input ", "NumNodeIds"))
            need(nodes->locations, "NULL input ", "NodeLocations");
        const char* const missing = "NULL / empty input parameter: ";
        need(elements.ids, missing, "ElementIds");
        need(elements.count >= 1, missing, "NumElementIds");
        // Groups need no indices. For sets, missing indices are reported in place of a missing
        // source, not along with it.
        if (need(elements.areGroups || elements.indices, missing, "Indices"))
            need(elements.source, missing, elements.name);
        if (!begin()) return;
        for (int i = 0; i < elements.count; ++i) {
            const int element = elements.ids[i];
            // Tested first, because the count bounds the loop in makeNodesOf. A count of 0 is
            // accepted and simply makes no id for that element.
            if (nodes && nodes->counts[i] < 0)
                fail("Invalid NumNodeIds value for element id: " + to_string(element) + specified + skipping,
                     "NumNodeIds");
            else if (element == noCaeNumber)
                failNumber("element", " at index: ", i, "ElementIds");
            else if (nodes)
                makeNodesOf(elements, i, *nodes);
            else
                addElement({.element = element}, nullptr, elements, i);
        }
    }

    bool succeeded() const { return _succeeded; }
    VorEntityList* handOut() { return _made.handOut(); }

  private:
    // Makes the ids for the nodes of element i. The location row is tested for null before the
    // offset is added, since row + 3 * j would no longer compare as null for j above 0.
    void makeNodesOf(const Elements& elements, int i, const ElementNodes& nodes) {
        const int element = elements.ids[i];
        for (int j = 0; j < nodes.counts[i]; ++j) {
            // The row may be null, so it is read only after a test. The substitute number merely
            // fills the key, as the null row is reported right below.
            const CaeKey key{element, nodes.ids[i] ? nodes.ids[i][j] : noCaeNumber};
            if (!nodes.ids[i])
                fail("NULL node id for element id: " + to_string(element) + " at index: " + to_string(i) +
                         specified + skipping,
                     "NodeIds");
            else if (!key.hasNode())
                failNumber("node", " for element id: ", element, "NodeIds");
            else if (hasLocation(key, nodes.locations[i]))
                addElement(key, nodes.locations[i] + 3 * std::size_t(j), elements, i);
        }
    }

    // The source depends on i and not on the node, so the ids for all nodes of an element refer to
    // the same primitive or group. For an id of an element alone, location is null.
    void addElement(CaeKey key, const float* location, const Elements& elements, int i) {
        // Comes before the source is examined, so a taken key brings the duplicate fault and no
        // second one about its index.
        if (!isFree(key)) return;
        const int index = elements.areGroups ? i : elements.indices[i];
        // Assumes failure: the text stays unless a branch below finds a usable source and sets it
        // to null.
        const char* fault = "Invalid index into ";
        CaeSource source;
        if (elements.areGroups) {
            const _VorEntityList& list = items(*static_cast<VorEntityList*>(elements.source));
            // A list shorter than the element ids, or an entry of another type, leaves the group
            // null and thereby keeps the index fault.
            source.group = i < list.size() ? dynamic_cast<VorTessGroup*>(list[i]) : nullptr;
            VorTriStripSet* set = nullptr;
            // A group that answers but has no strip set gets a more exact message than a bad
            // index.
            if (source.group && source.group->getTriStripSet(set))
                fault = set ? nullptr : "No VorTriStripSet associated with VorTessGroup ";
        } else if (auto* set = static_cast<VorShape*>(elements.source);
                   index >= 0 && index < set->numOfSets()) {
            // Reached for indices from 0 to numOfSets() - 1: with four sets, 3 is taken, while 4
            // and -1 keep the fault.
            source.shape = set;
            source.prims.push_back(unsigned(index));
            fault = nullptr;
        }
        if (!fault) return add(key, location, std::move(source));
        fail(fault + utf8(elements.source->typeIDName()) + ": " + to_string(index) + specified +
                 numbers(key) + skipping,
             elements.areGroups ? "TessGroups" : "Indices", elements.source);
    }

    // Needs the list that begin creates. The list receives the very entity that the table
    // registered, not a copy.
    void add(CaeKey key, const float* location, CaeSource source) {
        _made->append(&_VorCaeManager::instance()->ids.add(key, location, std::move(source)));
    }

    // Stands between the checks and the loop: it creates the list only while no check has failed,
    // and a false result must end the method, since add dereferences the list.
    bool begin() {
        if (_succeeded) _made = new _VorEntityList;
        return _succeeded;
    }
    // Returns its condition so that checks can be chained. The name serves both as the end of the
    // message and as the fault's context.
    bool need(bool given, const char* otherwise, const char* name) {
        if (!given) fail(std::string(otherwise) + name, name);
        return given;
    }
    bool hasLocation(CaeKey key, const float* location) {
        if (!location)
            fail("Invalid node location specified for VorCaeId with" + numbers(key) + skipping,
                 "NodeLocations");
        return location;
    }
    // Lowers the flag itself instead of calling fail, because isTaken has already reported the
    // duplicate.
    bool isFree(CaeKey key) {
        const bool taken = isTaken(key, _faults);
        _succeeded &= !taken;
        return !taken;
    }

    static std::string numbers(CaeKey key) { return numbersOf(key, " element id: ", " node id: "); }
    // The number printed last is a position or an element id, as the text in where says. The bad
    // id itself can only be noCaeNumber, so it need not be passed.
    void failNumber(const std::string& kind, const char* where, int number, const char* context) {
        fail("Invalid " + kind + " id: " + to_string(noCaeNumber) + where + to_string(number) + specified +
                 skipping,
             context);
    }
    // Marks the call as failed without stopping it; whether to go on is left to the calling step.
    void fail(const std::string& text, const char* context, VorEntity* entity = nullptr) {
        report(_faults, invalid, text, context, entity);
        _succeeded = false;
    }

    VorEntityList* const _faults;
    // Unset until begin succeeds.
    VorEntityPtr<_VorEntityList> _made;
    // Goes from true to false and never back, so one skipped entry decides the status of the whole
    // call.
    bool _succeeded = true;
};

/// What all twelve end in
template <class Work> int create(Call& call, VorEntityList** faultsOut, VorEntityList*& caeIds, Work&& work) {
    if (call) {
        // A null faultsOut means that the overload has no such parameter. Both outputs are noted
        // even for failed calls, because those can still carry faults and part of the ids.
        if (faultsOut) call.out("faults", *faultsOut, {.evenOnFailure = true});
        call.out("caeIds", caeIds, {.evenOnFailure = true});
    }
    bool succeeded;
    {
        // Declared before the Creation, which keeps the pointer taken from it and so must go
        // first. The flag is copied out because both end with this block, before the status is
        // given.
        const CallFaults faults(faultsOut);
        Creation creation(faults);
        work(creation);
        caeIds = creation.handOut();
        succeeded = creation.succeeded();
    }
    return call.status(succeeded);
}

int createNodalCaeIds(const VorCaeManager* manager, int* ids, int count, float** locations, VorShape* shape,
                      VorEntityList** faults, VorEntityList*& caeIds) {
    Call call(manager, VorCaeManager::className, "createCaeIds");
    // The descriptions are built only if the call tests true, before any argument has been
    // checked.
    if (call) {
        call.array("nodeIds", count, ids);
        call.in("numNodeIds", count);
        call.in("nodeLocations", describeMatrix(count, 3, locations));
        call.in("shape", shape);
    }
    return create(call, faults, caeIds,
                  [&](Creation& made) { made.makeNodes(ids, count, locations, shape); });
}

int createElementCaeIds(const VorCaeManager* manager, const Elements& elements, VorEntityList** faults,
                        VorEntityList*& caeIds) {
    Call call(manager, VorCaeManager::className, "createCaeIds");
    if (call) {
        call.array("elementIds", elements.count, elements.ids);
        call.in("numElementIds", elements.count);
        elements.noteSource(call);
    }
    return create(call, faults, caeIds, [&](Creation& made) { made.makeElements(elements, nullptr); });
}

// The source is noted ahead of the element count here, unlike in createElementCaeIds, because the
// public overloads with nodes order their parameters so.
int createElementNodalCaeIds(const VorCaeManager* manager, const Elements& elements,
                             const ElementNodes& nodes, VorEntityList** faults, VorEntityList*& caeIds) {
    Call call(manager, VorCaeManager::className, "createCaeIds");
    if (call) {
        call.array("elementIds", elements.count, elements.ids);
        elements.noteSource(call);
        call.in("numElementIds", elements.count);
        call.in("nodeIds", describeRows(elements.count, nodes.counts, 1, nodes.ids));
        // Three values for each node instead of one, matching the layout that makeNodesOf reads.
        call.in("nodeLocations", describeRows(elements.count, nodes.counts, 3, nodes.locations));
        call.array("numNodeIds", elements.count, nodes.counts);
    }
    return create(call, faults, caeIds, [&](Creation& made) { made.makeElements(elements, &nodes); });
}

} // namespace

// Registers a single key outside a createCaeIds call. Apart from duplicates nothing is checked, so
// the numbers, the location and the source must already be valid. Returns null if the key is
// taken.
_VorCaeId* quill::registerCaeId(CaeKey key, const float* location, CaeSource source, VorEntityList* faults) {
    return isTaken(key, faults) ? nullptr
                                : &_VorCaeManager::instance()->ids.add(key, location, std::move(source));
}

int VorCaeManager::createCaeIds(int* nodeIds, int numNodeIds, float** nodeLocations, VorShape* shape,
                                VorEntityList*& faults, VorEntityList*& caeIds) {
    return createNodalCaeIds(this, nodeIds, numNodeIds, nodeLocations, shape, &faults, caeIds);
}
int VorCaeManager::createCaeIds(int* nodeIds, int numNodeIds, float** nodeLocations, VorShape* shape,
                                VorEntityList*& caeIds) {
    return createNodalCaeIds(this, nodeIds, numNodeIds, nodeLocations, shape, nullptr, caeIds);
}

int VorCaeManager::createCaeIds(int* elementIds, int numElementIds, VorPointSet* pS, int* indices,
                                VorEntityList*& faults, VorEntityList*& caeIds) {
    return createElementCaeIds(this, {elementIds, numElementIds, pS, indices}, &faults, caeIds);
}
int VorCaeManager::createCaeIds(int* elementIds, int numElementIds, VorPointSet* pS, int* indices,
                                VorEntityList*& caeIds) {
    return createElementCaeIds(this, {elementIds, numElementIds, pS, indices}, nullptr, caeIds);
}
int VorCaeManager::createCaeIds(int* elementIds, int numElementIds, VorLineStripSet* lSS, int* indices,
                                VorEntityList*& faults, VorEntityList*& caeIds) {
    return createElementCaeIds(this, {elementIds, numElementIds, lSS, indices}, &faults, caeIds);
}
int VorCaeManager::createCaeIds(int* elementIds, int numElementIds, VorLineStripSet* lSS, int* indices,
                                VorEntityList*& caeIds) {
    return createElementCaeIds(this, {elementIds, numElementIds, lSS, indices}, nullptr, caeIds);
}
// Without indices the braces select the constructor for groups, which sets areGroups.
int VorCaeManager::createCaeIds(int* elementIds, int numElementIds, VorEntityList* tessGroups,
                                VorEntityList*& faults, VorEntityList*& caeIds) {
    return createElementCaeIds(this, {elementIds, numElementIds, tessGroups}, &faults, caeIds);
}
int VorCaeManager::createCaeIds(int* elementIds, int numElementIds, VorEntityList* tessGroups,
                                VorEntityList*& caeIds) {
    return createElementCaeIds(this, {elementIds, numElementIds, tessGroups}, nullptr, caeIds);
}

int VorCaeManager::createCaeIds(int* elementIds, VorLineStripSet* lSS, int* indices, int numElementIds,
                                int** nodeIds, float** nodeLocations, int* numNodeIds, VorEntityList*& faults,
                                VorEntityList*& caeIds) {
    return createElementNodalCaeIds(this, {elementIds, numElementIds, lSS, indices},
                                    {nodeIds, nodeLocations, numNodeIds}, &faults, caeIds);
}
int VorCaeManager::createCaeIds(int* elementIds, VorLineStripSet* lSS, int* indices, int numElementIds,
                                int** nodeIds, float** nodeLocations, int* numNodeIds,
                                VorEntityList*& caeIds) {
    return createElementNodalCaeIds(this, {elementIds, numElementIds, lSS, indices},
                                    {nodeIds, nodeLocations, numNodeIds}, nullptr, caeIds);
}
int VorCaeManager::createCaeIds(int* elementIds, VorEntityList* tessGroups, int numElementIds, int** nodeIds,
                                float** nodeLocations, int* numNodeIds, VorEntityList*& faults,
                                VorEntityList*& caeIds) {
    return createElementNodalCaeIds(this, {elementIds, numElementIds, tessGroups},
                                    {nodeIds, nodeLocations, numNodeIds}, &faults, caeIds);
}
int VorCaeManager::createCaeIds(int* elementIds, VorEntityList* tessGroups, int numElementIds, int** nodeIds,
                                float** nodeLocations, int* numNodeIds, VorEntityList*& caeIds) {
    return createElementNodalCaeIds(this, {elementIds, numElementIds, tessGroups},
                                    {nodeIds, nodeLocations, numNodeIds}, nullptr, caeIds);
}

int VorCaeManager::caeId(int id, VorCaeId::VorCaeIdType type, VorCaeId*& caeId) const {
    Call call(this, className, "caeId");
    if (call) call.in("id", id), call.in("type", type), call.out("caeId", caeId);
    // The number fills one half of the key and noCaeNumber the other: a nodal 12 asks for
    // {noCaeNumber, 12}, not for node 12 of some element. The name needs this-> because the
    // parameter caeId hides the method.
    if (type == VorCaeId::VorCAE_TYPE_NODAL) return call.status(this->caeId(noCaeNumber, id, caeId));
    if (type == VorCaeId::VorCAE_TYPE_ELEMENTAL) return call.status(this->caeId(id, noCaeNumber, caeId));
    caeId = nullptr;
    post(VorInfo::VorWARN, "VorCaeManager::caeId( int, VorCaeId::VorCaeIdType, VorCaeId*& )", lineEnd,
         "Unsupport value of: 'Type'", lineEnd);
    return call.status(0);
}

int VorCaeManager::caeId(int elementId, int nodeId, VorCaeId*& caeId) const {
    Call call(this, className, "caeId");
    if (call) call.in("elementId", elementId), call.in("nodeId", nodeId), call.out("caeId", caeId);
    // A miss also overwrites the caller's pointer, with null.
    caeId = own(this).ids.find({elementId, nodeId});
    return call.status(caeId != nullptr);
}

int VorCaeManager::caeIds(VorEntityList*& caeIds) const {
    Call call(this, className, "caeIds");
    return give(std::move(call), "caeIds", caeIds, handOutList(own(this).ids.all()));
}
