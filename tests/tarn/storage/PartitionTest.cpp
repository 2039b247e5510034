/*
 * Saves models into memory, opens the bytes again and compares both sides. The comparison runs on
 * three levels: a text that told() makes of the graph, the saved bytes, and the arrays of each
 * mesh. Other tests close or drop the partition while a node is still held, cut the file behind
 * its info segment, or change one entry of that segment to see the edition change. Models and the
 * steps to save and open them come from the samples namespace.
 */
#include "Samples.h"

#include <quill/tarn/graph/Walks.h>

#include <gtest/gtest.h>

#include <cstring>

using namespace samples;

namespace {

// Gives the first hit of a search below the node, or null if there is none. The traverser takes a
// node that isn't const, hence the cast.
const JtNode* first(const JtNode* node, const JtType& type) {
    JtSearchTraverser search(type);
    search.traverse(const_cast<JtNode*>(node));
    return search.hits().empty() ? nullptr : search.hits().front();
}
template <class T> const T* first(const JtNode* node) {
    // The cast relies on the search having returned only nodes that are a T.
    return static_cast<const T*>(first(node, T::classTypeID()));
}

/// Everything that a graph holds, said so that any difference shows.
std::string told(const JtNode& node) {
    // Calls itself for each child, so a node with two parents is told twice, once below each. The
    // number of parents is part of the text, which makes a shared node differ from two equal
    // copies of it.
    std::ostringstream out;
    out << node.type().name() << " below " << node.numParents() << " (";
    const auto props = [&](const JtPropBase& holder) {
        for (const auto& prop : holder.props()) {
            prop.key->print(out);
            // The state is told beside the printed value, so that two atoms that print alike still
            // differ if their states do.
            out << prop.key->state() << '=' << prop.value->type().name() << prop.value->state() << ' ';
            prop.value->print(out);
            out << ", ";
        }
    };
    props(node);
    for (const auto& attribute : node.attributes()) {
        out << attribute->type().name() << int(attribute->stateFlags()) << ' ' << attribute->paletteIndex()
            << ' ';
        props(*attribute);
    }
    const JtBox3f& box = node.bounds().box;
    out << box.min[0] << ' ' << box.max[0] << ' ' << box.max[2] << ' ' << node.bounds().area << ")\n";
    for (const auto& child : node.children()) out << told(*child);
    return out.str();
}

TEST(Partition, AllThatAModelHoldsComesBack) {
    const auto model = everything();
    const auto bytes = saved(*model);
    ASSERT_FALSE(bytes.empty()) << JtErrorState::error()->code() << " " << JtErrorState::error()->line();
    const auto back = opened(bytes);
    ASSERT_TRUE(back) << JtErrorState::error()->code() << " " << JtErrorState::error()->file()
                      << JtErrorState::error()->line();
    EXPECT_EQ(told(*back), told(*model));
    // This comes before any heavy data is asked for; the same comparison at the end of the test
    // repeats it after the meshes and the Brep were used.
    EXPECT_TRUE(saved(*back) == bytes) << "the same model, read or made, gives the same file";

    const auto *part = first<KivPartNode>(back.get()), *made = first<KivPartNode>(model.get());
    EXPECT_TRUE(part->haveBrep() && part->ensureBrep() && part->brep() && !part->haveXTBrep());
    // Both instances must lead to one and the same part; a reader that made a copy for each would
    // give 1 here.
    EXPECT_EQ(part->numParents(), 2);
    EXPECT_TRUE(part->isSinglePrecision());
    // Both searches visit the graphs in the same order, so hits with the same index belong
    // together once their numbers agree.
    JtSearchTraverser was(JtVertexShape::classTypeID()), is(JtVertexShape::classTypeID());
    was.traverse(const_cast<KivPartNode*>(made));
    is.traverse(const_cast<KivPartNode*>(part));
    ASSERT_EQ(is.hits().size(), was.hits().size());
    for (std::size_t i = 0; i < is.hits().size(); ++i) {
        const auto &a = static_cast<JtVertexShape&>(*was.hits()[i]),
                   &b = static_cast<JtVertexShape&>(*is.hits()[i]);
        EXPECT_EQ(a.numTriangles(), b.numTriangles());
        const auto meshA = a.topoMesh(), meshB = b.topoMesh();
        ASSERT_TRUE(meshB);
        const Jt::VertexArrays &va = meshA->vtxRecPool()->arrays(), &vb = meshB->vtxRecPool()->arrays();
        EXPECT_TRUE(va.coords == vb.coords && va.normals == vb.normals && va.colors == vb.colors &&
                    va.flags == vb.flags);
        EXPECT_TRUE(meshA->prims().indices == meshB->prims().indices &&
                    meshA->prims().groups == meshB->prims().groups &&
                    meshA->prims().primEnds == meshB->prims().primEnds);
        EXPECT_EQ(meshA->numFaceGroups(), meshB->numFaceGroups());
        for (std::size_t j = 0; j < a.attributes().size(); ++j)
            EXPECT_TRUE(a.attribute(int(j))->isEqualHook(b.attribute(int(j))))
                << a.attribute(int(j))->type().name();
    }
    // Hit 0 is the strip set, to which everything() gave the field. Only step 1 of its three steps
    // is active, and index 3 * 7 = 21 is the first of the three doubles of vertex 7.
    const auto field = static_cast<JtVertexShape&>(*is.hits()[0]).topoMesh()->vtxRecPool()->auxFields()[0];
    EXPECT_TRUE(!field->isStepActive(0) && field->isStepActive(1) && field->doubles(1)[3 * 7] == 0.1);

    const auto* solids = first<JtAggPrimSet>(back.get());
    EXPECT_EQ(solids->primitives(), first<JtAggPrimSet>(model.get())->primitives());
    const auto* assembly = first<KivMetaDataNode>(back.get());
    EXPECT_TRUE(assembly->attribute(0)->isEqualHook(first<KivMetaDataNode>(model.get())->attribute(0)));
    EXPECT_TRUE(saved(*back) == bytes) << "also when everything was read";
}

TEST(Partition, WhatWasReachedStaysUsableAfterItWasClosed) {
    auto bytes = saved(*everything());
    auto partition = opened(bytes);
    ASSERT_TRUE(partition);
    // A counted pointer to the part alone, which has to keep it alive when the partition lets go
    // of its children.
    const SharedPtr<JtNode> part(const_cast<KivPartNode*>(first<KivPartNode>(partition.get())));
    EXPECT_EQ(part->partition(), partition.get());
    EXPECT_TRUE(partition->close());
    EXPECT_EQ(partition->numChildren(), 0);
    EXPECT_FALSE(partition->isOpen());
    // Zeros in the caller's buffer would show up in the checks below if the part still read from
    // it.
    std::memset(bytes.data(), 0, bytes.size());
    partition.reset();
    // The part's way back to its partition has to be cleared when the partition goes, or it would
    // point at a dead object.
    EXPECT_EQ(part->partition(), nullptr);
    // surface(10, 20) makes one strip a row, so there are 10.
    EXPECT_EQ(first<JtTriStripSet>(part.get())->topoMesh()->numPrims(), 10u);
    EXPECT_TRUE(static_cast<KivPartNode&>(*part).ensureBrep());
}

TEST(Partition, OneOfThousandsOfPlacesOutlivesTheOthers) {
    constexpr int places = 10000, kept = 5678;
    const auto model = make<JtPartition>();
    const auto assembly = make<JtGroup>();
    // Two parts shared by all the places: even places get the first, odd ones the second, 5000
    // each.
    const SharedPtr<JtNode> parts[] = {make<KivPartNode>(), make<KivPartNode>()};
    for (int i = 0; i < places; ++i) {
        const auto place = make<JtInstance>();
        const auto xform = moved(i, 0.1 * i, 0);
        // Which field is final changes with i % 3, and every hundredth transform has a property,
        // so neighbouring places differ in more than their position.
        xform->setFieldFinal(i % 3, true);
        if (i % 100 == 0) xform->addProp(Jt::jtPropName, make<JtInt32PropAtom>(i));
        place->addProp(Jt::jtPropName,
                       make<JtStringPropAtom>(JtString(("place " + std::to_string(i)).c_str())));
        place->appendAttribute(xform);
        place->appendChild(parts[i % 2]);
        assembly->appendChild(place);
    }
    model->appendChild(assembly);
    const auto bytes = saved(*model);
    auto back = opened(bytes);
    ASSERT_TRUE(back);
    EXPECT_TRUE(told(*back) == told(*model));
    EXPECT_TRUE(saved(*back) == bytes);

    const SharedPtr<JtNode> place = back->child(0)->child(kept);
    // From here on only the one place is held; the partition and the assembly above it are let go.
    back.reset();
    EXPECT_EQ(static_cast<JtStringPropAtom&>(*place->propValue(Jt::jtPropName)).value(),
              JtString("place 5678"));
    EXPECT_TRUE(place->attribute(0)->isEqualHook(assembly->child(kept)->attribute(0)));
    ASSERT_EQ(place->numChildren(), 1);
    // Place 5678 shared its part with 4999 others. They are gone with the partition, so the part
    // must have dropped them from its parents and name just this one.
    ASSERT_EQ(place->child(0)->numParents(), 1);
    EXPECT_EQ(place->child(0)->parent(0), place.get());
}

TEST(Partition, TheInfoSegmentIsReadAlone) {
    auto bytes = saved(*everything());
    bytes.resize(1000); // nothing behind it is looked at
    const auto stream = make<Jt::MemoryByteStream>();
    stream->setData(bytes.data(), bytes.size());
    Jt::CInfoSegment info;
    JtPartition::GetInfo(make<Jt::ProxyStorageLocation>(stream), info);
    // The sample's one insertion, the author, is all that the segment holds; its value has
    // characters beyond ASCII.
    ASSERT_EQ(info.entries().size(), 1u);
    EXPECT_EQ(static_cast<const JtStringPropAtom*>(info.entries()[0].value.get())->value(),
              JtString("Zoë 𝄞"));
}

TEST(Partition, AFileThatOnlyTellsAnotherTimeIsAnotherEdition) {
    const auto editionAt = [](const char* time) {
        // Each call builds the model anew, so equal editions for equal times also show that
        // nothing else, such as an address or the clock, enters the edition.
        const auto model = everything();
        model->infoSegment().insert("time", time);
        return opened(saved(*model))->edition();
    };
    EXPECT_EQ(editionAt("12:30"), editionAt("12:30"));
    EXPECT_NE(editionAt("12:30"), editionAt("12:31"));
}

} // namespace
