#include <quill/hierarchy/nodes/LoadState.h>

#include <quill/attributes/VorTransform.h>
#include <quill/cae/VorCae.h>
#include <quill/core/Borrowed.h>
#include <quill/core/CoreCalls.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/entities/_IDCache.h>
#include <quill/core/text/UnitNames.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/levels/LevelsOfFile.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/import/ImportRun.h>
#include <quill/import/LateLoading.h>
#include <quill/import/LateReferences.h>
#include <quill/import/precise/XTImport.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>
#include <quill/tarn/storage/JtPartition.h>

#include <optional>
#include <unordered_set>

// What the root of a file holds comes into a node, beside what that has.

namespace quill {
namespace {

using I = VorCADImporter;

/// The kinds of content of which a part has one at most, or that take the place of others
struct KindsOfGeometry {
    bool brep = false, xt = false, harnesses = false, primitives = false, lightForm = false, shapes = false;

    bool isPrecise() const { return brep || xt || harnesses || lightForm; }
};

KindsOfGeometry geometryOf(_VorPart& part) {
    return {.brep = part.brep() != nullptr,
            .xt = part.hasXTBrepData(),
            .harnesses = part.wrep() != nullptr,
            .primitives = part.advPrims() != nullptr,
            .lightForm = part.ulp() != nullptr,
            .shapes = part.hasShapes()};
}

KindsOfGeometry geometryOf(const KivPartNode& root) {
    KindsOfGeometry geometry{
        .brep = root.haveBrep() || root.haveWFRep(), .xt = root.haveXTBrep(), .lightForm = root.haveLibra()};
    for (const Jt::SharedPtr<JtNode>& child : root.children()) {
        geometry.harnesses |= child->isA(JtWireSet::classTypeID());
        geometry.primitives |= child->isA(Jt::AecShape::classTypeID());
        geometry.lightForm |= child->isA(Jt::UlpShape::classTypeID());
        geometry.shapes |= child->isA(JtRangeLOD::classTypeID()) && child->numChildren() &&
                           child->firstChild()->numChildren();
    }
    return geometry;
}

/// What keeps the geometry of a file from joining that of a part; null when nothing does.
const char* obstacle(const KindsOfGeometry& own, const KindsOfGeometry& inFile) {
    // PMI and looks know faces by their numbers.
    if (((own.brep || own.xt) && (inFile.brep || inFile.xt)) || (own.harnesses && inFile.harnesses) ||
        (own.primitives && inFile.primitives))
        return "The part has precise geometry already. Load the file into another part.\n";
    const auto isMore = [](const KindsOfGeometry& g) { return g.brep || g.xt || g.primitives || g.shapes; };
    if ((own.lightForm && (inFile.lightForm || isMore(inFile))) || (inFile.lightForm && isMore(own)))
        return "The light form of a part takes the place of its other geometry. Load the file into another "
               "part.\n";
    return nullptr;
}

bool hasAnnotations(_VorUnitHierarchy& unit) {
    return unit.unitNode().numPMI(VorEntity::VorPMIENTITY) > 0 || !unit.features().empty();
}

bool hasLengths(_VorUnitHierarchy& unit) {
    const _VorPart* const part = _VorPart::cast(&unit.unitNode());
    return hasAnnotations(unit) || (part ? part->hasShapes() || part->hasPreciseGeometry() || part->advPrims()
                                         : _VorAssembly::cast(&unit.unitNode())->children().size() > 0);
}

bool hasOtherUnits(_VorUnitHierarchy& unit, const JtNode& root) {
    const JtString units = Jt::PartUtil::obtainMeasureUnit(&root);
    int inFile = VorUNKNOWN;
    parseUnitName(units, inFile, false);
    return hasLengths(unit) && unit.getUnitsValue() != VorUNKNOWN && !units.empty() &&
           inFile != unit.getUnitsValue();
}

/// Whether the import of the node, or of one below, has left content in that file. Coarser levels of detail
/// come with the next export.
bool lacksContentOf(const std::string& path, VorHierarchy& root) {
    for (std::vector<VorHierarchy*> open{&root}; !open.empty();) {
        VorHierarchy* const node = open.back();
        open.pop_back();
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
        const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(node);
        if (!unit) continue;
        if (const auto& file = unit->loadState().file(); file && file->path() == path)
            VorLateLoad::load(node, VorLateLoad::PMI); // which tells whether PMI or features were left out
        const LoadState::LeftOut& known = unit->loadState().leftOut();
        if ((known.kinds & ~(known.hasFinest ? LoadState::LEVELS : 0u)) && known.file->path() == path)
            return true;
    }
    return false;
}

/// A file refers to its nodes by their names and numbers. While it is read, children of the same ones have
/// other numbers, and so have the assemblies above that are called as its root; then those of the file do.
class NamesOfFile {
  public:
    NamesOfFile(VorUnitHierarchy& node, const JtNode& root) : _assembly(_VorAssembly::cast(&node)) {
        if (!_assembly) return;
        const JtString& rootName = _VorHierarchy::cast(&node)->getJtNameProperty();
        if (!rootName.empty()) _names.insert(rootName);
        for (const Jt::SharedPtr<JtNode>& place : root.children())
            if (const auto name = Jt::as<JtStringPropAtom>(place->propValue(Jt::jtPropName)))
                _names.insert(name->value());
        if (_assembly->children().size())
            for (const JtString& name : _names)
                if (_VorHierarchy* const child = find(name)) moveAside(*child, name);
        for (VorHierarchy* above : findAbove(node, rootName))
            if (_VorHierarchy& block = *_VorHierarchy::cast(above);
                above != &node && block.units() && block._getJtFullName() == rootName)
                moveAside(block, rootName);
    }
    ~NamesOfFile() {
        for (const auto& [node, id, name] : _moved) {
            const bool isSibling = node->parentNode() == &_assembly->node();
            if (_VorHierarchy* const newcomer = isSibling ? find(name) : nullptr) giveFreeId(*newcomer);
            node->renumber(id);
        }
    }
    NamesOfFile(const NamesOfFile&) = delete;

