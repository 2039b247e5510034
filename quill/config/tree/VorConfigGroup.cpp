/*
 * Keeps a tree of configuration groups, with their items, nested groups and optional begin and end
 * data, in step with the parser contexts that recognise them in a file. Loading comes in through
 * two static callbacks, which find their group by the client data of the context and settle
 * whether it is saved. Saving and applying walk the tree, items before nested groups, and stop at
 * the first step that doesn't return 1. A child has the same index in the group's list and in its
 * context, so both must change together. Searches start from an index by token that isn't tied to
 * one tree.
 */
#include <quill/config/tree/_VorConfigGroup.h>

#include <quill/config/ServedObject.h>
#include <quill/config/VorConfigLODData.h>
#include <quill/config/parser/_VorParser.h>
#include <quill/config/tree/ByToken.h>
#include <quill/core/Message.h>
#include <quill/core/text/Margin.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <ostream>
#include <unordered_map>
#include <unordered_set>
#include <vector>

using namespace quill;

namespace {

// Gives 0, so that a refused call can warn and hand its failing status on in one expression.
template <class... Text> int skip(const Text&... why) {
    post(VorInfo::VorWARN, why..., "Skipping...\n");
    return 0;
}

// The cast is unchecked, so T must fit what the list was filled with. With three entries, 0 to 2
// are accepted; -1 and 3 give a warning and null.
template <class T> T* entryAt(Call& call, const _VorEntityList& list, int index) {
    if (call) call.in("index", index);
    if (index >= 0 && index < list.size()) return call.result(static_cast<T*>(list.begin()[index]));
    post(VorInfo::VorWARN, "Index out of range\n");
    return call.result<T*>(nullptr);
}

// The -1 for an absent entity fails the range check of removeGroup() and removeItem(). If an
// entity stands in the list twice, its first place counts.
int indexOf(const _VorEntityList& list, const VorEntity* entity) {
    const auto* found = std::ranges::find(list, entity);
    return found == list.end() ? -1 : int(found - list.begin());
}

// Ends with the first answer that isn't 1. A callback may change the list meanwhile.
template <class T, class Step> int forEach(const _VorEntityList& list, Step&& step) {
    int result = 1;
    // The size and the entry are fetched anew on each pass, since iterators kept across a step
    // could dangle once the list changes. An empty list gives 1.
    for (int i = 0; result == 1 && i < list.size(); ++i) {
        // Holds the entry while the step runs, in case a callback takes it out of the list.
        const VorEntityPtr<T> entry = static_cast<T*>(list.begin()[i]);
        result = step(*entry);
    }
    return result;
}

// A token of 5 characters gives 24 and an empty one 4.
int bufferSizeOf(const VorString& token) { return 4 * (token.length() + 1); }

int tell(Call& call, const VorString& token, VorString& theTokenBuffer) {
    if (call) call.out("theTokenBuffer", theTokenBuffer);
    theTokenBuffer = token;
    return call.status(1);
}

// Null is refused with 0 and leaves the earlier callback in place, so a callback can be replaced
// this way but not taken away.
template <class Callback> int store(Call& call, Callback theCallback, Callback& slot) {
    if (call) call.in("theCallback", theCallback);
    if (theCallback) slot = theCallback;
    return call.status(theCallback != nullptr);
}

// Unlike a callback, null data is accepted and empties the slot.
int store(Call& call, VorConfigData* theData, VorEntityPtr<VorConfigData>& slot) {
    if (call) call.in("theData", theData);
    slot = theData;
    return call.status(1);
}

int tell(Call& call, const VorEntityPtr<VorConfigData>& slot, VorConfigData*& theData) {
    if (call) call.out("theData", theData);
    theData = slot;
    return call.status(1);
}

} // namespace

_VorConfigGroup::_VorConfigGroup(const VorString& beginToken, const VorString& endToken, bool write)
    : _beginToken(beginToken), _endToken(endToken),
      _context(new _VorParserContext(beginToken, endToken, readBegin, readEnd)), _written(write) {
    // The parser calls static functions, so this is their way back from the context to the group.
    _context->_setClientData(new ServedObject(this));
    ByToken<_VorConfigGroup>::enter(this, _beginToken);
}
_VorConfigGroup::~_VorConfigGroup() {
    // Must name the token of the last enter(), so whoever changes _beginToken has to leave the
    // index first and enter it again.
    ByToken<_VorConfigGroup>::leave(this, _beginToken);
    // Others can hold the context longer than this group lives. Its callbacks then find no group
    // and let the parser go on.
    _context->_setClientData(nullptr);
}

