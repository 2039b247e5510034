#include <quill/hierarchy/nodes/LoadState.h>

#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

#include <filesystem>
#include <unordered_map>
#include <utility>

namespace quill {
namespace {

// It outlives all nodes, even those that a host releases last of all.
std::unordered_multimap<std::string, SourceFile*>& sourceFiles() {
    static auto& all = *new std::unordered_multimap<std::string, SourceFile*>;
    return all;
}

std::string pathWithoutLinks(const JtStorageLocation* place) {
    const auto* file = Jt::as<JtFSStorageLocation>(place);
    if (!file) return {};
    std::error_code error;
    const auto path =
        std::filesystem::weakly_canonical(std::filesystem::absolute(file->path(), error), error);
    return error ? file->path() : path.native();
}

} // namespace

SourceFile::SourceFile(const JtPartition& file, bool liesSomewhere)
    : _place(file.storageLocation()), _edition(file.edition()) {
    if (!liesSomewhere) return;
    _path = pathWithoutLinks(_place.get());
    if (const auto* place = Jt::as<JtFSStorageLocation>(_place.get())) _place = place->anchored();
    if (!_path.empty()) sourceFiles().emplace(_path, this);
}

SourceFile::~SourceFile() {
    auto [each, end] = sourceFiles().equal_range(_path);
    while (each != end && each->second != this) ++each;
    if (each != end) sourceFiles().erase(each);
}

bool SourceFile::isSame(const JtPartition& file) const { return file.edition() == _edition; }

std::vector<_VorUnitHierarchy*> SourceFile::nodesWaitingFor(const JtStorageLocation& place) {
    std::vector<_VorUnitHierarchy*> nodes;
    if (sourceFiles().empty()) return nodes;
    const auto [first, end] = sourceFiles().equal_range(pathWithoutLinks(&place));
    for (auto each = first; each != end; ++each)
        nodes.insert(nodes.end(), each->second->_waiting.begin(), each->second->_waiting.end());
    return nodes;
}

const LoadState LoadState::nothing;

LoadState::LoadState(_VorUnitHierarchy* node) : _node(node) {}
LoadState::~LoadState() { setRead(); }

void LoadState::enterFile() {
    _place = _file->_waiting.size();
    _file->_waiting.push_back(_node);
}

void LoadState::leaveFile() {
    if (!_file) return;
    std::vector<_VorUnitHierarchy*>& waiting = _file->_waiting;
    if (_VorUnitHierarchy* last = waiting.back(); last != _node) {
        waiting[_place] = last;
        last->makeLoadState()._place = _place;
    }
    waiting.pop_back();
    _file.reset();
}

void LoadState::setUnread(const Jt::SharedPtr<JtPartition>& reference, bool liesSomewhere) {
    setRead();
    _reference = reference;
    _file = Jt::make<SourceFile>(*reference, liesSomewhere);
    enterFile();
    ++numUnread;
}

void LoadState::setRead() {
    leaveFile();
    if (std::exchange(_reference, nullptr)) --numUnread;
}

void LoadState::leave(Content content, const Jt::SharedPtr<SourceFile>& file) {
    _waiting |= content;
    if (_file) return;
    _file = file;
    enterFile();
}

void LoadState::finish(Content content) {
    _waiting &= ~content;
    if (!_waiting) leaveFile();
}

} // namespace quill

quill::LoadState& _VorUnitHierarchy::makeLoadState() {
    if (!_loadState) _loadState = std::make_unique<quill::LoadState>(this);
    return *_loadState;
}
