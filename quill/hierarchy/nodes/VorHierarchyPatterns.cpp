#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>

using quill::post;

int _VorHierarchy::addCrosshatchPattern(VorCrosshatchPattern* pattern) {
    const char* const heading = "_VorHierarchy::addCrosshatchPattern( ).\n";
    if (!pattern || !pattern->impl()->hasLines()) {
        post(VorInfo::VorDEBUG, heading, "Supplied pattern is invalid.\n");
        return 0;
    }
    for (const VorEntityPtr<VorCrosshatchPattern>& known : rare().patterns) {
        if (known == pattern) return 1;
        if (!known->impl()->sameName(*pattern->impl())) continue;
        post(VorInfo::VorDEBUG, heading, "Pattern with name ", pattern->impl()->name,
             " already present on VorHierarchy.\n", "Unable to add supplied VorCrosshatchPattern.\n");
        return 0;
    }
    makeRare().patterns.emplace_back(pattern);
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
    for (const Jt::SharedPtr<Jt::CrossHatchPattern>& core : found) {
        const VorEntityPtr<VorCrosshatchPattern> pattern =
            _VorCrosshatchPattern::fromJtCrossHatchPattern(*core);
        if (pattern) makeRare().patterns.push_back(pattern);
    }
    givePatternsToMaterials();
    return 1;
}

// Materials name their pattern in the file; the first pattern of that name is theirs.
void _VorHierarchy::givePatternsToMaterials() {
    for (std::size_t p = 0; p < rare().patterns.size(); ++p)
        for (int i = 0; i < _attributes.num(VorEntity::VorMATERIAL); ++i) {
            VorCrosshatchPattern* pattern = rare().patterns[p];
            auto* material = static_cast<VorMaterial*>(_attributes.get(i, VorEntity::VorMATERIAL));
            const JtString& name = pattern->impl()->name;
            if (!name.empty() && quill::impl(*material).getPatternName() == name)
                material->setPattern(pattern);
        }
}

bool quill::addPatternToNode(VorHierarchy& owner, VorCrosshatchPattern* pattern) {
    return _VorHierarchy::cast(&owner)->addCrosshatchPattern(pattern);
}
