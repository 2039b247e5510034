#pragma once

#include <quill/export/ExportRun.h>

#include <string>
#include <unordered_set>
#include <vector>

namespace quill {

/// The files that an export replaces: whether they may go, and what goes with them.
class OldFiles {
  public:
    explicit OldFiles(const ExportRun& run)
        : _run(run), _tree(run._tree), _files(run._files), _due(run._due), _owners(run._owners),
          _options(run._options) {}

    /// False, with a fault, when nodes of a model that is saved in place have left their files for some that
    /// aren't written now.
    bool mayGo() const;
    /// What they hold, and neither the model nor the new files
    void findLess();
    /// Once they are gone: one fault for each way in which the host, or others, may miss something.
    void tellWhatIsGone() const;

  private:
    using X = VorCADExporter;
    std::unordered_set<std::string> pathsDue() const;
    void warnOfOtherRoot() const;
    void warnOfPartsFromElsewhere() const;
    std::vector<VorEntityPtr<VorHierarchy>>
    movedOut() const; ///< of what is exported, to where nothing is saved

    // LostContent.cpp
    struct Less { ///< of a node whose old file has more than the new one, or may have had
        int node;
        unsigned kinds; ///< that are lost
    };
    void tellOfLess() const;
    void warnOfMeshesAlone() const;

    const ExportRun& _run;
    const ExportTree& _tree;
    const std::vector<ExportRun::File>& _files;
    const std::vector<int>& _due;
    const std::unique_ptr<FileOwners>& _owners;
    const ExportOptions& _options;
    std::vector<Less> _less;
};

} // namespace quill
