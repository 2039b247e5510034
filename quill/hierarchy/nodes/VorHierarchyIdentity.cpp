/*
 * Keeps a node's name, id and number in step with the id cache, with the parent's index of its
 * children and with the table of nodes by name. _id is what a host sees, _number is what goes into
 * the full name, and _idState tells whether they are registered and whether the id was given or
 * issued. Later changes of name or number are framed by beforeRenaming() and afterRenaming(), with
 * the cache updated beside them. Outside an import, tellFromSiblings() then finds another number
 * if a sibling would be called the same. Ids are issued on demand.
 */
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/entities/TypeRegistry.h>
#include <quill/core/entities/_IDCache.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodesById.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <charconv>
#include <unordered_set>
#include <vector>

using quill::Call;
using quill::core;
using quill::post;

// A node's name and id are registered as a pair, and so is the number by which texts call it, where that is
// another one. Nodes that a host still holds when the library stops go without a register until the next
// start.

namespace {

bool isTaken(const JtString& name, int id) {
    _IDCache* cache = _IDCache::instance();
    return cache && cache->exists(name, id);
}

// No cache counts as success, for removal too, so that nodes can still be named while there is no
// register.
bool registerId(const JtString& name, int id) {
    _IDCache* cache = _IDCache::instance();
    return !cache || cache->add(name, id);
}

bool unregisterId(const JtString& name, int id) {
    _IDCache* cache = _IDCache::instance();
    return !cache || cache->remove(name, id);
}

// Option value 1 lets setId() make duplicates, and 2 also lets init() and setName() do so. With 1,
// duplicatesAllowed(1) holds and duplicatesAllowed(2) does not. Values above 2 allow nothing.
bool duplicatesAllowed(int least) {
    int value = 0;
    VorEnvironment::getOption(VorEnvironment::VorHIERARCHY_DUPLICATE_IDS, value);
    return value >= least && value <= 2;
}

} // namespace

void _VorHierarchy::loadWhatNames() {
    const _VorInstance* instance = _VorInstance::cast(&_node);
    const _VorHierarchy* unit = instance ? cast(instance->originalNode()) : this;
    if (!unit || unit->getJtNameProperty().empty()) return; // it comes from no file
    quill::readUnreadReferrers(_node);
    // The walk goes from a unit to its instances and from these to the assemblies that hold them.
    // Many instances can lead to the same assembly, which is loaded and followed only once.
    std::unordered_set<VorHierarchy*> seen;
    for (std::vector<VorHierarchy*> open{&_node}; !open.empty();) {
        const _VorHierarchy& block = *cast(open.back());
        open.pop_back();
        if (block.units())
            open.insert(open.end(), block.units()->instances().begin(), block.units()->instances().end());
        if (VorHierarchy* above = block.parentNode(); above && seen.insert(above).second) {
            VorLateLoad::load(above, VorLateLoad::PMI);
            if (_VorUnitHierarchy* unitAbove = _VorUnitHierarchy::cast(above))
                unitAbove->resolveDefaultModelView();
            open.push_back(above);
        }
    }
}

int _VorHierarchy::init(const JtString& name, int version, int instId, bool registerIt) {
    const auto className = [this] { return quill::typeNameOf(_type); };
    setOwnName(name);
    if (_name.empty()) {
        post(VorInfo::VorWARN, className(), "::init()\n", "NULL name string detected.\n");
        if (_type == VorEntity::VorPART) setOwnName("Unnamed part");
        if (_type == VorEntity::VorASSEMBLY) setOwnName("Unnamed assembly");
    }
    _version = version;
    _idState = none;
    _id = _initialId = _number = 0;
    if (!registerIt) return 1;
    // With this option a negative id is no failure: the node stays unregistered with id 0, and
    // issueId() can give it one later.
    if (instId < 0 && VorEnvironment::testOption(VorEnvironment::VorHIERARCHY_NEGATIVE_IDS, 0)) return 1;

    _IDCache* const cache = _IDCache::instance();
    // The pair is accepted if there is no cache, if it is free, or if duplicates are allowed.
    // Otherwise name and version are cleared again and the node stays unregistered.
    if (!cache || cache->addIfFree(_name, instId) ||
        (duplicatesAllowed(2) && cache->add(ownName(), instId))) {
        _idState = given;
        _id = _initialId = _number = instId;
        return 1;
    }
    if (_name.empty())
        post(VorInfo::VorERROR, className(), "::init()\n", "Unable to create node (", ownName(), ", ", instId,
             ").\n");
    else
        post(VorInfo::VorERROR, className(), "::init()\n", "node (", ownName(), ", ", instId, ") exists.\n");
    setOwnName({});
    _version = 0;
    return 0;
}

