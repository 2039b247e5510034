#include <quill/export/files/SaveTime.h>

#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/system/Files.h>
#include <quill/tarn/storage/JtPartition.h>

#include <cstdlib>

namespace quill {

bool mayTellTime() {
    const _VorPropertyFilter* const filter = _VorPropertyFilter::instance();
    return !filter || !filter->holdsBack("Translation Date::");
}

std::optional<SaveTime> SaveTime::of(const Jt::SharedPtr<JtStorageLocation>& place) {
    constexpr long long latest = 7'000'000'000'000'000'000; // in the year 2191: whoever says more is wrong
    const auto stamp = stampOf(place->name().utf8());
    if (!stamp) return std::nullopt;
    SaveTime time;
    time._onDisk = {stamp->seconds, stamp->nanoseconds};
    try {
        Jt::CInfoSegment info;
        JtPartition::GetInfo(place, info);
        const JtStringPropAtom key{JtString(saveTimeKey)};
        const auto* text = Jt::as<const JtStringPropAtom>(info.find(&key));
        const long long told = text ? std::strtoll(text->value().utf8().c_str(), nullptr, 10) : 0;
        if (told > 0 && told < latest) time._told = told;
    } catch (const Jt::StdException&) { // what the disk says has to do
    }
    return time;
}

bool SaveTime::isBefore(const SaveTime& other) const {
    return _told && other._told ? _told < other._told : _onDisk < other._onDisk;
}

} // namespace quill
