/*
 * Implements the property: a key, a visibility and a value kept as an atom. The key is stored
 * bare, and jtKey and hasJtKey add or expect "::" for visible properties. The getInternal
 * overloads go through readValue or readDate, which warn and give 0 when the atom is of another
 * kind. Dates that know their offset are stored as local time with that offset in hours:
 * createDateProperty brings a host's UTC date into this form, and readDateAtom can turn it back.
 * Such dates also mark the feature utcDates.
 */
#include <quill/attributes/properties/_VorProperty.h>

#include <quill/attributes/properties/Dates.h>
#include <quill/core/Message.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/TextTools.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/Atoms.h>

#include <cmath>

using namespace quill;

namespace {

const JtString& visibleSuffix() { return stringConstantImpl(StringId::SCOPE); }

// A file may hold anything; an offset that no place on earth has is none.
bool isUtcOffset(float hours) { return std::abs(hours) <= 24; }

template <class Atom, class T>
int readValue(const _VorProperty& property, VorString& key, T& value, const char* heading, const char* why) {
    // Emptied first, so that a failed read leaves no old key behind. The value is not touched on
    // failure.
    key.clear();
    const auto* atom = Jt::as<const Atom>(property.value());
    if (!atom) {
        post(VorInfo::VorWARN, heading, why);
        return 0;
    }
    key = toVorString(property.key());
    if constexpr (std::is_same_v<T, VorString>)
        value = toVorString(atom->value());
    else
        value = atom->value();
    return 1;
}

int readDate(const _VorProperty& property, bool toUTC, VorString& key, short& year, short& month, short& day,
             short& hour, short& minutes, short& seconds, int& isUTC, const char* heading) {
    // All outputs are reset before the atom is looked at; a property of another kind therefore
    // gives an empty key and zeros.
    key.clear();
    year = month = day = hour = minutes = seconds = 0;
    isUTC = 0;
    if (readDateAtom(Jt::as<const KivDatePropAtom>(property.value()), toUTC, year, month, day, hour, minutes,
                     seconds, isUTC)) {
        key = toVorString(property.key());
        return 1;
    }
    post(VorInfo::VorWARN, heading, "Property's type is not DATE\n");
    return 0;
}

// Local time may lie in the year before or after that of UTC.
bool isValidDate(const DateTime& date, bool hasUtcOffset) {
    // One year more at each end when the date brings its offset: 31 December 1899, 19:00 at offset
    // -5 is 1 January 1900, 00:00 in UTC and has to pass.
    const int beyond = hasUtcOffset;
    const struct {
        int value, first, last;
        const char *field, *range;
    } fields[] = {
        {date.year, 1900 - beyond, 2999 + beyond, "Year for VorDATE VorProperty is invalid. ",
         "Valid values are [1900,2999] inclusive.\n"},
        {date.month, 0, 11, "Month for VorDATE VorProperty is invalid. ",
         "Valid values are [0,11] inclusive.\n"},
        {date.day, 1, 31, "Day for VorDATE VorProperty is invalid. ", "Valid values are [1,31] inclusive.\n"},
        {date.hour, 0, 23, "Hour for VorDATE VorProperty is invalid. ",
         "Valid values are [0,23] inclusive.\n"},
        {date.minute, 0, 59, "Minutes for VorDATE VorProperty is invalid. ",
         "Valid values are [0,59] inclusive.\n"},
        {date.second, 0, 59, "Seconds for VorDATE VorProperty is invalid. ",
         "Valid values are [0,59] inclusive.\n"},
    };
    // The loop goes on after a bad field, so that each one gets its own message.
    bool valid = true;
    for (const auto& f : fields)
        if (f.value < f.first || f.value > f.last) {
            post(VorInfo::VorWARN, f.field, f.range);
            valid = false;
        }
    return valid;
}

} // namespace

_VorProperty::_VorProperty(const JtString& key, JtPropAtom* value, Visibility visibility, bool lateLoad)
    : _value(value), _key(key), _visibility(visibility), _lateLoad(lateLoad) {}

_VorProperty::~_VorProperty() = default;

// Composes a new string with each call; for a comparison, hasJtKey does without that.
JtString _VorProperty::jtKey() const { return isVisible() ? _key + visibleSuffix() : _key; }

int _VorProperty::getJtKey(JtString& out) const {
    out = jtKey();
    return 1;
}

int _VorProperty::getJtKey(VorString& out) const {
    out = toVorString(jtKey());
    return 1;
}

