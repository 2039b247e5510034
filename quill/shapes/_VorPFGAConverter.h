#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <map>

class JtAttribute;
class JtNode;
class JtShape;
class VorEntityList;
class VorHierarchy;

/// Turns the levels of detail of a part from one layout into the other:
/// - one shape for each set of attributes, as the interface has them;
/// - one shape for each kind and vertex layout, whose face groups are tied to attributes by a palette map.
/// One converter serves one part. Faults go to the list, when one is given.
class _VorPFGAConverter {
  public:
    explicit _VorPFGAConverter(VorHierarchy* context = nullptr);
    ~_VorPFGAConverter();

    /// Merges below each level node. False when a node could not be read; true also when nothing was merged.
    bool convertToPFGA(JtNode* node, VorEntityList* faults);
    /// Splits merged shapes anywhere below the node. True when there was one.
    bool convertFromPFGA(JtNode* node, VorEntityList* faults);
    /// Whether no face group holds primitives of two shapes that would be merged.
    static bool checkForUniqueFaceGroups(JtNode* node);

  private:
    Jt::SharedPtrVec<JtShape> explode(JtShape& shape, VorEntityList* faults);

    VorHierarchy* _context;
    std::map<Jt::SharedPtr<JtAttribute>, Jt::SharedPtr<JtAttribute>> _clones;
};
