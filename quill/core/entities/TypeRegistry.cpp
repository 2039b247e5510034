/*
 * Answers questions about the class tree from a constant table that the preprocessor builds out of
 * the list of type ids. find() turns an id into its row, and the lookups by id use it only while
 * the registry is started. Without a row they give null or VorNONE, and VorNONE is also what ends
 * the walk up the tree in isOfSubTypeById().
 */
#include <quill/core/entities/TypeRegistry.h>

namespace quill {
namespace {

constexpr TypeRecord records[] = {
#define VOR_TYPE(id, name, Class, parent) {VorEntity::name, VorEntity::TypeID(parent), #Class},
#include <quill/core/VorTypeIDs.inc>
#undef VOR_TYPE
};

// The rows stand in the order of their ids, with one id left out, so a row is found by its id.
const TypeRecord* find(VorEntity::TypeID id) {
    // Behind the gap the rows lie one place closer: id 115 is in row 114, id 117 in row 115.
    constexpr int count = sizeof records / sizeof *records, missing = 116;
    static_assert(records[missing - 1].id == missing + 1 && records[count - 1].id == count + 1);
    if (id < 1 || id > count + 1 || id == missing) return nullptr;
    return &records[id < missing ? id - 1 : id - 2];
}

bool started = false;

} // namespace

void initTypeRegistry() { started = true; }
void finiTypeRegistry() { started = false; }

const char* typeNameOf(VorEntity::TypeID id) {
    const TypeRecord* record = started ? find(id) : nullptr;
    return record ? record->name : nullptr;
}

VorEntity::TypeID parentTypeOf(VorEntity::TypeID id) {
    const TypeRecord* record = started ? find(id) : nullptr;
    return record ? record->parent : VorEntity::VorNONE;
}

bool isOfSubTypeById(VorEntity::TypeID own, VorEntity::TypeID id) {
    // A class is not its own subtype, except for these two ids.
    if (own == id) return id == VorEntity::VorCLIENTDATA || id == VorEntity::VorREFCOUNTED;
    if (id == VorEntity::VorNONE) return false;
    while ((own = parentTypeOf(own)) != VorEntity::VorNONE)
        if (own == id) return true;
    return false;
}

} // namespace quill
