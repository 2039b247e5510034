/*
 * Loads one car model in many ways, makes a small edit, saves it in many ways and compares a text
 * description of the result with that of the same edit made on the fully read model. The fixture
 * writes the source files once, and each combination starts from a fresh copy of them in "out". A
 * save that fails passes too, provided the old files are still the same byte for byte. restart()
 * stands between the steps, so what gets described was read from files after it.
 */
#include "Restart.h"
#include "WholeModel.h"

// A host that has only part of a model in memory: it opens the top, looks at some of it, changes a little and
// saves. Whatever it didn't touch is there afterwards, or the export says so and leaves every old file.

namespace {

using F = VorEntityFactory;
using X = VorCADExporter;
using I = VorCADImporter;

/// The part or assembly of that name below an assembly; null when its file was not read.
VorHierarchy* find(VorHierarchy& node, const std::string& name) {
    // The node itself is tried first, so the root can be found too. The search goes depth first
    // and the first match wins.
    if (describe::text(node.name()) == name) return &node;
    if (!node.isOfType(VorEntity::VorASSEMBLY)) return nullptr;
    auto& assembly = static_cast<VorAssembly&>(node);
    // Instances are passed over, so a name that only an instance bears gives null.
    for (int i = 0; i < assembly.numChildren(); ++i)
        if (!assembly.child(i)->isOfType(VorEntity::VorINSTANCE))
            if (VorHierarchy* found = find(*assembly.child(i), name)) return found;
    return nullptr;
}
// The name must be there and belong to a part, for find's result is dereferenced unchecked. trip
// looks for edit.node before it calls make, so an edit that uses a part has to give its name there
// as well.
VorPart& part(VorHierarchy& root, const char* name) { return static_cast<VorPart&>(*find(root, name)); }

// One change to a model. The name is also the key under which expected() keeps the result, so two
// edits must not share one.
struct Edit {
    const char* name;
    void (*make)(VorHierarchy& root);
    const char* node = nullptr;    // that must be there
    bool changesStructure = false; // an update sees nothing else
};
const Edit edits[] = {
    {"nothing", [](VorHierarchy&) {}, nullptr, true},
    {"rename", [](VorHierarchy& root) { part(root, "plate").setName("sheet"); }, "plate", true},
    {"note", [](VorHierarchy& root) { F::createPMI(VorEntity::VorPMINOTE, &part(root, "block")); }, "block"},
    {"shape", [](VorHierarchy& root) { part(root, "pipes").addPolyShape(models::square(9), 0); }, "pipes"},
    {"paint",
     [](VorHierarchy& root) {
         part(root, "pin").setMaterial(models::material(0.875f, VorAttrib::VorSHARED));
     },
     "pin"},
    {"property", [](VorHierarchy& root) { part(root, "light").addProp(F::createProperty("Checked", "yes")); },
     "light"},
    {"filter",
     [](VorHierarchy& root) {
         VorLayerManager& manager = *F::getLayerManager();
         manager.createLayerFilter(find(root, "plate"), "mine")->add(manager.createLayer(33));
     },
     "plate"},
    {"units", [](VorHierarchy& root) { part(root, "pipes").setUnits(VorINCHES); }, "pipes"},
    {"place",
     [](VorHierarchy& root) {
         const VorEntityPtr<VorTransform> there = F::createTransform();
         there->translate(0.0, 0.0, 7.0);
         part(root, "plate").setTransform(there);
     },
     "plate"},
    {"remove", [](VorHierarchy& root) { static_cast<VorAssembly&>(root).removeChild(find(root, "body")); },
     "body", true},
    {"add", [](VorHierarchy& root) { static_cast<VorAssembly&>(root).addChild(models::part("new", 4)); },
     nullptr, true},
    {"namesake",
     [](VorHierarchy& root) { static_cast<VorAssembly&>(root).addChild(models::part("plate", 5)); }, "plate",
     true},
    {"move",
     [](VorHierarchy& root) {
         // The pointer holds the pin while it has no parent, between leaving the old one and
         // joining the root.
         const VorEntityPtr<VorHierarchy> pin = find(root, "pin");
         static_cast<VorAssembly*>(pin->parent())->removeChild(pin);
         static_cast<VorAssembly&>(root).addChild(pin);
     },
     "pin", true},
};

// One way to get the model into memory: choose sets importer options before the load, and how says
// where the bytes come from or what happens to the files around it.
struct WayIn {
    const char* name;
    void (*choose)(VorCADImporter& importer) = [](VorCADImporter&) {};
    // beforeRestart restarts between load and edit. withoutPipes deletes pipes.jt before the load,
    // and withBadPipes puts plain text in its place.
    enum { fromFile, fromBuffer, fromItsDirectory, beforeRestart, withoutPipes, withBadPipes } how = fromFile;
    // The options make the importer skip content. trip then accepts a difference if the save went
    // elsewhere or its messages say that something was left out.
    bool leavesOut = false;
};
const WayIn waysIn[] = {
    {"whole"},
    {"late", [](VorCADImporter& importer) { importer.setLateLoadOption(I::VorLATE_LOAD_ON); }},
    {"first", [](VorCADImporter& importer) { importer.setFileImportOption(I::VorLOAD_FIRST); }},
    {"firstByItsName", [](VorCADImporter& importer) { importer.setFileImportOption(I::VorLOAD_FIRST); },
     WayIn::fromItsDirectory},
    {"buffer", [](VorCADImporter&) {}, WayIn::fromBuffer},
    {"restarted", [](VorCADImporter&) {}, WayIn::beforeRestart},
    {"lateRestarted", [](VorCADImporter& importer) { importer.setLateLoadOption(I::VorLATE_LOAD_ON); },
     WayIn::beforeRestart},
    {"gone", [](VorCADImporter&) {}, WayIn::withoutPipes},
    {"damaged", [](VorCADImporter&) {}, WayIn::withBadPipes},
    {"highest", [](VorCADImporter& importer) { importer.setShapeLoadOption(I::VorHIGH_LOD, 0); },
     WayIn::fromFile, true},
    {"noPMI", [](VorCADImporter& importer) { importer.setPMILoadOption(I::VorNONE); }, WayIn::fromFile, true},
    {"noFeatures", [](VorCADImporter& importer) { importer.setFeatureLoadOption(I::VorFEATURE_OFF); },
     WayIn::fromFile, true},
    {"noProperties",
     [](VorCADImporter& importer) {
         importer.setPropertiesCB([](VorProperty*, VorHierarchy*) { return 0; });
     },
     WayIn::fromFile, true},
    {"noGeometry", [](VorCADImporter& importer) { importer.setBrepLoadOption(I::VorNO_GEOM); },
     WayIn::fromFile, true},
};

// One way to save. With "out" the export writes over the files the model came from; with
// "elsewhere" those stay beside it.
struct WayOut {
    const char* name;
    X::Options format; // none for a buffer
    const char* directory = "out";
    X::Options mode = X::VorALL;
    std::vector<X::Options> types = {X::VorASSEMBLY_AND_PARTS}; // one export each
};
const WayOut waysOut[] = {
    {"perPart", X::VorPER_PART},
    {"perAssembly", X::VorQX_SHATTER},
    {"perNode", X::VorFULL_SHATTER},
    {"oneFile", X::VorMONOLITHIC},
    {"named", X::VorCUSTOM},
    {"update", X::VorPER_PART, "out", X::VorUPDATE},
    {"partsFirst", X::VorPER_PART, "out", X::VorALL, {X::VorPARTS_ONLY, X::VorASSEMBLY_ONLY}},
    {"assembliesFirst", X::VorFULL_SHATTER, "out", X::VorALL, {X::VorASSEMBLY_ONLY, X::VorPARTS_ONLY}},
    {"perPartElsewhere", X::VorPER_PART, "elsewhere"},
    {"oneFileElsewhere", X::VorMONOLITHIC, "elsewhere"},
    {"namedElsewhere", X::VorCUSTOM, "elsewhere"},
    {"buffer", X::VorNULL_OPTION, "elsewhere"},
};

class PartOfAModel : public RestartTest, public testing::WithParamInterface<VorCADExporter::Options> {
  protected:
    PartOfAModel() {
        // A virtual call made while the base is constructed can't reach the override of start()
        // below; from here on it can.
        restart();
        EXPECT_TRUE(write(whole::model(), "first"));
        // Once more: shapes that an export makes are the same from then on.
        restart();
        EXPECT_TRUE(write(read("first/car.jt"), "original"));
    }

