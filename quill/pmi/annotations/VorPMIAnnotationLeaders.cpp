/*
 * Stores and reads what belongs to a single leader of an annotation: its u/v place on a surface,
 * its jog points, and the one or two references it ends on. Each call builds an Access with the
 * leader's index, plus a jog index where one is needed, and the row's `in` list puts the key
 * inside that leader's item. Places and references are split over suffixed keys. Whether the
 * second reference key exists decides which getReference form can answer, so the setters have to
 * keep that key in step.
 */
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/pmi/VorPMIAnnotation.h>
#include <quill/pmi/accessors/Rows.h>
#include <quill/pmi/store/Association.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIAnnotationLeaders.inc>

// The place on a surface

ROW(VorPMIAnnotation, LeaderuvParm, .key = "uvParm", .in = &leaders)

int VorPMIAnnotation::getLeaderuvParm(int index, double& u, double& v) const {
    Access access = ACCESS(get, VorPMIAnnotation, LeaderuvParm, index);
    if (access.call) {
        access.call.out("u", u);
        access.call.out("v", v);
    }
    if (!access.open()) return access.status(0);
    // A failed read is reported on the spot and the other one is still tried, so a leader with
    // neither key gives two reports. Both values are needed for success.
    const bool hasU = access.table().getKeyValue(access.key(".U"), u) || access.sayFailure();
    const bool hasV = access.table().getKeyValue(access.key(".V"), v) || access.sayFailure();
    return access.status(hasU && hasV);
}

int VorPMIAnnotation::setLeaderuvParm(int index, double u, double v, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIAnnotation, LeaderuvParm, index);
    if (Call& call = access.call) {
        call.in("u", u);
        call.in("v", v);
        call.in("visibility", visibility);
    }
    // The chain runs in order: ".V" is written only once the annotation is open and ".U" has been
    // accepted.
    return access.status(access.open() && access.table().setKeyValue(access.key(".U"), u, visibility) &&
                         access.table().setKeyValue(access.key(".V"), v, visibility));
}

int VorPMIAnnotation::unsetLeaderuvParm(int index) {
    return ACCESS(unset, VorPMIAnnotation, LeaderuvParm, index).unsetParts({".U", ".V"});
}

// Jogs

static constexpr ItemList jogged = {.key = "Leader", .journal = "leaderIndex", .bounds = leaders.bounds};

// Jogs form a list inside the leader's item, so reaching one takes two indices, the leader's
// first. `jogged` keeps the bounds message of `leaders` but names the outer index leaderIndex in
// the journal.
ROW(VorPMIAnnotation, LeaderJog, .key = "Jog", .in = &jogged, .journal = xyz, .journals = {.num = "numJogs"},
    .journalIndex = "jogIndex", .tails = every(dotted),
    .fails = {.get = "{head}Failed to get the Jog position from the Leader.\n"},
    .bounds = every<Message>("{head}Supplied jog index is out of bounds.\n"))

int VorPMIAnnotation::addLeaderJog(int leaderIndex, double x, double y, double z,
                                   VorPMIPropertyVisibility visibility) {
    // Only the leader's index is passed, because the caller doesn't choose the new jog's place in
    // the list.
    return ACCESS(add, VorPMIAnnotation, LeaderJog, leaderIndex).set(x, y, z, visibility);
}

int VorPMIAnnotation::numLeaderJogs(int leaderIndex, int& numJogs) const {
    // Built without the ACCESS macro so that the plural method name can be given. The row is the
    // one the other jog calls use, so the count is of the same list.
    return Access(*this, "numLeaderJogs", rowVorPMIAnnotationLeaderJog, {leaderIndex}).count(numJogs);
}

int VorPMIAnnotation::getLeaderJog(int leaderIndex, int jogIndex, double& x, double& y, double& z) const {
    return ACCESS(get, VorPMIAnnotation, LeaderJog, leaderIndex, jogIndex).get(x, y, z);
}

int VorPMIAnnotation::unsetLeaderJog(int leaderIndex, int jogIndex) {
    return ACCESS(unset, VorPMIAnnotation, LeaderJog, leaderIndex, jogIndex).unset();
}

// What a leader ends on. A second destination makes it an intersection.

ROW(VorPMIAnnotation, LeaderReference, .key = "Reference", .in = &leaders, .tails = every(dotted),
    .fails = {.get = "{head}Unable to obtain Reference for Leader.\n"})

