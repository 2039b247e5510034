#pragma once

#include <quill/core/VorRefCounted.h>

/// A counted object of any class number that tells whether it is alive.
template <VorEntity::TypeID type> class Thing : public VorRefCounted {
  public:
    explicit Thing(int& alive) : _alive(alive) { ++_alive; }
    Thing(const Thing& other) : VorRefCounted(other), _alive(other._alive) { ++_alive; }
    ~Thing() override { --_alive; }
    TypeID typeID() const override { return type; }

  private:
    int& _alive;
};
