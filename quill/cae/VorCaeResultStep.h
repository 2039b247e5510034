#pragma once

#include <quill/cae/VorCaeResultQuantityArray.h>

class VorCaeResultQuantityStepLegend;

/// One moment of a simulation: arrays of values, and for each the legends by which it is shown here. It
/// belongs to VorCaeManager, as do they. Operations answer 1 for success and 0 for failure unless they answer
/// a value.
class QUILL_API VorCaeResultStep : public VorEntity {
    VOR_CLASS(VorCaeResultStep, VorCAERESULTSTEP)

    int name(VorString& name) const;
    int label(VorString& label) const;

    int numResultQuantityArrays(int& numArrays) const;
    VorCaeResultQuantityArray* resultQuantityArray(int index) const;
    int addResultQuantityArray(VorCaeResultQuantityArray* array);
    /// A negative count takes the rest. One that goes beyond the end takes it too, and answers 0.
    int remove(int index, int numToRemove);
    int remove(VorCaeResultQuantityArray* array);
    int find(VorCaeResultQuantityArray* array, int& index, int startAt = 0) const;
    /// The first array of this kind, in whatever units
    VorCaeResultQuantityArray*
    find(const VorString& resultType,
         VorCaeResultQuantityArray::VorCaeResultQuantityArrayLocation resultLocation,
         const VorString& analysisType, const VorString* descriptions,
         VorCaeResultQuantityArray::VorCaeResultQuantityArrayType dimType) const;

    int numResultQuantityStepLegends(VorCaeResultQuantityArray* array, int& numLegends) const;
    VorCaeResultQuantityStepLegend* resultQuantityStepLegend(VorCaeResultQuantityArray* array,
                                                             int index) const;
    /// No two legends of an array have the same description.
    int addResultQuantityStepLegend(VorCaeResultQuantityArray* array, VorCaeResultQuantityStepLegend* legend);
    int removeLegendForResultQuantityArray(VorCaeResultQuantityArray* array, int index);
    int remove(VorCaeResultQuantityStepLegend* legend); ///< from all arrays
    VorCaeResultQuantityStepLegend* find(VorCaeResultQuantityArray* array,
                                         const VorString& description) const;
};
