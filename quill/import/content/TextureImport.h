#pragma once

#include <quill/attributes/VorTexImage.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/graph/attributes/TexImage.h>

#include <map>

class VorEntityList;

namespace quill {

/// The textures that were converted from core textures: one that several nodes share stays one, as long
/// as they need it with the same scope.
using TextureCache =
    std::map<std::pair<Jt::SharedPtr<Jt::TexImage>, VorAttrib::Scope>, VorEntityPtr<VorTexImage>>;

VorEntityPtr<VorTexImage> convertJtTexImage(const Jt::SharedPtr<Jt::TexImage>& core, TextureCache& cache,
                                            VorEntityList* faults,
                                            VorAttrib::Scope scope = VorAttrib::VorSHARED);

} // namespace quill
