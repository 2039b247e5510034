#pragma once

#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>
#include <quill/tarn/storage/segments/CInfoSegment.h>

#include <map>

class JtPartition;
class JtStorageLocation;

namespace quill {

/// Under these a file says for which root it was written, and which part it begins with. Hosts don't see
/// them.
inline constexpr char savedForKey[] = "JT_PROP_SAVED_FOR", savedPartKey[] = "JT_PROP_SAVED_PART";

/// Texts that the host puts at the head of every file, by their keys.
using InfoTexts = std::map<JtString, JtString>;

/// What a file says of itself; nothing when it can't be read.
Jt::CInfoSegment infoSegmentOf(const Jt::SharedPtr<JtStorageLocation>& file);
JtString textIn(const Jt::CInfoSegment& info, const char* key); ///< empty when there is none

/// Takes over what hosts have written at the head of an old file, and no word of the libraries that made it.
void keepInfoSegment(JtPartition& partition, const Jt::CInfoSegment& old);

/// Writes the host's texts and the versions of the libraries involved.
void writeInfoSegment(JtPartition& partition, const InfoTexts& texts);

} // namespace quill
