/*
 * Keeps primitives in a core shape and, beside it, a table with the class, face count and material
 * index of each, where the position in the table is the handle. Adding goes through store, which
 * converts the definitions, records them and then hands them to the shape, so that a call adds all
 * its items or none. Reading a primitive back builds a new definition from the shape, while counts
 * and lists of handles come from the table alone. Materials sit in a second table, one entry per
 * object. Adding primitives needs a shape, from the constructor or from init.
 */
#include <quill/advprim/_VorAdvPrimSet.h>

#include <quill/advprim/_VorAdvPrimDef.h>
#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/entities/TypeRegistry.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <memory>

using namespace quill;

namespace {

// Fills the places of an array that have no primitive. 0 won't do for that, since it is a real
// handle.
constexpr VorAdvPrimHandle noHandle = 0xFFFFFFFF;
constexpr Call::Form asHandle{.type = "VorAdvPrimHandle"}, asHandles{.type = "VorAdvPrimHandle*"};

constexpr const char* addingHeading = "VorAdvPrimSet::addPrimitives()\n";
// Answers false in every case, so that a caller can post the warnings and leave in one return
// statement.
bool refuseToAdd(const char* why, const char* heading = addingHeading) {
    post(VorInfo::VorWARN, heading, why);
    post(VorInfo::VorWARN, addingHeading, "Unable to add primitives.  Skipping...\n");
    return false;
}

// The array ends up with the host, so its memory comes from handOut and not from new. Slots that
// nobody fills later keep noHandle.
VorAdvPrimHandle* blankHandles(std::size_t count) {
    VorAdvPrimHandle* handles = handOut<VorAdvPrimHandle>(count);
    std::fill_n(handles, count, noHandle);
    return handles;
}

// Clears the outputs before anything can fail, so that an early return leaves 0 and null. The
// array goes to the journal by the addresses of its count and its pointer, because both are filled
// in only afterwards.
void clearHandles(Call& call, int& count, VorAdvPrimHandle*& handles) {
    count = 0;
    handles = nullptr;
    if (!call) return;
    call.out("NumPrims", count);
    call.outArray("PrimHdls", &count, &handles, asHandles);
}

// Null stands for each kind of failure: an item that is no definition, a definition that can't be
// converted, and a std::exception on the way. The caller then needs a single test.
Jt::PrimitivePtr convert(const VorEntity* item) {
    try {
        const _VorAdvPrimDef* def = _VorAdvPrimDef::cast(item);
        return def ? def->toCorePrimitive() : nullptr;
    } catch (const std::exception&) {
        return nullptr;
    }
}

} // namespace

// Answers 0 when the shape can't be allocated. The set then stays without one, and store and
// getPrimitive refuse with a warning.
int _VorAdvPrimSet::init() {
    _coreShape = new (std::nothrow) Jt::AecShape;
    if (!_coreShape) post(VorInfo::VorWARN, "VorAdvPrimSet::init()\n", "Dynamic memory allocation failed.\n");
    return bool(_coreShape);
}

// Primitives

_VorAdvPrimSet::PrimContent _VorAdvPrimSet::contentOf(const Jt::AecPrimitive<double>& primitive) {
    // A primitive that matches no kind is still recorded, as VorNONE, because leaving it out would
    // shift the handles of those after it.
    const DefKind* kind = findDefKind(primitive);
    return {kind ? kind->type : VorNONE, primitive.numFaces()};
}

// Everything is converted before anything is recorded, so a bad item ends the call with nothing to
// undo. A null item is passed over and its slot stays as it was. After an exception the table
// shrinks back to its old length, because positions in it have to go on matching the handles of
// the shape.
bool _VorAdvPrimSet::store(std::span<VorEntity* const> items, VorAdvPrimHandle* handles) {
    if (!_coreShape) return refuseToAdd("VorAdvPrimSet uninitialized.  Skipping...\n");
    const std::size_t before = _primContents.size();
    try {
        std::vector<Jt::PrimitivePtr> primitives;
        for (const VorEntity* item : items)
            if (item && !primitives.emplace_back(convert(item)))
                return refuseToAdd("Unable to process primitive.  Aborted...\n");
        // The records can be taken back; what the shape has stored can't.
        for (const Jt::PrimitivePtr& primitive : primitives) _primContents.push_back(contentOf(*primitive));
        const JtVec<std::uint32_t> given = _coreShape->addPrimitives(primitives);
        // There is no entry in given for a null item, so next moves only for real ones. Items A,
        // null, B with given 5, 6 turn a blank array into 5, noHandle, 6.
        for (std::size_t i = 0, next = 0; i < items.size(); ++i)
            if (items[i]) handles[i] = given[next++];
        return true;
    } catch (const std::exception&) {
        _primContents.resize(before);
        return refuseToAdd("Unable to add primitive.  Aborted...\n");
    }
}

