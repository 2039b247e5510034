#include <quill/hierarchy/nodes/_VorAssembly.h>

#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/Containment.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/Releasing.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/AwaitedNames.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/FormerNames.h>
#include <quill/hierarchy/references/Heirs.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>
#include <limits>
#include <unordered_map>
#include <unordered_set>

using quill::Call;
using quill::post;

struct _VorAssembly::KeptNames {
    std::unordered_map<JtString, long> names;             // with the number of the child that had it, if any
    std::unordered_map<JtString, long> lastHolders;       // of former names, which heirs may have taken over
    std::unordered_set<long> left;                        // the children that have had one
    quill::NextIds nextIds;                               // behind all that are kept
    quill::NextIds fromFile;                              // of names that nobody remembers any more
    std::unordered_map<long, std::vector<JtString>> gone; // what files may call those that left in this one
    quill::GoneIds goneIds;
    std::vector<quill::AwaitedNames> awaited;

    int nextFromFile(const JtString& name) const {
        int next = 0;
        for (const JtString& each : {name, JtString()})
            if (const auto at = fromFile.find(each); at != fromFile.end()) next = std::max(next, at->second);
        return next;
    }
};

namespace {

void raise(quill::NextIds& ids, const JtString& name, int next) {
    int& known = ids[name];
    known = std::max(known, next);
}

void raiseBehind(quill::NextIds& ids, const JtString& fullName) {
    const _DecomposeCADID address(fullName);
    raise(ids, address.name, std::min(address.id, std::numeric_limits<int>::max() - 1) + 1);
}

} // namespace

_VorAssembly::_VorAssembly()
    : VorAssembly(static_cast<_VorHierarchy&>(*this), static_cast<_VorUnitHierarchy&>(*this)),
      _VorHierarchy(*this, VorASSEMBLY, this), _VorUnitHierarchy(static_cast<VorUnitHierarchy&>(*this)) {
    setJtmember(new KivMetaDataNode);
}

_VorAssembly::~_VorAssembly() {
    try {
        notifyObservers(this, _VorObservingEntity::destroyed);
    } catch (...) { // an observer that fails doesn't keep the node alive
    }
    _childIndex.reset();
    std::vector<VorEntityPtr<VorHierarchy>> assemblies;
    for (VorEntity* entity : _children) {
        _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
        child.setParentNode(nullptr);
        if (_isDeleted) noteDeletion(child.node(), false);
        if (child.type() == VorASSEMBLY) assemblies.emplace_back(&child.node());
    }
    _children.clear();
    for (VorEntityPtr<VorHierarchy>& assembly : assemblies) quill::releaseLater(std::move(assembly));
}

int _VorAssembly::findChild(const VorHierarchy* node) const {
    const _VorHierarchy* block = _VorHierarchy::cast(node);
    if (!block || block->parentNode() != this) return -1;
    const auto rankOf = [](VorEntity* child) {
        return _VorHierarchy::cast(static_cast<VorHierarchy*>(child))->rank();
    };
    return int(std::ranges::lower_bound(_children, block->rank(), {}, rankOf) - _children.begin());
}

quill::ChildIndex& _VorAssembly::childIndex() const {
    if (!_childIndex) _childIndex = std::make_unique<quill::ChildIndex>(*this);
    return *_childIndex;
}

