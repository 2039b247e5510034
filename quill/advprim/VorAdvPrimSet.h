#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/VorGeometry.h>

class VorAdvPrimDef;
class VorAttrib;
class VorEntityList;

using VorAdvPrimHandle = unsigned int;

/// Any number of primitives with their materials; a part holds one with VorPart::setAdvPrim.
///
/// The set stores what a definition says when it is added, and keeps nothing of the definition itself. Each
/// primitive gets a handle, which stays the same through a file. 0 is a handle like any other: look at the
/// status. Release arrays of handles with VorEntityFactory::deleteMemory.
class QUILL_API VorAdvPrimSet : public VorGeometry {
    VOR_CLASS(VorAdvPrimSet, VorADVPRIMSET)

    /// A definition on which nobody holds a reference is gone afterwards.
    int addPrimitive(VorAdvPrimDef* PrimDef, VorAdvPrimHandle& PrimHdl);
    /// All or none. The array has a handle for each item of the list.
    int addPrimitives(VorEntityList* PrimDefs, VorAdvPrimHandle*& PrimHdls);
    /// Of one class of definitions; VorADVPRIMDEF counts all. -1 for any other class.
    int numPrimitives(VorEntity::TypeID TgtPrimType) const;
    int getPrimitive(VorAdvPrimHandle PrimHdl,
                     VorEntityPtr<VorAdvPrimDef>& PrimDef) const; ///< a new definition
    /// Of one class of definitions; VorNONE takes all. Fails for an empty set.
    int getPrimHandles(int& NumPrims, VorAdvPrimHandle*& PrimHdls, VorEntity::TypeID Type = VorNONE) const;

    /// Only materials. A file keeps the one that a primitive was given last.
    int addAttrib(VorAdvPrimHandle PrimHdl, VorAttrib* Attr);
    int numAttribs() const; ///< each object counts once
    int getAttrib(int index, VorEntityPtr<VorAttrib>& Attrs) const;
    /// All that it was ever given to, by rising handles.
    int getAttribPrims(int index, int& NumPrims, VorAdvPrimHandle*& PrimHdls) const;
};
