/*
 * Writes the PMI data of a model as one stream of fields and reads it back. PMISegment lists the
 * members of each structure once, and its transfer functions hand them one after another to an IO
 * object, either a Writer that emits values or a Reader that fills them in. The order of those
 * lists is therefore the layout of the file. Both IO objects number texts and atoms in the order
 * of their first occurrence, and must come to the same numbers. After reading, accept checks
 * indices between arrays, which can't be done until all of them are there.
 */
#include <quill/tarn/base/text/UCS2Converter.h>
#include <quill/tarn/pmi/PMIDataManager.h>
#include <quill/tarn/storage/Fields.h>
#include <quill/tarn/storage/HeavyKinds.h>

#include <bit>
#include <concepts>
#include <unordered_map>

// One list of fields serves the writer and the reader. A text or an atom stands in full where it first
// occurs, and as its number from then on.

namespace Jt {
namespace {

enum TextForm : std::uint8_t {
    CONVERTED, ///< the bytes that the converter gave
    UNITS      ///< it refused, and the text is kept as it is rather than lost
};

class Writer {
  public:
    // Lets the shared code choose at compile time between taking an item from a list and making a
    // new one.
    static constexpr bool reads = false;

    template <class T>
        requires std::is_arithmetic_v<T>
    void operator()(const T& value) {
        // A double travels as its 64 bits, so that it comes back exactly, negative zero and NaN
        // included.
        if constexpr (std::is_same_v<T, double>)
            fields(std::bit_cast<std::uint64_t>(value));
        else
            fields(value);
    }

    void operator()(const JtString& text) {
        // Counts repeats too, because the reader makes a copy, and asks for its memory, at each
        // occurrence.
        textBytes += std::uint64_t(text.size()) * sizeof(JtString::Unit);
        // The size before insertion is the next free number. Texts A, B, A are written as 0 with
        // A, 1 with B, and a bare 0.
        const auto [at, isNew] = _texts.try_emplace(text, std::uint32_t(_texts.size()));
        fields(at->second);
        if (!isNew) return;
        std::string bytes(std::size_t(text.length()) * 3, '\0');
        int length = 0;
        if (PMIDataManager::s_pUCS2Converter->UCS2toMBS(bytes.data(), bytes.data() + bytes.size(),
                                                        text.data(), text.data() + text.length(), length)) {
            bytes.resize(std::size_t(length));
            fields(std::tuple(std::uint8_t(CONVERTED), bytes));
        } else {
            // The refusal is dealt with by keeping the units, so no error may stay behind for the
            // caller to find.
            JtErrorState::clearError();
            fields(std::tuple(std::uint8_t(UNITS), text));
        }
    }

    void operator()(const PMIPropAtomPtr& atom) {
        // The map goes by content, not by address: separate atoms that are equal share a number
        // and come back as one object. It holds bare pointers, so the atoms must outlive the
        // writer.
        const auto [at, isNew] = _atoms.try_emplace(atom.get(), std::uint32_t(_atoms.size()));
        fields(at->second);
        if (!isNew) return;
        (*this)(atom->text());
        fields(std::tuple(atom->hidden(), atom->flags()));
    }

    void operator()(const JtCADTag& tag) {
        // The kind goes first because it tells the reader how many bits follow; tNone has nothing
        // after it.
        fields(std::uint8_t(tag.kind()));
        if (tag.kind() == JtCADTag::tInt32) fields(tag.int32Value());
        if (tag.kind() == JtCADTag::tInt64) fields(std::uint64_t(tag.int64Value()));
    }

    std::uint32_t count(std::size_t size) {
        if (size > std::size_t(std::numeric_limits<int>::max())) throwStdException(JtINDEX);
        fields(std::uint32_t(size));
        return std::uint32_t(size);
    }

    FieldWriter fields;
    std::uint64_t textBytes = 0; ///< that a reader takes for its copies

