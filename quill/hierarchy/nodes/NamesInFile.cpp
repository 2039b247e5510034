/*
 * Remembers what nodes were called before they were renamed during an import, and puts those names
 * back for as long as a NamesInFile object lives. keep() records the names, the constructors
 * choose the records that matter, and swap() exchanges them with the present names. The records
 * and the flag that says whether old names are back are shared by all objects and imports.
 */
#include <quill/hierarchy/nodes/NamesInFile.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>

#include <map>
#include <unordered_set>
#include <utility>

namespace quill {

struct NamesInFile::Renamed {
    VorEntityPtr<VorHierarchy> node;
    _VorHierarchy::Names others; // which it doesn't go by now
};

struct NamesInFile::Imports {
    int running = 0;
    bool areNamesBack = false;
    std::map<long, Renamed> renamed; // by the numbers of the nodes; only while an import runs
};

// Never destroyed: a callback may end the program.
NamesInFile::Imports& NamesInFile::imports() {
    static auto* const all = new Imports;
    return *all;
}

// The exchange undoes itself, so constructor and destructor both call this. An object made while
// another has the names back collects no nodes, and therefore changes nothing when it comes or
// goes.
void NamesInFile::swap() {
    if (_nodes.empty()) return;
    imports().areNamesBack = !imports().areNamesBack;
    for (Renamed* each : _nodes) _VorHierarchy::cast(each->node)->swapNames(each->others);
}

NamesInFile::NamesInFile() {
    if (!imports().areNamesBack)
        for (auto& [number, each] : imports().renamed) _nodes.push_back(&each);
    swap();
}

NamesInFile::NamesInFile(VorHierarchy& node) {
    auto& renamed = imports().renamed;
    if (renamed.empty() || imports().areNamesBack) return;
    std::vector<VorHierarchy*> nodes;
    // With null among those seen, add() drops absent nodes before it asks for their numbers.
    std::unordered_set<const VorHierarchy*> seen{nullptr};
    const auto add = [&](VorHierarchy* each) {
        if (!seen.insert(each).second) return;
        nodes.push_back(each);
        if (const auto found = renamed.find(each->allocIndex()); found != renamed.end())
            _nodes.push_back(&found->second);
    };
    add(&node);
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        add(placedAt(nodes[i]));
        if (const _VorAssembly* assembly = _VorAssembly::cast(nodes[i]))
            for (VorEntity* child : assembly->children()) add(static_cast<VorHierarchy*>(child));
    }
    // Done after the loop, so that the nodes above don't bring in their other children.
    for (VorHierarchy* above = &node; above; above = _VorHierarchy::cast(above)->parentNode()) add(above);
    swap();
}

NamesInFile::~NamesInFile() { swap(); }

bool NamesInFile::differ() { return !imports().renamed.empty() && !imports().areNamesBack; }

bool NamesInFile::differ(const VorHierarchy& node) {
    return differ() && imports().renamed.contains(node.allocIndex());
}

bool NamesInFile::keep(VorHierarchy& node) {
    if (!imports().running) return false;
    const auto [known, isNew] = imports().renamed.try_emplace(node.allocIndex());
    // The first record stays: after renamings from A to B to C, A is what comes back.
    if (isNew) known->second = {&node, _VorHierarchy::cast(&node)->names()};
    return true;
}

NamesInFile::Import::Import() { ++imports().running; }
NamesInFile::Import::~Import() {
    if (--imports().running == 0) imports().renamed.clear();
}

void NamesInFile::Import::finish() {
    if (imports().running > 1) return;
    {
        // This scope must end before the records are taken out below, since the destructor of
        // `names` still needs them.
        const NamesInFile names;
        for (Renamed* each : names._nodes) _VorHierarchy::cast(each->node)->loadBeforeRenaming();
    }
    for (const auto& [number, each] : std::exchange(imports().renamed, {}))
        _VorHierarchy::cast(each.node)->tellFromSiblings();
}

} // namespace quill
