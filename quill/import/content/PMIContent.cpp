/*
 * Decides for a visited node whether its PMI and features are read now, wait, or are left out.
 * takePMI puts the core node's data into a holder, which either waits in the LoadState of the node
 * or goes straight to load_PMIAndFeatureInformation. loadPendingPMI later takes the holder from
 * there and runs the same function. What the options don't want is noted as left out, and
 * annotationsLeftOut opens the segment again to tell which kinds are there.
 */
#include <quill/import/content/PMIContent.h>

#include <quill/core/environment/ExportState.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/features/exchange/Exchange.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/import/ImportRun.h>
#include <quill/import/LateLoading.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/exchange/StringConverter.h>
#include <quill/pmi/store/Codes.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/pmi/PMIDataManager.h>
#include <quill/tarn/storage/JtPartition.h>

#include <optional>
#include <utility>

// PMI and features lie in one segment. Until somebody asks, nothing of it is unpacked.

using namespace quill;
using I = VorCADImporter;

namespace {

enum Wish : int { wantsPMI = 0x10, wantsFeatures = 0x20, wantsStrips = 0x40, wantsPaths = 0x80 };

// The PMI option depends on the kind of node: with VorPART_ONLY an assembly gets no wantsPMI, but
// it may still get wantsFeatures. The defaults of ImportOptions give 0x10 + 0x20 + 0x80 = 0xB0.
int wishesOf(const ImportOptions& options, const VorHierarchy& node) {
    const auto only = node.isOfType(VorEntity::VorPART) ? I::VorPART_ONLY : I::VorASM_ONLY;
    return (options.pmi == I::VorPART_AND_ASM || options.pmi == only ? wantsPMI : 0) |
           (options.features == I::VorFEATURE_ON ? wantsFeatures : 0) |
           (options.retristrip == I::VorPMI_RETRISTRIP_ON ? wantsStrips : 0) |
           (options.resolvePaths == I::VorPATH_RESOLVE_ON ? wantsPaths : 0);
}

// PMI and features lie together. Only the opened segment tells whether both are there.
unsigned unwantedIn(const PMIDataManager& core, int wishes) {
    const auto isFeature = [](const PMIDataGeneric& record) { return record.isOfType(pmi::codeFeature); };
    // Wire records count as neither kind, so a segment with nothing else in it reports nothing as
    // left out.
    const auto isPMI = [&](const PMIDataGeneric& record) {
        return !isFeature(record) && !pmi::isWireRecord(record, core);
    };
    const auto& records = core.pmiDataGenericArray();
    unsigned kinds = 0;
    if (!(wishes & wantsFeatures) && std::ranges::any_of(records, isFeature)) kinds |= LoadState::FEATURES;
    // Model views are PMI as well, even where no record is.
    if (!(wishes & wantsPMI) && (core.pmiModelViewArray().size() || std::ranges::any_of(records, isPMI)))
        kinds |= LoadState::PMI;
    return kinds;
}

// False means that the segment couldn't be unpacked, and then the unit hasn't been touched. An
// import passes waits and learns there whether something is still open; a late load passes null.
bool load_PMIAndFeatureInformation(_VorUnitHierarchy& unit, const KivMetaDataNode& holder, int wishes,
                                   VorEntityList* faults, bool* waits = nullptr) {
    {
        const pmi::StringConverterScope converter(pmiStringConverters.onImport, faults);
        if (!holder.ensurePMI() || !holder.getPMI()) return false;
    }
    const NamesInFile names(unit.unitNode());
    features::FeatureImport features(unit.unitNode(), faults);
    // References in the file go by its ids, which PMI of the node may have, or may have had.
    std::optional<_VorPMIDataManager> beside;
    // A node that has given out ids or has features already gets the PMI of the file in a manager
    // of its own, which is joined to the node's only after the import. Otherwise the file's ids
    // could meet those in use.
    if (const _VorPMIDataManager* const own = unit.get_VorPMIDataManager();
        (own && own->lastId() > 0) || !unit.features().empty())
        beside.emplace(unit.unitNode());
    _VorPMIDataManager* const manager = !(wishes & wantsPMI) ? nullptr
                                        : beside             ? &*beside
                                                             : &unit.ensurePMIDataManager();
    // What comes late finds its nodes at once: they may be about to get other names.
    const bool resolvePaths = !waits || wishes & wantsPaths;
    const pmi::ImportRequest request{.manager = manager,
                                     .features = wishes & wantsFeatures ? &features : nullptr,
                                     .retristrip = (wishes & wantsStrips) != 0,
                                     .resolvePaths = resolvePaths,
                                     .faults = faults,
                                     .waits = waits};
    pmi::importPMIData(unit.unitNode(), *holder.getPMI(), request);
    // handOver() stands first in the condition so that it also runs in a late load, where waits is
    // null.
    if (features.handOver(waits) && waits) *waits = true;
    if (manager && manager->hasData()) markFeatures(cadTags);
    if (manager && beside) unit.ensurePMIDataManager().join(*beside);
    return true;
}

} // namespace

