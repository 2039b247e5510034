#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/base/Vectors.h>

class KivPartNode;

/// Bodies of the geometry kernel. Without a kernel it holds nothing and refuses bodies.
class JtXTBrep : public JtBase {
  public:
    JT_TYPE(JtXTBrep, JtBase)
    static Jt::SharedPtr<JtXTBrep> partXTBrep(const KivPartNode* node); ///< null when the node has none

    bool appendXtPart(const JtVec<int>& /*tags*/, bool = true) { return false; }
    void getPart(JtVec<int>& tags) const { tags.clear(); }
    bool removePart(int /*tag*/) { return false; }
    void removeAllParts() {}
    int numParts() const { return 0; }
    int numBodies() const { return 0; } ///< together with numStoredBytes() 0: empty
    std::size_t numStoredBytes() const { return 0; }
    bool getBBox(JtBox3f&) const { return false; }
    bool indexedFaceList(JtVec<int>& faces) const { return faces.clear(), false; }

    /// One object for all parts that shared their data in the file, else null.
    const Jt::RefCounted* geometrySharingKey() const { return nullptr; }
    void setMultiXTBrep(std::nullptr_t) {}
    int numFacetBody() const { return 0; }

    static bool _bWriteNominalGeom;
};
