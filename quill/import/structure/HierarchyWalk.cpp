/*
 * Walks the nodes of a file with a stack of visits in place of recursion, and builds the host's
 * tree from them. enter pushes a visit, lets the host choose, opens the file, makes and places a
 * node, reads its content and sets how many children to visit; nextChild hands these out, and
 * leave does what needs them finished. Work that needs the whole tree, such as override paths, PMI
 * and default views, is collected on the way and done in finish. build starts with a new tree,
 * while readFileOf and loadLevels hang their first visit on a node that exists already.
 */
#include <quill/import/ImportRun.h>
#include <quill/import/content/ShownGeometry.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/VorPoint.h>
#include <quill/features/exchange/Exchange.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/NodePatterns.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/store/Association.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/LookAhead.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

// The walk over the nodes of a file, depth first. Each node becomes something, takes its attributes and
// properties, and has its children visited; what needs them comes last.

ImportRun::ImportRun(_VorCADImporter& importer, const ImportOptions& options, TextureCache& textures,
                     VorEntityList* faults, VorClientData* info)
    : _importer(importer), _options(options), _callbacks(importer.callbacks()), _textures(textures),
      _faults(faults), _info(info), _sets(faults) {}

// Owns the importer that it refers to. Members are initialized in the order in which the class
// declares them, so _ownImporter has to be declared before _importer. No list of faults and no
// host data are attached.
ImportRun::ImportRun(const ImportOptions& options, TextureCache& textures)
    : _ownImporter(new _VorCADImporter), _importer(*_ownImporter), _options(options), _callbacks(),
      _textures(textures), _faults(nullptr), _info(nullptr), _sets(nullptr) {}

// Runs on one thread form a chain through _around, so they have to end in the reverse order of
// their beginning.
ImportRun::~ImportRun() { running = _around; }

thread_local const ImportRun* ImportRun::running = nullptr;

// Looks through all runs of this thread, from the innermost outwards, for one whose current node
// is the given one or lies below it. A visit that is done no longer counts, so a callback at its
// end sees that node as finished while those above it are still being filled.
bool ImportRun::isFilling(const VorHierarchy& node) {
    for (const ImportRun* run = running; run; run = run->_around) {
        const Visit* visit = run->_path.empty() ? nullptr : &run->_path.back();
        if (visit && visit->isDone) visit = visit->above;
        for (const VorHierarchy* at = visit ? visit->current.get() : nullptr; at; at = at->parent())
            if (at == &node) return true;
    }
    return false;
}

void ImportRun::fault(VorFault::FaultCode code, const std::string& message, VorEntity* entity,
                      const FaultContext& context) const {
    addFault(_faults, {code, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY}, message.c_str(),
             entity, context);
}

// Numbers begin at 1, which leaves 0 for nodes of no import; readFileOf tests for that.
static std::size_t newImport() {
    static std::size_t last = 0;
    return ++last;
}

// If enter turns the root away, the path stays empty, walk has nothing to do and the result is
// null. noteAllRead needs _root and so comes before the move.
VorEntityPtr<VorHierarchy> ImportRun::build(const Jt::SharedPtr<JtNode>& root) {
    _import = newImport();
    enter(root);
    walk();
    finish();
    noteAllRead(_root);
    return std::move(_root);
}