  private:
    _VorHierarchy* find(const JtString& name) const {
        return _VorHierarchy::cast(_assembly->childIndex().findNamed(name));
    }
    void moveAside(_VorHierarchy& node, const JtString& name) {
        _moved.push_back({&node, node.knownNumber().value_or(0), name});
        giveFreeId(node);
    }
    void giveFreeId(_VorHierarchy& node) {
        int id = 0;
        _IDCache::instance()->generateId(node.nameText(), id);
        JtString name;
        while (node.composeJtName(name, id),
               _names.contains(name) || _IDCache::instance()->exists(node.nameText(), id))
            ++id;
        node.renumber(id);
    }

    struct Moved {
        _VorHierarchy* node;
        int id;
        JtString name;
    };
    const _VorAssembly* const _assembly;
    std::unordered_set<JtString> _names;
    std::vector<Moved> _moved;
};

/// Coarser levels of detail that an import has left in the file of a part come now, as far as they still go
/// with the finest one. The next export couldn't tell whether they go with what joins that. False when it has
/// to take all of them from there.
bool takeLevelsOfFile(_VorPart& part) {
    const LevelsOfFile file(part);
    if (!file.suitFinest()) return true;
    LoadState::LeftOut leftOut = part.loadState().leftOut();
    if (part.hasPreciseGeometry()) return file.shapes(Shown::own, file.count() - 1).empty();
    if (!leftOut.hasFinest) return false;
    for (int level = 1; level < file.count(); ++level) {
        const Shapes shapes = file.shapes(Shown::own, level);
        for (const VorEntityPtr<VorShape>& shape : shapes) part.appendPolyShape(shape, level);
        if (_VorPart::Levels& all = part.polyShapes(); shapes.empty() && std::ssize(all) == level)
            all.push_back(all.front()); // it is the same mesh
    }
    for (std::size_t level = 1; level < file.solids().size() && file.suitFinestSolids(); ++level)
        for (VorEntity* solids : file.solids()[level])
            part.appendPrimShape(static_cast<VorPrim*>(solids), int(level));
    leftOut.kinds &= ~unsigned(LoadState::LEVELS | LoadState::SHAPES | LoadState::SOLIDS);
    part.makeLoadState().setLeftOut(leftOut);
    part.makeLoadState().levels = -1;
    part.levelsInFile().packed.reset();
    part.levelsInFile().ofBuffer.reset();
    return true;
}

/// The levels of detail of a part, which those of a file join. Behind the last level of either, what that
/// holds goes on: else some of the part would vanish from a distance.
class JoinedLevels {
  public:
    explicit JoinedLevels(_VorPart& part) : _part(part), _goOn(takeLevelsOfFile(part)), _own(take()) {}
    ~JoinedLevels() {
        const Levels others = take();
        const std::size_t count = _goOn ? std::max(_own.size(), others.size()) : 0; // else exports see to it
        add(_own, count);
        add(others, count);
    }
    JoinedLevels(const JoinedLevels&) = delete;

