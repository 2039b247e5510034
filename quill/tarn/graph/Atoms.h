#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <tuple>

namespace Jt {
class ObjectBlocks;
}

/// Key or value of a property. Atoms are shared; two are equal when kind and value are.
class JtPropAtom : public JtBase {
  public:
    JT_TYPE(JtPropAtom, JtBase)

    static constexpr std::uint32_t s_uLateLoad = 1; ///< set in key and value of a pair that is loaded late

    virtual bool operator==(const JtPropAtom& other) const = 0;
    virtual std::size_t hash() const = 0;
    virtual void print(std::ostream& out) const = 0;

    // Each kind lists what it holds in fields(), for files.

    std::uint32_t state() const { return _state; }
    void setState(std::uint32_t flags) { _state = flags; }
    /// False for the key of a late-loaded pair.
    bool isValid() const { return !(_state & s_uLateLoad); }

  private:
    std::uint32_t _state = 0;
};

class JtStringPropAtom : public JtPropAtom {
  public:
    JT_TYPE(JtStringPropAtom, JtPropAtom)
    JtStringPropAtom() = default;
    JtStringPropAtom(JtString text) : _text(std::move(text)) {}

    /// For the atom that these blocks have just made: the text lies right behind it, where there is room.
    void fill(std::span<const JtString::Unit> text, Jt::ObjectBlocks& blocks);

    const JtString& value() const { return _text; }
    auto fields() const { return std::tie(_text); }
    bool operator==(const JtPropAtom& other) const override;
    std::size_t hash() const override;
    void print(std::ostream& out) const override;

  private:
    JtString _text;
};

class JtInt32PropAtom : public JtPropAtom {
  public:
    JT_TYPE(JtInt32PropAtom, JtPropAtom)
    JtInt32PropAtom(int value = 0) : _value(value) {}

    int value() const { return _value; }
    auto fields() const { return std::tie(_value); }
    bool operator==(const JtPropAtom& other) const override;
    std::size_t hash() const override;
    void print(std::ostream& out) const override;

  private:
    int _value;
};

class JtFloat32PropAtom : public JtPropAtom {
  public:
    JT_TYPE(JtFloat32PropAtom, JtPropAtom)
    JtFloat32PropAtom(float value = 0) : _value(value) {}

    float value() const { return _value; }
    auto fields() const { return std::tie(_value); }
    bool operator==(const JtPropAtom& other) const override;
    std::size_t hash() const override;
    void print(std::ostream& out) const override;

  private:
    float _value;
};

/// A pointer of the program that runs; it never reaches a file.
class JtVoidPtrPropAtom : public JtPropAtom {
  public:
    JT_TYPE(JtVoidPtrPropAtom, JtPropAtom)
    JtVoidPtrPropAtom(void* value = nullptr) : _value(value) {}

    void* value() const { return _value; }
    bool isPersistable() const override { return false; }
    bool operator==(const JtPropAtom& other) const override;
    std::size_t hash() const override;
    void print(std::ostream& out) const override;

  private:
    void* _value;
};

/// Date and time of day. Months count from 0, days from 1.
class KivDatePropAtom : public JtPropAtom {
  public:
    JT_TYPE(KivDatePropAtom, JtPropAtom)
    static constexpr float localTime = -99.0f; ///< as UTC offset: the date is a plain local one

    KivDatePropAtom() = default;
    KivDatePropAtom(short year, short month, short day, short hour, short minute, short second,
                    float utcOffset = localTime)
        : _fields{year, month, day, hour, minute, second}, _utcOffset(utcOffset) {}

    short year() const { return _fields[0]; }
    short month() const { return _fields[1]; }
    short day() const { return _fields[2]; }
    short hour() const { return _fields[3]; }
    short minute() const { return _fields[4]; }
    short second() const { return _fields[5]; }
    float utcOffset() const { return _utcOffset; } ///< hours east of UTC, or localTime

    auto fields() const { return std::tie(_fields, _utcOffset); }
    bool operator==(const JtPropAtom& other) const override;
    std::size_t hash() const override;
    void print(std::ostream& out) const override;

  private:
    std::array<short, 6> _fields{};
    float _utcOffset = localTime;
};
