#pragma once

#include <quill/cae/VorCaeId.h>
#include <quill/cae/VorCaeResultQuantityStepLegend.h>

class VorCaeResult;
class VorCaeResultStep;
class VorLineStripSet;
class VorPointSet;

/// The one simulation of the process: it makes, owns and destroys ids, results, steps, arrays and legends. An
/// export writes them with every part that has ids, and an import adds what its parts have; call destroyAll
/// between two models.
///
/// Lists that come out are new ones of the caller's, null when they would be empty. Operations answer 1 for
/// success and 0 for failure unless they answer a value.
class QUILL_API VorCaeManager : public VorEntity {
    VOR_CLASS(VorCaeManager, VorCAEMANAGER)

    using Location = VorCaeResultQuantityArray::VorCaeResultQuantityArrayLocation;
    using DimType = VorCaeResultQuantityArray::VorCaeResultQuantityArrayType;
    using Scale = VorCaeResultQuantityStepLegend::VorCaeResultQuantityStepLegendScale;

    double formatVersion() const; ///< of the CAE data that was read last; 1 at first
    int setSimulationTitle(const VorString& title);
    VorString simulationTitle() const;
    int setSimulationVersion(int version); ///< 1 or more
    int simulationVersion() const;

    /// What is destroyed also leaves all that name it. Title and versions outlast destroyAll.
    int destroy(VorCaeId* caeId);
    int destroy(VorCaeResult* result);
    int destroy(VorCaeResultStep* resultStep);
    int destroy(VorCaeResultQuantityArray* array);
    int destroy(VorCaeResultQuantityStepLegend* legend);
    int destroyAll();

    // Ids. A bad entry is passed by, with a warning and a fault, and makes the answer 0. `caeIds` lists those
    // that were made, and is null only when the arguments as a whole are refused.

    /// Nodes on a shape; each location is 3 floats.
    int createCaeIds(int* nodeIds, int numNodeIds, float** nodeLocations, VorShape* shape,
                     VorEntityList*& faults, VorEntityList*& caeIds);
    int createCaeIds(int* nodeIds, int numNodeIds, float** nodeLocations, VorShape* shape,
                     VorEntityList*& caeIds);
    /// Elements: element i is the primitive indices[i] of the set, or tessellation group i of the list.
    int createCaeIds(int* elementIds, int numElementIds, VorPointSet* pS, int* indices,
                     VorEntityList*& faults, VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, int numElementIds, VorPointSet* pS, int* indices,
                     VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, int numElementIds, VorLineStripSet* lSS, int* indices,
                     VorEntityList*& faults, VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, int numElementIds, VorLineStripSet* lSS, int* indices,
                     VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, int numElementIds, VorEntityList* tessGroups, VorEntityList*& faults,
                     VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, int numElementIds, VorEntityList* tessGroups, VorEntityList*& caeIds);
    /// Nodes of elements: element i has numNodeIds[i] of them, with 3 floats each in nodeLocations[i].
    int createCaeIds(int* elementIds, VorLineStripSet* lSS, int* indices, int numElementIds, int** nodeIds,
                     float** nodeLocations, int* numNodeIds, VorEntityList*& faults, VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, VorLineStripSet* lSS, int* indices, int numElementIds, int** nodeIds,
                     float** nodeLocations, int* numNodeIds, VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, VorEntityList* tessGroups, int numElementIds, int** nodeIds,
                     float** nodeLocations, int* numNodeIds, VorEntityList*& faults, VorEntityList*& caeIds);
    int createCaeIds(int* elementIds, VorEntityList* tessGroups, int numElementIds, int** nodeIds,
                     float** nodeLocations, int* numNodeIds, VorEntityList*& caeIds);

    int caeId(int id, VorCaeId::VorCaeIdType type, VorCaeId*& caeId) const; ///< a nodal or an elemental one
    int caeId(int elementId, int nodeId, VorCaeId*& caeId) const;
    int caeIds(VorEntityList*& caeIds) const; ///< a new list, the caller's, in no particular order

    // Results and steps, which need a name

    VorCaeResult* createCaeResult(const VorString& name); ///< or the one that has this name
    int numResults() const;
    VorCaeResult* result(int index) const;
    int findResult(const VorString& name, VorCaeResult*& result) const;
    int findResult(VorCaeResult* result, int& index, int startAt = 0) const;

