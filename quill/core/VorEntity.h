#pragma once

#include <quill/core/VorApi.h>
#include <quill/core/VorEnum.h>

class VorEntity;
class VorString;

namespace quill {
extern QUILL_API bool journalOn; // whether calls are written to a journal; see quill/journal/Journal.h
void destroy(const VorEntity* entity);
} // namespace quill

/// Root of every class of the toolkit's interface. Each entity has a number that no other entity of the
/// process ever gets, and stands on one list of all live entities, oldest first.
class QUILL_API VorEntity {
  public:
    static constexpr const char* className = "VorEntity";

    /// One number a class. Ask with isOfType for exactly one class, with isOfSubType for its base classes.
    enum TypeID : int {
        VorNONE = 0,
#define VOR_TYPE(id, name, Class, parent) name = id,
#include <quill/core/VorTypeIDs.inc>
#undef VOR_TYPE
    };

    VorEntity();

    virtual TypeID typeID() const { return report(this, className, VorENTITY); }
    /// 1 when the object is held by reference counts, 0 when one owner deletes it.
    virtual int isRefCounted() const { return 0; }

    static TypeID classTypeID() { return report(nullptr, className, VorENTITY); }

    /// 1 when the object is exactly of this class.
    int isOfType(TypeID id) const { return quill::journalOn ? journalIsOfType(id) : typeID() == id; }
    /// 1 when that class is a base of the object's class. An object is no subtype of its own class; only
    /// VorREFCOUNTED and VorCLIENTDATA are answered for the class itself too.
    int isOfSubType(TypeID id) const;
    TypeID parentTypeID() const;
    VorString typeIDName() const;

    /// 1 when both objects are of one class; their content is not compared.
    int operator==(const VorEntity& other) const;
    int operator!=(const VorEntity& other) const { return !(*this == other); }

    long allocIndex() const { return _allocIndex; }
    static VorEntity* headAllocation() { return _allocListHead; }
    static VorEntity* tailAllocation() { return _allocListTail; }
    VorEntity* nextAllocation() const { return _next; }
    VorEntity* prevAllocation() const { return _prev; }

  protected:
    virtual ~VorEntity();

    /// What typeID() and classTypeID() of every class answer with: the number, noted in the journal.
    static TypeID report(const VorEntity* self, const char* className, TypeID id) {
        if (quill::journalOn) [[unlikely]]
            journalTypeID(self, className, id);
        return id;
    }

  private:
    VorEntity(const VorEntity&) = delete;
    VorEntity& operator=(const VorEntity&) { return *this; }
    static void journalTypeID(const VorEntity* self, const char* className, TypeID id);
    int journalIsOfType(TypeID id) const;
    friend void quill::destroy(const VorEntity* entity);

    VorEntity* _prev = nullptr;
    VorEntity* _next = nullptr;
    long _allocIndex;

    static VorEntity* _allocListHead;
    static VorEntity* _allocListTail;
    static long _allocCount;
};

/// The members that every class of the interface carries: its name, its number, and an assignment that
/// leaves both objects alone, since an entity's identity is never copied.
#define VOR_CLASS(Class, Type)                                                                               \
  public:                                                                                                    \
    static constexpr const char* className = #Class;                                                         \
    static TypeID classTypeID() { return report(nullptr, className, VorEntity::Type); }                      \
    TypeID typeID() const override { return report(this, className, VorEntity::Type); }                      \
    Class& operator=(const Class&) { return *this; }                                                         \
                                                                                                             \
  protected:                                                                                                 \
    Class() = default;                                                                                       \
    ~Class() override = default;                                                                             \
                                                                                                             \
  public:

/// The same for a class that writes its own constructors, destructor or assignment.
#define VOR_CLASS_TYPE(Class, Type)                                                                          \
  public:                                                                                                    \
    static constexpr const char* className = #Class;                                                         \
    static TypeID classTypeID() { return report(nullptr, className, VorEntity::Type); }                      \
    TypeID typeID() const override { return report(this, className, VorEntity::Type); }
