#pragma once

#include <quill/core/VorEntityTable.h>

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
        VorEntity* entity;
        int uses;
    };
    std::unordered_map<int, Entry> _entries;
};
