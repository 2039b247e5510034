/*
 * Keeps a part's shapes in lists by level of detail and gives hosts the operations to add, count,
 * get and delete them. Tessellated shapes and primitives share one set of helpers; a Family tells
 * them which list to use and which names to put into calls and messages. Host operations first
 * load shapes that are still unread, and those that change something call beforeChange before
 * that. The append operations, addTempShape and putFirst work directly on the lists in memory.
 * Additions of single shapes end in addTo, which alone decides what a list accepts.
 */
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>
#include <quill/shapes/VorPrim.h>
#include <quill/shapes/VorShape.h>

#include <algorithm>

using quill::Call;
using quill::post;

// Shapes by level of detail: tessellated ones, primitives, and those that only an export sees. They are kept
// alike and refused alike; only the texts name what was meant.

namespace {

using Levels = _VorPart::Levels;
using TypeList = std::initializer_list<VorEntity::TypeID>;

constexpr TypeList shapeTypes = {VorEntity::VorLINESTRIPSET, VorEntity::VorPOINTSET, VorEntity::VorPOLYGONSET,
                                 VorEntity::VorNULLSHAPE, VorEntity::VorTRISTRIPSET};
constexpr TypeList primTypes = {VorEntity::VorBOXSET, VorEntity::VorCYLINDERSET, VorEntity::VorPYRAMIDSET,
                                VorEntity::VorSPHERESET, VorEntity::VorTRIPRISMSET};

int refuse(const char* owner, const char* method, const char* a, const char* b = "", const char* c = "") {
    post(VorInfo::VorWARN, owner, method, "()\n", a, b, c);
    return 0;
}

// Checks everything before it touches the list, so a refusal with 0 leaves it unchanged. The type
// has to be one of those accepted, which is what lets getShape cast without asking again. A
// negative level must be refused before the cast to size_t, which would turn it into a huge
// number. Adding at level 3 of an empty list makes four levels, of which 0 to 2 are empty.
int addTo(Levels& levels, VorEntity* shape, TypeList accepted, int lod, const char* owner, const char* method,
          const char* what) {
    if (!shape) return refuse(owner, method, "NULL ", what, " specified.\n");
    if (std::find(accepted.begin(), accepted.end(), shape->typeID()) == accepted.end())
        return refuse(owner, method, "non-", what, " entity specified.\n");
    if (lod < 0) {
        quill::warnOfIndex(lod, int(levels.size()));
        return refuse(owner, method, "NULL ", what, " LOD list found.\n");
    }
    if (lod > _VorPart::highestLevel) return refuse(owner, method, "Invalid LOD specified.\n");
    if (std::size_t(lod) >= levels.size()) levels.resize(std::size_t(lod) + 1);
    levels[lod].push_back(shape);
    return 1;
}

// What hosts see: the same operations on tessellated shapes and on primitives.
struct Family {
    Levels& (_VorPart::*levels)();
    const char* what;
    // numShape serves only the message for a negative level; the call itself is entered under
    // numShapes.
    const char *numLODs, *numShapes, *numShape, *get, *remove;
};
constexpr Family polyShapes{&_VorPart::polyShapes, "VorShape",     "numPolyLODs",    "numPolyShapes",
                            "numPolyShape",        "getPolyShape", "deletePolyShape"};
constexpr Family primShapes{&_VorPart::primShapes, "VorPrim",      "numPrimLODs",    "numPrimShapes",
                            "numPrimShape",        "getPrimShape", "deletePrimShape"};

// The reference is to the part's own list, so changes made through it stay. Loading comes first,
// so that levels and indices count the shapes from the file as well.
Levels& loaded(VorPart& part, const Family& family) {
    VorLateLoad::load(&part, VorLateLoad::SHAPES);
    return (_VorPart::cast(&part)->*family.levels)();
}

int countLODs(VorPart& part, const Family& family) {
    Call call(&part, VorPart::className, family.numLODs);
    return call.result(int(loaded(part, family).size()));
}

// Answers -1 for a level that doesn't exist, so that 0 can only mean an empty one.
int countShapes(VorPart& part, const Family& family, int lod) {
    Call call(&part, VorPart::className, family.numShapes);
    if (call) call.in("lodIndex", lod);
    const Levels& levels = loaded(part, family);
    if (lod >= 0 && lod < int(levels.size())) return call.result(int(levels[lod].size()));
    if (lod < 0)
        refuse("VorPart::", family.numShape, "NULL ", family.what,
               " LOD list found.  Unable to perform calculation.\n");
    else
        refuse("VorPart::", family.numShapes, "Invalid LOD specified.\n");
    return call.result(-1);
}

// The sizes are compared as int, because -1 compared with an unsigned size would count as the
// largest number. With two levels, 2 is refused as invalid, and -1 gets the text about a missing
// list. The index is looked at only once the level is known to exist.
bool has(const Levels& levels, int lod, int index, const char* method, const char* what) {
    if (lod >= int(levels.size())) return refuse("_VorPart::", method, "Invalid LOD specified.\n");
    if (lod < 0) return refuse("VorPart::", method, "NULL ", what, " LOD list found.\n");
    if (index >= 0 && index < int(levels[lod].size())) return true;
    return refuse("_VorPart::", method, "Invalid index specified.\n");
}

// On a bad level or index the caller's pointer is set to null and the status is 0. Otherwise it is
// a plain pointer to a shape that the part goes on holding.
template <class T>
int getShape(VorPart& part, const Family& family, const char* name, T*& shape, int lod, int index) {
    Call call(&part, VorPart::className, family.get);
    if (call) {
        call.out(name, shape);
        call.in("lodIndex", lod);
        call.in("index", index);
    }
    const Levels& levels = loaded(part, family);
    shape = has(levels, lod, index, family.get, family.what) ? static_cast<T*>(levels[lod][index].get())
                                                             : nullptr;
    return call.status(shape != nullptr);
}

int removeShape(VorPart& part, const Family& family, int lod, const char* indexName, int index) {
    Call call(&part, VorPart::className, family.remove);
    if (call) {
        call.in("lodIndex", lod);
        call.in(indexName, index);
    }
    VorLateLoad::beforeChange(&part);
    // Must come before the shape is taken out, or a brep read later would miss the looks that it
    // has there.
    VorLateLoad::load(&part, VorLateLoad::XT_BREP); // it finds looks of its faces on the shapes
    Levels& levels = loaded(part, family);
    if (!has(levels, lod, index, family.remove, family.what)) return call.status(0);
    // The level stays even if this was its last shape, so the numbers of the other levels don't
    // change.
    levels[lod].take(std::size_t(index));
    return call.status(1);
}

} // namespace

