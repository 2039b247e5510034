/*
 * Keeps a PMI sort method and direction, a list of excluded types, three ranked groupings and a
 * default model view together in one PMIView block of _VorUnitHierarchy. The block is made by
 * pmiView() at the first write, while the getters look at _pmiView directly and answer with
 * defaults when it is null, so asking creates nothing. The default model view takes a longer path:
 * setDefaultModelView checks its type and looks it up below the node, setDefaultView stores it,
 * and resolveDefaultModelView looks it up again from the node and notes the reference.
 */
#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/journal/Call.h>

#include <algorithm>

using quill::Call;
using quill::post;

// How a viewer is to sort a node's PMI, and which model view it shows first.

namespace {

// Viewers sort by the codes of records and of references, not by classes.
bool isSupportedPMIType(int code) {
    // Each pair is a first and a last code, both inclusive. Code 18 lies within {16, 20} and is
    // accepted; 21 falls between {16, 20} and {24, 24} and is refused.
    constexpr std::pair<int, int> spans[] = {
        {2, 2},     {4, 4},     {8, 8},     {16, 20},   {24, 24},   {26, 26},   {28, 29},   {32, 42},
        {60, 60},   {64, 66},   {68, 68},   {72, 72},   {99, 99},   {128, 130}, {132, 132}, {136, 136},
        {256, 258}, {260, 260}, {264, 264}, {272, 274}, {276, 276}, {280, 280}, {288, 290}, {292, 292},
        {296, 296}, {560, 563}, {565, 565}, {568, 569}, {576, 582}, {773, 780}};
    for (const auto& [first, last] : spans)
        if (code >= first && code <= last) return true;
    // This names only the general trouble; setPMISortExcludes adds a second message under its own
    // heading.
    post(VorInfo::VorWARN, "PMI types specified is not supported by QUILL.", "\n");
    return false;
}

} // namespace

// For writers only: each call announces a change of the node, even when the block exists already,
// and makes the block when it does not. A getter that went through here would alter the node by
// being asked.
_VorUnitHierarchy::PMIView& _VorUnitHierarchy::pmiView() {
    VorLateLoad::beforeChange(&_node);
    if (!_pmiView) _pmiView = std::make_unique<PMIView>();
    return *_pmiView;
}

int VorUnitHierarchy::setPMISortMethod(VorPMISortMethod sortMethod, VorPMISortDirection sortDir) {
    Call call(this, className, "setPMISortMethod");
    if (call) {
        call.in("sortMethod", sortMethod);
        call.in("sortDir", sortDir);
    }
    // Two comparisons that must agree. UNKNOWN with NONE gives true on both sides and passes,
    // which is how a host takes the sorting back; UNKNOWN with a real direction gives true against
    // false and is refused.
    if ((sortMethod == VorPMI_SORT_UNKNOWN) != (sortDir == VorPMI_SORT_NONE)) {
        post(VorInfo::VorERROR, "VorUnitHierarchy::setPMISortMethod()\n",
             "Both sort method and direction must ", "be none, not just one of them...\n");
        return call.status(0);
    }
    // Comes before the first write, so a failed read leaves the earlier method and direction as
    // they were.
    if (!quill::readUnread(this)) return call.status(0);
    _units.pmiView().method = sortMethod;
    _units.pmiView().direction = sortDir;
    return call.status(1);
}

int VorUnitHierarchy::getPMISortMethod(VorPMISortMethod& sortMethod, VorPMISortDirection& sortDir) const {
    Call call(this, className, "getPMISortMethod");
    if (call) {
        call.out("sortMethod", sortMethod);
        call.out("sortDir", sortDir);
    }
    // Without a block the answer is the same pair that a reset stores, so a caller can't tell
    // "never set" from "set back to none".
    const auto* view = _units._pmiView.get();
    sortMethod = view ? view->method : VorPMI_SORT_UNKNOWN;
    sortDir = view ? view->direction : VorPMI_SORT_NONE;
    return call.status(1);
}

int VorUnitHierarchy::setPMISortExcludes(int nNumTypes, int* nTypes) {
    Call call(this, className, "setPMISortExcludes");
    if (call) {
        call.in("nNumTypes", nNumTypes);
        call.array("nTypes", nNumTypes, nTypes);
    }
    const char* const heading = "VorUnitHierarchy::setPMISortExcludes(...)\n";
    // An empty list is refused too, so this method can't be used with a count of 0 to drop the
    // exclusions.
    if (nNumTypes < 1 || !nTypes) {
        post(VorInfo::VorWARN, heading, "number of types should be same as the types and greater than 0. \n");
        return call.status(0);
    }
    std::vector<int>& excluded = _units.pmiView().excludedTypes;
    // One unsupported code refuses the whole call and also empties what earlier calls had
    // collected. The check stops at the first such code, so later ones are not reported.
    if (!std::all_of(nTypes, nTypes + nNumTypes, isSupportedPMIType)) {
        excluded.clear();
        post(VorInfo::VorWARN, heading, "invalid PMI type specified. \n");
        return call.status(0);
    }
    // Calls add up and duplicates stay: {4, 8} followed by {8} leaves 4, 8, 8.
    excluded.insert(excluded.end(), nTypes, nTypes + nNumTypes);
    return call.status(1);
}

int VorUnitHierarchy::getPMISortExcludes(int& nNumTypes, int*& nTypes) const {
    Call call(this, className, "getPMISortExcludes");
    if (call) {
        call.out("nNumTypes", nNumTypes);
        call.outArray("nTypes", &nNumTypes, &nTypes);
    }
    const auto* view = _units._pmiView.get();
    nNumTypes = view ? int(view->excludedTypes.size()) : 0;
    // With a count of 0 the pointer is not written at all, so callers must look at nNumTypes
    // before they touch nTypes.
    if (nNumTypes) nTypes = quill::handOut(view->excludedTypes.data(), view->excludedTypes.size());
    return call.status(1);
}

