/*
 * Turns the content below a part into shapes, sets of solids and precise geometry. convertContent
 * is called with a visited node: a node that is no shape goes to takePreciseGeometry, a shape is
 * built, handed to a builder of its kind, or noted as left out. Precise geometry has to come
 * first, because isWanted looks at what the part already has to decide which meshes are read. What
 * the options skip is recorded through leaveOut with a kind of LoadState. inPlainLayout splits
 * shapes with attributes for single face groups, using one splitter for each run of shapes of the
 * same part.
 */
#include <quill/import/ImportRun.h>

#include <quill/attributes/_VorTransform.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/shapes/VorLineStripSet.h>
#include <quill/shapes/VorPointSet.h>
#include <quill/shapes/VorPolygonSet.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/sets/_VorPrim.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>

#include <cstdlib>
#include <memory>

using namespace quill;
using I = VorCADImporter;

// What the nodes below a part hold: shapes and sets of solids.

namespace {

// Why a shape or a set of solids is left out. Some messages have a line of their own.
void complain(VorFault::FaultCode code, VorEntityList* faults, const char* heading, const char* why,
              VorEntity* context, const FaultContext& text = {}, const char* line = nullptr) {
    // The log may get its own wording in line, while the fault is given why in either case.
    post(VorInfo::VorWARN, heading, line ? line : why, "\n");
    addFault(faults, {code, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY}, why, context, text);
}

VorShape* createShape(const JtNode& core) {
    using F = VorEntityFactory;
    if (core.isA(JtPolygonSet::classTypeID())) return F::createPolygonSet();
    if (core.isA(JtPointSet::classTypeID())) return F::createPointSet();
    if (core.isA(JtPolylineSet::classTypeID())) return F::createLineStripSet();
    if (core.isA(JtTriStripSet::classTypeID())) return F::createTriStripSet();
    return nullptr;
}

// By the kind of their solids
constexpr VorPrim* (*primMakers[])(VorPrim::Binding, VorPrim::Binding) = {
    [](auto c, auto t) -> VorPrim* { return VorEntityFactory::createBoxSet(c, t); },
    [](auto c, auto t) -> VorPrim* { return VorEntityFactory::createCylinderSet(c, t); },
    [](auto c, auto t) -> VorPrim* { return VorEntityFactory::createPyramidSet(c, t); },
    [](auto c, auto t) -> VorPrim* { return VorEntityFactory::createSphereSet(c, t); },
    [](auto c, auto t) -> VorPrim* { return VorEntityFactory::createTriPrismSet(c, t); }};

// The buffers that Jt2Vor_PrimSet hands out are given back with std::free, not with delete.
struct Free {
    void operator()(float* memory) const { std::free(memory); }
};
using HandedOut = std::unique_ptr<float, Free>;

} // namespace

// Whether a part has precise geometry of which such shapes are meshes. Bytes that no kernel has read can't be
// tessellated again.
static bool isMadeOfGeometry(const JtType& shape, const _VorPart& part) {
    if (shape.isA(JtPolylineSet::classTypeID())) return part.brep() && part.brep()->hasWires();
    if (!shape.isA(JtTriStripSet::classTypeID())) return false;
    // With XT data only the XT side counts for faces: either the bytes still wait to be loaded, or
    // the kernel has made bodies of them. Other forms are asked only when there is no XT data.
    if (part.hasXTBrepData())
        return part.loadState().waitsFor(VorLateLoad::XT_BREP) || !part.xtBodyTags().empty();
    return part.ulp() || (part.brep() && part.brep()->hasFaces());
}

// Precise geometry makes shapes superfluous, when there is some and the host prefers it.
bool ImportRun::isWanted(const JtType& shape, const _VorPart& part) const {
    // Both are worked out whatever the shape is, because under VorBREP_ELSE_TESS wires can make
    // tri-strips superfluous too.
    const bool hasFaces = isMadeOfGeometry(JtTriStripSet::classTypeID(), part),
               hasWires = isMadeOfGeometry(JtPolylineSet::classTypeID(), part);
    switch (_options.brep) {
    case I::VorBREP_ONLY:
    case I::VorNO_GEOM:
        return false;
    case I::VorBREP_ELSE_TESS: // wires don't stand for bodies that no kernel reads
        // Faces rule out shapes of all kinds. Wires alone do so as well, with one exception: if
        // the part has XT data, its tri-strips are still read. So a part with wires and unread XT
        // bytes keeps its tri-strips and loses its polylines.
        return !hasFaces && (!hasWires || (part.hasXTBrepData() && shape.isA(JtTriStripSet::classTypeID())));
    case I::VorBREP_AND_TESS_BY_TYPE:
        // Each kind gives way only to its own counterpart, faces to tri-strips and wires to
        // polylines. Points and polygons are read in either case.
        return !(hasFaces && shape.isA(JtTriStripSet::classTypeID())) &&
               !(hasWires && shape.isA(JtPolylineSet::classTypeID()));
    default:
        return true;
    }
}

