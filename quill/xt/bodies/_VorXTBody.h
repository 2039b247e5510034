#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/xt/VorXTBody.h>
#include <quill/xt/VorXTBodyMoniker.h>
#include <quill/xt/topology/_VorXTTopology.h>

#include <string>
#include <vector>

class JtNode;
class JtXTBrep;
class VorPart;
namespace quill {
class BucketFinder;
}

class _VorXTBodyMoniker : public quill::XTObject<VorXTBodyMoniker> {
  public:
    _VorXTBodyMoniker(int bodyId, const VorString& appName) : id(bodyId), application(appName) {}

    const int id;
    const VorString application;
};

class _VorXTBody : public quill::XTObject<VorXTBody> {
  public:
    ~_VorXTBody() override;
    bool isTexCoordGenerationOn() const { return flags.texCoords; }
    bool isWriteNominalGeomOn() const { return flags.nominalGeometry; }
    /// Each face once, whichever of its sides the shells hold. One that was deleted through one of its
    /// facades still stands on the other, and is left out.
    std::vector<_VorXTFace*> faces() const;

    /// Sorts the faces into buckets by their attributes, unless that is null. In any case their XT materials
    /// become the colours of the kernel faces.
    void _collectFaceAttribBuckets(quill::BucketFinder* buckets) const;

    // Kernel bodies. Faults go into the caller's list; those of the geometry also into a new one when there
    // is none.

    /// For a part that takes the body: prepares it unless it is as it was at its last preparation.
    int _prepareKernelBodies(double tolerance, bool repair, bool modeFlag, JtVec<int>& kernelBodies,
                             VorEntityList*& faults, int& error);
    int _prepareKernelBodies(bool repair, bool modeFlag, JtVec<int>& kernelBodies, VorEntityList*& faults,
                             int& error) {
        return _prepareKernelBodies(tolerance, repair, modeFlag, kernelBodies, faults, error);
    }
    /// For who only looks: an edit counts only while no part holds the kernel bodies.
    int _getKernelBodies(JtVec<int>& kernelBodies, int& error);
    const JtVec<int>& kernelBodies() const {
        return _kernelBodies;
    } ///< as they are; none before a preparation
    bool prepareXtRepresentation(double cleaningTolerance, bool repair, bool modeFlag, VorEntityList*& faults,
                                 int& error);
    int _repairTopology(int& error);
    VorXTBodyType typeInStore(int& error) const; ///< whatever was prepared of it
    bool isPrepared() const;                     ///< and not edited since
    bool needsPreparation() const;               ///< as _getKernelBodies sees it
    bool isEdited() const;                       ///< since its kernel bodies were made
    /// Becomes the object of a store body that was copied from this kernel body, with objects for all that is
    /// in it.
    int _loadChildren(int storeBody, int kernelBody, JtNode* partNode, int& error);

    // Monikers live in the objects, and stand on the kernel bodies only on their way into or out of a file. A
    // failure doesn't stop the rest.

    bool _hasMonikerInfo() const;      ///< any, on the body or a face
    bool _hasValidMonikerInfo() const; ///< on every face
    bool _readMonikers();
    bool _writeMonikers() const; ///< in place of those that the kernel bodies have
    bool _deleteKernelMonikers() const;

    int id = -1; ///< -1 until one was read or set
    quill::XTList<VorXTRegion> regions;
    double tolerance = 1e-5;
    struct Flags {
        bool texCoords = false, nominalGeometry = false;
        bool keptWhole = false; ///< it came out of the store as it is, and is not cut up when it is general
        bool operator==(const Flags&) const = default;
    } flags;
    quill::XTList<VorXTBodyMoniker> monikers;

  private:
    MBL_prepare_options prepareOptions(double cleaningTolerance, bool modeFlag) const;
    void hold(JtVec<int> kernelBodies); ///< in place of those before, which end unless others hold them

    JtVec<int> _kernelBodies;
    double _preparedWith = 1e-5; // the tolerance
};

namespace quill {

XT_IMPL(VorXTBody)
XT_IMPL(VorXTBodyMoniker)

/// A new body, which nobody references yet, as an editable copy of a kernel body. Null after an error.
int _buildXTPart(JtNode* partNode, int kernelBody, _VorXTBody*& body, int& error);
bool _repairXTTopology(int storeTag, std::vector<int>& repaired, int& error);
void _menderPreprocessBodies(JtXTBrep* xtBrep);

VorXTBody::VorXTBodyType bodyTypeOf(int kernelCode);
/// Why a part that refuses this type does so, as a sentence.
std::string whyNotAccepted(VorXTBody::VorXTBodyType type);
VorXTBody::VorXTBodyType kernelBodyType(int kernelBody);  ///< unknown for a dead one
bool passesXTBodyFilter(VorXTBody::VorXTBodyType type);   ///< VorXT_BREP_BODY_FILTER
bool isXTBodyTypeAccepted(VorXTBody::VorXTBodyType type); ///< the same with a warning
VorXTBody::VorXTFacetGeometryType categoriseFacetGeometry(const JtVec<int>& kernelEntities, int& error);

/// Appends what a check found, to a new list when there is none.
void addXTFaults(VorEntityList*& faults, const std::vector<MBL_fault>& found);

} // namespace quill
