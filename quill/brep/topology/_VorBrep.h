#pragma once

#include <quill/brep/VorBrep.h>
#include <quill/brep/VorWire.h>
#include <quill/brep/topology/Topology.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/precise/JtBrep.h>

#include <functional>
#include <iosfwd>
#include <optional>

class JtTopoMesh;
class VorHierarchy;
class _VorPart;
namespace Jt {
struct MeshOrder;
}
namespace quill {
struct LostFaces;
}

/// A B-rep has its faces in two forms: the entities that a host works with, and the core B-rep that is meshed
/// and written. Each is made from the other when it is needed.
class _VorBrep : public VorBrep {
  public:
    ~_VorBrep() override;

    /// A file keeps none with the faces; they come from the shapes that lie on them.
    struct Look {
        VorEntityPtr<VorMaterial> material;
        VorEntityPtr<VorTexImage> texImage;
    };
    struct Core {
        Jt::SharedPtr<JtBrep> brep;
        std::vector<Look> looks; ///< by face tag; may be shorter
        bool isWhole = true;     ///< false when looks were lost
    };

    quill::Children<VorEdge> edges;
    bool texCoordGeneration = false;
    static inline bool tessPerRegion = false; ///< as the last export had it
    Jt::Few<_VorPart*> parts;                 ///< that hold it

    /// Each of them knows that it stands here.
    class Wires : quill::Children<VorWire> {
      public:
        explicit Wires(_VorBrep& brep) : _brep(brep) {}
        Wires(const Wires&) = delete;
        ~Wires();
        int add(VorWire* wire);
        int remove(int index);
        using Children::at, Children::begin, Children::end, Children::holds, Children::size;

      private:
        void leave(VorWire& wire);
        _VorBrep& _brep;
    };
    Wires& wires() const { return loadWires(), _wires; }

    // In whatever form, without a look into the file
    bool hasWires() const { return _pendingWires || _wires.size() > 0; }
    bool hasFaces() const;
    void keepOnlyWires();
    VorEntityPtr<_VorBrep> withWiresAlone() const; ///< another B-rep, with the same wires

    // VorBrepEdition.cpp

    /// Numbers that change with the geometry and with the looks. Each is 0 as long as all is as the file had
    /// it.
    struct Edition {
        std::uint64_t geometry = 0, looks = 0;
        Edition since(const Edition& before) const;
        std::uint64_t number() const {
            return 3 * geometry + looks;
        } ///< for who only wants to know of a change
        bool operator==(const Edition&) const = default;
    };
    Edition faceEdition() const;
    Edition wireEdition() const;
    void noteWiresInFile() const; ///< an import has put them there

    // VorBrep.cpp

    /// Of an import. `read` runs when the faces are first needed, and answers no B-rep when they can't be
    /// had.
    void setJtBrep(Core core);
    void setJtBrepLater(std::function<Core()> read);
    bool loadJtBrep(); ///< false when faces were lost on the way
    /// The same for wires: `read` adds them to the list, and answers false when they can't be had.
    void setWiresLater(std::function<bool(Wires&)> read);
    bool loadWires() const;
    bool areWiresInFile() const { return bool(_pendingWires); }
    quill::Children<VorRegion>& _ensureTopology();
    int countEntities();

    // VorBrepBox.cpp

    using VorBrep::calcBBox;
    /// Whoever meshes it next says so, and both take one conversion. It waits until another B-rep comes, or
    /// forgetMeshesOfBreps().
    void calcBBox(VorEntityList* faults, bool isMeshedNext = false);
    /// What a host is told until a box is set or computed, or the faces change. It is that of the meshes, so
    /// no export goes by it.
    void setImportedBBox(const JtBox3f& box);
    int BBoxDiagLength(double& length) const;

    // VorBrepConversion.cpp

    /// Brings the core objects up to date. The part, if any, is named in messages.
    void convertToJtBrep(VorHierarchy* part, VorEntityList* faults = nullptr);
    /// The same for the faces alone, ahead of that call and without a word. False when there is something to
    /// say.
    bool convertAhead();
    const Jt::SharedPtr<JtBrep>& jtBrep() const { return _core.brep; }
    const std::vector<Look>& looks() const { return _core.looks; } ///< of its faces, by tag; may be shorter
    const Jt::SharedPtr<JtWFRep>& jtWFRep() const { return _jtWFRep; }
    /// Appends an AttributeBucket for each look, with the tags of its faces as their ids.
    int prepareAttributeBuckets(VorEntityList* out) const;
    /// A core B-rep of one face.
    static Jt::SharedPtr<JtBrep> convertFace(const VorFace& face);

    // VorBrepTessellation.cpp

    /// Of the core B-rep or a copy of it. The sets hold the faces' own materials and textures. `lost` is for
    /// a caller that wants several meshes.
    int tessellate(const Jt::SharedPtr<JtBrep>& brep, const VorTessParams& params,
                   std::vector<VorEntityPtr<VorTriStripSet>>& out, VorEntity* context = nullptr,
                   VorEntityList* faults = nullptr, quill::LostFaces* lost = nullptr) const;
    using VorBrep::tessellate;
    using Levels = std::vector<VorEntityPtr<VorTessParams>>;
    /// What an export is going to need with its levels, to be meshed ahead of that.
    void orderMeshes(const Levels& levels, std::vector<Jt::MeshOrder>& orders) const;
    /// Makes sets of the ordered meshes, which tessellate() hands out later, and answers their meshes. None
    /// when there will be something to say.
    Jt::SharedPtrVec<JtTopoMesh> finishMeshes(const Levels& levels);
    void forgetMeshes() { _finished.clear(); }

  private:
    friend class VorBrep;
    class Conversion;
    class Expansion;

    struct Counts {
        int regions = 0, shells = 0, faces = 0, loops = 0, coedges = 0, edges = 0, vertices = 0, wires = 0,
            surfaces = 0, uvCurves = 0, xyzCurves = 0, points = 0;
        bool operator==(const Counts&) const = default;
    };

    void countCoedge(_VorCoedge& coedge, const _VorFace& face);
    void refreshBox();
    bool isBoxOutdated() const { return _boxedAt && *_boxedAt != quill::brepEdits; }
    bool isCoreCurrent() const;
    Jt::SharedPtr<JtBrep> facesAsTheyAre() const; ///< whatever the core B-rep shows
    std::vector<int> convertFaces();              // those that lost geometry
    void convertWires(VorHierarchy* part);
    void _expandJtBrep(); // VorBrepExpansion.cpp
    Edition digestOfFaces() const;
    Edition digestOfWires() const;
    void _printBrep(std::ostream& out) const; // VorBrepDump.cpp

    quill::Children<VorRegion> _regions;
    Edition _facesInFile;
    mutable Edition _wiresInFile;
    Counts _counts;
    bool _counted = false;
    std::optional<JtBox3d> _box, _importedBox;
    std::optional<std::uint64_t> _boxedAt; // the count of edits when the box was right; none for a host's

    mutable Wires _wires{*this};
    mutable std::function<bool(Wires&)> _pendingWires;
    mutable bool _wiresLost = false;

    Core _core;
    std::function<Core()> _pending;
    bool _lost = false;
    bool _coreCurrent = false;      // no region was asked for since it was made or read
    std::uint64_t _convertedAt = 0; // the count of edits then
    Jt::SharedPtr<JtWFRep> _jtWFRep;

    struct Finished {
        VorEntityPtr<VorTessParams> level;
        std::vector<VorEntityPtr<VorTriStripSet>> sets;
    };
    mutable std::vector<Finished> _finished;
};

QUILL_IMPL(VorBrep)
