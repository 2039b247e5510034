/*
 * Gives entities their tags and storage, copies them with all they hold, and deletes them with
 * what nothing else holds. Links run from holder to child, and child.holders runs back with one
 * entry for each link; copy(), takeOff() and remove() keep both directions in step. Tags are
 * handed out page by page, and a page can be used again only after it was dropped as empty.
 */
#include <quill/marbel/model/Table.h>

#include <unordered_set>

namespace marbel {
namespace {

template <class T> void cutLink(T*& link, const Entity* child) {
    if (link == child) link = nullptr;
}
template <class T> void cutLink(std::vector<T*>& links, const Entity* child) { std::erase(links, child); }

} // namespace

int Table::newTag() {
    // The search goes on from the full page and starts over at the end of the range. When it comes
    // back to where it began no page is free, and the call is refused with _page and _used as they
    // were.
    if (_used == pageSize) {
        const std::size_t full = _page, numPages = std::size_t(_end - _first) / pageSize;
        do {
            _page = (_page + 1) % numPages;
            require(_page != full);
        } while (_page < _pages.size() && _pages[_page]);
        _used = 0;
        // Only now can the full page go, since dropIfEmpty() spares the current one.
        dropIfEmpty(full);
    }
    if (_page >= _pages.size()) _pages.resize(_page + 1);
    if (!_pages[_page]) _pages[_page] = std::make_unique<Page>();
    // With the first tag 1000, page 2 and 5 tags used, this gives 1000 + 512 + 5 = 1517.
    return _first + int(_page * pageSize + _used++);
}

Entity& Table::adopt(std::unique_ptr<Entity> entity) {
    entity->tag = newTag();
    Page& page = *_pages[_page];
    ++page.count;
    return *(page.entities[_used - 1] = std::move(entity));
}

/// The one that still gets entities stays.
void Table::dropIfEmpty(std::size_t page) {
    if (page != _page && _pages[page] && _pages[page]->count == 0) _pages[page].reset();
}

Geometry& Table::make(std::shared_ptr<Shape> shape, Geometry* surface, Geometry* curve) {
    Geometry& geometry = make<Geometry>();
    geometry.cls = shape->cls();
    geometry.shape = std::move(shape);
    link(geometry, geometry.surface, surface);
    link(geometry, geometry.curve, curve);
    return geometry;
}

Geometry& Table::makeGeometry(Record record, Geometry* surface, Geometry* curve) {
    return make(shapeOf(std::move(record), surface, curve), surface, curve);
}

Entity& Table::copy(Entity& original, Copies& copies) {
    if (const auto known = copies.find(&original); known != copies.end()) return *known->second;
    Entity* twin = nullptr;
    withType(original, [&]<class T>(T& typed) { twin = &adopt(std::make_unique<T>(typed)); });
    // Noted before the children are copied, so that whatever leads back here finds this twin and
    // makes no second one.
    copies.emplace(&original, twin);
    forEachLink(*twin, [&](auto& link) {
        for (auto*& child : slotsOf(link))
            if (child) {
                // Until here the slot still points to the child of the original. The cast holds
                // because a twin has the type of its original.
                child = static_cast<std::remove_reference_t<decltype(child)>>(&copy(*child, copies));
                child->holders.push_back(twin);
            }
    });
    // What a shape refers to lives on in it when the entity was deleted.
    for (std::vector<Geometry*> open{as<Geometry>(twin)}; !open.empty() && open.back();) {
        Geometry& geometry = *open.back();
        open.pop_back();
        for (auto [slot, shape] : {std::pair(&geometry.surface, geometry.shape->baseSurface),
                                   {&geometry.curve, geometry.shape->baseCurve}})
            if (shape && !*slot) link(geometry, *slot, open.emplace_back(&make(shape)));
    }
    return *twin;
}

void Table::markEdited(Entity& entity, std::uint64_t when) {
    // An entity that already has this time was reached by another way, so its holders are done as
    // well.
    if (std::exchange(entity.edited, when) == when) return;
    for (Entity* holder : entity.holders) markEdited(*holder, when);
}

void Table::takeOff(Entity& entity) {
    for (Entity* holder : std::exchange(entity.holders, {})) {
        forEachLink(*holder, [&](auto& link) { cutLink(link, &entity); });
        if (isEdit(entity)) touch(*holder);
    }
}

void Table::remove(Entity& entity) {
    takeOff(entity);
    // Counted first and cut afterwards: one surface may have all faces of a body as holders.
    std::vector<Entity*> doomed{&entity};
    std::unordered_map<Entity*, std::size_t> lost;
    for (std::size_t i = 0; i < doomed.size(); ++i)
        forEachChild(*doomed[i], [&](Entity& child) {
            // A surface with six faces as holders is doomed when the sixth of them is counted;
            // after five it stays.
            if (child.holders.size() == 1 || ++lost[&child] == child.holders.size()) doomed.push_back(&child);
        });
    for (const Entity* each : doomed)
        for (const Attrib* attrib : each->attribs)
            if (attrib->def->tellsDeletion && attrib->def->onDeletion) {
                // Told before anything is deleted, while the tag still finds its entity, and once
                // for each entity.
                attrib->def->onDeletion(each->tag);
                break;
            }
    // Stays empty when no child had several holders, as nobody has to be cleaned up then.
    const std::unordered_set<Entity*> gone(doomed.begin(), lost.empty() ? doomed.begin() : doomed.end());
    for (const auto& [child, count] : lost)
        if (count < child->holders.size())
            std::erase_if(child->holders, [&](Entity* holder) { return gone.contains(holder); });
    for (const Entity* each : doomed) {
        const auto place = std::size_t(each->tag - _first);
        Page& page = *_pages[place / pageSize];
        page.entities[place % pageSize].reset();
        --page.count;
        dropIfEmpty(place / pageSize);
    }
}

void Table::clear() {
    // _page and _used stay, so later tags go on from here and don't begin again at the first.
    for (std::unique_ptr<Page>& page : _pages) page.reset();
}

} // namespace marbel
