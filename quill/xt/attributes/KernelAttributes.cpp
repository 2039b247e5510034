#include <quill/xt/attributes/KernelAttributes.h>

#include <quill/core/Message.h>
#include <quill/marbel/Kernel.h>

#include <string_view>

namespace {

struct Definition {
    const char* name;
    int cls, owner, type;
    const char* field;
    const char* failure;
};

constexpr Definition definitions[] = {
    {MB_ATT_faceGroup, 5804, MB_CLASS_face, MB_FIELD_integer, nullptr,
     "VorXT::ensureFaceGroupIdAttrDef()\nFailed in creating attribute defition.\n"},
    {MB_ATT_cached, 5804, MB_CLASS_face, MB_FIELD_integer, nullptr,
     "VorXT::createXTFaceCacheAttrib()\nFailed in creating attribute defition.\n"},
    {MB_ATT_scale, 5806, MB_CLASS_body, MB_FIELD_real, MB_ATT_scaleField,
     "VorXT::_ensureJTXTScaleAttrDef()\nFailed in creating attribute definition.\n"},
    {quill::xtBodyIdName, 5806, MB_CLASS_body, MB_FIELD_integer, "JX_BODY_t", nullptr},
};

} // namespace

int quill::findKernelAttribDef(const char* name) {
    int definition = 0;
    MB_ATTDEF_find(name, definition);
    return definition;
}

int quill::ensureKernelAttribDef(const char* name) {
    int tag = 0;
    if (MB_ATTDEF_find(name, tag) || tag) return tag;
    for (const Definition& row : definitions) {
        if (std::string_view(name) != row.name) continue;
        const MB_attdef form = {row.name, row.cls, {row.owner}, {row.type}, false, {row.field}};
        if ((row.field ? MB_ATTDEF_create_2 : MB_ATTDEF_create)(form, tag) && row.failure)
            post(VorInfo::VorERROR, row.failure);
    }
    return tag;
}

std::vector<int> quill::kernelAttribs(int entity, const char* definition) {
    std::vector<int> attribs;
    if (const int tag = findKernelAttribDef(definition); tag && entity)
        MB_ENTITY_ask_attribs(entity, tag, attribs);
    return attribs;
}

bool quill::deleteKernelAttribs(int entity, const char* definition) {
    const std::vector<int> attribs = kernelAttribs(entity, definition);
    return attribs.empty() || MB_ENTITY_delete(int(attribs.size()), attribs.data()) == 0;
}

int quill::firstOrNewAttrib(int entity, int definition, int& attrib) {
    if (const int error = MB_ENTITY_ask_first_attrib(entity, definition, attrib); error || attrib)
        return error;
    return MB_ATTRIB_create_empty(entity, definition, attrib);
}

std::vector<int> quill::kernelFacesOf(int body) {
    std::vector<int> faces;
    MB_BODY_ask_faces(body, faces);
    return faces;
}
