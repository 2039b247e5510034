#pragma once

#include <quill/tarn/base/JtString.h>

#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quill {

/// The ids that the nodes of each name have in a file. For the most part those of one name follow each other,
/// in rising order.
class IdsByName {
  public:
    IdsByName() = default;
    IdsByName(const IdsByName&) = delete;

    bool insert(const JtString& name, int id); ///< false when it is there already

  private:
    struct Ids {
        std::vector<int> rising;
        std::unordered_set<int> others;
    };
    std::unordered_map<JtString, Ids> _names;
    std::pair<const JtString, Ids>* _last = nullptr;
};

} // namespace quill
