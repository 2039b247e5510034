/*
 * Shrinks an annotation by removing formatting values that its members would inherit unchanged.
 * Sub-entities are treated first; then a table goes through CellTable, and anything else through
 * Trees of its member paths. A Formatting stands for one property and does the reading, comparing
 * and removing, while the tree or table walks from the outside in and hands each member the value
 * in force above it. That order matters, since a member can be judged only once the value it
 * inherits is known.
 */
#include <quill/core/Message.h>
#include <quill/core/text/Numbers.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIAnnotation.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

// A member without a formatting value takes that of the level above it, so a value that equals that one can
// go. Members are paths here; the annotation itself is the empty path.

using namespace quill;
using namespace quill::pmi;

namespace {

// A value made of one key, or of the three of a width.
struct Value {
    std::vector<std::optional<JtString>> parts; // none when all are missing

    explicit operator bool() const { return !parts.empty(); }
    // What is missing, even in part, equals nothing.
    bool isSame(const Value& other) const {
        // A width that has a name and a meterWidth but no pixelWidth differs even from an
        // identical one, so it is neither removed nor a ground for removing another.
        return *this && parts == other.parts && std::ranges::count(parts, std::optional<JtString>()) == 0;
    }
};

using Sides = std::array<Value, 4>;
// The order gives the index into Sides: index 2 is the left side in every one of them.
constexpr const char* sideNames[] = {"Top", "Bottom", "Left", "Right"};

// sides[0] is compared with itself too, so four empty sides don't count as the same.
bool areSame(const Sides& sides) {
    return std::ranges::all_of(sides, [&](const Value& side) { return side.isSame(sides[0]); });
}

// Keys of the annotation itself carry no prefix: below("", "Outline") is "Outline", while
// below("A", "Outline") is "A.Outline".
JtString below(const JtString& path, const JtString& name) {
    return path.empty() ? name : formatKey("%s.%s", path, name);
}

/// One property of the formatting of one annotation.
class Formatting {
  public:
    Formatting(_VorPMIGenericImpl& entity, const char* name, bool isWidth = false)
        : entity(entity), isWidth(isWidth), _name(name) {}

    // A missing part keeps its position as nullopt, so a width found only in part still counts as
    // a value. Only when no key exists is the result empty.
    Value of(const JtString& path, bool flat = false) const {
        Value value;
        bool any = false;
        for (const JtString& key : keys(path, flat)) {
            const JtString* text = entity.lookup(key);
            value.parts.push_back(text ? std::optional(*text) : std::nullopt);
            any = any || text;
        }
        return any ? value : Value();
    }
    void remove(const JtString& path, bool flat = false) const {
        for (const JtString& key : keys(path, flat)) entity.removeKey(key);
    }

    /// Removes the member's value if it repeats the inherited one, and answers what the member passes on.
    Value prune(const JtString& path, const Value& inherited) const {
        const Value own = of(path);
        if (own.isSame(inherited)) remove(path);
        // `own` was read before the removal, so it is still there to pass on. A width with a
        // missing part is passed on as well, and nothing below it can then be found equal.
        return own ? own : inherited;
    }

    /// The same for the four sides of the member's outline, each of which inherits its own value.
    Sides pruneSides(const JtString& path, const Sides& inherited) const {
        Sides sides = inherited;
        for (std::size_t i = 0; i < sides.size(); ++i) {
            const JtString side = below(below(path, "Outline"), sideNames[i]);
            // A side without an entry of its own hands on what it inherits.
            if (!entity.hasKey(side)) continue;
            // Asked before prune(), which may remove the very keys it looks at.
            const bool goes = of(side).isSame(inherited[i]);
            sides[i] = prune(side, inherited[i]);
            // Once a side's width is gone, its bare entry goes too, unless something else, such as
            // a colour, is still stored below it.
            if (isWidth && goes && !entity.hasKeysBelow(side)) entity.removePath(side);
        }
        return sides;
    }

