#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

/// A named text, number or date on a node, an attribute or a wire. Visible properties are looked up by their
/// key with "::" behind it; the getters answer the key without.
class QUILL_API VorProperty : public VorRefCounted {
    VOR_CLASS(VorProperty, VorPROPERTY)
    VorProperty(const VorProperty&) = delete;

    VOR_ENUM(SubType, VorSTRING, VorINT, VorFLOAT, VorDATE)
    /// Shared properties are written with the node itself, instance properties with one occurrence of it.
    VOR_ENUM(Visibility, VorPUBLIC_SHARED, VorPUBLIC_INSTANCE, VorHIDDEN_SHARED, VorHIDDEN_INSTANCE)

    int getSubType(SubType& stype) const;

    /// Each answers 0 when the property is of another type. Months count from 0, days from 1. The first form
    /// of a date gives UTC and isUTC 1 when the date knows its offset, the second form the local time.
    int getInternal(VorString& key, short& year, short& month, short& day, short& hour, short& minutes,
                    short& seconds, int& isUTC) const;
    int getInternal(VorString& key, short& year, short& month, short& day, short& hour, short& minutes,
                    short& seconds) const;
    int getInternal(VorString& key, float& value) const;
    int getInternal(VorString& key, int& value) const;
    int getInternal(VorString& key, VorString& value) const;

    int getVisibility(Visibility& visState) const;
    int setVisibility(Visibility visState);

    int operator==(const VorProperty& otherProperty) const;
    int operator!=(const VorProperty& otherProperty) const { return !(*this == otherProperty); }
};

/// The key under which a property is stored: hidden ones keep all of it, visible ones the part before "::".
QUILL_API VorString _formatCreatePropertyKey(const VorString& key, int isVisible);
