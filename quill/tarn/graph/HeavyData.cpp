/*
 * Holds a value that is either given or unpacked on demand. Because ensure() keeps _packed after
 * loading, unload() can drop the value and a later ensure() reads it again; set() and setPacked()
 * each discard the other form.
 */
#include <quill/tarn/graph/HeavyData.h>

#include <quill/tarn/base/Errors.h>

namespace Jt {

HeavyData::HeavyData() = default;
HeavyData::HeavyData(const HeavyData&) = default;
HeavyData& HeavyData::operator=(const HeavyData&) = default;
HeavyData::~HeavyData() = default;

bool HeavyData::ensure() const {
    if (_value) return true;
    if (!_packed) return false;
    try {
        _value = _packed->load();
    } catch (const StdException& e) {
        throwStdError(e.code(), e.where());
    }
    return bool(_value);
}

void HeavyData::set(const SharedPtr<JtBase>& value) {
    _value = value;
    _packed.reset();
}

void HeavyData::setPacked(const SharedPtr<const PackedData>& packed) {
    _value.reset();
    _packed = packed;
}

} // namespace Jt
