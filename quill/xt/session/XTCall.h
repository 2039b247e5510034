#pragma once

#include <quill/core/Message.h>
#include <quill/core/VorEntityList.h>
#include <quill/journal/Call.h>
#include <quill/xt/session/XTSession.h>

#include <concepts>

namespace quill {

// The parameters of an XTCall

template <class T> auto given(const char* name, const T& value) {
    return [name, &value](Call& call) {
        if (call) call.in(name, value);
    };
}
inline auto given(XTUnits units) {
    return [units](Call& call) {
        if (call && units) call.in("units", *units);
    };
}
template <class T> auto given(const char* name, int count, const T* values) {
    return [=](Call& call) {
        if (call) call.array(name, count, const_cast<T*>(values));
    };
}
template <class T> auto answered(const char* name, T& value) {
    return [name, &value](Call& call) {
        if (call) call.out(name, value);
    };
}
template <class T> auto answered(const char* name, const int& count, T*& values) {
    return [name, &count, &values](Call& call) {
        if (call) call.outArray(name, &count, &values);
    };
}
/// A list of faults, which a call that fails answers too.
inline auto answeredFaults(const char* name, VorEntityList*& faults) {
    return [name, &faults](Call& call) {
        if (call) call.out(name, faults, {.nameOnEntry = nullptr, .type = nullptr, .evenOnFailure = true});
    };
}
/// Lets faults go that nobody wants, whether or not a reference was kept for the caller.
inline void drop(VorEntityList* faults) {
    if (!faults) return;
    if (faults->refCount() == 0) faults->ref();
    faults->unref();
}
/// Gives the faults to a caller who has a place for them, else lets them go.
inline void handOver(VorEntityList* faults, VorEntityList** wanted) {
    wanted ? void(*wanted = faults) : drop(faults);
}
/// The error argument, which also starts at 0.
inline auto reported(int& error, const char* name = "error") {
    return [name, &error](Call& call) {
        if (call) call.out(name, error);
        error = 0;
    };
}

/// A message, and the result of a call that ends with it.
template <class... Text> int fail(VorInfo::Streams level, const Text&... text) {
    post(level, text...);
    return 0;
}

/// A Call that is told its parameters at once, in the order of the signature:
///
///     XTCall call(*this, "getChild", answered("shell", shell), given("index", index), reported(error));
class XTCall : public Call {
  public:
    template <std::derived_from<VorEntity> T, class... Parameter>
    XTCall(const T& self, const char* name, const Parameter&... parameter) : Call(&self, T::className, name) {
        (parameter(*this), ...);
    }
    template <class... Parameter>
    XTCall(const char* owner, const char* name, const Parameter&... parameter) : Call(owner, name) {
        (parameter(*this), ...);
    }

    /// The end of a call whose outcome is one code.
    int outcome(int& error, int code) { return status((error = code) == 0); }
};

} // namespace quill
