#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/VorPoint.h>
#include <quill/core/CoreCalls.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileExport.h>
#include <quill/export/files/FileNaming.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <filesystem>
#include <optional>

// Which files an export writes, and where they lie.

namespace quill {
namespace {

template <class Node> bool isAnnotated(Node& node) { return holdsPMI(node) || node.hasCAE(); }

bool hasContent(_VorPart& part) {
    VorBrep* brep = nullptr;
    VorWrep* wires = nullptr;
    VorAdvPrimSet* solids = nullptr;
    part.getAdvPrim(solids);
    return part.hasShapes() || part.getBrep(brep) || part.hasXTBrepData() || part.getWrep(wires) || solids ||
           part.hasULP() || part.hasSTT() || isAnnotated(part);
}

bool isBare(const _VorAssembly& assembly) { return !assembly.isComplete() && !isAnnotated(assembly); }

bool hasSelections(VorAssembly& node) {
    const _VorLayerManager* layers = _VorLayerManager::inUse();
    _VorReferenceSetManager* sets = _VorReferenceSetManager::instance();
    return (layers && !(layers->findLayerFiltersForNode(&node).empty() &&
                        layers->findLayersContainingEntity(&node).empty())) ||
           (sets && sets->numReferenceSets(&node) > 0);
}

// Mass properties, counts, and what other systems know the assembly by
bool hasIdentity(const _VorAssembly& assembly) {
    const auto written = Jt::make<KivMetaDataNode>();
    if (const _VorCADPropertyStore* store = assembly.cadPropertyStore()) store->writeProperties(*written);
    return written->numProps() > 0 || assembly.numRefIdProps() > 0 || assembly.isMarkedAsComponent();
}

bool sortsPMI(const VorUnitHierarchy& node) {
    VorUnitHierarchy::VorPMISortMethod method{};
    VorUnitHierarchy::VorPMISortDirection direction{};
    VorUnitHierarchy::VorPMISortGrouping grouping{};
    VorString custom;
    int numExcluded = 0, *excluded = nullptr;
    node.getPMISortMethod(method, direction);
    node.getPMISortGrouping(VorUnitHierarchy::VorPMI_SORT_FIRST, grouping, custom);
    node.getPMISortExcludes(numExcluded, excluded);
    if (excluded) VorEntityFactory::deleteMemory(static_cast<void*>(excluded));
    return method || grouping || numExcluded;
}

// Whether a part can take over all that is said of the assembly
bool isPlain(const _VorAssembly& assembly) {
    const _VorAttribList& attributes = assembly.attributes();
    auto& node = static_cast<VorAssembly&>(assembly.node());
    return !isAnnotated(assembly) && !hasSelections(node) && !hasIdentity(assembly) && !sortsPMI(node) &&
           !assembly.defaultModelView() && !assembly.numUnknownProperties(true) &&
           !assembly.numUnknownProperties(false) && !assembly.numCoreAttributes(1) &&
           !assembly.numCoreAttributes(2) && attributes.num(VorEntity::VorMATERIAL) < 2 &&
           attributes.size() ==
               attributes.num(VorEntity::VorTRANSFORM) + attributes.num(VorEntity::VorMATERIAL);
}

// In the file the part has one material, its own if there is any. That may let the assembly's through, or
// that one may hold against it.
bool showsThrough(const _VorAssembly& assembly, const _VorPart& part) {
    using A = VorAttrib;
    const auto materialOf = [](const _VorHierarchy& node) {
        const int count = node.attributes().num(VorEntity::VorMATERIAL);
        return static_cast<VorMaterial*>(count ? node.attributes().get(count - 1, VorEntity::VorMATERIAL)
                                               : nullptr);
    };
    const auto hasField = [](const VorMaterial& material, A::VorFieldInheritanceType inheritance) {
        int field = 0;
        while (field < _VorMaterial::fieldCount &&
               impl(material).inheritance(_VorMaterial::Field(field)) != inheritance)
            ++field;
        return field < _VorMaterial::fieldCount;
    };
    const VorMaterial *outer = materialOf(assembly), *inner = materialOf(part);
    return outer &&
           (impl(*outer).hasOverride() || (inner && (hasField(*outer, A::VorFIELD_INHERITANCE_FINALIZE) ||
                                                     hasField(*inner, A::VorFIELD_INHERITANCE_SUPPRESS))));
}

// One of two transforms remains, and says no more than where the part stands.
bool wouldLoseTransform(const _VorAssembly& assembly, const _VorPart& part) {
    const auto saysMore = [](const _VorHierarchy& node) {
        const _VorAttribList& attributes = node.attributes();
        for (int i = 0; VorAttrib* transform = attributes.get(i, VorEntity::VorTRANSFORM); ++i)
            if (const _VorAttrib& each = *_VorAttrib::partOf(transform);
                !each.name().empty() || each.properties().numProps())
                return true;
        return false;
    };
    return assembly.attributes().num(VorEntity::VorTRANSFORM) && (saysMore(assembly) || saysMore(part));
}

} // namespace

bool ExportRun::divideIntoFiles() {
    const auto isLeftOut = [this](int node, const JtString& file) { return leavesOut(node, file); };
    _owners = std::make_unique<FileOwners>(
        _tree, _toBuffer ? std::nullopt : std::optional(_exporter.paths().exportPath.utf8()));
    if (!nameFiles(_tree, *_owners, _exporter, _options, isLeftOut, _faults)) return false;
    for (int head : _tree.divideIntoFiles()) {
        const ExportTree::FileName& name = _tree.fileName(_tree[head].name);
        _files.push_back({head, name.name, name.directory, {}, {}});
    }
    return true;
}

// What holds nothing needs no file of its own: it stands in the one above.
bool ExportRun::leavesOut(int number, const JtString& file) const {
    if (number == 0 || !_options.is(X::VorDEGEN_OUTPUT_SKIP_ON)) return false;
    const _VorHierarchy& head = *_tree[number].block;
    const _VorAssembly* assembly = _VorAssembly::cast(&head.node());
    if (!_options.is(X::VorCUSTOM)) return assembly && isBare(*assembly);
    // Who writes assemblies alone has the parts elsewhere, and made these only to name their files.
    if (!assembly && !_options.is(X::VorASSEMBLY_AND_PARTS)) return false;
    // A host that is asked about parts may fill them only then.
    const bool isEmpty = assembly ? isBare(*assembly)
                                  : !_exporter._partPreCB && !_exporter._partPostCB &&
                                        !hasContent(*_VorPart::cast(&head.node()));
    if (!isEmpty) return false;
    const std::string kind = assembly ? "assembly" : "part";
    const std::string text = "The " + kind + ": " + head.nameText().utf8() +
                             " is degenerate. Due to export options the file: " + file.utf8() +
                             " representing the " + kind + " will not be output.   Skipping...";
    fault(VorFault::VorEXPORT_DEGENERATE_FAULT, VorFault::VorMESSAGE_SEVERITY, text, &head.node(),
          toVorString(file));
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, text, lineEnd);
    return true;
}

