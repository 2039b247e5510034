#include <quill/export/files/SaveTime.h>

#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/system/Files.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <cstdlib>

namespace quill {

bool mayTellTime() {
    const _VorPropertyFilter* const filter = _VorPropertyFilter::instance();
    return !filter || !filter->holdsBack("Translation Date::");
}

std::int64_t saveTimeIn(const Jt::CInfoSegment& info) {
    constexpr std::int64_t latest = 7'000'000'000'000'000'000; // in the year 2191: whoever says more is wrong
    const JtStringPropAtom key{JtString(saveTimeKey)};
    const auto* text = Jt::as<const JtStringPropAtom>(info.find(&key));
    const std::int64_t told = text ? std::strtoll(text->value().utf8().c_str(), nullptr, 10) : 0;
    return told > 0 && told < latest ? told : 0;
}

std::optional<SaveTime> SaveTime::of(const Jt::SharedPtr<JtStorageLocation>& place) {
    const auto stamp = stampOf(place->name().utf8());
    if (!stamp) return std::nullopt;
    SaveTime time;
    time._onDisk = {stamp->seconds, stamp->nanoseconds};
    time._told = saveTimeIn(infoSegmentOf(place));
    return time;
}

bool SaveTime::isBefore(const SaveTime& other) const {
    return _told && other._told ? _told < other._told : _onDisk < other._onDisk;
}

} // namespace quill
