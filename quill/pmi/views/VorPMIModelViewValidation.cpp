/*
 * Stores and reads back the validation properties of a model view: counts, origins, pairs of
 * points and a string. Adding goes through storeToFill, which insists on a validation version at
 * the node owning the view, so that version has to be set first. Reading goes through storeOf,
 * which asks for no version and falls back on an empty store. Counts and origins are filed under
 * an id looked up from the caller's type, while the pairs and the string have fixed ids.
 */
#include <quill/core/Message.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>

using namespace quill;
using Store = _VorCADPropertyStore;

namespace {

int refuse(Call& call, VorInfo::Streams level, const char* heading, const char* why) {
    post(level, heading, why);
    return call.status(0);
}

/// Null, with a message, while the view's node has no validation version.
Store* storeToFill(const VorPMIModelView& view, const char* heading, const char* kind) {
    const VorUnitHierarchy* node = pmi::pmiOwnerNode(&view);
    // Only whether a version can be read matters; its value isn't used. A missing node and a
    // missing version end in the same message.
    if (int version = 0; node && node->getValidationVersion(version))
        return view.getImpl()->getValidationStore(true);
    post(VorInfo::VorERROR, heading, "Unable to add ", kind,
         " validation property as owning VorUnitHierarchy has no validation version set.\n");
    return nullptr;
}

const Store& storeOf(const VorPMIModelView& view) {
    // One empty store serves all views that have none, so it must stay const. As a static it
    // outlives the call, which keeps the returned reference valid and spares the readers a null
    // test.
    static const Store empty;
    // Readers pass false where storeToFill passes true, and have to reckon with null.
    const Store* store = view.getImpl() ? view.getImpl()->getValidationStore(false) : nullptr;
    return store ? *store : empty;
}

int numPoints(const VorPMIModelView& view, unsigned id) {
    // Starts at 0 because the store's own result is ignored; if it sets nothing, the answer is no
    // points.
    unsigned count = 0;
    storeOf(view).numPoints(id, count);
    return int(count);
}

constexpr const char *point[] = {"x", "y", "z"},
                     *pointPair[] = {"fromX", "fromY", "fromZ", "toX", "toY", "toZ"};

// names is a copy of the pointer and moves on by one for each value, so the array needs at least
// as many names as there are values.
template <class... T> void inputs(Call& call, const char* const* names, T... values) {
    if (call) (call.in(*names++, values), ...);
}

// The values are zeroed whether or not the call is journalled, so a getter that refuses before
// reading leaves zeros.
template <class... T> void outputs(Call& call, const char* const* names, T&... values) {
    ((values = 0), ...);
    if (call) (call.out(*names++, values), ...);
}

} // namespace

int VorPMIModelView::addValidationCount(VorValidationCountType type, int count) {
    Call call(this, className, "addValidationCount");
    if (call) {
        call.in("type", type);
        call.in("count", count);
    }
    constexpr const char* heading = "VorPMIModelView::addValidationCount( )\n";
    // Has to come before the cast to unsigned below, which would turn -1 into 4294967295.
    if (count < 0) return refuse(call, VorInfo::VorERROR, heading, "Count is expected to be 0 or higher.\n");
    Store* store = storeToFill(*this, heading, "count");
    // storeToFill posts its own message, so none is added here.
    if (!store) return call.status(0);
    // The lookup comes first because it fills id; a type without an id never reaches the store.
    if (unsigned id = 0; validationCountPropertyId(type, id) && store->setCount(id, unsigned(count)))
        return call.status(1);
    return refuse(call, VorInfo::VorDEBUG, heading, "Unable to add validation count.\n");
}

int VorPMIModelView::getValidationCount(VorValidationCountType type, int& count) const {
    Call call(this, className, "getValidationCount");
    count = 0;
    if (call) {
        call.in("type", type);
        call.out("count", count);
    }
    unsigned id = 0, stored = 0;
    // A stored count of 0 and a count never set both leave 0 in count; the result is 1 for the
    // first and 0 for the second.
    if (!validationCountPropertyId(type, id) || !storeOf(*this).getCount(id, stored))
        return refuse(call, VorInfo::VorWARN, "VorPMIModelView::getValidationCount( )\n",
                      "Count has not been set for supplied Type.\n");
    count = int(stored);
    return call.status(1);
}

int VorPMIModelView::addValidationOrigin(VorValidationOriginType type, double x, double y, double z) {
    Call call(this, className, "addValidationOrigin");
    if (call) call.in("type", type);
    inputs(call, point, x, y, z);
    constexpr const char* heading = "VorPMIModelView::addValidationOrigin( )\n";
    Store* store = storeToFill(*this, heading, "origin");
    if (!store) return call.status(0);
    // One type can have several origins: they share its id and are told apart by the index that
    // getValidationOrigin takes.
    if (unsigned id = 0; modelViewOriginPropertyId(type, id) && store->addPoint(id, x, y, z))
        return call.status(1);
    return refuse(call, VorInfo::VorERROR, heading, "Failed to add Origin validation property to view\n");
}

