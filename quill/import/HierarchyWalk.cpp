/*
 * Turns the node graph of a file into assemblies, parts and instances, with a stack of visits in
 * `_path` instead of recursion. `enter` pushes a visit and does what must come before the
 * children: name, loop test, host callback, opening, construction, placing, content. `nextChild`
 * hands out the children, with levels of detail picked by the options, and `leave` takes back what
 * was registered. A visit starts with the `current` and file version of the one above, which is
 * how content finds its owner. Material overrides wait for the end of the walk.
 */
#include <quill/import/ImportRun.h>

#include <quill/attributes/_VorMaterial.h>
#include <quill/brep/VorPoint.h>
#include <quill/core/Files.h>
#include <quill/core/StringConstants.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/_VorAssembly.h>
#include <quill/hierarchy/_VorInstance.h>
#include <quill/hierarchy/_VorPart.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

// The walk over the nodes of a file, depth first. Each node becomes something, takes its attributes and
// properties, and has its children visited; what needs them comes last.

namespace {

bool isAtLeast95(int major, int minor) { return major > 9 || (major == 9 && minor >= 5); }

template <class... Text> void warn(const Text&... text) {
    post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, text..., lineEnd);
}

const JtString& placeOf(const JtPartition& file) {
    static const JtString none;
    return file.storageLocation() ? file.storageLocation()->name() : none;
}

} // namespace

ImportRun::ImportRun(_VorCADImporter& importer, const ImportOptions& options, TextureCache& textures,
                     VorEntityList* faults, VorClientData* info)
    : _importer(importer), _options(options), _callbacks(importer.callbacks()), _textures(textures),
      _faults(faults), _info(info), _sets(faults) {}

void ImportRun::fault(VorFault::FaultCode code, const std::string& message, VorEntity* entity,
                      const FaultContext& context) const {
    addFault(_faults, {code, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY}, message.c_str(),
             entity, context);
}

// Gives null when the root is null or ignored: `enter` then pushes nothing and `walk` ends at
// once. The result is moved out, so the run no longer holds it.
VorEntityPtr<VorHierarchy> ImportRun::build(const Jt::SharedPtr<JtNode>& root) {
    enter(root);
    walk();
    resolveOverrides();
    _parts = _assemblies = NodeTable(); // the nodes of a closed file would take in all that they hold
    for (const auto& file : std::exchange(_keptFiles, {})) close(*file);
    return std::move(_root);
}

// Starts at the node of the levels instead of a file. The visit is filled by hand, with the part
// as owner, and doesn't go through `enter`. `end` and `_onPath` are what `prepareChildren` sets
// otherwise; without `end` no level would be read.
void ImportRun::loadLevels(const Jt::SharedPtr<JtNode>& levels, _VorPart& part) {
    Visit& visit = _path.emplace_back();
    visit.node = levels;
    visit.parent = visit.current = &part;
    visit.end = levels->numChildren();
    _onPath.insert(levels.get());
    walk();
    resolveOverrides();
}

// `nextChild` counts on before it returns, so a child that `enter` turns away is not offered
// again. `leave` runs once for each visit that stayed on the path.
void ImportRun::walk() {
    while (!_path.empty()) {
        if (const Jt::SharedPtr<JtNode> child = nextChild(_path.back()))
            enter(child);
        else
            leave(_path.back());
    }
}

