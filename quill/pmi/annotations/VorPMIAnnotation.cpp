/*
 * Carries out the annotation-wide calls: display plane, screen anchor, name pair, layer, prime
 * flag and intersection references, and also the type setter shared by several annotation classes.
 * Most property calls build an Access from a ROW description, note their arguments for the
 * journal, open the annotation and then read or write keys derived from the row. The split
 * properties use fixed key suffixes, which the get, set and unset methods must spell alike. Layers
 * go to the layer manager while one is in use, the prime flag sits in the record's display flags,
 * and intersections are passed on to the implementation object.
 */
#include <quill/attributes/VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/pmi/VorPMIAnnotation.h>
#include <quill/pmi/VorPMIAnnotationOutline.h>
#include <quill/pmi/VorPMIDisplayAreaGeometryGroup.h>
#include <quill/pmi/VorPMITextFormat.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/accessors/GeneralAttributes.h>
#include <quill/pmi/annotations/SharedRows.h>
#include <quill/pmi/store/ValueTexts.h>

#include <algorithm>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIAnnotation.inc>

GENERAL_ATTRIBUTES(VorPMIAnnotation, ofAnnotation)

int VorPMIAnnotation::unsetGeneralAttrbuteListValue(int index, int listIndex) {
    // Both spellings of the name reach the same code, so a change there serves callers of either.
    return unsetGeneralAttributeListValue(index, listIndex);
}

// All checks come before the first assignment, so a refused call leaves the code, name and parent
// fields of the record as they were. `owner` is the class name that appears in the journal entry
// and in the text given to dataOf.
int quill::pmi::setPMIType(const VorPMIGenericEntity& self, const char* owner, int type,
                           const VorString& name, std::initializer_list<int> accepted, ParentType parent) {
    Call call(&self, owner, "setPMIType");
    if (call) {
        call.in("nPmiType", type);
        call.in("sPmiTypeName", name);
    }
    _VorPMIGenericImpl* data = dataOf(self, (std::string(owner) + "::setPMIType( )\n").c_str());
    // Missing data, a code outside `accepted` and an empty name share this exit: the result is 0,
    // with no message posted here.
    if (!data || std::ranges::count(accepted, type) == 0 || core(name).empty()) return call.status(0);
    // Keeps a type from becoming its own parent: when `type` equals parent.code, the default
    // ParentType steps in and the record gets codePMI and "PMI" as its parent.
    if (type == parent.code) parent = {};
    Jt::PMIAttrGeneric& record = data->pmiData();
    // The record holds 16 bits. `accepted` was compared with the full int, so a type that would
    // match only after wrapping round has already been refused.
    record.typeCode = std::uint16_t(type);
    record.typeName = core(name);
    record.parentCode = std::uint16_t(parent.code);
    record.parentName = parent.name;
    return call.status(1);
}

// Properties of several keys

ROW(VorPMIAnnotation, DisplayPlane, .key = "DisplayPlane", .tails = every(dotted),
    .fails = {.get = "{head}Failed to get display plane information.\n",
              .set = "{head}Failed to set display plane information.\n",
              .unset = "{head}Failed to set display plane information.\n"})

int VorPMIAnnotation::getDisplayPlane(double origin[3], double xAxis[3], double zAxis[3]) const {
    Access access = ACCESS(get, VorPMIAnnotation, DisplayPlane);
    // Comes before the zeroing below, which writes through all three pointers.
    if (!origin || !xAxis || !zAxis) return access.fail();
    // Done before open(), so a caller whose annotation can't be opened gets zeros and not stale
    // coordinates.
    for (double* point : {origin, xAxis, zAxis}) std::fill_n(point, 3, 0.0);
    FilledArray shown[] = {{origin}, {xAxis}, {zAxis}};
    if (Call& call = access.call) {
        call.out("origin", shown[0]);
        call.out("xAxis", shown[1]);
        call.out("zAxis", shown[2]);
    }
    if (!access.open()) return access.status(0);
    const auto read = [&](const char* part, double* p) {
        return access.table().getKeyValue(access.key(part), p[0], p[1], p[2]);
    };
    // The first missing part ends the chain. Without ".xaxis", for example, origin is already
    // filled, zAxis still holds its zeros, and the call fails.
    return read(".origin", origin) && read(".xaxis", xAxis) && read(".zaxis", zAxis) ? access.status(1)
                                                                                     : access.fail();
}

int VorPMIAnnotation::setDisplayPlane(double origin[3], double xAxis[3], double zAxis[3],
                                      VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIAnnotation, DisplayPlane);
    if (Call& call = access.call) {
        call.array("origin", 3, origin);
        call.array("xAxis", 3, xAxis);
        call.array("zAxis", 3, zAxis);
        call.in("visibility", visibility);
    }
    if (!origin || !xAxis || !zAxis) return access.fail();
    if (!access.open()) return access.status(0);
    // Each part is one key with three numbers. The first element spells out std::pair so that the
    // element type can be deduced; the other two are then built from plain braces.
    for (const auto& [part, p] : {std::pair(".origin", origin), {".xaxis", xAxis}, {".zaxis", zAxis}})
        access.table().setKeyValue(access.key(part), p[0], p[1], p[2], visibility);
    return access.status(1);
}

