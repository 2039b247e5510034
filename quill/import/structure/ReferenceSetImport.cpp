/*
 * Builds the reference sets of assemblies from texts stored on core nodes. While a node is open,
 * its sets, and the marks that give them tags, are collected in _open; wires read meanwhile join
 * sets of the node opened last. Closing a depth resolves the members and only then applies the
 * marks, so that these may be read before the sets they name. Bad input is reported as a warning
 * and passed over.
 */
#include <quill/import/structure/ReferenceSetImport.h>

#include <quill/core/Faults.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>

#include <algorithm>

using namespace quill;

namespace {

// Just the two characters that separate pieces can be escaped within a name or tag.
constexpr int escaped = escapeEquals | escapeComma;
const JtString incorrect = "Incorrect Reference Set property ";

JtString inQuotes(const JtString& text) { return "\"" + text + "\""; }

} // namespace

ReferenceSetImport::Node& ReferenceSetImport::openNode(VorHierarchy& node, std::size_t depth) {
    // Sets and marks of one node meet in the same entry, whichever comes first. It keeps the depth
    // it was opened with.
    const auto found = std::ranges::find(_open, &node, &Node::node);
    if (found != _open.end()) return *found;
    return _open.emplace_back(Node{&node, depth, {}, {}, false});
}

void ReferenceSetImport::create(VorHierarchy& node, const JtNode& core, std::size_t depth,
                                std::vector<Text> sets) {
    if (!_VorAssembly::cast(&node)) {
        const JtString why = "REFSETXXX property found on non-assembly node.";
        complain(incorrect + "\"" + why, "Incorrect Reference Set property: " + why, &node);
        return;
    }
    // Sets are made in the order of their numbers; those with equal numbers keep the order they
    // came in.
    std::ranges::stable_sort(sets, {}, &Text::number);
    Node& owner = openNode(node, depth);
    for (const Text& set : sets) createSet(owner, set);
    // The first assembly made from a core node is remembered. For a later one the sets must exist
    // by now, as their wires are matched by set name.
    if (const VorHierarchy* first = _firsts.try_emplace(&core, First{&core, &node}).first->second.node;
        first != &node)
        for (_VorReferenceSet* set : owner.sets) shareWires(*first, *set);
}

// The copies of an assembly share its parts, whose wires are read only once.
void ReferenceSetImport::shareWires(const VorHierarchy& first, _VorReferenceSet& copy) {
    VorReferenceSet* original = nullptr;
    if (!_VorReferenceSetManager::instance()->findByName(&first, copy.nameText(), original)) return;
    // Other members are left out, because each copy resolves its own from the stored text.
    for (const _VorReferenceSet::Member& member : static_cast<const _VorReferenceSet*>(original)->members())
        if (member.entity->isOfType(VorEntity::VorWIRE)) copy.addMember(member.entity);
}

// With no node open, the parent of the part owns the sets, so the part must then be a node. In
// that case the first unknown name ends the search with false, though the wire stays in the sets
// already found. With a node open, an unknown name only brings a warning and the rest are still
// tried.
bool ReferenceSetImport::addWire(VorEntity& wire, const JtString& names, const VorEntity* part) {
    const VorHierarchy* const owner =
        _open.empty() ? _VorHierarchy::cast(static_cast<const VorHierarchy*>(part))->parentNode()
                      : _open.back().node;
    if (!owner) return false;
    std::vector<JtString> pieces;
    splitEscapedString(names, ',', pieces);
    for (const JtString& piece : pieces) {
        const JtString name = unescaped(piece, &wire);
        if (VorReferenceSet* set = nullptr;
            _VorReferenceSetManager::instance()->findByName(owner, name, set)) {
            static_cast<_VorReferenceSet*>(set)->addMember(&wire);
        } else if (_open.empty()) {
            return false;
        } else {
            const JtString why =
                "Unable to find reference set referred to by \"QUILL MULICAD REFSET\" property. Ignoring...";
            complain(why, why, &wire, name);
        }
    }
    return true;
}

