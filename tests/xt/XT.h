/*
 * Gives each test a running library in metres, a folder of its own and helpers that pass between
 * VorXTBody objects and kernel bodies. The constructor starts the library; the destructor shuts it
 * down and then looks for entities left over.
 */
#pragma once

#include <Folder.h>
#include <Library.h>
#include <XTBodies.h>
#include <quill/xt/bodies/_VorXTBody.h>

#include <gmock/gmock.h>

using namespace xt;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

inline auto near(std::vector<double> values) { return testing::Pointwise(DoubleNear(1e-9), values); }

/// The library with its kernel, in metres. It fails a test that leaves an entity behind.
class XTTest : public testing::Test {
  protected:
    XTTest() {
        start();
        F::setUnits(VorMETERS, error);
    }
    ~XTTest() override {
        VorEntityFactory::fini();
        EXPECT_EQ(VorEntity::tailAllocation(), _lastBefore);
    }

    static void start(const char* journal = nullptr) {
        VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON, VorEntityFactory::VorENVIRONMENT_CURRENT,
                               journal);
    }

    std::string written() const { return contents(file); }

    /// What a part would get.
    static JtVec<int> prepare(VorXTBody* body) {
        // Faults are released unread, so callers can judge only by the returned tags.
        JtVec<int> kernelBodies;
        VorEntityList* faults = nullptr;
        quill::impl(*body)._prepareKernelBodies(true, true, kernelBodies, faults, Checked());
        if (faults) faults->unref();
        return kernelBodies;
    }

    /// What an import for editing would make of it.
    static Ptr<VorXTBody> load(int kernelBody) {
        _VorXTBody* body = nullptr;
        quill::_buildXTPart(nullptr, kernelBody, body, Checked());
        return body;
    }

    int error = -1;
    const Folder folder;
    // Built from folder, so it must be declared after it.
    const std::string file = folder / "written";

  private:
    // Member initialisers run before the constructor's body, so this is recorded before start()
    // and matches the tail only once everything later is gone.
    const VorEntity* _lastBefore = VorEntity::tailAllocation();
};
