#include <quill/import/ImportRun.h>

#include <quill/core/system/Files.h>
#include <quill/hierarchy/nodes/Containment.h>
#include <quill/hierarchy/nodes/NodesByFile.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

// Which core nodes become assemblies, parts and instances. A file names a place and what stands there apart,
// so that most of them come in twos: an instance node and the part node below it are one part.

struct ImportRun::Kind {
    const char* className;
    VorFault::FaultCode code;
    /// Without the id of the file when that can't be had.
    VorHierarchy* (*create)(const NodeName& name, VorUnitHierarchy* original, bool withId);
};

namespace {

VorHierarchy* createAssembly(const NodeName& name, VorUnitHierarchy*, bool withId) {
    const VorString text = toVorString(name.base);
    return withId ? VorEntityFactory::createAssembly(text, name.version, name.id)
                  : VorEntityFactory::createAssembly(text, name.version);
}

VorHierarchy* createPart(const NodeName& name, VorUnitHierarchy*, bool withId) {
    const VorString text = toVorString(name.base);
    return withId ? VorEntityFactory::createPart(text, name.version, name.id)
                  : VorEntityFactory::createPart(text, name.version);
}

// An instance has a name of its own in a file; the factory gives it that of its original.
VorHierarchy* createInstance(const NodeName& name, VorUnitHierarchy* original, bool withId) {
    if (!withId && name.base.empty()) return VorEntityFactory::createInstance(original);
    VorEntityPtr<_VorInstance> made = new _VorInstance(original);
    return made->init(name.base, original->version(), name.id, withId) ? made.handOut() : nullptr;
}

// What stands at an instance node; any other node stands for itself.
JtNode* originalOf(const Jt::SharedPtr<JtNode>& node) {
    return node->isA(JtInstance::classTypeID()) && node->numChildren() ? node->firstChild() : node.get();
}

// Whether a node without a telling name holds others of the structure, or only its own content.
bool holdsNodes(const JtNode& node) {
    std::vector<const JtNode*> open{&node};
    std::unordered_set<const JtNode*> seen;
    while (!open.empty()) {
        const JtNode* next = open.back();
        open.pop_back();
        for (const auto& child : next->children()) {
            if (child->isA(JtPartition::classTypeID()) || !nameProperty(*child).empty()) return true;
            if (child->numChildren() && (child->numParents() < 2 || seen.insert(child.get()).second))
                open.push_back(child.get());
        }
    }
    return false;
}

} // namespace

constexpr ImportRun::Kind ImportRun::assembly{VorAssembly::className, VorFault::VorCREATE_ASSEMBLY_FAULT,
                                              createAssembly};
constexpr ImportRun::Kind ImportRun::part{VorPart::className, VorFault::VorCREATE_PART_FAULT, createPart};
constexpr ImportRun::Kind ImportRun::instance{VorInstance::className, VorFault::VorCREATE_INSTANCE_FAULT,
                                              createInstance};

// Files that are read one after the other make the same nodes as all at once, wherever these stand by now.
VorHierarchy* ImportRun::findMadeEarlier(const JtNode& original, bool isPart) const {
    const auto findIn = [&](const NodesByFile::Nodes& nodes) -> VorHierarchy* {
        for (const auto& [number, node] : nodes)
            if (_VorUnitHierarchy::cast(node)->files().import == _import &&
                bool(_VorPart::cast(node)) == isPart)
                return node;
        return nullptr;
    };
    const NodesByFile& all = NodesByFile::all();
    const JtString mark = copyMarkOf(original);
    VorHierarchy* const copy = mark.empty() ? nullptr : findIn(all.copiesOf(mark));
    return copy ? copy : findIn(all.of(placeOfReference(original)));
}

