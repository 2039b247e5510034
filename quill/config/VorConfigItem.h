#pragma once

#include <quill/config/VorConfigGroup.h>

/// One setting: a token that names it in a file, and its value.
class QUILL_API VorConfigItem : public VorRefCounted {
    VOR_CLASS(VorConfigItem, VorCONFIGITEM)

    using UpdateCB = VorConfigGroup::UpdateCB;

    virtual int setToken(const VorString& theToken) = 0; ///< 0 for an empty one, which changes nothing
    virtual int getTokenSize(int& bufferSize) = 0;       ///< room for the token in bytes; the answer is 0
    virtual int getToken(VorString& theTokenBuffer) = 0;
    /// Called when the item is applied; null takes it away. Any answer but 1 ends the apply.
    virtual int setUpdateCallback(UpdateCB theCallback) = 0;
    virtual int setData(VorConfigData* theData) = 0;
    virtual int getData(VorConfigData*& theData) = 0;
};
