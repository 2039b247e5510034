/*
 * Gives a kernel face the materials and texture images of a tessellated shape. A point on the face
 * is asked of the kernel, or else sought on a grid over its surface. It is then brought to the
 * units of the shapes, and the shape whose mesh lies nearest hands over its attributes. A face
 * that yields no point ends the search with an error.
 */
#include <quill/xt/attributes/FaceAttribsCache.h>

#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/search/NearestAtom.h>
#include <quill/tarn/precise/JtBrepColors.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <limits>

using namespace quill;

namespace {

constexpr char matchingHeading[] = "VorCADImporter::VorXTBREP_FOR_EDIT_ON \n";
constexpr int noPoint = 1011;

/// A point near a corner of the face's parameter box, which is better than none.
bool pointOfSurface(int face, double (&point)[3]) {
    double box[4];
    int surface = 0;
    if (MB_FACE_find_uvbox(face, box) || MB_FACE_ask_surf(face, surface)) return false;
    // Steps of one percent that leave out the border of the box: for u from 0 to 2 the first try
    // is 0.02, the last 1.98. The point is not tested against the edges of the face, so it may lie
    // beside it.
    for (int i = 1; i < 100; ++i)
        for (int j = 1; j < 100; ++j)
            if (!MB_SURF_eval(surface, box[0] + i * (box[2] - box[0]) / 100,
                              box[1] + j * (box[3] - box[1]) / 100, point))
                return true;
    return false;
}

bool pointOfFace(int face, double (&point)[3]) {
    if (!MB_FACE_find_interior_vec(face, {}, point)) return true;
    post(VorInfo::VorWARN, matchingHeading, "Failure determining interior point for XT face ", face, ".\n",
         "Attempting fallback method.\n");
    if (pointOfSurface(face, point)) return true;
    post(VorInfo::VorERROR, matchingHeading, "Fallback failure detected.\n",
         "Aborting VorMaterial lookup for this XT face.\n");
    return false;
}

/// Of two that are as near, the later one.
const VorEntity* nearestShape(const VorEntityList& shapes, const JtVec3f& point) {
    const VorEntity* nearest = nullptr;
    // Carried from shape to shape as the bound to beat; at zero nothing can be nearer, so the loop
    // ends there.
    float least = std::numeric_limits<float>::max();
    for (VorEntity* shape : items(shapes)) {
        const _VorShape* part = _VorShape::cast(dynamic_cast<VorShape*>(shape));
        const Jt::SharedPtr<JtTopoMesh> mesh = part ? part->topoMesh() : nullptr;
        if (unsigned atom = 0; mesh && Jt::nearestAtom(mesh->boxTree(), point, atom, least)) nearest = shape;
        if (least == 0) break;
    }
    return nearest;
}

} // namespace

xtFaceAttribsCache::Attribs quill::looksOf(const VorEntity* entity) {
    xtFaceAttribsCache::Attribs looks;
    const auto* shape = dynamic_cast<const VorShape*>(entity);
    for (int i = 0, count = shape ? shape->numAttribs(VorEntity::VorNONE) : 0; i < count; ++i)
        if (VorAttrib* attrib = nullptr;
            shape->getAttrib(i, attrib, VorEntity::VorNONE) &&
            (attrib->isOfType(VorEntity::VorMATERIAL) || attrib->isOfType(VorEntity::VorTEXIMAGE)))
            looks.emplace_back(attrib);
    return looks;
}

xtFaceAttribsCache::Attribs quill::matchXTFaceToTessFace(int face, const VorEntityList& shapes, int& error) {
    double point[3], scale = 1;
    error = pointOfFace(face, point) ? 0 : noPoint;
    if (error) return {};
    // A lone shape needs no distance, but the point was still sought first, so a face without one
    // fails here too.
    if (shapes.length() == 1) return looksOf(items(shapes)[0]);
    getUnitsScaleFactor(resolved(sessionUnits), scale, error);
    // With a scale of 0.001, a kernel coordinate of 0.025 becomes 25. An empty list gives a null
    // shape, and looksOf answers that with no attributes.
    return looksOf(nearestShape(shapes, {point[0] / scale, point[1] / scale, point[2] / scale}));
}
