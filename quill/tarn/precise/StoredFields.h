/*
 * Moves the items of precise geometry to and from a stream through overloads of transfer(), chosen
 * by whether the stream is the writer or the reader. transferList() adds the count and the loop,
 * and transferIndex() handles references into tables. Holders from JtBrep are unwrapped when
 * written and built again by hold() when read. Both sides of a pair have to keep the same order of
 * values, because nothing in the stream names them.
 */
#pragma once

#include <quill/JtBrep/geometry/StoredGeometry.h>
#include <quill/tarn/base/JtCADTag.h>
#include <quill/tarn/precise/JtBrepGeometry.h>

// What the containers of precise geometry list their content with. One list serves the writer and the reader.

namespace Jt {

template <class IO> constexpr bool reads = std::is_same_v<IO, GeometryReader>;

/// The reader takes memory for an item only when it comes to it.
template <class IO, class List, class F> void transferList(IO& io, List& list, F&& fields) {
    // Decided at compile time, because the writer may pass a const list, for which clear() and
    // emplace_back() wouldn't compile.
    if constexpr (reads<IO>) {
        list.clear();
        for (std::uint32_t left = io.count(); left > 0; --left) fields(list.emplace_back());
    } else {
        io.count(list.size());
        for (const auto& item : list) fields(item);
    }
}

/// Into a table of that size, or none. The writer makes none of one that leads nowhere.
template <class I> void transferIndex(GeometryWriter& out, I index, std::size_t size) {
    // The cast makes -1 the largest unsigned number, so one comparison catches negative and too
    // large values. With size 3, index 2 is written as it is, while 3 and -1 become the mark for
    // none.
    out(std::uint32_t(index) < size ? std::uint32_t(index) : 0xFFFFFFFF);
}
template <class I> void transferIndex(GeometryReader& in, I& index, std::size_t size) {
    index = I(in.index(size));
}

inline void transfer(GeometryWriter& out, const JtCADTag& tag) {
    out(int(tag.kind()));
    if (tag.kind() == JtCADTag::tInt32) out(tag.int32Value());
    // The low half goes first: 0x100000002 is written as 2, then 1.
    if (tag.kind() == JtCADTag::tInt64) out(int(tag.int64Value())), out(int(tag.int64Value() >> 32));
}
inline void transfer(GeometryReader& in, JtCADTag& tag) {
    // The low half must be unsigned. As a negative int it would be widened with ones and overwrite
    // the high half in the `|` below.
    const std::uint32_t kind = in.below(JtCADTag::tInt64 + 1), low = kind ? in.get<std::uint32_t>() : 0;
    if (kind == JtCADTag::tInt32) tag = std::int32_t(low);
    if (kind == JtCADTag::tInt64) tag = std::int64_t(in.get<int>()) << 32 | low;
}

/// A point that is none comes back as none.
inline void transfer(GeometryWriter& out, const JtBrepPoint& point) {
    // One coordinate that is infinite or NaN makes the whole point none, and only the flag is
    // written.
    const bool sound = std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
    out(sound);
    if (sound) out(point.position());
}
inline void transfer(GeometryReader& in, JtBrepPoint& point) {
    // The flag is read once, before the loop. Without it no coordinates follow, and all three
    // become NaN.
    for (const bool sound = in.get<bool>(); double* x : {&point.x, &point.y, &point.z})
        *x = sound ? in.get<double>() : std::numeric_limits<double>::quiet_NaN();
}

template <class T> void transfer(GeometryWriter& out, const SharedPtr<Surface<T>>& s) {
    out.surface(s.get());
}
template <class T> void transfer(GeometryWriter& out, const SharedPtr<UVCurve<T>>& c) {
    out.uvCurve(c.get());
}
template <class T> void transfer(GeometryWriter& out, const SharedPtr<XYZCurve<T>>& c) {
    out.xyzCurve(c.get());
}
template <class T> void transfer(GeometryReader& in, SharedPtr<Surface<T>>& s) { s = in.surface<T>(); }
template <class T> void transfer(GeometryReader& in, SharedPtr<UVCurve<T>>& c) { c = in.uvCurve<T>(); }
template <class T> void transfer(GeometryReader& in, SharedPtr<XYZCurve<T>>& c) { c = in.xyzCurve<T>(); }

template <class Nurbs, class Holder, class Geometry>
void hold(SharedPtr<Holder>& held, SharedPtr<Geometry> geometry) {
    // NURBS data gets the NURBS holder, other geometry the general one. Null makes no holder and
    // leaves `held` as it was.
    if (const auto nurbs = as<typename Nurbs::Data>(geometry)) {
        held = make<Nurbs>(nurbs);
    } else if (geometry) {
        held = make<Holder>();
        held->setUlpGeometry(std::move(geometry));
    }
}
inline void transfer(GeometryWriter& out, const SharedPtr<JtBrepSurface>& held) {
    out.surface(held ? held->ulpGeometry().get() : nullptr);
}
inline void transfer(GeometryWriter& out, const SharedPtr<JtBrepUVCurve>& held) {
    out.uvCurve(held ? held->ulpGeometry().get() : nullptr);
}
inline void transfer(GeometryWriter& out, const SharedPtr<JtBrepXYZCurve>& held) {
    out.xyzCurve(held ? held->ulpGeometry().get() : nullptr);
}
inline void transfer(GeometryReader& in, SharedPtr<JtBrepSurface>& held) {
    hold<JtBrepNURBSSurface>(held, in.surface<double>());
}
inline void transfer(GeometryReader& in, SharedPtr<JtBrepUVCurve>& held) {
    hold<JtBrepNURBSUVCurve>(held, in.uvCurve<double>());
}
inline void transfer(GeometryReader& in, SharedPtr<JtBrepXYZCurve>& held) {
    hold<JtBrepNURBSXYZCurve>(held, in.xyzCurve<double>());
}

} // namespace Jt
