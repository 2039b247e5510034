#pragma once

#include <quill/core/VorUnits.h>
#include <quill/marbel/Kernel.h>
#include <quill/marbel/Store.h>
#include <quill/xt/attributes/KernelAttributes.h>

#include <optional>

class VorString;
class VorXTEntity;

// What all XT objects share: the store in which their entities lie, the ties between store tags, kernel tags
// and objects, and the units. It lasts from the first init with VorMARBEL_ON to the last fini.

namespace quill {

/// The toolkit's own values of `error`.
enum XTError : int {
    xtNoSession = 1000,
    xtBadArgument = 1001,
    xtBadIndex = 1002,
    xtNoDefinition = 1003,
    xtNegativeId = 1004,
    xtNegativePrecision = 1006,
    xtWrongClass = 1007,
    xtBadUnits = 1008,
};

int _initXTSession(int& error); ///< needs a running kernel; leaves nothing behind when it fails
int _finiXTSession(int& error); ///< goes on to the end, and reports the first error
bool isXTInitialised();
int getXTSession(int& session, int& error);
int getXTStore(int& store, int& error);
int getXTPartitionMark(int& mark, int& error);

// False, and the text untouched, without a session.
bool getMarbelKernelVersionString(VorString& out);
bool getMenderVersionString(VorString& out);
bool getLoomVersionString(VorString& out);

// Tags; 0 and null stand for none. A kernel entity of an earlier preparation still leads to its store entity.
int storeTagToKernelTag(int storeTag);
int kernelTagToStoreTag(int kernelTag);
void recordXTTagPair(int storeTag, int kernelTag);
VorXTEntity* findByKernelTag(int kernelTag);
bool isKernelEntityOfClass(int kernelTag, int cls); ///< MB_class

// Units

/// Those that a call names, or none for the form that works in the session's.
using XTUnits = std::optional<VorUnits>;
inline constexpr XTUnits sessionUnits;
VorUnits resolved(XTUnits units);
void setXTSessionUnits(VorUnits units);

/// Metres a unit. What is no unit gives a warning, the scale 1, xtBadUnits and 0.
int getUnitsScaleFactor(VorUnits units, double& scale, int& error);
/// The same for a call that goes on in metres, and says so under its own name. Only a failure touches
/// `error`.
double xtScale(XTUnits units, const char* owner, const char* method, int& error);
inline constexpr char assumingMeters[] =
    "Unable to determine XT scale value. Assuming 'meters' (scale = '1.0')...\n";

int findXTAttribDefTag(const char* name); ///< a definition as the store knows it; 0 for none

// Edit tracking: whether XT data changed between an import that loaded STT data and the next export.

void setXTSTTLoaded(bool loaded);
bool isXTSTTLoaded();
bool hasXTEditMark();
void setXTMonikersEdited(bool edited);
void noteXTEdit();              ///< one that the kernel doesn't see: a part has other bodies than before
void noteXTEditsBeforeImport(); ///< before an import adds bodies, which would look like edits themselves
bool startXTEditTracking();     ///< after it; true when a mark was set
void finishXTEditTracking();    ///< at the start of an export; uses the mark up
void assumeXTDataChanged();     ///< for an export that leaves the mark alone
bool isXTDataChanged();
void resetXTEditTracking();

} // namespace quill
