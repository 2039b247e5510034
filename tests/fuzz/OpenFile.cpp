// Opens whatever bytes come and uses all that they give. Checksums count as right here, so that mutations get behind
// them. Run it with a folder of seeds:  fuzz_seeds SEEDS && fuzz_open SEEDS
#include "../storage/UseAll.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto partition = samples::opened({data, data + size});
    if (!partition) return 0;
    samples::useAll(*partition);
    if (samples::saved(*partition).empty()) __builtin_trap(); // a sound model can be saved
    return 0;
}
