/*
 * Stores and hands out the shapes of a part in numbered levels of detail, each level a list of its
 * own. The public VorPart methods record the call, ask VorLateLoad for the shapes and only then
 * turn to _polyShapes or _primShapes. Checks and warnings sit in addTo, countOn, has and
 * removeFrom, which serve both lists. The _VorPart methods at the end don't ask for a late load
 * and work on the lists as they stand.
 */
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/hierarchy/_VorPart.h>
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
using Types = std::initializer_list<VorEntity::TypeID>;

// The kinds that addPolyShape and addTempShape accept. The comparison is by exact typeID, so a
// derived kind would need an entry of its own.
constexpr Types shapeTypes = {VorEntity::VorLINESTRIPSET, VorEntity::VorPOINTSET, VorEntity::VorPOLYGONSET,
                              VorEntity::VorNULLSHAPE, VorEntity::VorTRISTRIPSET};
constexpr Types primTypes = {VorEntity::VorBOXSET, VorEntity::VorCYLINDERSET, VorEntity::VorPYRAMIDSET,
                             VorEntity::VorSPHERESET, VorEntity::VorTRIPRISMSET};

// Answers 0 after posting, so that a caller can warn and return in one statement.
int refuse(const char* owner, const char* method, const char* a, const char* b = "", const char* c = "") {
    post(VorInfo::VorWARN, owner, method, "()\n", a, b, c);
    return 0;
}

int addTo(Levels& levels, VorEntity* shape, Types accepted, int lod, const char* owner, const char* method,
          const char* what) {
    // Null has to be caught before typeID is asked. All three tests come before the list grows, so
    // a refused shape leaves the levels untouched.
    if (!shape) return refuse(owner, method, "NULL ", what, " specified.\n");
    if (std::find(accepted.begin(), accepted.end(), shape->typeID()) == accepted.end())
        return refuse(owner, method, "non-", what, " entity specified.\n");
    if (lod < 0) return refuse(owner, method, "NULL ", what, " LOD list found.\n");
    // Levels in between are made as well: with one level present and lod 3, the list grows to
    // four, of which 1 and 2 stay empty and 3 gets the shape. The conversion can't wrap, since
    // negative levels were turned away above.
    if (std::size_t(lod) >= levels.size()) levels.resize(std::size_t(lod) + 1);
    levels[lod].emplace_back(shape);
    return 1;
}

// Answers -1 and not the 0 of refuse, so that a missing level can be told from an empty one. The
// warning names methods when the level is too high and method when it is negative.
int countOn(const Levels& levels, int lod, const char* methods, const char* method, const char* what) {
    if (lod >= 0 && lod < int(levels.size())) return int(levels[lod].size());
    if (lod < 0)
        refuse("VorPart::", method, "NULL ", what, " LOD list found.  Unable to perform calculation.\n");
    else
        refuse("VorPart::", methods, "Invalid LOD specified.\n");
    return -1;
}

// Whether there is such a shape.
bool has(const Levels& levels, int lod, int index, const char* method, const char* what) {
    // The size is cast to int to keep the comparison signed. Against the unsigned size, a level of
    // -1 would turn into a huge number and get this message instead of the next one.
    if (lod >= int(levels.size())) return refuse("_VorPart::", method, "Invalid LOD specified.\n");
    if (lod < 0) return refuse("VorPart::", method, "NULL ", what, " LOD list found.\n");
    // Only here may levels[lod] be read, as both bounds of lod have been tested. An empty level
    // fails for every index, 0 included.
    if (index < 0 || index >= int(levels[lod].size()))
        return refuse("_VorPart::", method, "Invalid index specified.\n");
    return true;
}

int removeFrom(Levels& levels, int lod, int index, const char* method, const char* what) {
    if (!has(levels, lod, index, method, what)) return 0;
    // Shapes behind the erased one move down: after index 0 of three is deleted, the former 1 and
    // 2 are 0 and 1, so a loop that deletes by index works best from the end. The level stays even
    // when it gets empty, which keeps the numbers of the other levels.
    levels[lod].erase(levels[lod].begin() + index);
    return 1;
}

} // namespace

int VorPart::addPolyShape(VorShape* theShape, int lodIndex) {
    Call call(this, className, "addPolyShape");
    if (call) {
        call.in("theShape", theShape);
        call.in("lodIndex", lodIndex);
    }
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    return call.status(
        addTo(part()._polyShapes, theShape, shapeTypes, lodIndex, "VorPart::", "addPolyShape", "VorShape"));
}

int VorPart::numPolyLODs() {
    Call call(this, className, "numPolyLODs");
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    // Empty levels count too: one shape added to level 2 of a part without shapes makes this 3.
    return call.result(int(part()._polyShapes.size()));
}

