/*
 * Keeps track of which nodes still need something from a file. A SourceFile lists the nodes that
 * wait for it, and stands in a process-wide multimap under its path while that list has entries,
 * so that nodesWaitingFor() gets from a place to its nodes. A LoadState enters the list with
 * enterFile() and goes with leaveFile(); it remembers its index there, which spares a search. A
 * node can be unread as a whole, which numUnread counts, or wait for kinds of content, which are
 * bits in _waiting.
 */
#include <quill/hierarchy/nodes/LoadState.h>

#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <filesystem>
#include <utility>

namespace quill {
namespace {

// Those that nodes wait for. It outlives all nodes, even those that a host releases last of all.
std::multimap<std::string, SourceFile*>& awaitedFiles() {
    static auto& all = *new std::multimap<std::string, SourceFile*>;
    return all;
}

} // namespace

SourceFile::SourceFile(const JtPartition& file, bool liesSomewhere)
    : _place(file.storageLocation()), _edition(file.edition()) {
    if (const auto* place = Jt::as<JtFSStorageLocation>(_place.get()); place && liesSomewhere)
        _place = place->anchored();
}
SourceFile::SourceFile(const Jt::SharedPtr<JtStorageLocation>& place) : _place(place), _edition(0) {}
SourceFile::~SourceFile() = default;

std::string SourceFile::pathOf(const JtStorageLocation& place) {
    const auto* file = Jt::as<JtFSStorageLocation>(&place);
    if (!file) return {};
    std::error_code error;
    const std::filesystem::path whole = std::filesystem::absolute(file->path(), error);
    std::filesystem::path path = std::filesystem::canonical(whole, error);
    // canonical() fails for a file that doesn't exist. This resolves as much of the path as does
    // exist, so that a missing file gets a comparable key too.
    if (error) path = std::filesystem::weakly_canonical(whole, error); // takes several times as long
    return error ? file->path() : path.native();
}

const std::string& SourceFile::path() const {
    if (_path.empty() && _place) _path = pathOf(*_place);
    return _path;
}

bool SourceFile::isSame(const JtPartition& file) const { return file.edition() == _edition; }

std::vector<_VorUnitHierarchy*> SourceFile::nodesWaitingFor(const JtStorageLocation& place) {
    std::vector<_VorUnitHierarchy*> nodes;
    // Spares the file system calls of pathOf() when nothing waits.
    if (awaitedFiles().empty()) return nodes;
    const auto [first, end] = awaitedFiles().equal_range(pathOf(place));
    for (auto each = first; each != end; ++each)
        nodes.insert(nodes.end(), each->second->_waiting.begin(), each->second->_waiting.end());
    return nodes;
}

void SourceFile::add(_VorUnitHierarchy& node) {
    // The entry comes with the first node and goes with the last one in remove(). Multimap
    // iterators outlast other insertions and erasures, so _awaited stays usable until then.
    if (_waiting.empty()) _awaited = awaitedFiles().emplace(path(), this);
    _waiting.push_back(&node);
}

// The last node fills the gap: of A, B, C, removing number 0 leaves C, B and answers C, whose
// LoadState must then take the number 0. For the last index the answer is the removed node itself,
// which leaveFile() tells apart.
_VorUnitHierarchy& SourceFile::remove(std::size_t number) {
    _VorUnitHierarchy& last = *_waiting.back();
    _waiting[number] = &last;
    _waiting.pop_back();
    if (_waiting.empty()) awaitedFiles().erase(_awaited);
    return last;
}

const LoadState LoadState::nothing;

LoadState::LoadState(_VorUnitHierarchy* node) : _node(node) {}
// SourceFile holds plain pointers to nodes, so a node must be off the list before it goes.
// `nothing` has no file and no reference, so its null _node is never followed here.
LoadState::~LoadState() { setRead(); }

void LoadState::enterFile(const Jt::SharedPtr<SourceFile>& file) {
    _file = file;
    // Taken before add(), while the size is still the index that the node will get.
    _number = file->_waiting.size();
    file->add(*_node);
}

void LoadState::leaveFile() {
    if (!_file) return;
    if (_VorUnitHierarchy& moved = _file->remove(_number); &moved != _node)
        moved.makeLoadState()._number = _number;
    _file.reset();
}

void LoadState::setUnread(const Jt::SharedPtr<JtPartition>& reference,
                          const Jt::SharedPtr<SourceFile>& file) {
    // Leaves the former file and takes back its count, so that a node set unread twice counts
    // once.
    setRead();
    _reference = reference;
    enterFile(file);
    ++numUnread;
    noteUnread(*_node, *reference);
}

bool LoadState::anyUnreadAround(const VorHierarchy& node) {
    if (!anyUnread()) return false;
    struct Known {
        const VorHierarchy* root = nullptr;
        std::size_t numMoves = 0;
        int numUnread = 0;
        bool operator==(const Known&) const = default;
    };
    static Known last; // many references ask of one tree
    static bool isAnyUnread = false;
    const Known now{_VorHierarchy::cast(&node)->getRoot(),
                    _VorHierarchy::numChanges - _VorHierarchy::numRenamings, numUnread};
    // The former question is compared with this one. With the same root, structure and number of
    // unread nodes, the former answer is given again without a search.
    if (std::exchange(last, now) == now) return isAnyUnread;
    return isAnyUnread = std::ranges::any_of(awaitedFiles(), [&](const auto& file) {
               return std::ranges::any_of(file.second->_waiting, [&](_VorUnitHierarchy* unit) {
                   return unit->loadState().isUnread() && haveCommonRoot(unit->unitNode(), node);
               });
           });
}

void LoadState::setRead() {
    leaveFile();
    if (!std::exchange(_reference, nullptr)) return;
    --numUnread;
    forgetUnread(*_node);
}

void LoadState::leave(Content content, const Jt::SharedPtr<SourceFile>& file) {
    _waiting |= content;
    // A node is in one list at a time. If it has a file already, it stays with that one.
    if (!_file) enterFile(file);
}

void LoadState::finish(Content content) {
    _waiting &= ~content;
    if (!_waiting) leaveFile();
}

void LoadState::leaveOut(unsigned kinds, const Jt::SharedPtr<SourceFile>& file, bool hasFinest) {
    // Kinds and hasFinest add up over several calls, while the file is that of the latest.
    _leftOut.kinds |= kinds;
    _leftOut.hasFinest |= hasFinest;
    _leftOut.file = file;
}

} // namespace quill

quill::LoadState& _VorUnitHierarchy::makeLoadState() {
    if (!_loadState) _loadState = std::make_unique<quill::LoadState>(this);
    return *_loadState;
}
