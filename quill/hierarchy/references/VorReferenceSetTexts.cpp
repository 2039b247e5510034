/*
 * Turns the reference sets of an assembly into property texts and back. exportReferenceSets()
 * indexes the children once, and memberText() and placeText() use that index to name each part by
 * the child that stands for it. For reading, resolveImportedMembers() builds the same index and
 * lets each set match its stored texts with parts. Both directions rely on members and places
 * being in the same order and escaped alike. Names that lead to no part on reading are reported
 * and left out.
 */
#include <quill/attributes/properties/PropertyWriter.h>
#include <quill/core/Faults.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>

using quill::addFault;
using quill::FaultKind;
using quill::lineEnd;
using quill::post;

// A file keeps the sets of an assembly as texts: "name=member,member", and "tag=name" for all tags of all
// sets. Members are named by the child that places them, with a mark for the kind of data they stand for.

namespace {

// Commas and equals signs separate the pieces of these texts, so names must have theirs escaped;
// reading has to unescape with the same flags.
constexpr int escaped = quill::escapeEquals | quill::escapeComma;
constexpr FaultKind refsetFault{VorFault::VorREFSET_FAULT, VorFault::VorWARNING_SEVERITY,
                                VorFault::VorIMPORT_CATEGORY};

struct HintMark {
    VorReferenceSet::DataHint hint;
    const char* text;
};
// A mark stands in front of the name: "[WF]Frame" is Frame with the wireframe hint.
constexpr HintMark hintMarks[] = {{VorReferenceSet::VorPOINTSET, "[PT]"},
                                  {VorReferenceSet::VorWIREFRAME, "[WF]"},
                                  {VorReferenceSet::VorLIGHTWEIGHT, "[LW]"}};

void warn(const char* before, const JtString& name, const char* after) {
    post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, before, name, after, lineEnd);
}

} // namespace

/// The parts that the children of an assembly are or place, and by which children. A part that stands there
/// itself is named so, another one by its oldest instance.
class _VorReferenceSet::PartsBelow {
  public:
    explicit PartsBelow(const VorAssembly& assembly) {
        for (VorEntity* entity : static_cast<const _VorAssembly&>(assembly).children()) {
            auto* node = static_cast<VorHierarchy*>(entity);
            if (node->isOfType(VorASSEMBLY)) continue;
            VorPart* part = _VorPart::cast(quill::placedAt(node));
            _VorHierarchy* child = _VorHierarchy::cast(node);
            // The name is entered even if the child leads to no part, so has() knows it while
            // find() gives null; importMember() words its fault by that.
            std::vector<VorPart*>& namesakes = _byName[child->nameText()];
            if (!part) continue;
            // Counts different parts, not children: three instances named "Bolt" of one part give
            // one entry, two parts of that name give two. The address of the list can serve as a
            // key because an unordered_map doesn't move its elements when it grows.
            if (_known.emplace(&namesakes, part).second) namesakes.push_back(part);
            _VorHierarchy*& known = _children.try_emplace(part, child).first->second;
            // With instances of allocIndex 30 and 12 and then the part itself, `known` goes from
            // 30 to 12 to the part, and no later instance replaces it.
            if (node == part || (&known->node() != part && node->allocIndex() < known->node().allocIndex()))
                known = child;
        }
    }

    bool has(const JtString& name) const { return _byName.contains(name); }
    bool areSeveral(const JtString& name) const {
        const auto found = _byName.find(name);
        return found != _byName.end() && found->second.size() > 1;
    }

    /// A name that stands several times in a set means as many of its parts: the last ones, in their order.
    /// `left` says how often it still comes after this.
    VorPart* find(const JtString& name, std::size_t left) const {
        const auto found = _byName.find(name);
        if (found == _byName.end() || found->second.empty()) return nullptr;
        // With parts A, B, C of one name, a set that says it twice gets B (left 1), then C (left
        // 0). More repeats than parts stay within the list: left 5 gives A.
        return found->second.rbegin()[std::ptrdiff_t(std::min(left, found->second.size() - 1))];
    }

    /// Null for a part that stands elsewhere.
    _VorHierarchy* childFor(const VorPart& part) const {
        const auto found = _children.find(&part);
        return found == _children.end() ? nullptr : found->second;
    }

