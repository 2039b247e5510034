/*
 * Finds the node that a path of CAD ids leads to, and writes the path text for a list of nodes. A
 * search splits the path into one id per level, then goes down from the root depth first and backs
 * out of siblings that lead nowhere. It does so with one set of fields after another, in the order
 * of demands, until a way is found. The children of an assembly are indexed when first needed, and
 * later attempts of the same search use that index again.
 */
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <string>

using quill::post;

namespace {

using Fields = DecomposeCADID::Fields;

bool matches(VorHierarchy& node, const _DecomposeCADID& wanted, int fields) {
    _VorHierarchy& block = *_VorHierarchy::cast(&node);
    const JtString& name = block._getJtFullName();
    // Taking the text apart is slow, and every path passes all the siblings before its own.
    if (name.empty() || !(block.nameText() == wanted.name)) return false;
    if (fields & Fields::ID && block.number() != wanted.id) return false;
    _DecomposeCADID own;
    // A full name that can't be taken apart as an id doesn't match, whatever fields are asked for.
    return own.create(name) && own.compare(wanted, fields);
}

// The name "bolt" with the id 7 gives "bolt;7". These keys share a map with plain names, so a list
// may hold a node that merely reads alike; matches() checks the candidates anyway.
JtString keyOf(const JtString& name, int id) { return name + ";" + JtString(std::to_string(id)); }

} // namespace

// Where several siblings answer to an id, one after the other is tried.
_CadIdSearch::Nodes _CadIdSearch::findWay(VorHierarchy& root, const std::vector<_DecomposeCADID>& ids,
                                          int fields) {
    struct Step {
        // Points into the index, so its lists must stay where they are while deeper assemblies are
        // added.
        const Nodes* below; // those that may come next
        std::size_t nextChild;
    };
    std::vector<Step> steps;
    Nodes way;
    const auto enter = [&](VorHierarchy& node) {
        // The level that the node would take, counted from 1. For the root it is 1: its own id is
        // ids[0], and its children are looked up by ids[1].
        const std::size_t next = way.size() + 1;
        // The root is given. A file that places it elsewhere first may have changed its id.
        if (!matches(node, ids[next - 1], next == 1 ? fields & ~int(Fields::ID) : fields)) return;
        // An instance leads on through what it places. A node that places no assembly, or that
        // answers to the last id, gets no candidates.
        const auto* assembly = _VorAssembly::cast(quill::placedAt(&node));
        way.push_back(&node);
        steps.push_back(
            {assembly && next < ids.size() ? &children(*assembly, ids[next], fields) : nullptr, 0});
    };
    enter(root);
    while (!way.empty()) {
        // A way of full length ends the search unless isWanted turns it down; its last node is
        // then dropped and the next sibling tried.
        if (way.size() == ids.size() && (!isWanted || isWanted(way))) break;
        Step& last = steps.back();
        if (last.below && last.nextChild < last.below->size()) {
            // The counter moves on before enter() runs, because a push there may reallocate the
            // steps and leave last dangling.
            enter(*(*last.below)[last.nextChild++]);
        } else {
            way.pop_back();
            steps.pop_back();
        }
    }
    return way;
}

const _CadIdSearch::Nodes& _CadIdSearch::children(const _VorAssembly& assembly, const _DecomposeCADID& wanted,
                                                  int fields) {
    // Filled once for an assembly, with each child under its name and under name and id, so that
    // either kind of demand finds its list.
    const auto [known, isNew] = _assemblies.try_emplace(&assembly);
    auto& children = known->second;
    for (int i = 0; isNew && i < assembly.children().size(); ++i) {
        auto* child = static_cast<VorHierarchy*>(assembly.children().begin()[i]);
        _VorHierarchy& block = *_VorHierarchy::cast(child);
        const JtString& name = block.nameText();
        children[name].push_back(child);
        children[keyOf(name, block.number())].push_back(child);
    }
    return children[fields & Fields::ID ? keyOf(wanted.name, wanted.id) : wanted.name];
}

_CadIdSearch::Nodes _CadIdSearch::find(VorHierarchy& root, const JtString& path) {
    // The longer separator must go first, or its colon would be doubled. "A:\0B\0C" becomes
    // "A:B\0C", then "A:B:C", and at last "A:B:C:" with the closing colon.
    JtString text = path; // occurrence paths separate their ids by a backslash and a zero
    text.replace(JtString(":\\0"), JtString(":"));
    text.replace(JtString("\\0"), JtString(":"));
    if (!text.empty() && text[text.size() - 1] != ':') text.append(JtString::Unit(':'));
    std::vector<_DecomposeCADID> ids;
    if (!_DecomposeCADIDPath::DecomposePathString(text, ids)) return {};

    for (const int fields : demands)
        if (Nodes way = findWay(root, ids, fields); !way.empty()) return way;
    return {};
}

int _VorHierarchy::_getVorNodeByCadIdPath2(VorHierarchy* root, const JtString& path, VorHierarchy*& node,
                                           VorReference* reference) {
    // Both results are emptied before the search, so a failure leaves nothing of an earlier one.
    node = nullptr;
    if (reference) reference->clear();
    const std::vector<VorHierarchy*> way =
        root ? _CadIdSearch().find(*root, path) : std::vector<VorHierarchy*>();
    if (way.empty()) return 0;
    node = way.back();
    if (reference) quill::setNodes(*reference->_ensureImpl(), way);
    return 1;
}

// Goes by way of a reference: setPath() checks that the nodes form a path, getPath() writes it.
// The text stays empty on failure.
int _VorHierarchy::_generateNGID(VorEntityList* path, JtString& text) {
    const char* const heading = "_VorHierarchy::generateNGID() \n";
    text.clear();
    if (!path) {
        post(VorInfo::VorWARN, heading, "invalid input VorEntityList! \n");
        return 0;
    }
    VorReference reference;
    if (!reference.setPath(path)) {
        post(VorInfo::VorWARN, heading, "failed to set reference path. \n");
        return 0;
    }
    VorString written;
    if (!reference.getPath(written)) {
        post(VorInfo::VorERROR, heading, "Unable to generate reference path. \n");
        return 0;
    }
    text = quill::core(written);
    return 1;
}
