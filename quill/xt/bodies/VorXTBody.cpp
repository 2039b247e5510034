/*
 * Carries out the calls of an XT body: settings, ids, validity checks, type queries and the walk
 * over its faces, along with free functions for body types, filters, face looks and faults. A call
 * opens an XTCall with its arguments and returns through it, with 1 for success and 0 for failure.
 * Three levels meet here, the objects, the store entities behind them and the kernel bodies, and a
 * tag must be of the kind that the function taking it expects. Fault lists travel as a reference
 * to a pointer that may be null; append makes the list when the first fault arrives.
 */
#include <quill/xt/bodies/_VorXTBody.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/core/Borrowed.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorProfiler.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/attributes/KernelAttributes.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/session/_VorXTFault.h>
#include <quill/xt/tessellation/Tessellation.h>
#include <quill/xt/topology/Links.h>

#include <set>
#include <tuple>

using namespace quill;

namespace {

using B = VorXTBody;

// One row ties a public type to its kernel code, its bit in VorXT_BREP_BODY_FILTER and the words
// that whyNotAccepted puts into its sentence. The bits are distinct powers of two, so a filter can
// hold any set of types. VorBODY_TYPE_UNKNOWN has no row, and the lookups take a missing row as
// unknown or refused.
struct BodyType {
    B::VorXTBodyType type;
    int kernelCode, filterBit;
    const char* what;
};
constexpr BodyType bodyTypes[] = {
    {B::VorBODY_TYPE_ACORN, MB_BODY_acorn, 1, "is a vertex alone"},
    {B::VorBODY_TYPE_GENERAL, MB_BODY_general, 2,
     "is general, with an edge that has no face or more than two, or with several solid regions"},
    {B::VorBODY_TYPE_MINIMUM, MB_BODY_minimum, 4, "is empty"},
    {B::VorBODY_TYPE_SHEET, MB_BODY_sheet, 8, "is a sheet"},
    {B::VorBODY_TYPE_SOLID, MB_BODY_solid, 16, "is a solid"},
    {B::VorBODY_TYPE_WIRE, MB_BODY_wire, 32, "is a wire"},
};

ListLink<VorXTBody, VorXTRegion> regions(const VorXTBody& self) {
    return {self, impl(self).regions, "region", MBL_BODY_attach_region};
}
IdLink bodyIdOf(const VorXTBody& self) {
    return {self, impl(self).id, B::className, MB_ATT_bodyId, "bodyId", "setBodyId", "getBodyId"};
}

int putTolerance(VorXTBody& self, XTUnits units, double tolerance, int& error) {
    XTCall call(self, "setCleaningTolerance", given(units), given("tolerance", tolerance), reported(error));
    // Stored after scaling: with a factor of 0.001 a tolerance of 5 is kept as 0.005, and
    // askTolerance divides by the factor of the units it is asked for, which gives 5 back for the
    // same units.
    impl(self).tolerance = tolerance * xtScale(units, B::className, "setCleaningTolerance", error);
    return call.status(1);
}

int askTolerance(const VorXTBody& self, XTUnits units, double& tolerance, int& error) {
    XTCall call(self, "getCleaningTolerance", given(units), answered("tolerance", tolerance),
                reported(error));
    tolerance = impl(self).tolerance / xtScale(units, B::className, "getCleaningTolerance", error);
    return call.status(1);
}

// Answers 0 so that a caller can post the message and pass on the failing status in one
// expression.
int fail(const char* heading, const char* text) {
    post(VorInfo::VorERROR, heading, text);
    return 0;
}

void append(VorEntityList*& faults, VorFault* fault) {
    if (!faults) faults = new _VorEntityList;
    faults->append(fault);
}

void reportGeneral(const VorXTBody& body, VorEntityList*& faults) {
    B::VorXTBodyType type = B::VorBODY_TYPE_UNKNOWN;
    // Only a general body adds a fault. When findType fails, nothing is added here, and its error
    // stays in this local variable.
    if (int error = 0; body.findType(type, error) && type == B::VorBODY_TYPE_GENERAL)
        append(faults, _createXTFault(xtGeneralBody, VorFault::VorWARNING_SEVERITY));
}

// Brings the colors of kernel faces in line with their objects and, if buckets is given, also
// sorts the faces by look. With null buckets only the colors are dealt with.
void collectLooks(const std::vector<_VorXTFace*>& faces, BucketFinder* buckets) {
    for (_VorXTFace* face : faces) {
        const int kernelFace = kernelTagOf(face);
        if (const VorAttrib* material = face->attribs.get(0, VorEntity::VorXTMATERIAL)) {
            static_cast<const _VorXTMaterial*>(material)->paint(kernelFace);
            face->ownsColor = true;
        } else if (face->ownsColor && VorXT::checkEntityForColor(kernelFace)) {
            // Reached when the object has no material now but its color was painted earlier. A
            // kernel color on a face without ownsColor didn't come from the object and stays. The
            // cached material entry goes too, or the cache would still tell of the color just
            // removed.
            VorXT::removeEntityXTColor(kernelFace);
            xtFaceAttribsCache::instance()->removeFaceAttribsOfType(kernelFace, VorEntity::VorXTMATERIAL);
        }
        if (!buckets) continue;
        // A fresh bucket is filled for each face with only the attributes that isLookOfXTFace
        // accepts. placeOf turns it into an index, and the face joins the bucket at that index.
        const VorEntityPtr<AttributeBucket> look = new AttributeBucket;
        for (VorEntity* entity : face->attribs)
            if (auto* const attrib = static_cast<VorAttrib*>(entity); isLookOfXTFace(*attrib))
                look->addAttrib(attrib);
        buckets->at(buckets->placeOf(look)).addXTFace(face, unsigned(kernelFace));
    }
}

} // namespace