// Either leaves a visit on the path, which `walk` later hands to `leave`, or none at all. Ignored
// nodes, other names under `single` and loops are of the second kind: they have opened no file and
// are not in `_onPath`, so a pop is enough.
void ImportRun::enter(Jt::SharedPtr<JtNode> node) {
    if (!node || _importer._ignoreNode(node.get())) return;
    // `above` is read after `_path` has grown, and `visit.above` keeps it, so `_path` has to be a
    // container whose elements stay put when one is added at the end.
    Visit* const above = _path.empty() ? nullptr : &_path.back();
    Visit& visit = _path.emplace_back();
    visit.node = std::move(node);
    visit.above = above;
    if (above) {
        visit.parent = visit.current = above->current;
        visit.lod = above->lod;
        visit.major = above->major;
        visit.minor = above->minor;
    }
    readName(visit);
    if (!above) _rootName = visit.name;
    const bool isOther = _options.single && above && visit.name.known && !visit.name.isSame(_rootName);
    if (isOther || leadsBack(visit)) {
        _path.pop_back();
        return;
    }

    constexpr int leaveOut = 0, onlyContent = 1;
    int answer = VorCADImporter::VorRESPONSE_CONTINUE;
    if (_callbacks.beforeNode) {
        // The callback may put another node in place of this one, or null, which leaves it out
        // whatever the answer was.
        JtNode* chosen = visit.node.get();
        answer = _callbacks.beforeNode(chosen);
        if (chosen != visit.node.get()) {
            visit.node = chosen;
            if (!chosen) answer = leaveOut;
        }
    }
    // The visit stays on the path without children, so `leave` still runs and `afterNode` gets its
    // call for a node that `beforeNode` refused.
    if (answer == leaveOut) return;
    bool descend = true;
    openFile(visit);
    if (answer == onlyContent) {
        // Nothing is made here, so `current` is still the owner above and takes the content. With
        // the file name cleared, `takeContent` doesn't put this file's name on that owner.
        visit.fileName.clear();
    } else {
        descend = construct(visit);
        if (visit.made && !VorInfo::isFiltered(VorInfo::VorDEBUG))
            post(VorInfo::VorDEBUG, "Loaded: ", visit.made->typeIDName(), " name: ", visit.made->name(),
                 lineEnd);
        place(visit);
    }
    takeContent(visit);
    tellBefore(visit);
    if (descend && visit.current) prepareChildren(visit);
}

// What the node itself holds, beside the nodes below it.
void ImportRun::takeContent(Visit& visit) {
    VorHierarchy* node = visit.current;
    // A node that stands here once more has been read already. Only its place is its own.
    const bool again = _VorInstance::cast(visit.made) && !visit.isA<JtInstance>();
    convertAttributes(visit, again);
    if (!node) return;
    if (visit.isA<JtGroup>() && !again && visit.node->numProps()) {
        assignProperties(*visit.node, *node, true);
        if (_VorPart* part = _VorPart::cast(node))
            part->loadTessParamsFromProperties(
                [this](int level, int levels) { return chooseLevel(_options, level, levels).read; });
    }
    _VorHierarchy& block = *_VorHierarchy::cast(node);
    if (!visit.fileName.empty() && block.units()) node->setJtFilename(toVorString(visit.fileName));
    block.setJtFileVersion(visit.major, visit.minor);
}

// The order matters: `_path.size()` still counts this visit when the sets are finished, the host
// hears of the node before its file is closed, and `visit` refers into `_path`, so the pop comes
// last.
void ImportRun::leave(Visit& visit) {
    _sets.finish(_path.size());
    tellAfter(visit);
    if (_callbacks.afterNode) {
        VorRefCounted* made = visit.shape ? static_cast<VorRefCounted*>(visit.shape) : visit.made;
        _callbacks.afterNode(visit.node.get(), visit.parent, made);
    }
    if (visit.end) _onPath.erase(visit.node.get());
    closeFile(visit);
    _path.pop_back();
}

// A file may name itself, and an instance one of the nodes above it. Both would never end.
bool ImportRun::leadsBack(const Visit& visit) {
    // Two ways to be above: the very same node, or another partition node with the location of a
    // file that is now open.
    const auto isAbove = [this](const JtNode* node) {
        if (_onPath.contains(node)) return true;
        const auto* file = Jt::as<const JtPartition>(node);
        if (!file || !file->storageLocation()) return false;
        return std::ranges::any_of(_openFiles, [&](const JtPartition* open) {
            return open->storageLocation() && open->storageLocation()->isEqual(file->storageLocation().get());
        });
    };
    const JtNode& node = *visit.node;
    if (!isAbove(&node) && !(visit.isA<JtInstance>() && node.numChildren() && isAbove(node.firstChild())))
        return false;
    // `above` is set here: a root has no nodes on the path and no open files before it, so it
    // doesn't get past the test.
    const JtString& name = visit.name.known ? visit.name.base : visit.above->name.base;
    warn("'", name, "' contains itself. Skipping...");
    fault(VorFault::VorCREATE_INSTANCE_FAULT, "Node contains itself. Skipping.", visit.parent,
          toVorString(name));
    return true;
}

// Names

