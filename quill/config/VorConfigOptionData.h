#pragma once

#include <quill/config/VorConfigBoolData.h>
#include <quill/config/VorConfigIntData.h>
#include <quill/core/VorEntityPtr.h>

namespace quill {
struct OptionWords;
}

/// A choice from a closed list. Its value is the number that VorCADExporter or VorCADImporter gives to the
/// option; in a file it is a word in double quotes.
class QUILL_API VorConfigOptionData : public VorConfigIntData {
  public:
    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    int isOption() const; ///< 0 when the value has no word, as only a host can set it

  protected:
    explicit VorConfigOptionData(const quill::OptionWords& words) : _words(words) {}
    ~VorConfigOptionData() override = default;

  private:
    const quill::OptionWords& _words;
};

// One a setting
// clang-format off
struct QUILL_API VorConfigBrepLoadOptionData  : VorConfigOptionData { VorConfigBrepLoadOptionData(); };
struct QUILL_API VorConfigBrepPrecisionData   : VorConfigOptionData { VorConfigBrepPrecisionData(); };
struct QUILL_API VorConfigChordalOptionData   : VorConfigOptionData { VorConfigChordalOptionData(); };
struct QUILL_API VorConfigDetectPmiOptionData : VorConfigOptionData { VorConfigDetectPmiOptionData(); };
struct QUILL_API VorConfigGenerateSTTData     : VorConfigOptionData { VorConfigGenerateSTTData(); };
struct QUILL_API VorConfigIncludeULPData      : VorConfigOptionData { VorConfigIncludeULPData(); };
struct QUILL_API VorConfigMetadataFilterData  : VorConfigOptionData { VorConfigMetadataFilterData(); };
struct QUILL_API VorConfigPmiOptionData       : VorConfigOptionData { VorConfigPmiOptionData(); };
struct QUILL_API VorConfigSTTLoadOptionData   : VorConfigOptionData { VorConfigSTTLoadOptionData(); };
struct QUILL_API VorConfigStructureOptionData : VorConfigOptionData { VorConfigStructureOptionData(); };
struct QUILL_API VorConfigWriteWhichFilesData : VorConfigOptionData { VorConfigWriteWhichFilesData(); };
struct QUILL_API VorConfigXtSharingOptionData : VorConfigOptionData { VorConfigXtSharingOptionData(); };
// clang-format on

/// The version of JT files. Old configurations also have two switches that must agree with it.
struct QUILL_API VorConfigFileFormatData : VorConfigOptionData {
    VorConfigFileFormatData();

    VorEntityPtr<VorConfigBoolData> compression, advCompression;
};
