/*
 * Joins the public transform with the attribute base that holds its core matrix; part() and impl()
 * lead from the public side to this class.
 */
#pragma once

#include <quill/attributes/VorTransform.h>
#include <quill/attributes/_VorAttrib.h>

class JtXform;

class _VorTransform final : public VorTransform, public _VorAttrib {
  public:
    _VorTransform();                                     ///< the identity, with the scope VorINSTANCE
    explicit _VorTransform(Jt::SharedPtr<JtXform> core); ///< with the same scope
    JtXform* xform() const;

  private:
    // The call is const but its result isn't, hence the cast.
    _VorAttrib* part() const override { return const_cast<_VorTransform*>(this); }
    bool acceptsScope(Scope scope, TypeID holderType) const override;
};

namespace quill {
inline _VorTransform& impl(VorTransform& transform) { return static_cast<_VorTransform&>(transform); }
inline const _VorTransform& impl(const VorTransform& transform) {
    return static_cast<const _VorTransform&>(transform);
}
} // namespace quill
