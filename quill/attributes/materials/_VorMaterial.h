#pragma once

#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/_VorAttrib.h>
#include <quill/core/VorEntityPtr.h>

#include <memory>

class VorHierarchy;
namespace Jt {
class Material;
}

class _VorMaterial : public VorMaterial, public _VorAttrib {
  public:
    explicit _VorMaterial(VorFieldInheritanceType inheritanceType = VorFIELD_INHERITANCE_UNSET);
    ~_VorMaterial() override;

    // The fields whose meaning for the nodes below is kept here until the material is written.
    enum Field { ambient, specular, emission, diffuse, diffuseAlpha, bumpiness, reflectivity, fieldCount };
    VorFieldInheritanceType inheritance(Field field) const { return _inheritance[field]; }
    void setInheritance(Field field, VorFieldInheritanceType inheritance) {
        if (inheritance != VorFIELD_INHERITANCE_NOCHANGE) _inheritance[field] = inheritance;
    }

    Jt::Material* material() const;
    void applyFieldScopes() override;
    std::array<double, 3> tint() const override;
    /// What a field of the core material means for the nodes below, as a file says it.
    void setFieldInheritance(unsigned coreField, VorFieldInheritanceType inheritance);

    /// The node that took the material last, at which the override begins
    VorHierarchy* ownerNode() const { return _owner; }
    void setOwnerNode(VorHierarchy* node);
    void releaseOwnerNode(const VorHierarchy* node);

    bool hasOverride() const;
    const VorReference* overridePath() const { return hasOverride() ? _override.get() : nullptr; }
    bool getOverridePath(JtString& out, VorHierarchy& holder) const; ///< for the file that has this one
    bool setOverridePath(const JtString& text);
    void followOverride(); ///< once more nodes are there that it may lead to

    const VorCrosshatchPattern* pattern() const { return _pattern; }
    // An import leaves the pattern to the node, which may have the same. Not all files tell more than its
    // name.
    void setPatternName(const JtString& name) { _patternName = name; }
    void leavePatternToNode();
    const JtString& getPatternName() const { return _patternName; }
    VorCrosshatchPattern* patternInFile() const { return _patternInFile; }

    bool setOverrideVertexColors(bool override);

    /// An import may make a material of a face's colour. As long as nobody changes it, the colour alone
    /// counts.
    void noteAsCopyOfColour();
    bool isCopyOfColour() const;

  private:
    friend class VorMaterial;
    _VorAttrib* part() const override { return const_cast<_VorMaterial*>(this); }
    bool acceptsScope(Scope scope, TypeID holderType) const override;

    VorFieldInheritanceType _inheritance[fieldCount];
    bool _bumpinessUsed = false, _reflectivityUsed = false;
    bool _wasAllFinal = false; // when it was last written

    std::unique_ptr<VorReference> _override;
    VorHierarchy* _owner = nullptr;
    VorEntityPtr<VorCrosshatchPattern> _pattern, _patternInFile;
    JtString _patternName;
    std::uint64_t _copied = 0; // the digest that it had then
};

namespace quill {
inline _VorMaterial& impl(VorMaterial& material) { return static_cast<_VorMaterial&>(material); }
inline const _VorMaterial& impl(const VorMaterial& material) {
    return static_cast<const _VorMaterial&>(material);
}
} // namespace quill

namespace quill {
/// Enters a material's new pattern with the node that owns it; false when it clashes with one there.
bool addPatternToNode(VorHierarchy& owner, VorCrosshatchPattern* pattern);
/// Lets a path that leads straight down from a node follow the nodes on its way from now on.
void bindPath(VorReference& path, VorHierarchy& start);
/// Finds the nodes of a path that stays with its owner. What it means may lie in a file that was not read.
bool resolvePath(VorReference& path, VorHierarchy& start);
/// Where a host still holds the node that was deleted, the path leads to its heir, or nowhere.
void leadPastGone(VorReference& path, VorHierarchy& start);
/// The text of a path as its nodes go by now. It leads nowhere when the last one is gone from where it
/// starts, and none has taken its place.
JtString textOfPath(const VorReference& path, VorHierarchy* start);
} // namespace quill
