/*
 * Joins each public light class with the attribute base and the one core light behind it. A
 * concrete light inherits both sides; part() leads from the public side to the attribute side, and
 * impl() goes on from there to the shared light.
 */
#pragma once

#include <quill/attributes/VorInfiniteLight.h>
#include <quill/attributes/VorPointLight.h>
#include <quill/attributes/_VorAttrib.h>

class JtInfiniteLight;
class JtLight;
class JtPointLight;

/// What both lights have behind their public class. Files store sets of lights; each of ours holds one.
class _VorLight : public _VorAttrib {
  public:
    JtLight* light() const { return _light.get(); }

  protected:
    explicit _VorLight(JtLight* light);
    ~_VorLight() override;

  private:
    friend class VorLight;
    // A reference beside the one that the base holds on the core attribute.
    Jt::SharedPtr<JtLight> _light;
};

class _VorInfiniteLight : public VorInfiniteLight, public _VorLight {
  public:
    _VorInfiniteLight();
    JtInfiniteLight* light() const;

  private:
    _VorAttrib* part() const override { return const_cast<_VorInfiniteLight*>(this); }
};

class _VorPointLight : public VorPointLight, public _VorLight {
  public:
    _VorPointLight();
    JtPointLight* light() const;

  private:
    _VorAttrib* part() const override { return const_cast<_VorPointLight*>(this); }
};

namespace quill {

// VorLight and _VorLight aren't related by inheritance, so the way leads through part().
inline _VorLight& impl(const VorLight& light) { return static_cast<_VorLight&>(*_VorAttrib::partOf(&light)); }

} // namespace quill