// A host's own shape shows something else than the precise geometry beside it.
bool ImportRun::isOwn(const JtNode& shape) const { return _options.besideGeometry || isMarkedAsOwn(shape); }

// It comes before the shapes, since it decides which of those are read.
void ImportRun::takePreciseGeometry(Visit& visit) {
    auto* const node = visit.as<KivPartNode>();
    // The owner is the part made from this node, or the parent if the node has made none. If
    // neither is a part, there is nothing to fill.
    _VorPart* const owner = _VorPart::cast(_VorPart::cast(visit.made) ? visit.made : visit.parent);
    if (!node || !owner) return;
    _constructFromLegacyULP(*node, *owner);
    takeExactGeometry(visit, *node, *owner);
    if (_options.brep == I::VorNO_GEOM) return;
    // Light forms that are direct children are built here, ahead of the shapes. convertContent
    // passes over them when it meets them again.
    for (const Jt::SharedPtr<JtNode>& child : node->children())
        if (auto* const ulp = Jt::as<Jt::UlpShape>(child.get())) _constructULP(*ulp, *owner);
}

void ImportRun::takeExactGeometry(Visit& visit, KivPartNode& node, _VorPart& owner) {
    // This step doesn't depend on the options. Only the XT, B-rep and wireframe data after it are
    // left out under VorNO_GEOM and VorTESS_ONLY, and a note is made only if the node has one of
    // them.
    _constructSTT(node, owner);
    if (_options.brep == I::VorNO_GEOM || _options.brep == I::VorTESS_ONLY) {
        if (node.haveXTBrep() || node.haveBrep() || node.haveWFRep())
            leaveOut(&owner, LoadState::PRECISE, node);
    } else {
        takeXT(visit, node, owner);
        takeBrep(node, owner);
    }
}

/// The kind of LoadState that a shape of the file belongs to
static LoadState::Kind kindOf(const JtType& shape) {
    // Vertex shapes are the meshes of the levels. What fits none of the tests is counted among the
    // solids.
    return shape.isA(JtVertexShape::classTypeID())  ? LoadState::LEVELS
           : shape.isA(Jt::UlpShape::classTypeID()) ? LoadState::LIGHT_FORM
           : shape.isA(JtWireSet::classTypeID())    ? LoadState::PRECISE
                                                    : LoadState::SOLIDS;
}