/// Called where the begin token stands in a file.
VorParser::ParserControl _VorConfigGroup::readBegin(VorParser* parser) {
    const auto group = servedObject<_VorConfigGroup, _VorParserContext>(parser);
    // The local pointer holds the data until read() is done, even if the group is given other data
    // meanwhile.
    if (const VorEntityPtr<VorConfigData> data = group ? group->_beginData : nullptr) {
        // Begin data that was read marks the group for the next save. A failure only gives a
        // warning and leaves the mark as it was.
        if (data->read(parser) == 1)
            group->_written = true;
        else
            post(VorInfo::VorWARN, "VorConfigData read() for begin of VorConfigGroup '", group->_beginToken,
                 "' returned error.\n");
    }
    return VorParser::VorPARSER_CONTINUE;
}

/// Called where the end token stands.
VorParser::ParserControl _VorConfigGroup::readEnd(VorParser* parser) {
    const auto group = servedObject<_VorConfigGroup, _VorParserContext>(parser);
    if (!group) return VorParser::VorPARSER_CONTINUE;
    if (const VorEntityPtr<VorConfigData> data = group->_endData) {
        if (data->read(parser) != 1)
            post(VorInfo::VorWARN, "VorConfigData read() for end of VorConfigGroup '", group->_beginToken,
                 "' returned error.\n");
    } else {
        // By the end token the items between the two tokens have been read, so their marks can
        // decide for the group. Where there is end data, this step is left out.
        group->writeForItems();
    }
    return VorParser::VorPARSER_CONTINUE;
}

void _VorConfigGroup::writeForItems() {
    // The mark is only ever turned on here. Only the group's own items are asked, and none of them
    // once the mark is set, which spares the comparison in isChanged().
    _written = _written || std::ranges::any_of(_items, [](VorEntity* entity) {
                   const auto* const item = static_cast<_VorConfigItem*>(entity);
                   return item->isWritten() || item->isChanged();
               });
}

int _VorConfigGroup::setBeginToken(const VorString& theToken) {
    Call call(this, className, "setBeginToken");
    if (call) call.in("theToken", theToken);
    if (theToken.isEmpty()) return call.status(0);
    // The index is keyed by the token, so the group has to leave under the old one before the
    // member changes. Otherwise the old entry would stay behind and searches by token would go
    // wrong.
    ByToken<_VorConfigGroup>::leave(this, _beginToken);
    _beginToken = theToken;
    ByToken<_VorConfigGroup>::enter(this, _beginToken);
    return call.status(_context->setBeginRegExpr(theToken));
}

int _VorConfigGroup::getBeginTokenSize(int& bufferSize) {
    Call call(this, className, "getBeginTokenSize");
    if (call) call.out("bufferSize", bufferSize);
    bufferSize = bufferSizeOf(_beginToken);
    return call.result(0);
}

int _VorConfigGroup::getBeginToken(VorString& theTokenBuffer) {
    Call call(this, className, "getBeginToken");
    return tell(call, _beginToken, theTokenBuffer);
}

int _VorConfigGroup::setEndToken(const VorString& theToken) {
    Call call(this, className, "setEndToken");
    if (call) call.in("theToken", theToken);
    if (!theToken.isEmpty()) {
        // The index knows groups by their begin token alone, so nothing has to be entered again
        // here.
        _endToken = theToken;
        _context->setEndRegExpr(theToken);
    }
    return call.result(0);
}

int _VorConfigGroup::getEndTokenSize(int& bufferSize) {
    Call call(this, className, "getEndTokenSize");
    if (call) call.out("bufferSize", bufferSize);
    bufferSize = bufferSizeOf(_endToken);
    return call.status(1);
}

int _VorConfigGroup::getEndToken(VorString& theTokenBuffer) {
    Call call(this, className, "getEndToken");
    return tell(call, _endToken, theTokenBuffer);
}

int _VorConfigGroup::setBeginUpdateCallback(UpdateCB theCallback) {
    Call call(this, className, "setBeginUpdateCallback");
    return store(call, theCallback, _beginCallback);
}

