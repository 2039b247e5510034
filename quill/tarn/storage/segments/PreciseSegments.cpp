/*
 * Turns precise geometry into segment columns and back: a container writes itself through a
 * GeometryWriter into one list of integers and one of reals, and reading hands both lists to a
 * GeometryReader. The reals go into either the double or the float column, never both.
 */
#include <quill/JtBrep/geometry/StoredGeometry.h>
#include <quill/tarn/precise/JtLibra.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>
#include <quill/tarn/storage/HeavyKinds.h>

namespace Jt {
namespace {

/// Columns of precise geometry; the reals stand in one of two. The values go into files.
enum : int { INTS, DOUBLES, FLOATS };

bool wantsFloats(const JtBrep& brep) { return brep.isSavedAsSingle(); }
bool wantsFloats(const JtWrep&) { return false; }
bool wantsFloats(const UlpData&) { return true; }

} // namespace

template <class Container> void writePrecise(const JtBase& value, SegmentDraft& draft) {
    const auto& container = static_cast<const Container&>(value);
    const auto out = std::make_shared<GeometryWriter>();
    container.write(*out);
    // The draft only points into the writer's arrays, so it has to own the writer until the
    // segment is packed.
    draft.keep(out);
    const auto& [ints, reals] = out->numbers;
    draft.add(INTS, std::span(ints), 1, Content::INDICES);
    // A single real outside the range of float, such as 1e39, or one that is infinite or NaN,
    // keeps all of them in double.
    const auto fits = [](double x) { return std::abs(x) <= std::numeric_limits<float>::max(); };
    if (!wantsFloats(container) || !std::ranges::all_of(reals, fits))
        return draft.add(DOUBLES, std::span(reals), 1, Content::REALS);
    Array<float> floats(reals.size());
    std::ranges::transform(reals, floats.begin(), [](double x) { return float(x); });
    draft.give(FLOATS, std::move(floats), 1, Content::REALS);
}

template <class Container> SharedPtr<JtBase> readPrecise(SegmentReader& segment) {
    Array<std::uint32_t> ints;
    Array<double> reals;
    Array<float> floats;
    segment.want(INTS, ints, 1);
    segment.want(DOUBLES, reals, 1);
    segment.want(FLOATS, floats, 1);
    segment.unpack();
    // Whichever column was not written leaves its array empty, so this appends floats to nothing,
    // or nothing to doubles.
    for (float x : floats) reals.push_back(x);
    GeometryReader in(ints, reals);
    const auto container = make<Container>();
    container->read(in);
    in.finish();
    return container;
}

#define PRECISE_SEGMENT(Container)                                                                           \
    template void writePrecise<Container>(const JtBase&, SegmentDraft&);                                     \
    template SharedPtr<JtBase> readPrecise<Container>(SegmentReader&);
PRECISE_SEGMENT(JtBrep)
PRECISE_SEGMENT(JtWFRep)
PRECISE_SEGMENT(JtLibra)
PRECISE_SEGMENT(JtWrep)
PRECISE_SEGMENT(UlpData)

} // namespace Jt
