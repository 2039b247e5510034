#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/base/JtGUID.h>

#include <cstdint>
#include <functional>
#include <map>
#include <set>
#include <utility>
#include <vector>

class JtTriStripSet;

namespace quill {

/// The CAE nodes and elements that lie on shapes, each with the field that names it
using CaeNumbers = std::set<std::pair<JtGUID, int>>;
CaeNumbers caeNumbersOn(const std::vector<VorEntityPtr<VorShape>>& shapes);

/// Tells meshes that were added to, cut, moved or coloured anew.
std::uint64_t digestOfMeshes(const std::vector<VorEntityPtr<VorShape>>& shapes);
std::vector<VorAttrib*> looksOf(const VorShape& shape);

/// Levels of detail that an import left in the part's file. An export that makes none takes them from there.
struct LevelsLeftOut {
    using Levels = std::vector<std::vector<VorEntityPtr<VorShape>>>; ///< by their numbers in the file
    struct Meshes {
        Levels levels;
        std::uint64_t ofRead = 0, looksOfRead = 0; ///< digests of those that the import read
    };
    std::map<Shown, Meshes> meshes;
    Levels others; ///< that are no meshes
    std::vector<std::vector<VorEntityPtr<VorEntity>>> solids;
    _VorPart::PendingProperties results; ///< of CAE
    CaeNumbers withResults;              ///< of the finest level, as far as the import has not read it
    std::map<Shown, std::vector<VorEntityPtr<VorShape>>> meshesWithResults; ///< of that level
};
/// Read now, when any of this was left out (LoadState::Kind). Null when there was nothing to read.
const LevelsLeftOut* levelsLeftOut(_VorPart& part, unsigned wanted);

/// The meshes of its precise geometry that a part has from its file.
class KeptMeshes {
  public:
    using Shapes = std::vector<VorEntityPtr<VorShape>>;
    /// By their levels in the file, or by those that they have on the part.
    enum Numbering { asInFile, asOnPart };

    KeptMeshes(_VorPart& part, Shown ofWhat, Numbering numbering);

    const std::map<int, Shapes>& levels() const { return _levels; }
    const Shapes& ofLevel(int level) const;

    /// Makes a shape of a set in one of several looks; null when it can't have that.
    using Paint = std::function<VorEntityPtr<VorShape>(JtTriStripSet& set, int look)>;
    /// The strips of one level in the looks that the faces have now, by the numbers of their face groups.
    /// Empty when that can't be done: the meshes may not tell one face from the others.
    static Shapes painted(const Shapes& meshes, const std::vector<int>& lookOfFace, const Paint& paint);

    /// Those that the import has left out. Null when there are none that go with these: the host may have
    /// changed what it has.
    const LevelsLeftOut::Meshes* leftOut(_VorPart& part) const;
    /// One level of them, with the looks that the host has given to these since.
    Shapes withNewLooks(const LevelsLeftOut::Meshes& leftOut, std::size_t level) const;
    /// Copies of the strips in another size, in the same looks.
    static Shapes scaled(const Shapes& meshes, double factor);
    /// Whether they have a place for a texture.
    static bool areTextured(const Shapes& meshes);
    /// The finest when CAE results lie on them, which meshes that are made anew can't have. Where the import
    /// has read none, they come from the part's file.
    Shapes withResults(_VorPart& part) const;

  private:
    const Shown _ofWhat;
    std::map<int, Shapes> _levels;
};

} // namespace quill
