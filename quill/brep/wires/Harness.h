#pragma once

#include <quill/brep/Members.h>
#include <quill/brep/VorBundle.h>
#include <quill/brep/VorHarness.h>
#include <quill/brep/VorPoint.h>
#include <quill/brep/VorSegment.h>
#include <quill/brep/VorWrep.h>
#include <quill/brep/VorWrepWire.h>
#include <quill/brep/VorXYZCurve.h>
#include <quill/tarn/base/SharedPtr.h>

class JtWrep;
class VorEntityList;
class VorHierarchy;

// What the entities of a wire harness hold.

namespace quill {

template <class Public> class Tagged : public Public {
  public:
    explicit Tagged(int tag) : ownTag(tag) {}
    int ownTag;
};

} // namespace quill

class _VorWrep : public quill::Tagged<VorWrep> {
  public:
    using Tagged::Tagged;
    static VorEntityPtr<VorWrep> fromJtWrep(const JtWrep& core);
    /// A new core tree each time. When something is amiss it holds what came before that, and the part is
    /// named in a warning and a fault.
    Jt::SharedPtr<JtWrep> convertToJtWrep(VorHierarchy& part, VorEntityList* faults) const;

    quill::Children<VorHarness> harnesses;
};

class _VorHarness : public quill::Tagged<VorHarness> {
  public:
    using Tagged::Tagged;
    quill::Children<VorBundle> bundles;
    quill::Children<VorWrepWire> wires;
};

class _VorWrepWire : public quill::Tagged<VorWrepWire> {
  public:
    using Tagged::Tagged;
    double radius = 1;
    int multiplicity = 1;
    float color[4] = {1, 1, 1, 1};
    quill::Children<VorSegment> segments;
};

class _VorBundle : public quill::Tagged<VorBundle> {
  public:
    using Tagged::Tagged;
    VorEntityPtr<VorXYZCurve> curve;
    VorEntityPtr<VorPoint> start, end;
};

class _VorSegment : public quill::Tagged<VorSegment> {
  public:
    using Tagged::Tagged;
    VorEntityPtr<VorBundle> bundle;
};

QUILL_IMPL(VorWrep)
QUILL_IMPL(VorHarness)
QUILL_IMPL(VorWrepWire)
QUILL_IMPL(VorBundle)
QUILL_IMPL(VorSegment)
