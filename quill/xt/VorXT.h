#pragma once

#include <quill/core/VorApi.h>
#include <quill/core/VorUnits.h>
#include <quill/marbel/VorKernelTags.h>

#include <vector>

class JtBrep;
class JtTriStripSet;
class JtXTBrep;
class VorEntityList;
class VorPart;
class VorTessParams;
class VorXTFace;
class _VorBrep;
class _VorPart;
template <class T, int n> class JtFixedVec;
template <class T> class JtVec;
namespace Jt {
template <class T> class SharedPtr;
struct XtBrepTessParams;
} // namespace Jt

/// Tools for hosts that work with the kernel's own entities, which go by their tags. An int is 1 for success
/// and 0 for failure unless said otherwise. None of them is journaled.
class QUILL_API VorXT {
  public:
    static int unitsToMeters(VorUnits units, double& factor); ///< 0 for what is no unit

    // Attributes, by the name of their definition
    static int checkEntityForAttribute(int entity, const char* attdefName); ///< 1 when it has one
    static int removeXTEntityAttrib(int entity, const char* attdefName);
    static int checkEntityForColor(int entity);
    static int removeEntityXTColor(int entity);                       ///< and its translucency
    static int getXTFaceColor(int face, JtFixedVec<double, 4>& rgba); ///< alpha is -1 without a colour
    static bool ensureXTFaceCacheAttribDef();
    static int getFaceInCacheAttrDef(); ///< the tag of the mark on faces that have cached attributes

    // A face's group is its place among all faces of its part, and the face group of its triangles.
    static int assignXtFaceGroupIds(const Jt::SharedPtr<JtXTBrep>& brep, int& error);
    static int clearXtFaceGroupIds(const Jt::SharedPtr<JtXTBrep>& brep, int& error);
    static int getFaceGroupID(VorXTFace* face, int& groupId, int& error);

    // The scale of a body: metres for each unit of its part. An entity is a body, or a face or edge of one.
    static int getXTScale(MB_BODY_t body, double& scale);
    static int getXTScale(JtXTBrep* brep, double& scale);
    static int ensureJTXTScaleAttrDef(int& attdef);
    static int setXTScale(int entity, int attdef, double scale);
    static int setJTXTScale(JtXTBrep* brep, double scale);
    static int processEntityForXTScaling(int entity, VorUnits units, double& oldScale); ///< 0.0: it had none
    static int resetOriginalXTScale(int entity, double scale);                          ///< only one above 0

    // Bodies that were made from a JT B-rep know the tags that their faces and edges had there.
    static int convertJTBrepToXTBrep(JtBrep* const brep, VorUnits units, JtVec<int>& bodies);
    static int addFaceColorToXT(_VorBrep* brep, const JtVec<int>& bodies);
    /// Gives faces and edges the ids by which PMI knew them in the JT B-rep. Answers the number of failures.
    static int xtPMIAssociate(JtXTBrep* xtBrep, JtBrep* jtBrep);
    /// Turns those tags into entity ids. Where an entity has several different ones, it stays and is counted.
    static int filterXTIDAttribute(_VorPart* part, int& errorCount);
    static int processEntitiesForAttributes(int* entities, int count, int jtEntityPropDef, int xtEntityIdDef,
                                            const char* kind, int& errorCount);
    /// Leaves one of the attributes, first in `attribs`, when all agree. Answers 0 then, else 1 or the
    /// kernel's code.
    static int removeRedundantAttributeValues(int entity, const char* attrName, const char* kind, int attdef,
                                              int* attribs, int& count);

    /// One strip set in `units` for each AttributeBucket that faces belong to; missing buckets are appended.
    /// Faces that fail are named in `faults`, or in a new list with a reference for the caller. `part` may be
    /// null.
    static int tessXTBrep(JtXTBrep* brep, const VorTessParams* params, bool generateTexCoords, int lodIndex,
                          VorEntityList& buckets, std::vector<Jt::SharedPtr<JtTriStripSet>>& sets,
                          VorEntityList*& faults, VorUnits units, VorPart* part);
    /// For single faces and edges: the angular tolerance is read as degrees.
    static int VorTessParams_to_XTBrepTessParams(const VorTessParams* params, Jt::XtBrepTessParams& out);

    // File access and memory in the form that a host's own kernel asks for. The last argument is the error.
    using Signal = void (*)(int*);
    using OpenRead = void (*)(const int*, const int*, const char*, const int*, const int*, int*, int*);
    using OpenWrite = void (*)(const int*, const int*, const char*, const int*, const char*, const int*, int*,
                               int*);
    using Close = void (*)(const int*, const int*, const int*, int*);
    using Read = void (*)(const int*, const int*, const int*, char*, int*, int*);
    using Write = void (*)(const int*, const int*, const int*, const char*, int*);
    using Memory = void (*)(int* nBytes, char** memory, int* error);
    static Signal VorStartFileFrustrumPtr();
    static Signal VorStopFileFrustrumPtr();
    static Signal VorAbortFrustrumPtr(); ///< null
    static OpenRead VorOpenReadFrustrumFilePtr();
    static OpenWrite VorOpenWriteFrustrumFilePtr();
    static Close VorCloseFrustrumFilePtr();
    static Read VorReadFromFrustrumFilePtr();
    static Write VorWriteToFrustrumFilePtr();
    static Memory VorGetMemoryPtr();
    static Memory VorReturnMemoryPtr();

    // For a host that would read and write bodies with a kernel of its own. They are kept, and never called.
    static int setXTMemoryRelCB(unsigned int (*callback)(void*));
    static int setXTReadCB(unsigned int (*callback)(int&, int*&));
    static int setXTReleaseCB(unsigned int (*callback)(int, const int*));
    static int setXTVersionCB(unsigned int (*callback)(int&, int&));
    static int setXTWriteCB(unsigned int (*callback)(int, const int*, bool));
    static int setXTCB(unsigned int (*callback)());
};
