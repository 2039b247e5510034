#pragma once

#include <quill/core/VorRefCounted.h>

#include <iosfwd>

class VorProperty;

/// A growable list of entities: how the interface hands groups of objects in and out. It holds a reference on
/// each counted entity in it; what it answers carries none.
class QUILL_API VorEntityList : public VorRefCounted {
    VOR_CLASS(VorEntityList, VorENTITYLIST)

    virtual int length() const = 0;
    virtual void print(std::ostream& out) const = 0;
    virtual int append(const VorEntityList& list) = 0;
    virtual int append(VorEntity* newNode) = 0;
    virtual int insert(int index, VorEntity* entity) = 0; ///< before an existing item
    virtual int remove(int startAt, int num) = 0;         ///< -1 takes the rest
    virtual int replace(int index, VorEntity* entity) = 0;
    virtual int clear() = 0;
    virtual int find(VorEntity* entity, int& index, int startAt) const = 0;
    virtual VorEntity* searchByKey(const VorString& key, VorEntity::TypeID entityType) = 0;
    virtual int getByIndex(int index, VorString& key, VorProperty*& value, VorEntity::TypeID entityType) = 0;
    virtual void shrink() = 0;

    /// 1 when both lists are as long and hold entities of the same classes in the same order.
    int operator==(const VorEntityList& otherList) const;
    int operator!=(const VorEntityList& otherList) const { return !(*this == otherList); }
    VorEntity* operator[](int index) const; ///< null outside the list
};
