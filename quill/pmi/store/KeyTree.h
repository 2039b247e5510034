#pragma once

#include <quill/tarn/pmi/PMIProperties.h>

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace quill::pmi {

/// Values under keys that are paths. Lists are held as lists: "Leader[2].Jog[0]" is item 0 of the list ".Jog"
/// in the tree below item 2 of the list "Leader". So an item that goes moves all later ones, with everything
/// below them, and costs none of them its key.
class KeyTree {
  public:
    using Atom = PMIPropAtomPtr;
    struct Item {
        Atom value; ///< null for an item that only has something below it
        std::unique_ptr<KeyTree> below;
        std::uint64_t serial = 0; ///< rises along the list; 0 behind a gap
    };
    /// A path that stays the same while the items in it get other numbers.
    struct Place {
        const KeyTree* tree = nullptr;
        JtString tail; ///< empty for the item that the tree lies below
    };

    KeyTree() = default;
    KeyTree(const KeyTree&) = delete;

    const Atom* find(const JtString& key) const;      ///< null when there is none; good until the next change
    bool put(const JtString& key, const Atom& value); ///< whether the key is new
    bool erase(const JtString& key);            ///< the value alone, and nothing moves; whether it was there
    int countItems(const JtString& list) const; ///< with a value, up to the first gap
    bool hasBelow(const JtString& path) const;  ///< behind a dot
    int numValues() const;
    void forEach(const std::function<void(const JtString& key, const Atom& value)>& call) const;
    void forEachTree(const std::function<void(const KeyTree&)>& call) const; ///< with itself

    /// The value with all below it. When it is an item of a list, there or not, later ones move down.
    std::vector<Item> remove(const JtString& path);

    Place findPlace(const JtString& path) const; ///< without a tree when nothing ever was there
    Place makePlace(const JtString& path);
    static JtString pathOf(const Place& place);

  private:
    class List {
      public:
        explicit List(JtString name) : name(std::move(name)) {}
        Item* find(int index);
        Item& make(int index);
        Item take(int index);
        int count() const;
        void forget(int index) { _counted = std::min(_counted, index); } ///< it has lost its value
        int indexOf(const KeyTree& below) const;
        template <class F> void forEach(F&& call) const {
            for (std::size_t i = _first; i < _items.size(); ++i) call(int(i - _first), _items[i]);
            for (const auto& [index, item] : _beyond) call(index, item);
        }
        std::vector<Item> clear();

        JtString name;

      private:
        int size() const { return int(_items.size() - _first); }
        void append(Item item);
        void closeUp();

        std::vector<Item> _items;
        std::size_t _first = 0;      // those before it have gone
        std::map<int, Item> _beyond; // behind a gap
        std::uint64_t _lastSerial = 0;
        mutable int _counted = 0; // so many are known to have a value
    };
    /// A key as far as the tree has it: it ends in an item, or in a value without a number.
    struct Spot {
        KeyTree* tree = nullptr;
        List* list = nullptr;
        int index = -1;
        JtString tail; // borrowed from the key
    };

    List* findList(const JtString& key, int from, int end) const;
    Spot spotOf(const JtString& key, bool make) const;
    KeyTree& treeBelow(List& list, Item& item);
    void forEach(const JtString& start, const std::function<void(const JtString&, const Atom&)>& call) const;

    PMIPropHash _values;
    mutable std::vector<std::unique_ptr<List>> _lists;
    const KeyTree* _parent = nullptr;
    const List* _list = nullptr; // of the item that it lies below
    std::uint64_t _serial = 0;
};

} // namespace quill::pmi
