/*
 * Writes validation versions, counts and centroids to the CAD property store of a node and reads
 * them back. The public methods translate a type into a property id, with separate translations
 * for units and assemblies, and the counts then share addCount and getCount. setValidationVersion
 * has to come first, because counts and centroids are refused while the store has no major
 * version. Writers make the store when it is needed; getters take it as they find it and warn when
 * the value is not there.
 */
#include <quill/core/Message.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::post;
using Store = _VorCADPropertyStore;

// Counts and points by which a receiver checks that nothing was lost. They are kept whether or not the
// interface of the CAD properties is switched on, and mean something only beside a version.

namespace {

// Reading comes before the store is fetched, so a version that arrives with the unread content
// counts too. Only the presence of the major number matters here; its value is dropped.
bool hasVersion(_VorUnitHierarchy& units) {
    quill::readUnread(&units.unitNode());
    unsigned major = 0;
    const Store* store = units.cadPropertyStore();
    return store && store->getCount(Store::versionMajor, major);
}

Store& storeOf(_VorUnitHierarchy& units) {
    // Must stay ahead of the dereference below, since a node may have no store until then.
    units.ensureCADPropertyStore(false);
    return *units.cadPropertyStore();
}

// The caller passes in known whether the type had an id. It is tested last, so a negative count or
// an absent version is reported as an error first, while an unknown type gets only a debug
// message. All three return 0.
int addCount(_VorUnitHierarchy& units, bool known, unsigned id, int count) {
    const char* const heading = "VorUnitHierarchy::addValidationCount( )\n";
    if (count < 0) {
        post(VorInfo::VorERROR, heading, "Count is expected to be 0 or higher.\n");
        return 0;
    }
    if (!hasVersion(units)) {
        post(VorInfo::VorERROR, heading, "Unable to add Count as ValidationVersion has not be set.\n");
        return 0;
    }
    // Negative counts were turned away above, so the cast keeps the value. A count of 0 is stored
    // like any other.
    if (known) return storeOf(units).setCount(id, unsigned(count));
    post(VorInfo::VorDEBUG, heading, "Unable to add validation count.\n");
    return 0;
}

int getCount(const _VorUnitHierarchy& units, bool known, unsigned id, int& count) {
    unsigned stored = 0;
    const Store* store = units.cadPropertyStore();
    // The order matters: the store may be null, and id means something only when known is true.
    const bool found = store && known && store->getCount(id, stored);
    // Written even when nothing was found. Without a store or an id the count is 0, so only the
    // return value tells that from a stored 0.
    count = int(stored);
    if (!found)
        post(VorInfo::VorWARN, "VorUnitHierarchy::getValidationCount( )\n",
             "Count has not been set for supplied Type.\n");
    return found;
}

} // namespace

int VorUnitHierarchy::setValidationVersion(int major, int minor) {
    Call call(this, className, "setValidationVersion");
    if (call) {
        call.in("major", major);
        call.in("minor", minor);
    }
    const char* const heading = "VorUnitHierarchy::setValidationVersion( )\n";
    // The lowest version accepted is 1.0; 0.5 fails here and 1.-1 at the next check.
    if (major < 1) {
        post(VorInfo::VorERROR, heading, "Major is expected to be 1 or higher.\n");
        return call.status(0);
    }
    if (minor < 0) {
        post(VorInfo::VorERROR, heading, "Minor is expected to be 0 or higher.\n");
        return call.status(0);
    }
    // Reading comes first, and its failure skips the write, so the store is neither made nor
    // changed and the status is 0.
    return call.status(quill::readUnread(this) && storeOf(_units).setValidationVersion(major, minor));
}

int VorUnitHierarchy::getValidationVersion(int& major, int& minor) const {
    Call call(this, className, "getValidationVersion");
    if (call) {
        call.out("major", major);
        call.out("minor", minor);
    }
    // Cleared before the store is asked, so that a node without a store yields 0 and 0 with the
    // status 0.
    major = minor = 0;
    const Store* store = _units.cadPropertyStore();
    if (store && store->getValidationVersion(major, minor)) return call.status(1);
    post(VorInfo::VorWARN, "VorUnitHierarchy::getValidationVersion( )\n",
         "Unable to getValidationVersion.\n");
    return call.status(0);
}