int VorPart::numPolyShapes(int lodIndex) {
    Call call(this, className, "numPolyShapes");
    if (call) call.in("lodIndex", lodIndex);
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    return call.result(countOn(part()._polyShapes, lodIndex, "numPolyShapes", "numPolyShape", "VorShape"));
}

int VorPart::getPolyShape(VorShape*& shape, int lodIndex, int index) {
    Call call(this, className, "getPolyShape");
    if (call) {
        call.out("shape", shape);
        call.in("lodIndex", lodIndex);
        call.in("index", index);
    }
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    const Levels& levels = part()._polyShapes;
    // The list holds plain VorEntity pointers; the cast back relies on addPolyShape letting in
    // VorShape objects only. When has refuses, the caller's pointer becomes null.
    shape = has(levels, lodIndex, index, "getPolyShape", "VorShape")
                ? static_cast<VorShape*>(levels[lodIndex][index].get())
                : nullptr;
    return call.status(shape != nullptr);
}

int VorPart::deletePolyShape(int lodIndex, int Index) {
    Call call(this, className, "deletePolyShape");
    if (call) {
        call.in("lodIndex", lodIndex);
        call.in("Index", Index);
    }
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    return call.status(removeFrom(part()._polyShapes, lodIndex, Index, "deletePolyShape", "VorShape"));
}

int VorPart::addPrimShape(VorPrim* thePrim, int lodIndex) {
    Call call(this, className, "addPrimShape");
    if (call) {
        call.in("thePrim", thePrim);
        call.in("lodIndex", lodIndex);
    }
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    // Levels of primitives are numbered apart from those of tessellated shapes, so a level may
    // exist in one list and not in the other.
    return call.status(
        addTo(part()._primShapes, thePrim, primTypes, lodIndex, "_VorPart::", "addPrimShape", "VorPrim"));
}

int VorPart::numPrimLODs() {
    Call call(this, className, "numPrimLODs");
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    return call.result(int(part()._primShapes.size()));
}

int VorPart::numPrimShapes(int lodIndex) {
    Call call(this, className, "numPrimShapes");
    if (call) call.in("lodIndex", lodIndex);
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    return call.result(countOn(part()._primShapes, lodIndex, "numPrimShapes", "numPrimShape", "VorPrim"));
}

int VorPart::getPrimShape(VorPrim*& prim, int lodIndex, int index) {
    Call call(this, className, "getPrimShape");
    if (call) {
        call.out("prim", prim);
        call.in("lodIndex", lodIndex);
        call.in("index", index);
    }
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    const Levels& levels = part()._primShapes;
    prim = has(levels, lodIndex, index, "getPrimShape", "VorPrim")
               ? static_cast<VorPrim*>(levels[lodIndex][index].get())
               : nullptr;
    return call.status(prim != nullptr);
}

int VorPart::deletePrimShape(int lodIndex, int index) {
    Call call(this, className, "deletePrimShape");
    if (call) {
        call.in("lodIndex", lodIndex);
        call.in("index", index);
    }
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    return call.status(removeFrom(part()._primShapes, lodIndex, index, "deletePrimShape", "VorPrim"));
}

// Takes the same kinds as addPolyShape but a separate list, so numPolyShapes and getPolyShape
// don't see these shapes.
int _VorPart::addTempShape(VorShape* shape, int lodIndex) {
    return addTo(_tempShapes, shape, shapeTypes, lodIndex, "_VorPart::", "addTempShape", "VorShape");
}

int _VorPart::deletePolyShapesOfKinds(bool triStripSets, bool lineStripSets, bool pointSets) {
    // The three flags together mean everything: polygon sets and null shapes, which no single flag
    // selects, go as well.
    const bool all = triStripSets && lineStripSets && pointSets;
    bool empty = true;
    for (Level& level : _polyShapes) {
        std::erase_if(level, [&](const VorEntityPtr<VorEntity>& shape) {
            const TypeID type = shape->typeID();
            return all || (triStripSets && type == VorTRISTRIPSET) ||
                   (lineStripSets && type == VorLINESTRIPSET) || (pointSets && type == VorPOINTSET);
        });
        empty &= level.empty();
    }
    // Emptied levels keep their place while another level still has a shape. With strips in level
    // 0 and points in level 1, deleting the strips leaves two levels, the first one empty;
    // deleting both kinds leaves no level at all.
    if (empty) _polyShapes.clear();
    return 1;
}

int _VorPart::deleteAllPrimShapes() {
    // The levels go together with their shapes, whereas deletePrimShape leaves an empty level
    // standing.
    _primShapes.clear();
    return 1;
}
