#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/base/JtGUID.h>
#include <quill/tarn/base/memory/Array.h>

#include <cstdint>
#include <vector>

class JtVertexRecordPool;

namespace Jt {

/// Values that vertex records carry besides their bindings: for each active step one array, which grows with
/// the pool. New values are 0.
class AuxVertexField : public JtBase {
  public:
    JT_TYPE(AuxVertexField, JtBase)

    /// What one record holds. Any other kind holds nothing.
    enum Kind : unsigned { tInt32 = 21, tDouble = 41, tDouble3 = 43, tDouble6 = 45, tOther = 49 };

    AuxVertexField() = default;
    AuxVertexField(const AuxVertexField& other); ///< the same values, bound to no pool
    AuxVertexField& operator=(const AuxVertexField&) = delete;

    const JtGUID& guid() const { return _guid; }
    unsigned kind() const { return _kind; }
    bool flag() const { return _flag; }
    unsigned char mode() const { return _mode; }
    bool isBound() const { return _bound; }

    void setGUID(const JtGUID& guid); ///< the identity and the kind of a bound field stay: these raise
    void setKind(unsigned kind);
    void setFlag(bool flag) { _flag = flag; }
    void setMode(unsigned char mode) { _mode = mode; }

    unsigned numSteps() const { return unsigned(_steps.size()); }
    void setSteps(unsigned count);    ///< steps that go lose their values
    bool activateStep(unsigned step); ///< false past the last step
    bool isStepActive(unsigned step) const { return step < _steps.size() && _steps[step].active; }
    void setStepMask(bool all) { _mask.assign(_steps.size(), all); }
    void setStepMask(unsigned step, bool on); ///< raises past the last step
    const std::vector<bool>& stepMask() const { return _mask; }

    unsigned numRecords() const { return _records; }
    int numComponents() const; ///< numbers a record: 1, 3 or 6, else 0
    /// The values of an active step. Null for another step, and for a kind that holds other numbers.
    std::int32_t* ints(unsigned step);
    const std::int32_t* ints(unsigned step) const;
    double* doubles(unsigned step);
    const double* doubles(unsigned step) const;
    /// The same as bytes, for the file. setBytes() is false when the length isn't what the step must have.
    std::span<const std::uint8_t> bytes(unsigned step) const;
    bool setBytes(unsigned step, Array<std::uint8_t>&& bytes);

  private:
    friend class ::JtVertexRecordPool;
    struct Step {
        bool active = false;
        Array<std::uint8_t> values;
    };
    std::size_t width() const; // bytes a record
    void makeRoom(std::size_t records);
    void resize(unsigned records);
    // The steps of the other field become active here too, so that nothing is left behind.
    void copyValues(const AuxVertexField& from, std::span<const unsigned> records, unsigned first);

    JtGUID _guid;
    unsigned _kind = tOther;
    unsigned _records = 0;
    bool _flag = false;
    bool _bound = false;
    unsigned char _mode = 0;
    std::vector<Step> _steps;
    std::vector<bool> _mask;
};

} // namespace Jt
