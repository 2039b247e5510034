/*
 * Entries lie in a vector in the order their keys first came, and a map leads from a key's text to
 * its index there, so the two must grow together.
 */
#include <quill/tarn/storage/segments/CInfoSegment.h>

namespace Jt {

const JtPropAtom* CInfoSegment::find(const JtPropAtom* key) const {
    const auto* const text = as<const JtStringPropAtom>(key);
    const auto known = text ? _places.find(text->value()) : _places.end();
    return known == _places.end() ? nullptr : _entries[known->second].value.get();
}

bool CInfoSegment::insert(const SharedPtr<JtPropAtom>& key, const SharedPtr<JtPropAtom>& value) {
    const auto* const text = as<const JtStringPropAtom>(key.get());
    if (!text || !as<JtStringPropAtom>(value)) return false;
    // The size before the push is the new entry's index. A known key keeps its place and its first
    // key atom.
    if (const auto [known, isNew] = _places.emplace(text->value(), _entries.size()); isNew)
        _entries.push_back({key, value});
    else
        _entries[known->second].value = value;
    return true;
}

bool CInfoSegment::insert(const JtString& key, const JtString& value) {
    return insert(make<JtStringPropAtom>(key), make<JtStringPropAtom>(value));
}

} // namespace Jt
