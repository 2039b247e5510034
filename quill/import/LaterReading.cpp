/*
 * Answers the calls that would read a JT file with an error and an empty result, without looking
 * at their arguments. The import, version, segment and motion calls share one template, which
 * posts a message naming the method and returns a zero value. The functions at the end return at
 * once and post nothing.
 */
#include <quill/core/Message.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/journal/Call.h>

using quill::Call;

// Files can't be read yet; every attempt says so.

namespace {

// T() is a null pointer for the imports and 0 for the int calls. T can't be deduced from the
// arguments, so each caller names it. The importer is const because getInfoSegmentProps passes a
// const this.
template <class T> T missing(const VorCADImporter* importer, const char* method) {
    Call call(importer, VorCADImporter::className, method);
    quill::post(VorInfo::VorERROR, "VorCADImporter::", method, "()\n", "Not supported yet.\n");
    return call.result(T());
}

} // namespace

// The list reference isn't written, here or in the other overloads, so the caller's pointer keeps
// the value it had.
VorHierarchy* _VorCADImporter::import(unsigned char*, int, VorEntityList*&, VorClientData*) {
    return missing<VorHierarchy*>(this, "import");
}
VorHierarchy* _VorCADImporter::import(unsigned char*, int, VorEntityList*&) {
    return missing<VorHierarchy*>(this, "import");
}
VorHierarchy* _VorCADImporter::import(unsigned char*, int) { return missing<VorHierarchy*>(this, "import"); }
VorHierarchy* _VorCADImporter::import(const VorString&, VorEntityList*&, VorClientData*) {
    return missing<VorHierarchy*>(this, "import");
}
VorHierarchy* _VorCADImporter::import(const VorString&, VorEntityList*&) {
    return missing<VorHierarchy*>(this, "import");
}
VorHierarchy* _VorCADImporter::import(const VorString&) { return missing<VorHierarchy*>(this, "import"); }
// Neither int reference is written: a caller has to set them before it reads them.
int _VorCADImporter::getJtFileVersion(const VorString&, int&, int&) {
    return missing<int>(this, "getJtFileVersion");
}
int _VorCADImporter::getInfoSegmentProps(const unsigned char*, int, VorEntityList*&) const {
    return missing<int>(this, "getInfoSegmentProps");
}
int _VorCADImporter::getInfoSegmentProps(const VorString&, VorEntityList*&) const {
    return missing<int>(this, "getInfoSegmentProps");
}
int _VorCADImporter::loadMotion(const VorString&, const VorHierarchy*, VorUnits&) {
    return missing<int>(this, "loadMotion");
}
int _VorCADImporter::loadMotion(const VorString&, const VorHierarchy*) {
    return missing<int>(this, "loadMotion");
}
// A plain 0, so a caller can't tell from the messages that no filter was applied.
int _VorCADImporter::applyLayerFilters(VorHierarchy*) { return 0; }
VorShape* _VorCADImporter::_buildShape(JtNode*, VorEntityList*, VorEntity*) { return nullptr; }
int _VorCADImporter::_buildPrims(JtNode*, VorPart*, int, VorEntityList*) { return 0; }
VorBrep* _VorCADImporter::_buildBrep(KivPartNode*, JtBrep*, JtWFRep*, VorEntity*, VorEntityList*,
                                     quill::ReferenceSetImport&) {
    return nullptr;
}
VorTransform* _VorCADImporter::_getTransform(JtNode*) { return nullptr; }
