#pragma once

#include <quill/marbel/Codes.h>

#include <vector>

// Attributes on the entities of the kernel. Definitions are looked up by name each time, so that no tag
// outlives its kernel.

namespace quill {

inline constexpr char xtGuidTableName[] = "MONIKER/GUID_TABLE_ATTRIB";
inline constexpr char xtEntityMonikerName[] = "MONIKER/MONIKER_DATA_ATTRIB";
inline constexpr char xtBodyMonikerName[] = "MONIKER/BODY_ID_ATTRIB";

int findKernelAttribDef(const char* name); ///< 0 for none

/// None also when the kernel knows the entity or the definition not.
std::vector<int> kernelAttribs(int entity, const char* definition);
bool deleteKernelAttribs(int entity, const char* definition);  ///< true when none is left
int firstOrNewAttrib(int entity, int definition, int& attrib); ///< answers the kernel's code

std::vector<int> kernelFacesOf(int body);

} // namespace quill
