/*
 * Declares the implementation of shader effects, whose settings lie in the core attribute that the
 * base holds.
 */
#pragma once

#include <quill/attributes/VorShaderEffects.h>
#include <quill/attributes/_VorAttrib.h>

class JtShaderEffects;

class _VorShaderEffects : public VorShaderEffects, public _VorAttrib {
  public:
    explicit _VorShaderEffects(int enable);
    JtShaderEffects* effects() const;

  private:
    /* Never equal, not even to itself, so a comparison can't find two of them alike. */
    bool equals(const _VorAttrib&) const override { return false; }
    _VorAttrib* part() const override { return const_cast<_VorShaderEffects*>(this); }
};