void ImportRun::takePMI(const Visit& visit) {
    KivMetaDataNode& core = *visit.as<KivMetaDataNode>();
    const int wishes = wishesOf(_options, *visit.current);
    if (!core.havePMI()) return;
    _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(visit.current);
    // Nothing is unpacked here, so both kinds are noted on suspicion. The number in the file lets
    // annotationsLeftOut find the node again and look.
    if (!(wishes & (wantsPMI | wantsFeatures))) {
        leaveOut(visit.current, LoadState::PMI | LoadState::FEATURES, core);
        if (unit) unit->makeLoadState().leaveAnnotations(numberInFile(core));
        return;
    }
    // Comes after the test of the wishes, so nobody is warned about PMI that wasn't asked for.
    if (!unit) {
        post(VorInfo::VorWARN, "VorImporter::import()\n", "Unable to identify node for PMI.\n",
             "Skipping.\n");
        fault(VorFault::VorPMI_FAULT, "Unable to identify node for PMI. Skipping", visit.current);
        return;
    }
    // A holder of its own: it keeps nothing else of the file alive, and takes the unpacked form with it.
    const auto holder = Jt::make<KivMetaDataNode>();
    holder->pmiData() = core.pmiData();
    // Waiting needs all of these conditions; if one fails, the segment is read at once in the next
    // branch. A unit that already waits for PMI gets there, too, since its state has room for one
    // holder only.
    if (JtPartition* file = core.partition();
        file && _options.lateLoad && isAtLeast95(visit.major, visit.minor) &&
        !unit->loadState().comesAtOnce() && !unit->loadState().waitsFor(VorLateLoad::PMI) &&
        !core.propValue(JtString(leadsBesideKey))) {
        LoadState& state = unit->makeLoadState();
        state.pmi = holder;
        state.leave(VorLateLoad::PMI, sourceOf(*file).file);
    } else if (bool waits = false; load_PMIAndFeatureInformation(*unit, *holder, wishes, _faults, &waits)) {
        if (waits) _waitingPMI.emplace_back(visit.current);
        // The holder has its PMI unpacked by now, as loading only succeeds with it.
        if (const unsigned kinds = unwantedIn(*holder->getPMI(), wishes))
            leaveOut(visit.current, kinds, core);
    } else {
        unit->setContentLost();
        post(VorInfo::VorERROR, "VorCADImporter::import()\n", "Unable to read the PMI of '",
             visit.current->name(), "'.\n", openFailure());
        addFault(_faults, {VorFault::VorPMI_FAULT, VorFault::VorERROR_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                 "Unable to read the PMI of the node.", visit.current, visit.current->name());
    }
}

// The holder is taken out of the state before anything is read, so a second call finds none and
// returns false, also after a failed reading. The wishes come from the options of the import that
// left it.
bool quill::loadPendingPMI(_VorUnitHierarchy& unit) {
    LoadState& state = unit.makeLoadState();
    const Jt::SharedPtr<KivMetaDataNode> holder = std::exchange(state.pmi, nullptr);
    const int wishes = wishesOf(ImportedFile::optionsOf(state), unit.unitNode());
    if (!holder || !load_PMIAndFeatureInformation(unit, *holder, wishes, nullptr)) return false;
    if (const unsigned kinds = unwantedIn(*holder->getPMI(), wishes)) state.leaveOut(kinds, state.file());
    return true;
}

unsigned quill::annotationsLeftOut(const LoadState::LeftOut& leftOut) {
    const unsigned kinds = leftOut.kinds & (LoadState::PMI | LoadState::FEATURES);
    // Without a number, an open file or a metadata node at that place, the answer is what was
    // noted during the import.
    const Jt::SharedPtr<OpenFile> file = leftOut.annotated < 0 ? nullptr : openSourceOf(leftOut);
    auto* const core = file ? Jt::as<KivMetaDataNode>(file->content().at(leftOut.annotated)) : nullptr;
    if (!core) return kinds;
    const auto holder = Jt::make<KivMetaDataNode>();
    holder->pmiData() = core->pmiData();
    // No wishes at all, the 0, makes unwantedIn report each kind that the segment really holds.
    return holder->ensurePMI() && holder->getPMI() ? unwantedIn(*holder->getPMI(), 0) : kinds;
}
