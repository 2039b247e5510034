#pragma once

#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/Vectors.h>

// The arrays of floats that attributes take and hand out: colours, positions, directions.

namespace quill {

/// False, with a message, for a null array.
inline bool isArray(const void* values, const char* heading) {
    if (!values) post(VorInfo::VorWARN, heading, "NULL pointer detected.\n");
    return values;
}

/// Whatever the pointer held before is the caller's and stays; he is only told.
template <class T> void warnAboutArray(T* values, const char* heading) {
    if (values) post(VorInfo::VorWARN, heading, "non-NULL pointer detected.\n");
}

template <int n> void handOutArray(float*& out, const JtFixedVec<float, n>& values, const char* heading) {
    warnAboutArray(out, heading);
    out = handOut(values.data(), n);
}

/// One such array of a core attribute: its operations by name, and where the core keeps it.
template <class Core, int n> struct ArrayField {
    const char *setter, *getter, *parameter;
    const char *setHeading, *getHeading;
    bool (Core::*set)(const float*);
    const JtFixedVec<float, n>& (Core::*get)() const;
    static constexpr int size = n;
};

template <class T, class Core, int n>
int setArray(const T& self, Core& core, const ArrayField<Core, n>& field, const float* values) {
    Call call(&self, T::className, field.setter);
    if (call) call.array(field.parameter, n, values);
    return call.status(isArray(values, field.setHeading) && (core.*field.set)(values));
}

template <class T, class Core, int n>
int getArray(const T& self, const Core& core, const ArrayField<Core, n>& field, float*& values) {
    Call call(&self, T::className, field.getter);
    if (call) call.outArray(field.parameter, &field.size, &values);
    handOutArray(values, (core.*field.get)(), field.getHeading);
    return call.status(1);
}

} // namespace quill