int _VorConfigGroup::setEndUpdateCallback(UpdateCB theCallback) {
    Call call(this, className, "setEndUpdateCallback");
    return store(call, theCallback, _endCallback);
}

int _VorConfigGroup::numGroups() {
    Call call(this, className, "numGroups");
    return call.result(_groups.size());
}

VorConfigGroup* _VorConfigGroup::group(int index) {
    Call call(this, className, "group");
    return entryAt<VorConfigGroup>(call, _groups, index);
}

// A group counts as containing itself. The recursion ends because addGroup() lets no cycle arise.
bool _VorConfigGroup::contains(const VorConfigGroup* other) const {
    return this == other || std::ranges::any_of(_groups, [other](VorEntity* child) {
               return static_cast<_VorConfigGroup*>(child)->contains(other);
           });
}

int _VorConfigGroup::addGroup(VorConfigGroup* groupToAdd) {
    Call call(this, className, "addGroup");
    if (call) call.in("groupToAdd", groupToAdd);
    if (!groupToAdd) return call.status(skip("VorConfigGroup::addGroup NULL child group specified\n"));
    auto* child = static_cast<_VorConfigGroup*>(groupToAdd);
    // Asks whether this group stands anywhere in the child, the child itself included. If A holds
    // B, adding A to B is refused; a cycle would make saving, applying and this very test run
    // without end.
    if (child->contains(this))
        return call.status(skip("VorConfigGroup::addGroup a group can not stand in itself\n"));
    // The context is added only once the group is in the list, and at the end like it, which keeps
    // the indexes of both alike.
    return call.status(_groups.append(child) && _context->addContext(child->_context));
}

int _VorConfigGroup::removeGroup(int index) {
    if (index < 0 || index >= _groups.size())
        return skip("VorConfigGroup::deleteGroup Group can not be found\n");
    // One index serves both lists, so it is checked once before either changes.
    _context->deleteContext(index);
    return _groups.remove(index, 1);
}

int _VorConfigGroup::deleteGroup(int index) {
    Call call(this, className, "deleteGroup");
    if (call) call.in("index", index);
    return call.status(removeGroup(index));
}

int _VorConfigGroup::deleteGroup(VorConfigGroup* groupToDelete) {
    Call call(this, className, "deleteGroup");
    if (call) call.in("groupToDelete", groupToDelete);
    return call.status(removeGroup(indexOf(_groups, groupToDelete)));
}

int _VorConfigGroup::numItems() {
    Call call(this, className, "numItems");
    return call.result(_items.size());
}

VorConfigItem* _VorConfigGroup::item(int index) {
    Call call(this, className, "item");
    return entryAt<VorConfigItem>(call, _items, index);
}

int _VorConfigGroup::addItem(VorConfigItem* itemToAdd) {
    Call call(this, className, "addItem");
    if (call) call.in("itemToAdd", itemToAdd);
    if (!itemToAdd) return call.status(skip("VorConfigGroup::addItem Adding invalid item\n"));
    auto* item = static_cast<_VorConfigItem*>(itemToAdd);
    // The parser sees the item only through its action, which takes the same index as the item;
    // removeItem() relies on that.
    return call.status(_items.append(item) && _context->addAction(item->action()));
}

int _VorConfigGroup::removeItem(int index) {
    if (index < 0 || index >= _items.size())
        return skip("VorConfigGroup::deleteItem Item can not be found\n");
    _context->deleteAction(index);
    return _items.remove(index, 1);
}

int _VorConfigGroup::deleteItem(int index) {
    Call call(this, className, "deleteItem");
    if (call) call.in("index", index);
    return call.status(removeItem(index));
}

int _VorConfigGroup::deleteItem(VorConfigItem* itemToDelete) {
    Call call(this, className, "deleteItem");
    if (call) call.in("itemToDelete", itemToDelete);
    return call.status(removeItem(indexOf(_items, itemToDelete)));
}

int _VorConfigGroup::setBeginData(VorConfigData* theData) {
    Call call(this, className, "setBeginData");
    return store(call, theData, _beginData);
}

int _VorConfigGroup::getBeginData(VorConfigData*& theData) {
    Call call(this, className, "getBeginData");
    return tell(call, _beginData, theData);
}