  private:
    std::unordered_map<JtString, std::vector<VorPart*>> _byName;
    std::set<std::pair<const void*, VorPart*>> _known;
    std::unordered_map<const VorPart*, _VorHierarchy*> _children;
};

// Must skip the same members as memberText(), because reading pairs places with names by position.
// For that reason one ambiguous name brings out the places of all these members; without any, the
// names are enough and the text is empty.
JtString _VorReferenceSet::placeText(const PartsBelow& parts) const {
    JtString text;
    bool isNeeded = false;
    for (const Member& member : _members) {
        _VorHierarchy* const child = member.part ? parts.childFor(*member.part) : nullptr;
        if (!child) continue;
        isNeeded |= parts.areSeveral(child->nameText());
        text.append(text.empty() ? "" : ",").append(quill::escapeString(child->_getJtFullName(), escaped));
    }
    return isNeeded ? text : JtString();
}

// Accepts a path of exactly one link, so a direct child of the context. Null sends importMember()
// back to the name.
VorPart* _VorReferenceSet::partAt(const JtString& place) const {
    _VorReference path;
    if (!path.setPath(place, false) || path.numLinks() != 1) return nullptr;
    const _VorAssembly& context = static_cast<const _VorAssembly&>(_context);
    return _VorPart::cast(quill::placedAt(context.childIndex().find(path.link(0))));
}

// Only reports; the null from childFor() is what keeps these parts out of the texts. A part counts
// as replaced, and isn't reported, when the set also holds the last part of that name below the
// assembly.
void _VorReferenceSet::reportLeft(const PartsBelow& parts, VorEntityList* faults) const {
    for (const Member& member : _members) {
        if (!member.part) continue;
        if (parts.childFor(*member.part)) continue;
        const JtString& name = _VorHierarchy::cast(member.part)->nameText();
        if (_members.contains(parts.find(name, 0))) continue; // its next edition
        const JtString why = "Reference set \"" + _name + "\" holds a part named \"" + name +
                             "\" that has left its assembly. The file goes without.";
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, why, lineEnd);
        addFault(faults,
                 {VorFault::VorREFSET_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                 why.utf8().c_str(), &_context, quill::toVorString(name));
    }
}

// "[PMI]" comes once, at the front, however many such entities there are. With one of them, a
// wireframe part Frame and a part Bolt without a hint, the text is "[PMI],[WF]Frame,Bolt".
JtString _VorReferenceSet::memberText(const PartsBelow& parts) const {
    const auto isPMI = [](const Member& member) { return member.entity->isOfSubType(VorPMIENTITY); };
    JtString text = std::ranges::any_of(_members, isPMI) ? "[PMI]" : "";
    for (const Member& member : _members) {
        const _VorHierarchy* child = member.part ? parts.childFor(*member.part) : nullptr;
        if (!child) continue; // wires and reference geometry name their sets themselves
        if (!text.empty()) text += ",";
        for (const HintMark& mark : hintMarks)
            if (mark.hint == member.hint) text += mark.text;
        text += quill::escapeString(child->nameText(), escaped);
    }
    return text;
}

// A null context asks for the sets of all assemblies. A set that holds the member twice is still
// named once, thanks to setsThatHold().
JtString quill::referenceSetNames(VorEntity& member, const VorHierarchy* context) {
    const auto sets = setsThatHold(member);
    if (!sets) return {};
    JtString names;
    for (const VorEntity* each : items(*sets))
        if (const auto& set = static_cast<const _VorReferenceSet&>(*each);
            (!context || set.context() == context) && set.isInContext(member))
            names.append(names.empty() ? "" : ",").append(escapeString(set.nameText(), escaped));
    return names;
}

int _VorReferenceSet::addTag(const JtString& tag) {
    if (tag.empty()) return 0;
    _tags.push_back(tag);
    _VorReferenceSetManager::instance()->noteModelSet(*this);
    return 1;
}

void _VorReferenceSet::resolveImportedMembers(std::span<_VorReferenceSet* const> sets,
                                              VorEntityList* faults) {
    if (sets.empty()) return;
    // One index serves all sets of the span, so they must share a context.
    const PartsBelow parts(sets.front()->_context);
    for (_VorReferenceSet* set : sets) set->importMembers(parts, faults);
}