// Returns true for a node that is no shape, for a null shape, and for shapes under VorNO_GEOM.
// Once a shape gets past these it returns false, whether it was built, left out or failed.
bool ImportRun::convertContent(Visit& visit) {
    auto* shape = visit.as<JtShape>();
    if (!shape) {
        takePreciseGeometry(visit);
        return true;
    }
    // A shape with a name of its own below an assembly is a part.
    const bool isPart = _VorPart::cast(visit.made);
    if (_options.brep == I::VorNO_GEOM || visit.isA<JtNullShape>()) {
        visit.keepsAttributes = !isPart; // the looks of a shape are not those of its part
        if (!visit.isA<JtNullShape>()) leaveOut(visit.current, kindOf(*visit.type), *visit.node);
        return true;
    }
    _VorPart* part = _VorPart::cast(isPart ? visit.made : visit.parent);
    // A shape that is a part itself has no level above it to follow, so it goes into level 0.
    const int lod = isPart ? 0 : visit.lod;
    visit.keepsAttributes = true;
    if (!part) {
        complain(visit.isA<JtAggPrimSet>() ? VorFault::VorCREATE_PRIM_FAULT : VorFault::VorCREATE_SHAPE_FAULT,
                 _faults, "VorImporter::_construct()\n",
                 visit.isA<JtAggPrimSet>() ? "Invalid parent detected for geometry primitive."
                                           : "Invalid parent detected for shape.",
                 visit.parent);
        leaveOut(visit.parent, LoadState::SHAPES, *visit.node);
    } else if (visit.isA<JtVertexShape>()) {
        const bool isOwn = this->isOwn(*shape), isWanted = this->isWanted(*visit.type, *part);
        // The two notes differ in kind: an own shape that VorBREP_ONLY suppresses is noted as
        // SHAPES, an unwanted one that is a part itself as LEVELS.
        if (isOwn && _options.brep == I::VorBREP_ONLY) leaveOut(part, LoadState::SHAPES, *visit.node);
        if (!isWanted && isPart) leaveOut(part, LoadState::LEVELS, *visit.node);
        // An own shape is read even where precise geometry makes others superfluous, except under
        // VorBREP_ONLY.
        if (!isWanted && (!isOwn || _options.brep == I::VorBREP_ONLY)) return false;
        const VorEntityPtr<VorShape> made = _importer._buildShape(shape, _faults, part);
        if (!made) {
            // A failed shape is marked on the part, since the other shapes are still read and the
            // part would look complete.
            part->setContentLost();
            return false;
        }
        // This has to come before the shape is counted and appended below.
        if (part->levelsInFile().count == 0) noteShownGeometry(*part, nullptr);
        const Shown shown = isOwn ? Shown::own : shownInFile(*shape, *part);
        // With besideGeometry the level is given as -1, so the shape is tied to no level of the
        // file. The count below still goes by the level in the file.
        _VorShape::cast(made)->setMeshOf(*part, shown, _options.besideGeometry ? -1 : visit.levelInFile);
        ++part->levelsInFile().shapesRead[{shown, visit.levelInFile}];
        part->appendPolyShape(made, lod);
        if (!isPart) visit.shape = made;
        visit.keepsAttributes = false;
    } else if (visit.isA<JtAggPrimSet>()) {
        // _buildPrims gives 1 once the node and the part are usable. Single solids that it skips
        // are reported there, not here.
        if (_importer._buildPrims(shape, part, lod, _faults) != 1)
            complain(VorFault::VorCREATE_PRIM_FAULT, _faults, "VorImporter::_construct()\n",
                     "Error detected creating geometry primitive.", part, lod);
    } else if (const auto* primitives = visit.as<Jt::AecShape>()) {
        _constructAdvPrims(*primitives, *part);
    } else if (auto* ulp = visit.as<Jt::UlpShape>()) {
        // Below a part node the light form was built by takePreciseGeometry already; building it
        // here too would make it twice.
        if (!visit.above || !visit.above->isA<KivPartNode>()) _constructULP(*ulp, *part);
    } else if (auto* harnesses = visit.as<JtWireSet>()) {
        takeHarnesses(*harnesses, *part);
    } else {
        part->lodGroup(visit.node.clone().get(), lod); // the interface has no class for it
    }
    return false;
}

// A shape adopts a copy of the core node, which shares the vertices. The file's own node stays as it is: the
// file may hold it at other places, and other imports may still read it.
VorShape* _VorCADImporter::_buildShape(JtNode* node, VorEntityList* faults, VorEntity* parent) {
    if (!node) return nullptr;
    constexpr auto code = VorFault::VorCREATE_SHAPE_FAULT;
    try {
        // The pointer holds the shape while init may still fail or throw. Only after success does
        // handOut pass it to the caller.
        VorEntityPtr<VorShape> shape = createShape(*node);
        if (!shape) {
            complain(code, faults, "VorCADImporter::_buildShape()\n",
                     "Unable to allocate Quill shape. Skipping.", parent, {},
                     "Unable to allocate Quill shape.  Skipping.");
            return nullptr;
        }
        // init is given the copy, so what the shape later does to its core node doesn't reach the
        // node in the file.
        const auto core = Jt::as<JtShape>(Jt::SharedPtr<JtNode>(node).clone());
        if (_VorShape::cast(shape)->init(core.get())) return shape.handOut();
        complain(code, faults, "VorCADImporter::_buildShape\n", "Unable to init Shape. Skipping.", parent);
    } catch (const Jt::StdException&) {
        complain(code, faults, "VorCADImporter::import\n", "Unable to load Quill shape data. Skipping.",
                 parent);
    }
    return nullptr;
}

