#pragma once

class _VorPart;

namespace quill {

/// An import reads the finest level of detail of a part, and an export that isn't asked for others makes no
/// worse ones than the file had: it adds those that the import has left there. False when there are none that
/// still go with the finest one. Only for parts without precise geometry, which is meshed for each level.
bool addLevelsOfFile(_VorPart& part);

} // namespace quill
