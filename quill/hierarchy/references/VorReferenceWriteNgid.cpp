#include <quill/core/Message.h>
#include <quill/core/text/KeyTests.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodePath.h>

#include <algorithm>
#include <array>

using quill::absoluteKey;
using quill::lineEnd;
using quill::ngidSeparator;
using quill::post;

const JtString& quill::ngidKey(_VorReferenceLink::RefIdType type) {
    static constexpr StringId keys[_VorReferenceLink::refIdTypes] = {
        StringId::PLM_BV_UID,      StringId::CAD_ITEM_UID,         StringId::PLM_INST_TH_UID,
        StringId::CAD_INST_UID,    StringId::JT_PROP_NAME,         StringId::PLM_CLONE_STABLE_INST_UID,
        StringId::PLM_SUBSET_CSID, StringId::PLM_MODELELEMENT_CSID};
    return stringConstantImpl(keys[type - 1]);
}

namespace {

using namespace quill::ngid;

JtString header(const char* method, const JtString& key) {
    return quill::ngidStart + method + ">=\"" + key + "\"" + ngidSeparator;
}

// Whether an identifier of this type may follow one of the type before it; `before` 0 starts a tier. After an
// absolute identifier only one kind makes sense.
bool mayFollow(Type type, int before, bool afterAbsolute) {
    if (afterAbsolute) return type == cloneStable;
    switch (type) {
    case itemPDM:
        return before <= itemPDM;
    case itemCAD:
        return before == 0 || before == itemCAD;
    case instancePDM:
        return before != itemCAD && before != instanceCAD && before != subset && before != member;
    case instanceCAD:
        return before != itemPDM && before != instancePDM && before != subset && before != member;
    case itemName:
        return before != subset;
    case cloneStable:
        return before == 0 || before == cloneStable;
    case subset:
        return before == cloneStable;
    case member:
        return before == subset;
    default:
        return false;
    }
}

// Builds the tiers. Every pass over the links makes one and uses its identifiers up, until the first link has
// none left. What that leaves out may be all that tells a node from its siblings: then a further tier says
// it.
class Writer {
  public:
    explicit Writer(const _VorReference& reference, bool isAlone = false)
        : _reference(reference), _isAlone(isAlone) {
        for (int i = 0; i < reference.numLinks(); ++i) _links.push_back(copy(reference.link(i)));
        for (int i = size() - 1; i >= 0 && !_absoluteMode; --i) {
            if (_links[i].absolute.empty()) continue;
            _absoluteMode = true;
            _at = i;
        }
    }

    JtString text() {
        while (_at < size()) {
            if (_at == 0) startTier();
            if (!writeAbsolute() && !writeNext()) {
                if (!giveUpTier()) break;
            } else if (++_at == size()) {
                finishTier();
            }
        }
        while (!_result.empty() && tellApart()) finishTier();
        return _result.empty() ? _result : _result + ngidSeparator;
    }

  private:
    struct Link {
        std::array<JtString, _VorReferenceLink::refIdTypes + 1> ids; // by type
        JtString absolute;
        quill::Types used = 0, inTier = 0, told = 0;
    };

    // An identifier that held the separator would shift all that follow it.
    static JtString writable(JtString id) {
        if (quill::beginsWith(id, quill::ngidStart))
            id = quill::escapedStart + id.part(quill::ngidStart.size());
        id.replace(ngidSeparator, quill::escapedSeparator);
        return id;
    }

    static Link copy(const _VorReferenceLink& link) {
        Link ids;
        for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type)
            ids.ids[std::size_t(type)] = writable(link.referenceId(Type(type)));
        VorReferenceLink::VorAbsIdType absoluteType{};
        JtString absolute;
        if (link.getAbsoluteId(absoluteType, absolute)) ids.absolute = writable(absolute);
        return ids;
    }

    int size() const { return int(_links.size()); }
    bool has(int link, Type type) const {
        return link < size() && !(_links[link].used & quill::bitOf(type)) && !_links[link].ids[type].empty();
    }

    void startTier() {
        _before = 0;
        _afterAbsolute = false;
    }
    void finishTier() {
        _result += _tier;
        for (Link& link : _links)
            if (!_absoluteMode) link.told |= link.inTier;
        restart();
    }
    void restart() {
        _tier.clear();
        for (Link& link : _links) link.inTier = 0;
        _absoluteMode = false;
        _at = 0;
    }

    bool writeAbsolute() {
        if (_before || _afterAbsolute || !_absoluteMode || _links[_at].absolute.empty()) return false;
        _tier = header("absolute", absoluteKey) + _links[_at].absolute + ngidSeparator;
        _afterAbsolute = true;
        return true;
    }

