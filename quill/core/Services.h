#pragma once

#include <quill/core/VorEntityFactory.h>
#include <quill/journal/Journal.h>

// What the library starts with the first init and stops with the last fini.
//
// A service is a pair of functions that its own folder defines. To add one, write them there and put their
// names into the two tables of Lifecycle.cpp, at the places that the order of the lists below gives them. A
// manager's folder also defines the getter of the factory that hands the manager out.
//
// Objects that a host still holds die after the last fini: destructors treat a missing service as empty.

namespace quill {

// In the order of the start
void startStreams();
VorEntityFactory::marbelOption startKernel(VorEntityFactory::marbelOption asked); // answers whether it runs
std::vector<JournalApplication> kernelApplications(); // its parts and their versions, while it runs
void initIDCache();
void registerHeldNodes(); // those that a host kept since the last stop keep their ids
void initTypeRegistry();
void initCleanseString();
void startEnvironment(VorEntityFactory::environmentOption generation);
void initPropertyFilter();
void initLayerManager();
void initGuidManager();
void initCaeManager();
void initReferenceSetManager();
void initMotionManager();
void initGlyphSets();
void initLateLoad(); // for nodes that a host kept since the last stop

// In the order of the stop
void finiGlyphSets();
void finiPropertyFilter();
void finiLayerManager();
void finiGuidManager();
void finiCaeManager();
void finiReferenceSetManager();
void finiMotionManager();
void finiLateLoad();
void finiPMIKeys();
void finiBrepTessellator();
void freeCleanseStrings();
void finiIDCache();
void stopKernel();
void reportLeaks();
void finiTypeRegistry();
void resetEnvironment();
void stopStreams();

/// Whether it was made before the last stop. A node has lost its layers, sets, fonts and results then.
bool isOfEndedRun(const VorEntity& entity);

/// An import or export, whose callbacks may call fini: the library stops once the last one ends.
class RunningCall {
  public:
    RunningCall();
    ~RunningCall();
    RunningCall(const RunningCall&) = delete;
};

} // namespace quill
