#pragma once

#include <quill/export/ExportTree.h>

class VorEntityList;
class _VorCADExporter;

namespace quill {

class ExportOptions;

/// Gives every assembly and part of the tree the name of the file that it belongs in. False when the host
/// was to give the names and didn't.
bool nameFiles(ExportTree& tree, const _VorCADExporter& exporter, const ExportOptions& options,
               VorEntityList* faults);

} // namespace quill