    bool writeNext() {
        for (Type type :
             {cloneStable, itemPDM, instancePDM, itemCAD, instanceCAD, subset, member, itemName}) {
            if (!mayFollow(type, _before, _afterAbsolute) && !(type == subset && _at == 0)) continue;
            // The root of a structure has no such identifier; the tier then starts at the link below it.
            const bool fromNext = type == cloneStable && _at == 0 &&
                                  (!has(0, cloneStable) || has(0, itemPDM) || has(0, itemCAD));
            if (!has(_at + fromNext, type)) continue;
            _at += fromNext;
            write(type);
            return true;
        }
        return false;
    }

    void write(Type type) {
        Link& link = _links[_at];
        if (!_before && !_afterAbsolute)
            _tier = header("chain", quill::ngidKey(type));
        else if (_before != type)
            _tier += header("concat", quill::ngidKey(type));
        _tier += link.ids[type] + ngidSeparator;
        link.inTier |= quill::bitOf(type);
        _before = type;
        _afterAbsolute = false;
        if (!_absoluteMode && (type != itemName || _at == 0)) // names may complete other tiers
            link.used |= quill::bitOf(type);
    }

    // False when nothing is left to be said.
    bool giveUpTier() {
        if (!_tier.empty())
            post(VorInfo::VorWARN, "VorReference::getPath( ).\n", "Tier starting : \"",
                 _tier.part(0, _tier.find(ngidSeparator)),
                 "\" cannot be completed with supplied link identifiers.\n",
                 "Tier will not be in output path.\n");
        const bool more = _at > 0 || has(1, cloneStable);
        restart();
        return more;
    }

    /// The surest identifier that wasn't told; without one, unknownType
    Type nextOf(const Link& link, quill::Types told) const {
        for (Type type : {itemName, cloneStable, instancePDM, instanceCAD, itemPDM, itemCAD})
            if (!(told & quill::bitOf(type)) && !link.ids[type].empty()) return type;
        return unknownType;
    }

    /// What tells more of a node, as long as a sibling has all that was told. A text whose nodes aren't known
    /// keeps all that it says. Where it begins is looked for by the name.
    Type missing(int at) const {
        const quill::Types told = _links[at].told;
        if (at == 0 && !(told & quill::bitOf(itemName)) && !_links[at].ids[itemName].empty()) return itemName;
        const Type next = nextOf(_links[at], told);
        _VorHierarchy* const node = _VorHierarchy::cast(_reference.link(at).node());
        if (next == unknownType || !node) return next;
        if (_isAlone && at == size() - 1 && (told == quill::bitOf(itemName) || next == itemName)) return next;
        const _VorAssembly* const parent = _VorAssembly::cast(node->parentNode());
        return parent && !parent->childIndex().tells(*node, told) ? next : unknownType;
    }

    /// Begins such a tier; false when there is nothing more to tell. The other nodes say their names in it.
    bool tellApart() {
        std::vector<Type> types;
        for (int i = 0; i < size(); ++i) types.push_back(missing(i));
        if (std::ranges::count(types, unknownType) == size()) return false;
        for (startTier(); _at < size(); ++_at) {
            const Type type = types[_at] == unknownType ? nextOf(_links[_at], 0) : types[_at];
            if (type == unknownType) return false;
            write(type);
        }
        return true;
    }

    const _VorReference& _reference;
    /// Nothing beside the text says what it leaves out, and another node may get the name of the last one.
    const bool _isAlone;
    std::vector<Link> _links;
    JtString _result, _tier;
    int _at = 0;
    int _before = 0; // type of the tier's last identifier
    bool _afterAbsolute = false;
    bool _absoluteMode = false;
};

} // namespace

int _VorReference::getPath(JtString& text, bool byName) const {
    text.clear();
    if (_links.empty()) return 1;
    if (_VorReference now; quill::findMoved(*this, now)) return now.getPath(text, byName);
    if (byName && _byName) return getCadIdPath(text);
    text = Writer(*this).text();
    return !text.empty();
}

bool _VorReference::getCadIdPath(JtString& text) const {
    text.clear();
    for (int i = 0; i < numLinks(); ++i) {
        const JtString& id = link(i).referenceId(itemName);
        if (id.empty()) {
            text.clear();
            break;
        }
        text += id;
    }
    return !text.empty();
}

int _VorReference::getPathAsNGIDBuffer(std::vector<JtString::Unit>& buffer) const {
    _VorReference now;
    const JtString text = Writer(quill::findMoved(*this, now) ? now : *this, true).text();
    if (text.empty() && numLinks()) return 0;
    std::vector<JtString> pieces;
    quill::splitString(text, ngidSeparator, pieces);
    if (!pieces.empty()) pieces.pop_back(); // what follows the last separator
    for (const JtString& piece : pieces)
        buffer.insert(buffer.end(), piece.data(), piece.data() + piece.length());
    return 1;
}