    /// The outline's own value stands for all its sides, so it can go only if all that it inherits are the
    /// same.
    Sides pruneOutline(const JtString& path, Sides inherited, bool flat) const {
        const JtString outline = below(path, "Outline");
        const Value own = of(outline, flat);
        // If red, red, red and blue are inherited, an own red has to stay: without it the right
        // side would turn blue.
        if (areSame(inherited) && own.isSame(inherited[0])) remove(outline, flat);
        // An own value overrides all four sides. If it was just removed it equals them, so filling
        // changes nothing.
        if (own) inherited.fill(own);
        return pruneSides(path, inherited);
    }

    // Held by reference, so the entity must outlive this object. The const methods above remove
    // keys through it.
    _VorPMIGenericImpl& entity;
    const bool isWidth;

  private:
    // A plain property has one key. A width has three below its name, as in "A.width.name", and
    // their order is fixed because values are compared position by position.
    std::vector<JtString> keys(const JtString& path, bool flat) const {
        const JtString key = flat ? legacyFlatKey(path, _name) : below(path, _name);
        if (!isWidth) return {key};
        return {below(key, "name"), below(key, "meterWidth"), below(key, "pixelWidth")};
    }

    const JtString _name;
};

// Texts

/// The members of some types, each behind the nearest of them that it lies in.
class Tree {
  public:
    Tree(const _VorPMIGenericImpl& entity, std::initializer_list<VorEntity::TypeID> types) {
        for (const VorEntity::TypeID type : types)
            for (JtString& path : entity.memberPaths(type)) _nodes.push_back({std::move(path)});
        // A path is longer than any path it lies in, so sorting by length puts each container
        // before its members.
        std::ranges::sort(_nodes, {}, [](const Node& node) { return node.path.size(); });
        std::unordered_map<JtString, std::size_t> places;
        for (std::size_t i = 0; i < _nodes.size(); ++i) {
            // Cuts off one dotted part at a time until a known member turns up: for "A.B.C" it
            // tries "A.B", then "A". If none is known, parent stays 0 and the annotation is next
            // above.
            for (JtString above = _nodes[i].path; _nodes[i].parent == 0 && above.findLast('.') > 0;) {
                above = above.part(0, above.findLast('.'));
                if (const auto found = places.find(above); found != places.end())
                    _nodes[i].parent = found->second;
            }
            places[_nodes[i].path] = i + 1;
        }
    }

    template <class T, class Step> void handDown(T first, Step step) const {
        // passed[0] belongs to the annotation and passed[i + 1] to node i, which is why places
        // count from 1. The sorting ensures that a parent's entry exists before it is read.
        std::vector<T> passed = {std::move(first)};
        for (const Node& node : _nodes) passed.push_back(step(node.path, passed[node.parent]));
    }

