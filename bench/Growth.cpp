// How the cost of a public operation grows with the number of its neighbours. Each step does its work on n of
// them, in a line of the table below; the program prints the user time at three sizes and the exponent
// between the last two: 1 grows with the work, 2 with its square. Steps above 1.3 that take a while are
// marked. It is for people who look for a slow place. An argument chooses the steps whose names hold it.
#include "../tests/XTBodies.h"
#include "../tests/roads/content/Brep.h"

#include <sys/resource.h>
#include <unistd.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace {

using F = VorEntityFactory;
using E = VorEntity;
// Holds a reference to an entity and gives it back at the end of its scope or on reset(). The
// steps that release things time just that moment. The mesh steps wrap the list they get through a
// raw pointer in one of these after the clock has stopped, so that letting the list go isn't
// counted with the meshing.
template <class T> using Ptr = VorEntityPtr<T>;

// User time that the process has spent since it began, so just the difference of two calls means
// something. Time in the kernel and time spent waiting are left out, which keeps a slow disk from
// bending the growth of the steps that write and read files.
double userMilliseconds() {
    rusage usage;
    // RUSAGE_SELF adds up all threads of the process. Work that the library spread over several
    // threads would therefore count in full and not shrink to the time that passed on the wall.
    getrusage(RUSAGE_SELF, &usage);
    // The two fields are whole seconds and the microseconds beyond them, and both are turned into
    // double before they are scaled. With tv_sec 1 and tv_usec 250000 the sum is 1000 + 250 = 1250
    // milliseconds.
    return double(usage.ru_utime.tv_sec) * 1e3 + double(usage.ru_utime.tv_usec) * 1e-3;
}

/// Measures the work that a step does, without what it prepares and cleans up.
class Clock {
  public:
    // Runs the work once and adds its time to the sum, so a step may call the clock several times
    // and prepare things in between without their being counted. Calls mustn't be nested: the time
    // of the inner one would be added once by itself and once more as a part of the outer one.
    template <class Work> void operator()(Work&& work) {
        // Taken right before the work. The objects that the work's lambda refers to already exist
        // by then, so their making is outside the measurement.
        const double start = userMilliseconds();
        work();
        // Adds instead of assigning, because one step can have several measured pieces. A step
        // that takes 30 ms to write and 50 ms to read ends with 80 here. If the work throws, this
        // line isn't reached and nothing is added.
        milliseconds += userMilliseconds() - start;
    }
    /// The work for each of n items
    template <class Work> void each(int n, Work&& work) {
        (*this)([&] {
            // The whole loop lies within one measurement. Reading the clock around each item would
            // add the cost of n readings and lose pieces of work that are shorter than its
            // resolution. The index runs from 0 to n - 1, and an n of zero measures an empty loop.
            for (int i = 0; i < n; ++i) work(i);
        });
    }
    // The sum of all measured pieces of one run. It starts at zero for each size because
    // millisecondsOf makes a new clock every time.
    double milliseconds = 0;
};

// Gives "part12" for "part" and 12. Steps call it again with the same arguments to get back to a
// name, a file or a path that they made earlier, so a prefix must be changed at all these places
// together. It returns a temporary string: a c_str() taken from it is good until the end of the
// full expression and mustn't be stored.
std::string numbered(const char* name, int i) { return name + std::to_string(i); }

// The default name matters to the steps that write a single part, since they read it back as
// "part.jt". Parts made without a name are all called alike, and some steps depend on this to give
// the library many nodes that can't be told apart by name.
Ptr<VorPart> part(const std::string& name = "part") {
    const Ptr<VorPart> made = F::createPart(name.c_str(), 1);
    made->setUnits(VorMILLIMETERS);
    return made;
}
// Sets the units of the XT side as well as those of the part that it returns. Some steps call it
// for that setting alone and drop the part at once, for example before they mesh the pierced ball,
// so the first line can't be moved out of here without a look at them.
Ptr<VorPart> xtPart() {
    xt::F::setUnits(VorMILLIMETERS, xt::Checked());
    return part();
}
// Child i is named "part" and its number, and the steps count on both: they build paths such as
// "part3.part;1;0:" and file names from it. The assembly's own name makes the file "assembly.jt".
// With zero it returns an empty assembly, which several steps then fill themselves.
Ptr<VorAssembly> assemblyOf(int parts) {
    const Ptr<VorAssembly> made = F::createAssembly("assembly", 1);
    // The pointer that part() returns ends with this statement, so from here on it is the assembly
    // that keeps the child alive. Steps that want a child to outlast its removal take a Ptr to it
    // first.
    for (int i = 0; i < parts; ++i) made->addChild(part(numbered("part", i)));
    return made;
}
// The cast isn't checked at run time. The child at i must exist and be a part itself, not an
// instance of one and not an assembly. For a deeper structure the caller first goes down to the
// assembly right above the parts.
VorPart* partAt(VorAssembly& assembly, int i) { return static_cast<VorPart*>(assembly.child(i)); }
// The smallest shape that gives a part something to load. The steps about late loading put it into
// each part they write, so that asking for the number of shapes after the import has geometry to
// look for.
Ptr<VorShape> triangle() {
    // Three corners with x, y and z each, one after the other: (0, 0, 0), (1, 0, 0) and (0, 1, 0).
    float corners[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    const Ptr<VorTriStripSet> made =
        F::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE);
    // The 3 counts corners, not floats: the array holds nine numbers.
    made->addPrim(corners, 3);
    // The return type points to the base class, so it is built from the raw pointer. This new
    // pointer takes hold of the shape before made lets go of it at the end of the function, so the
    // shape isn't lost on the way out. Other functions here that return get() work the same way.
    return made.get();
}

