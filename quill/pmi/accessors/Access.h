#pragma once

#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIProperty.h>
#include <quill/pmi/accessors/Property.h>
#include <quill/pmi/store/_VorPMIPropTableUser.h>

#include <initializer_list>
#include <optional>
#include <string>

class VorPMICrosshatchPattern;
class VorPMIGenericEntity;
class VorPMIMember;
class VorPMIModelView;
class _VorPMIGenericImpl;
class _VorPMIMemberImpl;

namespace quill::pmi {

/// An object whose properties lie in a table of keys.
struct Holder {
    Holder(const VorPMIGenericEntity& entity);
    Holder(const VorPMIModelView& view);
    Holder(const VorPMICrosshatchPattern& pattern);
    Holder(const VorPMIMember& member);

    const VorEntity* self;
    _VorPMIPropTableUser* table = nullptr; // null without data
    _VorPMIGenericImpl* entity = nullptr;  // whose table it is; null for a view
    _VorPMIMemberImpl* member = nullptr;
};

/// A leading argument that chooses an item.
struct ItemIndex {
    ItemIndex(int value = 0) : value(value) {}
    ItemIndex(unsigned value) : value(value), isUnsigned(true) {}
    ItemIndex(VorPMIFCFDatumGroup group) : value(group) {}

    long long value;
    bool isUnsigned = false;
};

/// A value of any enumeration, so that one function serves them all.
struct Enumerator {
    int value;
    EnumText type;
};

/// One call of an accessor, on the stack. The constructor opens the journal's entry and writes the indices:
/// first those of the lists that the row is in, outermost first, then that of the row's own list. A method
/// that follows its row then makes one of the calls under "whole operations". One with logic of its own goes
///
///     Access access = ACCESS(get, VorPMIAnnotation, LeaderuvParm, index);
///     if (access.call) access.call.out("u", u);
///     if (!access.open()) return access.status(0);
///     return access.table().getKeyValue(access.key(".U"), u) ? access.status(1) : access.fail();
class Access {
  public:
    Access(Holder holder, const char* method, const Property& row, std::initializer_list<ItemIndex> at = {});

    // Whole operations: each ends the call and answers its status. In a method whose name begins with "add",
    // set() appends to the row's list.

    using Visibility = std::optional<VorPMIPropertyVisibility>; // none: the method has no such parameter

    int get(int& value);
    int get(unsigned& value);
    int get(double& value);
    int get(VorString& value);
    int get(double& x, double& y, double& z);
    int get(Enumerator& value);
    template <class E>
        requires std::is_enum_v<E>
    int get(E& value) {
        auto plain = erased(value);
        const int ok = get(plain);
        value = E(numberOf(plain));
        return ok;
    }

    int set(int value, Visibility visibility);
    int set(unsigned value, Visibility visibility);
    int set(double value, Visibility visibility);
    int set(const VorString& value, Visibility visibility);
    int set(double x, double y, double z, Visibility visibility);
    int set(Enumerator value, Visibility visibility);
    template <class E>
        requires std::is_enum_v<E>
    int set(E value, Visibility visibility) {
        return set(erased(value), visibility);
    }

    int unset(); ///< an item of a list goes with all that lies below it
    int unsetParts(std::initializer_list<const char*> suffixes); ///< of a property that has several keys

    /// A reference that is kept as a text. The method journals its parts, whose names vary.
    int getReference(int& id, int& type, VorString& path, int& extra);
    int setReference(int id, int type, const VorString& path, int extra, VorPMIPropertyVisibility visibility);

    int getWidth(VorString& name);
    int getWidth(VorWidthMeasurementType unit, double& width);
    int setWidth(const VorString& name, Visibility visibility);
    int setWidth(VorWidthMeasurementType unit, double width, Visibility visibility);
    int unsetWidth();

    int addFlag(VorPMIPropertyVisibility visibility);
    int getFlag();

    int count(int& number);
    int count(unsigned& number);
    int appendItem();

