#pragma once

#include <cstdint>

/// The number by which a CAD system knows an entity: none, 32 or 64 bits wide.
class JtCADTag {
  public:
    enum Kind { tNone = 0, tInt32 = 1, tInt64 = 2 };

    JtCADTag() = default;
    JtCADTag(std::int32_t value) : _kind(tInt32), _value(value) {}
    JtCADTag(std::int64_t value) : _kind(tInt64), _value(value) {}

    Kind kind() const { return _kind; }
    std::int32_t int32Value() const { return _kind == tInt32 ? std::int32_t(_value) : 0; }
    std::int64_t int64Value() const { return _kind == tInt64 ? _value : 0; }

    bool operator==(const JtCADTag&) const = default;

  private:
    Kind _kind = tNone;
    std::int64_t _value = 0;
};
