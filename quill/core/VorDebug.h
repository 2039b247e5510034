#pragma once

#include <quill/core/VorApi.h>

/// Switches for the library's developers, set from environment variables at every start. All are 0 or 1.
class QUILL_API _VorDebug {
  public:
    enum DebugOptions : int {
        VorPFGA_GENERATION_OFF,
        VorXT_SAVE_FILE,
        VorXT_PRINT_FAULTS,
        VorXT_XML_INFO,
        VorLAYER_MANAGER, ///< on
        VorEXPORT_BBOX,
        VorEXPORT_UPDATE,
        VorPER_REGION_TESS,
        VorPOLYGON_TESS, ///< on
        VorTESS_ASSOCIATION,
        VorBOUNDARY_EDGES,
        VorLAYER_FILTERS,
        VorCAD_PROPERTIES,           ///< on
        VorPMI_ALPHA_OPTIMISATION,   ///< on
        VorPMI_WRITE_DEFAULT_VALUES, ///< a PMI attribute set to its default is stored all the same
    };

    static int getOption(DebugOptions option, int& val);
    static int setOption(DebugOptions option, int val);
    static int testOption(DebugOptions option, int val);
};
