/*
 * Warns when a resolved path may lead to another node than the one its text names. A path goes
 * through tell() to findLost(), which compares its links with the assemblies they lead through,
 * and a loss goes on to say(), as does what tellOther() reports. While a Postponed is open on the
 * thread, tell() only marks it, and its own tell() does the search later. Both classes link their
 * objects through a pointer to the innermost one, so they have to end in the reverse order of
 * their making.
 */
#include <quill/hierarchy/references/GuessedPaths.h>

#include <quill/core/Faults.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/FormerNames.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodeWay.h>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;

GuessedPaths*& current() {
    static GuessedPaths* paths = nullptr;
    return paths;
}

GuessedPaths::Postponed*& postponed() {
    // One for each thread, so a Postponed holds back only the paths of its own thread.
    static thread_local GuessedPaths::Postponed* paths = nullptr;
    return paths;
}

/// What a text has said of the child that the link names. Siblings may share their names.
_VorReferenceLink childIn(const _VorReferenceLink& link) {
    _VorReferenceLink said;
    for (const auto type : searchOrder) said.setReferenceId(type, link.idInText(type));
    return said;
}

/// Whether a child of that name has left the assembly, or has given the name to another one.
bool hasLost(const _VorAssembly& parent, const JtString& fullName) {
    // An empty name says nothing that could be lost, so it never counts.
    return !fullName.empty() &&
           (parent.formerChildren().hasLeft(fullName) || !parent.childIndex().findFormer(fullName).empty());
}

/// Whether the node has that name, whatever its version and id, if the link says one.
bool isNamesake(const _VorReferenceLink& said, const VorHierarchy& node) {
    // A text without a name contradicts no node, so it passes.
    const JtString& before = said.idInText(name);
    const JtString now = _VorHierarchy::cast(&node)->_getReferenceId(name);
    return before.empty() || _DecomposeCADID(before).name == _DecomposeCADID(now).name;
}

// A null parent means that nothing is lost; the link number counts only beside a parent.
struct Lost {
    const _VorAssembly* parent = nullptr;
    int link = 0;
};

/// The first node that has left its assembly, as the text of the path leads down from the start; where that
/// doesn't lead on, its nodes do. Of the settled links nothing is asked.
Lost findLost(const _VorReference& path, VorHierarchy& start, const std::set<int>& settled) {
    VorHierarchy* above = &start;
    for (int i = 0; i < path.numLinks(); ++i) {
        VorHierarchy *const node = path.link(i).node(), *next = nullptr;
        const _VorAssembly* const parent = _VorAssembly::cast(placedAt(above));
        if (parent && !settled.contains(i)) {
            const _VorReferenceLink said = childIn(path.link(i));
            next = parentOf(node) == &parent->node() ? node : parent->childIndex().find(said);
            // The index may find a child by some of the identifiers only. It counts as there if
            // the text names it now or did formerly, so a renamed child gives no warning.
            const bool isThere = next && (names(said, *next) || wasCalled(*_VorHierarchy::cast(next), said));
            // Say the text names B under P, but the node stands in Q. In a link behind the first
            // that is enough, if P has no such child. The first link needs a sign in P that B has
            // left, and a node that doesn't stand above the start.
            const bool isOther = i > 0 && (parentOf(node) != &parent->node() || !isNamesake(said, *node));
            if (!isThere && (isOther || hasLost(*parent, said.idInText(name))) &&
                (i > 0 || !standsAbove(*node, start)))
                return {parent, i};
        }
        // The next link is judged below the child that the text means, even if the path went
        // elsewhere. Settled links, and those not below an assembly, go on from their node.
        above = next ? next : node;
    }
    return {};
}

} // namespace

GuessedPaths::GuessedPaths(VorEntityList* faults)
    : _faults(faults), _around(std::exchange(current(), this)) {}

GuessedPaths::~GuessedPaths() { current() = _around; }

GuessedPaths::Postponed::Postponed() : _around(std::exchange(postponed(), this)) {}

GuessedPaths::Postponed::~Postponed() { postponed() = _around; }

void GuessedPaths::Postponed::tell(const _VorReference& path, VorHierarchy& start) const {
    // An outer Postponed takes over the mark alone, not the settled links. The outermost one
    // searches, directly through tellLost(), as GuessedPaths::tell() would only mark it again.
    if (_isAny && _around)
        _around->_isAny = true;
    else if (_isAny)
        tellLost(path, start, _settled);
}

void GuessedPaths::tell(const _VorReference& path, VorHierarchy& start) {
    if (Postponed* const later = postponed())
        later->_isAny = true;
    else
        tellLost(path, start, {});
}

void GuessedPaths::tellLost(const _VorReference& path, VorHierarchy& start, const std::set<int>& settled) {
    const auto [parent, index] = findLost(path, start, settled);
    if (!parent) return;
    const _VorReferenceLink& link = path.link(index);
    const bool isOfNone = link.idInText(name) == JtString(nameOfNone); // found by what else it says
    const JtString said = isOfNone ? JtString() : link.idInText(name);
    const _VorHierarchy& found = *_VorHierarchy::cast(link.node());
    const _VorHierarchy* const holder = _VorHierarchy::cast(found.parentNode());
    // From here on this text hides the identifier type of the same name, which the lines above
    // still use.
    const JtString name = said.empty() ? found.nameText() : _DecomposeCADID(said).name;
    say("A reference names '" + name + "', which has left '" + parent->nameText() + "'. It leads to '" +
            found.nameText() + "' in '" + (holder ? holder->nameText() : JtString()) +
            "' now, which may be another one.",
        said, path, start);
}

// Doesn't ask for a Postponed: the caller already knows the link, so it is told at once.
void GuessedPaths::tellOther(const _VorReference& path, int link, const JtString& before,
                             VorHierarchy& start) {
    const _VorHierarchy& found = *_VorHierarchy::cast(path.link(link).node());
    say("A reference has led to '" + _DecomposeCADID(before).name + "'. It leads to '" + found.nameText() +
            "' now, which has one of its identifiers and may be another one.",
        before, path, start);
}

void GuessedPaths::say(const JtString& why, const JtString& said, const _VorReference& path,
                       VorHierarchy& start) {
    JtString now;
    path.getPath(now, false);
    GuessedPaths* const here = current();
    // The reason isn't part of the key: for the same start, name and path, only the first warning
    // gets through, whichever method it came from. Without a GuessedPaths nothing is remembered,
    // and the message is posted each time, with no fault added.
    if (here && !here->_told.insert(std::to_string(start.allocIndex()) + said.utf8() + now.utf8()).second)
        return;
    post(VorInfo::VorWARN, "VorReference::resolve()", lineEnd, why, lineEnd);
    if (here)
        addFault(here->_faults,
                 {VorFault::VorID_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                 why.utf8().c_str(), &start, toVorString(now));
}

} // namespace quill