void ImportRun::readName(Visit& visit) {
    const JtString& property = nameProperty(*visit.node);
    visit.name = NodeName(property);
    if (visit.name.known) {
        if (property.contains("Larkin 1.0 part file.")) nameLegacyPart(visit);
    } else if (const auto* file = visit.as<JtPartition>(); file && !visit.above) {
        basename(placeOf(*file), visit.name.base);
        removeExtension(visit.name.base);
        visit.name.known = true;
    }
}

// Parts of the oldest writers all have one name.
void ImportRun::nameLegacyPart(Visit& visit) {
    static int unnamed = 0;
    if (visit.above) {
        if (JtString name = nameProperty(*visit.above->node); !name.empty()) {
            if (const int colon = name.findLast(':'); colon >= 0) name.remove(colon);
            visit.name = NodeName(name);
            return;
        }
    }
    const char* const header = "VorCADImporter::import()\n";
    const auto* file = visit.as<JtPartition>();
    if (!file) {
        const std::string name = "Unidentified Legacy Part#" + std::to_string(unnamed++);
        post(VorInfo::VorWARN, header, "Unable to determine name for legacy part\n", "Defaulting to '", name,
             "'\n");
        visit.name = NodeName(JtString(name + ".part;0;0"));
        fault(VorFault::VorHIERARCHY_NAME_FAULT,
              "Unable to determine name for legacy part. Defaulting to 'Unidentified Legacy Part#",
              visit.parent, toVorString(name + ".part;0;0"));
    } else if (const JtString& place = placeOf(*file); !place.empty()) {
        post(VorInfo::VorWARN, header, "Synthesizing part name from filename for '", place, "'\n");
        fault(VorFault::VorHIERARCHY_NAME_FAULT, "Synthesizing part name from filename.", visit.parent,
              toVorString(place));
        JtString name;
        basename(place, name);
        removeExtension(name);
        visit.name = NodeName(name + ".part;0;0");
    } else {
        post(VorInfo::VorWARN, header, "Unable to synthesizing part name from filename.\n");
        fault(VorFault::VorHIERARCHY_NAME_FAULT, "Unable to Synthesize part name from filename.",
              visit.parent);
    }
}

// Files

void ImportRun::openFile(Visit& visit) {
    auto* file = visit.as<JtPartition>();
    if (!file) return;
    // Has to be set before `ensurePartition`, which is what opens the file.
    if (_options.files == VorCADImporter::VorLOAD_FIRST && visit.above) file->setNoOpen(true);
    visit.fileName = placeOf(*file);
    if (!file->isOpen() && file->numChildren() == 0) {
        file->ensurePartition(false);
        // Remembers that this visit did the opening. `closeFile` leaves a file open that was so
        // before.
        visit.opened = file->isOpen();
    }
    file->datastoreVersion(visit.major, visit.minor);
    // The marks are taken before any child is read, so that `closeFile` can drop just the entries
    // that came after them.
    visit.partMark = _parts.mark();
    visit.assemblyMark = _assemblies.mark();
    _openFiles.push_back(file);
    // The root file gets no warning, nor does one with a negative major, though `leaveForLater`
    // turns both down when they are below 9.5. A nested 9.4 file under late load gets past this
    // line.
    if (!_options.lateLoad || visit.major < 0 || isAtLeast95(visit.major, visit.minor) || !visit.above)
        return;
    warn("Late-load not supported for: '", visit.fileName, "' as file version is earlier than JT v9.5",
         lineEnd, "File will be loaded without late-load support");
    fault(VorFault::VorLATE_LOAD_FILE_VERSION_FAULT,
          "Late-load not supported. File version is earlier than JT v9.5. File will be loaded without "
          "late-load support",
          nullptr, toVorString(visit.fileName));
}

// A structure may lie in more files than a process may have open. When every assembly is built for each of
// its places, its file stays, so that its parts are found again.
void ImportRun::closeFile(const Visit& visit) {
    auto* file = visit.as<JtPartition>();
    if (!file || _openFiles.empty() || _openFiles.back() != file) return;
    _openFiles.pop_back();
    if (!visit.opened) return;
    if (_options.assembly == VorCADImporter::VorEXPLODE_ASSEMBLY) {
        _keptFiles.emplace_back(file);
        return;
    }
    // Both tables must let go of this file's nodes before it closes.
    _parts.forgetSince(visit.partMark);
    _assemblies.forgetSince(visit.assemblyMark);
    close(*file);
}

