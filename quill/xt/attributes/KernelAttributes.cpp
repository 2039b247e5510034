/*
 * Thin wrappers that turn the kernel's error codes and output arguments into plain results, where
 * a failed query looks like an empty one.
 */
#include <quill/xt/attributes/KernelAttributes.h>

#include <quill/marbel/Kernel.h>

int quill::findKernelAttribDef(const char* name) {
    int definition = 0;
    MB_ATTDEF_find(name, definition);
    return definition;
}

std::vector<int> quill::kernelAttribs(int entity, const char* definition) {
    std::vector<int> attribs;
    if (const int tag = findKernelAttribDef(definition); tag && entity)
        MB_ENTITY_ask_attribs(entity, tag, attribs);
    return attribs;
}

bool quill::deleteKernelAttribs(int entity, const char* definition) {
    const std::vector<int> attribs = kernelAttribs(entity, definition);
    // Nothing to delete counts as success, also when the definition is unknown.
    return attribs.empty() || MB_ENTITY_delete(int(attribs.size()), attribs.data()) == 0;
}

int quill::firstOrNewAttrib(int entity, int definition, int& attrib) {
    // Creates only after a query that succeeded and left attrib at 0, so an existing attribute is
    // reused, not doubled.
    if (const int error = MB_ENTITY_ask_first_attrib(entity, definition, attrib); error || attrib)
        return error;
    return MB_ATTRIB_create_empty(entity, definition, attrib);
}

std::vector<int> quill::kernelFacesOf(int body) {
    std::vector<int> faces;
    MB_BODY_ask_faces(body, faces);
    return faces;
}
