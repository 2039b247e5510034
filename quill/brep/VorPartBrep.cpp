/*
 * Attaches B-reps and harnesses to a part, and makes, stores and tessellates the ULP derived from
 * its precise geometry. A B-rep keeps a list of the parts that show it: setBrep updates it, and
 * partsWith walks it to get from a wire to its parts. Both setBrep and setWrep go through
 * VorLateLoad::beforeChange before they replace anything. generateULP builds from XT bodies or
 * else from the B-rep, and setUlp notes which B-rep and face edition were current, so that
 * isUlpOutdated can tell later whether they still match.
 */
#include <quill/attributes/layers/LayerData.h>
#include <quill/brep/VorWire.h>
#include <quill/brep/VorWrep.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/ulp/DisplacedGeometry.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/Faults.h>
#include <quill/core/LateLoad.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/UnitNames.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorPFGAConverter.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtBrepColors.h>
#include <quill/tarn/precise/JtXTBrep.h>

#include <algorithm>
#include <utility>

using namespace quill;

// A part's B-rep, its harnesses, and the light form of its precise geometry.

namespace quill {
// Takes out one entry, found by address, so a part that stands in the list twice stays in it once.
// setBrep relies on that.
void leaveBrep(VorEntity* brep, const _VorPart* part) {
    if (!brep) return;
    auto& parts = static_cast<_VorBrep*>(brep)->parts;
    parts.remove(std::size_t(std::ranges::find(parts, part) - parts.begin()));
}
} // namespace quill

int VorPart::setBrep(VorBrep* brep) {
    Call call(this, className, "setBrep");
    if (call) call.in("brep", brep);
    part().prepareNewGeometry();
    if (part().ulp() && part().ulp()->displaced) part().ulp()->displaced->brep.reset();
    // Joining the new B-rep before leaving the old one keeps the list right when the same one is
    // set again: one entry becomes two, then one. The old B-rep is left while _brep still points
    // to it, since the assignment may drop its last reference.
    if (brep) impl(*brep).parts.push_back(&part());
    leaveBrep(part()._brep, &part());
    part()._brep = brep;
    _VorPart::LevelsInFile& file = part().levelsInFile();
    // Null makes this true again. Otherwise it turns false once a B-rep with the index in
    // file.brep is set, and no other B-rep set after that makes it true.
    file.areKept = !brep || (file.areKept && brep->allocIndex() != file.brep);
    return call.status(1);
}

int VorPart::getBrep(VorBrep*& brep) {
    return getValue(this, "getBrep", "brep", brep, part().brep(), part().brep());
}

int VorPart::setWrep(VorWrep* wrep) {
    Call call(this, className, "setWrep");
    if (call) call.in("wrep", wrep);
    VorLateLoad::beforeChange(this);
    // A reader that still waits is dropped, or the next call of wrep() would run it and overwrite
    // what is set here.
    part()._pendingWrep = nullptr;
    part()._wrep = wrep;
    return call.status(1);
}

int VorPart::getWrep(VorWrep*& wrep) {
    Call call(this, className, "getWrep");
    if (call) call.out("wrep", wrep);
    // This may run a pending reader, so even a getter can change the part.
    wrep = part().wrep();
    return call.status(wrep != nullptr);
}

// Answers false only when the part is still away after the load and waits for its XT B-rep. The
// away mark comes off before the load, so that what counts is the state the load leaves.
bool _VorPart::prepareNewGeometry() {
    VorLateLoad::beforeChange(this);
    if (loadState().isAway()) makeLoadState().setAway(false); // the file may be back
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    return !loadState().isAway() || !loadState().waitsFor(VorLateLoad::XT_BREP);
}

_VorBrep* _VorPart::brep() const { return static_cast<_VorBrep*>(_brep.get()); }

_VorULP* _VorPart::ulp() const { return static_cast<_VorULP*>(_ulp.get()); }

void _VorPart::setUlp(_VorULP* ulp) {
    _ulp = ulp;
    // The whole record is reset first, so nothing noted for the previous ULP, bodiesChanged
    // included, carries over. Without a B-rep it stays that way.
    _ulpSource = {};
    if (ulp && brep()) _ulpSource = {brep()->allocIndex(), brep()->faceEdition().number()};
}

// Take a ULP set while B-rep 7 was at face edition 3. It is outdated once B-rep 7 reaches edition
// 4, or once another B-rep that has faces takes its place. With no B-rep, or another one without
// faces, only bodiesChanged counts.
bool _VorPart::isUlpOutdated() const {
    const _VorBrep* const now = brep();
    const bool isSource = now && now->allocIndex() == _ulpSource.brep;
    return _ulp && (_ulpSource.bodiesChanged ||
                    (isSource ? now->faceEdition().number() != _ulpSource.faces : now && now->hasFaces()));
}

