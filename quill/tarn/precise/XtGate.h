#pragma once

#include <quill/tarn/precise/JtXTBrep.h>

#include <span>

namespace Jt {
template <class T> class UlpBrep;
struct MeshOrder;
} // namespace Jt

/// How the core layer reaches the kernel, which lies above it. Without a gate XT data are only bytes. `tags`
/// are bodies, or single faces or edges; a dead one makes the answer false.
class XtGate {
  public:
    static XtGate* installed();
    static void install(XtGate* gate); ///< null when the kernel stops
    static unsigned run();             ///< another number each time a kernel starts; 0 without one

    virtual bool receive(std::span<const std::uint8_t> bytes, JtVec<int>& bodies) = 0;
    virtual bool transmit(const JtVec<int>& bodies, bool nominal, std::vector<std::uint8_t>& bytes) = 0;
    virtual void release(const JtVec<int>& bodies) = 0; ///< which is no edit
    virtual bool isPart(int tag) = 0;
    virtual bool box(const JtVec<int>& tags, JtBox3f& box) = 0;
    virtual bool faces(const JtVec<int>& tags, JtVec<int>& faces) = 0;
    virtual int facetBodies(const JtVec<int>& tags) = 0;
    virtual bool tessellate(const JtVec<int>& tags, const JtXTBrep::XtBrepTessParams& params,
                            Jt::SharedPtr<JtTriStripSet>& set, JtXTBrep::XtBrepTessError& errors) = 0;
    /// What tessellate() is going to be asked for with these parameters, to be made ahead. It finds that
    /// until it is forgotten.
    virtual void orderMeshes(const JtVec<int>& tags, const std::vector<JtXTBrep::XtBrepTessParams>& levels,
                             std::vector<Jt::MeshOrder>& orders) = 0;
    virtual void forgetMeshes() = 0;
    /// Lengths are divided by `scale`, but the tolerance is in metres. Null for bodies with facets, which
    /// that form can't hold.
    virtual Jt::SharedPtr<Jt::UlpBrep<float>> ulp(const JtVec<int>& tags, double scale, double tolerance) = 0;

  protected:
    ~XtGate() = default;
};

namespace Jt {

/// The saved bodies of one or several parts: what a segment holds.
class XtBlock : public JtBase {
  public:
    JT_TYPE(XtBlock, JtBase)
    XtBlock() = default;
    ~XtBlock() override;

    std::vector<std::uint8_t> bytes;
    std::vector<std::vector<std::uint32_t>> slots; ///< for each part, the places of its bodies among all

    // The bytes are decoded once in each run of the kernel.
    unsigned triedIn = 0;
    bool decoded = false;
    JtVec<int> bodies;
};

} // namespace Jt
