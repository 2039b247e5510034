/*
 * Checks what host callbacks may do while models are written and read: the order and the counts
 * they get, exceptions, nested exports, and dropping the last reference to the running object.
 * Callbacks are lambdas without captures, so what they hear or need goes through static variables.
 * Callbacks set on the exporter object go with it, but those set on the exporter or importer class
 * outlive a test and are set back to null by the tests that use them. Several tests also settle
 * who owns exporters, parts and fault lists whose reference count is zero.
 */
#include <roads/Models.h>
#include <roads/Road.h>

namespace {

// The base for tests whose callbacks write down what they hear. The text is static because lambdas
// without captures cannot reach the fixture object.
class CallbackTest : public RoadTest {
  protected:
    static inline std::string heard;
    // Works for hierarchy nodes only, since the cast is not checked.
    static std::string nameOf(VorEntity* node) {
        return describe::text(static_cast<VorHierarchy*>(node)->name());
    }

    // The text outlives a single test, so each one has to start by emptying it.
    CallbackTest() { heard.clear(); }
    const VorEntityPtr<VorAssembly> car = models::car();
};

TEST_F(CallbackTest, ComeInOrder) {
    exporter->setPartExportPreCallback([](X*, VorPart* part, int done, int total) {
        heard += "before " + nameOf(part) + " " + std::to_string(done) + "/" + std::to_string(total) + "; ";
        return X::VorRESPONSE_CONTINUE;
    });
    exporter->setPartExportPostCallback([](X*, VorPart* part, int index, int count) {
        heard += "after " + nameOf(part) + " " + std::to_string(index) + "/" + std::to_string(count) + "; ";
        return X::VorRESPONSE_CONTINUE;
    });
    exporter->setJtFileRootNodeCallback([](X*, VorEntityList* files) {
        heard += std::to_string(files->length()) + " files; ";
        return 0;
    });
    exporter->setJtFileWriteCallback([](X*, VorEntityList* nodes) {
        heard += "write " + nameOf((*nodes)[0]) + "; ";
        return 0;
    });
    // This callback belongs to the class and not to one exporter, so it would also be called for
    // the exports of later tests if it stayed set.
    X::setXTPreWriteCallback([] {
        heard += "start; ";
        return 0u;
    });
    X::setXTPostWriteCallback([] {
        heard += "end";
        return 0u;
    });
    EXPECT_TRUE(write(car));
    X::setXTPreWriteCallback(nullptr);
    X::setXTPostWriteCallback(nullptr);
    // The three files are those of wheel, body and car. The call before a part counts from one up
    // to the number of parts, 1/2 and then 2/2, while the call after it gives index 0 of 1 for
    // both. The wheel comes once although the car has several.
    EXPECT_EQ(heard, "start; 3 files; before wheel 1/2; write wheel; after wheel 0/1; "
                     "before body 2/2; write body; after body 0/1; write car; end");
}

TEST_F(CallbackTest, MayThrowOnceTheFilesAreWritten) {
    // The exception comes when the files are already in place, so the export still has to report
    // success and must not let it through to the host.
    X::setXTPostWriteCallback([]() -> unsigned { throw 1; });
    const bool isWritten = write(models::decoratedCar());
    X::setXTPostWriteCallback(nullptr);
    EXPECT_TRUE(isWritten);
}

TEST_F(CallbackTest, CantExportWhatIsBeingWritten) {
    // Leaves the date out of the files, as two exports at different moments could otherwise not be
    // compared byte for byte at the end.
    VorEntityFactory::createPropertyFilter()->addFilter("Translation Date");
    const auto model = models::decoratedCar();
    // Static so that the lambda below can use it without a capture.
    static VorHierarchy* root;
    root = model;
    exporter->setJtFileWriteCallback([](X* running, VorEntityList*) {
        unsigned char* bytes = nullptr;
        int length = 0;
        const VorEntityPtr<X> other = VorEntityFactory::createCADExporter();
        // Tries the exporter that is running and a fresh one: the model itself is locked while it
        // is written, not just the exporter.
        for (X* each : {running, other.get()})
            heard += each->exportJt(root, bytes, length) ? "written " : "refused ";
        return 1;
    });
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(model));
    // One file means one call of the callback, and that makes two refusals.
    EXPECT_EQ(heard, "refused refused ");
    exporter->setJtFileWriteCallback(nullptr);
    ASSERT_TRUE(write(model, "again"));
    // The refused attempts must have left no trace in the first set of files, and the model can be
    // exported again afterwards.
    EXPECT_EQ(files(), files("again"));
}