namespace {

quill::ChildIndex* indexWith(const VorHierarchy* parent) {
    const _VorAssembly* assembly = _VorAssembly::cast(parent);
    return assembly ? assembly->madeChildIndex() : nullptr;
}

} // namespace

void _VorHierarchy::beforeRenaming() {
    // The index must let go of the node while the old name and number still hold. afterRenaming()
    // enters it again under the new ones.
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->remove(*this);
}

void _VorHierarchy::afterRenaming() {
    _fullName.clear();
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->add(*this);
    ++numChanges;
    ++numRenamings;
}

void _VorHierarchy::finishRenaming() {
    afterRenaming();
    tellFromSiblings(_id);
}

void _VorHierarchy::loadBeforeRenaming() {
    VorLateLoad::beforeChange(&_node);
    VorLateLoad::load(&_node, VorLateLoad::EVERYTHING);
    // What calls the node by its name has to be read while that name still leads to it.
    loadWhatNames();
}

_VorHierarchy::Names _VorHierarchy::names() const { return {ownName(), _id, _number, _idState}; }

void _VorHierarchy::swapNames(Names& others) {
    beforeRenaming();
    const Names before = names();
    // Removal goes by the current name, id and number, so it must come before they are
    // overwritten, and registration after. The old set goes back to the caller in others, ready
    // for the second node of a swap.
    unregisterNames();
    setOwnName(others.name);
    _id = others.id;
    _number = others.number;
    _idState = others.idState;
    registerAgain();
    others = before;
    afterRenaming();
}

void _VorHierarchy::setParentNode(VorHierarchy* parent, unsigned rank) {
    const bool isLeft = _parent && _VorReferenceLink::leadsTo(_node);
    // The node leaves the old parent's index before _parent is overwritten, and enters the new
    // one's only when its rank and place are noted.
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->remove(*this);
    if (isLeft) _VorReferenceLink::leave(_node);
    if (_parent) {
        noteMove();
        const _VorInstance* const instance = _VorInstance::cast(&_node);
        if (instance && instance->originalNode()) cast(instance->originalNode())->noteMove();
    }
    _parent = parent;
    if (parent) _rank = rank; // the old one may still have it in its list
    if (const _VorInstance* const instance = _VorInstance::cast(&_node); instance && instance->originalNode())
        _VorUnitHierarchy::cast(instance->originalNode())->notePlace(*instance);
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->add(*this);
    ++numChanges;
}

bool _VorHierarchy::hasNamesake(bool ofVersion) {
    constexpr int few = 16; // which are compared sooner than a table of them is made
    const _VorAssembly& parent = *_VorAssembly::cast(_parent);
    // With 16 children the list is walked, with 17 the index is asked, and both have to answer
    // alike. _parent must be an assembly, which tellFromSiblings() checks first.
    if (parent.children().size() > few) return parent.childIndex().hasNamesake(*this, ofVersion);
    return std::ranges::any_of(parent.children(), [&](VorEntity* entity) {
        _VorHierarchy& sibling = *cast(static_cast<VorHierarchy*>(entity));
        return &sibling != this && sibling.knownNumber() == _number && sibling.ownName() == ownName() &&
               withoutVersion(sibling._getJtFullName()) == withoutVersion(_getJtFullName()) &&
               (!ofVersion || sibling._version == _version) && !quill::NamesInFile::differ(sibling._node);
    });
}

