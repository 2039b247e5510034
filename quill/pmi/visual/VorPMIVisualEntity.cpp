/*
 * Handles a visual entity's references to others, its display flags, colours, opacities, frame and
 * text height. Each public method opens a Call, directly or through a helper, fetches the
 * implementation with getImpl or dataOf, and answers 1 or 0 through call.status. Colours and
 * opacities are stored under keys, which two tables list in the order that the methods loop over
 * them, whereas flags, frame and text height are fields of pmiData().
 */
#include <quill/core/Fitting.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/pmi/VorPMIVisualEntity.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/accessors/Links.h>

#include <algorithm>
#include <utility>

using namespace quill;
using namespace quill::pmi;
using Visual = VorPMIVisualEntity;
using Record = Jt::PMIAttrGeneric;

// References

namespace {

constexpr int endLine = 45;

// Serves both addReference overloads. The types are tested first, so a datum target for a datum
// feature symbol, or a line for a region, never reaches the implementation, and the message names
// the method to use instead. A missing implementation and a refusal by it share the general
// message.
int add(Visual& entity, const End& to, int reason, bool origin) {
    const char* refusal = "Failed to add the supplied reference\n";
    if (to.type() == endDatumTarget && entity.isOfType(VorEntity::VorPMIDATUMFEATURESYMBOL))
        refusal = "Please use VorPMIDatumFeatureSymbol::AddDatumTarget for references to Datum Targets\n";
    else if (to.type() == endLine && entity.isOfType(VorEntity::VorPMIREGION))
        refusal = "Please user VorPMIRegion::AddCurveArea for references between PMIRegions and lines\n";
    else if (entity.getImpl() && entity.getImpl()->addReference(to, reason, origin))
        return 1;
    post(VorInfo::VorERROR, "VorPMIVisualEntity::addReference( ).\n", refusal);
    return 0;
}

// Valid indices run from 0 to count - 1: with 3 references, both -1 and 3 are refused. Without an
// implementation numReference posts the error, and none is added here. True therefore also means
// that getImpl() is not null, which read and unsetReference rely on.
bool hasReference(const Visual& entity, int index, const char* heading) {
    int count = 0;
    if (!entity.numReference(count)) return false;
    if (index >= 0 && index < count) return true;
    post(VorInfo::VorERROR, heading, "Supplied index out of bounds\n");
    return false;
}

// The four numbers are zeroed first, so a refused index leaves 0 in them. hasReference has to stay
// on the left of &&, because the right side dereferences getImpl().
bool read(const Visual& entity, int index, int& id, int& type, VorString& path, int& reason, int& origin) {
    id = type = reason = origin = 0;
    return hasReference(entity, index, "VorPMIVisualEntity::getReference( )\n") &&
           entity.getImpl()->getReference(index, id, type, path, reason, origin);
}

// Serves the two overloads that describe the destination by id, type and path. Neither returns the
// origin, and the shorter one has no reason, so locals take what the caller did not ask for.
int get(const Visual& entity, int index, const LinkOutputs& link) {
    Call call(&entity, entity.className, "getReference");
    if (call) call.in("index", index);
    link.begin(call);
    int unwanted = 0, origin = 0;
    return call.status(read(entity, index, link.dstId, link.dstType, link.path,
                            link.reason ? *link.reason : unwanted, origin));
}

} // namespace

int Visual::addReference(const VorPMIReference& destination, int reason, int origin) {
    Call call(this, className, "addReference");
    if (call) {
        call.in("destination", destination);
        call.in("reason", reason);
        call.in("origin", origin);
    }
    return call.status(add(*this, End(destination), reason, origin != 0));
}

int Visual::addReference(int dstId, int dstType, const VorString& path, int reason) {
    Call call(this, className, "addReference");
    journalLink(call, dstId, dstType, path, reason);
    return call.status(add(*this, End(dstId, dstType, core(path)), reason, false));
}

