/*
 * Implements membership in layers and the choice of layers by filters. A layer's member list and
 * its standing as observer of each member change together, in append and drop, because the layers
 * of an entity are looked up among its observers. A destroyed member reports through notify and is
 * dropped. Filters and layers point at each other in the same paired way, while the default filter
 * of a node is recorded in the manager. A node is read from its file before its membership is
 * judged, as the reading may change it.
 */
#include <quill/attributes/layers/LayerLists.h>
#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/Indexed.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>

#include <algorithm>

using namespace quill;

namespace {

// Leaves the member list to the caller. The place marks are keyed by address, so one left behind
// would apply to a later entity that gets the same address.
void detach(VorEntity* entity, _VorLayer* layer) {
    layer->forgetPlace(entity);
    if (_VorSubjectEntity* subject = _VorSubjectEntity::fromEntity(entity)) subject->detach(layer);
}

// An entity that stands in one place of the model is on one layer at most.
bool isOnOneLayerOnly(const VorEntity& entity) {
    return entity.isOfType(VorEntity::VorPMIENTITY) || entity.isOfSubType(VorEntity::VorPMIENTITY) ||
           entity.isOfType(VorEntity::VorWIRE);
}

/// The file of a node that was not read may have put it on the layer.
void readFirst(VorEntity* entity) {
    if (entity && entity->isOfSubType(VorEntity::VorHIERARCHY))
        VorLateLoad::beforeChange(static_cast<VorHierarchy*>(entity));
}

/// Of an instance those of what it places, when it is on none itself
std::vector<VorLayer*> layersAtPlace(const _VorLayerManager& manager, VorHierarchy& place) {
    // Layers of its own win outright and are not merged with those of the original. The comparison
    // with &place covers a node for which placedAt gives the node itself.
    const std::vector<VorLayer*> own = manager.findLayersContainingEntity(&place);
    VorHierarchy* const original = placedAt(&place);
    return own.empty() && original && original != &place ? manager.layersAt(original, true) : own;
}

} // namespace

_VorLayer::~_VorLayer() {
    // Calls detach and not drop, which would take entries out of the list that this loop is
    // walking.
    for (VorEntity* member : _members) detach(member, this);
}

void _VorLayer::drop(VorEntity* entity) {
    // An entity that isn't a member is passed over, so notify needs no test of its own.
    if (_members.contains(entity)) detach(_members.take(entity), this);
}

void _VorLayer::append(VorEntity* entity, _VorSubjectEntity& subject) {
    _members.push_back(entity);
    subject.attach(this);
}

// Puts next on the layers that count at old, which keeps its own. Nothing happens while there is
// no manager, when no layer counts at old, or when next is on a layer already.
void quill::joinLayersOf(VorHierarchy& old, VorHierarchy& next) {
    const _VorLayerManager* const manager = _VorLayerManager::instance();
    const std::vector<VorLayer*> layers = manager ? layersAtPlace(*manager, old) : std::vector<VorLayer*>();
    if (layers.empty()) return;
    // Has to come before the check that follows: if the file put next on layers only afterwards,
    // it would end up with both sets.
    readFirst(&next);
    if (!manager->findLayersContainingEntity(&next).empty()) return;
    VorHierarchy* const before = placedAt(&old);
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(&next);
    // True only when every layer has the placed node as a member without the mark for its first
    // place. Take an instance on layer 5 that places a part on no layer: the part isn't among the
    // members of 5, so this is false, and a unit that takes over is marked as on 5 at its place
    // alone.
    const bool wasAtAllPlaces = std::ranges::all_of(layers, [before](VorLayer* layer) {
        return impl(*layer).members().contains(before) && !impl(*layer).isOfPlace(before);
    });
    for (VorLayer* each : layers) {
        _VorLayer& layer = impl(*each);
        layer.append(&next, *_VorSubjectEntity::fromEntity(&next));
        if (!unit) continue; // a place itself
        if (!wasAtAllPlaces || unit->firstPlaced()) layer.setOfPlace(&next);
        // isAtPlace also says yes to a mark made by setOfPlace, so either kind of mark on old
        // carries over.
        if (layer.isAtPlace(&old)) layer.setAtPlace(&next);
    }
}

void _VorLayer::notify(VorEntity* subject, int event) {
    if (event == destroyed) drop(subject);
}

int VorLayer::getId(int& nId) const {
    Call call(this, className, "getId");
    if (call) call.out("nId", nId);
    nId = impl(*this).id();
    return call.status(1);
}

int VorLayer::numMembers() const {
    Call call(this, className, "numMembers");
    return call.result(impl(*this).size());
}

VorEntity* VorLayer::member(int nIndex) const {
    Call call(this, className, "member");
    if (call) call.in("nIndex", nIndex);
    return call.result(entityAt(impl(*this)._members, nIndex));
}

