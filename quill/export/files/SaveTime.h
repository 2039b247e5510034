#pragma once

#include <quill/tarn/storage/segments/CInfoSegment.h>

#include <cstdint>
#include <optional>
#include <utility>

class JtStorageLocation;

namespace quill {

/// Under this a file says when it was saved, in nanoseconds since 1970. Hosts don't see it.
inline constexpr char saveTimeKey[] = "JT_PROP_SAVE_TIME";

/// Unless a property filter holds dates back: then nothing may tell one export from the next.
bool mayTellTime();

std::int64_t saveTimeIn(const Jt::CInfoSegment& info); ///< 0 when the file says nothing

/// Tells which of two files was saved last. Copies may have any time on the disk, so that counts only where
/// one of them says nothing itself.
class SaveTime {
  public:
    static std::optional<SaveTime> of(const Jt::SharedPtr<JtStorageLocation>& place); ///< none without a file
    bool isBefore(const SaveTime& other) const;

  private:
    std::int64_t _told = 0;
    std::pair<std::int64_t, std::int64_t> _onDisk; // seconds and nanoseconds
};

} // namespace quill
