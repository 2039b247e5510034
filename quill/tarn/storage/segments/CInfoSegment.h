#pragma once

#include <quill/tarn/base/text/JtString.h>
#include <quill/tarn/graph/JtPropBase.h>

#include <unordered_map>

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

  private:
    std::vector<Entry> _entries;
    std::unordered_map<JtString, std::size_t> _places; // by key: a bad file may have millions
};

} // namespace Jt