// A pattern with one group of one line, as little as a pattern can have here and still draw
// something. What differs from one i to the next is the name, so n calls give n patterns that
// can't be merged by name. Two calls with the same i give two objects of one name, which the
// section step uses in its second round.
Ptr<VorCrosshatchPattern> pattern(int i) {
    const Ptr<VorCrosshatchPattern> made = F::createCrosshatchPattern(numbered("pattern", i).c_str());
    VorCrosshatchGroup* group = nullptr;
    VorCrosshatchLineSegment dash{1, 0};
    // The group is handed back through the pointer, which is null until this call. The next line
    // uses it without asking, so the two lines must stay in this order.
    made->addGroup(group);
    group->addLine(1, &dash, 1);
    return made;
}
// Each call makes a pattern of its own for the material. A step that adds n of these therefore
// brings n materials and n patterns of different names, and its cost includes what the library
// does to compare or collect the patterns.
Ptr<VorMaterial> hatched(int i) {
    const Ptr<VorMaterial> made = F::createMaterial();
    made->setPattern(pattern(i));
    return made;
}
// A picture of a single pixel whose colour is made from i, so that no two textures of a step have
// equal contents. The low byte of i is the first component and the next byte the second: 300 gives
// 44, 1, 0. This tells 65536 textures apart, more than the 16000 of the largest size.
Ptr<VorTexImage> texture(int i) {
    unsigned char pixels[] = {static_cast<unsigned char>(i), static_cast<unsigned char>(i >> 8), 0};
    const Ptr<VorTexImageDescription> image = F::createTexImageDescription();
    // Says how the bytes are to be read: three components of one byte each, which matches the
    // array of three above. The format, the dimensions and the number of levels are all set before
    // the data that they describe is handed over.
    image->setPixelParameters(VorTexImageDescription::VorPXLDATA_TYPE_UNSIGNED_BYTE,
                              VorTexImageDescription::VorPXLFMT_RGB);
    // Two dimensions, each of the extents 1. Together with the RGB format this makes three bytes
    // in all, so a larger picture needs a larger array too.
    image->setImageDimensions(2, 1, 1, 1);
    image->setNumMipMaps(1);
    // Level 0 is the only one, as the line above set the number of levels to one.
    image->setImageDataPtr(0, pixels);
    const Ptr<VorTexImage> made = F::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    made->setImageData(image);
    return made;
}
// Adds a line from (0, i, 0) to (1, i, 0), so wires with different numbers lie side by side and
// don't coincide. Called for i from 0 upwards on one part, it puts wire i at index i of the B-rep,
// and wireOf finds it there. The steps that add one wire to each of many parts find it at index 0
// instead.
void addWire(VorPart& part, int i) {
    const Ptr<VorPoint> from = F::createPoint(0, i, 0), to = F::createPoint(1, i, 0);
    VorBrep* brep = nullptr;
    // getBrep leaves the pointer null if the part has no B-rep yet. Then one is made and given to
    // the part, and the same pointer serves for the rest of the function. Later calls find that
    // B-rep and add to it, so n calls on a part give one B-rep with n wires.
    if (part.getBrep(brep); !brep) part.setBrep(brep = F::createBrep());
    // The number goes in as the id of the wire. It is different for all wires of one part, whose
    // wires can so be told apart by more than their place.
    VorWire* wire = F::createWire(i);
    wire->setCurve(F::createLineCurve(from, to));
    brep->addChild(wire);
}
/// A block whose bottom has so many square holes; in a square unless each row is to have another number
Ptr<VorBrep> sieve(int holes, int inRow = 0) {
    // The block brings its faces and its bore. The holes are added to its first face, and the
    // B-rep that is returned at the end is that of the block, not a new one.
    const content::DrilledBlock block;
    // Without a given number the holes form a grid that is about as wide as high. For 250 holes
    // the root is 15.8, which gives 16 columns. The number of holes must be above zero, since zero
    // would give zero columns and a division by it in the next line; the smallest size passes 250.
    const int columns = inRow ? inRow : int(std::ceil(std::sqrt(holes)));
    // The second value is the number of rows, rounded up, and the larger of the two decides, so
    // the grid fits a square of side 0.2 whatever its form. For 250 holes in 16 columns there are
    // 265 / 16 = 16 rows, a step of 0.0125 and holes of 0.00625. In a single column or row the
    // step is 0.2 / 250 = 0.0008.
    const double step = 0.2 / std::max(columns, (holes + columns - 1) / columns), width = step / 2;
    for (int i = 0; i < holes; ++i) { // in a corner, away from the bore
        // Column from the remainder, row from the quotient. With 16 columns, hole 17 is in column
        // 1 and row 1, at 0.01 + 0.0125 = 0.0225 both ways. A hole takes half a step, so the gap
        // to its neighbour is as wide as the hole and the loops can't touch. All of them stay
        // between 0.01 and 0.21.
        const double u = 0.01 + step * (i % columns), v = 0.01 + step * (i / columns);
        // The first corner comes again as the fifth, so that side k can run from corner k to
        // corner k + 1 and the fourth side closes the loop.
        const std::array<double, 2> corners[] = {
            {u, v}, {u + width, v}, {u + width, v + width}, {u, v + width}, {u, v}};
        // One more loop on the same face for each hole. The growth that the mesh steps look at
        // comes from the number of loops on one face, not from the number of faces.
        VorLoop& loop = content::addLoop(*block.faces[0]);
        for (int k = 0; k < 4; ++k) {
            const auto [fromU, fromV] = corners[k];
            const auto [toU, toV] = corners[k + 1];
            // Four consecutive ids for each hole: 100 to 103 for the first, 104 to 107 for the
            // next. No two sides share an id, and this holds as long as the factor stays equal to
            // the number of sides.
            VorEdge* edge = F::createEdge(100 + 4 * i + k);
            // The line in space must lie where the line in the parameters of the face lies. On
            // this face x is four times v and y four times u, so the coordinates are swapped:
            // (0.01, 0.02) in u and v is the point (0.08, 0.04, 0). A change to the corners must
            // reach both lines, which is why they are taken from the same four values.
            edge->setCurve(content::line({4 * fromV, 4 * fromU, 0}, {4 * toV, 4 * toU, 0}));
            content::addCoedge(loop, edge, 1, content::uvLine(fromU, fromV, toU, toV));
        }
    }
    // The block itself ends with this function. What the caller gets is a Ptr made from its B-rep,
    // which carries the holes.
    return block.brep();
}
/// A ball with so many small circles left out
Ptr<VorXTBody> piercedBall(int holes) {
    // The angle, in radians, between the axis of a circle and its rim, seen from the centre of the
    // ball. It shrinks with the root of the number, so the circles together take about the same
    // share of the surface at each size, some 16 percent. For 250 holes it is 0.8 / 15.8, about
    // 0.05.
    const double half = 0.8 / std::sqrt(holes); // an angle
    std::vector<std::vector<xt::Use>> loops;
    // Keeps a pointer to each edge up to the end of the function, by which time the face and the
    // body have been built from them.
    std::vector<Ptr<VorXTEdge>> rims;
    for (int i = 0; i < holes; ++i) { // in a spiral from pole to pole
        // Heights go down in equal steps from near 1 to near -1: 0.75, 0.25, -0.25 and -0.75 for
        // four holes. Equal slices of a sphere have equal areas, so the holes are spread evenly.
        // The half step at either end keeps them off the poles themselves, so out, the distance
        // from the polar axis, stays above zero.
        const double height = 1 - (2 * i + 1.) / holes, out = std::sqrt(1 - height * height);
        // A unit vector from the centre of the ball through the middle of the hole. Each hole is
        // turned by 2.4 radians against the one before, close to the golden angle of 137.5
        // degrees, so that holes on neighbouring turns of the spiral don't line up or overlap.
        const xt::Vec axis{out * std::cos(2.4 * i), out * std::sin(2.4 * i), height};
        // A unit vector at right angles to the axis, along the circle of latitude: the products
        // with the first two parts of the axis cancel and the third is zero. The circle needs it
        // as the direction in its plane from which its parameter starts.
        const xt::Vec across{-std::sin(2.4 * i), std::cos(2.4 * i), 0};
        // The distance of the circle's plane from the centre of the ball. Together with the radius
        // 100 * sin(half) below it gives cos² + sin² = 1, so the rim lies on the sphere of radius
        // 100. For 250 holes the plane is at 99.87 and the radius is 5.06. The 100 here, there and
        // in the sphere must be changed together.
        const double r = 100 * std::cos(half);
        const xt::Vec centre{r * axis[0], r * axis[1], r * axis[2]};
        // Each hole has a single edge whose curve is a full circle. No vertices are set, as the
        // rim closes on itself.
        rims.push_back(xt::F::createXTEdge(xt::Checked()));
        rims.back()->setCurve(xt::F::createXTCircle(centre.data(), across.data(), axis.data(),
                                                    100 * std::sin(half), xt::Checked()),
                              xt::Checked());
        // A loop of just one use, that of the edge made in this turn. rims.back() is that edge
        // because the push above was the last one.
        loops.push_back({{rims.back(), 0}});
    }
    // Centred at the origin like the circles, whose centres were worked out from there. A ball
    // moved elsewhere would no longer pass through its rims.
    VorXTSphere* ball =
        xt::F::createXTSphere(xt::origin.data(), xt::alongX.data(), xt::alongZ.data(), 100, xt::Checked());
    // The whole skin is one face and the circles are its only bounds. The mesher thus has to deal
    // with all n / 4 loops at once, as with the sieve but on a curved surface that closes on
    // itself.
    return xt::solid({{xt::face(ball, 1, loops)}});
}
// Reaches the wire by its index among the children of the B-rep, not by the id that addWire gave
// it. The part must have had at least i + 1 calls of addWire, since neither pointer is tested. The
// result is a plain pointer and lives as long as the part keeps the B-rep and the B-rep the wire.
VorWire* wireOf(VorPart& part, int i = 0) {
    VorBrep* brep = nullptr;
    VorWire* wire = nullptr;
    part.getBrep(brep);
    brep->getChild(wire, i);
    return wire;
}
// The node is given to the factory, and the note belongs to it from then on: no caller adds it by
// hand, and many drop the result. The type returned is the general one, which is enough for ids
// and types. Callers that add references or text cast it to VorPMINote, which fits because
// VorPMINOTE is the only type made here.
VorPMIGenericEntity* note(VorUnitHierarchy& node) {
    return static_cast<VorPMIGenericEntity*>(F::createPMI(E::VorPMINOTE, &node));
}
/// A note on each part, and one on the assembly that names it
void annotateParts(VorAssembly& assembly) {
    for (int i = 0; i < assembly.numChildren(); ++i) {
        // The note on the part comes first because the reference below needs its id and its type.
        const VorPMIEntity* named = note(*partAt(assembly, i));
        // The path starts below the assembly and so has one entry, the child. Other steps put the
        // assembly itself in front, so both ways of writing a path are met among the measurements.
        const Ptr<VorEntityList> path = F::createEntityList();
        path->append(assembly.child(i));
        VorPMIReference way;
        way.setPath(path.get());
        way.setEntityId(named->getId());
        way.setEntityType(named->getCadType());
        // A new note on the assembly in each turn and not one note with many references. Note i of
        // the assembly therefore refers to the note of part i, and noteAt(assembly) gives the one
        // that names the first part.
        static_cast<VorPMINote*>(note(assembly))->addReference(way, 1, 1);
    }
}
// The path as text, for a part right below an assembly that must be named "top". In a raw string
// \0 is a backslash and a zero, two ordinary characters, so the c_str() of the result isn't cut
// short at the first of them. The argument is the bare name: "part3" becomes the entry
// "part3.part;1;0:".
std::string pathBelowTop(const std::string& part) {
    return R"($$NGID<chain>="JT_PROP_NAME"\0top.asm;1;0:\0)" + part + R"(.part;1;0:\0\0)";
}
// The path is given as text, so the part that it names needn't exist yet. The steps about paths
// use this: they add the weld first and the part afterwards, and what they time includes finding
// the one from the other.
VorFeature& addWeld(VorAssembly& assembly, const std::string& path) {
    VorFeature* weld = F::createFeature(VorFeature::ContinuousJoin);
    weld->addAssociatedGeometry(1, 49, path.c_str());
    assembly.addFeature(weld);
    // Returned so that a step can go on adding paths to this one feature. The assembly has it by
    // now, and the reference is good while the assembly keeps it.
    return *weld;
}
// The index counts just the notes of the node, as the type is passed along, so views or sections
// beside them don't shift it. The result is used without a test: i must be below the number of
// notes. Deleting a note changes the index of those behind it.
VorPMIEntity& noteAt(VorUnitHierarchy& node, int i = 0) {
    VorPMIEntity* found = nullptr;
    node.getPMI(i, found, E::VorPMINOTE);
    return *found;
}
// The set belongs to the given assembly and has a name made from i, so sets on one assembly need
// different numbers to have different names. The manager makes it and also destroys it, which is
// why a plain pointer is passed around and none of the steps holds a Ptr to a set.
VorReferenceSet* setOf(VorAssembly& assembly, int i) {
    return F::getReferenceSetManager()->createReferenceSet(&assembly, numbered("set", i).c_str());
}

/// A folder for files, gone with the step
struct Files {
    // Runs after the members below have been made, in the order in which they are declared, so
    // both the folder's name and the exporter are ready here. A step can point the exporter at
    // another folder later.
    Files() { exporter->setExportPath(folder.c_str()); }
    // Removes the folder with all that is in it. A step that wrote nothing, or has removed the
    // folder by itself, does no harm, as remove_all takes a missing path for nothing to do. Steps
    // that read files declare their Files first, so what they read is released before this runs.
    ~Files() { std::filesystem::remove_all(folder); }
    // No file name is passed. It follows from the name of the root: an assembly "top" is later
    // read as "top.jt". Renaming a root in a step means changing the name that is read as well.
    void write(VorHierarchy* root) { exporter->exportJt(root); }
    Ptr<VorHierarchy> read(const char* name) {
        // Set before each import, so that the notes of parts and of assemblies come in whatever
        // else the step has chosen on the importer. Without them the steps about notes would
        // measure a structure that has none.
        importer->setPMILoadOption(VorCADImporter::VorPART_AND_ASM);
        return importer->import((folder / name).c_str());
    }
    // The process id in the name keeps two programs that run at the same time out of each other's
    // files. Within one program all steps use the same folder one after the other, which works
    // because each step removes it at its end; two Files at the same time would share it.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / numbered("quill-bench-growth", getpid());
    // Each Files has an exporter and an importer of its own, so a division, a load option or a
    // filter name set by one step isn't there in the next.
    const Ptr<VorCADExporter> exporter = F::createCADExporter();
    const Ptr<VorCADImporter> importer = F::createCADImporter();
};

/// In one file, unless each part is to have its own.
void writeAndRead(Clock& clock, const Ptr<VorHierarchy>& root, const char* file,
                  VorCADExporter::Options division = VorCADExporter::VorMONOLITHIC) {
    // The name of the file must be the one that the root's name leads to, "assembly.jt" for what
    // assemblyOf makes and "part.jt" for a part with the default name. Building the root is the
    // caller's affair and isn't timed. The folder goes at the end, after both measurements.
    Files files;
    files.exporter->setExportOption(division);
    // Writing and reading are two calls of the clock, and the table shows their sum. If such a
    // step grows too fast, its line doesn't tell which of the two is to blame.
    clock([&] { files.write(root); });
    // The structure that was read isn't kept, so it is released within the measured work and its
    // release counts as well. The root that was written is still alive meanwhile.
    clock([&] { files.read(file); });
}

