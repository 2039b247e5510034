#pragma once

#include <quill/cae/VorCaeUnits.h>
#include <quill/core/VorUnits.h>
#include <quill/journal/Journal.h>

#include <string>
#include <string_view>

namespace quill {

std::string_view nameOf(VorCaeUnits::SemanticUnits unit);    ///< "PoundForcePerSquareInch"
std::string symbolOf(VorCaeUnits::SemanticUnits unit);       ///< "lbf/in²", as UTF-8
VorCaeUnits::SemanticUnits unitNamed(std::string_view name); ///< Unknown when there is none

VorCaeUnits::SemanticUnits unitOfLength(VorUnits length);
VorUnits lengthOf(VorCaeUnits::SemanticUnits unit); ///< VorUNKNOWN for all that VorUnits lacks

JournalValue describe(const VorCaeUnits& units);

} // namespace quill