// Runs when the path is empty, because references may name nodes that come later in the file than
// the reference itself. The nodes found are used first; then the tables, the sets and the splitter
// are emptied, and the kept files close last, since the tables refer to their nodes.
void ImportRun::finish() {
    const NamesInFile names;
    resolveOverrides();
    std::unordered_map<const VorHierarchy*, pmi::LostPaths> lost;
    // One collection for each node, shared by PMI, features and views, so that what is lost from
    // one node is gathered in one place.
    const auto lostFrom = [&](VorHierarchy& node) -> pmi::LostPaths& {
        return lost.try_emplace(&node, node, _faults).first->second;
    };
    for (const auto& node : std::exchange(_waitingPMI, {})) {
        pmi::findNodesOfPMI(static_cast<VorUnitHierarchy&>(*node), &lostFrom(*node));
        features::findNodesOfFeatures(static_cast<VorUnitHierarchy&>(*node), lostFrom(*node));
    }
    for (FirstView& first : std::exchange(_firstViews, {})) {
        _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(first.node);
        if (unit.loadState().isUnread()) continue;
        // Works on a copy, so that a path which isn't found leaves the view as it was. Such a view
        // still becomes the default, and its path is noted as lost.
        _VorReference path = *first.view.impl();
        if (find(path, *first.node))
            *first.view._ensureImpl() = path;
        else
            lostFrom(*first.node).add(path);
        unit.setDefaultView(first.view);
    }
    _copies.clear();
    _parts = _assemblies = NodeTable(); // the nodes of a closed file would take in all that they hold
    _sets.forgetNodes();
    _splitter.reset();
    for (const auto& file : std::exchange(_keptFiles, {})) close(*file);
}

// It goes on where the import of the file above has stopped.
bool ImportRun::readFileOf(_VorUnitHierarchy& unit) {
    VorHierarchy& node = unit.unitNode();
    const Jt::SharedPtr<JtPartition> reference = unit.loadState().reference();
    // Opening the clone keeps the reference as the file above wrote it. Its properties and
    // attributes are needed below, to take them off the clone before the node reads the rest.
    const Jt::SharedPtr<JtPartition> file = reference.clone();
    file->setNoOpen(false);
    // Returning here comes before setRead, so the unit still counts as unread.
    if (!file->ensurePartition() || !file->isOpen()) return false;
    unit.makeLoadState().setRead();
    // What the file above says of the node stands on it already.
    for (const JtPropBase::Prop& prop : reference->props()) file->removeProp(prop.key);
    for (const auto& attribute : reference->attributes()) file->removeAttribute(attribute.get());

    _VorHierarchy& block = *_VorHierarchy::cast(&node);
    _isGoingOn = _VorAssembly::cast(&node);
    if (_isGoingOn && !importOf(block)) // a host's own model counts as one import from now on
        _VorUnitHierarchy::cast(block.getRoot())->makeFiles().import = newImport();
    _import = importOf(block);

    // This visit has no visit above it and makes no node. With current set to the existing one,
    // what is read goes straight into that.
    Visit& visit = _path.emplace_back();
    visit.setNode(file);
    visit.parent = visit.current = &node;
    visit.name = NodeName(nameProperty(*reference));
    openFile(visit);
    noteReading(*file);
    if (!block.sourceOfAll()) block.setSourceOfAll(file->storageLocation());
    // The file was opened above, so openFile found nothing to open and didn't set this. Without it
    // closeFile would leave the file open.
    visit.opened = true;
    convertAttributes(visit, false);
    assignProperties(*file, node, true);
    _VorHierarchy::cast(&node)->givePatternsToMaterials();
    _VorHierarchy::cast(&node)->setJtFileVersion(visit.major, visit.minor);
    if (_VorAssembly* const assembly = _VorAssembly::cast(&node)) assembly->setComplete();
    prepareChildren(visit);
    walk();
    finish();
    noteAllRead(&node);
    return true;
}

// Sets end by hand instead of calling prepareChildren, which could put the levels off once more.
// It has to enter them in _onPath as well, because leave takes them out. Of the closing work just
// the overrides are resolved here.
void ImportRun::loadLevels(const Jt::SharedPtr<JtNode>& levels, _VorPart& part) {
    Visit& visit = _path.emplace_back();
    visit.setNode(levels);
    visit.parent = visit.current = &part;
    visit.end = levels->numChildren();
    noteLevels(visit);
    _onPath.insert(levels.get());
    walk();
    const NamesInFile names(part);
    resolveOverrides();
}

// A node that enter turns away leaves its parent at the end of the path, so the next round goes on
// with the next sibling. The depth of a model costs room in _path and no call stack.
void ImportRun::walk() {
    while (!_path.empty()) {
        if (Jt::SharedPtr<JtNode> child = nextChild(_path.back()))
            enter(std::move(child));
        else
            leave(_path.back());
    }
}

