#pragma once

#include <quill/config/parser/WordPatterns.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/memory/Few.h>

#include <algorithm>
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

class _VorParserContext;

namespace quill {

/// The contexts, or the actions, that one context looks for, found by the words of their patterns. An entry
/// knows the contexts that hold it, each as often as it stands there, and tells them of a new pattern.
template <class T> class PatternList {
  public:
    struct Place {
        T* entry;
        std::size_t number; ///< rising along the list
    };

    explicit PatternList(_VorParserContext& holder) : _holder(holder) {}
    ~PatternList() {
        for (VorEntity* entry : _entries) letGo(*static_cast<T*>(entry));
    }
    PatternList(const PatternList&) = delete;
    PatternList& operator=(const PatternList&) = delete;

    const _VorEntityList& entries() const { return _entries; }

    int append(T* entry) {
        if (!_entries.append(entry)) return 0;
        entry->holders().push_back(&_holder);
        if (_isIndexed) enter(entry);
        return 1;
    }
    int remove(int index) {
        if (index >= 0 && index < _entries.size()) {
            T* const entry = static_cast<T*>(_entries.begin()[index]);
            if (_isIndexed) leave(entry, index);
            letGo(*entry);
        }
        return _entries.remove(index, 1);
    }
    void rename(T* entry, std::string_view oldPattern) {
        if (!_isIndexed) return;
        const auto known = _byWords.find(joinWords(splitWords(oldPattern, _delimiters), _delimiters));
        if (known == _byWords.end()) return;
        std::vector<Place> places;
        for (std::size_t i = known->second.size(); i-- > 0;)
            if (known->second[i].entry == entry) places.push_back(known->second.remove(i));
        if (known->second.empty()) _byWords.erase(known);
        for (const Place& place : places) put(place);
    }

    /// Those that have just the words of this text, the first ones first
    const Jt::Few<Place>& find(std::string_view text, std::string_view delimiters) const {
        follow(delimiters);
        return placesOf(splitWords(text, delimiters));
    }
    /// The first one of the longest patterns that a text ends in, and the number of their words
    std::pair<T*, int> findLongest(const std::vector<std::string>& text, std::string_view delimiters) const {
        follow(delimiters);
        for (const std::size_t length : _lengths)
            if (length > 0 && length <= text.size())
                if (const auto& places = placesOf(std::span(text).last(length)); !places.empty())
                    return {places.front().entry, int(length)};
        return {};
    }
    /// The first place of an entry
    std::size_t numberOf(const T* entry, std::string_view delimiters) const {
        return std::ranges::find(find(entry->pattern(), delimiters), entry, &Place::entry)->number;
    }

  private:
    void letGo(T& entry) {
        auto& holders = entry.holders();
        holders.remove(std::size_t(std::ranges::find(holders, &_holder) - holders.begin()));
    }
    void follow(std::string_view delimiters) const {
        if (_isIndexed && _delimiters == delimiters) return;
        _byWords.clear(), _lengths.clear();
        _isIndexed = true;
        _delimiters = delimiters;
        for (VorEntity* entry : _entries) enter(static_cast<T*>(entry));
    }
    const Jt::Few<Place>& placesOf(std::span<const std::string> words) const {
        static const Jt::Few<Place> none;
        const auto known = _byWords.find(joinWords(words, _delimiters));
        return known == _byWords.end() ? none : known->second;
    }
    void enter(T* entry) const { put({entry, ++_last}); }
    void put(const Place& place) const {
        const auto words = splitWords(place.entry->pattern(), _delimiters);
        _lengths.insert(words.size());
        Jt::Few<Place>& same = _byWords[joinWords(words, _delimiters)];
        const Place* const next = std::ranges::upper_bound(same, place.number, {}, &Place::number);
        same.insert(std::size_t(next - same.begin()), place);
    }
    void leave(const T* entry, int index) {
        const auto known = _byWords.find(joinWords(splitWords(entry->pattern(), _delimiters), _delimiters));
        const Place* place = std::ranges::find(known->second, entry, &Place::entry);
        if (std::ranges::count(entry->holders(), &_holder) > 1) // it is the one at that index which goes
            for (auto before = std::count(_entries.begin(), _entries.begin() + index, entry); before > 0;
                 --before)
                place = std::find_if(place + 1, std::as_const(known->second).end(),
                                     [=](const Place& each) { return each.entry == entry; });
        known->second.remove(std::size_t(place - known->second.begin()));
        if (known->second.empty()) _byWords.erase(known);
    }

    _VorParserContext& _holder;
    _VorEntityList _entries;
    // Made by the first search
    mutable bool _isIndexed = false;
    mutable std::string _delimiters;
    mutable std::unordered_map<std::string, Jt::Few<Place>> _byWords;
    mutable std::set<std::size_t, std::greater<>> _lengths; // in words, of patterns that are or were there
    mutable std::size_t _last = 0;
};

// What a context and a parser offer for each list

template <class Entry, class T> Entry* entryAt(Call& call, const PatternList<T>& list, int index) {
    if (call) call.in("index", index);
    return call.result(static_cast<Entry*>(static_cast<T*>(list.entries()[index])));
}

template <class Entry, class T>
int addEntry(Call& call, PatternList<T>& list, const char* parameter, Entry* entity) {
    if (call) call.in(parameter, entity);
    return call.status(list.append(static_cast<T*>(entity)));
}

template <class T> int deleteEntry(Call& call, PatternList<T>& list, int index) {
    if (call) call.in("index", index);
    return call.status(list.remove(index));
}

template <class Entry, class T>
int deleteEntry(Call& call, PatternList<T>& list, const char* parameter, Entry* entity) {
    if (call) call.in(parameter, entity);
    int index = 0;
    return call.status(list.entries().find(entity, index, 0) && list.remove(index));
}

} // namespace quill
