/*
 * Turns a CaeVisuals into XML text and back. writeCaeXml and readCaeXml are the two ends, and each
 * hands the elements down to the writer or reader of a colour bar, legend, format, level or
 * colour. The readers share one XMLReader and its position, so each must leave it where its
 * caller's loop can go on. A false from a reader passes up and drops the whole result, except that
 * a level puts up with bad colours. The word tables serve both directions, and a value without a
 * word comes out as an empty attribute or none.
 */
#include <quill/cae/visuals/Xml.h>
#include <quill/cae/visuals/_VorCae.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>

#include <cmath>
#include <utility>

// The visuals of a node as text, each element with its writer and its reader:
//
//     JT_CAE: Colorbar? Legend*      Colorbar: Format? Legend? Level*      Level: Sublevel*
//     Legend: Format (Color? Text)*
//
// A reader stands on its start tag and stops at the first end tag that no child's reader took.

namespace quill {
namespace {

using Level = _VorCaeColorbar::Level;

/// False for a word that the table lacks. Without the attribute the value stays.
template <class E, std::size_t N>
bool readWord(const XMLReader& in, const char* name, const Word<E> (&words)[N], E& value) {
    // An absent attribute puts the old value itself into found, so the result is true. An unknown
    // word leaves value as it was.
    const std::string* text = in.getAttribute(name);
    const std::optional<E> found = text ? valueOf(words, *text) : value;
    if (found) value = *found;
    return found.has_value();
}

// Colours

constexpr Word<bool> colorForms[] = {{false, "default"}, {true, "normalized"}};
constexpr const char* components[] = {"R", "G", "B"};

// An invalid colour writes no attributes, so its element comes out bare. In the default form the
// cast cuts off the fraction: 0.5 * 255 = 127.5 is written as 127, which readColor turns into
// about 0.498.
void writeColor(XMLWriter& out, const VorCaeColor& color) {
    if (!color.isValid()) return;
    if (color.normalized) out.writeAttribute("color_value", wordOf(colorForms, true));
    for (std::size_t i = 0; i < 3; ++i)
        if (color.normalized)
            out.writeAttribute(components[i], double(color.rgb[i]));
        else
            out.writeAttribute(components[i], int(color.rgb[i] * 255.0f));
}

// color_value comes first because it decides how the components are parsed: a 1 is the full 1.0 in
// the normalized form but 1 / 255 in the default one. Without it the flag that the caller's colour
// came with decides.
bool readColor(const XMLReader& in, VorCaeColor& color) {
    if (!readWord(in, "color_value", colorForms, color.normalized)) return false;
    // Collected apart, so that a missing component leaves the old rgb whole instead of half
    // replaced.
    std::array<float, 3> rgb;
    for (std::size_t i = 0; i < 3; ++i) {
        int whole = 0;
        if (!(color.normalized ? in.getAttribute(components[i], rgb[i])
                               : in.getAttribute(components[i], whole)))
            return false;
        if (!color.normalized) rgb[i] = float(whole) / 255.0f;
    }
    // Stored before the check, so a caller that ignores the result, as readLevel does, keeps even
    // values that isValid() refuses.
    color.rgb = rgb;
    return color.isValid();
}

// What all visuals have: attributes of their own tag, and the element Format

void writeHead(XMLWriter& out, const _VorCaeVisual& visual) {
    // A format without a word gives an empty attribute, which readHead accepts and treats like a
    // missing one.
    out.writeAttribute("format", wordOf(caeFormats, visual.format, ""));
    if (visual.title) out.writeAttribute("title", utf8(*visual.title));
}

bool readHead(const XMLReader& in, _VorCaeVisual& visual) {
    if (const std::string* title = in.getAttribute("title")) visual.title = toVorString(*title);
    const std::string* format = in.getAttribute("format");
    return !format || format->empty() || readWord(in, "format", caeFormats, visual.format);
}

void writeFormat(XMLWriter& out, const _VorCaeVisual& visual) {
    const char* const coord = wordOf(caeFormatCoords, visual.formatCoord, "");
    out.startElement("Format");
    // Only an anchored format names its type. For the others readFormat finds no type and leaves
    // the one that the new visual came with.
    if (visual.formatType == VorCaeVisual::VorCAE_FORMAT_ANCHOR) {
        out.writeAttribute("type", wordOf(caeFormatTypes, visual.formatType, ""));
        out.writeAttribute("coord_anchor", coord);
        out.writeAttribute("anchor", visual.anchor);
    }
    out.writeAttribute("coord", coord);
    out.writeAttribute("position", visual.position);
    out.writeAttribute("extent", visual.extents);
    out.endElement();
}

// The type has to be known first: it selects the attribute that formatCoord is read from, and
// whether the anchor or the position and extents are taken. The fields of the other kind keep
// their values.
bool readFormat(XMLReader& in, _VorCaeVisual& visual) {
    if (!readWord(in, "type", caeFormatTypes, visual.formatType)) return false;
    const bool anchored = visual.formatType == VorCaeVisual::VorCAE_FORMAT_ANCHOR;
    if (!readWord(in, anchored ? "coord_anchor" : "coord", caeFormatCoords, visual.formatCoord)) return false;
    if (anchored) {
        in.getAttribute("anchor", visual.anchor);
    } else {
        in.getAttribute("position", visual.position);
        in.getAttribute("extent", visual.extents);
    }
    // Takes the end tag of Format. The loop of the legend or colour bar around it would otherwise
    // stop there, as if its own element had ended.
    in.skipEndTag();
    return true;
}

// Legends: a colour holds until the next one, and begins as black.

void writeLegend(XMLWriter& out, const _VorCaeLegend& legend) {
    out.startElement("Legend");
    writeHead(out, legend);
    writeFormat(out, legend);
    VorCaeColor running;
    for (const auto& [color, text] : legend.entries) {
        // The exchange stores the new colour and hands back the old one for the comparison. Lines
        // in red, red and blue give Color, Text, Text, Color, Text.
        if (std::exchange(running, color) != color) {
            out.startElement("Color");
            writeColor(out, color);
            out.endElement();
        }
        out.startElement("Text");
        out.writeText(utf8(text));
        out.endElement();
    }
    out.endElement();
}

// The new object replaces what legend held before anything is read, so of two legends in one
// colour bar the later one stays.
bool readLegend(XMLReader& in, VorEntityPtr<_VorCaeLegend>& legend) {
    legend = new _VorCaeLegend;
    if (!readHead(in, *legend)) return false;
    // An empty element has no end tag of its own for the loop to stop at.
    if (in.isEmptyElement()) return true;
    VorCaeColor running;
    while (in.nextChild())
        if (in.getName() == "Text") {
            legend->entries.push_back({running, toVorString(in.readText())});
            in.skipEndTag();
        } else if (in.getName() == "Color") {
            // Starts afresh, because readColor keeps the normalized flag when color_value is
            // absent. After a normalized colour, a plain R of 255 would otherwise be taken as
            // 255.0.
            running = {};
            if (!readColor(in, running)) return false;
            in.skipEndTag();
        } else if (in.getName() == "Format" && !readFormat(in, *legend)) {
            return false;
        }
    return true;
}

// Colour bars

/// Of plain or owning pointers
template <class Levels> void sortLevels(Levels& levels) {
    // NaN counts as greater than every number, so 3, NaN, 1 becomes 1, 3, NaN. With < alone it
    // would be equivalent to all of them, which is no valid order for a sort. Equal values keep
    // their order.
    std::ranges::stable_sort(levels, [](const auto& a, const auto& b) {
        return a->value < b->value || (std::isnan(b->value) && !std::isnan(a->value));
    });
}

// The id of a level is its place in the sorted order, and readLevel passes over it, as the value
// orders the levels. The ids of sublevels do count there, so they must follow the order of
// subLevels.
void writeLevel(XMLWriter& out, const Level& level, int id) {
    out.startElement("Level");
    out.writeAttribute("value", level.value);
    writeColor(out, level.color);
    out.writeAttribute("id", id);
    for (std::size_t i = 0; i < level.subLevels.size(); ++i) {
        out.startElement("Sublevel");
        out.writeAttribute("id", int(i));
        writeColor(out, level.subLevels[i]);
        out.endElement();
    }
    out.endElement();
}

// A level keeps what could be read of a bad colour.
Level readLevel(XMLReader& in) {
    Level level;
    in.getAttribute("value", level.value);
    readColor(in, level.color);
    if (in.isEmptyElement()) return level;
    // Sorts the sublevels by id and keeps duplicates in the order of the text. Ids 2, 0, 0 give
    // the two zeros first, then the 2; a missing id counts as 0.
    std::multimap<int, VorCaeColor> byId;
    // Steps over the end tags of sublevels, so that written-out and empty ones both work. The
    // first other end tag is that of the level.
    while (in.next() && (!in.isEndTag() || in.getName() == "Sublevel")) {
        if (in.isEndTag() || in.getName() != "Sublevel") continue;
        int id = 0;
        in.getAttribute("id", id);
        // The entry is made before its colour is read, so a sublevel with a bad colour still holds
        // its place and the indexes after it don't shift.
        readColor(in, byId.emplace(id, VorCaeColor())->second);
    }
    for (const auto& [id, color] : byId) level.subLevels.push_back(color);
    return level;
}

void writeColorbar(XMLWriter& out, const _VorCaeColorbar& bar) {
    // Null for a display without a word. Then no display attribute is written and a Format tells
    // the place instead; with a side the Format is left out.
    const char* const side = wordOf(colorbarSides, bar.display);
    out.startElement("Colorbar");
    if (side) out.writeAttribute("display", side);
    out.writeAttribute("level", wordOf(colorbarTypes, bar.type, ""));
    writeHead(out, bar);
    if (!side) writeFormat(out, bar);
    if (bar.legend) writeLegend(out, *bar.legend);
    // Pointers are sorted, not the levels themselves: hosts address those by index, and writing
    // must not renumber them.
    std::vector<const Level*> levels;
    for (const auto& level : bar.levels) levels.push_back(level.get());
    sortLevels(levels);
    for (std::size_t i = 0; i < levels.size(); ++i) writeLevel(out, *levels[i], int(i));
    out.endElement();
}

bool readColorbar(XMLReader& in, VorEntityPtr<_VorCaeColorbar>& bar) {
    bar = new _VorCaeColorbar;
    if (!readHead(in, *bar) || !readWord(in, "display", colorbarSides, bar->display) ||
        !readWord(in, "level", colorbarTypes, bar->type))
        return false;
    if (in.isEmptyElement()) return true;
    std::vector<std::unique_ptr<Level>> levels;
    while (in.nextChild()) {
        const std::string_view name = in.getName();
        if (name == "Level") levels.push_back(std::make_unique<Level>(readLevel(in)));
        if (name == "Legend" && !readLegend(in, bar->legend)) return false;
        if (name == "Format" && !readFormat(in, *bar)) return false;
    }
    // The order in the text isn't relied on. Levels of equal value all stay, although addLevel
    // would refuse the second.
    sortLevels(levels);
    for (auto& level : levels) bar->levels.push_back(std::move(level));
    return true;
}

} // namespace

std::string writeCaeXml(const CaeVisuals& visuals) {
    XMLWriter out;
    out.startElement("JT_CAE");
    out.writeAttribute("version", "1.0");
    if (visuals.colorbar) writeColorbar(out, *visuals.colorbar);
    for (const auto& legend : visuals.legends) writeLegend(out, *legend);
    out.endElement();
    return out.str();
}

// Nothing comes back for a wrong root element or when a colour bar or legend can't be read.
std::optional<CaeVisuals> readCaeXml(std::string_view text) {
    XMLReader in(text);
    if (!in.next() || in.getName() != "JT_CAE") return std::nullopt;
    CaeVisuals visuals;
    // Compared as a number, so 1 and 1.0 are the same. Another version is no failure: the caller
    // gets visuals without content, which count as read.
    if (double version = 0; !in.getAttribute("version", version) || version != 1) {
        post(VorInfo::VorWARN, "Unknown CAE version number.", lineEnd);
        return visuals;
    }
    while (in.nextChild()) {
        const std::string_view name = in.getName();
        // This test has to come before the one that reads, or a second Colorbar would replace the
        // first.
        if (name == "Colorbar" && visuals.colorbar)
            post(VorInfo::VorWARN, "Invalid CAE XML", lineEnd, "Duplicate Colorbar.", lineEnd);
        else if (name == "Colorbar" && !readColorbar(in, visuals.colorbar))
            return std::nullopt;
        else if (name == "Legend" && !readLegend(in, visuals.legends.emplace_back()))
            return std::nullopt;
    }
    // held has to mirror legends from the start, since insertLegend finds duplicates only by it.
    visuals.held.insert(visuals.legends.begin(), visuals.legends.end());
    return visuals;
}

} // namespace quill
