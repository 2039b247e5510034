/*
 * Stores properties as shared key and value atoms in a list that keeps the order of arrival. Short
 * lists are searched by walking, longer ones through an index from hash to place. Erasing leaves
 * gaps so that the places in the index stay right, and closed() removes them before anyone walks
 * the list or counts into it.
 */
#include <quill/tarn/pmi/PMIProperties.h>

#include <quill/tarn/base/Errors.h>

namespace {
// Most entities have a few dozen properties, for which an index costs more than it saves.
constexpr std::size_t longestWalk = 64;
} // namespace

std::size_t PMIPropHash::placeOf(const JtString& key, std::size_t hash) const {
    const auto holds = [&](std::size_t place) {
        const PMIPropAtom* atom = _entries[place].key.get();
        // A gap has no key and so never matches. Comparing hashes first spares most text
        // comparisons.
        return atom && atom->hash() == hash && atom->text() == key;
    };
    // The index is either empty or covers each entry that has a key, so an empty one means the
    // walk must be taken.
    if (_places.empty()) {
        for (std::size_t i = 0; i < _entries.size(); ++i)
            if (holds(i)) return i;
    } else {
        for (auto [at, last] = _places.equal_range(hash); at != last; ++at)
            if (holds(at->second)) return at->second;
    }
    return _entries.size();
}

void PMIPropHash::indexFrom(std::size_t first) const {
    if (_entries.size() <= longestWalk) return;
    // When the 65th entry arrives the index is still empty, so all 65 go in; after that only the
    // new one does.
    for (std::size_t i = _places.empty() ? 0 : first; i < _entries.size(); ++i)
        if (_entries[i].key) _places.emplace(_entries[i].key->hash(), i);
}

// Closing gaps moves entries, even on a const table. A pointer from findEntry doesn't outlive it.
const std::vector<PMIPropHash::Entry>& PMIPropHash::closed() const {
    if (_gaps > 0) {
        std::erase_if(_entries, [](const Entry& entry) { return !entry.key; });
        _gaps = 0;
        _places.clear();
        indexFrom(0);
    }
    return _entries;
}

bool PMIPropHash::put(PMIPropAtomPtr key, PMIPropAtomPtr value) {
    if (const std::size_t place = placeOf(key->text(), key->hash()); place < _entries.size()) {
        // The old key atom stays and the new one is dropped.
        _entries[place].value = std::move(value);
        return false;
    }
    _entries.push_back({std::move(key), std::move(value)});
    indexFrom(_entries.size() - 1);
    return true;
}

const PMIPropHash::Entry* PMIPropHash::findEntry(const JtString& key) const {
    const std::size_t place = placeOf(key, std::hash<JtString>()(key));
    return place < _entries.size() ? &_entries[place] : nullptr;
}

const PMIPropAtom* PMIPropHash::find(const JtString& key) const {
    const Entry* entry = findEntry(key);
    return entry ? entry->value.get() : nullptr;
}

bool PMIPropHash::erase(const JtString& key) {
    const std::size_t hash = std::hash<JtString>()(key), place = placeOf(key, hash);
    if (place == _entries.size()) return false;
    for (auto [at, last] = _places.equal_range(hash); at != last; ++at)
        if (at->second == place) {
            _places.erase(at);
            break;
        }
    if (place + 1 == _entries.size()) {
        _entries.pop_back();
        if (_entries.size() <= longestWalk) _places.clear();
        return true;
    }
    _entries[place] = {};
    // With ten entries the sixth gap closes the list, as 6 > 5.
    if (++_gaps > _entries.size() / 2) closed();
    return true;
}

bool PMIPropData::addProperty(PMIPropAtomPtr key, PMIPropAtomPtr value) {
    // A null key would pass for a gap.
    if (!key || !value) {
        Jt::throwStdError(JtNULL);
        return false;
    }
    _table.put(std::move(key), std::move(value));
    return true;
}

bool PMIPropData::addProperty(const PMIKeyValue& property) {
    return addProperty(Jt::make<PMIPropAtom>(property.key),
                       Jt::make<PMIPropAtom>(property.value, property.hidden != 0, property.flags));
}