void ImportRun::close(JtPartition& file) {
    _levels.erase(&file);
    if (file.close()) return;
    const JtString why = "Unable to read all of '" + placeOf(file) + "'";
    warn(why);
    fault(VorFault::VorFILE_OPEN_FAULT, why.utf8(), nullptr, toVorString(placeOf(file)));
}

// Children

void ImportRun::prepareChildren(Visit& visit) {
    const int children = visit.node->numChildren();
    if (const auto* file = visit.as<JtPartition>(); file && children == 0) {
        const JtString why = "Unable to open '" + placeOf(*file) + "'";
        warn(why);
        fault(VorFault::VorFILE_OPEN_FAULT, why.utf8(), visit.current, toVorString(placeOf(*file)));
    }
    // On true `end` is not set, so `nextChild` offers no levels and none is read in this walk.
    if (visit.isA<JtRangeLOD>() && leaveForLater(visit)) return;
    visit.end = children;
    if (children) _onPath.insert(visit.node.get());
}

// The levels of detail of a part, the heaviest content of most files. They can only wait when the part will
// be found in the file again.
bool ImportRun::leaveForLater(const Visit& visit) {
    using I = VorCADImporter;
    _VorPart* part = _VorPart::cast(visit.current);
    JtPartition* file = visit.node->partition();
    if (!_options.lateLoad || !part || !file || !isAtLeast95(visit.major, visit.minor) ||
        _options.brep == I::VorNO_GEOM || _options.brep == I::VorBREP_ONLY ||
        part->testLoadFlags(_VorPart::loadComplete | _VorPart::loadShapes))
        return false;
    // One index per file, built on first need. The part's name must lead to this very node; when
    // it finds another one or none, the levels are read at once.
    if (_levels.try_emplace(file, *file).first->second.find(part->getJtNameProperty()) != visit.node.get())
        return false;
    int flags = _VorPart::loadShapes, level = 0;
    if (_options.shapes != I::VorALL_LODS) flags |= _VorPart::loadShapesLevel;
    // As with a negative index in `chooseLevel`, -1 counts from the end and is the last level. The
    // highest one keeps 0.
    if (_options.shapes == I::VorLOW_LOD) level = -1;
    if (_options.shapes == I::VorLOD_BY_INDEX) level = _options.lod;
    if (_options.ulpTessellate) flags |= _VorPart::loadShapesMore;
    part->setLoadFlags(file, flags, level);
    return true;
}

Jt::SharedPtr<JtNode> ImportRun::nextChild(Visit& visit) {
    JtNode& node = *visit.node;
    while (visit.next < visit.end && visit.next < node.numChildren()) {
        const Jt::SharedPtr<JtNode> child = node.children()[visit.next++];
        if (!visit.isA<JtRangeLOD>()) return inPlainLayout(visit, child);
        const LevelChoice choice = chooseLevel(_options, visit.next - 1, visit.end);
        // Tested before `isLast`, since `chooseLevel` sets that for levels it skips as well. With
        // index 2 of 4, levels 0 and 1 are passed over, 2 is returned, and `next` jumps to 4.
        if (!choice.read) continue;
        if (choice.isSubstitute) warnAboutLevel(visit);
        if (choice.isLast) visit.next = visit.end;
        visit.lod = choice.lod;
        return inPlainLayout(visit, child);
    }
    return nullptr;
}

LevelChoice quill::chooseLevel(const ImportOptions& options, int level, int numLevels) {
    switch (int(options.shapes)) {
    case VorCADImporter::VorALL_LODS:
        return {.read = true, .lod = level};
    case VorCADImporter::VorHIGH_LOD:
        return {.read = level == 0, .isLast = true};
    case VorCADImporter::VorLOW_LOD:
        return {.read = level == numLevels - 1};
    case VorCADImporter::VorLOD_BY_INDEX: {
        // A negative index counts from the end. With 3 levels, -1 asks for 2 and gets it; 5 gets 2
        // and -5, which asks for -2, gets 0, both as substitutes. `numLevels` must be at least 1,
        // or the bounds of the clamp would be crossed.
        const long long asked = options.lod < 0 ? (long long)numLevels + options.lod : options.lod;
        const long long there = std::clamp<long long>(asked, 0, numLevels - 1);
        return {.read = level == there, .isLast = true, .isSubstitute = there != asked};
    }
    default:
        return {};
    }
}

