/*
 * Turns the identity of a file into a line of words and back, and compares two identities. The
 * words are the number, `savedAt` and, in a file's own info but not on references, the former
 * numbers. One parser serves both, so an id from a reference has no former numbers.
 */
#include <quill/tarn/storage/FileId.h>

#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <sstream>

namespace Jt {
namespace {

FileId parse(const JtPropAtom* value) {
    const auto* text = as<const JtStringPropAtom>(value);
    std::istringstream words(text ? text->value().utf8() : std::string());
    words.imbue(std::locale::classic());
    FileId id;
    std::string number;
    // Both words must be there; an absent atom gives an empty text and so an id without a number.
    if (!(words >> number >> id.savedAt)) return {};
    id.number = JtString(number);
    while (words >> number) id.former.emplace_back(number);
    return id;
}

JtString textOf(const FileId& id) { return id.number + " " + JtString(std::to_string(id.savedAt)); }

} // namespace

FileId FileId::ofFile(const CInfoSegment& info) {
    const JtStringPropAtom atom{JtString(key)};
    return parse(info.find(&atom));
}

FileId FileId::ofFile(const SharedPtr<JtStorageLocation>& place) {
    CInfoSegment info;
    try {
        JtPartition::GetInfo(place, info);
    } catch (const StdException&) { // whoever opens it says why
    }
    return ofFile(info);
}

FileId FileId::ofReference(const JtPropBase& reference) {
    static const JtString text = key;
    return parse(reference.propValue(text).get());
}

void FileId::addTo(CInfoSegment& info) const {
    if (number.empty()) return;
    JtString text = textOf(*this);
    for (const JtString& each : former) text += " " + each;
    info.insert(key, text);
}
void FileId::addTo(JtPropBase& reference) const {
    if (!number.empty())
        reference.addProp(make<JtStringPropAtom>(key), make<JtStringPropAtom>(textOf(*this)));
}

FileId::Match FileId::match(const FileId& file) const {
    if (number.empty() || file.number.empty()) return unknown;
    // Looking for an id saved at 100, a file of the same number saved at 120 is `same`, and one
    // saved at 90 is `otherEdition`.
    if (number == file.number) return file.savedAt < savedAt ? otherEdition : same;
    return std::ranges::find(file.former, number) == file.former.end() ? other : otherEdition;
}

} // namespace Jt