namespace {

// Suffix of the second destination's key. The first has an empty suffix, so the two keys end in
// "Reference" and "Reference[1]".
constexpr const char* second = "[1]";

// Stores the destination as an End, the form that read() turns back into a VorPMIReference.
int write(Access& access, const char* which, const VorPMIReference& destination,
          VorPMIPropertyVisibility visibility) {
    return access.table().setKeyValue(access.key(which), End(destination), visibility);
}

// Leaves `destination` untouched when the key is missing, so the getters clear it beforehand.
bool read(Access& access, const char* which, VorPMIReference& destination) {
    End end;
    if (!access.table().getKeyValue(access.key(which), end)) return false;
    end.copyTo(destination);
    return true;
}

} // namespace

int VorPMIAnnotation::setLeaderReference(int index, const VorPMIReference& destination,
                                         VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIAnnotation, LeaderReference, index);
    if (access.call) {
        access.call.in("destination", destination);
        access.call.in("visibility", visibility);
    }
    if (!access.open()) return access.status(0);
    // Drops a second destination left by the overload with two references. If it stayed, the
    // getter for one destination would keep refusing this leader as an intersection.
    access.table().removeKey(access.key(second));
    return access.status(write(access, "", destination, visibility));
}

int VorPMIAnnotation::setLeaderReference(int index, const VorPMIReference& destination1,
                                         const VorPMIReference& destination2,
                                         VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIAnnotation, LeaderReference, index);
    if (Call& call = access.call) {
        call.in("destination1", destination1);
        call.in("destination2", destination2);
        call.in("visibility", visibility);
    }
    // The first destination is written before the second, so the key that marks an intersection is
    // added only after the first one was accepted.
    return access.status(access.open() && write(access, "", destination1, visibility) &&
                         write(access, second, destination2, visibility));
}

int VorPMIAnnotation::setLeaderReference(int index, int dstId, int dstType, const VorString& path,
                                         VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIAnnotation, LeaderReference, index);
    if (Call& call = access.call) {
        call.in("dstId", dstId);
        call.in("dstType", dstType);
        call.in("path", path);
        call.in("visibility", visibility);
    }
    // Packs the three values into a reference and hands it to the overload for one destination,
    // which therefore also removes any second one.
    VorPMIReference destination;
    End(dstId, dstType, core(path)).copyTo(destination);
    return access.status(setLeaderReference(index, destination, visibility));
}

int VorPMIAnnotation::getLeaderReference(int index, VorPMIReference& destination) const {
    Access access = ACCESS(get, VorPMIAnnotation, LeaderReference, index);
    if (access.call) access.call.out("destination", destination);
    destination.clear();
    if (!access.open()) return access.status(0);
    // The mere presence of the second key makes the leader an intersection. This is tested before
    // reading, so `destination` is still clear when the call fails.
    if (access.table().hasKey(access.key(second)))
        return access.fail({"{head}Leader is referencing an IntersectionReference please use overload with "
                            "two VorPMIReference.\n",
                            VorInfo::VorERROR});
    return read(access, "", destination) ? access.status(1) : access.fail();
}

int VorPMIAnnotation::getLeaderReference(int index, VorPMIReference& destination1,
                                         VorPMIReference& destination2) const {
    static constexpr ItemList withoutParentheses = {.key = "Leader",
                                                    .bounds = "{name}\nSupplied index out of bounds\n"};
    // Changes a copy of the row, so only this overload gets the other bounds message. The list key
    // is still "Leader", which is why it finds the same entries.
    Property row = rowVorPMIAnnotationLeaderReference;
    row.in = &withoutParentheses;
    Access access(*this, "getLeaderReference", row, {index});
    if (access.call) {
        access.call.out("destination1", destination1);
        access.call.out("destination2", destination2);
    }
    destination1.clear();
    destination2.clear();
    if (!access.open()) return access.status(0);
    if (!read(access, "", destination1)) return access.fail();
    // The second destination is optional and its result is not tested: for a leader with one end
    // the call returns 1 and leaves destination2 cleared.
    read(access, second, destination2);
    return access.status(1);
}

int VorPMIAnnotation::getLeaderReference(int index, int& dstId, int& dstType, VorString& path) const {
    Access access = ACCESS(get, VorPMIAnnotation, LeaderReference, index);
    if (Call& call = access.call) {
        call.out("dstId", dstId);
        call.out("dstType", dstType);
        call.out("path", path);
    }
    VorPMIReference destination;
    // Goes through the overload for one destination, so an intersection fails here too.
    const int ok = getLeaderReference(index, destination);
    const End end(destination);
    // After a failure the id is set to 0 outright, while type and path are still taken from the
    // cleared reference.
    dstId = ok ? end.id() : 0;
    dstType = end.type();
    path = toVorString(end.path(pmiOwnerNode(this)));
    return access.status(ok);
}

int VorPMIAnnotation::unsetLeaderReference(int index) {
    // Removes both keys whichever overload wrote them, so no lone second destination can remain to
    // mark an intersection.
    return ACCESS(unset, VorPMIAnnotation, LeaderReference, index).unsetParts({"", second});
}