int VorPMIModelView::numValidationOrigins(VorValidationOriginType type, int& number) const {
    Call call(this, className, "numValidationOrigins");
    if (call) {
        call.in("type", type);
        call.out("number", number);
    }
    unsigned id = 0;
    // A type without an id counts as having no origins and the call still succeeds, whereas
    // getValidationOrigin refuses such a type.
    number = modelViewOriginPropertyId(type, id) ? numPoints(*this, id) : 0;
    return call.status(1);
}

int VorPMIModelView::getValidationOrigin(VorValidationOriginType type, int index, double& x, double& y,
                                         double& z) const {
    Call call(this, className, "getValidationOrigin");
    if (call) {
        call.in("type", type);
        call.in("index", index);
    }
    outputs(call, point, x, y, z);
    // A negative index is stopped here, before the store sees it; the upper end is left to
    // getPoint.
    if (unsigned id = 0;
        modelViewOriginPropertyId(type, id) && index >= 0 && storeOf(*this).getPoint(id, index, x, y, z))
        return call.status(1);
    return refuse(call, VorInfo::VorWARN, "VorPMIModelView::getValidationOrigin( )\n",
                  "Failed to get Origin validation property from view\n");
}

int VorPMIModelView::addValidationPoint(double fromX, double fromY, double fromZ, double toX, double toY,
                                        double toZ) {
    Call call(this, className, "addValidationPoint");
    inputs(call, pointPair, fromX, fromY, fromZ, toX, toY, toZ);
    constexpr const char* heading = "VorPMIModelView::addValidationPoint( )\n";
    Store* store = storeToFill(*this, heading, "point");
    if (!store) return call.status(0);
    // A pair is filed as two successive points under one id, the from point first, and
    // getValidationPoint relies on that order. The first pair becomes points 0 and 1, the second
    // points 2 and 3.
    if (store->addPoint(Store::cameraPoints, fromX, fromY, fromZ) &&
        store->addPoint(Store::cameraPoints, toX, toY, toZ))
        return call.status(1);
    return refuse(call, VorInfo::VorERROR, heading,
                  "Failed to add Point validation property to model view\n");
}

int VorPMIModelView::numValidationPoints(int& number) const {
    Call call(this, className, "numValidationPoints");
    if (call) call.out("number", number);
    // The store counts single points, so six of them make 3 pairs. A view without a store gives 0,
    // and the call succeeds.
    number = numPoints(*this, Store::cameraPoints) / 2;
    return call.status(1);
}

int VorPMIModelView::getValidationPoint(int index, double& fromX, double& fromY, double& fromZ, double& toX,
                                        double& toY, double& toZ) const {
    Call call(this, className, "getValidationPoint");
    if (call) call.in("index", index);
    outputs(call, pointPair, fromX, fromY, fromZ, toX, toY, toZ);
    // The limit is in pairs, not points: with six points stored, 0 to 2 are good. It also keeps 2
    // * index + 1 below the number of points.
    if (index < 0 || index >= numPoints(*this, Store::cameraPoints) / 2)
        return refuse(call, VorInfo::VorWARN, "VorPMIModelView::getValidationPoint( )\n",
                      "Failed to get validation proint property from model view\n");
    const Store& store = storeOf(*this);
    // Pair 2 is read from points 4 and 5. The to point is read only if the from point was found,
    // and the result is 1 only if both were.
    return call.status(store.getPoint(Store::cameraPoints, 2 * index, fromX, fromY, fromZ) &&
                       store.getPoint(Store::cameraPoints, 2 * index + 1, toX, toY, toZ));
}

int VorPMIModelView::addValidationString(const VorString& unicodeString) {
    Call call(this, className, "addValidationString");
    if (call) call.in("unicodeString", unicodeString);
    constexpr const char* heading = "VorPMIModelView::addValidationString( )\n";
    // Tested before the store is asked for, so an empty text is never filed from here.
    if (unicodeString.isEmpty())
        return refuse(call, VorInfo::VorERROR, heading, "UnicodeString should not be empty.\n");
    Store* store = storeToFill(*this, heading, "string");
    if (!store) return call.status(0);
    // The id is fixed and there is no index, so callers deal with one string for the view, not a
    // list.
    if (store->setString(Store::viewString, unicodeString)) return call.status(1);
    return refuse(call, VorInfo::VorERROR, heading,
                  "Failed to add string validation property to model view\n");
}

int VorPMIModelView::getValidationString(VorString& unicodeString) const {
    Call call(this, className, "getValidationString");
    // Emptied first, so that a view without a store doesn't leave the caller with an old text.
    unicodeString = {};
    if (call) call.out("unicodeString", unicodeString);
    if (storeOf(*this).getString(Store::viewString, unicodeString)) return call.status(1);
    return refuse(call, VorInfo::VorWARN, "VorPMIModelView::getValidationString( )\n",
                  "Failed to get string validation property from model view\n");
}
