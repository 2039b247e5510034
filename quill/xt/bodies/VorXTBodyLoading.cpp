/*
 * Turns a kernel body into linked objects in two steps: the store makes its own entities from the
 * kernel body, then Loader gives these their objects and joins parents to children. _buildXTPart
 * drives both and hands out the body only when all of it has loaded. Tags hold the steps together,
 * since an entity reached by two ways is found again by its tag and keeps one object. The first
 * error stays in Loader and stops further asking.
 */
#include <quill/xt/bodies/_VorXTBody.h>

#include <quill/attributes/LookNodes.h>
#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/geometry/GeometryValues.h>

#include <algorithm>

// From a body of the kernel to objects that a host can walk and edit.

using namespace quill;

namespace {

/// Gives store entities their objects, depth first. After the first error it does nothing more.
class Loader {
  public:
    int error = 0;

    void load(_VorXTBody& body) { list<_VorXTRegion>(body, MBL_BODY_ask_region, body.regions); }

  private:
    using AskNext = int (*)(int parent, int previous, int& next);
    using AskOne = int (*)(int parent, int& child);
    enum Stranger { refused, mayBeIgnored }; // geometry of a class that its place doesn't take

    bool ok(int code) {
        // Once an error is kept, the answer is false even for a code of 0, so loops and conditions
        // built on this end without tests of their own.
        if (!error) error = code;
        return !error;
    }

    void load(_VorXTRegion& region) { list<_VorXTShell>(region, MBL_REGION_ask_shell, region.shells); }
    void load(_VorXTFacade& facade) { facade.face = one<_VorXTFace>(facade, MBL_FACADE_ask_face); }
    void load(_VorXTSpoke& spoke) { spoke.vertex = one<_VorXTVertex>(spoke, MBL_SPOKE_ask_vertex); }

    void load(_VorXTShell& shell) {
        list<_VorXTFacade>(shell, MBL_SHELL_ask_facade, shell.facades);
        list<_VorXTEdge>(shell, MBL_SHELL_ask_edge, shell.edges);
        shell.vertex = one<_VorXTVertex>(shell, MBL_SHELL_ask_vertex);
    }

    void load(_VorXTFace& face) {
        list<_VorXTLoop>(face, MBL_FACE_ask_loop, face.loops);
        use(face, MBL_FACE_ask_surf, face.surface, xtSurfaces, mayBeIgnored);
    }

    void load(_VorXTLoop& loop) {
        list<_VorXTFin>(loop, MBL_LOOP_ask_fin, loop.fins);
        loop.vertex = one<_VorXTVertex>(loop, MBL_LOOP_ask_vertex);
    }

    void load(_VorXTFin& fin) {
        // The edge comes first because the test below looks at the edge's curve, which is loaded
        // along with it.
        fin.edge = one<_VorXTEdge>(fin, MBL_FIN_ask_edge);
        use(fin, MBL_FIN_ask_curve, fin.curve, xtFinCurves, refused);
        // A fin and its edge that both have a curve switch the shared nominal setting on; loading
        // never switches it off.
        if (fin.curve && fin.edge && impl(*fin.edge).curve) JtXTBrep::_bWriteNominalGeom = true;
    }

    void load(_VorXTEdge& edge) {
        // The first spoke becomes start and the second end. An edge without spokes sets neither.
        for (int tag = 0; ok(MBL_EDGE_ask_spoke(edge.tag(), tag, tag)) && tag;)
            (edge.start ? edge.end : edge.start) = topology<_VorXTSpoke>(tag);
        use(edge, MBL_EDGE_ask_curve, edge.curve, xtCurves, mayBeIgnored);
    }

    void load(_VorXTVertex& vertex) {
        if (int tag = 0; ok(MBL_VERTEX_ask_point(vertex.tag(), tag)))
            vertex.point = geometry<VorXTPoint>(tag, xtPoints, refused);
    }

    /// What this geometry is built on.
    void load(XTGeometry& built, VorEntity::TypeID type) {
        // The type is tested before the ask, so the store is asked only for the data that fits the
        // class. The base passes through geometry as well, so what it is built on in turn gets
        // loaded too.
        if (MBL_offset r; type == VorEntity::VorXTOFFSET && ok(MBL_OFFSET_ask(built.tag(), r)))
            built.surface = geometry<VorXTSurface>(r.surface, xtSimpleSurfaces, refused);
        if (MBL_swept r; type == VorEntity::VorXTSWEPT && ok(MBL_SWEPT_ask(built.tag(), r)))
            built.curve = geometry<VorXTCurve>(r.curve, xtSimpleCurves, refused);
        if (MBL_spun r; type == VorEntity::VorXTSPUN && ok(MBL_SPUN_ask(built.tag(), r)))
            built.curve = geometry<VorXTCurve>(r.curve, xtSimpleCurves, refused);
        if (MBL_spcurve r; type == VorEntity::VorXTSPCURVE && ok(MBL_SPCURVE_ask(built.tag(), r))) {
            // An unaccepted class can be left out here, whereas the other three kinds can't do
            // without their base.
            built.surface = geometry<VorXTSurface>(r.surface, xtBaseSurfaces, mayBeIgnored);
            built.curve = geometry<VorXTCurve>(r.curve, xtBaseCurves, mayBeIgnored);
        }
    }

