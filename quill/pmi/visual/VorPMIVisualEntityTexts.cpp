/*
 * Adds, counts, reads and removes the texts of a PMI visual entity, together with the optional
 * polylines kept with a text. The texts sit in pmiData().texts and are addressed by position.
 * Adding goes through append and setColour, while reading or changing goes through textAt, which
 * checks the index against numVisualTextData. Polylines are stored narrowed to 16-bit types and
 * float points; their getter hands out a widened copy held by the implementation object, and that
 * copy must be dropped whenever the stored polylines change.
 */
#include <quill/core/Fitting.h>
#include <quill/core/VorDebug.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/pmi/VorPMIVisualEntity.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/visual/Polylines.h>

#include <algorithm>

using namespace quill;
using namespace quill::pmi;
using Visual = VorPMIVisualEntity;

namespace {

// A null colour or a count of 0 or less means no colour and passes silently. One or two
// components, or values that checkRGBAValues rejects, cost a warning and leave the text
// uncoloured; the text itself stays. A count of 7 is treated as 4.
void setColour(Prim2dTextData& text, const double* colour, int components) {
    if (!colour || components <= 0) return;
    components = std::min(components, 4);
    bool opaque = true;
    if (components < 3 || !checkRGBAValues(colour, 1, components, opaque)) {
        post(VorInfo::VorWARN, "VorPMIVisualEntity::addVisualTextData( )\n",
             "Supplied colour does not meet expectations so skipping\n");
        return;
    }
    // With the option on, a four-component colour that is opaque is stored as three. Nothing is
    // lost, since TextValues::colour fills in 1 for the missing alpha.
    if (opaque && _VorDebug::testOption(_VorDebug::VorPMI_ALPHA_OPTIMISATION, 1)) components = 3;
    // The flag records how many entries of text.colour count, so it has to be set from the final
    // number of components.
    text.flags |= components == 3 ? Jt::PMI_RGB : Jt::PMI_RGBA;
    std::transform(colour, colour + components, text.colour.begin(), [](double v) { return float(v); });
    markFeatures(JtFeature::pmi102);
}

// The data, box and range checks come before emplace_back, so a null result means that the list is
// unchanged. The returned pointer refers to an element of the list; finish with it before adding
// or removing another text.
Prim2dTextData* append(Visual& entity, const VorString& string, const double* box, int font) {
    _VorPMIGenericImpl* data = dataOf(entity, "VorPMIVisualEntity::addVisualTextData( ).\n");
    if (!data || !box || !allFit<float>(box, 6)) return nullptr;
    // The first text alone sets the common text height, so this test must run before emplace_back.
    // A box with box[1] = 2 and box[5] = 5 gives a height of 3.
    if (data->pmiData().texts.empty()) data->pmiData().textHeight = float(box[5] - box[1]);
    Prim2dTextData& text = data->pmiData().texts.emplace_back();
    text.text = core(string);
    std::transform(box, box + 6, text.box.begin(), [](double v) { return float(v); });
    text.font = font;
    return &text;
}

void journalText(Call& call, const VorString& text, const double* box, int font, double slant,
                 int orientation) {
    call.in("scString", text);
    call.array("arTxtBox", 6, const_cast<double*>(box));
    call.in("iFont", font);
    call.in("rSlant", slant);
    call.in("iOrient", orientation);
}

// An entity without data reports a count of 0, so the bounds check also keeps getImpl() from being
// followed in that case. With 3 texts, indices 0 to 2 pass; -1 and 3 post the error and give null.
Prim2dTextData* textAt(const Visual& entity, int index, const char* heading) {
    int count = 0;
    entity.numVisualTextData(count);
    if (index >= 0 && index < count) return &entity.getImpl()->pmiData().texts[std::size_t(index)];
    post(VorInfo::VorERROR, heading, "Supplied index out of bounds\n");
    return nullptr;
}

// What the three getters answer; for an index without a text, what they start with.
struct TextValues {
    // The lookup happens once per getter call, so a bad index posts a single error however many
    // values are then read.
    TextValues(const Visual& entity, int index)
        : text(textAt(entity, index, "VorPMIVisualEntity::getVisualTextData( )\n")) {}

