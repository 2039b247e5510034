#pragma once

#include <quill/tarn/base/memory/ObjectBlocks.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/storage/Fields.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/segments/PackedSegment.h>
#include <quill/tarn/storage/segments/XtSegment.h>

#include <functional>
#include <mutex>

namespace Jt {

/// Columns of the structure segment. The values go into files.
struct StructureColumns {
    enum : int {
        NODE_KINDS,
        CHILD_COUNTS,
        CHILDREN,
        ATTRIBUTE_COUNTS,
        ATTRIBUTES,
        NODE_PROP_COUNTS,
        BOUNDS, ///< lowest corner, highest corner, area
        ATTRIBUTE_KINDS,
        ATTRIBUTE_FLAGS,
        ATTRIBUTE_MARKS, ///< final fields, inhibited fields, palette index
        ATTRIBUTE_PROP_COUNTS,
        PROP_KEYS, ///< of nodes, then of attributes
        PROP_VALUES,
        ATOM_KINDS,
        ATOM_STATES,
        NODE_POSITIONS, ///< of fields, where each further group of objects begins
        ATTRIBUTE_POSITIONS,
        ATOM_POSITIONS,
        NODE_FIELDS = 32,
        ATTRIBUTE_FIELDS = 48,
        ATOM_FIELDS = 64
    };
};

/// How deep a graph in a file may be. Whoever walks it may do so by recursion.
constexpr int deepestGraph = 2000;

/// Whether no node holds itself and none stands deeper than that.
bool isSoundGraph(std::span<const std::uint32_t> childCounts, std::span<const std::uint32_t> children);

/// What the objects of a graph take in memory, generously.
constexpr std::uint64_t memoryOf(std::uint64_t nodes, std::uint64_t attributes, std::uint64_t atoms) {
    return (nodes + attributes) * 320 + atoms * 96;
}

/// So many objects are read by one thread at a time.
constexpr std::size_t groupOfObjects = 4096;
constexpr std::size_t groupsOf(std::size_t objects) {
    return (objects + groupOfObjects - 1) / groupOfObjects;
}
constexpr std::size_t firstOf(std::size_t group) { return group * groupOfObjects; }
constexpr std::size_t endOf(std::size_t group, std::size_t objects) {
    return std::min(firstOf(group + 1), objects);
}

/// Puts a graph into columns. Every node, attribute and atom gets a number in the order in which it is met.
class GraphWriter {
  public:
    struct Heavy {
        SegmentKind kind;
        const JtBase* value;         ///< what a caller gave or what was read,
        const PackedSegment* packed; ///< or the segment in which it still lies
    };

    /// `reference` gives the text by which a nested partition is found again.
    GraphWriter(const JtPartition& root, std::function<JtString(const JtPartition&)> reference);

    SegmentDraft structure(); ///< once
    const std::vector<Heavy>& heavy() const { return _heavy; }

    // For the lists of what each kind of object holds: write it to the fields of that kind.
    template <class T> void operator()(const T& value) { (*_fields)(value); }
    void operator()(const SharedPtr<JtLight>& light) { (*_fields)(attribute(light.get())); }
    void operator()(const HeavyData& data, SegmentKind kind);
    JtString reference(const JtPartition& partition) const { return _reference(partition); }
    static constexpr bool reads = false;

  private:
    std::uint32_t node(const JtNode* node);
    std::uint32_t attribute(const JtAttribute* attribute);
    std::uint32_t props(const JtPropBase& holder);
    std::uint32_t segment(const HeavyData& data, SegmentKind kind); // 0: none
    void writeNode(const JtNode& node, bool isRoot);
    void writeAttribute(const JtAttribute& attribute);
    void writeAtom(const JtPropAtom& atom);

    std::function<JtString(const JtPartition&)> _reference;
    Scratch<const JtNode*> _nodes;
    Scratch<const JtAttribute*> _attributes;
    Scratch<const JtPropBase::Prop*> _props;
    std::vector<Heavy> _heavy;
    XtBlocks _xtBlocks;
    PointerMap<std::uint32_t> _numbers; // of objects that may be met again

    FieldWriter _nodeFields, _attributeFields, _atomFields;
    FieldWriter* _fields = nullptr;
    Scratch<std::uint8_t> _nodeKinds, _attributeKinds, _attributeFlags, _atomKinds;
    Scratch<std::uint32_t> _childCounts, _children, _attributeCounts, _attributeNumbers, _nodePropCounts,
        _attributeMarks, _attributePropCounts, _propKeys, _propValues, _atomStates;
    Scratch<float> _bounds;
    Scratch<std::uint64_t> _nodePositions, _attributePositions, _atomPositions;
};

/// Builds the graph again, with all threads. Raises, with nothing built, unless all of it is sound.
class GraphReader {
  public:
    /// `heavy` gives the segment of a number for a kind, or raises.
    using FindHeavy = std::function<SharedPtr<PackedSegment>(std::uint32_t number, SegmentKind kind)>;

    /// What stands below the file's root is appended to `holder`.
    GraphReader(SegmentReader& segment, JtNode& holder, const SharedPtr<JtNode::Home>& home, FindHeavy heavy);

    const JtPartition& root() const { return *_root; } ///< all of it but its children

  private:
    friend class ObjectReader;
    class Steps;

    SharedPtr<JtPartition> _root;
    std::mutex _mutex; // for these two
    FindHeavy _findHeavy;
    std::vector<std::pair<JtLightSet*, std::uint32_t>> _lights; // that join their sets when all are made
};

/// The same for the lists of what each kind of object holds: reads it from the fields of that kind.
class ObjectReader {
  public:
    ObjectReader(GraphReader& graph, ObjectBlocks& blocks, FieldReader fields)
        : _graph(graph), _blocks(blocks), _fields(std::move(fields)) {}

    template <class T> void operator()(T& value) { _fields(value); }
    template <class... T> void operator()(const std::tuple<const T&...>& fields) { _fields(fields); }
    void textOf(JtStringPropAtom& atom) { atom.fill(_fields.chars(), _blocks); }
    void lightOf(JtLightSet& set);
    SharedPtr<PackedSegment> heavy(SegmentKind kind);
    SharedPtr<PackedData> xtSlot();
    void finish() const { _fields.finish(); }
    static constexpr bool reads = true;

  private:
    GraphReader& _graph;
    ObjectBlocks& _blocks;
    FieldReader _fields;
};

} // namespace Jt