void _VorHierarchy::tellFromSiblings(int wanted, bool isFromFile) {
    renumber(wanted);
    _IDCache* const cache = _IDCache::instance();
    const _VorAssembly* const parent = _VorAssembly::cast(_parent);
    if (!parent || !cache || !knownNumber() || !cache->isShared(ownName(), _number)) return;
    // A node from a file may share name and number with a sibling of another version. Once it
    // needs a new number, versions no longer count, and numbers are taken until no sibling
    // matches. _id stays: of two siblings "Bolt" with id 3 both keep that id, but the second is
    // told apart by another number.
    if (!hasNamesake(isFromFile)) return;
    quill::readUnreadReferrersBelow(_node); // they call it by the old one
    do renumber(parent->childIndex().takeFreeNumber(ownName()));
    while (hasNamesake(false));
}

void _VorHierarchy::takeNumberOf(const _VorHierarchy& old) {
    if (!old.knownNumber()) return;
    // A node without an id takes the old node's number as its issued id. One that has an id, or
    // whose pair the cache refuses, takes over only the number. Either way a namesake among the
    // siblings can force another.
    if (_idState == none && registerId(ownName(), old._number)) {
        beforeRenaming();
        _idState = issued;
        _id = _number = old._number;
        afterRenaming();
    }
    tellFromSiblings(old._number);
}

void _VorHierarchy::renumber(int number) {
    if (number == _number) return;
    beforeRenaming();
    setNumber(number);
    afterRenaming();
}

void _VorHierarchy::setNumber(int number) {
    // The pair with _id stays registered whatever the number does. With id 3 and number 7, going
    // to 3 removes (name, 7) and adds nothing. Going from 3 to 5 adds (name, 5) and leaves (name,
    // 3).
    if (_idState != none && _number != _id) unregisterId(ownName(), _number);
    _number = number;
    if (_idState != none && _number != _id) registerId(ownName(), _number);
}

void _VorHierarchy::setOwnName(const JtString& name) {
    const _VorHierarchy* placed = ownerOfFile();
    quill::NodesById* const all = quill::NodesById::made();
    // The table of nodes by name is updated here, but the id cache and the siblings' index are
    // not: callers see to those. Removal comes first, while ownName() still gives the old key.
    if (all) all->remove(VorHierarchy::VorITEM_REFID_NAME, ownName(), _node);
    _name = placed && placed->ownName() == name ? placed->_name : quill::SharedText(name);
    if (all) all->add(VorHierarchy::VorITEM_REFID_NAME, name, _node);
}

const JtString& _VorHierarchy::nameText() const {
    if (!_name.empty() || _type != VorEntity::VorINSTANCE) return ownName();
    const _VorHierarchy* original = cast(static_cast<const _VorInstance*>(this)->originalNode());
    return original ? original->ownName() : ownName();
}

int _VorHierarchy::getInitialId(int& id) const {
    id = _initialId;
    return 1;
}

VorString VorHierarchy::name() const {
    Call call(this, className, "name");
    return call.result(quill::toVorString(_block.nameText()));
}

int VorHierarchy::version() const {
    Call call(this, className, "version");
    return call.result(_block._version);
}

