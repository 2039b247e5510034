/*
 * Keeps extra values for vertex records as raw bytes, one array for each active step, and reads
 * them as integers or doubles according to the kind. While a field is bound, the pool sets the
 * record count and calls makeRoom(), resize() and copyValues(); an array of an active step is
 * width() times that count long. Inactive steps are passed over until activateStep() sizes them.
 */
#include <quill/tarn/mesh/records/AuxVertexField.h>

namespace Jt {

// _bound is left out on purpose: the copy belongs to no pool and can be given another identity or
// kind.
AuxVertexField::AuxVertexField(const AuxVertexField& other)
    : JtBase(other), _guid(other._guid), _kind(other._kind), _records(other._records), _flag(other._flag),
      _mode(other._mode), _steps(other._steps), _mask(other._mask) {}

int AuxVertexField::numComponents() const {
    switch (_kind) {
    case tInt32:
    case tDouble:
        return 1;
    case tDouble3:
        return 3;
    case tDouble6:
        return 6;
    default:
        return 0;
    }
}

// 4 bytes for tInt32, 24 for tDouble3, and 0 for a kind without numbers, whose arrays therefore
// stay empty.
std::size_t AuxVertexField::width() const {
    return std::size_t(numComponents()) * (_kind == tInt32 ? sizeof(std::int32_t) : sizeof(double));
}

void AuxVertexField::setGUID(const JtGUID& guid) {
    // A pool finds its fields by this value and lets each occur once, so it must not change while
    // bound.
    if (_bound) throwStdException(JtSTATE);
    _guid = guid;
}

void AuxVertexField::setKind(unsigned kind) {
    if (_bound) throwStdException(JtSTATE);
    _kind = kind;
    for (Step& step : _steps) step.values.resize(width() * _records, 0);
}

void AuxVertexField::setSteps(unsigned count) {
    _steps.resize(count);
    // The mask keeps the length of the steps; new entries are off, and new steps inactive.
    _mask.resize(count);
}

void AuxVertexField::setStepMask(unsigned step, bool on) {
    if (step >= _mask.size()) throwStdException(JtINDEX);
    _mask[step] = on;
}

bool AuxVertexField::activateStep(unsigned step) {
    if (step >= _steps.size()) return false;
    _steps[step].active = true;
    // The step missed earlier calls of resize(), so it catches up here. Activating it again
    // changes nothing.
    _steps[step].values.resize(width() * _records, 0);
    return true;
}

std::span<const std::uint8_t> AuxVertexField::bytes(unsigned step) const {
    if (!isStepActive(step)) return {};
    return _steps[step].values;
}

bool AuxVertexField::setBytes(unsigned step, Array<std::uint8_t>&& bytes) {
    // The length must match exactly: 10 records of tDouble3 need 240 bytes. On a mismatch the
    // caller's array isn't moved from.
    if (!isStepActive(step) || bytes.size() != width() * _records) return false;
    _steps[step].values = std::move(bytes);
    return true;
}

const std::int32_t* AuxVertexField::ints(unsigned step) const {
    return _kind == tInt32 ? reinterpret_cast<const std::int32_t*>(bytes(step).data()) : nullptr;
}
const double* AuxVertexField::doubles(unsigned step) const {
    return _kind == tInt32 ? nullptr : reinterpret_cast<const double*>(bytes(step).data());
}
std::int32_t* AuxVertexField::ints(unsigned step) {
    return const_cast<std::int32_t*>(std::as_const(*this).ints(step));
}
double* AuxVertexField::doubles(unsigned step) {
    return const_cast<double*>(std::as_const(*this).doubles(step));
}

// Takes the total number of records, not the number to be added.
void AuxVertexField::makeRoom(std::size_t records) {
    for (Step& step : _steps)
        if (step.active) step.values.makeRoom(width() * records);
}

void AuxVertexField::resize(unsigned records) {
    for (Step& step : _steps)
        if (step.active) step.values.resize(width() * records, 0);
    _records = records;
}

void AuxVertexField::copyValues(const AuxVertexField& from, std::span<const unsigned> records,
                                unsigned first) {
    if (from._kind != _kind) return;
    // Needs this field resized already to hold first plus all the copied records.
    if (from.numSteps() > numSteps()) setSteps(from.numSteps());
    const std::size_t width = this->width();
    for (unsigned s = 0; s < from.numSteps(); ++s) {
        if (!from.isStepActive(s) || (!isStepActive(s) && !activateStep(s)) || width == 0) continue;
        const std::uint8_t* source = from._steps[s].values.data();
        // With 24 bytes a record and first = 10, record 4 goes from byte 96 to byte 240. The
        // pointers are taken after activateStep(), which may move the array.
        std::uint8_t* to = _steps[s].values.data() + first * width;
        for (std::size_t i = 0; i < records.size(); ++i)
            std::memcpy(to + i * width, source + records[i] * width, width);
    }
}

} // namespace Jt
