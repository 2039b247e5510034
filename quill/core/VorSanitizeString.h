#pragma once

#include <quill/core/VorString.h>

/// Which characters are replaced by "_" when a file is named after a node.
class QUILL_API VorSanitizeString {
  public:
    static constexpr const char* className = "VorSanitizeString";
    VorSanitizeString& operator=(const VorSanitizeString&) { return *this; }

    static void InitSanitizeCharacterString();
    static void FiniSanitizeCharacterString();
    static int GetCharactersToBeSanitized(VorString& sSanitizedCharacters); ///< 0 when there are none
    /// Stays in force from now on, also over a restart of the library.
    static void SetCharactersToBeSanitized(const VorString& sSanitizingCharacters);
    static int GetSanitizedFileName(VorString& sSanitizedFileName); ///< in place; 0 for an empty name
};
