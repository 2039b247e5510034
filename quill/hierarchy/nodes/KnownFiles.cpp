#include <quill/hierarchy/nodes/KnownFiles.h>

#include <quill/hierarchy/nodes/_VorHierarchy.h>

#include <algorithm>
#include <filesystem>

namespace quill {

// A host may save ever elsewhere. Where it began, it mostly comes back to.
KnownFiles::Trip& KnownFiles::tripTo(const std::string& directory, const std::string& copy) {
    constexpr std::size_t most = 12;
    const auto known = std::ranges::find_if(
        _trips, [&](const Trip& trip) { return trip.directory == directory && trip.copy == copy; });
    if (known == _trips.end()) {
        if (_trips.size() == most) _trips.erase(_trips.begin() + 1);
        return _trips.emplace_back(Trip{directory, copy, {}, {}});
    }
    if (known == _trips.begin()) return *known;
    std::rotate(known, known + 1, _trips.end());
    return _trips.back();
}

void KnownFiles::foundBuffer(const Jt::SharedPtr<const KnownFile>& file) {
    Trip& trip = tripTo(std::filesystem::path(file->path).parent_path());
    add(trip.own, file);
    add(trip.all, file);
    trip.asOf = std::max(trip.asOf, buffer->asOf);
    buffer.reset();
}

void KnownFiles::add(Files& files, const Jt::SharedPtr<const KnownFile>& newer) {
    if (const int older = files.find(newer->path); older >= 0) files.remove(std::size_t(older));
    files.push_back(newer);
}

void KnownFiles::add(Files& files, const Files& newer) {
    for (const auto& file : newer) add(files, file);
}

std::size_t importOf(const _VorHierarchy& node) {
    const _VorHierarchy* from = &node;
    while (!from->files().import && from->parentNode()) from = _VorHierarchy::cast(from->parentNode());
    return from->files().import;
}

} // namespace quill
