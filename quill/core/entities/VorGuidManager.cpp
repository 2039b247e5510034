/*
 * Creates GUIDs, finds them by text, type or index, and lists the moniker GUIDs as XML. The public
 * manager notes its calls in the journal and leaves the work to its implementation, which owns the
 * GUIDs. create() looks for a known text before it makes anything, and add() then enters the new
 * GUID in the overall list, the moniker list and the text index. One manager serves the library,
 * from initGuidManager() to finiGuidManager().
 */
#include <quill/core/VorGuidManager.h>

#include <quill/core/Indexed.h>
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorXTMonikerGuid.h>
#include <quill/core/entities/_VorGuidImpl.h>
#include <quill/core/entities/_VorGuidManagerImpl.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <ostream>
#include <string_view>
#include <utility>

using quill::Call;

namespace {

VorGuidManager* manager = nullptr;

// {01234567-89ab-cdef-0123-456789abcdef}
constexpr std::string_view monikerForm = "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";

// With both ends given, std::equal also demands the same length. Each x in the form stands for a
// digit or a lower-case letter from a to f; capitals are refused.
bool hasMonikerForm(std::string_view text) {
    return std::equal(text.begin(), text.end(), monikerForm.begin(), monikerForm.end(),
                      [](char c, char form) {
                          return form == 'x' ? (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') : c == form;
                      });
}

} // namespace

VorGuidManager::VorGuidManager() : _impl(std::make_unique<_VorGuidManagerImpl>()) {}
// A copy starts out empty. If it shared the pointers, both managers would destroy the same GUIDs.
VorGuidManager::VorGuidManager(const VorGuidManager&) : VorGuidManager() {}
VorGuidManager::~VorGuidManager() = default;

VorGuid* VorGuidManager::createGuid(VorEntity::TypeID guidType, const VorString& uidString) {
    Call call(this, className, "createGuid");
    if (call) {
        call.in("guidType", guidType);
        call.in("uidString", uidString);
    }
    return call.result(_impl->create(guidType, uidString));
}

int VorGuidManager::findGuid(const VorString& uidString, VorGuid*& guid) const {
    Call call(this, className, "findGuid");
    if (call) {
        call.in("uidString", uidString);
        call.out("guid", guid);
    }
    // An empty text finds nothing, even if a GUID was created with one.
    guid = uidString.isEmpty() ? nullptr : _impl->find(uidString);
    return call.status(guid != nullptr);
}

VorGuid* VorGuidManager::guid(int index, VorEntity::TypeID guidType) const {
    Call call(this, className, "guid");
    if (call) {
        call.in("index", index);
        call.in("guidType", guidType);
    }
    return call.result<VorGuid*>(quill::entityAt(_impl->ofType(guidType), index));
}

int VorGuidManager::numGuids(VorEntity::TypeID guidType) const {
    Call call(this, className, "numGuids");
    if (call) call.in("guidType", guidType);
    return call.result(quill::countOf(_impl->ofType(guidType)));
}

// Pointers that create() and find() gave out end here together with the manager.
_VorGuidManagerImpl::~_VorGuidManagerImpl() {
    for (VorGuid* guid : guids) quill::destroy(guid);
}

VorGuidManager* _VorGuidManagerImpl::createManager() { return new VorGuidManager; }

VorGuid* _VorGuidManagerImpl::find(const VorString& text) const {
    const auto guid = _byText.find(quill::core(text));
    return guid == _byText.end() ? nullptr : guid->second;
}

const _VorGuidManagerImpl::Guids& _VorGuidManagerImpl::ofType(VorEntity::TypeID type) const {
    // The result is a reference, so the empty list for other types has to outlive the call.
    static const Guids none;
    return type == VorEntity::VorGUID ? guids : type == VorEntity::VorXTMONIKERGUID ? _monikers : none;
}

// Only the list of all GUIDs owns them; the other two containers merely point to them. A new
// container of this kind must not destroy them either.
VorGuid* _VorGuidManagerImpl::add(VorGuid* guid) {
    guids.push_back(guid);
    if (guid->typeID() == VorEntity::VorXTMONIKERGUID) _monikers.push_back(guid);
    _byText.emplace(quill::core(guid->_impl->text), guid);
    return guid;
}

VorGuid* _VorGuidManagerImpl::create(VorEntity::TypeID type, const VorString& text) {
    // A known text wins whatever type is asked for, so a request for a moniker GUID can return a
    // plain one.
    if (VorGuid* known = find(text)) return known;
    if (type == VorEntity::VorGUID) return add(new VorGuid(std::make_unique<_VorGuidImpl>(text)));

    // The form has 38 characters. A text of 45 is cut to its first 38, while one of 37 is refused
    // below without a message. Only a text that is long enough but breaks the form is reported.
    const std::string moniker =
        quill::utf8(text).substr(0, monikerForm.size()); // what follows is no part of it
    if (type != VorEntity::VorXTMONIKERGUID || moniker.size() < monikerForm.size()) return nullptr;
    if (!hasMonikerForm(moniker)) {
        quill::post(VorInfo::VorERROR, "VorGuidManager::createGuid( VorEntity::TypeID, char* )",
                    quill::lineEnd, "Input GUID string is not valid.", quill::lineEnd);
        return nullptr;
    }
    const VorString shortened = quill::toVorString(moniker);
    // The shortened text needs a search of its own: the full one may be new while its first 38
    // characters are already known.
    if (VorGuid* known = find(shortened)) return known;
    return add(new VorXTMonikerGuid(std::make_unique<_VorXTMonikerGuidImpl>(shortened)));
}

// A GUID from elsewhere gives the index -1 and yet the result 1; only null gives 0. Callers must
// therefore look at the index.
int _VorGuidManagerImpl::getIndex(const VorGuid* guid, int& index) const {
    const auto place = std::ranges::find(guids, guid);
    index = place == guids.end() ? -1 : int(place - guids.begin());
    return guid != nullptr;
}

int _VorGuidManagerImpl::printXML(std::ostream& out, int* status, int mode) const {
    *status = 0;
    if (!out.good()) {
        *status = 1001;
        return 0;
    }
    int id = 0;
    for (const VorGuid* guid : guids) {
        // The numbers count moniker GUIDs alone: in a list of one plain GUID and two monikers, the
        // monikers get 1 and 2.
        if (mode != 0 || guid->typeID() != VorEntity::VorXTMONIKERGUID) continue;
        // The table is opened by the first moniker GUID, so without any nothing is written, not
        // even an empty table.
        if (++id == 1) out << "<GuidTable>" << std::endl;
        guid->_impl->printXML(id, out, status, mode);
    }
    if (id > 0) out << "</GuidTable>" << std::endl;
    return 1;
}

VorGuidManager* VorEntityFactory::getGuidManager() {
    Call call(className, "getGuidManager");
    return call.result(manager);
}

void quill::initGuidManager() { manager = _VorGuidManagerImpl::createManager(); }
// The pointer is cleared before the manager is destroyed, so getGuidManager() already gives null
// while the GUIDs are ending.
void quill::finiGuidManager() { quill::destroy(std::exchange(manager, nullptr)); }
