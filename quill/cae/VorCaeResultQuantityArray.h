#pragma once

#include <quill/cae/VorCaeUnits.h>
#include <quill/core/VorEntity.h>
#include <quill/core/VorUnits.h>

class VorCaeId;
class VorEntityList;

/// One quantity, a stress or a displacement, with 1, 3 or 6 numbers for each id that has it. It belongs to
/// VorCaeManager. Arrays that come out are the caller's (VorEntityFactory::deleteMemory), and so are lists;
/// both are null when they would be empty. Operations answer 1 for success and 0 for failure.
class QUILL_API VorCaeResultQuantityArray : public VorEntity {
    VOR_CLASS(VorCaeResultQuantityArray, VorCAERESULTQUANTITYARRAY)

    VOR_ENUM(VorCaeResultQuantityArrayLocation, VorCAE_LOCATION_NONE, VorCAE_LOCATION_NODAL,
             VorCAE_LOCATION_ELEMENTAL, VorCAE_LOCATION_ELEMENT_NODAL)
    VOR_ENUM(VorCaeResultQuantityArrayType, VorCAE_RESULT_TYPE_NONE, VorCAE_RESULT_TYPE_SCALAR,
             VorCAE_RESULT_TYPE_VECTOR, VorCAE_RESULT_TYPE_TENSOR)

    /// There is one description for each of an id's numbers.
    int getHeaderInternals(VorString& resultType, VorString& analysisType,
                           VorCaeResultQuantityArrayLocation& resultLocation, VorCaeUnits& units,
                           VorString*& descriptions, VorCaeResultQuantityArrayType& dimType) const;
    /// VorUNKNOWN for a unit that is no length; a failure too once a file of format 2 was read.
    int getHeaderInternals(VorString& resultType, VorString& analysisType,
                           VorCaeResultQuantityArrayLocation& resultLocation, VorUnits& units,
                           VorString*& descriptions, VorCaeResultQuantityArrayType& dimType) const;

    /// The numbers of one id after the other. An id that has some keeps them, with a warning. Numbers that
    /// are all FLT_MAX mean "none" in a file.
    int addResultQuantityValues(VorEntityList* caeIds, const double* valueArray);
    int removeResultQuantityValues(VorEntityList* caeIds);

    int numResultQuantityValues(int& numValues) const; ///< how many ids have some
    int getResultQuantityIds(VorEntityList*& caeIds) const;
    int getResultQuantityValue(VorCaeId* caeId, double*& valueArray) const;
    /// An id without numbers gets -1 for each, and makes the answer 0; the array comes out all the same.
    int getResultQuantityValues(VorEntityList* caeIds, VorEntityList*& faults, double*& valueArray) const;
    int getResultQuantityValues(VorEntityList* caeIds, double*& valueArray) const;
};