    // These two answer the object that stands for a tag, or a new one for the caller to hold; null for tag 0.

    template <class T> T* topology(int tag) {
        if (VorXTEntity* known = _VorXTEntity::findByTag(tag); known || !tag) return static_cast<T*>(known);
        VorEntityPtr<T> made = new T;
        // The tag must be set before the load, which asks the store by it. It also lets findByTag
        // answer with this object when a second parent reaches the entity, as two facades do with
        // one face.
        made->setTag(made, tag);
        load(*made);
        return made.handOut();
    }

    template <class T> T* geometry(int tag, XTClasses accepted, Stranger stranger) {
        if (VorXTEntity* known = _VorXTEntity::findByTag(tag); known || !tag) return static_cast<T*>(known);
        int itemClass = 0;
        if (!ok(MBL_ITEM_ask_class(tag, itemClass))) return nullptr;
        const XTClass* cls = findXTClass(itemClass);
        if (!cls || !accepted.has(cls->type)) {
            // A refused class ends the loading with xtWrongClass. One that may be ignored does so
            // only if the option tests as 0; otherwise the parent goes without this geometry and
            // the loading continues.
            if (stranger == refused ||
                VorEnvironment::testOption(VorEnvironment::VorXT_IGNORE_UNSUPPORTED_GEOM, 0))
                error = xtWrongClass;
            return nullptr;
        }
        VorEntityPtr<VorXTGeometry> made = cls->make();
        XTGeometry& state = geometryOf(*made);
        state.setTag(made, tag);
        state.xtType = cls->xtType;
        load(state, cls->type);
        return static_cast<T*>(made.handOut());
    }

    template <class T, class List> void list(const _VorXTEntity& parent, AskNext ask, List& children) {
        // The same variable is the previous child and the next: 0 asks for the first, and 0 coming
        // back ends the list. Children 7 and 9 take three asks, with 0, 7 and 9.
        for (int tag = 0; ok(ask(parent.tag(), tag, tag)) && tag;) children.emplace_back(topology<T>(tag));
    }

    template <class T> T* one(const _VorXTEntity& parent, AskOne ask) {
        int tag = 0;
        return ok(ask(parent.tag(), tag)) ? topology<T>(tag) : nullptr;
    }

    template <class Parent, class T>
    void use(Parent& parent, int (*ask)(int, int&, int&), VorEntityPtr<T>& held, XTClasses accepted,
             Stranger stranger) {
        int tag = 0, sense = 1;
        // Without geometry the parent keeps the sense and the pointer it had.
        if (!ok(ask(parent.tag(), tag, sense)) || !tag) return;
        parent.sense = sense == 1;
        held = geometry<T>(tag, accepted, stranger);
    }
};

void checkForDebugging(int kernelBody) {
    std::vector<MB_fault> faults;
    if (const int error = MB_BODY_check(kernelBody, {}, faults); error || !faults.empty())
        post(VorInfo::VorMESSAGE, "MB_BODY_check failed\n", " error = ", error,
             ", num faults = ", faults.size(), lineEnd);
}

} // namespace

int _VorXTBody::_loadChildren(int storeBody, int kernelBody, JtNode* partNode, int& error) {
    // Loader asks for the regions by this tag, so it has to be set before the load.
    setTag(this, storeBody);
    hold({kernelBody});
    flags.texCoords = partNode && isTextured(*partNode);
    Loader loader;
    loader.load(*this);
    error = loader.error;
    return !error;
}

int quill::_buildXTPart(JtNode* partNode, int kernelBody, _VorXTBody*& body, int& error) {
    body = nullptr;
    if (_VorDebug::testOption(_VorDebug::VorXT_PRINT_FAULTS, 1)) checkForDebugging(kernelBody);
    memoryProfile("VOR XT before Marbel/Mender/Loom creation");
    int store = 0, storeBody = 0;
    if (!getXTStore(store, error)) return 0;
    if (_VorDebug::testOption(_VorDebug::VorXT_SAVE_FILE, 1) && kernelBody &&
        (error = MB_PART_transmit(1, &kernelBody, "import", {.nominal = true})))
        return 0;
    std::vector<MBL_pair> pairs;
    if ((error = MBL_STORE_create_part_xt(store, kernelBody, {}, storeBody, pairs))) return 0;
    for (const MBL_pair& pair : pairs) recordXTTagPair(pair.store, pair.kernel);
    memoryProfile("VOR XT after Marbel/Mender/Loom creation");

    memoryProfile("VOR XT before VorXT creation");
    VorEntityPtr<_VorXTBody> made = new _VorXTBody;
    // On failure body stays null, and made lets go of the partly loaded objects at the end of the
    // function.
    if (made->_loadChildren(storeBody, kernelBody, partNode, error)) body = made.handOut();
    memoryProfile("VOR XT after VorXT creation");
    return !error;
}