    template <class M> int addMember(M*& member) { return handOut(&Access::addMember, member); }
    template <class M> int appendMember(M*& member) { return handOut(&Access::appendMember, member); }
    template <class M> int getMember(M*& member) { return handOut(&Access::getMember, member); }
    template <class M> int unsetMember() { return unsetMember(M::classTypeID()); }

    // The steps, for methods with logic of their own.

    /// Checks the data, the indices, the row's rival and its `before`, and reports what stands in the way.
    bool open();
    bool openNext(); ///< the same for a new item at the end of the row's list, unless that is full
    /// The row's key in the table with `suffix` behind it, and another key beside it. Only after open().
    JtString key(const char* suffix = "") const;
    JtString beside(const char* key) const { return inTable(key); }
    int numItems() const;                                              ///< of the row's own list
    int index(int position) const { return int(_at[position].value); } ///< a choice as the key it stands for
    _VorPMIPropTableUser& table() const { return *holder.table; }

    int say(const Message& message) const; ///< reports it and answers what the call is to answer
    int status(int ok) { return call.status(ok); }
    int fail(const Message& message) { return status(say(message)); }
    int fail() { return status(sayFailure()); } ///< as the row says
    int sayFailure() const;

    const Holder holder;
    const Property& row;
    Call call;

  private:
    struct Member {
        VorPMIMember* object;
        const char* className;
        VorEntity::TypeID type;
    };
    friend JournalValue describe(const Member& member);

    template <class E> static auto erased(E value) {
        if constexpr (requires { enumText(value); })
            return Enumerator{value, enumText(value)};
        else
            return int(value);
    }
    static int& numberOf(Enumerator& enumerator) { return enumerator.value; }
    template <class T> static T& numberOf(T& number) { return number; }

    template <class M> int handOut(int (Access::*operation)(Member&), M*& out) {
        Member member{nullptr, M::className, M::classTypeID()};
        const int ok = (this->*operation)(member);
        out = static_cast<M*>(member.object);
        return ok;
    }
    int addMember(Member& member);
    int appendMember(Member& member);
    int getMember(Member& member);
    int unsetMember(VorEntity::TypeID type);
    int makeMember(Member& member);
    VorPMIMember* findMember(VorEntity::TypeID type) const;

    template <class Start, class Journal> bool openGetter(Start start, Journal journal);
    template <class T> int getNumber(T& value);
    template <class T> int setNumber(T value, Visibility visibility);
    template <class T> int countAs(T& number);
    template <class T> void journalOutput(T& value);
    template <class T> void journalInput(const T& value, Visibility visibility);
    void journalVisibility(Visibility visibility);
    void journalIndices(const ItemList* list, int position);
    void journalIndices();
    const char* journalName();
    const char* journalName(int component) const;
    int getText(VorString& text, const char* name, const char* suffix);
    int readWord(int& value);
    int writeWord(int value, VorPMIPropertyVisibility visibility);
    void noteFailedRead() const;

    bool refuses(double value) const;
    bool enter(const ItemList* list, int position);
    bool isWithin(const char* list, int position, const Message& bounds) const;
    bool openForWidth(bool isGood, const Message& refusal);
    int say(const Message& message, VorInfo::Streams usual) const;
    int sayNoData() const;
    JtString inTable(const char* key, const char* suffix = "", bool flat = false) const;
    const char* subject() const { return row.subject ? row.subject : row.key; }
    const ItemList* list() const { return _verb == Verb::set && row.setIn ? row.setIn : row.in; }

    const char* _method;
    const char* _tail;
    Verb _verb;
    int _depth = 0; // of the lists that the row is in
    int _numIndices = 0;
    int _own = -1;   // the index in the row's own list
    int _answer = 0; // when open() has failed
    ItemIndex _at[4];
    std::string _item;        // the path of the item, with a dot behind it
    std::string _journalName; // the journal needs it until the call ends
};

} // namespace quill::pmi
