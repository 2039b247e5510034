#pragma once

#include <quill/attributes/VorPropertyFilter.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

class _VorPropertyFilter : public VorPropertyFilter {
  public:
    /// The one of the process; null while the library is stopped.
    static _VorPropertyFilter* instance();

    int find(const JtString& key) const; ///< -1 when there is none
    bool holdsBack(const JtString& jtKey) const;
    bool holdsBackNothing() const { return _exclude && _keys.empty(); }

  private:
    friend class VorPropertyFilter;

    std::vector<JtString> _keys; // each with "::" behind it
    bool _exclude = true;
};