    VorCaeResultStep* createCaeResultStep(const VorString& name,
                                          const VorString& label); ///< always a new one
    int numResultSteps() const;
    VorCaeResultStep* resultStep(int index) const;
    int findResultStep(const VorString& name, const VorString& label, VorCaeResultStep*& resultStep) const;
    int findResultStep(VorCaeResultStep* resultStep, int& index, int startAt = 0) const;
    int findResultSteps(const VorString& name, const VorString& label, VorEntityList*& resultSteps) const;

    // Arrays. They need 1, 3 or 6 descriptions, and none of their texts may be empty.

    VorCaeResultQuantityArray* createCaeResultQuantityArray(const VorString& resultType,
                                                            const VorString& analysisType,
                                                            Location resultLocation, VorUnits units,
                                                            const VorString* descriptions, DimType dimType);
    VorCaeResultQuantityArray* createCaeResultQuantityScalarArray(const VorString& resultType,
                                                                  const VorString& analysisType,
                                                                  Location resultLocation,
                                                                  const VorCaeUnits& units,
                                                                  const VorString& description);
    VorCaeResultQuantityArray* createCaeResultQuantityVectorArray(const VorString& resultType,
                                                                  const VorString& analysisType,
                                                                  Location resultLocation,
                                                                  const VorCaeUnits& units,
                                                                  const VorString* descriptions);
    VorCaeResultQuantityArray* createCaeResultQuantityTensorArray(const VorString& resultType,
                                                                  const VorString& analysisType,
                                                                  Location resultLocation,
                                                                  const VorCaeUnits& units,
                                                                  const VorString* descriptions);
    int numResultQuantityArrays() const;
    VorCaeResultQuantityArray* resultQuantityArray(int index) const;
    /// Finds no array of a kind that was ever written to a file or read from one; VorCaeResultStep::find
    /// does.
    int findResultQuantityArray(const VorString& resultType, const VorString& analysisType,
                                Location resultLocation, const VorCaeUnits& units,
                                const VorString* descriptions, DimType dimType,
                                VorCaeResultQuantityArray*& array) const;
    int findResultQuantityArray(const VorString& resultType, const VorString& analysisType,
                                Location resultLocation, VorUnits units, const VorString* descriptions,
                                DimType dimType, VorCaeResultQuantityArray*& array) const;
    int findResultQuantityArray(VorCaeResultQuantityArray* array, int& index, int startAt = 0) const;

    // Legends. Only those that a step holds go into files.

    /// There can be only one.
    VorCaeResultQuantityStepLegend*
    createCaeResultQuantityStepGlobalLegend(const double* colorRampArray, int numRampVals,
                                            double deformScaleFactor, double arrowScaleFactor, int pointSize);
    VorCaeResultQuantityStepLegend*
    createCaeResultQuantityStepLocalLegend(Scale scale, const double* colorRampArray, int numRampVals,
                                           const VorString& description, const double* customInterpolArray,
                                           int numCustomVals, double minLegendVal, double maxLegendVal);
    /// One of the two above, with the arguments that it takes
    VorCaeResultQuantityStepLegend*
    createCaeResultQuantityStepLegend(Scale scale, const double* customInterpolArray, int numCustomVals,
                                      double minLegendVal, double maxLegendVal, const double* colorRampArray,
                                      int numRampVals, const VorString& resultType,
                                      const VorString& description, Location resultLocation, int isGlobal,
                                      double deformScaleFactor, double arrowScaleFactor, int pointSize);
    int numResultQuantityStepLegends() const;
    VorCaeResultQuantityStepLegend* resultQuantityStepLegend(int index) const;
    /// Only scale and description count.
    int findResultQuantityStepLegend(Scale scale, const VorString& resultType, const VorString& description,
                                     Location resultLocation, VorCaeResultQuantityStepLegend*& legend) const;
    int findResultQuantityStepLegend(VorCaeResultQuantityStepLegend* legend, int& index,
                                     int startAt = 0) const;
    /// When these two find none, `legend` stays as it came.
    int findResultQuantityStepGlobalLegend(VorCaeResultQuantityStepLegend*& legend) const;
    int findResultQuantityStepLocalLegend(Scale scale, const VorString& description,
                                          VorCaeResultQuantityStepLegend*& legend) const;
};