void _VorReferenceSet::importMembers(const PartsBelow& parts, VorEntityList* faults) {
    // Goes from the back, so that removeAt() doesn't shift members still to be looked at.
    for (std::size_t i = _members.size(); i-- > 0;) {
        if (isInContext(*_members[i].entity)) continue;
        removeAt(i);
        const char* const why = "Unable to locate wire in context of loaded reference set.";
        warn(why, {}, "");
        addFault(faults, refsetFault, why, &_context);
    }
    if (_importedMembers.empty()) return;

    std::vector<JtString> members, places;
    quill::splitEscapedString(_importedMembers, ',', members);
    std::erase(members, JtString("[PMI]")); // reference geometry finds its sets itself
    quill::splitEscapedString(_importedPlaces, ',', places);
    // "[PMI]" is gone by now, since it has no place. Missing places become empty, which means a
    // search by name: "[PMI],Bolt,Nut" without places gives two members and two empty places.
    places.resize(members.size());
    std::unordered_map<JtString, std::size_t> left;
    for (const JtString& member : members) ++left[member];
    // The count falls with each repeat: for "Pin,Nut,Pin" the calls get 1, 0 and 0, which is how
    // find() tells the two pins apart.
    for (std::size_t i = 0; i < members.size(); ++i)
        importMember(members[i], places[i], --left[members[i]], parts, faults);
}

void _VorReferenceSet::importMember(const JtString& text, const JtString& place, std::size_t left,
                                    const PartsBelow& parts, VorEntityList* faults) {
    DataHint hint = VorNOHINT;
    JtString name = text;
    for (const HintMark& mark : hintMarks)
        if (hint == VorNOHINT && text.find(mark.text) == 0) {
            hint = mark.hint;
            name.remove(0, JtString(mark.text).size());
        }
    if (!quill::unescapeString(name, name, escaped)) {
        warn("Incorrectly formatted reference set value: \"", text, "\".");
        addFault(faults, refsetFault, "Incorrectly formatted reference set value", &_context,
                 quill::toVorString(text));
    }
    JtString address;
    // The place is tried first, as it can tell apart parts that share a name.
    VorPart* part =
        !place.empty() && quill::unescapeString(place, address, escaped) ? partAt(address) : nullptr;
    if (!part) part = parts.find(name, left);
    if (part) {
        addMember(part, hint);
        return;
    }
    warn("Unable to locate child member \"", name, "\" of reference set.");
    const char* const what = parts.has(name) ? "part" : "member";
    addFault(faults, refsetFault,
             ("Unable to locate child " + std::string(what) + " \"" + name.utf8() + "\" of reference set.")
                 .c_str(),
             &_context);
}

void _VorReferenceSetManager::exportReferenceSets(VorHierarchy* node, VorEntityList* faults) {
    const _VorAssembly* assembly = _VorAssembly::cast(node);
    if (!assembly || !assembly->Jtmember() || setsOf(node).empty()) return;
    const _VorReferenceSet::PartsBelow parts(*assembly);
    quill::PropertyWriter writer(*assembly->Jtmember());
    const auto add = [&](const std::string& key, const JtString& value) {
        writer.put({Jt::make<JtStringPropAtom>(JtString(key)), Jt::make<JtStringPropAtom>(value)});
    };
    JtString tags;
    int ordinal = 0;
    for (const _VorReferenceSet* set : setsOf(node)) {
        set->reportLeft(parts, faults);
        const JtString name = quill::escapeString(set->nameText(), escaped);
        // Numbers follow the order of the sets and are padded to three digits: 7 becomes "007",
        // 1000 stays. The places get the same number, which ties them to their members.
        std::string number = std::to_string(++ordinal);
        if (number.size() < 3) number.insert(0, 3 - number.size(), '0');
        add("REFSET" + number, name + "=" + set->memberText(parts));
        if (const JtString places = set->placeText(parts); !places.empty())
            add(quill::membersOfSetKey + number, places);
        // All sets share this text: tags A and B on a set Main add "A=Main,B=Main".
        for (const JtString& tag : set->tags())
            tags +=
                (tags.empty() ? JtString() : JtString(",")) + quill::escapeString(tag, escaped) + "=" + name;
    }
    if (!tags.empty()) add("REFSET_META", tags);
}
