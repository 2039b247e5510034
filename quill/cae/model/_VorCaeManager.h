#pragma once

#include <quill/cae/model/IdTable.h>
#include <quill/cae/model/Results.h>
#include <quill/core/Indexed.h>

#include <unordered_map>

class JtNode;
class _VorPart;

namespace quill {

inline constexpr const char* caeResultsKey = "JT_PROP_CAE_RESULTS";
inline constexpr const char* caeLegendKey = "JT_PROP_CAE_LEGEND";

/// Objects in the order in which they were made
template <class T> class OwnedList : public FindableList<std::unique_ptr<T>, ByEntity> {
  public:
    template <class... Arguments> T* make(Arguments&&... arguments) {
        this->push_back(std::make_unique<T>(std::forward<Arguments>(arguments)...));
        return this->back().get();
    }
    /// What a host's pointer leads to; null for that of one that is gone, which is never followed.
    T* known(const VorEntity* entity) const {
        return this->contains(entity) ? static_cast<T*>(const_cast<VorEntity*>(entity)) : nullptr;
    }
    bool destroy(const VorEntity* entity) { return removeAt(*this, indexOf(*this, entity), 1); }
};

/// The same for those that are searched by a text, which T::searchKey() tells and which never changes. The
/// table catches up with new ones when somebody searches: they may get their texts after they were made.
template <class T> class SearchedList : public OwnedList<T> {
    using List = OwnedList<T>;

  public:
    const FindableList<T*>& allOf(const JtString& key) {
        for (; _known < this->size(); ++_known) {
            T* const each = (*this)[_known].get();
            _byKey[each->searchKey()].push_back(each);
        }
        static const FindableList<T*> none;
        const auto found = _byKey.find(key);
        return found == _byKey.end() ? none : found->second;
    }
    T* firstOf(const JtString& key) { return allOf(key).empty() ? nullptr : allOf(key).front(); }

    bool destroy(const VorEntity* entity) {
        const int place = indexOf(*this, entity);
        if (place < 0) return false;
        if (std::size_t(place) < _known) {
            --_known;
            const T* const known = (*this)[std::size_t(place)].get();
            const auto same = _byKey.find(known->searchKey());
            removeAt(same->second, indexOf(same->second, known), 1);
            if (same->second.empty()) _byKey.erase(same);
        }
        return removeAt(static_cast<List&>(*this), place, 1);
    }
    void clear() {
        _byKey.clear();
        _known = 0;
        List::clear();
    }

  private:
    std::unordered_map<JtString, FindableList<T*>> _byKey;
    std::size_t _known = 0; // so many of the list are in it
};

} // namespace quill

class _VorCaeManager final : public VorCaeManager {
  public:
    using Header = _VorCaeResultQuantityArrayHeader;

    static _VorCaeManager* instance(); ///< null while the library doesn't run
    static _VorCaeManager* enabled();  ///< null also while VorCAE_MANAGER_ENABLE is off

    _VorCaeResultQuantityArray* createArray(const Header& header); ///< null, with a warning, for a bad one
    Header* headerLike(const Header& header); ///< the one that arrays share, if there is any

    // Files (documents/). Both documents stand on the group of a part's finest level.

    bool _partHasCaeIds(_VorPart& part);
    /// For a part whose levels are built. The shapes of the finest are replaced by copies that carry the
    /// numbers.
    bool writeJSON(_VorPart& part, VorEntityList* faults);
    /// Takes the numbers off the shapes of the part's level 0 as it adds them to what is here. Where others
    /// have the same ids, the part keeps its documents and those numbers for the next file.
    void readJSON(const JtNode& node, _VorPart& part, VorEntityList* faults);
    /// Leaves the documents to the part, for its next file.
    static void keepUnread(const JtNode& node, _VorPart& part);

    VorString title;
    int version = 1;
    double fileFormat = 1;

    // Each names only what stands above it, and goes before that.
    quill::IdTable ids;
    std::unordered_multimap<std::size_t, Header> headers; ///< by their hash; they stay when their arrays go
    quill::OwnedList<_VorCaeResultQuantityArray> arrays;
    quill::SearchedList<_VorCaeResultQuantityStepLegend> legends;
    quill::SearchedList<_VorCaeResultStep> steps;
    quill::SearchedList<_VorCaeResult> results;
};
