/*
 * Holds the state that an export run shares, and empties it.
 */
#include <quill/core/ExportState.h>

#include <quill/core/Services.h>

std::vector<HiIdEntity> quill::nodeIds;
quill::PmiStringConverters quill::pmiStringConverters;

// Swapping with a temporary also releases the memory, which clear() would keep.
void quill::finiNodeIds() { std::vector<HiIdEntity>().swap(nodeIds); }
