#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <cstdint>
#include <map>

class JtAttribute;
class JtNode;
class JtVertexShape;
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

    /// Merges the shapes of each level below the node. Levels whose shapes use a face group twice stay as
    /// they are. The shapes themselves aren't changed.
    bool convertToPFGA(JtNode* node, VorEntityList* faults);
    /// Splits merged shapes anywhere below the node. True when there was one.
    bool convertFromPFGA(JtNode* node, VorEntityList* faults);
    /// Whether no face group holds primitives of two shapes that would become one.
    static bool checkForUniqueFaceGroups(const JtNode* node);

  private:
    struct Source;
    struct Bucket;
    class Level;
    using Attribute = Jt::SharedPtr<JtAttribute>;

    Jt::SharedPtr<JtNode> merge(const Bucket& bucket);
    Jt::SharedPtrVec<JtNode> explode(const JtVertexShape& shape, VorEntityList* faults);
    Attribute copyOf(const Attribute& attribute, std::uint32_t paletteIndex);

    VorHierarchy* _context;
    // One copy of an attribute for each palette index, however many levels share it.
    std::map<std::pair<Attribute, std::uint32_t>, Attribute> _copies;
};