int _VorConfigGroup::setEndData(VorConfigData* theData) {
    Call call(this, className, "setEndData");
    return store(call, theData, _endData);
}

int _VorConfigGroup::getEndData(VorConfigData*& theData) {
    Call call(this, className, "getEndData");
    return tell(call, _endData, theData);
}

int _VorConfigGroup::findGroup(VorConfigGroup*& groupFound, const VorString& beginToken,
                               const VorString& endToken) {
    Call call(this, className, "findGroup");
    if (call) {
        call.out("groupFound", groupFound);
        call.in("beginToken", beginToken);
        call.in("endToken", endToken);
    }
    groupFound = findGroup(beginToken, endToken);
    return call.status(groupFound != nullptr);
}

_VorConfigGroup* _VorConfigGroup::findGroup(const VorString& beginToken, const VorString& endToken) const {
    // Looks only below this group, never at the group itself. An empty end token fits any, so a
    // begin token alone is enough for a search.
    return findBelow(
        [&](const _VorConfigGroup& group) {
            return group._beginToken == beginToken && (endToken.isEmpty() || group._endToken == endToken);
        },
        ByToken<_VorConfigGroup>::called(beginToken));
}

int _VorConfigGroup::findItem(VorConfigItem*& itemFound, const VorString& token) {
    Call call(this, className, "findItem");
    if (call) {
        call.out("itemFound", itemFound);
        call.in("token", token);
    }
    itemFound = findItem(token);
    return call.status(itemFound != nullptr);
}

_VorConfigItem* _VorConfigGroup::findItem(const VorString& token) const {
    // An item of this group wins over one of the same token further down.
    if (_VorConfigItem* own = findOwnItem(token)) return own;
    // The search yields the group that holds the item, so the item is then fetched from it once
    // more.
    const _VorConfigGroup* const group =
        findBelow([&](const _VorConfigGroup& each) { return each.findOwnItem(token) != nullptr; },
                  ByToken<_VorConfigItem>::called(token));
    return group ? group->findOwnItem(token) : nullptr;
}

_VorConfigItem* _VorConfigGroup::findOwnItem(const VorString& token) const {
    // Asks the lookup of the context's actions instead of going through _items. A place counts
    // only if its action serves an item and the token is exactly the one sought.
    for (const auto& place : _context->actions().find(utf8(token), _VorParser::defaultDelimiters))
        if (auto* item = servedBy<_VorConfigItem>(*place.entry); item && item->token() == token) return item;
    return nullptr;
}

/// The first group below this one that fits. It is one of those alike, or holds one. What stands below a
/// group comes before the next one.
template <class Fits, class Entry>
_VorConfigGroup* _VorConfigGroup::findBelow(Fits&& fits, const std::unordered_set<Entry*>& alike) const {
    // If nothing anywhere bears the token, the tree needn't be searched at all.
    if (alike.empty() || _groups.size() == 0) return nullptr;
    // What many have is mostly found in the first groups; from a rare one the way up is short.
    std::size_t most = 64 + alike.size();
    // With 10 alike, up to 74 groups are tried from the top down.
    _VorConfigGroup* const near = findWithin(fits, most);
    // A rest above 0 means that the whole tree below was seen, so null is then the final answer. A
    // tree of just 74 groups also ends at 0, and the way up then confirms the result.
    if (near || most > 0) return near;
    std::unordered_set<const _VorConfigGroup*> wanted;
    const auto want = [&](const _VorConfigGroup* group) {
        // The index also gives entries of other trees and, for groups, ones with another end
        // token, so each is tested. Those of other trees drop out in findOnWayTo().
        if (group && fits(*group)) wanted.insert(group);
    };
    for (const Entry* entry : alike)
        if constexpr (std::is_same_v<Entry, _VorConfigGroup>)
            want(entry);
        else
            for (const _VorParserContext* holder : entry->action()->holders())
                want(servedBy<_VorConfigGroup>(*holder));
    return findOnWayTo(wanted);
}

/// The same, with a look at so many groups at most; it is 0 afterwards when there are more.
template <class Fits> _VorConfigGroup* _VorConfigGroup::findWithin(Fits&& fits, std::size_t& most) const {
    for (VorEntity* child : _groups) {
        auto* const group = static_cast<_VorConfigGroup*>(child);
        // A group is tested before those below it and before its next sibling, the order that
        // findOnWayTo() has to reproduce. The count is shared by the whole recursion, so an
        // exhausted one ends every level.
        if (fits(*group)) return group;
        if (--most == 0) return nullptr;
        if (_VorConfigGroup* below = group->findWithin(fits, most); below || most == 0) return below;
    }
    return nullptr;
}

