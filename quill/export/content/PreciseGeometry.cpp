#include <quill/export/_VorCADExporter.h>

// Parts can't hold precise geometry yet, so there is none to write. The export goes on.
VorCADExporter::Response _VorCADExporter::_processPreciseGeom(VorPart&, VorEntityList*) {
    return VorRESPONSE_CONTINUE;
}
