/*
 * Creates the exporter object within a Call that names class and method.
 */
#include <quill/core/Creating.h>
#include <quill/export/_VorCADExporter.h>

VorCADExporter* VorEntityFactory::createCADExporter() {
    quill::Call call(className, "createCADExporter");
    return quill::created<VorCADExporter>(call, new _VorCADExporter);
}
