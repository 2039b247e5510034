#pragma once

#include <quill/core/VorUnits.h>

class _VorUnitHierarchy;

namespace quill {

/// An import sets the XT units to those of each part and sorts parts into sharing groups. When this goes, the
/// host has its units back and the next import starts groups of its own. What comes late, part by part, still
/// finds its group, and is no edit of the host's.
class XTImportScope {
  public:
    explicit XTImportScope(bool isLate);
    XTImportScope(const XTImportScope&) = delete;
    ~XTImportScope();

  private:
    const bool _isLate;
    VorUnits _units = VorUNKNOWN; // without an XT session
};

bool loadPendingXT(_VorUnitHierarchy& part); ///< false when its bytes can't be had

} // namespace quill
