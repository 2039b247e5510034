#pragma once

#include <quill/brep/VorBrep.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/export/content/Restripper.h>

#include <unordered_set>
#include <vector>

class _VorCADExporter;
class _VorPart;

namespace quill {

class ExportOptions;

/// Parts are prepared one after the other, since the host hears of each. Their meshes don't depend on each
/// other, though, so those of the next parts are made and stripped together.
class MeshingAhead {
  public:
    MeshingAhead(const _VorCADExporter& exporter, const ExportOptions& options)
        : _exporter(exporter), _options(options) {}
    ~MeshingAhead() { forget(); }
    MeshingAhead(const MeshingAhead&) = delete;

    void plan(std::vector<_VorPart*> parts) { _unmeshed = std::move(parts); } ///< the next one last
    void makeFor(const _VorPart& part); ///< and for some that come next, unless it is there already
    void strip(const Jt::SharedPtr<JtNode>& levels) { _unstripped.push_back(levels); } ///< with others, later
    void finishStrips();
    Restripper& stripper() { return _stripper; }

  private:
    void forget();

    const _VorCADExporter& _exporter;
    const ExportOptions& _options;
    Restripper _stripper;
    std::vector<Jt::SharedPtr<JtNode>> _unstripped; // levels of parts that are prepared
    std::vector<_VorPart*> _unmeshed;
    std::unordered_set<const _VorPart*> _meshed;
    std::vector<VorEntityPtr<VorBrep>> _breps; // that have meshes from here
};

} // namespace quill
