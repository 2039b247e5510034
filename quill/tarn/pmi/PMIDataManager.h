#pragma once

#include <quill/tarn/base/JtBase.h>

namespace Jt {
class UCS2Converter;
}

/// The PMI of one node. It holds nothing yet.
class PMIDataManager : public JtBase {
  public:
    JT_TYPE(PMIDataManager, JtBase)
    void BuildPhaseDone() {}

    static inline bool s_bPersistCADTags = false; ///< set by exports, never taken back
    static int _translatingPMIGeneric;            ///< -1 undecided, 0 older, 1 generic
    static bool writeNewMasterNotationFormat;
    static Jt::SharedPtr<Jt::UCS2Converter> s_pUCS2Converter; ///< every PMI text passes through it
};