void ImportRun::warnAboutLevel(const Visit& visit) {
    const std::string asked = "Requested LOD index (" + std::to_string(_options.lod) + ") out of range";
    const std::string used =
        "LOD index (" + std::to_string(_options.lod < 0 ? 0 : visit.end - 1) + ") used instead.";
    post(VorInfo::VorWARN, "VorCADImporter::import( )", lineEnd, asked, " for part: \"",
         visit.current->name(), "\"", lineEnd, used, lineEnd);
    fault(VorFault::VorLOD_FAULT, asked + ". " + used, visit.current, _options.lod);
}

// Placing

void ImportRun::place(Visit& visit) {
    VorHierarchy* made = visit.made;
    if (!made) return;
    const bool isUnit = _VorUnitHierarchy::cast(made);
    if (!visit.parent) {
        _root = made;
        // Only a unit can own what follows. Any other root leaves `current` null, and `enter` then
        // doesn't go on to the children.
        if (isUnit) visit.current = made;
    } else if (static_cast<VorAssembly*>(visit.parent.get())->addChild(made)) { // a part takes no nodes
        visit.current = made;
    } else {
        fault(VorFault::VorCREATE_INSTANCE_FAULT, "Unable to add node to its parent.", visit.parent,
              made->name());
    }
    if (isUnit) copyBounds(visit);
}

void ImportRun::copyBounds(const Visit& visit) {
    const JtBox3f box = visit.node->bBoxRaw(1);
    if (!box.valid()) return;
    const auto corner = [](const JtVec3f& p) { return VorEntityFactory::createPoint(p[0], p[1], p[2]); };
    const VorEntityPtr<VorPoint> min = corner(box.min), max = corner(box.max);
    visit.made->setBBox(min, max);
}

// The host follows the tree, not the core nodes: an instance and the part that it places are one step, as are
// a file and its first node.

void ImportRun::tellBefore(Visit& visit) {
    if (!_callbacks.before && !_callbacks.after) return;
    VorHierarchy* made = visit.made;
    const bool isInstance = _VorInstance::cast(made);
    VorHierarchy* told = nullptr;
    if (visit.isA<KivMetaDataNode>()) {
        // A metadata node that made nothing announces its parent instead. `tellAfter` is false
        // then but `raised` is set, so the level still sinks again in `leave`.
        told = made ? made : visit.parent.get();
        visit.tellAfter = made;
    } else {
        told = isInstance ? made : nullptr;
        visit.tellAfter = made && (!isInstance || visit.isA<JtInstance>());
    }
    if (!told) return;
    // The level is raised after this call and lowered before the one in `tellAfter`, so a node
    // that is told both times gets the same number.
    if (_callbacks.before) _callbacks.before(told, _level, _info);
    ++_level;
    visit.raised = true;
}

void ImportRun::tellAfter(const Visit& visit) {
    if (visit.raised) --_level;
    if (visit.tellAfter && _callbacks.after) _callbacks.after(visit.made, _level, _info);
}

// Materials that take the place of those further down name the way there, which stands only now.

void ImportRun::noteOverride(VorMaterial& material, VorHierarchy* node) {
    if (node && impl(material).hasOverride()) _overrides.emplace_back(&material, node);
}

void ImportRun::resolveOverrides() {
    const bool resolve = _options.resolvePaths == VorCADImporter::VorPATH_RESOLVE_ON;
    // The list is emptied first, so a later walk of the same run handles only the overrides that
    // it has noted itself.
    for (const auto& [material, node] : std::exchange(_overrides, {})) {
        VorReference target;
        VorHierarchy* last = nullptr;
        // With resolving off, it is enough that `getOverride` succeeds. With it on, the path must
        // also end at a node. A failure is reported, and the loop goes on to the next material.
        if (material->getOverride(target, resolve) && (!resolve || (target.getLastLinkNode(last) && last)))
            continue;
        JtString path;
        impl(*material).getOverridePath(path);
        post(VorInfo::VorWARN, "VorCADImporter::import( )", lineEnd,
             "Unable to resolve override material reference: ", path, lineEnd);
        fault(VorFault::VorOVERRIDE_MATERIAL_FAULT, "Unable to resolve override material reference.",
              material, toVorString(path));
    }
}
