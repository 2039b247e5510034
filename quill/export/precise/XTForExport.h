#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/precise/JtXTBrep.h>

class _VorPart;

namespace quill {

/// What an export does to the XT data of a part lasts as long as this: a container of its own, which may be
/// shared with other parts, monikers on the kernel bodies, and bodies that were made of a JT B-rep.
class XTForExport {
  public:
    explicit XTForExport(_VorPart& part);
    XTForExport(const XTForExport&) = delete;
    ~XTForExport();

    const Jt::SharedPtr<JtXTBrep>& own() const { return _own; } ///< that the part has otherwise

    JtVec<int> temporaryBodies;

  private:
    _VorPart& _part;
    Jt::SharedPtr<JtXTBrep> _own;
};

} // namespace quill
