/*
 * Keeps crosshatch patterns and converts them to and from their core form. A pattern has a name
 * and groups, a group has an angle, a scale and lines, and a line is a row of solid and phantom
 * lengths with an offset. Callers build one from the top down: addGroup hands out a new group,
 * which is then filled through addLine, setAngle and setScale. The public methods report their
 * arguments and result to a Call, and refuse bad input with a warning and a status of 0.
 */
#include <quill/attributes/materials/_VorCrosshatchPattern.h>

#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>

#include <algorithm>
#include <cmath>

using namespace quill;

JournalValue quill::describe(const VorCrosshatchLineSegment& segment) {
    return {.type = "VorCrosshatchLineSegment",
            .hasFields = true,
            .fields = {{"solid", describe(segment.solid)}, {"phantom", describe(segment.phantom)}}};
}

// Returns null with a warning for a name that is empty or contains a comma or semicolon. This is
// the one place here that checks names: the constructor and fromJtCrossHatchPattern take them as
// they come.
VorCrosshatchPattern* _VorCrosshatchPattern::create(const VorString& name) {
    const char* why = name.isEmpty() ? "Invalid name: Name must not be NULL or of length 0.\n"
                      : name.contains(",") || name.contains(";")
                          ? "Invalid name: Name cannot contain ',' or ';'.\n"
                          : nullptr;
    if (!why) return new VorCrosshatchPattern(name);
    post(VorInfo::VorWARN, "VorEntityFactory::createCrosshatchPattern( ).\n", why);
    return nullptr;
}

VorCrosshatchPattern* _VorCrosshatchPattern::fromJtCrossHatchPattern(const Jt::CrossHatchPattern& core) {
    auto* pattern = new VorCrosshatchPattern;
    pattern->_impl->name = core.name;
    for (const auto& coreGroup : core.groups) {
        auto* group = new VorCrosshatchGroup;
        pattern->_impl->groups.emplace_back(group);
        group->_impl->angle = coreGroup.angle;
        group->_impl->scale = coreGroup.scale;
        for (const auto& coreLine : coreGroup.lines) {
            // The reference holds until the next line is added to the group, so the line has to be
            // filled completely within this pass.
            auto& line = group->_impl->lines.emplace_back();
            for (const auto& segment : coreLine.segments)
                line.segments.push_back({segment.solid, segment.phantom});
            line.offset = coreLine.offset;
        }
    }
    return pattern;
}

// Builds a new core pattern on each call and copies the values into it, so later changes to this
// pattern do not reach a result handed out before.
Jt::SharedPtr<Jt::CrossHatchPattern> _VorCrosshatchPattern::toJtCrossHatchPattern() const {
    auto core = Jt::make<Jt::CrossHatchPattern>();
    core->name = name;
    for (const auto& group : groups) {
        auto& coreGroup = core->groups.emplace_back();
        coreGroup.angle = group->impl()->angle;
        coreGroup.scale = group->impl()->scale;
        for (const auto& line : group->impl()->lines) {
            auto& coreLine = coreGroup.lines.emplace_back();
            for (const auto& segment : line.segments)
                coreLine.segments.push_back({segment.solid, segment.phantom});
            coreLine.offset = line.offset;
        }
    }
    return core;
}

// Groups alone are not enough: a pattern whose groups are all empty has no lines, and
// VorMaterial::setPattern refuses it.
bool _VorCrosshatchPattern::hasLines() const {
    return std::any_of(groups.begin(), groups.end(),
                       [](const auto& group) { return !group->impl()->lines.empty(); });
}

// The groups are compared in core form, which means two conversions for a call. Comparing the
// names first avoids them when the names already differ.
bool _VorCrosshatchPattern::isAlike(const _VorCrosshatchPattern& other) const {
    return name == other.name && toJtCrossHatchPattern()->groups == other.toJtCrossHatchPattern()->groups;
}

VorCrosshatchPattern::VorCrosshatchPattern() : _impl(new _VorCrosshatchPattern) {}
VorCrosshatchPattern::VorCrosshatchPattern(const VorString& name) : VorCrosshatchPattern() {
    _impl->name = core(name);
}
VorCrosshatchPattern::VorCrosshatchPattern(const VorCrosshatchPattern& other)
    : VorRefCounted(other), _impl(nullptr) {
    _impl = new _VorCrosshatchPattern;
    _impl->name = other._impl->name;
    // The groups are copied as well and not shared, so that a line added to a group of the copy
    // does not show up in the original.
    for (const auto& group : other._impl->groups) _impl->groups.emplace_back(new VorCrosshatchGroup(*group));
}
VorCrosshatchPattern::~VorCrosshatchPattern() { delete _impl; }

int VorCrosshatchPattern::getName(VorString& name) const {
    Call call(this, className, "getName");
    if (call) call.out("name", name);
    name = toVorString(_impl->name);
    return call.status(1);
}

int VorCrosshatchPattern::numGroups() const {
    Call call(this, className, "numGroups");
    return call.result(int(_impl->groups.size()));
}

