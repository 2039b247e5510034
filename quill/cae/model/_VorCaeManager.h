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
template <class T> class OwnedList : public std::vector<std::unique_ptr<T>> {
  public:
    template <class... Arguments> T* make(Arguments&&... arguments) {
        return this->emplace_back(std::make_unique<T>(std::forward<Arguments>(arguments)...)).get();
    }
    /// The first that passes the test; null when none does.
    template <class Test> T* first(Test&& test) const {
        for (const auto& each : *this)
            if (test(*each)) return each.get();
        return nullptr;
    }
    bool destroy(const VorEntity* entity) { return removeAt(*this, indexOf(*this, entity), 1); }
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
    /// For a part that a host kept since an earlier run of the library. False when what came since is in the
    /// way.
    static bool bringBackResultsOf(_VorPart& part);
    bool isEmpty() const { return ids.all().empty() && arrays.empty() && steps.empty() && results.empty(); }
    /// For a part whose levels are built. The shapes of the finest are replaced by copies that carry the
    /// numbers.
    bool writeJSON(_VorPart& part, VorEntityList* faults);
    /// Takes the numbers off the shapes of the part's level 0 as it adds them to what is here.
    void readJSON(const JtNode& node, _VorPart& part, VorEntityList* faults);

    VorString title;
    int version = 1;
    double fileFormat = 1;

    // Each names only what stands above it, and goes before that.
    quill::IdTable ids;
    std::unordered_multimap<std::size_t, Header> headers; ///< by their hash; they stay when their arrays go
    quill::OwnedList<_VorCaeResultQuantityArray> arrays;
    quill::OwnedList<_VorCaeResultQuantityStepLegend> legends;
    quill::OwnedList<_VorCaeResultStep> steps;
    quill::OwnedList<_VorCaeResult> results;
};
