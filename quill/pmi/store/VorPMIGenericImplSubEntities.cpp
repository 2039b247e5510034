/*
 * Manages the items of compound entities, which exist either as keys in the holder's table or as
 * entities of their own. They stay keys until an item is asked for or added. loadSubEntities then
 * turns all of them into entities and takes their keys out of the table, and storeSubEntities
 * writes entities back as keys of the same shape. Counting and removing work on whichever form is
 * in use, and a filled _subEntities means the entities count.
 */
#include <quill/core/Message.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>

using namespace quill;
using namespace quill::pmi;
using E = VorEntity;

namespace {

// Each row ties a holder type to its item type, the list name its keys begin with and the type
// code its items get. Named items keep their first name and store it even when empty, while the
// others start without one and store it only once it is set.
constexpr struct Compound {
    E::TypeID holder, item;
    const char* list;
    int code;
    bool named;
} compounds[] = {
    {E::VorPMICOMPOSITEFEATURECONTROLFRAME, E::VorPMIFEATURECONTROLFRAME, "FCF", 129, true},
    {E::VorPMICALLOUTDIMENSION, E::VorPMIPARAMETERDIMENSION, "ParameterDimension", 782, false},
    {E::VorPMICALLOUTFITDESIGNATION, E::VorPMIPARAMETERFITDESIGNATION, "ParameterFitDesignation", 786, false},
    {E::VorPMILINEWELD, E::VorPMISURFACEFINISH, "SurfaceFinish", 65, true},
};

const Compound* compoundOf(E::TypeID holder) {
    const Compound* found = std::ranges::find(compounds, holder, &Compound::holder);
    return found == std::end(compounds) ? nullptr : found;
}

bool isInRange(int index, int count, const char* failure) {
    if (index >= 0 && index < count) return true;
    post(VorInfo::VorERROR, failure, "Supplied index out of bounds\n", "\n");
    return false;
}

} // namespace

JtString quill::pmi::datumReferenceKey(const IndexPath& path) {
    // The path holds compartment, datum group and reference, so {0, 1, 2} gives
    // "ToleranceCompartment[0].SecondaryDatum.Reference[2].datumRef". A group other than 0 or 1
    // counts as tertiary.
    const char* group = path[1] == 0 ? "PrimaryDatum" : path[1] == 1 ? "SecondaryDatum" : "TertiaryDatum";
    return formatKey("%s[%d].%s.%s[%d].%s", "ToleranceCompartment", path[0], group, "Reference", path[2],
                     "datumRef");
}

int _VorPMIGenericImpl::numSubEntities() const {
    const Compound* compound = compoundOf(type());
    // As long as no entity is loaded, the table is counted. A type without a row in compounds has
    // 0 items there.
    return _subEntities.empty() && compound ? countItems(compound->list) : int(_subEntities.size());
}

VorPMIEntity* _VorPMIGenericImpl::newSubEntity() {
    const Compound* compound = compoundOf(type());
    if (!compound) return nullptr;
    VorPMIEntity* sub = newEntity(compound->item).handOut();
    adoptSubEntity(*sub);
    _VorPMIGenericImpl& item = *genericImpl(sub);
    item.initNameAndId(id());
    // This has to follow initNameAndId, which would return early if the code were already set. The
    // item shares the holder's id.
    item._record.typeCode = std::uint16_t(compound->code);
    if (!compound->named) item.setName({});
    return sub;
}

int _VorPMIGenericImpl::addSubEntity(VorPMIEntity*& sub) {
    // Stored items must be loaded first: with one entity in _subEntities, numSubEntities no longer
    // looks at the table and would miss them.
    loadSubEntities();
    sub = newSubEntity();
    return 1;
}

int _VorPMIGenericImpl::getSubEntity(int index, VorPMIEntity*& sub) {
    if (!isInRange(index, numSubEntities(), "Failed to get ")) return 0;
    loadSubEntities();
    sub = _subEntities[std::size_t(index)];
    return 1;
}

int _VorPMIGenericImpl::unsetSubEntity(int index) {
    if (!isInRange(index, numSubEntities(), "Failed to unset ")) return 0;
    // An item that is still only keys is removed without loading the rest. The row exists here,
    // because without one the count would be 0 and the index out of range.
    if (_subEntities.empty()) return removePath(itemKey(compoundOf(type())->list, index));
    dropSubEntity(std::size_t(index));
    return 1;
}

void _VorPMIGenericImpl::loadSubEntities() {
    // Entities that are already there make the count 0, so loading happens once.
    const int count = _subEntities.empty() ? numSubEntities() : 0;
    if (count == 0) return;
    for (int i = 0; i < count; ++i) newSubEntity();

    const JtString list = compoundOf(type())->list;
    std::vector<Atom> taken;
    for (const auto& [key, value] : entries()) {
        int close = 0;
        const int index = beginsWith(key->text(), list) ? indexAt(key->text(), list.size(), close) : -1;
        if (index < 0 || index >= count) continue;
        const bool isMarker = close + 1 == key->text().size();
        // A key that goes on after the bracket with something other than a dot is not part of the
        // item and stays with the holder.
        if (!isMarker && key->text()[close + 1] != '.') continue;
        taken.push_back(key);
        _VorPMIGenericImpl& item = *genericImpl(_subEntities[std::size_t(index)]);
        // For "FCF[0].name", close is 5 and the item's own key starts at 7, which leaves "name".
        const JtString own = key->text().part(close + 2);
        if (own == "name")
            item.setName(value->text());
        else if (!item.takeValidation(own, value->text(), E::VorPMIANNOTATION))
            item.putAtoms(own, value);
    }
    // If these keys stayed, the items would come back from the table as soon as the last entity
    // was dropped.
    for (const Atom& key : taken) removeKey(key->text());
}

void _VorPMIGenericImpl::storeSubEntities(PMIPropData& into, const DestinationText& textOf) const {
    const auto put = [&](const JtString& key, const JtString& text, bool hidden = true) {
        into.addProperty(sharedKey(key), Jt::make<PMIPropAtom>(text, hidden, 0));
    };
    // Items that were never loaded are still keys in the holder's own table, so there is nothing
    // to write for them.
    if (_subEntities.empty()) return;
    const Compound& compound = *compoundOf(type());
    int index = 0;
    for (const auto& sub : _subEntities) {
        const _VorPMIGenericImpl& item = *genericImpl(sub);
        // Numbers are given anew in list order, so a dropped item leaves no gap.
        const JtString marker = itemKey(compound.list, index++), below = marker + ".";
        put(marker, {});
        for (const auto& [key, value] : item.entries())
            into.addProperty(sharedKey(below + key->text()), value);
        if (const _VorCADPropertyStore* store = item.validationStore())
            for (const auto& [key, value] : store->annotationProperties()) put(below + key, value, false);
        if (compound.named || !item.name().empty()) put(below + "name", item.name());
        // Only references with a full path of compartment, group and reference can be given a
        // datum key.
        for (const Association* record : item.referenceList(1))
            if (const IndexPath path = item.indexPathOf(*record, 1); path.size() == 3)
                put(below + datumReferenceKey(path), textOf(*record));
    }
}
