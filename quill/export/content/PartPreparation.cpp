/*
 * Takes the parts of a file one by one through precise geometry, meshed levels, simplification,
 * strips and solids, and tells in properties how that was done. prepareParts runs the loop and
 * preparePart does the work for one part, with makeLowerLevels for what follows the meshes. The
 * host's latest answer is kept in _response, and the steps look at it to see whether they may go
 * on. Results are kept in the run by part, so a part that several files share is prepared once.
 * Strips may be put off, and are finished before solids join a part and at the end of the loop.
 */
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/content/ToldProperties.h>
#include <quill/export/files/FileExport.h>
#include <quill/export/files/JtVersionContent.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/export/precise/PreciseJob.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/shapes/sets/_VorPrim.h>
#include <quill/tarn/base/text/Digits.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>
#include <ctime>
#include <ranges>

// What happens to each part of a file before its nodes are joined: precise geometry, levels of detail, and
// properties that tell how they were made.

namespace quill {
namespace {

// Goes through tell, so the next export can take the property back.
void putText(_VorPart& part, const VorString& key, const std::string& text,
             VorProperty::Visibility visibility = VorProperty::VorPUBLIC_SHARED) {
    VorProperty* property = VorEntityFactory::createProperty(key, toVorString(text), 1, 1);
    property->setVisibility(visibility);
    tell(part, property);
}

// Fixed notation, so 0.5 becomes "0.500000" and small numbers get no exponent.
std::string sixDecimals(double number) {
    return std::string(Jt::Digits(number, std::chars_format::fixed, 6));
}

void putDate(_VorPart& part, bool utc) {
    const std::time_t now = std::time(nullptr);
    std::tm t{};
    if (utc)
        gmtime_r(&now, &t);
    else
        localtime_r(&now, &t);
    // The month stays as the C library counts it, from 0, so January is 0, while the year gets its
    // 1900 back. A leap second may come as 60 and is written as 59.
    tell(part, VorEntityFactory::createProperty("Translation Date", short(t.tm_year + 1900), short(t.tm_mon),
                                                short(t.tm_mday), short(t.tm_hour), short(t.tm_min),
                                                short(std::min(t.tm_sec, 59)), 1, 1, utc));
}

// Solids that the import left out count too, so a part can hold some though both lists are empty.
bool holdsSolids(_VorPart& part) {
    return !part.primShapes().empty() || part.advPrims() ||
           part.loadState().leftOut().kinds & LoadState::SOLIDS;
}

/// New levels begin with the meshes of the last one, if need be, which would vanish from a distance.
void addSolids(_VorPart& part, const auto& solids, bool withMeshes) {
    for (int i = 0; i < std::ssize(solids); ++i) {
        JtNode& levels = part.ensureRangeLOD();
        // Levels are filled from the front, so i is at most the number of children, and one new
        // group is enough. With meshes, it begins with the vertex shapes of the level before,
        // which is a group by now; solids added there are not taken along unless they are vertex
        // shapes themselves.
        if (i == levels.numChildren()) {
            const auto group = Jt::make<JtGroup>();
            if (withMeshes && i > 0)
                for (const Jt::SharedPtr<JtNode>& shape : levels.child(i - 1)->children())
                    if (shape->isA(JtVertexShape::classTypeID())) group->appendChild(shape);
            levels.appendChild(group);
        }
        // A level that is a bare shape gets a group in its place, to have room for solids beside
        // it. The shared pointer keeps the shape alive between leaving the levels and joining the
        // group.
        if (!levels.child(i)->isA(JtGroup::classTypeID())) {
            const auto group = Jt::make<JtGroup>();
            const Jt::SharedPtr<JtNode> level = levels.child(i);
            levels.replaceChild_(i, group);
            group->appendChild(level);
        }
        for (const VorEntityPtr<VorEntity>& solid : solids[std::size_t(i)]) {
            _VorPrim* set = _VorPrim::cast(solid);
            if (!set || !set->_getJtPrimSet()) continue;
            set->applyMaterial();
            levels.child(i)->appendChild(Jt::SharedPtr<JtNode>(set->_getJtPrimSet()));
        }
    }
}

/// Whether precise geometry has joined meshes that were once made of some, perhaps of the same.
bool joinsOldMeshes(_VorPart& part) {
    // Looks at the first level of polygon shapes alone. One strip set that still comes from the
    // file is enough, provided the file's levels were marked as made neither of faces nor of
    // bodies.
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    const _VorBrep* const brep = part.brep();
    return part.isMeshed() && !file.ofFaces && !file.ofBodies && !part.polyShapes().empty() &&
           ((brep && brep->hasFaces()) || part.hasXTBrepData()) &&
           std::ranges::any_of(part.polyShapes().front(), [&](VorEntity* shape) {
               return shape->isOfType(VorEntity::VorTRISTRIPSET) &&
                      _VorShape::cast(static_cast<VorShape*>(shape))->isFromFile(part);
           });
}

} // namespace

void FileExport::prepareParts() {
    if (_run._exporter._statusCB) {
        _run.tell(X::VorSTATUS_PROGRESS, _run._partsDone, _run._partsTotal);
        _response = _run.tell(X::VorSTATUS_MESSAGE, 0, 0);
    }
    for (int number : _content.parts) {
        // An abort, from the message above or from a part, ends the loop. The strips that were put
        // off are finished even then.
        if (_response == X::VorRESPONSE_ABORT) break;
        preparePart(part(number));
    }
    _run._ahead.finishStrips();
}

void FileExport::preparePart(_VorPart& part) {
    _VorCADExporter& exporter = _run._exporter;
    const LodParameters& lods = exporter.lods();
    const ExportOptions& options = _run._options;
    // Counted before the check for known parts, so progress moves on for a part that an earlier
    // file has prepared.
    const int done = ++_run._partsDone;

    std::unique_ptr<PreparedPart>& prepared = _run._prepared[&part];
    // Nothing is made again, but this file needs the version features that the part asked for the
    // first time.
    if (prepared) { // for an earlier file
        if (prepared->features) markFeatures(prepared->features);
        _anyProcessed = true;
        return;
    }
    const auto files = _run._filesOfParts.find(&part);
    prepared = std::make_unique<PreparedPart>(part, files == _run._filesOfParts.end() ? 1 : files->second);

    // Must come before anything is told below, or properties of the last export would be mixed
    // with those of this one.
    takeBackTold(part);
    // With an automatic version, this asks what the features marked so far require, so the answer
    // can change as more are marked. Otherwise the version that was chosen decides.
    const auto knows = [&](X::Options version, JtVersion number) {
        return options.is(X::VorJT_VERSION_AUTO) ? minimumVersion(versionContent.features()) >= number
                                                 : options.atLeast(version);
    };
    putDate(part, knows(X::VorJT_VERSION_101, {10, 1}));

    _run._ahead.makeFor(part);
    // An answer other than continue skips the precise geometry, and further down the lower levels
    // with the solids. Without a callback the geometry is processed whatever _response was.
    if (exporter._partPreCB) _response = exporter._partPreCB(&exporter, &part, done, _run._partsTotal);
    if (!exporter._partPreCB || _response == X::VorRESPONSE_CONTINUE) {
        _response = exporter._processPreciseGeom(part, prepared->xt, _run._faults);
        // Said once in a run, however many parts it applies to.
        if (!_run._hasToldOfOldMeshes && joinsOldMeshes(part)) {
            _run._hasToldOfOldMeshes = true;
            _run.fault(
                VorFault::VorJtBREP_TESSELLATION_FAULT, VorFault::VorWARNING_SEVERITY,
                "Precise geometry has joined meshes that were once made of some, and both are written. "
                "Delete the meshes if it takes their place, here and in other parts.",
                &part, part.name());
        }
        _anyProcessed = true;
    } else {
        _leavesOutGeometry |= part.hasPreciseGeometry();
    }

    // Parts with CAE ids are left out. With an automatic version, a part whose scene graph came
    // from face groups qualifies before the marked features call for 10.4; marking the feature
    // then has its say in the version.
    const bool byFaceGroup =
        _VorDebug::testOption(_VorDebug::VorPFGA_GENERATION_OFF, 0) && !hasCaeIds(part) &&
        (knows(X::VorJT_VERSION_104, {10, 4}) ||
         (options.is(X::VorJT_VERSION_AUTO) && part.getSceneGraphOrigin() == _VorPart::originFaceGroups));
    if (byFaceGroup) markFeatures(faceGroupAttributes);
    part._generatePolyLODs(_run._faults, byFaceGroup);

    if (part.rangeLOD()) {
        std::string levels;
        // Each number is followed by a space, the last one too: 0.5 and 0.25 give "0.500000
        // 0.250000 ".
        for (int i = 0; i < lods.count; ++i)
            levels += sixDecimals(lods.real(i, VorTessParams::VorADV_COMPRESS_LEVEL)) + " ";
        putText(part, "AdvCompressLODLevel", levels);
    }
    if (lods.compressionLevel != 0.0f) putText(part, "AdvCompressLevel", sixDecimals(lods.compressionLevel));

    // makeLowerLevels isn't called unless the answer so far is continue. If it is not called, or
    // returns false, the solids are missing from the file, which matters just for a part that has
    // some.
    if (_response != X::VorRESPONSE_CONTINUE || !makeLowerLevels(part))
        _leavesOutGeometry |= holdsSolids(part);
    if (_response == X::VorRESPONSE_CONTINUE) _response = _run.tell(X::VorSTATUS_MESSAGE, 0, 0, "  ");
    if (_response == X::VorRESPONSE_CONTINUE) _response = _run.tell(X::VorSTATUS_LOD_COUNT, 0, lods.count);

    for (int i = 0; i < lods.count; ++i)
        if (const VorString label = lods.label(i); !label.isEmpty())
            putText(part, toVorString("LODLabel" + std::to_string(i)), utf8(label));
    // An origin that the part has already is told again as it is: tell moves it behind the host's
    // properties and notes its old place. Otherwise the part gets "None", hidden.
    VorProperty* origin = nullptr;
    const VorString originKey("JT_PROP_ORIGINATING_BREPTYPE");
    if (part.getProp(originKey, origin))
        tell(part, origin);
    else
        putText(part, originKey, "None", VorProperty::VorHIDDEN_SHARED);
    JtRangeLOD* const levels = part.rangeLOD();
    part.levelsInFile().written = levels ? countMeshedLevels(part, *levels) : _VorPart::MeshedLevels();
    // Read last, when this part has marked all it needs, for the files that share the part later.
    prepared->features = versionContent.features();
}

// False when the host skips them, and with them the solids.
bool FileExport::makeLowerLevels(_VorPart& part) {
    _VorCADExporter& exporter = _run._exporter;
    const ExportOptions& options = _run._options;
    _response = _run.tell(X::VorSTATUS_PROGRESS, _run._partsDone, _run._partsTotal);
    // The one place that returns false. Later answers are kept for the caller but don't stop the
    // work here.
    if (_response != X::VorRESPONSE_CONTINUE) return false;
    const bool simplifies = options.is(X::VorPART_SIMPLIFY_ON), strips = options.is(X::VorRETRISTRIP_ON);
    if (simplifies) _response = _run.tell(X::VorSTATUS_MESSAGE, 0, 0, "Applying simplification levels...");

    const auto levels = Jt::SharedPtr<JtNode>(part.rangeLOD());
    // A part may have more levels than the exporter knows, which are none the worse for that.
    const bool keepsLevels =
        part.keepsLevelsOfFile || (levels && levels->numChildren() > exporter.lods().count);
    // With three levels known to the exporter, a part with five keeps them all as they are. So
    // does one that is to keep the levels of its file, or that has CAE ids.
    if (levels && simplifies && !keepsLevels && !hasCaeIds(part)) {
        memoryProfile("VOR CAD Exporter before LOD optimizer");
        if (!exporter._lodOptimiser.optimize(levels.get(), _run._ahead.stripper()))
            _run.fault(VorFault::VorLOD_FAULT, VorFault::VorWARNING_SEVERITY, "Unable to simplify LOD.",
                       &part);
        memoryProfile("VOR CAD Exporter after LOD optimizer");
    }
    if (strips) {
        _response = _run.tell(X::VorSTATUS_MESSAGE, 0, 0, "Optimizing tristrips...");
        if (levels && !hasCaeIds(part)) _run._ahead.strip(levels);
        // strip just queues the levels, to be done with those of other parts. A part with solids
        // can't wait, since the solids are added right below.
        if (holdsSolids(part)) _run._ahead.finishStrips(); // they stand beside finished meshes
    }
    addPrimitiveLevels(part);
    addAdvPrims(part);
    return true;
}

// Solids stand in the groups of the levels, beside the meshes. So do those in levels that the import left
// out, unless the host has changed the finest ones. Levels behind the last one have its solids.
void FileExport::addPrimitiveLevels(_VorPart& part) {
    const bool isLight = part.ulp() && !_run._options.is(X::VorINCLUDE_ULP_OFF);
    const LodParameters& lods = _run._exporter.lods();
    // Without a range LOD node, the number of levels in the file stands in.
    const int numMade = part.rangeLOD() ? part.rangeLOD()->numChildren() : part.levelsInFile().count;
    int numKnown = int(std::max(part.polyShapes().size(), part.primShapes().size()));
    const auto add = [&](_VorPart::Levels solids, bool withMeshes) {
        // Solids that reach the last known level are repeated behind it. With 2 known levels, 4
        // made and 2 of solids, levels 2 and 3 get the solids of level 1. Solids that end earlier,
        // say 1 level of 2 known, are left so, and the later levels get none.
        if (!solids.empty() && std::ssize(solids) >= numKnown)
            solids.resize(std::max(solids.size(), std::size_t(numMade)), solids.back());
        addSolids(part, solids, withMeshes);
    };
    // Light parts get no solids from the file, but those in primShapes are added below all the
    // same.
    if (!isLight) {
        const LevelsOfFile file(part);
        if (file.isJoined()) numKnown = int(part.primShapes().size());
        part.levelsInFile().taken.solids = !file.solids().empty();
        if (file.suitFinestSolids()) {
            numKnown = std::max(numKnown, part.levelsInFile().count);
            _VorPart::Levels solids = file.solids();
            // When the host has asked for a number of levels, the file's solids don't add more: 4
            // levels with a count of 2 become 2.
            if (lods.areAsked) solids.resize(std::min(solids.size(), std::size_t(lods.count)));
            add(std::move(solids), true);
        }
    }
    add(part.primShapes(), false);
}

} // namespace quill