// A grouping counts only beside those of the ranks before it; the first rank alone takes the structure.
int VorUnitHierarchy::addPMISortGrouping(VorPMISortNum sortNum, VorPMISortGrouping grouping,
                                         const VorString& custom) {
    Call call(this, className, "addPMISortGrouping");
    if (call) {
        call.in("sortNum", sortNum);
        call.in("grouping", grouping);
        call.in("custom", custom);
    }
    // Tested before the rank, so a custom grouping without its string is an error even for a rank
    // that would otherwise be ignored.
    if (grouping == VorPMI_SORT_CUSTOM && custom.isEmpty()) {
        post(VorInfo::VorERROR, "VorUnitHierarchy::addPMISortGrouping(...)\n",
             "for VorPMI_SORT_CUSTOM sort grouping, ", "custom string must be specified.\n");
        return call.status(0);
    }
    // Hosts that sort by more than three groupings lose only those.
    if (sortNum < VorPMI_SORT_FIRST || sortNum > VorPMI_SORT_THIRD) return call.status(1);
    auto& groupings = _units.pmiView().groupings;
    const auto isUnset = [](const auto& g) { return g.kind == VorPMI_SORT_UNSET; };
    // The rank serves as the index, so this looks at the slots before it. A third grouping needs
    // the first two; if one is unset, the call returns 0 without a message and stores nothing.
    if (std::any_of(groupings.begin(), groupings.begin() + sortNum, isUnset)) return call.status(0);
    if (sortNum != VorPMI_SORT_FIRST && grouping == VorPMI_SORT_ASSEMBLY_STRUCTURE) return call.status(0);
    // Replaces what the rank held. The string is kept for the custom kind alone, so
    // getPMISortGrouping never hands out text that belongs to no custom grouping.
    groupings[sortNum] = {grouping, grouping == VorPMI_SORT_CUSTOM ? custom : VorString()};
    return call.status(1);
}

int VorUnitHierarchy::getPMISortGrouping(VorPMISortNum sortNum, VorPMISortGrouping& grouping,
                                         VorString& custom) const {
    Call call(this, className, "getPMISortGrouping");
    if (call) {
        call.in("sortNum", sortNum);
        call.out("grouping", grouping);
        call.out("custom", custom);
    }
    // Set first because the early returns below report 1 as well; the caller then reads "unset"
    // and an empty string.
    grouping = VorPMI_SORT_UNSET;
    custom.clear();
    const auto* view = _units._pmiView.get();
    if (!view || sortNum < VorPMI_SORT_FIRST || sortNum > VorPMI_SORT_THIRD) return call.status(1);
    // The setter's check is not enough here: an earlier rank can be set back to UNSET while later
    // slots keep their values. Those then read as unset until the gap is filled again.
    for (int rank = 0; rank < sortNum; ++rank)
        if (view->groupings[rank].kind == VorPMI_SORT_UNSET) return call.status(1);
    grouping = view->groupings[sortNum].kind;
    custom = view->groupings[sortNum].custom;
    return call.status(1);
}

int VorUnitHierarchy::setDefaultModelView(const VorPMIReference& viewInformation) {
    Call call(this, className, "setDefaultModelView");
    if (call) call.in("viewInformation", viewInformation);
    constexpr int modelView = 98; // in the numbering that references to PMI use
    int type = 0;
    // Only a type that is known and differs from 98 is refused. An empty reference passes, since
    // it clears the default view, and so does one whose type can't be told yet.
    if (!viewInformation.isEmpty() && viewInformation.getEntityType(type) && type != modelView) {
        post(VorInfo::VorERROR, "VorUnitHierarchy::setDefaultModelView( )\n",
             "ViewInformation must point to a entity of type '98' to be identifying a model view.\n");
        return call.status(0);
    }
    // The argument is const, so the lookup works on a local reference. Its outcome is not asked
    // for: the view is stored either way and the call reports 1.
    VorPMIReference view;
    view = viewInformation;
    quill::find(*view._ensureImpl(), *this, quill::Reach::below);
    _units.setDefaultView(view);
    return call.status(1);
}

int VorUnitHierarchy::getDefaultModelView(VorPMIReference& viewInformation) const {
    Call call(this, className, "getDefaultModelView");
    if (call) call.out("viewInformation", viewInformation);
    viewInformation.clear();
    const VorPMIReference* view = _units.defaultModelView();
    if (view) {
        viewInformation = *view;
        quill::leadFrom(_units.unitNode(), *viewInformation._ensureImpl());
    }
    // Unlike the sorting getters, which report 1 along with defaults, this one reports 0 when
    // there is no view; the output has been cleared by then.
    return call.status(view != nullptr);
}

void _VorUnitHierarchy::setDefaultView(const VorPMIReference& view) {
    if (view.isEmpty()) return pmiView().defaultModelView.reset();
    // emplace() begins with a new reference, so nothing of an earlier default view is left when
    // the new one is assigned.
    pmiView().defaultModelView.emplace() = view;
    resolveDefaultModelView();
}

// Does nothing without a stored view, so it may be called at any time. The lookup has to precede
// noteReference, which is to get the path as the lookup left it.
void _VorUnitHierarchy::resolveDefaultModelView() {
    if (!_pmiView || !_pmiView->defaultModelView) return;
    _VorReference& path = *_pmiView->defaultModelView->_ensureImpl();
    quill::find(path, _node);
    quill::pmi::noteReference(_node, path);
}
