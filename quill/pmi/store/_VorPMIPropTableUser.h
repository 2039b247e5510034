#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/pmi/store/KeyTree.h>
#include <quill/pmi/store/Keys.h>

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

class VorUnitHierarchy;

namespace quill::pmi {
struct End;
using Atom = PMIPropAtomPtr;

/// What a value carries beside its text. A VorPMIPropertyVisibility is one.
struct Marks {
    Marks(int visibility, std::uint64_t flags = 0) : hidden(visibility != 0), flags(flags) {}
    bool hidden;
    std::uint64_t flags;
};
inline constexpr int visible = 0, hidden = 1;
inline constexpr std::uint64_t displayAreaFlag = 0x10000; ///< on all that belongs to a display area
} // namespace quill::pmi

/// The attributes of one PMI entity: texts under keys, lists behind single ones. An empty key is never found
/// and never stored. What answers an int answers 1 or 0; writing and removing can't fail.
class _VorPMIPropTableUser {
  public:
    using Atom = quill::pmi::Atom;
    using Marks = quill::pmi::Marks;

    std::vector<PMIPropHash::Entry> entries() const; ///< all of them, made for the caller
    /// Those that may refer to something. The text of a path may call its nodes by former names.
    std::vector<std::pair<JtString, Atom>> references() const;
    int numEntries() const { return _size; }
    bool hasPaths() const { return _hasPaths; } ///< whether a value has ever led to another node
    const PMIPropAtom* lookupAtom(const JtString& key) const; ///< null when there is none
    Atom atomAt(const JtString& key) const { return lookupAtom(key) ? *_tree.find(key) : nullptr; }
    const JtString* lookup(const JtString& key) const; ///< null when there is none
    bool hasKey(const JtString& key) const { return lookupAtom(key); }
    /// Both clear their outputs first.
    bool getAttrProperty(int index, VorString& key, VorString& value, int& hidden) const;
    bool getAttrProperty(const JtString& key, VorString& value, int& hidden) const;
    int countItems(const JtString& list) const { return _tree.countItems(list); } ///< up to the first gap
    bool hasKeysBelow(const JtString& path) const { return _tree.hasBelow(path); }

    int setProperty(const JtString& key, const JtString& value, Marks marks);
    void putAtoms(const JtString& key, const Atom& value); ///< shares the value
    void merge(const _VorPMIPropTableUser& other);

    // Readers answer 0 for a missing key, with a debug message. An int, a double and a reference stay as they
    // are then; all other outputs are cleared first.

    int getKeyValue(const JtString& key, int& value) const; ///< a text that is no number reads as 0
    int getKeyValue(const JtString& key, unsigned& value) const;
    int getKeyValue(const JtString& key, double& value) const;
    int getKeyValue(const JtString& key, double& x, double& y, double& z) const;
    int getKeyValue(const JtString& key, double& a, double& b, double& c, double& d) const;
    int getKeyValue(const JtString& key, VorString& value) const;
    int getKeyValue(const JtString& key, int& id, int& type, VorString& path, int& extra) const; ///< silent
    int getKeyValue(const JtString& key, quill::pmi::End& to) const; ///< with its nodes where these are known
    int getWidth(const JtString& key, int unit, double& value) const;

    int setKeyValue(const JtString& key, int value, Marks marks);
    int setKeyValue(const JtString& key, unsigned value, Marks marks);
    int setKeyValue(const JtString& key, double value, Marks marks);
    int setKeyValue(const JtString& key, double x, double y, double z, Marks marks);
    int setKeyValue(const JtString& key, double a, double b, double c, double d, Marks marks);
    int setKeyValue(const JtString& key, const VorString& value, Marks marks);
    int setKeyValue(const JtString& key, int id, int type, const VorString& path, int extra, Marks marks);
    int setKeyValue(const JtString& key, const quill::pmi::End& to, Marks marks);
    int setWidth(const JtString& key, int unit, double value, Marks marks);
    /// A value that equals its default is unset instead, unless the environment wants defaults written.
    int setKeyValueDefault(const JtString& key, int value, int standard, Marks marks);
    int setKeyValueDefault(const JtString& key, double value, double standard, Marks marks);

    void removeKey(const JtString& key); ///< that one key and no other
    /// The key; when it is an item of a list, there or not, the later items move down.
    int unsetKeyValue(const JtString& key);
    int unsetWidth(const JtString& key); ///< its name and both measures
    /// The one removal step: the key and all keys below it go, with the member objects that stand for them.
    /// Later items of its list move down, and their member objects with them.
    int removePath(const JtString& path);

  protected:
    _VorPMIPropTableUser() = default;
    ~_VorPMIPropTableUser() = default;
    using Place = quill::pmi::KeyTree::Place;
    /// Of what has been removed: all that was below that path, or in that tree when it is an item's.
    virtual void followRemoval(const Place&) {}
    quill::pmi::KeyTree& tree() const { return _tree; }
    virtual VorUnitHierarchy* startOfPaths() const { return nullptr; }

  private:
    int setReference(const JtString& key, const JtString& text, quill::pmi::End to, Marks marks);
    std::vector<quill::pmi::KeyTree::Item> take(const JtString& path);
    const JtString* textToRead(const JtString& key) const;

    mutable quill::pmi::KeyTree _tree; // looking at a path may renew its text
    int _size = 0;
    bool _hasPaths = false;
    mutable bool _refersToNothing = false; ///< as far as anybody has looked
    struct ByText {
        const JtString& operator()(const JtString& text) const { return text; }
    };
    mutable quill::FindableList<JtString, ByText> _order; // while somebody goes through the keys by number
};
