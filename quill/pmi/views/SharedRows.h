#pragma once

#include <quill/core/Message.h>
#include <quill/pmi/VorPMIText.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/accessors/Links.h>
#include <quill/pmi/accessors/Rows.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>
#include <initializer_list>

// Cells and steps that the rows of views, sections, reference geometry and their annotations share.

namespace quill::pmi {

inline constexpr PerVerb<const char*> dottedWrites = {.set = dotted, .unset = dotted};
inline constexpr Message unsetWarns = {"{head}Failed to unset {key}\n", VorInfo::VorWARN};
inline constexpr PerVerb<Message> writesWarn = {.set = {"{head}Failed to set {key}\n", VorInfo::VorWARN},
                                                .unset = unsetWarns};
inline constexpr Message indexIsOutOfBounds = "{name}( ).\nSupplied index is out of bounds.\n";
inline constexpr Message nullArray = {"{head}Supplied arrays must be non-NULL.\n", VorInfo::VorERROR};

/// A section that derives from a symbol has that one's planes, and takes no others.
inline bool isUnderived(Access& access, const Message& otherwise) {
    return !access.holder.entity || !access.holder.entity->derivesFrom() || access.say(otherwise);
}

// Points that the host passes as arrays

inline bool readPoint(const _VorPMIPropTableUser& table, const JtString& key, double* point) {
    return table.getKeyValue(key, point[0], point[1], point[2]);
}
inline bool writePoint(_VorPMIPropTableUser& table, const JtString& key, const double* point, Marks marks) {
    return table.setKeyValue(key, point[0], point[1], point[2], marks);
}

template <class T> struct NamedPoint {
    const char* name;
    T* values;
};

/// Names them in the journal. False when one is null.
inline bool beginInputs(Call& call, std::initializer_list<NamedPoint<const double>> points) {
    for (const auto& [name, values] : points)
        if (call) call.array(name, 3, values);
    return std::ranges::all_of(points, &NamedPoint<const double>::values);
}

/// The same for up to three outputs, which start as zeroes. It must live until the call has its status.
class PointOutputs {
  public:
    PointOutputs(Call& call, std::initializer_list<NamedPoint<double>> points)
        : complete(std::ranges::all_of(points, &NamedPoint<double>::values)) {
        FilledArray* array = _arrays;
        for (const auto& [name, values] : points) {
            if (values) std::fill_n(values, 3, 0.0);
            array->values = values;
            if (call) call.out(name, *array);
            ++array;
        }
    }
    PointOutputs(const PointOutputs&) = delete;

    const bool complete;

  private:
    FilledArray _arrays[3] = {};
};

/// Of a curve that is kept as a text rather than as an association.
inline void journalCurve(Call& call, int dstId, int dstType, const VorString& path,
                         VorPMIPropertyVisibility visibility) {
    if (!call) return;
    call.in("dstId", dstId);
    call.in("dstType", dstType);
    call.in("path", path);
    call.in("visibility", visibility);
}

} // namespace quill::pmi
