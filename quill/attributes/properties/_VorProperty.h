#pragma once

#include <quill/attributes/VorProperty.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

class JtPropAtom;
class KivDatePropAtom;

/// Holds its value as the very atom that a file stores.
class _VorProperty : public VorProperty {
  public:
    /// The key as it is stored, without "::" behind it.
    _VorProperty(const JtString& key, JtPropAtom* value, Visibility visibility, bool lateLoad);
    ~_VorProperty() override;

    const JtString& key() const { return _key; }
    JtPropAtom* value() const { return _value.get(); }
    /// The value, for a file, which gets the version that its own dates need
    JtPropAtom* valueForFile() const;
    Visibility visibility() const { return _visibility; }
    bool isVisible() const { return !(_visibility & VorHIDDEN_SHARED); }
    bool isLateLoaded() const { return _lateLoad; }

    /// The key of files and of every look-up: visible properties have "::" behind it.
    int getJtKey(JtString& out) const;
    int getJtKey(VorString& out) const;
    JtString jtKey() const;
    bool hasJtKey(const JtString& key) const;

    bool equals(const _VorProperty& other) const;

  private:
    friend class VorProperty;

    Jt::SharedPtr<JtPropAtom> _value;
    JtString _key;
    Visibility _visibility;
    bool _lateLoad;
};

namespace quill {

inline _VorProperty& impl(VorProperty& property) { return static_cast<_VorProperty&>(property); }
inline const _VorProperty& impl(const VorProperty& property) {
    return static_cast<const _VorProperty&>(property);
}

/// The value of a text property, empty for null and other kinds.
const JtString& textOf(const VorProperty* property);

constexpr float noUtcOffset = -99.0f; ///< a date that is just local time

/// A date from a host (without an offset: isUTC tells whether it is UTC or local time) or from a file (with
/// its offset in hours). Null, with a message, for an impossible date.
VorProperty* createDateProperty(const VorString& key, short year, short month, short day, short hour,
                                short minute, short second, int lateLoad, int isVisible, int isUTC,
                                float utcOffset);

/// The fields of a date, moved to UTC when that is asked for and the date knows its offset.
int readDateAtom(const KivDatePropAtom* atom, bool toUTC, short& year, short& month, short& day, short& hour,
                 short& minutes, short& seconds, int& isUTC);

} // namespace quill