void _VorPart::setWrepLater(std::function<VorEntityPtr<VorWrep>()> read) { _pendingWrep = std::move(read); }

VorWrep* _VorPart::wrep() {
    if (_pendingWrep) {
        // The reader is cleared before it runs, so it runs once, and a call of wrep() from inside
        // it doesn't start it again. A null result counts as lost content.
        _wrep = std::exchange(_pendingWrep, nullptr)().get();
        if (!_wrep) setContentLost();
    }
    return static_cast<VorWrep*>(_wrep.get());
}

void _VorPart::loadBrepAndUlp() {
    // Called for its effect: it runs a pending reader, which marks lost content by itself. Below,
    // wires are loaded only when the JT B-rep was.
    wrep();
    if ((brep() && !(brep()->loadJtBrep() && brep()->loadWires())) || (ulp() && !ulp()->ulpBrep()))
        setContentLost();
}

void quill::removeWires(VorPart& part, const std::function<bool(VorWire&)>& isUnwanted) {
    _VorBrep* const brep = _VorPart::cast(&part)->brep();
    if (!brep || brep->areWiresInFile()) return;
    // Backwards, so that a removal shifts only wires that were already looked at.
    for (int i = brep->wires().size(); --i >= 0;)
        if (isUnwanted(*brep->wires().at(i))) brep->wires().remove(i);
}

int VorPart::tessellateVorBrep(const VorTessParams* TessParams, VorEntityList*& TessResults) {
    Call call(this, className, "tessellateVorBrep");
    if (call) {
        call.in("TessParams", TessParams);
        call.out("TessResults", TessResults);
    }
    // The pointer is cleared on every path, even when the call fails later; a list it held is not
    // released here.
    if (std::exchange(TessResults, nullptr))
        post(VorInfo::VorWARN,
             "VorPart::tessellateVorBrep - TessResults is non-NULL... may be leaking memory!\n");
    if (!TessParams) {
        post(VorInfo::VorWARN, "VorPart::tessellateVorBrep - Requires non-NULL tessellation parameters.\n");
        return call.status(0);
    }
    _VorBrep* const brep = part().brep();
    return call.status(brep && brep->tessellate(const_cast<VorTessParams*>(TessParams), TessResults));
}

// The light form

int VorPart::hasULP() { return Call(this, className, "hasULP").status(part().ulp() != nullptr); }

int VorPart::generateULP(float precision) {
    Call call(this, className, "generateULP");
    if (call) call.in("precision", precision);
    return call.status(part().generateULP(precision, nullptr));
}

int _VorPart::generateULP(float precision, VorEntityList* faults) {
    constexpr auto warning = VorFault::VorWARNING_SEVERITY, error = VorFault::VorERROR_SEVERITY;
    const char* const heading = "VorPart::generateULP. ";
    // Answers 0, so that an error can leave with "return report(...)". For a warning the value is
    // dropped and the work goes on.
    const auto report = [&](VorFault::FaultSeverity severity, const char* why, const char* line = nullptr) {
        addFault(faults, {VorFault::VorULP_FAULT, severity, VorFault::VorEXPORT_CATEGORY}, why, this, name());
        post(severity == error ? VorInfo::VorERROR : VorInfo::VorWARN, heading, line ? line : why, "\n");
        return 0;
    };
    // Negated so that NaN is refused too. Both limits are allowed: 0.1f passes, 0.2f doesn't.
    if (!(precision >= 0.001f && precision <= 0.1f)) {
        addFault(faults, {VorFault::VorULP_FAULT, warning, VorFault::VorEXPORT_CATEGORY},
                 "Precision out of range.", this, precision);
        post(VorInfo::VorERROR, heading, "Precision out of range.\n");
        return 0;
    }
    double scale = 1;
    // A part without a usable unit is still converted, at scale 1. It is set again because the
    // failed call may have written to it.
    if (JtString unit;
        !unitName(getUnitsValue(), unit, false) || !Jt::PartUtil::obtainScaleToXtFromUnit(unit, scale)) {
        report(warning, "Unable to get scale from part.");
        scale = 1;
    }

    VorLateLoad::beforeChange(this);
    // Asked twice: first to decide whether to load, then to judge what is there after the load.
    if (hasXTBrepData()) VorLateLoad::load(this, VorLateLoad::EVERYTHING);
    if (hasXTBrepData() && brep() && brep()->hasFaces()) // an export takes off what the light form replaces
        return report(error, "The part has XT bodies and a JT B-rep: the light form holds only one of them.");
    const auto made = Jt::make<_VorULP>();
    bool colored = true;
    // XT bodies take precedence; the B-rep is the source only when there are none. Either way the
    // new ULP stays local until it is complete.
    if (_xtBrep) {
        if (!made->fromXTBrep(_xtBrep, scale, precision, true))
            return report(error, "XT B-REP -> ULP conversion.");
        colored = made->paletteFromXTBrep(_xtBrep.get());
    } else if (_VorBrep* const source = brep()) {
        memoryProfile("VorPart::generateULP before VOR->JT Brep");
        source->convertToJtBrep(this, faults);
        memoryProfile("VorPart::generateULP after VOR->JT Brep");
        // Without a JT B-rep there is nothing to convert. If the source has wires, that ends with
        // 0 and no message from here; otherwise it is an error.
        if (!source->jtBrep()) return source->hasWires() ? 0 : report(error, "VOR -> JT Brep problem.");
        if (!made->fromJtBrep(source->jtBrep(), scale, precision, true))
            return report(error, "JT B-REP -> ULP conversion.");
        _VorEntityList buckets;
        source->prepareAttributeBuckets(&buckets);
        // Without buckets, colored stays true and no warning about materials follows.
        if (buckets.size() > 0) colored = made->paletteFromBrepBuckets(source->jtBrep().get(), buckets);
    } else {
        return report(error, "No BRep to generate ULP from!", "No Brep to generate ULP from!");
    }
    if (!colored) report(warning, "Unable to update ULP materials.");
    for (std::uint32_t face : made->ulpBrep()->facesLeftOut())
        report(warning,
               ("Face " + std::to_string(face) + " could not be converted and is left out.").c_str());
    // Each failure above returns before this, so the previous ULP stays in place unless a new one
    // was made.
    setUlp(made.get());
    return 1;
}

