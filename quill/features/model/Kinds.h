#pragma once

#include <quill/features/VorFeature.h>
#include <quill/features/model/Values.h>

#include <array>
#include <optional>
#include <string_view>

namespace quill::features {

/// A class of features.
struct Kind {
    VorEntity::TypeID type;
    const Kind* base;
    Fields fields;                                 ///< its own
    VorFeature* (*make)(VorFeature::SubType) = {}; ///< null for the two that are only bases
    int typeCode = 0;                              ///< of its entities in a file
    const char* typeName = nullptr;
    /// The keys that it has besides those of its fields. A star at the end stands for any rest.
    std::array<const char*, 7> otherKeys = {};
};

const Kind& kindOf(VorFeature::SubType subType);
const char* featureCadTypeName(VorFeature::SubType subType);
/// What a file means by the type code and the "subtype" of an entity.
std::optional<VorFeature::SubType> subTypeOf(int typeCode, std::string_view cadTypeName);

} // namespace quill::features
