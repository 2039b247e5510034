// Opens whatever bytes come and uses all that they give. Checksums count as right here, so that mutations get
// behind them.
#include <tarn/storage/UseAll.h>

#include <quill/tarn/base/Platform.h>

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    Jt::Platform::instance()->setMaxTaskThreads(1); // starting threads takes longer than the small files do
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::vector<std::uint8_t> file(data, data + size); // must outlast the partition
    const auto partition = samples::opened(file);
    if (!partition) return 0;
    samples::useAll(*partition);
    if (JtErrorState::error() || !samples::saved(*partition).empty()) return 0;
    // Only damage in a segment that nobody has asked for may keep it from being saved.
    if (!JtErrorState::error() || JtErrorState::error()->code() != JtCORRUPT_FILE) __builtin_trap();
    return 0;
}