XT_LIST_CALLS(VorXTBody, VorXTRegion, regions, deleteChild, numChildren)

int VorXTBody::texCoordGenerationON(int& error) {
    XTCall call(*this, "texCoordGenerationON", reported(error));
    impl(*this).flags.texCoords = true;
    return call.status(1);
}

int VorXTBody::texCoordGenerationOFF(int& error) {
    XTCall call(*this, "texCoordGenerationOFF", reported(error));
    impl(*this).flags.texCoords = false;
    return call.status(1);
}

int VorXTBody::setWriteNominalGeom(bool writeNominalGeom, int& error) {
    XTCall call(*this, "setWriteNominalGeom", given("writeNominalGeom", writeNominalGeom), reported(error));
    // One value goes to both the body's flag and the static in JtXTBrep. The getter reads the
    // static, which other bodies and the Loader set too.
    JtXTBrep::_bWriteNominalGeom = impl(*this).flags.nominalGeometry = writeNominalGeom;
    return call.status(1);
}

int VorXTBody::getWriteNominalGeom(bool& writeNominalGeom, int& error) const {
    XTCall call(*this, "getWriteNominalGeom", answered("writeNominalGeom", writeNominalGeom),
                reported(error));
    writeNominalGeom = JtXTBrep::_bWriteNominalGeom;
    return call.status(1);
}

int VorXTBody::setBodyId(int bodyId, int& error) { return bodyIdOf(*this).set(bodyId, error); }
int VorXTBody::getBodyId(int& bodyId, int& error) const { return bodyIdOf(*this).get(bodyId, error); }

// Works on a kernel body directly, without an object. The checks come before the attribute is
// touched, so an invalid body or an id of 0 or less changes nothing in the kernel.
int VorXTBody::setBodyId(MB_BODY_t XTBody, int bodyId, int& error) {
    constexpr char heading[] = "VorXTBody::setBodyId\n";
    XTCall call(className, "setEntityId", given("XTBody", XTBody), given("bodyId", bodyId), reported(error));
    if (!isKernelEntityOfClass(XTBody, MB_CLASS_body))
        return call.status(fail(heading, "XTBody is not valid.\n"));
    if (bodyId <= 0) return call.status(fail(heading, "bodyID is negative.\n"));
    int attrib = 0;
    // The first attribute of this definition is reused if the body has one, so a second id
    // replaces the first.
    if ((error = firstOrNewAttrib(XTBody, JtXTBrepUtil::ensureAttdef(MB_ATT_bodyId), attrib)))
        return call.status(fail(heading, "Failed to create attribute.\n"));
    if ((error = MB_ATTRIB_set_ints(attrib, 0, 1, &bodyId)))
        return call.status(fail(heading, "Failed to set attribute.\n"));
    return call.status(1);
}

