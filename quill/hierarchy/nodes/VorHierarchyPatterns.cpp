#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>

#include <algorithm>
#include <unordered_map>

using quill::post;

// A material with a pattern counts for all occurrences, so that the assembly has the patterns of those that
// stand on its instances. Each instance may come with a pattern of its own, as long as they are alike.
int _VorHierarchy::addCrosshatchPattern(VorCrosshatchPattern* pattern) {
    const char* const heading = "_VorHierarchy::addCrosshatchPattern( ).\n";
    if (!pattern || !pattern->impl()->hasLines()) {
        post(VorInfo::VorDEBUG, heading, "Supplied pattern is invalid.\n");
        return 0;
    }
    _VorHierarchy& holder =
        placesAssembly() ? *cast(static_cast<_VorInstance*>(this)->originalNode()) : *this;
    const auto& patterns = holder.rare().patterns;
    if (std::ranges::find(patterns, pattern, &VorEntityPtr<VorCrosshatchPattern>::get) != patterns.end())
        return 1;
    for (const VorEntityPtr<VorCrosshatchPattern>& known : patterns) {
        if (!known->impl()->sameName(*pattern->impl())) continue;
        // What was one pattern before a file is one for each of its holders behind it.
        if ((pattern->impl()->isImported || &holder != this) && known->impl()->isAlike(*pattern->impl()))
            return 1;
        post(VorInfo::VorDEBUG, heading, "Pattern with name ", pattern->impl()->name,
             " already present on VorHierarchy.\n", "Unable to add supplied VorCrosshatchPattern.\n");
        return 0;
    }
    holder.makeRare().patterns.emplace_back(pattern);
    return 1;
}

int _VorHierarchy::getCrosshatchPattern(const VorString& name, VorCrosshatchPattern*& pattern) const {
    pattern = nullptr;
    for (const VorEntityPtr<VorCrosshatchPattern>& known : rare().patterns) {
        if (!(known->impl()->name == quill::core(name))) continue;
        pattern = known;
        return 1;
    }
    post(VorInfo::VorDEBUG, "_VorHierarchy::getCrosshatchPattern( ).\n",
         "Unable to locate VorCrosshatchPattern with name ", name, ".\n");
    return 0;
}

int _VorHierarchy::importCrosshatchPatterns(JtNode* coreNode) {
    Jt::SharedPtrVec<Jt::CrossHatchPattern> found;
    try {
        found = Jt::CrossHatchUtil::readCrossHatchPatterns(coreNode);
    } catch (const Jt::StdException&) {
        post(VorInfo::VorWARN, "VorCADImporter::import( ).\n", "Invalid crosshatch patterns.\n",
             "Unable to import crosshatch patterns for ", nameText(), ".\n");
    }
    for (const Jt::SharedPtr<Jt::CrossHatchPattern>& core : found)
        makeRare().patterns.emplace_back(_VorCrosshatchPattern::fromJtCrossHatchPattern(*core));
    givePatternsToMaterials();
    return 1;
}

// Materials name their pattern in the file; the first pattern of that name is theirs.
void _VorHierarchy::givePatternsToMaterials() {
    std::unordered_map<JtString, VorCrosshatchPattern*> byName;
    for (VorCrosshatchPattern* pattern : rare().patterns) byName.try_emplace(pattern->impl()->name, pattern);
    for (VorEntity* attribute : _attributes) {
        if (byName.empty() || !attribute->isOfType(VorEntity::VorMATERIAL)) continue;
        auto* material = static_cast<VorMaterial*>(attribute);
        const auto known = byName.find(quill::impl(*material).getPatternName());
        if (known != byName.end() && !known->first.empty()) material->setPattern(known->second);
    }
}

bool quill::addPatternToNode(VorHierarchy& owner, VorCrosshatchPattern* pattern) {
    return _VorHierarchy::cast(&owner)->addCrosshatchPattern(pattern);
}
