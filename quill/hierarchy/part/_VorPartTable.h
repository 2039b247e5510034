#pragma once

#include <quill/hierarchy/VorPartTable.h>
#include <quill/tarn/base/memory/Few.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_map>
#include <vector>

class _VorPartTable : public VorPartTable {
  public:
    int add(const VorString& name, VorEntity* object) override;
    int add(VorHierarchy* node) override;
    VorEntity* exists(const VorString& name) override;
    int numInstances(const VorString& name) override;
    int clear() override;
    void useJtPtrVec() override;

    /// Hands what it held to the caller first, in no order that could be relied on.
    int clear(std::vector<VorString>* names, std::vector<VorEntity*>* objects);
    /// The entity that stood under the name. From a plain list the first entry goes, and the answer is null.
    VorEntity* remove(const VorString& name);
    int nElements() const; ///< of a plain list with the places of removed entries

  private:
    struct Entry {
        VorEntity* object = nullptr; // null in a place that is empty again
        int count = 1;
    };
    Entry* findInList(const VorString& name);

    std::unordered_map<JtString, Entry> _map;
    std::vector<Entry> _list;
    std::unordered_map<JtString, Jt::Few<std::size_t>> _places; // in the list, rising
    bool _useList = false;
};
