/*
 * Two passes turn pointers to atoms into numbers. The first hashes the atoms, with the pairs
 * divided among threads by groups. The second runs on one thread and looks up each use in a hash
 * table, because the order of meeting decides the numbers. Uses lie as key, value, key, value, so
 * that place 7 is the value of pair 3.
 */
#include <quill/tarn/storage/AtomNumbers.h>

#include <quill/tarn/base/memory/Prefetch.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/Graph.h>

namespace Jt {
namespace {

std::uint32_t hashOf(const JtPropAtom& atom) {
    return std::uint32_t(std::uint64_t(atom.hash() + atom.state()) * 0x9E3779B97F4A7C15 >> 32);
}

/// An atom where it is used. What is known of it here saves most looks at the atom itself.
struct Use {
    const JtPropAtom* atom;
    std::uint32_t hash;
};

/// Key and value of each pair. Looking at all the atoms takes longest, and threads can share that.
Scratch<Use> usesOf(std::span<const JtPropBase::Prop* const> pairs) {
    Scratch<Use> uses;
    uses.resizeToFill(2 * pairs.size());
    parallel(groupsOf(pairs.size()), groupsOf(pairs.size()), [&](std::size_t group) {
        Use key{nullptr, 0};
        for (std::size_t i = firstOf(group); i < endOf(group, pairs.size()); ++i) {
            // A key that is the same object as in the pair before keeps the hash already worked
            // out.
            if (pairs[i]->key.get() != key.atom) key = {pairs[i]->key.get(), hashOf(*pairs[i]->key)};
            uses[2 * i] = key;
            uses[2 * i + 1] = {pairs[i]->value.get(), hashOf(*pairs[i]->value)};
        }
    });
    return uses;
}

/// An open table of the different atoms.
class AtomTable {
  public:
    AtomTable() { _slots.resize(64, {}); }

    std::uint32_t of(const Use& use) {
        std::size_t place = use.hash & mask();
        for (; _slots[place].taken; place = (place + 1) & mask()) {
            if (_slots[place].hash != use.hash) continue;
            const std::uint32_t number = _slots[place].taken - 1;
            const JtPropAtom* const known = atoms[number];
            if (known == use.atom || (known->state() == use.atom->state() && *known == *use.atom))
                return number;
        }
        atoms.push_back(use.atom);
        _slots[place] = {use.hash, std::uint32_t(atoms.size())};
        // At most half the slots are taken, so a search soon meets a free one and ends. With 64
        // slots the 33rd atom makes the table grow to 512. The size must stay a power of two, as
        // mask() relies on it.
        if (2 * atoms.size() > _slots.size()) grow();
        return std::uint32_t(atoms.size() - 1);
    }
    void expect(const Use& use) const { prefetch(&_slots[use.hash & mask()]); }

    Scratch<const JtPropAtom*> atoms;

  private:
    struct Slot {
        std::uint32_t hash = 0, taken = 0; // by the atom of that number, less 1
    };
    std::size_t mask() const { return _slots.size() - 1; }
    void grow() {
        const Array<Slot> before = std::move(_slots);
        _slots.reserveToFill(8 * before.size());
        _slots.resize(8 * before.size(), {});
        for (const Slot& slot : before) {
            if (!slot.taken) continue;
            // The atoms here are known to differ, so the stored hash is enough to place them and
            // none is compared again.
            std::size_t place = slot.hash & mask();
            while (_slots[place].taken) place = (place + 1) & mask();
            _slots[place] = slot;
        }
    }

    Array<Slot> _slots;
};

} // namespace

Scratch<const JtPropAtom*> numberAtoms(std::span<const JtPropBase::Prop* const> pairs,
                                       Array<std::uint32_t>& keys, Array<std::uint32_t>& values) {
    const Scratch<Use> uses = usesOf(pairs);
    AtomTable numbers;
    keys.resizeToFill(pairs.size());
    values.resizeToFill(pairs.size());
    for (std::size_t i = 0; i < uses.size(); ++i) {
        // This is just a hint: if the table grows meanwhile, the fetched slot is wasted and the
        // result stays the same.
        if (i + 32 < uses.size()) numbers.expect(uses[i + 32]);
        (i % 2 ? values : keys)[i / 2] = numbers.of(uses[i]);
    }
    return std::move(numbers.atoms);
}

} // namespace Jt
