#include <quill/tarn/storage/segments/CInfoSegment.h>

#include <algorithm>

namespace Jt {
namespace {

template <class Entries> auto findKey(Entries& entries, const JtPropAtom* key) {
    return std::find_if(entries.begin(), entries.end(),
                        [&](const auto& entry) { return key && *entry.key == *key; });
}

} // namespace

const JtPropAtom* CInfoSegment::find(const JtPropAtom* key) const {
    const auto known = findKey(_entries, key);
    return known == _entries.end() ? nullptr : known->value.get();
}

bool CInfoSegment::insert(const SharedPtr<JtPropAtom>& key, const SharedPtr<JtPropAtom>& value) {
    if (!as<JtStringPropAtom>(key) || !as<JtStringPropAtom>(value)) return false;
    const auto known = findKey(_entries, key.get());
    if (known == _entries.end())
        _entries.push_back({key, value});
    else
        known->value = value;
    return true;
}

bool CInfoSegment::insert(const JtString& key, const JtString& value) {
    return insert(make<JtStringPropAtom>(key), make<JtStringPropAtom>(value));
}

bool CInfoSegment::remove(const JtPropAtom* key) {
    const auto known = findKey(_entries, key);
    if (known == _entries.end()) return false;
    _entries.erase(known);
    return true;
}

} // namespace Jt
