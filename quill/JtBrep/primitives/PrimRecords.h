#pragma once

#include <quill/JtBrep/primitives/AecPrimitive.h>

class JtBaseDataReader;

namespace Jt {

/// From what a primitive of that kind wrote. Raises when the record is cut short, or describes nothing.
///
/// A record keeps only the sign of a unit vector's z, so axes come back within 1e-7.
PrimitivePtr readPrimitive(PrimKind kind, JtBaseDataReader& record);

} // namespace Jt
