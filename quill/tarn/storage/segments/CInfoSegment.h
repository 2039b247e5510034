#pragma once

#include <quill/tarn/graph/JtPropBase.h>

namespace Jt {

/// What a file tells about itself: string atoms under string keys, in order.
class CInfoSegment {
  public:
    struct Entry {
        SharedPtr<JtPropAtom> key, value;
    };
    const std::vector<Entry>& entries() const { return _entries; }
    const JtPropAtom* find(const JtPropAtom* key) const; ///< the value, or null
    bool insert(const SharedPtr<JtPropAtom>& key,
                const SharedPtr<JtPropAtom>& value); ///< replaces an equal key's value
    bool insert(const JtString& key, const JtString& value);
    bool remove(const JtPropAtom* key); ///< false when it isn't there
    void clear() { _entries.clear(); }

  private:
    std::vector<Entry> _entries;
};

} // namespace Jt