    // The base goes first, and the format under test is set on top of what it did. So "first" and
    // "original" are laid out in that format.
    void start() override {
        RestartTest::start();
        exporter->setExportOption(GetParam());
    }
    // A file that can't be read gives "nothing", which then shows up as a plain difference in the
    // comparison.
    std::string describeFile(const std::string& file) {
        restart();
        const auto root = read(file);
        return root ? whole::describe(*root) : "nothing";
    }
    /// The model after an edit of all of it
    const std::string& expected(const Edit& edit) {
        // An empty text means not yet made. References into a std::map stay valid when others are
        // added, so the result may be handed out by reference.
        std::string& text = _expected[edit.name];
        if (!text.empty()) return text;
        restart();
        const auto root = read("original/car.jt");
        edit.make(*root);
        // One file, whatever the format under test, so that the wanted text doesn't hang on how a
        // model is split up.
        exporter->setExportOption(X::VorMONOLITHIC);
        EXPECT_TRUE(write(root, "edited"));
        return text = describeFile("edited/car.jt");
    }
    // Searches all directories below "out", since the format decides where a part's file lies. The
    // path is empty if there is no such file.
    fs::path pipes() const {
        for (const auto& entry : fs::recursive_directory_iterator(directory / "out"))
            if (entry.path().filename() == "pipes.jt") return entry.path();
        return {};
    }
    VorEntityPtr<VorHierarchy> load(const WayIn& in) {
        in.choose(*importer);
        if (in.how == WayIn::fromItsDirectory) {
            // The file is opened by its bare name, so the working directory must be "out" during
            // the import. It is put back afterwards, as it belongs to the whole process.
            const fs::path before = fs::current_path();
            fs::current_path(directory / "out");
            const VorEntityPtr<VorHierarchy> root = importer->import("car.jt");
            fs::current_path(before);
            return root;
        }
        if (in.how != WayIn::fromBuffer) return read("out/car.jt");
        std::string bytes = contents(directory / "out/car.jt");
        VorEntityPtr<VorHierarchy> root =
            importer->import(reinterpret_cast<unsigned char*>(bytes.data()), int(bytes.size()));
        // Bytes carry no file name, so the root is given one, without a directory.
        root->setJtFilename("car.jt");
        return root;
    }
    int save(VorHierarchy* root, const WayOut& out) {
        exporter->setExportOption(out.mode);
        if (out.format != X::VorNULL_OPTION) {
            exporter->setExportOption(out.format);
            // Gathers the messages of all exports, as trip searches them as one text.
            std::string said;
            bool written = true;
            for (X::Options type : out.types) {
                exporter->setExportOption(type);
                // Once an export has failed, && keeps the remaining types from being tried.
                written = written && write(root, out.directory);
                said += messages;
            }
            messages = said;
            return written;
        }
        unsigned char* bytes = nullptr;
        int length = 0;
        const int written = exporter->exportJt(root, bytes, length);
        fs::create_directories(directory / out.directory);
        // The stream is a temporary, so the file is closed and complete at the end of this
        // statement. After a failure it is empty.
        std::ofstream(directory / out.directory / "car.jt", std::ios::binary)
            .write(reinterpret_cast<char*>(bytes), written ? length : 0);
        F::deleteMemory(bytes);
        return written;
    }
    void trip(const WayIn& in, const Edit& edit, const WayOut& out);

