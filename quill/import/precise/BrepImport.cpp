/*
 * Brings the B-rep, wires and harnesses of a part node into the part, either at once or by loaders
 * that the part or its B-rep keeps until they are needed. takeBrep decides for faces and wires
 * separately, lets _buildBrep make what is read now, and hangs loaders for the rest on the same
 * B-rep. Looks come from the shapes below the node through Looks, and failing to read them leaves
 * the geometry in place. Failures during the import mark the part as having lost content, while
 * those of the loaders are posted.
 */
#include <quill/import/ImportRun.h>

#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/wires/Harness.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
#include <quill/import/precise/Looks.h>
#include <quill/import/precise/WireRecords.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtBrepColors.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

// The faces, wires and harnesses of a part.

namespace {

/// What tells how the faces or wires below a node look: what the file says of that alone, else their meshes.
Jt::SharedPtrVec<JtShape> looksBelow(JtNode& node, LookNodes::Of kind) {
    Jt::SharedPtrVec<JtShape> shapes = LookNodes::below(node, kind);
    if (!shapes.empty()) return shapes;
    Jt::collectShapeNodes(
        node, kind == LookNodes::wires ? JtPolylineSet::classTypeID() : JtTriStripSet::classTypeID(), shapes);
    // Shapes of the host's own and meshes of bodies say nothing of single faces or wires. Unmarked
    // shapes stay, since they may be meshes of them.
    std::erase_if(shapes, [](const auto& shape) {
        const std::optional<Shown> shown = markOf(*shape);
        return shown == Shown::own || shown == Shown::bodies;
    });
    return shapes;
}

/// The file's node goes on without the unpacked form. Null when it can't be had.
template <class T> Jt::SharedPtr<T> unpacked(Jt::HeavyData data) {
    return data.ensure() ? Jt::as<T>(data.value()) : nullptr;
}

// Shapes that can't be read cost the faces their looks, not their life. False when they did.
template <class F> bool withLooks(VorEntity* context, VorEntityList* faults, F&& find) {
    // What find has done before it throws remains: faces get no looks at all, as their list is
    // assigned at the end, but wires dressed by then keep theirs.
    try {
        find();
        return true;
    } catch (const Jt::StdException&) {
        const char* const why = "Unable to read the shapes that have the materials of the B-rep.";
        warnOfImport(why);
        addFault(faults,
                 {VorFault::VorJtBREP_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                 why, context);
        return false;
    }
}

_VorBrep::Core coreWithLooks(const Jt::SharedPtr<JtBrep>& brep, const Jt::SharedPtrVec<JtShape>& shapes,
                             TextureCache& textures, VorEntity* context, VorEntityList* faults) {
    _VorBrep::Core core{brep, {}};
    if (brep)
        core.isWhole =
            withLooks(context, faults, [&] { core.looks = Looks(shapes, textures, faults).ofFaces(*brep); });
    return core;
}

// The result is -1 both for an edge without a tag and for a tag that isn't a 32-bit integer. Just
// the latter is reported as a fault.
int idOf(const JtWFRep& wires, int edge, VorEntity* context, VorEntityList* faults) {
    const JtCADTag& tag = wires.edge(edge)->cadTag();
    if (!wires.hasCADTags() || tag.kind() == JtCADTag::tNone) return -1;
    if (tag.kind() == JtCADTag::tInt32) return tag.int32Value();
    post(VorInfo::VorWARN, "VorCADImporter::_buildBrep\n", "Unable to get wire edge CAD Tag\n");
    addFault(faults,
             {VorFault::VorWIREFRAME_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
             "Unable to get wire edge CAD Tag.", context, edge);
    return -1;
}

using Curves = std::vector<const JtBrepXYZCurve*>; // one for each wire

// An edge whose curve can't be converted gets neither a wire nor an entry, so the curves run
// parallel to the wires and not to the edges. If edge 1 of three fails, wire 1 and curve 1 come
// from edge 2. The pointers don't keep the curves alive, so the JtWFRep has to outlive the
// dressing.
Curves addWires(_VorBrep::Wires& wires, const JtWFRep& from, VorEntity* context, VorEntityList* faults) {
    Curves curves;
    for (int e = 0; e < from.numEdges(); ++e) {
        const int id = idOf(from, e, context, faults);
        const JtBrepXYZCurve* const core = from.xyzCurve(from.edge(e)->xyzCurveIndex());
        const VorEntityPtr<VorXYZCurve> curve = curveFrom(core);
        if (!curve) continue;
        const VorEntityPtr<_VorWire> wire = new _VorWire(id);
        wire->nurbs = curve;
        wires.add(wire.get());
        curves.push_back(core);
    }
    return curves;
}

bool dressWires(_VorBrep::Wires& wires, const Curves& curves, const Jt::SharedPtrVec<JtShape>& shapes,
                TextureCache& textures, VorEntity* context, VorEntityList* faults) {
    return withLooks(context, faults, [&] { Looks(shapes, textures, faults).dress(wires, curves); });
}

// This runs after the import, when there is no fault list to add to, so a failure is posted and
// the caller gets null.
template <class T>
Jt::SharedPtr<T> unpackedLate(const Jt::HeavyData& data, const char* what, const JtString& part) {
    const Jt::SharedPtr<T> late = unpacked<T>(data);
    if (!late)
        post(VorInfo::VorERROR, "VorLateLoad::load()\n", "Unable to load the ", what, " of '", part, "'.\n",
             openFailure());
    return late;
}

// The loader holds the stored data, the shapes and the name by value and doesn't refer to the
// node. The shapes are gathered now, the B-rep is unpacked on demand. Its texture cache is its
// own, so its textures aren't shared with those of the import.
void leaveFacesInFile(_VorBrep& brep, KivPartNode& node, const JtString& part) {
    brep.setJtBrepLater([stored = node.heavyData(KivPartNode::BREP),
                         shapes = looksBelow(node, LookNodes::faces), part] {
        TextureCache textures;
        return coreWithLooks(unpackedLate<JtBrep>(stored, "B-rep", part), shapes, textures, nullptr, nullptr);
    });
}

void leaveWiresInFile(_VorBrep& brep, KivPartNode& node, const JtString& part) {
    brep.setWiresLater([stored = node.heavyData(KivPartNode::WFREP),
                        shapes = looksBelow(node, LookNodes::wires), part](_VorBrep::Wires& wires) {
        const auto late = unpackedLate<JtWFRep>(stored, "wires", part);
        TextureCache textures;
        // addWires is an argument here, so the wires exist before dressWires looks them up by
        // index. The result is false if the wires can't be loaded or their looks can't be read.
        return late && dressWires(wires, addWires(wires, *late, nullptr, nullptr), shapes, textures, nullptr,
                                  nullptr);
    });
}

} // namespace

// Null comes back when there are neither faces nor wires, which takeBrep relies on. Wires are
// added, then given their records, then dressed, and faces follow with their looks. A step that
// fails doesn't stop the later ones; it just clears isWhole, which marks a parent that is a part.
VorBrep* _VorCADImporter::_buildBrep(KivPartNode* node, JtBrep* faces, JtWFRep* wires, VorEntity* parent,
                                     VorEntityList* faults, ReferenceSetImport& sets,
                                     TextureCache& textures) {
    if (!faces && !wires) return nullptr;
    VorEntityPtr<_VorBrep> brep = new _VorBrep;
    bool isWhole = true;
    if (wires) {
        const Curves curves = addWires(brep->wires(), *wires, parent, faults);
        // Records come before the looks: dressing skips hidden wires and respects a material that
        // the record has set, so it has to find both in place.
        if (!readWireRecords(*node, *brep, sets, parent, faults)) {
            isWhole = false;
            const char* const why = "Unable to read the names and line styles of the wires.";
            post(VorInfo::VorERROR, "VorCADImporter::import()\n", why, "\n", openFailure());
            addFault(
                faults,
                {VorFault::VorWIREFRAME_FAULT, VorFault::VorERROR_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                why, parent);
        }
        // The operator doesn't short-circuit, so wires are dressed even if their records couldn't
        // be read.
        isWhole &=
            dressWires(brep->wires(), curves, looksBelow(*node, LookNodes::wires), textures, parent, faults);
    }
    if (faces) {
        const _VorBrep::Core core =
            coreWithLooks(faces, looksBelow(*node, LookNodes::faces), textures, parent, faults);
        isWhole &= core.isWhole;
        brep->setJtBrep(core);
        if (VorEnvironment::testOption(VorEnvironment::VorBREP_FORCE_ENSURE, 1)) brep->_ensureTopology();
    }
    if (_VorPart* part = dynamic_cast<_VorPart*>(parent); part && !isWhole) part->setContentLost();
    return brep.handOut();
}

// Call it right after the failed read, because openFailure is asked here for the reason.
void ImportRun::reportLost(_VorPart& part, VorFault::FaultCode code, const char* what) {
    part.setContentLost();
    post(VorInfo::VorERROR, "VorCADImporter::import()\n", "Unable to read the ", what, " of '",
         part.nameText(), "'.\n", openFailure());
    addFault(_faults, {code, VorFault::VorERROR_SEVERITY, VorFault::VorIMPORT_CATEGORY},
             (std::string("Unable to read the ") + what + " of the part.").c_str(), &part, part.name());
}

void ImportRun::takeBrep(KivPartNode& node, _VorPart& part) {
    if (!node.haveBrep() && !node.haveWFRep()) return;
    // The option to force the topology needs the faces at once, so it overrules late loading.
    const bool later =
        _options.lateLoad && !VorEnvironment::testOption(VorEnvironment::VorBREP_FORCE_ENSURE, 1);
    // The two are independent: with late loading, a node that has faces, wires and PMI leaves its
    // faces in the file but reads its wires now.
    const bool facesWait = later && node.haveBrep();
    // The PMI may put wires on layers and into reference sets, which can't wait for their members.
    const bool wiresWait = later && node.haveWFRep() && !node.havePMI();
    Jt::SharedPtr<JtBrep> faces;
    if (node.haveBrep() && !facesWait) {
        memoryProfile("VOR CAD Importer before JT Brep load");
        // Faces that can't be unpacked are reported and stay null, and the wires are still
        // imported.
        faces = unpacked<JtBrep>(node.heavyData(KivPartNode::BREP));
        if (!faces) reportLost(part, VorFault::VorJtBREP_FAULT, "B-rep");
        memoryProfile("VOR CAD Importer after JT Brep load");
    }
    Jt::SharedPtr<JtWFRep> wires;
    if (node.haveWFRep() && !wiresWait) {
        wires = unpacked<JtWFRep>(node.heavyData(KivPartNode::WFREP));
        if (!wires) reportLost(part, VorFault::VorWIREFRAME_FAULT, "wires");
    }

    memoryProfile("VOR CAD Importer before JT->VOR brep");
    VorEntityPtr<VorBrep> brep =
        _importer._buildBrep(&node, faces.get(), wires.get(), &part, _faults, _sets, _textures);
    // If nothing was read now, _buildBrep gave null, but the loaders need a B-rep to hang on. If
    // nothing waits either, because all reads failed, the part gets no B-rep here.
    if (!brep && (facesWait || wiresWait)) brep = new _VorBrep;
    if (facesWait) leaveFacesInFile(impl(*brep), node, part.nameText());
    if (wiresWait) leaveWiresInFile(impl(*brep), node, part.nameText());
    if (brep) {
        if (isTextured(node)) brep->texCoordGenerationON();
        impl(*brep).setImportedBBox(node.bBoxRaw(1));
        // Wires that wait aren't in the B-rep yet, so there is nothing to note of them.
        if (!wiresWait) impl(*brep).noteWiresInFile();
        part.setBrep(brep.get());
        // The index identifies the B-rep that came from the file, so it is taken from the one just
        // set.
        part.levelsInFile().brep = brep->allocIndex();
        part.levelsInFile().hasLooksOfFaces = !LookNodes::below(node, LookNodes::faces).empty();
        part.setUlp(part.ulp()); // an older file's comes before it
    }
    memoryProfile("VOR CAD Importer after JT->VOR brep");
}

// Read at once, a harness that fails marks the part as having lost content. Read late, it is
// posted and the loader returns null.
void ImportRun::takeHarnesses(JtWireSet& set, _VorPart& part) {
    if (!set.wrepData().have()) return;
    if (_options.lateLoad)
        part.setWrepLater([stored = set.wrepData(), name = part.nameText()] {
            const auto late = unpackedLate<JtWrep>(stored, "wire harness", name);
            return late ? _VorWrep::fromJtWrep(*late) : nullptr;
        });
    else if (const auto wrep = unpacked<JtWrep>(set.wrepData()))
        part.setWrep(_VorWrep::fromJtWrep(*wrep));
    else
        reportLost(part, VorFault::VorWIREFRAME_FAULT, "wire harness");
}
