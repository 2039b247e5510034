#pragma once

#include <quill/attributes/VorPropertyFilter.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/FindableList.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

class _VorPropertyFilter : public VorPropertyFilter {
  public:
    /// The one of the process; null while the library is stopped.
    static _VorPropertyFilter* instance();

    bool hasKey(const JtString& jtKey) const { return _keys.contains(jtKey); }
    bool holdsBack(const JtString& jtKey) const;
    bool holdsBackNothing() const { return _exclude && _keys.empty() && !_other; }

    /// What the settings of an exporter add while that writes
    struct Addition {
        std::vector<JtString> keys;
        bool exclude = true;
    };
    class Scope {
      public:
        explicit Scope(const Addition& added);
        ~Scope();
        Scope(const Scope&) = delete;

      private:
        const Addition _added; // the exporter may get others in a callback
    };

  private:
    friend class VorPropertyFilter;

    struct Itself {
        const JtString& operator()(const JtString& key) const { return key; }
    };
    quill::FindableList<JtString, Itself> _keys; // each with "::" behind it
    bool _exclude = true;
    VorEntityPtr<_VorPropertyFilter> _other; // the keys of an Addition that has the other direction
};

namespace quill {

inline _VorPropertyFilter& impl(VorPropertyFilter& filter) {
    return static_cast<_VorPropertyFilter&>(filter);
}
inline const _VorPropertyFilter& impl(const VorPropertyFilter& filter) {
    return static_cast<const _VorPropertyFilter&>(filter);
}

} // namespace quill
