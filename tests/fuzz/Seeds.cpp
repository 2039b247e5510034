// Writes the files that fuzzing starts from: small models, each with something else in it.
#include <quill/marbel/Kernel.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/precise/JtBrep.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>

#include <JtBrep/Primitives.h>
#include <roads/WholeModel.h>
#include <roads/content/Motion.h>
#include <tarn/storage/Samples.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <numbers>

namespace {

namespace fs = std::filesystem;

// A disk as a B-rep and in the light form, and its rim as a wire and as a bundle
Jt::SharedPtr<KivPartNode> preciseGeometry() {
    // A full turn about the z axis from (1, 0, 0): the unit circle in the plane z = 0. The B-rep,
    // the wires and the harness below all take this one curve.
    Jt::SharedPtr<JtBrepNURBSXYZCurve> rim;
    JtBrepNURBSXYZCurve::constructCircularArc({1, 0, 0}, {}, {0, 0, 1}, 2 * std::numbers::pi, rim);
    // Degree 1 with two control points each way needs 2 + 1 + 1 = 4 knots. The corners span a
    // square from -2 to 2, so the rim of radius 1 lies well inside the surface.
    const double knots[] = {0, 0, 1, 1}, corners[] = {-2, -2, 0, 2, -2, 0, -2, 2, 0, 2, 2, 0};
    const auto plane = Jt::make<JtBrepNURBSSurface>();
    plane->set(1, 1, 2, 2, knots, knots, corners, 3);

    const auto brep = Jt::make<JtBrep>();
    const auto wires = Jt::make<JtWFRep>();
    JtBrepEdge* edge;
    // The order matters: edge is overwritten on each turn and must end up as the edge of brep,
    // because the coedge below is tied to it. With brep first, the coedge would get an edge of the
    // wires.
    for (JtBrep* each : {static_cast<JtBrep*>(wires.get()), brep.get()})
        each->newEdge(edge), each->setXYZCurveOnEdge(edge, each->addXYZCurve(rim));
    JtBrepRegion* region;
    JtBrepShell* shell;
    JtBrepFace* face;
    JtBrepLoop* loop;
    JtBrepCoedge* coedge;
    // Built from the top down, as each call takes the parent that the one before it handed back.
    brep->newRegionOnBrep(region), brep->newShellOnRegion(region, shell), brep->newFaceOnShell(shell, face);
    brep->newLoopOnFace(face, loop), brep->newCoedgeOnLoop(loop, coedge), brep->setEdgeOnCoedge(coedge, edge);
    // Marks the loop as the outer bound of the face, so the disk is what lies inside the rim and
    // not a plane with a hole.
    loop->setAntiHoleLoopFlag(true);
    face->setSurfaceIndex(brep->addSurface(plane));

    // Generated from the B-rep, so this has to come after the loop, the edge and the surface are
    // in place.
    const auto light = Jt::make<Jt::UlpShape>();
    light->setUlp(Jt::BrepConversion::GenerateUlpBrep(*brep, {}),
                  Jt::make<Jt::ParamMesh>(Jt::UlpMeshOption()));
    const auto wrep = Jt::make<JtWrep>();
    wrep->nodes.resize(1);
    wrep->harnesses.push_back({{1}, {{{2}, rim, 0, 0}}, {{{3}, 1, {{{4}, 1}}}}});
    const auto harnesses = Jt::make<JtWireSet>();
    harnesses->setWrep(wrep);

    const auto part = Jt::make<KivPartNode>();
    part->setBrep(brep), part->setWFRep(wires), part->appendChild(light), part->appendChild(harnesses);
    return part;
}

// Files are named by their place in the list below, 0.jt to 7.jt, so a model put in the middle
// renames those after it. The first save that fails ends the run with false.
bool writePartitions(const fs::path& folder) {
    using namespace samples;
    const auto with = [](const SharedPtr<JtNode>& node) {
        const auto partition = make<JtPartition>();
        partition->appendChild(node);
        return partition;
    };
    const auto textured = make<JtGroup>();
    textured->appendAttribute(texture());
    // Becomes a partition inside another one, with a storage location of its own, so that a seed
    // also covers a reference to a second file.
    const auto nested = with(make<JtGroup>());
    nested->setStorageLocation(make<JtFSStorageLocation>(JtString("nested.jt")));
    const auto primitives = make<Jt::AecShape>();
    for (const prims::Sample& sample : prims::allSamples({})) primitives->addPrimitives({sample.primitive});
    const SharedPtr<JtPartition> models[] = {
        with(primitives), make<JtPartition>(), with(surface(3, 4)), with(surface(20, 20)),
        with(textured),   with(nested),        everything(),        with(preciseGeometry())};
    int number = 0;
    for (const auto& model : models) {
        const fs::path name = folder / (std::to_string(number++) + ".jt");
        if (!model->saveAs(make<JtFSStorageLocation>(JtString(name.c_str())))) return false;
    }
    return true;
}

// Each part of the model with everything, and a structure with attributes
bool writeModels(const fs::path& folder) {
    // One exporter serves all the models, and is given a folder rather than a file name. The
    // decorated car goes first, then each maker in whole::parts is called and its part exported,
    // up to the first failure.
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath(folder.c_str());
    exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
    exporter->setNumLOD(1);
    return exporter->exportJt(models::decoratedCar()) &&
           std::ranges::all_of(whole::parts, [&](auto make) { return exporter->exportJt(make()); });
}

// One of each format and matrix type
bool writeMotions(const fs::path& folder) {
    // The quotient picks the matrix type and the remainder the format: seed 6 is type 1 with
    // format 2. Eight seeds cover two types times four formats.
    for (int seed = 0; seed < 8; ++seed) {
        // Made anew on each turn, since addMotions works on the car it is given and motions of an
        // earlier seed would otherwise still be there.
        const auto car = models::car();
        if (VorEntityFactory::getMotionManager()->exportMotionGroup(
                content::addMotions(*car, VorMotionGroup::MatrixType(seed / 4)), folder.c_str(),
                VorMotionManager::MotionFormat(seed % 4), std::to_string(seed).c_str()) != 1)
            return false;
    }
    return true;
}

// The bodies by themselves, and a file around them
bool writeBodies(const fs::path& folder, const fs::path& files) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bodies", 1);
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    // The part is exported before the prism is added, so the prism is only among the bare bodies
    // and not in the exported file.
    content::addXT(*part);
    if (!exporter->setExportPath(files.c_str()) || !exporter->exportJt(part)) return false;
    part->addBody(xt::prism(3), xt::Checked());
    // getBrep fills body and ends the loop at the first index that has none. Each body goes to a
    // file named by its index, and a result other than zero from the kernel means failure.
    for (int i = 0, body = 0; part->getBrep(i, body); ++i)
        if (MB_PART_transmit(1, &body, (folder / std::to_string(i)).c_str(), {})) return false;
    return true;
}

