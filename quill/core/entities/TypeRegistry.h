#pragma once

#include <quill/core/VorEntity.h>

// The tree of the interface's classes. It answers only while the library is started.

namespace quill {

struct TypeRecord {
    VorEntity::TypeID id;
    VorEntity::TypeID parent;
    const char* name;
};

void initTypeRegistry();
void finiTypeRegistry();

const char* typeNameOf(VorEntity::TypeID id);         // null for an id without a class
VorEntity::TypeID parentTypeOf(VorEntity::TypeID id); // VorNONE for the root and for unknown ids
bool isOfSubTypeById(VorEntity::TypeID own, VorEntity::TypeID id);

} // namespace quill
