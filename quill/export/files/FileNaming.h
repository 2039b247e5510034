#pragma once

#include <quill/export/ExportTree.h>

#include <functional>

class VorEntityList;
class _VorCADExporter;

namespace quill {

class ExportOptions;
class FileOwners;

/// Gives every assembly and part of the tree the file that it belongs in. One that `isLeftOut` takes for
/// empty gets none of its own; it is told the name that the file would have had. False when the host was to
/// give the names and didn't.
bool nameFiles(ExportTree& tree, FileOwners& owners, const _VorCADExporter& exporter,
               const ExportOptions& options,
               const std::function<bool(int node, const JtString& file)>& isLeftOut, VorEntityList* faults);

} // namespace quill
