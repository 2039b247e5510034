#pragma once

#include <quill/attributes/_VorAttrib.h>

/// Carries a core attribute that the interface has no class for. It never reaches a host.
class VorUnsupportedAttrib : public VorAttrib {
    VOR_CLASS(VorUnsupportedAttrib, VorUNSUPPORTEDATTRIB)
};

class _VorUnsupportedAttrib : public VorUnsupportedAttrib, public _VorAttrib {
  public:
    explicit _VorUnsupportedAttrib(JtAttribute* core) : _VorAttrib(core) {}

  private:
    _VorAttrib* part() const override { return const_cast<_VorUnsupportedAttrib*>(this); }
};