    // A null box is skipped; the string and font are still answered.
    void common(VorString& string, double* box, int& font) const {
        string = text ? toVorString(text->text) : VorString();
        for (std::size_t i = 0; i < 6 && box; ++i) box[i] = text ? text->box[i] : 0;
        font = text ? text->font : 0;
    }
    // Returns the number of stored components and fills four values if rgba is given. An RGB text
    // of 0.2, 0.4, 0.6 answers those three and 1 for alpha, returning 3. An uncoloured or missing
    // text answers -1 four times and returns 0.
    int colour(double* rgba) const {
        const int components = has(Jt::PMI_RGBA) ? 4 : has(Jt::PMI_RGB) ? 3 : 0;
        for (int i = 0; i < 4 && rgba; ++i)
            rgba[i] = i < components ? text->colour[std::size_t(i)] : components ? 1 : -1;
        return components;
    }
    // A missing text has no flags. The other members lean on this: a true answer proves that text
    // is not null.
    bool has(Jt::PMIDrawingFlag flag) const { return text && (text->flags & flag); }

    const Prim2dTextData* text;
};

// Serves both getters with slant and orientation. A null colour marks the overload without one: it
// stays out of the journal, and TextValues::colour skips the writing.
int getSlanted(const Visual& entity, int index, VorString& text, double* box, int& font, double& slant,
               int& orientation, double* colour) {
    Call call(&entity, entity.className, "getVisualTextData");
    if (call) {
        call.in("index", index);
        call.out("scString", text);
        call.outArray("arTxtBox", 6, box);
        call.out("iFont", font);
        call.out("rSlant", slant);
        call.out("iOrient", orientation);
        if (colour) call.outArray("colour", 4, colour);
    }
    const TextValues values(entity, index);
    values.common(text, box, font);
    values.colour(colour);
    slant = values.text ? values.text->slant : 0;
    orientation = values.text ? values.text->orientation : 0;
    return call.status(values.text != nullptr);
}

} // namespace

// Returns 0 only if append adds nothing: no data, a null box or a box value that does not fit a
// float. A rejected colour still returns 1, with the text left uncoloured.
int Visual::addVisualTextData(const VorString& text, const double box[6], int font, double slant,
                              int orientation, const double* rgba) {
    Call call(this, className, "addVisualTextData");
    if (call) {
        journalText(call, text, box, font, slant, orientation);
        call.array("colour", 4, const_cast<double*>(rgba));
    }
    Prim2dTextData* added = append(*this, text, box, font);
    if (!added) return call.status(0);
    added->slant = float(slant);
    added->orientation = orientation;
    setColour(*added, rgba, 4);
    return call.status(1);
}

// The null colour makes setColour return at once, so no colour flag is set. The inner overload
// opens a Call of its own inside this one.
int Visual::addVisualTextData(const VorString& text, const double box[6], int font, double slant,
                              int orientation) {
    Call call(this, className, "addVisualTextData");
    if (call) journalText(call, text, box, font, slant, orientation);
    return call.status(addVisualTextData(text, box, font, slant, orientation, nullptr));
}

// This form takes no slant or orientation, so both keep the defaults of Prim2dTextData.
int Visual::addVisualTextData(int font, const VorString& text, const double box[6], int numColourComponent,
                              const double* colour, int hasId, unsigned id) {
    Call call(this, className, "addVisualTextData");
    if (call) {
        call.in("iFont", font);
        call.in("scString", text);
        call.array("arTxtBox", 6, const_cast<double*>(box));
        call.in("numColourComponent", numColourComponent);
        // Capped at 4 like the count in setColour, so a caller's count of 6 does not make the
        // journal read beyond the fourth component.
        call.array("colour", std::min(numColourComponent, 4), const_cast<double*>(colour));
        call.in("hasId", hasId);
        call.in("id", id);
    }
    Prim2dTextData* added = append(*this, text, box, font);
    if (!added) return call.status(0);
    setColour(*added, colour, numColourComponent);
    // The flag, not the value, says that an identifier exists, so an id of 0 can be stored and
    // told apart from none.
    if (hasId) {
        added->flags |= Jt::PMI_IDENTIFIERS;
        added->identifier = id;
        markFeatures(JtFeature::pmi107);
    }
    return call.status(1);
}