int VorUnitHierarchy::getValidationVersion(int& version) const {
    Call call(this, className, "getValidationVersion");
    if (call) call.out("version", version);
    int minor = 0;
    // Goes through the overload with two numbers and drops the minor one, so the warning for an
    // absent version comes from there.
    return call.status(getValidationVersion(version, minor));
}

int VorUnitHierarchy::addValidationCount(VorValidationCountType type, int count) {
    Call call(this, className, "addValidationCount");
    if (call) {
        call.in("type", type);
        call.in("count", count);
    }
    unsigned id = 0;
    // An unknown type is not refused here; the flag goes on to addCount, which decides the order
    // of the messages.
    const bool known = quill::unitHierarchyCountPropertyId(type, id);
    return call.status(addCount(_units, known, id, count));
}

int VorUnitHierarchy::getValidationCount(VorValidationCountType type, int& count) const {
    Call call(this, className, "getValidationCount");
    if (call) {
        call.in("type", type);
        call.out("count", count);
    }
    unsigned id = 0;
    const bool known = quill::unitHierarchyCountPropertyId(type, id);
    return call.status(getCount(_units, known, id, count));
}

// Takes the same course as the count of a unit but translates the type with the assembly's own
// function, so the types accepted are those that function knows.
int VorAssembly::addValidationCount(VorValidationCountType type, int count) {
    Call call(this, className, "addValidationCount");
    if (call) {
        call.in("type", type);
        call.in("count", count);
    }
    unsigned id = 0;
    const bool known = quill::assemblyCountPropertyId(type, id);
    return call.status(addCount(_units, known, id, count));
}

int VorAssembly::getValidationCount(VorValidationCountType type, int& count) const {
    Call call(this, className, "getValidationCount");
    if (call) {
        call.in("type", type);
        call.out("count", count);
    }
    unsigned id = 0;
    const bool known = quill::assemblyCountPropertyId(type, id);
    return call.status(getCount(_units, known, id, count));
}

int VorAssembly::addValidationCentroid(VorValidationCentroidType type, double x, double y, double z) {
    Call call(this, className, "addValidationCentroid");
    if (call) {
        call.in("type", type);
        call.in("x", x);
        call.in("y", y);
        call.in("z", z);
    }
    const char* const heading = "VorUnitHierarchy::addValidationCentroid( )\n";
    // Asked before the type is translated: without a version even an unknown type gets this error
    // and not the debug message below.
    if (!hasVersion(_units)) {
        post(VorInfo::VorERROR, heading, "Unable to add cemtroid as ValidationVersion has not be set.\n");
        return call.status(0);
    }
    unsigned id = 0;
    // The id is filled in by the condition and used only when that holds. The status is what
    // setPoint returns, so a refusal by the store reaches the caller.
    if (quill::assemblyCentroidPropertyId(type, id))
        return call.status(storeOf(_units).setPoint(id, x, y, z));
    post(VorInfo::VorDEBUG, heading, "Unable to add validation centroid.\n");
    return call.status(0);
}

int VorAssembly::getValidationCentroid(VorValidationCentroidType type, double& x, double& y,
                                       double& z) const {
    Call call(this, className, "getValidationCentroid");
    if (call) {
        call.in("type", type);
        call.out("x", x);
        call.out("y", y);
        call.out("z", z);
    }
    x = y = z = 0.0;
    unsigned id = 0;
    const Store* store = _units.cadPropertyStore();
    // Evaluated from left to right: the store must exist, then the type must yield an id, and only
    // then is the point fetched with it. If either of the first two fails, the coordinates stay at
    // 0.0.
    if (store && quill::assemblyCentroidPropertyId(type, id) && store->getPoint(id, x, y, z))
        return call.status(1);
    post(VorInfo::VorWARN, "VorUnitHierarchy::getValidationCentroid( )\n",
         "Centroid has not been set for supplied Type.\n");
    return call.status(0);
}