  private:
    struct Levels {
        _VorPart::Levels shapes, solids;
        std::size_t size() const { return std::max(shapes.size(), solids.size()); }
    };
    Levels take() { return {std::exchange(_part.polyShapes(), {}), std::exchange(_part.primShapes(), {})}; }
    void add(const Levels& levels, std::size_t count) {
        const auto addTo = [&](_VorPart::Levels& all, const _VorPart::Levels& from) {
            for (std::size_t i = 0; i < std::max(levels.size(), count); ++i) {
                const std::size_t level = std::min(i, levels.size() - 1);
                if (level >= from.size()) return;
                if (i >= all.size()) all.resize(i + 1);
                for (VorEntity* shape : from[level])
                    if (i == level || !isMadeByExports(shape)) all[i].push_back(shape);
            }
        };
        addTo(_part.polyShapes(), levels.shapes);
        addTo(_part.primShapes(), levels.solids);
    }

    bool isMadeByExports(const VorEntity* entity) const {
        const auto* const shape = dynamic_cast<const VorShape*>(entity);
        return shape && _part.hasPreciseGeometry() && _VorShape::cast(shape)->shown(_part) != Shown::own;
    }

    _VorPart& _part;
    const bool _goOn;
    const Levels _own;
};

/// What a node has once, and keeps when another file joins what it has
class KeptOnce {
  public:
    explicit KeptOnce(_VorUnitHierarchy& unit)
        : _unit(unit), _block(*_VorHierarchy::cast(&unit.unitNode())),
          _nameInFile(_block.getJtNameProperty()), _leftOut(unit.loadState().leftOut()) {
        _keepsView = unit.unitNode().getDefaultModelView(_view);
        VorCae* visuals = nullptr;
        if (unit.unitNode().getCAE(visuals) && visuals && (visuals->hasColorbar() || visuals->hasLegends()))
            _visuals = visuals;
        unit.unitNode().getJtFileVersion(_version.first, _version.second);
        if (_VorPart* part = _VorPart::cast(&unit.unitNode()); part && part->hasPreciseGeometry())
            _levels = part->levelsInFile();
        if (const _VorCADPropertyStore* values = unit.cadPropertyStore()) values->writeProperties(*_own);
        for (const auto type : {VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorITEM_REFID_CAD})
            _ids.emplace_back(type, _block._getReferenceId(type));
    }
    ~KeptOnce() {
        VorUnitHierarchy& node = _unit.unitNode();
        if (!_nameInFile.empty()) _block.setJtNameProperty(_nameInFile);
        std::pair<int, int> version;
        node.getJtFileVersion(version.first, version.second);
        if (_version > version) _block.setJtFileVersion(_version.first, _version.second);
        if (_keepsView) node.setDefaultModelView(_view);
        if (_visuals && !_unit.loadState().isUnread()) node.setCAE(_visuals); // which reads what is unread
        if (_levels) _VorPart::cast(&node)->levelsInFile() = *_levels;
        if (_leftOut.kinds) _unit.makeLoadState().setLeftOut(_leftOut);
        for (const auto& [type, id] : _ids)
            if (!id.empty() && !(id == _block._getReferenceId(type)))
                _own->addProp(Jt::make<JtStringPropAtom>(ngidKey(type)), Jt::make<JtStringPropAtom>(id));
        if (TextureCache none; _own->numProps()) ImportRun({}, none).assignProperties(*_own, node, true);
    }
    KeptOnce(const KeptOnce&) = delete;

