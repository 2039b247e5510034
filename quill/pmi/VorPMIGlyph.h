#pragma once

#include <quill/core/VorRefCounted.h>

struct _VorPMIGlyphImpl;

/// The drawing of one character of a glyph set, best within the unit square. Make one with
/// VorEntityFactory::createGlyph. A copy starts empty.
class QUILL_API VorPMIGlyph : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorPMIGlyph, VorPMIGLYPH)
    VorPMIGlyph(const VorPMIGlyph&) : VorPMIGlyph() {}
    VorPMIGlyph& operator=(const VorPMIGlyph&) { return *this; }

  protected:
    VorPMIGlyph();
    ~VorPMIGlyph() override;

    _VorPMIGlyphImpl* _impl;

  private:
    friend class VorPMIGlyphSetTable;
};
