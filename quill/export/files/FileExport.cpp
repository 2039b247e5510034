/*
 * Takes one file of an export from the check of its content to the stored partition. The
 * constructor puts fresh core nodes under the assemblies the file holds. write() then prepares the
 * parts, lets the host step in, connects the graph and has save() store it, and release() gives
 * back what was borrowed from the model. When write() returns early, the destructor does that
 * giving back. The files of a run share its prepared parts, the directories already made and the
 * batch of saved files, so the state left there matters to the next file.
 */
#include <quill/export/files/FileExport.h>

#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/VorDebug.h>
#include <quill/core/system/Files.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/files/Directories.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/export/files/JtVersionContent.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/vertices/AuxFields.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/Graph.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/JtStorageManager.h>
#include <quill/xt/sharing/Sharing.h>

#include <algorithm>
#include <filesystem>
#include <sstream>
#include <utility>

namespace quill {

// The pair keeps a reference to the old core node, so it outlives its replacement by the clone. A
// node without one is entered too, and gets null back later.
void CoreNodes::renew(_VorUnitHierarchy& node) {
    const Jt::SharedPtr<KivMetaDataNode> own = node.Jtmember();
    _units.emplace_back(&node, own);
    node.setJtmember(own ? Jt::clone(own, false).get() : nullptr);
}

// Entries are restored in the order they were made. A node must therefore be renewed once per
// object: of two entries the later one, which holds the first clone, would win.
CoreNodes::~CoreNodes() {
    for (const auto& [node, own] : _units) node->setJtmember(own.get());
}

PreparedPart::PreparedPart(_VorPart& part, int files) : filesLeft(files), _part(part) { _core.renew(part); }
PreparedPart::~PreparedPart() {
    // The geometry is cleaned up while the fresh core node is still in place, since _core gives
    // the old one back after this body. An exception must not leave a destructor, as that would
    // end the program.
    try {
        _part.cleanupGeom();
    } catch (...) { // the core node goes in any case
    }
}

// _content is set up before the blocks and keys, which take their size from its node count. _file
// refers into the run's vector, so that must not grow while this object lives.
FileExport::FileExport(ExportRun& run, int file)
    : _run(run), _file(run._files[std::size_t(file)]), _content(run._tree.contentOf(_file.head)),
      _blocks(_content.nodes.size() * (sizeof(JtInstance) + sizeof(JtStringPropAtom))),
      _nameKeys(*Jt::jtPropName, _content.nodes.size() + 1) {
    // Parts are passed over here: they get their fresh core nodes from PreparedPart, which can
    // outlast this file.
    for (int number : _content.nodes)
        if (_run._tree[number].type == VorEntity::VorASSEMBLY && _run._tree.holds(_content, number))
            _core.renew(*_run._tree[number].block->units());
}

// After a successful write() the lists are already empty, so this matters for the early returns.
// With false, the host gets no call that its parts are done.
FileExport::~FileExport() { release(false); }

// The cast is not checked, so the number must be that of a part.
_VorPart& FileExport::part(int number) const { return *_VorPart::cast(&_run._tree[number].block->node()); }

// What could not be read later would be missing in the new file, and the old one may be the last to have it.
bool FileExport::isWhole() const {
    // The loop goes on after the first loss, so that the host gets a fault for each node
    // concerned.
    bool whole = true;
    for (int number : _content.nodes) {
        const _VorUnitHierarchy* units = _run._tree[number].block->units();
        if (!units || !_run._tree.holds(_content, number)) continue;
        if (!units->loadState().isLost()) continue;
        whole = false;
        _run.fault(VorFault::VorLATE_LOAD_FAULT, VorFault::VorERROR_SEVERITY,
                   "Content of the node can't be had any more. The file that holds it is not written.",
                   &_run.node(number), _run.node(number).name());
    }
    return whole;
}

// Where the model's files were divided in another way, the root's may hold what belongs into this one.
bool FileExport::replacesOldFiles() const {
    return _file.replaces || (_run._owners->save() == FileOwners::inPlace && _run._files.front().replaces);
}

bool FileExport::write() {
    // This comes before any part is prepared or the host is called, so a file that can't be whole
    // costs nothing more.
    if (!isWhole()) return false;
    setJtPartitionVersion(_run._options, nullptr, false);
    prepareParts();
    if (_run._exporter._writeCB && !_run._isRootPassing) {
        const auto heads = _run.nodesOf(_content.heads);
        _run._exporter._writeCB(&_run._exporter, heads);
    }
    // Tested after the host's write callback, so that one is called even when the answer is to
    // abort.
    if (_response == X::VorRESPONSE_ABORT) return breakOff();
    // A lone part of which nothing was processed leaves no file to save. That counts as success,
    // and release(true) still lets the host hear that the part is done.
    if (_content.heads.size() == 1 && _content.parts.size() == 1 && !_anyProcessed) {
        release(true);
        return true;
    }
    // Skipped geometry alone is no obstacle. It becomes one where an old file would be replaced,
    // because its geometry would go with it.
    if (_leavesOutGeometry && replacesOldFiles()) {
        const char* const why =
            "The client skips parts with geometry that the old file may have. The file is not written.";
        post(VorInfo::VorERROR, "VorCADExporter::_partitionExport()\n", why, "\n");
        _run.fault(VorFault::VorEXPORT_CB_FAULT, VorFault::VorERROR_SEVERITY, why, &_run.node(_file.head),
                   toVorString(_file.name));
        return false;
    }
    connect();
    // Stops ahead of the "Saving" message, so the host isn't told of a save that doesn't come.
    if (_lacksResults) return false;
    if (_run.tell(X::VorSTATUS_MESSAGE, 0, 0, ("Saving " + _file.name).utf8().c_str()) ==
        X::VorRESPONSE_ABORT)
        return breakOff();
    if (!save()) return false;
    release(true);
    return true;
}

// Whoever stops the export must not lose the file that is there.
bool FileExport::breakOff() const {
    post(VorInfo::VorWARN, "VorCADExporter::_partitionExport()\n", "Part export aborted by client\n");
    _run.fault(VorFault::VorEXPORT_CB_FAULT, VorFault::VorWARNING_SEVERITY,
               "Part export aborted by client. The file is not written.", &_run.node(_file.head),
               toVorString(_file.name));
    return false;
}

// Until a file is written, each record of a host's mesh carries an identifier that keeps it apart from its
// equals.
void FileExport::hideRecordIdentifiers() {
    // A null identifier means there is no such field to look for.
    const JtGUID& identifiers = recordIdentifierField();
    if (identifiers.isNull()) return;
    JtSearchTraverser shapes(JtVertexShape::classTypeID());
    for (int number : _content.parts) {
        shapes.traverse(part(number).rangeLOD());
        for (JtNode* node : shapes.hits()) {
            auto* shape = static_cast<JtVertexShape*>(node);
            const auto mesh = shape->isPacked() ? nullptr : shape->topoMesh();
            const auto pool = mesh ? mesh->vtxRecPool() : nullptr;
            const auto field = pool ? pool->auxField(identifiers) : nullptr;
            // What was really unbound is noted with its pool, and release() binds exactly that
            // again, whether or not the save succeeded.
            if (field && unbindAuxField(pool.get(), field.get())) _hidden.emplace_back(pool, field);
        }
    }
}

void FileExport::traceBounds() const {
    const char* const thick = "++++++++++++++++++++++\n";
    const char* const thin = "----------------------\n";
    const auto point = [](const JtVec3f& p) {
        std::ostringstream out;
        out << "[" << p[0] << " " << p[1] << " " << p[2] << "]";
        return out.str();
    };
    const auto trace = [&](const char* what, int head) {
        // The values come from the partition that stands for the head's file. A box from 0 0 0 to
        // 2 4 4 has its center at [1 2 2] and, with a diagonal of 6, a radius of 3.
        JtPartition& file = _run.referenceTo(_run._tree[head].file);
        const JtBox3f box = file.bBox();
        post(VorInfo::VorMESSAGE, thin, what, _run.node(head).name(), ":\n",
             "\tbSphere: [center=", point((box.min + box.max) * 0.5f), ", radius=", 0.5f * box.diagonal(),
             "]\n", "\tBbox: [min=", point(box.min), ", max=", point(box.max), "]\n", "\tArea: ", file.area(),
             "\n");
    };
    post(VorInfo::VorMESSAGE, thick, _run.node(_file.head).name(), "\n", thick);
    for (int head : _content.heads) trace("Leaf Node: ", head);
    trace("Root Node: ", _file.head);
    post(VorInfo::VorMESSAGE, thick);
}

void FileExport::shareXT() {
    std::vector<_VorPart*> parts;
    for (int number : _content.parts) parts.push_back(&part(number));
    exportXTSharing(_run._options.chosen(X::VorEXPORT_XT_GEOM_SHARING), parts, &_run.node(_file.head),
                    _run._faults);
}

bool FileExport::save() {
    JtPartition& partition = *_file.partition;
    // With false, bounds that came from an import are left aside. This goes before the trace,
    // which then shows the bounds the host gave.
    _run.useStoredBounds(_file, false);
    if (_VorDebug::testOption(_VorDebug::VorEXPORT_BBOX, 1)) traceBounds();
    shareXT();
    hideRecordIdentifiers();
    setJtPartitionVersion(_run._options, &partition, true);
    // The index is the distance from the start of the vector, which holds because _file is one of
    // its elements.
    const int file = int(&_file - _run._files.data());
    // Old entries are carried over just for the head that comes first at this path. The run's own
    // entries follow after them.
    if (_run._owners->firstNodeIn(_run.pathOf(_file)) == _file.head) keepInfoSegment(partition, _file.old);
    writeInfoSegment(partition, _run._exporter._infoTexts);
    if (!_run._toBuffer) partition.infoSegment().insert(savedForKey, _run._mark);
    if (!_file.part.empty()) partition.infoSegment().insert(savedPartKey, JtString(_file.part));

    memoryProfile("VOR CAD Exporter before Tarn save");
    // Otherwise reportFailure() could read an error left by an earlier operation and give the
    // wrong reason.
    JtErrorState::clearError();
    if (_run._toBuffer) {
        const auto stream = Jt::make<Jt::MemoryByteStream>();
        if (!partition.saveAs(Jt::make<Jt::ProxyStorageLocation>(stream))) {
            reportFailure({});
            return false;
        }
        _run._buffer = stream;
    } else {
        // The storage manager may send the file elsewhere. Without a mapping the partition's own
        // location is used.
        const Jt::SharedPtr<JtStorageLocation> own = partition.storageLocation();
        const Jt::SharedPtr<JtStorageLocation> mapped = JtStorageManager::instance()->map(own.get());
        const Jt::SharedPtr<JtStorageLocation>& target = mapped ? mapped : own;
        JtString directory;
        dirname(target->name(), directory);
        // A directory is noted once it is known to exist, so further files in it skip the check. A
        // failed one stays out and is tried again.
        if (!_run._directories.contains(directory) && !ensureDirectory(target->name(), _run._faults))
            return lackDirectory();
        _run._directories.insert(directory);
        // The write step normally goes into the batch still to be done, so a true result from
        // save() needn't mean that the file is on the disk. For a passing root it is taken out and
        // run at once, and the batch gets its output instead.
        const auto wait = [&](Jt::FileOfBatch written) {
            if (_run._isRootPassing && written.write) // which may fail alone: the others are good without it
                written.output = std::exchange(written.write, nullptr)();
            _run._saved.add(std::move(written), file, _file.mustBeNew);
        };
        if (!partition.saveAs(target, wait)) {
            reportFailure(target->name());
            return false;
        }
    }
    memoryProfile("VOR CAD Exporter after Tarn save");
    partition.close();
    memoryProfile("VOR CAD Exporter after Tarn close");
    return true;
}

// The answer is false either way. The option just decides whether this further fault is raised.
bool FileExport::lackDirectory() const {
    if (!_run._options.is(X::VorCUSTOM)) return false;
    const char* const why = "Failed to locate subdirectory when exporting using VorCUSTOM";
    _run.fault(VorFault::VorDIRECTORY_FAULT, VorFault::VorERROR_SEVERITY, why, nullptr,
               toVorString(_file.directory));
    post(VorInfo::VorERROR, why, "\n");
    return false;
}

/// The deepest node of a file that has too many levels; -1 when it hasn't. A node lies below its place, and
/// that below the assembly around it.
static int tooDeep(ExportTree& tree, const ExportTree::FileContent& content) {
    // Depths are measured here because chooseFiles() does so only for more than one file. Each
    // step down counts twice, for node and place. Were the limit 100, 48 steps would give 96,
    // below 98, and pass, while 49 give 98 and are too deep. The first node must be the file's
    // top.
    tree.measureDepths();
    const auto depth = [&](int number) { return tree[number].depth; };
    const int deepest = *std::ranges::max_element(content.nodes, {}, depth);
    return 2 * (depth(deepest) - depth(content.nodes.front())) < Jt::deepestGraph - 2 ? -1 : deepest;
}

void FileExport::reportFailure(const JtString& name) {
    const char* const heading = "VorCADExporter::_partitionExport()\n";
    VorEntity* const head = &_run.node(_file.head);
    if (_run._toBuffer) {
        post(VorInfo::VorERROR, heading, "Failure writing to memory buffer", "\n\tAborting...\n");
        _run.fault(VorFault::VorBUFFER_WRITE_FAULT, VorFault::VorERROR_SEVERITY,
                   "Failure writing to memory buffer. Aborting...", head);
        return;
    }
    // Not supported can have other causes, so the depth is checked before it is blamed. Without an
    // error the code is 0, which ends as an unknown fault.
    const JtError* error = JtErrorState::error();
    const int deepest = error && error->code() == JtNOT_SUPPORTED ? tooDeep(_run._tree, _content) : -1;
    if (deepest < 0) return _run.reportUnsaved(_file, name, error ? error->code() : 0);
    const std::string why = "Failure writing .jt file: \"" + name.utf8() + "\". Aborting... ( A file holds " +
                            std::to_string(Jt::deepestGraph) + " levels of nodes and their places; '" +
                            _run._tree[deepest].block->nameText().utf8() + "' lies deeper ).";
    post(VorInfo::VorERROR, heading, why, "\n");
    _run.fault(VorFault::VorFILE_GENERAL_FAULT, VorFault::VorERROR_SEVERITY, why, &_run.node(deepest),
               toVorString(name));
}

void ExportRun::reportUnsaved(const File& file, const JtString& name, int errorCode) const {
    const char* const heading = "VorCADExporter::_partitionExport()\n";
    struct Reason {
        int error;
        const char* text;
        VorFault::FaultCode code;
    };
    // Three errors share the fault for creating a file, so the text is what tells them apart. A
    // code that isn't listed keeps the general reason set below.
    static constexpr Reason reasons[] = {
        {JtBAD_FILE, "Unable to create the specified file when saving", VorFault::VorFILE_CREATE_FAULT},
        {JtNO_FILE, "Unable to write file", VorFault::VorFILE_CREATE_FAULT},
        {JtFILE_EXISTS, "Somebody else has written it meanwhile. Save again", VorFault::VorFILE_CREATE_FAULT},
        {JtUNWRITABLE, "File is unwritable", VorFault::VorFILE_PERMISSIONS_FAULT},
        {JtWRITE, "Failure of write operation", VorFault::VorFILE_WRITE_FAULT},
        {JtDISK_FULL, "No space left on device", VorFault::VorFILE_DISKFULL_FAULT},
    };
    Reason reason{0, "Unknown file fault", VorFault::VorFILE_GENERAL_FAULT};
    for (const Reason& known : reasons)
        if (known.error == errorCode) reason = known;
    post(VorInfo::VorERROR, heading, "Failure writing .jt file: ", name, "\n\tAborting...\n");
    post(VorInfo::VorERROR, reason.text, "\n");
    fault(reason.code, VorFault::VorERROR_SEVERITY,
          "Failure writing .jt file: \"" + name.utf8() + "\". Aborting... ( " + reason.text + " ).",
          &node(file.head), toVorString(name));
}

// Takes the geometry off the parts again, unless they are kept for the next file.
void FileExport::release(bool written) {
    // The identifiers go back first, while the parts still have their prepared geometry.
    for (const auto& [pool, field] : _hidden) pool->bindAuxField(field);
    _hidden.clear();
    if (_file.partition) _file.partition->removeAllChildren();
    const int count = int(_content.parts.size());
    for (int i = 0; i < count; ++i) {
        _VorPart& done = part(_content.parts[std::size_t(i)]);
        const auto prepared = _run._prepared.find(&done);
        // A part meant for two files goes from 2 to 1 here and stays prepared. The second file
        // brings it to 0, and erasing it cleans up the geometry and restores the core node.
        if (prepared != _run._prepared.end() && --prepared->second->filesLeft <= 0)
            _run._prepared.erase(prepared);
        // Called after the erasure, so the host sees a part that no later file needs with its own
        // core node back.
        if (written && _run._filesOfParts.empty() && _run._exporter._partPostCB)
            _run._exporter._partPostCB(&_run._exporter, &done, i, count);
    }
    // Emptied so that the destructor's call after a successful write doesn't count the same parts
    // down twice.
    _content.parts.clear();
}

} // namespace quill
