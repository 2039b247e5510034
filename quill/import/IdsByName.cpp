/*
 * Tells whether an id is new under its name, cheaply while the ids rise.
 */
#include <quill/import/IdsByName.h>

#include <algorithm>

bool quill::IdsByName::insert(const JtString& name, int id) {
    // Rehashing leaves the map's elements where they are, so the pointer stays valid.
    if (!_last || !(_last->first == name)) _last = &*_names.try_emplace(name).first;
    auto& [rising, others] = _last->second;
    if (rising.empty() || id > rising.back()) { // the others all lie below the last one
        rising.push_back(id);
        return true;
    }
    return !std::ranges::binary_search(rising, id) && others.insert(id).second;
}