  private:
    std::map<std::string, std::string> _expected;
};

// Takes one combination from fresh files to the comparison. ASSERT_TRUE leaves only this method,
// so the other combinations still run.
void PartOfAModel::trip(const WayIn& in, const Edit& edit, const WayOut& out) {
    for (const char* old : {"out", "elsewhere"}) fs::remove_all(directory / old);
    fs::copy(directory / "original", directory / "out", fs::copy_options::recursive);
    const bool lacksPipes = in.how == WayIn::withoutPipes || in.how == WayIn::withBadPipes;
    if (lacksPipes) {
        const fs::path file = pipes();
        if (file.empty()) return; // all lies in one file
        fs::remove(file);
        if (in.how == WayIn::withBadPipes) std::ofstream(file) << "no JT file";
    }
    // Taken after pipes.jt was removed or spoilt, so a failed save must leave just that state.
    const Files old = files();
    const std::string bad = lacksPipes ? contents(pipes()) : "";
    restart();
    VorEntityPtr<VorHierarchy> root = load(in);
    ASSERT_TRUE(root);
    if (in.how == WayIn::beforeRestart) restart();
    // Some ways in read only part of the model. Without its node the edit can't be made and there
    // is nothing to compare.
    if (edit.node && !find(*root, edit.node)) return;
    edit.make(*root);
    const bool written = save(root, out);
    // Copied now, before the restarts and exports below.
    const std::string said = messages;
    root.reset();

    const bool isLost = said.find("can't be had any more") != std::string::npos;
    // The files still lie in "out" after a restart, so no content may be reported as lost.
    EXPECT_FALSE(in.how == WayIn::beforeRestart && isLost);
    if (!written) {
        // A file that is gone counts as changed, because looking it up gives empty bytes. New
        // files are not looked at.
        Files now = files();
        for (const auto& [name, bytes] : old) EXPECT_TRUE(now[name] == bytes) << name << " has changed";
        EXPECT_TRUE(out.format == X::VorNULL_OPTION || !said.empty());
        return;
    }
    if (in.leavesOut && (out.directory != std::string("out") || said.find("left out") != std::string::npos))
        return;
    if (lacksPipes) { // they are found again
        if (edit.node && edit.node == std::string("pipes")) return;
        // The spoilt file has to go first, or skip_existing would keep it. Files that the save has
        // written stay as they are.
        if (!pipes().empty() && contents(pipes()) == bad) fs::remove(pipes());
        fs::copy(directory / "original", directory / "out",
                 fs::copy_options::recursive | fs::copy_options::skip_existing);
    }
    const std::string now = describeFile(out.directory + std::string("/car.jt")), &wanted = expected(edit);
    if (now == wanted) return;
    // Both texts are equal up to the first mismatch, so one offset fits both. For "a\nbd" against
    // "a\nbc" they part at 3, the line break is at 1, and both are shown from 2: "bd" and "bc". On
    // the first line rfind gives npos, and adding 1 makes that 0.
    const auto at = std::size_t(std::ranges::mismatch(now, wanted).in1 - now.begin());
    const std::size_t line = now.rfind('\n', at) + 1;
    ADD_FAILURE() << "wanted " << wanted.substr(line, 200) << "\nbut have " << now.substr(line, 200) << "\n"
                  << said;
}

// Each way in meets each way out; the edits take turns.
TEST_P(PartOfAModel, LosesNothingInASave) {
    // Starts at the format's number, so different formats can pair the same ways with different
    // edits.
    std::size_t turn = std::size_t(GetParam());
    for (const WayIn& in : waysIn)
        for (const WayOut& out : waysOut) {
            const bool isUpdate = out.mode == X::VorUPDATE;
            // An update moves on to the next edit that changes the structure. If its turn falls on
            // "note" (2), it takes "remove" (9), and the next way out gets "add" (10).
            do ++turn;
            while (isUpdate && !edits[turn % std::size(edits)].changesStructure);
            const Edit& edit = edits[turn % std::size(edits)];
            SCOPED_TRACE(std::string(in.name) + ", " + edit.name + ", " + out.name);
            trip(in, edit, out);
        }
}

INSTANTIATE_TEST_SUITE_P(Formats, PartOfAModel,
                         testing::Values(VorCADExporter::VorPER_PART, VorCADExporter::VorFULL_SHATTER,
                                         VorCADExporter::VorMONOLITHIC),
                         [](const auto& info) { return "format" + std::to_string(info.param); });

} // namespace
