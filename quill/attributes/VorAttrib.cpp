/*
 * Answers what users ask of an attribute's name, scope and properties, and hands it on to the
 * object behind part(). Apart from the comparison, each method makes a StateCall first, notes its
 * arguments there if the call tests true, and then asks whether the kind has such state at all. A
 * kind without it gets a warning and a result of 0 or an empty value. The comparison uses a plain
 * Call, so it gives no such warning.
 */
#include <quill/attributes/_VorAttrib.h>

#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>

using namespace quill;

namespace {

/// A call on the name, scope or properties, which some kinds don't have.
class StateCall : public Call {
  public:
    // The base is built before _bare, so it has to ask for the kind itself. A kind without this
    // state is reported under its own name, others as VorAttrib.
    StateCall(const VorAttrib* self, const char* method)
        : Call(self, bareKind(self) ? bareKind(self) : VorAttrib::className, method), _bare(bareKind(self)),
          _method(method) {}

    /// True after a warning.
    bool unsupported() const {
        // Posts each time it is asked, so a method asks once and acts on that answer.
        if (_bare)
            post(VorInfo::VorWARN, _bare, "::", _method, "()\n", "This functionality is not supported for ",
                 _bare, ".\n");
        return _bare;
    }

  private:
    static const char* bareKind(const VorAttrib* self) { return _VorAttrib::partOf(self)->bareKind(); }

    const char *_bare, *_method;
};

} // namespace

VorString VorAttrib::name() const {
    StateCall call(this, "name");
    return call.result(call.unsupported() ? VorString() : toVorString(part()->name()));
}

int VorAttrib::setName(const VorString& name) {
    StateCall call(this, "setName");
    if (call) call.in("name", name);
    // unsupported() stands first, so that its warning comes for an empty name too.
    if (!call.unsupported() && !name.isEmpty()) part()->setName(core(name));
    return call.status(0);
}

int VorAttrib::setScope(Scope attrScope) {
    StateCall call(this, "setScope");
    if (call) call.in("attrScope", attrScope);
    // The scope is judged as for a node as holder; a refusal by part() gives 0.
    return call.status(!call.unsupported() && part()->setScope(attrScope, VorHIERARCHY));
}

int VorAttrib::getScope(Scope& attrScope) const {
    StateCall call(this, "getScope");
    if (call) call.out("attrScope", attrScope);
    // Written for unsupported kinds as well, though the status is then 0.
    attrScope = part()->scope();
    return call.status(!call.unsupported());
}

int VorAttrib::addProp(VorProperty* prop) {
    StateCall call(this, "addProp");
    if (call) call.in("prop", prop);
    if (call.unsupported()) return call.status(0);
    if (prop && part()->properties().addProp(prop)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::addProp()\n",
         prop ? "Failed adding property to list.\n" : "NULL VorProperty detected.\n");
    return call.status(0);
}

int VorAttrib::getProp(int index, VorString& key, VorProperty*& prop) const {
    StateCall call(this, "getProp");
    if (call) {
        call.in("index", index);
        call.out("key", key);
        call.out("prop", prop);
    }
    if (call.unsupported()) {
        // Both results are emptied, so that the caller doesn't go on with values of an earlier
        // call.
        key.clear();
        prop = nullptr;
        return call.status(0);
    }
    if (part()->properties().getProp(index, key, prop)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::getProp()\n", "Property getByIndex() failed.\n");
    return call.status(0);
}

int VorAttrib::getProp(const VorString& key, VorProperty*& prop) const {
    StateCall call(this, "getProp");
    if (call) {
        call.in("key", key);
        call.out("prop", prop);
    }
    if (call.unsupported()) {
        prop = nullptr;
        return call.status(0);
    }
    if (part()->properties().getProp(key, prop)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::getProp()\n", "searchByKey() failed.\n");
    return call.status(0);
}

int VorAttrib::numProps(int& numProps) const {
    StateCall call(this, "numProps");
    if (call) call.out("numProps", numProps);
    numProps = part()->properties().numProps();
    return call.status(!call.unsupported());
}

int VorAttrib::deleteProp(int index) {
    StateCall call(this, "deleteProp");
    if (call) call.in("index", index);
    if (call.unsupported()) return call.status(0);
    if (part()->properties().deleteProp(index)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::deleteProp()\n", "Index out of range.\n");
    return call.status(0);
}

int VorAttrib::deleteProp(const VorString& key) {
    StateCall call(this, "deleteProp");
    if (call) call.in("key", key);
    // A key may first need its closing "::", which part() adds. It also warns when nothing is
    // found, so there is no message here.
    return call.status(!call.unsupported() && part()->deleteProp(key, false));
}

int VorAttrib::operator==(const VorAttrib& otherAttrib) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherAttrib", otherAttrib);
    // equals() is reached only when both are of the same kind.
    return call.status(typeID() == otherAttrib.typeID() && part()->equals(*otherAttrib.part()));
}