  private:
    struct Node {
        JtString path;
        std::size_t parent = 0; // its place, counted from 1; 0 for the annotation
    };
    std::vector<Node> _nodes;
};

void pruneInherited(const Tree& tree, const Formatting& look) {
    // The annotation's own value is only read, never removed, as nothing lies above it.
    tree.handDown(look.of({}),
                  [&](const JtString& path, const Value& value) { return look.prune(path, value); });
}

void pruneOutlines(const Tree& tree, const Formatting& look) {
    // The annotation inherits four empty sides, which equal nothing, so its own outline value
    // stays. Its sides may still go if they repeat that value.
    tree.handDown(look.pruneOutline({}, {}, true), [&](const JtString& path, const Sides& sides) {
        return look.pruneOutline(path, sides, true);
    });
}

constexpr const char* lineKeys[] = {"colour", "style", "thickness"};
constexpr const char* textKeys[] = {"language",      "font",       "justification", "lineFactor",
                                    "spaceFactor",   "underline",  "subscript",     "textHeight",
                                    "textThickness", "textAspect", "textColour"};
// These name the outline in the key and have no value per side, so they are pruned as ordinary
// inherited properties.
constexpr const char* outlineKeys[] = {"Outline.fillColour", "Outline.origin", "Outline.direction",
                                       "Outline.outlineHeight", "Outline.outlineWidth"};
constexpr const char* tableKeys[] = {"symbolColour", "textOrigin", "textDirection", "Outline.filled",
                                     "Outline.type"};

void optimizeTexts(_VorPMIGenericImpl& entity) {
    const Tree texts(entity, {VorEntity::VorPMITEXT, VorEntity::VorPMITEXTITEM, VorEntity::VorPMITEXTFORMAT});
    for (const char* key : textKeys) pruneInherited(texts, {entity, key});
    pruneInherited(texts, {entity, "textLineWidth", true});

    // Formats are left out of this tree, so they neither supply nor lose outline values.
    const Tree outlined(entity, {VorEntity::VorPMITEXT, VorEntity::VorPMITEXTITEM});
    for (const char* key : lineKeys) pruneOutlines(outlined, {entity, key});
    // Comes after the other line properties: a side's entry can go only when nothing is left below
    // it, and their pruning may have emptied it.
    pruneOutlines(outlined, {entity, "width", true});
    for (const char* key : outlineKeys) pruneInherited(outlined, {entity, key});
}

// Tables: a cell inherits from its row, else from the column of its number, else from the table. A row's
// value can go only when every column would give its cells the same.

class CellTable {
  public:
    explicit CellTable(const _VorPMIGenericImpl& entity) : _columnCount(numberAt(entity, "columnCount")) {
        // Cells depend on every column, whether or not the host has looked at it.
        for (int i = 0, count = entity.countItems("Column"); i < count; ++i)
            _columns.push_back(partAt(entity, "Column", i));
        for (JtString& path : entity.memberPaths(VorEntity::VorPMITABLEROW)) {
            // Built before the next line moves `path` away.
            const JtString cells = below(path, "Cell");
            Row& row = _rows.emplace_back(Row{std::move(path)});
            // Takes at most columnCount cells of a row, and none if that key is missing.
            for (int i = 0, count = entity.countItems(cells); i < count && unsigned(i) < _columnCount; ++i)
                row.cells.push_back(partAt(entity, cells, i));
        }
    }

    void prune(const Formatting& look) const {
        const Value table = look.of({});
        // Read before the loop, which may remove it. A first column without a width is measured by
        // the table's; for other properties `first` then stays empty, and as nothing equals an
        // empty value, rows keep theirs.
        const Value firstOwn = _columns.empty() ? Value() : look.of(_columns[0].path);
        const Value first = firstOwn || !look.isWidth ? firstOwn : table;
        Columns<Value> columns;
        bool allSame = true;
        for (const Part& column : _columns) {
            if (look.isWidth && column.number >= _columnCount) continue;
            const Value value = look.prune(column.path, table);
            allSame = allSame && value.isSame(first);
            if (column.number < _columnCount) columns[column.number] = value;
        }
        // Some cells then inherit straight from the table. With a count of 3 and only columns 0
        // and 1 described, cells of column 2 do, so the table's value has to match as well.
        if (columns.size() < _columnCount) allSame = allSame && table.isSame(first);

        for (const Row& row : _rows) {
            Value own = look.of(row.path);
            // If every column gives "Arial", a row's "Arial" goes. `own` is then emptied, so a
            // cell's "Arial" is compared with its column's and goes too.
            if (allSame && own.isSame(first)) {
                look.remove(row.path);
                own = {};
            }
            for (const Part& cell : row.cells)
                look.prune(cell.path, own ? own : inheritedBy(cell, columns, table));
        }
    }

