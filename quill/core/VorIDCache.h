#pragma once

#include <quill/core/VorString.h>

#include <memory>
#include <vector>

class _IDCache;

/// Which ids are in use under each name, how many times, and which one is free next. The library keeps one
/// for its nodes; a translator may keep its own. Names are compared exactly.
class QUILL_API IDCache {
  public:
    IDCache();
    IDCache(const IDCache& other);
    IDCache& operator=(const IDCache& other);
    virtual ~IDCache();

    virtual bool copy(const IDCache& other);
    virtual bool add(const VorString& name, int id);    ///< one more use; false for an empty name
    virtual bool remove(const VorString& name, int id); ///< takes one use back
    virtual bool exists(const VorString& name, int id);
    virtual bool clear();
    virtual bool printIDCache(); ///< on the debugging stream
    /// Asks `exists` about each id. The one that it answers is in use only once it is added.
    virtual bool generateId(const VorString& name, int& id);

  private:
    const std::unique_ptr<_IDCache> _impl;
};

/// A hierarchy id and a text that its copies share. Entries are ordered and equal by id alone.
class HiIdEntity {
  public:
    int id = 0;
    std::shared_ptr<VorString> text = std::make_shared<VorString>();

    bool operator==(const HiIdEntity& other) const { return id == other.id; }
    bool operator<(const HiIdEntity& other) const { return id < other.id; }
};

/// The same for a path of ids.
class HiIdPathEntity {
  public:
    std::vector<int> ids;
    std::shared_ptr<VorString> text = std::make_shared<VorString>();

    bool operator==(const HiIdPathEntity& other) const { return ids == other.ids; }
};
