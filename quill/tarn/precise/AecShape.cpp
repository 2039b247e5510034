/*
 * Holds a shape's primitives in a list that is loaded on demand and shared between copies of the
 * shape. Reading goes through primitives(), which loads the list, and adding first makes sure the
 * shape has a list of its own. Bounds are the exception: they never cause a load.
 */
#include <quill/tarn/precise/AecShape.h>

#include <numeric>

namespace Jt {
namespace {

// Three stored primitives and two new ones give the handles 3 and 4.
JtVec<std::uint32_t> handlesFrom(std::size_t first, std::size_t count) {
    require(first + count < 0x7FFFFFFF, JtINDEX);
    JtVec<std::uint32_t> handles(count);
    std::iota(handles.begin(), handles.end(), std::uint32_t(first));
    return handles;
}

// Bounds are a help to viewers; a primitive that can't be measured is stored all the same.
double measuredArea(const AecPrimitive<double>& primitive) {
    try {
        const double area = std::abs(primitive.area());
        return std::isfinite(area) ? area : 0;
    } catch (const StdException&) {
        return 0;
    }
}

} // namespace

const std::vector<PrimitivePtr>& AecShape::primitives() const {
    static const std::vector<PrimitivePtr> none;
    if (!_list.have()) return none;
    if (!_list.ensure()) throwStdExceptionFromErrorState();
    return static_cast<const AecPrimitiveList&>(*_list.value()).primitives;
}

JtVec<std::uint32_t> AecShape::addPrimitives(const SharedPtrVec<const AecPrimitive<double>>& more) {
    return guarded([&] {
        // Nulls, the limit on handles and a failed load all raise before the list is touched,
        // which makes the call all or none.
        for (const PrimitivePtr& primitive : more) require(bool(primitive), JtNULL);
        JtVec<std::uint32_t> handles = handlesFrom(primitives().size(), more.size());
        // A list that is absent, still packed or held by someone else is replaced by a new one.
        // Only the pointers are copied; the primitives stay shared.
        if (!_list.loaded() || _list.packed() || _list.value()->refCount() > 1) {
            const auto own = make<AecPrimitiveList>();
            own->primitives = primitives();
            _list.set(own);
        }
        std::vector<PrimitivePtr>& all = static_cast<AecPrimitiveList&>(*_list.value()).primitives;
        all.insert(all.end(), more.begin(), more.end());
        return handles;
    });
}

PrimitivePtr AecShape::getPrimitive(std::uint32_t handle) const {
    const std::vector<PrimitivePtr>& all = primitives();
    return handle < all.size() ? all[handle] : nullptr;
}

JtVec<std::uint32_t> AecShape::allPrimitives() const { return handlesFrom(0, primitives().size()); }

void AecShape::ownBounds(Bounds& out, bool withArea) const {
    if (!_list.loaded()) { // as they were when the file was written
        out = bounds();
        return;
    }
    double area = 0;
    for (const PrimitivePtr& primitive : primitives()) {
        const JtBox3d exact = primitive->boundingBox();
        const JtBox3f box{JtVec3f(exact.min), JtVec3f(exact.max)};
        // A coordinate of 1e39 turns infinite as a float, and such a box would spoil the whole
        // shape's. The length is taken in doubles because squaring an extent of 1e30 would
        // overflow a float.
        if (!exact.valid() || !std::isfinite(length(JtVec3d(box.extent())))) continue;
        out.box.extend(box);
        if (withArea) area += measuredArea(*primitive);
    }
    out.area = float(area);
}

} // namespace Jt
