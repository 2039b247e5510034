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
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/FormerNames.h>
#include <quill/hierarchy/references/NodeIndex.h>
#include <quill/hierarchy/references/NodesById.h>
#include <quill/hierarchy/references/TreesBeside.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <charconv>
#include <unordered_set>
#include <vector>

using quill::Call;
using quill::core;
using quill::post;

// A node's name and id are registered as a pair, so that no two nodes share both. Nodes that a host still
// holds when the library stops go without a register until the next start.

namespace {

bool isTaken(const JtString& name, int id) {
    _IDCache* cache = _IDCache::instance();
    return cache && cache->exists(name, id);
}

bool registerId(const JtString& name, int id) {
    _IDCache* cache = _IDCache::instance();
    return !cache || cache->add(name, id);
}

bool unregisterId(const JtString& name, int id) {
    _IDCache* cache = _IDCache::instance();
    return !cache || cache->remove(name, id);
}

bool duplicatesAllowed(int least) {
    int value = 0;
    VorEnvironment::getOption(VorEnvironment::VorHIERARCHY_DUPLICATE_IDS, value);
    return value >= least && value <= 2;
}

} // namespace

void _VorHierarchy::loadWhatNames() {
    quill::followReferencesGivenBefore(_node);
    const _VorInstance* instance = _VorInstance::cast(&_node);
    const _VorHierarchy* unit = instance ? cast(instance->originalNode()) : this;
    if (!unit || unit->getJtNameProperty().empty()) return; // it comes from no file
    quill::readUnreadReferrers(_node);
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
    _id = _initialId = 0;
    if (!registerIt) return 1;
    if (instId < 0 && VorEnvironment::testOption(VorEnvironment::VorHIERARCHY_NEGATIVE_IDS, 0)) return 1;

    _IDCache* const cache = _IDCache::instance();
    if (!cache || cache->addIfFree(_name, instId) ||
        (duplicatesAllowed(2) && cache->add(ownName(), instId))) {
        _idState = given;
        _id = _initialId = instId;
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
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->remove(*this);
}

void _VorHierarchy::afterRenaming() {
    _fullName.clear();
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->add(*this);
    ++numChanges;
    ++quill::numRenamings;
}

void _VorHierarchy::finishRenaming() {
    if (const _VorAssembly* parent = _VorAssembly::cast(_parent)) loadWhatNamesOther(*parent);
    afterRenaming();
    tellFromSiblings();
}

void _VorHierarchy::loadBeforeRenaming() {
    VorLateLoad::beforeChange(&_node);
    VorLateLoad::load(&_node, VorLateLoad::EVERYTHING);
    loadWhatNames();
}

void _VorHierarchy::settleName() {
    beforeRenaming();
    finishRenaming();
}

_VorHierarchy::Names _VorHierarchy::names() const { return {ownName(), _id, _idState}; }

void _VorHierarchy::swapNames(Names& others) {
    beforeRenaming();
    const Names before = names();
    if (_idState != none) unregisterId(ownName(), _id);
    setOwnName(others.name);
    _id = others.id;
    _idState = others.idState;
    registerAgain();
    others = before;
    afterRenaming();
}

void _VorHierarchy::setParentNode(VorHierarchy* parent, unsigned rank) {
    const bool isLeft = _parent && _VorReferenceLink::leadsTo(_node);
    _isInFile = false;
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->remove(*this);
    if (isLeft) _VorReferenceLink::leave(_node);
    if (_parent) {
        quill::noteDeparture(_node, *_parent);
        noteMove();
        const _VorInstance* const instance = _VorInstance::cast(&_node);
        if (instance && instance->originalNode()) cast(instance->originalNode())->noteMove();
    }
    _parent = parent;
    if (parent) _rank = rank; // the old one may still have it in its list
    if (const _VorInstance* const instance = _VorInstance::cast(&_node); instance && instance->originalNode())
        _VorUnitHierarchy::cast(instance->originalNode())->notePlace(*instance);
    if (quill::ChildIndex* siblings = indexWith(_parent)) siblings->add(*this);
    if (parent) {
        _VorReferenceLink::tellKeepers(_node);
        quill::noteArrival(_node);
    }
    ++numChanges;
}

bool _VorHierarchy::hasNamesake() {
    constexpr int few = 16; // which are compared sooner than a table of them is made
    const _VorAssembly& parent = *_VorAssembly::cast(_parent);
    if (parent.children().size() > few) return parent.childIndex().namesakeOf(*this);
    return std::ranges::any_of(parent.children(), [&](VorEntity* entity) {
        _VorHierarchy& sibling = *cast(static_cast<VorHierarchy*>(entity));
        return &sibling != this && sibling.knownId() == _id && sibling.ownName() == ownName() &&
               sibling._getJtFullName() == _getJtFullName() && !quill::NamesInFile::differ(sibling._node);
    });
}

void _VorHierarchy::loadWhatNamesOther(const _VorAssembly& parent) {
    _IDCache* const cache = _IDCache::instance();
    if (_idState != given || !knownId() || !cache || !cache->isShared(ownName(), _id)) return;
    _fullName.clear();
    if (VorHierarchy* other = parent.childIndex().namesakeOf(*this)) cast(other)->loadWhatNames();
}

void _VorHierarchy::tellFromSiblings() {
    _IDCache* cache = _IDCache::instance();
    const _VorAssembly* parent = _VorAssembly::cast(_parent);
    if (!parent || !knownId() || !cache) return;
    if (_idState == given) { // then the other one gives way, if it can
        const bool isShared = cache->isShared(ownName(), _id) && hasNamesake();
        if (_VorHierarchy* other = isShared ? cast(parent->childIndex().namesakeOf(*this)) : nullptr;
            other && other->_idState != given) {
            quill::noteFormerName(*other);
            other->tellFromSiblings();
        }
        return;
    }
    quill::FormerChildren& former = parent->formerChildren();
    if (!former.isOthers(*this, _idState == issued) && !(cache->isShared(ownName(), _id) && hasNamesake()))
        return;
    VorLateLoad::beforeChange(&_node); // its file calls it by the old one
    quill::readUnreadReferrersBelow(_node);
    quill::noteSharedName(*this); // references in its file may tell it by another identifier
    int id = 0;
    do
        if (!former.takeFreeId(ownName(), id)) cache->generateId(ownName(), id);
    while (cache->exists(ownName(), id));
    renumber(id);
}

void _VorHierarchy::renumber(int id) {
    beforeRenaming();
    _IDCache::instance()->remove(ownName(), _id);
    _IDCache::instance()->add(ownName(), id);
    _id = id;
    afterRenaming();
}

void _VorHierarchy::takeIdOf(_VorHierarchy& old, const _VorAssembly& parent) {
    _IDCache* const cache = _IDCache::instance();
    if (_idState == given || old._idState != imported || !old.knownId() || !(ownName() == old.ownName()) ||
        !cache || !duplicatesAllowed(2))
        return;
    quill::FormerChildren& former = parent.formerChildren();
    const long number = _VorReferenceLink::numberOf(&_node);
    const bool hasItsOwn = former.hasName(number); // it comes back
    if (hasItsOwn && _id != old._id) return;
    JtString taken; // with the new version: a child that has left may have been called so
    composeJtName(taken, old._id);
    const bool wasOnes = taken == old._getJtFullName() ||
                         std::ranges::any_of(quill::formerNames(old), [&](const quill::PathIds& ids) {
                             return ids[VorHierarchy::VorITEM_REFID_NAME] == taken;
                         });
    if (!wasOnes && former.isKept(taken)) return;
    if (_idState == imported && _id != old._id) {
        VorLateLoad::beforeChange(&_node); // its file calls it by the old one
        quill::readUnreadReferrersBelow(_node);
    }
    beforeRenaming();
    if (_idState != none) cache->remove(ownName(), _id);
    cache->add(ownName(), old._id);
    _id = old._id;
    _idState = imported;
    afterRenaming();
    former.giveName(_getJtFullName(), number);
}

void _VorHierarchy::keepNameInFile() {
    quill::noteFormerName(*this);
    const _VorAssembly* const parent = _VorAssembly::cast(_parent);
    if (!parent || _idState != imported || !knownId()) return;
    JtString name = getJtNameProperty();
    if (name.empty()) composeJtName(name, _id); // of an instance
    parent->formerChildren().giveName(name, _VorReferenceLink::numberOf(&_node));
}

void _VorHierarchy::setOwnName(const JtString& name) {
    const _VorHierarchy* placed = ownerOfFile();
    quill::NodesById* const all = quill::NodesById::made();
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
        // An issued id tells siblings apart, and gives way to theirs.
        const bool givesWay = _block._parent && !_block.hasGivenId() && duplicatesAllowed(2);
        if (!givesWay && isTaken(text, id)) {
            post(VorInfo::VorERROR, heading, "The node (\"", name, "\", ", id, ") ",
                 "already exists in the id cache.\n");
            return call.status(0);
        }
        if (!registerId(text, id)) {
            post(VorInfo::VorERROR, heading, "Failed to add (\"", name, "\", ", id, ") to the id cache.\n");
            return call.status(0);
        }
        if (!unregisterId(_block.ownName(), id))
            post(VorInfo::VorWARN, heading, "Failed to remove (\"", name, "\", ", id,
                 ") from the id cache.\n");
    }
    _block.keepNameInFile();
    _block.beforeRenaming();
    _block.setOwnName(text);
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
    const bool registered = _block._idState != _VorHierarchy::none;
    if (registered && instId == id) return call.status(1);
    if (isTaken(name, instId) && !duplicatesAllowed(1)) {
        post(VorInfo::VorERROR, heading, "The node (\"", name, "\", ", instId, ") ",
             "already exists in the id cache.\n");
        return call.status(0);
    }
    if (registered && !unregisterId(name, id))
        post(VorInfo::VorWARN, heading, "Failed to remove (\"", name, "\", ", id, ") from the id cache.\n");
    if (!registerId(name, instId)) {
        post(VorInfo::VorERROR, heading, "Failed to add (\"", name, "\", ", instId, ") to the id cache.\n");
        if (registered && !registerId(name, id))
            post(VorInfo::VorWARN, heading, "Failed to add (\"", name, "\", ", id,
                 ") back into the id cache.\n");
        return call.status(0);
    }
    _block.keepNameInFile();
    _block.beforeRenaming();
    _block._id = _block._initialId = instId;
    _block._idState = _VorHierarchy::given;
    isInImport ? _block.afterRenaming() : _block.finishRenaming();
    return call.status(1);
}

