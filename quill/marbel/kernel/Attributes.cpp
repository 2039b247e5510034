/*
 * Attribute definitions are made here, and the values in attribute fields are read and written.
 * The public functions are thin: each does its work inside kernelCall, many of them by way of
 * define, ask or set. Field access goes through valuesOf, which turns a place or a name into one
 * typed vector and refuses a wrong place or type, so its callers don't check either again. Setting
 * values and creating an attribute end in noteChange on the definition, while deletion is left to
 * MB_ENTITY_delete.
 */
#include <quill/marbel/model/Session.h>

using namespace marbel;

namespace {

// The class, owner and field type codes of the caller pass through inStore on their way into the
// record. Without withNames the record goes on with no field names, even if the caller filled them
// in.
int define(const MB_attdef& given, bool withNames, int& attdef) {
    return kernelCall([&] {
        require(given.name);
        MBL_attdef record{given.name, inStore(given.cls)};
        for (int owner : given.owners) record.owners.push_back(inStore(owner));
        for (int type : given.fieldTypes) record.fieldTypes.push_back(inStore(type));
        // A null name is kept as an empty string so that later names stay in step with their
        // fields: of "a", null, "c", the last still has place 2.
        if (withNames)
            for (const char* name : given.fieldNames) record.fieldNames.push_back(name ? name : "");
        attdef = defineAttribute(std::move(record)).tag;
    });
}

// A negative place needs no check here: the cast makes -1 the largest size_t, which the range
// check in valuesOf refuses.
std::size_t placeOf(const Attrib&, int field) { return std::size_t(field); }
std::size_t placeOf(const Attrib& attrib, const char* field) {
    require(field);
    const std::vector<std::string>& names = attrib.def->record.fieldNames;
    // An unknown name has to stop here. In a definition without names, find would give place 0,
    // which may well be a real field.
    require(std::ranges::count(names, field));
    // If a name occurs twice, the first place wins.
    return std::ranges::find(names, field) - names.begin();
}

/// The values of a field, which goes by its place or its name.
template <class T> std::vector<T>& valuesOf(int tag, auto name) {
    Attrib& attrib = kernel().get<Attrib>(tag);
    const std::size_t place = placeOf(attrib, name);
    require(place < attrib.fields.size());
    MBL_field& field = attrib.fields[place];
    // A field has three vectors, and its type tells which one counts. T has to agree with it;
    // whatever is neither int nor double is taken as text.
    require(field.type == (std::is_same_v<T, int>      ? MBL_FIELD_integer
                           : std::is_same_v<T, double> ? MBL_FIELD_real
                                                       : MBL_FIELD_text));
    // The tuple holds references, and get picks the one whose elements are T. The result is
    // therefore the attribute's own vector, and writing to it changes the field.
    return std::get<std::vector<T>&>(std::tie(field.ints, field.reals, field.texts));
}

// The lookup is over before the assignment, so a refused field leaves out as it was.
template <class T> int ask(int attrib, auto field, std::vector<T>& out) {
    return kernelCall([&] { out = valuesOf<T>(attrib, field); });
}

// Chosen over the template when the caller wants a single string. Only the first text is given,
// and a field without texts reads as an empty string.
int ask(int attrib, auto field, std::string& out) {
    return kernelCall([&] {
        const auto& texts = valuesOf<std::string>(attrib, field);
        out = texts.empty() ? "" : texts[0];
    });
}

// The new values replace the old list as a whole, so n = 0 empties the field.
template <class T> int set(int attrib, auto field, int n, const T* values) {
    return kernelCall([&] {
        std::vector<T>& held = valuesOf<T>(attrib, field);
        // Null values are accepted only together with n = 0, where assign gets an empty range.
        require(n == 0 || (n > 0 && values));
        // NaN and infinities are refused before assign, so the field keeps its old values.
        if constexpr (std::is_same_v<T, double>)
            require(std::all_of(values, values + n, [](double v) { return std::isfinite(v); }));
        held.assign(values, values + n);
        noteChange(*kernel().get<Attrib>(attrib).def);
    });
}

// A null text must not reach the string constructor. It is passed on as a null pointer with n = 1
// instead, which the check in the other overload refuses.
int set(int attrib, auto field, const char* text) {
    const std::string value = text ? text : "";
    return set(attrib, field, 1, text ? &value : nullptr);
}

std::vector<int> attribsOf(int entity, int attdef) {
    const AttDef& def = kernel().get<AttDef>(attdef);
    std::vector<int> tags;
    // Definitions are compared by address, not by name. The tags come in the order of the entity's
    // own list.
    for (const Attrib* attrib : kernel().get(entity).attribs)
        if (attrib->def == &def) tags.push_back(attrib->tag);
    return tags;
}

} // namespace

