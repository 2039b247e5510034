#pragma once

#include <quill/core/VorApi.h>
#include <quill/core/text/SharedText.h>

#include <limits>
#include <memory>
#include <unordered_map>
#include <vector>

/// Which instance ids are in use under each name, how many times, and which one is free next.
class QUILL_API IDCache {
  public:
    IDCache() = default;
    IDCache(const IDCache& other) : _names(other._names) {}
    IDCache& operator=(const IDCache&) = delete;
    virtual ~IDCache() = default;

    virtual bool copy(const IDCache& other);
    virtual bool add(const JtString& name, int id); ///< one more use; false for an empty name
    bool addIfFree(const JtString& name, int id);   ///< false too when it is in use
    bool addIfFree(const quill::SharedText& name, int id);
    virtual bool remove(const JtString& name, int id); ///< takes one use back
    virtual bool exists(const JtString& name, int id);
    virtual bool clear();
    virtual bool printIDCache(); ///< on the debugging stream
    /// The lowest free id from the name's hint on. It is in use only once it is added. Ids can be negative.
    virtual bool generateId(const JtString& name, int& id);

    /// The cache of all hierarchy nodes; null while the library is not started.
    static IDCache* instance();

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

/// A hierarchy id and a text that its copies share. Entries are ordered and equal by id alone.
class HiIdEntity {
  public:
    int id = 0;
    std::shared_ptr<JtString> text = std::make_shared<JtString>();

    bool operator==(const HiIdEntity& other) const { return id == other.id; }
    bool operator<(const HiIdEntity& other) const { return id < other.id; }
};

/// The same for a path of ids.
class HiIdPathEntity {
  public:
    std::vector<int> ids;
    std::shared_ptr<JtString> text = std::make_shared<JtString>();

    bool operator==(const HiIdPathEntity& other) const { return ids == other.ids; }
};
