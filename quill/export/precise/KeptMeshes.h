#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/VorShape.h>

#include <map>
#include <span>
#include <vector>

class VorEntityList;
class _VorPart;

namespace quill {

/// The meshes of its precise geometry that a part has from its file.
class KeptMeshes {
  public:
    using Shapes = std::vector<VorEntityPtr<VorShape>>;
    /// By their levels in the file, or by those that they have on the part.
    enum Numbering { asInFile, asOnPart };

    KeptMeshes(_VorPart& part, VorEntity::TypeID kind, Numbering numbering);

    const std::map<int, Shapes>& levels() const { return _levels; }
    const Shapes& ofLevel(int level) const;

    /// The strips of one level in the looks that the faces have now. A bucket lists faces by their numbers,
    /// which are those of the face groups. Empty when the meshes don't tell each face from the others.
    static Shapes painted(const Shapes& meshes, std::size_t numFaces, const VorEntityList& buckets);

  private:
    std::map<int, Shapes> _levels;
};

} // namespace quill
