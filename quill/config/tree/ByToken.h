#pragma once

#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_map>
#include <unordered_set>

namespace quill {

/// All groups, or all items, by their tokens, whatever configuration they stand in.
template <class T> class ByToken {
  public:
    static void enter(T* entry, const VorString& token) { all()[core(token)].insert(entry); }
    static void leave(T* entry, const VorString& token) {
        const auto known = all().find(core(token));
        known->second.erase(entry);
        if (known->second.empty()) all().erase(known);
    }
    static const std::unordered_set<T*>& called(const VorString& token) {
        static const std::unordered_set<T*> none;
        const auto known = all().find(core(token));
        return known == all().end() ? none : known->second;
    }

  private:
    // Never destroyed: a host's own static objects may go later.
    static auto& all() {
        static auto* const entries = new std::unordered_map<JtString, std::unordered_set<T*>>;
        return *entries;
    }
};

} // namespace quill
