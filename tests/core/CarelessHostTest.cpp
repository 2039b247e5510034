/*
 * Uses the library the way a careless program would: null for arrays, huge numbers, calls after
 * shutdown, damaged files. Such calls are expected to be refused through their return value and to
 * leave files and objects as they were. Other tests count references, look into the journal of
 * calls and compare the number of threads. Starting and ending the library, like the global
 * locale, concerns the whole process, so a test that changes one of them has to put it back.
 */
#include <Library.h>
#include <roads/Models.h>
#include <roads/Road.h>

#include <quill/tarn/base/threads/Parallel.h>

#include <climits>
#include <locale>
#include <thread>

namespace {

using CarelessHost = RoadTest;
using F = VorEntityFactory;

TEST_F(CarelessHost, NullForAnArrayIsRefused) {
    const auto texture = models::texture();
    const auto square = models::square();
    VorVertexPool* pool = nullptr;
    square->getVertexPool(pool);
    VorShape::Binding n{}, c{};
    VorVertexPool::Binding pn{}, pc{};
    float *verts = nullptr, *norms = nullptr, *colors = nullptr;
    int nv = 0, nn = 0, nc = 0;
    EXPECT_FALSE(texture->setBlendColor(nullptr));
    EXPECT_FALSE(texture->getBlendColor(nullptr));
    EXPECT_FALSE(texture->getBorderColor(nullptr));
    // The temporary pointer holds the point for the length of the call and then lets it go.
    EXPECT_FALSE(VorEntityPtr<VorPoint>(F::createPoint(1, 2, 3))->get(nullptr));
    EXPECT_FALSE(square->getBindings(n, c, nullptr));
    EXPECT_FALSE(pool->getBindings(pn, pc, nullptr));
    EXPECT_FALSE(square->getInternal(verts, nv, norms, nn, colors, nc, nullptr, nullptr, 0));
    EXPECT_FALSE(pool->getInternals(verts, nv, norms, nn, colors, nc, nullptr, nullptr));

    const double from[] = {0, 0}, to[] = {3, 4};
    double point[2] = {};
    EXPECT_FALSE(F::createAdvPrimLine(from, nullptr));
    EXPECT_FALSE(F::createAdvPrimCircle(nullptr, to, 1));
    const VorEntityPtr<VorAdvPrimLine> line = F::createAdvPrimLine(from, to);
    EXPECT_FALSE(line->setEndPt(nullptr));
    EXPECT_FALSE(line->getInternals(nullptr, nullptr));
    // The call fails because of the null, yet still fills the array it did get with the end point
    // (3, 4).
    EXPECT_FALSE(line->getEndPoints(nullptr, point)); // the other one is there all the same
    EXPECT_EQ(point[1], 4);
}

TEST_F(CarelessHost, ReadsAndWritesNothingAfterTheLastFini) {
    const auto car = models::car();
    F::getLayerManager()->createLayer(7)->add(car);
    ASSERT_EQ(write(car), 1);
    // Has to be set before the file is read, so that the shapes are fetched only when someone asks
    // for them.
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    // Without F::fini() in between, the numPolyShapes call below would load the shape; here it has
    // to answer -1 and keep the request open.
    const auto late = read("out/car.jt");
    const auto before = files("out");
    F::fini();
    EXPECT_EQ(write(car), 0); // the layers have gone with their manager
    EXPECT_EQ(files("out"), before);
    EXPECT_FALSE(importer->import((directory / "out/car.jt").c_str()));
    auto& body = static_cast<VorPart&>(*static_cast<VorAssembly&>(*late).child(2));
    EXPECT_EQ(body.numPolyShapes(0), -1);
    // Brings the library back for the second try at the late shape and for the tests that follow.
    F::init();
    EXPECT_EQ(body.numPolyShapes(0), 1); // it was still to be had
}

TEST_F(CarelessHost, HugeNumbersSizeNothing) {
    const auto part = models::part("bolt");
    EXPECT_FALSE(part->addPolyShape(models::square(), INT_MAX));
    EXPECT_FALSE(part->addPrimShape(VorEntityPtr<VorBoxSet>(F::createBoxSet()), INT_MAX));
    EXPECT_FALSE(exporter->setNumLOD(INT_MAX));
    // The list is still created, but empty, whatever number it was asked for.
    EXPECT_EQ(VorEntityPtr<VorEntityList>(F::createEntityList(INT_MAX))->length(), 0);
}

TEST_F(CarelessHost, ADescriptionCantAskForMorePixelsThanItWasGiven) {
    const auto small = models::texture(), other = models::texture();
    const VorEntityPtr<VorTexImageDescription> image = F::createTexImageDescription();
    ASSERT_TRUE(small->getImageData(image));
    EXPECT_TRUE(other->setImageData(image));
    // The description now claims 4096 * 4096 = 16777216 pixels but still holds those of the small
    // texture. Copying by the claimed size would read past their end.
    image->setImageDimensions(2, 4096, 4096, 1);
    EXPECT_FALSE(other->setImageData(image));
}

TEST_F(CarelessHost, AListMayOutliveMembersThatAreNotCounted) {
    VorEntityPtr<VorAssembly> car = models::car();
    VorLayerManager* manager = F::getLayerManager();
    const VorEntityPtr<VorEntityList> list = F::createEntityList(0), copy = F::createEntityList(0);
    const auto bolt = models::part("bolt");
    list->append(bolt);
    list->append(manager->createLayerFilter(car, "outside"));
    // Pushes the filter to place 2, which leaves bolt at places 0 and 1.
    list->insert(1, bolt);
    car.reset(); // and its filter with it
    copy->append(*list);
    // One reference is held by the variable, two by list and two by copy.
    EXPECT_EQ(bolt->refCount(), 5);
    // Overwrites the filter that no longer exists, so the list must not touch the old member. The
    // count goes to 6, remove takes two, and clear takes two more.
    list->replace(2, bolt);
    list->remove(0, 2);
    copy->clear();
    EXPECT_EQ(bolt->refCount(), 2);
}

TEST_F(CarelessHost, HolesMoveWithTheirPolygon) {
    const VorEntityPtr<VorPolygonSet> plate = F::createPolygonSet();
    float outline[] = {0, 0, 0, 9, 0, 0, 9, 9, 0, 0, 9, 0}, hole[] = {1, 1, 0, 1, 2, 0, 2, 1, 0};
    plate->addPrim(outline, 4);
    ASSERT_TRUE(plate->addHole(0, hole, 3, nullptr, 0, nullptr, 0, nullptr, 0));
    const VorEntityPtr<VorTransform> shift = F::createTransform();
    shift->translate(100.0, 0.0, 0.0);
    plate->applyTransform(shift);
    float *verts = nullptr, *none = nullptr;
    int count = 0, zero = 0;
    ASSERT_TRUE(plate->getHoleInternal(0, 0, verts, count, none, zero, none, zero, none, zero));
    // The first corner of the hole was at x = 1 and moves by 100 with the outline around it.
    EXPECT_EQ(verts[0], 101);
    // The corners were handed out as a copy that belongs to the caller.
    F::deleteMemory(verts);
}

TEST_F(CarelessHost, ConfigurationFilesThatAreNoneAreRefused) {
    const auto path = directory / "settings.txt";
    const VorEntityPtr<VorConfig> config = F::createConfig();
    ASSERT_TRUE(config->save(path.c_str(), 0));
    const std::string good = files("")["settings.txt"];
    // In turn: the file as saved; a byte order mark directly before the version line; no version
    // line; zero bytes at the end; and a last string without its closing quote.
    const std::pair<std::string, int> cases[] = {
        {good, 1},
        {"\xEF\xBB\xBF" + good.substr(good.find("version")), 1},
        {good.substr(good.find('\n', good.find("version"))), 0},
        {good + std::string(3, '\0'), 0},
        {good.substr(0, good.rfind('"')), 0},
    };
    for (const auto& [text, answer] : cases) {
        std::ofstream(path, std::ios::binary) << text;
        EXPECT_EQ(config->load(path.c_str()), answer) << text.substr(0, 60);
    }
}

class CarelessHostsJournal : public testing::Test {
  protected:
    // Puts each digit into a group of its own, so a number printed with this locale comes out as
    // 1,2 instead of 12.
    struct Grouped : std::numpunct<char> {
        std::string do_grouping() const override { return "\1"; }
    };
    template <class Calls> std::string journalWithGroupedDigits(Calls calls) {
        // The new locale owns the facet and deletes it. Streams made from here on take the global
        // locale, so the old one has to come back before other tests run.
        const std::locale before = std::locale::global(std::locale(std::locale::classic(), new Grouped));
        const std::string text = journalOf(calls);
        std::locale::global(before);
        return text;
    }
};

TEST_F(CarelessHostsJournal, HoldsOnlyItsCallsWithPlainNumbersAndNoBytesPastABuffer) {
    const std::string text = journalWithGroupedDigits([] {
        VorPart* bolt = F::createPart("bolt", 1);
        // Each material replaces the one before. The library lets go of the old ones itself, and
        // that must not show up in the journal.
        for (int i = 0; i < 10; ++i) bolt->setMaterial(F::createMaterial());
        bolt->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "item");
        VorCADImporter* importer = F::createCADImporter();
        unsigned char bytes[] = "insideOUTSIDE";
        // The length ends the data after "inside"; the journal may not copy the bytes behind it.
        importer->import(bytes, 6);
        F::journalComment("end");
        for (VorRefCounted* made : std::initializer_list<VorRefCounted*>{bolt, importer})
            made->ref(), made->unref();
    });
    // One part, ten materials and the importer make twelve objects, and the grouping must not
    // split the 12.
    EXPECT_NE(text.find("id=\"id12\""), std::string::npos);
    EXPECT_NE(text.find("\"inside\""), std::string::npos);
    // The first unref in the journal has to be one of the host's own, which are called after the
    // comment "end".
    EXPECT_GT(text.find("name=\"unref\""), text.find("\"end\""));
}

// Runs without a fixture, because init and fini must both fall between the two counts. Each entry
// in /proc/self/task is one thread of this process.
TEST(LastFini, LeavesNoThreadBehind) {
    const auto threads = [] { return std::distance(fs::directory_iterator("/proc/self/task"), {}); };
    std::thread([] {}).join(); // a sanitizer starts one of its own with the first
    const auto before = threads();
    F::init();
    Jt::parallel(64, 8, [](std::size_t) {});
    F::fini();
    // Waits at most 200 times 5 ms, one second in all, and stops as soon as the count is down.
    for (int tries = 0; tries < 200 && threads() > before; ++tries) // the system lists them a little longer
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_LE(threads(), before);
}

} // namespace