int VorAdvPrimSet::addPrimitive(VorAdvPrimDef* PrimDef, VorAdvPrimHandle& PrimHdl) {
    Call call(this, className, "addPrimitive");
    PrimHdl = 0;
    if (call) {
        call.in("PrimDef", PrimDef);
        call.out("PrimHdl", PrimHdl, asHandle);
    }
    const char* const heading = "VorAdvPrimSet::addPrimitive()\n";
    if (!PrimDef) {
        post(VorInfo::VorWARN, heading, "NULL PrimDef detected.  Skipping...\n");
        return call.status(0);
    }
    // Hosts pass what a creator answers, and count on the set to dispose of it.
    VorEntityPtr<VorAdvPrimDef> held = PrimDef;
    // A list of one, so that single and grouped adds share store. The definition is let go after a
    // failure too, since held is released in either case.
    VorEntity* const items[] = {PrimDef};
    const bool stored = impl(*this).store(items, &PrimHdl);
    if (!stored) post(VorInfo::VorWARN, heading, "Unable to process primitive.  Skipping...\n");
    held.reset(); // while the call is open, so that the journal doesn't take it for the host's doing
    return call.status(stored);
}

int VorAdvPrimSet::addPrimitives(VorEntityList* PrimDefs, VorAdvPrimHandle*& PrimHdls) {
    Call call(this, className, "addPrimitives");
    // The journal gets the address of this count as the length of the array, so it has to live as
    // long as the call.
    const int count = PrimDefs ? items(*PrimDefs).size() : 0;
    PrimHdls = nullptr;
    if (call) {
        call.in("PrimDefs", PrimDefs);
        call.outArray("PrimHdls", &count, &PrimHdls, asHandles);
    }
    if (!PrimDefs) return call.status(refuseToAdd("NULL primDefs detected.  Skipping...\n"));
    if (count == 0)
        return call.status(
            refuseToAdd(" Empty primDefs detected.  Skipping...\n", " VorAdvPrimSet::addPrimitives()\n"));
    const auto release = [](VorAdvPrimHandle* memory) { std::free(memory); };
    // Owns the array until store succeeds. A failure frees it and leaves PrimHdls null; a success
    // passes it to the host through release.
    std::unique_ptr<VorAdvPrimHandle, decltype(release)> handles(blankHandles(std::size_t(count)));
    if (!impl(*this).store({items(*PrimDefs).begin(), std::size_t(count)}, handles.get()))
        return call.status(0);
    PrimHdls = handles.release();
    return call.status(1);
}

int VorAdvPrimSet::numPrimitives(VorEntity::TypeID TgtPrimType) const {
    Call call(this, className, "numPrimitives");
    if (call) call.in("TgtPrimType", TgtPrimType);
    const auto& contents = impl(*this)._primContents;
    // The length of the table, so primitives recorded as VorNONE are in it too, which a count by
    // class wouldn't find.
    if (TgtPrimType == VorADVPRIMDEF) return call.result(int(contents.size()));
    if (findDefKind(TgtPrimType))
        return call.result(
            int(std::ranges::count(contents, TgtPrimType, &_VorAdvPrimSet::PrimContent::primType)));
    const char* name = typeNameOf(TgtPrimType);
    post(VorInfo::VorWARN, "VorAdvPrimSet::numPrimitives()\n",
         "Unexpected input type: ", name ? name : std::to_string(int(TgtPrimType)), "\n");
    return call.result(-1);
}

int VorAdvPrimSet::getPrimitive(VorAdvPrimHandle PrimHdl, VorEntityPtr<VorAdvPrimDef>& PrimDef) const {
    Call call(this, className, "getPrimitive");
    PrimDef.reset();
    if (call) {
        call.in("PrimHdl", PrimHdl, asHandle);
        call.out("PrimDef", PrimDef);
    }
    const char* const heading = "VorAdvPrimSet::getPrimitive()\n";
    const Jt::AecShape* shape = impl(*this)._coreShape.get();
    if (!shape) {
        post(VorInfo::VorWARN, heading, "VorAdvPrimSet uninitialized.  Skipping...\n");
    } else if (const Jt::PrimitivePtr primitive = shape->getPrimitive(PrimHdl)) {
        PrimDef = _VorAdvPrimDef::fromCorePrimitive(*primitive);
        // The conversion from the core doesn't check the data, so that happens here. A definition
        // that fails is dropped, which makes the status 0.
        if (PrimDef && !_VorAdvPrimDef::of(*PrimDef).isValidPrimData()) PrimDef.reset();
    } else {
        post(VorInfo::VorWARN, heading, "Unable to get primitive for PrimHdl (", PrimHdl,
             ").  Skipping...\n");
    }
    return call.status(PrimDef != nullptr);
}

