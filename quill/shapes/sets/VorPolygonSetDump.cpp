/*
 * Writes the polygon set to a text file: a head with the bindings, then a block for each polygon,
 * followed by the blocks of its holes. One Section for each kind of array holds its fixed texts
 * and record width, and write uses them for polygons and holes alike. The result is 1 only when
 * the file could be opened and the stream reports no failure at the end.
 */
#include <quill/core/system/Files.h>
#include <quill/core/text/Margin.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/shapes/sets/_VorPolygonSet.h>
#include <quill/shapes/vertices/PrimData.h>

using namespace quill;

namespace {

// The texts around one array: its count, its head and its foot.
struct Section {
    // count is the label in front of the number, not the number itself.
    const char *count, *head, *foot;
    // Floats per record, which turns an index into an offset: texture record 2 starts at value 4.
    int width;
};
constexpr Section vertices = {"Number of vertices   = ", "Vertex coordinates =   {\n",
                              "} # end Vertex coordinates\n", 3};
constexpr Section normals = {"Number of normals    = ", "Normals coordinates  = {\n",
                             "} # end Normals coordinates\n", 3};
constexpr Section colors = {"Number of colors     = ", "Colors values        = {\n",
                            "} # end Colors values\n", 3};
constexpr Section textures = {"Number of textures   = ", "Texture coordinates =  {\n",
                              "} # end Texture coordinates\n", 2};

void write(std::ostream& out, const Section& section, const float* values, int count, int indent) {
    out << margin(indent) << section.count << count << "\n" << margin(indent) << section.head;
    for (int i = 0; i < count; ++i) {
        out << margin(indent + 1);
        for (int k = 0; k < section.width; ++k) out << (k ? ", " : "") << values[section.width * i + k];
        out << (i + 1 < count ? ", \n" : "\n");
    }
    out << margin(indent) << section.foot;
}

} // namespace

int _VorPolygonSet::print(const VorString& file, int indent) const {
    // Checked before the file is opened, so that a refused indent doesn't touch it.
    if (indent > mostLevels) return 0;
    std::ofstream out;
    if (!openFileStream(out, core(file))) return 0;
    // Keeps the decimal point and plain digits whatever the global locale is.
    out.imbue(std::locale::classic());
    const std::string outer = margin(indent + 1), inner = margin(indent + 2);
    out << "# Vor ascii PolygonSet v2.0\n"
        << "# file: " << file << "\n\n"
        << "VorPolygonSet {\n"
        << outer << "Bindings {\n"
        << inner << "Normals binding = VorShape::VorVERTEX\n"
        << inner << "Colors binding = VorShape::VorVERTEX\n"
        << inner << "Texture coordinates binding = VorShape::VorVERTEX\n"
        << outer << "} # end Bindings\n"
        << outer << "Number of polygons = " << numOfSets() << "\n";
    for (int p = 0; p < numOfSets(); ++p) {
        RecordArrays polygon;
        read(p, polygon);
        const auto given = [&](const Section& section, const HandedOut<float>& values) {
            if (values) write(out, section, values.get(), polygon.count, indent + 2);
        };
        out << outer << "addPrim {\n";
        given(vertices, polygon.verts);
        given(normals, polygon.norms);
        given(colors, polygon.colors);
        // Other widths don't fit the section, which writes two floats for each record.
        if (polygon.dims[0] == 2) given(textures, polygon.channels[0]);
        out << outer << "} # end addPrim\n";

        const auto* holes = holesOf(p);
        if (!holes) continue;
        out << outer << "Number of hole polygons = " << holes->size() << "\n";
        for (const Hole& hole : *holes) {
            out << outer << "addHole {\n" << inner << "enclosing polygon = " << p << "\n";
            // Unlike given, this also writes an array the hole doesn't have, with a count of 0 and
            // an empty body. The count comes from the floats: 12 of them make 4 vertices.
            const auto all = [&](const Section& section, const std::vector<float>& values) {
                write(out, section, values.data(), int(values.size()) / section.width, 2);
            };
            all(vertices, hole.verts);
            all(normals, hole.norms);
            all(colors, hole.colors);
            all(textures, hole.textures);
            out << outer << "} # end addHole \n";
        }
    }
    out << "} # end VorPolygonSet\n";
    // Closing flushes what is still buffered, so a write that fails only then is seen by the check
    // below.
    out.close();
    return !out.fail();
}
