/*
 * Lists the importer's settings and settles those that depend on each other. Most rows send their
 * value straight to the importer through a setter and read it back through a getter. Five rows
 * have no way to apply: the switches for B-rep, facets and levels, and the two newer options that
 * can overrule them. Their values are weighed together in updateOrmJTRead, which needs to know
 * which of them came from a file. Applying them row by row would let the last one win.
 */
#include <quill/config/settings/SettingWays.h>
#include <quill/config/values/GroupValues.h>

using namespace quill;
using I = VorCADImporter;

namespace {

// An option of the importer that has a setter and a getter of its own
template <class Value, auto set, auto get> struct Member;
// Setter and getter must share one Option type. A pair that doesn't match falls back to the
// template above, which has no body, and so doesn't compile.
template <class Value, class Option, void (I::*set)(Option), Option (I::*get)()>
struct Member<Value, set, get> {
    // The casts let an enum travel as an int. The setter always answers true, so a warning can
    // come only from the option check in apply.
    static constexpr Way way{apply<[](Importer& i, Value v) { return (i.*set)(Option(v)), true; }>,
                             take<[](Importer& i) { return Value((i.*get)()); }>};
};
template <class Value, auto set, auto get> constexpr Way member = Member<Value, set, get>::way;

// Two switches can't name every choice. They stay out of a file then, where brepLoadOption tells it.
template <I::BrepLoadOption alone>
bool takeDetected(const Setting&, VorCADExporter*, VorCADImporter* importer, _VorConfigItem& item) {
    auto* value = dynamic_cast<VorConfigBoolData*>(item.data());
    const I::BrepLoadOption option = importer->brepLoadOption();
    const bool sayable = option != I::VorBREP_AND_TESS_BY_TYPE && option != I::VorNO_GEOM;
    item.setWritten(sayable);
    // Both switches run through here. Just the one for B-rep posts, so the warning comes once.
    if (!sayable && alone == I::VorBREP_ONLY)
        post(VorInfo::VorWARN, "VorConfig::load( VorCADImporter* )", lineEnd,
             "detectBrep and detectFacets unable to capture value skipping items from output", lineEnd);
    // VorBREP_AND_TESS turns both switches on, VorBREP_ONLY just detectBrep. VorBREP_ELSE_TESS
    // leaves both off, which brepOption reads back as the same option.
    if (value && sayable) value->setValue(option == alone || option == I::VorBREP_AND_TESS);
    // An option that can't be said is no failure: takeSettings would otherwise post a second
    // warning and make the load fail.
    return value != nullptr;
}

// One call gives the option and fills in the level. The return type matters too: KindOf finds the
// item's data class by it.
VorConfigLoadLODControlData::Levels levels(Importer& importer) {
    VorConfigLoadLODControlData::Levels levels;
    levels.option = importer.shapeLoadOption(levels.lod);
    return levels;
}

// clang-format off
constexpr Setting importer[] = {
    {"detectBrep", flag(false), true, {nullptr, takeDetected<I::VorBREP_ONLY>}},
    {"detectFacets", flag(false), true, {nullptr, takeDetected<I::VorTESS_ONLY>}},
    {"detectLODs", flag(true), true,
     {nullptr, take<[](Importer& i) { return i.options().shapes == I::VorALL_LODS; }>}},
    {"loadLODControl", {makeValue<VorConfigLoadLODControlData>}, true, {nullptr, take<levels>}},
    {"detectPMI", option<VorConfigDetectPmiOptionData>(I::VorPART_AND_ASM), true,
     member<int, &I::setPMILoadOption, &I::pmiLoadOption>},
    {"explodeAsmInstances", flag(true), true, member<bool, &I::setAssemblyOption, &I::assemblyOption>},
    {"detectULP", flag(true), true,
     {apply<[](Importer& i, bool v) { return i._setULPLoadOption(v), true; }>,
      take<[](Importer& i) { return i.options().ulp; }>}},
    {"autoULPTess", flag(false), true,
     {apply<[](Importer& i, bool v) { return i._setULPAutoTess(v), true; }>,
      take<[](Importer& i) { return i.options().ulpTessellate; }>}},
    {"detectFeature", flag(true), true, member<bool, &I::setFeatureLoadOption, &I::featureLoadOption>},
    {"retristripPMI", flag(false), true, member<bool, &I::setPMIRetristripOption, &I::pmiRetristripOption>},
    {"brepLoadOption", option<VorConfigBrepLoadOptionData>(I::VorBREP_ELSE_TESS), true,
     {nullptr, take<[](Importer& i) { return int(i.brepLoadOption()); }>}},
    {"resolvePaths", flag(true), true, member<bool, &I::setPathResolveOption, &I::pathResolveOption>},
    {"sttLoadOption", option<VorConfigSTTLoadOptionData>(I::VorSTT_LOAD_DETECT), true,
     member<int, &I::setSTTLoadOption, &I::sttLoadOption>},
};
// clang-format on

bool isFromFile(const VorConfigData* value) { return value && value->getInConfigFile(); }

I::BrepLoadOption brepOption(const VorConfigJTReadData& items) {
    // The newer option counts only if a file gave it. Its default must not overrule the two
    // switches.
    if (isFromFile(items.brepLoadOption)) return I::BrepLoadOption(items.brepLoadOption->getValue());
    const bool brep = isOn(items.detectBrep), facets = isOn(items.detectFacets);
    // With detectBrep on and detectFacets off, both conditions fail and VorBREP_ONLY is left. Both
    // on give VorBREP_AND_TESS.
    if (brep || facets) return !brep ? I::VorTESS_ONLY : facets ? I::VorBREP_AND_TESS : I::VorBREP_ONLY;
    post(VorInfo::VorWARN, "VorConfig::update\n", "Both 'detectFacets' and 'detectBrep' are false.\n",
         "Use VorBREP_ELSE_TESS ...\n");
    return I::VorBREP_ELSE_TESS;
}

} // namespace

std::span<const Setting> quill::importerSettings() { return importer; }

int quill::updateOrmJTRead(VorCADExporter*, VorCADImporter* importer, VorConfigData* data) {
    const auto* items = dynamic_cast<VorConfigJTReadData*>(data);
    // An exporter's run comes here with a null importer. That is no error, so the answer is still
    // 1.
    if (!importer || !items) return 1;
    importer->setBrepLoadOption(brepOption(*items));

    // The older switch counts when only that stands in the file.
    const VorConfigLoadLODControlData* control = items->loadLODControl;
    const VorConfigBoolData* all = items->detectLODs;
    // If neither stands in a file, loadLODControl decides with the value it holds; if both do, it
    // wins as well. With only detectLODs false in the file, the importer gets VorHIGH_LOD. Without
    // either item, all levels are loaded.
    if (control && (isFromFile(control) || (all && !isFromFile(all))))
        importer->setShapeLoadOption(control->getValue().option, control->getValue().lod);
    else
        importer->setShapeLoadOption(!all || isOn(all) ? I::VorALL_LODS : I::VorHIGH_LOD, 0);
    return 1;
}
