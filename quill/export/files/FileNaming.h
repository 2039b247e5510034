#pragma once

#include <quill/export/ExportTree.h>

#include <filesystem>
#include <functional>
#include <unordered_set>

class VorEntityList;
class _VorCADExporter;

namespace quill {

class ExportOptions;
class FileOwners;

/// The files that an export names, each once, wherever its directories come from. New names differ in more
/// than case: files may go to systems that ignore it.
class FileNames {
  public:
    explicit FileNames(const JtString& exportPath = {});
    const std::filesystem::path& exportPath() const { return _exportPath; }

    /// As seen from the export path, however the way there is written
    JtString placeOf(const JtString& directory, const JtString& name) const;
    /// False when the file has been named before.
    bool take(const JtString& directory, const JtString& name);
    /// The name, with the node's id behind it when another file has it, then with its version, then with a
    /// number. `mayTake` is asked about each that nobody has taken.
    JtString takeFree(
        const JtString& directory, const JtString& name, VorHierarchy& node,
        const std::function<bool(const JtString& name)>& mayTake = [](const JtString&) { return true; });

  private:
    std::filesystem::path _exportPath;
    std::unordered_set<JtString> _used, _usedInAnyCase;
    std::unordered_map<JtString, int> _lastNumbers; // behind names that many nodes have
};

/// Gives every assembly and part of the tree the file that it belongs in. One that `isLeftOut` takes for
/// empty gets none of its own; it is told the name that the file would have had. False when the host was to
/// give the names and didn't.
bool nameFiles(ExportTree& tree, FileOwners& owners, const _VorCADExporter& exporter,
               const ExportOptions& options,
               const std::function<bool(int node, const JtString& file)>& isLeftOut, VorEntityList* faults);

} // namespace quill