int VorPMIAnnotation::unsetDisplayPlane() {
    return ACCESS(unset, VorPMIAnnotation, DisplayPlane).unsetParts({".origin", ".xaxis", ".zaxis"});
}

ROW(VorPMIAnnotation, ParallelToScreenAnchor, .key = "parallelToScreenAnchor")

int VorPMIAnnotation::getParallelToScreenAnchor(double& x, double& y) const {
    Access access = ACCESS(get, VorPMIAnnotation, ParallelToScreenAnchor);
    if (access.call) {
        access.call.out("x", x);
        access.call.out("y", y);
    }
    x = y = 0;
    if (!access.open()) return access.status(0);
    const JtString* text = access.table().lookup(access.key());
    double anchor[2];
    // The value is a single text with two numbers parted by a blank. It is parsed into a local
    // pair, so x and y stay 0 when the key is missing or the text doesn't parse.
    if (!text || !parseDoubles(*text, ' ', anchor)) return access.fail();
    x = anchor[0];
    y = anchor[1];
    return access.status(1);
}

int VorPMIAnnotation::setParallelToScreenAnchor(double x, double y, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIAnnotation, ParallelToScreenAnchor);
    if (Call& call = access.call) {
        call.in("X", x);
        call.in("Y", y);
        call.in("visibility", visibility);
    }
    // Written as a negated "in range" test so that NaN, for which every comparison is false, is
    // refused as well. The bounds themselves pass: (0, 1) is accepted, (0, 1.01) is not.
    if (!(x >= 0 && x <= 1 && y >= 0 && y <= 1))
        return access.fail("{head}Values should be normalised screen coordiantes between 0 and 1\n");
    // The blank given to formatVec2 must stay the separator that the getter parses with.
    return access.status(access.open() &&
                         access.table().setProperty(access.key(), formatVec2(x, y, ' '), visibility));
}

int VorPMIAnnotation::unsetParallelToScreenAnchor() {
    return ACCESS(unset, VorPMIAnnotation, ParallelToScreenAnchor).unset();
}

ROW(VorPMIAnnotation, NameComponents, .key = "nameComponents", .fails = {.unset = silent})

int VorPMIAnnotation::getNameComponents(VorString& pmiName, VorString& pmiDisplayName) const {
    Access access = ACCESS(get, VorPMIAnnotation, NameComponents);
    if (access.call) {
        access.call.out("pmiName", pmiName);
        access.call.out("pmiDisplayName", pmiDisplayName);
    }
    pmiName = pmiDisplayName = VorString();
    if (!access.open()) return access.status(0);
    // Both reads run before either result is tested; joined directly with ||, a stored name would
    // keep the display name from being read. One of the two is enough for success, and the other
    // stays empty.
    const int hasName = access.table().getKeyValue(access.key(".name"), pmiName);
    const int hasDisplayName = access.table().getKeyValue(access.key(".displayName"), pmiDisplayName);
    return hasName || hasDisplayName ? access.status(1) : access.fail();
}

int VorPMIAnnotation::setNameComponents(const VorString& pmiName, const VorString& pmiDisplayName,
                                        VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIAnnotation, NameComponents);
    if (Call& call = access.call) {
        call.in("pmiName", pmiName);
        call.in("pmiDisplayName", pmiDisplayName);
        call.in("visibility", visibility);
    }
    if (pmiName.isEmpty() && pmiDisplayName.isEmpty())
        return access.fail("{name}( ).\nBoth 'pmiName' and 'pmiDisplayName' are both empty strings.\n");
    if (!access.open()) return access.status(0);
    // An empty argument is skipped, it doesn't erase: after ("A", "B"), a call with ("C", "")
    // leaves "C" and "B". Removing a part takes unsetNameComponents, which drops both.
    if (!pmiName.isEmpty()) access.table().setKeyValue(access.key(".name"), pmiName, visibility);
    if (!pmiDisplayName.isEmpty())
        access.table().setKeyValue(access.key(".displayName"), pmiDisplayName, visibility);
    return access.status(1);
}

int VorPMIAnnotation::unsetNameComponents() {
    return ACCESS(unset, VorPMIAnnotation, NameComponents).unsetParts({".name", ".displayName"});
}

// The layer is a key only where layers aren't managed.

ROW(VorPMIAnnotation, Layer, .key = "layer")

int VorPMIAnnotation::getLayer(int& layer) const {
    Access access = ACCESS(get, VorPMIAnnotation, Layer);
    const _VorLayerManager* manager = _VorLayerManager::inUse();
    if (!manager) return access.get(layer);
    if (access.call) access.call.out("layer", layer);
    const std::vector<VorLayer*> layers =
        manager->findLayersContainingEntity(const_cast<VorPMIAnnotation*>(this));
    // Only a single layer is a usable answer. With none or several, no id is fetched, the reason
    // is posted as a debug message and the status is 0.
    if (layers.size() == 1) return access.status(layers[0]->getId(layer));
    post(VorInfo::VorDEBUG, "VorPMIAnnotation::getLayer( int& )\n",
         layers.empty() ? "PMI entity not found on any layer.\n"
                        : "PMI entity found on more than one layer.\n");
    return access.status(0);
}

