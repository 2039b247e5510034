/*
 * Merges shapes into ones whose face groups find their attributes through a palette map, and
 * splits such shapes up again. For merging, a Level gathers the shapes below a group with all that
 * is handed down to them and sorts them into buckets; merge() makes one shape of a bucket, and the
 * results replace the children of the group. For splitting, explode() cuts a shape by the palette
 * indices of its face groups, and the parts take its place. Both directions get their attributes
 * from copyOf() and its one cache, so the originals keep their own palette index.
 */
#include <quill/shapes/_VorPFGAConverter.h>

#include <quill/core/Faults.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <algorithm>
#include <set>
#include <tuple>

using namespace quill;

static constexpr std::uint32_t noPalette = JtAttribute::noPalette;
static constexpr std::uint32_t dropped = 0xFFFFFFFE; // a palette entry: the face group isn't shown

// A palette map has an entry for every face group up to the highest number. Beyond this it isn't worth it.
static constexpr unsigned maxFaceGroups = 1u << 24;

static bool isPaletteMap(const Jt::SharedPtr<JtAttribute>& attribute) {
    return attribute->isA(Jt::PaletteMap::classTypeID());
}

// A shape of a level, with what the groups between the level and the shape hand down to it.
struct _VorPFGAConverter::Source {
    // A plain pointer: the tree keeps the shape alive, so a Source must not be used once its shape
    // has been taken out of the tree.
    JtShape* shape;
    Jt::SharedPtrVec<JtAttribute> attributes; // outermost first, the shape's own last
    std::vector<JtPropBase::Prop> props;      // the shape's own first, then from the innermost group outwards

    // The shape itself, or a copy that has what was handed down to it.
    Jt::SharedPtr<JtNode> alone() const {
        // Both lists hold the shape's own entries and add the inherited ones, so equal counts mean
        // that nothing was handed down and no copy is needed.
        if (int(attributes.size()) == shape->numAttributes() && int(props.size()) == shape->numProps())
            return shape;
        const Jt::SharedPtr<JtNode> copy = Jt::clone(Jt::SharedPtr<JtNode>(shape), false);
        // Only the inherited attributes go in, ahead of the copy's own. With 5 in the list and 2
        // of them the shape's, the first 3 are inserted at 0, 1 and 2, which keeps the order from
        // the outermost inwards.
        for (std::size_t i = 0; i + std::size_t(shape->numAttributes()) < attributes.size(); ++i)
            copy->insertAttribute(int(i), attributes[i]);
        addProps(*copy);
        return copy;
    }
    void addProps(JtNode& node) const { // what the node has already stays; several may share a key
        // Keys are compared only with the properties that stood here before the loop. Comparing
        // with the appended ones too would lose all but the first of several properties in the
        // list that share a key.
        const std::size_t had = node.props().size();
        for (const auto& prop : props)
            if (std::none_of(node.props().begin(), node.props().begin() + had,
                             [&](const JtPropBase::Prop& known) { return *known.key == *prop.key; }))
                node.appendProp(prop);
    }
};

// Shapes that become one.
struct _VorPFGAConverter::Bucket {
    // Type, bindings and mark have to agree in all sources, because the merged shape can have only
    // one of each.
    const JtType* type;
    std::uint64_t bindings;
    std::optional<Shown> mark;
    std::vector<Source> sources;
};

// The shapes of one level, in the order in which they stand there.
class _VorPFGAConverter::Level {
  public:
    explicit Level(const JtNode& group) { collect(group, {}, {}); }

    std::vector<Bucket> buckets;
    std::vector<Source> others; // nothing to merge: no mesh, an empty one, or one with a palette map already
    bool isAnyMoved = false;

