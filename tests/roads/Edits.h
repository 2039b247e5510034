/*
 * Drives a seeded random walk over an assembly tree. Each round lists the nodes anew in
 * depth-first order, draws one by its position, draws an edit and applies it. As both draws go by
 * position and not by address or name, two trees of the same shape receive the same edits. An edit
 * that does not fit its node does nothing, yet the round still counts.
 */
#pragma once

#include "Models.h"

#include <random>

/// Changes a model at random. Two models that describe alike and get the same seed go on describing alike.
class Edits {
  public:
    /// An update sees only changes of the structure and of names; `onlyStructure` keeps to those.
    Edits(VorAssembly& root, unsigned seed, bool onlyStructure = false)
        : _root(root), _random(seed), _seed(seed), _kinds(onlyStructure ? 6 : 10) {}

    void make(int count) {
        using Edit = void (Edits::*)(VorHierarchy&);
        // The order matters: with `onlyStructure` the draw reaches just the first six entries. A
        // new edit of looks or geometry belongs after `rename`, and the counts in the constructor
        // must follow the table.
        constexpr Edit edits[] = {&Edits::addPart,  &Edits::addAssembly, &Edits::addInstance, &Edits::remove,
                                  &Edits::move,     &Edits::rename,      &Edits::place,       &Edits::paint,
                                  &Edits::annotate, &Edits::reshape};
        for (int i = 0; i < count; ++i) {
            _nodes.clear();
            // The edit before may have added, removed or moved nodes, so the list is built again.
            // It holds at least the root, so `below` never gets a zero here.
            collect(_root);
            VorHierarchy& node = *_nodes[below(_nodes.size())];
            (this->*edits[below(_kinds)])(node);
        }
        _nodes.clear();
    }

  private:
    // Plain modulo on mt19937 gives the same numbers with any standard library, which
    // std::uniform_int_distribution does not promise. `end` must not be zero.
    std::size_t below(std::size_t end) { return _random() % end; }
    // With seed 5 and a counter at 2 the name is n5x3. `addInstance` draws its ids from the same
    // counter.
    std::string newName() { return "n" + std::to_string(_seed) + "x" + std::to_string(++_made); }
    static bool is(const VorHierarchy& node, VorEntity::TypeID type) { return node.typeID() == type; }

    void collect(VorHierarchy& node) {
        _nodes.emplace_back(&node);
        if (!is(node, VorEntity::VorASSEMBLY)) return;
        auto& assembly = static_cast<VorAssembly&>(node);
        for (int i = 0; i < assembly.numChildren(); ++i) collect(*assembly.child(i));
    }
    static VorAssembly& assemblyAt(VorHierarchy& node) {
        return static_cast<VorAssembly&>(is(node, VorEntity::VorASSEMBLY) ? node : *node.parent());
    }
    /// A file makes the first place of a node its original, so those with instances stay where they are.
    static bool isFree(VorHierarchy& node) {
        // An instance is never free, and the loop below passes that on: one instance anywhere in
        // an assembly keeps the whole assembly in place.
        if (is(node, VorEntity::VorINSTANCE)) return false;
        if (static_cast<VorUnitHierarchy&>(node).numInstances() > 0) return false;
        if (is(node, VorEntity::VorPART)) return true;
        auto& assembly = static_cast<VorAssembly&>(node);
        for (int i = 0; i < assembly.numChildren(); ++i)
            if (!isFree(*assembly.child(i))) return false;
        return true;
    }

    // The two arguments may be evaluated in either order, which does no harm: the name advances
    // `_made` and the size advances `_random`.
    VorEntityPtr<VorPart> newPart() { return models::part(newName().c_str(), float(1 + below(9))); }
    void addPart(VorHierarchy& node) { assemblyAt(node).addChild(newPart()); }
    void addAssembly(VorHierarchy& node) {
        const auto part = newPart();
        assemblyAt(node).addChild(models::assembly(newName().c_str(), {part}));
    }
    void addInstance(VorHierarchy& node) {
        if (&node == &_root || is(node, VorEntity::VorINSTANCE)) return;
        const auto instance = models::placed(static_cast<VorUnitHierarchy*>(&node), double(below(9)), 0, 0);
        instance->setId(int(1000 * _seed) + ++_made);
        // Beside its original: from another file, a node without a file of its own would be copied.
        assemblyAt(*node.parent()).addChild(instance);
    }
    void remove(VorHierarchy& node) {
        if (&node != &_root && (is(node, VorEntity::VorINSTANCE) || isFree(node)))
            assemblyAt(*node.parent()).removeChild(&node);
    }
    void move(VorHierarchy& node) {
        VorAssembly& target = assemblyAt(*_nodes[below(_nodes.size())]);
        if (&node == &_root || !isFree(node)) return;
        // Walking up from the target keeps an assembly from landing in itself or in one of its own
        // descendants, which would close a ring.
        for (VorHierarchy* above = &target; above; above = above->parent())
            if (above == &node) return;
        // The node has no parent between these two calls, but `_nodes` still holds it.
        assemblyAt(*node.parent()).removeChild(&node);
        target.addChild(&node);
    }
    void rename(VorHierarchy& node) {
        if (&node != &_root) node.setName(newName().c_str());
    }
    void place(VorHierarchy& node) {
        VorTransform* transform = VorEntityFactory::createTransform();
        transform->translate(0, double(below(9)), 0);
        node.setTransform(transform);
    }
    void paint(VorHierarchy& node) {
        node.setMaterial(models::material(float(below(8)) / 8, is(node, VorEntity::VorINSTANCE)
                                                                   ? VorAttrib::VorINSTANCE
                                                                   : VorAttrib::VorSHARED));
    }
    void annotate(VorHierarchy& node) {
        VorProperty* property = VorEntityFactory::createProperty("Step", int(below(99)));
        property->setVisibility(is(node, VorEntity::VorINSTANCE) ? VorProperty::VorPUBLIC_INSTANCE
                                                                 : VorProperty::VorPUBLIC_SHARED);
        node.addProp(property);
    }
    void reshape(VorHierarchy& node) {
        VorShape* shape = nullptr;
        if (!is(node, VorEntity::VorPART) || !static_cast<VorPart&>(node).getPolyShape(shape, 0, 0)) return;
        // This shifts the geometry itself, whereas `place` leaves the shape alone and sets the
        // transform of the node.
        const VorEntityPtr<VorTransform> shift = VorEntityFactory::createTransform();
        shift->translate(0, 0, double(below(9)));
        shape->applyTransform(shift);
    }

    VorAssembly& _root;
    std::mt19937 _random;
    const unsigned _seed;
    const std::size_t _kinds;
    int _made = 0;
    std::vector<VorEntityPtr<VorHierarchy>> _nodes;
};
