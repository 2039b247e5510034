/*
 * Adds two marks for an export: one that says a node is a component, and a hint about its PMI.
 * markIsComponent writes to the core node it is handed, whereas applyPMIContentHint works on the
 * properties of the node itself.
 */
#include <quill/core/CoreCalls.h>
#include <quill/core/Faults.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

using quill::addFault;
using quill::FaultKind;
using quill::lineEnd;
using quill::post;

// What the exporter asks of a node beyond its properties and attributes.

int _VorUnitHierarchy::markIsComponent(JtNode* coreNode, VorEntityList* faults) {
    // Having nothing to mark counts as success; 0 is kept for a mark that was wanted and could not
    // be set.
    if (!_isComponent) return 1;
    // Reports a failure twice, as a fault in the caller's list and as a warning, and returns 0 so
    // that each failing branch can end with it.
    const auto fail = [&](const char* fault, const char* why) {
        addFault(
            faults,
            {VorFault::VorIS_COMPONENT_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
            fault, &_node);
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, why, "Skipping...\n");
        return 0;
    };
    if (!coreNode)
        return fail("NULL node to mark as isComponent. Skipping...", "NULL node to mark as isComponent.\n");
    const auto yes = Jt::make<JtStringPropAtom>("1");
    auto* metaData = Jt::as<KivMetaDataNode>(coreNode);
    // Metadata nodes take the key as plain text, other core nodes as an atom. Either way the
    // result is a SUBNODE property with the value "1".
    if (metaData ? metaData->addProperty("SUBNODE", yes, false)
                 : coreNode->addProp(Jt::make<JtStringPropAtom>("SUBNODE"), yes))
        return 1;
    return fail("Unknown error marking node as isComponent. Skipping...",
                "Unknown error marking node as isComponent.\n");
}

// Tells a reader whether it is worth looking for PMI in the file.
int _VorUnitHierarchy::applyPMIContentHint(const JtString& ofPMI) {
    // Without a text, a core node that already has PMI is left as it is, and so is any hint on the
    // node.
    if (ofPMI.empty() && _coreNode && _coreNode->havePMI()) return 1;
    const VorString key("JT_PMI_CONTENT_HINT");
    // Removed before the new one is added, so that a hint from an earlier run does not stand
    // beside it.
    _node.deleteProp(key);
    // The given text wins, then the features, then "none": an empty text on a node with two
    // features gives "Features".
    const VorEntityPtr<VorProperty> hint =
        VorEntityFactory::createProperty(key,
                                         !ofPMI.empty()        ? quill::toVorString(ofPMI)
                                         : _node.numFeatures() ? "Features"
                                                               : "none",
                                         0, 0);
    hint->setVisibility(VorProperty::VorHIDDEN_SHARED);
    _node.addProp(hint);
    return 1;
}