    void pruneOutlines(const Formatting& look) const {
        const Sides table = look.pruneOutline({}, {}, true);
        Columns<Sides> columns;
        Value first;
        bool allSame = true;
        const auto compare = [&](const Sides& sides) {
            // The yardstick is the first top side that has a value. A column with an empty side
            // fails areSame, and allSame then stays false for good.
            if (!first) first = sides[0];
            allSame = allSame && areSame(sides) && sides[0].isSame(first);
        };
        for (const Part& column : _columns) {
            const Sides sides = look.pruneOutline(column.path, table, false);
            compare(sides);
            if (column.number < _columnCount) columns[column.number] = sides;
        }
        if (columns.size() < _columnCount) compare(table);

        for (const Row& row : _rows) {
            const JtString outline = below(row.path, "Outline");
            Value own = look.of(outline);
            // Unlike in prune(), `own` is kept after the removal: it equals what the columns give,
            // so sides and cells can still be measured by it.
            if (allSame && own.isSame(first)) look.remove(outline);
            if (allSame && !own && look.isWidth && look.entity.hasKey(outline)) own = first;
            const Sides sides = look.pruneSides(row.path, {own, own, own, own});
            // One side with a value is enough for the row to take precedence over the columns. Its
            // empty sides equal nothing, so no cell value is removed on their account.
            const bool any = std::ranges::any_of(sides, [](const Value& side) { return bool(side); });
            for (const Part& cell : row.cells)
                look.pruneOutline(cell.path, any ? sides : inheritedBy(cell, columns, table), false);
        }
    }

  private:
    struct Part {
        JtString path;
        unsigned number;
    };
    struct Row {
        JtString path;
        std::vector<Part> cells = {};
    };
    template <class T> using Columns = std::map<unsigned, T>; // by number: a file may name any count

    static unsigned numberAt(const _VorPMIGenericImpl& entity, const JtString& key) {
        // Stays 0 when the key is missing, so a column or cell without a number counts as number
        // 0.
        unsigned number = 0;
        if (const JtString* text = entity.lookup(key)) parseUnsigned(*text, number);
        return number;
    }
    static Part partAt(const _VorPMIGenericImpl& entity, const JtString& list, int index) {
        const JtString path = itemKey(list, index);
        return {path, numberAt(entity, below(path, "number"))};
    }
    template <class T>
    static const T& inheritedBy(const Part& cell, const Columns<T>& columns, const T& table) {
        // Matched by number, not by place in the list: a cell at place 0 with number 2 inherits
        // from column 2.
        const auto column = columns.find(cell.number);
        return column != columns.end() ? column->second : table;
    }

    const unsigned _columnCount;
    std::vector<Part> _columns;
    std::vector<Row> _rows;
};

void optimizeTable(_VorPMIGenericImpl& entity) {
    const CellTable table(entity);
    for (const char* key : textKeys) table.prune({entity, key});
    for (const char* key : tableKeys) table.prune({entity, key});
    for (const char* key : outlineKeys) table.prune({entity, key});
    for (const char* key : lineKeys) table.pruneOutlines({entity, key});
    table.prune({entity, "textLineWidth", true});
    // Last for the same reason as in optimizeTexts: the other line properties of a side must be
    // pruned before its entry can go.
    table.pruneOutlines({entity, "width", true});
}

bool optimizeProperties(_VorPMIGenericImpl& entity) {
    bool ok = true;
    // A failing sub-entity turns the result false but stops neither the others nor this entity.
    // One that can't be fetched is passed over.
    for (int i = 0; i < entity.numSubEntities(); ++i)
        if (VorPMIEntity* sub = nullptr;
            entity.getSubEntity(i, sub) && !optimizeProperties(*genericImpl(sub)))
            ok = false;
    // Reached only after the sub-entities were treated, so their values may be gone even though
    // the call reports failure.
    if (!entity.hadMembers()) {
        post(VorInfo::VorERROR, "VorPMIAnnotation::optimizeAnnotationProperties( ).\n",
             " Unable to optimize PMI as no sub-entities exist.  \n");
        return false;
    }
    entity.type() == VorEntity::VorPMITABLE ? optimizeTable(entity) : optimizeTexts(entity);
    return ok;
}

} // namespace

int VorPMIAnnotation::optimizeAnnotationProperties() {
    Call call(this, className, "optimizeAnnotationProperties");
    // The bool becomes 1 or 0, and 0 can stem from a nested entity while the rest was optimized.
    if (getImpl()) return optimizeProperties(*getImpl());
    post(VorInfo::VorERROR, "VorPMIAnnotation::optimizeAnnotationProperties( )\n",
         "PMI has no data, unable to optimize.\n");
    return 0;
}
