/*
 * Implements the ids and their link to shapes. An id finds its shapes through a tessellation
 * group, through a single source shape or through a list that is made on first demand. For an id
 * without an element the list takes over from the source shape, and it is what the public calls
 * add to and remove from. Both of those calls tell the manager's id table before they touch the
 * list, so that its index by shape stays right.
 */
#include <quill/cae/model/_VorCaeId.h>

#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/HandOut.h>
#include <quill/journal/Give.h>
#include <quill/shapes/VorTriStripSet.h>

#include <algorithm>

using namespace quill;

namespace {

const _VorCaeId& own(const VorCaeId* id) { return *static_cast<const _VorCaeId*>(id); }

// The caller's variable is set even when the status is 0, and then holds noCaeNumber.
int giveNumber(Call&& call, int& id, int number) {
    if (call) call.out("id", id);
    id = number;
    return call.status(number != noCaeNumber);
}

} // namespace

bool quill::takesCaeIds(const VorEntity& shape) {
    const VorEntity::TypeID type = shape.typeID();
    return type == VorEntity::VorTRISTRIPSET || type == VorEntity::VorPOINTSET ||
           type == VorEntity::VorLINESTRIPSET;
}

// The three floats are copied, so the caller's array need not outlive the call. Without one,
// FLT_MAX on all axes stands for no location.
_VorCaeId::_VorCaeId(CaeKey key, const float* at, CaeSource source)
    : key(key), location(at ? Location{at[0], at[1], at[2]} : Location{FLT_MAX, FLT_MAX, FLT_MAX}),
      _source(std::move(source)) {}

Jt::Few<const VorShape*> _VorCaeId::allShapes() const {
    Jt::Few<const VorShape*> all;
    if (VorTriStripSet* set = nullptr; _source.group && _source.group->getTriStripSet(set))
        all.push_back(set);
    else if (_source.shape)
        all.push_back(_source.shape);
    else
        for (VorEntity* entity : *_shapes)
            if (const auto* shape = dynamic_cast<const VorShape*>(entity)) all.push_back(shape);
    return all;
}

// The strips of the group follow the source's own prims: prims 1 and 2 with strips 4 and 6 give 1,
// 2, 4, 6. The loop ends at the first index that getSetNum refuses.
Jt::Few<unsigned> _VorCaeId::elementPrims() const {
    Jt::Few<unsigned> prims = _source.prims;
    if (_source.group)
        for (int i = 0, strip = 0; _source.group->getSetNum(i, strip); ++i) prims.push_back(unsigned(strip));
    return prims;
}

_VorEntityList& _VorCaeId::shapeList() const {
    if (_shapes) return *_shapes;
    _shapes = new CaeShapes;
    // The source shape moves into the list and is reset, because allShapes looks at the source
    // first and would otherwise miss shapes added later. An id with an element keeps its source,
    // and its list starts empty.
    if (!key.hasElement()) {
        _shapes->_VorEntityList::append(_source.shape);
        _source.shape.reset();
    }
    return *_shapes;
}

int VorCaeId::nodeId(int& id) const {
    return giveNumber(Call(this, className, "nodeId"), id, own(this).key.node);
}

int VorCaeId::elementId(int& id) const {
    return giveNumber(Call(this, className, "elementId"), id, own(this).key.element);
}

VorCaeId::VorCaeIdType VorCaeId::type() const {
    const CaeKey key = own(this).key;
    // A bool times a constant is the constant or 0, so a key with both numbers gives the sum of
    // the two.
    return Call(this, className, "type")
        .result(VorCaeIdType(key.hasNode() * VorCAE_TYPE_NODAL + key.hasElement() * VorCAE_TYPE_ELEMENTAL));
}

int VorCaeId::nodeLocation(float*& nodeLocation) const {
    static constexpr int size = 3;
    Call call(this, className, "nodeLocation");
    if (call) call.outArray("nodeLocation", &size, &nodeLocation);
    nodeLocation = own(this).hasNodeLocation() ? handOut(own(this).location.data(), size) : nullptr;
    return call.status(nodeLocation != nullptr);
}

int VorCaeId::addShape(VorShape* shape) {
    Call call(this, className, "addShape");
    if (call) call.in("shape", shape);
    const auto refuse = [&](const auto&... why) {
        post(VorInfo::VorWARN, "VorCaeId::addShape( VorShape* )\n", why...);
        return call.status(0);
    };
    if (own(this).key.hasElement())
        return refuse("Shapes can be added to nodal VorCaeIds only.  Aborting...\n");
    if (!shape) return refuse("NULL input VorShape*.  Aborting...\n");
    if (!takesCaeIds(*shape))
        return refuse("Invalid class: ", shape->typeIDName(), " of input VorShape*.  Aborting...\n");
    _VorEntityList& list = own(this).shapeList();
    if (int index = 0; list.find(shape, index, 0))
        return refuse("Input 'Shape' has already been added.  Aborting...\n");
    // This has to come before the append. The index first catches up with new ids and then enters
    // this one, so an id that already had the shape could get in twice.
    _VorCaeManager::instance()->ids.noteShape(static_cast<_VorCaeId&>(*this), shape);
    return call.status(list._VorEntityList::append(shape));
}

int VorCaeId::remove(VorShape* shape) {
    Call call(this, className, "remove");
    if (call) call.in("shape", shape);
    if (own(this).key.hasElement()) {
        post(VorInfo::VorWARN, typeIDName(), "::remove()\n",
             "Shapes can be removed from nodal VorCaeIds only.  Aborting...\n");
        return call.status(0);
    }
    _VorEntityList& list = own(this).shapeList();
    // The index is dropped as a whole, even if the shape then turns out not to be listed. The next
    // search builds it again.
    _VorCaeManager::instance()->ids.forgetIndex();
    int index = 0;
    return call.status(list.find(shape, index, 0) && list.remove(index, 1));
}

int VorCaeId::shapes(VorEntityList*& shapes) const {
    Call call(this, className, "shapes");
    // Even this const call may make the list and move the source shape into it.
    return give(std::move(call), "shapes", shapes, &own(this).shapeList());
}
