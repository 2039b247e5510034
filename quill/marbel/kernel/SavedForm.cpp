/*
 * Bodies and what they hold are turned into a flat run of numbers and back. Saving numbers the
 * entities depth first, children before holders, then writes the definitions, the entities and the
 * links to the bodies. Loading reads in the same order, so a link leads to an entity that is
 * already there. Both sides share the transfer templates, which keeps their field order in step.
 * The loaded entities stay outside the kernel until the whole input has been read and checked.
 */
#include <quill/marbel/kernel/SavedForm.h>

#include <quill/JtBrep/geometry/StoredGeometry.h>
#include <quill/marbel/geometry/Fields.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/storage/bytes/PackedFile.h>

namespace marbel {
namespace {

// Signature and version open the data, and loading wants both to match exactly. The value none is
// written for an empty slot in place of an entity's number.
constexpr std::uint32_t signature = 0x4C42524D, version = 1, none = 0xFFFFFFFF;

// One template serves both directions: a Writer reads the members and a Reader fills them.
// Changing the order here changes the saved form.
template <class IO> void transfer(IO& io, MBL_attdef& def) {
    io(def.name), io(def.cls), io(def.owners), io(def.fieldTypes), io(def.fieldNames);
}
// Only the vector that the type selects is stored, and the type itself is not. It must be set
// before this call; loading takes it from the definition.
template <class IO> void transfer(IO& io, MBL_field& field) {
    field.type == MBL_FIELD_integer ? io(field.ints)
    : field.type == MBL_FIELD_real  ? io(field.reals)
                                    : io(field.texts);
}

class Writer {
  public:
    void operator()(auto value)
        requires std::is_arithmetic_v<decltype(value)>
    {
        out(value);
    }
    void operator()(const MBL_vector& v) { out(pointOf(v)); }
    // Text goes out as a list of ints, a count and then one number per char: "ab" becomes 2, 97,
    // 98.
    void operator()(const std::string& text) { (*this)(std::vector<int>(text.begin(), text.end())); }
    // The count comes first, then the elements by whichever overload fits them, so a list of
    // strings nests without further code.
    template <class T> void operator()(const std::vector<T>& values) {
        out.count(values.size());
        for (const T& value : values) (*this)(value);
    }
    Jt::GeometryWriter out;
};

// The mirror of Writer: each overload must take exactly as many numbers as its partner puts out,
// or everything after it is read out of step. Strings and vectors are appended to, so they have to
// be empty at the start.
class Reader {
  public:
    explicit Reader(const Jt::StoredNumbers& numbers) : in(numbers) {}
    template <class T>
    void operator()(T& value)
        requires std::is_arithmetic_v<T>
    {
        in(value);
    }
    void operator()(MBL_vector& v) { v = vectorOf(in.get<Point>()); }
    void operator()(std::string& text) {
        for (std::uint32_t n = in.count(); n > 0; --n) text.push_back(char(in.get<int>()));
    }
    template <class T> void operator()(std::vector<T>& values) {
        // The list grows one element at a time as the input is read, and nothing is reserved from
        // the count.
        for (std::uint32_t n = in.count(); n > 0; --n) (*this)(values.emplace_back());
    }
    Jt::GeometryReader in;
};

/// As forEachLink(), but the order doesn't depend on which kind of attribute came first.
template <class F> void forEachSavedLink(Entity& entity, F&& f) {
    withType(entity, [&](auto& typed) { typed.links(f); });
    // The sort works on a copy, so saving leaves the entity's own list alone. It is stable:
    // definitions named b, a, b come out as a, b, b, with the two b in their old order.
    std::vector<Attrib*> attribs = entity.attribs;
    if (attribs.size() > 1)
        std::ranges::stable_sort(
            attribs, {}, [](const Attrib* attrib) { return std::string_view(attrib->def->record.name); });
    f(attribs);
}

/// It only reads: bodies may be saved side by side.
class Saving {
  public:
    std::vector<std::uint8_t> bytesOf(std::span<const int> bodies) {
        // Numbering has to be finished first, because the definitions and the entity count are
        // written ahead of the entities and links need the final numbers.
        for (int tag : bodies) number(kernel().get<Body>(tag));
        _io(signature), _io(version);
        _io.out.count(_defs.size());
        for (const AttDef* def : _defs) {
            // transfer takes a record it may change, so it gets a copy and the definition stays
            // untouched.
            MBL_attdef record = def->record;
            transfer(_io, record);
        }
        _io.out.count(_entities.size());
        for (Entity* entity : _entities) write(*entity);
        _io.out.count(bodies.size());
        for (int tag : bodies) link(kernel().find(tag));
        return _io.out.numbers.toBytes();
    }

