/*
 * Joins the core nodes of one output file into its graph. connect goes over the nodes of the
 * content: one that the file holds is filled by fillUnit with what is true of it everywhere, then
 * placeUnit or placeInstance hangs it below its parent through append, with what is said of its
 * place on the node in between. coreOf decides what is linked there, the node itself or a
 * reference to the file that begins with it. The head comes last: it has no parent here, so a
 * partition takes it, along with its name and, for the root, data of its place.
 */
#include <quill/attributes/_VorTransform.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/attributes/properties/PropertyWriter.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/UnitNames.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/files/FileExport.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/OwnKeys.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/import/structure/NodeName.h>
#include <quill/import/structure/NodeTable.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <filesystem>

// How the core nodes of a file are joined. An assembly or a part that says something about its place, or that
// stands at several, gets an instance node between itself and the assembly.

namespace quill {
namespace {

namespace fs = std::filesystem;

bool isOfOccurrence(const VorProperty* property) {
    const VorProperty::Visibility visibility = impl(*property).visibility();
    return visibility == VorProperty::VorPUBLIC_INSTANCE || visibility == VorProperty::VorHIDDEN_INSTANCE;
}

bool hasOccurrenceProperties(const _VorHierarchy& block) {
    return std::any_of(block.properties().begin(), block.properties().end(), isOfOccurrence) ||
           block.numInstanceRefIdProps() || block.numUnknownProperties(false);
}

bool usesComponents() { return VorEnvironment::testOption(VorEnvironment::VorIS_COMPONENT_ENABLED, 1); }

// The core node of a part may serve several files.
void markCopy(JtNode& core, const JtString& mark) {
    // The first mark stays, so a core that goes into a second file doesn't get the property twice.
    if (!core.propValue(JtString(copyKey)))
        core.addProp(Jt::make<JtStringPropAtom>(copyKey), Jt::make<JtStringPropAtom>(mark));
}

/// Whether a reader would call an assembly or a part by the name of a place.
bool isNamedByPlaces(const _VorHierarchy& block) {
    // True with an item name, or as soon as one place has another name. A part Bolt placed as Bolt
    // and Bolt-2 counts; placed as Bolt alone it doesn't, unless it has an item name.
    const std::vector<_VorInstance*>& places = block.units()->instances();
    return block.hasItemName() || std::ranges::any_of(places, [&](const _VorInstance* place) {
               return !(place->nameText() == block.itemName());
           });
}

// The table in which the materials of a node find their patterns by name
void addPatternOf(const JtAttribute& material, JtNode& node) {
    using Util = Jt::CrossHatchUtil;
    const JtString key(Util::tableKey);
    const auto text = Jt::as<JtStringPropAtom>(material.propValue(key));
    if (!text) return;
    // The node's own table is read before the old property goes. With two patterns in it and one
    // from the material, a single property with three is written back; a material without patterns
    // leaves the node as it was.
    auto table = Util::readCrossHatchPatterns(&node);
    for (const auto& pattern : Util::readCrossHatchPatterns(text->value())) table.push_back(pattern);
    node.removeProp(key);
    node.addProp(Jt::make<JtStringPropAtom>(key),
                 Jt::make<JtStringPropAtom>(Util::writeCrossHatchPatterns(table)));
}

const _VorHierarchy& placedBy(const _VorHierarchy& block) {
    // An instance is judged by the node it places, since it has no units of its own to ask.
    const _VorInstance* instance = _VorInstance::cast(&block.node());
    return instance && instance->originalNode() ? *_VorHierarchy::cast(instance->originalNode()) : block;
}

} // namespace

// What is said of the node's place stands above it then: in the file it would hold for all places.
bool isPlacedFrom(const _VorHierarchy& node, const std::string& path) {
    // A saved location counts before the source. Anything but a location in the file system gives
    // an empty path, which means no file.
    const auto fileOf = [](const VorHierarchy& each) {
        const _VorUnitHierarchy* const units = _VorUnitHierarchy::cast(&each);
        const bool isSaved = units && units->files().saved;
        const auto* file = Jt::as<JtFSStorageLocation>(isSaved ? units->files().saved.get()
                                                               : _VorHierarchy::cast(&each)->source().get());
        return file ? file->path() : std::string();
    };
    std::error_code none;
    const auto hasFile = [&](const VorHierarchy* above) { return !fileOf(*above).empty(); };
    // The error code keeps equivalent from throwing. If a path is empty or doesn't exist, the
    // answer is false and the node counts as not placed from there.
    if (!fs::equivalent(fileOf(node.node()), path, none)) return false;
    for (VorHierarchy* above = node.parentNode(); above; above = _VorHierarchy::cast(above)->parentNode())
        if (hasFile(above)) return true;
    // The chain of parents follows one place only. Roots above other places are asked too, without
    // the node itself, which would otherwise find its own file.
    return std::ranges::any_of(rootsAbove(node.node()),
                               [&](const VorHierarchy* root) { // its first place has gone
                                   return root != &node.node() && hasFile(root);
                               });
}

void FileExport::connect() {
    ExportTree& tree = _run._tree;
    for (int number : _content.nodes) {
        tree.prefetchAfter(number);
        _VorHierarchy& block = *tree[number].block;
        if (!block.units()) {
            placeInstance(number);
            continue;
        }
        if (tree.holds(_content, number)) {
            fillUnit(block);
            if (number != _file.head && isNamedByPlaces(block)) addItemName(block);
            if (const auto mark = _run._copyMarks.find(number); mark != _run._copyMarks.end())
                markCopy(*block.units()->Jtmember(), mark->second);
        }
        if (number != _file.head) placeUnit(number);
    }

    _VorHierarchy& head = *tree[_file.head].block;
    KivMetaDataNode* core = head.units()->Jtmember();
    // Nothing places the root, so what is said of its place stays with the file.
    const bool saysPlace =
        _file.head == _run._root &&
        (_run._reducedFrom || !_file.replaces || !isPlacedFrom(head, _run.locationOf(_file)->name().utf8()));
    // saysPlace is false for a head that isn't the root, and for a root that replaces the very
    // file it came from while it still stands below another node with a file. A reduced root says
    // its place in any case.
    if (saysPlace) head.applyAttributes(core, _run._faults);
    // The root tells that there are visuals somewhere below it; its file is the last.
    if (_run._caeSeen && _file.head == _run._root && head.type() == VorEntity::VorASSEMBLY &&
        !head.units()->unitNode().hasCAE())
        head.units()->applyCAE(true);
    // Needed before standFor, which writes properties beside the core into this partition.
    _file.partition = _run.newPartition(_file);
    _run.markLeadingBeside(_file);
    if (_run._reducedFrom) standFor(*_run._reducedFrom, head);
    addName(*_file.partition, head, true);
    // An ordinary node would get these on an instance. The root has none above it, so the
    // partition takes them.
    if (saysPlace && hasOccurrenceProperties(head))
        head.applyInstProperties(_file.partition.get(), _run._faults);
    if (_VorLayerManager* layers = _VorLayerManager::inUse();
        saysPlace && layers && layers->hasLayersOfPlace(head.node()))
        layers->exportLayers(&head.node(), _run._faults, _file.partition.get());
    _file.partition->appendChild(Jt::SharedPtr<JtNode>(core));
}

void FileExport::addItemName(_VorHierarchy& block) {
    KivMetaDataNode& core = *block.units()->Jtmember();
    if (block.type() == VorEntity::VorPART)
        addName(core, block, true);
    else
        core.addProp(Jt::make<JtStringPropAtom>(itemNameKey), Jt::make<JtStringPropAtom>(block.itemName()));
}

// A part in the place of the assembly around it
void FileExport::standFor(const _VorHierarchy& assembly, _VorHierarchy& part) {
    KivMetaDataNode& core = *part.units()->Jtmember();
    if (JtString unit; part.units()->getUnitsValue() == VorUNKNOWN &&
                       unitName(assembly.units()->getUnitsValue(), unit, true))
        core.addProp(Jt::jtPropMeasurementUnits, Jt::make<JtStringPropAtom>(unit));
    const _VorPropertyFilter* filter = _VorPropertyFilter::instance();
    std::vector<const _VorProperty*> others;
    PropertyWriter beside(*_file.partition);
    for (const VorProperty* each : assembly.properties()) {
        const _VorProperty& property = impl(*each);
        const JtString key = property.jtKey();
        if (key == "Name::" || (filter && filter->holdsBack(key))) continue;
        // A key that the part uses keeps the part's value on the core, and the assembly's value
        // goes to the partition.
        if (core.propValue(key)) // the part's own
            beside.put({Jt::make<JtStringPropAtom>(key), property.valueForFile()});
        else
            others.push_back(&property); // of one key, maybe
    }
    // Added only after the loop: of two assembly properties with the same key, the second would
    // otherwise find the first on the core and be treated as a clash with the part's own.
    for (const _VorProperty* property : others)
        core.appendProp(KivMetaDataNode::markedProperty(property->jtKey(), property->valueForFile(),
                                                        property->isLateLoaded()));

    // Of several attributes of a type the last one counts. With none the index is -1, and the
    // tests below rely on a null answer for it.
    const auto lastOf = [](const _VorHierarchy& block, VorEntity::TypeID type) {
        const _VorAttribList& attributes = block.attributes();
        return attributes.get(attributes.num(type) - 1, type);
    };
    if (VorAttrib* outer = lastOf(assembly, VorEntity::VorTRANSFORM)) {
        const auto combined = Jt::make<JtXform>();
        JtMatrix4d placement = impl(*static_cast<VorTransform*>(outer)).xform()->matrix();
        if (VorAttrib* inner = lastOf(part, VorEntity::VorTRANSFORM)) {
            const JtXform* own = impl(*static_cast<VorTransform*>(inner)).xform();
            // The part's own matrix stands on the left, the assembly's on the right. Shifts by 2
            // and by 10 along one axis give 12 in either order, but with a rotation in one of them
            // the order decides.
            placement = own->matrix() * placement;
            // Left in place, it would apply a second time beside the combined one.
            core.removeAttribute(own);
        }
        combined->setMatrix(placement[0]);
        core.appendAttribute(combined);
    }
    if (part.attributes().num(VorEntity::VorMATERIAL)) return;
    if (VorAttrib* material = lastOf(assembly, VorEntity::VorMATERIAL)) {
        const Jt::SharedPtr<JtAttribute> look = part.coreForFile(*material, _run._faults);
        core.appendAttribute(look);
        addPatternOf(*look, core);
    }
}

// What is said of an assembly or a part wherever it stands
void FileExport::fillUnit(_VorHierarchy& block) {
    // The order matters. keepConfigured thins out properties that are on the core already, so it
    // follows applyProperties, and applyCae comes after attributes, layers and sets, since its
    // copies take along only what is there by then.
    VorEntityList* const faults = _run._faults;
    VorHierarchy& node = block.node();
    _VorPart* const part = _VorPart::cast(&node);
    handOverPMIData(*block.units());
    block.applyProperties(faults);
    addDefaultView(*block.units());
    if (usesComponents()) block.units()->markIsComponent(block.units()->Jtmember(), faults);
    keepConfigured(block);
    if (part) {
        part->exportAttributes(faults);
        part->exportKeptAttributes();
        part->applyLODStatistics();
        memoryProfile("VOR CAD Exporter after addLodInfo");
    } else {
        block.applySharedAttributes(faults);
    }
    if (part && VorEnvironment::testOption(VorEnvironment::VorXT_AUTO_POPULATE_FACE_COLOR, 1))
        part->autoPopulateXTFaceColors(faults);
    if (_VorLayerManager* layers = _VorLayerManager::inUse()) layers->exportLayers(&node, faults);
    if (_VorReferenceSetManager* sets = _VorReferenceSetManager::instance())
        sets->exportReferenceSets(&node, faults);
    applyCae(*block.units()); // it copies shapes, with all that was said of them
    reportReplaced(block, *block.units()->Jtmember(), faults);
    if (!part) return;
    part->applyPendingProperties();
    if (_run._options.is(X::VorDEGEN_LOD_OUTPUT_SKIP_ON)) pruneDegenerateLODs(*part, faults);
}

// What the configuration says of all nodes stands in the place of what the host says of one.
void FileExport::keepConfigured(_VorHierarchy& block) {
    const _VorCADExporter& exporter = _run._exporter;
    KivMetaDataNode& core = *block.units()->Jtmember();
    for (VorEntity* each :
         block.type() == VorEntity::VorPART ? exporter._partProperties : exporter._assemblyProperties) {
        const JtString key = impl(*static_cast<VorProperty*>(each)).jtKey();
        const auto isOther = [&](const JtPropBase::Prop& pair) {
            const auto* text = Jt::as<const JtStringPropAtom>(pair.key.get());
            return text && text->value() == key;
        };
        // The count is taken once and each turn removes one property: three with the same key need
        // two turns, one or none needs no turn. So one of them is left in any case.
        for (auto more = std::count_if(core.props().begin(), core.props().end(), isOther); more > 1; --more)
            core.removeProp(key);
    }
}

void FileExport::placeUnit(int number) {
    const ExportTree::Node& node = _run._tree[number];
    _VorHierarchy& block = *node.block;
    // A parent outside this file, or one without units, can't take children here. The node then
    // gets its link as the original of an instance, in placeInstance.
    if (!_run._tree.holds(_content, node.parent) || !_run._tree[node.parent].block->units())
        return; // only instances lead to it

    Jt::SharedPtr<JtNode> place = coreOf(number);
    const bool isForOccurrence = hasOccurrenceProperties(block);
    _VorLayerManager* const layers = _VorLayerManager::inUse();
    const bool hasLayers = layers && layers->hasLayersOfPlace(block.node());
    // An instance is made if the place has something of its own to carry, if the node has
    // instances besides, or if it begins another file. A part with none of that is linked
    // directly, and place stays its core.
    if (isForOccurrence || hasLayers || block.hasItemName() || _run._tree.beginsFile(number) ||
        !block.units()->instances().empty() || block.hasNodeAttributes()) {
        const auto instance = _blocks.make<JtInstance>();
        instance->linkChild(place);
        if (isForOccurrence) block.applyInstProperties(instance.get(), _run._faults);
        if (hasLayers) layers->exportLayers(&block.node(), _run._faults, instance.get());
        place = instance;
    }
    // Who doesn't read the node's own file learns it here, unless the node becomes a mere instance.
    if (usesComponents() && _run._tree.beginsFile(number) && !node.comesLater)
        block.units()->markIsComponent(place.get(), _run._faults);
    // From here on place is the instance, if one was made, and otherwise the core itself, so the
    // name and the attributes end up on the node that append links to the parent.
    addName(*place, block);
    block.applyAttributes(place.get(), _run._faults);
    append(node.parent, std::move(place), block);
}

void FileExport::placeInstance(int number) {
    const ExportTree::Node& node = _run._tree[number];
    _VorHierarchy& block = *node.block;
    if (node.original < 0) return; // it places nothing
    auto& instance = static_cast<_VorInstance&>(block);
    // The apply calls below write to the core instance that the block holds at that time. So a
    // fresh one goes in first and is taken out again afterwards, and the next file starts with its
    // own.
    instance.exchangeCoreInstance(_blocks.make<JtInstance>());
    block.applyAttributes(instance.coreInstance(), _run._faults);
    block.applyProperties(_run._faults);
    if (_VorLayerManager::isEnabled())
        _VorLayerManager::instance()->exportLayers(&block.node(), _run._faults);
    Jt::SharedPtr<JtNode> core = instance.exchangeCoreInstance(nullptr); // it is for this file only
    core->linkChild(coreOf(node.original));
    addName(*core, block);
    append(node.parent, std::move(core), block);
}

// Components come before all others.
void FileExport::append(int parent, Jt::SharedPtr<JtNode> node, const _VorHierarchy& placed) {
    JtNode& above = *_run._tree[parent].block->units()->Jtmember();
    // _components counts the components already under the parent. With A and B there, component C
    // goes to index 0 and D to index 1, which gives C, D, A, B.
    if (placedBy(placed).units()->isMarkedAsComponent() && usesComponents())
        above.insertChild(node, _components[parent]++);
    else
        above.linkChild(std::move(node));
}

Jt::SharedPtr<JtNode> FileExport::coreOf(int number) {
    const ExportTree::Node& node = _run._tree[number];
    // A node that begins a file of its own appears here as a reference to that file, for its
    // parent and for its instances alike.
    if (_run._tree.beginsFile(number)) return Jt::SharedPtr<JtNode>(&_run.referenceTo(node.file));
    return Jt::SharedPtr<JtNode>(node.block->units()->Jtmember());
}

void FileExport::addName(JtNode& core, _VorHierarchy& block, bool ofItem) {
    VorHierarchy& node = block.node();
    const JtString& name = block.nameText();
    // A missing instance ID is reported in the list of faults and in the log, but doesn't stop the
    // export: the name is still composed and added.
    if (!block.issueId()) {
        _run.fault(VorFault::VorID_FAULT, VorFault::VorWARNING_SEVERITY,
                   "Unable to read instance ID for node '" + name.utf8() + "'.Assuming '0'...", &node,
                   toVorString(name));
        post(VorInfo::VorWARN, "VorCADExporter::_giveVMName\n", "Unable to read instance ID for node '", name,
             "'.\n", "Assuming '0'...\n");
    }
    block.composeJtName(_name, block.number(), ofItem);
    Jt::SharedPtr<JtStringPropAtom> text = _blocks.make<JtStringPropAtom>();
    text->fill(_name, _blocks);
    core.addProp(_nameKeys.take(), std::move(text));
}

} // namespace quill