void ReferenceSetImport::createSet(Node& owner, const Text& stored) {
    const JtString& text = stored.text;
    std::vector<JtString> pieces;
    // "Bolts=1,2" gives the name "Bolts" and the member text "1,2"; "Bolts" alone makes a set
    // without imported members, and "a=b=c" is refused. Splitting comes before unescaping, or an
    // escaped equals sign in a name would separate too.
    splitEscapedString(text, '=', pieces);
    if (pieces.empty() || pieces.size() > 2) {
        const JtString why = "Value not correctly formatted " + inQuotes(text);
        complain(incorrect + "\"" + why, "Incorrect Reference Set property: " + why, owner.node);
        return;
    }
    const JtString name = unescaped(pieces[0], owner.node);
    _VorReferenceSetManager& manager = *_VorReferenceSetManager::instance();
    const auto refuse = [&](const JtString& why) { complain(incorrect + "\"" + why, why, owner.node, name); };
    if (!_VorReferenceSetManager::isGoodName(name))
        return refuse("Name of reference set does not meet expectations " + inQuotes(name) + ". Ignoring...");
    VorReferenceSet* known = nullptr; // from before this file: its members join
    // A set that this node already lists comes from an earlier text of the same import. It isn't
    // joined again but goes on to the check for names in use.
    if (manager.findByName(owner.node, name, known) && !std::ranges::count(owner.sets, known)) {
        owner.sets.push_back(static_cast<_VorReferenceSet*>(known));
        if (pieces.size() == 2) owner.sets.back()->setImportedMembers(pieces[1], stored.places);
        return;
    }
    if (manager.isNameInUse(owner.node, name))
        return refuse("Name of reference set " + inQuotes(name) + " is not unique. Ignoring...");
    // The cast holds because create turns away nodes that are no assemblies.
    auto* set = static_cast<_VorReferenceSet*>(
        manager.createReferenceSet(static_cast<VorAssembly*>(owner.node), toVorString(name)));
    if (!set) return;
    owner.sets.push_back(set);
    if (pieces.size() == 2) set->setImportedMembers(pieces[1], stored.places);
}

void ReferenceSetImport::keepMarks(VorHierarchy& node, std::size_t depth, const JtString& marks) {
    Node& owner = openNode(node, depth);
    owner.marks = marks;
    owner.hasMarks = true;
}

void ReferenceSetImport::finish(std::size_t depth) {
    // Entries close from the back up to the first shallower one, so nodes must be opened from the
    // top down. With depths 1, 2 and 3 open, finish(2) closes 3, then 2; finish(0) closes all.
    while (!_open.empty() && _open.back().depth >= depth) {
        Node owner = std::move(_open.back());
        _open.pop_back();
        // The manager is asked about the bare pointer, since a set that is gone must not be
        // touched when members are resolved below.
        std::erase_if(owner.sets, [](const _VorReferenceSet* set) { // by a callback of the host
            return !_VorReferenceSetManager::instance()->has(set);
        });
        const NamesInFile names(*owner.node);
        _VorReferenceSet::resolveImportedMembers(owner.sets, _faults);
        if (owner.hasMarks) applyMarks(owner);
    }
}

void ReferenceSetImport::applyMarks(const Node& owner) {
    if (!_VorAssembly::cast(owner.node)) {
        const JtString why = "\"REFSET_META\" property found on non-assembly node.";
        complain(incorrect + why, "Incorrect Reference Set property: " + why, owner.node);
        return;
    }
    const _VorReferenceSet* const model = _VorReferenceSetManager::instance()->findModelSet(owner.node);
    std::vector<JtString> pieces;
    splitEscapedString(owner.marks, ',', pieces);
    bool malformed = false;
    for (const JtString& piece : pieces) {
        std::vector<JtString> sides;
        splitEscapedString(piece, '=', sides);
        if (sides.size() != 2) {
            const JtString why = "Malformed Reference Set property \"REFSET_META\" property found";
            // One warning covers all malformed pieces of a node; the well-formed ones still count.
            if (!std::exchange(malformed, true)) complain(why, why, owner.node);
            continue;
        }
        const JtString name = unescaped(sides[1], owner.node);
        VorReferenceSet* set = nullptr;
        if (_VorReferenceSetManager::instance()->findByName(owner.node, name, set)) {
            const JtString tag = unescaped(sides[0], owner.node);
            // In "red=Body" the tag is "red" and the set "Body". A tag that the model set carries
            // is not given to a second set.
            if (!model || !std::ranges::count(model->tags(), tag)) // there is one model set, if any
                static_cast<_VorReferenceSet*>(set)->addTag(tag);
        } else {
            const JtString why =
                "Unable to find reference set referred to by \"REFSET_META\" property. Ignoring...";
            complain(why, why, owner.node, name);
        }
    }
}

// A failure is only reported: the caller goes on with whatever text unescapeString left, which
// began as the stored one.
JtString ReferenceSetImport::unescaped(const JtString& text, VorEntity* node) {
    JtString out = text;
    if (!unescapeString(text, out, escaped))
        complain("Incorrectly formatted reference set value: " + inQuotes(text) + ".",
                 "Incorrectly formatted reference set value", node, text);
    return out;
}

void ReferenceSetImport::complain(const JtString& line, const JtString& fault, VorEntity* node,
                                  const JtString& context) {
    post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, line, lineEnd);
    addFault(_faults,
             {VorFault::VorREFSET_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
             fault.utf8().c_str(), node, toVorString(context));
}