  private:
    struct AtomHash {
        std::size_t operator()(const PMIPropAtom* atom) const { return atom->hash(); }
    };
    struct SameAtom {
        // A number stands for the whole atom. If hidden and flags weren't compared, an atom that
        // differs just in these would come back with those of the first.
        bool operator()(const PMIPropAtom* a, const PMIPropAtom* b) const {
            return *a == *b && a->hidden() == b->hidden() && a->flags() == b->flags();
        }
    };
    std::unordered_map<JtString, std::uint32_t> _texts;
    std::unordered_map<const PMIPropAtom*, std::uint32_t, AtomHash, SameAtom> _atoms;
};

class Reader {
  public:
    static constexpr bool reads = true;

    Reader(SegmentReader& segment, const ReadFields& columns) : fields(columns), _segment(segment) {}

    template <class T>
        requires std::is_arithmetic_v<T>
    void operator()(T& value) {
        if constexpr (std::is_same_v<T, double>)
            value = std::bit_cast<double>(fields.get<std::uint64_t>());
        else if constexpr (std::is_same_v<T, std::uint16_t>)
            value = std::uint16_t(fields.get<int>());
        else
            fields(value);
    }

    void operator()(JtString& text) {
        const auto number = fields.get<std::uint32_t>();
        // A number equal to the count so far announces a new text, whose fields follow at once. A
        // smaller one repeats a known text, and a larger one can't come from the writer.
        if (number == _texts.size()) _texts.push_back(newText());
        if (number >= _texts.size()) corrupt();
        // A repeated text takes a single number in the file but a full copy in memory, so each
        // copy is accounted for.
        _segment.allow(std::uint64_t(_texts[number].size()) * sizeof(JtString::Unit));
        text = _texts[number];
    }

    void operator()(PMIPropAtomPtr& atom) {
        const auto number = fields.get<std::uint32_t>();
        if (number == _atoms.size()) {
            JtString text;
            (*this)(text);
            // Fetched in a statement of its own: the order in which arguments of a call are
            // evaluated isn't fixed, and two fetches there could swap hidden and flags.
            const bool hidden = fields.get<bool>();
            _atoms.push_back(make<PMIPropAtom>(std::move(text), hidden, fields.get<std::uint64_t>()));
        }
        if (number >= _atoms.size()) corrupt();
        atom = _atoms[number];
    }

    // Mirrors the writer's cases. A kind that isn't among them leaves unknown what follows, so
    // reading can't go on.
    void operator()(JtCADTag& tag) {
        switch (fields.get<std::uint8_t>()) {
        case JtCADTag::tNone:
            tag = {};
            break;
        case JtCADTag::tInt32:
            tag = std::int32_t(fields.get<int>());
            break;
        case JtCADTag::tInt64:
            tag = std::int64_t(fields.get<std::uint64_t>());
            break;
        default:
            corrupt();
        }
    }

    /// It sizes nothing: items are made one by one, for as long as there are fields for them.
    std::uint32_t count(std::size_t) { return fields.get<std::uint32_t>(); }

    FieldReader fields;

  private:
    JtString newText() {
        const auto form = fields.get<std::uint8_t>();
        if (form == UNITS) return fields.get<JtString>();
        if (form != CONVERTED) corrupt();
        const auto bytes = fields.get<std::string>();
        // The source range below takes in the zero that ends a std::string, so even an empty text
        // gives the converter one byte to read.
        std::vector<JtString::Unit> units(bytes.size() + 2);
        int length = 0;
        if (!PMIDataManager::s_pUCS2Converter->MBStoUCS2(units.data(), units.data() + units.size(),
                                                         bytes.data(), bytes.data() + bytes.size() + 1,
                                                         length))
            corrupt();
        return {units.data(), length};
    }