_VorConfigGroup*
_VorConfigGroup::findOnWayTo(const std::unordered_set<const _VorConfigGroup*>& wanted) const {
    std::unordered_map<const _VorConfigGroup*, std::vector<_VorConfigGroup*>> leading; // on, from each
    // A group can be reached from several children or stand in several parents. This set has each
    // climbed from only once, while every step is still noted in leading.
    std::unordered_set<const _VorConfigGroup*> seen = wanted;
    for (std::vector open(wanted.begin(), wanted.end()); !open.empty();) {
        const _VorConfigGroup* const at = open.back();
        open.pop_back();
        for (const _VorParserContext* holder : at->_context->holders())
            if (auto* above = servedBy<_VorConfigGroup>(*holder)) {
                // Noted for each child, even when the parent is already known, as the way down has
                // to choose among all of them.
                leading[above].push_back(const_cast<_VorConfigGroup*>(at));
                if (seen.insert(above).second) open.push_back(above);
            }
    }
    // Goes down again from this group. If A holds B and then D, and both C in B and D are wanted,
    // A leads to B and D; B comes first, isn't wanted itself, and leads to C.
    for (const _VorConfigGroup* at = this;;) {
        const auto next = leading.find(at);
        // Can only happen at the start, when nothing wanted stands below this group: any group
        // chosen later is wanted or leads on.
        if (next == leading.end()) return nullptr;
        // The lowest number among the contexts is the first child, as groups and contexts have the
        // same order.
        _VorConfigGroup* const first = *std::ranges::min_element(next->second, {}, [at](auto* group) {
            return at->_context->contexts().numberOf(group->_context, _VorParser::defaultDelimiters);
        });
        // Tested before going deeper, since a group comes before what it holds.
        if (wanted.contains(first)) return first;
        at = first;
    }
}

int _VorConfigGroup::_update(VorCADExporter* exporter, VorCADImporter* importer) const {
    const auto update = [=](auto& entry) { return entry._update(exporter, importer); };
    if (_beginCallback) _beginCallback(exporter, importer, _beginData);
    int result = forEach<_VorConfigItem>(_items, update);
    // Nested groups are left out when an item ended the walk with something other than 1.
    if (result == 1) result = forEach<_VorConfigGroup>(_groups, update);
    // Comes last, so that it can apply options that follow from several items together. It is
    // called even after an item or group ended the walk, and its own result isn't used.
    if (_endCallback) _endCallback(exporter, importer, _endData);
    return result;
}

int _VorConfigGroup::_write(std::ostream& os, int depth) {
    // An unmarked group leaves out everything below it and still gives 1, so its parent goes on
    // with the next one.
    if (!_written) return 1;
    depth = std::clamp(depth, 0, quill::mostLevels);
    os << quill::margin(depth, "\t") << _beginToken;
    int result = writeContent(os, depth);
    if (result == 1 && _endData) result = _endData->write(os);
    // Written even after a failure, so that a group once begun is also closed.
    os << _endToken;
    // An end token "}" gets a line end, while one that already ends in a line end gets no second.
    if (!utf8(_endToken).ends_with('\n')) os << '\n';
    return result;
}

int _VorConfigGroup::writeContent(std::ostream& os, int depth) {
    int result = _beginData ? _beginData->write(os) : 1;
    // Items stand one level deeper than the group, nested groups on its own level: at depth 0 the
    // items get 1 and the groups 0.
    if (result == 1)
        result = forEach<_VorConfigItem>(_items, [&](auto& item) { return item._write(os, depth + 1); });
    if (result == 1)
        result = forEach<_VorConfigGroup>(_groups, [&](auto& group) { return group._write(os, depth); });
    return result;
}

int _VorConfigLODGroup::writeContent(std::ostream& os, int) {
    // Begin data that is missing or of another kind gives null here. Then only the tokens and any
    // end data are written, and the result is 1.
    auto* levels = dynamic_cast<VorConfigLODData*>(beginData());
    return levels ? levels->write(os, this) : 1;
}
