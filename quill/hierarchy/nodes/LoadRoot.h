#pragma once

#include <quill/core/VorString.h>
#include <quill/tarn/base/SharedPtr.h>

class JtNode;

namespace quill {

/// The node at the root of a file; null, with a message where the file is at fault, when there is none.
Jt::SharedPtr<JtNode> loadRoot(const VorString& filename, const char* heading, const char* textForNoName);

} // namespace quill
