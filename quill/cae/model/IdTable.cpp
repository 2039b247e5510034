/*
 * Keeps the CAE ids of a model and finds them by key, by shape or by position. IdTable owns the
 * ids, while its indexes hold plain pointers to them. The indexes by shape and place are built on
 * demand: each query first takes in the ids added since the last one. NodePlaces does the search
 * by position, with a hash over cells of space.
 */
#include <quill/cae/model/IdTable.h>

#include <quill/tarn/base/Tables.h>

#include <algorithm>
#include <cmath>

namespace quill {
namespace {

// Space is cut into cells much wider than the tolerance, with round numbers in their middles: a search seldom
// looks into more than one.
using Cell = std::array<double, 3>;
// Rounds to the nearest cell, so cell n has its middle at n times 32 epsilon. A coordinate of 10
// epsilon falls into cell 0, one of 20 epsilon into cell 1.
double cellOf(double coordinate) { return std::floor(coordinate / (32.0 * FLT_EPSILON) + 0.5); }
std::uint64_t hashOf(const Cell& cell) { return Jt::VolatileHash::hash8(cell.data(), sizeof cell); }

} // namespace

bool isSamePlace(const float* a, const float* b) {
    return std::equal(a, a + 3, b, [](float x, float y) { return std::abs(x - y) <= FLT_EPSILON; });
}

void NodePlaces::add(_VorCaeId& id) {
    const auto& [x, y, z] = id.location;
    if (id.key.hasNode() && id.hasNodeLocation())
        _cells.emplace(hashOf({cellOf(x), cellOf(y), cellOf(z)}), &id);
}

void NodePlaces::find(const float* position, std::vector<_VorCaeId*>& found) const {
    found.clear();
    Cell low, high;
    unsigned twofold = 0; // a bit for each axis on which the tolerance reaches into a second cell
    for (unsigned axis = 0; axis < 3; ++axis) {
        low[axis] = cellOf(position[axis] - 2.0 * FLT_EPSILON);
        high[axis] = cellOf(position[axis] + 2.0 * FLT_EPSILON);
        twofold |= unsigned(low[axis] < high[axis]) << axis;
    }
    // Visits each combination of low and high cells once. If x and z reach into a second cell,
    // twofold is binary 101 and corners 0, 1, 4 and 5 remain.
    for (unsigned corner = 0; corner <= twofold; ++corner) {
        if (corner & ~twofold) continue;
        Cell cell;
        for (unsigned axis = 0; axis < 3; ++axis) cell[axis] = (corner >> axis & 1 ? high : low)[axis];
        for (auto [each, end] = _cells.equal_range(hashOf(cell)); each != end; ++each)
            if (isSamePlace(position, each->second->location.data())) found.push_back(each->second);
    }
    // Sorting by allocation index makes the order independent of the hash table.
    std::ranges::sort(found, {}, &VorEntity::allocIndex);
}

_VorCaeId& IdTable::add(CaeKey key, const float* location, CaeSource source) {
    _VorCaeId& id = *_ids.push_back(std::make_unique<_VorCaeId>(key, location, std::move(source)));
    _byKey.emplace(key.bits(), &id);
    return id;
}

_VorCaeId* IdTable::find(CaeKey key) const {
    const auto found = _byKey.find(key.bits());
    return found == _byKey.end() ? nullptr : found->second;
}

void IdTable::remove(const _VorCaeId& id) {
    // The index holds plain pointers, so it is dropped before the id is taken out. The key is also
    // read before that, as `id` belongs to the table.
    forgetIndex();
    _byKey.erase(id.key.bits());
    _removed.push_back(id.allocIndex());
    _ids.take(&id);
}

void IdTable::clear() { *this = {}; }

std::span<_VorCaeId* const> IdTable::onShape(const VorShape* shape) {
    // `next` is a reference to the stored counter, so each id is entered once, with the shapes it
    // has at that time.
    for (std::size_t& next = _index.idsByShape; next < _ids.size(); ++next)
        for (const VorShape* each : _ids[next]->allShapes()) _index.byShape[each].push_back(_ids[next].get());
    const auto found = _index.byShape.find(shape);
    if (found == _index.byShape.end()) return {};
    return found->second;
}

// One id a location is enough here, however many copies of a part lie on one another.
_VorCaeId* IdTable::anyNodeAt(const float* position) {
    std::vector<_VorCaeId*>& found = _index.found;
    for (std::size_t& next = _index.idsByPlace; next < _ids.size(); ++next) {
        _VorCaeId& id = *_ids[next];
        if (!id.hasNodeLocation()) continue;
        _index.byPlace.find(id.location.data(), found);
        // Only an exactly equal location keeps an id out; neighbours within the tolerance are
        // still added.
        if (std::ranges::find(found, id.location, &_VorCaeId::location) == found.end())
            _index.byPlace.add(id);
    }
    _index.byPlace.find(position, found);
    return found.empty() ? nullptr : found.front();
}

} // namespace quill