// The number is written even on failure, as 0; textAt ignores the status and relies on that.
int Visual::numVisualTextData(int& number) const {
    Call call(this, className, "numVisualTextData");
    if (call) call.out("number", number);
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::numVisualTextData( )\n");
    number = data ? int(data->pmiData().texts.size()) : 0;
    return call.status(data != nullptr);
}

int Visual::getVisualTextData(int index, int& font, VorString& text, double box[6], int& numColourComponent,
                              double colour[4], int& hasId, unsigned& id) const {
    Call call(this, className, "getVisualTextData");
    if (call) {
        call.in("index", index);
        call.out("iFont", font);
        call.out("scString", text);
        call.outArray("arTxtBox", 6, box);
        call.out("numColourComponent", numColourComponent);
        call.outArray("colour", 4, colour);
        call.out("hasId", hasId);
        call.out("id", id);
    }
    const TextValues values(*this, index);
    values.common(text, box, font);
    numColourComponent = values.colour(colour);
    hasId = values.has(Jt::PMI_IDENTIFIERS);
    // A nonzero hasId implies that the text exists, so the pointer can be followed here. Callers
    // must look at hasId, as an id of 0 may also be a stored one.
    id = hasId ? values.text->identifier : 0;
    return call.status(values.text != nullptr);
}

int Visual::getVisualTextData(int index, VorString& text, double box[6], int& font, double& slant,
                              int& orientation, double colour[4]) const {
    return getSlanted(*this, index, text, box, font, slant, orientation, colour);
}

int Visual::getVisualTextData(int index, VorString& text, double box[6], int& font, double& slant,
                              int& orientation) const {
    return getSlanted(*this, index, text, box, font, slant, orientation, nullptr);
}

int Visual::unsetVisualTextData(int index) {
    Call call(this, className, "unsetVisualTextData");
    if (call) call.in("index", index);
    // The pointer serves only as the bounds check; the removal itself goes by index.
    if (!textAt(*this, index, "VorPMIVisualEntity::unsetVisualTextData( )\n")) return call.status(0);
    getImpl()->removeText(index);
    return call.status(1);
}

// Replaces the polylines of a text. With a valid index the old ones go even if the new ones are
// refused, so a status of 0 can leave the text without polylines.
int Visual::setVisualTextDataPolyline(int index, int polyDim, int primIndexLength, int polyTypesLength,
                                      const int* primIndices, const int* polyTypes, const double* polylines) {
    const int coordinates = totalOf(primIndices, primIndexLength, polyDim);
    Call call(this, className, "setVisualTextDataPolyline");
    if (call) {
        call.in("index", index);
        call.in("polyDim", polyDim);
        call.in("primIndexLength", primIndexLength);
        call.in("polyTypesLength", polyTypesLength);
        call.array("primIndices", primIndexLength, primIndices);
        call.array("polyTypes", polyTypesLength, polyTypes);
        call.array("polylines", coordinates, polylines);
    }
    Prim2dTextData* text = textAt(*this, index, "VorPMIVisualEntity::setVisualTextDataPolyline( )\n");
    if (!text) return call.status(0);

    // The order matters: the null and length tests must precede the read of the last primIndices
    // entry. A total that is not positive passes only if that entry is 0, which marks an
    // intentionally empty set.
    bool ok = primIndices && polylines && polyDim >= 1 && primIndexLength >= 1 &&
              (coordinates > 0 || primIndices[primIndexLength - 1] == 0) &&
              allFit<std::int16_t>(polyTypes, std::size_t(std::max(polyTypesLength, 0))) &&
              allFit<float>(polylines, std::size_t(coordinates));
    // Clearing the stored polylines this early does not disturb the arguments, even if they came
    // from the getter, because that one hands out a separate copy.
    Prim2dTextPolyline& strokes = text->polylines = {};
    if (ok) {
        strokes.polyDim = polyDim;
        strokes.primIndices.assign(primIndices, primIndices + primIndexLength);
        // The types are optional; a null array or a length of 0 leaves them empty. The narrowing
        // to 16 bits was checked by allFit above.
        for (int i = 0; i < polyTypesLength && polyTypes; ++i)
            strokes.types.push_back(std::int16_t(polyTypes[i]));
        for (int i = 0; i < coordinates; ++i) strokes.points.push_back(float(polylines[i]));
        ok = strokes.isSound(); // no reader would take them
        if (!ok) strokes = {};
    }
    getImpl()->strokesOfText(index) = {}; // last: the arguments may be the arrays that the getter handed out
    return call.status(ok);
}

