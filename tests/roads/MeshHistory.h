/*
 * Plays a random history on an assembly of two parts and keeps a plain model of it, changing
 * library objects and model together. Colours serve as identity: a face or wire gets a number of
 * its own as its material, so a mesh found in the file can be traced to the geometry it shows.
 * run() opens the library for a round, lets create() or change() work and closes it again. Both
 * end in save(), which writes, reads the file back into separate objects and hands part and model
 * to compare(). That notes faults and records which meshes the file has, on which the next import
 * and save build.
 */
#pragma once

#include "content/Brep.h"

#include <Folder.h>
#include <XTBodies.h>

#include <quill/tarn/base/Vectors.h>

#include <random>
#include <set>

/// A host that reads parts with precise geometry, changes them and writes them back, all at random. After
/// each save the file is compared with what it has to hold. Meshes are there and show the geometry as it is
/// now, or they have gone with a fault, which only an export may do that makes none.
class MeshHistory {
  public:
    using X = VorCADExporter;
    using I = VorCADImporter;
    template <class T> using Ptr = VorEntityPtr<T>;

    // The seed fixes the whole history, as all choices are drawn from _random. An added, dropped
    // or reordered draw gives the same seed another history.
    MeshHistory(fs::path directory, unsigned seed) : _directory(std::move(directory)), _random(seed) {}

    /// Its steps and what went wrong; empty when all was right.
    std::string run(int trips = 3) {
        // The whole directory goes, so it must belong to this history alone. Otherwise a car.jt of
        // an earlier run could be read in place of one that wasn't written.
        fs::remove_all(_directory);
        // Format and version are drawn once and hold for all saves of the run.
        _format = X::Options(pick({X::VorPER_PART, X::VorMONOLITHIC, X::VorFULL_SHATTER}));
        _version = X::Options(pick({X::VorJT_VERSION_AUTO, X::VorJT_VERSION_95, X::VorJT_VERSION_105}));
        // Round 0 creates and the others change, so run(3) has up to four rounds. The first round
        // with a fault is the last, since the model no longer matches the file after it.
        for (int trip = 0; trip <= trips && _faults.empty(); ++trip) {
            // The first round needs the kernel, because create() may make XT bodies. Later ones go
            // without it one time in four.
            start(trip == 0 || below(4) != 0);
            // An exception becomes a fault, so that stop() is still reached and the steps are
            // reported. The smart pointers are local to create() and change() and have let go of
            // their objects by the time the library closes.
            try {
                trip ? change() : create();
            } catch (const std::exception& e) {
                fail(e.what());
            }
            stop();
        }
        return _faults.empty() ? "" : _steps.str() + _faults;
    }

  private:
    struct Patch { // a face or a wire
        int colour;
        // The exact area of a face, against which compare() measures the mesh. For a wire it is
        // just 1 and isn't compared.
        double size;
        // Used for faces of XT bodies only: the index for getBody() and the one in xt::facesOf().
        std::size_t body = 0, face = 0; // where it is found
    };
    struct Part {
        // The order counts. An index in faces is one in facesOf(part), an index in wires is that
        // of the wire in the B-rep.
        std::vector<Patch> faces, bodies, wires; // those of the bodies one by one
        // The key is the number that addOwn() puts into the height of the shape, and by which
        // look() knows it again.
        std::map<int, std::set<int>> own;        // the levels of each of the host's shapes
        // What the meshes of the file show
        bool showsFaces = false, showsBodies = false;
        // Colours of the wires that the last compared file showed. Edits keep it in step: a
        // repainted wire changes its colour here, a dropped one leaves.
        std::set<int> shownWires;
        // What those in memory would show
        bool fitsFaces = false, fitsBodies = false;
    };

    // The library

    void start(bool withKernel) {
        _hasKernel = withKernel;
        VorEntityFactory::init(withKernel ? VorEntityFactory::VorMARBEL_ON : VorEntityFactory::VorMARBEL_OFF);
        if (withKernel) xt::F::setUnits(VorMILLIMETERS, xt::Checked());
    }
    void stop() { VorEntityFactory::fini(); }

