#pragma once

#include <quill/core/VorUnits.h>

class _VorUnitHierarchy;

namespace quill {

/// An import sets the XT units to those of each part and sorts parts into sharing groups. When this goes, the
/// host has its units back and the next import starts groups of its own.
class XTImportScope {
  public:
    explicit XTImportScope(bool endsSharing);
    XTImportScope(const XTImportScope&) = delete;
    ~XTImportScope();

  private:
    const bool _endsSharing;
    VorUnits _units = VorUNKNOWN; // without an XT session
};

bool loadPendingXT(_VorUnitHierarchy& part); ///< false when its bytes can't be had

} // namespace quill