// A host may have hung the node below another copy of what its file names: that can't stand here once more.
VorHierarchy* ImportRun::findMade(const NodeTable& table, JtNode* original, VorHierarchy* parent) {
    VorHierarchy* const made = table.find(original);
    if (made || !_isGoingOn || !original) return made;
    VorHierarchy* const known = findMadeEarlier(*original, &table == &_parts);
    const _VorAssembly* assembly = known ? _VorAssembly::cast(parent) : nullptr;
    if (!known || (assembly && holds(*known, *assembly))) return nullptr;
    return known;
}

bool ImportRun::construct(Visit& visit) {
    if (!standsForNode(visit)) {
        noteItemName(visit);
        return convertContent(visit);
    }
    JtNode* original = originalOf(visit.node);
    const NodeName::Kind kind = visit.name.kind;
    if (kind == NodeName::assembly || (kind == NodeName::other && holdsNodes(*visit.node))) {
        const bool shared = _options.assembly == VorCADImporter::VorINSTANCE_ASSEMBLY;
        if (shared && visit.isA<JtInstance>())
            if (VorHierarchy* known = findMade(_assemblies, original, visit.parent))
                return placeAgain(visit, known);
        make(visit, assembly);
        if (shared)
            addMade(_assemblies, original, visit.made);
        else
            callLikeFirstCopy(visit.made, original);
    } else {
        if (VorHierarchy* known = findMade(_parts, original, visit.parent)) return placeAgain(visit, known);
        make(visit, part);
        addMade(_parts, original, visit.made);
        visit.lod = 0;
    }
    assignPlaceProperties(visit);
    return convertContent(visit);
}

// An assembly or part is named after its first place. Below that its own name may stand.
void ImportRun::noteItemName(const Visit& visit) const {
    const Visit* place = visit.above;
    const JtString& name = visit.name.base;
    if (place && _VorUnitHierarchy::cast(place->made) && visit.isA<JtPartition>())
        _VorHierarchy::cast(place->made)->setNameInOwnFile(nameProperty(*visit.node));
    if (!place || !place->isA<JtInstance>() || !_VorUnitHierarchy::cast(place->made) || !visit.name.known ||
        name.empty() || name == place->name.base)
        return;
    _VorHierarchy::cast(place->made)->setItemName(name);
}

// References in the file call an assembly by its first place, at whichever copy they stand.
void ImportRun::callLikeFirstCopy(VorHierarchy* copy, JtNode* original) {
    VorHierarchy* const first = _assemblies.find(original);
    if (!first) return _assemblies.add(original, copy);
    if (_VorHierarchy* const block = _VorHierarchy::cast(copy)) {
        _copies.emplace_back(copy);
        block->setJtNameProperty(_VorHierarchy::cast(first)->getJtNameProperty());
    }
}

ImportRun::Copy::Copy(VorHierarchy* node)
    : node(node), name(_VorHierarchy::cast(node)->getJtNameProperty()) {}
ImportRun::Copy::~Copy() { _VorHierarchy::cast(node)->setJtNameProperty(name); }

void ImportRun::addMade(NodeTable& table, JtNode* original, VorHierarchy* made) {
    table.add(original, made);
    const JtString mark = made && original ? copyMarkOf(*original) : JtString();
    if (mark.empty()) return;
    NodesByFile::remove(*made);
    _VorUnitHierarchy::cast(made)->makeFiles().import = _import;
    _VorUnitHierarchy::cast(made)->makeLoadState().setCopyMark(mark);
    NodesByFile::add(*made);
}

// What stands below was read with the original.
bool ImportRun::placeAgain(Visit& visit, VorHierarchy* original) {
    make(visit, instance, &_VorUnitHierarchy::cast(original)->unitNode());
    assignPlaceProperties(visit);
    return false;
}

// Most places have none beside their name.
void ImportRun::assignPlaceProperties(const Visit& visit) {
    if (visit.made && visit.isA<JtInstance>() && visit.node->numProps() > 1)
        assignProperties(*visit.node, *visit.made, false);
}

