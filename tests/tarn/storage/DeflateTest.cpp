/*
 * Checks that packing and unpacking still work in the destructor of a static object, after the
 * thread-local objects of the main thread are gone.
 */
#include <quill/tarn/storage/bytes/Deflate.h>

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>

using namespace Jt;

namespace {

bool comesBack() {
    const Bytes plain(1000);
    Bytes packed, unpacked(plain.size());
    Deflate::pack(plain, packed);
    return Deflate::unpack(packed, {unpacked.data(), unpacked.size()});
}

struct Document {
    ~Document() {
        if (isOpen && comesBack()) std::cerr << "closed";
    }
    bool isOpen = false;
} document; // ends after all that belongs to the thread

TEST(Deflate, WorksAfterMain) {
    // The exit runs in a child process, so isOpen stays false in the test program itself.
    EXPECT_EXIT((document.isOpen = comesBack(), std::exit(0)), testing::ExitedWithCode(0), "closed");
}

} // namespace
