/*
 * Carries layers and layer filters between the manager and the text properties of core nodes, in
 * both directions. On export, exportLayers writes a node's filters as numbered properties and its
 * layers as one list of numbers or, given a place, just the layers that the node has there. On
 * import, take puts the node on its layers at once but holds the filters back, because apply needs
 * all of them to create them in the order of their numbers and to look up the default one last.
 * Both directions share the form "name=3,1", with the name escaped when written and unescaped when
 * read.
 */
#include <quill/attributes/layers/LayerProperties.h>

#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/attributes/properties/PropertyWriter.h>
#include <quill/core/Faults.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>
#include <cstdio>
#include <optional>

using namespace quill;

namespace {

constexpr FaultKind notWritten{VorFault::VorLAYER_FAULT, VorFault::VorWARNING_SEVERITY,
                               VorFault::VorEXPORT_CATEGORY};
constexpr FaultKind notRead{VorFault::VorLAYER_FAULT, VorFault::VorWARNING_SEVERITY,
                            VorFault::VorIMPORT_CATEGORY};

// Index 7 gives "LAYERFILTER007::". From 1000 on the number has four digits, which takeFilter
// complains of but still reads.
JtString filterKey(int index) {
    char key[32];
    std::snprintf(key, sizeof key, "LAYERFILTER%03d::", index);
    return key;
}

// The core node that a file gets for the node.
JtNode* coreNodeOf(VorHierarchy* node) {
    // A node that is neither an instance nor a unit hierarchy yields null, and exportLayers then
    // reports faults instead of writing.
    if (const _VorInstance* instance = _VorInstance::cast(node)) return instance->coreInstance();
    const _VorUnitHierarchy* units = _VorUnitHierarchy::cast(node);
    return units ? units->Jtmember() : nullptr;
}

// Metadata nodes take their keys in a marked form, so a key must be built for the very node that
// will hold it. putLayers compares keys in this form.
JtPropBase::Prop textFor(const JtNode& core, const JtString& key, const JtString& value) {
    const auto atom = Jt::make<JtStringPropAtom>(value);
    if (Jt::as<KivMetaDataNode>(&core)) return KivMetaDataNode::markedProperty(key, atom, true);
    return {Jt::make<JtStringPropAtom>(key), atom};
}

// In place of the old ones, but not of what a host says under the same key.
void putLayers(JtNode& core, JtPropBase::Prop prop) {
    std::vector<int> numbers;
    for (std::size_t i = 0; i < core.props().size(); ++i) {
        const JtPropBase::Prop& old = core.props()[i];
        // Only a string that reads as a list of numbers counts as layers: "3,1" under the same key
        // is replaced where it stands, while "red" stays and the new property is appended. The
        // parsed numbers themselves aren't used.
        const auto* text = Jt::as<JtStringPropAtom>(old.value.get());
        if (text && *old.key == *prop.key && parseIntList(text->value(), ",", numbers))
            return core.replaceProp(i, std::move(prop));
    }
    core.appendProp(std::move(prop));
}

// What can't be written, by the kind of node.
const char* failure(VorHierarchy* node, const char* ofPart, const char* ofAssembly, const char* ofInstance) {
    return node->isOfType(VorEntity::VorPART)       ? ofPart
           : node->isOfType(VorEntity::VorASSEMBLY) ? ofAssembly
                                                    : ofInstance;
}

} // namespace

// Being on a layer isn't enough: the layer must also have the node marked as at its place, the
// same test by which exportLayers picks the layers for a place.
bool _VorLayerManager::hasLayersOfPlace(VorHierarchy& node) const {
    return !_layers.empty() && // as in most models
           std::ranges::any_of(findLayersContainingEntity(&node),
                               [&](const VorLayer* layer) { return quill::impl(*layer).isAtPlace(&node); });
}

