#pragma once

#include <quill/core/VorEnum.h>

/// Units of length.
VOR_GLOBAL_ENUM(VorUnits, VorUNKNOWN, VorMICROMETERS, VorMILLIMETERS, VorCENTIMETERS, VorDECIMETERS,
                VorMETERS, VorKILOMETERS, VorINCHES, VorFEET, VorYARDS, VorMILES, VorMILS)