TEST_F(CallbackTest, MayLetGoOfWhatCallsThem) {
    // Holds the only reference to the exporter and later to the importer, so resetting it inside a
    // callback would destroy the object in the middle of its own call.
    static VorEntityPtr<VorRefCounted> last;
    const auto letGo = [] {
        last.reset();
        return 1u;
    };
    X* const out = VorEntityFactory::createCADExporter();
    last = out;
    out->setExportPath((directory / "out").c_str());
    out->setStatusCallback(
        [](void*, X::statusType, int, int, const VorString&) {
            // Runs again with each further status; resetting an empty pointer does nothing.
            last.reset();
            return X::VorRESPONSE_CONTINUE;
        },
        nullptr);
    // The exporter has to keep itself alive until this call returns. The raw pointer must not be
    // used after it.
    EXPECT_TRUE(out->exportJt(car));
    I* const in = VorEntityFactory::createCADImporter();
    last = in;
    // Set on the class, so it can fire while the importer is at work and take away its last
    // reference; the import must still deliver its root.
    I::setXTPreReadCallback(letGo);
    const VorEntityPtr<VorHierarchy> root = in->import((directory / "out/car.jt").c_str());
    I::setXTPreReadCallback(nullptr);
    EXPECT_TRUE(root);
}

TEST_F(CallbackTest, TheListForFaultsMayBeAllThatHoldsWhatACallNeeds) {
    const VorEntityPtr<VorEntityList> list = VorEntityFactory::createEntityList();
    // The same list is handed in for the faults. When the call empties it, the exporter and the
    // part lose the reference that the list held.
    VorEntityList* faults = list;
    X* const out = VorEntityFactory::createCADExporter();
    I* const in = VorEntityFactory::createCADImporter();
    VorPart* const part = VorEntityFactory::createPart("alone", 1);
    out->setExportPath((directory / "out").c_str());
    for (VorEntity* each : std::initializer_list<VorEntity*>{out, part}) list->append(each);
    EXPECT_TRUE(out->exportJt(part, faults));
    list->append(in);
    const VorEntityPtr<VorHierarchy> root = in->import((directory / "out/alone.jt").c_str(), faults);
    EXPECT_TRUE(root);
    // After the lists are emptied these objects are back at a count of zero but must still exist,
    // so the host discards them here itself.
    for (const VorRefCounted* each : std::initializer_list<VorRefCounted*>{out, in, part}) each->unref();
}

