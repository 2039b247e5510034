#pragma once

#include <quill/config/tree/_VorConfigGroup.h>

#include <array>

namespace quill {

inline constexpr const char* translatorToken = "OrmTranslator {\n";
inline constexpr const char* importerToken = "OrmJTRead {\n";
inline constexpr const char* filterToken = "Filter {\n";
inline constexpr const char* metadataToken = "Metadata {\n";
inline constexpr const char* lodToken = "LOD";

/// The two formats of configuration files, with every setting. The groups that both have are the same
/// objects.
std::array<VorEntityPtr<_VorConfigGroup>, 2> makeFormats();

} // namespace quill