    // Content

    int below(int end) { return int(_random() % unsigned(end)); }
    // A value listed twice is twice as likely. The list must not be empty, as below() divides by
    // its size.
    template <class T> T pick(std::initializer_list<T> all) { return all.begin()[below(int(all.size()))]; }
    // Starts at 1, which leaves 0 to colourOf() for "no colour". Numbers aren't used again within
    // a run, so a mesh with an old colour can't pass for a new one.
    int newColour() { return ++_lastColour; }
    // Splits the number into three digits of base 16, one per channel. 291 is 3 + 2 * 16 + 1 * 256
    // and gives 3/16, 2/16 and 1/16. Up to 4095 the channels stay below 1.
    static std::array<float, 4> rgba(int colour) {
        return {float(colour % 16) / 16, float(colour / 16 % 16) / 16, float(colour / 256) / 16, 1};
    }
    // The reverse of rgba(): 3/16, 2/16 and 1/16 give 3 + 32 + 256 = 291. Rounding absorbs small
    // errors from storage. The array comes from the library and has to be given back to it.
    static int colourOf(const VorMaterial* material) {
        float* color = nullptr;
        if (!material || !material->getDiffuseColor(color) || !color) return 0;
        const int found = int(std::lround(color[0] * 16) + 16 * std::lround(color[1] * 16) +
                              256 * std::lround(color[2] * 16));
        VorEntityFactory::deleteMemory(color);
        return found;
    }
    static Ptr<VorMaterial> paint(int colour) {
        Ptr<VorMaterial> material = VorEntityFactory::createMaterial();
        material->setDiffuseColor(rgba(colour).data(), VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                                  VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
        return material;
    }

    // Replaces the faces in the model but leaves its wires, which the caller has to clear if there
    // were some.
    Ptr<VorBrep> newBrep(Part& part) {
        const double size = pick({1., 1.5, 2.}), round = 3.141592653589793;
        const content::DrilledBlock block({}, size);
        part.faces.clear();
        for (std::size_t f = 0; f < block.faces.size(); ++f) {
            // Areas at size 1 in the order of block.faces: two of 16 - pi, four of 8, then 4 pi,
            // as for a block of 4 by 4 by 2 with a hole of radius 1. They grow with the square of
            // the size: at 1.5 a side has 8 * 2.25 = 18.
            const double area = f < 2 ? 16 - round : f < 6 ? 8 : 4 * round;
            part.faces.push_back({newColour(), area * size * size});
            block.faces[f]->setMaterial(paint(part.faces.back().colour));
        }
        return block.brep();
    }
    void addWire(VorBrep& brep, Part& part) {
        const Ptr<VorWire> wire = VorEntityFactory::createWire(++_lastId);
        // The running number moves wires 3 apart in x, so that they don't lie on each other.
        const double x = 3. * _lastId, y = below(5);
        if (below(2))
            wire->setCurve(content::line({x, y, 9}, {x + 1, y + 2, 9}));
        else
            wire->setCurve(content::filled(VorEntityFactory::createXYZCurve(2, 9), content::circleKnots,
                                           content::circle({x, y, 9}, {1, 0, 0}, {0, 1. + below(2), 0}), 4));
        // Appended just as the child is below, since paintWire() and dropWire() use the index in
        // this list for the B-rep too.
        part.wires.push_back({newColour(), 1});
        wire->setMaterial(paint(part.wires.back().colour));
        brep.addChild(wire);
    }
    Ptr<VorXTBody> newBody(Part& part) {
        const double radius = 1 + below(3), height = 2 + below(5), round = 3.141592653589793;
        const Ptr<VorXTBody> body = xt::cylinder(radius, height);
        const auto faces = xt::facesOf(body);
        // One more than the last body, or 0 when the list is empty. Whoever replaces the bodies
        // must therefore clear the list first.
        const std::size_t number = part.bodies.empty() ? 0 : part.bodies.back().body + 1;
        // The first face is the side, the others are the ends. Radius 2 and height 3 give 12 pi
        // for the side and 4 pi for an end.
        for (std::size_t f = 0; f < 3; ++f) {
            part.bodies.push_back(
                {newColour(), f ? round * radius * radius : 2 * round * radius * height, number, f});
            paintXT(*faces[f], part.bodies.back().colour);
        }
        return body;
    }
    static void paintXT(VorXTFace& face, int colour) {
        const auto c = rgba(colour);
        face.setXTMaterial(xt::color(c[0], c[1], c[2], c[3]), xt::Checked());
    }
    // Adds the same square at levels 0 up to at most 3, without gaps. It stands for shapes that
    // belong to the host and have to survive exports and deleteMeshes().
    void addOwn(VorPart& part, Part& model) {
        const int number = ++_lastId;
        std::set<int>& levels = model.own[number];
        for (int level = 0, end = 1 + below(4); level < end; ++level) {
            const Ptr<VorTriStripSet> square = VorEntityFactory::createTriStripSet();
            // The height carries the number: shape 7 lies at z = 1007, and look() gets 7 back.
            // Meshes of faces and bodies have to stay below 1000 for that.
            const float z = float(1000 + number);
            float points[] = {0, 0, z, 1, 0, z, 0, 1, z, 1, 1, z};
            square->addPrim(points, 4);
            part.addPolyShape(square, level);
            levels.insert(level);
        }
        _steps << "own shape " << number;
    }

    void create() {
        const Ptr<VorAssembly> car = VorEntityFactory::createAssembly("car", 1);
        _parts.resize(2);
        for (std::size_t p = 0; p < _parts.size(); ++p) {
            Part& model = _parts[p];
            const Ptr<VorPart> part = VorEntityFactory::createPart(("p" + std::to_string(p)).c_str(), 1);
            part->setUnits(VorMILLIMETERS);
            // Bits: 1 for faces, 2 for bodies, 4 for wires. Starting at 1 makes sure that a part
            // has some geometry. 6, for example, gives bodies, and wires in a B-rep without faces.
            const int kinds = 1 + below(7);
            if (kinds & 1 || kinds & 4) {
                const Ptr<VorBrep> brep =
                    kinds & 1 ? newBrep(model) : Ptr<VorBrep>(VorEntityFactory::createBrep());
                for (int w = kinds & 4 ? 1 + below(4) : 0; w > 0; --w) addWire(*brep, model);
                part->setBrep(brep.get());
            }
            if (kinds & 2)
                for (int b = 1 + below(2); b > 0; --b) part->addBody(newBody(model), xt::Checked());
            _steps << "p" << p << ": " << model.faces.size() << " faces, " << model.bodies.size()
                   << " of bodies, " << model.wires.size() << " wires ";
            if (below(3) == 0) addOwn(*part, model);
            _steps << "\n";
            car->addChild(part);
        }
        save(*car, false);
    }

    // A trip: an import, and some saves with changes before them

    void change() {
        // Importer and root live until the end of this method, and _car points into root. The
        // edits rely on that.
        const Ptr<I> importer = VorEntityFactory::createCADImporter();
        const auto brep =
            pick({I::VorBREP_AND_TESS, I::VorBREP_AND_TESS, I::VorBREP_ELSE_TESS, I::VorBREP_ONLY});
        const auto shapes = pick({I::VorALL_LODS, I::VorHIGH_LOD});
        const auto late = pick({I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON});
        importer->setBrepLoadOption(brep);
        importer->setShapeLoadOption(shapes, 0);
        importer->setLateLoadOption(late);
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
        _steps << "import brep " << brep << " shapes " << shapes << " late " << late << " kernel "
               << _hasKernel << "\n";
        const Ptr<VorHierarchy> root = importer->import((_directory / "car.jt").c_str());
        if (!root) return fail("can't be read");
        // partAt() and forAllWith() go through _car, so it has to be set before the first edit.
        auto& car = *(_car = static_cast<VorAssembly*>(root.get()));
        const bool areMeshesRead = brep == I::VorBREP_AND_TESS;
        for (Part& model : _parts) {
            // Meshes in memory fit only if the import read them and the last file showed this
            // geometry. Edits that change the geometry or delete meshes clear the flags
            // afterwards.
            model.fitsFaces = areMeshesRead && model.showsFaces;
            // Meshes that no kernel can make again come from the file, whatever the import read.
            model.fitsBodies = (areMeshesRead || !_hasKernel) && model.showsBodies;
        }
        for (int saves = 1 + below(3); saves > 0 && _faults.empty(); --saves) {
            for (int edits = below(4); edits > 0; --edits) {
                const int p = below(int(_parts.size()));
                _steps << "  p" << p << " ";
                edit(*static_cast<VorPart*>(car.child(p)), _parts[std::size_t(p)]);
                _steps << "\n";
            }
            // An extra export to another place, sometimes without new meshes. Its file isn't
            // compared, but the save after it must come out right all the same, so an export may
            // not spoil what is in memory.
            if (below(5) == 0) write(car, below(2), "elsewhere");
            save(car, below(3) == 0);
        }
    }

    static VorBrep* brepOf(VorPart& part) {
        VorBrep* brep = nullptr;
        part.getBrep(brep);
        return brep;
    }
    // Goes through regions, shells and faces in their order, which has to be that of model.faces.
    // Empty when the part has no B-rep.
    static std::vector<VorFace*> facesOf(VorPart& part) {
        std::vector<VorFace*> faces;
        VorRegion* region = nullptr;
        VorShell* shell = nullptr;
        VorFace* face = nullptr;
        if (VorBrep* const brep = brepOf(part))
            for (int r = 0; brep->getChild(region, r); ++r)
                for (int s = 0; region->getChild(shell, s); ++s)
                    for (int f = 0; shell->getChild(face, f); ++f) faces.push_back(face);
        return faces;
    }

    /// One of them; null when there is none
    Patch* anyOf(std::vector<Patch>& patches) {
        return patches.empty() ? nullptr : &patches[std::size_t(below(int(patches.size())))];
    }

    VorPart& partAt(std::size_t index) const { return *static_cast<VorPart*>(_car->child(int(index))); }
    /// Calls it for the model of each part that has the same B-rep.
    template <class F> void forAllWith(const VorBrep* brep, F&& change) {
        // shareBrep() can put one B-rep into both parts, so a change to it has to reach both
        // models. Callers make sure that there is a B-rep, because null would match parts that
        // have none.
        for (std::size_t p = 0; p < _parts.size(); ++p)
            if (brepOf(partAt(p)) == brep) change(_parts[p]);
    }

    void edit(VorPart& part, Part& model) {
        using Edit = void (MeshHistory::*)(VorPart&, Part&);
        // Drawn evenly. Several edits return without a change when the part doesn't suit them, and
        // then the step shows only the part. All need the same signature, hence the unused model
        // in rename().
        constexpr Edit edits[] = {
            &MeshHistory::paintFace,    &MeshHistory::paintWire,    &MeshHistory::paintBody,
            &MeshHistory::addNewWire,   &MeshHistory::dropWire,     &MeshHistory::replaceBrep,
            &MeshHistory::changeBodies, &MeshHistory::convert,      &MeshHistory::addOwn,
            &MeshHistory::shareBrep,    &MeshHistory::deleteMeshes, &MeshHistory::rename};
        (this->*edits[below(int(std::size(edits)))])(part, model);
    }
    void paintFace(VorPart& part, Part& model) {
        Patch* const face = anyOf(model.faces);
        if (!face) return;
        const std::size_t f = std::size_t(face - model.faces.data());
        facesOf(part)[f]->setMaterial(paint(newColour()));
        // fitsFaces stays as it is: the shape is the same, and compare() will look for the meshes
        // under the new colour.
        forAllWith(brepOf(part), [&](Part& each) { each.faces[f].colour = _lastColour; });
        _steps << "a face gets colour " << _lastColour;
    }
    void paintWire(VorPart& part, Part& model) {
        Patch* const patch = anyOf(model.wires);
        VorWire* wire = nullptr;
        if (!patch || !brepOf(part)->getChild(wire, int(patch - model.wires.data()))) return;
        // The old colour is copied first, because the loop below overwrites it in the very patch
        // it came from.
        const int before = patch->colour, now = newColour();
        forAllWith(brepOf(part), [&](Part& each) {
            if (each.shownWires.erase(before)) each.shownWires.insert(now);
            std::ranges::find(each.wires, before, &Patch::colour)->colour = now;
        });
        wire->setMaterial(paint(now));
        _steps << "a wire gets colour " << _lastColour;
    }
    void paintBody(VorPart& part, Part& model) {
        Patch* const face = anyOf(model.bodies);
        VorXTBody* body = nullptr;
        if (int error = 0; !_hasKernel || !face || !part.getBody(int(face->body), body, error)) return;
        // Body and model get the same number in one go. No other model needs it, since only B-reps
        // are shared.
        paintXT(*xt::facesOf(body)[face->face], face->colour = newColour());
        _steps << "face " << face->face << " of body " << face->body << " gets colour " << _lastColour;
    }
    void addNewWire(VorPart& part, Part& model) {
        if (!brepOf(part)) return;
        addWire(*brepOf(part), model);
        // addWire() has extended this model only, so its list is copied to the others. shownWires
        // stays without the new wire: a save without new meshes may lack it, any other must show
        // it.
        forAllWith(brepOf(part), [&](Part& each) { each.wires = model.wires; });
        _steps << "new wire " << _lastColour;
    }
    void dropWire(VorPart& part, Part& model) {
        const Patch* const patch = anyOf(model.wires);
        if (!patch) return;
        const auto w = patch - model.wires.data();
        brepOf(part)->deleteChild(VorEntity::VorWIRE, int(w));
        _steps << "wire " << patch->colour << " goes";
        // Copied because the erasing below moves or ends the patch. The index w suits all sharers,
        // as their lists are kept equal.
        const int colour = patch->colour;
        forAllWith(brepOf(part), [&](Part& each) {
            each.shownWires.erase(colour);
            each.wires.erase(each.wires.begin() + w);
        });
    }
    void replaceBrep(VorPart& part, Part& model) {
        if (below(2) || !brepOf(part)) return;
        // The other part keeps the old B-rep if it was shared, so only this model changes.
        // showsFaces stays, because it tells of the file: if a save then leaves the faces without
        // meshes, it needs a fault.
        part.setBrep(newBrep(model).get());
        model.wires.clear(), model.shownWires.clear();
        model.fitsFaces = false;
        _steps << "new B-rep";
    }
    void changeBodies(VorPart& part, Part& model) {
        if (!_hasKernel || model.bodies.empty() || below(2)) return;
        if (below(2)) {
            part.addBody(newBody(model), xt::Checked());
            _steps << "another body";
        } else {
            // Cleared before newBody(), which then counts from 0 again as setBody() needs it.
            model.bodies.clear();
            part.setBody(newBody(model), xt::Checked());
            _steps << "a body in place of the others";
        }
        model.fitsBodies = false;
    }
    void convert(VorPart& part, Part& model) {
        if (!_hasKernel || !model.bodies.empty() || model.faces.empty() || below(2)) return;
        part.convertBrep();
        // The faces move over with colours and areas, and none may remain in the B-rep, or
        // compare() finds other faces. They all belong to body 0.
        model.bodies = std::exchange(model.faces, {});
        // paintBody() finds a face by this index, so the body has to keep the order that the faces
        // had in the B-rep.
        for (std::size_t f = 0; f < model.bodies.size(); ++f) model.bodies[f].face = f;
        // The meshes show the same surfaces as before, so what was known of them now holds for the
        // bodies.
        model.fitsBodies = std::exchange(model.fitsFaces, false);
        model.showsBodies = std::exchange(model.showsFaces, false);
        _steps << "the faces become a body";
    }
    void shareBrep(VorPart& part, Part& model) {
        const std::size_t from = std::size_t(below(int(_parts.size())));
        VorBrep* const brep = brepOf(partAt(from));
        if (below(2) || &_parts[from] == &model || !brep || brep == brepOf(part) || !model.bodies.empty())
            return; // bodies may have been made of the same faces, in the same colours
        part.setBrep(brep);
        // The lists are copied whole, and forAllWith() keeps them equal from here on. Meshes this
        // part already has show its former B-rep, so nothing counts as fitting or shown.
        model.faces = _parts[from].faces, model.wires = _parts[from].wires;
        model.shownWires.clear();
        model.fitsFaces = false;
        _steps << "takes the B-rep of p" << from;
    }
    void deleteMeshes(VorPart& part, Part& model) {
        if (below(2)) return;
        // Goes backwards, so that a deletion doesn't shift the indices still to come.
        for (int level = part.numPolyLODs(); level-- > 0;)
            for (int i = part.numPolyShapes(level); i-- > 0;) {
                VorShape* shape = nullptr;
                part.getPolyShape(shape, level, i);
                if (look(*shape).own.empty()) part.deletePolyShape(level, i);
            }
        // The flags for the file stay: a save without new meshes may now lose those of faces or
        // bodies, but has to say so.
        model.fitsFaces = model.fitsBodies = false;
        model.shownWires.clear();
        _steps << "no meshes";
    }
    void rename(VorPart& part, Part&) {
        // The running number keeps names unique, which matters because compare() finds the faults
        // of a part by its name.
        part.setName(("n" + std::to_string(++_lastId)).c_str());
        _steps << "new name";
    }

    // Saving

    std::string write(VorHierarchy& root, bool brepOnly, const std::string& where) {
        const Ptr<X> exporter = VorEntityFactory::createCADExporter();
        exporter->setExportPath((where.empty() ? _directory : _directory / where).c_str());
        exporter->setExportOption(_format);
        exporter->setExportOption(_version);
        if (brepOnly) exporter->setExportOption(X::VorBREP_ONLY);
        VorEntityList* list = nullptr;
        const int written = exporter->exportJt(&root, list);
        // Takes over the list so that it is released. The loop allows for there being none.
        const Ptr<VorEntityList> faults = list;
        std::ostringstream text;
        for (int i = 0; faults && i < faults->length(); ++i) {
            const auto& fault = *static_cast<VorFault*>((*faults)[i]);
            text << "[" << fault.getContextString() << "] " << fault.getMessage() << "\n";
        }
        // The faults go into the message here. When the export succeeds they are only returned,
        // and compare() decides whether they were due.
        if (!written) fail("wasn't written: " + text.str());
        return text.str();
    }

    void save(VorAssembly& car, bool brepOnly) {
        _steps << " save" << (brepOnly ? " without new meshes" : "") << "\n";
        const std::string faults = write(car, brepOnly, "");
        // Reads all levels, B-reps and meshes, whatever the options of the trip were. The result
        // is apart from the objects in memory, on which change() goes on editing.
        const Ptr<I> importer = VorEntityFactory::createCADImporter();
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
        const Ptr<VorHierarchy> root = importer->import((_directory / "car.jt").c_str());
        if (!root) return fail("can't be read again");
        for (std::size_t p = 0; p < _parts.size(); ++p)
            compare(*static_cast<VorPart*>(static_cast<VorAssembly&>(*root).child(int(p))), _parts[p],
                    brepOnly, faults);
    }

    // What meshes show: the area for each colour, the colours of wires and the numbers of the
    // host's shapes.
    struct Seen {
        std::map<int, double> areas;
        std::set<int> wires, own;
    };
    static Seen look(VorPart& part, int level) {
        Seen seen;
        VorShape* shape = nullptr;
        for (int i = 0; i < part.numPolyShapes(level) && part.getPolyShape(shape, level, i); ++i)
            look(*shape, seen);
        return seen;
    }
    static Seen look(const VorShape& shape) {
        Seen seen;
        look(shape, seen);
        return seen;
    }
    // Sorts by type and height: what isn't a strip set is a wire, a strip from z = 1000 up is the
    // host's, and the rest shows faces or bodies. A colour adds up over strips and shapes, so a
    // face may be split among them.
    static void look(const VorShape& shape, Seen& seen) {
        VorMaterial* material = nullptr;
        shape.getMaterial(material);
        const int colour = colourOf(material);
        for (int s = 0; s < shape.numOfSets(); ++s) {
            float *points = nullptr, *normals = nullptr, *colors = nullptr, *pairs = nullptr;
            int count = 0, unused = 0;
            shape.getInternal(points, count, normals, unused, colors, unused, pairs, unused, s);
            if (!shape.isOfType(VorEntity::VorTRISTRIPSET))
                seen.wires.insert(colour);
            else if (points[2] >= 1000)
                seen.own.insert(int(points[2]) - 1000);
            else
                for (int k = 0; k + 2 < count; ++k) {
                    // Each point from the third on ends a triangle with the two before it, so 4
                    // points make 2 triangles. The winding alternates, but the length of the cross
                    // product doesn't depend on it.
                    const auto at = [&](int v) { return JtVec3d(JtVec3f::from(points + 3 * (k + v))); };
                    seen.areas[colour] += length(cross(at(1) - at(0), at(2) - at(0))) / 2;
                }
            // getInternal() hands out arrays that the caller has to free, for each set anew.
            for (float* array : {points, normals, colors, pairs}) VorEntityFactory::deleteMemory(array);
        }
    }

    void compare(VorPart& part, Part& model, bool brepOnly, const std::string& faults) {
        std::ostringstream name;
        name << part.name();
        const auto wrong = [&](const std::string& what) { fail(name.str() + " " + what + "\n   " + faults); };
        // The quotes and brackets close the name, so that n5 doesn't match a fault of n51. The
        // last text names no part and counts for both.
        const bool hasFault = faults.find("Meshes of part '" + name.str() + "'") != std::string::npos ||
                              faults.find("[" + name.str() + "] The ") != std::string::npos ||
                              faults.find("The same goes for") != std::string::npos;
        const auto faces = facesOf(part);
        // Has to return here, as the loop below uses the index in both lists.
        if (faces.size() != model.faces.size()) return wrong("has other faces");
        for (std::size_t f = 0; f < faces.size(); ++f) {
            VorMaterial* material = nullptr;
            faces[f]->getMaterial(material);
            if (colourOf(material) != model.faces[f].colour)
                wrong("has face " + std::to_string(f) + " in colour " + std::to_string(colourOf(material)));
        }
        const int levels = part.numPolyLODs();
        const bool hasGeometry = !model.faces.empty() || !model.bodies.empty() || !model.wires.empty();
        std::set<int> wiresOfNow;
        for (const Patch& wire : model.wires) wiresOfNow.insert(wire.colour);
        bool shows[2] = {levels > 0, levels > 0};
        std::set<int> wires;
        for (int level = 0; level < levels; ++level) {
            Seen seen = look(part, level);
            const std::string at = " at level " + std::to_string(level);
            const std::vector<Patch>* const kinds[] = {&model.faces, &model.bodies};
            for (int kind = 0; kind < 2; ++kind) {
                int found = 0;
                for (const Patch& patch : *kinds[kind]) {
                    // Taking the colour out leaves in seen.areas only what no current face
                    // accounts for, which is reported after both kinds are done.
                    const auto area = seen.areas.extract(patch.colour);
                    found += !area.empty();
                    // Flat triangles miss some of a curved face: 6 % is allowed at the finest
                    // level and 35 % at coarser ones. An area of 18 may be off by 1.08 or by 6.3.
                    if (!area.empty() &&
                        std::abs(area.mapped() - patch.size) > (level ? 0.35 : 0.06) * patch.size)
                        wrong("shows " + std::to_string(area.mapped()) + " of " + std::to_string(patch.size) +
                              " of colour " + std::to_string(patch.colour) + at);
                }
                // All or nothing: a cylinder with two of its three faces is wrong at once. None at
                // all passes here and is left to judge().
                if (found && found != int(kinds[kind]->size())) wrong("lacks some faces" + at);
                if (level == 0)
                    shows[kind] = found;
                else if (shows[kind] != bool(found))
                    wrong(std::string(kind ? "bodies" : "faces") + " vanish or appear" + at);
            }
            for (const auto& [colour, area] : seen.areas)
                wrong("shows old colour " + std::to_string(colour) + at);
            for (const int wire : seen.wires)
                if (!wiresOfNow.contains(wire)) wrong("shows old wire " + std::to_string(wire) + at);
            // The finest level sets which wires are shown, and the others must agree.
            if (level == 0)
                wires = seen.wires;
            else if (wires != seen.wires)
                wrong("wires vanish or appear" + at);
            // The finest level must hold exactly the host's shapes. A coarser one may hold more,
            // and is checked only if the part has geometry.
            std::set<int> own;
            for (const auto& [number, where] : model.own)
                if (where.contains(level)) own.insert(number);
            // Without geometry, coarser levels are made of the finest.
            if (level ? hasGeometry && !std::ranges::includes(seen.own, own) : own != seen.own)
                wrong("has other shapes of the host's" + at);
        }
        // Two rules for missing meshes. They are wrong, fault or not, if this export had to make
        // them or if fitting ones were in memory. Otherwise they may be missing, but if the last
        // file had them, only with a fault.
        const auto judge = [&](const char* what, bool has, bool isShown, bool& wasShown, bool fits,
                               bool canMesh) {
            const bool isMade = !brepOnly && canMesh;
            if (has && !isShown && (isMade || fits)) wrong(std::string(what) + " have lost their meshes");
            if (has && !isShown && wasShown && !hasFault)
                wrong(std::string(what) + " have lost their meshes without a fault");
            // Writes to the model through the reference, after the checks that need the old value.
            // The next import and save start from it.
            wasShown = isShown;
        };
        // Faces can be meshed without the kernel, bodies can't. With the kernel off, bodies must
        // thus keep their meshes only if those in memory still fit.
        judge("faces", !model.faces.empty(), shows[0], model.showsFaces, model.fitsFaces, true);
        judge("bodies", !model.bodies.empty(), shows[1], model.showsBodies, model.fitsBodies, _hasKernel);
        // An export that makes meshes must show all wires. One that makes none must show those
        // that were there before, unless it reports a fault.
        for (const int wire : wiresOfNow)
            if (!wires.contains(wire) && (!brepOnly || (model.shownWires.contains(wire) && !hasFault)))
                wrong("lacks wire " + std::to_string(wire));
        model.shownWires = wires;
    }

    // Adds to the text, so one save can report several faults. The loops over trips and saves stop
    // once it isn't empty.
    void fail(const std::string& what) { _faults += "  " + what + "\n"; }

    const fs::path _directory;
    std::mt19937 _random;
    std::vector<Part> _parts;
    // Set by change() and valid only until it returns, when the root is released.
    VorAssembly* _car = nullptr;
    X::Options _format{}, _version{};
    bool _hasKernel = false;
    // Both count on through all rounds. _lastId serves wires, the host's shapes and new names
    // alike.
    int _lastColour = 0, _lastId = 0;
    std::ostringstream _steps;
    std::string _faults;
};
