#pragma once

#include <quill/attributes/VorTexImage.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/graph/attributes/TexImage.h>

#include <map>

class VorEntityList;

namespace quill {

/// The textures that were converted from core textures: one that several nodes share stays one.
using TextureCache = std::map<Jt::SharedPtr<Jt::TexImage>, VorEntityPtr<VorTexImage>>;

VorEntityPtr<VorTexImage> convertJtTexImage(const Jt::SharedPtr<Jt::TexImage>& core, TextureCache& cache,
                                            VorEntityList* faults);

} // namespace quill
