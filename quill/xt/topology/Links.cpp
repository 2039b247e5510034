/*
 * Keeps an integer id on a kernel entity as an attribute. IdLink remembers the id, so get() asks
 * the kernel only while known is -1. Errors travel as numbers, 0 for success.
 */
#include <quill/xt/topology/Links.h>

using namespace quill;

namespace {

/// The first of that definition on a store entity, or 0. Like the next two it answers the error.
int findAttrib(int entity, int definition, int& attrib) {
    if (!definition) return isXTInitialised() ? xtNoDefinition : xtNoSession;
    attrib = 0;
    for (int found = 0; found != definition;) {
        // Each call continues from the attribute found before, starting with 0. Reaching the end
        // leaves attrib at 0 without an error.
        if (const int error = MBL_ENTITY_ask_attrib(entity, attrib, attrib); error || !attrib) return error;
        if (const int error = MBL_ATTRIB_ask_attdef(attrib, found)) return error;
    }
    return 0;
}

int readXTIdAttrib(int entity, int definition, int& id) {
    int attrib = 0;
    // An entity without the attribute is no error: id keeps its value, so get() answers -1 and
    // asks again next time.
    if (const int error = findAttrib(entity, definition, attrib); error || !attrib) return error;
    std::vector<MBL_field> fields;
    if (const int error = MBL_ATTRIB_ask(attrib, fields)) return error;
    if (fields.size() != 1 || fields[0].ints.size() != 1) return MB_BAD_ARGUMENT;
    id = fields[0].ints[0];
    return 0;
}

int writeXTIdAttrib(int entity, int definition, int id) {
    int old = 0, store = 0, attrib = 0, error = findAttrib(entity, definition, old);
    if (!error) getXTStore(store, error);
    // The new attribute is created before the old one is deleted, so a failed creation leaves the
    // old id in place.
    if (!error)
        error = MBL_STORE_create_attrib(store, {definition, {{MBL_FIELD_integer, {id}, {}, {}}}}, attrib);
    if (!error && old) error = MBL_ENTITY_delete_attached(old, {});
    return error ? error : MBL_ENTITY_attach_attrib(entity, MBL_LAST, attrib);
}

} // namespace

int IdLink::set(int id, int& error) const {
    Call call(&self, owner, setter);
    given(name, id)(call);
    reported(error)(call);
    // Negative ids are refused because -1 stands for an unknown one. known changes only after a
    // successful write.
    if (id < 0)
        error = xtNegativeId;
    else if ((error = writeXTIdAttrib(tagOf(&self), findXTAttribDefTag(definition), id)))
        post(VorInfo::VorWARN, owner, "::", setter, "( int, int& )", lineEnd, "Unable to set ", name,
             lineEnd);
    else
        known = id;
    return call.status(!error);
}

int IdLink::get(int& id, int& error) const {
    Call call(&self, owner, getter);
    answered(name, id)(call);
    reported(error)(call);
    if (known == -1 && (error = readXTIdAttrib(tagOf(&self), findXTAttribDefTag(definition), known)))
        post(VorInfo::VorWARN, owner, "::", getter, "( int&, int& )", lineEnd, "Unable to get ", name,
             lineEnd);
    id = known;
    return call.status(!error);
}