int VorHierarchy::setName(const VorString& name) {
    Call call(this, className, "setName");
    if (call) call.in("name", name);
    const char* const heading = "VorHierarchy::setName()\n";
    const JtString& text = core(name);
    if (text.empty()) {
        post(VorInfo::VorWARN, heading, "Ignoring NULL value.\n");
        return call.status(0);
    }
    const bool isInImport = quill::NamesInFile::keep(*this);
    if (!isInImport) _block.loadBeforeRenaming(); // siblings may get their ids meanwhile
    if (_block._idState != _VorHierarchy::none && !(text == _block.ownName())) {
        const int id = _block._id;
        if (isTaken(text, id) && !duplicatesAllowed(2)) {
            post(VorInfo::VorERROR, heading, "The node (\"", name, "\", ", id, ") ",
                 "already exists in the id cache.\n");
            return call.status(0);
        }
        // Dropping a differing number first leaves one pair to move. With id 3, number 7 and "A"
        // renamed to "B", (A, 7) goes, (B, 3) is added and then (A, 3) is removed. As adding comes
        // before removing, a refused name leaves (A, 3) registered.
        _block.renumber(id); // under the old name
        if (!registerId(text, id)) {
            post(VorInfo::VorERROR, heading, "Failed to add (\"", name, "\", ", id, ") to the id cache.\n");
            return call.status(0);
        }
        if (!unregisterId(_block.ownName(), id))
            post(VorInfo::VorWARN, heading, "Failed to remove (\"", name, "\", ", id,
                 ") from the id cache.\n");
    }
    _block.beforeRenaming();
    _block.setOwnName(text);
    // Clearing it lets itemName() fall back to the new name.
    if (_block.hasItemName()) _block.setItemName({});
    isInImport ? _block.afterRenaming() : _block.finishRenaming();
    return call.status(1);
}

int VorHierarchy::setId(int instId) {
    Call call(this, className, "setId");
    if (call) call.in("instId", instId);
    const char* const heading = "VorHierarchy::setId()\n";
    if (_block._idState != _VorHierarchy::none && instId == _block._id) return call.status(1);
    const bool isInImport = quill::NamesInFile::keep(*this);
    if (!isInImport) _block.loadBeforeRenaming(); // siblings may get their ids meanwhile
    const JtString& name = _block.ownName();
    const int id = _block._id;
    _block.renumber(id);
    const bool registered = _block._idState != _VorHierarchy::none;
    // Loading may have issued an id since the first test, so state and id are looked at again.
    if (registered && instId == id) return call.status(1);
    if (isTaken(name, instId) && !duplicatesAllowed(1)) {
        post(VorInfo::VorERROR, heading, "The node (\"", name, "\", ", instId, ") ",
             "already exists in the id cache.\n");
        return call.status(0);
    }
    // Unlike in setName(), the old pair goes first, so it has to be put back if the new one is
    // refused.
    if (registered && !unregisterId(name, id))
        post(VorInfo::VorWARN, heading, "Failed to remove (\"", name, "\", ", id, ") from the id cache.\n");
    if (!registerId(name, instId)) {
        post(VorInfo::VorERROR, heading, "Failed to add (\"", name, "\", ", instId, ") to the id cache.\n");
        if (registered && !registerId(name, id))
            post(VorInfo::VorWARN, heading, "Failed to add (\"", name, "\", ", id,
                 ") back into the id cache.\n");
        return call.status(0);
    }
    _block.beforeRenaming();
    _block._id = _block._initialId = _block._number = instId;
    _block._idState = _VorHierarchy::given;
    isInImport ? _block.afterRenaming() : _block.finishRenaming();
    return call.status(1);
}

int VorHierarchy::getId(int& instId) {
    Call call(this, className, "getId");
    if (call) call.out("instId", instId);
    if (!_block.issueId()) return call.status(0);
    instId = _block._id;
    return call.status(1);
}

// Only siblings are told apart by it: what other assemblies hold must not change it. All of them get theirs
// at once, in their order, so that they have the same ones whoever asks first.
bool _VorHierarchy::issueId() {
    const _VorAssembly* const parent = _VorAssembly::cast(_parent);
    if (_idState == none && parent) parent->childIndex().nameAll();
    return _idState != none || issueIdAlone();
}