// Puts three texts into one file in the order in which the CAE target reads them back: visuals,
// results, legends. The adjacent raw strings join into one text each.
bool writeCaeTexts(const fs::path& folder) {
    const char* const visuals =
        R"(<JT_CAE version="1.0"><Colorbar level="band" title="a &lt; b"><Format coord="pixel" position="1 2"/>)"
        R"(<Legend><Color R="1" G="2" B="3"/><Text>a</Text></Legend><Level value="2" R="0" G="0" B="0">)"
        R"(<Sublevel id="0" color_value="normalized" R="1" G="0.5" B="0"/></Level></Colorbar></JT_CAE>)";
    // The GUIDs ending in 1 and 2 must stay equal to the names that the CAE target passes to
    // addField, or the results find no matching fields on its part. Steps 0 and 2 leave a gap on
    // purpose of coverage, and the second has no label.
    const char* const results =
        R"([{"Version":1},{"Title":"t"},{"FormatVersion":2},)"
        R"({"Identifiers":[{"GUID":"00000000-0000-0000-0000-000000000001","Identifier Type":"Nodal"}]},)"
        R"({"Subcases":[{"Child Steps":[0,2],"Subcase Name":"load"}]},)"
        R"({"Steps":[{"Dataset Label":"0","Dataset Name":"a","Step":0},{"Dataset Name":"b","Step":2}]},)"
        R"({"Results":[{"Analysis Type":"static","Dataset Location":"Nodal","Parent Steps":[0,2],)"
        R"("Result Type":"shift","SemanticUnits":"Inch","Units":"in","Fields":[{"Description":["x","y","z"],)"
        R"("Data Characteristics":"Vector","GUID":"00000000-0000-0000-0000-000000000002"}]}]}])";
    // Refers back to the results by step 0, by the GUID ending in 2 and by the component x, so
    // these have to change together.
    const char* const legends =
        R"([{"GlobalLegend":{"Title":"t","Color Ramp":[0,0,1],"Point Size":2}},{"ResultLegend":[{"Step":0,)"
        R"("StepLegend":[{"GUID":"00000000-0000-0000-0000-000000000002","x":{"Color Ramp":[0,0.5,1],)"
        R"("Customized Internal Values":[0,1],"Max":1,"Min":0,"Scale":"Customized"}}]}]}])";
    // The zero bytes are streamed as single characters; inside the literals they would cut the
    // text short, as a plain character pointer is written only up to its first zero.
    return bool(std::ofstream(folder / "0") << visuals << '\0' << results << '\0' << legends);
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 2) return std::puts("usage: fuzz_seeds FOLDER"), 1;
    // Makes the folder on first use and accepts one that is there already, which "open" needs
    // because three writers share it.
    const auto folderOf = [&](const char* target) {
        fs::create_directories(fs::path(argv[1]) / target);
        return fs::path(argv[1]) / target;
    };
    // The kernel has to be on for writeBodies, which hands bodies straight to it.
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON);
    // The chain stops at the first writer that fails, and the exit code is then 1.
    const bool written = writePartitions(folderOf("open")) && writeModels(folderOf("open")) &&
                         writeModels(folderOf("import")) && writeMotions(folderOf("motion")) &&
                         writeCaeTexts(folderOf("cae")) && writeBodies(folderOf("bodies"), folderOf("open"));
    VorEntityFactory::fini();
    return !written;
}