// In the order in which the host sees them: the root first, the deepest last.
ExportRun::FileList ExportRun::chooseFiles() {
    FileList files;
    for (int i = 0; i < int(_files.size()); ++i) files.push_back(i);
    if (_options.is(X::VorAUTO_REDUCE_ON) && !_options.is(X::VorASSEMBLY_ONLY)) reduce(files);
    if (files.size() > 1) _tree.measureDepths();
    std::stable_sort(files.begin(), files.end(),
                     [this](int a, int b) { return _tree[file(a).head].depth < _tree[file(b).head].depth; });
    if (!_options.is(X::VorASSEMBLY_AND_PARTS)) leaveOutOtherTypes(files);
    return files;
}

// A part that is all there is in an assembly goes into the assembly's file, in its place. Not into one that
// an assembly was read from, or that the product around it leads to: there an assembly is looked for.
void ExportRun::reduce(FileList& files) {
    const _VorAssembly* assembly = _VorAssembly::cast(&node(0));
    if (files.size() != 2 || !assembly || assembly->children().size() != 1 || !isPlain(*assembly)) return;
    File& only = file(files[1]);
    const _VorPart* part = _VorPart::cast(&node(only.head));
    if (!part || isUnread(only.head) || *assembly->children().begin() != &node(only.head)) return;
    if (showsThrough(*assembly, *part) || wouldLoseTransform(*assembly, *part)) return;
    const VorUnits outer = assembly->getUnitsValue(), inner = part->getUnitsValue();
    if (outer != inner && outer != VorUNKNOWN && inner != VorUNKNOWN) return;
    const std::string target = locationOf(file(files[0]))->name().utf8();
    const auto* old = Jt::as<JtFSStorageLocation>(assembly->source().get());
    std::error_code none;
    if (old && std::filesystem::equivalent(SourceFile::pathOf(*old), target, none)) return;
    if (isPlacedFrom(*assembly, target)) return;
    only.name = file(files[0]).name;
    _root = only.head;
    _reducedFrom = assembly;
    files.erase(files.begin());
}

