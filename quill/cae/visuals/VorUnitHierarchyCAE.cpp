/*
 * Keeps the CAE visuals of a hierarchy node for hosts, and on applyCAE puts them on the JT node as
 * a text property.
 */
#include <quill/cae/visuals/_VorCae.h>
#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/KivPartNode.h>

using namespace quill;

int VorUnitHierarchy::setCAE(VorCae* cae) {
    Call call(this, className, "setCAE");
    if (call) call.in("cae", cae);
    VorLateLoad::beforeChange(this);
    _units._cae = cae;
    return call.status(1);
}

int VorUnitHierarchy::getCAE(VorCae*& cae) {
    Call call(this, className, "getCAE");
    if (call) call.out("cae", cae);
    auto* held = static_cast<_VorCae*>(_units._cae.get());
    // Holding nothing counts as success with a null answer; held visuals whose text can't be read
    // give null and 0, although hasCAE still answers 1 for them.
    const bool readable = !held || held->_ensureCAE();
    cae = readable ? held : nullptr;
    return call.status(readable);
}

int VorUnitHierarchy::hasCAE() const {
    return Call(this, className, "hasCAE").result(int(_units._cae != nullptr));
}

int _VorUnitHierarchy::applyCAE(bool force) {
    if (!_cae && !force) return 1;
    if (!_coreNode) {
        post(VorInfo::VorWARN, "_VorUnitHierarchy::applyCAE()\n",
             "Fail to find the JT node for the Vor node.\n");
        return 0;
    }
    // Only a forced call gets here without visuals; it then writes an element with nothing in it.
    const auto text = _cae ? static_cast<_VorCae*>(_cae.get())->_getProperty()
                           : Jt::make<JtStringPropAtom>("<JT_CAE version=\"1.0\"/>");
    return _coreNode->addProperty(caeVisualsKey, text, true);
}
