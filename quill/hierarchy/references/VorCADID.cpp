/*
 * Lets the public id parts be read, written and compared by the internal class, with the text
 * converted on the way in and out. A public object is copied into an internal one for the call,
 * and create() copies the result back.
 */
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/references/CadIds.h>

using quill::core;

namespace {

_DecomposeCADID inner(const DecomposeCADID& from) {
    _DecomposeCADID to;
    to.type = from.type;
    to.name = core(from.name);
    to.version = from.version;
    to.id = from.id;
    return to;
}

} // namespace

// The parts are written back whatever the outcome, so the return value alone tells whether the
// text was an id.
int DecomposeCADID::create(const VorString& cadId) {
    _DecomposeCADID parts = inner(*this);
    const int isOne = parts.create(core(cadId));
    type = parts.type;
    name = quill::toVorString(parts.name);
    version = parts.version;
    id = parts.id;
    return isOne;
}

int DecomposeCADID::compare(const DecomposeCADID& other, int fields) const {
    return inner(*this).compare(inner(other), fields);
}

bool DecomposeCADID::isCADID(const VorString& text, int fields, VorString& name, NodeType& type, int& version,
                             int& id) {
    JtString base;
    const bool isOne = _DecomposeCADID::isCADID(core(text), fields, base, type, version, id);
    name = quill::toVorString(base);
    return isOne;
}

bool DecomposeCADID::isCADID(const VorString& text, int fields) {
    return _DecomposeCADID::isCADID(core(text), fields);
}