int VorXTBody::getBodyId(MB_BODY_t XTBody, int& bodyId, int& error) {
    constexpr char heading[] = "VorXTBody::getBodyId\n";
    XTCall call(className, "getEntityId", given("XTBody", XTBody), answered("bodyId", bodyId),
                reported(error));
    // Set before the checks, so the caller reads -1 on each path that finds no id.
    bodyId = -1;
    if (!isKernelEntityOfClass(XTBody, MB_CLASS_body))
        return call.status(fail(heading, "XTBody is not valid.\n"));
    int definition = 0, attrib = 0;
    // Without the definition no body can carry an id, and the status is 0 with nothing posted. A
    // body that merely lacks the attribute gives status 1 further down with bodyId still -1, so a
    // caller must look at the id as well as the status.
    if ((error = MB_ATTDEF_find(MB_ATT_bodyId, definition)) || !definition) return call.status(0);
    if ((error = MB_ENTITY_ask_first_attrib(XTBody, definition, attrib)))
        return call.status(fail(heading, "Unable to find body attribute.\n"));
    if (!attrib) return call.status(1);
    std::vector<int> values;
    if ((error = MB_ATTRIB_ask_ints(attrib, 0, values)) || values.empty())
        return call.status(fail(heading, "Failed to get attribute.\n"));
    bodyId = values[0];
    return call.status(1);
}

int VorXTBody::setCleaningTolerance(VorUnits units, double tolerance, int& error) {
    return putTolerance(*this, units, tolerance, error);
}
int VorXTBody::setCleaningTolerance(double tolerance, int& error) {
    return putTolerance(*this, sessionUnits, tolerance, error);
}
int VorXTBody::getCleaningTolerance(VorUnits units, double& tolerance, int& error) const {
    return askTolerance(*this, units, tolerance, error);
}
int VorXTBody::getCleaningTolerance(double& tolerance, int& error) const {
    return askTolerance(*this, sessionUnits, tolerance, error);
}

// Checks the kernel bodies, preparing them first if the body needs it; faults from the preparation
// stay in the list. If the preparation fails, the loop has nothing to run over and the status is
// 0, while numFaults still counts what was collected.
int VorXTBody::checkValidity(int& numFaults, VorEntityList*& pFaultsList, int& error) {
    XTCall call(*this, "checkValidity", answered("numFaults", numFaults),
                answeredFaults("pFaultsList", pFaultsList), reported(error));
    const Borrowed kept(this); // a fault of the check before may be all that holds it
    if (pFaultsList) pFaultsList->clear();
    _VorXTBody& body = impl(*this);
    bool checked = !body.needsPreparation() ||
                   body.prepareXtRepresentation(body.tolerance, true, true, pFaultsList, error);
    for (const int kernelBody : checked ? body.kernelBodies() : JtVec<int>()) {
        reportGeneral(*this, pFaultsList);
        std::vector<MB_fault> records;
        // At most ten faults are asked for per kernel body. A failing check makes the status 0 but
        // doesn't end the loop, so error holds the code of the last check that failed.
        if (const int code = MB_BODY_check(kernelBody, {.maxFaults = 10}, records))
            error = code, checked = false;
        std::vector<MBL_fault> found;
        // The kernel answers with its own tags, while addXTFaults looks objects up by store tags,
        // so both are translated here.
        for (const MB_fault& r : records)
            found.push_back({r.state,
                             {kernelTagToStoreTag(r.first)},
                             {kernelTagToStoreTag(r.second)},
                             {r.point[0], r.point[1], r.point[2]}});
        addXTFaults(pFaultsList, found);
    }
    numFaults = pFaultsList ? pFaultsList->length() : 0;
    return call.status(checked);
}

