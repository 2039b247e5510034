/*
 * Adds marked properties to the nodes of parts, and gives out their PMI and geometry from slots of
 * heavy data, one for each representation. The getters just cast what a slot holds now and read
 * nothing, so ensure has to come first. The helpers at the end search the graph, upwards for a
 * unit and downwards for a shape.
 */
#include <quill/tarn/graph/KivPartNode.h>

#include <quill/tarn/base/Units.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/pmi/PMIDataManager.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/precise/Ferit.h>
#include <quill/tarn/precise/JtLibra.h>
#include <quill/tarn/precise/JtXTBrep.h>

#include <algorithm>
#include <span>

bool KivMetaDataNode::addProperty(const JtString& key, const Jt::SharedPtr<JtPropAtom>& value,
                                  bool lateLoad) {
    if (!value) {
        Jt::throwStdError(JtNULL);
        return false;
    }
    Prop prop = markedProperty(key, value, lateLoad);
    return addProp(std::move(prop.key), std::move(prop.value));
}

JtPropBase::Prop KivMetaDataNode::markedProperty(const JtString& key, const Jt::SharedPtr<JtPropAtom>& value,
                                                 bool lateLoad) {
    const auto marked = [&](const JtPropAtom& atom) {
        return lateLoad ? atom.state() | JtPropAtom::s_uLateLoad : atom.state() & ~JtPropAtom::s_uLateLoad;
    };
    auto keyAtom = Jt::make<JtStringPropAtom>(key);
    keyAtom->setState(marked(*keyAtom));
    // An atom that belongs to other pairs too keeps the mark that they need.
    Jt::SharedPtr<JtPropAtom> valueAtom = value;
    if (value->state() != marked(*value)) {
        // With a count of 2, only the caller's pointer and valueAtom hold the atom, and it can be
        // marked in place. From 3 on somebody else holds it too, so a clone takes the new mark.
        if (value->refCount() > 2) valueAtom = value.clone();
        valueAtom->setState(marked(*value));
    }
    return {std::move(keyAtom), std::move(valueAtom)};
}

PMIDataManager* KivMetaDataNode::getPMI() const { return static_cast<PMIDataManager*>(_pmi.value().get()); }

int KivMetaDataNode::setPMI(const Jt::SharedPtr<PMIDataManager>& manager) {
    _pmi.set(manager);
    return manager ? 1 : 0;
}

// The cast isn't checked. It holds because the typed setter lets only the right class into a slot;
// code that fills a slot through heavyData must keep to that too.
#define TARN_REPRESENTATION(Name, Class, getter, KIND)                                                       \
    Jt::SharedPtr<Class> KivPartNode::getter() const {                                                       \
        return Jt::SharedPtr<Class>(static_cast<Class*>(_heavy[KIND].value().get()));                        \
    }                                                                                                        \
    bool KivPartNode::set##Name(const Jt::SharedPtr<Class>& value) { return _heavy[KIND].set(value), true; }
TARN_REPRESENTATION(Brep, JtBrep, brep, BREP)
TARN_REPRESENTATION(WFRep, JtWFRep, wfRep, WFREP)
TARN_REPRESENTATION(XTBrep, JtXTBrep, xtBrep, XTBREP)
TARN_REPRESENTATION(Libra, JtLibra, libra, LIBRA)
TARN_REPRESENTATION(Ferit, Jt::Ferit, constFerit, FERIT)
#undef TARN_REPRESENTATION

namespace Jt {

JtString PartUtil::obtainMeasureUnit(const JtNode* node) {
    // Only the first parent is followed, so a node below several parents gets its unit by that one
    // path. A unit property that isn't a string is passed over, and the climb goes on.
    for (; node; node = node->numParents() ? node->parent(0) : nullptr)
        if (const auto unit = as<JtStringPropAtom>(node->propValue(jtPropMeasurementUnits)))
            return unit->value();
    return {};
}

bool PartUtil::obtainScaleToXtFromUnit(const JtString& unit, double& scale) {
    std::string name = unit.utf8();
    // Only ASCII capitals change, whatever the locale: "MM" becomes "mm".
    std::transform(name.begin(), name.end(), name.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    // The first entry of the table is never matched. When no name fits, scale keeps the value it
    // came with.
    for (const LengthUnit& known : std::span(lengthUnits).subspan(1))
        if (name == known.name) {
            scale = known.metres;
            return true;
        }
    return false;
}

AecShape* AecUtil::GetAecShape(const JtNode* node) {
    JtSearchTraverser search(AecShape::classTypeID());
    if (!search.traverse(const_cast<JtNode*>(node)) || search.hits().empty()) return nullptr;
    // The pointer holds no reference, so it is good only while the tree keeps the shape.
    return static_cast<AecShape*>(search.hits().front());
}

} // namespace Jt
