/*
 * Keeps one set of tessellation parameters for each level of detail and writes them as numbered
 * blocks. How many levels count comes from another value, _numLODs, and updateStorage grows the
 * list to match it. Reading the header of a block makes its level the current one, and the values
 * read after it store into that level, so the header has to come first. Levels count from 1 in the
 * file and in _current, but from 0 in the list.
 */
#include <quill/config/VorConfigLODData.h>

#include <quill/config/tree/_VorConfigItem.h>
#include <quill/config/values/NumberText.h>
#include <quill/config/values/QuotedText.h>
#include <quill/config/values/ValueCalls.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/VorCADExporter.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>

#include <algorithm>
#include <numbers>
#include <ostream>

using namespace quill;
using P = VorTessParams;
using X = VorCADExporter;

namespace {

constexpr int mostLods = 1000; // far more than any export uses; a file may ask for anything

// Seven digits, and always a decimal point.
std::string numberText(double value) {
    vorencodingstream text;
    text.precision(7);
    text << float(value) + 0.0f; // which has no sign when it is zero
    std::string written = text.str();
    // A whole number such as 5 gets its point here and becomes 5.0.
    if (written.find('.') == std::string::npos) written += ".0";
    return written;
}

// Without its quotes a label is read up to the blanks behind it.
std::string labelText(const VorString& label) {
    const std::string text = onOneLine(utf8(label));
    // front and back need a text that is not empty, which valueText makes sure of. A label with a
    // quote inside is wrapped as well: betweenQuotes goes by the outermost quotes, so a"b comes
    // back whole.
    const bool plain = text.find('"') == std::string::npos && text.front() != ' ' && text.front() != '\t' &&
                       text.back() != ' ' && text.back() != '\t';
    return plain ? text : '"' + text + '"';
}

// The values of a level in the order of a file. Each is written when the item of this name may be.
struct LevelValue {
    const char* token;
    P::TessParamOption option;
    // The item is named like the token unless a row says otherwise, as the one for
    // AdvCompressionLevel does.
    const char* item = token;
};
constexpr LevelValue levelValues[] = {
    {"ChordalOption", P::VorTESSELLATION_RELATIVE_CHORDAL},
    {"Chordal", P::VorTESSELLATION_CHORDAL},
    {"Angular", P::VorTESSELLATION_ANGULAR},
    {"Label", P::VorTESSELLATION_LOD_LABEL},
    {"Length", P::VorTESSELLATION_LENGTH},
    {"FeatureSuppression", P::VorBREP_HOLE_REMOVAL_FRACTION},
    {"Simplify", P::VorSIMPLIFIER_FRACTION},
    {"AdvCompressionLevel", P::VorADV_COMPRESS_LEVEL, "advCompressionLevel"}};

/// A file says lengths as such, so that one which is a part of the model's size would come back as tiny.
bool isLengthRelative(const P& params) {
    // Converts the parameters and takes a positive length tolerance in the result as the mark of a
    // relative length.
    JtBrepTessParams plain;
    static_cast<const _VorTessParams&>(params).toJtBrepTessParams(plain);
    return plain.lengthTol() > 0;
}

// Empty when there is nothing to write.
std::string valueText(const P& params, P::TessParamOption option, bool chordalPerLevel) {
    if (option == P::VorTESSELLATION_RELATIVE_CHORDAL) {
        int relative = 0;
        params.getParameter(option, relative);
        return !chordalPerLevel ? "" : relative ? "\"RELATIVE\"" : "\"ABSOLUTE\"";
    }
    if (option == P::VorTESSELLATION_LOD_LABEL) {
        VorString label;
        params.getParameter(option, label);
        return label.isEmpty() ? "" : labelText(label);
    }
    if (option == P::VorTESSELLATION_LENGTH && isLengthRelative(params)) {
        post(VorInfo::VorERROR, "VorConfigLODData::write a length can not be a part of the model's size\n");
        return "";
    }
    double value = 0;
    params.getParameter(option, value);
    // Angles are kept in radians and written in degrees, so pi / 6 becomes 30.0.
    // VorConfigLODFloatPtrData turns them back.
    return numberText(option == P::VorTESSELLATION_ANGULAR ? value * 180 / std::numbers::pi : value);
}

bool isWritten(VorConfigGroup* group, const char* token) {
    VorConfigItem* item = nullptr;
    // Without a group, or without an item of this name in it, the value is written; only an item
    // that is found can prevent it.
    return !group || !group->findItem(item, token) || static_cast<_VorConfigItem*>(item)->isWritten();
}

} // namespace