  private:
    _VorUnitHierarchy& _unit;
    _VorHierarchy& _block;
    const JtString _nameInFile;
    bool _keepsView;
    const LoadState::LeftOut _leftOut;
    VorPMIReference _view;
    VorEntityPtr<VorCae> _visuals;
    std::pair<int, int> _version;
    std::optional<_VorPart::LevelsInFile> _levels; // of the meshes of its precise geometry
    std::vector<std::pair<VorHierarchy::VorRefIdType, JtString>> _ids;
    const Jt::SharedPtr<KivMetaDataNode> _own = Jt::make<KivMetaDataNode>(); // with its mass properties
};

/// Whether that is the file of a node that was not read.
bool standsFor(const _VorUnitHierarchy& unit, const std::string& path) {
    return unit.loadState().isUnread() && unit.loadState().file()->path() == path;
}

bool isReadFrom(_VorUnitHierarchy& unit, const std::string& path) {
    const auto& source = _VorHierarchy::cast(&unit.unitNode())->source();
    return unit.loadState().joined.contains(path) || (source && SourceFile::pathOf(*source) == path);
}

/// Whether the node has what an earlier edition of the file held. An export of the node itself may have
/// written this one, so it doesn't join that.
bool hasChanged(const JtPartition& file, const _VorUnitHierarchy& unit, const std::string& path) {
    const auto& joined = unit.loadState().joined;
    const auto known = joined.find(path);
    return known != joined.end() && known->second != file.edition();
}

bool isRootOf(const JtPartition& file, const _VorUnitHierarchy& unit) {
    const JtNode* const root = file.numChildren() ? file.firstChild() : nullptr;
    return Jt::as<const KivMetaDataNode>(root) &&
           bool(Jt::as<const KivPartNode>(root)) == bool(_VorPart::cast(&unit.unitNode()));
}

// All of it: the options of the import were for what the host looks at, and this goes back into a file. Who
// works on the finest levels alone goes on so until he asks for the file, since the next export adds the
// others.
bool readAll(_VorUnitHierarchy& unit, bool isAskedFor, bool isGeometryOwn = false) {
    VorUnitHierarchy& node = unit.unitNode();
    ImportOptions options = ImportOptions::everything();
    options.brep = I::VorBREP_AND_TESS; // a host may take the precise geometry away
    options.besideGeometry = isGeometryOwn;
    if (const auto* file = dynamic_cast<const ImportedFile*>(unit.loadState().file().get())) {
        options.xtEdit = file->options.xtEdit;
        if (file->options.shapes == I::VorHIGH_LOD && !isAskedFor) options.shapes = I::VorHIGH_LOD;
    }
    TextureCache textures;
    const XTImportScope xt(true);
    bool isOpen = true;
    const bool isWhole = readLate(node, [&] {
        ImportRun run(options, textures);
        isOpen = run.readFileOf(unit);
        if (isOpen)
            followReferencesInto(node);
        else
            post(VorInfo::VorWARN, "VorLateLoad::load()\n", "Unable to read the file of '", node.name(),
                 "': '", unit.loadState().file()->place()->name(), "'.\n", openFailure());
    });
    if (!isWhole) unit.setContentLost();
    return isOpen;
}

// These answer why the file can't give the node what it holds; null when the node has it.

const char* join(_VorUnitHierarchy& unit, Jt::SharedPtr<JtPartition>& file, const std::string& path) {
    VorUnitHierarchy& node = unit.unitNode();
    VorLateLoad::load(&node, VorLateLoad::EVERYTHING);
    if (unit.loadState().isAway()) return "The file that holds more of the node isn't there.\n";
    const JtNode& root = *file->firstChild();
    if (hasOtherUnits(unit, root))
        return "What the node holds is in other units. Load the file into another node.\n";
    KindsOfGeometry own, inFile;
    if (_VorPart* part = _VorPart::cast(&node))
        own = geometryOf(*part), inFile = geometryOf(static_cast<const KivPartNode&>(root));
    if (const char* why = obstacle(own, inFile)) return why;
    // The node takes nothing of a file with damaged content of its own, or it could never be saved again.
    const auto& metaData = static_cast<const KivMetaDataNode&>(root);
    if (_VorPart::cast(&node) ? !file->letFileGo() : metaData.havePMI() && !metaData.ensurePMI())
        return "could not open file\n";

    LoadState& state = unit.makeLoadState();
    const bool isOwnFile = standsFor(unit, path); // which is back after the host has changed the node
    if (isOwnFile) forgetUnread(unit);            // what gets another name meanwhile needn't ask for it
    readUnreadReferrersBelow(node);               // they don't mean what comes now
    // A new node stands where the file says.
    std::vector<VorEntityPtr<VorTransform>> places;
    if (!isOwnFile && !hasLengths(unit) && !node.numAttribs(VorEntity::VorTRANSFORM))
        for (const Jt::SharedPtr<JtAttribute>& attribute : root.attributes())
            if (const auto* const place = Jt::as<const JtXform>(attribute.get()))
                places.emplace_back(VorEntityFactory::createTransform(place->matrix().data()));
    std::optional<JoinedLevels> levels;
    if (_VorPart* part = _VorPart::cast(&node)) levels.emplace(*part);
    const KeptOnce kept(unit);
    // References in the file call the node by the name that it has there.
    if (const auto name = Jt::as<JtStringPropAtom>(file->propValue(Jt::jtPropName)))
        _VorHierarchy::cast(&node)->setJtNameProperty(name->value());
    const NamesOfFile names(node, root);
    const std::uint64_t edition = file->edition();
    if (!isOwnFile) {
        const auto reference = Jt::make<JtPartition>(file->storageLocation());
        state.setUnread(reference, Jt::make<SourceFile>(*reference));
    }
    file.reset();
    if (!readAll(unit, true, own.isPrecise() && !inFile.isPrecise())) {
        isOwnFile ? noteUnread(unit, *state.reference()) : state.setRead();
        return "could not open file\n";
    }
    readUnreadReferrersBelow(node); // they call it by the name and the ids that it has in the file
    for (VorTransform* place : places) node.addAttrib(place);
    state.joined.emplace(path, edition);
    state.setChanged(false);
    return nullptr;
}

} // namespace

bool readFileOf(_VorUnitHierarchy& unit) {
    const LoadState& state = unit.loadState();
    if (!state.isChanged()) return readAll(unit, false);
    const std::string path = state.file()->path();
    Jt::SharedPtr<JtPartition> file;
    return openPartitionFromStorage(state.file()->place(), nullptr, file) && isRootOf(*file, unit) &&
           !join(unit, file, path);
}

bool loadRoot(_VorUnitHierarchy& unit, const VorString& filename, const char* heading,
              const char* textForNoName) {
    const Borrowed held(&unit.unitNode()); // a host may fill a new node before anything holds it
    Jt::SharedPtr<JtPartition> file;
    const char* why = "The root of the file is another kind of node.\n";
    if (filename.isEmpty()) {
        why = textForNoName;
    } else if (!openPartitionFile(JtString(), core(filename), nullptr, file)) {
        why = "could not open file\n";
    } else if (isRootOf(*file, unit)) {
        const std::string path = SourceFile::pathOf(*file->storageLocation());
        const LoadState& state = unit.loadState();
        const bool isOwnFile = standsFor(unit, path);
        if (!isOwnFile) readUnread(&unit.unitNode());
        if (isOwnFile && !state.isChanged())
            why = readAll(unit, true) ? nullptr : "could not open file\n";
        else if (state.isUnread() || !isReadFrom(unit, path))
            why = join(unit, file, path);
        else if (hasChanged(*file, unit, path))
            why = "The file has changed since the node has loaded it. Load a copy that has another name.\n";
        else if (lacksContentOf(path, unit.unitNode()))
            why = "An import has left out content of the file. Import it again.\n";
        else
            why = nullptr;
    }
    if (why) post(VorInfo::VorWARN, heading, why);
    return !why && !unit.loadState().isLost();
}

} // namespace quill
