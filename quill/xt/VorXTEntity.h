#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorUnits.h>

class _VorXTEntity;

#define VOR_XT_EQUALITY(Class)                                                                               \
    int operator==(const Class& other) const;                                                                \
    int operator!=(const Class& other) const { return !(*this == other); }

/// Root of the classes that XT bodies are made of. VorXTEntityFactory creates them while the library runs
/// with VorMARBEL_ON. What holds for all of them:
/// - A call answers 1 for success and 0 for failure, and leaves 0 or the reason in `error`: 1000 no XT
/// session,
///   1001 bad argument, 1002 index out of range, 1003 missing attribute definition, 1004 negative id, 1006
///   negative precision, 1007 wrong class, 1008 unknown units. Codes from 11000 on are the kernel's.
/// - Lengths are in `units`; the form of a call without them takes those of VorXTEntityFactory::setUnits.
/// - A parent holds a reference on its children. What a getter answers carries none.
/// - Arrays that come out are the caller's (VorEntityFactory::deleteMemory). getInternals wants the pointers
///   null on entry.
/// - Two objects are equal when they stand for the same entity; equal values don't make them so.
class QUILL_API VorXTEntity : public VorRefCounted {
    VOR_CLASS(VorXTEntity, VorXTENTITY)
    VOR_XT_EQUALITY(VorXTEntity)

    void setNameId(int nameId); ///< the entity's name in the XML dump; -1 for none
    int nameId() const;
    int isPrinted() const; ///< 1 only while a walk over its body has passed it

  protected:
    friend class _VorXTEntity;
    virtual _VorXTEntity* part() const = 0;
};
