/*
 * Reads, writes and removes a model view's looks, its member references and properties under keys
 * the caller chooses. Each look goes through an Access made for the one call, which supplies the
 * journal entry, the property table, the key and the final status. The looks written out here need
 * a text form of their own: a number as hex, an edge colour that may be a marker word, and a
 * background spread over four keys. The looks with one key open the access before they read or
 * write the table, while the background tests for the table at each corner.
 */
#include <quill/pmi/VorPMIModelView.h>

#include <quill/core/text/Numbers.h>
#include <quill/pmi/accessors/AttrProperties.h>
#include <quill/pmi/accessors/GeneralAttributes.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/views/References.h>
#include <quill/pmi/views/SharedRows.h>

#include <cstdio>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/views/VorPMIModelView.inc>

GENERAL_ATTRIBUTES(VorPMIModelView, ofModelView)

// Looks that follow no row

static constexpr Call::Form behaviorsForm = {.type = "unsigned short"};

int VorPMIModelView::getViewBehavior(unsigned short& behaviors) const {
    Access access = ACCESS(get, VorPMIModelView, ViewBehavior);
    if (access.call) access.call.out("behaviors", behaviors, behaviorsForm);
    // The caller gets 0 when the access can't be opened or the key has no value.
    behaviors = 0;
    if (!access.open()) return access.status(0);
    VorString text;
    if (!access.table().getKeyValue(access.key(), text)) return access.fail();
    int number = 0;
    // The base has to match the text setViewBehavior writes: 26 is stored as 001a and comes back
    // as 26.
    parseInt(core(text), number, 16);
    behaviors = static_cast<unsigned short>(number);
    return access.status(1);
}

int VorPMIModelView::setViewBehavior(unsigned short behaviors, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIModelView, ViewBehavior);
    if (access.call) {
        access.call.in("behaviors", behaviors, behaviorsForm);
        access.call.in("visibility", visibility);
    }
    char text[8];
    // Four hex digits cover the range from 0000 to ffff and, with the closing null, take five of
    // the eight chars.
    std::snprintf(text, sizeof text, "%04x", unsigned(behaviors));
    // The order matters, as the table is used only after open has succeeded.
    return access.status(access.open() && access.table().setProperty(access.key(), text, visibility));
}

int VorPMIModelView::unsetViewBehavior() { return ACCESS(unset, VorPMIModelView, ViewBehavior).unset(); }

// Stored in place of a colour when fromBody is set, so one key holds both answers. The word is
// therefore reserved: given as a colour, it reads back as fromBody 1.
static constexpr const char* bodyColour = "bodyColour";

int VorPMIModelView::getEdgeColour(VorString& colour, int& fromBody) const {
    Access access = ACCESS(get, VorPMIModelView, EdgeColour);
    colour = {};
    fromBody = 0;
    if (access.call) {
        access.call.out("colour", colour);
        access.call.out("fromBody", fromBody);
    }
    if (!access.open()) return access.status(0);
    if (!access.table().getKeyValue(access.key(), colour)) return access.fail();
    // The marker is no colour for the caller, so it becomes the flag and the text is emptied: a
    // stored bodyColour gives an empty colour and fromBody 1.
    fromBody = core(colour) == bodyColour;
    if (fromBody) colour = {};
    return access.status(1);
}

int VorPMIModelView::setEdgeColour(const VorString& colour, int fromBody,
                                   VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIModelView, EdgeColour);
    if (access.call) {
        access.call.in("colour", colour);
        access.call.in("fromBody", fromBody);
        access.call.in("visibility", visibility);
    }
    // Any fromBody other than 0 wins, and the colour passed with it is not stored.
    return access.status(
        access.open() &&
        access.table().setProperty(access.key(), fromBody ? bodyColour : core(colour), visibility));
}

int VorPMIModelView::unsetEdgeColour() { return ACCESS(unset, VorPMIModelView, EdgeColour).unset(); }

// The colours arrays in getBackgroundColour and setBackgroundColour must keep this order, since
// index i picks both the name and the colour. The names are also the front of the stored keys, so
// a renamed corner would no longer find values stored under its old name.
static constexpr const char* corners[] = {"bottomLeft", "bottomRight", "topLeft", "topRight"};

