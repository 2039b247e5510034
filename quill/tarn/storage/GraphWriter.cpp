#include <quill/tarn/storage/Kinds.h>

namespace Jt {

GraphWriter::GraphWriter(const JtPartition& root, std::function<JtString(const JtPartition&)> reference)
    : _reference(std::move(reference)) {
    node(&root);
    // Each node appends those below it that are new, each attribute those that it holds.
    const auto group = [this](std::size_t i, FieldWriter& fields, Array<std::uint64_t>& positions) {
        _fields = &fields;
        const FieldPosition position = fields.position();
        if (i > 0 && i % groupOfObjects == 0) positions.append(position.data(), position.size());
    };
    for (std::size_t i = 0; i < _nodes.size(); ++i) {
        group(i, _nodeFields, _nodePositions);
        writeNode(*_nodes[i], i == 0);
    }
    for (std::size_t i = 0; i < _attributes.size(); ++i) {
        group(i, _attributeFields, _attributePositions);
        writeAttribute(*_attributes[i]);
    }
    for (std::size_t i = 0; i < _atomNumbers.atoms().size(); ++i) {
        group(i, _atomFields, _atomPositions);
        const JtPropAtom& atom = *_atomNumbers.atoms()[i];
        const std::uint8_t kind = kindOf(atomKinds(), atom);
        _atomKinds.push_back(kind);
        _atomStates.push_back(atom.state());
        atomKinds()[kind].write(*this, atom);
    }
    if (!isSoundGraph(_childCounts, _children)) throwStdException(JtNOT_SUPPORTED);
}

std::uint32_t GraphWriter::node(const JtNode* node) {
    const auto next = std::uint32_t(_nodes.size());
    if (node->numParents() > 1)
        if (const auto [at, isNew] = _numbers.try_emplace(node, next); !isNew) return at->second;
    _nodes.push_back(node);
    return next;
}

std::uint32_t GraphWriter::attribute(const JtAttribute* attribute) {
    const auto next = std::uint32_t(_attributes.size());
    if (attribute->refCount() > 1)
        if (const auto [at, isNew] = _numbers.try_emplace(attribute, next); !isNew) return at->second;
    _attributes.push_back(attribute);
    return next;
}

std::uint32_t AtomNumbers::operator()(const JtPropAtom* atom) {
    if (_atoms.size() * 2 >= _slots.size()) grow();
    const std::uint64_t mixed = (atom->hash() + atom->state()) * 0x9E3779B97F4A7C15;
    const auto hash = std::uint32_t(mixed >> 32);
    std::size_t slot = hash & (_slots.size() - 1);
    for (; _slots[slot]; slot = (slot + 1) & (_slots.size() - 1)) {
        const std::uint32_t known = _slots[slot] - 1;
        const JtPropAtom* other = _atoms[known];
        if (other == atom || (_hashes[known] == hash && other->state() == atom->state() && *other == *atom))
            return known;
    }
    _atoms.push_back(atom);
    _hashes.push_back(hash);
    _slots[slot] = std::uint32_t(_atoms.size());
    return _slots[slot] - 1;
}

void AtomNumbers::grow() {
    _slots.assign(_slots.size() * 4, 0);
    for (std::size_t i = 0; i < _hashes.size(); ++i) {
        std::size_t slot = _hashes[i] & (_slots.size() - 1);
        while (_slots[slot]) slot = (slot + 1) & (_slots.size() - 1);
        _slots[slot] = std::uint32_t(i + 1);
    }
}

void GraphWriter::operator()(const HeavyData& data, SegmentKind kind) {
    Heavy heavy{kind, data.value().get(), nullptr};
    if (!heavy.value) heavy.packed = dynamic_cast<const PackedSegment*>(data.packed().get());
    const void* object = heavy.value ? static_cast<const void*>(heavy.value) : heavy.packed;
    if (!object) return (*this)(std::uint32_t(0));
    const auto [at, isNew] = _numbers.try_emplace(object, std::uint32_t(_heavy.size() + 1));
    if (isNew) _heavy.push_back(heavy);
    (*this)(at->second);
}

std::uint32_t GraphWriter::props(const JtPropBase& holder) {
    std::uint32_t count = 0;
    for (const JtPropBase::Prop& prop : holder.props()) {
        if (!prop.key->isPersistable() || !prop.value->isPersistable()) continue;
        _propKeys.push_back(_atomNumbers(prop.key.get()));
        _propValues.push_back(_atomNumbers(prop.value.get()));
        ++count;
    }
    return count;
}

void GraphWriter::writeNode(const JtNode& node, bool isRoot) {
    const std::uint8_t kind = kindOf(nodeKinds(), node);
    const bool isReference = !isRoot && node.isA(JtPartition::classTypeID());
    _nodeKinds.push_back(kind);
    _childCounts.push_back(isReference ? 0 : std::uint32_t(node.numChildren()));
    if (!isReference)
        for (const auto& child : node.children()) _children.push_back(this->node(child.get()));

    std::uint32_t attributes = 0;
    for (const auto& each : node.attributes()) {
        if (!each->isPersistable()) continue;
        _attributeNumbers.push_back(attribute(each.get()));
        ++attributes;
    }
    _attributeCounts.push_back(attributes);
    _nodePropCounts.push_back(props(node));

    const JtNode::Bounds& bounds = node.bounds();
    _bounds.append(bounds.box.min.data(), 3);
    _bounds.append(bounds.box.max.data(), 3);
    _bounds.push_back(bounds.area);
    if (!isRoot) nodeKinds()[kind].write(*this, node);
}

void GraphWriter::writeAttribute(const JtAttribute& attribute) {
    const std::uint8_t kind = kindOf(attributeKinds(), attribute);
    _attributeKinds.push_back(kind);
    _attributeFlags.push_back(attribute.stateFlags());
    const std::uint32_t marks[] = {attribute.fieldFinalFlags(), attribute.fieldInhibitFlags(),
                                   attribute.paletteIndex()};
    _attributeMarks.append(marks, 3);
    _attributePropCounts.push_back(props(attribute));
    attributeKinds()[kind].write(*this, attribute);
}

SegmentDraft GraphWriter::structure() {
    using Columns = StructureColumns;
    SegmentDraft draft(SegmentKind::STRUCTURE);
    draft.memory = memoryOf(_nodes.size(), _attributes.size(), _atomNumbers.atoms().size());
    draft.give(Columns::NODE_KINDS, std::move(_nodeKinds), 1, Content::TEXT);
    draft.give(Columns::CHILD_COUNTS, std::move(_childCounts), 1, Content::INDICES);
    draft.give(Columns::CHILDREN, std::move(_children), 1, Content::INDICES);
    draft.give(Columns::ATTRIBUTE_COUNTS, std::move(_attributeCounts), 1, Content::INDICES);
    draft.give(Columns::ATTRIBUTES, std::move(_attributeNumbers), 1, Content::INDICES);
    draft.give(Columns::NODE_PROP_COUNTS, std::move(_nodePropCounts), 1, Content::INDICES);
    draft.give(Columns::BOUNDS, std::move(_bounds), 7, Content::REALS);
    draft.give(Columns::ATTRIBUTE_KINDS, std::move(_attributeKinds), 1, Content::TEXT);
    draft.give(Columns::ATTRIBUTE_FLAGS, std::move(_attributeFlags), 1, Content::TEXT);
    draft.give(Columns::ATTRIBUTE_MARKS, std::move(_attributeMarks), 3, Content::INDICES);
    draft.give(Columns::ATTRIBUTE_PROP_COUNTS, std::move(_attributePropCounts), 1, Content::INDICES);
    draft.give(Columns::PROP_KEYS, std::move(_propKeys), 1, Content::INDICES);
    draft.give(Columns::PROP_VALUES, std::move(_propValues), 1, Content::INDICES);
    draft.give(Columns::ATOM_KINDS, std::move(_atomKinds), 1, Content::TEXT);
    draft.give(Columns::ATOM_STATES, std::move(_atomStates), 1, Content::INDICES);
    constexpr int positions = FieldColumns::NUMBER;
    draft.give(Columns::NODE_POSITIONS, std::move(_nodePositions), positions, Content::INDICES);
    draft.give(Columns::ATTRIBUTE_POSITIONS, std::move(_attributePositions), positions, Content::INDICES);
    draft.give(Columns::ATOM_POSITIONS, std::move(_atomPositions), positions, Content::INDICES);
    _nodeFields.giveTo(draft, Columns::NODE_FIELDS);
    _attributeFields.giveTo(draft, Columns::ATTRIBUTE_FIELDS);
    _atomFields.giveTo(draft, Columns::ATOM_FIELDS);
    return draft;
}

} // namespace Jt