int VorAdvPrimSet::getPrimHandles(int& NumPrims, VorAdvPrimHandle*& PrimHdls, VorEntity::TypeID Type) const {
    Call call(this, className, "getPrimHandles");
    clearHandles(call, NumPrims, PrimHdls);
    if (call) call.in("Type", Type);
    const auto& contents = impl(*this)._primContents;
    if (contents.empty()) {
        post(VorInfo::VorWARN, " VorAdvPrimSet::getPrimHandles\n", " No primitives exist.  Skipping...\n");
        return call.status(0);
    }
    // Sized for the whole set, since the number of matches isn't known yet. For a disk, a ring and
    // a disk, asked for the type of the disk, it holds 0, 2, noHandle and NumPrims is 2.
    PrimHdls = blankHandles(contents.size());
    for (VorAdvPrimHandle handle = 0; handle < contents.size(); ++handle)
        if (Type == VorNONE || contents[handle].primType == Type) PrimHdls[NumPrims++] = handle;
    return call.status(1);
}

// Materials

int VorAdvPrimSet::addAttrib(VorAdvPrimHandle PrimHdl, VorAttrib* Attr) {
    Call call(this, className, "addAttrib");
    if (call) {
        call.in("PrimHdl", PrimHdl, asHandle);
        call.in("Attr", Attr);
    }
    _VorAdvPrimSet& set = impl(*this);
    // Has to come before the static_cast to VorMaterial below, which checks nothing itself.
    if (!Attr || !Attr->isOfType(VorMATERIAL)) {
        post(VorInfo::VorWARN, "VorAdvPrimSet::addAttrib()\n", "Unsupported attribute type (",
             Attr ? Attr->typeIDName() : VorString("NULL"), ").  Skipping...\n");
        return call.status(0);
    }
    if (PrimHdl >= set._primContents.size()) {
        post(VorInfo::VorERROR, "VorAdvPrimSet::addAttrib( )", lineEnd, "prim handle = ", PrimHdl,
             " not found!", lineEnd, "Add failed.", lineEnd);
        return call.status(0);
    }
    // Found by address, so two equal materials count as two. The entry in _attribContents holds a
    // reference, which keeps the address from passing to another object.
    auto known = set._attribIndices.find(Attr);
    if (known == set._attribIndices.end()) {
        set._attribContents.emplace_back().material = static_cast<VorMaterial*>(Attr);
        known = set._attribIndices.emplace(Attr, std::uint32_t(set._attribContents.size() - 1)).first;
    }
    // Comes before the test for a repeat. When a primitive is given A, then B, then A again, the
    // last call answers 0 because A already lists the handle, yet the primitive is back to A.
    set._primContents[PrimHdl].attrib = known->second;
    std::set<VorAdvPrimHandle>& handles = set._attribContents[known->second].primHdls;
    const std::size_t before = handles.size();
    // The hint makes handles that come in rising order cheap to insert. This form of insert
    // doesn't tell whether the handle was new, so the sizes are compared.
    handles.insert(handles.end(), PrimHdl);
    if (handles.size() > before) return call.status(1);
    post(VorInfo::VorWARN, "VorAdvPrimSet::addAttrib( )", lineEnd, "prim handle = ", PrimHdl,
         " already exists for attrib!", lineEnd, "Nothing to do.", lineEnd);
    return call.status(0);
}

int VorAdvPrimSet::numAttribs() const {
    Call call(this, className, "numAttribs");
    return call.result(int(impl(*this)._attribContents.size()));
}

const _VorAdvPrimSet::AttribContent* _VorAdvPrimSet::attribAt(int index, const char* heading) const {
    // A negative index turns into a huge unsigned number, so one comparison refuses -1 as well as
    // an index past the end.
    if (std::size_t(index) < _attribContents.size()) return &_attribContents[std::size_t(index)];
    post(VorInfo::VorWARN, heading, "Specified index = << ", index, " out of range.  Skipping...\n");
    return nullptr;
}

int VorAdvPrimSet::getAttrib(int index, VorEntityPtr<VorAttrib>& Attrs) const {
    Call call(this, className, "getAttrib");
    Attrs.reset();
    if (call) {
        call.in("index", index);
        call.out("Attrs", Attrs);
    }
    const auto* content = impl(*this).attribAt(index, "VorAdvPrimSet::getAttrib()\n");
    // The stored object itself and not a copy, so what a host changes on it shows in the set.
    if (content) Attrs = content->material.get();
    return call.status(content != nullptr);
}

int VorAdvPrimSet::getAttribPrims(int index, int& NumPrims, VorAdvPrimHandle*& PrimHdls) const {
    Call call(this, className, "getAttribPrims");
    if (call) call.in("index", index);
    clearHandles(call, NumPrims, PrimHdls);
    const auto* content = impl(*this).attribAt(index, "VorAdvPrimSet::getAttribPrims()\n");
    if (!content) return call.status(0);
    PrimHdls = handOut<VorAdvPrimHandle>(content->primHdls.size());
    for (const VorAdvPrimHandle handle : content->primHdls) PrimHdls[NumPrims++] = handle;
    return call.status(1);
}
