#pragma once

#include <cstdio>
#include <string>

namespace Jt {

/// Opens a file to be read. Null for anything else that has a name: a pipe may never be written to, and a
/// device may never end. The caller closes it.
std::FILE* openRegularFile(const std::string& path);

} // namespace Jt