/// Of an assembly that refers to n parts, 20 to a file, only its own file is read at first. The others follow
/// one by one.
template <class Refer> void readOneByOne(int n, Clock& clock, Refer&& refer) {
    // Builds and writes a product, reads back its top alone and then times the loading of one file
    // after the other. For n = 1000 there are 50 assemblies with 20 parts each and 50 timed loads.
    // With the things that refer to the parts waiting in the top, a cost that grows with their
    // number at each load shows as an exponent near 2.
    Files files;
    const Ptr<VorAssembly> top = F::createAssembly("top", 1);
    for (int i = 0; i < n / 20; ++i) {
        const Ptr<VorAssembly> sub = F::createAssembly(numbered("sub", i).c_str(), 1);
        // Placed before it is filled, so that at the time refer is called both the assembly and
        // the part are already below the top and the path leads somewhere.
        top->addChild(sub);
        for (int j = 0; j < 20; ++j) {
            // The names run from part0 to part19 in each assembly and start again in the next. A
            // part can so be found just by its whole path and not by its name alone.
            const Ptr<VorPart> one = part(numbered("part", j));
            one->addProp(F::createProperty("key", "value"));
            sub->addChild(one);
            const Ptr<VorEntityList> way = F::createEntityList();
            // The path has two entries, the assembly and the part in it. The top isn't one of
            // them.
            way->append(sub);
            way->append(one);
            VorReference path;
            path.setPath(way.get());
            // Called once for each part, n times in all. The callback adds whatever the step is
            // about to the top: a weld, a material, a motion, or a note that takes no heed of the
            // path. None of this is timed.
            refer(*top, path);
        }
    }
    // Gives each assembly a file of its own next to that of the top, named after the assembly. The
    // loads below depend on these files being there.
    files.exporter->setExportOption(VorCADExporter::VorQX_SHATTER);
    files.write(top);
    // Only the file that is named is read, and the assemblies below it come in without their
    // contents. With another option there would be little left for the timed loop to do.
    files.importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    const Ptr<VorHierarchy> read = files.read("top.jt");
    // The first measured work of the function. There are n / 20 rounds, in proportion to n, so
    // steady work for each file still gives an exponent of 1.
    clock.each(n / 20, [&](int i) {
        // Child i of what was read is the assembly written as "sub" and i, so it gets the file of
        // that name. concat puts ".jt" right behind the name, while the slash operator would make
        // it a separate entry below "sub3".
        static_cast<VorAssembly*>(static_cast<VorAssembly&>(*read).child(i))
            ->loadAssembly((files.folder / numbered("sub", i)).concat(".jt").c_str());
    });
}

/// An assembly of n others with a part each, whose files were not read
Ptr<VorAssembly> unreadBelow(Files& files, int n) {
    // The caller owns the Files, because the files must still be there when its step touches the
    // assemblies. What comes back is the product as read and not the one built here, which ends
    // with this function.
    const Ptr<VorAssembly> top = F::createAssembly("top", 1);
    for (int i = 0; i < n; ++i) {
        // A plain pointer is enough since the top takes the assembly in the next line and keeps it
        // while the part is added. The names carry the number, so assembly i can be made again
        // under the same name by a step that wants to meet it.
        VorAssembly* sub = F::createAssembly(numbered("sub", i).c_str(), 1);
        top->addChild(sub);
        sub->addChild(part(numbered("part", i)));
    }
    files.exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    files.write(top);
    // This stays set on the caller's importer, so later reads with it leave the lower files alone
    // too.
    files.importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    return static_cast<VorAssembly*>(files.read("top.jt").get());
}

// All assemblies are called "sub" and all parts "part", so a name says nothing about which one a
// note means. That is on purpose the hard case for whatever looks up a path when the product is
// written, read or renamed. The steps read it back as "top.jt".
Ptr<VorHierarchy> notesAboutNeighbours(int n) {
    const Ptr<VorAssembly> top = F::createAssembly("top", 1);
    for (int i = 0; i < n / 20; ++i) {
        const Ptr<VorAssembly> sub = F::createAssembly("sub", 1);
        top->addChild(sub);
        for (int j = 0; j < 20; ++j) sub->addChild(part());
    }
    // A second round over the same assemblies, because each note points into the next one, which
    // must have been made and filled before.
    for (int i = 0; i < n / 20; ++i)
        for (int j = 0; j < 20; ++j) {
            // The last assembly points to the first, so every one is named by its neighbour. For n
            // = 1000, i = 49 gives 50 % 50 = 0.
            auto* const next = static_cast<VorAssembly*>(top->child((i + 1) % (n / 20)));
            const Ptr<VorEntityList> way = F::createEntityList();
            way->append(next);
            way->append(next->child(j));
            VorPMIReference face;
            face.setPath(way.get());
            // The same two numbers for all notes. The paths are the only thing in which the
            // references differ.
            face.setEntityId(7);
            face.setEntityType(49);
            // The note sits on part j of assembly i and names part j of assembly i + 1. Each note
            // thus leads out of its own assembly and can't be settled within it.
            static_cast<VorPMINote&>(*note(*partAt(static_cast<VorAssembly&>(*top->child(i)), j)))
                .addReference(face, 1, 1);
        }
    return top.get();
}

/// An assembly in an assembly, and so on
Ptr<VorHierarchy> nested(int depth) {
    // The innermost node is a part. Each turn puts a new assembly around what there is, so the
    // last number is the outermost: nested(3) is level2 over level1 over level0 over the part, and
    // its file is "level2.jt". A depth of zero returns the bare part.
    Ptr<VorHierarchy> top = part().get();
    for (int i = 0; i < depth; ++i) {
        const Ptr<VorAssembly> above = F::createAssembly(numbered("level", i).c_str(), 1);
        // The new assembly must take the old top before the next line overwrites the pointer. The
        // other way round, the last hold on everything below would be gone.
        above->addChild(top);
        top = above.get();
    }
    return top;
}

using CaeArray = VorCaeResultQuantityArray;
// Arrays made with different numbers differ in their kind alone, as all other arguments are fixed.
// A step finds one again by passing the same values, and one that wants many arrays of a single
// kind calls this with 0 each time. The result is a plain pointer; the steps have the manager
// destroy it.
CaeArray* caeArray(int i) {
    const VorString x = "x";
    return F::getCaeManager()->createCaeResultQuantityArray(numbered("kind", i).c_str(), "static",
                                                            CaeArray::VorCAE_LOCATION_NODAL, VorINCHES, &x,
                                                            CaeArray::VorCAE_RESULT_TYPE_SCALAR);
}
VorCaeResultQuantityStepLegend* caeLegend(int i) {
    // The 6 in the call below is the length of this array and must follow it.
    const double ramp[] = {0, 0, 0, 1, 1, 1};
    // The name depends on i, so n legends can hang on one array without sharing a name. Like the
    // arrays they are made by the manager and destroyed through it.
    return F::getCaeManager()->createCaeResultQuantityStepLocalLegend(
        VorCaeResultQuantityStepLegend::VorCAE_SCALE_LINEAR, ramp, 6, numbered("legend", i).c_str(), nullptr,
        0, 0, 1);
}
/// Ids of the corners of a strip
Ptr<VorEntityList> caeNodes(VorPart& part, int count, int first = 0) {
    // Coordinates of all corners, three floats for each. The addresses of single corners are taken
    // from it further down, so it mustn't grow after that.
    std::vector<float> corners;
    // A zigzag along x: (0, 0, 0), (1, 1, 0), (2, 0, 0), (3, 1, 0) and so on. Three neighbours are
    // never in one line, so a strip of count corners has count - 2 proper triangles. At least
    // three are needed for one.
    for (int i = 0; i < count; ++i) corners.insert(corners.end(), {float(i), float(i % 2), 0});
    VorTriStripSet* strip = F::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE);
    strip->addPrim(corners.data(), count);
    // The part takes the strip, which was made without a Ptr. The ids below refer to this same
    // strip, so it must be the one that the part has.
    part.addPolyShape(strip, 0);
    std::vector<int> nodes;
    std::vector<float*> locations;
    // Starts when all corners are in place. Had the addresses been taken while the vector was
    // still being filled, a move of its storage would have left them pointing at freed memory. The
    // numbers begin at first: 100 corners from 300 get 300 to 399, which lets the steps with many
    // parts give each its own range.
    for (int i = 0; i < count; ++i)
        nodes.push_back(first + i), locations.push_back(&corners[std::size_t(3 * i)]);
    VorEntityList* made = nullptr;
    // Three lists of the same length and order: number k, location k and corner k of the strip
    // belong together. The list of ids comes back through made, which is null until then, and its
    // entry k is the id of corner k.
    F::getCaeManager()->createCaeIds(nodes.data(), count, locations.data(), strip, made);
    return made;
}
/// The load on a corner of a triangle in each of n steps
void addCaeValues(VorPart& part, int steps) {
    // The manager is the same one for the whole library, so what is made here can be reached by a
    // step afterwards through its index, for instance to destroy the first array again and again.
    VorCaeManager& manager = *F::getCaeManager();
    // Made once and used in each step, so the number of ids stays three while the steps and arrays
    // grow. What the measurement shows is thus the cost of steps and not of nodes.
    const Ptr<VorEntityList> ids = caeNodes(part, 3);
    VorCaeResult* result = manager.createCaeResult("load");
    const VorString name = "x";
    for (int i = 0; i < steps; ++i) {
        VorCaeResultStep* step = manager.createCaeResultStep(numbered("step", i).c_str(), "");
        // The step joins the result before it has any values, and its array is put in before it is
        // filled. It is reached through the same plain pointers all the way.
        result->add(step);
        // A new array in each turn although name and kind are the same every time. There are as
        // many arrays as steps, which the step that destroys one for each of n relies on.
        CaeArray* array =
            manager.createCaeResultQuantityArray("strain", "static", CaeArray::VorCAE_LOCATION_NODAL,
                                                 VorINCHES, &name, CaeArray::VorCAE_RESULT_TYPE_SCALAR);
        step->addResultQuantityArray(array);
        double values[] = {1, 2, 3};
        // One value for each of the three ids, in the order of the list: the first corner gets 1,
        // the second 2 and the third 3. An array with another number of values wouldn't fit the
        // ids.
        array->addResultQuantityValues(ids, values);
    }
}

// One row of the table. A new row needs work in proportion to n, since an exponent of 1 is read as
// steady cost for each item. Whatever isn't handed to the clock is done but not counted, so
// preparation goes outside it.
struct Step {
    // Printed in a column of 60 characters and searched for the program's argument. The words
    // before the colon group the steps, so "CAE" or "PMI" chooses a whole group.
    const char* name;
    // A plain function pointer, so the lambdas of the table can't capture anything. Each one
    // builds all it needs from n, which fits the library being started and ended around every
    // call.
    void (*run)(int n, Clock& clock);
};

