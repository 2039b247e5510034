#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <cstdint>

namespace quill {

/// A text that never changes, and that its copies share. Like the entities that hold them, they belong to one
/// thread at a time: counting atomically would cost as much as a text of its own.
class SharedText {
  public:
    SharedText() = default;
    explicit SharedText(const JtString& text) : _shared(text.empty() ? nullptr : new Shared{text}) {}
    SharedText(const SharedText& other) : _shared(other._shared) {
        if (_shared) ++_shared->holders;
    }
    SharedText& operator=(SharedText other) { return std::swap(_shared, other._shared), *this; }
    ~SharedText() {
        if (_shared && --_shared->holders == 0) delete _shared;
    }

    bool empty() const { return !_shared; }
    const JtString& text() const { return _shared ? _shared->text : s_none; }

    /// Where a table has found the text before, and in which state the table was then. With many texts, the
    /// search takes longer than all else that is done with them.
    struct Bookmark {
        void* place = nullptr;
        std::uint64_t state = 0;
    };
    Bookmark& bookmark() const { return _shared->bookmark; } ///< not of the empty text

  private:
    struct Shared {
        JtString text;
        std::size_t holders = 1;
        Bookmark bookmark{};
    };
    static inline constinit const JtString s_none;
    Shared* _shared = nullptr;
};

} // namespace quill