  private:
    // Walks down to the shapes and passes each child its own copy of the lists, so what one branch
    // adds doesn't reach its siblings.
    void collect(const JtNode& node, const Jt::SharedPtrVec<JtAttribute>& attributes,
                 const std::vector<JtPropBase::Prop>& props) {
        for (const auto& child : node.children()) {
            auto childAttributes = attributes;
            const auto& own = child->attributes();
            childAttributes.insert(childAttributes.end(), own.begin(), own.end());
            std::vector childProps(child->props().begin(), child->props().end());
            // The nearer value wins: a property from further out is handed down only when the
            // child has none with that key.
            for (const auto& prop : props)
                if (!child->propValue(prop.key)) childProps.push_back(prop);
            if (auto* shape = Jt::as<JtShape>(child.get()))
                add({shape, std::move(childAttributes), std::move(childProps)});
            else
                collect(*child, childAttributes, childProps);
        }
    }
    void add(Source source) {
        // This looks at every shape, also at those that end up among the others, since one
        // transform is enough to keep the whole level as it is.
        isAnyMoved |= std::ranges::any_of(source.attributes, [](const Jt::SharedPtr<JtAttribute>& attribute) {
            return attribute->isA(JtXform::classTypeID());
        });
        const auto* shape = Jt::as<JtVertexShape>(source.shape);
        const auto mesh = shape ? shape->topoMesh() : nullptr;
        if (!mesh || mesh->numPrims() == 0 || std::ranges::any_of(source.attributes, isPaletteMap)) {
            others.push_back(std::move(source));
            return;
        }
        // A linear search keeps the buckets in the order in which their first shapes stand in the
        // level.
        auto bucket = std::ranges::find_if(buckets, [&](const Bucket& b) {
            return b.type == &shape->type() && b.bindings == shape->bindings() && b.mark == markOf(*shape);
        });
        if (bucket == buckets.end())
            bucket = buckets.insert(bucket, Bucket{&shape->type(), shape->bindings(), markOf(*shape), {}});
        bucket->sources.push_back(std::move(source));
    }
};

_VorPFGAConverter::_VorPFGAConverter(VorHierarchy* context) : _context(context) {}
_VorPFGAConverter::~_VorPFGAConverter() = default;

// Gives the same copy for the same attribute and palette index, so shapes that shared an attribute
// share its copy too. The index is set on a clone because the original may still hang on other
// shapes.
_VorPFGAConverter::Attribute _VorPFGAConverter::copyOf(const Attribute& attribute,
                                                       std::uint32_t paletteIndex) {
    Attribute& copy = _copies[{attribute, paletteIndex}];
    if (!copy) {
        copy = attribute.clone();
        copy->setPaletteIndex(paletteIndex);
    }
    return copy;
}

// Merging

using FaceGroupKey = std::tuple<const JtType*, std::uint64_t, std::optional<Shown>, unsigned>;

// Tells whether no face group number occurs twice among shapes that would share a bucket. Two
// shapes of the same type, bindings and mark that both have face group 4 give false; if their
// bindings differ, both may have it. The search ends at the first duplicate.
static bool areUnique(const JtNode& node, std::set<FaceGroupKey>& seen) {
    const bool isRange = node.isA(JtRangeLOD::classTypeID());
    return std::ranges::all_of(node.children(), [&](const auto& child) {
        if (isRange && child->isA(JtGroup::classTypeID())) seen.clear(); // another level
        const auto* shape = Jt::as<JtVertexShape>(child.get());
        if (!shape) return areUnique(*child, seen);
        const auto mesh = shape->topoMesh();
        return !mesh || std::ranges::all_of(mesh->faceGroups(), [&](const Jt::FaceGroup& group) {
            return seen.emplace(&shape->type(), shape->bindings(), markOf(*shape), group.number).second;
        });
    });
}

bool _VorPFGAConverter::checkForUniqueFaceGroups(const JtNode* node) {
    std::set<FaceGroupKey> seen;
    return !node || areUnique(*node, seen);
}

