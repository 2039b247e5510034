/*
 * Starts and stops the library as a whole. The first init() runs the start steps in order, further
 * ones only raise a count, and the fini() that matches the first runs the stop steps. When that
 * fini() comes while a RunningCall exists, the stop is only marked as due: the last RunningCall to
 * end carries it out, unless another init() cancels it before. The journal opens after the start
 * steps and closes after the stop steps.
 */
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorRefCounted.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/JtLib.h>

#include <utility>

using quill::Call;
using quill::lineEnd;
using quill::post;

namespace {

int initCalls = 0;        // without their fini yet
int runningCalls = 0;     // that need the library until they end
long lastOfEndedRun = -1; // the youngest entity that a host has kept beyond a stop
// While this is set, initCalls stays at 1, because the fini() that was put off did not lower it.
bool stopIsDue = false;
VorEntityFactory::marbelOption kernel = VorEntityFactory::VorMARBEL_OFF;
VorEntityFactory::environmentOption generation = VorEntityFactory::VorENVIRONMENT_CURRENT;

using Step = void (*)();

// One step a line
// clang-format off
constexpr Step startSteps[] = {
    quill::startStreams,
    JtLib::init,
    [] { kernel = quill::startKernel(kernel); },
    quill::initIDCache,
    quill::registerHeldNodes,
    quill::initTypeRegistry,
    quill::initCleanseString,
    [] { quill::startEnvironment(generation); },
    quill::initPropertyFilter,
    quill::initLayerManager,
    quill::initGuidManager,
    quill::initCaeManager,
    quill::initReferenceSetManager,
    quill::initMotionManager,
    quill::initGlyphSets,
    quill::initLateLoad,
};

// What these clear is never destroyed: a host may still let go of objects, or stop the library, after main().
constexpr Step stopSteps[] = {
    quill::finiGlyphSets,
    quill::finiPropertyFilter,
    quill::finiLayerManager,
    quill::finiGuidManager,
    quill::finiCaeManager,
    quill::finiReferenceSetManager,
    quill::finiMotionManager,
    quill::finiLateLoad,
    quill::finiPMIKeys,
    quill::finiBrepTessellator,
    quill::freeCleanseStrings,
    quill::finiIDCache,
    quill::stopKernel,
    quill::reportLeaks,
    quill::finiTypeRegistry,
    quill::resetEnvironment,
    quill::stopStreams,
    JtLib::fini,
};
// clang-format on

void writeInit(Call& call, VorEntityFactory::marbelOption xtOption,
               VorEntityFactory::environmentOption envOption, const char* journalFile) {
    if (!call) return;
    call.in("xtOption", xtOption ? VorEntityFactory::VorMARBEL_ON : VorEntityFactory::VorMARBEL_OFF);
    call.in("envOption", envOption);
    call.in("journalFile", journalFile);
}

void stop() {
    initCalls = 0;
    // The order counts: reportLeaks, for one, tests an environment option and posts, so it has to
    // come before resetEnvironment and stopStreams.
    for (Step step : stopSteps) step();
    // Asked only after the steps, so that entities which they release don't count as kept.
    const VorEntity* const kept = VorEntity::tailAllocation();
    lastOfEndedRun = kept ? kept->allocIndex() : -1;
}

} // namespace

// If the youngest kept entity has index 41, those up to 41 belong to an ended run and 42 does not.
// This relies on indexes that go on rising from run to run.
bool quill::isOfEndedRun(const VorEntity& entity) { return entity.allocIndex() <= lastOfEndedRun; }

quill::RunningCall::RunningCall() { ++runningCalls; }
quill::RunningCall::~RunningCall() {
    // The flag is taken only when the count reaches 0: of two running calls, the first to end
    // leaves it set for the second.
    if (--runningCalls > 0 || !std::exchange(stopIsDue, false)) return;
    stop();
    if (journalOn) journalClose();
}

void VorEntityFactory::init(marbelOption xtOption, environmentOption envOption, const char* journalFile) {
    // A due stop is cancelled without counting: initCalls is still 1 from the fini() that was put
    // off, so one more fini() is enough. The start steps run only when the count goes from 0 to 1.
    if (!std::exchange(stopIsDue, false) && ++initCalls == 1) {
        // Both options must be stored before the steps run, since the steps for kernel and
        // environment read them.
        kernel = xtOption;
        generation = envOption;
        for (Step step : startSteps) step();
        if (!journalFile) return;
        quill::journalOpen(journalFile, quill::kernelApplications());
        Call call(className, "init"); // begins only now that there is a journal
        writeInit(call, xtOption, envOption, journalFile);
        if (call) quill::journalWriteEnvironment();
        return;
    }
    // The library runs already, so the options and the journal file given here are recorded but
    // change nothing.
    Call call(className, "init");
    writeInit(call, xtOption, envOption, journalFile);
}

void VorEntityFactory::fini() {
    // A fini() without an init() before it is ignored and leaves no journal entry.
    if (initCalls == 0) return;
    {
        // Lives in an inner block so that it ends before the journal is closed below.
        Call call(className, "fini");
        if (initCalls > 1) {
            --initCalls;
            return;
        }
        if (runningCalls) {
            stopIsDue = true;
            post(VorInfo::VorWARN, "VorEntityFactory::fini()\n",
                 "An import or export runs. The library stops when that ends.\n");
            return;
        }
        stop();
    }
    if (quill::journalOn) quill::journalClose();
}

int VorEntityFactory::initCount() {
    Call call(className, "initCount");
    return call.result(initCalls);
}

VorEntityFactory::marbelOption VorEntityFactory::getXTOption() {
    Call call(className, "getXTOption");
    // This is what startKernel() returned at the start, not necessarily what init() was asked for.
    return call.result(kernel);
}

void quill::reportLeaks() {
    if (!VorEnvironment::testOption(VorEnvironment::VorENTITY_LEAK_REPORT_ENABLED, 1)) return;
    post(VorInfo::VorMESSAGE, "Leaked Quill Entities", lineEnd, "Pointer,Type,Alloc Index,Ref Count",
         lineEnd);
    for (const VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation()) {
        post(VorInfo::VorMESSAGE, static_cast<const void*>(entity), ",", entity->typeIDName(), ",",
             entity->allocIndex());
        // Entities without a reference count leave the fourth column out.
        if (entity->isRefCounted())
            post(VorInfo::VorMESSAGE, ",", static_cast<const VorRefCounted*>(entity)->refCount());
        post(VorInfo::VorMESSAGE, lineEnd);
    }
}