bool _VorHierarchy::issueIdAlone() {
    const char* const heading = "VorHierarchy::getId()\n";
    _IDCache* cache = _IDCache::instance();
    const _VorAssembly* const parent = _VorAssembly::cast(_parent);
    int id = 0;
    // Where duplicates are allowed, the parent's index picks the number, otherwise the cache does.
    // The second branch also catches a missing cache, so below it the cache can be used without a
    // test.
    if (cache && parent && !_name.empty() && duplicatesAllowed(2)) {
        id = parent->childIndex().takeFreeNumber(nameText());
    } else if (!cache || !cache->generateId(ownName(), id)) {
        post(VorInfo::VorERROR, heading, "Unable to generate an id for (\"", ownName(), "\").\n");
        return false;
    }
    if (!cache->add(ownName(), id)) {
        post(VorInfo::VorERROR, heading, "Unable to add (\"", ownName(), "\", ", id, ") to the id cache.\n");
        return false;
    }
    const std::size_t changesBefore = numChanges;
    beforeRenaming();
    _id = _number = id;
    _idState = issued;
    afterRenaming();
    // Who has looked for the node by its name has had an id made for it, so what that has found still holds.
    numChanges = changesBefore;
    // afterRenaming() has counted a renaming as well. Taking it back keeps an issued id from
    // passing for a new name.
    --numRenamings;
    return true;
}

int _VorHierarchy::number() {
    issueId();
    return _number;
}

const JtString& _VorHierarchy::_getJtFullName() {
    if (!_fullName.empty() && !_name.empty()) return _fullName; // a borrowed name may have changed
    _fullName.clear();
    const JtString& name = nameText();
    if (name.empty()) return _fullName;
    // Issuing the id can clear _fullName and change _number, so it must come before the text is
    // composed.
    if (!issueId())
        post(VorInfo::VorWARN, "_VorHierarchy::_getJtFullName\n", "Unable to read instance ID for node '",
             name, "'.\n", "Assuming '0'...\n");
    composeJtName(_fullName, _number);
    return _fullName;
}

void _VorHierarchy::composeJtName(JtString& text, std::optional<int> id, bool ofItem) const {
    const _VorHierarchy* placed = ownerOfFile();
    const std::string_view kind = placed && placed->_type == VorEntity::VorASSEMBLY ? ".asm;" : ".part;";
    // Eleven characters hold any 32-bit int with its sign. The longest ending is ".part;", two
    // numbers, ";" and ":", so 6 + 22 + 2 = 30, the size of rest. "Bolt" as a part of version 2
    // with id 5 becomes "Bolt.part;2;5:", and without an id "Bolt.part;2".
    constexpr int digits = 11;
    char rest[8 + 2 * digits];
    char* end = std::copy(kind.begin(), kind.end(), rest);
    end = std::to_chars(end, end + digits, _version).ptr;
    if (id) {
        *end++ = ';';
        end = std::to_chars(end, end + digits, *id).ptr;
        *end++ = ':';
    }
    text = ofItem ? itemName() : nameText();
    text.append(std::string_view(rest, end));
}

const JtString& _VorHierarchy::itemName() const {
    return hasItemName() ? quill::textOf(rare().itemName) : nameText();
}

void _VorHierarchy::setItemName(const JtString& name) {
    makeRare().itemName =
        name.empty() ? nullptr : VorEntityFactory::createProperty("Name", quill::toVorString(name), 1, 1);
}

void _VorHierarchy::registerAgain() {
    if (_idState == none) return;
    // The state outlives the cache, so a node that is still held knows which pairs to enter again.
    // The number is entered only where it differs, as the pair with _id covers it otherwise.
    registerId(ownName(), _id);
    if (_number != _id) registerId(ownName(), _number);
}

void _VorHierarchy::unregisterNames() {
    if (_idState == none) return;
    unregisterId(ownName(), _id);
    if (_number != _id) unregisterId(ownName(), _number);
}

void quill::registerHeldNodes() {
    for (VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation())
        if (auto* node = dynamic_cast<VorHierarchy*>(entity)) _VorHierarchy::cast(node)->registerAgain();
}

void _VorHierarchy::releaseId() {
    // unregisterNames() does nothing in state none, so the pairs must go before the state is
    // reset.
    unregisterNames();
    _idState = none;
    ++numChanges;
}
