/*
 * Rebuilds nodes, attributes and atoms from the columns of a structure segment and hangs them
 * below a holder. Steps does the work: its constructor compares the sizes of the columns,
 * makeObjects() makes the objects, and joinObjects() links them by their numbers. Jobs are groups
 * of 4096 objects, and Stretches keeps where the list entries of each group begin, so that groups
 * need not wait for each other. ObjectReader serves the fields of single objects and puts lights
 * aside, since the attribute a number names may not be made yet.
 */
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/ObjectTable.h>

#include <deque>
#include <numeric>

// A graph is read in three steps, each shared among the threads: the columns are unpacked; the objects are
// made, while the lists that join them are checked and counted; and the objects are joined. Nothing in a file
// can make the last step fail.

namespace Jt {
namespace {

using Numbers = std::span<const std::uint32_t>;

/// Each object has so many entries of a list, one object after the other.
class Stretches {
  public:
    Array<std::uint32_t> counts;

    /// Answers where the last one ends.
    std::uint64_t measure(std::size_t objects, std::uint64_t start = 0) {
        if (counts.size() != objects) corrupt();
        for (std::size_t group = 0; group < groupsOf(objects); ++group) {
            _starts.push_back(start);
            // The sum has the type of `start`, so counts of 32 bits can't wrap it round and match
            // the length of a list by chance.
            start = std::accumulate(&counts[firstOf(group)], counts.data() + endOf(group, objects), start);
        }
        return start;
    }

    /// Goes through the objects of one group.
    class Walk {
      public:
        // Needs measure() first. next() must then be called once for each object of the group in
        // turn, even if its stretch is empty, or the later stretches shift.
        Walk(const Stretches& all, std::size_t group)
            : _count(&all.counts[firstOf(group)]), _at(all._starts[group]) {}
        /// The stretch of the next object.
        Numbers next(const Array<std::uint32_t>& list) {
            const Numbers numbers(list.data() + _at, *_count++);
            _at += numbers.size();
            return numbers;
        }

      private:
        const std::uint32_t* _count;
        std::size_t _at;
    };

  private:
    std::vector<std::uint64_t> _starts; // of each group
};

} // namespace

class GraphReader::Steps {
  public:
    Steps(GraphReader& graph, SegmentReader& segment, const SharedPtr<JtNode::Home>& home);

    void makeObjects();
    // Comes after makeObjects(), whose counts and checks it relies on.
    void joinObjects(JtNode& holder);

  private:
    using Columns = StructureColumns;
    using Walk = Stretches::Walk;

    void checkGraph();
    void findParents();
    void countAttributes();
    void countAtoms();
    void makeNodes(std::size_t group, ObjectBlocks& blocks);
    void makeAttributes(std::size_t group, ObjectBlocks& blocks);
    void makeAtoms(std::size_t group, ObjectBlocks& blocks);
    void fillLightSets();
    void joinNodes(std::size_t group, JtNode& holder);
    void joinAttributes(std::size_t group);
    void addProps(JtPropBase& holder, Walk& props) const;

