#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMITableListValue;

/// What a column, row or cell of a table shows.
class QUILL_API VorPMITableValue : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITableValue, VorPMITABLEVALUE)

    VOR_PROPERTY(Type, VorPMIUserValueDataType)
    VOR_PROPERTY(Value, VorString)
    VOR_PROPERTY(Title, VorString)
    VOR_PROPERTY(Format, VorString)
    VOR_PROPERTY(Editable, int)
    VOR_PROPERTY(ListType, VorPMIUserValueDataType)
    VOR_PROPERTY(MinInclusive, double)
    VOR_PROPERTY(MinExclusive, double)
    VOR_PROPERTY(MaxInclusive, double)
    VOR_PROPERTY(MaxExclusive, double)
    VOR_PROPERTY(StepValue, double)
    VOR_PROPERTY(MinLength, unsigned)
    VOR_PROPERTY(MaxLength, unsigned)
    VOR_MEMBERS(ListValue, VorPMITableListValue, unsigned)

    /// Another entity that the value stands for. The getter answers -1 and -1 when there is none.
    int getReference(int& targetId, int& targetType, VorString& targetPath) const;
    int setReference(int targetId, int targetType, const VorString& targetPath,
                     VorPMIPropertyVisibility visibility);
    int unsetReference();
};