int VorPart::tessellateULP(const VorTessParams* tessParams, VorEntityList*& tessResult) {
    Call call(this, className, "tessellateULP");
    if (call) {
        call.in("tessParams", tessParams);
        call.out("tessResult", tessResult);
    }
    tessResult = nullptr;
    if (!part().ulp()) return call.status(0);
    // Without tessParams these keep their defaults.
    JtBrepTessParams tolerances;
    if (tessParams && static_cast<const _VorTessParams*>(tessParams)->toJtBrepTessParams(tolerances) != 1) {
        post(VorInfo::VorDEBUG, "Unable to get JtBrepTessParams from VorTessParams.");
        return call.status(0);
    }
    const char* const heading = "VorPart::tessellateULP - ";
    Jt::SharedPtr<JtTriStripSet> whole;
    std::vector<std::uint32_t> failed;
    const int done = tessellateUlpPart(*part().ulp(), tolerances, whole, &failed);
    // A face that fails costs only itself and a warning; the whole call fails only when done is 0.
    for (std::uint32_t face : failed)
        post(VorInfo::VorWARN, heading, "Face ", face, " could not be tessellated and is left out.\n");
    if (!done) {
        post(VorInfo::VorWARN, heading, "Failure during tessellation.\n");
        return call.status(0);
    }

    // The converter works on a group, so the one set goes under a temporary group. The shapes are
    // then collected from it, and it lets go of them.
    const auto group = Jt::make<JtGroup>();
    group->appendChild(whole);
    _VorPFGAConverter(this).convertFromPFGA(group.get(), nullptr);
    Jt::SharedPtrVec<JtShape> cores;
    Jt::collectShapeNodes(*group, JtTriStripSet::classTypeID(), cores);
    group->removeAllChildren();
    VorEntityPtr<VorEntityList> list = new _VorEntityList;
    for (const Jt::SharedPtr<JtShape>& core : cores) {
        // The material has to be read before the attributes are removed; it is put back below as
        // an attribute of the new set.
        const Jt::SharedPtr<Jt::Material> material = Jt::firstAttribute<Jt::Material>(*core);
        core->removeAllAttributes();
        const VorEntityPtr<_VorTriStripSet> set = new _VorTriStripSet;
        // Empty sets are skipped, so the list may come out empty and the status still be 1.
        if (!set->init(core.get()) || set->numOfSets() == 0) continue;
        if (material) set->addAttrib(materialOfInstance(*material));
        list->append(set);
    }
    tessResult = list.handOut();
    return call.status(1);
}

// For a wire in several B-reps, the parts of each follow one another and repeats are not filtered
// out. An entity that is no _VorWire gives an empty list.
std::vector<const VorHierarchy*> quill::partsWith(const VorEntity& wire) {
    std::vector<const VorHierarchy*> parts;
    if (const auto* known = dynamic_cast<const _VorWire*>(&wire))
        for (const _VorBrep* brep : known->breps)
            parts.insert(parts.end(), brep->parts.begin(), brep->parts.end());
    return parts;
}