bool _VorProperty::hasJtKey(const JtString& key) const {
    if (!isVisible()) return key == _key;
    // For a visible property stored as "Name" the length is 4: the key asked for must have 6
    // characters, with colons at 4 and 5. The size is compared first, which keeps both indexes
    // inside the string.
    const int length = _key.size();
    return key.size() == length + 2 && key[length] == ':' && key[length + 1] == ':' &&
           std::equal(_key.begin(), _key.end(), key.begin());
}

bool _VorProperty::equals(const _VorProperty& other) const {
    // The same atom, or two null ones, count as equal without a look at the contents. Whether the
    // property is loaded late plays no part.
    return _visibility == other._visibility && _key == other._key &&
           (_value == other._value || (_value && other._value && *_value == *other._value));
}

int VorProperty::getInternal(VorString& key, VorString& value) const {
    Call call(this, className, "getInternal");
    if (call) call.out("key", key), call.out("value", value);
    // readValue resets only the key, so the text is emptied here.
    value.clear();
    return call.status(readValue<JtStringPropAtom>(impl(*this), key, value,
                                                   "_VorProperty::getInternal(char*& Key, char *& Value)\n",
                                                   "Property's type is not STRING\n"));
}

int VorProperty::getInternal(VorString& key, int& value) const {
    Call call(this, className, "getInternal");
    if (call) call.out("key", key), call.out("value", value);
    // On failure the number keeps what the caller had in it.
    return call.status(readValue<JtInt32PropAtom>(impl(*this), key, value,
                                                  "_VorProperty::getInternal(char*& Key, int & Value)\n",
                                                  "Property's type is not INT\n"));
}

int VorProperty::getInternal(VorString& key, float& value) const {
    Call call(this, className, "getInternal");
    if (call) call.out("key", key), call.out("value", value);
    return call.status(readValue<JtFloat32PropAtom>(impl(*this), key, value,
                                                    "_VorProperty::getInternal(char*& Key, float& Value)\n",
                                                    "Property's type is not FLOAT\n"));
}

int VorProperty::getInternal(VorString& key, short& year, short& month, short& day, short& hour,
                             short& minutes, short& seconds) const {
    Call call(this, className, "getInternal");
    if (call) {
        call.out("key", key);
        call.out("year", year), call.out("month", month), call.out("day", day);
        call.out("hour", hour), call.out("minutes", minutes), call.out("seconds", seconds);
    }
    // Needed by readDate but not handed on: this overload gives the fields as they are stored,
    // without a shift to UTC.
    int isUTC;
    return call.status(
        readDate(impl(*this), false, key, year, month, day, hour, minutes, seconds, isUTC,
                 "_VorProperty::getInternal(char*& Key, short& Year, short& Month, short& Day, "
                 "short& Hour, short& Minutes, short& Seconds)\n"));
}

int VorProperty::getInternal(VorString& key, short& year, short& month, short& day, short& hour,
                             short& minutes, short& seconds, int& isUTC) const {
    Call call(this, className, "getInternal");
    if (call) {
        call.out("key", key);
        call.out("year", year), call.out("month", month), call.out("day", day);
        call.out("hour", hour), call.out("minutes", minutes), call.out("seconds", seconds);
        call.out("isUTC", isUTC);
    }
    // Asks for UTC. When the read succeeds but isUTC comes back as 0, the date has no usable
    // offset and its fields are as stored.
    return call.status(
        readDate(impl(*this), true, key, year, month, day, hour, minutes, seconds, isUTC,
                 "_VorProperty::getInternal(char*& Key, short& Year, short& Month, short& Day, "
                 "short& Hour, short& Minutes, short& Seconds, int& isUTC)\n"));
}

int VorProperty::getSubType(SubType& stype) const {
    Call call(this, className, "getSubType");
    if (call) call.out("stype", stype);
    const JtPropAtom* value = impl(*this).value();
    // The order must be that of SubType, because the index becomes its value: a date matches at 3
    // and gives SubType(3).
    const JtType* types[] = {&JtStringPropAtom::classTypeID(), &JtInt32PropAtom::classTypeID(),
                             &JtFloat32PropAtom::classTypeID(), &KivDatePropAtom::classTypeID()};
    for (int i = 0; i < 4; ++i)
        if (value && value->isA(*types[i])) {
            stype = SubType(i);
            return call.status(1);
        }
    // There is no value, or one of an unknown kind: stype is left as it was.
    return call.status(0);
}

int VorProperty::getVisibility(Visibility& visState) const {
    Call call(this, className, "getVisibility");
    if (call) call.out("visState", visState);
    visState = impl(*this).visibility();
    return call.status(1);
}

