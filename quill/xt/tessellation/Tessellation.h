#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/Vectors.h>

#include <cstdint>
#include <vector>

class AttributeBucket;
class JtNode;
class JtTriStripSet;
class JtXTBrep;
class VorEntityList;
class VorPart;
class VorTessParams;
enum VorUnits : int;
namespace Jt {
struct MeshOrder;
}

namespace quill {

class BucketFinder;

/// What every call does that tessellates whole kernel bodies: a new list of VorTriStripSets, one for each
/// look. Faces that fail are named in a new list of faults, which has a reference for the caller.
int tessellateXTBodies(const JtVec<int>& bodies, bool generateTexCoords, VorEntityList& buckets,
                       VorUnits units, const VorTessParams* params, VorEntityList*& tessResults,
                       VorEntityList*& faults);

/// Gives the faces of a kernel body the colours that the XT materials of their objects have now, and looks
/// for what else these objects have.
void paintFromObjects(int kernelBody, BucketFinder& looks);

/// The bucket of each kernel face. Those that are missing are added. Where faces have objects, the buckets
/// that hold these count before what the kernel knows.
std::vector<int> bucketsOfXTFaces(const JtVec<int>& faces, VorEntityList& buckets, bool haveObjects);
/// Gives a node the look of the kernel faces in a bucket.
void dressAsXTFaces(JtNode& node, const AttributeBucket& bucket);
/// Changes with the look of any face, whichever objects that consists of.
std::uint64_t digestOfXTLooks(const JtXTBrep& brep);

/// What VorXT::tessXTBrep() is going to need with these parameters, to be meshed ahead of it.
void orderXTMeshes(const JtXTBrep& brep, const std::vector<VorEntityPtr<VorTessParams>>& levels,
                   VorUnits units, std::vector<Jt::MeshOrder>& orders);
void forgetXTMeshes(); ///< those that were ordered

struct LostFaces;
/// As VorXT::tessXTBrep, for a caller that wants several meshes of the same faces.
int tessXTBrep(JtXTBrep* brep, const VorTessParams* params, bool generateTexCoords, int lodIndex,
               VorEntityList& buckets, std::vector<Jt::SharedPtr<JtTriStripSet>>& sets,
               VorEntityList*& faults, VorUnits units, VorPart* part, LostFaces& lost);

} // namespace quill
