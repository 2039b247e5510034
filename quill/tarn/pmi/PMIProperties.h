#pragma once

#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/pmi/PMIRecords.h>

#include <unordered_map>

/// A key or a value. It never changes, so any number of tables share it.
class PMIPropAtom : public Jt::RefCounted {
  public:
    explicit PMIPropAtom(JtString text, bool hidden = false, std::uint64_t flags = 0)
        : _text(std::move(text)), _hash(std::hash<JtString>()(_text)), _flags(flags), _hidden(hidden) {}
    PMIPropAtom(const PMIPropAtom&) = delete;

    const JtString& text() const { return _text; }
    bool hidden() const { return _hidden; }
    std::uint64_t flags() const { return _flags; }

    // By the text alone
    std::size_t hash() const { return _hash; }
    bool operator==(const PMIPropAtom& other) const { return _hash == other._hash && _text == other._text; }

  private:
    JtString _text;
    std::size_t _hash;
    std::uint64_t _flags;
    bool _hidden;
};

using PMIPropAtomPtr = Jt::SharedPtr<const PMIPropAtom>;

/// Atoms by atoms, in the order in which the keys first came. A change ends all walks over it.
class PMIPropHash {
  public:
    struct Entry {
        PMIPropAtomPtr key, value;
    };

    bool put(PMIPropAtomPtr key,
             PMIPropAtomPtr value); ///< whether the key is new; an equal one keeps its place
    const PMIPropAtom* find(const JtString& key) const; ///< the value, or null
    const Entry* findEntry(const JtString& key) const;
    bool erase(const JtString& key); ///< whether it was there
    void clear() { *this = {}; }

    int size() const { return int(_entries.size() - _gaps); }
    bool empty() const { return size() == 0; }
    const Entry& at(int index) const { return closed()[std::size_t(index)]; } ///< 0 to size() - 1
    std::vector<Entry>::const_iterator begin() const { return closed().begin(); }
    std::vector<Entry>::const_iterator end() const { return closed().end(); }

  private:
    std::size_t placeOf(const JtString& key, std::size_t hash) const; // past the last when there is none
    const std::vector<Entry>& closed() const;                         // without gaps
    void indexFrom(std::size_t first) const;

    // Erasing leaves a gap, an entry without a key, until somebody needs the order.
    mutable std::vector<Entry> _entries;
    mutable std::size_t _gaps = 0;
    mutable std::unordered_multimap<std::size_t, std::size_t> _places; // by hash; only for long tables
};

/// The properties of a generic entity or a model view.
class PMIPropData {
  public:
    /// Replaces the value of an equal key. False for a null atom.
    bool addProperty(PMIPropAtomPtr key, PMIPropAtomPtr value);
    bool addProperty(const PMIKeyValue& property);
    const PMIPropAtom* getProperty(const JtString& key) const { return _table.find(key); }
    int numProperties() const { return _table.size(); }
    /// `for (const auto& [key, value] : entity.propTableIterator())`
    const PMIPropHash& propTableIterator() const { return _table; }

  private:
    PMIPropHash _table;
};
