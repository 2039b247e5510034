/*
 * Takes apart the texts that name nodes, one by one or as whole paths. A text is read from its
 * end: the last colon goes first, then id, version and type as far as the given fields ask, and
 * what remains is the name. A name may hold the same marks, so several sets of fields are tried,
 * the strictest first, and the first that fits counts.
 */
#include <quill/hierarchy/references/CadIds.h>

#include <quill/core/text/Numbers.h>

namespace {

constexpr JtString::Unit colon = ':', semicolon = ';', fullStop = '.';

// Takes off what follows the last mark, and the mark. False when there is none.
bool takeField(JtString& text, JtString::Unit mark, JtString& field) {
    const int at = text.findLast(mark);
    if (at < 0) return false;
    field = text.part(at + 1);
    return text.remove(at);
}

// An empty field counts as read and leaves the number as it was; isCADID has set it to 0 before.
bool takeNumber(JtString& text, int& number) {
    JtString field;
    return takeField(text, semicolon, field) && (field.empty() || quill::parseInt(field, number));
}

bool takeType(JtString& text, _DecomposeCADID::NodeType& type) {
    JtString field;
    if (!takeField(text, fullStop, field)) return false;
    if (field == "asm")
        type = _DecomposeCADID::ASSEMBLY;
    else if (field == "prt" || field == "part")
        type = _DecomposeCADID::PART;
    else
        return false;
    return true;
}

} // namespace

// Each field asked for must be there, or the text is refused. Every step cuts off the end that the
// one before has left, so their order is fixed: "bracket.part;0;3:" loses the colon, id 3, version
// 0 and type part, and "bracket" stays.
bool _DecomposeCADID::isCADID(const JtString& text, int fields, JtString& name, NodeType& type, int& version,
                              int& id) {
    name = text;
    type = NO_TYPE;
    version = id = 0;
    const bool whole = !text.empty() && text[text.size() - 1] == colon && name.remove(text.size() - 1) &&
                       (!(fields & ID) || takeNumber(name, id)) &&
                       (!(fields & VERSION) || takeNumber(name, version)) &&
                       (!(fields & TYPE) || takeType(name, type));
    if (!whole) name.clear();
    return whole;
}

bool _DecomposeCADID::isCADID(const JtString& text, int fields) {
    _DecomposeCADID id;
    return isCADID(text, fields, id.name, id.type, id.version, id.id);
}

int _DecomposeCADID::create(const JtString& cadId) {
    return isCADID(cadId, ALL, name, type, version, id) ||
           isCADID(cadId, NAME | TYPE | ID, name, type, version, id) ||
           isCADID(cadId, NAME, name, type, version, id);
}

int _DecomposeCADID::compare(const _DecomposeCADID& other, int fields) const {
    return (!(fields & NAME) || name == other.name) && (!(fields & TYPE) || type == other.type) &&
           (!(fields & VERSION) || version == other.version) && (!(fields & ID) || id == other.id);
}

// The version stands between the last two semicolons and goes with the first of them: in
// "bracket.part;0;3:" two characters from 12 on. With fewer semicolons the text stays as it is.
JtString withoutVersion(const JtString& cadId) {
    const int id = cadId.findLast(semicolon);
    int version = id - 1;
    while (version >= 0 && cadId[version] != semicolon) --version;
    JtString text = cadId;
    if (version >= 0) text.remove(version, id - version);
    return text;
}

// Three readings, each with less demands on a component, until one takes in the whole path. The last one cuts
// at every colon.
bool _DecomposeCADIDPath::DecomposePathString(const JtString& path, std::vector<JtString>& components) {
    for (int fields :
         {int(_DecomposeCADID::ALL), _DecomposeCADID::NAME | _DecomposeCADID::VERSION | _DecomposeCADID::ID,
          int(_DecomposeCADID::NAME)}) {
        components.clear();
        int start = 0;
        for (int from = 0; from < path.size() - 1;) { // a path may end in one colon more
            const int at = path.find(colon, from);
            if (at < 0) break;
            from = at + 1;
            const JtString candidate = path.part(start, from - start);
            // A colon that completes no id belongs to the name: with all fields "a:" is refused,
            // and "a:b.part;0;3:" is then taken as one.
            if (!_DecomposeCADID::isCADID(candidate, fields)) continue;
            components.push_back(candidate);
            start = from;
        }
        // A reading counts only if its last component ends with the path. After the last reading
        // whatever was found stands, and a rest without a colon is dropped.
        if (start > 0 && start == path.size()) break;
    }
    return !components.empty();
}

bool _DecomposeCADIDPath::DecomposePathString(const JtString& path, std::vector<_DecomposeCADID>& ids) {
    std::vector<JtString> components;
    ids.clear();
    DecomposePathString(path, components);
    for (const JtString& component : components) {
        _DecomposeCADID id;
        for (int fields : {int(_DecomposeCADID::ALL),
                           _DecomposeCADID::NAME | _DecomposeCADID::VERSION | _DecomposeCADID::ID,
                           int(_DecomposeCADID::NAME)})
            if (_DecomposeCADID::isCADID(component, fields, id.name, id.type, id.version, id.id)) {
                ids.push_back(id);
                break;
            }
    }
    return !ids.empty();
}
