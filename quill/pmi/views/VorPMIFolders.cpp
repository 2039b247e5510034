/*
 * Keeps the text properties of folders and the references held by design groups and view sets.
 * Properties live in the implementation's attribute list, where a number is turned into text in
 * place before it is handed out. References go through a References object built for the one call,
 * which adds, counts, reads or unsets them. The two kinds of holder split the targets: a design
 * group refuses a model view, and a view set accepts nothing else.
 */
#include <quill/pmi/VorPMIDesignGroup.h>
#include <quill/pmi/VorPMIViewSet.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/views/References.h>

using namespace quill;
using namespace quill::pmi;

namespace {

using Attribute = Jt::PMIAttrDesignGroup::Attribute;

/// Null, with a message, for a folder that has no such list.
std::vector<Attribute>* attributesOf(const VorPMIFolder& folder, const char* heading) {
    // A container is turned away before the data is looked at, so it gets this message even when
    // it has no implementation. The result points at the folder's own list, not a copy, so changes
    // made through it last.
    if (folder.isOfType(VorEntity::VorPMICONTAINER))
        post(VorInfo::VorERROR, heading, "Unsupported operation: ", "VorPMIContainer", "\n");
    else if (!folder.getImpl())
        post(VorInfo::VorDEBUG, heading, "PMI has no data as present time\n");
    else
        return &folder.getImpl()->designGroup.attributes;
    return nullptr;
}

/// Files may have numbers; the host knows only texts.
void turnIntoText(Attribute& attribute) {
    // Repeated calls do no harm, since the kind is TEXT after the first and the numbers are not
    // consulted again.
    if (attribute.kind == Attribute::TEXT) return;
    attribute.text =
        attribute.kind == Attribute::INTEGER ? formatInt(attribute.integer) : formatDouble(attribute.real);
    attribute.kind = Attribute::TEXT;
}

// Serves both getModelView overloads. A null reason means the caller did not ask for one, and the
// journal then leaves it out too.
int getViewOfSet(const VorPMIViewSet& set, int index, int& dstId, int& dstType, int* reason) {
    References views(set, VorPMIViewSet::className, "getModelView");
    if (Call& call = views.call) {
        call.in("index", index);
        call.out("dstId", dstId);
        call.out("dstType", dstType);
        if (reason) call.out("reason", *reason);
    }
    // The getters of a view set return no path, so the one read here goes into a local and is
    // dropped.
    VorString path;
    return views.read(index, {dstId, dstType, path, reason}, "the reference");
}

} // namespace

int VorPMIFolder::addDGProperty(const VorString& key, const VorString& value, const VorString& description) {
    Call call(this, className, "addDGProperty");
    if (call) {
        call.in("key", key);
        call.in("value", value);
        call.in("description", description);
    }
    std::vector<Attribute>* attributes = attributesOf(*this, "VorPMIFolder::addDGProperty( )\n");
    if (!attributes) return call.status(0);
    // knownTexts counts the leading attributes already seen to be text, and the reference moves
    // the stored counter itself. With three attributes and a counter of 0, this add converts
    // indexes 0 to 2 and leaves 3; the next add looks only at index 3, the one pushed below.
    for (std::size_t& known = getImpl()->knownTexts; known < attributes->size(); ++known)
        turnIntoText((*attributes)[known]);
    attributes->push_back(
        {.kind = Attribute::TEXT, .label = core(key), .description = core(description), .text = core(value)});
    return call.status(1);
}

int VorPMIFolder::getDGProperty(int index, VorString& key, VorString& value, VorString& description) const {
    Call call(this, className, "getDGProperty");
    if (call) {
        call.in("index", index);
        call.out("key", key);
        call.out("value", value);
        call.out("description", description);
    }
    // Cleared first, so each failing return leaves three empty texts.
    key = value = description = {};
    constexpr const char* heading = "VorPMIFolder::getDGProperty( )\n";
    std::vector<Attribute>* attributes = attributesOf(*this, heading);
    if (!attributes) return call.status(0);
    // With three properties, 0 to 2 are good. A negative index has to fail here, before the cast
    // to size_t would make it huge.
    if (index < 0 || index >= int(attributes->size())) {
        post(VorInfo::VorERROR, heading, "Supplied index out of bounds\n");
        return call.status(0);
    }
    Attribute& attribute = (*attributes)[std::size_t(index)];
    // The stored attribute itself is converted, although the method is const. knownTexts must not
    // move, since attributes before this one may still be numbers.
    turnIntoText(attribute);
    key = toVorString(attribute.label);
    value = toVorString(attribute.text);
    description = toVorString(attribute.description);
    return call.status(1);
}

// Design groups and containers

int VorPMIDesignGroup::addEntity(int dstId, int dstType, const VorString& path, int reason) {
    References entities(*this, className, "addEntity");
    journalLink(entities.call, dstId, dstType, path, reason);
    if (dstType == endModelView)
        return entities.refuse("( ).\n",
                               "ModelViews are referenced by VorPMIViewsets not VorPMIDesignGroups\n");
    return entities.add(dstId, dstType, path, reason);
}

int VorPMIDesignGroup::numEntities(int& count) const {
    return References(*this, className, "numEntities").count("count", count);
}

int VorPMIDesignGroup::getEntity(int index, int& dstId, int& dstType, VorString& path, int& reason) const {
    return References(*this, className, "getEntity").get(index, {dstId, dstType, path, &reason});
}

int VorPMIDesignGroup::getEntity(int index, int& dstId, int& dstType, VorString& path) const {
    return References(*this, className, "getEntity").get(index, {dstId, dstType, path});
}

int VorPMIDesignGroup::unsetEntity(int index) {
    return References(*this, className, "unsetEntity").unset(index);
}

// View sets

int VorPMIViewSet::addModelView(int dstId, int dstType, int reason) {
    References views(*this, className, "addModelView");
    if (Call& call = views.call) {
        call.in("dstId", dstId);
        call.in("dstType", dstType);
        call.in("reason", reason);
    }
    if (dstType != endModelView)
        return views.refuse("( )\n", "Only ModelViews can be referenced by Viewsets\n");
    // The path is empty because a view set takes none from its caller.
    return views.add(dstId, dstType, {}, reason, {}, "Failed to add the supplied reference\n", "( )\n");
}

int VorPMIViewSet::numModelViews(int& count) const {
    return References(*this, className, "numModelViews").count("count", count);
}

int VorPMIViewSet::getModelView(int index, int& dstId, int& dstType, int& reason) const {
    return getViewOfSet(*this, index, dstId, dstType, &reason);
}

int VorPMIViewSet::getModelView(int index, int& dstId, int& dstType) const {
    return getViewOfSet(*this, index, dstId, dstType, nullptr);
}

int VorPMIViewSet::unsetModelView(int index) {
    return References(*this, className, "unsetModelView").unset(index);
}