int Visual::numReference(int& number) const {
    Call call(this, className, "numReference");
    if (call) call.out("number", number);
    // Set before the failure is reported, so a failed call gives 0 and not an old value. Only the
    // status tells it from an entity without references.
    number = getImpl() ? getImpl()->numReferences() : 0;
    if (getImpl()) return call.status(1);
    post(VorInfo::VorERROR, "VorPMIVisualEntity::numReference( )\n",
         "Failed to count the number of references\n");
    return call.status(0);
}

int Visual::getReference(int index, VorPMIReference& destination, int& reason, int& origin) const {
    Call call(this, className, "getReference");
    if (call) {
        call.in("index", index);
        call.out("destination", destination);
        call.out("reason", reason);
        call.out("origin", origin);
    }
    destination.clear();
    int id = 0, type = 0;
    VorString path;
    if (!read(*this, index, id, type, path, reason, origin)) return call.status(0);
    // read has checked the implementation, and the index against numReferences(). Its id, type and
    // path are not used here: the destination is copied from the stored reference itself.
    getImpl()->referenceList(0)[std::size_t(index)]->destination.copyTo(destination, getImpl()->ownerNode());
    return call.status(1);
}

int Visual::getReference(int index, int& dstId, int& dstType, VorString& path, int& reason) const {
    return get(*this, index, {dstId, dstType, path, &reason});
}

int Visual::getReference(int index, int& dstId, int& dstType, VorString& path) const {
    return get(*this, index, {dstId, dstType, path});
}

int Visual::unsetReference(int index) {
    Call call(this, className, "unsetReference");
    if (call) call.in("index", index);
    return call.status(hasReference(*this, index, "VorPMIVisualEntity::unsetReference( )\n") &&
                       getImpl()->unsetReference(index));
}

// Display flags

namespace {

// The && turns the masked bits into a bool, so value is 1 or 0 whichever bit the flag has. A
// missing implementation gives 0 as well, and only the status tells that from a cleared flag.
int getFlag(const Visual& entity, const char* method, const char* name, Record::DisplayFlag flag, int& value,
            const char* failure) {
    Call call(&entity, entity.className, method);
    if (call) call.out(name, value);
    value = entity.getImpl() && (entity.getImpl()->pmiData().displayFlags & flag);
    if (!entity.getImpl()) post(VorInfo::VorERROR, "VorPMIVisualEntity::", method, "().\n", failure);
    return call.status(entity.getImpl() != nullptr);
}

// Only 1 switches the flag on; 0, 2 or -1 switch it off, and the call still succeeds.
int setFlag(Visual& entity, const char* method, Record::DisplayFlag flag, int value, const char* failure) {
    Call call(&entity, entity.className, method);
    if (call) call.in("useName", value);
    if (entity.getImpl())
        setDisplayFlag(*entity.getImpl(), flag, value == 1);
    else
        post(VorInfo::VorERROR, "VorPMIVisualEntity::", method, "().\n", failure);
    return call.status(entity.getImpl() != nullptr);
}

} // namespace

int Visual::getShowFlatToScreenOnly(int& flatToScreenOnly) const {
    return getFlag(*this, "getShowFlatToScreenOnly", "flatToScreenOnly", Record::FLAT_TO_SCREEN,
                   flatToScreenOnly,
                   "Failed to get flag indicating if the pmi is displayed flat to screen only.\n");
}

int Visual::setShowFlatToScreenOnly(int flatToScreenOnly) {
    return setFlag(*this, "setShowFlatToScreenOnly", Record::FLAT_TO_SCREEN, flatToScreenOnly,
                   "Failed to set flag indicating pmi should display flat to screen.\n");
}

int Visual::getUseNameAsAnnotation(int& useName) const {
    return getFlag(*this, "getUseNameAsAnnotation", "useName", Record::NAME_AS_TEXT, useName,
                   "Failed to get flag indicating if the name is used for the display.\n");
}

