/*
 * Gives access to the text of a GUID and to the application name of a moniker GUID, and writes
 * both kinds out. The public classes hold an implementation object and do without it if it is
 * null. For XML, each kind's printXML() picks the element name and the application, and
 * printElement() does the writing for both.
 */
#include <quill/core/VorGuid.h>

#include <quill/core/VorXTMonikerGuid.h>
#include <quill/core/entities/_VorGuidImpl.h>
#include <quill/core/text/Margin.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <ostream>

using quill::Call;

namespace {

constexpr int streamFailed = 1001;

// Hands a text out the way getters do: 0 for an empty one.
int hand(const VorString& text, VorString& out) {
    out = text;
    return !text.isEmpty();
}

} // namespace

VorGuid::VorGuid(std::unique_ptr<_VorGuidImpl> impl) : _impl(std::move(impl)) {}
// A copy gets no implementation: its text reads as empty and getUidString() gives 0.
VorGuid::VorGuid(const VorGuid&) : VorEntity() {}
VorGuid::~VorGuid() = default;

int VorGuid::getUidString(VorString& uidString) const {
    Call call(this, className, "getUidString");
    if (call) call.out("uidString", uidString);
    return call.status(hand(_impl ? _impl->text : VorString(), uidString));
}

int VorXTMonikerGuid::setAppName(const VorString& appName) {
    Call call(this, className, "setAppName");
    if (call) call.in("appName", appName);
    // The cast holds because the manager creates each moniker GUID with an implementation of this
    // class.
    if (_impl) static_cast<_VorXTMonikerGuidImpl&>(*_impl).application = appName;
    return call.status(_impl != nullptr);
}

int VorXTMonikerGuid::getAppName(VorString& appName) const {
    Call call(this, className, "getAppName");
    if (call) call.out("appName", appName);
    return call.status(
        hand(_impl ? static_cast<_VorXTMonikerGuidImpl&>(*_impl).application : VorString(), appName));
}

// The status is written on failure only, so the caller has to set it to 0 beforehand. A mode other
// than 0 writes nothing and still counts as success.
int _VorGuidImpl::printElement(const char* element, const VorString& application, int id, std::ostream& out,
                               int* status, int mode) const {
    if (!out.good()) {
        *status = streamFailed;
        return 0;
    }
    if (mode != 0) return 1;
    out << '<' << element << " id=\"guid" << id << "\" guid=\"" << quill::escapeXml(quill::utf8(text)) << '"';
    // The attribute is left out altogether when no application name was set.
    if (!application.isEmpty()) out << " application=\"" << quill::escapeXml(quill::utf8(application)) << '"';
    out << "/>" << std::endl;
    return 1;
}

int _VorGuidImpl::printXML(int id, std::ostream& out, int* status, int mode) const {
    return printElement("Guid", {}, id, out, status, mode);
}

int _VorXTMonikerGuidImpl::printXML(int id, std::ostream& out, int* status, int mode) const {
    return printElement("XTMonikerGuid", application, id, out, status, mode);
}

int _VorGuidImpl::print(std::ostream& out, int indent) const {
    const std::string before = quill::margin(indent);
    out << before << "VorGuid { \n" << before << "   GUID = " << text << "\n" << before << "} end VorGuid\n";
    return 1;
}
