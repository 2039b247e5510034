/*
 * Declares a group of the configuration tree, which joins a begin and an end token, items, nested
 * groups and optional data to one parser context. The public calls change the group and its
 * context together, while the private searches go down the tree or climb from known entries. A
 * derived group can replace what stands between the tokens and keep the rest of the saving.
 */
#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/config/parser/_VorParserContext.h>
#include <quill/config/tree/_VorConfigItem.h>

#include <unordered_set>

class _VorConfigGroup : public VorConfigGroup {
  public:
    _VorConfigGroup(const VorString& beginToken, const VorString& endToken, bool write);
    ~_VorConfigGroup() override;

    int setBeginToken(const VorString& theToken) override;
    int getBeginTokenSize(int& bufferSize) override;
    int getBeginToken(VorString& theTokenBuffer) override;
    int setEndToken(const VorString& theToken) override;
    int getEndTokenSize(int& bufferSize) override;
    int getEndToken(VorString& theTokenBuffer) override;
    int setBeginUpdateCallback(UpdateCB theCallback) override;
    int setEndUpdateCallback(UpdateCB theCallback) override;

    int numGroups() override;
    VorConfigGroup* group(int index) override;
    int addGroup(VorConfigGroup* groupToAdd) override;
    int deleteGroup(int index) override;
    int deleteGroup(VorConfigGroup* groupToDelete) override;
    int numItems() override;
    VorConfigItem* item(int index) override;
    int addItem(VorConfigItem* itemToAdd) override;
    int deleteItem(int index) override;
    int deleteItem(VorConfigItem* itemToDelete) override;

    int setBeginData(VorConfigData* theData) override;
    int getBeginData(VorConfigData*& theData) override;
    int setEndData(VorConfigData* theData) override;
    int getEndData(VorConfigData*& theData) override;

    int findGroup(VorConfigGroup*& groupFound, const VorString& beginToken,
                  const VorString& endToken) override;
    int findItem(VorConfigItem*& itemFound, const VorString& token) override;
    int _write(std::ostream& os, int depth) override;

    _VorConfigGroup* findGroup(const VorString& beginToken, const VorString& endToken = {}) const;
    _VorConfigItem* findItem(const VorString& token) const;
    /// The value of that item; null when it is of another kind.
    template <class T> T* value(const char* token) const {
        // Null also means that there is no such item or that it has no data. The result is a plain
        // pointer that holds nothing, so it is good only as long as the data lives.
        const _VorConfigItem* item = findItem(token);
        return item ? dynamic_cast<T*>(item->data()) : nullptr;
    }

    const VorString& beginToken() const { return _beginToken; }
    _VorParserContext* context() const { return _context; }
    VorConfigData* beginData() const { return _beginData; }
    int _update(VorCADExporter* exporter, VorCADImporter* importer) const; ///< 1 to go on
    void writeForItems(); ///< from now on, when one of them is written

  protected:
    // Writes what follows the begin token: begin data, items and groups. Only a result of 1 lets
    // _write() go on to the end data.
    virtual int writeContent(std::ostream& os, int depth);

  private:
    int removeGroup(int index);
    int removeItem(int index);
    _VorConfigItem* findOwnItem(const VorString& token) const;
    // Entry is the group or the item type, and alike holds those that share the token sought.
    template <class Fits, class Entry>
    _VorConfigGroup* findBelow(Fits&& fits, const std::unordered_set<Entry*>& alike) const;
    template <class Fits> _VorConfigGroup* findWithin(Fits&& fits, std::size_t& most) const;
    _VorConfigGroup* findOnWayTo(const std::unordered_set<const _VorConfigGroup*>& wanted) const;
    static VorParser::ParserControl readBegin(VorParser* parser);
    static VorParser::ParserControl readEnd(VorParser* parser);
    bool contains(const VorConfigGroup* other) const;

    VorString _beginToken, _endToken;
    // Made once in the constructor and kept for life; new tokens only change its expressions.
    VorEntityPtr<_VorParserContext> _context;
    _VorEntityList _groups, _items; // in the order of their contexts and actions
    // Either can be null, so each use needs a test.
    VorEntityPtr<VorConfigData> _beginData, _endData;
    UpdateCB _beginCallback = nullptr, _endCallback = nullptr;
    // Begins with the constructor's choice. Reading can set it, and nothing in this class takes it
    // back.
    bool _written; // by a save
};

/// The levels of detail, which stand in a file one after the other as groups of the same name.
class _VorConfigLODGroup : public _VorConfigGroup {
  public:
    using _VorConfigGroup::_VorConfigGroup;

  protected:
    // Leaves the writing to the begin data, which is given this group, so the depth plays no part.
    int writeContent(std::ostream& os, int depth) override;
};
