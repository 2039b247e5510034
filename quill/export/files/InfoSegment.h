#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <map>

class JtPartition;

namespace quill {

/// Texts that the host puts at the head of every file, by their keys.
using InfoTexts = std::map<JtString, JtString>;

/// Writes the host's texts and the versions of the libraries involved.
void writeInfoSegment(JtPartition& partition, const InfoTexts& texts);

} // namespace quill
