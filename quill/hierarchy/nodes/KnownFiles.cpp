#include <quill/hierarchy/nodes/KnownFiles.h>

#include <algorithm>
#include <unordered_set>

namespace quill {

// A host may save ever elsewhere. Where it began, it mostly comes back to.
KnownFiles::Trip& KnownFiles::tripTo(const std::string& directory) {
    constexpr std::size_t most = 12;
    const auto known = std::ranges::find(_trips, directory, &Trip::directory);
    if (known == _trips.end()) {
        if (_trips.size() == most) _trips.erase(_trips.begin() + 1);
        return _trips.emplace_back(Trip{directory, {}, {}});
    }
    if (known == _trips.begin()) return *known;
    std::rotate(known, known + 1, _trips.end());
    return _trips.back();
}

void KnownFiles::add(Files& files, const Files& newer) {
    std::unordered_set<std::string_view> paths;
    for (const auto& file : newer) paths.insert(file->path);
    std::erase_if(files, [&](const auto& file) { return paths.contains(file->path); });
    files.insert(files.end(), newer.begin(), newer.end());
}

} // namespace quill