// The arrays handed out belong to the implementation object. The caller must not free them, nor
// use them after the polylines of this text are set or unset.
int Visual::getVisualTextDataPolyline(int index, int& polyDim, int& primIndexLength, int& polyTypesLength,
                                      int*& primIndices, int*& polyTypes, double*& polylines) const {
    // Declared ahead of the call, which is given its address, so that it outlives the call.
    int coordinates = 0;
    Call call(this, className, "getVisualTextDataPolyline");
    if (call) {
        call.in("index", index);
        call.out("polyDim", polyDim);
        call.out("primIndexLength", primIndexLength);
        call.out("polyTypesLength", polyTypesLength);
        call.outArray("primIndices", &primIndexLength, &primIndices);
        call.outArray("polyTypes", &polyTypesLength, &polyTypes);
        call.outArray("polylines", &coordinates, &polylines);
    }
    // Cleared before the first check, so each early return leaves zero lengths and null pointers.
    polyDim = primIndexLength = polyTypesLength = 0;
    primIndices = polyTypes = nullptr;
    polylines = nullptr;
    const Prim2dTextData* text = textAt(*this, index, "VorPMIVisualEntity::getVisualTextDataPolyline( )\n");
    if (!text) return call.status(0);
    const Prim2dTextPolyline& strokes = text->polylines;
    coordinates = totalOf(strokes.primIndices.data(), int(strokes.primIndices.size()), strokes.polyDim);
    // Refuses a text without polylines, and one whose indices claim more than is stored, such as a
    // total of 12 against 10 points.
    if (coordinates == 0 || coordinates > std::ssize(strokes.points)) return call.status(0);

    PMITextPolylines& copy = getImpl()->strokesOfText(index);
    // Empty indices mean that no copy has been made yet. Later calls reuse the copy, so repeated
    // reads give the same pointers until a setter resets it.
    if (copy.indices.empty())
        copy = {{strokes.types.begin(), strokes.types.end()},
                strokes.primIndices,
                {strokes.points.begin(), strokes.points.end()}};
    polyDim = strokes.polyDim;
    primIndexLength = int(copy.indices.size());
    polyTypesLength = int(copy.types.size());
    primIndices = copy.indices.data();
    polyTypes = copy.types.data();
    polylines = copy.points.data();
    return call.status(1);
}

int Visual::unsetVisualTextDataPolyline(int index) {
    Call call(this, className, "unsetVisualTextDataPolyline");
    if (call) call.in("index", index);
    Prim2dTextData* text = textAt(*this, index, "VorPMIVisualEntity::unsetVisualTextDataPolyline( )\n");
    if (!text) return call.status(0);
    // The stored polylines and the widened copy must go together; a copy left behind could be
    // handed out for polylines set later.
    text->polylines = {};
    getImpl()->strokesOfText(index) = {};
    return call.status(1);
}
