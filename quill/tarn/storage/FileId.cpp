#include <quill/tarn/storage/FileId.h>

#include <quill/tarn/storage/JtPartition.h>

#include <cstdlib>

namespace Jt {
namespace {

FileId parse(const JtPropAtom* value) {
    const auto* text = as<const JtStringPropAtom>(value);
    const int blank = text ? text->value().find(' ', 0) : -1;
    if (blank <= 0) return {};
    return {text->value().part(0, blank),
            std::strtoll(text->value().part(blank + 1).utf8().c_str(), nullptr, 10)};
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
    if (!number.empty()) info.insert(key, textOf(*this));
}
void FileId::addTo(JtPropBase& reference) const {
    if (!number.empty())
        reference.addProp(make<JtStringPropAtom>(key), make<JtStringPropAtom>(textOf(*this)));
}

FileId::Match FileId::match(const FileId& file) const {
    if (number.empty() || file.number.empty()) return unknown;
    if (!(number == file.number)) return other;
    return file.savedAt < savedAt ? older : same;
}

} // namespace Jt