template <class F> static void forEachUnreadAssembly(VorHierarchy& top, F&& call) {
    if (!quill::LoadState::anyUnread()) return;
    for (std::vector<VorHierarchy*> open{&top}; !open.empty();) {
        _VorAssembly* const assembly = _VorAssembly::cast(open.back());
        open.pop_back();
        if (!assembly) continue;
        if (assembly->loadState().isUnread()) call(*assembly);
        for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
}

// References follow nodes to another place only where they know them. They may lead on through an instance,
// and what begins within an assembly goes on at its other places.
static void readWhatIsReferredTo(VorHierarchy& top) {
    if (!quill::LoadState::anyUnread()) return;
    quill::readIfSought(top);
    std::unordered_set<const VorHierarchy*> seen;
    for (std::vector<VorHierarchy*> open{&top}; !open.empty();) {
        VorHierarchy* const node = open.back();
        open.pop_back();
        _VorAssembly* const assembly = _VorAssembly::cast(quill::placedAt(node));
        if (!assembly) continue;
        if (assembly->loadState().isUnread() && _VorReferenceLink::leadsTo(*node))
            quill::readFileOf(*assembly);
        if (!seen.insert(&assembly->node()).second) continue;
        if (_VorReferenceLink::beginsAround(*node) || _VorReferenceLink::beginsAround(assembly->node()))
            quill::readWhatPlacesToo(assembly->node());
        for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
}

void _VorAssembly::adopt(VorHierarchy& child, unsigned rank, bool isInFile) {
    _VorHierarchy& block = *_VorHierarchy::cast(&child);
    quill::settleFormerNames(block, *this);
    block.setParentNode(this, rank);
    block.setInFile(isInFile);
    if (_keptNames) _keptNames->gone.erase(_VorReferenceLink::numberOf(&child));
    if (isNameKeptFor(block)) quill::takeFormerNamesBack(block);
    if (_VorAssembly* const assembly = cast(&child)) assembly->_isDeleted = false;
    block.tellFromSiblings();
    forEachUnreadAssembly(child, [](_VorAssembly& unread) { unread.makeLoadState().setMoved(); });
}

// A new node may have been written into the file of the model that it leaves.
static void keepSource(_VorHierarchy& child) {
    quill::noteLeaving(child.node());
    const _VorHierarchy* from = &child;
    while (from && !from->sourceOfAll()) from = _VorHierarchy::cast(from->parentNode());
    if (from && from != &child && child.units()) child.setSourceOfAll(from->sourceOfAll());
}

void _VorAssembly::letGo(_VorHierarchy& child) {
    child.loadWhatNames();
    readWhatIsReferredTo(child.node());
    keepSource(child);
    child.keepNameInFile();
    cast(child.parentNode())->keepNamesOf(child);
    child.setParentNode(nullptr);
    noteDeletion(child.node(), true);
}

void _VorAssembly::noteDeletion(VorHierarchy& child, bool isAlone) {
    _VorReferenceLink::noteDeletion(child,
                                    isAlone ? _VorReferenceLink::alone : _VorReferenceLink::withItsAssembly);
    if (_VorAssembly* const assembly = cast(&child)) assembly->_isDeleted = true;
}

void _VorAssembly::keepName(const JtString& name, const VorHierarchy* whose) const {
    if (!_keptNames) _keptNames = std::make_unique<KeptNames>();
    long& owner = _keptNames->names.try_emplace(name, _VorReferenceLink::noNode).first->second;
    if (whose) _keptNames->left.insert(owner = _VorReferenceLink::numberOf(whose));
    keepIdsBehind(name);
}

void _VorAssembly::keepFormerName(const JtString& name, const VorHierarchy& whose) const {
    if (!_keptNames) _keptNames = std::make_unique<KeptNames>();
    _keptNames->names.try_emplace(name, _VorReferenceLink::numberOf(&whose));
    keepIdsBehind(name);
}

void _VorAssembly::keepForgottenName(const JtString& name) const {
    if (!_keptNames) _keptNames = std::make_unique<KeptNames>();
    raiseBehind(_keptNames->fromFile, name);
}

void _VorAssembly::keepIdsBehind(const JtString& name) const { raiseBehind(_keptNames->nextIds, name); }

void _VorAssembly::keepNamesGoneFrom(const _VorAssembly& other) const {
    if (!other._keptNames) return;
    if (!_keptNames) _keptNames = std::make_unique<KeptNames>();
    std::unordered_set<long> gone = other._keptNames->left;
    for (VorEntity* child : other.children()) // some have come back, or never left but had other names
        gone.erase(_VorReferenceLink::numberOf(static_cast<VorHierarchy*>(child)));
    for (const auto& [name, owner] : other._keptNames->names)
        if (gone.contains(owner) && _keptNames->names.try_emplace(name, owner).second) {
            _keptNames->left.insert(owner);
            keepIdsBehind(name);
        }
}

void _VorAssembly::keepNamesOf(_VorHierarchy& child) const {
    const long number = _VorReferenceLink::numberOf(&child.node());
    for (const quill::PathIds& ids : quill::formerNames(child)) {
        _keptNames->gone[number].push_back(ids[VorITEM_REFID_NAME]);
        _keptNames->lastHolders[ids[VorITEM_REFID_NAME]] = number;
    }
    keepIdsOfGone(quill::formerNames(child));
}

void _VorAssembly::keepIdsOfGone(const std::vector<quill::PathIds>& all) const {
    for (const quill::PathIds& ids : all)
        for (const auto type : quill::idsOfPlace)
            if (type != VorITEM_REFID_NAME && !ids[type].empty())
                _keptNames->goneIds[{type, ids[type]}] = ids[VorITEM_REFID_NAME];
}

void _VorAssembly::await(const quill::AwaitedNames& names) const {
    if (names.children().empty()) return;
    if (!_keptNames) _keptNames = std::make_unique<KeptNames>();
    for (const quill::AwaitedChild* child : names.children())
        for (const quill::PathIds& ids : child->ids) {
            _keptNames->names.try_emplace(ids[VorITEM_REFID_NAME], child->number);
            keepIdsBehind(ids[VorITEM_REFID_NAME]);
        }
    _keptNames->awaited.push_back(names);
}

std::vector<quill::AwaitedNames> _VorAssembly::awaited() const {
    return _keptNames ? _keptNames->awaited : std::vector<quill::AwaitedNames>();
}

std::vector<quill::AwaitedNames> _VorAssembly::takeAwaited() const {
    return _keptNames ? std::exchange(_keptNames->awaited, {}) : std::vector<quill::AwaitedNames>();
}

void _VorAssembly::keepGone(const quill::AwaitedChild& child) const {
    if (child.ids.empty()) return;
    std::vector<JtString>& names = _keptNames->gone[child.number];
    names.clear();
    for (const quill::PathIds& ids : child.ids) names.push_back(ids[VorITEM_REFID_NAME]);
    keepIdsOfGone(child.ids);
}

void _VorAssembly::forgetGone(const quill::AwaitedChild& child) const {
    _keptNames->gone.erase(child.number);
}

quill::NextIds _VorAssembly::nextIds() const {
    if (!_keptNames) return {};
    quill::NextIds ids = _keptNames->fromFile;
    for (const auto& [child, names] : _keptNames->gone)
        for (const JtString& name : names) raiseBehind(ids, name);
    return ids;
}

void _VorAssembly::keepNextIds(const quill::NextIds& ids) {
    if (!_keptNames) _keptNames = std::make_unique<KeptNames>();
    for (const auto& [name, next] : ids) raise(_keptNames->fromFile, name, next);
}

bool _VorAssembly::hasLeft(const JtString& fullName) const {
    if (!_keptNames) return false;
    const auto isGone = [&](const auto& holders) {
        const auto holder = holders.find(fullName);
        return holder != holders.end() && _keptNames->gone.contains(holder->second);
    };
    if (isGone(_keptNames->names) || isGone(_keptNames->lastHolders)) return true;
    const _DecomposeCADID address(fullName);
    const int next = _keptNames->nextFromFile(address.name);
    return next > 0 && address.id < next;
}

bool _VorAssembly::hasLeft(VorRefIdType type, const JtString& id, const _VorHierarchy& newcomer) const {
    const auto gone = goneIds().find({type, id});
    return gone != goneIds().end() && !(quill::formerNames(newcomer).empty() && !newcomer.isInFile() &&
                                        _DecomposeCADID(gone->second).name == newcomer.nameText());
}

const quill::GoneIds& _VorAssembly::goneIds() const {
    static const quill::GoneIds none;
    return _keptNames ? _keptNames->goneIds : none;
}

void _VorAssembly::keepGoneIds(const quill::GoneIds& ids) {
    if (ids.empty()) return;
    if (!_keptNames) _keptNames = std::make_unique<KeptNames>();
    _keptNames->goneIds.insert(ids.begin(), ids.end());
}

bool _VorAssembly::isFormerName(const JtString& fullName) const {
    return _keptNames && _keptNames->names.contains(fullName);
}

bool _VorAssembly::isSpent(const _VorHierarchy& newcomer) const {
    return !newcomer.isInFile() && newcomer.knownId() < _keptNames->nextFromFile(newcomer.nameText());
}

bool _VorAssembly::isNameKept(_VorHierarchy& newcomer, bool isIdNew) const {
    if (!_keptNames) return false;
    const auto kept = _keptNames->names.find(newcomer._getJtFullName());
    if (kept == _keptNames->names.end()) return isSpent(newcomer);
    const bool isOpen = kept->second == _VorReferenceLink::noNode; // then who comes with it may be meant
    // Beside a child that went by a name before, their file may have another one that does now.
    if (!isOpen && newcomer.isInFile() && !_keptNames->left.contains(kept->second)) return false;
    if (isOpen ? isIdNew || isSpent(newcomer) : kept->second != _VorReferenceLink::numberOf(&newcomer.node()))
        return true;
    if (isOpen) _keptNames->names.erase(kept);
    return false;
}

bool _VorAssembly::isNameKeptFor(_VorHierarchy& child) const {
    return _keptNames && _keptNames->left.contains(_VorReferenceLink::numberOf(&child.node()));
}

bool _VorAssembly::skipKeptIds(const JtString& name, int& id) const {
    if (!_keptNames) return false;
    const int next = _keptNames->nextFromFile(name);
    if (next == 0 && !_keptNames->nextIds.contains(name)) return false;
    raise(_keptNames->nextIds, name, next);
    id = _keptNames->nextIds[name];
    if (id == std::numeric_limits<int>::max()) return false; // there are no higher ones
    ++_keptNames->nextIds[name];
    return true;
}

int VorAssembly::addChild(VorHierarchy* child) {
    Call call(this, className, "addChild");
    if (call) call.in("child", child);
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    quill::readBeforeJoining(*this, child);
    if (child) {
        quill::readWhatMayHold(*this, *child);
        // A path that begins with the name of this assembly, or of one above, would mean a child called so.
        VorLateLoad::load(this, VorLateLoad::PMI);
        self.resolveDefaultModelView();
        _VorHierarchy::cast(child)->loadWhatNamesOther(self);
    }
    return call.status(self.append(child));
}

bool _VorAssembly::append(VorHierarchy* child, bool isInFile) {
    const char* const heading = "VorAssembly::addChild()\n";
    _VorHierarchy* block = _VorHierarchy::cast(child);
    if (!block) {
        post(VorInfo::VorWARN, heading, "NULL child detected.\n");
        return false;
    }
    if (block->parentNode()) {
        post(VorInfo::VorWARN, heading, "Child already has parent.\n");
        return false;
    }
    if (quill::holds(*child, *this)) {
        post(VorInfo::VorWARN, heading, "Child contains this assembly.\n");
        return false;
    }
    _children.append(child);
    setComplete();
    adopt(*child, _nextRank++, isInFile);
    return true;
}

int VorAssembly::removeChild(VorHierarchy* childNode) {
    Call call(this, className, "removeChild");
    if (call) call.in("childNode", childNode);
    const char* const heading = "VorAssembly::removeChild(VorHierarchy*)\n";
    if (!childNode) {
        post(VorInfo::VorWARN, heading, "NULL child detected.\n");
        return call.status(0);
    }
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    const int index = self.findChild(childNode);
    if (index < 0) {
        post(VorInfo::VorWARN, heading, "Child not found.\n");
        return call.status(0);
    }
    self.letGo(*_VorHierarchy::cast(childNode));
    return call.status(self._children.remove(index, 1));
}

int VorAssembly::removeChild(int index) {
    Call call(this, className, "removeChild");
    if (call) call.in("index", index);
    VorLateLoad::beforeChange(this);
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    if (_VorHierarchy* child = _VorHierarchy::cast(static_cast<VorHierarchy*>(self._children[index])))
        self.letGo(*child);
    if (self._children.remove(index, 1)) return call.status(1);
    post(VorInfo::VorWARN, "VorAssembly::removeChild(int)\n", "Problem removing child#", index, ".\n");
    return call.status(0);
}

int VorAssembly::replaceChild(VorHierarchy* oldChild, VorHierarchy* newChild) {
    Call call(this, className, "replaceChild");
    if (call) {
        call.in("oldChild", oldChild);
        call.in("newChild", newChild);
    }
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    const auto refuse = [&](const char* why) {
        post(VorInfo::VorWARN, "VorAssembly::replaceChild()\n", why);
        return call.status(0);
    };
    if (!newChild) return refuse("NULL new child detected.\n");
    if (_VorHierarchy::cast(newChild)->parentNode()) return refuse("New child already has parent.\n");
    if (!oldChild) return refuse("NULL old child detected.\n");
    const int index = self.findChild(oldChild);
    if (index < 0) return refuse("Old child not found.\n");
    quill::readWhatMayHold(*this, *newChild);
    if (quill::holds(*newChild, self)) return refuse("New child contains this assembly.\n");
    const VorEntityPtr<VorHierarchy> held = oldChild; // the list may be all that keeps it
    _VorHierarchy* const old = _VorHierarchy::cast(oldChild);
    const unsigned rank = old->rank();
    self.letGo(*old);
    _VorHierarchy& next = *_VorHierarchy::cast(newChild);
    next.takeIdOf(*old, self);
    next.loadWhatNamesOther(self);
    self._children.replace(index, newChild);
    self.adopt(*newChild, rank);
    // Its version and id may be others: two editions of one part often have the same id in their files.
    if (next.nameText() == old->nameText() || next.itemName() == old->itemName()) {
        _VorHierarchy::cast(quill::placedAt(newChild))->makeFiles().isNextEdition = true;
        quill::inheritFormerNames(*old, self, next);
        if (self._keptNames) self._keptNames->gone.erase(_VorReferenceLink::numberOf(oldChild));
        quill::handNamesOn(*oldChild, *newChild);
        quill::handReferencesOn(*oldChild, *newChild);
        quill::joinSetsOf(self, *oldChild, *newChild);
        quill::joinLayersOf(*oldChild, *newChild);
    }
    return call.status(1);
}

int VorAssembly::numChildren() const {
    Call call(this, className, "numChildren");
    return call.result(static_cast<const _VorAssembly*>(this)->_children.size());
}

VorHierarchy* VorAssembly::child(int index) const {
    Call call(this, className, "child");
    if (call) call.in("index", index);
    return call.result(static_cast<VorHierarchy*>(static_cast<const _VorAssembly*>(this)->_children[index]));
}

int VorAssembly::loadAssembly(const VorString& filename) {
    Call call(this, className, "loadAssembly");
    if (call) call.in("filename", filename);
    return call.status(quill::loadRoot(_units, filename, "VorAssembly::includeTarnAssembly\n",
                                       "NULL pointer passed for filename\n"));
}
