/*
 * Counts the uses of instance ids under each name and finds the next free one. The work for a name
 * is done in Ids, with a list of uses, an index once a long list is out of order, and runs of
 * taken ids that shorten later searches. _IDCache maps names to these and changes its state when
 * entries may have gone, which tells bookmarks in shared texts that they are stale. One instance
 * serves between initIDCache and finiIDCache; each IDCache passes calls on to one of its own.
 */
#include <quill/core/entities/_IDCache.h>

#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorIDCache.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <iterator>

namespace {

constexpr std::size_t shortList = 16; // so many ids are found as quickly without an index

// The holder itself is never destroyed, so instance() can still be called while static objects
// end; it gives null after finiIDCache.
auto& nodeIds = *new std::unique_ptr<_IDCache>;

} // namespace

_IDCache::Use* _IDCache::Ids::find(int id) {
    // highest never comes down, so a new id above it is known to be absent without a search.
    if (id > highest) return nullptr;
    if (!index.empty()) {
        const auto place = index.find(id);
        return place == index.end() ? nullptr : &uses[place->second];
    }
    // A freed use stays in the list with count 0 until a sweep, so a matching id alone is not
    // enough.
    const auto isIt = [id](const Use& u) { return u.id == id && u.count > 0; };
    const auto use =
        rising ? std::ranges::lower_bound(uses, id, {}, &Use::id) : std::ranges::find_if(uses, isIt);
    return use != uses.end() && isIt(*use) ? &*use : nullptr;
}

bool _IDCache::Ids::addIfFree(int id) {
    if (find(id)) return false;
    append(id);
    return true;
}

void _IDCache::Ids::append(int id) {
    // After 1, 2, 5 a 3 ends rising for good. So does a freed id that comes back, which keeps
    // duplicates out of the binary search.
    rising = rising && (uses.empty() || id > highest);
    highest = std::max(highest, id);
    uses.push_back({id, 1});
    if (rising) return;
    if (!index.empty())
        index.emplace(id, uses.size() - 1);
    else if (uses.size() > shortList)
        sweep();
}

// Takes an id out without moving the others, until half of the list is gone.
void _IDCache::Ids::erase(Use* use) {
    // The count must be 0 by now, or a sweep would keep the use. The sweep below can move the
    // uses, so the pointer is not valid afterwards.
    const int id = use->id;
    // A run goes from its first id up to, but not including, its end. Freeing 2 in the run 0 to 5
    // leaves 0 to 2 and 3 to 5.
    if (auto run = taken.upper_bound(id); run != taken.begin() && (--run)->second > id) {
        if (run->second > id + 1) taken.emplace(id + 1, run->second);
        run->second = id;
        if (run->first == id) taken.erase(run);
    }
    if (!index.empty()) index.erase(id);
    if (++freed * 2 >= uses.size()) sweep();
}

// The lowest free id from the hint on. What an earlier search has passed is passed at once.
int _IDCache::Ids::nextFree() {
    int begin = hint, id = hint;
    auto run = taken.upper_bound(id);
    // A run that holds the hint or ends at it is widened, so that no second one starts beside it.
    if (run != taken.begin() && std::prev(run)->second >= id) begin = (--run)->first;
    for (;;)
        if (run != taken.end() && run->first <= id) {
            id = std::max(id, run->second);
            run = taken.erase(run);
        } else if (find(id))
            ++id;
        else
            break;
    // With 0, 1, 2 and 5 in use and hint 0, the search steps to 3 and notes the run 0 to 3.
    // Another search from 0 jumps straight to 3.
    if (id > begin) taken.emplace_hint(run, begin, id);
    return id;
}

void _IDCache::Ids::sweep() {
    // This moves the remaining uses, so the positions in the index have to be made anew.
    std::erase_if(uses, [](const Use& u) { return u.count == 0; });
    freed = 0;
    index.clear();
    if (!rising && uses.size() > shortList)
        for (std::size_t i = 0; i < uses.size(); ++i) index.emplace(uses[i].id, i);
}

std::uint64_t _IDCache::newState() {
    // All caches draw from this one counter, so a bookmark set by one never matches another.
    static std::uint64_t last = 0;
    return ++last;
}

bool _IDCache::copy(const _IDCache& other) {
    _state = newState();
    _names = other._names;
    return true;
}