// A host may use what nobody has ever referenced, and discard it before the faults or after them.
TEST_F(CallbackTest, FaultsLeaveToTheHostWhatIsItsAlone) {
    for (const bool listGoesFirst : {true, false}) {
        X* const out = VorEntityFactory::createCADExporter();
        VorEntityList* faults = nullptr;
        EXPECT_FALSE(out->exportJt(nullptr, faults));
        // The fault names the exporter as its context, although nobody holds a reference to that
        // exporter.
        EXPECT_EQ(static_cast<VorFault*>((*faults)[0])->getContextEntity(), out);
        // The second call gets a list that already has a fault in it, which refers to the exporter
        // now running.
        EXPECT_FALSE(out->exportJt(nullptr, faults));
        out->setExportPath((directory / "out").c_str());
        // The car belongs to the fixture and keeps the property of the first round, so the import
        // reports one fault in the first round and two in the second.
        car->addProp(VorEntityFactory::createProperty("REFSET", "no set"));
        EXPECT_TRUE(out->exportJt(car, faults));

        I* const in = VorEntityFactory::createCADImporter();
        VorHierarchy* const root = in->import((directory / "out/car.jt").c_str(), faults);
        ASSERT_EQ(faults->length(), listGoesFirst ? 1 : 2);
        EXPECT_EQ(static_cast<VorFault*>((*faults)[0])->getContextEntity(), root);
        if (listGoesFirst) faults->unref();
        // Zero in both rounds, with the list gone or still there: a fault does not count as an
        // owner of its context.
        EXPECT_EQ(root->refCount(), 0);
        for (const VorRefCounted* each : std::initializer_list<VorRefCounted*>{root, in, out}) each->unref();
        if (listGoesFirst) continue;
        // The root has been discarded by now, so the fault has to answer null instead of a
        // dangling pointer.
        EXPECT_EQ(static_cast<VorFault*>((*faults)[0])->getContextEntity(), nullptr);
        faults->unref();
    }
}

TEST_F(CallbackTest, TellTheProgress) {
    exporter->setStatusCallback(
        [](void* data, X::statusType type, int done, int total, const VorString& message) {
            // The data pointer comes back unchanged as the first argument, which puts the # in
            // front of each entry.
            heard += static_cast<const char*>(data) + std::to_string(type) + " " + std::to_string(done) +
                     "/" + std::to_string(total) + describe::text(message) + ";";
            return X::VorRESPONSE_CONTINUE;
        },
        const_cast<char*>("#"));
    EXPECT_TRUE(write(models::part("bolt")));
    EXPECT_EQ(heard, "#0 0/1;#3 0/0;#0 1/1;#3 0/0  ;#1 0/3;#3 0/0Saving bolt.jt;");
}

TEST_F(CallbackTest, ChooseAmongTheFiles) {
    // Removing the first two of three files leaves the one of the car, as parts come before the
    // assembly that names them.
    exporter->setJtFileRootNodeCallback([](X*, VorEntityList* files) { return files->remove(0, 2); });
    ASSERT_TRUE(write(car));
    EXPECT_EQ(fileNames().size(), 1u);
    exporter->setJtFileRootNodeCallback([](X*, VorEntityList* files) {
        files->remove(0, 2);
        // The added part is no node of the model. The export then reports a callback fault,
        // ignores the changed list and writes all three files.
        return files->append(VorEntityFactory::createPart("new", 1));
    });
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_CB_FAULT});
    EXPECT_EQ(fileNames().size(), 3u);
}

// Hosts fill parts just before they are written, and empty them just after.
TEST_F(CallbackTest, MayFillTheParts) {
    const VorEntityPtr<VorPart> hollow = VorEntityFactory::createPart("hollow", 1);
    exporter->setPartExportPreCallback([](X*, VorPart* part, int, int) {
        part->addPolyShape(models::square(), 0);
        return X::VorRESPONSE_CONTINUE;
    });
    exporter->setPartExportPostCallback([](X*, VorPart* part, int, int) {
        // The shape goes away again once the part is written, so the model in memory stays hollow
        // while the file has one shape.
        part->deletePolyShape(0, 0);
        return X::VorRESPONSE_CONTINUE;
    });
    ASSERT_TRUE(write(hollow));
    EXPECT_EQ(hollow->numPolyShapes(0), 0);
    EXPECT_EQ(static_cast<VorPart&>(*read("out/hollow.jt")).numPolyShapes(0), 1);
}

TEST_F(CallbackTest, MayLeaveAPartAsItIs) {
    exporter->setPartExportPreCallback([](X*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
    ASSERT_TRUE(write(car));
    EXPECT_EQ(fileNames(), std::vector<std::string>{"car.jt"}); // files of one part only are left out
    // With one file for everything a skipped part has no file that could be left out, so its
    // geometry is written all the same.
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(car, "whole"));
    EXPECT_EQ(describe::node(*read("whole/car.jt")), describe::node(*car));
}

} // namespace
