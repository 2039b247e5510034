/*
 * A product is saved over its own files, and before each rename of that save the directory is
 * copied, as though the process had died there. The rename defined below stands in for the C
 * library's and first calls beforeRenaming, which a test sets for the time of one save. The copies
 * are imported afterwards, and the geometry of their parts is compared with what the product held
 * at first. The later tests use the same hook to probe the lock on the directory, or import
 * callbacks to let a save and an import overlap.
 */
#include "Models.h"
#include "Road.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <set>
#include <thread>

// A save in place may be killed at any moment. Whoever opens the product then finds every node, with all that
// it held.

namespace {

// While it is empty, rename goes straight through. The hooks refer to locals of a test, so they
// must be taken out before that test returns.
std::function<void()> beforeRenaming; // it finds the directory as a kill would leave it

} // namespace

extern "C" int rename(const char* from, const char* to) noexcept {
    // RTLD_NEXT finds the definition after this one, the C library's; a plain call by name would
    // come back here without end.
    static const auto real = reinterpret_cast<int (*)(const char*, const char*)>(dlsym(RTLD_NEXT, "rename"));
    // The hook sees the files without this replacement but with those before it. An exception from
    // it ends the program, as the function is noexcept.
    if (beforeRenaming) beforeRenaming();
    return real(from, to);
}

