#pragma once

#include <quill/brep/topology/BrepMeshing.h>
#include <quill/core/Faults.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/export/precise/LevelPlan.h>
#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/precise/JtBrep.h>

#include <functional>
#include <string>
#include <vector>

class _VorBrep;
class _VorPart;

namespace quill {

/// What the precise geometry of one part gives to a file: shapes for each level of detail, and itself.
class PreciseJob {
  public:
    using X = VorCADExporter;
    PreciseJob(_VorCADExporter& exporter, _VorPart& part, XTForExport& xt, VorEntityList* faults);

    X::Response run();

  private:
    using Levels = std::vector<VorEntityPtr<VorTessParams>>;

    // PreciseJob.cpp
    void settleUnits();
    void _processULP();
    void tellLevels(const JtBox3f& box); ///< of the light form
    void cleanse();
    void meshUlp();
    void dropStaleMeshes();     ///< of geometry that the part has no more
    void reportUnreadResults(); ///< of CAE, that go with old meshes
    void processWrep();
    void _addTessProperties(const Levels& levels);

    // BrepExport.cpp
    X::Response processBrep(_VorBrep& brep);
    X::Response tessellate(_VorBrep& brep);
    void keepMeshes(_VorBrep& brep);
    Shapes inCurrentLooks(const Shapes& meshes, const _VorBrep& brep) const;
    /// For an export that makes no meshes: those of the part stay while they fit, if need be in old looks.
    using Paint = std::function<Shapes(const Shapes&)>;
    void keepMeshes(Shown ofWhat, bool fits, VorFault::FaultCode code, const Paint& inCurrentLooks);
    void addMeshes(const Shapes& shapes, Shown ofWhat, int level);
    void warnOfMeshes(VorFault::FaultCode code, const char* what) const;
    void replaceMeshes(const _VorBrep& brep);
    std::vector<VorEntityPtr<VorShape>> meshFaces(_VorBrep& brep, const VorTessParams& params, int level);
    std::vector<VorEntityPtr<VorShape>> meshWires(_VorBrep& brep, const VorTessParams& params);
    void prepareLiveBrep(_VorBrep& brep);
    VorEntityPtr<VorTessParams> absoluteLevel(int level, double diagonal);
    void save(_VorBrep& brep);

    // LooksExport.cpp
    void saveLooks(_VorBrep& brep);
    void saveXTLooks(const JtXTBrep& bodies);
    bool hidesLooks(bool didBefore) const;

    // XTExport.cpp
    void reportEditedBody();
    void convertToXT(); ///< takes the place of the live B-rep, when the host wants that
    void processXT();
    VorEntityPtr<_VorEntityList> collectXTLooks();
    void keepXTMeshes(_VorEntityList& looks);
    Shapes inCurrentXTLooks(const Shapes& meshes, _VorEntityList& looks) const;
    Levels tessellateXT(const JtVec<int>& bodies, _VorEntityList& buckets); ///< of which a file is told
    void addXTTessProperties(const Levels& levels);
    void attachXT();
    void _processSTT();
    void filterXTIds();

    bool is(X::Options option) const { return _exporter.options().is(option); }
    bool goesOn(int levelsDone) const; ///< asks the host
    /// Of the part; without a context its name stands there.
    void fault(VorFault::FaultCode code, const std::string& message, const FaultContext& context = {},
               VorEntity* second = nullptr,
               VorFault::FaultSeverity severity = VorFault::VorWARNING_SEVERITY) const;

    _VorCADExporter& _exporter;
    _VorPart& _part;
    XTForExport& _xt;
    VorEntityList* const _faults;
    const std::string _name;
    Jt::SharedPtr<JtBrep> _liveBrep; // that is meshed and written
    LostFaces _lostFaces{_name, {}};
    int _numLevels = 0; // that have meshes so far
};

} // namespace quill