int VorCrosshatchPattern::addGroup(VorCrosshatchGroup*& group) {
    Call call(this, className, "addGroup");
    if (call) call.out("group", group);
    // The caller gets the very group that the pattern keeps, still without lines. What is added to
    // it later becomes part of the pattern.
    group = _impl->groups.emplace_back(new VorCrosshatchGroup);
    return call.status(1);
}

int VorCrosshatchPattern::getGroup(int index, VorCrosshatchGroup*& group) const {
    Call call(this, className, "getGroup");
    if (call) call.in("index", index), call.out("group", group);
    // Cleared before the check, so a bad index leaves the caller with null and not with an older
    // group.
    group = nullptr;
    if (index < 0 || index >= int(_impl->groups.size())) {
        post(VorInfo::VorWARN, "VorCrosshatchPattern::getGroup( ).\n", "Supplied Index out of bounds.\n");
        return call.status(0);
    }
    group = _impl->groups[index];
    return call.status(1);
}

VorCrosshatchGroup::VorCrosshatchGroup() : _impl(new _VorCrosshatchGroup) {}
VorCrosshatchGroup::VorCrosshatchGroup(const VorCrosshatchGroup& other)
    : VorRefCounted(other), _impl(new _VorCrosshatchGroup(*other._impl)) {}
VorCrosshatchGroup::~VorCrosshatchGroup() { delete _impl; }

int VorCrosshatchGroup::addLine(int numSegments, VorCrosshatchLineSegment* segments, float offset) {
    Call call(this, className, "addLine");
    if (call) {
        call.in("numSegments", numSegments);
        call.array("segments", numSegments, segments);
        call.in("offset", offset);
    }
    // The two checks are separate so that a call with both mistakes gets both warnings before it
    // is refused. A negative number of segments is refused as well.
    if (numSegments < 1)
        post(VorInfo::VorWARN, "VorCrosshatchGroup::addLine( ).\n", "Number of segments cannot be 0.\n");
    if (!segments) post(VorInfo::VorWARN, "VorCrosshatchGroup::addLine( ).\n", "Segments cannot be NULL.\n");
    if (numSegments < 1 || !segments) return call.status(0);
    _impl->lines.push_back({{segments, segments + numSegments}, offset});
    return call.status(1);
}

int VorCrosshatchGroup::getLine(int index, int& numSegments, VorCrosshatchLineSegment*& segments,
                                float& offset) const {
    Call call(this, className, "getLine");
    if (call) {
        call.in("index", index);
        call.out("numSegments", numSegments);
        call.outArray("segments", &numSegments, &segments);
        call.out("offset", offset);
    }
    // With a bad index the caller is left with no segments, a null pointer and an offset of 0.
    numSegments = 0;
    segments = nullptr;
    offset = 0;
    if (index < 0 || index >= int(_impl->lines.size())) {
        post(VorInfo::VorWARN, "VorCrosshatchGroup::getLine( ).\n",
             "Supplied line index is out of bounds.\n");
        return call.status(0);
    }
    const _VorCrosshatchGroup::Line& line = _impl->lines[index];
    numSegments = int(line.segments.size());
    segments = handOut(line.segments.data(), line.segments.size());
    offset = line.offset;
    return call.status(1);
}

int VorCrosshatchGroup::numLines() const {
    Call call(this, className, "numLines");
    return call.result(int(_impl->lines.size()));
}

int VorCrosshatchGroup::setAngle(float angle) {
    Call call(this, className, "setAngle");
    if (call) call.in("angle", angle);
    if (!std::isfinite(angle)) {
        post(VorInfo::VorWARN, "VorCrosshatchGroup::setAngle( ).\n", "Supplied angle is not a number.\n");
        return call.status(0);
    }
    // Cuts the fraction off towards zero, so 30.7 becomes 30 and -30.7 becomes -30. The warning
    // does not stop the call.
    const float whole = std::trunc(angle);
    if (whole != angle)
        post(VorInfo::VorWARN, "VorCrosshatchGroup::setAngle( ).\n",
             "Supplied angle will be rounded down to nearest whole degree.\n");
    // fmod keeps the sign, so the remainder lies between -360 and 360, and one more turn brings it
    // into -180 to 180. For example 270 becomes -90, -190 becomes 170 and 540 becomes 180. Both
    // ends stay as they are: -180 is not turned into 180.
    float turned = std::fmod(whole, 360.0f);
    if (turned > 180) turned -= 360;
    if (turned < -180) turned += 360;
    _impl->angle = turned;
    return call.status(1);
}

int VorCrosshatchGroup::getAngle(float& angle) const {
    Call call(this, className, "getAngle");
    if (call) call.out("angle", angle);
    angle = _impl->angle;
    return call.status(1);
}

int VorCrosshatchGroup::setScale(float scale) {
    Call call(this, className, "setScale");
    if (call) call.in("scale", scale);
    _impl->scale = scale;
    return call.status(1);
}

int VorCrosshatchGroup::getScale(float& scale) const {
    Call call(this, className, "getScale");
    if (call) call.out("scale", scale);
    scale = _impl->scale;
    return call.status(1);
}
