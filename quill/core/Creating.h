#pragma once

#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/journal/Call.h>

// How a creator of the factory is written, in the folder of the class that it makes. Most make and return:
//
//     VorFace* VorEntityFactory::createFace(int cadIdTag) {
//         Call call(className, "createFace");
//         if (call) call.in("cadIdTag", cadIdTag);
//         return created<VorFace>(call, new _VorFace(cadIdTag));
//     }
//
// One that looks at its arguments first refuses bad ones:
//
//     if (degree > 15)
//         return refused<VorUVCurve>(call, VorInfo::VorWARN, "VorEntityFactory::createUVCurve()", lineEnd,
//         "...");
//
// One that looks at the new object gives the test, and what to post when it fails; the object is gone then:
//
//     return created<VorImageStamp>(
//         call, new _VorImageStamp, [&](_VorImageStamp& stamp) { return stamp.init(name, place); },
//         VorInfo::VorWARN, "VorEntityFactory::createImageStamp()", lineEnd, "...");

namespace quill {

template <class T> T* created(Call& call, T* made) { return call.result(made); }

template <class T, class... Text> T* refused(Call& call, VorInfo::Streams level, const Text&... why) {
    post(level, why...);
    return call.result<T*>(nullptr);
}

template <class T, class Made, class Test, class... Text>
T* created(Call& call, Made* made, Test&& good, VorInfo::Streams level = VorInfo::VorNONE,
           const Text&... why) {
    VorEntityPtr<Made> guard = made; // destroys it also when the test raises
    if (good(*made)) return call.result<T*>(guard.handOut());
    if constexpr (sizeof...(why) > 0) post(level, why...);
    return call.result<T*>(nullptr);
}

} // namespace quill
