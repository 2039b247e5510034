/*
 * Implements the factory functions for assemblies, parts, instances, part tables, reference maps
 * and traversers. The first three pass through initialised, which runs init on the fresh node,
 * adds a name property where it applies and gives the node out, or returns null when init fails.
 * The other three need no such step and go straight from new to created. Each creator opens a Call
 * first, so that arguments and result are recorded together.
 */
#include <quill/attributes/VorProperty.h>
#include <quill/core/Creating.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorTraverser.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/part/_VorPartTable.h>
#include <quill/hierarchy/references/_VorReferenceMap.h>

#include <optional>

using quill::Call;
using quill::created;
using quill::post;

namespace {

// What initialised needs besides the node itself, so that one template serves named nodes and
// instances alike.
struct NewNode {
    const char* heading;
    VorString name;
    int version;
    std::optional<int> id; // without one it gets an id when somebody asks
};

// Nodes carry their name as a visible property too, unless the host has switched that off.
void addNameProperty(VorHierarchy& node) {
    // Tested for each new node, so a change of the option affects only nodes made afterwards.
    if (!VorEnvironment::testOption(VorEnvironment::VorNAME_PROPERTY_ENABLED, 1)) return;
    const VorEntityPtr<VorProperty> name = VorEntityFactory::createProperty("Name", node.name(), 1, 1);
    node.addProp(name);
}

// The entity pointer takes the bare node at once, so the early return after a failed init leaves
// the release to it. On success handOut passes the node on to the caller.
template <class Node> Node* initialised(Node* made, const NewNode& how) {
    VorEntityPtr<Node> node = made;
    // The flag, not the number, tells whether there is an id: without one init gets -1 and false,
    // while a host that really passes -1 gets -1 and true.
    if (!node->init(quill::core(how.name), how.version, how.id.value_or(-1), how.id.has_value())) {
        post(VorInfo::VorERROR, how.heading, "\n", "Failed to initialize ", node->typeIDName(), ".\n");
        return nullptr;
    }
    // Must follow init, because the property copies the name that init has given the node.
    if (node->units()) addNameProperty(*node);
    return node.handOut();
}

// T is the public type that is reported and returned, Node the concrete class that is built. Both
// overloads of a creator record the same name and differ only in whether instId appears.
template <class T, class Node>
T* createNode(const char* creator, const char* heading, const VorString& name, int version,
              std::optional<int> id) {
    Call call(VorEntityFactory::className, creator);
    if (call) {
        call.in("name", name);
        call.in("versionNum", version);
        if (id) call.in("instId", *id);
    }
    return created<T>(call, initialised(new Node, {heading, name, version, id}));
}

VorInstance* createInstanceOf(VorUnitHierarchy* hier, std::optional<int> id) {
    Call call(VorEntityFactory::className, "createInstance");
    if (call) {
        call.in("hier", hier);
        if (id) call.in("instId", *id);
    }
    // Has to come before the node is built, as the name and version of the instance are read from
    // hier.
    if (!hier)
        return quill::refused<VorInstance>(call, VorInfo::VorERROR, "VorEntityFactory::createInstance()\n",
                                           "Failed to create VorInstance - NULL input VorHierarchy.\n");
    return created<VorInstance>(
        call, initialised(new _VorInstance(hier),
                          {"VorEntityFactory::createInstance()", hier->name(), hier->version(), id}));
}

} // namespace

// The empty braces become an empty optional, which leaves the id to be assigned on demand.
VorAssembly* VorEntityFactory::createAssembly(const VorString& name, int versionNum) {
    return createNode<VorAssembly, _VorAssembly>("createAssembly", "VorEntityFactory::createAssembly()", name,
                                                 versionNum, {});
}
VorAssembly* VorEntityFactory::createAssembly(const VorString& name, int versionNum, int instId) {
    return createNode<VorAssembly, _VorAssembly>("createAssembly", "VorEntityFactory::createAssembly()", name,
                                                 versionNum, instId);
}
VorPart* VorEntityFactory::createPart(const VorString& name, int versionNum) {
    return createNode<VorPart, _VorPart>("createPart", "VorEntityFactory::createPart()", name, versionNum,
                                         {});
}
VorPart* VorEntityFactory::createPart(const VorString& name, int versionNum, int instId) {
    return createNode<VorPart, _VorPart>("createPart", "VorEntityFactory::createPart()", name, versionNum,
                                         instId);
}
VorInstance* VorEntityFactory::createInstance(VorUnitHierarchy* hier) { return createInstanceOf(hier, {}); }
VorInstance* VorEntityFactory::createInstance(VorUnitHierarchy* hier, int instId) {
    return createInstanceOf(hier, instId);
}

VorPartTable* VorEntityFactory::createPartTable() {
    Call call(className, "createPartTable");
    return created<VorPartTable>(call, new _VorPartTable);
}

VorReferenceMap* VorEntityFactory::createReferenceMap() {
    Call call(className, "createReferenceMap");
    return created<VorReferenceMap>(call, new _VorReferenceMap);
}

VorTraverser* VorEntityFactory::createTraverser() {
    Call call(className, "createTraverser");
    return created<VorTraverser>(call, new _VorTraverser);
}