namespace {

/// "car" with "left" (bolt and nut), "right" (pin and cap) and "gear"
struct Product {
    // The children are taken by position, so product() must build them in this order. The
    // references own nothing, and they stay with their nodes when a change moves or renames these.
    explicit Product(VorHierarchy& root)
        : car(static_cast<VorAssembly&>(root)), left(static_cast<VorAssembly&>(*car.child(0))),
          right(static_cast<VorAssembly&>(*car.child(1))), bolt(*left.child(0)), nut(*left.child(1)),
          pin(*right.child(0)), gear(*car.child(2)) {}
    VorAssembly &car, &left, &right;
    VorHierarchy &bolt, &nut, &pin, &gear;
};

void passNamesOn(std::initializer_list<VorHierarchy*> nodes) { // each gets that of the one before it
    std::vector<VorString> names;
    for (VorHierarchy* node : nodes) {
        names.push_back(node->name());
        node->setName(("meanwhile " + std::to_string(names.size())).c_str());
    }
    // The last name comes to the front: bolt, pin, gear turns into gear, bolt, pin, so the bolt is
    // then called gear, the pin bolt and the gear pin.
    std::rotate(names.begin(), names.end() - 1, names.end());
    for (std::size_t i = 0; i < names.size(); ++i) nodes.begin()[i]->setName(names[i]);
}
void move(VorHierarchy& node, VorAssembly& to) {
    // The parent may hold the last reference, so this one keeps the node alive between the two
    // calls.
    const VorEntityPtr<VorHierarchy> alive = &node;
    ASSERT_TRUE(static_cast<VorAssembly*>(node.parent())->removeChild(&node));
    ASSERT_TRUE(to.addChild(&node));
}

// A change must leave the five parts somewhere below the root, and the root its name, since the
// checks open car.jt and look for all five.
constexpr struct {
    const char* name;
    void (*apply)(const Product&);
} changes[] = {
    {"nothing", [](const Product&) {}},
    {"two names", [](const Product& p) { passNamesOn({&p.bolt, &p.nut}); }},
    {"names of assemblies", [](const Product& p) { passNamesOn({&p.left, &p.right}); }},
    {"three names", [](const Product& p) { passNamesOn({&p.bolt, &p.pin, &p.gear}); }},
    {"names of both kinds", [](const Product& p) { passNamesOn({&p.left, &p.gear}); }},
    {"a chain of names",
     [](const Product& p) {
         // The nut becomes bolt, the pin nut and the bolt pin. Then the nut becomes screw, so that
         // in the end no node is called bolt.
         passNamesOn({&p.nut, &p.pin, &p.bolt});
         p.nut.setName("screw");
     }},
    {"the name for another",
     [](const Product& p) {
         p.bolt.setName("screw");
         // This sixth part takes the name that the first one has just given up. It is one reason
         // why isAllThere accepts more parts than it looks for.
         p.left.addChild(models::part("bolt", 9));
     }},
    {"files by the host",
     [](const Product& p) {
         p.bolt.setJtFilename("gear.jt");
         p.gear.setJtFilename("bolt.jt");
     }},
    {"down", [](const Product& p) { move(p.gear, p.right); }},
    {"up", [](const Product& p) { move(p.bolt, p.car); }},
    {"to the left", [](const Product& p) { move(p.pin, p.left); }},
    {"two parts",
     [](const Product& p) {
         move(p.pin, p.left);
         move(p.bolt, p.right);
     }},
    {"what stood above",
     [](const Product& p) {
         // The order matters: right sinks into left and then takes the bolt out of it. The car
         // ends with left, gear and nut, left with right, and right with pin, cap and bolt.
         move(p.right, p.left);
         move(p.bolt, p.right);
         move(p.nut, p.car);
     }},
    {"what an assembly leaves",
     [](const Product& p) {
         // Both are held before their assembly goes, as it may be destroyed on removal and drop
         // its references to them.
         const VorEntityPtr<VorHierarchy> bolt = &p.bolt, nut = &p.nut;
         p.car.removeChild(&p.left);
         p.right.addChild(bolt);
         p.right.addChild(nut);
     }},
};

class KilledSave : public RoadTest, public testing::WithParamInterface<VorCADExporter::Options> {
  protected:
    static VorEntityPtr<VorHierarchy> product() {
        const auto car = models::assembly(
            "car", {models::assembly("left", {models::part("bolt", 1), models::part("nut", 2)}),
                    models::assembly("right", {models::part("pin", 3), models::part("cap", 4)}),
                    models::part("gear", 5)});
        const Product p(*car);
        for (VorHierarchy* node : {&p.bolt, &p.gear, static_cast<VorHierarchy*>(&p.left),
                                   static_cast<VorHierarchy*>(&p.right), static_cast<VorHierarchy*>(&p.car)})
            node->setJtFilename((describe::text(node->name()) + ".jt").c_str());
        return car.get();
    }
    static void addParts(VorHierarchy& node, std::multiset<std::string>& parts) {
        if (node.isOfType(VorEntity::VorPART))
            parts.insert(describe::geometry(static_cast<VorPart&>(node), ""));
        if (!node.isOfType(VorEntity::VorASSEMBLY)) return;
        auto& assembly = static_cast<VorAssembly&>(node);
        for (int i = 0; i < assembly.numChildren(); ++i) addParts(*assembly.child(i), parts);
    }
    std::multiset<std::string> partsIn(const std::string& below) {
        std::multiset<std::string> parts;
        // If the root can't be read, the set stays empty, and the comparison with the five parts
        // fails.
        const auto root = read(below + "/car.jt");
        if (root) addParts(*root, parts);
        EXPECT_EQ(messages, "") << below;
        return parts;
    }
    // Extra parts are allowed, as a moved part may be found in its old and its new place midway
    // through a save. Both sets are sorted, as includes requires, and equal parts are counted one
    // by one.
    bool isAllThere(const std::string& below) { return std::ranges::includes(partsIn(below), all); }

    std::multiset<std::string> all;
};

TEST_P(KilledSave, leavesEveryPartWhereTheProductLeadsTo) {
    exporter->setExportOption(GetParam());
    ASSERT_TRUE(write(product()));
    all = partsIn("out");
    // An empty set is included in whatever is found, so the count makes sure that the later checks
    // look for something.
    ASSERT_EQ(all.size(), 5U);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON})
        for (const auto& edit : changes) {
            SCOPED_TRACE(std::string(edit.name) + (late == I::VorLATE_LOAD_ON ? ", read late" : ""));
            // fs::copy refuses to overwrite a file, so copies from the change before would make
            // the next ones throw.
            fs::remove_all(directory / "killed");
            fs::copy(directory / "out", directory / "next", fs::copy_options::recursive);
            importer->setLateLoadOption(late);
            const auto car = read("next/car.jt");
            edit.apply(Product(*car));
            int kills = 0;
            // With three renames the copies are killed/0 to killed/2, taken before the first,
            // second and third. The state after the last one is "next" itself, which is checked
            // below.
            beforeRenaming = [&] {
                fs::create_directories(directory / "killed");
                fs::copy(directory / "next", directory / "killed" / std::to_string(kills++),
                         fs::copy_options::recursive);
            };
            // The result is kept so that the hook is gone before an ASSERT can leave the test.
            const int isWritten = write(car, "next");
            beforeRenaming = nullptr;
            ASSERT_TRUE(isWritten) << messages;
            importer->setLateLoadOption(I::VorLATE_LOAD_OFF);
            ASSERT_GT(kills, 0);
            for (int i = 0; i < kills; ++i)
                EXPECT_TRUE(isAllThere("killed/" + std::to_string(i))) << "kill " << i;
            EXPECT_TRUE(isAllThere("next"));

            const Files first = files("next");
            ASSERT_TRUE(write(car, "next"));
            EXPECT_EQ(files("next"), first) << "files keep their names";
            fs::remove_all(directory / "next");
        }
}

