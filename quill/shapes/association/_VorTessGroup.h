#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/VorTessGroup.h>
#include <quill/shapes/VorTriStripSet.h>

#include <map>
#include <memory>
#include <set>
#include <vector>

namespace quill {
class PreciseFace;
struct BorderPiece;
} // namespace quill

class _VorTessGroup : public VorTessGroup {
  public:
    VorTessAssociation* parent() const override;
    int getTriStripSet(VorTriStripSet*& outTSSet) const override;
    int setTriStripSet(VorTriStripSet* tsset) override;
    int getNumSets(int& numSets) const override;
    int getSetNum(int i, int& setNum) const override;
    int addSetNum(int setNum) override;
    int hasFace() const override;
    int getFaceType(FaceType& outType) const override;
    int getFace(MB_FACE_t& outFace) const override;
    int getFace(VorXTFace*& outFace) const override;
    int getFace(VorFace*& outFace) const override;
    int setFace(MB_FACE_t face) override;
    int setFace(VorXTFace* face) override;
    int setFace(VorFace* face) override;
    int getBoundaryEdges(int*& outPreciseEdges, VorLineStripSet*& outEdges, VorUnits unit) override;
    int getBoundaryEdges(VorEntityList*& outPreciseEdges, VorLineStripSet*& outEdges, VorUnits unit) override;
    int getBoundaryEdges(VorLineStripSet*& outEdges) override;
    int verify(VorUnits unit, float eps) override;

    void _setParent(VorTessAssociation* parent) { _parent = parent; }
    void _setFaceGroupId(unsigned id) { _faceGroupId = id; }
    unsigned _getFaceGroupId() const { return _faceGroupId; }
    int _setUnitScale(double scale); ///< metres a unit of the tessellation; above 0

    /// An object, or the tag of a kernel face; neither for a group without a face.
    using Face = std::pair<VorEntity*, MB_FACE_t>;
    Face face() const { return {_face.get(), _kernelFace}; }
    void takeFace(Face face);
    VorTriStripSet* set() const { return _set; }
    static inline std::uint64_t setChanges = 0; ///< how often any group got another set
    const std::vector<unsigned>& strips() const { return _setNums; }
    void moveTo(unsigned faceGroupId, unsigned firstStrip); ///< after its set was built anew
    static void trace(const char* title, const std::set<unsigned>& ids);

    /// Groups by face group id. Gives each strip of the set to the group of its face group; without `create`
    /// only to groups that are there already. 0 when a group has strips of another set.
    using Groups = std::map<unsigned, VorEntityPtr<_VorTessGroup>>;
    static int buildTessGroups(VorTriStripSet* set, Groups& groups, bool create);

    bool equals(const _VorTessGroup& other) const;

  private:
    template <class T> int changeFace(T given, Face face);
    template <class T> int giveFace(FaceType type, T*& outFace) const;
    std::unique_ptr<quill::PreciseFace>
    preciseFace(VorUnits unit) const; // null for none, or one not prepared
    VorLineStripSet* matchedBorder(VorUnits unit, std::vector<quill::BorderPiece>& pieces) const;
    bool insert(unsigned setNum); // false when it is there already

    VorTessAssociation* _parent = nullptr;
    VorEntityPtr<VorTriStripSet> _set;
    std::vector<unsigned> _setNums; // increasing
    FaceType _faceType = tFaceNone;
    VorEntityPtr<VorEntity> _face;
    MB_FACE_t _kernelFace = 0;
    unsigned _faceGroupId = 0;
    double _unitScale = 1.0;
};
