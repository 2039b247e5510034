#pragma once

#include <quill/core/containers/_VorEntityList.h>
#include <quill/tarn/base/memory/Few.h>
#include <quill/tarn/base/text/JtString.h>

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace quill {

/// Finds the entries of a list by their tokens, the first ones first. It catches up with new entries when
/// somebody asks, and begins anew once any token has changed since.
template <class T> class ByToken {
  public:
    struct Place {
        T* entry;
        std::size_t number; ///< rising in the list
    };
    void follow(const _VorEntityList& list, std::size_t changes, auto&& tokenOf, auto&& isChosen) {
        if (changes != _changes) *this = {}, _changes = changes;
        for (; _known < list.size(); ++_known) {
            const Place place{static_cast<T*>(list.begin()[_known]), ++_last};
            _places[tokenOf(*place.entry)].push_back(place);
            if (isChosen(*place.entry)) _chosen.push_back(place);
        }
    }
    const std::vector<Place>& chosen() const { return _chosen; }
    const Jt::Few<Place>& find(const JtString& token) const {
        static const Jt::Few<Place> none;
        const auto same = _places.find(token);
        return same == _places.end() ? none : same->second;
    }
    void remove(const T* entry, const JtString& token, int index) { ///< the one at that index
        if (index >= _known) return;
        const auto same = _places.find(token);
        if (same == _places.end() || std::ranges::count(same->second, entry, &Place::entry) != 1) {
            *this = {}; // its token has changed, or it is there several times
            return;
        }
        const auto* place = std::ranges::find(same->second, entry, &Place::entry);
        same->second.remove(std::size_t(place - same->second.begin()));
        if (same->second.empty()) _places.erase(same);
        std::erase_if(_chosen, [=](const Place& each) { return each.entry == entry; });
        --_known;
    }

  private:
    std::unordered_map<JtString, Jt::Few<Place>> _places;
    std::vector<Place> _chosen;
    int _known = 0; // so many of the list
    std::size_t _last = 0, _changes = 0;
};

} // namespace quill
