#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/shapes/VorTessAssociation.h>
#include <quill/shapes/association/_VorTessGroup.h>

#include <map>
#include <optional>
#include <vector>

class _VorTessAssociation : public VorTessAssociation {
  public:
    ~_VorTessAssociation() override;

    using Face = _VorTessGroup::Face;
    _VorTessGroup* groupOf(Face face) const; ///< null for none
    bool canAdd(const _VorTessGroup& group) const;
    bool add(_VorTessGroup& group); ///< unchecked: a face or strip that has a group keeps it
    void remove(std::size_t first, std::size_t count);
    /// Gives the strips of the sets to these groups by their face groups, and takes the groups that got any.
    void attach(_VorTessGroup::Groups& byFaceGroup, const VorEntityList& sets, bool create);

    using Numbers = std::map<const _VorTessGroup*, unsigned>;
    std::optional<Numbers>
    numberByFaces(VorPart& part) const; ///< nothing when the faces and the groups don't fit
    bool rebuild(VorTriStripSet& set, const std::vector<_VorTessGroup*>& own, const Numbers& numbers);

    quill::FindableList<VorEntityPtr<_VorTessGroup>> groups;
    std::map<Face, _VorTessGroup*> byFace;
    std::map<std::pair<const VorTriStripSet*, unsigned>, _VorTessGroup*> byStrip;
};

namespace quill {

inline _VorTessAssociation& impl(const VorTessAssociation& self) {
    return static_cast<_VorTessAssociation&>(const_cast<VorTessAssociation&>(self));
}

} // namespace quill
