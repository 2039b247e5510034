/*
 * Opens and closes the one store session and its one store, and keeps attribute definitions and
 * the attributes made from them. A session must exist before a store can be created in it, and
 * deleting the session clears the store as well. Definitions live in the session's list and not
 * among the store's entities, so lookups by their tag go through definitionOf.
 */
#include <quill/marbel/model/Session.h>

using namespace marbel;

namespace {

const AttDef& definitionOf(int storeTag) {
    const auto found = std::ranges::find(session().attdefs, storeTag, &AttDef::storeTag);
    // Tells a tag that names something else in the store from one that names nothing there.
    require(found != session().attdefs.end(), store().find(storeTag) ? MB_WRONG_CLASS : MB_NO_ENTITY);
    return **found;
}

} // namespace

int MBL_SESSION_create(const MBL_session_options&, int& tag) {
    return kernelCall([&] {
        require(!session().storeSession);
        tag = session().storeSession = store().newTag();
    });
}

int MBL_SESSION_create_store(int tag, const MBL_store_options& options, int& made) {
    return sessionCall(tag, [&] {
        require(!session().storeTag &&
                (!options.partition || session().partitions.contains(options.partition)));
        // Without a partition, the one current at this moment is fixed for the store.
        // MBL_PART_prepare_xt puts its kernel bodies there.
        session().storePartition = options.partition ? options.partition : session().currentPartition;
        made = session().storeTag = store().newTag();
    });
}

int MBL_STORE_delete(int tag) {
    return storeCall(tag, [&] { store().clear(), session().storeTag = 0; });
}

int MBL_SESSION_delete(int tag) {
    return sessionCall(tag, [&] { store().clear(), session().storeSession = session().storeTag = 0; });
}

int MBL_SESSION_ask_version(int& major, int& minor, int& build) {
    return MB_SESSION_ask_kernel_version(major, minor, build);
}
int MBM_SESSION_ask_version(int& major, int& minor, int& build) {
    return MB_SESSION_ask_kernel_version(major, minor, build);
}

int MBL_DEBUG_session_start(int tag, const char*) { return MBL_DEBUG_session_stop(tag); }
int MBL_DEBUG_session_stop(int tag) {
    return sessionCall(tag, [] { throw Refusal{MB_NOT_SUPPORTED}; });
}
int MBL_DEBUG_session_set_clean_xt(int tag, bool) {
    return sessionCall(tag, [] {}); // nothing is ever cleaned
}

int MBL_SESSION_create_attdef(int tag, const MBL_attdef& record, int& attdef) {
    return sessionCall(tag, [&] { attdef = defineAttribute(record).storeTag; });
}

int MBL_SESSION_ask_attdef(int tag, int previous, int& next) {
    return sessionCall(tag, [&] {
        const std::vector<AttDef*>& all = session().attdefs;
        // Walks the definitions one call at a time: with tags 4 and 9, previous 0 gives 4, 4 gives
        // 9 and 9 gives 0. definitionOf refuses an unknown tag, so the search can't end at end()
        // and the step past it is valid.
        const auto found = previous ? std::ranges::find(all, &definitionOf(previous)) + 1 : all.begin();
        next = found == all.end() ? 0 : (*found)->storeTag;
    });
}

int MBL_ATTDEF_ask(int attdef, MBL_attdef& record) {
    return sessionCall(session().storeSession, [&] { record = definitionOf(attdef).record; });
}

int MBL_STORE_create_attrib(int tag, const MBL_attrib& record, int& attrib) {
    return storeCall(tag, [&] {
        const AttDef& def = definitionOf(record.attdef);
        std::vector<MBL_field> fields = record.fields;
        require(fields.size() <= def.record.fieldTypes.size());
        for (std::size_t i = 0; i < def.record.fieldTypes.size(); ++i) {
            // Fields left out at the end are filled in with empty ones of the defined type: with
            // three types and one field given, two are added. Those given must match the types by
            // position.
            if (i == fields.size()) fields.push_back({def.record.fieldTypes[i]});
            require(fields[i].type == def.record.fieldTypes[i]);
            require(std::ranges::all_of(fields[i].reals, [](double value) { return std::isfinite(value); }));
        }
        // Made only after the checks, so a refused record leaves no attribute behind.
        Attrib& made = store().make<Attrib>();
        made.def = &def;
        made.fields = std::move(fields);
        attrib = made.tag;
    });
}

int MBL_ATTRIB_ask_attdef(int attrib, int& attdef) {
    return storeCall([&] { attdef = store().get<Attrib>(attrib).def->storeTag; });
}

int MBL_ATTRIB_ask(int attrib, std::vector<MBL_field>& fields) {
    return storeCall([&] { fields = store().get<Attrib>(attrib).fields; });
}