int MB_ATTDEF_find(const char* name, int& attdef) {
    return kernelCall([&] { require(name), attdef = tagOf(findAttDef(name)); });
}
int MB_ATTDEF_create(const MB_attdef& record, int& attdef) { return define(record, false, attdef); }
int MB_ATTDEF_create_2(const MB_attdef& record, int& attdef) { return define(record, true, attdef); }
// Only the flag at index 2, the one for deletion, is used. The register function below takes its
// callback from the same index.
int MB_ATTDEF_set_callback_flags(int attdef, const bool (&flags)[6]) {
    return kernelCall([&] { kernel().get<AttDef>(attdef).tellsDeletion = flags[2]; });
}
int MB_ATTDEF_register_cb(int attdef, const MB_attdef_cb& functions, const MB_options&) {
    return kernelCall([&] { kernel().get<AttDef>(attdef).onDeletion = functions[2]; });
}

int MB_ENTITY_ask_attribs(int entity, int attdef, std::vector<int>& attribs) {
    return kernelCall([&] { attribs = attribsOf(entity, attdef); });
}
int MB_ENTITY_ask_first_attrib(int entity, int attdef, int& attrib) {
    return kernelCall(
        [&] { attrib = tagOf(firstAttrib(kernel().get(entity), &kernel().get<AttDef>(attdef))); });
}
int MB_ENTITY_delete_attribs(int entity, int attdef, int& deleted) {
    return kernelCall([&] {
        // The tags are collected before the deletion starts, since removing attributes while
        // walking the entity's list would upset the walk. With none found, an empty list goes on,
        // which MB_ENTITY_delete accepts.
        const std::vector<int> tags = attribsOf(entity, attdef);
        MB_ENTITY_delete(deleted = int(tags.size()), tags.data());
    });
}

int MB_ATTRIB_create_empty(int entity, int attdef, int& attrib) {
    return kernelCall([&] {
        const AttDef& def = kernel().get<AttDef>(attdef);
        attrib = addAttrib(kernel(), kernel().get(entity), def).tag;
        noteChange(def);
    });
}
// at() throws for an index past the end, and the cast makes a negative index so large that it
// fails the same way.
int MB_ATTRIB_ask_nth_double(int attrib, int field, int index, double& value) {
    return kernelCall([&] { value = valuesOf<double>(attrib, field).at(std::size_t(index)); });
}
int MB_ATTRIB_ask_ints(int attrib, int field, std::vector<int>& out) { return ask(attrib, field, out); }
int MB_ATTRIB_ask_doubles(int attrib, int field, std::vector<double>& out) { return ask(attrib, field, out); }
int MB_ATTRIB_ask_string(int attrib, int field, std::string& out) { return ask(attrib, field, out); }
// The name only changes which placeOf is picked; from there on the path is that of the numbered
// fields.
int MB_ATTRIB_ask_named_ints(int attrib, const char* field, std::vector<int>& out) {
    return ask(attrib, field, out);
}
int MB_ATTRIB_ask_named_string(int attrib, const char* field, std::string& out) {
    return ask(attrib, field, out);
}
int MB_ATTRIB_set_ints(int attrib, int field, int n, const int* values) {
    return set(attrib, field, n, values);
}
int MB_ATTRIB_set_doubles(int attrib, int field, int n, const double* values) {
    return set(attrib, field, n, values);
}
int MB_ATTRIB_set_string(int attrib, int field, const char* text) { return set(attrib, field, text); }
int MB_ATTRIB_set_named_ints(int attrib, const char* field, int n, const int* values) {
    return set(attrib, field, n, values);
}
int MB_ATTRIB_set_named_doubles(int attrib, const char* field, int n, const double* values) {
    return set(attrib, field, n, values);
}
int MB_ATTRIB_set_named_string(int attrib, const char* field, const char* text) {
    return set(attrib, field, text);
}