// Some formats have a copy of it in each file that places it.
TEST_P(KilledSave, leavesOneOfAPartWithSeveralPlaces) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // copies need the date to be one part again
    const auto car = product();
    const Product p(*car);
    p.right.addChild(models::placed(static_cast<VorPart*>(&p.bolt), 1, 2, 3));
    exporter->setExportOption(X::VorQX_SHATTER);
    ASSERT_TRUE(write(car));
    all = partsIn("out");
    ASSERT_EQ(all.size(), 5U);
    exporter->setExportOption(GetParam());
    const auto again = read("out/car.jt");
    int kills = 0;
    beforeRenaming = [&] {
        fs::create_directories(directory / "killed");
        fs::copy(directory / "out", directory / "killed" / std::to_string(kills++),
                 fs::copy_options::recursive);
    };
    const int isWritten = write(again);
    beforeRenaming = nullptr;
    ASSERT_TRUE(isWritten) << messages;
    ASSERT_GT(kills, 0);
    // The sets must be equal here: nothing was moved or added since they were read, so a copy must
    // not show a part twice either.
    for (int i = 0; i < kills; ++i) EXPECT_EQ(partsIn("killed/" + std::to_string(i)), all) << "kill " << i;
    EXPECT_EQ(partsIn("out"), all);
}

INSTANTIATE_TEST_SUITE_P(Formats, KilledSave,
                         testing::Values(VorCADExporter::VorPER_PART, VorCADExporter::VorQX_SHATTER,
                                         VorCADExporter::VorFULL_SHATTER, VorCADExporter::VorMONOLITHIC,
                                         VorCADExporter::VorCUSTOM));

using SaveInPlace = RoadTest;

TEST_F(SaveInPlace, hasTheDirectoryForItselfWhileItReplacesFiles) {
    ASSERT_TRUE(write(models::car()));
    const auto car = read("out/car.jt");
    const int out = ::open((directory / "out").c_str(), O_RDONLY | O_DIRECTORY);
    bool isFree = false;
    // A lock by flock belongs to the opened file and not to the process, so this descriptor
    // competes with the exporter's even in here. One success at any rename sets isFree for good.
    beforeRenaming = [&] { isFree |= ::flock(out, LOCK_EX | LOCK_NB) == 0; };
    EXPECT_TRUE(write(car));
    beforeRenaming = nullptr;
    EXPECT_FALSE(isFree);
    EXPECT_EQ(::flock(out, LOCK_EX | LOCK_NB), 0);
    ::close(out);
}