int VorLayer::add(VorEntity* pEntity) {
    Call call(this, className, "add");
    if (call) call.in("pEntity", pEntity);
    _VorLayer& layer = impl(*this);
    // Reading later would let the file add the node after the test for duplicates, or bring back
    // the mark that the next line clears.
    readFirst(pEntity);
    layer.setOfNode(pEntity); // a host means all places, also when a file has put the first one there
    // The test for null must stay first in this chain, as the later ones follow the pointer.
    const char* why = nullptr;
    if (!pEntity)
        why = "NULL input entity provided.  Ignoring...\n";
    else if (layer._members.contains(pEntity))
        why = "Entity already exists in the layer.\n";
    else if (isOnOneLayerOnly(*pEntity) &&
             !_VorLayerManager::instance()->findLayersContainingEntity(pEntity).empty())
        why = "Unable to add PMI, RefGeom or VorWire to more than one layer.\n";
    // A node that is a member already gets 0, yet its mark for the first place is gone by now, so
    // even a refused call can widen the membership to all places.
    if (why) {
        post(VorInfo::VorDEBUG, "VorLayer::add()\n", why);
        return call.status(0);
    }
    // What can't tell when it goes, as a copied handle, would leave its pointer behind.
    _VorSubjectEntity* subject = _VorSubjectEntity::fromEntity(pEntity);
    // Refused without a message: an entity without a subject, and one that is neither a node nor
    // of the kinds that go on one layer only.
    if (!subject || (!pEntity->isOfSubType(VorHIERARCHY) && !isOnOneLayerOnly(*pEntity)))
        return call.status(0);
    layer.append(pEntity, *subject);
    if (pEntity->isOfSubType(VorHIERARCHY) && // a place with layers of its own goes by these alone
        _VorLayerManager::instance()->hasLayersOfPlace(static_cast<VorHierarchy&>(*pEntity)))
        layer.setAtPlace(pEntity);
    return call.status(1);
}

int VorLayer::remove(int nStartAt, int nNumItems) {
    Call call(this, className, "remove");
    if (call) call.in("nStartAt", nStartAt), call.in("nNumItems", nNumItems);
    _VorLayer& layer = impl(*this);
    if (nStartAt < 0 || nStartAt >= layer.size()) {
        post(VorInfo::VorDEBUG, "VorLayer::remove(", nStartAt, ", ", nNumItems, ")\n",
             "Invalid index specified.\n");
        return call.status(0);
    }
    const int rest = layer.size() - nStartAt;
    // A count below 1 means everything from nStartAt on. The loop runs from the back so that the
    // positions still to be dropped don't shift: with 5 members, start 3 and count 4, rest is 2
    // and the members at 4 and then 3 go.
    for (int count = nNumItems < 1 ? rest : std::min(nNumItems, rest); --count >= 0;)
        layer.drop(layer._members[std::size_t(nStartAt + count)]);
    return call.status(1);
}

int VorLayer::remove(VorEntity* pEntity) {
    Call call(this, className, "remove");
    if (call) call.in("pEntity", pEntity);
    // A miss may only mean that the node's file has not been read, so the test is made again after
    // reading. A known member needs no reading.
    if (!impl(*this)._members.contains(pEntity)) readFirst(pEntity);
    if (impl(*this)._members.contains(pEntity)) {
        impl(*this).drop(pEntity);
        return call.status(1);
    }
    post(VorInfo::VorDEBUG, "VorLayer::remove(VorEntity*)\n", "Failed to find entity for removal.\n");
    return call.status(0);
}

int VorLayer::find(VorEntity* pEntity, int& nIndex, int startAt) const {
    Call call(this, className, "find");
    if (call) call.in("pEntity", pEntity), call.out("nIndex", nIndex), call.in("startAt", startAt);
    // Set ahead of the null test, so a caller that ignores the status doesn't go on with an old
    // index.
    nIndex = -1;
    if (!pEntity) {
        post(VorInfo::VorWARN, "VorLayer::find(VorEntity*, int&, int)", "NULL input entity.\n");
        return call.status(0);
    }
    nIndex = impl(*this)._members.find(pEntity, startAt);
    return call.status(nIndex >= 0);
}

// False for an empty list, so an entity on no layer is never matched by a filter here.
bool _VorLayerFilter::holdsAnyOf(const std::vector<VorLayer*>& layers) const {
    return std::ranges::any_of(layers, [this](const VorLayer* layer) { return holds(layer); });
}

void _VorLayerFilter::drop(std::size_t first, std::size_t count) {
    while (count-- > 0) {
        // Takes from the same position each time, as the rest moves up: drop(1, 2) on A, B, C, D
        // takes B and then C. The range isn't checked here, so callers must cut the count to what
        // is there.
        VorLayer* const layer = _layers.take(first);
        auto& filters = impl(*layer).filters;
        removeAt(filters, filters.find(this), 1);
    }
}

bool _VorLayerFilter::isNodeDefault() const {
    // Asked of the manager each time, so making another filter the default ends this one's role
    // without touching it.
    return _VorLayerManager::instance()->defaultFilterOf(_node) == this;
}

VorHierarchy* VorLayerFilter::node() const {
    Call call(this, className, "node");
    return call.result(impl(*this)._node);
}

