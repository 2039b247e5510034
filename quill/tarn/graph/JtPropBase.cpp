/*
 * Keeps properties as a list of key and value atoms and searches it from the front, comparing the
 * atoms themselves and not their addresses. addProp() replaces the entry of an equal key instead
 * of adding a second one. The overloads that take a string wrap it in a temporary atom and use the
 * same search.
 */
#include <quill/tarn/graph/JtPropBase.h>

#include <quill/tarn/base/Errors.h>

#include <algorithm>

namespace {

template <class Props> auto findProp(Props& props, const JtPropAtom& key) {
    return std::find_if(props.begin(), props.end(), [&](const JtPropBase::Prop& p) { return *p.key == key; });
}

// Serves for the length of one search; the atom made from it is a local of the caller and isn't
// put into the list.
JtStringPropAtom lookingAt(const JtString& text) { return JtString::borrowing(text.data(), text.size()); }

} // namespace

bool JtPropBase::addProp(Jt::SharedPtr<JtPropAtom> key, Jt::SharedPtr<JtPropAtom> value, bool) {
    if (!key || !value) {
        Jt::throwStdError(JtNULL);
        return false;
    }
    const auto known = findProp(_props, *key);
    if (known == _props.end())
        _props.push_back({std::move(key), std::move(value)});
    else
        *known = {std::move(key), std::move(value)}; // the new key too: the late-load mark may have changed
    return true;
}

Jt::SharedPtr<JtPropAtom> JtPropBase::propValue(const JtPropAtom* key, bool) const {
    if (!key) return nullptr;
    const auto known = findProp(_props, *key);
    return known == _props.end() ? nullptr : known->value;
}

Jt::SharedPtrVec<JtPropAtom> JtPropBase::allPropKeys(bool) const {
    Jt::SharedPtrVec<JtPropAtom> keys;
    keys.reserve(_props.size());
    // The keys come in list order and are shared, so they outlive a later removal of their
    // property.
    for (const Prop& p : _props) keys.push_back(p.key);
    return keys;
}

bool JtPropBase::removeProp(const JtPropAtom* key, bool) {
    if (!key) return false;
    const auto known = findProp(_props, *key);
    if (known != _props.end()) _props.remove(std::size_t(known - _props.begin()));
    // Success means that the key is absent afterwards, so removing one that was never there is
    // true as well; only a null key gives false.
    return true;
}

Jt::SharedPtr<JtPropAtom> JtPropBase::propValue(const JtString& key) const {
    const JtStringPropAtom atom = lookingAt(key);
    return propValue(&atom);
}
bool JtPropBase::removeProp(const JtString& key) {
    const JtStringPropAtom atom = lookingAt(key);
    return removeProp(&atom);
}

namespace Jt {

const SharedPtr<JtPropAtom> jtPropName = make<JtStringPropAtom>(JtString("JT_PROP_NAME"));
const SharedPtr<JtPropAtom> jtPropMeasurementUnits =
    make<JtStringPropAtom>(JtString("JT_PROP_MEASUREMENT_UNITS"));

} // namespace Jt
