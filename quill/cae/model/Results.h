#pragma once

#include <quill/cae/VorCaeManager.h>
#include <quill/cae/VorCaeResult.h>
#include <quill/cae/VorCaeResultStep.h>
#include <quill/cae/model/IdTable.h>

#include <quill/core/containers/FindableList.h>
#include <quill/tarn/base/text/JtString.h>

#include <limits>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

// What results, steps, arrays and legends hold. They name each other by plain pointers. Each knows who holds
// it, and the manager takes it out there before it deletes it.

class _VorCaeResult;
class _VorCaeResultQuantityArray;
class _VorCaeResultQuantityStepLegend;
class _VorCaeResultStep;

/// What the numbers of an array are. Arrays that say the same share one, which becomes one field of a file.
struct _VorCaeResultQuantityArrayHeader {
    struct Base {
        VorString resultType, analysisType;
        VorCaeManager::Location resultLocation = VorCaeResultQuantityArray::VorCAE_LOCATION_NONE;
        VorCaeUnits units;
        bool operator==(const Base& other) const;
        std::size_t hash() const;
    };

    /// Takes as many descriptions as the type has components, or none for a null pointer.
    _VorCaeResultQuantityArrayHeader(Base base, const VorString* descriptions,
                                     VorCaeManager::DimType dimType);
    _VorCaeResultQuantityArrayHeader(const _VorCaeResultQuantityArrayHeader& other) ///< without its arrays
        : base(other.base), descriptions(other.descriptions), dimType(other.dimType), hash(other.hash) {}

    static std::size_t componentsOf(VorCaeManager::DimType dimType); ///< 1, 3 or 6, else 0
    std::size_t components() const { return componentsOf(dimType); }
    bool matches(const _VorCaeResultQuantityArrayHeader& other) const;

    Base base;
    std::vector<VorString> descriptions;
    VorCaeManager::DimType dimType;
    std::size_t hash;       ///< whatever the units; never 0
    bool wasInFile = false; ///< the manager's search by values passes it by from then on
    quill::FindableList<_VorCaeResultQuantityArray*> arrays; ///< that share it, the oldest first
};

class _VorCaeResultQuantityArray final : public VorCaeResultQuantityArray {
  public:
    using Header = _VorCaeResultQuantityArrayHeader;
    explicit _VorCaeResultQuantityArray(Header& header) : header(header) {}

    const double* valuesOf(const VorEntity* id) const; ///< null when it has none
    /// Of ids from one to the other, in the order in which they were made
    bool mayHaveValues(const VorEntity* first, const VorEntity* last) const {
        return first->allocIndex() <= _last && _first <= last->allocIndex();
    }
    bool add(_VorCaeId& id, const double* values); ///< false when it has some
    bool remove(const VorEntity* id) { return id && _entries.erase(id->allocIndex()); }
    void forgetRemoved(const quill::IdTable& ids); ///< before somebody looks at all

    Header& header;
    std::set<_VorCaeResultStep*> steps; ///< that hold it

  private:
    friend class VorCaeResultQuantityArray;
    struct Entry {
        quill::CaeKey id;
        std::size_t first;
    };
    std::unordered_map<long, Entry> _entries; // by allocIndex: ids that were made together lie together
    std::vector<double> _values;              // those of removed ids stay
    std::size_t _knownRemoved = 0;            // so many ids that the table has lost
    long _first = std::numeric_limits<long>::max(), _last = -1;
};

namespace quill {

/// No two legends of an array have the same description.
struct ByDescription {
    std::optional<JtString> operator()(const _VorCaeResultQuantityStepLegend* legend) const;
};

/// An array in a step, with the legends by which it is shown there
struct CaeStepEntry {
    _VorCaeResultQuantityArray* array;
    FindableList<_VorCaeResultQuantityStepLegend*, ByDescription> legends;
};

} // namespace quill

class _VorCaeResultQuantityStepLegend final : public VorCaeResultQuantityStepLegend {
  public:
    static inline const JtString globalKey = "global";
    static JtString localKey(VorCaeManager::Scale scale, const VorString& description);
    JtString searchKey() const { return global ? globalKey : localKey(scale, description); }

    bool global = false;
    std::vector<double> colorRamp;
    // Of a local one
    VorCaeManager::Scale scale = VorCAE_SCALE_LINEAR;
    VorString description;
    std::vector<double> customValues;
    double min = 0, max = 0;
    // Of the global one
    double deformScaleFactor = 1, arrowScaleFactor = 1;
    int pointSize = 0;

    std::set<std::pair<_VorCaeResultStep*, quill::CaeStepEntry*>> holders;
};

class _VorCaeResultStep final : public VorCaeResultStep {
  public:
    using Array = _VorCaeResultQuantityArray;
    using Legend = _VorCaeResultQuantityStepLegend;
    using Entry = quill::CaeStepEntry;
    struct ByArray {
        const VorEntity* operator()(const std::unique_ptr<Entry>& entry) const {
            return entry ? entry->array : nullptr;
        }
    };
    struct ByKind { ///< the hash of a header
        std::size_t operator()(const Array* array) const { return array ? array->header.hash : 0; }
    };

    _VorCaeResultStep(const VorString& name, const VorString& label) : ownName(name), ownLabel(label) {}
    ~_VorCaeResultStep() { removeArrays(0, -1); }

    const quill::FindableList<std::unique_ptr<Entry>, ByArray>& entries() const { return _entries; }
    void append(Array& array);
    bool removeArrays(int start, int count); ///< -1 takes all from there on
    /// The first whose header has that hash and that passes; null when there is none.
    template <class F> Array* findArray(std::size_t hash, F&& passes) const {
        for (int i = _arrays.find(hash); i >= 0; i = _arrays.find(hash, i + 1))
            if (Array* const array = _arrays[std::size_t(i)]; passes(*array)) return array;
        return nullptr;
    }

    void append(Entry& entry, Legend& legend);
    bool removeLegend(Entry& entry, int index);
    void removeLegend(Legend& legend); ///< from all arrays

    static JtString keyOf(const VorString& name, const VorString& label);
    JtString searchKey() const { return keyOf(ownName, ownLabel); }

    const VorString ownName, ownLabel;
    std::set<_VorCaeResult*> results; ///< that hold it

  private:
    quill::FindableList<std::unique_ptr<Entry>, ByArray> _entries;
    quill::FindableList<Array*, ByKind> _arrays; // of the entries
};

class _VorCaeResult final : public VorCaeResult {
  public:
    explicit _VorCaeResult(const VorString& name) : ownName(name) {}
    ~_VorCaeResult() { removeSteps(0, -1); }
    const JtString& searchKey() const;

    /// In its own order. No two have the same name and label.
    const quill::FindableList<_VorCaeResultStep*, quill::ByEntity>& steps() const { return _steps; }
    _VorCaeResultStep* stepNamed(const VorString& name, const VorString& label) const; ///< null without one
    void append(_VorCaeResultStep& step);
    bool removeSteps(int start, int count); ///< -1 takes all from there on

    const VorString ownName;

  private:
    quill::FindableList<_VorCaeResultStep*, quill::ByEntity> _steps;
    std::unordered_map<JtString, _VorCaeResultStep*> _byName;
};
