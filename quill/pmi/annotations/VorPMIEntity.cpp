/*
 * Implements what PMI entities have in common: ids, names and the number of properties, and for
 * generic ones also attributes, type codes and visual validity. Each method opens a Call first, so
 * that calls on an entity without data are journalled too, and then works on the implementation
 * object. When that is missing, outputs get a fallback value and the result tells of the failure.
 */
#include <quill/journal/Call.h>
#include <quill/pmi/accessors/AttrProperties.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/views/PMIMulticadData.h>

using namespace quill;
using namespace quill::pmi;

int VorPMIEntity::getCadType() const {
    Call call(this, className, "getCadType");
    // Without an implementation object the answer is -1. It goes out through call.result, as it is
    // a value and not a 1 or 0 for success.
    return call.result(_impl ? _impl->referenceType() : -1);
}

int VorPMIEntity::getId() const {
    Call call(this, className, "getId");
    return call.result(_impl ? _impl->id() : -1);
}

int VorPMIEntity::setId(int id) {
    Call call(this, className, "setId");
    if (call) call.in("id", id);
    // A result of 0 can mean either that there is no implementation object or that it refused the
    // id.
    return call.status(_impl && _impl->setId(id));
}

int VorPMIEntity::getName(VorString& name) const {
    Call call(this, className, "getName");
    if (call) call.out("name", name);
    // Assigned in both cases, so on failure the caller's string is emptied and doesn't keep its
    // old text.
    name = _impl ? toVorString(_impl->name()) : VorString();
    if (!_impl)
        post(VorInfo::VorWARN, "VorPMIEntity::getName( )\n", "Failed to get the VorPMIEntity's name\n");
    return call.status(_impl != nullptr);
}

int VorPMIEntity::setName(const VorString& name) {
    Call call(this, className, "setName");
    if (call) call.in("name", name);
    if (_impl)
        _impl->setName(core(name));
    else
        post(VorInfo::VorERROR, "VorPMIEntity::setName( ).\n", "Failed to set the VorPMIEntity's name\n");
    return call.status(_impl != nullptr);
}

int VorPMIEntity::numProperties() const {
    Call call(this, className, "numProperties");
    if (!_impl) return call.result(0);
    // The kind decides which class _impl is cast to, and the casts are unchecked, so kind() must
    // agree with the object's real class.
    switch (_impl->kind()) {
    case _VorPMIEntityImpl::generic:
        // Called for its effect alone, as the result is dropped. It has to stay ahead of
        // numEntries, which must count after it has run.
        getMulticadData(*genericImpl(this)); // what reference geometry keeps in that record is no property
        return call.result(genericImpl(this)->numEntries());
    case _VorPMIEntityImpl::modelView:
        return call.result(static_cast<_VorPMIModelViewImpl*>(_impl)->numEntries());
    // Whatever is neither generic nor a model view is taken for a folder, so a new kind needs a
    // case of its own above this.
    default:
        return call.result(int(static_cast<_VorPMIFolderImpl*>(_impl)->designGroup.attributes.size()));
    }
}

// Generic entities

int VorPMIGenericEntity::addAttrProperty(const VorString& key, const VorString& value, int hidden) {
    Call call(this, className, "addAttrProperty");
    if (call) {
        call.in("key", key);
        call.in("value", value);
        call.in("hidden", hidden);
    }
    if (getImpl()) return call.status(getImpl()->setKeyValue(core(key), value, hidden));
    post(VorInfo::VorDEBUG, "VorPMIGenericEntity::addAttrProperty( ).\n",
         "PMI has no data as present time\n\n");
    return call.status(0);
}

int VorPMIGenericEntity::getAttrProperty(const VorString& key, VorString& value, int& hidden) const {
    return AttrProperties{*this, className, getImpl()}.get(key, value, hidden);
}

int VorPMIGenericEntity::getAttrProperty(int index, VorString& key, VorString& value, int& hidden) const {
    return AttrProperties{*this, className, getImpl()}.get(index, key, value, hidden);
}

int VorPMIGenericEntity::getPMIType(int& type, VorString& name) const {
    Call call(this, className, "getPMIType");
    if (call) {
        call.out("nPmiType", type);
        call.out("sPmiTypeName", name);
    }
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIGenericEntity::getPMIType( )\n");
    // On failure the type is -1 and the name is empty, so neither output is left unset.
    type = data ? data->pmiData().typeCode : -1;
    name = data ? toVorString(data->pmiData().typeName) : VorString();
    return call.status(data != nullptr);
}

int VorPMIGenericEntity::getParentPMIType(int& type, VorString& name) const {
    Call call(this, className, "getParentPMIType");
    if (call) {
        call.out("nParentPmiType", type);
        call.out("sParentPmiTypeName", name);
    }
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIGenericEntity::getParentPMIType( )\n");
    type = data ? data->pmiData().parentCode : -1;
    name = data ? toVorString(data->pmiData().parentName) : VorString();
    return call.status(data != nullptr);
}

int VorPMIGenericEntity::getVisualValidity(int& valid) const {
    Call call(this, className, "getVisualValidity");
    if (call) call.out("nValid", valid);
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIGenericEntity::getVisualValidity( )\n");
    // The fallback 0 is also a legal validity, so only the status separates a stored 0 from
    // missing data.
    valid = data ? data->pmiData().valid : 0;
    return call.status(data != nullptr);
}

int VorPMIGenericEntity::setVisualValidity(int valid) {
    Call call(this, className, "setVisualValidity");
    if (call) call.in("nValid", valid);
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIGenericEntity::setVisualValidity( )\n");
    // Only 0 and 1 are accepted. A 2, for example, returns 0 and leaves the stored validity as it
    // was.
    if (!data || (valid != 0 && valid != 1)) return call.status(0);
    data->pmiData().valid = valid;
    return call.status(1);
}