// Inspects the store entity as it stands and prepares nothing, unlike checkValidity. Faults don't
// make the call fail: three of them give numFaults 3 and status 1, and only an error of the
// inspection itself gives 0.
int VorXTBody::checkXTBody(int& numFaults, VorEntityList*& pFaultsList, int& error) const {
    XTCall call(*this, "checkXTBody", answered("numFaults", numFaults),
                answeredFaults("pFaultsList", pFaultsList), reported(error));
    const Borrowed kept(this);
    // Must come before the rest, as the length is read below without a test for null.
    startFaults(pFaultsList);
    reportGeneral(*this, pFaultsList);
    const int tag = tagOf(this);
    std::vector<MBL_fault> found;
    if ((error = MBL_TOPOL_inspect(1, &tag, {}, found)))
        append(pFaultsList, _createXTFault(error, VorFault::VorERROR_SEVERITY));
    addXTFaults(pFaultsList, found);
    numFaults = pFaultsList->length();
    return call.status(!error);
}

int VorXTBody::findType(VorXTBodyType& type, int& error) const {
    constexpr char heading[] = "VorXTBody::findType( VorXTBody::VorBodyType& )\n";
    XTCall call(*this, "findType", answered("type", type), reported(error));
    const _VorProfiler::Timer timer(_VorProfiler::xtBodyTypeSearch);
    type = VorBODY_TYPE_UNKNOWN;
    if (!isXTInitialised()) return call.outcome(error, xtNoSession);
    // A preparation cuts up and joins what the host built, and an answer must not tell whether there was one.
    type = impl(*this).typeInStore(error);
    if (error) return call.status(fail(heading, "Unable to determine type of body.\n"));
    // fail answers 0 and is reached only for an unknown type, so a known type gives 1 with nothing
    // posted.
    return call.status(type != VorBODY_TYPE_UNKNOWN || fail(heading, "Unexpected body type.\n"));
}

B::VorXTBodyType _VorXTBody::typeInStore(int& error) const {
    int code = MB_BODY_unknown;
    error = MBL_BODY_find_type(tag(), {}, code);
    return bodyTypeOf(code);
}

int VorXTBody::findFacetGeometryType(VorXTFacetGeometryType& type, int& error) const {
    XTCall call(*this, "findFacetGeometryType", answered("type", type), reported(error));
    type = categoriseFacetGeometry(impl(*this).kernelBodies(), error);
    return call.status(!error);
}

// Collects the faces in the order of regions, shells and facades. A face whose two sides both lie
// in this body turns up under two facades, and visits.first keeps it from being listed twice.
// Faces that aren't in the store are left out.
std::vector<_VorXTFace*> _VorXTBody::faces() const {
    std::vector<_VorXTFace*> found;
    XTVisits visits;
    for (const VorXTRegion* region : regions)
        for (const VorXTShell* shell : impl(*region).shells)
            for (const VorXTFacade* facade : impl(*shell).facades)
                if (const VorXTFace* face = impl(*facade).face;
                    face && impl(*face).isInStore() && visits.first(*face))
                    found.push_back(&impl(*face));
    return found;
}

void _VorXTBody::_collectFaceAttribBuckets(BucketFinder* buckets) const { collectLooks(faces(), buckets); }

// Starts from the faces of one kernel body and looks up their objects, where
// _collectFaceAttribBuckets starts from the objects. A kernel face without an object is neither
// painted nor put into a bucket.
void quill::paintFromObjects(int kernelBody, BucketFinder& looks) {
    std::vector<_VorXTFace*> faces;
    for (const int tag : kernelFacesOf(kernelBody))
        if (VorEntity* face = xtFaceOfKernelTag(tag))
            // An object that has gone on to a newer body has no say in this one.
            if (_VorXTFace& found = impl(*static_cast<VorXTFace*>(face)); kernelTagOf(&found) == tag)
                faces.push_back(&found);
    collectLooks(faces, &looks);
}

// Null both for a tag without an object and for an object that isn't a face, which makes the cast
// to VorXTFace in paintFromObjects valid.
VorEntity* quill::xtFaceOfKernelTag(int tag) {
    VorXTEntity* entity = findByKernelTag(tag);
    return entity && entity->isOfType(VorEntity::VorXTFACE) ? entity : nullptr;
}

B::VorXTBodyType quill::bodyTypeOf(int kernelCode) {
    const BodyType* row = std::ranges::find(bodyTypes, kernelCode, &BodyType::kernelCode);
    return row == std::end(bodyTypes) ? B::VorBODY_TYPE_UNKNOWN : row->type;
}

