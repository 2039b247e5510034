#pragma once

#include <quill/tarn/graph/JtPropBase.h>

#include <tuple>

/// A state that a node hands down to everything below it.
class JtAttribute : public JtPropBase {
  public:
    JT_TYPE(JtAttribute, JtPropBase)

    static constexpr std::uint8_t s_uIgnoreFlag = 0x01;     ///< left out of the state in force
    static constexpr std::uint8_t s_uForceAccumFlag = 0x02; ///< wins over a final one above
    static constexpr std::uint8_t s_uDynamicFlag = 0x04;
    static constexpr std::uint8_t s_uNotPersistableFlag = 0x08;
    static constexpr std::uint32_t noPalette = 0xFFFFFFFF;

    std::uint8_t stateFlags() const { return _flags; }
    bool setIgnoreFlag(bool on) { return set(s_uIgnoreFlag, on); }
    bool setForceAccum(bool on) { return set(s_uForceAccumFlag, on); }
    bool setDynamicFlag(bool on) { return set(s_uDynamicFlag, on); }
    bool setPersistable(bool on) { return set(s_uNotPersistableFlag, !on); }
    bool isPersistable() const override { return !(_flags & s_uNotPersistableFlag); }

    /// Fields can be marked one by one: a final one isn't changed from below, an inhibited one doesn't take
    /// part.
    virtual int numFields() const { return 1; }
    std::uint32_t allFields() const { return numFields() >= 32 ? ~0u : (1u << numFields()) - 1; }
    bool setFieldFinal(int field, bool on) { return mark(_final, field, on); }
    bool isFieldFinal(int field) const { return field >= 0 && field < 32 && (_final >> field & 1); }
    bool setInhibit(int field, bool on) { return mark(_inhibit, field, on); }
    bool isInhibited(int field) const { return field >= 0 && field < 32 && (_inhibit >> field & 1); }
    bool setFinal(bool on);
    std::uint32_t fieldFinalFlags() const { return _final; }
    std::uint32_t fieldInhibitFlags() const { return _inhibit; }

    std::uint32_t paletteIndex() const { return _palette; }
    void setPaletteIndex(std::uint32_t index) { _palette = index; }

    /// Exact, field by field: kind, flags, marks, palette index, properties and values.
    bool isEqualHook(const JtAttribute* other) const;
    /// Kind and values alone
    bool hasValuesOf(const JtAttribute& other) const { return other.type() == type() && equalValues(other); }

    /// All marks at once, as a file holds them.
    void setMarks(std::uint8_t flags, std::uint32_t final, std::uint32_t inhibit, std::uint32_t palette) {
        _flags = flags;
        _final = final;
        _inhibit = inhibit;
        _palette = palette;
    }

  protected:
    virtual bool equalValues(const JtAttribute&) const {
        return true;
    } ///< the other one is of the same class

  private:
    bool set(std::uint8_t flag, bool on);
    bool mark(std::uint32_t& word, int field, bool on);

    std::uint8_t _flags = 0;
    std::uint32_t _final = 0, _inhibit = 0, _palette = noPalette;
};

/// For a class that lists its values in fields(): two objects are equal when all of them are.
#define JT_EQUAL_BY_FIELDS(Class)                                                                            \
    bool equalValues(const JtAttribute& other) const override {                                              \
        return fields() == static_cast<const Class&>(other).fields();                                        \
    }
