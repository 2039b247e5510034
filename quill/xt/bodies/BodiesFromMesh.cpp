/*
 * Makes editable bodies from a mesh of the host. Both overloads of createXTBodies end in
 * createBodies, which runs one Conversion: the mesh is checked and completed, turned into a
 * trimmed face, repaired into bodies of the store, and these are prepared into kernel bodies that
 * each get an editable body. Problems gather in one fault list along the way.
 */
#include <quill/xt/VorXTEntityFactory.h>

#include <quill/core/containers/_VorEntityList.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/geometry/GeometryClasses.h>
#include <quill/xt/session/XTCall.h>
#include <quill/xt/session/_VorXTFault.h>

using namespace quill;

namespace {

/// One run of createXTBodies. The mesh becomes a face, the face a body of the store that lives only to be
/// prepared, and each of its kernel bodies an editable body.
struct Conversion {
    VorXTMesh* mesh;
    double precision;
    // The caller's own pointer. A list is made for it with the first body, and a list that is
    // already there is appended to.
    VorEntityList*& bodies;
    int& error;
    // There from the start, so that fail and prepare can append without a check.
    VorEntityPtr<VorEntityList> faults = new _VorEntityList;
    int made = 0;

    bool run() {
        constexpr auto badArgument = VorFault::VorINVALID_PARAM_FAULT,
                       failed = VorFault::VorXT_MESH_CONVERSION_FAULT;
        if (!mesh) return fail(badArgument, "NULL 'Mesh' input parameter", "NULL 'Mesh' input parameter");
        if (impl(*mesh).filling == _VorXTMesh::empty)
            return fail(badArgument, "Empty VorXTMesh specified. Aborting...",
                        "Empty 'Mesh' input parameter");
        // Written this way round, the test refuses NaN as well as zero and negative values.
        if (!(precision > 0))
            return fail(badArgument, "Invalid 'Precision' specified. Aborting...",
                        "Invalid 'Precision' specified.", "Precision");
        if (mesh->complete(error))
            convert();
        else
            fail(failed, "Invalid VorXTMesh. Aborting...", "Invalid VorXTMesh.");
        // One body is enough for success, even if others failed. A mesh that can't be completed
        // gets two faults, its own and this general one.
        constexpr char problem[] = "Problem generating VorXTBody from VorXTMesh.";
        return made || fail(failed, problem, problem);
    }

    // The warning goes to the log, the message into the fault. Always answers false, so that run
    // can return it directly.
    bool fail(VorFault::FaultCode code, const char* warning, const char* message,
              const char* context = "Mesh") {
        post(VorInfo::VorWARN, "VorXTEntityFactory::createXTBodies( )", lineEnd, warning, lineEnd);
        faults->append(_createXTFault(error, code, VorFault::VorWARNING_SEVERITY, message, mesh, context));
        return false;
    }

    void convert() {
        int store = 0;
        MBL_trimmed trimmed;
        std::vector<int> storeBodies;
        // Each step answers 0 for success and needs the result of the one before, so the first
        // failure ends the chain with its code in error.
        if (!getXTStore(store, error) ||
            (error = MBL_STORE_make_face_trimmed(store, tagOf(mesh), {}, precision, true, {}, trimmed)) ||
            !_repairXTTopology(trimmed.face, storeBodies, error))
            return;
        for (const int storeBody : storeBodies) {
            const VorEntityPtr<_VorXTBody> whole = new _VorXTBody; // which holds the kernel bodies until then
            // A kernel body that can't be built is left out, and the loop goes on with the next.
            for (const int kernelBody : prepare(*whole, storeBody, trimmed.face))
                if (_VorXTBody* body = nullptr; _buildXTPart(nullptr, kernelBody, body, error)) {
                    if (!bodies) bodies = new _VorEntityList;
                    made += bodies->append(body);
                }
        }
    }

    // An empty answer means failure, and the caller's loop then has nothing to do. The kernel
    // bodies and the surface are detached before the store body is deleted, since the deletion
    // takes along what is still attached.
    JtVec<int> prepare(_VorXTBody& body, int storeBody, int face) {
        body.setTag(&body, storeBody);
        body.flags.keptWhole = true;
        JtVec<int> kernelBodies;
        // Points to the list that faults owns, so what the preparation reports lands there.
        VorEntityList* list = faults;
        if (!body._prepareKernelBodies(precision, false, false, kernelBodies, list, error)) return {};
        // The mesh stays the host's.
        if ((error = MBL_PART_detach_xt(storeBody, {})) || (error = MBL_FACE_detach_surf(face)) ||
            (error = MBL_ENTITY_delete_attached(storeBody, {})))
            return {};
        return kernelBodies;
    }
};

// precision is optional so that the call shows it only when the host gave one; otherwise 1e-5 is
// used.
int createBodies(VorXTMesh* mesh, std::optional<double> precision, VorEntityList*& bodies,
                 VorEntityList*& faults, int& error) {
    XTCall call(VorXTEntityFactory::className, "createXTBodies", given("mesh", mesh));
    if (call && precision) call.in("precision", *precision);
    answered("bodies", bodies)(call);
    answeredFaults("faults", faults)(call);
    reported(error)(call);
    Conversion conversion{mesh, precision.value_or(1e-5), bodies, error};
    const bool made = conversion.run();
    // The caller gets null instead of an empty list; the empty one ends with the conversion.
    faults = conversion.faults->length() ? conversion.faults.handOut() : nullptr;
    return call.status(made);
}

} // namespace

int VorXTEntityFactory::createXTBodies(VorXTMesh* mesh, double precision, VorEntityList*& bodies,
                                       VorEntityList*& faults, int& error) {
    return createBodies(mesh, precision, bodies, faults, error);
}

int VorXTEntityFactory::createXTBodies(VorXTMesh* mesh, VorEntityList*& bodies, VorEntityList*& faults,
                                       int& error) {
    return createBodies(mesh, {}, bodies, faults, error);
}
