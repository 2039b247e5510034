/*
 * Matches the associations read for an entity with the keys that say what they mean to it. The
 * link between the two is a text made of target id, type, path and reason. Keys and associations
 * are collected first, and attachTo then works through them: leading associations take their role
 * from the role list by position, intersection halves are paired, and the rest become origins,
 * numbered references or plain ones. Matching uses keys up, so associations with equal texts share
 * them out one by one.
 */
#include <quill/pmi/exchange/DeferredReferences.h>

#include <quill/core/text/Numbers.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/store/ValueTexts.h>

#include <utility>

namespace quill::pmi {
namespace {

using E = VorEntity;
constexpr int attachedAlone = -1, attachedByNumber = 1; // how a record is attached

bool namesDatum(const JtString& key) {
    static const JtString ending = "datumRef";
    // The first "datumRef" in the key must also be its end, so a key that goes on after it doesn't
    // count.
    return key.find(ending) == key.size() - ending.size() && key.contains("Reference") &&
           !key.contains("Indicator");
}

} // namespace

bool DeferredReferences::isReferenceKey(const JtString& key, E::TypeID type) {
    for (const JtString& marker : {originMarker, intersectionMarker, toViewMarker})
        if (beginsWith(key, marker)) return true;
    switch (type) {
    case E::VorPMIREGION:
        return (beginsWith(key, "Area") && key.contains("curveRef")) || beginsWith(key, "Face[");
    case E::VorPMIDATUMFEATURESYMBOL:
        return beginsWith(key, "DatumTargetReference[");
    case E::VorPMIFEATURECONTROLFRAME:
        return beginsWith(key, "ToleranceCompartment") && namesDatum(key);
    case E::VorPMICOMPOSITEFEATURECONTROLFRAME:
        // "FCF[0]" fills places 0 to 5, so the compartment's name can start at 6 at the earliest.
        return beginsWith(key, "FCF[") && key.find("ToleranceCompartment") > 5 && namesDatum(key);
    default:
        return false;
    }
}

void DeferredReferences::add(const JtString& key, const JtString& value) {
    if (key == rolesKey) {
        _roles = parseRoles(value);
    } else if (beginsWith(key, toViewMarker)) {
        // The value is a number of associations, which addToView counts down.
        parseInt(value, _toViews[key.part(toViewMarker.size())]);
    } else if (beginsWith(key, originMarker)) {
        _origins.insert(key.part(originMarker.size()));
    } else if (beginsWith(key, intersectionMarker)) {
        const bool origin = beginsWith(value, originWord);
        // Skips the origin word and the one character that parts it from the partner's text. A
        // later key for the same text replaces this one.
        _halves[key.part(intersectionMarker.size())] = {origin ? value.part(originWord.size() + 1) : value,
                                                        origin};
    } else {
        // Turned round on purpose: the value is the reference text to look up by, and several keys
        // with the same text queue in their order of arrival.
        _numberedKeys[value].push_back(key);
    }
}

void DeferredReferences::add(VorPMIAttrAssociation& record, const JtString& path) {
    const End& to = record.destination;
    _waiting.push_back({&record, formatReferenceText(to.id(), to.type(), path, record.reason)});
}

bool DeferredReferences::addToView(VorPMIAttrAssociation& record, const JtString& path) {
    const End& to = record.destination;
    const auto own = _toViews.find(formatReferenceText(to.id(), to.type(), path, record.reason));
    // With a count of 2, the first two associations with this text are taken and the third gets
    // false.
    if (own == _toViews.end() || own->second < 1) return false;
    --own->second;
    add(record, path);
    return true;
}

// Call this after the last add: pairing stores pointers to elements of _waiting, which would
// dangle if the vector grew.
void DeferredReferences::attachTo(_VorPMIGenericImpl& owner) {
    const std::size_t first = attachByRole(owner);
    pairUp(first);
    for (std::size_t i = first; i < _waiting.size(); ++i) {
        Waiting& waiting = _waiting[i];
        VorPMIAttrAssociation& record = *waiting.record;
        if (waiting.partner) {
            record.origin = waiting.origin;
            // A pair is met twice but attached once, at its later half. If elements 3 and 5 are
            // partners, 3 is passed over and 5 attaches both.
            if (waiting.partner < &waiting) owner.attachIntersectionPair(*waiting.partner->record, record);
            continue;
        }
        // A half whose partner never came stays without an owner.
        if (const auto half = _halves.find(waiting.text); half != _halves.end() && !half->second.isUsed) {
            // The key is spent here, so another association with the same text isn't held back by
            // it and is attached below.
            half->second.isUsed = true;
            continue;
        }
        // erase returns 1 only while the text is still in the set, so one key makes one origin. An
        // origin doesn't go on to use up a numbered key.
        record.origin = _origins.erase(waiting.text);
        if (record.origin || !attachNumbered(waiting, owner)) attachPlain(record, owner);
    }
}

/// Answers how many of the associations have a role: the first, or none.
std::size_t DeferredReferences::attachByRole(_VorPMIGenericImpl& owner) {
    // Roles fit associations by position alone, so with fewer associations than roles none can be
    // relied on, and all go by their keys instead.
    if (_roles.size() > _waiting.size()) return 0; // somebody has taken out some
    std::unordered_map<int, VorPMIAttrAssociation*> halves;
    for (std::size_t i = 0; i < _roles.size(); ++i) {
        const auto& [sub, place, origin] = _roles[i];
        VorPMIAttrAssociation& record = *_waiting[i].record;
        _VorPMIGenericImpl* taker = &owner;
        // Sub-entities count from 1 here, so 2 means getSubEntity(1). With 0 or a number beyond
        // the last, the owner itself takes the reference.
        if (VorPMIEntity* entity = nullptr;
            sub > 0 && sub <= owner.numSubEntities() && owner.getSubEntity(sub - 1, entity))
            taker = genericImpl(entity);
        record.origin = origin != 0;
        if (place >= ReferenceRole::firstIntersection) {
            // Both halves of an intersection carry the same place number. The first is only
            // remembered, and the second attaches the two together.
            const auto [other, isFirst] = halves.emplace(place, &record);
            if (!isFirst) taker->attachIntersectionPair(*other->second, record);
        } else if (place != ReferenceRole::numbered || !attachNumbered(_waiting[i], owner)) {
            taker->attachAssociation(record, attachedAlone);
        }
    }
    return _roles.size();
}

// The two of an intersection mostly follow each other. Only those that don't are looked for by their keys.
void DeferredReferences::pairUp(std::size_t first) {
    if (_halves.empty()) return;
    // On a match the partner is skipped too, so neighbours 0 and 1 are followed by a try of 2 with
    // 3.
    for (std::size_t i = first; i + 1 < _waiting.size(); ++i)
        if (pair(_waiting[i], _waiting[i + 1])) ++i;
    std::unordered_map<JtString, std::deque<Waiting*>> single;
    for (std::size_t i = first; i < _waiting.size(); ++i)
        if (!_waiting[i].partner) single[_waiting[i].text].push_back(&_waiting[i]);
    for (std::size_t i = first; i < _waiting.size(); ++i) {
        const auto half = _halves.find(_waiting[i].text);
        if (_waiting[i].partner || half == _halves.end() || half->second.isUsed) continue;
        // Candidates leave the queue as they are tried, whether they fit or not. The element may
        // meet itself there when both halves have the same text, and must not become its own
        // partner.
        for (std::deque<Waiting*>& others = single[half->second.partner]; !others.empty();) {
            Waiting& other = *others.front();
            others.pop_front();
            if (&other != &_waiting[i] && pair(_waiting[i], other)) break;
        }
    }
}

// Each key speaks of one intersection only.
bool DeferredReferences::pair(Waiting& a, Waiting& b) {
    if (a.partner || b.partner) return false;
    const auto names = [this](const Waiting& from, const Waiting& to) -> Half* {
        const auto half = _halves.find(from.text);
        return half != _halves.end() && !half->second.isUsed && half->second.partner == to.text
                   ? &half->second
                   : nullptr;
    };
    // A key on one side is enough. If both sides have one, both are used up, and the origin flag
    // of a's key counts for the two.
    Half *const one = names(a, b), *const other = names(b, a);
    if (!one && !other) return false;
    a.partner = &b;
    b.partner = &a;
    a.origin = b.origin = (one ? one : other)->origin;
    for (Half* half : {one, other})
        if (half) half->isUsed = true;
    return true;
}

// A sub-entity goes by the id of its holder. Two kinds have a type of their own, which tells whose a
// reference is when there is only one; else the holder takes it.
void DeferredReferences::attachPlain(VorPMIAttrAssociation& record, _VorPMIGenericImpl& owner) {
    VorPMIEntity* only = nullptr;
    const bool isOfSub = record.source.type() != owner.referenceType() && owner.numSubEntities() == 1 &&
                         owner.getSubEntity(0, only);
    (isOfSub ? *genericImpl(only) : owner).attachAssociation(record, attachedAlone);
}

bool DeferredReferences::attachNumbered(const Waiting& waiting, _VorPMIGenericImpl& owner) {
    const auto keys = _numberedKeys.find(waiting.text);
    if (keys == _numberedKeys.end() || keys->second.empty()) return false;
    const JtString key = std::move(keys->second.front());
    // The key is gone from here on, even if its indices turn out not to fit and the result is
    // false.
    keys->second.pop_front();
    VorPMIAttrAssociation& record = *waiting.record;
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
        // The first index has chosen the frame, and the two left are what a plain frame's key has,
        // so the default case can finish the work.
        path.erase(path.begin());
        [[fallthrough]];
    }
    default:
        if (path.size() != 2) return false;
        // Puts the datum's rank in the middle: indices 1 and 0 with "Secondary" in the key become
        // {1, 1, 0}. A key with neither word counts as the third.
        path.insert(path.begin() + 1, key.contains("Primary") ? 0 : key.contains("Secondary") ? 1 : 2);
    }
    record.indexPath = std::move(path);
    taker->attachAssociation(record, attachedByNumber);
    return true;
}

} // namespace quill::pmi