int _VorCADImporter::_buildPrims(JtNode* node, VorPart* owner, int lod, VorEntityList* faults) {
    constexpr auto code = VorFault::VorCREATE_PRIM_FAULT;
    const char* const heading = "VorCADImporter::_buildPrims()\n";
    const auto* core = Jt::as<const JtAggPrimSet>(node);
    if (!core) {
        complain(code, faults, heading, "Empty or invalid JT node detected. Skipping.", owner, lod,
                 "Empty or invalid JT node detected.  Skipping...");
        return 0;
    }
    _VorPart* part = _VorPart::cast(owner);
    if (!part) {
        complain(code, faults, heading, "Non-part parent detected. Skipping.", owner, lod,
                 "Non-part parent detected.  Skipping...");
        return 0;
    }
    const Jt::Bindings bindings = core->bindings();
    // The bindings are those of the whole node, so the sets of all kinds are made with the same
    // ones.
    const auto colors = bindings.colors() ? VorPrim::VorVERTEX : VorPrim::VorNONE;
    const auto textures = bindings.channel(0) ? VorPrim::VorVERTEX : VorPrim::VorNONE;

    // One set for each kind, made when the first solid of that kind turns up. A node with three
    // boxes and a sphere ends with two sets.
    VorEntityPtr<VorPrim> sets[std::size(primMakers)];
    for (const JtAggPrimSet::Primitive& solid : core->primitives()) {
        float *origin, *parameters, *color;
        int originCount, parameterCount, colorCount;
        if (!Jt2Vor_PrimSet(&solid, origin, originCount, parameters, parameterCount, color, colorCount))
            continue;
        // From here on the buffers are freed at the end of each turn, also when the turn is cut
        // short below. If the conversion fails, the pointers aren't touched.
        const HandedOut owned[] = {HandedOut(origin), HandedOut(parameters), HandedOut(color)};
        // The kind is an index into sets and primMakers, which have five entries, so 0 to 4 pass
        // and 5 is reported and skipped. The order of primMakers has to match the constants of
        // JtAggPrimSet.
        if (solid.kind < 0 || std::size_t(solid.kind) >= std::size(sets)) {
            complain(code, faults, heading, "Unable to add prim to set.", part, lod);
            continue;
        }
        VorEntityPtr<VorPrim>& set = sets[solid.kind];
        if (!set) set = primMakers[solid.kind](colors, textures);
        set->addSet(origin, originCount, parameters, parameterCount, color, colorCount);
    }
    Jt::Material* material = nullptr;
    // The first material among the attributes counts for all sets; later ones are passed over.
    for (const auto& attribute : core->attributes())
        if (!material) material = Jt::as<Jt::Material>(attribute.get());
    // This order decides how the sets follow one another in the part, and it isn't that of the
    // table of makers: spheres come before pyramids.
    for (const int kind : {JtAggPrimSet::BOX, JtAggPrimSet::CYLINDER, JtAggPrimSet::SPHERE,
                           JtAggPrimSet::PYRAMID, JtAggPrimSet::TRI_PRISM}) {
        if (!sets[kind]) continue;
        if (material) sets[kind]->setMaterial(convertMaterial(*material, faults));
        part->appendPrimShape(sets[kind], lod);
    }
    return 1;
}

// Shapes may have attributes for single face groups. The interface has a shape for each set of attributes.
Jt::SharedPtr<JtNode> ImportRun::inPlainLayout(const Visit& visit, Jt::SharedPtr<JtNode> node) {
    _VorPart* part = _VorPart::cast(visit.current);
    const auto isPalette = [](const auto& attribute) {
        return attribute->isA(Jt::PaletteMap::classTypeID());
    };
    // Nodes outside a part, other kinds of shapes and those without a palette keep their layout.
    if (!part || !node->isA(JtVertexShape::classTypeID()) ||
        std::ranges::none_of(node->attributes(), isPalette))
        return node;
    if (!isWanted(node->type(), *part) &&
        !isOwn(*node)) { // it needn't be read, but the next file is to be laid out alike
        part->setSceneGraphOrigin(_VorPart::originFaceGroups);
        return node;
    }
    // The splitter is kept from one shape of a part to the next and made anew when the part
    // changes.
    if (_splitPart != part) {
        _splitter.emplace(part);
        _splitPart = part;
    }
    const auto group = Jt::make<JtGroup>();
    group->appendChild(node);
    // The splitter works on a group, so the shape is put into a new one. When it has nothing to
    // convert or fails, the node itself is returned and the group is dropped.
    if (!_splitter->convertFromPFGA(group.get(), _faults)) return node;
    part->setSceneGraphOrigin(_VorPart::originFaceGroups);
    return group;
}

VorTransform* _VorCADImporter::_getTransform(JtNode* node) {
    // The first transform among the attributes counts. It is handed out with a reference taken for
    // the caller, who has to give it back. A null node or one without a transform gives null.
    for (int i = 0; node && i < node->numAttributes(); ++i)
        if (const auto* xform = Jt::as<const JtXform>(node->attribute(i))) {
            VorTransform* transform = VorEntityFactory::createTransform(xform->matrix().data());
            transform->ref();
            return transform;
        }
    return nullptr;
}
