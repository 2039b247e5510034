/*
 * Gathers the keys and texts that go into the info segment of a JT file, and reads and writes that
 * segment. The exporter's methods check what the host adds and collect it in _infoTexts, where the
 * first value for a key stays. When a file is written, writeInfoSegment() inserts such texts and
 * then the library's own. infoSegmentOf() and textIn() read what an existing file says, and
 * keepInfoSegment() carries the host's part of that over into a new one.
 */
#include <quill/export/files/InfoSegment.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Message.h>
#include <quill/core/VorVersion.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/xt/session/XTSession.h>

using quill::Call;
using quill::post;

namespace {

/// A property's value as a text; false, with a message, when it has none.
bool valueText(const VorProperty& property, VorString& key, VorString& text) {
    // Answers false, so that each case can report and leave in one statement. The caller must not
    // use key or text after that.
    const auto refuse = [](const char* why) {
        post(VorInfo::VorWARN, "VorCADExporter::addInfoSegmentProp( ).\n", why);
        return false;
    };
    VorProperty::SubType type;
    if (!property.getSubType(type)) return refuse("Unable to query VorProperty subtype.\n");
    quill::vorencodingstream out;
    switch (type) {
    case VorProperty::VorSTRING:
        // A string needs no conversion and returns from here. The other kinds are printed to the
        // stream and turned into text at the end.
        return property.getInternal(key, text) || refuse("Failed to get VorProperty string value.\n");
    case VorProperty::VorINT: {
        int number;
        if (!property.getInternal(key, number)) return refuse("Failed to get VorProperty int value.\n");
        out << number;
        break;
    }
    case VorProperty::VorFLOAT: {
        float number;
        if (!property.getInternal(key, number)) return refuse("Failed to get VorProperty float value.\n");
        out << number;
        break;
    }
    case VorProperty::VorDATE: {
        short year, month, day, hour, minute, second;
        int isUTC;
        if (!property.getInternal(key, year, month, day, hour, minute, second, isUTC))
            return refuse("Failed to get VorProperty date value.\n");
        // Borrowing the atom's print() gives the date the form that JT itself uses. The flag marks
        // a time that isn't in UTC as local.
        KivDatePropAtom(year, month, day, hour, minute, second, isUTC ? 0 : KivDatePropAtom::localTime)
            .print(out);
        break;
    }
    default:
        return refuse("Unknown subtype from VorProperty.\n");
    }
    text = quill::toVorString(out.str());
    return true;
}

} // namespace

int _VorCADExporter::_addInfoSegmentProp(const VorString& key, const VorString& value, const char* caller) {
    // emplace() leaves an existing entry alone, so a second value for a key is dropped with a
    // message and the answer is 0.
    if (_infoTexts.emplace(quill::core(key), quill::core(value)).second) return 1;
    post(VorInfo::VorWARN, "VorCADExporter::", caller, "( ).\n",
         "Unable to add info segment property because key already exists.\n");
    return 0;
}

int _VorCADExporter::addInfoSegmentProp(VorProperty* prop) {
    Call call(this, className, "addInfoSegmentProp");
    if (call) call.in("prop", prop);
    if (!prop) {
        post(VorInfo::VorWARN, "VorCADExporter::addInfoSegmentProp( ).\n", "NULL pointer argument.\n");
        return call.status(0);
    }
    VorString key, value;
    if (!valueText(*prop, key, value)) return call.status(0);
    // Tests the beginning only: "JT_PROP_X" and also "JT_PROPELLER" are refused, while
    // "MY_JT_PROP" passes.
    if (quill::core(key).find(JtString("JT_PROP"), 0) == 0) {
        post(VorInfo::VorWARN, "VorCADExporter::addInfoSegmentProp( ).\n",
             "Unable to add a reserved info segment property.");
        return call.status(0);
    }
    return call.status(_addInfoSegmentProp(key, value, "addInfoSegmentProp"));
}