    SegmentReader& _segment;
    std::vector<JtString> _texts;
    std::vector<PMIPropAtomPtr> _atoms;
};

} // namespace

class PMISegment {
  public:
    // Adding, dropping or moving a member in these lists changes the layout for both directions at
    // once, and files written before no longer match.
    template <class IO> static void transfer(IO& io, PMIDataManager& pmi) {
        all(io, pmi._begun, pmi._hasCADTags, pmi._generics, pmi._designGroups, pmi._modelViews,
            pmi._associations, pmi._endTags, pmi._textData, pmi._sortOrders, pmi._strings);
        const std::uint32_t fonts = io.count(pmi._fonts.size());
        for (std::uint32_t i = 0; i < fonts; ++i) {
            // The branch must be taken at compile time, as readFont takes just a Reader and
            // writeFont just a Writer.
            if constexpr (IO::reads)
                readFont(io, pmi);
            else
                writeFont(io, pmi._fonts[i]);
        }
    }

    /// Checks what points from one array into another, and makes the fonts known.
    static void accept(PMIDataManager& pmi) {
        // The checks wait until everything is read, because associations come before _endTags in
        // the stream and the pairs before _strings. Negative indices are refused before the cast,
        // which would make them huge.
        const auto within = [](int index, const auto& array) {
            return index >= 0 && std::size_t(index) < array.size();
        };
        for (const PMIAssociation& association : pmi._associations)
            for (const PMITypedID& id : {association.source.id, association.destination.id})
                if (id.type < 0 || id.type > PMI_CONTAINER || (!id.direct && !within(id.index, pmi._endTags)))
                    corrupt();
        for (const auto* pairs : {&pmi._textData, &pmi._sortOrders})
            for (const PMIStringPair& pair : *pairs)
                if (!within(pair.key, pmi._strings) || !within(pair.value, pmi._strings)) corrupt();
        pmi.publishFonts();
    }

  private:
    // The fold over the comma goes strictly from left to right, and the order of the fields rests
    // on that.
    template <class IO, class... T> static void all(IO& io, T&... values) { (transfer(io, values), ...); }

    // Takes whatever the IO object can handle itself: numbers, texts, atoms and tags. Structures
    // and lists go to the overloads below, which break them down until they arrive here.
    template <class IO, class T>
        requires std::invocable<IO&, T&>
    static void transfer(IO& io, T& value) {
        io(value);
    }

    template <class IO, class T, std::size_t n> static void transfer(IO& io, std::array<T, n>& values) {
        for (T& value : values) transfer(io, value);
    }

    template <class IO, class List>
        requires requires(List list) { list.emplace_back(); }
    static void transfer(IO& io, List& list) {
        const std::uint32_t count = io.count(list.size());
        // The reader appends an empty item and fills it in place; the writer goes through those
        // that are there.
        for (std::uint32_t i = 0; i < count; ++i) transfer(io, IO::reads ? list.emplace_back() : list[i]);
    }

    template <class IO> static void transfer(IO& io, PolygonData& p) {
        all(io, p.dimension, p.primTypes, p.primIndices, p.vertIndices, p.hasNormals, p.hasColours,
            p.hasTexCoords, p.vertices, p.normals, p.colours, p.texCoords, p.flags, p.identifierEnds,
            p.identifiers);
    }
    template <class IO> static void transfer(IO& io, PMIPolylineData& p) {
        all(io, p.dimension, p.indices, p.types, p.vertices, p.flags, p.groupEnds, p.words, p.bytes,
            p.colours, p.identifiers);
    }
    template <class IO> static void transfer(IO& io, Prim2dTextData& t) {
        all(io, t.text, t.box, t.font, t.slant, t.orientation, t.flags, t.colour, t.spare, t.identifier,
            t.polylines.polyDim, t.polylines.primIndices, t.polylines.points, t.polylines.types);
    }
    template <class IO> static void transfer(IO& io, PMIDataGeneric& entity) {
        PMIAttrGeneric& r = entity._record;
        all(io, entity._tag, entity._nodeId, r.label, r.typeCode, r.typeName, r.parentCode, r.parentName,
            r.referenceType, r.displayFlags, r.valid, r.flag, r.displayField, r.displayKind, r.textHeight,
            r.textScale, r.frame, r.texts, r.polylines, r.polygon);
        properties(io, entity);
    }
    template <class IO> static void transfer(IO& io, PMIAttrDesignGroup::Attribute& a) {
        all(io, a.kind, a.label, a.description, a.integer, a.real, a.text);
    }
    template <class IO> static void transfer(IO& io, PMIDesignGroup& group) {
        all(io, group._tag, group._nodeId, group._record.words, group._record.name, group._record.attributes);
    }
    template <class IO> static void transfer(IO& io, PMIModelView& view) {
        PMIAttrModelView& r = view._record;
        all(io, view._tag, view._nodeId, r.eyeDirection, r.eyePosition, r.targetPoint, r.viewAngle,
            r.viewportDiameter, r.clipThickness, r.clipFlag, r.activeFlag, r.viewId, r.name);
        properties(io, view);
    }
    template <class IO> static void transfer(IO& io, PMIAssociation& a) {
        for (PMIAssociation::End* end : {&a.source, &a.destination})
            all(io, end->id.type, end->id.index, end->id.direct, end->nodeId, end->path);
        io(a.reason);
    }
    template <class IO> static void transfer(IO& io, PMIStringPair& pair) { all(io, pair.key, pair.value); }

