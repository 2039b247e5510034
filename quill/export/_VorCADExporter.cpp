/*
 * Defines the exporter's constructor and destructor out of line, both as defaults.
 */
#include <quill/export/_VorCADExporter.h>

_VorCADExporter::_VorCADExporter() = default;
_VorCADExporter::~_VorCADExporter() = default;
