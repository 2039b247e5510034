/*
 * Flattens the graph below a root partition into columns of numbers. The constructor does the walk
 * in three passes: nodes first, then the attributes they led to, then the property atoms that both
 * gathered. Lists that grow while they are walked serve as queues, and an object's place in its
 * list is the number others refer to it by. Heavy data is listed aside, once per object, and
 * fields hold just its number. structure() then moves the columns into a draft, so it is to be
 * called once, after the constructor.
 */
#include <quill/tarn/storage/AtomNumbers.h>
#include <quill/tarn/storage/Kinds.h>

namespace Jt {

GraphWriter::GraphWriter(const JtPartition& root, std::function<JtString(const JtPartition&)> reference)
    : _reference(std::move(reference)) {
    // The root becomes number 0. The first pass starts with this one entry and ends when no node
    // adds another.
    node(&root);
    // Each node appends those below it that are new, each attribute those that it holds.
    const auto writeAll = [this](const auto& objects, FieldWriter& fields, Scratch<std::uint64_t>& positions,
                                 auto write) {
        _fields = &fields;
        // By index and with the size read anew each time, since write() may append to the list
        // being walked and move its storage.
        for (std::size_t i = 0; i < objects.size(); ++i) {
            // Notes where the fields of each later group begin. The first group gets no entry as
            // it starts at the beginning: one object more than two full groups gives two entries,
            // exactly one full group gives none.
            if (i > 0 && i % groupOfObjects == 0)
                positions.append(fields.position().data(), FieldColumns::NUMBER);
            if (i + 8 < objects.size()) prefetch(objects[i + 8], 128);
            write(*objects[i]);
        }
    };
    writeAll(_nodes, _nodeFields, _nodePositions, [&](const JtNode& n) { writeNode(n, &n == &root); });
    writeAll(_attributes, _attributeFields, _attributePositions, [&](const auto& a) { writeAttribute(a); });
    // Has to wait for both passes above, as nodes and attributes alike add to _props.
    const Scratch<const JtPropAtom*> atoms = numberAtoms(_props, _propKeys, _propValues);
    writeAll(atoms, _atomFields, _atomPositions, [&](const JtPropAtom& atom) { writeAtom(atom); });
    if (!isSoundGraph(_childCounts, _children)) throwStdException(JtNOT_SUPPORTED);
    _xtBlocks.fill();
}

// Gives the node's number and lists it if it is new. Just a node with several parents can be met
// again, so the others skip the lookup. With five nodes listed, a new one gets 5; a known one gets
// its earlier number and isn't listed twice.
std::uint32_t GraphWriter::node(const JtNode* node) {
    const auto next = std::uint32_t(_nodes.size());
    if (node->numParents() > 1)
        if (const auto [number, isNew] = _numbers.add(node, next); !isNew) return number;
    _nodes.push_back(node);
    return next;
}

std::uint32_t GraphWriter::attribute(const JtAttribute* attribute) {
    const auto next = std::uint32_t(_attributes.size());
    // An attribute with a single holder can't be reached a second time. The map is shared with
    // nodes and heavy data, which works because it goes by address, though each list counts for
    // itself.
    if (attribute->refCount() > 1)
        if (const auto [number, isNew] = _numbers.add(attribute, next); !isNew) return number;
    _attributes.push_back(attribute);
    return next;
}

void GraphWriter::operator()(const HeavyData& data, SegmentKind kind) {
    if (kind != SegmentKind::XTBREP || !data.have()) return (*this)(segment(data, kind));
    // place() sets the slot, so it must run before the slot is written. The slot follows a number
    // other than 0 only; a reader has to go by the same rule.
    unsigned slot = 0;
    const std::uint32_t number = segment(_xtBlocks.place(data, slot), kind);
    (*this)(number);
    if (number) (*this)(std::uint32_t(slot));
}

// Numbers start at 1 because 0 means that there is no data. A loaded value goes before its packed
// form. Whoever refers to the same object gets the same number, so it is stored once: with two
// listed, a new one gets 3.
std::uint32_t GraphWriter::segment(const HeavyData& data, SegmentKind kind) {
    Heavy heavy{kind, data.value().get(), nullptr};
    if (!heavy.value) heavy.packed = dynamic_cast<const PackedSegment*>(data.packed().get());
    const void* object = heavy.value ? static_cast<const void*>(heavy.value) : heavy.packed;
    if (!object) return 0;
    const auto [number, isNew] = _numbers.add(object, std::uint32_t(_heavy.size() + 1));
    if (isNew) _heavy.push_back(heavy);
    return number;
}

// Gathers the properties that can be stored and returns how many, which is what divides the common
// list among its holders. Three properties, one with a key that isn't persistable, give 2.
// Pointers into the holder are kept, so its properties mustn't change before numberAtoms() has
// run.
std::uint32_t GraphWriter::props(const JtPropBase& holder) {
    std::uint32_t count = 0;
    for (const JtPropBase::Prop& prop : holder.props()) {
        if (!prop.key->isPersistable() || !prop.value->isPersistable()) continue;
        _props.push_back(&prop);
        ++count;
    }
    return count;
}

void GraphWriter::writeNode(const JtNode& node, bool isRoot) {
    const std::uint8_t kind = kindOf(nodeKinds(), node);
    // A partition below the root stands for a file of its own: it is stored with 0 children and
    // what is below it isn't walked.
    const bool isReference = !isRoot && node.isA(JtPartition::classTypeID());
    _nodeKinds.push_back(kind);
    _childCounts.push_back(isReference ? 0 : std::uint32_t(node.numChildren()));
    if (!isReference)
        for (const auto *child = node.children().begin(), *end = node.children().end(); child != end;
             ++child) {
            // The test keeps child[8] within the array: of 11 children, the first three fetch
            // ahead.
            if (end - child > 8) prefetch(child[8].get(), sizeof(JtNode));
            _children.push_back(this->node(child->get()));
        }

    std::uint32_t attributes = 0;
    for (const auto& each : node.attributes()) {
        // Left out of the count as well as the list, or the attributes of all later nodes would
        // shift.
        if (!each->isPersistable()) continue;
        _attributeNumbers.push_back(attribute(each.get()));
        ++attributes;
    }
    _attributeCounts.push_back(attributes);
    _nodePropCounts.push_back(props(node));

    const JtNode::Bounds& bounds = node.bounds();
    const auto& [low, high] = bounds.box;
    // Seven numbers per node, the width that structure() states for this column.
    const float numbers[] = {low[0], low[1], low[2], high[0], high[1], high[2], bounds.area};
    _bounds.append(numbers, std::size(numbers));
    // The root gets its row in the columns above but no fields of its kind.
    if (!isRoot) nodeKinds()[kind].write(*this, node);
}

// Adds one row to each attribute column, with three marks per row, then lets the kind write its
// own fields.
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

void GraphWriter::writeAtom(const JtPropAtom& atom) {
    const std::uint8_t kind = kindOf(atomKinds(), atom);
    _atomKinds.push_back(kind);
    _atomStates.push_back(atom.state());
    atomKinds()[kind].write(*this, atom);
}

SegmentDraft GraphWriter::structure() {
    using Columns = StructureColumns;
    SegmentDraft draft(SegmentKind::STRUCTURE);
    // The number of atoms is taken from _atomKinds, which has one entry for each, so this must
    // come before that column is moved away.
    draft.memory = memoryOf(_nodes.size(), _attributes.size(), _atomKinds.size());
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
