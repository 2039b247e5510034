/*
 * Decides which property keys are held back, with one filter for the process that exists between
 * initPropertyFilter and finiPropertyFilter. A filter is a list of keys and a direction: it holds
 * back either the listed keys or those not listed. While a Scope lives, an exporter's own keys
 * count as well, either in the same list or, when their direction differs, in a second filter that
 * holdsBack also asks.
 */
#include <quill/attributes/properties/_VorPropertyFilter.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Indexed.h>
#include <quill/core/Services.h>
#include <quill/core/text/StringConstants.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <utility>

using namespace quill;

namespace {
// A reference to an object on the heap that is not deleted: no destructor of the pointer runs at
// the end of the process, and finiPropertyFilter is what lets the filter go.
auto& globalPropertyFilter = *new VorEntityPtr<_VorPropertyFilter>;
} // namespace

void quill::initPropertyFilter() { globalPropertyFilter = new _VorPropertyFilter; }
void quill::finiPropertyFilter() { globalPropertyFilter.reset(); }
_VorPropertyFilter* _VorPropertyFilter::instance() { return globalPropertyFilter; }

VorPropertyFilter* VorEntityFactory::createPropertyFilter() {
    Call call(className, "createPropertyFilter");
    return call.result<VorPropertyFilter*>(globalPropertyFilter);
}

bool _VorPropertyFilter::holdsBack(const JtString& jtKey) const {
    // With _exclude set, a listed key is held back; without it, a key that isn't listed. An empty
    // key passes in both cases.
    return !jtKey.empty() && (hasKey(jtKey) == _exclude || (_other && _other->holdsBack(jtKey)));
}

// Keys to leave out and keys to let go don't mix: what either filter holds back stays out then.
_VorPropertyFilter::Scope::Scope(const Addition& added) : _added(added) {
    // Used without a null check: the filter has to exist before a Scope is made, and until that
    // ends.
    _VorPropertyFilter* filter = globalPropertyFilter;
    if (added.exclude != filter->_exclude) {
        filter->_other = new _VorPropertyFilter;
        filter = filter->_other;
        filter->_exclude = added.exclude;
    }
    for (const JtString& key : added.keys) filter->_keys.push_back(key);
}

_VorPropertyFilter::Scope::~Scope() {
    // If there was a second filter, it took all the added keys, and the list of the main one needs
    // no repair.
    if (std::exchange(globalPropertyFilter->_other, {})) return;
    auto& keys = globalPropertyFilter->_keys;
    // Added keys went to the end, so the last equal key is the one to take: the same key set
    // earlier by the host stays.
    for (const JtString& key : _added.keys) // a callback may have removed it
        if (const int last = keys.findLast(key); last >= 0) keys.take(std::size_t(last));
}

int VorPropertyFilter::addFilter(const VorString& key) {
    Call call(this, className, "addFilter");
    if (call) call.in("key", key);
    // "Size" and "Size::" are both stored as "Size::".
    const bool isWhole = core(key).utf8().ends_with("::"); // as getProp answers it
    impl(*this)._keys.push_back(isWhole ? core(key) : core(key) + stringConstantImpl(StringId::SCOPE));
    return call.status(1);
}

int VorPropertyFilter::removeFilter(int index) {
    Call call(this, className, "removeFilter");
    if (call) call.in("index", index);
    auto& keys = impl(*this)._keys;
    if (!hasIndex(keys, index)) return call.status(0);
    keys.take(std::size_t(index));
    return call.status(1);
}

int VorPropertyFilter::findKey(const VorString& key) const {
    Call call(this, className, "findKey");
    if (call) call.in("key", key);
    return call.result(impl(*this)._keys.find(core(key)));
}

int VorPropertyFilter::isFiltered(const VorString& key) const {
    Call call(this, className, "isFiltered");
    if (call) call.in("key", key);
    return call.result(int(impl(*this).holdsBack(core(key))));
}

int VorPropertyFilter::setFilterDirection(int exclude) {
    Call call(this, className, "setFilterDirection");
    if (call) call.in("exclude", exclude);
    impl(*this)._exclude = exclude != 0;
    return call.status(1);
}

int VorPropertyFilter::getFilterDirection(int& exclude) const {
    Call call(this, className, "getFilterDirection");
    if (call) call.out("exclude", exclude);
    exclude = impl(*this)._exclude;
    return call.status(1);
}

int VorPropertyFilter::numFilters() const {
    Call call(this, className, "numFilters");
    return call.result(int(impl(*this)._keys.size()));
}

VorString VorPropertyFilter::filterKey(int index) const {
    Call call(this, className, "filterKey");
    if (call) call.in("index", index);
    const auto& keys = impl(*this)._keys;
    return call.result(hasIndex(keys, index) ? toVorString(keys[std::size_t(index)]) : VorString());
}

int VorPropertyFilter::operator==(const VorPropertyFilter& otherFilter) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherFilter", otherFilter);
    return call.result(int(std::ranges::equal(impl(*this)._keys, impl(otherFilter)._keys)));
}