int Visual::setUseNameAsAnnotation(int useName) {
    return setFlag(*this, "setUseNameAsAnnotation", Record::NAME_AS_TEXT, useName,
                   "Failed to set flag indicating that name should be used for the display.\n");
}

// Colours and opacities

namespace {

struct ColourLook {
    const char* key;
    const char* journal;
    unsigned standard = 0;
};
// The order has to match the values arrays of getVisualColour and setVisualColour, which are
// walked with the same index.
constexpr ColourLook colourLooks[] = {{"PMITextBackgroundColor", "textBackgroundColour"},
                                      {"PMITextForegroundColor", "textForegroundColour"},
                                      {"PMIGeometryColor", "geometryColour"}};
constexpr ColourLook opacityLooks[] = {{"PMITextInPlaneOpacity", "inPlaneOpacity", 0},
                                       {"PMITextFlatToScreenOpacity", "flatToScreenOpacity", 100}};

} // namespace

int Visual::getVisualColour(VorString& textBackground, VorString& textForeground, VorString& geometry) const {
    VorString* const values[] = {&textBackground, &textForeground, &geometry};
    Call call(this, className, "getVisualColour");
    for (int i = 0; i < 3 && call; ++i) call.out(colourLooks[i].journal, *values[i]);
    textBackground = textForeground = geometry = VorString();
    const char* const heading = "VorPMIVisualEntity::getVisualColour( )\n";
    const _VorPMIGenericImpl* data = dataOf(*this, heading);
    // One stored colour is enough for success. With only the geometry colour stored, the call
    // posts two warnings and answers 1.
    bool found = false;
    for (int i = 0; i < 3 && data; ++i) {
        if (data->getKeyValue(colourLooks[i].key, *values[i]))
            found = true;
        else
            post(VorInfo::VorWARN, heading, "Failed to get ", colourLooks[i].key, "\n");
    }
    return call.status(found);
}

int Visual::setVisualColour(const VorString& textBackground, const VorString& textForeground,
                            const VorString& geometry, VorPMIPropertyVisibility visibility) {
    const VorString* const values[] = {&textBackground, &textForeground, &geometry};
    Call call(this, className, "setVisualColour");
    for (int i = 0; i < 3 && call; ++i) call.in(colourLooks[i].journal, *values[i]);
    if (call) call.in("visibility", visibility);
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::setVisualColour( )\n");
    // An empty string means no colour, so its key is removed and not stored empty. The visibility
    // goes only to the colours that are stored.
    for (int i = 0; i < 3 && data; ++i) {
        if (values[i]->isEmpty())
            data->removeKey(colourLooks[i].key);
        else
            data->setKeyValue(colourLooks[i].key, *values[i], visibility);
    }
    return call.status(data != nullptr);
}

int Visual::getVisualOpacity(unsigned& inPlane, unsigned& flatToScreen) const {
    unsigned* const values[] = {&inPlane, &flatToScreen};
    Call call(this, className, "getVisualOpacity");
    for (int i = 0; i < 2 && call; ++i) call.out(opacityLooks[i].journal, *values[i]);
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::getVisualOpacity( )\n");
    // Unlike a missing colour, a missing opacity is no failure: it stands for the standard value.
    // The loop runs without data too, so the outputs are then 0 and 100 although the status is 0.
    for (int i = 0; i < 2; ++i)
        if (!data || !data->getKeyValue(opacityLooks[i].key, *values[i]))
            *values[i] = opacityLooks[i].standard;
    return call.status(data != nullptr);
}