// Nodes that each hold the next one twice grow a few hundred bytes into a model that fits no memory. No real
// model places what it holds that often.
void ImportRun::countPlace(const JtNode& node) {
    // Different nodes are counted once 100'000 places have been passed, and each allows 5000 more
    // on top of 200'000. Ten nodes that are placed again and again thus end the import beyond
    // 250'000 places, while a large model of different nodes raises its own limit faster than it
    // uses it up.
    constexpr std::size_t plenty = 100'000, placesOfEach = 5000;
    if (++_places <= plenty) return;
    _placedNodes.insert(&node);
    if (_places > 2 * plenty + placesOfEach * _placedNodes.size()) Jt::throwStdException(JtCORRUPT_FILE);
}

void ImportRun::enter(Jt::SharedPtr<JtNode> node) {
    if (!node || _importer._ignoreNode(node.get())) return;
    countPlace(*node);
    Visit* const above = _path.empty() ? nullptr : &_path.back();
    // Visits point to each other through above, and enter holds such a pointer across this call,
    // so _path has to be a container that leaves its elements in place when it grows at the end.
    Visit& visit = _path.emplace_back();
    visit.setNode(std::move(node));
    visit.above = above;
    if (above) {
        visit.parent = visit.current = above->current;
        visit.lod = above->lod;
        visit.levelInFile = above->levelInFile;
        visit.major = above->major;
        visit.minor = above->minor;
    }
    readName(visit);
    if (!above) _rootName = visit.name;
    // When a single node is wanted, those with another name than the root are skipped. Nodes
    // without a known name pass, as they may hold content of the wanted one.
    const bool isOther = _options.single && above && visit.name.known && !visit.name.isSame(_rootName);
    // Both tests come before openFile and the callback, so the visit can be dropped without leave:
    // there is nothing to close and nobody to tell.
    if (isOther || leadsBack(visit)) {
        _path.pop_back();
        return;
    }

    constexpr int leaveOut = 0, onlyContent = 1;
    int answer = VorCADImporter::VorRESPONSE_CONTINUE;
    if (_callbacks.beforeNode) {
        // The callback may put another node in place of this one, whose name is then read afresh.
        // Putting null there counts as leaving the node out.
        JtNode* chosen = visit.node.get();
        answer = _callbacks.beforeNode(chosen);
        if (chosen != visit.node.get()) {
            visit.setNode(chosen);
            if (chosen)
                readName(visit);
            else
                answer = leaveOut;
        }
    }
    // The visit stays on the path without children. walk leaves it next, and the host still gets
    // its afterNode call.
    if (answer == leaveOut) return;
    bool descend = true;
    // Comes after the callback, so that a file which the host doesn't want is not opened.
    openFile(visit);
    if (answer == onlyContent) {
        // No node is made, and current is still that of the visit above, which therefore receives
        // the content. The empty name keeps takeContent from noting this file on it.
        visit.fileName.clear();
    } else {
        descend = construct(visit);
        if (visit.made && !VorInfo::isFiltered(VorInfo::VorDEBUG))
            post(VorInfo::VorDEBUG, "Loaded: ", visit.made->typeIDName(), " name: ", visit.made->name(),
                 lineEnd);
        place(visit);
    }
    // place has settled visit.current by now, and the content goes there. The host is told before
    // any child is visited.
    takeContent(visit);
    tellBefore(visit);
    if (descend && visit.current) prepareChildren(visit);
}

// How many attributes and patterns a node has: only one more of them can bring a material and its pattern
// together.
static std::pair<int, std::size_t> countLooks(const VorHierarchy* node) {
    if (!node) return {};
    const _VorHierarchy& block = *_VorHierarchy::cast(node);
    return {block.attributes().size(), block.patterns().all().size()};
}

