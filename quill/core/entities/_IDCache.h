#pragma once

#include <quill/core/text/SharedText.h>

#include <limits>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

/// Which instance ids are in use under each name, how many times, and which one is free next.
class _IDCache {
  public:
    _IDCache() = default;
    _IDCache(const _IDCache& other) : _names(other._names) {}
    _IDCache& operator=(const _IDCache&) = delete;
    ~_IDCache() = default;

    bool copy(const _IDCache& other);
    bool add(const JtString& name, int id);                ///< one more use; false for an empty name
    bool addIfFree(const JtString& name, int id);          ///< false too when it is in use
    bool addIfFree(const quill::SharedText& name, int id); ///< only for the cache of all nodes
    bool remove(const JtString& name, int id);             ///< takes one use back
    bool exists(const JtString& name, int id);
    bool isShared(const JtString& name, int id); ///< in use more than once
    bool clear();
    bool printIDCache(); ///< on the debugging stream
    /// The lowest free id from the name's hint on. It is in use only once it is added. Ids can be negative.
    bool generateId(const JtString& name, int& id);

    /// The cache of all hierarchy nodes; null while the library is not started.
    static _IDCache* instance();

  private:
    struct Use {
        int id;
        int count; // 0: given back, and swept out later
    };
    // The uses of one name in the order in which the ids came. That is mostly a rising one; other long lists
    // have an index beside them.
    struct Ids {
        std::vector<Use> uses;
        int highest = std::numeric_limits<int>::min(); // ever
        bool rising = true;
        std::unordered_map<int, std::size_t> index;
        std::size_t freed = 0;
        int hint = 0;
        std::map<int, int>
            taken; // from the first to past the last: all in use, as searches for a free id saw

        int nextFree();
        Use* find(int id);
        bool addIfFree(int id);
        void append(int id);
        void erase(Use* use);
        void sweep();
    };
    static std::uint64_t newState();

    std::unordered_map<JtString, Ids> _names;
    std::uint64_t _state = newState(); // another one whenever names leave; no two caches ever have the same
};