int VorHierarchy::getId(int& instId) {
    Call call(this, className, "getId");
    if (call) call.out("instId", instId);
    std::vector<const _VorAssembly*> above; // from the top down, as names there count within
    for (const _VorHierarchy* at = &_block; at->_parent && at->_idState == _VorHierarchy::none;
         at = _VorHierarchy::cast(at->_parent))
        above.push_back(_VorAssembly::cast(at->_parent));
    for (; !above.empty(); above.pop_back()) above.back()->childIndex().nameAll();
    if (!_block.issueId()) return call.status(0);
    instId = _block._id;
    return call.status(1);
}

// Paths may begin at an assembly or at one of its name within it: their ids rise on the way down.
static int leastIdOf(const _VorHierarchy& node) {
    const _IDCache* const cache = _IDCache::instance();
    if (node.type() != VorEntity::VorASSEMBLY || !cache || !cache->isInUse(node.nameText())) return 0;
    const _VorHierarchy* above = _VorHierarchy::cast(node.parentNode());
    while (above && !(above->nameText() == node.nameText())) above = _VorHierarchy::cast(above->parentNode());
    return above ? above->knownId().value_or(-1) + 1 : 0;
}

// Only siblings are told apart by it: what other assemblies hold must not change it.
bool _VorHierarchy::issueId() {
    if (_idState != none) return true;
    const char* const heading = "VorHierarchy::getId()\n";
    _IDCache* cache = _IDCache::instance();
    const _VorAssembly* const parent = _VorAssembly::cast(_parent);
    int id = 0;
    if (cache && parent && !_name.empty() && duplicatesAllowed(2)) {
        id = parent->childIndex().takeFreeId(nameText(), leastIdOf(*this));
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
    _id = id;
    _idState = issued;
    afterRenaming();
    // Who has looked for the node by its name has had an id made for it, so what that has found still holds.
    numChanges = changesBefore;
    --quill::numRenamings;
    tellFromSiblings();
    return true;
}

const JtString& _VorHierarchy::_getJtFullName() {
    if (!_fullName.empty() && !_name.empty()) return _fullName; // a borrowed name may have changed
    _fullName.clear();
    const JtString& name = nameText();
    if (name.empty()) return _fullName;
    int id = 0;
    if (!_node.getId(id)) {
        post(VorInfo::VorWARN, "_VorHierarchy::_getJtFullName\n", "Unable to read instance ID for node '",
             name, "'.\n", "Assuming '0'...\n");
        id = 0;
    }
    composeJtName(_fullName, id);
    return _fullName;
}

void _VorHierarchy::composeJtName(JtString& text, std::optional<int> id, bool ofItem) const {
    const _VorHierarchy* placed = ownerOfFile();
    const std::string_view kind = placed && placed->_type == VorEntity::VorASSEMBLY ? ".asm;" : ".part;";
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
    if (_idState != none) registerId(ownName(), _id);
}

void quill::registerHeldNodes() {
    for (VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation())
        if (auto* node = dynamic_cast<VorHierarchy*>(entity)) _VorHierarchy::cast(node)->registerAgain();
}

void _VorHierarchy::releaseId() {
    if (_idState != none) unregisterId(ownName(), _id);
    _idState = none;
    ++numChanges;
}
