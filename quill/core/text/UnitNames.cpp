#include <quill/core/text/UnitNames.h>

#include <quill/core/VorEnvironment.h>

#include <string>

namespace quill {
namespace {

constexpr struct {
    const char* word;
    const char* abbreviation;
} units[] = {{"unknown", ""},      {"micrometers", "um"}, {"millimeters", "mm"}, {"centimeters", "cm"},
             {"decimeters", "dm"}, {"meters", "m"},       {"kilometers", "km"},  {"inches", "in"},
             {"feet", "ft"},       {"yards", "yd"},       {"miles", "mi"},       {"mils", "mil"}};

} // namespace

bool unitName(int unit, JtString& out, bool capitalise) {
    const bool known = unit >= VorUNKNOWN && unit <= VorMILS;
    std::string word = units[known ? unit : VorUNKNOWN].word;
    if (capitalise && VorEnvironment::testOption(VorEnvironment::VorEXPORT_ISO_UNIT_LABELS, 0))
        word[0] = char(word[0] - 'a' + 'A');
    out.setUtf8(word);
    return known;
}

bool parseUnitName(const JtString& name, int& unit, bool allowAbbreviation) {
    unit = VorUNKNOWN;
    std::string word;
    if (name.empty() || !name.stringToMbs(word)) return false;
    for (char& c : word)
        if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
    for (int i = VorUNKNOWN; i <= VorMILS; ++i) {
        const bool abbreviation = word == units[i].abbreviation && (allowAbbreviation || i == VorMILS);
        if (word == units[i].word || abbreviation) {
            unit = i;
            return true;
        }
    }
    return false;
}

} // namespace quill
