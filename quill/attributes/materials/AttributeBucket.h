#pragma once

#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/_VorEntityList.h>

#include <cstdint>
#include <map>
#include <tuple>
#include <vector>

class VorAttrib;
class VorMaterial;
namespace Jt {
class TexImage;
}

/// Faces that look alike: they share one list of attributes.
class AttributeBucket : public VorClientData {
  public:
    void addEntity(VorEntity* face, unsigned id);
    void addXTFace(VorEntity* face, unsigned id);
    int removeEntity(int index); ///< the ids stay as they are
    int getEntity(int index, VorEntity*& out) const;
    int numEntities() const { return int(_faces.size()); }
    const std::vector<VorEntity*>& xtFaces() const { return _xtFaces; }
    const std::vector<unsigned>& faceIds() const { return _ids; } ///< of both kinds of faces

    int addAttrib(VorAttrib* attrib); ///< null is fine and ignored
    int addAttribs(const VorEntityList* attribs);
    const _VorEntityList& attribs() const { return _attribs; }
    int countOfType(VorEntity::TypeID type) const;
    VorEntityPtr<VorEntityList> collectOfType(VorEntity::TypeID type) const; ///< null when there is none
    VorEntity* findFirstOfType(VorEntity::TypeID type) const;
    bool hasAttribOfType(VorEntity::TypeID type) const { return findFirstOfType(type); }
    /// Materials may differ by half a percent, all others must be equal.
    bool hasEqualAttrib(const VorAttrib* attrib) const;
    bool hasEqualAttribs(const AttributeBucket& other) const; ///< and no more than those

    void copyFrom(const AttributeBucket& other); ///< without the XT faces

  private:
    std::vector<VorEntity*> _faces, _xtFaces;
    std::vector<unsigned> _ids;
    _VorEntityList _attribs;
};

namespace quill {

/// The object that stands for a face of the kernel, or null. The XT classes define it.
VorEntity* xtFaceOfKernelTag(int tag);

// Each finds the first bucket from `start` on: 1 and its position, or 0 and -1.
int findBucketByFace(const VorEntityList& buckets, unsigned faceId, int& index, int start = 0);
int findBucketWithAttrib(const VorEntityList& buckets, const VorAttrib* attrib, int& index, int start = 0);

/// Sorts looks into a list of buckets, also thousands of them. Others may append to the list in between.
class BucketFinder {
  public:
    explicit BucketFinder(VorEntityList& buckets, int start = 0) : _buckets(&buckets), _known(start) {}

    /// The place of the first bucket from `start` on whose attributes equal those of `look`, which is
    /// appended when there is none.
    int placeOf(AttributeBucket* look);
    AttributeBucket& at(int place) const;

  private:
    using Cell = std::tuple<std::size_t, int, int, int>;
    static Cell cellOf(const AttributeBucket& look);

    VorEntityList* _buckets;
    int _known; // how many of them are in here:
    std::multimap<Cell, int> _cells;
};

/// Colours and shininess within half a percent of their mean, equal names, properties, patterns and standard
/// materials.
bool attributesEqualWithTolerance(const VorMaterial* a, const VorMaterial* b);
bool attributesNamesAndPropertiesEqual(const VorAttrib* a, const VorAttrib* b);

/// Changes with all that a file says of the attribute, whichever object it is.
std::uint64_t digestOf(const VorAttrib& attrib);
void mixFields(std::uint64_t& digest, const Jt::TexImage& texture); ///< all but its pixels

} // namespace quill