// What the node itself holds, beside the nodes below it.
void ImportRun::takeContent(Visit& visit) {
    VorHierarchy* node = visit.current;
    // A node that stands here once more has been read already. Only its place is its own.
    const bool again = _VorInstance::cast(visit.made) && !visit.isA<JtInstance>();
    const auto looks = countLooks(node);
    convertAttributes(visit, again);
    if (!node) return;
    visit.takesPMI = !again && visit.isA<KivMetaDataNode>();
    // Properties are read from groups. For other nodes without a node or shape of their own, the
    // part is told that some were left out; vertex and null shapes are excepted.
    if (visit.isA<JtGroup>() && !again && visit.node->numProps()) {
        assignProperties(*visit.node, *node, true);
        if (_VorPart* part = _VorPart::cast(node))
            part->loadTessParamsFromProperties(
                [this](int level, int levels) { return chooseLevel(_options, level, levels).read; });
    } else if (!visit.made && !visit.shape && !visit.isA<JtGroup>() && !visit.isA<JtVertexShape>() &&
               !visit.isA<JtNullShape>() && visit.node->numProps()) {
        // No shape of the part keeps what somebody may have noted on it.
        leaveOut(node, LoadState::PROPERTIES, *visit.node);
    }
    // Most nodes below a part are shapes, which keep their materials to themselves.
    if (!again && countLooks(node) != looks) _VorHierarchy::cast(node)->givePatternsToMaterials();
    _VorHierarchy& block = *_VorHierarchy::cast(node);
    if (!visit.fileName.empty() && block.units()) noteFile(visit, block);
    block.setJtFileVersion(visit.major, visit.minor);
}

// The order matters: size, sets and PMI are completed before isDone is set, and isDone before the
// callbacks, so that isFilling no longer takes the node for one in the making. The file closes
// after afterNode, which may still look at the core node.
void ImportRun::leave(Visit& visit) {
    if (visit.end) importCaeGroup(visit);
    if (visit.withXT) finishXT(visit);
    followSize(visit);
    _sets.finish(_path.size());
    if (visit.takesPMI) takePMI(visit);
    visit.isDone = true;
    tellAfter(visit);
    if (_callbacks.afterNode) {
        VorRefCounted* made = visit.shape ? static_cast<VorRefCounted*>(visit.shape) : visit.made;
        _callbacks.afterNode(visit.node.get(), visit.parent, made);
    }
    if (visit.end) _onPath.erase(visit.node.get());
    closeFile(visit);
    _lastName.swap(visit.name.base);
    _path.pop_back();
}

// A file may name itself, and an instance one of the nodes above it. Both would never end.
bool ImportRun::leadsBack(const Visit& visit) {
    // Finds the same node object at once. A file may also come back as another object, so its
    // place is compared with those open, first by name and then, when the name is known, by the
    // full comparison.
    const auto isAbove = [this](const JtNode* node) {
        if (_onPath.contains(node)) return true;
        const auto* file = Jt::as<const JtPartition>(node);
        if (!file || !file->storageLocation() || !_openPlaces.contains(placeOf(*file))) return false;
        return std::ranges::any_of(_openFiles, [&](const JtPartition* open) {
            return open->storageLocation() && open->storageLocation()->isEqual(file->storageLocation().get());
        });
    };
    // An instance is judged by its first child, the node that it places. It is stopped here,
    // before a node is made for it.
    const JtNode& node = *visit.node;
    if (!isAbove(&node) && !(visit.isA<JtInstance>() && node.numChildren() && isAbove(node.firstChild())))
        return false;
    const JtString& name = visit.name.known ? visit.name.base : visit.above->name.base;
    warnOfImport("'", name, "' contains itself. Skipping...");
    fault(VorFault::VorCREATE_INSTANCE_FAULT, "Node contains itself. Skipping.", visit.parent,
          toVorString(name));
    return true;
}

// Children

