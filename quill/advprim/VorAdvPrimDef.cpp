/*
 * Holds the work the definitions share: journaling calls, checking and storing their input, and
 * answering them. The numbers of a kind lie in one flat array, _values, and the table _kind.fields
 * says how to walk it, so the table, the inputs of init() and the outputs of getInternals() must
 * keep one order. set() checks before it stores, while init() stores first and leaves the verdict
 * to isValidPrimData(). Loops and the profile are kept apart from the numbers and enter through
 * addChild() and setProfile().
 */
#include <quill/advprim/_VorAdvPrimDef.h>

#include <quill/advprim/VorAdvPrimAreaBaseDef.h>
#include <quill/advprim/VorAdvPrimProfileBaseDef.h>
#include <quill/advprim/_VorAdvPrimCurveList.h>
#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/journal/Call.h>

#include <algorithm>

using namespace quill;

namespace {

// Unused name slots are null and don't count. A setter of two scalars gives 1 * 2 = 2, one vector
// 3 * 1 = 3.
int numbersIn(const DefField& field) {
    return field.width * int(std::ranges::count_if(field.names, [](const char* name) { return name; }));
}

// With a width of 1 the pointer is read here, so it must not be null; a wider value is passed on
// as a pointer.
void journalInput(Call& call, const char* name, int width, const double* numbers) {
    if (width == 1)
        call.in(name, *numbers);
    else
        call.array(name, width, numbers);
}

} // namespace

// Values

_VorAdvPrimDef* _VorAdvPrimDef::cast(const VorEntity* entity) {
    // The cast is sound only because findDefKind() knows the type ID; null, or an entity of
    // another type, gives null.
    return entity && findDefKind(entity->typeID()) ? &of(*static_cast<const VorAdvPrimDef*>(entity))
                                                   : nullptr;
}

// Visits the frame, then the values in table order; std::exchange hands over the present position
// and steps past it. Def may be const, and then the visitor gets const pointers.
template <class Def, class Visit> void _VorAdvPrimDef::forEachParameter(Def& def, Visit&& visit) {
    visit("origin", 3, def._frame.origin.data());
    visit("xAxis", 3, def._frame.xAxis.data());
    visit("zAxis", 3, def._frame.zAxis.data());
    auto* numbers = def._values.data();
    for (const DefField& field : def._kind.fields)
        for (const char* name : field.names)
            if (name) visit(name, field.width, std::exchange(numbers, numbers + field.width));
}

// values needs an entry, null or not, for each parameter visited, since next isn't compared with
// an end.
void _VorAdvPrimDef::init(Call& call, Inputs values, int capped) {
    bool complete = true;
    forEachParameter(*this, [&, next = values.begin()](const char* name, int width, double* own) mutable {
        const double* given = *next++;
        if (call) journalInput(call, name, width, given);
        if (given) std::copy_n(given, width, own);
        complete = complete && given;
    });
    if (call && _kind.caps != DefKind::never) call.in("capped", capped);
    storeCapped(capped);
    // A zero z axis spans no plane, so one null input is enough for isValidPrimData() to reject
    // the frame.
    if (!complete) _frame.zAxis = {};
    orthonormalizeFrame(_frame);
}

int _VorAdvPrimDef::isValidPrimData() const {
    const bool isNull = _kind.coreKind == Jt::PrimKind::null;
    // The frame doesn't count for a null primitive, but its fields are still checked below.
    bool valid = isNull || isValidFrame(_frame);
    const double* numbers = _values.data();
    for (const DefField& field : _kind.fields) {
        valid = valid && field.accepts(numbers);
        numbers += numbersIn(field);
    }
    if (!valid)
        post(VorInfo::VorWARN, " _", _kind.className, "::isValidPrimData()\n", isNull ? " " : "",
             " Invalid parameters for primitive creation.\n");
    return valid;
}

// setter must be in this kind's table, as the search has no end test. The offset sums the fields
// passed over: for a pipe, setHeight skips two radii and starts at _values[2].
int _VorAdvPrimDef::set(const char* setter, Inputs values) {
    Call call(&_self, _kind.className, setter);
    const DefField* field = _kind.fields.data();
    double* own = _values.data();
    for (; field->setter != setter; ++field) own += numbersIn(*field);

    double numbers[3] = {};
    // Gathered in a local buffer, so a refusal leaves _values as it was. Offset i suits up to
    // three scalars or a single vector, which is all the buffer holds.
    for (std::size_t i = 0; const double* given : values) {
        if (call) journalInput(call, field->names[i], field->width, given);
        // Tested after journaling, so a refused null is recorded too.
        if (!given) return call.status(0);
        std::copy_n(given, field->width, numbers + i++);
    }
    if (!field->accepts(numbers)) return call.status(0);
    std::copy_n(numbers, numbersIn(*field), own);
    return call.status(1);
}

// No value is refused, so the answer is 1 whatever is passed.
int _VorAdvPrimDef::setIsCapped(int capped) {
    Call call(&_self, _kind.className, "setIsCapped");
    if (call) call.in("capped", capped);
    storeCapped(capped);
    return call.status(1);
}

