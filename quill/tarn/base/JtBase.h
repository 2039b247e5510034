#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <array>
#include <type_traits>

class JtBase;

/// What an object is, asked at run time. Import and export decide by it.
class JtType {
  public:
    using Maker = JtBase* (*)();

    constexpr explicit JtType(const char* name) : _name(name) {}
    constexpr JtType(const char* name, const JtType& base, Maker maker)
        : _name(name), _maker(maker), _depth(base._depth + 1), _bases(base._bases) {
        _bases[base._depth] = &base;
    }
    JtType(const JtType&) = delete;

    /// True for the class itself and for its bases.
    bool isA(const JtType& type) const noexcept { return this == &type || _bases[type._depth] == &type; }
    bool operator==(const JtType& other) const noexcept { return this == &other; }
    const char* name() const noexcept { return _name; }
    JtBase* createInstance() const { return _maker ? _maker() : nullptr; } ///< null for an abstract class

  private:
    const char* _name;
    Maker _maker = nullptr;
    std::size_t _depth = 0;
    std::array<const JtType*, 10> _bases{}; // from the root down; the compiler says when they are too few
};

namespace Jt {
template <class T> inline constexpr JtType typeOf = T::_describeType();
}

/// Root of the core layer's classes.
class JtBase : public Jt::RefCounted {
  public:
    static constexpr JtType _describeType() { return JtType("JtBase"); }
    static constexpr const JtType& classTypeID() { return Jt::typeOf<JtBase>; }
    virtual const JtType& type() const { return classTypeID(); }
    virtual JtBase* _virtualClone() const { return nullptr; }
    virtual void _makeDeep() {} ///< turns what a copy still shares with its source into copies of its own
    virtual bool isPersistable() const { return true; }

    /// The JT version that brought what the object holds, 90 for 9.0; 0 when every version knows it.
    virtual int _contentVersion() const { return 0; }
    bool isPostV70Content() const { return _contentVersion() == 70; }
    bool isPostV80Content() const { return _contentVersion() == 80; }
    bool isPostV81Content() const { return _contentVersion() == 81; }
    bool isPostV90Content() const { return _contentVersion() == 90; }
    bool isPostV93Content() const { return _contentVersion() == 93; }
    bool isPostV103Content() const { return _contentVersion() == 103; }
    bool isPostV108Content() const { return _contentVersion() == 108; }

    bool isA(const JtType& type_) const { return type().isA(type_); }
};

namespace Jt {

template <class T> JtBase* makeEmpty() {
    if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) return new T();
    return nullptr;
}

/// A copy of the object's real class. A shallow one shares what the object holds.
template <class T> SharedPtr<T> clone(const SharedPtr<T>& object, bool deep) {
    SharedPtr<T> copy = object.clone();
    if (copy && deep) copy->_makeDeep();
    return copy;
}

template <class T> JtBase* copyOf(const T& object) {
    if constexpr (std::is_copy_constructible_v<T> && !std::is_abstract_v<T>) return new T(object);
    return nullptr;
}

/// The object as a T, or null when it is something else.
template <class T> T* as(JtBase* object) {
    return object && object->isA(std::remove_const_t<T>::classTypeID()) ? static_cast<T*>(object) : nullptr;
}
template <class T> const T* as(const JtBase* object) {
    return object && object->isA(T::classTypeID()) ? static_cast<const T*>(object) : nullptr;
}
template <class T, class U> SharedPtr<T> as(const SharedPtr<U>& object) {
    return SharedPtr<T>(as<T>(object.get()));
}

} // namespace Jt

/// The run-time type of a class, for its public part. In a class template `Class` is the plain name.
#define JT_TYPE(Class, Base)                                                                                 \
    static constexpr JtType _describeType() { return {#Class, Base::classTypeID(), Jt::makeEmpty<Class>}; }  \
    static constexpr const JtType& classTypeID() { return Jt::typeOf<Class>; }                               \
    const JtType& type() const override { return classTypeID(); }                                            \
    JtBase* _virtualClone() const override { return Jt::copyOf(*this); }