int _VorCADExporter::addInfoSegmentPropTranslator(const VorString& name, const VorString& version) {
    Call call(this, className, "addInfoSegmentPropTranslator");
    if (call) {
        call.in("name", name);
        call.in("version", version);
    }
    // Goes past addInfoSegmentProp(), which would refuse these reserved keys. Both are tried even
    // if the first fails, and the status is 1 only when both were new. A second call therefore
    // changes nothing and answers 0.
    const int named = _addInfoSegmentProp("JT_PROP_TRANSLATOR_NAME", name, "addInfoSegmentPropTranslator");
    const int dated =
        _addInfoSegmentProp("JT_PROP_TRANSLATOR_VERSION", version, "addInfoSegmentPropTranslator");
    return call.status(named && dated);
}

int _VorCADExporter::cpPrtConfigPropList(const _VorEntityList& list) {
    Call call(this, className, "cpPrtConfigPropList");
    if (call) call.in("list", &list);
    // An empty list is handed to copy() as well, though the status is then 0.
    copy(list, _partProperties);
    return call.status(list.size() > 0);
}

int _VorCADExporter::cpAsmConfigPropList(const _VorEntityList& list) {
    Call call(this, className, "cpAsmConfigPropList");
    if (call) call.in("list", &list);
    copy(list, _assemblyProperties);
    return call.status(list.size() > 0);
}

Jt::CInfoSegment quill::infoSegmentOf(const Jt::SharedPtr<JtStorageLocation>& file) {
    Jt::CInfoSegment info;
    // A file that is missing or can't be read gives a segment without entries, not an error.
    // FileOwners depends on that when it asks files for their mark. Exceptions of other types
    // still get through.
    try {
        JtPartition::GetInfo(file, info);
    } catch (const Jt::StdException&) { // a new file is good without
    }
    return info;
}

JtString quill::textIn(const Jt::CInfoSegment& info, const char* key) {
    const JtStringPropAtom atom{JtString(key)};
    // An entry that isn't a string gives an empty text, the same as no entry, so callers can't
    // tell these apart.
    const auto* text = Jt::as<const JtStringPropAtom>(info.find(&atom));
    return text ? text->value() : JtString();
}

void quill::keepInfoSegment(JtPartition& partition, const Jt::CInfoSegment& old) {
    for (const Jt::CInfoSegment::Entry& entry : old.entries()) {
        const auto* key = Jt::as<const JtStringPropAtom>(entry.key.get());
        // From an old file, "Author" and "JT_PROP_TRANSLATOR_NAME" are kept, while
        // "JT_PROP_TARN_BUILD" is dropped, since it tells of the library that wrote that file.
        // Entries whose key isn't a string are dropped too.
        if (key && (!key->value().utf8().starts_with("JT_PROP") ||
                    key->value().utf8().starts_with("JT_PROP_TRANSLATOR")))
            partition.infoSegment().insert(entry.key, entry.value);
    }
}

// What the library says of itself wins over the host's texts.
void quill::writeInfoSegment(JtPartition& partition, const InfoTexts& texts) {
    Jt::CInfoSegment& info = partition.infoSegment();
    for (const auto& [key, value] : texts) info.insert(key, value);
    info.insert("JT_PROP_TARN_BUILD", JtLib::build());
    info.insert("JT_PROP_QUILL_VERSION", VorVersion::version());
    info.insert("JT_PROP_QUILL_BUILD", VorVersion::build());
    // A version that can't be found leaves its key out and posts a warning; the export goes on.
    const auto tell = [&](const char* key, bool (*versionOf)(VorString&), const char* name) {
        if (VorString version; versionOf(version))
            info.insert(key, core(version));
        else
            post(VorInfo::VorWARN, "VorCADExporter::exportJt\n",
                 "Unable to retrieve version information for ", name, "\n");
    };
    // These components are asked for their versions only once the session has been started.
    // Without it the three keys are missing, with no warning.
    if (isXTInitialised()) {
        tell("JT_PROP_MARBEL_VERSION", getMarbelKernelVersionString, "Marbel");
        tell("JT_PROP_MENDER_VERSION", getMenderVersionString, "Mender");
        tell("JT_PROP_LOOM_VERSION", getLoomVersionString, "Loom");
    }
    unsigned major, minor;
    JtLib::getVersion(major, minor);
    // Only version 9.5 gets this key. An old file's entry can't slip in through keepInfoSegment(),
    // which drops it with the other reserved keys.
    if (major == 9 && minor == 5) info.insert("JT_PROP_ISO_VERSION", "14306:2012");
}
