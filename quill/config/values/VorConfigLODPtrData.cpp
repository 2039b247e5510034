/*
 * Reads the entries within a level of detail, which are numbers, switches and texts, straight into
 * the parameters of the current level. Each read parses into a local value and hands it to set,
 * which stores it under the option this object stands for. The status is 0 even after success,
 * except for a chordal option that is known and allowed per level.
 */
#include <quill/config/VorConfigLODPtrData.h>

#include <quill/config/values/NumberText.h>
#include <quill/config/values/QuotedText.h>
#include <quill/config/values/ValueCalls.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Values.h>

#include <algorithm>
#include <numbers>

using namespace quill;

namespace {

// A text with a line to itself, in double quotes or without.
bool readText(ReadCall& call, std::string& text) {
    const char* const method = "VorConfigLODStringPtrData::read";
    std::string line;
    if (!call.value(method, [&](_VorParser& file) { return file.readLine(line); })) return false;
    const auto outer = [](const std::string& s) { // without the blanks around it
        const std::size_t first = s.find_first_not_of(" \t\r\n");
        return first == std::string::npos ? "" : s.substr(first, s.find_last_not_of(" \t\r\n") + 1 - first);
    };
    if (betweenQuotes(line, text)) {
        if (!outer(line.substr(0, line.find('"'))).empty())
            post(VorInfo::VorWARN, method, "\n", "Ignoring text found before first double quote.\n");
        if (!outer(line.substr(line.rfind('"') + 1)).empty())
            post(VorInfo::VorWARN, method, "\n", "Ignoring text found after last double quote.\n");
        // Two quotes with nothing between them count as a text and set an empty one, whereas a
        // blank line without quotes is refused below.
        return true;
    }
    text = outer(line);
    if (text.empty()) post(VorInfo::VorWARN, method, "\n", "String is empty.\n");
    return !text.empty();
}

} // namespace

template <class T> void VorConfigLODPtrData::set(const T& value) {
    VorTessParams* params = _levels->current();
    // Without a current level the value is dropped silently, as the header has already posted its
    // error.
    if (!params || params->setParameter(_option, value)) return;
    post(VorInfo::VorWARN, "Unable to set ", enumName(enumText(_option), _option),
         " for LOD: ", _levels->currentLevel() - 1, "\n");
    // A refused value is replaced by the zero or empty text of its type instead of leaving the
    // earlier setting.
    params->setParameter(_option, T());
}

template <class T> int VorConfigLODPtrData::readNumber(VorParser* parser, const char* method) {
    ReadCall call(this, className, parser);
    T number{};
    const bool found = call.value(method, [&number](_VorParser& file) {
        std::string word;
        if (!file.readWord(word)) return false;
        // "0,5" becomes 0.5. For a whole number "3,7" gives 3, since parsing ends at the point.
        std::ranges::replace(word, ',', '.'); // as some countries write it
        return parseLeading(word, number);
    });
    // The file has degrees and the parameters take radians: 180 becomes pi.
    if constexpr (std::is_floating_point_v<T>)
        if (_option == VorTessParams::VorTESSELLATION_ANGULAR) number = number * std::numbers::pi / 180;
    if (found) set(number);
    return call.status(0);
}

int VorConfigLODFloatPtrData::read(VorParser* parser) {
    return readNumber<double>(parser, "VorConfigLODFloatPtrData::read");
}

int VorConfigLODIntPtrData::read(VorParser* parser) {
    return readNumber<int>(parser, "VorConfigLODIntPtrData::read");
}

int VorConfigLODBoolPtrData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    std::string word;
    if (!call.value("VorConfigLODBoolPtrData::read", [&](_VorParser& file) { return file.readWord(word); }))
        return call.status(0);
    // An unknown word is warned about and then stored as false, unlike in VorConfigBoolData, which
    // keeps its value.
    const bool on = word == "true" || word == "TRUE";
    if (!on && word != "false" && word != "FALSE")
        post(VorInfo::VorWARN, "VorConfigLODBoolPtrData::read the value is not true/false\n");
    set(int(on));
    return call.status(0);
}

int VorConfigLODStringPtrData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    if (std::string text; readText(call, text)) set(toVorString(text));
    return call.status(0);
}

int VorConfigLODChordalOptionPtrData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    std::string text;
    // readText stands first because the line has to be consumed even when the option does not
    // apply.
    if (!readText(call, text) || !_levels->isChordalPerLevel() || !_levels->current()) return call.status(0);
    set(int(text != "ABSOLUTE"));
    // Another word than these two was stored as relative above, but is reported with 0.
    return call.status(text == "RELATIVE" || text == "ABSOLUTE");
}