VorString VorLayerFilter::name() const {
    Call call(this, className, "name");
    return call.result(toVorString(impl(*this).nameText()));
}

int VorLayerFilter::isDefault() const {
    Call call(this, className, "isDefault");
    return call.result(int(impl(*this).isNodeDefault()));
}

int VorLayerFilter::numLayers() const {
    Call call(this, className, "numLayers");
    return call.result(int(impl(*this).layers().size()));
}

VorLayer* VorLayerFilter::layer(int nIndex) const {
    Call call(this, className, "layer");
    if (call) call.in("nIndex", nIndex);
    return call.result(entityAt(impl(*this).layers(), nIndex));
}

int VorLayerFilter::add(VorLayer* pLayer) {
    Call call(this, className, "add");
    if (call) call.in("pLayer", pLayer);
    _VorLayerFilter& filter = impl(*this);
    // Decides whether the host's pointer may be followed at all. A null one and one to a layer
    // that is gone both end in the refusal below, before impl(*pLayer) is reached.
    const VorLayer* const known = _VorLayerManager::instance()->known(pLayer);
    if (!known || filter.holds(pLayer)) {
        post(VorInfo::VorWARN, "VorLayerFilter::add()\n",
             known ? "layer already exists in the layer filter.\n"
                   : "NULL input layer provided.  Ignoring...\n");
        return call.status(0);
    }
    filter._layers.push_back(pLayer);
    impl(*pLayer).filters.push_back(this);
    return call.status(1);
}

int VorLayerFilter::setDefault(int nDefault) {
    Call call(this, className, "setDefault");
    if (call) call.in("nDefault", nDefault);
    // The subscript makes an empty record for a node that has none yet, and the reference lets the
    // assignments below reach the manager's own record.
    auto& ofNode = _VorLayerManager::instance()->_filtersOfNode[impl(*this)._node];
    if (nDefault && ofNode.byDefault)
        post(VorInfo::VorWARN, "VorLayerFilter::setDefault(int )\n",
             "a default layer filter already exists for this node, \n", "replacing the existing default.\n");
    // Switching off a filter that isn't the default changes nothing, so it can't clear the default
    // that another filter holds.
    if (nDefault)
        ofNode.byDefault = this;
    else if (impl(*this).isNodeDefault())
        ofNode.byDefault = nullptr;
    return call.status(1);
}

int VorLayerFilter::remove(int nIndex, int nNumLayers) {
    Call call(this, className, "remove");
    if (call) call.in("nIndex", nIndex), call.in("nNumLayers", nNumLayers);
    // An index outside the list removes nothing and still gives 1.
    if (const auto& layers = impl(*this)._layers; hasIndex(layers, nIndex)) {
        const int rest = countOf(layers) - nIndex;
        // A negative count means up to the end, but 0 removes nothing, unlike in VorLayer::remove,
        // where 0 also means the rest. With 4 layers, index 2 and count 5, rest is 2 and the call
        // is drop(2, 2).
        impl(*this).drop(std::size_t(nIndex),
                         std::size_t(nNumLayers < 0 || nNumLayers > rest ? rest : nNumLayers));
    }
    return call.status(1);
}

int VorLayerFilter::remove(VorLayer* pLayer) {
    Call call(this, className, "remove");
    if (call) call.in("pLayer", pLayer);
    if (const int index = impl(*this)._layers.find(pLayer); index >= 0) {
        impl(*this).drop(std::size_t(index), 1);
        return call.status(1);
    }
    post(VorInfo::VorWARN, "VorLayerFilter::remove(VorLayer*)\n", "Failed in removing input layer \n",
         "from the internal list of entities.\n");
    return call.status(0);
}

int VorLayerFilter::find(int layerId, VorLayer*& pLayer) const {
    Call call(this, className, "find");
    if (call) call.in("layerId", layerId), call.out("pLayer", pLayer);
    pLayer = nullptr;
    if (layerId < 0) {
        post(VorInfo::VorWARN, "VorLayerFilter::find( int, VorLayer*& )", lineEnd,
             "Invalid Layer Id. Layer Ids must be > -1", lineEnd);
        return call.status(0);
    }
    // Not finding the layer is no failure: the status is 1 and pLayer stays null, whether the
    // number is unknown or the filter lacks that layer. A null from layerNumbered is never held,
    // because add refuses null.
    if (VorLayer* layer = _VorLayerManager::instance()->layerNumbered(layerId); impl(*this).holds(layer))
        pLayer = layer;
    return call.status(1);
}

int VorLayerFilter::find(VorLayer* pLayer, int& nIndex, int startAt) const {
    Call call(this, className, "find");
    if (call) call.in("pLayer", pLayer), call.out("nIndex", nIndex), call.in("startAt", startAt);
    return call.status(findFrom(impl(*this).layers(), pLayer, nIndex, startAt,
                                "VorLayerFilter::find(Vorlayer*, int&, int)", "NULL input Layer.\n"));
}
