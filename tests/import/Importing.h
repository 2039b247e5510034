/*
 * Supplies what the import tests share: small builders that put a product structure together from
 * nodes, and a fixture that saves such a structure to a file and imports it again. A test nests
 * named, with, placed and partNode into a tree, hands it to write, calls import and compares the
 * result as the one-line text of outline. The fixture keeps the last model and its fault list, and
 * each new import releases both. Pointers taken from a model are therefore good until the next
 * import, unless the test holds the model itself.
 */
#pragma once

#include <Folder.h>
#include <Library.h>
#include <tarn/storage/Samples.h>

#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorFault.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/import/structure/NodeName.h>

#include <functional>

using Jt::make;
using Jt::SharedPtr;
using I = VorCADImporter;

// With an empty name the property is left out altogether instead of being stored empty. Tests use
// this for nodes that the file leaves nameless, such as a part that is to be called after its
// file.
template <class T> SharedPtr<T> named(const std::string& name) {
    const auto node = make<T>();
    if (!name.empty()) node->addProp(Jt::jtPropName, make<JtStringPropAtom>(JtString(name)));
    return node;
}

// Gives back the parent so that calls can nest: with(with(a, b), c) appends b and then c to a. The
// result is a reference to the argument, so when the parent is a temporary it has to be copied
// within the same expression, as a const auto variable or a return by value does.
template <class Parent>
const SharedPtr<Parent>& with(const SharedPtr<Parent>& parent, const SharedPtr<JtNode>& child) {
    // The child is shared and not copied. The same node may be appended in several places, and
    // that is how the tests express several uses of one part.
    parent->appendChild(child);
    return parent;
}

/// A part node with levels of detail, the finest of the most rows.
inline SharedPtr<KivPartNode> partNode(const std::string& name, int levels = 1) {
    // The loop counts down, so the first level below the range node is the finest. With levels = 3
    // the surfaces have 3, 2 and 1 rows. Tests recognise a level by this, because a loaded shape
    // has as many sets as its surface has rows.
    const auto part = named<KivPartNode>(name);
    const auto lods = make<JtRangeLOD>();
    for (int i = levels; i > 0; --i) with(lods, with(make<JtGroup>(), samples::surface(unsigned(i), 2)));
    return with(part, lods);
}

// An instance with a name of its own above a node that others may place too. The name and id of
// the place can differ from those of the node below.
inline SharedPtr<JtInstance> placed(const std::string& name, const SharedPtr<JtNode>& what) {
    return with(named<JtInstance>(name), what);
}

/// Writes files into a directory of its own and imports them.
class ImportTest : public LibraryTest {
  protected:
    // Members are destroyed in reverse order, so _folder, declared last, would go before the model
    // and the importer. Releasing these two here lets them end while the folder object still
    // exists, which matters because a late loading model can keep its file open.
    ~ImportTest() override {
        forget();
        importer.reset();
    }

    // The name may contain a subdirectory, as in "left/bolt.jt". The test has to create that
    // directory itself before it writes there.
    std::string path(const std::string& file) const { return (_folder / file).string(); }
    VorString name(const std::string& file) const { return VorString(path(file).c_str()); }

    // Only ties a partition to a path; nothing reaches the disk before save(). Unsaved, it serves
    // as a reference from one file to another when it is placed below an instance.
    SharedPtr<JtPartition> partition(const std::string& file) const {
        return make<JtPartition>(make<JtFSStorageLocation>(JtString(path(file))));
    }
    /// A file with these nodes below its root. The nodes are the file's alone afterwards.
    void write(const std::string& file, std::initializer_list<SharedPtr<JtNode>> nodes,
               const std::string& rootName = {}) {
        // The name property sits on the partition itself, so rootName is the name of the file's
        // own node. Left empty, the file has no name inside.
        const auto root = partition(file);
        if (!rootName.empty()) root->addProp(Jt::jtPropName, make<JtStringPropAtom>(JtString(rootName)));
        for (const auto& node : nodes) root->appendChild(node);
        // In a helper an ASSERT leaves only the helper. The test that called it goes on, so a
        // failed save is reported here and probably again by what the test checks next.
        ASSERT_TRUE(root->save());
        root->removeAllChildren();
    }

    // Releases the earlier model and fault list before the new import, so faults goes in as null
    // and what the test reads afterwards comes from this import. The returned pointer is the one
    // root holds. A test that needs two models at once keeps the first in a VorEntityPtr of its
    // own.
    VorHierarchy* import(const std::string& file) {
        forget();
        root = importer->import(name(file), faults);
        return root;
    }
    // Both pointers end as null, so a second call does nothing. That happens regularly, as the
    // destructor calls it after a test that may have imported nothing.
    void forget() {
        root.reset();
        // faults is a plain pointer that the importer fills through a reference, so its count has
        // to be lowered by hand.
        if (faults) faults->unref();
        faults = nullptr;
    }

    // The codes in the order of the list, repeats included, so that a test can compare number and
    // order at once. Without a list the result is empty, the same as for a list with nothing in
    // it.
    std::vector<VorFault::FaultCode> faultCodes() const {
        std::vector<VorFault::FaultCode> codes;
        for (int i = 0; faults && i < faults->length(); ++i)
            codes.push_back(static_cast<VorFault*>((*faults)[i])->getCode());
        return codes;
    }

    VorEntityPtr<_VorCADImporter> importer = new _VorCADImporter;
    VorEntityPtr<VorHierarchy> root;
    // Plain and not a VorEntityPtr because the importer takes it by reference and sets it.
    // forget() owns the release.
    VorEntityList* faults = nullptr;

  private:
    Folder _folder;
};

/// A tree as text: "car(wheel#4 [bolt#1] >wheel#5)": parts in brackets, instances behind ">".
inline std::string outline(VorHierarchy* node) {
    // A failed import can be compared like any other result instead of crashing the test.
    if (!node) return "null";
    int id = 0;
    node->getId(id);
    // The name is followed by the id, so "bolt" with id 2 reads bolt#2, and a node whose name
    // gives no id reads #-1.
    const std::string name = quill::utf8(node->name()) + "#" + std::to_string(id);
    // Parts and instances end the descent. What is neither is cast to an assembly without a
    // further check, so the order of these tests matters.
    if (node->isOfType(VorEntity::VorPART)) return "[" + name + "]";
    if (node->isOfType(VorEntity::VorINSTANCE)) return ">" + name;
    std::string text = name + "(";
    auto* assembly = static_cast<VorAssembly*>(node);
    // Recurses into each child and puts a blank before all but the first, so an assembly without
    // children reads "a#0()".
    for (int i = 0; i < assembly->numChildren(); ++i) text += (i ? " " : "") + outline(assembly->child(i));
    return text + ")";
}

// Both casts are unchecked: node must be an assembly, and the child must really be a T. Tests
// compare the outline first or know the structure they wrote.
template <class T = VorHierarchy> T* childOf(VorHierarchy* node, int index) {
    return static_cast<T*>(static_cast<VorAssembly*>(node)->child(index));
}
