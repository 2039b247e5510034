/*
 * Reads the first node of a file into a node that exists already. loadRoot opens the file,
 * compares its root with the node, loads what the node still has to read and asks obstacle whether
 * the two can be joined. Only then does it mark the node as unread with that file, so that
 * readFileOf does the actual reading. Refusals up to that point leave the node's name and load
 * state as they are for this file.
 */
#include <quill/hierarchy/nodes/LoadRoot.h>

#include <quill/core/CoreCalls.h>
#include <quill/core/Message.h>
#include <quill/core/text/UnitNames.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <filesystem>

namespace quill {
namespace {

bool openFile(const VorString& filename, const char* heading, const char* textForNoName,
              Jt::SharedPtr<JtPartition>& file) {
    if (filename.isEmpty())
        post(VorInfo::VorWARN, heading, textForNoName);
    else if (!openPartitionFile(JtString(), core(filename), nullptr, file))
        post(VorInfo::VorWARN, heading, "could not open file\n");
    else
        return true;
    return false;
}

// Looks at this node alone; obstacle asks it for the root and its direct children.
bool isPrecise(const JtNode& node) {
    const auto* part = Jt::as<const KivPartNode>(&node);
    return (part && (part->haveBrep() || part->haveWFRep() || part->haveXTBrep())) ||
           node.isA(JtWireSet::classTypeID()) || node.isA(Jt::AecShape::classTypeID()) ||
           node.isA(Jt::UlpShape::classTypeID());
}

/// What keeps a file from joining what the node holds; null when nothing does.
const char* obstacle(_VorUnitHierarchy& unit, const JtNode& root) {
    // isFull means precise geometry or primitives and implies hasGeometry. A part with mere shapes
    // is not full, so it can still take precise geometry in the same units.
    bool hasGeometry = false, isFull = false;
    if (_VorPart* part = _VorPart::cast(&unit.unitNode())) {
        isFull = part->hasPreciseGeometry() || part->advPrims();
        hasGeometry = isFull || part->hasShapes();
    } else {
        hasGeometry = _VorAssembly::cast(&unit.unitNode())->children().size() > 0;
    }
    JtString own;
    unitName(unit.getUnitsValue(), own, true);
    const JtString units = Jt::PartUtil::obtainMeasureUnit(&root);
    // Units matter only when there is geometry to mix with, and a file that names none is let
    // through.
    if (hasGeometry && !units.empty() && !(units == own)) return "The node has geometry in other units.\n";
    const bool isAnnotated = unit.unitNode().numPMI(VorEntity::VorPMIENTITY) > 0 || !unit.features().empty();
    // The cast relies on loadRoot having checked the kind of the root before.
    if (isAnnotated && static_cast<const KivMetaDataNode&>(root).havePMI())
        return "The node has PMI or features already, whose ids those of the file may have too.\n";
    if (isFull && (isPrecise(root) ||
                   std::ranges::any_of(root.children(), [](const auto& child) { return isPrecise(*child); })))
        return "The part has precise geometry already.\n";
    return nullptr;
}

// Compares the files themselves, so two spellings of one path match. With the error code, a path
// that can't be looked up gives false instead of an exception.
bool isReadFrom(const VorHierarchy& node, const JtPartition& file) {
    VorString from;
    const auto* place = Jt::as<JtFSStorageLocation>(file.storageLocation().get());
    std::error_code error;
    return node.getJtFilename(from) && place &&
           std::filesystem::equivalent(core(from).utf8(), place->path(), error);
}

} // namespace

bool loadRoot(_VorUnitHierarchy& unit, const VorString& filename, const char* heading,
              const char* textForNoName) {
    Jt::SharedPtr<JtPartition> file;
    if (!openFile(filename, heading, textForNoName, file) || !file->numChildren()) return false;
    VorUnitHierarchy& node = unit.unitNode();
    const JtNode& root = *file->firstChild();
    // A part takes only a part, and an assembly only a root that isn't one.
    if (!Jt::as<const KivMetaDataNode>(&root) ||
        node.isOfType(VorEntity::VorPART) != bool(Jt::as<const KivPartNode>(&root)))
        return false;

    VorLateLoad::beforeChange(&node);
    LoadState& state = unit.makeLoadState();
    int major = -1, minor = -1;
    node.getJtFileVersion(major, minor);
    if (major >= 0 && !state.isUnread()) { // what came from one file would come twice, or mix with another's
        // Asking for the same file again succeeds without reading, unless its content was lost.
        if (isReadFrom(node, *file)) return !state.isLost();
        post(VorInfo::VorWARN, heading, "The node has been read from a file already.\n");
        return false;
    }
    // Must come before obstacle, which judges by what the node holds.
    VorLateLoad::load(&node, VorLateLoad::EVERYTHING);
    if (const char* why = obstacle(unit, root)) {
        post(VorInfo::VorWARN, heading, why);
        return false;
    }
    // References in the file call the node by the name that it has there.
    if (const auto name = Jt::as<JtStringPropAtom>(file->propValue(Jt::jtPropName)))
        _VorHierarchy::cast(&node)->setJtNameProperty(name->value());
    // As if a file above had named this one
    state.setUnread(Jt::make<JtPartition>(file->storageLocation()), true);
    // Lets go of the opened file before it is read anew; root points into it and must not be used
    // from here on.
    file.reset();
    const bool isRead = readFileOf(unit);
    // After a failure the node must not stay marked as unread.
    if (!isRead) state.setRead();
    return isRead && !state.isLost();
}

} // namespace quill
