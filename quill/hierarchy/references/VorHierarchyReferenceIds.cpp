/*
 * Stores and reads the ids by which references name a node. A stored kind has a row in one table,
 * and the row's index is also its slot in the node's referenceIds, where a hidden property holds
 * the id. The public setter checks type and text, builds the property and hands it to
 * addRefIdProp(), which keeps the index of nodes by id and the names in step. takePlaceIdsOf() and
 * goByPlace() carry the ids of a place from one node to another.
 */
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorProfiler.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodesById.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/Atoms.h>

#include <algorithm>

using quill::Call;
using quill::core;
using quill::lineEnd;
using quill::post;
using quill::StringId;
using quill::textOf;

namespace {

// The identifiers that are stored, each as a hidden property that travels with the node.
struct StoredId {
    VorHierarchy::VorRefIdType type;
    StringId key;
    // Also tells the ids of an item, which are shared, from those of a place, which belong to the
    // instance. The methods that carry ids over choose by it.
    VorProperty::Visibility visibility;
};
// The order here is the order of the slots in referenceIds, which needs room for each row.
constexpr StoredId storedIds[] = {
    {VorHierarchy::VorITEM_REFID_PDM, StringId::PLM_BV_UID, VorProperty::VorHIDDEN_SHARED},
    {VorHierarchy::VorITEM_REFID_CAD, StringId::CAD_ITEM_UID, VorProperty::VorHIDDEN_SHARED},
    {VorHierarchy::VorINST_REFID_PDM, StringId::PLM_INST_TH_UID, VorProperty::VorHIDDEN_INSTANCE},
    {VorHierarchy::VorINST_REFID_CAD, StringId::CAD_INST_UID, VorProperty::VorHIDDEN_INSTANCE},
    {VorHierarchy::VorINST_CLONE_PDM, StringId::PLM_CLONE_STABLE_INST_UID, VorProperty::VorHIDDEN_INSTANCE},
    {VorHierarchy::VorINST_CSID_SUBSET, StringId::PLM_SUBSET_CSID, VorProperty::VorHIDDEN_INSTANCE},
    {VorHierarchy::VorINST_CSID_MEMBER, StringId::PLM_MODELELEMENT_CSID, VorProperty::VorHIDDEN_INSTANCE},
};

int slotOf(VorHierarchy::VorRefIdType type) { // -1 for a type that isn't stored
    for (int i = 0; i < int(std::size(storedIds)); ++i)
        if (storedIds[i].type == type) return i;
    return -1;
}

// Null if the property can't be made or doesn't take its visibility; addRefIdProp() turns a null
// away.
VorEntityPtr<VorProperty> propertyOf(const StoredId& stored, const VorString& id) {
    const VorEntityPtr<VorProperty> property =
        VorEntityFactory::createProperty(quill::stringConstant(stored.key), id, 1, 1);
    return property && property->setVisibility(stored.visibility) ? property : nullptr;
}

} // namespace

int VorHierarchy::setReferenceId(VorRefIdType idType, const VorString& id) {
    Call call(this, className, "setReferenceId");
    if (call) {
        call.in("idType", idType);
        call.in("id", id);
    }
    const char* const heading = "VorHierarchy::setReferenceId()\n";
    if (id.isEmpty()) {
        post(VorInfo::VorWARN, heading, "The input Id is empty, need a valid Id!\n");
        return call.status(0);
    }
    // Item ids belong to what an instance places, so they have to be set there.
    if (_block.type() == VorINSTANCE && (idType == VorITEM_REFID_PDM || idType == VorITEM_REFID_CAD)) {
        post(VorInfo::VorWARN, heading, "Could not set item ids to an instance node!\n");
        return call.status(0);
    }
    const int slot = slotOf(idType);
    if (slot < 0) {
        post(VorInfo::VorWARN, heading, "Unsupported VorRefIdType value!\n");
        return call.status(0);
    }
    const StoredId& stored = storedIds[slot];
    // References within an assembly may begin with the assembly itself, by the id that it had.
    VorHierarchy* const placed = quill::placedAt(this);
    // This must run while the old id still stands. A shared id is announced in any case, an id of
    // the place only if an assembly is placed here and already had one: a first id can't have been
    // used by a reference yet.
    if (stored.visibility == VorProperty::VorHIDDEN_SHARED ||
        (_VorAssembly::cast(placed) && !_block._getReferenceId(idType).empty()))
        VorLateLoad::beforeChange(placed);
    _block.loadWhatNames(); // it may name a sibling by such an id alone
    const VorEntityPtr<VorProperty> property = propertyOf(stored, id);
    return call.status(property && _block.addRefIdProp(property, idType));
}

int VorHierarchy::getReferenceId(VorRefIdType idType, VorString& id) const {
    Call call(this, className, "getReferenceId");
    if (call) {
        call.in("idType", idType);
        call.out("id", id);
    }
    const JtString& text = _block._getReferenceId(idType);
    id = quill::toVorString(text);
    return call.status(!text.empty());
}