// clang-format off
const Step steps[] = {
    // Structure
    {"assembly: add children", [](int n, Clock& c) { c([&] { assemblyOf(n); }); }},
    {"assembly: remove the first child", [](int n, Clock& c) { const auto a = assemblyOf(n); c.each(n, [&](int) { a->removeChild(0); }); }},
    {"assembly: remove children by themselves, the last first", [](int n, Clock& c) { const auto a = assemblyOf(n); c.each(n, [&](int i) { a->removeChild(a->child(n - 1 - i)); }); }},
    {"assembly: replace each child", [](int n, Clock& c) { const auto a = assemblyOf(n); c.each(n, [&](int i) { a->replaceChild(a->child(i), part()); }); }},
    {"assembly: give a place n editions, the old ones held", [](int n, Clock& c) { const auto a = assemblyOf(1); annotateParts(*a); std::vector<Ptr<VorHierarchy>> held{a->child(0)}; c.each(n, [&](int) { held.push_back(part("part0").get()); a->replaceChild(a->child(0), held.back()); }); }},
    {"part: place it n times", [](int n, Clock& c) { const auto a = assemblyOf(1); c.each(n, [&](int) { a->addChild(F::createInstance(partAt(*a, 0))); }); }},
    {"node: rename each of n", [](int n, Clock& c) { const auto a = assemblyOf(n); c.each(n, [&](int i) { a->child(i)->setName(numbered("new", i).c_str()); }); }},
    {"part: release n instances, the first or the last first", [](int n, Clock& c) { for (const bool back : {false, true}) { const auto a = assemblyOf(1); std::vector<Ptr<VorInstance>> all; for (int i = 0; i < n; ++i) all.emplace_back(F::createInstance(partAt(*a, 0))); c.each(n, [&](int i) { all[std::size_t(back ? n - 1 - i : i)].reset(); }); } }},
    {"parts: release n, the first or the last first", [](int n, Clock& c) { for (const bool back : {false, true}) { std::vector<Ptr<VorPart>> all; for (int i = 0; i < n; ++i) all.push_back(part()); c.each(n, [&](int i) { all[std::size_t(back ? n - 1 - i : i)].reset(); }); } }},
    {"files: read n / 2, one in the other", [](int n, Clock& c) { Files files; const auto top = nested(n / 2); files.exporter->setExportOption(VorCADExporter::VorFULL_SHATTER); files.write(top); c([&] { files.read((numbered("level", n / 2 - 1) + ".jt").c_str()); }); }},
    {"files: rename and remove n / 2 parts that n / 40 unread assemblies place too", [](int n, Clock& c) { Files files; { const Ptr<VorAssembly> top = F::createAssembly("top", 1); const auto kit = assemblyOf(n / 2); for (int i = 0; i < n / 40; ++i) { VorAssembly* sub = F::createAssembly(numbered("sub", i).c_str(), 1); top->addChild(sub); sub->addChild(i ? static_cast<VorHierarchy*>(F::createInstance(kit)) : kit.get()); } files.exporter->setExportOption(VorCADExporter::VorFULL_SHATTER); files.write(top); } files.importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST); const auto top = files.read("top.jt"); auto* sub = static_cast<VorAssembly*>(static_cast<VorAssembly*>(top.get())->child(0)); sub->loadAssembly((files.folder / "sub0.jt").c_str()); auto* kit = static_cast<VorAssembly*>(sub->child(0)); kit->loadAssembly((files.folder / "assembly.jt").c_str()); c.each(n / 2, [&](int i) { kit->child(i)->setName(numbered("new", i).c_str()); }); c.each(n / 2, [&](int) { kit->removeChild(kit->numChildren() - 1); }); }},
    {"files: add parts to n / 10 unread assemblies, and filled ones of their names and ids", [](int n, Clock& c) { Files files; const auto top = unreadBelow(files, n / 10); c.each(n / 10, [&](int i) { auto* sub = static_cast<VorAssembly*>(top->child(i)); Ptr<VorAssembly> filled = F::createAssembly("filled", 1); if (int id; i % 2 && sub->getId(id)) filled = F::createAssembly(numbered("sub", i).c_str(), 1, id); filled->addChild(part()); (i % 2 ? top.get() : sub)->addChild(filled); }); }},
    {"files: rename n / 20 assemblies whose files are gone", [](int n, Clock& c) { Files files; files.exporter->setExportOption(VorCADExporter::VorFULL_SHATTER); files.write(notesAboutNeighbours(n)); files.importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST); const auto top = files.read("top.jt"); std::filesystem::remove_all(files.folder); c.each(n / 20, [&](int i) { static_cast<VorAssembly&>(*top).child(i)->setName(numbered("new", i).c_str()); }); }},
    {"files: rename n parts beside n / 20 unread assemblies of another product", [](int n, Clock& c) { Files files; files.write(assemblyOf(n)); files.exporter->setExportOption(VorCADExporter::VorFULL_SHATTER); files.write(notesAboutNeighbours(n)); const auto a = files.read("assembly.jt"); files.importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST); const auto top = files.read("top.jt"); c.each(n, [&](int i) { static_cast<VorAssembly&>(*a).child(i)->setName(numbered("new", i).c_str()); }); }},
    {"files: move parts through n / 10 unread assemblies", [](int n, Clock& c) { Files files; const auto top = unreadBelow(files, n / 10); Ptr<VorHierarchy> moved = part().get(); c.each(n / 10, [&](int i) { auto* sub = static_cast<VorAssembly*>(top->child(i)); sub->addChild(moved); moved = sub->child(0); sub->removeChild(0); }); }},
    {"files: save each of n / 10 assemblies of a product alone", [](int n, Clock& c) { Files files; const Ptr<VorAssembly> top = F::createAssembly("top", 1); for (int i = 0; i < n / 10; ++i) { const Ptr<VorAssembly> sub = F::createAssembly(numbered("sub", i).c_str(), 1); sub->addChild(part(numbered("part", i))); top->addChild(sub); } files.exporter->setExportOption(VorCADExporter::VorFULL_SHATTER); files.write(top); c.each(n / 10, [&](int i) { files.write(top->child(i)); }); }},
    {"files: save each of n / 10 parts of a product alone, after one was taken out", [](int n, Clock& c) { Files files; files.write(assemblyOf(n / 10 + 1)); const auto read = files.read("assembly.jt"); auto& a = static_cast<VorAssembly&>(*read); a.removeChild(0); files.exporter->setExportPath((files.folder / "assembly").c_str()); c.each(n / 10, [&](int i) { files.exporter->exportJt(a.child(i)); }); }},
    {"assembly: write and read n parts", [](int n, Clock& c) { writeAndRead(c, assemblyOf(n).get(), "assembly.jt"); }},
    {"assembly: write and read n parts in files of their own", [](int n, Clock& c) { writeAndRead(c, assemblyOf(n).get(), "assembly.jt", VorCADExporter::VorPER_PART); }},
    {"assembly: join n / 4 files in it", [](int n, Clock& c) { Files files; const auto name = [](int i) { return numbered("file", i); }; for (int i = 0; i < n / 4; ++i) { const Ptr<VorAssembly> a = F::createAssembly(name(i).c_str(), 1); a->addChild(part("same")); files.write(a); } const Ptr<VorAssembly> all = F::createAssembly("all", 1); c.each(n / 4, [&](int i) { all->loadAssembly((files.folder / (name(i) + ".jt")).c_str()); }); }},
    {"files: read one by one what n features refer to", [](int n, Clock& c) { readOneByOne(n, c, [](VorAssembly& top, const VorReference& path) { VorString text; path.getPath(text); VorFeature* weld = F::createFeature(E::VorRESISTANCEWELDFEATURE); top.addFeature(weld); weld->addAssociatedGeometry(1, 49, text); }); }},
    {"files: read one by one what n materials refer to", [](int n, Clock& c) { readOneByOne(n, c, [](VorAssembly& top, const VorReference& path) { VorMaterial* paint = F::createMaterial(); top.addAttrib(paint); paint->setOverride(path); }); }},
    {"files: give new ids to n / 20 unread assemblies, where n references of a note lead, and replace them", [](int n, Clock& c) { Files files; { const Ptr<VorAssembly> top = F::createAssembly("top", 1); auto* from = static_cast<VorPMINote*>(note(*top)); for (int i = 0; i < n; ++i) { if (i % 20 == 0) top->addChild(F::createAssembly(numbered("sub", i).c_str(), 1)); auto* sub = static_cast<VorAssembly*>(top->child(i / 20)); const Ptr<VorPart> to = part(numbered("part", i)); sub->addChild(to); const Ptr<VorEntityList> way = F::createEntityList(); way->append(sub); way->append(to); VorPMIReference path; path.setPath(way); path.setEntityId(1); path.setEntityType(49); from->addReference(path, 1, 0); } files.exporter->setExportOption(VorCADExporter::VorQX_SHATTER); files.write(top); } files.importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST); const auto read = files.read("top.jt"); auto& top = static_cast<VorAssembly&>(*read); c.each(n / 20, [&](int i) { top.child(i)->setId(100'000 + i); }); c.each(n / 20, [&](int i) { top.replaceChild(top.child(i), F::createAssembly(numbered("sub", 20 * i).c_str(), 1)); }); }},
    {"files: read n / 20 assemblies one by one, beside n notes", [](int n, Clock& c) { readOneByOne(n, c, [](VorAssembly& top, const VorReference&) { VorPMIText* text = nullptr; static_cast<VorPMINote*>(note(top))->addText(text); text->addItem("check"); }); }},
    {"files: read one by one n / 4 parts with notes about each other", [](int n, Clock& c) { Files files; { const auto a = assemblyOf(n / 4); for (int i = 1; i < n / 4; ++i) { const Ptr<VorEntityList> way = F::createEntityList(); way->append(a.get()); way->append(a->child(i)); VorPMIReference next; next.setPath(way); next.setEntityId(7); next.setEntityType(49); static_cast<VorPMINote*>(note(*partAt(*a, i - 1)))->addReference(next, 1, 1); } files.write(a); } files.importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST); const auto a = files.read("assembly.jt"); c.each(n / 4, [&](int i) { partAt(static_cast<VorAssembly&>(*a), i)->loadPart((files.folder / "assembly" / numbered("part", i)).concat(".jt").c_str()); }); }},
    {"files: look at each part of two products that are loaded late", [](int n, Clock& c) { Files files; files.exporter->setExportOption(VorCADExporter::VorMONOLITHIC); files.importer->setLateLoadOption(VorCADImporter::VorLATE_LOAD_ON); std::vector<Ptr<VorHierarchy>> both; for (const std::string name : {"old", "new"}) { const auto a = assemblyOf(n / 4); a->setName(name.c_str()); for (int i = 0; i < n / 4; ++i) partAt(*a, i)->addPolyShape(triangle(), 0); files.write(a); both.push_back(files.read((name + ".jt").c_str())); } c.each(n / 4, [&](int i) { for (const auto& a : both) partAt(static_cast<VorAssembly&>(*a), i)->numPolyShapes(0); }); }},
    {"files: release n late imports of one", [](int n, Clock& c) { Files files; { const auto p = part(); p->addPolyShape(triangle(), 0); files.write(p); } files.importer->setLateLoadOption(VorCADImporter::VorLATE_LOAD_ON); std::vector<Ptr<VorHierarchy>> all; for (int i = 0; i < n; ++i) all.push_back(files.read("part.jt")); c([&] { all.clear(); }); }},
    {"files: write and read what n properties say of a file", [](int n, Clock& c) { Files files; for (int i = 0; i < n; ++i) files.exporter->addInfoSegmentProp(F::createProperty(numbered("key", i).c_str(), i)); c([&] { files.write(part()); VorEntityList* said = nullptr; files.importer->getInfoSegmentProps((files.folder / "part.jt").c_str(), said); const Ptr<VorEntityList> own = said; }); }},
    {"ids of a name: n times, give the first back, take it and another", [](int n, Clock& c) { IDCache ids; int id = 0; for (int i = 0; i < n; ++i) ids.add("same", i); c.each(n, [&](int) { ids.remove("same", 0); ids.add("same", 0); ids.generateId("same", id); ids.add("same", id); }); }},
    // Properties and attributes
    {"properties: add", [](int n, Clock& c) { const auto p = part(); c.each(n, [&](int i) { p->addProp(F::createProperty(numbered("key", i).c_str(), i)); }); }},
    {"properties: read by key", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addProp(F::createProperty(numbered("key", i).c_str(), i)); VorProperty* found; c.each(n, [&](int i) { p->getProp((numbered("key", i) + "::").c_str(), found); }); }},
    {"properties: write and read", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addProp(F::createProperty(numbered("key", i).c_str(), i)); writeAndRead(c, p.get(), "part.jt"); }},
    {"properties: delete by key", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addProp(F::createProperty(numbered("key", i).c_str(), i)); c.each(n, [&](int i) { p->deleteProp((numbered("key", i) + "::").c_str()); }); }},
    {"attributes: loop over a type", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addAttrib(F::createMaterial()); VorAttrib* found; c([&] { for (int i = 0; i < p->numAttribs(E::VorMATERIAL); ++i) p->getAttrib(i, found, E::VorMATERIAL); }); }},
    {"attributes: delete the first of a type", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addAttrib(F::createMaterial()); c.each(n, [&](int) { p->deleteAttrib(0, E::VorMATERIAL); }); }},
    {"attributes: look at each from the last, delete every second", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addAttrib(F::createMaterial()); VorAttrib* found; c([&] { for (int i = n; --i >= 0;) { p->getAttrib(i, found, E::VorMATERIAL); if (i % 2) p->deleteAttrib(found); } }); }},
    {"attributes: write and read n materials of a shape", [](int n, Clock& c) { const auto p = part(); float v[9] = {0, 0, 0, 1, 0, 0, 0, 1, 0}; VorTriStripSet* s = F::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE); s->addPrim(v, 3); p->addPolyShape(s, 0); for (int i = 0; i < n; ++i) { VorMaterial* m = F::createMaterial(); m->setShininess(float(i)); s->addAttrib(m); } writeAndRead(c, p.get(), "part.jt"); }},
    {"patterns: add hatched materials", [](int n, Clock& c) { const auto p = part(); c.each(n, [&](int i) { p->addAttrib(hatched(i)); }); }},
    {"patterns: write and read hatched materials", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addAttrib(hatched(i)); writeAndRead(c, p.get(), "part.jt"); }},
    {"patterns: write and read n shapes beside n materials", [](int n, Clock& c) { const auto p = part(); float v[9] = {0, 0, 0, 1, 0, 0, 0, 1, 0}; for (int i = 0; i < n; ++i) { VorTriStripSet* s = F::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE); s->addPrim(v, 3, nullptr, 0, nullptr, 0, static_cast<float*>(nullptr), 0, unsigned(i)); p->addPolyShape(s, 0); p->addAttrib(F::createMaterial()); } writeAndRead(c, p.get(), "part.jt"); }},
    {"patterns: sections, each with its own", [](int n, Clock& c) { const auto p = part(); c.each(n, [&](int i) { static_cast<VorPMISection*>(F::createPMI(E::VorPMISECTION, p))->setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, pattern(i), Visible); }); }},
    {"guids: loop over a kind", [](int n, Clock& c) { auto* m = F::getGuidManager(); for (int i = 0; i < n; ++i) m->createGuid(E::VorGUID, numbered("guid", i).c_str()); c([&] { for (int i = 0; i < m->numGuids(E::VorGUID); ++i) m->guid(i, E::VorGUID); }); }},
    // Lists that are searched and emptied item by item
    {"children: take the first, add it behind", [](int n, Clock& c) { const auto a = assemblyOf(n); c.each(n, [&](int) { const Ptr<VorHierarchy> h = a->child(0); a->removeChild(0); a->addChild(h); }); }},
    {"property filter: write n properties, n keys", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addProp(F::createProperty(numbered("key", i).c_str(), i)); auto* f = F::createPropertyFilter(); for (int i = 0; i < n; ++i) f->addFilter(numbered("other", i).c_str()); Files files; c([&] { files.write(p); }); }},
    {"attributes: set the material among n transforms", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) p->addAttrib(F::createTransform()); c.each(n, [&](int) { p->setMaterial(F::createMaterial()); }); }},
    {"layer filters: leave out half of n parts with notes that others name", [](int n, Clock& c) { Files files; { const auto a = assemblyOf(n); annotateParts(*a); auto* m = F::getLayerManager(); VorLayer* const layers[] = {m->createLayer(1), m->createLayer(2)}; m->createLayerFilter(a, "seen")->add(layers[0]); for (int i = 0; i < n; ++i) layers[i % 2]->add(a->child(i)); files.write(a); } files.importer->setLayerFilterOption("seen"); c([&] { files.read("assembly.jt"); }); }},
    {"layer filters: make each the default one", [](int n, Clock& c) { const auto p = part(); auto* m = F::getLayerManager(); for (int i = 0; i < n; ++i) m->createLayerFilter(p, numbered("filter", i).c_str()); c.each(n, [&](int i) { m->layerFilter(i)->setDefault(1); }); }},
    {"layer filters: ask each of n on an assembly about a part", [](int n, Clock& c) { const auto a = assemblyOf(n); auto* m = F::getLayerManager(); for (int i = 0; i < n; ++i) m->createLayerFilter(a, numbered("filter", i).c_str()); c.each(n, [&](int i) { const Ptr<VorEntityList> way = F::createEntityList(); way->append(a.get()); way->append(a->child(i)); int isShown; m->matchLayerFilters(numbered("filter", i).c_str(), way, isShown); }); }},
    {"layer filters: destroy the last made first", [](int n, Clock& c) { const auto p = part(); auto* m = F::getLayerManager(); for (int i = 0; i < n; ++i) m->createLayerFilter(p, numbered("filter", i).c_str()); c.each(n, [&](int) { m->destroy(m->layerFilter(m->numLayerFilters() / 2)); }); }},
    {"layers: one node on all, destroyed one by one", [](int n, Clock& c) { const auto p = part(); auto* m = F::getLayerManager(); for (int i = 0; i < n; ++i) m->createLayer(i)->add(p); c.each(n, [&](int) { m->destroy(m->layer(0)); }); }},
    {"reference set: find members, remove them", [](int n, Clock& c) { const auto a = assemblyOf(1); for (int i = 0; i < n; ++i) addWire(*partAt(*a, 0), i); auto* s = setOf(*a, 0); for (int i = 0; i < n; ++i) s->add(wireOf(*partAt(*a, 0), i)); c.each(n, [&](int i) { s->find(s->member((n - i) / 2)); s->remove(s->member((n - i) / 2)); }); }},
    {"reference sets: change the model set and find it", [](int n, Clock& c) { const auto a = assemblyOf(1); for (int i = 0; i < n; ++i) setOf(*a, i); auto* m = F::getReferenceSetManager(); c.each(n, [&](int i) { auto* s = m->getReferenceSet(i, a); s->setIsModelSet(1); VorEntityList* found = nullptr; m->findModelSets(found, a); const Ptr<VorEntityList> list = found; s->setIsModelSet(0); }); }},
    {"strip groups: find and remove", [](int n, Clock& c) { const Ptr<VorTriStripSet> s = F::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE); float v[9] = {0, 0, 0, 1, 0, 0, 0, 1, 0}; for (int i = 0; i < n; ++i) s->addPrim(v, 3, nullptr, 0, nullptr, 0, static_cast<float*>(nullptr), 0, unsigned(i)); const Ptr<VorEntityList> sets = F::createEntityList(); sets->append(s); const Ptr<VorTessAssociation> t = F::createTessAssociation(); t->buildAssociations(sets); c.each(n, [&](int i) { VorTessGroup* g = nullptr; int place; t->getTessGroup((n - i) / 2, g); t->findTessGroup(g, place); t->removeTessGroup(g); }); }},
    {"sharing groups: find and remove parts", [](int n, Clock& c) { const auto a = assemblyOf(n); auto* g = VorXTEntityFactory::getXTSharingManager()->createGroup(); for (int i = 0; i < n; ++i) g->add(partAt(*a, i)); c.each(n, [&](int i) { VorPart* p = nullptr; int place; g->get((n - i) / 2, p); g->find(p, place); g->remove(p); }); }},
    {"configuration: add and find groups", [](int n, Clock& c) { const Ptr<VorConfigGroup> g = F::createConfigGroup("begin", "end", 1); VorConfigGroup* found; c.each(n, [&](int i) { const std::string t = numbered("group", i); g->addGroup(F::createConfigGroup(t.c_str(), "end", 1)); g->findGroup(found, t.c_str(), ""); }); }},
    {"polygon: a hole with n corners", [](int n, Clock& c) { const Ptr<VorPolygonSet> p = F::createPolygonSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE); float v[] = {-9, -9, 0, 9, -9, 0, 9, 9, 0, -9, 9, 0}; p->addPrim(v, 4); std::vector<float> h; for (int i = 0; i < n; ++i) for (const double x : {8 * std::cos(6.28 * i / n), -8 * std::sin(6.28 * i / n), 0.}) h.push_back(float(x)); c([&] { p->addHole(0, h.data(), n, nullptr, 0, nullptr, 0, nullptr, 0); }); }},
    {"B-rep: mesh a face with n / 4 holes in a column and in a row", [](int n, Clock& c) { const Ptr<VorCADExporter> exporter = F::createCADExporter(); VorTessParams* given = nullptr; exporter->getLODParams(0, given); const Ptr<VorTessParams> params = given; for (const int inRow : {1, n / 4}) { const auto brep = sieve(n / 4, inRow); VorEntityList* made = nullptr; c([&] { brep->tessellate(params, made); }); const Ptr<VorEntityList> shapes = made; } }},
    // Layers and reference sets
    {"layer: add members", [](int n, Clock& c) { const auto a = assemblyOf(n); auto* l = F::getLayerManager()->createLayer(1); c.each(n, [&](int i) { l->add(a->child(i)); }); }},
    {"layer: remove the first member", [](int n, Clock& c) { const auto a = assemblyOf(n); auto* l = F::getLayerManager()->createLayer(1); for (int i = 0; i < n; ++i) l->add(a->child(i)); c.each(n, [&](int) { l->remove(l->member(0)); }); }},
    {"layer: release n members, the ones in the middle first", [](int n, Clock& c) { auto* l = F::getLayerManager()->createLayer(1); std::vector<Ptr<VorPart>> parts; for (int i = 0; i < n; ++i) l->add(parts.emplace_back(part())); c.each(n, [&](int i) { parts[std::size_t((i + n / 2) % n)].reset(); }); }},
    {"layers: destroy one by one", [](int n, Clock& c) { auto* m = F::getLayerManager(); for (int i = 0; i < n; ++i) m->createLayer(i); c.each(n, [&](int) { m->destroy(m->layer(0)); }); }},
    {"layer filter: add layers", [](int n, Clock& c) { const auto p = part(); auto* m = F::getLayerManager(); auto* f = m->createLayerFilter(p, "all"); c.each(n, [&](int i) { f->add(m->createLayer(i)); }); }},
    {"reference set: add a wire of each part", [](int n, Clock& c) { const auto a = assemblyOf(n); for (int i = 0; i < n; ++i) addWire(*partAt(*a, i), i); auto* s = setOf(*a, 0); c.each(n, [&](int i) { s->add(wireOf(*partAt(*a, i))); }); }},
    {"reference set: add the wires of one part", [](int n, Clock& c) { const auto a = assemblyOf(1); for (int i = 0; i < n; ++i) addWire(*partAt(*a, 0), i); auto* s = setOf(*a, 0); c.each(n, [&](int i) { s->add(wireOf(*partAt(*a, 0), i)); }); }},
    {"reference sets: create and destroy", [](int n, Clock& c) { const auto a = assemblyOf(1); c.each(n, [&](int i) { setOf(*a, i); }); c.each(n, [&](int) { F::getReferenceSetManager()->destroy(F::getReferenceSetManager()->getReferenceSet(0, a)); }); }},
    {"reference sets: one part, n times in n sets", [](int n, Clock& c) { const auto p = part(); p->addProp(F::createProperty("SUBNODE", 1)); addWire(*p, 0); std::vector<Ptr<VorAssembly>> all; for (int i = 0; i < n; ++i) { all.emplace_back(F::createAssembly(numbered("a", i).c_str(), 1)); all.back()->addChild(F::createInstance(p)); } c.each(n, [&](int i) { setOf(*all[std::size_t(i)], 0)->add(p, VorReferenceSet::VorWIREFRAME); }); }},
    {"reference sets: write and read n", [](int n, Clock& c) { const auto a = assemblyOf(1); addWire(*partAt(*a, 0), 0); for (int i = 0; i < n; ++i) setOf(*a, i)->add(wireOf(*partAt(*a, 0))); writeAndRead(c, a.get(), "assembly.jt"); }},
    {"B-rep: write n wires in n colours, and n materials of the part", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) { addWire(*p, i); const Ptr<VorMaterial> m = content::paint(float(i % 128) / 128, float(i / 128) / 128); wireOf(*p, i)->setMaterial(m); p->addAttrib(m); } writeAndRead(c, p.get(), "part.jt"); }},
    {"reference set: write and read n wires", [](int n, Clock& c) { const auto a = assemblyOf(1); for (int i = 0; i < n; ++i) addWire(*partAt(*a, 0), i); auto* s = setOf(*a, 0); for (int i = 0; i < n; ++i) s->add(wireOf(*partAt(*a, 0), i)); writeAndRead(c, a.get(), "assembly.jt"); }},
    {"layers: write and read n, with a part each", [](int n, Clock& c) { const auto a = assemblyOf(n); for (int i = 0; i < n; ++i) F::getLayerManager()->createLayer(i)->add(a->child(i)); writeAndRead(c, a.get(), "assembly.jt"); }},
    {"layer filters: write and read n", [](int n, Clock& c) { const auto p = part(); auto* m = F::getLayerManager(); for (int i = 0; i < n; ++i) m->createLayerFilter(p, numbered("filter", i).c_str())->add(m->createLayer(i)); writeAndRead(c, p.get(), "part.jt"); }},
    // Shapes
    {"strips: add in falling groups and read each", [](int n, Clock& c) { const Ptr<VorTriStripSet> s = F::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE); float v[9] = {0, 0, 0, 1, 0, 0, 0, 1, 0}; c.each(n, [&](int i) { s->addPrim(v, 3, nullptr, 0, nullptr, 0, static_cast<float*>(nullptr), 0, unsigned(n - i)); unsigned count, *records; if (s->getInternal(0u, count, records)) F::deleteMemory(records); }); }},
    {"polygon: add holes", [](int n, Clock& c) { const int side = int(std::ceil(std::sqrt(n))); const float s = float(side) * 2; const Ptr<VorPolygonSet> p = F::createPolygonSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE); float v[] = {-1, -1, 0, s, -1, 0, s, s, 0, -1, s, 0}; p->addPrim(v, 4); c.each(n, [&](int i) { const float x = float(i % side) * 2, y = float(i / side) * 2; float h[] = {x, y, 0, x, y + 1, 0, x + 1, y + 1, 0, x + 1, y, 0}; p->addHole(0, h, 4, nullptr, 0, nullptr, 0, nullptr, 0); }); }},
    {"part: add shapes", [](int n, Clock& c) { const auto p = part(); c.each(n, [&](int) { p->addPolyShape(F::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE), 0); }); }},
    {"vertices: join n pools", [](int n, Clock& c) { const auto pool = [] { return Ptr<VorVertexPool>(F::createVertexPool(VorVertexPool::VorNONE, VorVertexPool::VorNONE, nullptr)); }; const auto one = pool(), all = pool(); float v[30] = {}; int first, end; one->addVertices(v, 10, nullptr, 0, nullptr, 0, nullptr, nullptr, first, end); c.each(n, [&](int) { all->addVertices(one, first, end); }); }},
    {"profile: shorten curve by curve", [](int n, Clock& c) { const Ptr<VorAdvPrimProfile> p = F::createAdvPrimProfile(); for (int i = 0; i < n; ++i) { const double a[] = {double(i), 0}, b[] = {double(i + 1), 0}; p->addChild(F::createAdvPrimLine(a, b)); } c.each(n, [&](int i) { p->truncateChildren(n - 1 - i); }); }},
    {"B-rep: mesh a face with n / 4 holes", [](int n, Clock& c) { const auto brep = sieve(n / 4); const Ptr<VorCADExporter> exporter = F::createCADExporter(); VorTessParams* given = nullptr; exporter->getLODParams(0, given); const Ptr<VorTessParams> params = given; VorEntityList* made = nullptr; c([&] { brep->tessellate(params, made); }); const Ptr<VorEntityList> shapes = made; }},
    {"XT: mesh a ball with n / 4 holes", [](int n, Clock& c) { xtPart(); const auto body = piercedBall(n / 4); const Ptr<VorTessParams> params = F::createTessParams(0, 0, 0, 0, 0, 0, 0, 0, ""); params->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL, 0); params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL, 0.01); VorEntityList* made = nullptr; c([&] { body->tessellate(params, made); }); const Ptr<VorEntityList> shapes = made; }},
    {"XT: write a body whose materials carry the numbers of its faces", [](int n, Clock& c) { const auto p = xtPart(); const xt::Faces faces = xt::prismFaces(n, 100, 10); for (int i = 0; i < n; ++i) { VorMaterial* const m = F::createMaterial(); m->addProp(F::createProperty("number", i)); faces[std::size_t(i)]->setMaterial(m, xt::Checked()); } p->addBody(xt::solid({faces}), xt::Checked()); Files files; c([&] { files.write(p); }); }},
    {"XT: write a body twice with a texture on each face", [](int n, Clock& c) { const auto p = xtPart(); const xt::Faces faces = xt::prismFaces(n, 100, 10); for (int i = 0; i < n; ++i) faces[std::size_t(i)]->setTexImage(texture(i), xt::Checked()); p->addBody(xt::solid({faces}), xt::Checked()); Files files; c([&] { files.write(p); files.write(p); }); }},
    {"XT: go through n / 4 bodies", [](int n, Clock& c) { const auto p = xtPart(); for (int i = 0; i < n / 4; ++i) p->addBody(xt::solid({xt::cylinderFaces(1, 2)}), xt::Checked()); c([&] { VorXTBody* body; int error, tag; for (int i = 0, count = 0; p->numXtBodies(count) && i < count; ++i) p->getBody(i, body, error), p->getBrep(i, tag); }); }},
    {"XT: write n / 10 parts with coloured faces one by one", [](int n, Clock& c) { Files files; std::vector<Ptr<VorPart>> parts; for (int i = 0; i < n / 10; ++i) { const auto body = xt::cylinder(); for (VorXTFace* face : xt::facesOf(body)) face->setXTMaterial(xt::color(1, 0, 0), xt::Checked()); parts.push_back(xtPart()); parts.back()->addBody(body, xt::Checked()); } c.each(n / 10, [&](int i) { files.write(parts[std::size_t(i)]); }); }},
    {"XT: take a face off each of n / 4 bodies", [](int n, Clock& c) { std::vector<Ptr<VorXTBody>> bodies; std::vector<Ptr<VorPart>> parts; for (int i = 0; i < n / 4; ++i) { bodies.push_back(xt::sheet(xt::cylinderFaces(1, 2))); parts.push_back(xtPart()); parts.back()->addBody(bodies.back(), xt::Checked()); } c.each(n / 4, [&](int i) { const auto& body = bodies[std::size_t(i)]; xt::child<VorXTFacade>(xt::child<VorXTShell>(xt::child<VorXTRegion>(body.get(), 0), 0), 2)->deleteChild(xt::Checked()); parts[std::size_t(i)]->setBody(body, xt::Checked()); }); }},
    {"XT: write and read n / 4 parts with a body each in one file", [](int n, Clock& c) { xtPart(); const auto a = assemblyOf(n / 4); const auto body = xt::cylinder(); for (int i = 0; i < n / 4; ++i) partAt(*a, i)->addBody(body, xt::Checked()); writeAndRead(c, a.get(), "assembly.jt"); }},
    {"XT: write and read n / 4 equal bodies", [](int n, Clock& c) { const auto p = xtPart(); for (int i = 0; i < n / 4; ++i) p->addBody(xt::solid({xt::cylinderFaces(1, 2)}), xt::Checked()); writeAndRead(c, p.get(), "part.jt"); }},
    // PMI
    {"PMI: create notes", [](int n, Clock& c) { const auto p = part(); c.each(n, [&](int) { note(*p); }); }},
    {"PMI: delete the first note", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) note(*p); c.each(n, [&](int) { p->deletePMI(0, E::VorPMINOTE); }); }},
    {"PMI: write and read notes", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) note(*p); writeAndRead(c, p.get(), "part.jt"); }},
    {"PMI: write and read views with a note each", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) { const auto* seen = note(*p); static_cast<VorPMIModelView*>(F::createPMI(E::VorPMIMODELVIEW, p))->addMember(seen->getId(), seen->getCadType()); } writeAndRead(c, p.get(), "part.jt"); }},
    {"PMI: give one id to all notes of a view", [](int n, Clock& c) { const auto p = part(); auto* v = static_cast<VorPMIModelView*>(F::createPMI(E::VorPMIMODELVIEW, p)); std::vector<VorPMIGenericEntity*> notes; for (int i = 0; i < n; ++i) { notes.push_back(note(*p)); v->addMember(notes.back()->getId(), notes.back()->getCadType()); } c.each(n, [&](int i) { notes[std::size_t(i)]->setId(0); }); }},
    {"PMI: delete the first association, and any note", [](int n, Clock& c) { const auto p = part(); auto* t = static_cast<VorPMINote*>(note(*p)); for (int i = 0; i < n; ++i) t->addReference(i, 49, "", -1); c.each(n, [&](int) { p->DeletePMIAssociation(0, 1); }); for (int i = 1; i < n; ++i) static_cast<VorPMINote*>(note(*p))->addReference(i, 49, "", -1); c.each(n, [&](int i) { p->deletePMI(i * 7 % (n - i), E::VorPMINOTE); }); }},
    {"PMI: empty a view and delete its notes, the last first", [](int n, Clock& c) { const auto p = part(); auto* v = static_cast<VorPMIModelView*>(F::createPMI(E::VorPMIMODELVIEW, p)); for (int i = 0; i < n; ++i) { const auto* each = note(*p); v->addMember(each->getId(), each->getCadType()); } c.each(n, [&](int i) { v->unsetMember(n - 1 - i); p->deletePMI(n - 1 - i, E::VorPMINOTE); }); }},
    {"PMI: add properties to a design group", [](int n, Clock& c) { const auto p = part(); auto* g = static_cast<VorPMIDesignGroup*>(F::createPMI(E::VorPMIDESIGNGROUP, p)); c.each(n, [&](int i) { g->addDGProperty(numbered("key", i).c_str(), "value", ""); }); }},
    {"paths: add the part that a feature names, and rename it", [](int n, Clock& c) { const Ptr<VorAssembly> top = F::createAssembly("top", 1); c.each(n, [&](int i) { addWeld(*top, pathBelowTop(numbered("part", i))); const auto p = part(numbered("part", i)); top->addChild(p); p->setName(numbered("new", i).c_str()); }); }},
    {"paths: add the n parts that one feature names, and rename them", [](int n, Clock& c) { const Ptr<VorAssembly> top = F::createAssembly("top", 1); VorFeature& weld = addWeld(*top, pathBelowTop("part0")); c.each(n, [&](int i) { weld.addAssociatedGeometry(1, 49, pathBelowTop(numbered("part", i + 1)).c_str()); }); c.each(n, [&](int i) { const auto p = part(numbered("part", i)); top->addChild(p); p->setName(numbered("new", i).c_str()); }); }},
    {"paths: look for each of n parts before and after it comes, with its assembly", [](int n, Clock& c) { const Ptr<VorAssembly> top = F::createAssembly("top", 1); c.each(n, [&](int i) { const auto look = [&] { VorReference path; path.setPath((numbered("part", i) + ".part;1;0:").c_str()); path.resolve(top, nullptr); }; const Ptr<VorAssembly> sub = F::createAssembly(numbered("sub", i).c_str(), 1); look(); sub->addChild(part(numbered("part", i))); top->addChild(sub); look(); }); }},
    {"paths: look for what was deleted after each of n names", [](int n, Clock& c) { const auto top = assemblyOf(0); for (int i = 0; i < n; ++i) { if (i % 50 == 0) top->addChild(F::createAssembly(numbered("sub", i).c_str(), 1)); static_cast<VorAssembly*>(top->child(i / 50))->addChild(part(numbered("part", i))); } c.each(n, [&](int i) { partAt(static_cast<VorAssembly&>(*top->child(i / 50)), i % 50)->setName(numbered("new", i).c_str()); VorReference path; path.setPath(R"($$NGID<chain>="JT_PROP_NAME"\0deleted;0;-1:\0\0)"); path.resolve(top, nullptr); }); }},
    {"PMI: read a leader after each of n replacements, the old parts held", [](int n, Clock& c) { const auto a = assemblyOf(1); annotateParts(*a); auto& from = static_cast<VorPMINote&>(noteAt(*a)); std::vector<Ptr<VorHierarchy>> held{a->child(0)}; c.each(n, [&](int) { held.push_back(part("part0").get()); a->replaceChild(a->child(0), held.back()); VorPMIReference to; int kind, isOrigin; from.getReference(0, to, kind, isOrigin); }); }},
    {"PMI: write and read parts of one name with notes about neighbours", [](int n, Clock& c) { writeAndRead(c, notesAboutNeighbours(n), "top.jt"); }},
    {"PMI: write and read parts whose places all have one number, with notes about neighbours", [](int n, Clock& c) { const auto a = assemblyOf(n); for (int i = 0; i < n; ++i) { a->child(i)->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "1"); const Ptr<VorEntityList> way = F::createEntityList(); way->append(a); way->append(a->child((i + 1) % n)); VorPMIReference face; face.setPath(way.get()); face.setEntityId(7); face.setEntityType(49); static_cast<VorPMINote*>(note(*partAt(*a, i)))->addReference(face, 1, 1); } writeAndRead(c, a.get(), "assembly.jt"); }},
    {"PMI: name the part in each of n assemblies by itself", [](int n, Clock& c) { const auto top = assemblyOf(0); for (int i = 0; i < n; ++i) top->addChild(assemblyOf(1)); auto* from = static_cast<VorPMINote*>(note(*top)); c.each(n, [&](int) { from->addReference(7, 49, "part0.part;1;0:", 1); }); }},
    {"PMI: read a leader into an assembly that n instances place, all but one of them nowhere", [](int n, Clock& c) { const auto top = assemblyOf(0), sub = assemblyOf(1); std::vector<Ptr<VorHierarchy>> held; for (int i = 0; i < n; ++i) held.emplace_back(F::createInstance(sub)); top->addChild(held.back()); const VorPMIEntity* named = note(*partAt(*sub, 0)); const Ptr<VorEntityList> way = F::createEntityList(); way->append(held.back()); way->append(sub->child(0)); VorPMIReference to; to.setPath(way.get()); to.setEntityId(named->getId()); to.setEntityType(named->getCadType()); auto* from = static_cast<VorPMINote*>(note(*top)); from->addReference(to, 1, 0); c.each(n, [&](int) { int kind, isOrigin; from->getReference(0, to, kind, isOrigin); VorString text; to.getPath(text); }); }},
    {"PMI: name a part at each of n places as it comes, and read that", [](int n, Clock& c) { const auto top = assemblyOf(0), sub = assemblyOf(1); const VorPMIEntity* named = note(*partAt(*sub, 0)); auto* from = static_cast<VorPMINote*>(note(*top)); c.each(n, [&](int i) { const Ptr<VorEntityList> way = F::createEntityList(); VorInstance* place = F::createInstance(sub); place->setName(numbered("place", i).c_str()); top->addChild(place); way->append(place); way->append(sub->child(0)); VorPMIReference to; to.setPath(way.get()); to.setEntityId(named->getId()); to.setEntityType(named->getCadType()); from->addReference(to, 1, 0); int kind, isOrigin; from->getReference(i, to, kind, isOrigin); }); }},
    {"PMI: give one id to n notes that name each other, then others", [](int n, Clock& c) { const auto p = part(); for (int i = 0; i < n; ++i) note(*p); for (const bool isOne : {true, false}) { c.each(n, [&](int i) { noteAt(*p, isOne ? i : n - 1 - i).setId(isOne ? 7 : 1000 + i); }); for (int i = 0; isOne && i < n; ++i) { const auto& e = noteAt(*p, n - 1 - i); static_cast<VorPMINote&>(noteAt(*p, i)).addReference(e.getId(), e.getCadType(), "", 1); } } }},
    {"PMI: name the next of n / 10 levels on each", [](int n, Clock& c) { const auto top = nested(n / 10); for (VorHierarchy* at = top; at->typeID() == E::VorASSEMBLY;) { VorHierarchy* below = static_cast<VorAssembly*>(at)->child(0); VorPMIReference r; const Ptr<VorEntityList> way = F::createEntityList(); way->append(below); r.setPath(way); r.setEntityId(1); r.setEntityType(2); static_cast<VorPMINote*>(note(static_cast<VorUnitHierarchy&>(*at)))->addReference(r, 1, 0); at = below; } writeAndRead(c, top, (numbered("level", n / 10 - 1) + ".jt").c_str()); }},
    {"PMI: give a section n patterns, one after the other, and n others of their names", [](int n, Clock& c) { const auto p = part(); auto* s = static_cast<VorPMISection*>(F::createPMI(E::VorPMISECTIONGROUP, p)); for (int k = 0; k < 2; ++k) c.each(n, [&](int i) { s->setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, pattern(i), Visible); }); }},
    // Others
    {"CAE: add steps to a result", [](int n, Clock& c) { auto* m = F::getCaeManager(); auto* r = m->createCaeResult("result"); c.each(n, [&](int i) { r->add(m->createCaeResultStep(numbered("step", i).c_str(), "")); }); }},
    {"CAE: create n kinds of arrays and find them", [](int n, Clock& c) { auto* m = F::getCaeManager(); using Array = VorCaeResultQuantityArray; const VorString x = "x"; Array* found; c.each(n, [&](int i) { const std::string kind = numbered("kind", i); m->createCaeResultQuantityArray(kind.c_str(), "static", Array::VorCAE_LOCATION_NODAL, VorINCHES, &x, Array::VorCAE_RESULT_TYPE_SCALAR); m->findResultQuantityArray(kind.c_str(), "static", Array::VorCAE_LOCATION_NODAL, VorINCHES, &x, Array::VorCAE_RESULT_TYPE_SCALAR, found); }); }},
    {"CAE: write and read a value in each step", [](int n, Clock& c) { const auto p = part(); addCaeValues(*p, n); writeAndRead(c, p.get(), "part.jt"); }},
    {"CAE: write n / 10 parts with 100 nodes one by one", [](int n, Clock& c) { Files files; std::vector<Ptr<VorPart>> parts; for (int i = 0; i < n / 10; ++i) { parts.push_back(part()); caeNodes(*parts.back(), 100, 100 * i); } c.each(n / 10, [&](int i) { files.write(parts[std::size_t(i)]); }); }},
    {"CAE: write n / 10 parts with an array each in one step", [](int n, Clock& c) { Files files; auto* m = F::getCaeManager(); auto* s = m->createCaeResultStep("step", ""); m->createCaeResult("load")->add(s); const auto a = assemblyOf(n / 10); for (int i = 0; i < n / 10; ++i) { auto* values = caeArray(0); values->addResultQuantityValues(caeNodes(static_cast<VorPart&>(*a->child(i)), 100, 100 * i), std::vector<double>(100, i).data()); s->addResultQuantityArray(values); } c([&] { files.write(a); }); }},
    {"CAE: write n / 10 parts that share nodes one by one", [](int n, Clock& c) { Files files; VorCaeId* joint = nullptr; c.each(n / 10, [&](int i) { const auto p = part(); const auto ids = caeNodes(*p, 100, 100 * i); VorEntityList* seen; VorShape* shape; p->getPolyShape(shape, 0, 0); if (joint) joint->shapes(seen), joint->addShape(shape); joint = static_cast<VorCaeId*>((*ids)[99]); files.write(p); }); }},
    {"CAE: destroy the array of each step", [](int n, Clock& c) { const auto p = part(); addCaeValues(*p, n); auto* m = F::getCaeManager(); c.each(n, [&](int) { m->destroy(m->resultQuantityArray(0)); }); }},
    {"CAE: destroy the first step", [](int n, Clock& c) { auto* m = F::getCaeManager(); auto* r = m->createCaeResult("result"); for (int i = 0; i < n; ++i) r->add(m->createCaeResultStep(numbered("step", i).c_str(), "")); c.each(n, [&](int) { m->destroy(m->resultStep(0)); }); }},
    {"CAE: find and destroy the arrays of a step", [](int n, Clock& c) { auto* m = F::getCaeManager(); auto* s = m->createCaeResultStep("step", ""); for (int i = 0; i < n; ++i) s->addResultQuantityArray(caeArray(i)); const VorString x = "x"; int at; c.each(n, [&](int i) { auto* a = s->find(numbered("kind", i).c_str(), CaeArray::VorCAE_LOCATION_NODAL, "static", &x, CaeArray::VorCAE_RESULT_TYPE_SCALAR); s->find(a, at); m->findResultQuantityArray(a, at); m->destroy(a); }); }},
    {"CAE: add legends to an array and destroy them", [](int n, Clock& c) { auto* m = F::getCaeManager(); auto* s = m->createCaeResultStep("step", ""); auto* a = caeArray(0); s->addResultQuantityArray(a); c.each(n, [&](int i) { s->addResultQuantityStepLegend(a, caeLegend(i)); }); c.each(n, [&](int) { m->destroy(m->resultQuantityStepLegend(0)); }); }},
    {"CAE: destroy steps and legends, each held by another", [](int n, Clock& c) { auto* m = F::getCaeManager(); for (int i = 0; i < n; ++i) { auto* s = m->createCaeResultStep(numbered("step", i).c_str(), ""); auto* a = caeArray(i); s->addResultQuantityArray(a); s->addResultQuantityStepLegend(a, caeLegend(i)); m->createCaeResult(numbered("result", i).c_str())->add(s); } c.each(n, [&](int) { m->destroy(m->resultQuantityStepLegend(0)); m->destroy(m->resultStep(0)); }); }},
    {"CAE: destroy ids with an array each", [](int n, Clock& c) { auto* m = F::getCaeManager(); const auto p = part(); const auto ids = caeNodes(*p, n); for (int i = 0; i < n; ++i) { const Ptr<VorEntityList> id = F::createEntityList(); id->append((*ids)[i]); const double value = i; caeArray(i)->addResultQuantityValues(id, &value); } c.each(n, [&](int i) { m->destroy(static_cast<VorCaeId*>((*ids)[i])); int count; m->resultQuantityArray(i)->numResultQuantityValues(count); }); }},
    {"CAE: destroy the ids of a part, the ones in the middle first", [](int n, Clock& c) { auto* m = F::getCaeManager(); const auto p = part(); const auto ids = caeNodes(*p, n); c.each(n, [&](int i) { m->destroy(static_cast<VorCaeId*>((*ids)[(i + n / 2) % n])); }); }},
    {"CAE: add levels and legends to visuals and remove the first", [](int n, Clock& c) { const Ptr<VorCae> v = F::createCAE(); const Ptr<VorCaeColorbar> bar = F::createCAEColorbar(); c.each(n, [&](int i) { bar->addLevel(i, 0, 0, 1); v->appendLegend(F::createCAELegend()); }); c.each(n, [&](int) { bar->removeLevel(0, 1); v->removeLegend(0, 1); }); }},
    {"motions: find and destroy the first", [](int n, Clock& c) { const auto a = assemblyOf(n); auto* g = F::getMotionManager()->createMotionGroup(a, VorMotionGroup::MTNEXP_ABSOLUTE); for (int i = 0; i < n; ++i) { VorReference path; path.setPath((numbered("part", i) + ".part;1;0:").c_str()); g->addMotion(path); } c.each(n, [&](int) { VorMotion* m; g->getMotion(0, m); g->destroy(m); }); }},
    {"motions: give frames to n parts, released one by one", [](int n, Clock& c) { c.each(n, [](int) { const auto p = part(); VorTransform* frame = F::createTransform(); p->addFrames(&frame, 1); }); }},
    {"motion groups: destroy the first", [](int n, Clock& c) { const auto a = assemblyOf(1); auto* m = F::getMotionManager(); for (int i = 0; i < n; ++i) m->createMotionGroup(a, VorMotionGroup::MTNEXP_ABSOLUTE); c.each(n, [&](int) { m->destroy(m->getMotionGroup(0)); }); }},
    {"motion groups: read n / 20 files one by one beside n groups", [](int n, Clock& c) { readOneByOne(n, c, [](VorAssembly& top, const VorReference& path) { F::getMotionManager()->createMotionGroup(&top, VorMotionGroup::MTNEXP_ABSOLUTE)->addMotion(path); }); }},
    {"configuration: write and read a file with n items", [](int n, Clock& c) { Files files; const Ptr<VorConfig> all = F::createConfig(); const std::string file = (files.folder / "settings").string(); std::filesystem::create_directories(files.folder); for (int i = 0; i < n; ++i) all->formatGroup(0)->addItem(F::createIntConfigItem(numbered("item", i).c_str(), i, 1)); c([&] { all->save(file.c_str(), 0); all->load(file.c_str()); }); }},
    {"configuration: add n groups with an item each, find these and others", [](int n, Clock& c) { const Ptr<VorConfigGroup> g = F::createConfigGroup("begin", "end", 1); VorConfigItem* found; c.each(n, [&](int i) { const Ptr<VorConfigGroup> below = F::createConfigGroup("below", "end", 1); below->addItem(F::createConfigItem(numbered("item", i).c_str(), 1)); g->addGroup(below); for (const char* name : {"item", "other"}) g->findItem(found, numbered(name, i).c_str()); }); }},
    {"configuration: rename n groups with an item each, find them", [](int n, Clock& c) { const Ptr<VorConfigGroup> g = F::createConfigGroup("begin", "end", 1); for (int i = 0; i < n; ++i) { g->addGroup(F::createConfigGroup(numbered("old", i).c_str(), "end", 1)); g->group(i)->addItem(F::createConfigItem("old", 1)); } VorConfigGroup* found; VorConfigItem* item; c.each(n, [&](int i) { const std::string t = numbered("new", i); g->group(i)->setBeginToken(t.c_str()); g->findGroup(found, t.c_str(), ""); found->item(0)->setToken(t.c_str()); g->findItem(item, t.c_str()); }); }},
    {"configuration: write and read a file with n groups", [](int n, Clock& c) { Files files; const Ptr<VorConfig> all = F::createConfig(); const std::string file = (files.folder / "settings").string(); std::filesystem::create_directories(files.folder); for (int i = 0; i < n; ++i) { VorConfigGroup* g = F::createConfigGroup((numbered("Group", i) + " {\n").c_str(), "}\n", 1); g->addItem(F::createIntConfigItem("item", i, 1)); all->formatGroup(0)->addGroup(g); } c([&] { all->save(file.c_str(), 0); all->load(file.c_str()); }); }},
    {"configuration: add and find items", [](int n, Clock& c) { const Ptr<VorConfigGroup> g = F::createConfigGroup("begin", "end", 1); VorConfigItem* found; c.each(n, [&](int i) { const std::string t = numbered("item", i); g->addItem(F::createConfigItem(t.c_str(), 1)); g->findItem(found, t.c_str()); }); }},
};
// clang-format on

