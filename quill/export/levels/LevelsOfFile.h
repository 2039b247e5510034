#pragma once

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/base/JtGUID.h>

#include <map>
#include <set>
#include <utility>
#include <vector>

class _VorCADExporter;

namespace quill {

using Shapes = std::vector<VorEntityPtr<VorShape>>;

/// What an import left of the levels of detail in a part's file, as far as no export can make it. It is
/// written again, in the looks that the host has given to the finest level since.
class LevelsOfFile {
  public:
    /// Reads them the first time. Empty when there are none, or their file isn't there any more.
    explicit LevelsOfFile(_VorPart& part);

    int count() const;
    /// Of a level, by its number in the file. None where they are the same mesh as in the finest one.
    Shapes shapes(Shown shown, int level) const;
    /// Whether the host has added something to the only level that was read. What it adds to others joins
    /// what they show, then; else it stands for that.
    bool isJoined() const;
    /// Whether the host's own go with what is there of the finest ones
    bool suitFinest() const;
    const _VorPart::Levels& solids() const;
    bool suitFinestSolids() const;                      ///< which are still as they were there
    const _VorPart::PendingProperties& results() const; ///< of CAE
    bool areResultsKnown() const;                       ///< to the model, all of them

  private:
    /// Paints them as the finest one is now. False when they don't go with it any more.
    bool followFinest(Shown shown) const;

    _VorPart& _part;
    VorEntityPtr<_VorPart> _read; // a part that has nothing else
    mutable std::map<Shown, bool> _follow;
};

/// Gives the coarser levels of a part what the host has in its last one, and what the import left there.
/// False when nothing comes from the file.
bool addOwnLevels(_VorPart& part, const _VorCADExporter& exporter, const LevelsOfFile& file);
/// Up to the last one in which the host has something that isn't in the one before
int numLevelsOfOwn(_VorPart& part, const _VorCADExporter& exporter, const LevelsOfFile& file);

std::vector<VorAttrib*> looksOf(const VorShape& shape);

/// The CAE nodes and elements that lie on shapes, each with the field that names it
using CaeNumbers = std::set<std::pair<JtGUID, int>>;
CaeNumbers caeNumbersOn(const Shapes& shapes);

} // namespace quill
