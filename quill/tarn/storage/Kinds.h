/*
 * Writes and reads what each kind of object holds through overloads of transfer(). IO is the
 * writer or the reader, and IO::reads tells which: a local is filled from the object for writing
 * and overwritten by io() in reading, so the order of the io() calls is the layout in the file.
 * Kind::of() ties the overload for one type to plain function pointers. kindOf() finds the number
 * under which an object is written, and kindAt() leads from that number back to the functions that
 * make and read it.
 */
#pragma once

#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>
#include <quill/tarn/storage/Graph.h>

// What a file keeps of each kind of node, attribute and atom, besides what all of them have. One list serves
// the writer and the reader. A kind's place in its table goes into files: new ones are added at the end.

namespace Jt {

template <class IO> void transfer(IO& io, HeavyData& data, SegmentKind kind) {
    // Reading only attaches the packed data. XTBREP gets its data from a call of its own.
    if constexpr (IO::reads)
        data.setPacked(kind == SegmentKind::XTBREP ? io.xtSlot() : SharedPtr<PackedData>(io.heavy(kind)));
    else
        io(data, kind);
}

// Node kinds without a closer overload end here and keep nothing of their own. A new kind with
// fields needs an overload, or they are silently left out.
template <class IO> void transfer(IO&, JtNode&) {}

template <class IO> void transfer(IO& io, JtPartition& partition) { // below another file's nodes
    int major = -1, minor = -1;
    JtString reference;
    if constexpr (!IO::reads) {
        // A version that is still unknown goes into the file as -1, and comes back as that.
        partition.datastoreVersion(major, minor);
        reference = io.reference(partition);
    }
    io(reference);
    io(major);
    io(minor);
    if constexpr (IO::reads) partition.setReference(reference, major, minor);
}

template <class IO> void transfer(IO& io, KivMetaDataNode& node) {
    transfer(io, node.pmiData(), SegmentKind::PMI);
}

template <class IO> void transfer(IO& io, KivPartNode& node) {
    transfer(io, static_cast<KivMetaDataNode&>(node));
    // In the order of KivPartNode::Representation, which the loop below uses as the index. Both
    // must change together.
    static constexpr SegmentKind kinds[KivPartNode::REPRESENTATIONS] = {
        SegmentKind::BREP, SegmentKind::WFREP, SegmentKind::XTBREP, SegmentKind::LIBRA, SegmentKind::FERIT};
    for (int r = 0; r < KivPartNode::REPRESENTATIONS; ++r)
        transfer(io, node.heavyData(KivPartNode::Representation(r)), kinds[r]);
    bool single = node.isSinglePrecision();
    io(single);
    if constexpr (IO::reads) node.setSinglePrecision(single);
}

template <class IO> void transfer(IO& io, JtShape& shape) {
    float level = shape.compressionLevel();
    io(level);
    if constexpr (IO::reads) shape.setCompressionLevel(level);
}

template <class IO> void transfer(IO& io, JtWireSet& set) {
    // The part of the base class goes first, in both directions. The call must name the base, or
    // it would come back to this overload.
    transfer(io, static_cast<JtShape&>(set));
    transfer(io, set.wrepData(), SegmentKind::WREP);
}

template <class IO> void transfer(IO& io, UlpShape& shape) {
    transfer(io, static_cast<JtShape&>(shape));
    transfer(io, shape.ulpData(), SegmentKind::ULP);
}

template <class IO> void transfer(IO& io, AecShape& shape) {
    transfer(io, static_cast<JtShape&>(shape));
    transfer(io, shape.primitiveData(), SegmentKind::PRIMITIVES);
}

template <class IO> void transfer(IO& io, JtVertexShape& shape) {
    transfer(io, static_cast<JtShape&>(shape));
    std::uint64_t bindings = shape.bindings();
    JtVertexShape::Counts counts = shape.counts();
    bool empty = shape.isEmpty();
    io(bindings);
    // An empty shape ends here in the file: neither mesh nor counts follow. The reader has to know
    // before it asks for them.
    io(empty);
    if constexpr (IO::reads) {
        if (empty) {
            shape.setBindings(bindings);
            return;
        }
        // Taken before the counts, as the writer puts it there, though it is used only after them.
        const auto packed = io.heavy(SegmentKind::MESH);
        for (int* count : {&counts.triangles, &counts.atoms, &counts.prims}) {
            io(*count);
            // The counts are signed and come from the file, so negative ones are refused before
            // the shape gets them.
            if (*count < 0) corrupt();
        }
        shape.setPackedMesh(packed, bindings, counts);
    } else if (!empty) {
        io(shape.meshData(), SegmentKind::MESH);
        for (int count : {counts.triangles, counts.atoms, counts.prims}) io(count);
    }
}

template <class IO> void transfer(IO& io, JtAggPrimSet& set) {
    transfer(io, static_cast<JtShape&>(set));
    std::uint64_t bindings = set.bindings();
    // In reading this is the size of a fresh set, and io(count) replaces it before the loop.
    auto count = std::uint32_t(set.primitives().size());
    io(bindings);
    io(count);
    if constexpr (IO::reads) set.setBindings(bindings);
    for (std::uint32_t i = 0; i < count; ++i) {
        JtAggPrimSet::Primitive p;
        // For writing only; a reader starts with a default primitive, and each io() below fills
        // one part of it.
        if constexpr (!IO::reads) p = set.primitives()[i];
        io(p.kind);
        io(p.origin);
        for (JtVec3f& vector : p.vectors) io(vector);
        for (float& scalar : p.scalars) io(scalar);
        io(p.color);
        if constexpr (IO::reads)
            if (!set.add(p)) corrupt();
    }
}

// For attributes whose fields() say everything. The overloads for JtLightSet and TexImage name
// their type and are therefore preferred to this one.
template <class IO, class Attribute>
    requires std::derived_from<Attribute, JtAttribute>
void transfer(IO& io, Attribute& attribute) {
    io(attribute.fields());
}

template <class IO> void transfer(IO& io, JtLightSet& set) {
    // The count goes ahead of the lights, because the reader has nothing else that tells where
    // they end.
    auto count = std::uint32_t(set.numLights());
    io(count);
    for (std::uint32_t i = 0; i < count; ++i) {
        if constexpr (IO::reads)
            io.lightOf(set);
        else
            io(SharedPtr<JtLight>(set.light(int(i))));
    }
}

template <class IO> void transfer(IO& io, TexImage& texture) {
    io(texture.fields());
    // Only the names of the locations are kept, not the paths behind them.
    std::vector<JtString> places;
    if constexpr (!IO::reads)
        for (const auto& location : texture.locations()) places.push_back(location->name());
    io(places);
    if constexpr (IO::reads) {
        texture.setPackedImages(io.heavy(SegmentKind::IMAGES));
        // Comes after fields and images are both set, so that the texture is judged as a whole.
        // Places are handed over only if it is sound.
        if (!texture.isSound() || !texture.setLocations(places)) corrupt();
    } else {
        io(texture.images(), SegmentKind::IMAGES);
    }
}

template <class IO, class Atom>
    requires std::derived_from<Atom, JtPropAtom>
void transfer(IO& io, Atom& atom) {
    io(atom.fields());
}

// No template, so it is preferred when an ObjectReader reads a string atom. Writing still goes
// through fields() above, and the two must agree on the layout.
inline void transfer(ObjectReader& io, JtStringPropAtom& atom) { io.textOf(atom); }

/// One kind: how to make an empty object, and how to write and to read what it holds.
template <class Base> struct Kind {
    const JtType& type;
    SharedPtr<Base> (*make)(ObjectBlocks&);
    void (*write)(GraphWriter&, const Base&);
    void (*read)(ObjectReader&, Base&);

    // The lambdas capture nothing and so become plain function pointers; T lives on only inside
    // them. Which transfer() is meant is settled here for each T, without virtual calls.
    template <class T> static Kind of() {
        return {T::classTypeID(), [](ObjectBlocks& blocks) -> SharedPtr<Base> { return blocks.make<T>(); },
                [](GraphWriter& io, const Base& object) {
                    // transfer() takes a changeable object because it serves both directions; the
                    // branches that set something are not compiled for the writer. The cast to T
                    // is unchecked and relies on kindOf() having matched the type.
                    transfer(io, const_cast<T&>(static_cast<const T&>(object)));
                },
                [](ObjectReader& io, Base& object) { transfer(io, static_cast<T&>(object)); }};
    }
};

std::span<const Kind<JtNode>> nodeKinds();
std::span<const Kind<JtAttribute>> attributeKinds();
std::span<const Kind<JtPropAtom>> atomKinds();

/// The place of an object's kind in its table; raises when files don't know it.
template <class Base> std::uint8_t kindOf(std::span<const Kind<Base>> kinds, const Base& object) {
    // A class that isn't in the table raises even if its base is there, so it is not written as
    // the base with its own fields lost.
    const JtType& type = object.type();
    for (std::size_t i = 0; i < kinds.size(); ++i)
        if (kinds[i].type == type) return std::uint8_t(i);
    throwStdException(JtNOT_SUPPORTED);
}

template <class Base> const Kind<Base>& kindAt(std::span<const Kind<Base>> kinds, std::uint8_t place) {
    // The place was read from a file. With 18 kinds of nodes 17 is the last good one, and 18 is
    // refused before the table is touched.
    if (place >= kinds.size()) corrupt();
    return kinds[place];
}

} // namespace Jt
