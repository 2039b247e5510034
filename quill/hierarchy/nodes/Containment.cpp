#include <quill/hierarchy/nodes/Containment.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>

#include <unordered_set>

const _VorAssembly* quill::assemblyAt(const VorHierarchy* node) { return _VorAssembly::cast(placedAt(node)); }

namespace {

using quill::assemblyAt;

struct Below {
    static std::size_t count(const _VorAssembly& a) { return std::size_t(a.children().size()); }
    static const _VorAssembly* get(const _VorAssembly& a, std::size_t i) {
        return assemblyAt(static_cast<VorHierarchy*>(a.children().begin()[i]));
    }
};

// An assembly stands in its parent and in those of its instances.
struct Above {
    static std::size_t count(const _VorAssembly& a) { return a.instances().size() + 1; }
    static const _VorAssembly* get(const _VorAssembly& a, std::size_t i) {
        return _VorAssembly::cast(i ? a.instances()[i - 1]->parentNode() : a.parentNode());
    }
};

// Meets the assemblies on one side of the first, a neighbour at a time.
template <class Neighbours> class Search {
  public:
    explicit Search(const _VorAssembly& start) : _met{&start}, _seen{&start} {}

    bool done() {
        while (_at < _met.size() && _next == Neighbours::count(*_met[_at])) {
            ++_at;
            _next = 0;
        }
        return _at == _met.size();
    }
    const _VorAssembly* step() {
        const _VorAssembly* assembly = Neighbours::get(*_met[_at], _next++);
        if (assembly && _seen.insert(assembly).second) _met.push_back(assembly);
        return assembly;
    }

  private:
    std::vector<const _VorAssembly*> _met;
    std::unordered_set<const _VorAssembly*> _seen;
    std::size_t _at = 0, _next = 0;
};

} // namespace

// Looks upwards from one and downwards from the other in turn, so that the shorter search decides. Most often
// one of them has nowhere to go: a new child is empty, a new assembly stands nowhere yet.
bool quill::holds(const VorHierarchy& node, const _VorAssembly& assembly) {
    const _VorAssembly* outer = assemblyAt(&node);
    if (!outer || outer == &assembly) return outer;
    if (outer->children().size() == 0) return false;
    Search<Below> down(*outer);
    Search<Above> up(assembly);
    while (!down.done() && !up.done())
        if (down.step() == &assembly || up.step() == outer) return true;
    return false;
}
