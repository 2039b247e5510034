#include <quill/tarn/storage/Kinds.h>

#include <algorithm>

namespace Jt {
namespace {

/// Numbers that are read one after the other.
template <class T> class Queue {
  public:
    Queue(SegmentReader& segment, int id, int components = 1) { segment.want(id, _numbers, components); }
    T next() {
        if (_at == _numbers.size()) corrupt();
        return _numbers[_at++];
    }
    const T* next(std::size_t count) {
        if (count > _numbers.size() - _at) corrupt();
        _at += count;
        return _numbers.data() + _at - count;
    }
    std::size_t size() const { return _numbers.size(); }
    bool isRead() const { return _at == _numbers.size(); }
    const Array<T>& all() const { return _numbers; }

  private:
    Array<T> _numbers;
    std::size_t _at = 0;
};

template <class T> const SharedPtr<T>& at(const SharedPtrVec<T>& objects, std::uint32_t number) {
    if (number >= objects.size()) corrupt();
    return objects[number];
}

template <class Base>
SharedPtrVec<Base> makeAll(const Queue<std::uint8_t>& places, std::span<const Kind<Base>> kinds) {
    SharedPtrVec<Base> objects;
    objects.reserve(places.size());
    for (std::uint8_t place : places.all())
        objects.emplace_back(static_cast<Base*>(kindAt(kinds, place).type.createInstance()));
    return objects;
}

} // namespace

GraphReader::GraphReader(SegmentReader& segment, const SharedPtr<JtNode::Home>& home, FindHeavy heavy)
    : _findHeavy(std::move(heavy)) {
    using Columns = StructureColumns;
    Queue<std::uint8_t> nodeKindPlaces(segment, Columns::NODE_KINDS);
    Queue<std::uint32_t> childCounts(segment, Columns::CHILD_COUNTS), children(segment, Columns::CHILDREN);
    Queue<std::uint32_t> attributeCounts(segment, Columns::ATTRIBUTE_COUNTS),
        attributeNumbers(segment, Columns::ATTRIBUTES);
    Queue<std::uint32_t> nodePropCounts(segment, Columns::NODE_PROP_COUNTS);
    Queue<float> bounds(segment, Columns::BOUNDS, 7);
    Queue<std::uint8_t> attributeKindPlaces(segment, Columns::ATTRIBUTE_KINDS),
        attributeFlags(segment, Columns::ATTRIBUTE_FLAGS);
    Queue<std::uint32_t> attributeMarks(segment, Columns::ATTRIBUTE_MARKS, 3),
        attributePropCounts(segment, Columns::ATTRIBUTE_PROP_COUNTS);
    Queue<std::uint32_t> propKeys(segment, Columns::PROP_KEYS), propValues(segment, Columns::PROP_VALUES);
    Queue<std::uint8_t> atomKindPlaces(segment, Columns::ATOM_KINDS);
    Queue<std::uint32_t> atomStates(segment, Columns::ATOM_STATES);
    FieldReader nodeFields, attributeFields, atomFields;
    nodeFields.want(segment, Columns::NODE_FIELDS);
    attributeFields.want(segment, Columns::ATTRIBUTE_FIELDS);
    atomFields.want(segment, Columns::ATOM_FIELDS);
    segment.unpack();

    const std::size_t nodes = nodeKindPlaces.size();
    if (nodes == 0 || childCounts.size() != nodes || !isSoundGraph(childCounts.all(), children.all()))
        corrupt();
    segment.allow(memoryOf(nodes, attributeKindPlaces.size(), atomKindPlaces.size()));

    _fields = &atomFields;
    const SharedPtrVec<JtPropAtom> atoms = makeAll(atomKindPlaces, atomKinds());
    for (std::size_t i = 0; i < atoms.size(); ++i) {
        atoms[i]->setState(atomStates.next());
        atomKinds()[atomKindPlaces.next()].read(*this, *atoms[i]);
    }
    const auto readProps = [&](JtPropBase& holder, std::uint32_t count) {
        for (; count > 0; --count) {
            const SharedPtr<JtPropAtom>&key = at(atoms, propKeys.next()),
                  &value = at(atoms, propValues.next());
            holder.appendProp({key, value});
        }
    };

    _attributes = makeAll(attributeKindPlaces, attributeKinds());
    _nodes = makeAll(nodeKindPlaces, nodeKinds());
    _root = as<JtPartition>(_nodes.front());
    if (!_root) corrupt();
    _fields = &nodeFields;
    for (std::size_t i = 0; i < nodes; ++i) {
        JtNode& node = *_nodes[i];
        node.setHome(home);
        const std::uint8_t kind = nodeKindPlaces.next();
        const std::uint32_t count = childCounts.next();
        const bool isReference = i > 0 && node.isA(JtPartition::classTypeID());
        if (count > std::uint32_t(isReference ? 0 : node.maxChildren())) corrupt();
        for (const std::uint32_t *child = children.next(count), *end = child + count; child != end; ++child)
            node.linkChild(_nodes[*child]);
        for (std::uint32_t left = attributeCounts.next(); left > 0; --left)
            node.linkAttribute(at(_attributes, attributeNumbers.next()));
        readProps(node, nodePropCounts.next());
        const float* b = bounds.next(7);
        node.setBounds({{JtVec3f::from(b), JtVec3f::from(b + 3)}, b[6], false});
        if (i > 0) nodeKinds()[kind].read(*this, node);
    }
    _fields = &attributeFields;
    for (const auto& attribute : _attributes) {
        const std::uint32_t* marks = attributeMarks.next(3);
        attribute->setMarks(attributeFlags.next(), marks[0], marks[1], marks[2]);
        readProps(*attribute, attributePropCounts.next());
        attributeKinds()[attributeKindPlaces.next()].read(*this, *attribute);
    }

    atomFields.finish();
    attributeFields.finish();
    nodeFields.finish();
    if (!children.isRead() || !attributeNumbers.isRead() || !propKeys.isRead() || !propValues.isRead())
        corrupt();
}

void GraphReader::operator()(SharedPtr<JtLight>& light) {
    light = as<JtLight>(at(_attributes, _fields->get<std::uint32_t>()));
    if (!light) corrupt();
}

SharedPtr<PackedSegment> GraphReader::heavy(SegmentKind kind) {
    const auto number = _fields->get<std::uint32_t>();
    return number ? _findHeavy(number - 1, kind) : nullptr;
}

} // namespace Jt