int VorPart::addPolyShape(VorShape* theShape, int lodIndex) {
    Call call(this, className, "addPolyShape");
    if (call) {
        call.in("theShape", theShape);
        call.in("lodIndex", lodIndex);
    }
    // Comes before the list is loaded and changed, and is called even if addTo then refuses the
    // shape.
    VorLateLoad::beforeChange(this);
    return call.status(addTo(loaded(*this, polyShapes), theShape, shapeTypes, lodIndex,
                             "VorPart::", "addPolyShape", "VorShape"));
}

int VorPart::addPrimShape(VorPrim* thePrim, int lodIndex) {
    Call call(this, className, "addPrimShape");
    if (call) {
        call.in("thePrim", thePrim);
        call.in("lodIndex", lodIndex);
    }
    VorLateLoad::beforeChange(this);
    return call.status(addTo(loaded(*this, primShapes), thePrim, primTypes, lodIndex,
                             "_VorPart::", "addPrimShape", "VorPrim"));
}

int VorPart::numPolyLODs() { return countLODs(*this, polyShapes); }
int VorPart::numPrimLODs() { return countLODs(*this, primShapes); }
int VorPart::numPolyShapes(int lodIndex) { return countShapes(*this, polyShapes, lodIndex); }
int VorPart::numPrimShapes(int lodIndex) { return countShapes(*this, primShapes, lodIndex); }
int VorPart::getPolyShape(VorShape*& shape, int lodIndex, int index) {
    return getShape(*this, polyShapes, "shape", shape, lodIndex, index);
}
int VorPart::getPrimShape(VorPrim*& prim, int lodIndex, int index) {
    return getShape(*this, primShapes, "prim", prim, lodIndex, index);
}
int VorPart::deletePolyShape(int lodIndex, int Index) {
    return removeShape(*this, polyShapes, lodIndex, "Index", Index);
}
int VorPart::deletePrimShape(int lodIndex, int index) {
    return removeShape(*this, primShapes, lodIndex, "index", index);
}

// For shapes that are put in without a Call, beforeChange or loading. A refused shape is dropped
// with the same message as in addPolyShape, but the caller gets no answer.
void _VorPart::appendPolyShape(VorShape* shape, int lod) {
    addTo(_polyShapes, shape, shapeTypes, lod, "VorPart::", "addPolyShape", "VorShape");
}

void _VorPart::appendPrimShape(VorPrim* prim, int lod) {
    addTo(_primShapes, prim, primTypes, lod, "_VorPart::", "addPrimShape", "VorPrim");
}

int _VorPart::addTempShape(VorShape* shape, int lodIndex) {
    return addTo(_tempShapes, shape, shapeTypes, lodIndex, "_VorPart::", "addTempShape", "VorShape");
}

// Within a level the given shapes come before the temporary ones already there. If A is given for
// level 0 while B and C wait at levels 0 and 1, the result is A, B at level 0 and C at level 1.
// The resize makes sure that each waiting level has a place to go to.
void _VorPart::putFirst(Levels shapes) {
    shapes.resize(std::max(shapes.size(), _tempShapes.size()));
    for (std::size_t level = 0; level < _tempShapes.size(); ++level)
        for (const VorEntityPtr<VorEntity>& shape : _tempShapes[level]) shapes[level].push_back(shape);
    _tempShapes = std::move(shapes);
}

// All three flags together remove every kind, also polygon sets and null shapes, which no single
// flag covers. Levels that become empty stay as long as another still has a shape: if strips go
// from level 0 and points remain at level 1, the points keep that number. Only when nothing is
// left is the list itself emptied. Shapes not yet loaded are not considered.
int _VorPart::deletePolyShapesOfKinds(bool triStripSets, bool lineStripSets, bool pointSets) {
    const bool all = triStripSets && lineStripSets && pointSets;
    bool empty = true;
    for (Level& level : _polyShapes) {
        // Counts down, so that taking a shape out doesn't move those still to be visited. An empty
        // level is passed over without the unsigned index being used.
        for (std::size_t i = level.size(); i-- > 0;)
            if (const TypeID type = level[i]->typeID(); all || (triStripSets && type == VorTRISTRIPSET) ||
                                                        (lineStripSets && type == VorLINESTRIPSET) ||
                                                        (pointSets && type == VorPOINTSET))
                level.take(i);
        empty &= level.empty();
    }
    if (empty) _polyShapes.clear();
    return 1;
}
