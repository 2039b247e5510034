/*
 * Keeps the crosshatch patterns of a node under their names and settles what happens when a name
 * is already taken. Patterns come from a caller, from a core node at import, or from the node's
 * materials, and all end up in the NodePatterns table inside the node's side record. Adding by a
 * caller refuses a clash of names, while import warns and adds the pattern nonetheless. Materials
 * are then pointed at the table's pattern of the same name.
 */
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/NodePatterns.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>

using quill::post;

const quill::NodePatterns& _VorHierarchy::patterns() const {
    static const quill::NodePatterns none;
    return rare().patterns ? *rare().patterns : none;
}

quill::NodePatterns& _VorHierarchy::makePatterns() {
    // makeRare() runs first in this condition, so _rare is set by the time it is used.
    if (!makeRare().patterns) _rare->patterns = std::make_unique<quill::NodePatterns>();
    return *_rare->patterns;
}

// A material with a pattern counts for all occurrences, so that the assembly has the patterns of those that
// stand on its instances. Each of these may come with a pattern of its own, if they are alike.
int _VorHierarchy::addCrosshatchPattern(VorCrosshatchPattern* pattern) {
    const char* const heading = "_VorHierarchy::addCrosshatchPattern( ).\n";
    if (!pattern || !pattern->impl()->hasLines()) {
        post(VorInfo::VorDEBUG, heading, "Supplied pattern is invalid.\n");
        return 0;
    }
    _VorHierarchy& holder =
        placesAssembly() ? *cast(static_cast<_VorInstance*>(this)->originalNode()) : *this;
    // This must precede the lookup, since late loading may alter what the node holds.
    VorLateLoad::beforeChange(&holder._node);
    const VorCrosshatchPattern* const known = holder.patterns().find(pattern->impl()->name);
    // The same pattern given twice is a success without a change. An alike copy counts as present
    // only when the call was passed on from an instance; given to the node itself, it has to get
    // past the name check below.
    if (known == pattern || (known && &holder != this && known->impl()->isAlike(*pattern->impl()))) return 1;
    if (holder.freePatternName(pattern->impl()->name)) {
        holder.makePatterns().add(*pattern);
        return 1;
    }
    post(VorInfo::VorDEBUG, heading, "Pattern with name ", pattern->impl()->name,
         " already present on VorHierarchy.\n", "Unable to add supplied VorCrosshatchPattern.\n");
    return 0;
}

bool _VorHierarchy::freePatternName(const JtString& name) {
    if (!patterns().find(name)) return true;
    // Reached only when the name is taken. After the load, freeName() decides whether the present
    // holder can give the name up.
    VorLateLoad::load(&_node, VorLateLoad::PMI); // its sections may use the pattern
    return makePatterns().freeName(name);
}

int _VorHierarchy::getCrosshatchPattern(const VorString& name, VorCrosshatchPattern*& pattern) const {
    pattern = patterns().find(quill::core(name));
    if (!pattern)
        post(VorInfo::VorDEBUG, "_VorHierarchy::getCrosshatchPattern( ).\n",
             "Unable to locate VorCrosshatchPattern with name ", name, ".\n");
    return pattern != nullptr;
}

int _VorHierarchy::importCrosshatchPatterns(JtNode* coreNode) {
    Jt::SharedPtrVec<Jt::CrossHatchPattern> found;
    // If reading throws, found is still empty, so the loop below does nothing and the import goes
    // on with a result of 1.
    try {
        found = Jt::CrossHatchUtil::readCrossHatchPatterns(coreNode);
    } catch (const Jt::StdException&) {
        post(VorInfo::VorWARN, "VorCADImporter::import( ).\n", "Invalid crosshatch patterns.\n",
             "Unable to import crosshatch patterns for ", nameText(), ".\n");
    }
    for (const Jt::SharedPtr<Jt::CrossHatchPattern>& core : found) {
        const VorEntityPtr pattern = _VorCrosshatchPattern::fromJtCrossHatchPattern(*core);
        const VorCrosshatchPattern* const known = patterns().find(pattern->impl()->name);
        if (known && !known->impl()->isAlike(*pattern->impl())) // sections from the file show that one now
            post(VorInfo::VorWARN, "VorCADImporter::import( ).\n",
                 "Supplied pattern conflicts with existing pattern on section owner.\n");
        makePatterns().add(*pattern);
    }
    return 1;
}

// Materials have the name of their pattern in the file. Those of this library also know what it looks like.
void _VorHierarchy::givePatternsToMaterials() {
    for (VorEntity* attribute : _attributes) {
        if (!attribute->isOfType(VorEntity::VorMATERIAL)) continue;
        auto* material = static_cast<VorMaterial*>(attribute);
        const JtString& name = quill::impl(*material).getPatternName();
        if (name.empty()) continue;
        // The material's own pattern goes into the table first, so that the lookup on the next
        // line can find it.
        if (VorCrosshatchPattern* const own = quill::impl(*material).patternInFile())
            makePatterns().add(*own);
        if (VorCrosshatchPattern* const known = patterns().find(name)) material->setPattern(known);
    }
}

bool quill::addPatternToNode(VorHierarchy& owner, VorCrosshatchPattern* pattern) {
    return _VorHierarchy::cast(&owner)->addCrosshatchPattern(pattern);
}
