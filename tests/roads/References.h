/*
 * Gives tests a way to put references into a model, take the model through a file and ask where
 * the references lead. refer stores the mark of the intended node in expected, and found builds
 * the same kind of map from the notes and features of a node, so a test can compare the two. Nodes
 * are compared by mark because pointers do not outlast a trip. The second class looks for PMI
 * entities by id and type instead and compares their names.
 */
#pragma once

#include "Models.h"
#include "Road.h"

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/pmi/store/_VorPMIEntityImpl.h>

/// Everything that refers to nodes, and what each is meant to lead to. Nodes are known by a mark that
/// travels.
class References : public RoadTest {
  protected:
    References() { VorEnvironment::setOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 1); }

    // A null node and one without a mark both give "?", so a reference that leads nowhere has a
    // value that can be compared.
    static std::string markOf(VorHierarchy* node) {
        VorProperty* mark = nullptr;
        VorString key, value;
        if (!node || !node->getProp("mark", mark)) return "?";
        mark->getInternal(key, value);
        return (std::ostringstream() << value).str();
    }
    template <class Node> Node marked(Node node, const char* mark) {
        VorProperty* property = VorEntityFactory::createProperty("mark", mark, 0, 1);
        property->setVisibility(node->isOfType(VorEntity::VorINSTANCE) ? VorProperty::VorHIDDEN_INSTANCE
                                                                       : VorProperty::VorHIDDEN_SHARED);
        node->addProp(property);
        return node;
    }
    using Way = std::vector<VorHierarchy*>;

    /// The text that a host makes of the nodes below the context
    static VorString pathOf(const Way& way) {
        const VorEntityPtr<VorEntityList> list = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : way) list->append(node);
        VorReference path;
        VorString text;
        EXPECT_TRUE(path.setPath(list) && path.getPath(text));
        return text;
    }
    /// A note and a feature of the context, each with one reference that has the number of the case
    void refer(VorUnitHierarchy* context, const Way& way, int number) {
        // The note and the feature are added as a pair, because found takes the note and the
        // feature at the same index to belong together. A number used twice would leave one entry
        // in expected.
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, context));
        note->addReference(number, 49, pathOf(way), -1);
        VorFeature* seam = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
        seam->addAssociatedGeometry(number, 49, pathOf(way));
        context->addFeature(seam);
        expected[number] = markOf(way.back());
    }
    static std::string markAt(VorHierarchy* context, const VorString& text) {
        VorReference path;
        // Stays null if the path does not resolve from the context, which markOf turns into "?".
        VorHierarchy* last = nullptr;
        path.setPath(text);
        if (path.resolve(context, nullptr)) path.getLastLinkNode(last);
        return markOf(last);
    }
    /// Where the two differ, both marks
    std::map<int, std::string> found(VorUnitHierarchy* context) {
        std::map<int, std::string> marks;
        for (int i = 0; i < context->numPMI(VorEntity::VorPMINOTE); ++i) {
            VorPMIEntity* note = nullptr;
            context->getPMI(i, note, VorEntity::VorPMINOTE);
            int id = 0, type = 0;
            VorString text;
            static_cast<VorPMINote*>(note)->getReference(0, id, type, text);
            marks[id] = markAt(context, text);
            VorFeature* seam = nullptr;
            context->getFeature(i, seam);
            seam->getAssociatedGeometry(0, id, type, text);
            // If the note leads to nut and the weld nowhere, the entry becomes "nut/?", which
            // differs from the plain mark in expected.
            if (const std::string mark = markAt(context, text); mark != marks[id]) marks[id] += "/" + mark;
        }
        return marks;
    }
    /// The nodes to which the first note of the context leads
    static Way wayOf(VorUnitHierarchy* context) {
        VorPMIEntity* note = nullptr;
        int id = 0, type = 0;
        VorString text;
        context->getPMI(0, note, VorEntity::VorPMINOTE);
        static_cast<VorPMINote*>(note)->getReference(0, id, type, text);
        VorReference path;
        VorEntityList* nodes = nullptr;
        if (!path.setPath(text) || !path.resolve(context, nullptr) || !path.getPath(nodes)) return {};
        Way way;
        for (int i = 0; i < nodes->length(); ++i) way.push_back(static_cast<VorHierarchy*>((*nodes)[i]));
        // The list is released here, once its nodes are copied. The copies are plain pointers, so
        // the way is good only while the model lives.
        nodes->unref();
        return way;
    }
    /// What a material of the owner is meant for, elsewhere in the model
    static VorHierarchy* overriddenBy(VorHierarchy& owner, int material = 0) {
        // The node stays null when the owner has no such material or the material has no override.
        VorAttrib* paint = nullptr;
        VorReference path;
        VorHierarchy* node = nullptr;
        if (owner.getAttrib(material, paint, VorEntity::VorMATERIAL) &&
            static_cast<VorMaterial*>(paint)->getOverride(path, 1))
            path.getLastLinkNode(node);
        return node;
    }
    // Takes the model by value and drops that hold before reading. A caller that passes a copy
    // keeps the old model alive beside the new one; std::move avoids that.
    VorEntityPtr<VorAssembly> travelled(VorEntityPtr<VorAssembly> model) {
        const std::string file = "out/" + describe::text(model->name()) + ".jt";
        EXPECT_TRUE(write(model));
        model.reset();
        return static_cast<VorAssembly*>(read(file).get());
    }
    /// A part as it comes from a file of its own
    VorEntityPtr<VorHierarchy> imported(const char* mark) {
        // Written on the first call in a directory; later calls read the same file, so the parts
        // differ by mark alone.
        if (!fs::exists(directory / "library/Part1.jt")) {
            const VorEntityPtr<VorPart> library = VorEntityFactory::createPart("Part1", 0, 0);
            library->addPolyShape(models::square(), 0);
            write(library, "library");
        }
        return marked(read("library/Part1.jt"), mark);
    }

    std::map<int, std::string> expected;
};

/// PMI that refers to other PMI
class ReferencesToPMI : public References {
  protected:
    template <class T> static T* add(VorUnitHierarchy* node, const char* name) {
        VorPMIEntity* entity = VorEntityFactory::createPMI(T::classTypeID(), node);
        entity->setName(name);
        return static_cast<T*>(entity);
    }
    template <class T> static T* get(VorUnitHierarchy* node) {
        VorPMIEntity* entity = nullptr;
        EXPECT_TRUE(node->getPMI(0, entity, T::classTypeID()));
        return static_cast<T*>(entity);
    }
    /// The name of the entity that a reference from that node leads to
    static std::string nameAt(VorUnitHierarchy* from, int id, int type, const VorString& path) {
        VorHierarchy* node = from;
        VorReference way;
        // An empty path means the starting node itself and is not resolved. With a path, the
        // entity is looked for in the last node it leads to.
        if (way.setPath(path); !path.isEmpty() && !(way.resolve(from, nullptr) && way.getLastLinkNode(node)))
            return "no node";
        VorPMIEntity* entity = nullptr;
        // Both id and type have to match; the first entity that does gives the name.
        for (int i = 0; static_cast<VorUnitHierarchy*>(node)->getPMI(i, entity, VorEntity::VorPMIENTITY); ++i)
            if (entity->getId() == id && entity->getCadType() == type)
                return entity->getImpl()->name().utf8();
        return "no entity";
    }
};
