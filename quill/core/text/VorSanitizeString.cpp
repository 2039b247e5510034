#include <quill/core/text/Cleansing.h>

#include <quill/core/Services.h>
#include <quill/core/VorSanitizeString.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <optional>

using quill::Call;

namespace {

auto& defaultSet = *new JtString; // empty while the library is not started
// Once given they stay, over restarts too. The settings of an exporter change only the one in force.
auto &hostsSet = *new std::optional<JtString>, &setInForce = *new std::optional<JtString>;

const JtString& activeSet() { return setInForce ? *setInForce : defaultSet; }

} // namespace

// All that some file system or tool takes amiss: everything of ASCII but letters, digits and "_", and U+00B1.
void quill::initCleanseString() {
    defaultSet.clear();
    for (JtString::Unit unit = 1; unit < 128; ++unit) {
        const bool letter = (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z');
        const bool digit = unit >= '0' && unit <= '9';
        if (!letter && !digit && unit != '_') defaultSet.append(unit);
    }
    defaultSet.append(0xB1);
}

void quill::freeCleanseStrings() { defaultSet.clear(); }

const JtString& quill::defaultCleanseString() { return defaultSet; }
const JtString& quill::hostsCleanseString() { return hostsSet ? *hostsSet : defaultSet; }
void quill::getCleanseString(JtString& out) { out = activeSet(); }
void quill::setCleanseString(const JtString& characters) { hostsSet = setInForce = characters; }
void quill::setCleanseStringOfSettings(const JtString& characters) { setInForce = characters; }

void quill::kivAPI_cleanseFilename(JtString& name) {
    for (const JtString::Unit unit : activeSet()) name.replace(unit, '_');
}

void VorSanitizeString::InitSanitizeCharacterString() {
    Call call(className, "InitSanitizeCharacterString");
    quill::initCleanseString();
}

void VorSanitizeString::FiniSanitizeCharacterString() {
    Call call(className, "FiniSanitizeCharacterString");
    quill::freeCleanseStrings();
}

int VorSanitizeString::GetCharactersToBeSanitized(VorString& sSanitizedCharacters) {
    Call call(className, "GetCharactersToBeSanitized");
    if (call) call.out("sSanitizedCharacters", sSanitizedCharacters);
    getCleanseString(sSanitizedCharacters);
    return call.result(int(!sSanitizedCharacters.isEmpty()));
}

void VorSanitizeString::SetCharactersToBeSanitized(const VorString& sSanitizingCharacters) {
    Call call(className, "SetCharactersToBeSanitized");
    if (call) call.in("sSanitizingCharacters", sSanitizingCharacters);
    setCleanseString(sSanitizingCharacters);
}

int VorSanitizeString::GetSanitizedFileName(VorString& sSanitizedFileName) {
    Call call(className, "GetSanitizedFileName");
    if (call) call.out("sSanitizedFileName", sSanitizedFileName);
    kivAPI_cleanseFilenameASCII(sSanitizedFileName);
    return call.result(int(!sSanitizedFileName.isEmpty()));
}
