/*
 * Filters by class what is added to an entity list. The overrides of append, insert and replace
 * test the argument first and reach the base list only if it passes; otherwise they post a warning
 * and return 0, without opening the base's Call. isOfClass() decides for single entities and whole
 * lists alike.
 */
#pragma once

#include <quill/core/Message.h>
#include <quill/core/_VorEntityList.h>

#include <algorithm>

/// A list that takes entities of one class and its sub-types only. A list of entities goes in whole or not at
/// all.
template <class T> class _VorTypedEntityList : public _VorEntityList {
  public:
    using _VorEntityList::_VorEntityList;

    int append(const VorEntityList& list) override {
        return accepts(quill::items(list), "_VorTypedEntityList::append( VorEntity* )\n") &&
               _VorEntityList::append(list);
    }
    int append(VorEntity* entity) override {
        return accepts(entity, "_VorTypedEntityList::append( VorEntity* )\n") &&
               _VorEntityList::append(entity);
    }
    int insert(int index, VorEntity* entity) override {
        return accepts(entity, "_VorTypedEntityList::insert( int, VorEntity* )\n") &&
               _VorEntityList::insert(index, entity);
    }
    int replace(int index, VorEntity* entity) override {
        return accepts(entity, "_VorTypedEntityList::replace( int, VorEntity* )\n") &&
               _VorEntityList::replace(index, entity);
    }

    T* at(int index) const { return static_cast<T*>(begin()[index]); } ///< unchecked

    // Null is of no class, so a null entity gets the type warning and not the base's message about
    // null.
    static bool isOfClass(const VorEntity* entity) {
        static const VorEntity::TypeID type = T::classTypeID();
        return entity && (entity->isOfType(type) || entity->isOfSubType(type));
    }

  private:
    // The items are tested before one is added: a single misfit or null refuses the list, while an
    // empty one passes.
    static bool accepts(const _VorEntityList& list, const char* heading) {
        return std::all_of(list.begin(), list.end(), isOfClass) || refuse(heading);
    }
    static bool accepts(const VorEntity* entity, const char* heading) {
        return isOfClass(entity) || refuse(heading);
    }
    static bool refuse(const char* heading) {
        quill::post(VorInfo::VorWARN, heading, "Type did not match template class.\n");
        return false;
    }
};