int _VorAdvPrimDef::getInternals(Outputs values, const OtherOutputs& others) const {
    Call call(&_self, _kind.className, "getInternals");
    // Clears the output before the journal gets it, since the caller's variable may be
    // uninitialised, and writes the answer afterwards.
    const auto give = [&]<class T>(const char* name, T* out, T value) {
        *out = {};
        if (call) call.out(name, *out);
        *out = value;
    };
    forEachParameter(*this,
                     [&, next = values.begin()](const char* name, int width, const double* own) mutable {
                         double* out = *next++;
                         if (width == 1) return give(name, out, *own);
                         if (call) call.outArray(name, width, out);
                         if (out) std::copy_n(own, width, out);
                     });
    if (others.capped) give("capped", others.capped, _capped);
    if (others.profile) give("profile", others.profile, _profile.get());
    if (others.loopList) {
        // Built anew for each call that asks, so changing the list leaves _loops alone.
        VorEntityPtr<VorEntityList> list = new _VorEntityList;
        for (VorAdvPrimLoop* loop : _loops) list->append(loop);
        give("loopList", others.loopList, list.handOut());
    }
    return call.status(1);
}

// Placement

int VorAdvPrimDef::setOrigin(const double origin[3]) {
    Call call(this, className, "setOrigin");
    if (call) call.array("origin", 3, origin);
    if (origin) part()->_frame.origin = JtVec3d::from(origin);
    return call.status(origin != nullptr);
}

int VorAdvPrimDef::setAxes(const double xAxis[3], const double zAxis[3]) {
    Call call(this, className, "setAxes");
    if (call) {
        call.array("xAxis", 3, xAxis);
        call.array("zAxis", 3, zAxis);
    }
    if (!xAxis || !zAxis) return call.status(0);
    // Works on a copy that keeps the present origin, so refused axes leave _frame unchanged. x
    // (1,0,1) with z (0,0,2) becomes x (1,0,0) with z (0,0,1).
    Jt::PrimFrame frame{JtVec3d::from(xAxis), JtVec3d::from(zAxis), part()->_frame.origin};
    orthonormalizeFrame(frame);
    if (!isValidFrame(frame)) return call.status(0);
    part()->_frame = frame;
    return call.status(1);
}

// Loops and profiles

int VorAdvPrimAreaBaseDef::addChild(VorAdvPrimLoop* loop) {
    Call call(this, className, "addChild");
    if (call) call.in("loop", loop);
    auto& loops = _VorAdvPrimDef::of(*this)._loops;
    if (!loop) {
        post(VorInfo::VorWARN, "VorAdvPrimAreaBaseDef::addChild(VorAdvPrimLoop* loop)\n",
             "NULL loop detected.  Skipping...\n");
        return call.status(0);
    }
    // Boundary and holes must both be closed. The first loop added is the boundary and later ones
    // are holes, which is how the message is chosen.
    if (!_VorAdvPrimCurveList::of(*loop).isClosedEnded()) {
        post(VorInfo::VorERROR,
             loops.empty()
                 ? "Invalid boundary loop : Curves are not connected head-to-tail to form close loop."
                 : "Invalid hole loop : Curves are not connected head-to-tail to form close loop.",
             lineEnd);
        return call.status(0);
    }
    loops.emplace_back(loop);
    return call.status(1);
}

int VorAdvPrimAreaBaseDef::getChild(VorAdvPrimLoop*& loop, int index) const {
    Call call(this, className, "getChild");
    if (call) call.out("loop", loop);
    const auto& loops = _VorAdvPrimDef::of(*this)._loops;
    // A negative index becomes a huge unsigned number, so one comparison guards both ends: -1
    // gives a null loop and the answer 0.
    loop = std::size_t(index) < loops.size() ? loops[std::size_t(index)].get() : nullptr;
    return call.status(loop != nullptr);
}

int VorAdvPrimAreaBaseDef::deleteChild(int index) {
    Call call(this, className, "deleteChild");
    if (call) call.in("index", index);
    auto& loops = _VorAdvPrimDef::of(*this)._loops;
    if (std::size_t(index) >= loops.size()) return call.status(0);
    // Later loops move down by one; deleting index 0 turns the first hole into the boundary.
    loops.erase(loops.begin() + index);
    return call.status(1);
}

int VorAdvPrimAreaBaseDef::numChildren() const {
    Call call(this, className, "numChildren");
    // Answers the count instead of a status, so 0 means no loops, not failure.
    return call.result(int(_VorAdvPrimDef::of(*this)._loops.size()));
}

int VorAdvPrimProfileBaseDef::setProfile(VorAdvPrimProfile* profile) {
    Call call(this, className, "setProfile");
    if (call) call.in("profile", profile);
    if (!profile) {
        post(VorInfo::VorWARN, "VorAdvPrimProfileBaseDef::setProfile(VorAdvPrimProfile* profile)\n",
             "NULL profile detected.  Skipping...\n");
        return call.status(0);
    }
    // The reverse of the test in addChild(): a profile has to be open. On refusal the former
    // profile stays.
    if (_VorAdvPrimCurveList::of(*profile).isClosedEnded()) {
        post(VorInfo::VorERROR, "Invalid profile : Curves are not connected head-to-tail.", lineEnd);
        return call.status(0);
    }
    _VorAdvPrimDef::of(*this)._profile = profile;
    return call.status(1);
}
