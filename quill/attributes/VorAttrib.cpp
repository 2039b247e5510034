#include <quill/attributes/_VorAttrib.h>

#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>

using namespace quill;

VorString VorAttrib::name() const {
    Call call(this, className, "name");
    return call.result(toVorString(part()->name()));
}

int VorAttrib::setName(const VorString& name) {
    Call call(this, className, "setName");
    if (call) call.in("name", name);
    if (!name.isEmpty()) part()->setName(core(name));
    return call.status(0);
}

int VorAttrib::setScope(Scope attrScope) {
    Call call(this, className, "setScope");
    if (call) call.in("attrScope", attrScope);
    return call.status(part()->setScope(attrScope, VorHIERARCHY));
}

int VorAttrib::getScope(Scope& attrScope) const {
    Call call(this, className, "getScope");
    if (call) call.out("attrScope", attrScope);
    attrScope = part()->scope();
    return call.status(1);
}

int VorAttrib::addProp(VorProperty* prop) {
    Call call(this, className, "addProp");
    if (call) call.in("prop", prop);
    if (prop && part()->properties().addProp(prop)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::addProp()\n",
         prop ? "Failed adding property to list.\n" : "NULL VorProperty detected.\n");
    return call.status(0);
}

int VorAttrib::getProp(int index, VorString& key, VorProperty*& prop) const {
    Call call(this, className, "getProp");
    if (call) {
        call.in("index", index);
        call.out("key", key);
        call.out("prop", prop);
    }
    if (part()->properties().getProp(index, key, prop)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::getProp()\n", "Property getByIndex() failed.\n");
    return call.status(0);
}

int VorAttrib::getProp(const VorString& key, VorProperty*& prop) const {
    Call call(this, className, "getProp");
    if (call) {
        call.in("key", key);
        call.out("prop", prop);
    }
    if (part()->properties().getProp(key, prop)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::getProp()\n", "searchByKey() failed.\n");
    return call.status(0);
}

int VorAttrib::numProps(int& numProps) const {
    Call call(this, className, "numProps");
    if (call) call.out("numProps", numProps);
    numProps = part()->properties().numProps();
    return call.status(1);
}

int VorAttrib::deleteProp(int index) {
    Call call(this, className, "deleteProp");
    if (call) call.in("index", index);
    if (part()->properties().deleteProp(index)) return call.status(1);
    post(VorInfo::VorWARN, "VorAttrib::deleteProp()\n", "Index out of range.\n");
    return call.status(0);
}

int VorAttrib::deleteProp(const VorString& key) {
    Call call(this, className, "deleteProp");
    if (call) call.in("key", key);
    return call.status(part()->deleteProp(key, false));
}

int VorAttrib::operator==(const VorAttrib& otherAttrib) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherAttrib", otherAttrib);
    return call.status(typeID() == otherAttrib.typeID() && part()->equals(*otherAttrib.part()));
}