int Visual::setVisualOpacity(const unsigned& inPlane, const unsigned& flatToScreen,
                             VorPMIPropertyVisibility visibility) {
    const unsigned values[] = {inPlane, flatToScreen};
    Call call(this, className, "setVisualOpacity");
    for (int i = 0; i < 2 && call; ++i) call.in(opacityLooks[i].journal, values[i]);
    if (call) call.in("visibility", visibility);
    const char* const heading = "VorPMIVisualEntity::setVisualOpacity( )\n";
    _VorPMIGenericImpl* data = dataOf(*this, heading);
    // Each opacity is judged by itself. With inPlane 150 and flatToScreen 40, the first posts an
    // error and keeps what was stored, the second is stored, and the call answers 0.
    for (int i = 0; i < 2 && data; ++i) {
        // A standard value is kept as the absence of its key: a flatToScreen of 100 removes the
        // key, and getVisualOpacity reads 100 again.
        const ColourLook& look = opacityLooks[i];
        if (values[i] > 100)
            post(VorInfo::VorERROR, heading, "Invalid argument passed into function\n", look.key, "\n");
        else if (values[i] == look.standard)
            data->removeKey(look.key);
        else
            data->setKeyValue(look.key, values[i], visibility);
    }
    return call.status(data && inPlane <= 100 && flatToScreen <= 100);
}

// The frame and the height of texts

static constexpr const char* frameCorners[] = {"origin", "bottomRight", "topLeft"};

int Visual::getVisualFrame(double origin[3], double bottomRight[3], double topLeft[3]) const {
    FilledArray points[] = {{origin}, {bottomRight}, {topLeft}};
    Call call(this, className, "getVisualFrame");
    // A null array ends the call before anything is written, even to the other two.
    if (!origin || !bottomRight || !topLeft) return call.status(0);
    for (int i = 0; i < 3; ++i) {
        std::fill_n(points[i].values, 3, 0.0);
        if (call) call.out(frameCorners[i], points[i]);
    }
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::getVisualFrame( )\n");
    // The nine floats hold the points one after another, so topLeft, with i = 2, takes entries 6
    // to 8.
    for (int i = 0; i < 3 && data; ++i)
        std::copy_n(data->pmiData().frame.begin() + 3 * i, 3, points[i].values);
    return call.status(data != nullptr);
}

int Visual::setVisualFrame(const double origin[3], const double bottomRight[3], const double topLeft[3]) {
    const double* const points[] = {origin, bottomRight, topLeft};
    Call call(this, className, "setVisualFrame");
    for (int i = 0; i < 3 && call; ++i) call.array(frameCorners[i], 3, const_cast<double*>(points[i]));
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::setVisualFrame( )\n");
    if (!data || !origin || !bottomRight || !topLeft) return call.status(0);
    // All coordinates are tested before the first is written, so a frame that does not fit into
    // float leaves the stored one as it was.
    if (!std::ranges::all_of(points, [](const double* point) { return allFit<float>(point, 3); }))
        return call.status(0);
    // i / 3 picks the point and i % 3 the coordinate: entry 5 is points[1][2], the last of
    // bottomRight.
    for (std::size_t i = 0; i < 9; ++i) data->pmiData().frame[i] = float(points[i / 3][i % 3]);
    return call.status(1);
}

int Visual::unsetVisualFrame() {
    Call call(this, className, "unsetVisualFrame");
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::unsetVisualFrame( )\n");
    // The origin goes to zero, bottomRight to (1, 0, 0) and topLeft to (0, 0, 1). getVisualFrame
    // still succeeds afterwards and gives these points.
    if (data) data->pmiData().frame = {0, 0, 0, 1, 0, 0, 0, 0, 1};
    return call.status(data != nullptr);
}

int Visual::getVisualTextHeight(float& height) const {
    Call call(this, className, "getVisualTextHeight");
    if (call) call.out("dTextHeight", height);
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::getVisualTextHeight( )\n");
    height = data ? data->pmiData().textHeight : 0;
    return call.status(data != nullptr);
}

int Visual::setVisualTextHeight(float height) {
    Call call(this, className, "setVisualTextHeight");
    if (call) call.in("dTextHeight", height);
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIVisualEntity::setVisualTextHeight( )\n");
    // Negating the comparison makes NaN fail too, which height <= 0 would let through. A refused
    // height leaves the stored one in place.
    if (!data || !(height > 0)) return call.status(0);
    data->pmiData().textHeight = height;
    return call.status(1);
}
