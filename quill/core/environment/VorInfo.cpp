/*
 * Routes the library's messages to one stream for each level. Both ways of posting go through
 * streamFor, which holds back filtered levels, finds the level's stream and writes its prefix. The
 * filter and stream methods change the static state that it reads, and startStreams puts the
 * standard streams back.
 */
#include <quill/core/VorInfo.h>

#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/journal/Call.h>

#include <iostream>
#include <utility>

using quill::Call;

std::ostream* VorInfo::_VorError = &std::cerr;
std::ostream* VorInfo::_VorWarn = &std::cout;
std::ostream* VorInfo::_VorMessage = &std::cout;
std::ostream* VorInfo::_VorDebug = &std::cout;
std::ostream* VorInfo::_VorNone = nullptr;
// Set bits are levels held back, so warnings and debug texts stay hidden until removeFilter clears
// their bits.
unsigned VorInfo::_toFilter = VorInfo::VorWARN | VorInfo::VorDEBUG;

namespace {

struct Level {
    VorInfo::Streams level;
    std::ostream** stream;
    const char* prefix;
};
constexpr Level levels[] = {{VorInfo::VorERROR, &VorInfo::_VorError, "ERROR: "},
                            {VorInfo::VorWARN, &VorInfo::_VorWarn, "WARNING: "},
                            {VorInfo::VorMESSAGE, &VorInfo::_VorMessage, ""},
                            {VorInfo::VorDEBUG, &VorInfo::_VorDebug, "DEBUG: "}};

// Compares for equality, so a combination of several levels finds nothing.
const Level* find(VorInfo::Streams level) {
    for (const Level& l : levels)
        if (l.level == level) return &l;
    return nullptr;
}

std::ostream& streamFor(VorInfo::Streams level) {
    static std::ostream& nowhere = *new std::ostream(nullptr); // for objects that die after the last stop
    const Level* l = VorInfo::isFiltered(level) ? nullptr : find(level);
    std::ostream* stream = l ? *l->stream : VorInfo::_VorNone;
    // Reached when a host has set a level's stream to null, or when _VorNone is gone. A stream
    // without a buffer drops what is written to it.
    if (!stream) return nowhere;
    if (l) *stream << l->prefix;
    return *stream;
}

bool accepted(VorInfo::Streams levels) { return levels <= 0x1111; }

} // namespace

void quill::postParts(VorInfo::Streams level, std::initializer_list<MessagePart> parts) {
    try {
        std::ostream& out = streamFor(level);
        for (const MessagePart& part : parts) part.write(out);
    } catch (const std::ios_base::failure&) { // a host's log on a full disk must not end what is going on
    }
}

void quill::startStreams() {
    VorInfo::_VorError = &std::cerr;
    VorInfo::_VorWarn = VorInfo::_VorMessage = VorInfo::_VorDebug = &std::cout;
    VorInfo::_VorNone = new std::ostream(nullptr);
}

// The pointer is null before the stream is deleted, so that later posts fall back to the local one
// in streamFor.
void quill::stopStreams() { delete std::exchange(VorInfo::_VorNone, nullptr); }

// The prefix is already written when the caller gets the stream.
std::ostream& VorInfo::post(Streams level) {
    Call call(className, "post");
    if (call) call.in("streamToUse", level);
    std::ostream& out = streamFor(level);
    call.result(static_cast<void*>(&out));
    return out;
}

int VorInfo::setFilter(Streams levels) {
    Call call(className, "setFilter");
    if (call) call.in("streamsToFilter", levels);
    if (!accepted(levels)) return call.status(0);
    // VorNONE empties the filter, while other levels are added to those already in it.
    _toFilter = levels == VorNONE ? 0 : _toFilter | unsigned(levels);
    return call.status(1);
}

int VorInfo::removeFilter(Streams levels) {
    Call call(className, "removeFilter");
    if (call) call.in("streamsToRemove", levels);
    if (!accepted(levels)) return call.status(0);
    _toFilter &= ~unsigned(levels);
    return call.status(1);
}

int VorInfo::setStream(Streams level, std::ostream* stream) {
    Call call(className, "setStream");
    if (call) {
        call.in("streamToSet", level);
        call.in("theStream", static_cast<void*>(stream));
    }
    const Level* l = find(level);
    // The stream isn't owned here and must live as long as it is set.
    if (l) *l->stream = stream;
    return call.status(l != nullptr);
}

int VorInfo::getStream(Streams level, std::ostream*& stream) {
    Call call(className, "getStream");
    if (call) {
        call.in("streamToGet", level);
        call.out("theStream", stream);
    }
    const Level* l = find(level);
    // For an unknown level the caller's pointer stays as it was.
    if (l) stream = *l->stream;
    return call.status(l != nullptr);
}
