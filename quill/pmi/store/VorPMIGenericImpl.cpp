/*
 * Ties a generic entity to its stored record, sorts its associations into numbered lists and hands
 * out its crosshatch pattern. The pattern is a key in the property table plus an object in
 * _pattern that is made when first asked for, so adding and unsetting have to treat both together.
 * genericImpl is the checked way from an entity to this class.
 */
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <quill/pmi/VorPMICrosshatchPattern.h>
#include <quill/pmi/VorPMIGenericEntity.h>
#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

using namespace quill::pmi;

namespace {

const char* const crosshatchKey = "CrosshatchPattern";

struct Pattern final : VorPMICrosshatchPattern {
    explicit Pattern(_VorPMIGenericImpl& owner) : VorPMICrosshatchPattern(owner) {}
};

} // namespace

_VorPMIGenericImpl* VorPMIGenericEntity::getImpl() const { return genericImpl(this); }

_VorPMIGenericImpl* quill::pmi::genericImpl(const VorPMIEntity* entity) {
    _VorPMIEntityImpl* impl = entity ? entity->getImpl() : nullptr;
    // Null comes back for a null entity, for one without an impl and for one of another kind, so
    // callers can use this as a type test.
    return impl && impl->kind() == impl->generic ? static_cast<_VorPMIGenericImpl*>(impl) : nullptr;
}

_VorPMIGenericImpl::_VorPMIGenericImpl() : _VorPMIEntityImpl(generic) {}
_VorPMIGenericImpl::~_VorPMIGenericImpl() = default;

void _VorPMIGenericImpl::initNameAndId(int id) {
    // A record that already has a type code keeps it along with its id, so a second call changes
    // nothing.
    if (_record.typeCode) return;
    typeRecord(_record, type(), id);
    setId(id);
}

int _VorPMIGenericImpl::listFor(const Association& record, int flag) const {
    // The result is a list number, and the last two tests give their truth value as 1 or 0. In a
    // section, a destination of endNode gives 2 and endWire gives 1.
    const int code = _record.typeCode, from = record.source.type(), to = record.destination.type();
    // One that no area or place was given for is a plain reference, or nothing would show it.
    if (code == codeRegion && !record.indexPath.empty() && (to == endEdge || to == endFace))
        return to == endEdge ? 1 : 2;
    if (code == codeSection || code == codeSectionGroup) {
        if (to == endAxis || to == endWire || to == endWireRecord) return 1;
        if (to == endNode) return 2;
    }
    if (from == endFrame && to == endDatumFeatureSymbol) return flag == 1;
    return from == endDatumFeatureSymbol && to == endDatumTarget;
}

int _VorPMIGenericImpl::getCrosshatchPattern(VorPMICrosshatchPattern*& pattern) {
    if (!_pattern && hasKey(crosshatchKey)) _pattern.reset(new Pattern(*this));
    if (_pattern) pattern = _pattern.get();
    return _pattern != nullptr;
}

VorPMICrosshatchPattern* _VorPMIGenericImpl::addCrosshatchPattern() {
    VorPMICrosshatchPattern* pattern = nullptr;
    if (getCrosshatchPattern(pattern)) return nullptr;
    // The key must be there before the second get, which makes the object only when it finds the
    // key.
    setProperty(crosshatchKey, {}, hidden);
    getCrosshatchPattern(pattern);
    return pattern;
}

int _VorPMIGenericImpl::unsetCrosshatchPattern() {
    // Both halves have to go: with the key left, the next get would make the object again, and
    // with the object left, it would still be handed out.
    _pattern.reset();
    return removePath(crosshatchKey);
}

int _VorPMIGenericImpl::setDerivesFrom(VorPMIEntity* symbol) {
    _derivesFrom = symbol;
    return 1;
}

// An entry's arrays stay where they are while other entries come and go.
PMITextPolylines& _VorPMIGenericImpl::strokesOfText(int index) {
    _strokesForHost.resize(_record.texts.size());
    return _strokesForHost[std::size_t(index)];
}

void _VorPMIGenericImpl::removeText(int index) {
    _record.texts.erase(_record.texts.begin() + index);
    if (index < int(_strokesForHost.size())) _strokesForHost.erase(_strokesForHost.begin() + index);
}