// A file with nodes of both types belongs to neither export.
void ExportRun::leaveOutOtherTypes(FileList& files) {
    const auto unwanted = _options.is(X::VorASSEMBLY_ONLY) ? VorEntity::VorPART : VorEntity::VorASSEMBLY;
    std::erase_if(files, [&](int number) {
        const File& each = file(number);
        const auto content = _tree.contentOf(each.head);
        bool holdsUnwanted = false, holdsWanted = false;
        for (int node : content.nodes)
            if (_tree.holds(content, node) && _tree[node].type != VorEntity::VorINSTANCE)
                (_tree[node].type == unwanted ? holdsUnwanted : holdsWanted) = true;
        if (!holdsUnwanted) return false;
        if (!holdsWanted) return true; // it comes with an export of the other type
        warn(VorFault::VorEXPORT_DEGENERATE_FAULT, each.head, each.name,
             "The file would hold assemblies and parts. An export of one of them alone doesn't write it.");
        return true;
    });
}

// The host asked for a file, and there is nothing to put into it.
bool ExportRun::isRootEmpty() const {
    const _VorAssembly* root = _VorAssembly::cast(&node(0));
    if (!_options.is(X::VorDEGEN_OUTPUT_SKIP_ON) || !root || !isBare(*root)) return false;
    const char* const why = "The root is an assembly without children. Nothing was written.";
    fault(VorFault::VorEXPORT_DEGENERATE_FAULT, VorFault::VorWARNING_SEVERITY, why, &node(0),
          toVorString(_files.front().name));
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, why, lineEnd);
    return true;
}

bool ExportRun::isUnread(int node) const {
    const _VorUnitHierarchy* unit = _tree[node].block->units();
    return unit && unit->loadState().isUnread();
}

bool ExportRun::isNamedByHost(const File& file) const {
    return _options.is(X::VorCUSTOM) && !_tree[file.head].block->isFilenameImported();
}

Jt::SharedPtr<JtStorageLocation> ExportRun::locationOf(const File& file) const {
    if (file.location) return file.location;
    JtString name = file.name;
    name.replace('\\', '/');
    const auto path = std::filesystem::path(_directory.utf8()) / file.directory.utf8() / name.utf8();
    return Jt::make<JtFSStorageLocation>(JtString(path.lexically_normal().native()));
}

std::string ExportRun::pathOf(const JtStorageLocation& location) const {
    const auto* const file = Jt::as<JtFSStorageLocation>(&location);
    return file ? _owners->pathOf(file->path()) : std::string();
}

Jt::SharedPtr<JtPartition> ExportRun::newPartition(const File& file) const {
    const auto partition = Jt::make<JtPartition>(locationOf(file));
    const _VorHierarchy& head = *_tree[file.head].block;
    if (head.type() == VorEntity::VorASSEMBLY)
        partition->addProp(Jt::make<JtStringPropAtom>("PartitionType"),
                           Jt::make<JtStringPropAtom>("Assembly"));
    return partition;
}

// Those that the host gave the node go before those of its content. Those of an import only serve where
// nothing else is known.
void ExportRun::useStoredBounds(File& file, bool importedToo) {
    const _VorHierarchy& head = *_tree[file.head].block;
    if (!head.getBBoxMin() || !head.getBBoxMax() || (head.isBBoxImported() && !importedToo)) return;
    const auto corner = [](const VorPoint& point) {
        double x = 0, y = 0, z = 0;
        point.get(x, y, z);
        return JtVec3f{float(x), float(y), float(z)};
    };
    file.partition->setBBox({corner(*head.getBBoxMin()), corner(*head.getBBoxMax())});
}

} // namespace quill