// Only groups directly below a range node are levels to merge; through all other nodes it just
// descends. The result is false only when a shape can't be put back into its level. Duplicate face
// group numbers leave the range node unchanged and still give true.
bool _VorPFGAConverter::convertToPFGA(JtNode* node, VorEntityList* faults) {
    if (!node) return true;
    const bool isRange = node->isA(JtRangeLOD::classTypeID());
    if (isRange && !checkForUniqueFaceGroups(node)) {
        const auto isShared = [](const Bucket& bucket) { return bucket.sources.size() > 1; };
        // A child exists here, because a node without children can't have duplicates. When the
        // first level has no bucket with several shapes, the node is left alone without a warning.
        const JtNode* first = node->firstChild();
        if (!first->isA(JtGroup::classTypeID()) || std::ranges::none_of(Level(*first).buckets, isShared))
            return true;
        const char* const why = "Unable to consolidate shapes into PFGA form due to non-unique TessGrpId";
        addToFault(
            faults,
            {VorFault::VorPFGA_CONVERSION_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
            why, _context);
        post(VorInfo::VorWARN, "VorCADExporter::exportJT( )\n", why, "\n");
        return true;
    }
    for (const auto& child : node->children()) {
        if (!isRange || !child->isA(JtGroup::classTypeID())) {
            if (!convertToPFGA(child.get(), faults)) return false;
            continue;
        }
        const Level level(*child);
        if (level.isAnyMoved) continue; // a transform holds for whole shapes alone
        // The new list is complete before the children are removed. It holds references, and
        // alone() may return the very shape that stands in the level; removing first could destroy
        // shapes that are still needed.
        Jt::SharedPtrVec<JtNode> shapes;
        for (const Bucket& bucket : level.buckets) {
            // A null from merge() isn't an error: the sources weren't changed, so they go back one
            // by one with what they inherited.
            if (const auto merged = merge(bucket))
                shapes.push_back(merged);
            else
                for (const Source& source : bucket.sources) shapes.push_back(source.alone());
        }
        for (const Source& source : level.others) shapes.push_back(source.alone());
        // This also removes the groups between the level and its shapes. Nothing of theirs is lost
        // to the shapes, since their attributes and properties were handed down by collect().
        child->removeAllChildren();
        for (const auto& shape : shapes)
            if (!child->appendChild(shape)) return false;
    }
    return true;
}

// One shape with the primitives of all sources; null when they are better left apart.
Jt::SharedPtr<JtNode> _VorPFGAConverter::merge(const Bucket& bucket) {
    // A single shape gains nothing from a palette map.
    if (bucket.sources.size() == 1) return nullptr;
    const auto meshOf = [](const Source& source) { return source.shape->topoMesh(); };
    const Jt::SharedPtr merged = static_cast<JtVertexShape*>(bucket.type->createInstance());
    merged->setBindings(bucket.bindings);
    const auto mesh = merged->topoMesh();
    const auto pool = meshOf(bucket.sources[0])->vtxRecPool();
    // When all sources lie on one pool with the right bindings, the merged mesh uses that pool
    // too. Otherwise it keeps the one it was created with, and the primitives bring their vertices
    // along.
    if (pool->bindings() == bucket.bindings &&
        std::ranges::all_of(bucket.sources, [&](const Source& s) { return meshOf(s)->vtxRecPool() == pool; }))
        mesh->setVtxRecPool(pool); // no vertex is copied
    const ScopedTopoMeshWrite lock(mesh);

    JtVec<std::uint32_t> palette;
    std::uint32_t number = 0; // of a source, among those with attributes
    const Jt::SharedPtr map = new Jt::PaletteMap;
    for (const Source& source : bucket.sources) {
        const bool hasAttributes = !source.attributes.empty();
        const auto from = meshOf(source);
        const auto& groups = from->faceGroups();
        // The last face group has to have the highest number, since the palette is sized by it and
        // then indexed with all the others. Level::add() lets only meshes with primitives come
        // this far.
        if (groups.back().number >= maxFaceGroups) return nullptr;
        if (groups.back().number >= palette.size()) palette.resize(groups.back().number + 1);
        for (std::size_t g = 0; g < groups.size(); ++g) {
            // A group ends where the next one starts, the last at the end of the mesh. Groups that
            // start at 0 and 12 in a mesh of 20 primitives have 12 and 8.
            const unsigned end = g + 1 < groups.size() ? groups[g + 1].firstPrim : from->numPrims();
            if (!mesh->addPrimitives(groups[g].number, *from, groups[g].firstPrim, end - groups[g].firstPrim))
                return nullptr;
            palette[groups[g].number] = hasAttributes ? number : noPalette;
        }
        // The map is attached once, ahead of the first attributes, and filled after the loop. If
        // no source has attributes, the shape gets no map.
        if (hasAttributes && number == 0) merged->appendAttribute(map);
        for (const auto& attribute : source.attributes) merged->appendAttribute(copyOf(attribute, number));
        source.addProps(*merged);
        // Only sources with attributes use up a number. Of three sources where the second has
        // none, the first gets 0, the second noPalette and the third 1.
        number += hasAttributes;
    }
    map->setPaletteMap(palette);
    return merged;
}

// Splitting

// Slot 0 belongs to what is tied to no palette index, slot i + 1 to the palette index i.
static std::uint32_t slotOf(std::uint32_t paletteIndex) { return paletteIndex + 1; }

// The result tells whether any shape was split, not whether all went well; a null node gives
// false.
bool _VorPFGAConverter::convertFromPFGA(JtNode* node, VorEntityList* faults) {
    if (!node) return false;
    bool converted = false;
    for (int i = 0; i < node->numChildren(); ++i) {
        const Jt::SharedPtr child = node->child(i);
        if (!child->isA(JtShape::classTypeID())) {
            converted |= convertFromPFGA(child.get(), faults);
            continue;
        }
        const auto* shape = Jt::as<JtVertexShape>(child.get());
        const auto parts = shape ? explode(*shape, faults) : Jt::SharedPtrVec<JtNode>();
        if (parts.empty()) continue;
        // The parts go in where the shape stood, and the index ends on the last of them, so that
        // they aren't visited again. A shape at 2 with three parts fills 2, 3 and 4, and the loop
        // goes on at 5. The reference in child keeps the shape alive meanwhile.
        node->removeChild(i);
        for (const auto& part : parts) node->insertChild(part, i++);
        --i;
        converted = true;
    }
    return converted;
}

// A shape for each slot; none when the shape has no palette map.
Jt::SharedPtrVec<JtNode> _VorPFGAConverter::explode(const JtVertexShape& shape, VorEntityList* faults) {
    struct Slot {
        Jt::SharedPtrVec<JtAttribute> attributes;
        std::vector<Jt::FaceGroup> groups;
    };
    std::map<std::uint32_t, Slot> slots; // only those that occur: a file may name any number
    const Jt::PaletteMap* map = nullptr;
    std::uint32_t lastOfAttributes = 0, lastOfGroups = 0;
    for (const auto& attribute : shape.attributes()) {
        if (isPaletteMap(attribute)) {
            // The map itself goes into no slot, so the parts come out without one. Of several maps
            // the last counts.
            map = static_cast<const Jt::PaletteMap*>(attribute.get());
            continue;
        }
        const std::uint32_t slot = slotOf(attribute->paletteIndex());
        slots[slot].attributes.push_back(attribute);
        lastOfAttributes = std::max(lastOfAttributes, slot);
    }
    const auto mesh = map ? shape.topoMesh() : nullptr;
    if (!mesh) return {};

    const auto& palette = map->paletteMap();
    for (const Jt::FaceGroup& group : mesh->faceGroups()) {
        // A face group beyond the end of the palette counts as tied to no index and joins slot 0.
        const std::uint32_t index = group.number < palette.size() ? palette[group.number] : noPalette;
        if (index == dropped) continue;
        slots[slotOf(index)].groups.push_back(group);
    }
    for (std::size_t f = 0; f < std::min<std::size_t>(palette.size(), mesh->numFaceGroups()); ++f)
        if (palette[f] != dropped) lastOfGroups = std::max(lastOfGroups, slotOf(palette[f]));
    // The highest slot named by the palette should be the highest that has attributes. If the
    // palette goes up to index 3 and the attributes up to 4, slots 4 and 5 differ. That only
    // brings a warning; the split goes on.
    if (lastOfGroups != lastOfAttributes) {
        const char* const why =
            "Shape to attribute mapping does not match up correctly, per face group attribute "
            "conversion may not be accurate.";
        post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, why, lineEnd);
        addFault(
            faults,
            {VorFault::VorPFGA_CONVERSION_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
            why, _context);
    }

    Jt::SharedPtrVec<JtNode> parts;
    for (const auto& [number, slot] : slots) {
        const Jt::SharedPtr part = static_cast<JtVertexShape*>(shape.type().createInstance());
        part->setBindings(shape.bindings());
        const auto partMesh = part->topoMesh();
        // All parts lie on the vertex pool of the split shape, so only primitives are added.
        partMesh->setVtxRecPool(mesh->vtxRecPool());
        const ScopedTopoMeshWrite lock(partMesh);
        for (const Jt::FaceGroup& group : slot.groups)
            partMesh->addPrimitives(group.number, *mesh, group.firstPrim, mesh->numPrims(group.number));
        // In a part the attributes hold for the whole shape, so their copies lose the palette
        // index.
        for (const auto& attribute : slot.attributes) part->appendAttribute(copyOf(attribute, noPalette));
        for (const auto& prop : shape.props()) part->appendProp(prop);
        parts.push_back(part);
    }
    return parts;
}
