/*
 * Declares a table from ids to weakly held entities, with a count for each.
 */
#pragma once

#include <quill/core/VorEntityTable.h>
#include <quill/core/containers/WeakPlaces.h>

#include <unordered_map>

class _VorEntityTable : public VorEntityTable {
  public:
    _VorEntityTable() = default;
    ~_VorEntityTable() override = default;

    int add(int id, VorEntity* edge) override;
    VorEntity* remove(int id) override;
    VorEntity* exists(int id) override;
    int clear() override;

  private:
    struct Entry {
        explicit Entry(VorEntity* first) : entity(first) {}
        quill::WeakEntity entity;
        int uses = 0;
    };
    /* A WeakEntity registers its own address, so entries must not move; the nodes of this map stay
       put when it grows. */
    std::unordered_map<int, Entry> _entries;
};