int VorPMIAnnotation::setLayer(int layer) {
    Access access = ACCESS(set, VorPMIAnnotation, Layer);
    _VorLayerManager* manager = _VorLayerManager::inUse();
    if (!manager) return access.set(layer, {});
    if (access.call) access.call.in("layer", layer);
    if (!access.open()) return access.status(0);
    // The manager supplies the layer object for the number. A null object gives status 0,
    // otherwise the result of add() decides.
    VorLayer* object = manager->createLayer(layer);
    return access.status(object && object->add(this));
}

int VorPMIAnnotation::unsetLayer() {
    Access access = ACCESS(unset, VorPMIAnnotation, Layer);
    _VorLayerManager* manager = _VorLayerManager::inUse();
    // With a manager, open() is asked first, so nothing is taken off a layer if the annotation
    // can't be opened.
    return manager ? access.status(access.open() && manager->removeFromAllLayers(this)) : access.unset();
}

// Being prime is a flag of the record.

ROW(VorPMIAnnotation, Prime, .key = "", .tails = every("().\n"),
    .fails = {.get = {"{head}Failed to get flag indicating prime status.\n", VorInfo::VorERROR},
              .set = "{head}Failed to set flag indicating prime status.\n",
              .unset = "{head}Failed to unset flag indicating prime status.\n"})

int VorPMIAnnotation::getPrime(int& prime) const {
    Access access = ACCESS(get, VorPMIAnnotation, Prime);
    if (access.call) access.call.out("trueFalse", prime);
    // The flag is stored inverted: a clear NOT_PRIME bit reads as 1. An annotation without an
    // implementation object also reads as 1, while the status comes separately from open().
    prime = !getImpl() || !(getImpl()->pmiData().displayFlags & Jt::PMIAttrGeneric::NOT_PRIME);
    return access.status(access.open());
}

int VorPMIAnnotation::setPrime(int prime) {
    Access access = ACCESS(set, VorPMIAnnotation, Prime);
    if (access.call) access.call.in("trueFalse", prime);
    if (!access.open()) return access.status(0);
    // Inverted to match getPrime: setPrime(0) asks for NOT_PRIME, and any other value asks for it
    // to be off. getImpl() is dereferenced only after open() has succeeded.
    setDisplayFlag(*getImpl(), Jt::PMIAttrGeneric::NOT_PRIME, !prime);
    return access.status(1);
}

int VorPMIAnnotation::unsetPrime() {
    Access access = ACCESS(unset, VorPMIAnnotation, Prime);
    // Unset means a return to prime, the state in which the NOT_PRIME bit is clear. The work is
    // left to setPrime, which opens an Access of its own.
    return access.status(access.open() && setPrime(1));
}

// Intersections

int VorPMIAnnotation::addIntersectionReference(const VorPMIReference& dst1, const VorPMIReference& dst2,
                                               int reason, int origin) {
    Call call(this, className, "addIntersectionReference");
    if (call) {
        call.in("dst1", dst1);
        call.in("dst2", dst2);
        call.in("reason", reason);
        call.in("origin", origin);
    }
    // `origin` is reduced to a yes or no here, so 2 is passed on just as 1 is. Without an
    // implementation object the status is 0.
    return call.status(getImpl() && getImpl()->addIntersectionReference(dst1, dst2, reason, origin != 0));
}

int VorPMIAnnotation::numIntersectionReferences(int& number) const {
    Call call(this, className, "numIntersectionReferences");
    if (call) call.out("number", number);
    // An annotation without data has 0 pairs, and that counts as success: the status is 1 either
    // way.
    number = getImpl() ? getImpl()->numIntersectionPairs() : 0;
    return call.status(1);
}

int VorPMIAnnotation::getIntersectionReference(int index, VorPMIReference& dst1, VorPMIReference& dst2,
                                               int& reason, int& origin) const {
    Call call(this, className, "getIntersectionReference");
    if (call) {
        call.in("index", index);
        call.out("dst1", dst1);
        call.out("dst2", dst2);
        call.out("reason", reason);
        call.out("origin", origin);
    }
    // The outputs are reset before the lookup, so without an implementation object the caller gets
    // cleared references, reason -1 and origin 0.
    dst1.clear();
    dst2.clear();
    reason = -1;
    origin = 0;
    return call.status(getImpl() && getImpl()->getIntersectionReference(index, dst1, dst2, reason, origin));
}

int VorPMIAnnotation::unsetIntersectionReference(int index) {
    Call call(this, className, "unsetIntersectionReference");
    if (call) call.in("index", index);
    return call.status(getImpl() && getImpl()->unsetIntersectionReference(index));
}