// Ids come from the slot, the name from the node itself. A type without a slot is warned of and
// then read like an id that was not set, so getReferenceId() reports failure on the empty text.
const JtString& _VorHierarchy::_getReferenceId(VorHierarchy::VorRefIdType idType) {
    _VorProfiler::Timer timer(_VorProfiler::referenceId);
    if (idType == VorHierarchy::VorITEM_REFID_NAME) return _getJtFullName();
    const int slot = slotOf(idType);
    if (slot < 0)
        post(VorInfo::VorWARN, "VorHierarchy::getReferenceId( VorHierarchy::VorRefIdType, char*& )", lineEnd,
             "Unsupported VorHierarchy::VorRefIdType value!", lineEnd);
    return textOf(slot < 0 ? nullptr : rare().referenceIds[slot].get());
}

int _VorHierarchy::addRefIdProp(VorProperty* prop, VorHierarchy::VorRefIdType idType) {
    const char* const heading = "VorHierarchy::addRefIdProp()\n";
    if (!prop) {
        post(VorInfo::VorWARN, heading, "NULL VorProperty detected.\n");
        return 0;
    }
    const int slot = slotOf(idType);
    if (slot < 0) return 0;
    if (rare().referenceIds[slot])
        post(VorInfo::VorWARN, heading, " Replacing an existing id value with ", textOf(prop), "!\n");
    // Null while there is no such index, and then nothing has to be kept in step.
    quill::NodesById* const all = quill::NodesById::made();
    // The entry is found by the old id, which is read from the slot. So it has to go before the
    // slot changes, and the new one can be added only afterwards; otherwise the node would still
    // be found by an id that it no longer has.
    if (all) all->remove(idType, _getReferenceId(idType), _node);
    // An id can serve as a name among siblings, so its change is framed like a renaming.
    beforeRenaming();
    makeRare().referenceIds[slot] = prop;
    afterRenaming();
    if (all) all->add(idType, _getReferenceId(idType), _node);
    return 1;
}

// Fills gaps only: an id that this node already has stays, and item ids are left out. A new
// property is made for each id taken over, so the two nodes don't share one.
void _VorHierarchy::takePlaceIdsOf(const _VorHierarchy& old) {
    for (std::size_t i = 0; i < std::size(storedIds); ++i)
        if (const auto& id = old.rare().referenceIds[i];
            id && !rare().referenceIds[i] && storedIds[i].visibility == VorProperty::VorHIDDEN_INSTANCE)
            addRefIdProp(propertyOf(storedIds[i], quill::toVorString(textOf(id))), storedIds[i].type);
}

// Gives the node the names and place ids of another place, while its item name and item ids remain
// its own.
void _VorHierarchy::goByPlace(const _VorHierarchy& place) {
    // Read before the names are swapped, since it is compared with the new name at the end.
    const JtString item = itemName();
    quill::NodesById* const all = quill::NodesById::made();
    for (std::size_t i = 0; i < std::size(storedIds); ++i) {
        const auto& [type, key, visibility] = storedIds[i];
        // The node's own place ids must go first, because takePlaceIdsOf() doesn't replace any. If
        // the node has a CAD id "a" and a PDM id, and the place has just the CAD id "b", the node
        // ends with "b" and no PDM id.
        if (!rare().referenceIds[i] || visibility != VorProperty::VorHIDDEN_INSTANCE) continue;
        if (all) all->remove(type, _getReferenceId(type), _node);
        makeRare().referenceIds[i] = nullptr;
    }
    takePlaceIdsOf(place);
    Names names = place.names();
    names.name = place.nameText();
    swapNames(names);
    _initialId = place._initialId;
    // Compared with the name that the node has after the swap; where the two agree, an empty text
    // is set instead.
    setItemName(item == ownName() ? JtString() : item);
}

// The way back from a property's key to the type of id. On false, idType is left as it was.
bool _VorHierarchy::refIdTypeOf(const JtString& key, VorHierarchy::VorRefIdType& idType) {
    for (const StoredId& stored : storedIds) {
        if (!(quill::stringConstantImpl(stored.key) == key)) continue;
        idType = stored.type;
        return true;
    }
    return false;
}

int _VorHierarchy::numRefIdProps() const {
    return int(std::ranges::count_if(rare().referenceIds, [](const auto& p) { return bool(p); }));
}

// Goes by the visibility of the property itself and not by the table, since addRefIdProp() takes a
// property with any visibility. One that is public on the instance counts too.
int _VorHierarchy::numInstanceRefIdProps() const {
    return int(std::ranges::count_if(rare().referenceIds, [](const auto& p) {
        return p && (quill::impl(*p).visibility() == VorProperty::VorPUBLIC_INSTANCE ||
                     quill::impl(*p).visibility() == VorProperty::VorHIDDEN_INSTANCE);
    }));
}