double millisecondsOf(const Step& step, int n) {
    // The library is started anew for each step and each size. Layers, guids, sets and results
    // that one run left with the managers would otherwise still be there in the next, and would
    // make it slower for a reason that isn't its own.
    F::init(F::VorMARBEL_ON);
    Clock clock;
    // The step's local variables are gone when this returns, and with them the entities that they
    // held. That must have happened before fini ends the library below, so nothing made in a step
    // may be kept in a static or handed out of it.
    step.run(n, clock);
    F::fini();
    return clock.milliseconds;
}

} // namespace

// Only the first argument is used, as a piece of text to be found in the names with upper and
// lower case told apart. "XT:" runs the XT steps, and a text that is in none of the names prints
// just the head of the table.
int main(int argc, char** argv) {
    VorInfo::setFilter(VorInfo::VorWARN);
    // Each size is four times the one before. Some steps divide n by 4, 10, 20 or 40, and all
    // three sizes can be divided by these without a rest. Sizes that can't would leave out some of
    // the items, and one below 40 would leave some steps without work.
    constexpr int sizes[] = {1'000, 4'000, 16'000};
    // The widths are those of the rows further down, 60 for the name and 9 for each time, so a
    // change in one place has to be made in the other.
    std::printf("%-60s %9d %9d %9d  exponent\n", "user time in ms", sizes[0], sizes[1], sizes[2]);
    for (const Step& step : steps) {
        if (argc > 1 && !std::strstr(step.name, argv[1])) continue;
        double times[3];
        // The smallest size is run and printed for the eye alone. The exponent is taken from the
        // last two, where fixed costs weigh less.
        for (int i = 0; i < 3; ++i) times[i] = millisecondsOf(step, sizes[i]);
        // What takes next to no time may take it in any proportion.
        const double exponent = std::log(std::max(times[2], 1.0) / std::max(times[1], 1.0)) /
                                std::log(double(sizes[2]) / sizes[1]);
        // From 50 ms to 800 ms the factor is 16 for four times the items, so the exponent is log
        // 16 / log 4 = 2.00 and the row is marked. From 0.2 ms to 3 ms the smaller time counts as
        // 1, which gives log 3 / log 4 = 0.79. A high exponent at 100 ms or less is shown but not
        // marked.
        std::printf("%-60s %9.1f %9.1f %9.1f  %.2f%s\n", step.name, times[0], times[1], times[2], exponent,
                    exponent > 1.3 && times[2] > 100 ? "  <--" : "");
        // Each row comes out as soon as it is known, also when the output goes to a file or a pipe
        // and would be held back. If a later step takes very long or breaks off, the rows before
        // it are there.
        std::fflush(stdout);
    }
}