  private:
    void number(Entity& entity) {
        // An entity reached by two ways is saved once. It gets its number only after its children,
        // so this check doesn't stop a cycle: the recursion relies on links never leading back to
        // a holder.
        if (_numbers.find(&entity)) return;
        if (const Attrib* attrib = as<Attrib>(&entity)) {
            if (attrib->def->record.name == MB_ATT_cached) return; // says something of this run only
            if (!std::ranges::count(_defs, attrib->def)) _defs.push_back(attrib->def);
        }
        forEachSavedLink(entity, [&](auto& link) {
            for (Entity* child : slotsOf(link))
                if (child) number(*child);
        });
        // The number is the place in _entities. A holder of two new leaves gets 2, after their 0
        // and 1, which is what lets loading resolve each link at once.
        _numbers.add(&entity, std::uint32_t(_entities.size()));
        _entities.push_back(&entity);
    }
    // A single link must lead to a numbered entity, as the result of find is used without a test.
    void link(const Entity* entity) { _io(entity ? *_numbers.find(entity) : none); }
    template <class T> void link(const std::vector<T*>& entities) {
        const auto isSaved = [&](const T* entity) { return _numbers.find(entity) != nullptr; };
        // Attributes that number() passed over have no number and are left out. The count must
        // leave them out too: of three attributes with one passed over, 2 is written and then two
        // links.
        _io.out.count(std::size_t(std::ranges::count_if(entities, isSaved)));
        for (const T* entity : entities)
            if (isSaved(entity)) link(entity);
    }
    void write(Entity& entity) {
        // The class comes first because read() needs it to make the object. Own values, links, and
        // then the shape or the attribute fields follow, in the order in which read() takes them.
        _io(entity.cls);
        withType(entity, [&](auto& typed) { typed.values(_io); });
        forEachSavedLink(entity, [&](const auto& held) { link(held); });
        if (const Geometry* geometry = as<Geometry>(&entity)) {
            // The index of the variant goes ahead of the fields so that loading can set up the
            // right kind of record before filling it.
            _io.out.count(geometry->shape->record.index());
            forEachField(geometry->shape->record, _io);
        } else if (Attrib* attrib = as<Attrib>(&entity)) {
            // The definition is written as its place in _defs. No field count is needed, since the
            // definition's field types give it.
            _io.out.count(std::ranges::find(_defs, attrib->def) - _defs.begin());
            for (MBL_field& field : attrib->fields) transfer(_io, field);
        }
    }

    Writer _io;
    std::vector<const AttDef*> _defs;
    std::vector<Entity*> _entities;
    Jt::PointerMap<std::uint32_t> _numbers;
};

template <std::size_t... kinds> Record emptyRecord(std::size_t kind, std::index_sequence<kinds...>) {
    // emplace needs the kind at compile time, but it is known only at run time. The fold compares
    // it with each index in turn and acts on the one that matches. A kind out of range would leave
    // the first alternative, so the caller bounds it.
    Record record;
    ((kind == kinds ? void(record.emplace<kinds>()) : void()), ...);
    return record;
}

/// What the calls of the store make sure of, and everything above relies on.
void requireSound(Entity& entity) {
    // A use without geometry passes; only geometry that is present has to be of the right kind.
    const auto on = [](const Use& use, bool (Shape::*kind)() const) {
        return !use.geometry || (use.shape()->*kind)();
    };
    if (const Vertex* vertex = as<Vertex>(&entity))
        require(vertex->precision >= 0 && (!vertex->point || vertex->point->cls == MBL_CLASS_point));
    if (const Edge* edge = as<Edge>(&entity))
        require(edge->precision >= 0 && on(edge->curve, &Shape::isCurve));
    if (const Fin* fin = as<Fin>(&entity)) require(on(fin->curve, &Shape::isCurve));
    if (const Face* face = as<Face>(&entity))
        require(on(face->surface, &Shape::isSurface) && (!face->mesh() || face->mesh()->complete));
    // Links are read before this check, so the face's holders already include the ones met so far.
    // A third holder is refused as soon as its facade is read.
    if (const Facade* facade = as<Facade>(&entity))
        require(facade->face && facade->face->holders.size() <= 2);
    if (const Body* body = as<Body>(&entity)) require(!body->regions.empty() && !body->regions[0]->solid);
}

// Used for one load. Until the end of bodies() the new entities belong to _entities, so a refusal
// on the way destroys them and the kernel never sees them.
class Loading {
  public:
    explicit Loading(const Jt::StoredNumbers& numbers) : _io(numbers) {}

    std::vector<int> bodies() {
        require(_io.in.get<std::uint32_t>() == signature && _io.in.get<std::uint32_t>() == version);
        for (std::uint32_t n = _io.in.count(); n > 0; --n) {
            transfer(_io, _defs.emplace_back());
            // A definition lasts until the kernel stops: a damaged one must not stand in for the library's
            // own.
            if (const auto own = ownRecord(_defs.back().name)) {
                // The attribute fields are read later by these types, so they have to agree before
                // the library's own record takes over.
                require(own->fieldTypes == _defs.back().fieldTypes);
                _defs.back() = *own;
            }
            requireDefinable(_defs.back());
            // Two definitions of the same name in one input are refused.
            require(_names.insert(_defs.back().name).second);
        }
        for (std::uint32_t n = _io.in.count(); n > 0; --n) read();
        std::vector<Body*> bodies;
        // A temporary holder, so that the bodies pass through the same link checks as all other
        // entities.
        Entity list;
        link(list, bodies);
        _io.in.finish();
        // Whatever nothing holds is refused. The bodies pass because list is among their holders.
        for (const auto& entity : _entities) require(!entity->holders.empty());

        std::vector<const AttDef*> defs;
        // From here on the kernel is changed, with the checks on the input behind. The order of
        // _defs is kept, so the places noted in _attribs also fit defs.
        for (MBL_attdef& def : _defs) defs.push_back(&defineAttribute(std::move(def)));
        for (const auto& [attrib, def] : _attribs) attrib->def = defs[def];
        for (auto& entity : _entities) kernel().adopt(std::move(entity));
        // The bodies still name list as their holder, and list ends with this function, so the
        // pointer has to go.
        for (Body* body : bodies) body->holders.clear(), body->partition = session().currentPartition;
        return tagsOf(bodies);
    }

