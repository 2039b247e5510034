#include <quill/hierarchy/nodes/NodePatterns.h>

#include <quill/tarn/graph/attributes/CrossHatch.h>

#include <algorithm>

using namespace quill;

void NodePatterns::add(Pattern& pattern) {
    if (_all.contains(&pattern)) return;
    _all.push_back(&pattern);
    _byName[pattern.impl()->name].push_back(&pattern);
}

void NodePatterns::addTable(const Jt::SharedPtrVec<Jt::CrossHatchPattern>& table) {
    std::unordered_map<JtString, int> numbers;
    for (const Jt::SharedPtr<Jt::CrossHatchPattern>& core : table) {
        const VorEntityPtr<Pattern> made = _VorCrosshatchPattern::fromJtCrossHatchPattern(*core);
        add(*made); // beside one that is alike, which may stand on other nodes too
        Namesakes& all = _byName[core->name];
        std::rotate(all.begin() + numbers[core->name]++, all.end() - 1, all.end());
    }
}

NodePatterns::Pattern* NodePatterns::find(const JtString& name) const {
    const auto found = _byName.find(name);
    return found == _byName.end() ? nullptr : found->second.front();
}

NodePatterns::Pattern* NodePatterns::findAlike(Pattern& pattern) const {
    if (_all.contains(&pattern)) return &pattern;
    const auto named = _byName.find(pattern.impl()->name);
    if (named == _byName.end()) return nullptr;
    const auto found = std::ranges::find_if(
        named->second, [&](const Pattern* other) { return other->impl()->isAlike(*pattern.impl()); });
    return found == named->second.end() ? nullptr : *found;
}

// One that only this node holds is used by nothing any more.
static bool isUsed(const VorCrosshatchPattern* pattern) { return pattern->refCount() > 1; }
// A file may also have some that nothing uses yet.
static bool isLeftBehind(const VorCrosshatchPattern* pattern) {
    return pattern->impl()->wasUsed && !pattern->impl()->isNamed && !isUsed(pattern);
}

bool NodePatterns::freeName(const JtString& name) {
    const auto named = _byName.find(name);
    if (named == _byName.end()) return true;
    if (std::ranges::any_of(named->second, isUsed)) return false;
    const Namesakes gone = std::move(named->second);
    _byName.erase(named);
    for (const Pattern* pattern : gone) _all.take(std::size_t(_all.find(pattern)));
    return true;
}

NodePatterns::Pattern& NodePatterns::findOrAdd(Pattern& pattern) {
    if (Pattern* const known = findAlike(pattern)) return *known;
    add(pattern);
    return pattern;
}

std::vector<const VorCrosshatchPattern*> NodePatterns::differing(const Namesakes& all) {
    std::vector<const Pattern*> found;
    for (const Pattern* pattern : all)
        if (isUsed(pattern) && std::ranges::none_of(found, [&](const Pattern* other) {
                return other->impl()->isAlike(*pattern->impl());
            }))
            found.push_back(pattern);
    const auto unused = std::ranges::find_if_not(all, isLeftBehind);
    if (found.empty() && unused != all.end()) found.push_back(*unused);
    return found;
}

std::vector<const VorCrosshatchPattern*> NodePatterns::inFile() const {
    std::vector<const Pattern*> found;
    for (const Pattern* pattern : _all)
        if (const Namesakes& all = _byName.at(pattern->impl()->name); pattern == all.front())
            for (const Pattern* one : differing(all)) found.push_back(one);
    return found;
}

bool NodePatterns::isAmbiguous(const JtString& name) const {
    const auto found = _byName.find(name);
    return found != _byName.end() && found->second.size() > 1 && differing(found->second).size() > 1;
}
