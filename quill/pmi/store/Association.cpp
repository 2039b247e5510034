/*
 * Implements the ends of associations, the numbering of references and the reports of paths that
 * lead nowhere. An End keeps an id, a type and a path, and the path may stay unresolved until
 * resolveIn or LostPaths::resolve finds its nodes. liesIn and liesBelow look at the resolved nodes
 * alone, so they are of use after that step. Paths that can't be found are kept as they are and
 * reported through reportLost.
 */
#include <quill/pmi/store/Association.h>

#include <quill/core/Faults.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

#include <algorithm>

namespace quill::pmi {

// The last number of the path is overwritten, and those before it decide. After {1, 2, 4}, the
// path {1, 2, 0} becomes {1, 2, 5}; after {1, 1, 4}, it becomes {1, 2, 0}.
void followUp(IndexPath& path, const IndexPath& before) {
    if (path.empty()) return;
    const bool follows =
        before.size() == path.size() && std::equal(path.begin(), path.end() - 1, before.begin());
    path.back() = follows ? before.back() + 1 : 0;
}

bool isMemberOfView(const End& destination, int reason, const VorUnitHierarchy& node) {
    return destination.type() == endModelView && reason != reasonGroupsView && destination.liesIn(node);
}

End::End(int id, int type, const JtString& path) {
    setPath(path, false);
    setId(id);
    entityType = type;
}

// The reference must have its implementation already, as it is dereferenced without a test.
End::End(const VorPMIReference& reference)
    : _VorPMIReference(*static_cast<const _VorPMIReference*>(reference.impl())) {}

JtString End::path(VorUnitHierarchy* start) const { return textFrom(start, *this); }

void End::setId(int id) {
    // An id of -1 means none, and id() gives -1 back in that case.
    hasEntityId = id != -1;
    entityId = id;
}

void End::copyTo(VorPMIReference& reference, VorUnitHierarchy* owner) const {
    auto& copy = *static_cast<_VorPMIReference*>(reference._ensureImpl());
    copy.entityType = entityType;
    copy.hasEntityId = hasEntityId;
    copy.entityId = entityId;
    // The path is assigned through the base class, apart from the fields above, because it may
    // have to be rewritten to start at the owner.
    static_cast<_VorReference&>(copy) =
        owner ? pathFrom(*owner, *this) : static_cast<const _VorReference&>(*this);
}

VorUnitHierarchy* End::unitFrom(VorUnitHierarchy& node) const {
    if (numLinks() == 0) return &node;
    VorHierarchy* end = endOf(*this);
    if (!end) { // the nodes may have come since the reference was made
        // The search works on a copy, so this const method leaves the end itself unresolved.
        _VorReference path = *this;
        if (find(path, node)) end = endOf(path);
    }
    return end ? &_VorUnitHierarchy::cast(end)->unitNode() : nullptr;
}

bool End::liesIn(const VorUnitHierarchy& node) const { return numLinks() == 0 || endOf(*this) == &node; }

bool End::liesBelow(VorUnitHierarchy& node) const {
    // Any resolved node but the given one counts as below it; the tree isn't searched.
    const VorHierarchy* const end = endOf(*this);
    return end && end != &node;
}

static void reportLost(VorHierarchy& node, const JtString& text, VorEntityList* faults) {
    post(VorInfo::VorWARN, "Unable to resolve PMI association: ", "\"", text, "\"", " for node: ", "\"",
         node.name(), "\"", lineEnd);
    addFault(faults, {VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
             "Unable to resolve PMI association.", &node, toVorString(text));
}

void End::resolveIn(VorHierarchy& node, Reach reach, VorEntityList* faults) {
    // An end without a path lies in the node itself and needs no search.
    if (numLinks() != 0 && !find(*this, node, reach)) reportLost(node, path(), faults);
}

void LostPaths::resolve(End& end) {
    // Silent for an end without a path, for one whose nodes are found and for one that leads into
    // a file that wasn't read.
    if (end.numLinks() == 0 || find(end, _node) || leadsIntoUnread(end)) return;
    const JtString text = end.path();
    // Remembering the text keeps a later add of the same path quiet.
    _known.insert(text);
    reportLost(_node, text, _faults);
}

void LostPaths::add(const _VorReference& path) {
    if (leadsIntoUnread(path)) return;
    JtString text;
    if (path.getPath(text, false)) add(text);
}

void LostPaths::add(const JtString& path) {
    // insert tells whether the path is new, so the same text added twice is reported once.
    if (_known.insert(path).second) reportLost(_node, path, _faults);
}

} // namespace quill::pmi

JtString VorPMIAttrAssociation::destinationText(VorUnitHierarchy& node, int id) const {
    return quill::pmi::formatReferenceText(id, destination.type(), destination.path(&node), reason);
}
