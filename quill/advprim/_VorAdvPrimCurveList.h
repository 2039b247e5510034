#pragma once

#include <quill/JtBrep/primitives/PrimLoopList.h>
#include <quill/advprim/VorAdvPrimCurve.h>
#include <quill/advprim/VorAdvPrimLoop.h>
#include <quill/advprim/VorAdvPrimProfile.h>
#include <quill/core/VorEntityPtr.h>

#include <vector>

/// What loops and profiles hold. A link is tested when it is made; later changes to a curve go unnoticed
/// until the chain is converted.
class _VorAdvPrimCurveList {
  public:
    static const _VorAdvPrimCurveList& of(const VorAdvPrimCurveList& list) { return *list.part(); }

    bool isClosedEnded() const;
    bool toCoreCurves(Jt::PrimCurveList& curves) const;   ///< false when one of them describes no curve
    bool fromCoreCurves(const Jt::PrimCurveList& curves); ///< appends them; false when one is left out

  private:
    friend class VorAdvPrimCurveList;
    bool append(VorAdvPrimCurve& curve);

    JtBox3d box() const { return _boxes.empty() ? JtBox3d() : _boxes.back(); }

    std::vector<VorEntityPtr<VorAdvPrimCurve>> _children;
    std::vector<JtBox3d> _boxes; // of each with all before it; the tolerance follows from the last
};

namespace quill {
template <class Public> class CurveChain final : public Public, public _VorAdvPrimCurveList {
    _VorAdvPrimCurveList* part() const override { return const_cast<CurveChain*>(this); }
};
} // namespace quill

using _VorAdvPrimLoop = quill::CurveChain<VorAdvPrimLoop>;
using _VorAdvPrimProfile = quill::CurveChain<VorAdvPrimProfile>;
