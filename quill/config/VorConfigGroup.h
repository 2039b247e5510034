#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

#include <iosfwd>

class VorCADExporter;
class VorCADImporter;
class VorConfigData;
class VorConfigItem;

/// Items and groups between two tokens. The same group may stand in several others.
class QUILL_API VorConfigGroup : public VorRefCounted {
    VOR_CLASS(VorConfigGroup, VorCONFIGGROUP)

    /// Called with either an exporter or an importer, and with the value to apply, which may be null.
    using UpdateCB = int (*)(VorCADExporter* exporter, VorCADImporter* importer, VorConfigData* data);

    // Tokens come with the line end behind them, if they have one. An empty token is refused.

    virtual int setBeginToken(const VorString& theToken) = 0;
    virtual int getBeginTokenSize(int& bufferSize) = 0; ///< room for the token in bytes; the answer is 0
    virtual int getBeginToken(VorString& theTokenBuffer) = 0;
    virtual int setEndToken(const VorString& theToken) = 0; ///< the answer is 0
    virtual int getEndTokenSize(int& bufferSize) = 0;
    virtual int getEndToken(VorString& theTokenBuffer) = 0;

    /// Called when the group is applied, before its items and after all that is in it. Null is refused; the
    /// callbacks' answers have no meaning.
    virtual int setBeginUpdateCallback(UpdateCB theCallback) = 0;
    virtual int setEndUpdateCallback(UpdateCB theCallback) = 0;

    virtual int numGroups() = 0;
    virtual VorConfigGroup* group(int index) = 0; ///< null when there is none
    virtual int addGroup(VorConfigGroup* groupToAdd) = 0;
    virtual int deleteGroup(int index) = 0;
    virtual int deleteGroup(VorConfigGroup* groupToDelete) = 0;

    virtual int numItems() = 0;
    virtual VorConfigItem* item(int index) = 0;
    virtual int addItem(VorConfigItem* itemToAdd) = 0;
    virtual int deleteItem(int index) = 0;
    virtual int deleteItem(VorConfigItem* itemToDelete) = 0;

    /// Values that are read and written right behind the begin token and right before the end token.
    virtual int setBeginData(VorConfigData* theData) = 0;
    virtual int getBeginData(VorConfigData*& theData) = 0;
    virtual int setEndData(VorConfigData* theData) = 0;
    virtual int getEndData(VorConfigData*& theData) = 0;

    /// The first one below this group, at any depth. An empty end token fits every group.
    virtual int findGroup(VorConfigGroup*& groupFound, const VorString& beginToken,
                          const VorString& endToken) = 0;
    virtual int findItem(VorConfigItem*& itemFound, const VorString& token) = 0; ///< its own items first

    /// Writes the group as it stands in a file. Items have as many tabs before them as `depth` says, and one.
    virtual int _write(std::ostream& os, int depth) = 0;
};
