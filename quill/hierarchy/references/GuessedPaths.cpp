#include <quill/hierarchy/references/GuessedPaths.h>

#include <quill/core/Faults.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/FormerNames.h>
#include <quill/hierarchy/references/NodeWay.h>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;

GuessedPaths*& current() {
    static GuessedPaths* paths = nullptr;
    return paths;
}

/// The assembly that has lost the child which the link names, if its node isn't that one
const _VorAssembly* leftBy(const _VorReferenceLink& link, const VorHierarchy* above) {
    const _VorAssembly* const parent = _VorAssembly::cast(placedAt(above));
    const JtString& said = link.idInText(name);
    if (!parent || said.empty() || !parent->hasLeft(said)) return nullptr;
    _VorReferenceLink sought;
    sought.setReferenceId(name, said);
    const bool isThere =
        parentOf(link.node()) == &parent->node() &&
        (names(sought, *link.node()) || wasCalled(*_VorHierarchy::cast(link.node()), sought));
    return isThere ? nullptr : parent;
}

} // namespace

GuessedPaths::GuessedPaths(VorEntityList* faults)
    : _faults(faults), _around(std::exchange(current(), this)) {}

GuessedPaths::~GuessedPaths() { current() = _around; }

void GuessedPaths::tell(const _VorReference& path, VorHierarchy& start) {
    const VorHierarchy* above = &start;
    for (int i = 0; i < path.numLinks(); above = path.link(i++).node()) {
        const _VorReferenceLink& link = path.link(i);
        if (i == 0 && standsAbove(*link.node(), start)) continue;
        const _VorAssembly* const parent = leftBy(link, above);
        if (!parent) continue;
        const JtString& said = link.idInText(name);
        const _VorHierarchy& found = *_VorHierarchy::cast(link.node());
        const _VorHierarchy* const holder = _VorHierarchy::cast(found.parentNode());
        const JtString why = "A reference names '" + _DecomposeCADID(said).name + "', which has left '" +
                             parent->nameText() + "'. It leads to '" + found.nameText() + "' in '" +
                             (holder ? holder->nameText() : JtString()) + "' now, which may be another one.";
        JtString now;
        path.getPath(now, false);
        GuessedPaths* const here = current();
        if (here && !here->_told.insert(std::to_string(start.allocIndex()) + said.utf8() + now.utf8()).second)
            return;
        post(VorInfo::VorWARN, "VorReference::resolve()", lineEnd, why, lineEnd);
        if (here)
            addFault(here->_faults,
                     {VorFault::VorID_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                     why.utf8().c_str(), &start, toVorString(now));
        return;
    }
}

} // namespace quill
