/*
 * Works on the XT bodies of a part around an export: it puts moniker information on their kernel
 * bodies, takes it off again, and paints kernel faces with the materials of their objects.
 * applyXTMonikers judges the bodies as a set before it writes to one, so a refusal leaves the
 * kernel bodies as they were. The methods that take a fault list put their trouble there, and the
 * int results are 1 for success and 0 for failure. The color walk goes down from body to facade
 * and hands a face with a material to populateColor.
 */
#include <quill/hierarchy/part/_VorPart.h>

#include <quill/core/Faults.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/bodies/_VorXTBody.h>

#include <algorithm>
#include <string>
#include <unordered_set>

// What an export does with the bodies of a part before and after it writes the kernel's.

using namespace quill;

namespace {

_VorXTBody& bodyOf(VorEntity* entity) { return impl(*static_cast<VorXTBody*>(entity)); }

FaultKind kindOf(VorFault::FaultCode code, VorFault::FaultSeverity severity) {
    return {code, severity, VorFault::VorEXPORT_CATEGORY};
}

/// `place` says where the face lies in its part.
bool populateColor(VorPart& part, _VorXTFace& face, const std::string& place, VorEntityList* faults) {
    const auto report = [&](const char* prefix, const char* what, bool withId) {
        int id = 0;
        part.getId(id);
        const std::string name = part.name().isEmpty() ? "<unknown>" : utf8(part.name());
        const std::string text = what + name + ", " + std::to_string(id) + ") " + place + " Face#0.";
        addFault(faults, kindOf(VorFault::VorXT_FAULT, VorFault::VorWARNING_SEVERITY),
                 (prefix + text).c_str(), &part, withId ? FaultContext(id) : FaultContext(), &face);
        post(VorInfo::VorWARN, "VorEnvironment::VorXTAutoPopulateFaceColor", lineEnd, text, lineEnd);
    };
    const int kernelFace = kernelTagOf(&face);
    // A color already on the kernel face is only reported; the object's material is painted over
    // it either way.
    if (VorXT::checkEntityForColor(kernelFace))
        report("VorEnvironment::VorXTAutoPopulateFaceColor enabled.",
               "Overwriting XT color found on VorPart (", false);
    // Set before paint, so a face whose painting fails counts as owned too. collectLooks takes a
    // kernel color off only where this flag is set.
    face.ownsColor = true;
    if (static_cast<_VorXTMaterial*>(face.attribs.get(0, VorEntity::VorXTMATERIAL))->paint(kernelFace))
        return true;
    report("", "Problem creating XT color on VorPart (", true);
    return false;
}

} // namespace

int _VorPart::applyXTMonikers(VorEntityList* faults) {
    const auto report = [&](VorFault::FaultSeverity severity, const char* message, VorEntity* body) {
        addFault(faults, kindOf(VorFault::VorXT_MONIKER_FAULT, severity), message, this, VorPart::name(),
                 body);
        return 0;
    };
    // A host that changes the kernel bodies by their tags leaves the objects of the former ones here. And a
    // body that was edited and given to another part has left its kernel bodies behind, with their monikers.
    const JtVec<int> written = xtBodyTags();
    const std::unordered_set<int> tags(written.begin(), written.end());
    const bool leftBehind =
        std::ranges::any_of(written, [](int tag) { return !kernelAttribs(tag, xtGuidTableName).empty(); });
    // all_of is true for an empty list, so a body that holds no kernel bodies counts as here.
    const auto isHere = [&](VorEntity* body) {
        return std::ranges::all_of(bodyOf(body).kernelBodies(), [&](int tag) { return tags.contains(tag); });
    };
    std::vector<VorEntity*> bodies(_xtBodies.begin(), _xtBodies.end());
    // With no monikers left behind, a body counts only if all its kernel bodies are still in the
    // part. Otherwise former objects stay in the count, and one without monikers among named ones
    // leads to the error below.
    if (!leftBehind) std::erase_if(bodies, [&](VorEntity* body) { return !isHere(body); });

    const auto named =
        std::ranges::count_if(bodies, [](VorEntity* body) { return bodyOf(body)._hasMonikerInfo(); });
    // All or none: with three bodies, 0 named is a success with nothing to write, 1 or 2 named is
    // an error, and 3 go on to the validity check.
    if (named == 0) return 1;
    if (named < std::ssize(bodies))
        return report(VorFault::VorERROR_SEVERITY, "Not all XT bodies have moniker information defined.",
                      nullptr);
    for (VorEntity* body : bodies)
        if (!bodyOf(body)._hasValidMonikerInfo())
            return report(VorFault::VorERROR_SEVERITY, "VorXTBody does not have valid moniker information",
                          body);
    // A failed write is a warning: it neither stops the other bodies nor changes the result.
    for (VorEntity* body : bodies)
        if (isHere(body) && !bodyOf(body)._writeMonikers())
            report(VorFault::VorWARNING_SEVERITY, "Unable to apply moniker information to VorXTBody.", body);
    return 1;
}

int _VorPart::deleteXTMonikers() {
    bool all = true;
    // The &= calls the method for each body even after a failure, where && would stop at the
    // first.
    for (VorEntity* body : _xtBodies) all &= bodyOf(body)._deleteKernelMonikers();
    return all;
}

int _VorPart::autoPopulateXTFaceColors(VorEntityList* faults) {
    const auto number = [](const char* what, std::size_t index) { return what + std::to_string(index); };
    bool all = true;
    XTVisits visits;
    for (std::size_t b = 0; b < _xtBodies.size(); ++b)
        for (std::size_t r = 0; const VorXTRegion* region : bodyOf(_xtBodies[b]).regions) {
            for (std::size_t s = 0; const VorXTShell* shell : impl(*region).shells) {
                for (std::size_t f = 0; const VorXTFacade* facade : impl(*shell).facades) {
                    // A face with both sides in use is reached through two facades. visits.first
                    // lets it through once, so its own new color isn't reported as overwritten.
                    if (VorXTFace* face = impl(*facade).face;
                        face && impl(*face).attribs.num(VorXTMATERIAL) && visits.first(*face))
                        all &= populateColor(*this, impl(*face),
                                             number("Body#", b) + number(" Region#", r) +
                                                 number(" Shell#", s) + number(" Facade#", f),
                                             faults);
                    // Skipped facades count as well, so the numbers in a message are places in the
                    // lists: the fourth facade in the first shell of the second region of the
                    // first body is "Body#0 Region#1 Shell#0 Facade#3".
                    ++f;
                }
                ++s;
            }
            ++r;
        }
    return all;
}
