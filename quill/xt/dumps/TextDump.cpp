/*
 * Writes a body as indented text, in which an entity's block holds the blocks of those below it.
 * The public print overloads meet in one free function, which runs a TextDump: a heading, the walk
 * from the body, then the close that answers the error. For each entity the walk calls the write
 * that fits it; that write opens a block, prints its values and calls below, which brings the walk
 * back for the children. The indent level is shared by all of them, so a begin needs its end.
 */
#include <quill/attributes/VorMaterial.h>
#include <quill/core/VorXTMonikerGuid.h>
#include <quill/core/entities/_VorGuidImpl.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/dumps/Dump.h>
#include <quill/xt/session/XTCall.h>

#include <iomanip>

using namespace quill;

namespace {

/// A tree of blocks, with an entity on every path that leads to it. After an error the blocks stay open.
class TextDump final : public Dump {
  public:
    explicit TextDump(XTUnits units) : Dump(units, "print") {}

    // What open answers is not looked at here; line asks failed before it writes, and close gives
    // the error of the whole dump as the result.
    int run(const VorXTBody& body, const VorString& outputFile) {
        open(outputFile, "VorXTBodyInfo.out");
        _out << "# Vor ascii body v1.0\n"
             << "# file: " << outputFile << "\n\n";
        walk(&body);
        return close();
    }

  private:
    // A width holds for the next output only, so the empty string takes it up and becomes the
    // indent: at level 2 it is 6 blanks, and the text after it is not padded.
    std::ostream& margin() { return _out << std::setw(3 * _level) << ""; }
    template <class... T> void line(const T&... parts) {
        if (!failed()) (margin() << ... << parts) << '\n';
    }

    void begin(const char* name, const VorXTEntity& entity) {
        line(name, " { ", tagOf(&entity));
        ++_level;
    }
    // The level drops before the line is written, so that the closing brace stands under the name
    // that opened the block. It drops after an error too, when line writes nothing, which keeps it
    // in balance with begin.
    void end(const char* name) {
        --_level;
        line("} # end ", name);
    }
    template <class T> void begin(const T& entity) { begin(T::className, entity); }
    template <class T> void finish(const T& entity) {
        below(entity);
        end(T::className);
    }

    // Each asks a getter, whose failure ends the dump.
    template <class T> void sense(const T& entity) {
        // The test of failed comes first, so no getter runs once there is an error. A getter that
        // answers false without an error just leaves its line out.
        if (int value = 0; !failed() && entity.getSense(value, _error)) line("Sense = ", value);
    }
    template <class T> void entityId(const T& entity) {
        if (int id = -1; !failed() && entity.getEntityId(id, _error) && id != -1) line("Entity ID = ", id);
    }
    template <class T> void precision(const T& entity) {
        if (double value = 0; !failed() && entity.getPrecision(value, _error)) line("Precision = ", value);
    }
    template <class T> void interval(const T& entity) {
        if (double from = 0, to = 0; !failed() && entity.getInterval(from, to, _error))
            line("Interval = [ ", from, ", ", to, " ]");
    }

    // Writes in pieces and not through line, so it has to ask failed itself. The label brings the
    // opening bracket.
    template <class Color> void color(const char* label, const Color& rgba) {
        if (failed()) return;
        margin() << label;
        join(rgba, ", ");
        _out << "]\n";
    }

    void write(const _VorXTBody& body) override {
        begin(body);
        _out << " localUnits " << unitsName() << '\n';
        line("Generate texture coordinates = ", body.flags.texCoords);
        line("Write nominal geometry = ", body.flags.nominalGeometry);
        line("Number of regions = ", body.regions.size());
        below(body);
        // The monikers come after all that below writes, so this calls below and end itself where
        // other entities call finish.
        for (const VorXTBodyMoniker* moniker : body.monikers) {
            line("VorXTBodyMoniker { ");
            line("   Body Id = ", impl(*moniker).id);
            line("   Application Name = ", impl(*moniker).application);
            line("} end VorXTBodyMoniker");
        }
        end(VorXTBody::className);
    }

    void write(const _VorXTRegion& region) override {
        begin(region);
        if (bool solid = false; region.getSolid(solid, _error)) line("Solidity = ", solid);
        line("Number of shells = ", region.shells.size());
        finish(region);
    }

    void write(const _VorXTShell& shell) override {
        begin(shell);
        line("Number of facades = ", shell.facades.size());
        line("Number of edges = ", shell.edges.size());
        finish(shell);
    }

    void write(const _VorXTFacade& facade) override {
        begin(facade);
        sense(facade);
        finish(facade);
    }

