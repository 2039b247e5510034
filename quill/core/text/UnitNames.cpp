#include <quill/core/text/UnitNames.h>

#include <quill/core/VorEnvironment.h>
#include <quill/tarn/base/Units.h>

#include <string>

namespace quill {

bool unitName(int unit, JtString& out, bool capitalise) {
    const bool known = unit >= VorUNKNOWN && unit <= VorMILS;
    std::string word = Jt::lengthUnits[known ? unit : VorUNKNOWN].name;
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
        const bool abbreviation =
            word == Jt::lengthUnits[i].abbreviation && (allowAbbreviation || i == VorMILS);
        if (word == Jt::lengthUnits[i].name || abbreviation) {
            unit = i;
            return true;
        }
    }
    return false;
}

} // namespace quill
