// Reads whatever bytes come as a motion file, onto a small model, in both ways.
#include <roads/Models.h>
#include <roads/content/Motion.h>

#include <quill/motion/_VorMotionImporter.h>

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    VorEntityFactory::init();
    VorInfo::setFilter(VorInfo::VorERROR);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto car = models::car();
    for (const bool legacy : {false, true}) {
        VorMotionGroup* group = nullptr;
        _VorMotionImporter().loadMotion({data, size}, "fuzzed.lkm", car, group, legacy);
        if (group) content::describeMotions(*group);
    }
    return 0;
}
