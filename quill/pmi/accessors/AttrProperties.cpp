/*
 * Reads attributes out of a property table, by key or by position, and wraps each read in a
 * journalled call. Without a table both ways post a debug message and return 0. The private helper
 * posts and returns 0 as well, so its result can serve directly as the status.
 */
#include <quill/pmi/accessors/AttrProperties.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>

namespace quill::pmi {

constexpr char noData[] = "PMI has no data as present time\n";

int AttrProperties::fail(VorInfo::Streams level, const char* brackets, const JtString& why) const {
    post(level, owner, "::getAttrProperty", brackets, "\n", why);
    return 0;
}

int AttrProperties::get(const VorString& key, VorString& value, int& hidden) const {
    Call call(&holder, owner, "getAttrProperty");
    const JtString wanted = core(key); // the host may pass one text as key and value
    value = {};
    hidden = 0;
    if (call) {
        call.in("key", key);
        call.out("value", value);
        call.out("hidden", hidden);
    }
    if (!table) return call.status(fail(VorInfo::VorDEBUG, "( )", noData));
    // The warning is posted only when the look-up gives 0, as || stops at the first success.
    return call.status(table->getAttrProperty(wanted, value, hidden) ||
                       fail(VorInfo::VorWARN, "( )", "Unable to find property " + wanted + "\n"));
}

int AttrProperties::get(int index, VorString& key, VorString& value, int& hidden) const {
    Call call(&holder, owner, "getAttrProperty");
    if (call) {
        call.in("index", index);
        call.out("key", key);
        call.out("value", value);
        call.out("hidden", hidden);
    }
    key = value = {};
    if (!table) return call.status(fail(VorInfo::VorDEBUG, "( )", noData));
    // Checked against the holder's count, not the table's: with 3 properties, 0 to 2 pass.
    if (index < 0 || index >= holder.numProperties())
        return call.status(fail(VorInfo::VorERROR, "()", "Supplied index out of bounds\n"));
    return call.status(table->getAttrProperty(index, key, value, hidden));
}

} // namespace quill::pmi