    void write(const _VorXTFace& face) override {
        begin(face);
        entityId(face);
        // The labels stand in the order in which colorsOf gives its four colours. Only the first
        // material is printed; the XT colour after it is looked up separately, so a face with both
        // gets five lines.
        if (const VorAttrib* material = face.attribs.get(0, VorEntity::VorMATERIAL)) {
            const char* const labels[] = {"Ambient  = [", "Diffuse  = [", "Specular = [", "Emission = ["};
            for (int i = 0; const JtVec4f& rgba : colorsOf(static_cast<const VorMaterial&>(*material)))
                color(labels[i++], rgba);
        }
        if (const VorAttrib* material = face.attribs.get(0, VorEntity::VorXTMATERIAL))
            color("Color  = [", static_cast<const _VorXTMaterial*>(material)->color());
        line("Number of loops = ", face.loops.size());
        if (face.surface) line("Sense = ", face.sense);
        finish(face);
    }

    void write(const _VorXTLoop& loop) override {
        begin(loop);
        line("Number of fins = ", loop.fins.size());
        finish(loop);
    }

    void write(const _VorXTFin& fin) override {
        begin(fin);
        sense(fin);
        interval(fin);
        // This is the fin's own field, beside the getter's answer above, and it is printed only if
        // there is a curve.
        if (fin.curve) line("Sense = ", fin.sense);
        finish(fin);
    }

    void write(const _VorXTEdge& edge) override {
        begin(edge);
        entityId(edge);
        precision(edge);
        if (edge.curve) {
            line("Sense = ", edge.sense);
            interval(edge);
        }
        finish(edge);
    }

    void write(const _VorXTSpoke& spoke) override {
        begin(spoke);
        sense(spoke);
        finish(spoke);
    }

    void write(const _VorXTVertex& vertex) override {
        begin(vertex);
        precision(vertex);
        finish(vertex);
    }

    void write(const _VorXTEntityMoniker& moniker) override {
        line("VorXTEntityMoniker { ");
        line("   EntityId = ", moniker.id);
        if (moniker.guid()) moniker.guid()->impl()->print(_out, _level + 1);
        line("} end VorXTEntityMoniker");
    }

    void write(const VorXTGeometry& geometry, const XTClass& cls, XTValues* values) override {
        // Without values there is no block, and nothing below the geometry is walked from here.
        if (!values) return;
        if (cls.type != VorEntity::VorXTSPUN && values->hasLengths())
            values->toUnits(scale(cls.name)); // that axis stays in metres
        begin(cls.name, geometry);
        below(geometry);
        for (const XTField& field : values->fields) {
            if (!field.label || failed()) continue;
            // A width of 0 leaves the label as it is; with 24, "Degree" gets 18 blanks after it,
            // so the equal signs line up. The left alignment stays set on the stream, which the
            // margin does not feel because it pads an empty string.
            margin() << std::left << std::setw(cls.labelWidth) << field.label << " = ";
            // A field with a first or second factor is a list and gets its brackets even if it
            // holds one number, as a single knot would.
            const bool several = field.factors[0] || field.factors[1] || field.reals().size() > 1;
            _out << (several ? cls.open : "");
            // The 5 is the width of " = " and the opening "{ ", so that later points stand under
            // the first: for a label width of 24 they start 29 columns after the margin.
            if (field.kind == XTField::poles)
                controlPoints(field, cls.labelWidth + 5);
            else
                join(field, ", ");
            _out << (several ? cls.close : "") << '\n';
        }
        end(cls.name);
    }

    /// One a line, under each other, and an empty line between the rows of a surface.
    void controlPoints(const XTField& field, int column) {
        // The second and third factors must be set for poles, and the dimension must be above
        // zero, as it is the step of the loop. With 4 points in a row and dimension 3 a row is 12
        // numbers, so an empty line comes before numbers 12 and 24. A curve is one single row and
        // gets none.
        const auto dimension = std::size_t(*field.factors[2]),
                   row = dimension * std::size_t(*field.factors[1]);
        const std::span<const double> all = field.reals();
        for (std::size_t at = 0; at < all.size(); at += dimension) {
            if (at) {
                _out << (at % row ? ",\n" : ",\n\n");
                margin() << std::setw(column) << "";
            }
            join(all.subspan(at, dimension), ", ");
        }
    }

    int _level = 0;
};

int print(const VorXTBody& body, XTUnits units, const VorString& outputFile, int& error) {
    XTCall call(body, "print", given(units), given("outputFile", outputFile), reported(error));
    return call.outcome(error, TextDump(units).run(body, outputFile));
}

} // namespace

// The leading colons are needed: a plain print would find the members of this name and not the
// free function.
int VorXTBody::print(VorUnits units, const VorString& outputFile, int& error) const {
    return ::print(*this, units, outputFile, error);
}
int VorXTBody::print(const VorString& outputFile, int& error) const {
    return ::print(*this, sessionUnits, outputFile, error);
}