bool _IDCache::add(const JtString& name, int id) {
    if (name.empty()) return false;
    Ids& ids = _names[name];
    if (Use* use = ids.find(id))
        ++use->count;
    else
        ids.append(id);
    return true;
}

bool _IDCache::addIfFree(const JtString& name, int id) { return !name.empty() && _names[name].addIfFree(id); }

bool _IDCache::addIfFree(const quill::SharedText& name, int id) {
    if (name.empty()) return false;
    quill::SharedText::Bookmark& mark = name.bookmark();
    // New names leave the other entries of an unordered_map in place, so the bookmark holds until
    // a removal of a name, a copy or a clear changes the state.
    if (mark.state != _state) mark = {&_names[name.text()], _state};
    return static_cast<Ids*>(mark.place)->addIfFree(id);
}

bool _IDCache::remove(const JtString& name, int id) {
    const auto entry = _names.find(name);
    Use* use = entry == _names.end() ? nullptr : entry->second.find(id);
    if (!use) return false;
    if (--use->count > 0) return true;
    Ids& ids = entry->second;
    ids.erase(use);
    ids.hint = std::min(ids.hint, id); // the freed id is handed out again
    // When the last used id goes, all entries are freed ones, so erase has already swept the list
    // empty.
    if (ids.uses.empty()) {
        _names.erase(entry);
        _state = newState();
    }
    return true;
}

bool _IDCache::exists(const JtString& name, int id) {
    const auto entry = _names.find(name);
    return entry != _names.end() && entry->second.find(id);
}

bool _IDCache::isShared(const JtString& name, int id) {
    const auto entry = _names.find(name);
    const Use* use = entry == _names.end() ? nullptr : entry->second.find(id);
    return use && use->count > 1;
}

bool _IDCache::clear() {
    _names.clear();
    _state = newState();
    return true;
}

bool _IDCache::printIDCache() {
    if (VorInfo::isFiltered(VorInfo::VorDEBUG)) return true;
    for (const auto& [name, ids] : _names) {
        std::string line;
        if (std::string text; name.stringToMbs(text)) line = "ID,Count :  " + text + " -> ";
        for (const Use& use : ids.uses)
            if (use.count > 0) line += std::to_string(use.id) + "," + std::to_string(use.count) + "\t";
        quill::post(VorInfo::VorDEBUG, line, quill::lineEnd);
    }
    return true;
}

bool _IDCache::generateId(const JtString& name, int& id) {
    const auto entry = _names.find(name);
    // An unknown name gives 0 each time until an id is added. A known one moves its hint on, so a
    // second call without an add gives a later id.
    id = entry == _names.end() ? 0 : entry->second.nextFree();
    if (entry != _names.end()) entry->second.hint = id + 1;
    return true;
}

_IDCache* _IDCache::instance() { return nodeIds.get(); }

void quill::initIDCache() { nodeIds = std::make_unique<_IDCache>(); }
void quill::finiIDCache() { nodeIds.reset(); }

IDCache::IDCache() : _impl(std::make_unique<_IDCache>()) {}
IDCache::IDCache(const IDCache& other) : _impl(std::make_unique<_IDCache>(*other._impl)) {}
IDCache::~IDCache() = default;

IDCache& IDCache::operator=(const IDCache& other) {
    _impl->copy(*other._impl);
    return *this;
}

bool IDCache::copy(const IDCache& other) { return _impl->copy(*other._impl); }
bool IDCache::add(const VorString& name, int id) { return _impl->add(quill::core(name), id); }
bool IDCache::remove(const VorString& name, int id) { return _impl->remove(quill::core(name), id); }
bool IDCache::exists(const VorString& name, int id) { return _impl->exists(quill::core(name), id); }
bool IDCache::clear() { return _impl->clear(); }
bool IDCache::printIDCache() { return _impl->printIDCache(); }

// A derived class may know of more ids that are in use.
bool IDCache::generateId(const VorString& name, int& id) {
    // Makes each round go higher. For an unknown name the cache answers 0 every time, so if exists
    // reports 0 and 1 as used, the rounds try 0, 1 and 2 instead of 0 forever.
    int least = std::numeric_limits<int>::min();
    do {
        _impl->generateId(quill::core(name), id);
        id = std::max(id, least);
        least = id + 1;
    } while (exists(name, id));
    return true;
}
