#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorProperty;
class _VorAttrib;

/// What a node or a shape can look like: materials, textures, lights, transforms, ... Each has a name, a
/// scope and properties of its own. Create them with VorEntityFactory and hand them to addAttrib of their
/// holder. Arrays that a getter makes are the caller's: release them with VorEntityFactory::deleteMemory.
class QUILL_API VorAttrib : public VorRefCounted {
    VOR_CLASS(VorAttrib, VorATTRIB)

    /// Where an attribute counts: for whatever it is handed down to, for all occurrences of its node, or for
    /// one.
    VOR_ENUM(Scope, VorINHERITED, VorSHARED, VorINSTANCE)
    /// What a field of a material means for the nodes below: leave the setting as it is, hand the value down,
    /// ignore the field, or make it final.
    VOR_ENUM(VorFieldInheritanceType, VorFIELD_INHERITANCE_NOCHANGE, VorFIELD_INHERITANCE_UNSET,
             VorFIELD_INHERITANCE_SUPPRESS, VorFIELD_INHERITANCE_FINALIZE)

    VorString name() const;
    int setName(const VorString& name); ///< always answers 0; an empty name changes nothing

    /// A transform stays with its instance, a material with a pattern is always shared.
    int setScope(Scope attrScope);
    int getScope(Scope& attrScope) const;

    /// Properties keep their order. Keys of visible properties are looked up with a closing "::".
    int addProp(VorProperty* prop);
    int getProp(int index, VorString& key, VorProperty*& prop) const;
    int getProp(const VorString& key, VorProperty*& prop) const;
    int numProps(int& numProps) const;
    int deleteProp(int index);
    int deleteProp(const VorString& key); ///< also takes the key of a visible property without its "::"

    /// 1 when both are of one kind and hold equal values. Image stamps and shader effects never compare
    /// equal.
    int operator==(const VorAttrib& otherAttrib) const;
    int operator!=(const VorAttrib& otherAttrib) const { return !(*this == otherAttrib); }

  protected:
    friend class _VorAttrib;
    virtual _VorAttrib* part() const = 0;
};
