/*
 * Gets, sets and unsets the camera values, which are stored as plain numbers. A Field ties a
 * record member to its words for messages and the journal, and three templates do the work for a
 * Field of one number or of a float array. The macros then turn each line of the table near the
 * end into a Field and its public methods.
 */
#include <quill/core/Fitting.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>

#include <array>
#include <span>
#include <utility>

// The camera is no set of keys but fields of the view's record.

using namespace quill;
using View = VorPMIModelView;
using ViewRecord = Jt::PMIAttrModelView;

namespace {

// journal needs a name for each value the methods pass, in the same order; names left out are
// null.
template <class Stored> struct Field {
    Stored ViewRecord::* member;
    const char* subject;
    std::array<const char*, 4> journal;
};

template <class T> std::span<T> numbersOf(T& number) { return {&number, 1}; }
// Overload resolution prefers this one for float arrays, as it is the more specialised. A lone
// number becomes a span of length one, so get and set walk both kinds alike.
template <std::size_t n> std::span<float> numbersOf(std::array<float, n>& numbers) { return numbers; }

int fail(Call& call, VorInfo::Streams level, const char* method, const char* verb, const char* subject) {
    post(level, "VorPMIModelView::", method, "( )\n", "Failed to ", verb, " ", subject, "\n");
    return call.status(0);
}

template <class Stored, class... T>
int get(const View& view, const char* method, const Field<Stored>& field, T&... values) {
    Call call(&view, VorPMIModelView::className, method);
    // The comma fold runs from left to right, so the first value takes journal[0], the second
    // journal[1] and so on.
    if (std::size_t i = 0; call) (call.out(field.journal[i++], values), ...);
    // Returns before the assignment, so a view without an implementation assigns nothing to the
    // caller's values.
    if (!view.getImpl()) return fail(call, VorInfo::VorWARN, method, "get", field.subject);
    // The iterator points into the record and so outlives the temporary span. Nothing checks the
    // length: callers must pass as many values as the field stores.
    auto stored = numbersOf(view.getImpl()->record.*field.member).begin();
    ((values = *stored++), ...);
    return call.status(1);
}

template <class Stored, class... T>
int set(View& view, const char* method, const Field<Stored>& field, T... values) {
    Call call(&view, VorPMIModelView::className, method);
    if (std::size_t i = 0; call) (call.in(field.journal[i++], values), ...);
    using Number = typename decltype(numbersOf(std::declval<Stored&>()))::value_type;
    // All values are tested before one is written, so a point is stored whole or not at all: if y
    // doesn't fit, x and z keep their old values too.
    if (!view.getImpl() || !(fits<Number>(values) && ...))
        return fail(call, VorInfo::VorERROR, method, "set", field.subject);
    // Arrays hold floats, so a double loses digits here: 0.1 reads back as about 0.100000001.
    auto stored = numbersOf(view.getImpl()->record.*field.member).begin();
    ((*stored++ = Number(values)), ...);
    return call.status(1);
}

template <class Stored> int unset(View& view, const char* method, const Field<Stored>& field) {
    Call call(&view, VorPMIModelView::className, method);
    if (!view.getImpl()) return fail(call, VorInfo::VorERROR, method, "unset", field.subject);
    // Leaves zeros and no mark of being unset, so a later get succeeds and gives 0.
    view.getImpl()->record.*field.member = {};
    return call.status(1);
}

} // namespace

// Commas inside braces split macro arguments, so the name list has to arrive through __VA_ARGS__,
// which puts it together again.
#define FIELD(Stem, member, ...)                                                                             \
    static constexpr Field<decltype(ViewRecord::member)> field##Stem{&ViewRecord::member, __VA_ARGS__};

// The member comes first in the variadic part and becomes FIELD's second argument. Stem BClip
// gives fieldBClip, getBClip, setBClip and unsetBClip.
#define CAMERA_NUMBER(Stem, T, ...)                                                                          \
    FIELD(Stem, __VA_ARGS__)                                                                                 \
    int VorPMIModelView::get##Stem(T& value) const { return get(*this, "get" #Stem, field##Stem, value); }   \
    int VorPMIModelView::set##Stem(T value) { return set(*this, "set" #Stem, field##Stem, value); }          \
    int VorPMIModelView::unset##Stem() { return unset(*this, "unset" #Stem, field##Stem); }

// Only for members of three floats, since x, y and z go into consecutive slots.
#define CAMERA_POINT(Stem, ...)                                                                              \
    FIELD(Stem, __VA_ARGS__)                                                                                 \
    int VorPMIModelView::get##Stem(double& x, double& y, double& z) const {                                  \
        return get(*this, "get" #Stem, field##Stem, x, y, z);                                                \
    }                                                                                                        \
    int VorPMIModelView::set##Stem(double x, double y, double z) {                                           \
        return set(*this, "set" #Stem, field##Stem, x, y, z);                                                \
    }                                                                                                        \
    int VorPMIModelView::unset##Stem() { return unset(*this, "unset" #Stem, field##Stem); }

// After the stem, and the type for a number, come the record member, the words for messages and
// the journal names. A failing getBActive posts "Failed to get bActive", and its value is
// journalled as ba.
CAMERA_NUMBER(BActive, int, activeFlag, "bActive", {"ba"})
CAMERA_NUMBER(BClip, int, clipFlag, "bClip", {"bc"})
CAMERA_NUMBER(ClipThickness, double, clipThickness, "clip thickness", {"ct"})
CAMERA_NUMBER(ViewportDiameter, double, viewportDiameter, "viewport diameter", {"diameter"})
CAMERA_POINT(EyePosition, eyePosition, "eyePosition", {"d1", "d2", "d3"})
CAMERA_POINT(TargetPoint, targetPoint, "target point", {"x", "y", "z"})
CAMERA_POINT(ViewAngle, viewAngle, "view angle", {"d1", "d2", "d3"})
FIELD(EyeDirection, eyeDirection, "eyeDirection", {"d1", "d2", "d3", "d4"})
FIELD(ViewId, viewId, "viewId", {"viewId"})

int VorPMIModelView::getEyeDirection(double& x, double& y, double& z, double& angle) const {
    // Four values suit neither macro, so these methods are written out. The angle takes the last
    // slot and is journalled as d4.
    return get(*this, "getEyeDirection", fieldEyeDirection, x, y, z, angle);
}

int VorPMIModelView::setEyeDirection(double x, double y, double z, double angle) {
    return set(*this, "setEyeDirection", fieldEyeDirection, x, y, z, angle);
}

int VorPMIModelView::unsetEyeDirection() { return unset(*this, "unsetEyeDirection", fieldEyeDirection); }

// CAMERA_NUMBER would define an unset as well, so this field has its two methods written out.
int VorPMIModelView::getViewId(int& viewId) const { return get(*this, "getViewId", fieldViewId, viewId); }
int VorPMIModelView::setViewId(int viewId) { return set(*this, "setViewId", fieldViewId, viewId); }