// Returns 0 when something couldn't be written but still goes on with the rest, so one failure
// costs no other filter or list. A null node, or a manager without layers and filters, is a
// success with nothing to do.
int _VorLayerManager::exportLayers(VorHierarchy* node, VorEntityList* faults, JtNode* place) {
    if (!node || (_layers.empty() && _filtersOfNode.empty())) return 1;
    int written = 1, index = 0;
    JtNode* const core = place ? place : coreNodeOf(node);
    // Filters belong to the node itself, so a place gets none. They are written when the node is
    // exported without one.
    const std::vector<VorLayerFilter*> filters =
        place ? std::vector<VorLayerFilter*>() : findLayerFiltersForNode(node);
    std::optional<PropertyWriter> writer;
    if (core && !filters.empty()) writer.emplace(*core);
    for (VorLayerFilter* filter : filters) {
        const _VorLayerFilter& f = quill::impl(*filter);
        const JtString name = escapeString(f.nameText(), escapeEquals);
        if (writer) {
            // The number goes up only with a filter that is written, so the keys run from 000
            // without gaps. A first filter "Front" with the layers 3 and 1 becomes
            // "LAYERFILTER000::" with the value "Front=3,1".
            writer->put(textFor(*core, filterKey(index++), name + "=" + layerNumbers(f.layers())));
        } else {
            addFault(faults, notWritten,
                     failure(node, "Unable to apply VorLayerFilter to VorPart.",
                             "Unable to apply VorLayerFilter to VorAssembly.",
                             "Unable to apply VorLayerFilter to VorInstance."),
                     node, toVorString(f.nameText()), filter);
            written = 0;
        }
        // The default filter is told by its name, not its number, and in the escaped form that
        // applyActiveFilter undoes before its lookup.
        if (f.isNodeDefault() && core)
            core->addProp(Jt::make<JtStringPropAtom>("ACTIVELAYERFILTER::"),
                          Jt::make<JtStringPropAtom>(name));
    }
    std::vector<VorLayer*> layers = findLayersContainingEntity(node);
    // The two kinds of export split the layers between them. With a place, those marked there
    // remain; without one, those that the node has from its place alone are dropped, or they would
    // be written as layers of the node itself.
    std::erase_if(layers, [&](const VorLayer* layer) {
        return place ? !quill::impl(*layer).isAtPlace(node) : quill::impl(*layer).isOfPlace(node);
    });
    const JtString numbers = layerNumbers(layers);
    // A node on no layer gets no property, and that is no failure. A missing core node is one only
    // when there are numbers to write.
    if (core && !numbers.empty()) {
        putLayers(*core, textFor(*core, "LAYER::", numbers));
    } else if (!numbers.empty()) {
        addFault(faults, notWritten,
                 failure(node, "Unable to apply layers to VorPart.", "Unable to apply layers to VorAssembly.",
                         "Unable to apply layers to VorInstance."),
                 node, toVorString(numbers));
        written = 0;
    }
    return written;
}

// Splits the unescaped value at its last '=', so "a=b=3,1" is the name "a=b" with the layers 3 and
// 1. The name is set only on success and stays empty when false is returned.
bool quill::parseLayerFilterValue(const JtString& value, VorString& name, std::vector<int>& numbers,
                                  bool& hasNumbers) {
    name.clear();
    numbers.clear();
    hasNumbers = false;
    if (value.empty()) return false;
    JtString text;
    unescapeString(value, text, escapeEquals);
    const int equals = text.findLast('=');
    // Without a '=', or with its last one at the very start, the whole text is the name: "=3" is a
    // filter called "=3" without numbers.
    if (equals <= 0) {
        name = toVorString(text);
        return true;
    }
    hasNumbers = true;
    const JtString list = text.part(equals + 1);
    // "Front=" is valid too: a filter with an empty list, for which hasNumbers is true.
    if (!list.empty() && !parseIntList(list, ",", numbers)) return false;
    name = toVorString(text.part(0, equals));
    return true;
}

bool LayerProperties::take(const JtString& key, const JtString& value) {
    std::vector<int> numbers;
    // Filter keys are compared by how they begin, since more follows the prefix, while the layer
    // key must match as a whole. A filter property counts as taken even when its value is of no
    // use, so it doesn't end up among the node's ordinary properties.
    if (key.find(stringConstantImpl(StringId::ACTIVELAYERFILTER)) == 0) {
        takeActiveFilter(value);
    } else if (key.find(stringConstantImpl(StringId::LAYERFILTER)) == 0) {
        takeFilter(key, value);
    } else if (key == stringConstantImpl(StringId::LAYER_PREFIX)) {
        if (!parseIntList(value, ",", numbers)) return false; // a host says something else
        for (int number : numbers) {
            // Finds the layer or makes it. Null for a negative number or a disabled manager, and
            // the remaining numbers are still read.
            VorLayer* const layer = _VorLayerManager::instance()->createLayer(number);
            if (!layer) continue;
            // Asked before add, which would change the answer. A node already on the layer keeps
            // that membership as it is and just gains the mark for the place.
            const bool isKnown = impl(*layer).members().contains(&_node);
            if (_isOfPlace) impl(*layer).setAtPlace(&_node);
            if (_isOfPlace && isKnown) continue;
            if (!layer->add(&_node)) continue;
            if (_isOfPlace)
                impl(*layer).setOfPlace(&_node);
            else
                impl(*layer).forgetPlace(&_node); // it would count there if a host had said so
        }
    } else {
        return false;
    }
    return true;
}

