#include <quill/pmi/exchange/DeferredReferences.h>

#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/store/ValueTexts.h>

#include <utility>

namespace quill::pmi {
namespace {

using E = VorEntity;
constexpr int plain = -1, indexed = 1; // how a record is attached

bool namesDatum(const JtString& key) {
    static const JtString ending = "datumRef";
    return key.find(ending) == key.size() - ending.size() && key.contains("Reference") &&
           !key.contains("Indicator");
}

} // namespace

bool DeferredReferences::isReferenceKey(const JtString& key, E::TypeID type) {
    if (beginsWith(key, originMarker) || beginsWith(key, intersectionMarker)) return true;
    switch (type) {
    case E::VorPMIREGION:
        return (beginsWith(key, "Area") && key.contains("curveRef")) || beginsWith(key, "Face[");
    case E::VorPMIDATUMFEATURESYMBOL:
        return beginsWith(key, "DatumTargetReference[");
    case E::VorPMIFEATURECONTROLFRAME:
        return beginsWith(key, "ToleranceCompartment") && namesDatum(key);
    case E::VorPMICOMPOSITEFEATURECONTROLFRAME:
        return beginsWith(key, "FCF[") && key.find("ToleranceCompartment") > 5 && namesDatum(key);
    default:
        return false;
    }
}

void DeferredReferences::add(const JtString& key, const JtString& value) {
    if (beginsWith(key, originMarker)) {
        _origins.insert(key.part(originMarker.size()));
    } else if (beginsWith(key, intersectionMarker)) {
        Half& own = _halves[key.part(intersectionMarker.size())];
        own.origin = beginsWith(value, originWord);
        Half& partner = _halves[own.origin ? value.part(originWord.size() + 1) : value];
        own.named = &partner;
        own.partners.insert(&partner);
        partner.partners.insert(&own);
    } else {
        _indexedKeys[value].push_back(key);
    }
}

void DeferredReferences::attach(VorPMIAttrAssociation& record, const JtString& path,
                                _VorPMIGenericImpl& owner) {
    const JtString text =
        formatReferenceText(record.destination.id(), record.destination.type(), path, record.reason);
    if (_origins.erase(text)) {
        record.origin = true;
    } else if (attachHalf(record, text, owner)) {
        return;
    } else if (const auto keys = _indexedKeys.find(text);
               keys != _indexedKeys.end() && !keys->second.empty()) {
        const JtString key = std::move(keys->second.front());
        keys->second.pop_front();
        if (attachIndexed(record, key, owner)) return;
    }
    owner.attachAssociation(record, plain);
}

// A half whose partner never comes stays without an owner.
bool DeferredReferences::attachHalf(VorPMIAttrAssociation& record, const JtString& text,
                                    _VorPMIGenericImpl& owner) {
    const auto found = _halves.find(text);
    if (found == _halves.end()) return false;
    Half& half = found->second;
    if (!half.named || half.waiting.size() >= half.partners.size() + half.partners.count(&half)) return false;
    record.origin = half.origin;
    // The two of a pair mostly follow each other; only the one that its own key names may lie further back.
    const auto fits = [&](Half* other) { return half.partners.contains(other) && !other->waiting.empty(); };
    Half* partner = fits(_lastWaiting) ? _lastWaiting : fits(half.named) ? half.named : nullptr;
    if (!partner) {
        half.waiting.push_back(&record);
        _lastWaiting = &half;
        return true;
    }
    Half& other = *partner;
    // The key of an edge speaks of one of its intersections only.
    record.origin = other.waiting.back()->origin = (half.named == &other ? half : other).origin;
    owner.attachIntersectionPair(*other.waiting.back(), record);
    other.waiting.pop_back();
    half.partners.erase(&other);
    other.partners.erase(&half);
    return true;
}

bool DeferredReferences::attachIndexed(VorPMIAttrAssociation& record, const JtString& key,
                                       _VorPMIGenericImpl& owner) {
    IndexPath path = indicesOf(key);
    _VorPMIEntityImpl* taker = &owner;
    switch (owner.type()) {
    case E::VorPMIREGION:
        if (path.size() != 1 && path.size() != 2) return false;
        break;
    case E::VorPMIDATUMFEATURESYMBOL:
        if (path.size() != 1) return false;
        break;
    case E::VorPMICOMPOSITEFEATURECONTROLFRAME: {
        VorPMIEntity* frame = nullptr;
        if (path.size() != 3 || !owner.getSubEntity(path[0], frame)) return false;
        taker = frame->getImpl();
        path.erase(path.begin());
        [[fallthrough]];
    }
    default:
        if (path.size() != 2) return false;
        path.insert(path.begin() + 1, key.contains("Primary") ? 0 : key.contains("Secondary") ? 1 : 2);
    }
    record.indexPath = std::move(path);
    taker->attachAssociation(record, indexed);
    return true;
}

} // namespace quill::pmi