// For a sheet the text reads "The body is a sheet: VorXT_BREP_BODY_FILTER leaves that out." The
// phrases in the table must therefore fit after "The body ".
std::string quill::whyNotAccepted(B::VorXTBodyType type) {
    const BodyType* row = std::ranges::find(bodyTypes, type, &BodyType::type);
    return row == std::end(bodyTypes)
               ? "The type of the body can't be determined."
               : std::string("The body ") + row->what + ": VorXT_BREP_BODY_FILTER leaves that out.";
}

// The error of the kernel call isn't passed on. If the code is still MB_BODY_unknown afterwards,
// it matches no row and the answer is VorBODY_TYPE_UNKNOWN.
B::VorXTBodyType quill::kernelBodyType(int kernelBody) {
    int code = MB_BODY_unknown;
    MB_BODY_ask_type(kernelBody, code);
    return bodyTypeOf(code);
}

// A filter of 24 is 8 + 16 and lets sheets and solids through; a wire has bit 32, and 24 & 32 is
// 0. An unknown type has no row and fails whatever the filter is.
bool quill::passesXTBodyFilter(B::VorXTBodyType type) {
    int filter = 0;
    VorEnvironment::getOption(VorEnvironment::VorXT_BREP_BODY_FILTER, filter);
    const BodyType* row = std::ranges::find(bodyTypes, type, &BodyType::type);
    return row != std::end(bodyTypes) && (filter & row->filterBit);
}

bool quill::isXTBodyTypeAccepted(B::VorXTBodyType type) {
    const bool accepted = passesXTBodyFilter(type);
    if (!accepted) post(VorInfo::VorWARN, "Unable to determine body type.\n");
    return accepted;
}

// A mixed entity settles the answer at once, and an empty list gives VorFACET_GEOMETRY_TYPE_NONE.
// A kernel error ends the loop with the type reached so far, so error has to be read before the
// type is used.
B::VorXTFacetGeometryType quill::categoriseFacetGeometry(const JtVec<int>& kernelEntities, int& error) {
    error = 0;
    B::VorXTFacetGeometryType type = B::VorFACET_GEOMETRY_TYPE_NONE;
    for (const int entity : kernelEntities) {
        int category = MB_GEOM_classic;
        if ((error = MB_TOPOL_categorise_geom(entity, {1, 25881}, category))) break;
        if (category == MB_GEOM_mixed) return B::VorFACET_GEOMETRY_TYPE_MIXED;
        if (category == MB_GEOM_facets) type = B::VorFACET_GEOMETRY_TYPE_ALL;
    }
    return type;
}

// Turns records with store tags into fault objects and appends those that the list doesn't hold
// yet. The list may be null and stays null if nothing is appended.
void quill::addXTFaults(VorEntityList*& faults, const std::vector<MBL_fault>& found) {
    const auto objectsOf = [](const std::vector<int>& tags) {
        auto* list = new _VorEntityList;
        for (const int tag : tags)
            if (VorXTEntity* entity = _VorXTEntity::findByTag(tag)) list->append(entity);
        return list;
    };
    // A check finds once more what a preparation left, and an edge that a face has twice is off it twice.
    std::set<std::tuple<int, const VorEntity*, const VorEntity*>> known;
    const auto isNew = [&](const VorEntity* entry) {
        if (!entry->isOfType(VorEntity::VorXTMULTIPLEENTITYFAULT)) return true;
        const auto& fault = *static_cast<const _VorXTFault*>(static_cast<const VorFault*>(entry)->impl());
        const auto firstOf = [](const VorEntityPtr<VorEntityList>& list) {
            return list->length() ? (*list)[0] : nullptr;
        };
        const VorEntity* const first = firstOf(fault.primary);
        // Without a primary object there is nothing to tell faults apart by, so such a fault
        // always counts as new.
        return !first || known.emplace(fault.state, first, firstOf(fault.secondary)).second;
    };
    // Run only to fill the set with the faults already listed. The answers are ignored and nothing
    // is taken out.
    for (int i = 0; faults && i < faults->length(); ++i) isNew((*faults)[i]);
    for (const MBL_fault& fault : found)
        if (const VorEntityPtr<VorFault> made = _createXTMultipleEntityFault(
                fault.state, objectsOf(fault.first), objectsOf(fault.second), fault.point);
            isNew(made))
            append(faults, made);
}