void ImportRun::prepareChildren(Visit& visit) {
    const int children = visit.node->numChildren();
    if (const auto* file = visit.as<JtPartition>(); file && children == 0) {
        const JtString why = "Unable to open '" + placeOf(*file) + "'";
        warnOfImport(why);
        fault(VorFault::VorFILE_OPEN_FAULT, why.utf8(), visit.current, toVorString(placeOf(*file)));
        if (!file->isOpen()) noteUnread(visit);
    }
    // The number of levels and the units are noted even if the geometry is left for later. In that
    // case end stays 0, so no level is visited and nothing enters _onPath.
    if (visit.isA<JtRangeLOD>()) {
        if (_VorPart* part = _VorPart::cast(visit.current)) {
            part->levelsInFile().count = children;
            noteShownGeometry(*part, visit.node.get());
            part->levelsInFile().units = part->getUnitsValue();
        }
        if (leaveForLater(visit)) return;
    }
    // Until this is set nextChild finds no child. leave takes a nonzero end as the sign that the
    // node is in _onPath, so the two have to go together.
    visit.end = children;
    if (visit.isA<JtRangeLOD>()) noteLevels(visit);
    if (children) _onPath.insert(visit.node.get());
}

Jt::SharedPtr<JtNode> ImportRun::nextChild(Visit& visit) {
    JtNode& node = *visit.node;
    // The number of children is asked again each time, so a node that has lost some since end was
    // set isn't read past its last one.
    while (visit.next < visit.end && visit.next < node.numChildren()) {
        Jt::lookAhead<Jt::Access::read>(node.children(), std::size_t(visit.next));
        Jt::SharedPtr<JtNode> child = node.children()[visit.next++];
        if (!visit.isA<JtRangeLOD>()) return inPlainLayout(visit, std::move(child));
        // next has moved on already, hence the 1. The level in the file and the one in the part
        // may differ: if level 0 is passed over and level 1 is chosen as lod 0, the visit carries
        // lod 0 and levelInFile 1, and enter hands both down.
        const int level = visit.next - 1;
        const LevelChoice choice = chooseLevel(_options, level, visit.end);
        if (!choice.read) continue;
        if (choice.isSubstitute) warnAboutLevel(visit);
        // Moving next to the end makes the following call return null, so the remaining levels are
        // not looked at.
        if (choice.isLast) visit.next = visit.end;
        visit.lod = choice.lod;
        visit.levelInFile = level;
        return inPlainLayout(visit, std::move(child));
    }
    return nullptr;
}

// Placing

void ImportRun::place(Visit& visit) {
    VorHierarchy* made = visit.made;
    if (!made) return;
    const bool isUnit = _VorUnitHierarchy::cast(made);
    if (!visit.parent) {
        _root = made;
        if (isUnit) visit.current = made;
    } else if (_VorAssembly* const parent = _VorAssembly::cast(visit.parent);
               parent && parent->append(made, true)) {
        visit.current = made;
        if (!isUnit) reportNewId(visit);
    } else {
        fault(VorFault::VorCREATE_INSTANCE_FAULT, "Unable to add node to its parent.", visit.parent,
              made->name());
    }
    if (isUnit) copyBounds(visit);
}

// Two places beside each other had one name and id.
void ImportRun::reportNewId(const Visit& visit) const {
    // A negative id means that the name gave none. Otherwise a number that differs from it shows
    // that append gave another: an instance named with id 2 beside one that has it already comes
    // out with a different number. place calls this for nodes that aren't units, on which the cast
    // below relies.
    if (visit.name.id < 0 || _VorHierarchy::cast(visit.made)->number() == visit.name.id) return;
    const VorInstance& made = static_cast<const VorInstance&>(*visit.made);
    const JtString& name = visit.name.base;
    const std::string note = " It gets an id of its own, and nothing is lost.";
    post(VorInfo::VorWARN, "VorImporter::_construct()\n", "         redundent instance id.\n", "'", name,
         "'.", note, "\n");
    fault(VorFault::VorCREATE_INSTANCE_FAULT,
          (made.original()->isOfType(VorEntity::VorPART) ? "Redundant instance." : "Redundant instance id.") +
              note,
          visit.parent, toVorString(name));
}

void ImportRun::copyBounds(const Visit& visit) {
    const JtBox3f box = visit.node->bBoxRaw(1);
    if (!box.valid()) return;
    const auto corner = [](const JtVec3f& p) { return VorEntityFactory::createPoint(p[0], p[1], p[2]); };
    const VorEntityPtr<VorPoint> min = corner(box.min), max = corner(box.max);
    _VorHierarchy::cast(visit.made)->setImportedBBox(min, max);
}

