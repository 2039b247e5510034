/*
 * Hands out a new importer under its public type, through `quill::created`.
 */
#include <quill/core/Creating.h>
#include <quill/import/_VorCADImporter.h>

VorCADImporter* VorEntityFactory::createCADImporter() {
    quill::Call call(className, "createCADImporter");
    return quill::created<VorCADImporter>(call, new _VorCADImporter);
}
