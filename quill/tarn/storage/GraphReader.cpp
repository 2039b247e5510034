#include <quill/tarn/storage/Kinds.h>

#include <quill/tarn/storage/Parallel.h>

#include <algorithm>
#include <memory>
#include <numeric>

namespace Jt {
namespace {

/// Where the things of each object end in the list of all objects' things.
class Ends {
  public:
    Ends(const Array<std::uint32_t>& counts, std::size_t objects, std::uint64_t first = 0)
        : _ends(objects + 1) {
        if (counts.size() != objects) corrupt();
        _ends[0] = first;
        for (std::size_t i = 0; i < objects; ++i) _ends[i + 1] = _ends[i] + counts[i];
    }
    std::uint64_t last() const { return _ends.back(); }
    template <class T> std::span<const T> of(std::size_t object, const Array<T>& things) const {
        return {things.data() + _ends[object], things.data() + _ends[object + 1]};
    }

  private:
    Array<std::uint64_t> _ends;
};

/// Calls for groups of objects, on several threads when there are many.
template <class F> void inGroups(std::size_t objects, F&& work) {
    const std::size_t groups = (objects + groupOfObjects - 1) / groupOfObjects;
    parallel(groups, groups, [&](std::size_t g) {
        work(g, g * groupOfObjects, std::min(objects, (g + 1) * groupOfObjects));
    });
}

/// Fewer objects than that are made one by one: they would leave most of a block empty.
constexpr std::size_t fewObjects = 256;

/// Objects of one sort: what kind each is of, and their fields.
template <class Base> struct Table {
    std::span<const Kind<Base>> kinds;
    Array<std::uint8_t> places;
    Array<std::uint64_t> positions;
    std::size_t withoutFields = 0; ///< so many of the first objects have none
    ReadFields fields;

    void want(SegmentReader& segment, int placesId, int positionsId, int fieldsId) {
        segment.want(placesId, places, 1);
        segment.want(positionsId, positions, FieldColumns::NUMBER);
        fields.want(segment, fieldsId);
    }
    std::size_t size() const { return places.size(); }

    /// Makes the objects. What `prepare` does for the objects of a group comes before their fields are read,
    /// what `complete` does for each one after that, while it is still at hand.
    template <class F, class G> SharedPtrVec<Base> make(GraphReader& graph, F&& prepare, G&& complete) const {
        SharedPtrVec<Base> objects(size());
        const std::size_t groups = checkedGroups();
        inGroups(size(), [&](std::size_t g, std::size_t from, std::size_t to) {
            makeGroup(objects, from, to);
            prepare(std::span(objects).subspan(from, to - from));
            readGroup(graph, objects, g, groups, from, to, complete);
        });
        return objects;
    }
    /// The same in two steps, for objects that may hold each other.
    SharedPtrVec<Base> makeEmpty() const {
        SharedPtrVec<Base> objects(size());
        inGroups(size(),
                 [&](std::size_t, std::size_t from, std::size_t to) { makeGroup(objects, from, to); });
        return objects;
    }
    template <class G>
    void readFields(GraphReader& graph, const SharedPtrVec<Base>& objects, G&& complete) const {
        const std::size_t groups = checkedGroups();
        inGroups(size(), [&](std::size_t g, std::size_t from, std::size_t to) {
            readGroup(graph, objects, g, groups, from, to, complete);
        });
    }

  private:
    void makeGroup(SharedPtrVec<Base>& objects, std::size_t from, std::size_t to) const {
        ObjectBlocks blocks;
        for (std::size_t i = from; i < to; ++i) {
            const Kind<Base>& kind = kindAt(kinds, places[i]);
            objects[i].reset(size() < fewObjects ? static_cast<Base*>(kind.type.createInstance())
                                                 : kind.make(blocks));
        }
    }
    template <class G>
    void readGroup(GraphReader& graph, const SharedPtrVec<Base>& objects, std::size_t group,
                   std::size_t groups, std::size_t from, std::size_t to, G& complete) const {
        ObjectReader io(graph, FieldReader(fields, begin(group, groups), begin(group + 1, groups)));
        for (std::size_t i = from; i < to; ++i) {
            if (i >= withoutFields) kinds[places[i]].read(io, *objects[i]);
            complete(i, *objects[i]);
        }
        io.finish();
    }
    std::size_t checkedGroups() const {
        const std::size_t groups = (size() + groupOfObjects - 1) / groupOfObjects;
        if (positions.size() != (groups ? groups - 1 : 0) * FieldColumns::NUMBER) corrupt();
        return groups;
    }
    FieldPosition begin(std::size_t group, std::size_t groups) const {
        FieldPosition position{};
        if (group == groups) return fields.end();
        if (group > 0)
            std::copy_n(&positions[(group - 1) * position.size()], position.size(), position.begin());
        return position;
    }
};

/// References that are handed out to threads. They are counted beforehand, all at once: threads that count on
/// the same object would hold each other up.
template <class T> class Counted {
  public:
    Counted(SharedPtrVec<T>& objects, std::initializer_list<std::span<const std::uint32_t>> uses)
        : _objects(objects), _uses(objects.size()), _all(objects.size()) {
        for (std::size_t i = 0; i < objects.size(); ++i) _all[i] = objects[i].get();
        std::fill(_uses.begin(), _uses.end(), 0u);
        std::size_t all = 0;
        for (const auto& numbers : uses) all += numbers.size();
        if (all > std::size_t(std::numeric_limits<int>::max()) / 2)
            corrupt(); // an object couldn't count them
        for (const auto& numbers : uses)
            for (std::uint32_t number : numbers) {
                if (number >= objects.size() || _uses[number] == mostUses) corrupt();
                ++_uses[number];
            }
    }
    /// From now on every use must be handed out.
    void count() const {
        for (std::size_t i = 0; i < _all.size(); ++i)
            if (_uses[i]) _all[i]->ref(int(_uses[i]));
    }
    /// The same, and the list's own references are the first to be handed out: most objects needn't be
    /// touched for that. The list is left with what nobody uses.
    void countAndEmpty() {
        for (std::size_t i = 0; i < _all.size(); ++i) {
            if (_uses[i] == 0) continue;
            if (_uses[i] > 1) _all[i]->ref(int(_uses[i] - 1));
            std::construct_at(&_objects[i]); // without letting go
        }
    }
    SharedPtr<T> operator[](std::uint32_t number) const { return SharedPtr<T>::adopt(_all[number]); }
    const Array<std::uint32_t>& uses() const { return _uses; }

  private:
    static constexpr std::uint32_t mostUses = 1u << 30; // an object counts its owners in an int

    SharedPtrVec<T>& _objects;
    Array<std::uint32_t> _uses;
    Array<T*> _all;
};

} // namespace

GraphReader::GraphReader(SegmentReader& segment, const SharedPtr<JtNode::Home>& home, FindHeavy heavy)
    : _findHeavy(std::move(heavy)) {
    using Columns = StructureColumns;
    Table<JtNode> nodeTable{nodeKinds(), {}, {}, 1, {}};
    Table<JtAttribute> attributeTable{attributeKinds(), {}, {}, 0, {}};
    Table<JtPropAtom> atomTable{atomKinds(), {}, {}, 0, {}};
    Array<std::uint32_t> childCounts, children, attributeCounts, attributeNumbers, nodePropCounts, marks,
        attributePropCounts, propKeys, propValues, atomStates;
    Array<float> bounds;
    Array<std::uint8_t> flags;
    nodeTable.want(segment, Columns::NODE_KINDS, Columns::NODE_POSITIONS, Columns::NODE_FIELDS);
    attributeTable.want(segment, Columns::ATTRIBUTE_KINDS, Columns::ATTRIBUTE_POSITIONS,
                        Columns::ATTRIBUTE_FIELDS);
    atomTable.want(segment, Columns::ATOM_KINDS, Columns::ATOM_POSITIONS, Columns::ATOM_FIELDS);
    segment.want(Columns::CHILD_COUNTS, childCounts, 1);
    segment.want(Columns::CHILDREN, children, 1);
    segment.want(Columns::ATTRIBUTE_COUNTS, attributeCounts, 1);
    segment.want(Columns::ATTRIBUTES, attributeNumbers, 1);
    segment.want(Columns::NODE_PROP_COUNTS, nodePropCounts, 1);
    segment.want(Columns::BOUNDS, bounds, 7);
    segment.want(Columns::ATTRIBUTE_FLAGS, flags, 1);
    segment.want(Columns::ATTRIBUTE_MARKS, marks, 3);
    segment.want(Columns::ATTRIBUTE_PROP_COUNTS, attributePropCounts, 1);
    segment.want(Columns::PROP_KEYS, propKeys, 1);
    segment.want(Columns::PROP_VALUES, propValues, 1);
    segment.want(Columns::ATOM_STATES, atomStates, 1);
    segment.unpack();

    // First all that can be wrong, then the objects, then what each holds, and last the links between them.
    const std::size_t nodes = nodeTable.size(), attributes = attributeTable.size(), atoms = atomTable.size();
    const Ends childEnds(childCounts, nodes), attributeEnds(attributeCounts, nodes),
        nodePropEnds(nodePropCounts, nodes),
        attributePropEnds(attributePropCounts, attributes, nodePropEnds.last());
    if (nodes == 0 || !isSoundGraph(childCounts, children) ||
        attributeEnds.last() != attributeNumbers.size() || attributePropEnds.last() != propKeys.size() ||
        propKeys.size() != propValues.size() || bounds.size() != nodes * 7 || flags.size() != attributes ||
        marks.size() != attributes * 3 || atomStates.size() != atoms)
        corrupt();
    segment.allow(memoryOf(nodes, attributes, atoms));

    SharedPtrVec<JtPropAtom> atomObjects = atomTable.make(
        *this, [](auto&&) {}, [&](std::size_t i, JtPropAtom& atom) { atom.setState(atomStates[i]); });
    _attributes = attributeTable.makeEmpty();
    attributeTable.readFields(*this, _attributes, [&](std::size_t i, JtAttribute& attribute) {
        attribute.setMarks(flags[i], marks[3 * i], marks[3 * i + 1], marks[3 * i + 2]);
    });
    _nodes = nodeTable.make(
        *this,
        [&](std::span<SharedPtr<JtNode>> group) {
            home->ref(int(group.size()));
            for (const auto& node : group) node->setHome(SharedPtr<JtNode::Home>::adopt(home.get()));
        },
        [&](std::size_t i, JtNode& node) {
            const bool isReference = i > 0 && node.isA(JtPartition::classTypeID());
            if (childCounts[i] > std::uint32_t(isReference ? 0 : node.maxChildren())) corrupt();
            const float* b = bounds.data() + 7 * i;
            node.setBounds({{JtVec3f::from(b), JtVec3f::from(b + 3)}, b[6], false});
        });
    _root = as<JtPartition>(_nodes.front());
    if (!_root) corrupt();

    Counted<JtPropAtom> atomUses(atomObjects, {propKeys, propValues});
    Counted<JtAttribute> attributeUses(_attributes, {attributeNumbers});
    const Counted<JtNode> nodeUses(_nodes, {children});
    const Ends parentEnds(nodeUses.uses(), nodes);
    Array<JtNode*> parents(children.size());
    Array<std::uint32_t> known(nodes);
    std::fill(known.begin(), known.end(), 0u);
    for (std::size_t i = 0; i < nodes; ++i)
        for (std::uint32_t child : childEnds.of(i, children))
            const_cast<JtNode*&>(parentEnds.of(child, parents)[known[child]++]) = _nodes[i].get();

    atomUses.countAndEmpty();
    const auto linkProps = [&](JtPropBase& holder, std::span<const std::uint32_t> keys,
                               std::span<const std::uint32_t> values) {
        for (std::size_t p = 0; p < keys.size(); ++p)
            holder.appendProp({atomUses[keys[p]], atomUses[values[p]]});
    };
    if (attributePropEnds.last() > nodePropEnds.last())
        inGroups(attributes, [&](std::size_t, std::size_t from, std::size_t to) {
            for (std::size_t i = from; i < to; ++i)
                linkProps(*_attributes[i], attributePropEnds.of(i, propKeys),
                          attributePropEnds.of(i, propValues));
        });
    attributeUses.countAndEmpty();
    nodeUses.count();
    inGroups(nodes, [&](std::size_t, std::size_t from, std::size_t to) {
        for (std::size_t i = from; i < to; ++i) {
            JtNode& node = *_nodes[i];
            Few<SharedPtr<JtNode>> below;
            Few<JtNode*> above;
            below.reserve(childCounts[i]);
            for (std::uint32_t child : childEnds.of(i, children)) below.push_back(nodeUses[child]);
            above.reserve(nodeUses.uses()[i]);
            for (JtNode* parent : parentEnds.of(i, parents)) above.push_back(parent);
            node.takeChildren(std::move(below));
            node.takeParents(std::move(above));
            for (std::uint32_t number : attributeEnds.of(i, attributeNumbers))
                node.linkAttribute(attributeUses[number]);
            linkProps(node, nodePropEnds.of(i, propKeys), nodePropEnds.of(i, propValues));
        }
    });
}

void ObjectReader::operator()(SharedPtr<JtLight>& light) {
    const auto number = _fields.get<std::uint32_t>();
    if (number >= _graph._attributes.size()) corrupt();
    light = as<JtLight>(_graph._attributes[number]);
    if (!light) corrupt();
}

SharedPtr<PackedSegment> ObjectReader::heavy(SegmentKind kind) {
    const auto number = _fields.get<std::uint32_t>();
    if (!number) return nullptr;
    const std::lock_guard lock(_graph._heavyMutex);
    return _graph._findHeavy(number - 1, kind);
}

} // namespace Jt