VorConfigLODData::VorConfigLODData(VorConfigIntData* numLODs, VorConfigIntData* chordalOption)
    : _numLODs(numLODs), _chordalOption(chordalOption), _levels(new _VorEntityList) {}

int VorConfigLODData::numLevels() const {
    // With 5 levels wanted and 3 stored this gives 3, and a negative number gives 0, so an index
    // below it is valid in the list.
    return std::clamp(_numLODs ? _numLODs->getValue() : 0, 0, _levels->length());
}

bool VorConfigLODData::isChordalPerLevel() const {
    return _chordalOption && _chordalOption->getValue() == X::VorPER_LOD;
}

VorTessParams* VorConfigLODData::current() const {
    return _current < 1 || _current > numLevels() ? nullptr
                                                  : static_cast<VorTessParams*>((*_levels)[_current - 1]);
}

int VorConfigLODData::updateStorage(bool resetLevel) {
    Call call(this, className, "updateStorage");
    if (call) call.in("resetLevel", resetLevel);
    const int wanted = _numLODs ? _numLODs->getValue() : 0;
    // Refused before the list grows. Nothing here shrinks it either: going from 5 levels to 2
    // keeps the other three, only hidden by numLevels.
    if (wanted > mostLods) {
        post(VorInfo::VorERROR, "VorConfigLODData::updateStorage too many levels of detail: ", wanted, "\n");
        return call.status(0);
    }
    while (_levels->length() < wanted) _levels->append(new _VorTessParams);
    // With no current level, write puts out all levels again and values read before the next
    // header have nowhere to go.
    if (resetLevel) {
        _current = -1;
        _described = numLevels();
    }
    return call.status(1);
}

int VorConfigLODData::write(std::ostream& outStream) { return write(outStream, nullptr); }

int VorConfigLODData::write(std::ostream& outStream, VorConfigGroup* group) {
    WriteCall call(this, className, outStream);
    // While a level is current, only those up to the highest one described are written: with
    // _described at 2 and 4 levels, two blocks.
    const int count = current() ? std::min(_described, numLevels()) : numLevels();
    for (int level = 0; level < count; ++level) {
        const auto& params = static_cast<const P&>(*(*_levels)[level]);
        // The first block lacks its LOD and the last its closing brace; both are left to the
        // caller.
        outStream << (level ? "}\nLOD" : "") << " \"" << level + 1 << "\" {\n\tLevel = " << level + 1 << '\n';
        for (const LevelValue& value : levelValues) {
            const std::string text = valueText(params, value.option, isChordalPerLevel());
            if (!text.empty() && isWritten(group, value.item))
                outStream << '\t' << value.token << " = " << text << '\n';
        }
    }
    return call.status(1);
}

int VorConfigLODData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    // Has to come before the index is judged, as current compares it with the length of the list.
    updateStorage(false);
    std::string number; // in double quotes
    if (!call.word(number, "VorConfigLODData::read missing\n")) return call.status(0);
    // Skips the opening quote, and parsing stops at the closing one, so "2" in quotes gives 2.
    // Without a number, _current becomes -1.
    if (!parseLeading(std::string_view(number).substr(1), _current)) _current = -1;
    if (VorTessParams* params = current()) {
        _described = std::max(_described, _current);
        // Each header presets this from the overall option. Whatever is not VorABSOLUTE starts as
        // relative, VorPER_LOD included, until the block has a ChordalOption of its own.
        params->setParameter(P::VorTESSELLATION_RELATIVE_CHORDAL,
                             int(_chordalOption && _chordalOption->getValue() != X::VorABSOLUTE));
    } else {
        post(VorInfo::VorERROR, "VorConfigLODData::read incorrect index\n");
    }
    return call.status(1);
}
