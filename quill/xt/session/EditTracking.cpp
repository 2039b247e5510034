/*
 * Tells whether kernel data changed between a start and a finish, using a partition mark plus
 * flags for edits the mark would miss. A new start replaces the mark, so noteXTEditsBeforeImport
 * has to come first to save what the old one knew. One static record holds it all.
 */
#include <quill/xt/session/XTSession.h>

#include <utility>

namespace {

struct Tracking {
    int mark = 0;
    bool sttLoaded = false;
    bool monikersEdited = false; // they live in the objects, where no mark sees them
    bool editedEarlier = false;  // under a mark that a later import replaced, or outside the kernel
    bool changed = true;
} tracking;

// A failed query counts as a change.
bool changedSinceMark() {
    int made = 0, changed = 0, deleted = 0;
    return MB_PMARK_ask_entities(tracking.mark, made, changed, deleted) || made || changed || deleted;
}

void dropMark() {
    if (tracking.mark) MB_PMARK_delete(std::exchange(tracking.mark, 0));
}

} // namespace

void quill::setXTSTTLoaded(bool loaded) { tracking.sttLoaded = loaded; }
bool quill::isXTSTTLoaded() { return tracking.sttLoaded; }
bool quill::hasXTEditMark() { return tracking.mark; }
void quill::setXTMonikersEdited(bool edited) { tracking.monikersEdited = edited; }
void quill::assumeXTDataChanged() { tracking.changed = true; }
bool quill::isXTDataChanged() { return tracking.changed; }

void quill::noteXTEdit() {
    if (tracking.mark) tracking.editedEarlier = true;
}

void quill::noteXTEditsBeforeImport() {
    if (tracking.mark && changedSinceMark()) tracking.editedEarlier = true;
}

bool quill::startXTEditTracking() {
    bool rollback = false;
    int partition = 0, mark = 0;
    if (!isXTInitialised() || !tracking.sttLoaded || MB_SESSION_is_rollback_on(rollback) || !rollback ||
        MB_SESSION_ask_curr_partition(partition) || MB_PARTITION_make_pmark_2(partition, {}, mark))
        return false;
    // Dropped only once the new mark exists, so a failed start leaves the old tracking in place.
    dropMark();
    tracking.mark = mark;
    return true;
}

void quill::finishXTEditTracking() {
    tracking.changed = true;
    if (!tracking.mark || tracking.monikersEdited) return;
    // The exchange comes first, so the flag is cleared even when it already decides the answer.
    tracking.changed = std::exchange(tracking.editedEarlier, false) || changedSinceMark();
    dropMark();
}

void quill::resetXTEditTracking() {
    dropMark();
    tracking = {};
}