  private:
    template <class T> void link(Entity& holder, T*& slot) {
        const std::uint32_t index = _io.in.index(_entities.size());
        if (index == none) return;
        slot = as<T>(_entities[index].get());
        // The slot is null here if the entity is of another type than T. An entity of an owned
        // class may have only one holder, so a second link to it is refused; others may be shared.
        require(slot && (slot->holders.empty() || !isOwned(slot->cls)));
        slot->holders.push_back(&holder);
    }
    template <class T> void link(Entity& holder, std::vector<T*>& slots) {
        // A list may not hold an empty link, whereas a single slot may.
        for (std::uint32_t n = _io.in.count(); n > 0; --n)
            link(holder, slots.emplace_back()), require(slots.back());
    }
    void read() {
        const int cls = _io.in.get<int>();
        std::unique_ptr<Entity> entity;
        // A class that no type answers to leaves the pointer null, and the next line refuses it.
        withTypeOf(cls, [&]<class T>(T*) { entity = std::make_unique<T>(); });
        require(bool(entity));
        entity->cls = cls;
        withType(*entity, [&](auto& typed) {
            typed.values([&](auto& value) { _io(value), require(isModest(value)); });
        });
        forEachLink(*entity, [&](auto& slot) { link(*entity, slot); });
        if (Geometry* geometry = as<Geometry>(entity.get())) {
            constexpr std::size_t kinds = std::variant_size_v<Record>;
            Record record = emptyRecord(_io.in.below(kinds), std::make_index_sequence<kinds>());
            forEachField(record, _io);
            // The shape is built from the record and from the surface and curve this geometry
            // links to, so the links must have been read before. Its class is then compared with
            // the one the entity was announced with.
            geometry->shape = shapeOf(std::move(record), geometry->surface, geometry->curve);
            require(geometry->shape->cls() == cls);
        } else if (Attrib* attrib = as<Attrib>(entity.get())) {
            require(attrib->attribs.empty());
            // The definition isn't in the kernel yet, so only its place is noted, and attrib->def
            // is filled in by bodies().
            const std::size_t def = _attribs.emplace_back(attrib, _io.in.below(_defs.size())).second;
            for (int type : _defs[def].fieldTypes)
                transfer(_io, attrib->fields.emplace_back(MBL_field{type}));
        }
        requireSound(*entity);
        // Added last, so that an entity's place equals the number it had when saved and it isn't
        // yet in the list while its own links are read.
        _entities.push_back(std::move(entity));
    }

    Reader _io;
    std::vector<MBL_attdef> _defs;
    std::set<std::string> _names;
    std::vector<std::unique_ptr<Entity>> _entities;
    // The pointers stay good while _entities grows, as the entities themselves live on the heap.
    std::vector<std::pair<Attrib*, std::size_t>> _attribs;
};

} // namespace

std::vector<std::uint8_t> saveBodies(std::span<const int> bodies) {
    // A body listed twice makes the set smaller than the list, as with 5, 5, 7, where 2 is not 3,
    // and the call is refused.
    require(std::set(bodies.begin(), bodies.end()).size() == bodies.size());
    return Saving().bytesOf(bodies);
}

std::vector<int> loadBodies(std::span<const std::uint8_t> bytes) {
    const Jt::StoredNumbers numbers = Jt::StoredNumbers::fromBytes(bytes);
    return Loading(numbers).bodies();
}

void saveBodies(std::span<const int> bodies, const std::string& path) {
    // The bytes are complete before any output is created, so a refused body leaves no file begun.
    const std::vector<std::uint8_t> bytes = saveBodies(bodies);
    try {
        const auto output = Jt::Output::create(Jt::make<JtFSStorageLocation>(JtString(path.c_str())).get());
        output->write(bytes);
        output->commit();
    } catch (const Jt::StdException&) {
        // Only failures of the storage get this code; a refusal while making the bytes happens
        // outside the try and keeps its own.
        throw Refusal{MB_CANNOT_WRITE};
    }
}

} // namespace marbel

int MB_PART_transmit(int n, const int* bodies, const char* key, const MB_transmit_options&) {
    return marbel::kernelCall([&] {
        // An empty key is refused as well as a null one. The ending is added to it, so "part" is
        // written to "part.x_b".
        marbel::require(n > 0 && bodies && key && *key);
        marbel::saveBodies({bodies, std::size_t(n)}, std::string(key) + ".x_b");
    });
}
