#pragma once

#include <quill/cae/VorCaeManager.h>
#include <quill/cae/VorCaeResult.h>
#include <quill/cae/VorCaeResultStep.h>
#include <quill/cae/model/_VorCaeId.h>

#include <quill/tarn/base/memory/Few.h>
#include <quill/tarn/base/text/JtString.h>

#include <memory>
#include <unordered_map>
#include <vector>

// What results, steps, arrays and legends hold. They name each other by plain pointers, which the manager
// takes out before it deletes one.

class _VorCaeResultQuantityArray;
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

    static std::size_t componentsOf(VorCaeManager::DimType dimType); ///< 1, 3 or 6, else 0
    std::size_t components() const { return componentsOf(dimType); }
    bool matches(const _VorCaeResultQuantityArrayHeader& other) const;
    std::size_t hash() const;

    Base base;
    std::vector<VorString> descriptions;
    VorCaeManager::DimType dimType;
    bool wasInFile = false;                      ///< the manager's search by values passes it by from then on
    Jt::Few<_VorCaeResultQuantityArray*> arrays; ///< that share it, the oldest first
};

class _VorCaeResultQuantityArray final : public VorCaeResultQuantityArray {
  public:
    using Header = _VorCaeResultQuantityArrayHeader;
    explicit _VorCaeResultQuantityArray(Header& header) : header(header) {}

    const double* valuesOf(const VorEntity* id) const; ///< null when it has none
    bool add(_VorCaeId& id, const double* values);     ///< false when it has some
    bool remove(const VorEntity* id) { return id && _entries.erase(id->allocIndex()); }

    Header& header;
    Jt::Few<_VorCaeResultStep*> steps; ///< that hold it

  private:
    friend class VorCaeResultQuantityArray;
    struct Entry {
        _VorCaeId* id;
        std::size_t first;
    };
    std::unordered_map<long, Entry> _entries; // by allocIndex: ids that were made together lie together
    std::vector<double> _values;              // those of removed ids stay
};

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
};

class _VorCaeResultStep final : public VorCaeResultStep {
  public:
    _VorCaeResultStep(const VorString& name, const VorString& label) : ownName(name), ownLabel(label) {}
    ~_VorCaeResultStep() { removeArrays(0, -1); }

    bool isNamed(const VorString& name, const VorString& label) const {
        return ownName == name && ownLabel == label;
    }

    struct Entry {
        _VorCaeResultQuantityArray* array;
        std::vector<_VorCaeResultQuantityStepLegend*> legends;
    };
    bool removeArrays(int start, int count); ///< -1 takes all from there on

    JtString searchKey() const; ///< CaeSteps::keyOf() of its name and label

    const VorString ownName, ownLabel;
    std::vector<Entry> entries;
};

/// The steps of a result, in its order. No two have the same name and label.
class CaeSteps : private std::vector<_VorCaeResultStep*> {
  public:
    using vector::begin, vector::end, vector::size, vector::operator[];

    void push_back(_VorCaeResultStep* step);
    void erase(const_iterator first, const_iterator last);
    _VorCaeResultStep* named(const VorString& name,
                             const VorString& label) const; ///< null when there is none
    static JtString keyOf(const VorString& name, const VorString& label);

  private:
    std::unordered_map<JtString, _VorCaeResultStep*> _byName;
};

class _VorCaeResult final : public VorCaeResult {
  public:
    explicit _VorCaeResult(const VorString& name) : ownName(name) {}
    const JtString& searchKey() const;

    const VorString ownName;
    CaeSteps steps;
};