    GraphReader& _graph;
    const SharedPtr<JtNode::Home>& _home;
    ObjectTable<JtNode> _nodes;
    ObjectTable<JtAttribute> _attributes;
    ObjectTable<JtPropAtom> _atoms;
    // `_parentsOf` is not read from the file; findParents() derives it from the children.
    Stretches _childrenOf, _parentsOf, _attributesOf, _propsOfNodes, _propsOfAttributes;
    Array<std::uint32_t> _children, _parents, _attributeNumbers, _propKeys, _propValues, _marks, _atomStates;
    Array<float> _bounds;
    Array<std::uint8_t> _flags;
    bool _attributesHaveProps = false;
};

GraphReader::Steps::Steps(GraphReader& graph, SegmentReader& segment, const SharedPtr<JtNode::Home>& home)
    : _graph(graph), _home(home),
      _nodes(nodeKinds(), segment, Columns::NODE_KINDS, Columns::NODE_POSITIONS, Columns::NODE_FIELDS),
      _attributes(attributeKinds(), segment, Columns::ATTRIBUTE_KINDS, Columns::ATTRIBUTE_POSITIONS,
                  Columns::ATTRIBUTE_FIELDS),
      _atoms(atomKinds(), segment, Columns::ATOM_KINDS, Columns::ATOM_POSITIONS, Columns::ATOM_FIELDS) {
    segment.want(Columns::BOUNDS, _bounds, 7);
    segment.want(Columns::CHILD_COUNTS, _childrenOf.counts, 1);
    segment.want(Columns::CHILDREN, _children, 1);
    segment.want(Columns::ATTRIBUTE_COUNTS, _attributesOf.counts, 1);
    segment.want(Columns::ATTRIBUTES, _attributeNumbers, 1);
    segment.want(Columns::NODE_PROP_COUNTS, _propsOfNodes.counts, 1);
    segment.want(Columns::ATTRIBUTE_FLAGS, _flags, 1);
    segment.want(Columns::ATTRIBUTE_MARKS, _marks, 3);
    segment.want(Columns::ATTRIBUTE_PROP_COUNTS, _propsOfAttributes.counts, 1);
    segment.want(Columns::PROP_KEYS, _propKeys, 1);
    segment.want(Columns::PROP_VALUES, _propValues, 1);
    segment.want(Columns::ATOM_STATES, _atomStates, 1);
    segment.unpack();

    const std::size_t nodes = _nodes.size(), attributes = _attributes.size(), atoms = _atoms.size();
    // Later steps index these columns by object without looking at their sizes: 10 nodes need
    // exactly 70 bounds. The other columns of counts are compared in measure(). Node 0 is the
    // root, so there must be at least one.
    if (nodes == 0 || _childrenOf.counts.size() != nodes || _bounds.size() != nodes * 7 ||
        _flags.size() != attributes || _marks.size() != attributes * 3 || _atomStates.size() != atoms)
        corrupt();
    // The estimate is announced before the tables are prepared. For 1000 nodes, 500 attributes and
    // 2000 atoms it is 1500 * 320 + 2000 * 96 = 672000 bytes.
    segment.allow(memoryOf(nodes, attributes, atoms));
    _nodes.prepare();
    _attributes.prepare();
    _atoms.prepare();
}

// --- the lists

void GraphReader::Steps::checkGraph() {
    if (!isSoundGraph(_childrenOf.counts, _children)) corrupt();
}

// The parents of each node stand in the order of their numbers.
void GraphReader::Steps::findParents() {
    if (_childrenOf.measure(_nodes.size()) != _children.size()) corrupt();
    _parentsOf.counts = _nodes.countUses({_children});
    _parentsOf.measure(_nodes.size());
    Array<std::uint32_t> next(_nodes.size());
    // `next` holds the place where the next parent of each node goes. If node 0 has the children 1
    // and 2, and node 1 has the child 2, the parent counts are 0, 1, 2 and the places start at 0,
    // 0, 1. The loop then leaves 0, 0, 1 in `_parents`: node 1 has parent 0, and node 2 has
    // parents 0 and 1.
    std::exclusive_scan(_parentsOf.counts.begin(), _parentsOf.counts.end(), next.begin(), 0u);
    _parents.resize(_children.size());
    const std::uint32_t* child = _children.data();
    for (std::uint32_t parent = 0; parent < _nodes.size(); ++parent)
        for (const std::uint32_t* end = child + _childrenOf.counts[parent]; child != end; ++child)
            _parents[next[*child]++] = parent;
}

void GraphReader::Steps::countAttributes() {
    if (_attributesOf.measure(_nodes.size()) != _attributeNumbers.size()) corrupt();
    _attributes.countUses({_attributeNumbers});
}

void GraphReader::Steps::countAtoms() {
    // The pairs of attributes follow those of the nodes in the same two columns. If nodes have 5
    // pairs and attributes 3, the attributes start at 5 and both columns must hold 8.
    const std::uint64_t ofNodes = _propsOfNodes.measure(_nodes.size()),
                        all = _propsOfAttributes.measure(_attributes.size(), ofNodes);
    if (all != _propKeys.size() || all != _propValues.size()) corrupt();
    _attributesHaveProps = all > ofNodes;
    _atoms.countUses({_propKeys, _propValues});
}

// --- the objects

void GraphReader::Steps::makeNodes(std::size_t group, ObjectBlocks& blocks) {
    References<JtNode::Home> homes(*_home, endOf(group, _nodes.size()) - firstOf(group));
    _nodes.makeGroup(group, _graph, blocks, [&](std::size_t i, JtNode& node, auto readFields) {
        node.setHome(homes.take());
        // Node 0 must be a partition, because joinObjects() casts it without asking again.
        const bool isRoot = i == 0, isPartition = node.isA(JtPartition::classTypeID());
        if (!isRoot)
            readFields();
        else if (!isPartition)
            corrupt();
        // A partition below the root may have no children here; other nodes are held to their own
        // limit.
        if (_childrenOf.counts[i] > std::uint32_t(isPartition && !isRoot ? 0 : node.maxChildren())) corrupt();
        const float* b = &_bounds[7 * i];
        node.setBounds({{JtVec3f::from(b), JtVec3f::from(b + 3)}, b[6], false});
    });
}

void GraphReader::Steps::makeAttributes(std::size_t group, ObjectBlocks& blocks) {
    _attributes.makeGroup(group, _graph, blocks, [&](std::size_t i, JtAttribute& attribute, auto readFields) {
        readFields();
        attribute.setMarks(_flags[i], _marks[3 * i], _marks[3 * i + 1], _marks[3 * i + 2]);
    });
}

void GraphReader::Steps::makeAtoms(std::size_t group, ObjectBlocks& blocks) {
    _atoms.makeGroup(group, _graph, blocks, [&](std::size_t i, JtPropAtom& atom, auto readFields) {
        readFields();
        atom.setState(_atomStates[i]);
    });
}

void GraphReader::Steps::fillLightSets() {
    // Each entry may name the same light, so their number is kept well below what a reference
    // count can hold.
    if (_graph._lights.size() > RefCounted::mostReferences / 4) corrupt();
    for (const auto& [set, number] : _graph._lights)
        if (number >= _attributes.size() || !set->addLight(as<JtLight>(&_attributes[number]))) corrupt();
}

void GraphReader::Steps::makeObjects() {
    // These run beside the making of objects and in no fixed order, so none may need what another
    // job finds.
    static constexpr void (Steps::* checks[])() = {&Steps::findParents, &Steps::countAtoms,
                                                   &Steps::checkGraph, &Steps::countAttributes};
    const std::size_t objects = _nodes.size() + _attributes.size() + _atoms.size(),
                      threads = usableThreads(objects / groupOfObjects + 1);
    std::deque<ObjectBlocks> blocks; // one for each thread
    for (std::size_t t = 0; t < threads; ++t) blocks.emplace_back(objects * sizeof(JtNode) / threads);

    // What takes longest comes first: the lists, and the last nodes, where parts and shapes stand. Objects of
    // one sort stay together, because they mostly go together.
    const std::size_t nodes = std::size(checks) + _nodes.groups(), attributes = nodes + _attributes.groups();
    parallel(attributes + _atoms.groups(), threads, [&](std::size_t job, std::size_t thread) {
        // With 10000 nodes there are 3 groups, and after the 4 checks `nodes` is 7. Job 4 then
        // makes group 2 and job 6 makes group 0.
        if (job < std::size(checks))
            (this->*checks[job])();
        else if (job < nodes)
            makeNodes(nodes - 1 - job, blocks[thread]);
        else if (job < attributes)
            makeAttributes(job - nodes, blocks[thread]);
        else
            makeAtoms(job - attributes, blocks[thread]);
    });
    // Waits for all attributes, as a set and its lights may stand in different groups.
    fillLightSets();
}

// --- the links

void GraphReader::Steps::addProps(JtPropBase& holder, Walk& props) const {
    const Numbers keys = props.next(_propKeys);
    // Keys and values are columns of equal length, so the place of the first key is also that of
    // its value, and one walk serves both.
    const std::uint32_t* value = _propValues.data() + (keys.data() - _propKeys.data());
    holder.reserveProps(keys.size());
    for (const std::uint32_t key : keys) holder.appendProp({_atoms.take(key), _atoms.take(*value++)});
}

void GraphReader::Steps::joinNodes(std::size_t group, JtNode& holder) {
    Walk children(_childrenOf, group), parents(_parentsOf, group), attributes(_attributesOf, group),
        props(_propsOfNodes, group);
    for (std::size_t i = firstOf(group), end = endOf(group, _nodes.size()); i < end; ++i) {
        // `holder` replaces node 0 on both sides: it takes that node's children, and they get it
        // as their parent. Attributes and properties of node 0 stay with the root itself.
        JtNode& node = _nodes[i];
        (i ? node : holder).takeChildren(children.next(_children), [&](std::uint32_t n) {
            return _nodes.take(n);
        });
        node.takeParents(parents.next(_parents), [&](std::uint32_t n) { return n ? &_nodes[n] : &holder; });
        for (const std::uint32_t n : attributes.next(_attributeNumbers))
            node.linkAttribute(_attributes.take(n));
        addProps(node, props);
        if (i && node.isA(JtPartition::classTypeID())) static_cast<JtPartition&>(node).resolveReference();
    }
}

void GraphReader::Steps::joinAttributes(std::size_t group) {
    Walk props(_propsOfAttributes, group);
    for (std::size_t i = firstOf(group), end = endOf(group, _attributes.size()); i < end; ++i)
        addProps(_attributes[i], props);
}

void GraphReader::Steps::joinObjects(JtNode& holder) {
    // No parent takes the root in, so this reference is what keeps it.
    _graph._root = static_cast<JtPartition*>(&_nodes[0]);
    _nodes.handOver();
    _attributes.handOver();
    _atoms.handOver();
    // Without properties on attributes there is nothing to join there, and those jobs are left
    // out.
    const std::size_t nodes = _nodes.groups(),
                      jobs = nodes + (_attributesHaveProps ? _attributes.groups() : 0);
    parallel(jobs, (_nodes.size() + _attributes.size()) / groupOfObjects + 1, [&](std::size_t job) {
        // With 5 groups of nodes the order is 0, 4, 3, 2, 1.
        if (job < nodes)
            joinNodes(job ? nodes - job : 0,
                      holder); // the longest lists are those of the first and the last nodes
        else
            joinAttributes(job - nodes);
    });
}

GraphReader::GraphReader(SegmentReader& segment, JtNode& holder, const SharedPtr<JtNode::Home>& home,
                         FindHeavy heavy)
    : _findHeavy(std::move(heavy)) {
    // `holder` is first touched in joinObjects(), so anything raised before that leaves it as it
    // was.
    Steps steps(*this, segment, home);
    steps.makeObjects();
    steps.joinObjects(holder);
}

void ObjectReader::lightOf(JtLightSet& set) {
    const auto number = _fields.get<std::uint32_t>();
    // Threads may mix the entries of different sets, but those of one set keep their order,
    // because one thread reads the whole object.
    const std::lock_guard lock(_graph._mutex);
    _graph._lights.emplace_back(&set, number);
}

SharedPtr<PackedData> ObjectReader::xtSlot() {
    const SharedPtr<PackedSegment> segment = heavy(SegmentKind::XTBREP);
    std::uint32_t slot = 0;
    // The slot is in the fields only behind a segment number that isn't 0. Reading it in the other
    // case would take a value that belongs to something else.
    if (!segment) return nullptr;
    _fields(slot);
    return make<PackedXtSlot>(segment, slot);
}

SharedPtr<PackedSegment> ObjectReader::heavy(SegmentKind kind) {
    const auto number = _fields.get<std::uint32_t>();
    // Numbers are stored one higher, with 0 for none: a 3 asks for segment 2.
    if (!number) return nullptr;
    // The function is called by one thread at a time. It must not come back to heavy() or
    // lightOf() of the same graph, as this mutex can't be locked twice by one thread.
    const std::lock_guard lock(_graph._mutex);
    return _graph._findHeavy(number - 1, kind);
}

} // namespace Jt
