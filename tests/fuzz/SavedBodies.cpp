// Decodes whatever bytes come as kernel bodies, and asks of them all that an import and an export would.
#include <quill/marbel/Bridge.h>
#include <quill/marbel/Kernel.h>
#include <quill/tarn/base/Platform.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/XtGate.h>

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    Jt::Platform::instance()->setMaxTaskThreads(1);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const MarbelScope kernel;
    XtGate& gate = *XtGate::installed();
    JtVec<int> bodies;
    if (!gate.receive({data, size}, bodies)) return 0;
    std::vector<MB_fault> faults;
    for (int body : bodies) MB_BODY_check(body, {}, faults);
    JtBox3f box;
    Jt::SharedPtr<JtTriStripSet> set;
    JtXTBrep::XtBrepTessError errors;
    gate.box(bodies, box);
    gate.tessellate(bodies, {.chord = {true, 0.05}}, set, errors);
    std::vector<std::uint8_t> again;
    if (!gate.transmit(bodies, false, again)) __builtin_trap(); // what was read can be saved
    return 0;
}
