#pragma once

#include <quill/pmi/store/_VorPMIDataManager.h>

#include <map>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace quill::pmi {

/// The ids that the PMI of one node has in files. Nothing keeps a host from using an id twice. A file tells
/// by it whose a reference or a plane is, so there an entity that would lose its own to another gets a new
/// one. So does one with the id -1, which stands for none in planes and derived sections. What refers to an
/// id means the first that has it.
class FileIds {
  public:
    using Entity = _VorPMIEntityImpl;
    struct Remark {
        const Entity* entity;
        std::string what;
    };

    explicit FileIds(const _VorPMIDataManager& manager);
    int of(const Entity& entity) const;
    int of(const End& end) const; ///< of what a reference into this node leads to
    bool areTheirOwn() const { return _newIds.empty(); }
    int last() const { return _last; } ///< Those behind it that no entity has are free.
    const std::vector<Remark>& remarks() const { return _remarks; } ///< for the host

  private:
    std::unordered_set<const Entity*> findNamedById() const;
    void renumber(const Entity& entity, bool isFirst);

    const _VorPMIDataManager& _manager;
    std::unordered_map<const Entity*, int> _newIds;
    std::map<std::pair<int, int>, int> _newIdsMeant; // the same by the id and type that references name
    std::vector<Remark> _remarks;
    int _last;
};

} // namespace quill::pmi