// Whether the node becomes one of the product structure. Others are content of the node above.
bool ImportRun::standsForNode(Visit& visit) {
    _VorPart* above = _VorPart::cast(visit.parent);
    if (!visit.name.known) {
        if (above && _options.lateLoad && visit.isExactly<KivMetaDataNode>()) {
            above->makeLoadState().setComesAtOnce();
            post(VorInfo::VorWARN, "VorCADImporter::import( )", lineEnd,
                 "Unexpected JT structure for VorPart: \"", above->nameText(), "\"", lineEnd,
                 "Part will not be late-loaded.", lineEnd);
            fault(VorFault::VorLATE_LOAD_FAULT,
                  "Late-load: " + above->nameText().utf8() +
                      ". Unexpected JT structure. Part will not be late-loaded.",
                  visit.parent, toVorString(above->nameText()));
        }
        if (!visit.parent || above || !visit.isExactly<KivPartNode>()) return false;
        JtString name = "Unnamed part";
        if (const auto* file = visit.above->as<JtPartition>()) { // which held an assembly before
            name = fileNameOf(placeOf(*file));
            removeExtension(name);
        } else if (!visit.above->isExactly<KivMetaDataNode>()) {
            return false;
        }
        visit.name = NodeName(name + ".part;0;-1:");
        return true;
    }
    // Nothing of the structure stands below a part. What has a name there is its content too.
    return !above && !isRedundant(visit);
}

// Whether the node only repeats what the one above it stands for.
bool ImportRun::isRedundant(const Visit& visit) const {
    const Visit* above = visit.above;
    if (!above || !above->name.known) return false;
    if (above->isA<JtInstance>() && visit.isA<JtPartition>()) return true;
    const bool isPair = above->isA<JtInstance>() ? visit.isA<JtGroup>()
                                                 : above->isA<JtGroup>() && !above->isA<KivMetaDataNode>() &&
                                                       !above->isA<JtPartition>() &&
                                                       (visit.isA<KivPartNode>() || visit.isA<JtInstance>());
    return isPair && visit.name.isSame(above->name);
}

// A node keeps the id of the file, by which others refer to it. When that is taken it still comes without.
void ImportRun::make(Visit& visit, const Kind& kind, VorUnitHierarchy* original) {
    const JtString& name = visit.name.base;
    visit.made = kind.create(visit.name, original, true);
    if (!visit.made) {
        const std::string failed = std::string("Failed to create ") + kind.className + ".";
        const char *again = "Attempting without id specification.",
                   *note = "NOTE: Persisted references to this node may fail.";
        post(VorInfo::VorWARN, failed, "\n", again, "\n", note, "\n");
        fault(kind.code, failed + " " + again + " " + note, visit.parent, toVorString(name));
        visit.made = kind.create(visit.name, original, false);
        if (!visit.made) fault(kind.code, failed, visit.parent, toVorString(name));
    }
    _VorUnitHierarchy* units = _VorUnitHierarchy::cast(visit.made);
    if (!units) return;
    _VorHierarchy::cast(visit.made)->setJtNameProperty(nameProperty(*visit.node));
    if (const auto* file = _openFiles.empty() ? nullptr : _openFiles.back();
        file && Jt::as<JtFSStorageLocation>(file->storageLocation().get()))
        _VorHierarchy::cast(visit.made)->setSourceOfAll(file->storageLocation());
    int id = 0;
    if (!_options.lateLoad || (_VorHierarchy::cast(visit.made)->getInitialId(id), id == visit.name.id))
        return;
    units->makeLoadState().setComesAtOnce();
    post(VorInfo::VorWARN, "Late-load: ", name, ".\n", "Problem identifying node.\n",
         "Node will not be late-loaded.\n");
    fault(VorFault::VorLATE_LOAD_FAULT,
          "Late-load: " + name.utf8() + ". Problem identifying node. Node will not be late-loaded.",
          visit.made, toVorString(name));
}
