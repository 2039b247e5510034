/*
 * Holds the one state that both sides of the layer share, and the attribute definitions that tie
 * them together. startKernel() takes the first partition and defines three attributes at once;
 * ownDefinition() adds others when they are first asked for. defineAttribute() keeps one
 * definition per name, with one tag in the kernel and another in the store. Values get to an owner
 * through addAttrib() or, for a single field, through setAttrib(), which also counts the change.
 */
#include <quill/marbel/model/Session.h>

namespace marbel {

Session& session() {
    static Session& one = *new Session; // wrappers that die after main() still ask
    return one;
}

void startKernel() {
    Session& s = session();
    s.partitions.insert(s.currentPartition = s.kernel.newTag());
    const std::vector<int> any = {MBL_CLASS_body, MBL_CLASS_face, MBL_CLASS_edge};
    defineAttribute({MB_ATT_colour, 50205, any, {MBL_FIELD_real}});
    defineAttribute({MB_ATT_translucency, 50205, any, {MBL_FIELD_real}});
    defineAttribute({MB_ATT_jtTag, 50205, {MBL_CLASS_face, MBL_CLASS_edge}, {MBL_FIELD_integer}});
}

void stopKernel() {
    Session& s = session();
    // Attributes of the store point to definitions in the kernel's table too, so the store is
    // emptied before these go.
    s.store.clear();
    s.kernel.clear();
    s.attdefs.clear();
    s.partitions.clear();
    s.marks.clear();
    s.ahead.clear();
    s.forgetLastMeshes();
    s.currentPartition = s.storeSession = s.storeTag = s.storePartition = 0;
}

namespace {
constexpr struct {
    int kernel, store;
} codes[] = {{MB_CLASS_edge, MBL_CLASS_edge},
             {MB_CLASS_face, MBL_CLASS_face},
             {MB_CLASS_body, MBL_CLASS_body},
             {MB_CLASS_attdef, MBL_CLASS_attdef},
             {MB_FIELD_integer, MBL_FIELD_integer},
             {MB_FIELD_real, MBL_FIELD_real},
             {MB_FIELD_text, MBL_FIELD_text},
             {5804, 50205},
             {5806, 50206}};
} // namespace

// The first pair that matches wins, and a code in none of them comes back as it is.
int inKernel(int storeCode) {
    for (const auto& code : codes)
        if (code.store == storeCode) return code.kernel;
    return storeCode;
}

int inStore(int kernelCode) {
    for (const auto& code : codes)
        if (code.kernel == kernelCode) return code.store;
    return kernelCode;
}

AttDef* findAttDef(std::string_view name) {
    for (AttDef* def : session().attdefs)
        if (def->record.name == name) return def;
    return nullptr;
}

void requireDefinable(const MBL_attdef& record) {
    require(!record.name.empty() &&
            (record.fieldNames.empty() || record.fieldNames.size() == record.fieldTypes.size()));
    // Leans on integer, real and text being numbered in a row. Owners aren't compared below, so a
    // known definition keeps those it was first given.
    for (int type : record.fieldTypes) require(type >= MBL_FIELD_integer && type <= MBL_FIELD_text);
    const AttDef* known = findAttDef(record.name);
    require(!known || known->record.fieldTypes == record.fieldTypes);
}

AttDef& defineAttribute(MBL_attdef record) {
    requireDefinable(record);
    if (AttDef* known = findAttDef(record.name)) {
        // A definition made without field names, like those of startKernel(), takes them from the
        // first later one that has some.
        if (known->record.fieldNames.empty()) known->record.fieldNames = record.fieldNames;
        return *known;
    }
    AttDef& def = kernel().make<AttDef>();
    def.record = std::move(record);
    def.storeTag = store().newTag();
    return *session().attdefs.emplace_back(&def);
}

std::optional<MBL_attdef> ownRecord(std::string_view name) {
    const MBL_attdef records[] = {
        {MB_ATT_scale, 50206, {MBL_CLASS_body}, {MBL_FIELD_real}, {MB_ATT_scaleField}},
        {MB_ATT_entityId, 50205, {MBL_CLASS_face, MBL_CLASS_edge}, {MBL_FIELD_integer}, {"JT_INDEX"}},
        {MB_ATT_bodyId, 50205, {MBL_CLASS_body}, {MBL_FIELD_integer}, {"JX_BODY_t"}},
        {MB_ATT_faceGroup, 50205, {MBL_CLASS_face}, {MBL_FIELD_integer}},
        {MB_ATT_cached, 50205, {MBL_CLASS_face}, {MBL_FIELD_integer}}};
    for (const MBL_attdef& record : records)
        if (record.name == name) return record;
    return {};
}

AttDef& ownDefinition(const char* name) {
    AttDef* const known = findAttDef(name);
    // value() throws for a name that ownRecord() doesn't list; inside kernelCall() this ends as
    // MB_BAD_ARGUMENT.
    return known ? *known : defineAttribute(ownRecord(name).value());
}

Attrib& addAttrib(Table& table, Entity& owner, const AttDef& def) {
    // Comes before make(), so that a refusal leaves no attribute without an owner in the table.
    require(std::ranges::count(def.record.owners, owner.cls), MB_WRONG_CLASS);
    Attrib& attrib = table.make<Attrib>();
    attrib.def = &def;
    for (int type : def.record.fieldTypes) attrib.fields.push_back({type});
    return append(owner, owner.attribs, attrib);
}

Attrib* firstAttrib(const Entity& owner, const AttDef* def) {
    for (Attrib* attrib : owner.attribs)
        if (attrib->def == def) return attrib;
    return nullptr;
}

void setAttrib(Entity& owner, const AttDef& def, MBL_field value) {
    require(def.record.fieldTypes == std::vector{value.type});
    Attrib* first = firstAttrib(owner, &def);
    // Goes through a copy, because remove() takes the attribute out of owner.attribs during the
    // loop. Afterwards the owner has one of this definition at most.
    for (Attrib* other : std::vector(owner.attribs))
        if (other->def == &def && other != first) kernel().remove(*other);
    // The same value again counts as no change.
    if (first && first->fields[0] == value) return;
    (first ? *first : addAttrib(kernel(), owner, def)).fields[0] = std::move(value);
    noteChange(def);
}

void noteChange(const AttDef& def) {
    // These three can be set without raising the session's count of changes.
    const std::string& name = def.record.name;
    if (name != MB_ATT_scale && name != MB_ATT_faceGroup && name != MB_ATT_cached)
        ++session().changes.changed;
}

} // namespace marbel