int VorProperty::setVisibility(Visibility visState) {
    Call call(this, className, "setVisibility");
    if (call) call.in("visState", visState);
    // As unsigned, a negative value becomes a very large one, so this one comparison refuses it
    // too.
    if (unsigned(visState) > VorHIDDEN_INSTANCE) return call.status(0);
    impl(*this)._visibility = visState;
    return call.status(1);
}

int VorProperty::operator==(const VorProperty& otherProperty) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherProperty", otherProperty);
    return call.result(int(impl(*this).equals(impl(otherProperty))));
}

// Also when the property has been written before. Only the date of the translation asks for no version.
JtPropAtom* _VorProperty::valueForFile() const {
    const auto* date = Jt::as<KivDatePropAtom>(_value.get());
    if (date && date->utcOffset() != KivDatePropAtom::localTime && !(_key == "Translation Date"))
        markFeatures(utcDates);
    return _value.get();
}

const JtString& quill::textOf(const VorProperty* property) {
    // Static, because the function returns a reference and needs something that outlives the call
    // when there is no text.
    static const JtString none;
    const auto* text = property ? Jt::as<const JtStringPropAtom>(impl(*property).value()) : nullptr;
    return text ? text->value() : none;
}

VorProperty* quill::createDateProperty(const VorString& key, short year, short month, short day, short hour,
                                       short minute, short second, int lateLoad, int isVisible, int isUTC,
                                       float utcOffset) {
    DateTime date{year, month, day, hour, minute, second};
    // The fields are checked as they came, before any shift. The wider range of years is for dates
    // that bring their own offset.
    if (!isValidDate(date, isUTC && utcOffset != noUtcOffset)) {
        post(VorInfo::VorERROR, "VorEntityFactory::createProperty( \"", key, "\", ... )", lineEnd,
             "         Invalid date specified.", lineEnd);
        return nullptr;
    }
    // A host's UTC date is moved to local time here. localUtcOffset counts in minutes and plus in
    // seconds: an offset of 120 adds 7200 seconds, so 10:00 is stored as 12:00 with the offset
    // 2.0.
    if (isUTC && utcOffset == noUtcOffset) {
        const int offset = localUtcOffset(date);
        date = date.plus(offset * 60LL);
        utcOffset = float(offset) / 60;
    } else if (isUTC && !isUtcOffset(utcOffset)) {
        // An impossible offset is dropped, not the date: its fields stay and it counts as local
        // time.
        isUTC = 0;
        utcOffset = noUtcOffset;
    }
    // Comes after the offset was judged, so that a date which lost it marks nothing.
    if (isUTC) markFeatures(utcDates);
    return new _VorProperty(
        core(_formatCreatePropertyKey(key, isVisible)),
        new KivDatePropAtom(date.year, date.month, date.day, date.hour, date.minute, date.second, utcOffset),
        isVisible ? VorProperty::VorPUBLIC_SHARED : VorProperty::VorHIDDEN_SHARED, lateLoad != 0);
}

int quill::readDateAtom(const KivDatePropAtom* atom, bool toUTC, short& year, short& month, short& day,
                        short& hour, short& minutes, short& seconds, int& isUTC) {
    isUTC = 0;
    if (!atom) return 0;
    DateTime date{atom->year(), atom->month(), atom->day(), atom->hour(), atom->minute(), atom->second()};
    // noUtcOffset, being -99, lies outside the 24 hours that isUtcOffset allows; such a date is
    // given as stored, with isUTC 0.
    if (toUTC && isUtcOffset(atom->utcOffset())) {
        // Local time minus the offset is UTC. For 5.5 hours this takes off 19800 seconds, and
        // 12:00 becomes 06:30. Rounding to whole seconds evens out offsets that a float can't hold
        // exactly.
        date = date.plus(-std::llround(atom->utcOffset() * 3600.0));
        isUTC = 1;
    }
    year = date.year, month = date.month, day = date.day;
    hour = date.hour, minutes = date.minute, seconds = date.second;
    return 1;
}

VorString _formatCreatePropertyKey(const VorString& key, int isVisible) {
    const JtString& scope = stringConstantImpl(StringId::SCOPE);
    JtString name = core(key);
    // For a hidden property "Size::Left" becomes "Size;;Left". For a visible one the key ends
    // before the first "::", since jtKey puts that behind it again: "Size::" and "Size" both give
    // "Size".
    if (!isVisible)
        name.replace(scope, ";;");
    else if (const int at = name.find(scope); at >= 0)
        name.remove(at);
    return toVorString(name);
}
