#pragma once

#include <quill/attributes/VorAttrib.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>

#include <unordered_map>
#include <vector>

class JtXTBrep;

/// The materials, texture images and XT materials of kernel faces, which can't hold objects themselves. A
/// face that has some carries a mark, through which the kernel tells when the face is deleted. Type 0 means
/// all kinds.
class xtFaceAttribsCache {
  public:
    using Attribs = std::vector<VorEntityPtr<VorAttrib>>;

    static xtFaceAttribsCache* instance(); ///< null without an XT session
    static int start();                    ///< answers the error
    static void stop();

    /// Takes those that the face has no equal of. False for a tag that is no face.
    bool addFaceAttribs(int face, const Attribs& attribs);
    /// Takes it in place of an equal one: the host may go on changing what it gives.
    bool putFaceAttrib(int face, VorAttrib* attrib);
    bool addXTMaterialsFromBodies(const int* bodies, int count); ///< from the colours of their faces
    /// From the shapes that tessellate the faces, which are in the session's units.
    bool addAttribsFromShapes(const int* bodies, int count, VorEntityList* shapes);

    Attribs getFaceAttribs(int face, VorEntity::TypeID type = VorEntity::VorNONE) const;
    int numFaceAttribs(int face, VorEntity::TypeID type) const {
        return int(getFaceAttribs(face, type).size());
    }
    bool hasFaceAttribs(int face, VorEntity::TypeID type) const { return numFaceAttribs(face, type) > 0; }
    bool bodiesHaveFaceAttribs(const int* bodies, int count, VorEntity::TypeID type) const;
    bool isFaceCached(int face) const { return _faces.contains(face); }

    bool removeFaceAttrib(int face, const VorAttrib* attrib); ///< false when the face hasn't it
    void removeFaceAttribsOfType(int face, VorEntity::TypeID type);

    static void print(); ///< a table on standard output

  private:
    template <class Test> bool removeIf(int face, Test&& goes);

    std::unordered_map<int, Attribs> _faces;
};

namespace quill {
/// How a kernel face looks: one that can be edited keeps its attributes itself, the others have theirs in the
/// cache. What only copies a colour is left out.
std::vector<VorAttrib*> looksOfXTFace(int face);
bool isLookOfXTFace(const VorAttrib& attrib); ///< and no copy of its colour

/// The materials and texture images of the shape that lies nearest to the middle of a kernel face.
xtFaceAttribsCache::Attribs matchXTFaceToTessFace(int face, const VorEntityList& shapes, int& error);
xtFaceAttribsCache::Attribs looksOf(const VorEntity* shape);
} // namespace quill
