#pragma once

#include <quill/core/VorEntity.h>

/// An entity that lives as long as somebody holds a reference on it. A new object has the count 0: whoever
/// keeps it calls ref once, and unref once when done; the last unref destroys it. Discard an object that
/// nobody ever referenced with one unref.
class QUILL_API VorRefCounted : public VorEntity {
  public:
    VOR_CLASS_TYPE(VorRefCounted, VorREFCOUNTED)

    VorRefCounted() = default;
    /// A copy is an object of its own: its own number, nobody's references.
    VorRefCounted(const VorRefCounted&) : VorEntity() {}
    VorRefCounted& operator=(const VorRefCounted&) { return *this; }

    int isRefCounted() const override { return 1; }

    void ref() const {
        if (quill::journalOn) [[unlikely]]
            return fullRef();
        ++_refCount;
    }
    void unref() const {
        if (quill::journalOn || _refCount <= 1) return fullUnref();
        --_refCount;
    }
    /// Gives a reference up without destroying the object, even when it was the last one.
    void unrefNoDelete() const;
    int refCount() const;

    void _ref() const { ref(); }
    void _unref() const { unref(); }

    /// 1 when both objects are of one class and have as many references.
    int operator==(const VorRefCounted& other) const;
    int operator!=(const VorRefCounted& other) const { return !(*this == other); }

  protected:
    ~VorRefCounted() override;

  private:
    void fullRef() const; // with the journal's entry, and all that is rare
    void fullUnref() const;

    mutable int _refCount = 0;
    mutable bool _dying = false; // observers of a dying object may still hold it for a moment
};
