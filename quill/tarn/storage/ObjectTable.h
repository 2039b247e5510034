#pragma once

#include <quill/tarn/storage/Kinds.h>

#include <algorithm>

namespace Jt {

/// The nodes, the attributes or the atoms of a file that is being read, by their numbers. Threads make them
/// group by group. The table holds each one until it hands them over to those who use them.
template <class Base> class ObjectTable {
  public:
    ObjectTable(std::span<const Kind<Base>> kinds, SegmentReader& segment, int kindsId, int positionsId,
                int fieldsId)
        : _kinds(kinds) {
        segment.want(kindsId, _places, 1);
        segment.want(positionsId, _positions, FieldColumns::NUMBER);
        _fields.want(segment, fieldsId);
    }
    ObjectTable(const ObjectTable&) = delete;
    ~ObjectTable() {
        for (const std::span<Base*> group : _made)
            for (Base* object : group) object->release__();
        if (_handedOver)
            for (const std::uint32_t number : _unused) _objects[number]->release__();
    }

    std::size_t size() const { return _places.size(); }
    std::size_t groups() const { return groupsOf(size()); }
    Base& operator[](std::size_t number) const { return *_objects[number]; }

    /// When the segment is unpacked, before any object is made.
    void prepare() {
        if (_positions.size() != (groups() ? groups() - 1 : 0) * FieldColumns::NUMBER) corrupt();
        _objects.resize(size());
        _made.resize(groups());
    }

    /// `complete(number, object, readFields)` gets each object while it is fresh, and has its fields read.
    template <class F>
    void makeGroup(std::size_t group, GraphReader& graph, ObjectBlocks& blocks, F&& complete) {
        ObjectReader io(graph, blocks, FieldReader(_fields, position(group), position(group + 1)));
        struct Made { // also when one of them raises
            std::span<Base*>& all;
            Base **first, **end = first;
            ~Made() { all = {first, end}; }
        } made{_made[group], &_objects[firstOf(group)]};
        for (std::size_t i = firstOf(group), end = endOf(group, size()); i < end; ++i) {
            const Kind<Base>& kind = kindAt(_kinds, _places[i]);
            Base& object = *(*made.end = kind.make(blocks).handOut());
            ++made.end;
            complete(i, object, [&] { kind.read(io, object); });
        }
        io.finish();
    }

    /// How often each object is named in these lists. Raises for a number that no object has.
    Array<std::uint32_t> countUses(std::initializer_list<std::span<const std::uint32_t>> lists) {
        std::size_t all = 0;
        for (const auto& numbers : lists) all += numbers.size();
        if (all > RefCounted::mostReferences / 2) corrupt(); // an object couldn't count them

        Array<std::uint32_t> uses;
        uses.resize(size(), 0);
        for (const auto& numbers : lists)
            for (const std::uint32_t number : numbers) {
                if (number >= uses.size()) corrupt();
                ++uses[number];
            }
        for (std::uint32_t number = 0; number < uses.size(); ++number) {
            if (uses[number] == 1) continue;
            if (uses[number] == 0)
                _unused.push_back(number);
            else
                _shared.push_back({number, int(uses[number] - 1)});
        }
        return uses;
    }

    /// From now on each use that was counted must be taken. The table's own reference is the first one, and
    /// the others are added here, all at once: threads that count on the same object hold each other up.
    void handOver() {
        for (const auto& [number, more] : _shared) _objects[number]->ref(more);
        _made.clear();
        _handedOver = true;
    }
    SharedPtr<Base> take(std::uint32_t number) const { return SharedPtr<Base>::adopt(_objects[number]); }

  private:
    FieldPosition position(std::size_t group) const {
        if (group == groups()) return _fields.end();
        FieldPosition position{};
        if (group > 0)
            std::copy_n(&_positions[(group - 1) * position.size()], position.size(), position.begin());
        return position;
    }

    struct Shared {
        std::uint32_t number;
        int moreUses;
    };

    std::span<const Kind<Base>> _kinds;
    Array<std::uint8_t> _places; // of each object's kind
    Array<std::uint64_t> _positions;
    ReadFields _fields;

    Array<Base*> _objects;
    std::vector<std::span<Base*>> _made; // of each group
    Array<Shared> _shared;
    Array<std::uint32_t> _unused;
    bool _handedOver = false;
};

} // namespace Jt
