#include <quill/core/Faults.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>

using quill::addFault;
using quill::FaultKind;
using quill::lineEnd;
using quill::post;

// A file keeps the sets of an assembly as texts: "name=member,member", and "tag=name" for all tags of all
// sets. Members are named by the child that places them, with a mark for the kind of data they stand for.

namespace {

constexpr int escaped = quill::escapeEquals | quill::escapeComma;
constexpr FaultKind refsetFault{VorFault::VorREFSET_FAULT, VorFault::VorWARNING_SEVERITY,
                                VorFault::VorIMPORT_CATEGORY};

struct HintMark {
    VorReferenceSet::DataHint hint;
    const char* text;
};
constexpr HintMark hintMarks[] = {{VorReferenceSet::VorPOINTSET, "[PT]"},
                                  {VorReferenceSet::VorWIREFRAME, "[WF]"},
                                  {VorReferenceSet::VorLIGHTWEIGHT, "[LW]"}};

void warn(const char* before, const JtString& name, const char* after) {
    post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, before, name, after, lineEnd);
}

} // namespace

JtString _VorReferenceSet::memberText() const {
    const auto isPMI = [](const Member& member) { return member.entity->isOfSubType(VorPMIENTITY); };
    JtString text = std::ranges::any_of(_members, isPMI) ? "[PMI]" : "";
    for (const Member& member : _members) {
        if (!member.part) continue; // the others name their sets themselves
        if (!text.empty()) text += ",";
        for (const HintMark& mark : hintMarks)
            if (mark.hint == member.hint) text += mark.text;
        const _VorHierarchy* child = childThatPlaces(*member.part);
        text += quill::escapeString((child ? child : _VorHierarchy::cast(member.part))->nameText(), escaped);
    }
    return text;
}

JtString quill::referenceSetNames(VorEntity& member, const VorHierarchy* context) {
    const _VorSubjectEntity* subject = _VorSubjectEntity::fromEntity(&member);
    const auto found = subject ? subject->collectObserverEntities(VorEntity::VorREFERENCESET) : nullptr;
    if (!found) return {};
    std::vector<VorEntity*> sets(items(*found).begin(), items(*found).end());
    std::ranges::sort(sets, {}, &VorEntity::allocIndex);
    sets.erase(std::unique(sets.begin(), sets.end()), sets.end());
    JtString names;
    for (const VorEntity* each : sets)
        if (const auto& set = static_cast<const _VorReferenceSet&>(*each);
            !context || set.context() == context)
            names.append(names.empty() ? "" : ",").append(escapeString(set.nameText(), escaped));
    return names;
}

int _VorReferenceSet::addTag(const JtString& tag) {
    if (tag.empty()) return 0;
    _tags.push_back(tag);
    return 1;
}

void _VorReferenceSet::resolveImportedMembers(VorEntityList* faults) {
    for (std::size_t i = _members.size(); i-- > 0;) {
        if (isInContext(*_members[i].entity)) continue;
        removeAt(i);
        const char* const why = "Unable to locate wire in context of loaded reference set.";
        warn(why, {}, "");
        addFault(faults, refsetFault, why, &_context);
    }
    if (_importedMembers.empty()) return;

    std::unordered_map<JtString, VorHierarchy*> children;
    for (VorEntity* child : static_cast<_VorAssembly&>(_context).children()) {
        _VorHierarchy& block = *_VorHierarchy::cast(static_cast<VorHierarchy*>(child));
        if (block.type() != VorASSEMBLY) children[block.nameText()] = &block.node();
    }
    std::vector<JtString> members;
    quill::splitEscapedString(_importedMembers, ',', members);
    for (const JtString& member : members)
        if (!(member == "[PMI]"))
            importMember(member, children, faults); // reference geometry finds its sets itself
}

void _VorReferenceSet::importMember(const JtString& text,
                                    const std::unordered_map<JtString, VorHierarchy*>& children,
                                    VorEntityList* faults) {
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
    const auto child = children.find(name);
    const _VorInstance* instance = child == children.end() ? nullptr : _VorInstance::cast(child->second);
    _VorPart* part = child == children.end()
                         ? nullptr
                         : _VorPart::cast(instance ? instance->originalNode() : child->second);
    if (part) {
        addMember(part, hint);
        return;
    }
    warn("Unable to locate child member \"", name, "\" of reference set.");
    const char* const what = child == children.end() ? "member" : "part";
    addFault(faults, refsetFault,
             ("Unable to locate child " + std::string(what) + " \"" + name.utf8() + "\" of reference set.")
                 .c_str(),
             &_context);
}

void _VorReferenceSetManager::exportReferenceSets(VorHierarchy* node) {
    const _VorAssembly* assembly = _VorAssembly::cast(node);
    if (!assembly || !assembly->Jtmember()) return;
    const auto add = [&](const std::string& key, const JtString& value) {
        assembly->Jtmember()->addProp(Jt::make<JtStringPropAtom>(JtString(key)),
                                      Jt::make<JtStringPropAtom>(value));
    };
    JtString tags;
    int ordinal = 0;
    for (const _VorReferenceSet* set : setsOf(node)) {
        const JtString name = quill::escapeString(set->nameText(), escaped);
        const std::string number = std::to_string(++ordinal);
        add("REFSET" + std::string(number.size() < 3 ? 3 - number.size() : 0, '0') + number,
            name + "=" + set->memberText());
        for (const JtString& tag : set->tags())
            tags +=
                (tags.empty() ? JtString() : JtString(",")) + quill::escapeString(tag, escaped) + "=" + name;
    }
    if (!tags.empty()) add("REFSET_META", tags);
}
