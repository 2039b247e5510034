/*
 * Adds, finds, counts and deletes the properties of a node, with each public call journaled and
 * then passed to the property table in _block. Shared properties belong to the original, so adding
 * one to an instance is redirected there and replaces an equal one; other properties stay on the
 * node itself. Changes that may touch content still to be loaded call VorLateLoad::beforeChange()
 * before they reach the table.
 */
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::post;

int VorHierarchy::addProp(VorProperty* prop) {
    Call call(this, className, "addProp");
    if (call) call.in("prop", prop);
    if (!prop) {
        post(VorInfo::VorWARN, "VorHierarchy::addProp()\n", "NULL VorProperty detected.\n");
        return call.status(0);
    }
    if (_block.type() == VorINSTANCE) {
        VorProperty::Visibility visibility{};
        // On an instance the visibility decides which node gets the property, so failing to read
        // it ends the call. On other nodes it merely decides about beforeChange(), and a failure
        // there doesn't stop the adding.
        if (!prop->getVisibility(visibility)) {
            post(VorInfo::VorWARN, "VorHierachy::addProp()\n", "Failed determining property visibility.\n");
            return call.status(0);
        }
        if (visibility == VorProperty::VorPUBLIC_SHARED || visibility == VorProperty::VorHIDDEN_SHARED) {
            VorHierarchy* original = static_cast<_VorInstance&>(_block).originalNode();
            if (!original) {
                post(VorInfo::VorWARN, "VorHierarchy::addProp()\n", "Fail to find original node.\n");
                return call.status(0);
            }
            // A walk through a product says the same at each place: it takes the place of its equal.
            VorLateLoad::beforeChange(original);
            _VorPropTable& table = original->_block._properties;
            // The new property goes in at the place of its equal, which moves up by one and is
            // then deleted: with an equal at 2, insert at 2 and delete 3. The count and order stay
            // the same, and nothing is deleted if the insertion fails. Returning at once also
            // keeps the loop from running on over a changed table.
            for (int i = 0; i < table.numProps(); ++i)
                if (quill::impl(*table.begin()[i]).equals(quill::impl(*prop)))
                    return call.status(table.insertProp(i, prop) && table.deleteProp(i + 1));
            return call.status(original->addProp(prop));
        }
    }
    if (VorProperty::Visibility visibility{};
        prop->getVisibility(visibility) &&
        (visibility == VorProperty::VorPUBLIC_SHARED || visibility == VorProperty::VorHIDDEN_SHARED))
        VorLateLoad::beforeChange(this);
    if (_block._properties.addProp(prop)) return call.status(1);
    post(VorInfo::VorWARN, "VorHierarchy::addProp()\n", "Failed adding property to list.\n");
    return call.status(0);
}

int VorHierarchy::getProp(int index, VorString& key, VorProperty*& prop) const {
    Call call(this, className, "getProp");
    if (call) {
        call.in("index", index);
        call.out("key", key);
        call.out("prop", prop);
    }
    return call.status(_block._properties.getProp(index, key, prop));
}

int VorHierarchy::getProp(const VorString& key, VorProperty*& prop) const {
    Call call(this, className, "getProp");
    if (call) {
        call.in("key", key);
        call.out("prop", prop);
    }
    if (_block._properties.getProp(key, prop)) return call.status(1);
    // The item name is not in the table, so it is a fallback here: a real property with this key
    // wins, and numProps() doesn't count the item name.
    if (!_block.hasItemName() || !(quill::core(key) == "Name::")) return call.status(0);
    prop = _block.rare().itemName;
    return call.status(1);
}

int VorHierarchy::numProps(VorProperty::Visibility visType, int& numProps) const {
    Call call(this, className, "numProps");
    if (call) {
        call.in("visType", visType);
        call.out("numProps", numProps);
    }
    numProps = _block._properties.numProps(visType);
    return call.status(1);
}

int VorHierarchy::numProps(int& numProps) const {
    Call call(this, className, "numProps");
    if (call) call.out("numProps", numProps);
    numProps = _block._properties.numProps();
    return call.status(1);
}

int VorHierarchy::deleteProp(int index) {
    Call call(this, className, "deleteProp");
    if (call) call.in("index", index);
    // With three properties, index 2 is deleted straight away, while index 3 calls beforeChange()
    // first, as the table may have grown by the time of the deletion.
    if (index >= _block._properties.numProps()) VorLateLoad::beforeChange(this);
    return call.status(_block._properties.deleteProp(index));
}

int VorHierarchy::deleteProp(const VorString& key) {
    Call call(this, className, "deleteProp");
    if (call) call.in("key", key);
    // Unlike an index, a key can't be compared with the count, so this call is made each time.
    VorLateLoad::beforeChange(this);
    return call.status(_block._properties.deleteProp(key));
}
