#pragma once

#include <quill/attributes/VorProperty.h>
#include <quill/core/containers/Entities.h>

/// The properties of a node, an attribute or a wire, in the order in which they came. A key may occur more
/// than once; the first one is found. Keys are those of files: visible properties have "::" behind theirs.
class _VorPropTable {
  public:
    int addProp(VorProperty* prop);
    int insertProp(int index, VorProperty* prop); ///< before that one, or behind all
    int deleteProp(const VorString& key);
    int deleteProp(int index);
    int getProp(const VorString& key, VorProperty*& prop) const;
    int getProp(int index, VorProperty*& prop) const;
    int getProp(int index, VorString& key, VorProperty*& prop) const;
    int placeOf(const VorProperty* prop) const; ///< the first; the number of all when it isn't there
    int numProps() const { return _list.size(); }
    int
    numProps(VorProperty::Visibility visType) const; ///< without those that the property filter holds back
    void clear() { _list.clear(); }

    /// For loops of the library.
    VorProperty* const* begin() const { return reinterpret_cast<VorProperty* const*>(_list.begin()); }
    VorProperty* const* end() const { return reinterpret_cast<VorProperty* const*>(_list.end()); }

  private:
    quill::Entities _list;
};