// The import has read one assembly when a part moves there from the next. It may have read all before the
// save comes to the file of the root.
TEST_F(SaveInPlace, isNamedByAnImportThatItOvertakes) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // The callback is a plain function pointer and can't capture, so what it needs is static and
    // set anew by the test.
    static fs::path next, out;
    static std::chrono::milliseconds pause;
    static std::thread save;
    next = directory / "next", out = directory / "out";
    for (const int wait : {0, 300}) {
        SCOPED_TRACE(wait);
        const auto pin = models::part("pin");
        const auto left = models::assembly("left", {models::part("body")}),
                   right = models::assembly("right", {models::part("wheel"), pin}),
                   car = models::assembly("car", {left, right});
        ASSERT_TRUE(write(car));
        importer->setPostActionImportCallback(nullptr);
        ASSERT_TRUE(read("out/car.jt"));
        EXPECT_EQ(codes, Codes()) << messages;
        // In memory the pin goes from right to left, and "next" gets that state. An import that
        // has the old left and then reads the new right meets the pin in neither.
        ASSERT_TRUE(right->removeChild(pin.get()) && left->addChild(pin));
        ASSERT_TRUE(write(car, "next"));

        pause = std::chrono::milliseconds(wait);
        importer->setPostActionImportCallback([](VorHierarchy* node, int, VorClientData*) {
            if (describe::text(node->name()) != "left") return 1;
            // Once left has been read, the callback plays the save: it takes the lock and replaces
            // the files except that of the root, which it leaves to the thread.
            const int folder = ::open(out.c_str(), O_RDONLY | O_DIRECTORY);
            EXPECT_EQ(::flock(folder, LOCK_EX), 0);
            for (const auto& file : fs::directory_iterator(next))
                if (file.path().filename() != "car.jt") fs::rename(file, out / file.path().filename());
            // The thread takes over the descriptor. Closing it releases the lock, so this comes
            // after car.jt is in place.
            save = std::thread([folder] {
                std::this_thread::sleep_for(pause);
                fs::rename(next / "car.jt", out / "car.jt");
                ::close(folder);
            });
            return 1;
        });
        const auto found = read("out/car.jt");
        // Assigning to a std::thread that is still joinable ends the program, so the join comes
        // before the next round and before an ASSERT can leave.
        save.join();
        ASSERT_TRUE(found);
        EXPECT_EQ(describe::node(*found).find("pin"), std::string::npos);
        EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT});
        EXPECT_NE(messages.find("car.jt' has been written anew"), std::string::npos) << messages;
    }
}

TEST_F(SaveInPlace, mayBeMadeByACallbackOfTheImport) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::assembly("left", {models::part("body")})})));
    static X* saving;
    saving = exporter.get();
    importer->setPostActionImportCallback([](VorHierarchy* node, int level, VorClientData*) {
        // Nodes below the root are passed over, so the import makes one save, that of the whole
        // product.
        if (level) return 1;
        VorEntityList* faults = nullptr;
        EXPECT_TRUE(saving->exportJt(node, faults));
        const VorEntityPtr<VorEntityList> held = faults;
        return 1;
    });
    ASSERT_TRUE(read("out/car.jt"));
    EXPECT_EQ(codes, Codes()) << messages;
}

TEST_F(SaveInPlace, isRefusedWhileTheNodeIsBeingRead) {
    static X* saving;
    static int wholeNodes;
    saving = exporter.get();
    static const auto saveNode = [](VorHierarchy& node) {
        VorEntityList* faults = nullptr;
        const int saved = saving->exportJt(&node, faults);
        const VorEntityPtr<VorEntityList> held = faults;
        EXPECT_TRUE(saved || faults->length());
        return saved;
    };
    const auto before = [](VorHierarchy* node, int, VorClientData*) {
        EXPECT_FALSE(!node->isOfType(VorEntity::VorINSTANCE) && saveNode(*node));
        return 1;
    };
    const auto after = [](VorHierarchy* node, int, VorClientData*) {
        // When a node is done, its parent isn't yet, so the parent is refused while the node
        // itself is saved, unless it is an instance. The root has no parent, and the && then skips
        // that save.
        EXPECT_FALSE(node->parent() && saveNode(*node->parent()));
        if (!node->isOfType(VorEntity::VorINSTANCE)) wholeNodes += saveNode(*node);
        return 1;
    };
    for (const auto layout : {X::VorMONOLITHIC, X::VorPER_PART, X::VorFULL_SHATTER}) {
        SCOPED_TRACE(layout);
        exporter->setExportOption(layout);
        ASSERT_TRUE(write(models::car()));
        const std::string car = describe::node(*read("out/car.jt"));
        wholeNodes = 0;
        importer->setPreActionImportCallback(before);
        importer->setPostActionImportCallback(after);
        EXPECT_EQ(describe::node(*read("out/car.jt")), car);
        importer->setPreActionImportCallback(nullptr);
        importer->setPostActionImportCallback(nullptr);
        EXPECT_EQ(wholeNodes, 4);
        // Read without callbacks, the files must still hold the same product after the saves made
        // during the import.
        EXPECT_EQ(describe::node(*read("out/car.jt")), car);
    }
}

} // namespace