void LayerProperties::takeActiveFilter(const JtString& value) {
    if (value.empty()) return;
    // The last value wins, and the one it replaces is reported.
    if (!_activeFilter.empty()) {
        post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, "Duplicate 'ACTIVELAYERFILTER' property.",
             lineEnd, "Overriding previous value \"", _activeFilter, "\".", lineEnd);
        const std::string message = "Duplicate 'ACTIVELAYERFILTER' property. Overriding previous value \"" +
                                    _activeFilter.utf8() + "\".";
        addFault(_faults, notRead, message.c_str(), &_node, toVorString(value));
    }
    // Only kept for now, as the filter it names may come later among the properties.
    _activeFilter = value;
}

void LayerProperties::takeFilter(const JtString& key, const JtString& value) {
    const JtString start = key.part(stringConstantImpl(StringId::LAYERFILTER).size());
    const int end = start.find(stringConstantImpl(StringId::SCOPE));
    const JtString number = end < 0 ? start : start.part(0, end);
    const auto complain = [&](const char* line, const char* ending) {
        post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, "Incorrect Layer Filter property \"", key,
             "\"", lineEnd, line, lineEnd);
        const std::string message = "Incorrect Layer Filter property: \"" + key.utf8() + "\". " + ending;
        addFault(_faults, notRead, message.c_str(), &_node, toVorString(key));
    };
    int index;
    // A wrong length is complained of but not refused: "12" still counts as 12. An empty number is
    // left to the next test, so that it is reported once.
    if (!number.empty() && number.size() != 3)
        complain("Index of Layer Filter should be a 3 digit number.",
                 "Index of Layer Filter should be a 3 digit number.");
    if (number.empty() || !parseInt(number, index))
        complain("Ignoring...", "Ignoring.");
    else
        _filters.emplace_back(index, value);
}

void LayerProperties::apply() {
    // Filters are created in the order of their numbers, however the file had them. The sort is
    // stable, so those with equal numbers keep the order in which they were taken.
    std::stable_sort(_filters.begin(), _filters.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    _VorLayerManager& manager = *_VorLayerManager::instance();
    for (const auto& [index, value] : _filters) {
        VorString name;
        std::vector<int> numbers;
        bool hasNumbers;
        if (!parseLayerFilterValue(value, name, numbers, hasNumbers)) continue;
        // A repeated name gives the filter that is there already, so "A=1" and "A=1,2" end up as
        // one filter with the layers 1 and 2. The test with holds keeps layer 1 from being added
        // twice.
        VorLayerFilter* const created = manager.createLayerFilter(&_node, name);
        if (!created) continue;
        _VorLayerFilter& filter = impl(*created);
        for (int number : numbers)
            if (VorLayer* const layer = manager.createLayer(number); layer && !filter.holds(layer))
                filter.add(layer);
    }
    if (!_activeFilter.empty()) applyActiveFilter();
}

void LayerProperties::applyActiveFilter() {
    JtString name;
    unescapeString(_activeFilter, name, escapeEquals);
    _VorLayerManager& manager = *_VorLayerManager::instance();
    // Sought on this node alone, not further up. An unknown name is reported and leaves the
    // default as it was.
    if (VorLayerFilter* filter = manager.filterNamed(&_node, name)) {
        filter->setDefault(1);
        return;
    }
    post(VorInfo::VorDEBUG, "VorCADImporter::import()\n", "Unable to find default layer \"", name, "\"\n",
         "Ignoring...\n");
    const std::string message = "Unable to find default layer: \"" + name.utf8() + "\". Ignoring.";
    addFault(_faults, notRead, message.c_str(), &_node, toVorString(name));
}
