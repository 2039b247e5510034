#pragma once

#include <quill/export/levels/LevelsOfFile.h>

#include <functional>
#include <map>
#include <vector>

class JtTriStripSet;

namespace quill {

/// The meshes of its precise geometry that a part has from its file.
class KeptMeshes {
  public:
    KeptMeshes(_VorPart& part, Shown ofWhat);

    const std::map<int, Shapes>& levels() const { return _levels; } ///< by their numbers in the file
    const Shapes& ofLevel(int level) const;

    /// Makes a shape of a set in one of several looks; null when it can't have that.
    using Paint = std::function<VorEntityPtr<VorShape>(JtTriStripSet& set, int look)>;
    /// The strips of one level in the looks that the faces have now, by the numbers of their face groups.
    /// Empty when that can't be done: the meshes may not tell one face from the others.
    static Shapes painted(const Shapes& meshes, const std::vector<int>& lookOfFace, const Paint& paint);

    /// Copies of the strips in another size, in the same looks.
    static Shapes scaled(const Shapes& meshes, double factor);
    /// Whether they have a place for a texture.
    static bool areTextured(const Shapes& meshes);
    /// The finest when CAE results lie on them, which meshes that are made anew can't have. Where the import
    /// has read none, they come from the part's file.
    Shapes withResults(_VorPart& part, const LevelsOfFile& file) const;

  private:
    const Shown _ofWhat;
    std::map<int, Shapes> _levels;
};

} // namespace quill
