#pragma once

#include <quill/core/VorEntity.h>
#include <quill/core/VorString.h>

class VorCaeResultStep;

/// One load case of a simulation: steps in order. It belongs to VorCaeManager, as do its steps. Operations
/// answer 1 for success and 0 for failure unless they answer a value.
class QUILL_API VorCaeResult : public VorEntity {
    VOR_CLASS(VorCaeResult, VorCAERESULT)

    int name(VorString& name) const;

    int numSteps(int& numSteps) const;
    VorCaeResultStep* caeResultStep(int index) const;
    int find(VorCaeResultStep* resultStep, int& index, int startAt = 0) const;
    int add(VorCaeResultStep* resultStep); ///< no two have the same name and label
    int remove(int index, int numSteps);   ///< a negative count takes the rest
    int remove(VorCaeResultStep* resultStep);
};