/// A corner that fails doesn't keep the others from being done.
template <class Step>
static int forCorners(Access& access, VorInfo::Streams level, const char* heading, const char* failure,
                      Step step) {
    // One failing corner makes the whole result 0, but nothing is undone: if only the second of
    // four writes fails, the first, third and fourth stay written.
    bool ok = true;
    for (int i = 0; i < 4; ++i) {
        // The corner's name goes before the row's key, which gives four keys from one row.
        const JtString key = formatKey("%s%s", corners[i], access.row.key);
        // Without a table the step isn't run, so the steps can use table() without a test of their
        // own. Each of the four corners then posts its message.
        if (access.holder.table && step(i, key)) continue;
        post(level, heading, failure, key, "\n");
        ok = false;
    }
    return access.status(ok);
}

int VorPMIModelView::getBackgroundColour(VorString& bottomLeft, VorString& bottomRight, VorString& topLeft,
                                         VorString& topRight) const {
    Access access = ACCESS(get, VorPMIModelView, BackgroundColour);
    VorString* const colours[] = {&bottomLeft, &bottomRight, &topLeft, &topRight};
    // The journal test sits in the loop condition, so nothing is registered for a call that isn't
    // journalled.
    for (int i = 0; i < 4 && access.call; ++i) access.call.out(corners[i], *colours[i]);
    // Emptied before any reading, so a view without a table leaves no colour from an earlier call
    // behind.
    for (VorString* colour : colours) *colour = {};
    return forCorners(
        access, VorInfo::VorWARN, "VorPMIModelView::getBackgroundColour( ).\n", "Failed to get ",
        [&](int i, const JtString& key) { return access.table().getKeyValue(key, *colours[i]); });
}

int VorPMIModelView::setBackgroundColour(const VorString& bottomLeft, const VorString& bottomRight,
                                         const VorString& topLeft, const VorString& topRight,
                                         VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIModelView, BackgroundColour);
    const VorString* const colours[] = {&bottomLeft, &bottomRight, &topLeft, &topRight};
    for (int i = 0; i < 4 && access.call; ++i) access.call.in(corners[i], *colours[i]);
    return forCorners(
        access, VorInfo::VorERROR, "VorPMIModelView::setBackgroundColour( ).\n", "Failed to set ",
        [&](int i, const JtString& key) { return access.table().setKeyValue(key, *colours[i], visibility); });
}

int VorPMIModelView::unsetBackgroundColour() {
    Access access = ACCESS(unset, VorPMIModelView, BackgroundColour);
    // Removal needs only the key, so the step ignores the index.
    return forCorners(access, VorInfo::VorERROR, "VorPMIModelView::unsetBackgroundColour( ).\n",
                      "Failed to unset ",
                      [&](int, const JtString& key) { return access.table().unsetKeyValue(key); });
}

// Members

int VorPMIModelView::addMember(int dstId, int dstType, const VorString& path, int reason) {
    References members(*this, className, "addMember");
    journalLink(members.call, dstId, dstType, path, reason);
    // Tested before add, so a refused view leaves the members as they were.
    if (dstType == endModelView)
        return members.refuse(
            "( ).\n", "You can not currently add a reference from a ModelView to another ModelView\n");
    return members.add(dstId, dstType, path, reason);
}

int VorPMIModelView::numMembers(int& count) const {
    return References(*this, className, "numMembers").count("count", count);
}

int VorPMIModelView::getMember(int index, int& dstId, int& dstType, VorString& path, int& reason) const {
    return References(*this, className, "getMember").get(index, {dstId, dstType, path, &reason});
}

int VorPMIModelView::getMember(int index, int& dstId, int& dstType, VorString& path) const {
    return References(*this, className, "getMember").get(index, {dstId, dstType, path});
}

int VorPMIModelView::unsetMember(int index) {
    return References(*this, className, "unsetMember").unset(index);
}

// Any key

int VorPMIModelView::addAttrProperty(const VorString& key, const VorString& value, int hidden) {
    Call call(this, className, "addAttrProperty");
    if (call) {
        call.in("key", key);
        call.in("value", value);
        call.in("hidden", hidden);
    }
    // Goes straight to the implementation with the caller's own key and no Access, so the null
    // test has to be made here.
    if (getImpl()) return call.status(getImpl()->setProperty(core(key), core(value), hidden));
    post(VorInfo::VorDEBUG, "VorPMIModelView::addAttrProperty( ).\n", "PMI has no data as present time\n",
         "\n");
    return call.status(0);
}

int VorPMIModelView::getAttrProperty(const VorString& key, VorString& value, int& hidden) const {
    // AttrProperties is built for this one call, and its overloads choose the lookup: by key here,
    // by index below.
    return AttrProperties{*this, className, getImpl()}.get(key, value, hidden);
}

int VorPMIModelView::getAttrProperty(int index, VorString& key, VorString& value, int& hidden) const {
    return AttrProperties{*this, className, getImpl()}.get(index, key, value, hidden);
}
