/*
 * Reads the XT bodies and STT data of a part and gives the faces of the bodies their colours,
 * materials and textures. takeXT either reads the bodies or, for late loading, leaves their node
 * in the load state, where loadPendingXT picks it up. Both ways use readXT to attach the container
 * and _processXT to work on it. The second step needs the units and shapes of the part, which is
 * why an import runs it separately through finishXT. XTImportScope puts back the session units
 * that _processXT changes. Looks are gathered in the shared face attribute cache, where later
 * sources replace or complete earlier ones.
 */
#include <quill/import/precise/XTImport.h>

#include <quill/attributes/LookNodes.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/ImportRun.h>
#include <quill/import/LateLoading.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/precise/Ferit.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/VorXTEntityFactory.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/sharing/Sharing.h>
#include <quill/xt/tessellation/Tessellation.h>

#include <algorithm>
#include <map>

using namespace quill;
using I = VorCADImporter;
using Environment = VorEnvironment;

// XT bodies and STT data of a part.

namespace {

/// Gives the part its container. False unless that has bodies, or bytes that only wait for a kernel.
bool readXT(KivPartNode& node, _VorPart& part) {
    const Jt::HeavyData stored = node.heavyData(KivPartNode::XTBREP); // the file's node stays packed
    if (!stored.ensure()) return false;
    auto* const brep = Jt::as<JtXTBrep>(stored.value().get());
    // Without a kernel an empty container is no failure. With one there should have been bodies to
    // read.
    if (!brep->hasContent()) return !isXTInitialised();
    memoryProfile("VOR CAD Importer before part's set XT Brep");
    part.setJtXTBrep(brep);
    // Kept with the container, since setXTFaceAttribsCaches needs them later, when only the
    // container is at hand.
    const Jt::SharedPtrVec<JtShape> looks = LookNodes::below(node, LookNodes::xtFaces);
    brep->looks.assign(looks.begin(), looks.end());
    memoryProfile("VOR CAD Importer after part's set XT Brep");
    // Bodies can be counted only with a kernel. Without it the attached bytes are enough.
    return !isXTInitialised() || brep->numBodies() > 0;
}

// Unpacks the data once more to tell damaged data from data that is readable but has no bodies, as
// readXT returns false for both.
bool isUnreadable(KivPartNode& node) { return !Jt::HeavyData(node.heavyData(KivPartNode::XTBREP)).ensure(); }

/// The finest shapes of a node, for a part whose own were left out in favour of its bodies.
_VorPart::Levels shapesInFile(KivPartNode& node, TextureCache& textures) {
    // A temporary part takes the shapes, so the real one doesn't change. The levels are returned
    // by value and outlive it.
    const VorEntityPtr<_VorPart> holder = new _VorPart;
    holder->makeLoadState().levels = 0; // nobody looks for them by the number of their node in the file
    ImportOptions options;
    options.brep = I::VorBREP_AND_TESS;
    options.shapes = I::VorHIGH_LOD;
    options.keepsResults = true;
    // Each range LOD below the node gets a run of its own, and all of them load into the same
    // holder.
    for (const Jt::SharedPtr<JtNode>& child : node.children())
        if (child->isA(JtRangeLOD::classTypeID())) ImportRun(options, textures).loadLevels(child, *holder);
    return holder->polyShapes();
}

/// What the file has for the faces apart from their meshes.
void takeListedLooks(const JtVec<int>& faces, const std::vector<Jt::SharedPtr<JtNode>>& nodes,
                     xtFaceAttribsCache& cache, TextureCache& textures) {
    Jt::SharedPtrVec<JtShape> listed;
    for (const Jt::SharedPtr<JtNode>& node : nodes) listed.push_back(Jt::as<JtShape>(node));
    // Runs parallel to the listed shapes, so that an index from LookNodes::read fits both. A shape
    // without a material or texture still gets its empty entry.
    std::vector<xtFaceAttribsCache::Attribs> looks;
    for (const Jt::SharedPtr<JtShape>& look : listed) {
        xtFaceAttribsCache::Attribs& attribs = looks.emplace_back();
        for (const Jt::SharedPtr<JtAttribute>& core : look->attributes())
            if (auto* const material = Jt::as<Jt::Material>(core.get()))
                attribs.emplace_back(convertMaterial(*material, nullptr).get());
            else if (auto* const texture = Jt::as<Jt::TexImage>(core.get()))
                attribs.emplace_back(convertJtTexImage(texture, textures, nullptr).get());
    }
    const JtVec<int> lookOfFace = LookNodes::read(listed, faces.size());
    for (std::size_t f = 0; f < faces.size(); ++f) {
        // Clears what the meshes gave, also on faces that have no look of their own. With faces 11
        // and 12 and looks 0 and -1, face 11 gets the first look and face 12 ends without material
        // and texture.
        for (const VorEntity::TypeID type : {VorEntity::VorMATERIAL, VorEntity::VorTEXIMAGE})
            cache.removeFaceAttribsOfType(faces[f], type);
        if (lookOfFace[f] >= 0) cache.addFaceAttribs(faces[f], looks[std::size_t(lookOfFace[f])]);
    }
}

/// Hosts that know no colours find a material like it on each coloured face, which says nothing more.
void addMaterialsOfColours(const JtVec<int>& faces, xtFaceAttribsCache& cache) {
    struct Copy {
        VorEntityPtr<VorMaterial> material;
        std::uint64_t digest;
    };
    // One material for each colour attribute, shared by the faces that have it, so that a colour
    // is converted only once.
    std::map<const VorAttrib*, Copy> copies;
    const auto copyOf = [&](const VorAttrib& colour) -> const Copy& {
        const auto [known, isNew] = copies.try_emplace(&colour);
        if (!isNew) return known->second;
        const auto core = impl(static_cast<const VorXTMaterial&>(colour)).toCoreMaterial();
        const VorEntityPtr<VorMaterial> made = convertMaterial(*core, nullptr);
        impl(*made).noteAsCopyOfColour();
        return known->second = {made, digestOf(*made)};
    };
    for (const int face : faces)
        for (const VorAttrib* colour : cache.getFaceAttribs(face, VorEntity::VorXTMATERIAL)) {
            // A copy taken before anything is added, so the loop below sees only materials that
            // were there already.
            const xtFaceAttribsCache::Attribs materials = cache.getFaceAttribs(face, VorEntity::VorMATERIAL);
            // Only a face without a material gets the copy. One from a mesh stays, and is marked
            // as a copy too if its digest equals that of the colour.
            if (materials.empty()) cache.addFaceAttribs(face, {copyOf(*colour).material.get()});
            for (VorAttrib* material : materials) // from its mesh
                if (digestOf(*material) == copyOf(*colour).digest)
                    impl(static_cast<VorMaterial&>(*material)).noteAsCopyOfColour();
        }
}

// A file keeps only colours with the faces. Their materials and textures are those of their meshes, or what
// it has for them alone. A host's own shapes show something else.
void setXTFaceAttribsCaches(const JtXTBrep& brep, const JtVec<int>& bodies, KivPartNode& node, _VorPart& part,
                            TextureCache& textures) {
    xtFaceAttribsCache* const cache = xtFaceAttribsCache::instance();
    if (!cache) return;
    // The order of the sources matters from here on: colours of the bodies, then attributes of the
    // meshes, then listed looks, which replace those of the meshes, and at the end materials for
    // the colours.
    cache->addXTMaterialsFromBodies(bodies.data(), bodies.length());
    // Picks from the finest level only, and there only the tristrip sets that pass the test. With
    // no levels the list is empty.
    const auto finestOf = [](const _VorPart::Levels& levels, auto&& fits) {
        VorEntityPtr<_VorEntityList> sets = new _VorEntityList(0);
        if (!levels.empty())
            for (const VorEntityPtr<VorEntity>& shape : levels[0])
                if (shape->typeID() == VorEntity::VorTRISTRIPSET &&
                    fits(*_VorShape::cast(static_cast<VorShape*>(shape.get()))))
                    sets->append(shape);
        return sets;
    };
    VorEntityPtr<_VorEntityList> shapes = finestOf(part.polyShapes(), [&](const _VorShape& shape) {
        return shape.meshLevel(part) >= 0 && shape.shown(part) != Shown::faces;
    });
    // None of the part's own shapes fits, so the meshes are read from the file, for their
    // attributes alone.
    if (shapes->length() == 0) {
        const _VorPart::Levels inFile = shapesInFile(node, textures);
        shapes = finestOf(inFile, [](const _VorShape& shape) {
            // A shape without a mark counts as one of the bodies.
            return markOf(*shape.getJtShape()).value_or(Shown::bodies) == Shown::bodies;
        });
    }
    if (shapes->length() > 0) cache->addAttribsFromShapes(bodies.data(), bodies.length(), shapes);
    JtVec<int> faces;
    brep.indexedFaceList(faces);
    if (!brep.looks.empty()) takeListedLooks(faces, brep.looks, *cache, textures);
    // Has to be last, as it fills only faces that are still without a material.
    addMaterialsOfColours(faces, *cache);
}

void generateXTBodiesForEditing(KivPartNode& node, _VorPart& part, VorEntityList* faults) {
    memoryProfile("_VorCADImporter::_buildHierarchyHelper before MBBody->XTBody");
    // First, since the editable bodies are copies and would not see the ids that it makes.
    int filter = 0;
    Environment::getOption(Environment::VorXT_FILTER_ATTRIBUTES, filter);
    if (int conflicts = 0; filter == 1 || filter == 2) VorXT::filterXTIDAttribute(&part, conflicts);
    // A failure here is only a warning: the part keeps the container that it already has.
    if (part.generateXTBodies(&node) < 1)
        addFault(faults, {VorFault::VorXT_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                 "Failed to generate XT bodies for editing.", &part);
    memoryProfile("_VorCADImporter::_buildHierarchyHelper after MBBody->XTBody");
}

/// Whether a part that was to have its bodies later would lose the looks of their faces without the kernel:
/// these are on meshes that it doesn't have.
bool needsKernelForLooks(KivPartNode& node, _VorPart& part) {
    // Cheap questions first. Shapes on the part or looks listed in the file still give the faces
    // their looks later, and then the meshes needn't be read.
    if (!part.polyShapes().empty() || !LookNodes::below(node, LookNodes::xtFaces).empty()) return false;
    TextureCache textures;
    const _VorPart::Levels levels = shapesInFile(node, textures);
    // Only the finest level counts, as it is also the only one that setXTFaceAttribsCaches takes
    // looks from.
    return !levels.empty() && std::ranges::any_of(levels[0], [](VorEntity* shape) {
        return static_cast<VorShape*>(shape)->numAttribs(VorEntity::VorNONE) > 0;
    });
}

/// Once the part has its units and its shapes.
void _processXT(KivPartNode& node, _VorPart& part, bool forEditing, TextureCache& textures,
                VorEntityList* faults) {
    JtXTBrep* brep = nullptr;
    JtVec<int> bodies;
    // Ends quietly without a kernel, a container or a list of bodies, so callers needn't test for
    // these.
    if (!isXTInitialised() || !part.getJtXTBrep(brep) || !brep->getPart(bodies)) return;
    part.levelsInFile().bodies.assign(bodies.begin(), bodies.end());
    // Changes the session for everyone. XTImportScope has to be alive around this to set the old
    // units again. Unknown units are taken as metres.
    setXTSessionUnits(part.getUnitsValue() == VorUNKNOWN ? VorMETERS : part.getUnitsValue());
    // Comes before the face looks are gathered, so that these go to the faces as this step leaves
    // them.
    if (forEditing && Environment::testOption(Environment::VorXT_SPLIT_PERIODICS, 1))
        _menderPreprocessBodies(brep);
    setXTFaceAttribsCaches(*brep, bodies, node, part, textures);
    // Parts whose containers have the same key end up in one sharing group.
    if (const Jt::RefCounted* key = brep->geometrySharingKey())
        _VorXTSharingManager::instance()->assignToGroup(&part, key);
    if (forEditing) generateXTBodiesForEditing(node, part, faults);
    // Taken after all looks are in the cache, and only for a part that has shapes.
    if (!part.polyShapes().empty()) part.levelsInFile().looksOfBodies = digestOfXTLooks(*brep);
}

} // namespace

XTImportScope::XTImportScope(bool isLate) : _isLate(isLate) {
    if (_isLate) noteXTEditsBeforeImport();
    // Unknown session units are noted as metres, because the destructor reads VorUNKNOWN as a sign
    // that there is nothing to restore.
    if (isXTInitialised()) _units = resolved(sessionUnits) == VorUNKNOWN ? VorMETERS : resolved(sessionUnits);
}

XTImportScope::~XTImportScope() {
    if (_units == VorUNKNOWN || !isXTInitialised()) return;
    setXTSessionUnits(_units);
    // A late load leaves the import sharing alone. It resumes the tracking of edits instead, if
    // there is a mark.
    if (!_isLate) _VorXTSharingManager::instance()->clearImportSharing();
    if (_isLate && hasXTEditMark()) startXTEditTracking();
}

void ImportRun::takeXT(Visit& visit, KivPartNode& node, _VorPart& part) {
    if (!node.haveXTBrep()) return;
    JtPartition* const file = node.partition();
    // Waiting needs a file to come back to, a running kernel and a recent enough file version. A
    // part that must come at once, or already waits for its bodies, is read now.
    if (_options.lateLoad && file && isXTInitialised() && isAtLeast95(visit.major, visit.minor) &&
        !part.loadState().comesAtOnce() && !part.loadState().waitsFor(VorLateLoad::XT_BREP)) {
        LoadState& state = part.makeLoadState();
        // The node stays packed until loadPendingXT takes it from here. As this path returns
        // early, visit.withXT is not set for the part.
        state.xtBodies = &node;
        state.leave(VorLateLoad::XT_BREP, sourceOf(*file).file);
        return;
    }
    memoryProfile("VOR CAD Importer before XT Brep load");
    if (!readXT(node, part)) {
        // Content counts as lost only when the data can't be unpacked. A container without bodies
        // just gets the message and the fault.
        if (isUnreadable(node)) part.setContentLost();
        post(VorInfo::VorWARN, "VorCADImporter::import", lineEnd, "Failed to load XT B-Rep of VorPart",
             lineEnd);
        fault(VorFault::VorXT_FAULT, "Failed to load XT B-Rep of VorPart.", &part);
    }
    memoryProfile("VOR CAD Importer after XT Brep load");
    visit.withXT = &part;
}

void ImportRun::finishXT(const Visit& visit) {
    // Needs visit.withXT, which takeXT sets only when it didn't put the bodies off.
    _processXT(*visit.as<KivPartNode>(), *visit.withXT, _options.xtEdit == I::VorXTBREP_FOR_EDIT_ON,
               _textures, _faults);
    memoryProfile("VOR CAD Importer after XT Brep process");
}

bool quill::loadPendingXT(_VorUnitHierarchy& unit) {
    _VorPart& part = *_VorPart::cast(&unit.unitNode());
    LoadState& state = part.makeLoadState();
    // Nothing is waiting, which counts as success.
    if (!state.xtBodies) return true;
    // Asked before the node is taken out of the state, so the bodies go on waiting and can be
    // loaded once there is a kernel.
    if (!isXTInitialised() && needsKernelForLooks(*state.xtBodies, part)) {
        state.setAway(true);
        return false;
    }
    // Taken out of the state so that a later call doesn't load the bodies twice. The pointer here
    // keeps the node alive meanwhile.
    const Jt::SharedPtr<KivPartNode> node = std::exchange(state.xtBodies, nullptr);
    const XTImportScope scope(true);
    memoryProfile("VOR late-load before XT Brep load");
    if (!node || !readXT(*node, part)) {
        post(VorInfo::VorWARN, "VorLateLoad::loadXT", lineEnd, "Failed to late-load XT B-Rep of VorPart",
             lineEnd);
        // True when the data could be unpacked but had no bodies, false when it was unreadable.
        return node && !isUnreadable(*node);
    }
    // There is no import run to borrow a cache from, so this load has its own.
    TextureCache textures;
    const bool forEditing = ImportedFile::optionsOf(state).xtEdit == I::VorXTBREP_FOR_EDIT_ON;
    _processXT(*node, part, forEditing, textures, nullptr);
    memoryProfile("VOR late-load after XT Brep process");
    return true;
}

void ImportRun::_constructSTT(KivPartNode& node, _VorPart& part) {
    if (!node.haveFerit()) return;
    memoryProfile("VOR CAD Importer before STT load");
    const Jt::HeavyData stored = node.heavyData(KivPartNode::FERIT);
    const auto data = stored.ensure() ? Jt::as<Jt::Ferit>(stored.value()) : nullptr;
    if (!data) {
        part.setContentLost();
        post(VorInfo::VorERROR, "VorCADImporter::import()\n", "Unable to load STT.\n");
        fault(VorFault::VorSTT_FAULT, "Unable to load STT.", &part);
    }
    memoryProfile("VOR CAD Importer after STT load");
    // With these options the XT bodies are not loaded, so the STT data is not attached and the
    // user is warned.
    if (_options.brep == I::VorTESS_ONLY || _options.brep == I::VorNO_GEOM) {
        const char* const why = "XT B-Rep was not loaded. Regeneration of STT data will fail on export.";
        post(VorInfo::VorWARN, "VorCADImporter::import()", why);
        fault(VorFault::VorSTT_FAULT, why, &part);
    } else if (data) {
        // Reached only with data, as the failure above doesn't return.
        setXTSTTLoaded(true);
        part.stt() = data;
    }
}
