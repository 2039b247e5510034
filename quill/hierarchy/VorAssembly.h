#pragma once

#include <quill/hierarchy/VorUnitHierarchy.h>

/// An inner node of the product structure: it groups parts, instances and further assemblies. A node stands
/// in at most one assembly, and there once; place it again with an instance. Children keep the order in which
/// they were added, but files have components first. What would make the structure contain itself is refused.
class QUILL_API VorAssembly : public VorUnitHierarchy {
  public:
    VOR_CLASS_TYPE(VorAssembly, VorASSEMBLY)

    VOR_ENUM(VorValidationCountType, ChildInstance)
    VOR_ENUM(VorValidationCentroidType, NotionalSolid)

    int addChild(VorHierarchy* child);
    int removeChild(VorHierarchy* childNode);
    int removeChild(int index);
    int replaceChild(VorHierarchy* oldChild, VorHierarchy* newChild); ///< in the same position
    int numChildren() const;
    VorHierarchy* child(int index) const; ///< null outside the list

    using VorUnitHierarchy::addValidationCount;
    using VorUnitHierarchy::getValidationCount;
    int addValidationCount(VorValidationCountType type, int count);
    int getValidationCount(VorValidationCountType type, int& count) const;
    int addValidationCentroid(VorValidationCentroidType type, double x, double y, double z);
    int getValidationCentroid(VorValidationCentroidType type, double& x, double& y, double& z) const;

    /// Reads the root of an assembly file into this one, beside what that holds. The name stays.
    int loadAssembly(const VorString& filename);

  protected:
    VorAssembly(_VorHierarchy& block, _VorUnitHierarchy& units) : VorUnitHierarchy(block, units) {}
    ~VorAssembly() override = default;
};
