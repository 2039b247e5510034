#pragma once

#include <quill/tarn/base/Vectors.h>

class VorEntityList;
class VorTessParams;
enum VorUnits : int;

namespace quill {

/// What every call does that tessellates whole kernel bodies: a new list of VorTriStripSets, one for each
/// look. Faces that fail are named in a new list of faults, which has a reference for the caller.
int tessellateXTBodies(const JtVec<int>& bodies, bool generateTexCoords, VorEntityList& buckets,
                       VorUnits units, const VorTessParams* params, VorEntityList*& tessResults,
                       VorEntityList*& faults);

} // namespace quill
