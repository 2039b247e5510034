#pragma once

#include <quill/tarn/precise/JtXTBrep.h>

#include <span>

namespace Jt {
template <class T> class UlpBrep;
struct MeshOrder;
} // namespace Jt

namespace quill {
bool hasXTObjects(int kernelBody); ///< for one of its faces or edges; defined with those objects
}

/// How the core layer reaches the kernel, which lies above it. Without a gate XT data are only bytes. `tags`
/// are bodies, or single faces or edges; a dead one makes the answer false.
class XtGate {
  public:
    static XtGate* installed();
    static void install(XtGate* gate); ///< null when the kernel stops
    static unsigned run();             ///< another number each time a kernel starts; 0 without one

    virtual bool receive(std::span<const std::uint8_t> bytes, JtVec<int>& bodies) = 0;
    /// May run side by side, while nothing changes the bodies.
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

/// The saved bodies of one or several parts: what a segment holds. Each body is a record of its own, so that
/// a part can go into another file with its own bodies alone, with or without a kernel.
class XtBlock : public JtBase {
  public:
    JT_TYPE(XtBlock, JtBase)
    XtBlock() = default;

    std::vector<std::uint8_t> bytes;               ///< one record after the other
    std::vector<std::uint64_t> ends;               ///< of the records; none in a block that is not divided
    std::vector<std::vector<std::uint32_t>> slots; ///< for each part, the places of its bodies among all

    std::span<const std::uint8_t> record(std::uint32_t place) const { ///< empty when there is none
        if (place >= ends.size()) return {};
        const std::uint64_t from = place ? ends[place - 1] : 0;
        return {bytes.data() + from, std::size_t(ends[place] - from)};
    }
    void append(std::span<const std::uint8_t> record) {
        bytes.insert(bytes.end(), record.begin(), record.end());
        ends.push_back(bytes.size());
    }
    /// Older files have all bodies in one record, which takes a kernel to divide. False when that can't be
    /// done.
    bool divide();
};

} // namespace Jt
