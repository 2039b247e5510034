/*
 * Hands out the functions that the kernel calls for files and memory, and stores the host's XT
 * callbacks in the static members of JtXTBrep. Memory comes from the C heap, so the functions that
 * get and return it belong together.
 */
#include <quill/xt/VorXT.h>

#include <quill/tarn/precise/JtXTBrep.h>

#include <cstdlib>

namespace {

/// The core layer declares these functions with another result. It calls none of them.
template <class Kept, class Given> int keep(Kept& place, Given callback) {
    // The detour through a plain function pointer keeps the address but not the signature. Whoever
    // calls it must first cast it back to the type that was given, as a call through another type
    // is undefined.
    place = reinterpret_cast<Kept>(reinterpret_cast<void (*)()>(callback));
    return 1;
}

void getMemory(int* nBytes, char** memory, int* error) {
    // Reported for a negative size too, which is never passed to malloc, where it would turn into
    // a huge unsigned number.
    constexpr int memoryFull = 15;
    *memory = *nBytes < 0 ? nullptr : static_cast<char*>(std::malloc(std::size_t(*nBytes)));
    *error = *memory ? 0 : memoryFull;
}

void returnMemory(int*, char** memory, int* error) {
    // The size is not needed, but the block must come from getMemory or another malloc. A null
    // pointer does no harm to free.
    std::free(*memory);
    *error = 0;
}

} // namespace

VorXT::Signal VorXT::VorStartFileFrustrumPtr() { return startFileFrustrum; }
VorXT::Signal VorXT::VorStopFileFrustrumPtr() { return stopFileFrustrum; }
// Null, as there is no function for an abort.
VorXT::Signal VorXT::VorAbortFrustrumPtr() { return nullptr; }
VorXT::OpenRead VorXT::VorOpenReadFrustrumFilePtr() { return openReadFrustrumFile; }
VorXT::OpenWrite VorXT::VorOpenWriteFrustrumFilePtr() { return openWriteFrustrumFile; }
VorXT::Close VorXT::VorCloseFrustrumFilePtr() { return closeFrustrumFile; }
VorXT::Read VorXT::VorReadFromFrustrumFilePtr() { return readFromFrustrumFile; }
VorXT::Write VorXT::VorWriteToFrustrumFilePtr() { return writeToFrustrumFile; }
VorXT::Memory VorXT::VorGetMemoryPtr() { return getMemory; }
VorXT::Memory VorXT::VorReturnMemoryPtr() { return returnMemory; }

int VorXT::setXTMemoryRelCB(unsigned int (*callback)(void*)) {
    return keep(JtXTBrep::pfXtMemoryRelCB, callback);
}
int VorXT::setXTReadCB(unsigned int (*callback)(int&, int*&)) { return keep(JtXTBrep::pfXtReadCB, callback); }
int VorXT::setXTReleaseCB(unsigned int (*callback)(int, const int*)) {
    return keep(JtXTBrep::pfXtReleaseCB, callback);
}
int VorXT::setXTVersionCB(unsigned int (*callback)(int&, int&)) {
    return keep(JtXTBrep::pfXtVersionCB, callback);
}
int VorXT::setXTWriteCB(unsigned int (*callback)(int, const int*, bool)) {
    return keep(JtXTBrep::pfXtWriteCB, callback);
}
int VorXT::setXTCB(unsigned int (*)()) { return 1; }