    static void properties(Writer& io, const PMIPropData& entity) {
        // The reader takes exactly this many pairs, so the count must agree with what the iterator
        // yields, or all later fields would shift.
        io.count(std::size_t(entity.numProperties()));
        for (const auto& [key, value] : entity.propTableIterator()) all(io, key, value);
    }
    static void properties(Reader& io, PMIPropData& entity) {
        // The reader ignores the argument of count; the number comes from the file.
        for (std::uint32_t left = io.count(0); left > 0; --left) {
            PMIPropAtomPtr key, value;
            all(io, key, value);
            entity.addProperty(std::move(key), std::move(value));
        }
    }

    static void writeFont(Writer& io, const PMIFont& font) {
        io(font.name());
        // Codes and glyphs run in parallel, one glyph at the index of its code. The const_cast is
        // there because transfer takes its values unconst for the reader's sake; the writer
        // changes nothing.
        for (std::uint32_t i = 0, count = io.count(font.codes().size()); i < count; ++i)
            all(io, font.codes()[i], const_cast<PolygonData&>(font.glyphs()[i].polygon));
    }
    static void readFont(Reader& io, PMIDataManager& pmi) {
        JtString name;
        io(name);
        // Two names may have become one in the converter; each font keeps its number all the same.
        pmi._fontIndices.try_emplace(name, -1 - pmi.numFonts());
        // Has to come after the index above, which needs the number of fonts before this one: 0
        // gives -1, 1 gives -2. When a name repeats, try_emplace leaves it with the first font's
        // index.
        PMIFont& font = pmi._fonts.emplace_back(name);
        for (std::uint32_t left = io.count(0); left > 0; --left) {
            std::uint16_t code = 0;
            PolygonData polygon;
            all(io, code, polygon);
            // The polygon is checked before the font gets it, and a glyph that the font refuses
            // makes the whole segment corrupt.
            if (!polygon.isSound() || !font.add(code, polygon)) corrupt();
        }
    }
};

void writePMI(const JtBase& value, SegmentDraft& draft) {
    Writer io;
    PMISegment::transfer(io, const_cast<PMIDataManager&>(static_cast<const PMIDataManager&>(value)));
    io.fields.giveTo(draft, 0);
    // The same total that the reader will ask for, text by text.
    draft.memory = io.textBytes;
}

SharedPtr<JtBase> readPMI(SegmentReader& segment) {
    ReadFields columns;
    columns.want(segment, 0);
    // Fills the columns, so it must run before the reader starts to fetch fields from them.
    segment.unpack();
    Reader io(segment, columns);
    const auto pmi = make<PMIDataManager>();
    PMISegment::transfer(io, *pmi);
    io.fields.finish();
    PMISegment::accept(*pmi);
    return pmi;
}

} // namespace Jt