// A part that was saved alone may have another size since. So may all that it stands in, but for files whose
// size a host has set.
void ImportRun::followSize(Visit& visit) {
    // Called from leave, so children have settled their size before their parent is looked at. A
    // part's new bounds are kept in _resized under its node, and an instance that places it again
    // finds them there, though the part isn't walked a second time.
    if (!visit.isResized && _resized.empty()) return; // as in most imports
    const _VorInstance* const again = visit.as<JtInstance>() ? _VorInstance::cast(visit.made) : nullptr;
    if (const auto part = _resized.find(again ? again->originalNode() : nullptr); part != _resized.end()) {
        visit.node->firstChild()->setBounds(part->second);
        visit.isResized = true;
    }
    if (!visit.isResized) return;
    JtNode& node = *visit.node;
    // Needed after the update, to judge the file above. If its box was equal to this one it
    // follows the new size; if it differed, somebody has set it and it stays.
    const JtBox3f before = node.bounds().box;
    if (visit.isA<JtPartition>())
        node.setBounds(node.firstChild()->bounds());
    else
        node.update(JtNode::s_uBoxesOnly);
    if (_VorUnitHierarchy::cast(visit.made)) copyBounds(visit), _resized[visit.made] = node.bounds();
    if (Visit* const above = visit.above)
        above->isResized |= !above->isA<JtPartition>() || above->node->bounds().box == before;
}

// The host follows the tree, not the core nodes: an instance and the part that it places are one step, as are
// a file and its first node.

void ImportRun::tellBefore(Visit& visit) {
    // A file's node is told of when its first KivMetaDataNode is entered, which has made nothing
    // and so names the parent. That visit raises the level for what lies below and lowers it again
    // when left, and the file's own visit then makes the after call. Both calls for the node thus
    // carry the same level n, and its children n + 1.
    if (!_callbacks.before && !_callbacks.after) return;
    VorHierarchy* made = visit.made;
    const bool isInstance = _VorInstance::cast(made);
    VorHierarchy* told = nullptr;
    if (visit.isA<KivMetaDataNode>()) {
        told = made ? made : visit.parent.get();
        visit.tellAfter = made;
    } else {
        told = isInstance ? made : nullptr;
        visit.tellAfter = made && (!isInstance || visit.isA<JtInstance>());
    }
    if (!told) return;
    if (_callbacks.before) _callbacks.before(told, _level, _info);
    ++_level;
    visit.raised = true;
}

void ImportRun::tellAfter(const Visit& visit) {
    // Lowered before the call, so that after gets the level that before was given.
    if (visit.raised) --_level;
    if (visit.tellAfter && _callbacks.after) _callbacks.after(visit.made, _level, _info);
}

// Materials that take the place of those further down name the way there, which stands only now.

void ImportRun::noteOverride(VorMaterial& material, VorHierarchy* node) {
    // Keeps the material together with the node that it stands on, from which the path is spelled
    // out if it can't be resolved.
    if (node && impl(material).hasOverride()) _overrides.emplace_back(&material, node);
}

void ImportRun::resolveOverrides() {
    const bool resolve = _options.resolvePaths == VorCADImporter::VorPATH_RESOLVE_ON;
    for (const auto& [material, node] : std::exchange(_overrides, {})) {
        VorReference target;
        VorHierarchy* last = nullptr;
        // With resolving off it is enough that the override can be had. With it on, the reference
        // must also end at a node; otherwise the path is reported and the material stays as it is.
        if (material->getOverride(target, resolve) && (!resolve || (target.getLastLinkNode(last) && last)))
            continue;
        JtString path;
        impl(*material).getOverridePath(path, *node);
        post(VorInfo::VorWARN, "VorCADImporter::import( )", lineEnd,
             "Unable to resolve override material reference: ", path, lineEnd);
        fault(VorFault::VorOVERRIDE_MATERIAL_FAULT, "Unable to resolve override material reference.",
              material, toVorString(path));
    }
}
