#pragma once

#include <quill/pmi/exchange/Exchange.h>

class VorPart;

namespace quill {

/// What the wires of a part are called and how they are shown, for those that say anything about it. Their
/// own segment has no place for that.
std::vector<pmi::WireRecord> wireRecordsOf(VorPart& part, VorEntityList* faults);

} // namespace quill
