/*
 * Checks that an entity has the attributes its class requires. validate runs one list of checks
 * for every entity; a check for a class the entity doesn't belong to passes, so only the fitting
 * ones can fail. An attribute counts as present when its public getter succeeds, and the value
 * read is thrown away. A region is checked area by area, as its types are indexed.
 */
#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIBundleDressingNote.h>
#include <quill/pmi/VorPMICircleCentre.h>
#include <quill/pmi/VorPMIDatumTarget.h>
#include <quill/pmi/VorPMIDimension.h>
#include <quill/pmi/VorPMIFastener.h>
#include <quill/pmi/VorPMIFeatureControlFrame.h>
#include <quill/pmi/VorPMILocator.h>
#include <quill/pmi/VorPMIMeasurementPoint.h>
#include <quill/pmi/VorPMIRegion.h>
#include <quill/pmi/VorPMISpotWeld.h>
#include <quill/pmi/VorPMISurfaceFinish.h>
#include <quill/pmi/VorPMIeMarking.h>

#include <tuple>

using namespace quill;

namespace {

constexpr const char* heading = "VorPMIEntity::validate( )\n";

// True also for an entity of any other class, derived ones included.
template <class Class, class... T>
bool has(const VorPMIEntity& entity, int (Class::*getter)(T&...) const, const char* attribute) {
    if (!entity.isOfType(Class::classTypeID())) return true;
    // Holds one variable for each reference parameter of the getter, with types deduced from its
    // signature. A getter taking three double& gets three doubles, so getters of any length share
    // this template.
    std::tuple<T...> values;
    if (std::apply([&](T&... value) { return (static_cast<const Class&>(entity).*getter)(value...); },
                   values))
        return true;
    post(VorInfo::VorERROR, heading, Class::className, " is missing attribute ", attribute, "\n");
    return false;
}

bool hasAreaTypes(const VorPMIEntity& entity) {
    if (!entity.isOfType(VorEntity::VorPMIREGION)) return true;
    const auto& region = static_cast<const VorPMIRegion&>(entity);
    int count = 0;
    // A failed count makes the region invalid without a message from here; a count of 0 is valid,
    // as the loop then has nothing to check.
    if (!region.numAreas(count)) return false;
    for (int i = 0; i < count; ++i) {
        // Continues on success, so the lines below run only for the first area without a type,
        // which ends the search.
        if (VorPMIRegionArea type{}; region.getAreaType(i, type)) continue;
        post(VorInfo::VorERROR, heading, "VorPMIRegion is missing type attribute on area with index ", i,
             "\n");
        return false;
    }
    return true;
}

} // namespace

int VorPMIEntity::validate() const {
    Call call(this, className, "validate");
    // The && chain stops at the first failure, so validate reports one missing attribute at a
    // time. A fastener lacking both position and symbol is reported for its position only.
    return call.status(has(*this, &VorPMIDimension::getType, "type") &&
                       has(*this, &VorPMIFastener::getPosition, "position") &&
                       has(*this, &VorPMIFastener::getSymbolType, "symbol") &&
                       has(*this, &VorPMISurfaceFinish::getType, "type") &&
                       has(*this, &VorPMIFeatureControlFrame::getCharacteristic, "characteristic") &&
                       has(*this, &VorPMIDatumTarget::getType, "type") &&
                       has(*this, &VorPMISpotWeld::getType, "type") &&
                       has(*this, &VorPMISpotWeld::getPosition, "position") &&
                       has(*this, &VorPMIMeasurementPoint::getPosition, "position") &&
                       has(*this, &VorPMILocator::getCoordinatePlane, "coordinate plane") &&
                       has(*this, &VorPMILocator::getChangeLevel, "change level") &&
                       has(*this, &VorPMILocator::getSubType, "subtype") &&
                       has(*this, &VorPMILocator::getSymbol, "symbol") &&
                       has(*this, &VorPMICircleCentre::getPosition, "position") &&
                       has(*this, &VorPMIBundleDressingNote::getType, "type") &&
                       has(*this, &VorPMIeMarking::getType, "type") && hasAreaTypes(*this));
}
