#pragma once

#include <quill/attributes/_VorAttribList.h>
#include <quill/xt/VorXTCurve.h>
#include <quill/xt/VorXTEdge.h>
#include <quill/xt/VorXTEntityMoniker.h>
#include <quill/xt/VorXTFacade.h>
#include <quill/xt/VorXTFace.h>
#include <quill/xt/VorXTFin.h>
#include <quill/xt/VorXTLoop.h>
#include <quill/xt/VorXTPoint.h>
#include <quill/xt/VorXTRegion.h>
#include <quill/xt/VorXTShell.h>
#include <quill/xt/VorXTSpoke.h>
#include <quill/xt/VorXTSurface.h>
#include <quill/xt/VorXTVertex.h>
#include <quill/xt/session/_VorXTEntity.h>

#include <vector>

// The objects of a body's topology mirror their store entities, so that a host can walk them. Every change
// goes to the store first, and is mirrored only when the store took it.

namespace quill {

template <class T>
using XTList = std::vector<VorEntityPtr<T>>; ///< children of one kind, in the store's order

} // namespace quill

class _VorXTRegion : public quill::XTObject<VorXTRegion> {
  public:
    quill::XTList<VorXTShell> shells;
};

class _VorXTShell : public quill::XTObject<VorXTShell> {
  public:
    quill::XTList<VorXTFacade> facades;
    quill::XTList<VorXTEdge> edges;
    VorEntityPtr<VorXTVertex> vertex;
};

class _VorXTFacade : public quill::XTObject<VorXTFacade> {
  public:
    VorEntityPtr<VorXTFace> face;
};

class _VorXTFace : public quill::XTObject<VorXTFace> {
  public:
    int id = -1; ///< -1 until one was read or set
    quill::XTList<VorXTLoop> loops;
    VorEntityPtr<VorXTSurface> surface;
    int sense = 1;
    // These are no part of the store entity.
    _VorAttribList attribs;
    bool ownsColor = false; ///< that of the kernel face came from its XT material, and goes with it
    quill::XTList<VorXTEntityMoniker> monikers;
};

class _VorXTLoop : public quill::XTObject<VorXTLoop> {
  public:
    quill::XTList<VorXTFin> fins;
    VorEntityPtr<VorXTVertex> vertex;
};

class _VorXTFin : public quill::XTObject<VorXTFin> {
  public:
    VorEntityPtr<VorXTEdge> edge;
    VorEntityPtr<VorXTCurve> curve;
    int sense = 1; ///< of the curve
};

class _VorXTEdge : public quill::XTObject<VorXTEdge> {
  public:
    int id = -1; ///< -1 until one was read or set
    VorEntityPtr<VorXTSpoke> start, end;
    VorEntityPtr<VorXTCurve> curve;
    int sense = 1; ///< of the curve
};

class _VorXTSpoke : public quill::XTObject<VorXTSpoke> {
  public:
    VorEntityPtr<VorXTVertex> vertex;
};

class _VorXTVertex : public quill::XTObject<VorXTVertex> {
  public:
    VorEntityPtr<VorXTPoint> point;
};

class _VorXTEntityMoniker : public quill::XTObject<VorXTEntityMoniker> {
  public:
    _VorXTEntityMoniker(int entityId, VorXTMonikerGuid* guid) : id(entityId), _guid(guid) {}
    /// Null once the library has stopped, which ends all GUIDs.
    VorXTMonikerGuid* guid() const { return _session == quill::xtSessionNumber() ? _guid : nullptr; }

    const int id;

  private:
    VorXTMonikerGuid* _guid;
    unsigned _session = quill::xtSessionNumber();
};

#define XT_IMPL(Class)                                                                                       \
    inline _##Class& impl(const Class& entity) { return static_cast<_##Class&>(const_cast<Class&>(entity)); }

namespace quill {
XT_IMPL(VorXTRegion)
XT_IMPL(VorXTShell)
XT_IMPL(VorXTFacade)
XT_IMPL(VorXTFace)
XT_IMPL(VorXTLoop)
XT_IMPL(VorXTFin)
XT_IMPL(VorXTEdge)
XT_IMPL(VorXTSpoke)
XT_IMPL(VorXTVertex)
XT_IMPL(VorXTEntityMoniker)
} // namespace quill
