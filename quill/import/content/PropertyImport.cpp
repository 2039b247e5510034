/*
 * Sorts the properties of a core node into what they mean for the Quill node.
 * ImportRun::assignProperties builds a Reader, whose read passes each property with a text key
 * through a chain of tests; the first that takes it ends the chain. What no test takes goes to
 * add, which makes a property of it, or else stays as an unknown property. View and layer settings
 * are gathered on the way and applied after the loop. Reference sets, their marks and the note of
 * a refusal stay in the Reader, until assignProperties hands them to the run.
 */
#include <quill/import/ImportRun.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/layers/LayerProperties.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/cae/visuals/_VorCae.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/KeyTests.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/UnitNames.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/OwnKeys.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/import/content/PMIViewImport.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/tarn/graph/JtNode.h>
#include <quill/xt/session/XTSession.h>

#include <optional>

using namespace quill;
using E = VorEnvironment;

// The properties of a core node. Some keys say what the node is: its unit, its layers, its date, ... The
// others become properties, or stay as they are when no property can hold them.

namespace {

const char* const heading = "VorCADImporter::import()";

// Lives for one core node and one call of read. The take methods return true when the property is
// dealt with, which includes being dropped with a complaint, and false when the next test is to
// see it. The public members are results, to be looked at after read.
class Reader {
  public:
    Reader(JtNode& core, VorHierarchy& node, bool shared, VorCADImporter::PropertiesCB callback,
           VorEntityList* faults)
        : _core(core), _node(node), _block(*_VorHierarchy::cast(&node)), _units(_block.units()),
          _shared(shared), _callback(callback), _faults(faults), _view(core) {
        if (_VorLayerManager::isEnabled()) _layers.emplace(node, shared, faults);
    }

    void read();

    std::vector<ReferenceSetImport::Text> sets;
    std::optional<JtString> marksOfSets;
    bool hasRefused = false; ///< the host, a property
    bool startsElsewhere(VorPMIReference& view) const { return _units && _view.startsElsewhere(view); }

  private:
    void take(const JtString& key, const JtPropBase::Prop& prop);
    bool takeUnits(const JtString& key, const JtString& value);
    bool takeCae(const JtString& key, const JtPropBase::Prop& prop);
    bool takeComponent(const JtString& key, const JtPropAtom& value);
    bool takeCadProperty(const JtString& key, const JtPropBase::Prop& prop);
    bool takeDate(const JtString& key, JtPropAtom& value);
    bool takeReferenceSet(const JtString& key, const JtString* value);
    bool add(const JtPropBase::Prop& prop, bool isVisible);
    void addOrKeep(const JtString& key, const JtPropBase::Prop& prop);

    void complain(std::initializer_list<JtString> lines, VorFault::FaultCode code, const JtString& message,
                  const JtString& context);

    JtNode& _core;
    VorHierarchy& _node;
    // _units is initialised from _block, and members are initialised in the order of their
    // declaration, so _block has to stay in front of it.
    _VorHierarchy& _block;
    _VorUnitHierarchy* const _units; // null for an instance
    const bool _shared;
    const VorCADImporter::PropertiesCB _callback;
    VorEntityList* const _faults;
    std::optional<LayerProperties> _layers; // while layers are in use
    PMIViewImport _view;
};

void Reader::read() {
    // A callback of the host may change the core node.
    for (int i = 0; i < _core.numProps(); ++i) {
        // The pair is copied and the count is asked for anew at each turn, because the callback
        // that add calls may change the list while the loop runs over it.
        const JtPropBase::Prop prop = _core.props()[i];
        if (const auto* key = Jt::as<const JtStringPropAtom>(prop.key.get()))
            take(key->value(), prop);
        else
            _block.addUnknownProperty(prop.key.get(), prop.value.get(), _shared);
    }
    // Both wait for the end of the loop, as their settings are spread over several properties: a
    // sort method and up to three groupings, for example.
    _view.apply(_node);
    if (_layers) _layers->apply();
}

// The order of the tests counts: a key may fit several.
void Reader::take(const JtString& key, const JtPropBase::Prop& prop) {
    static const JtString layer = "LAYER";
    if (key == stringConstantImpl(StringId::JT_PROP_NAME)) return;
    const auto* atom = Jt::as<const JtStringPropAtom>(prop.value.get());
    const JtString* text = atom ? &atom->value() : nullptr;
    // View settings are taken only for the shared node itself. At an instance, or when the
    // properties aren't shared ones, such a key goes on down the chain and may end as an ordinary
    // property.
    if (_units && _shared && _view.take(key, *prop.value)) return;
    if (_layers && text && key.contains(layer) && _layers->take(key, *text)) return;
    if (text && takeUnits(key, *text)) return;
    if (takeCae(key, prop) || takeComponent(key, *prop.value) || takeCadProperty(key, prop)) return;
    if (takeDate(key, *prop.value)) return;
    if (is(key, "MATERIAL_HATCH_PATTERN_TABLE")) {
        // The patterns are read from the core node as a whole, so the value matters here only for
        // onlyHasOwnKey. If that holds, the property also goes on to the tests below.
        _block.importCrosshatchPatterns(&_core);
        if (!onlyHasOwnKey(key, *prop.value)) return;
    }
    if (takeReferenceSet(key, text)) return;
    if (_units && text && is(key, itemNameKey)) {
        // An item name is stored only where it differs from the name of the node. The property is
        // used up either way.
        if (!(*text == _block.nameText())) _block.setItemName(*text);
        return;
    }
    // These keys end here and leave no property on the node. PartitionType is the exception: it
    // goes on to addOrKeep when onlyHasOwnKey holds.
    if (is(key, "TOOLKIT_CUSTOMER") || is(key, copyKey) || is(key, leadsBesideKey) ||
        (is(key, "PartitionType") && !onlyHasOwnKey(key, *prop.value)))
        return;
    addOrKeep(key, prop);
}

bool Reader::takeUnits(const JtString& key, const JtString& value) {
    if (!_units || !(key == stringConstantImpl(StringId::JT_PROP_MEASUREMENT_UNITS))) return false;
    int unit = VorUNKNOWN;
    if (!parseUnitName(value, unit, false))
        complain({"VorCADImporter::import( )", "Invalid unit property: \"" + value}, VorFault::VorUNITS_FAULT,
                 "Invalid unit property: \"" + value + "\".", value);
    // The unit is set even after a complaint, and the property counts as taken, so an invalid text
    // doesn't turn up among the properties. The XT session is given metres where the node is given
    // VorUNKNOWN.
    _units->unitNode().setUnits(VorUnits(unit));
    if (isXTInitialised()) setXTSessionUnits(unit == VorUNKNOWN ? VorMETERS : VorUnits(unit));
    return true;
}

// The manager reads the results when the shapes are there. While it is off they travel with the part.
bool Reader::takeCae(const JtString& key, const JtPropBase::Prop& prop) {
    if (_units && is(key, caeVisualsKey) && !onlyHasOwnKey(key, *prop.value)) {
        // Only a text makes visuals. A value of another kind is used up without a trace.
        if (const auto text = Jt::as<JtStringPropAtom>(prop.value))
            _units->unitNode().setCAE(new _VorCae(text));
        return true;
    }
    if (!is(key, caeResultsKey) && !is(key, caeLegendKey)) return false;
    // The test is for 0, so what follows runs while the manager is off. While it is on, the
    // property is just used up here.
    if (!E::testOption(E::VorCAE_MANAGER_ENABLE, 0)) return true;
    _VorPart* part = _VorPart::cast(&_node);
    // False from addPendingProperty is taken as a second property with the same key. The one that
    // came first stays, and the node needs to be a part to hold either.
    if (part && !part->addPendingProperty(prop.key.get(), prop.value.get())) {
        const JtString why = "Duplicate CAE property: \"" + key + "\" was found! Ignoring";
        complain({heading, why + "..."}, VorFault::VorCAE_FAULT, why + ".", key);
    } else if (!part) {
        const JtString why = "CAE property was found but CAE Manager is disabled! Ignoring";
        complain({heading, why + "..."}, VorFault::VorCAE_FAULT, why + ".", key);
    }
    return true;
}

bool Reader::takeComponent(const JtString& key, const JtPropAtom& value) {
    if (!_units || !is(key, "SUBNODE") || !E::testOption(E::VorIS_COMPONENT_ENABLED, 1)) return false;
    const char* const header = "VorCADImporter::import( )";
    const auto* text = Jt::as<const JtStringPropAtom>(&value);
    const auto* number = Jt::as<const JtInt32PropAtom>(&value);
    if (!text && !number) {
        // Only the text "1" or the number 1 makes a component. A text "0", say, brings a complaint
        // that quotes it and leaves the node as it was.
        complain({header, "Invalid isComponent property type.", "Ignoring..."},
                 VorFault::VorIS_COMPONENT_FAULT, "Invalid isComponent property type. Ignoring.", {});
    } else if (text ? is(text->value(), "1") : number->value() == 1) {
        _units->unitNode().setIsComponent(1);
        return true;
    } else {
        const JtString found = text ? text->value() : JtString(std::to_string(number->value()));
        complain({header, "Invalid isComponent property: \"" + found + "\"", "Ignoring..."},
                 VorFault::VorIS_COMPONENT_FAULT,
                 "Invalid isComponent property value: \"" + found + "\". Ignoring.", found);
    }
    // After a complaint the property is used up, unless onlyHasOwnKey holds. Then it goes on to
    // takeCadProperty and the tests after it.
    return !onlyHasOwnKey(key, value);
}

const char* kindOf(const JtPropAtom& value) {
    return value.isA(KivDatePropAtom::classTypeID())     ? "date"
           : value.isA(JtFloat32PropAtom::classTypeID()) ? "float"
           : value.isA(JtInt32PropAtom::classTypeID())   ? "int"
                                                         : nullptr;
}

bool Reader::takeCadProperty(const JtString& key, const JtPropBase::Prop& prop) {
    if (!_units) return false;
    const int scope = key.find(stringConstantImpl(StringId::SCOPE));
    // The first test also asks for the type of the node. With the debug option at 1, the second
    // lets a key pass by its form alone.
    if (!_VorCADPropertyStore::isCadPropertyKey(key, _block.type(), scope) &&
        !(_VorDebug::testOption(_VorDebug::VorCAD_PROPERTIES, 1) &&
          _VorCADPropertyStore::isCadPropertyKey(key, scope)))
        return false;
    const JtString name = scope < 0 ? key : key.part(0, scope);
    // The name is stored without its scope, and whether there was one is passed on as a flag. If
    // the store can't take the value, the property is added as an ordinary one below.
    if (_units->setCadPropertyFromAtom(name, prop.value.get(), scope >= 0)) return true;

    const auto* text = Jt::as<const JtStringPropAtom>(prop.value.get());
    const char* const kind = kindOf(*prop.value);
    // The texts are put together only when warnings are shown. Values of kinds that kindOf doesn't
    // know are passed on without a warning.
    if ((text || kind) && !VorInfo::isFiltered(VorInfo::VorWARN)) {
        int id = -1;
        _node.getId(id);
        const JtString why = text ? "Value of string \"" + text->value() + "\"  not as expected."
                                  : JtString("Value type '") + kind + "' not supported.";
        post(VorInfo::VorWARN, "VorCADImporter::import", lineEnd, "Unrecognized ", name, " on node (\"",
             _node.name(), "\", ", id, ")", lineEnd, why, lineEnd, "Retaining as VorProperty.", lineEnd);
    }
    add(prop, scope >= 0);
    return true;
}

bool Reader::takeDate(const JtString& key, JtPropAtom& value) {
    // Unless the option is 1, the date is left to the later tests and can become an ordinary
    // property, for which add has the rule of isOfExport.
    if (!_units || !beginsWith(key, "Translation Date") ||
        !(is(key, "Translation Date") || is(key, "Translation Date::")) ||
        !E::testOption(E::VorTRANSLATION_DATE_BEHAVIOR, 1))
        return false;
    if (auto* date = Jt::as<KivDatePropAtom>(&value))
        _units->setDateAtom(date);
    else
        complain({"VorCADImporter::import( )", "Invalid Translation Date property type.", "Ignoring..."},
                 VorFault::VorPROPERTY_FAULT, "Invalid 'Translation Date' property type. Ignoring.",
                 "Translation Date");
    return true;
}

// "REFSET001" holds a set, "REFSET_META" marks sets.
bool Reader::takeReferenceSet(const JtString& key, const JtString* value) {
    const JtString& prefix = stringConstantImpl(StringId::REFSET);
    if (!E::testOption(E::VorREFSET_MANAGER_ENABLE, 1)) return false;
    if (static const JtString members = membersOfSetKey; key.find(members) == 0) { // behind the set itself
        // The places belong to the set read last, so in the list they have to come after their own
        // set and before the next one. Without a set before them they are dropped.
        if (value && !sets.empty()) sets.back().places = *value;
        return true;
    }
    if (key.find(prefix) != 0) return false;
    const int scope = key.find(stringConstantImpl(StringId::SCOPE));
    const JtString name = scope < 0 ? key : key.part(0, scope);
    if (name == stringConstantImpl(StringId::REFSET_META)) {
        // A later mark replaces an earlier one, since there is a single slot for the node.
        if (value) marksOfSets = *value;
        return true;
    }
    // The current set is no definition of a set, so its property goes on down the chain instead of
    // being parsed as a number.
    if (name == stringConstantImpl(StringId::REFSET_CURRENT)) return false;

    const JtString number = name.part(prefix.size());
    const auto incorrect = [&](const JtString& line, const JtString& ending) {
        complain({heading, "Incorrect Reference Set property \"" + key + "\"", line},
                 VorFault::VorREFSET_FAULT, "Incorrect Reference Set property: \"" + key + "\". " + ending,
                 key);
    };
    const JtString threeDigits = "Index of Reference Set should be a 3 digit number.";
    // A wrong length is only complained about. "REFSET001" gives "001" and index 1; "REFSET12"
    // gives a complaint and still index 12. With "REFSET_OLD" the four characters "_OLD" bring
    // this complaint, and the failed parsing below brings the second.
    if (!number.empty() && number.size() != 3) incorrect(threeDigits, threeDigits);
    int index = 0;
    if (number.empty() || !parseInt(number, index)) {
        incorrect("Ignoring...", "Ignoring.");
        return false; // a property of the host's, which only begins alike
    }
    // The list keeps the order of the properties, on which the places rely. A value that is no
    // text adds no set, though the key counts as taken.
    if (value) sets.push_back({index, *value, {}});
    return true;
}

/// Whether every export writes such a property anew
bool isOfExport(const JtString& key) {
    constexpr const char* keys[] = {"_nTrisLODs",
                                    "AdvCompressLevel",
                                    "AdvCompressLODLevel",
                                    "Angular",
                                    "BSphereCoverageFractionMax",
                                    "Chordal",
                                    "JT_PMI_CONTENT_HINT",
                                    "JT_PROP_ORIGINATING_BREPTYPE",
                                    "SegLength",
                                    "Translation Date"};
    // What follows the scope is cut off first, so a key matches with and without it.
    const int scope = key.find(stringConstantImpl(StringId::SCOPE));
    const JtString name = scope < 0 ? key : key.part(0, scope);
    return std::ranges::any_of(keys, [&](const char* each) { return is(name, each); });
}

bool Reader::add(const JtPropBase::Prop& prop, bool isVisible) {
    const VorEntityPtr<VorProperty> property =
        createPropertyFromAtoms(prop.key.get(), prop.value.get(), isVisible);
    // This is the one way to false: no property could be made of the atoms. addOrKeep then decides
    // whether the pair is kept raw. A refusal or a duplicate returns true, so that it isn't kept
    // as unknown.
    if (!property) return false;
    if (_callback && !_callback(property, &_node)) {
        // A refusal is remembered so that assignProperties can note that properties were left out.
        // Those that an export writes anew don't count, as nothing is lost with them.
        hasRefused |= !isOfExport(impl(*property).key());
        return true;
    }
    // Several files may join in a node. The first of them says it, unless all it says is that there is none.
    if (_units && isOfExport(impl(*property).key())) {
        const VorString storedKey = toVorString(impl(*property).jtKey());
        VorProperty* known = nullptr;
        // If the node has "0.1" and the next file says "None" or "0.2", "0.1" stays. If it has
        // "None", that is deleted and the newcomer takes its place, even when it says "None" too.
        if (_node.getProp(storedKey, known) && !is(textOf(known), "None")) return true;
        if (known) _node.deleteProp(storedKey);
    }
    VorHierarchy::VorRefIdType type{};
    if (Jt::as<const JtStringPropAtom>(prop.value.get()) &&
        _VorHierarchy::refIdTypeOf(impl(*property).key(), type)) {
        // The root of a file has no place there, and keeps the ids of the one that it had with what it is.
        // They aren't those of its next places.
        const bool isOfItem =
            type == VorHierarchy::VorITEM_REFID_PDM || type == VorHierarchy::VorITEM_REFID_CAD;
        // An id that is there already wins, but only for shared properties whose id isn't one of
        // the item. Ids of an item, and those of an instance, go on to addRefIdProp.
        if (_shared && !isOfItem && !_block._getReferenceId(type).empty()) return true;
        property->setVisibility(_shared && isOfItem ? VorProperty::VorHIDDEN_SHARED
                                                    : VorProperty::VorHIDDEN_INSTANCE);
        _block.addRefIdProp(property, type);
        return true;
    }
    // The scope in the key decides between public and hidden, the caller's flag between shared and
    // instance. Callers pass isVisible as true when the key has a scope.
    property->setVisibility(
        isVisible ? (_shared ? VorProperty::VorPUBLIC_SHARED : VorProperty::VorPUBLIC_INSTANCE)
                  : (_shared ? VorProperty::VorHIDDEN_SHARED : VorProperty::VorHIDDEN_INSTANCE));
    _node.addProp(property);
    return true;
}

void Reader::addOrKeep(const JtString& key, const JtPropBase::Prop& prop) {
    // A new node may have been given its name as a property already.
    if (is(key, "Name::") && _units && E::testOption(E::VorNAME_PROPERTY_ENABLED, 1))
        _node.deleteProp("Name::");
    if (add(prop, key.contains(stringConstantImpl(StringId::SCOPE)))) return;
    // No property could be made of these, and they aren't kept as unknown ones either. Others keep
    // their raw atoms below, with the flag that says whether they are shared.
    if (beginsWith(key, "JT_LLPROP") || is(key, "MetaDataValue") || is(key, "PMIDataValue") ||
        is(key, "BrepDataValue"))
        return;
    _block.addUnknownProperty(prop.key.get(), prop.value.get(), _shared);
}

void Reader::complain(std::initializer_list<JtString> lines, VorFault::FaultCode code,
                      const JtString& message, const JtString& context) {
    JtString text;
    // The log gets the lines one below the other, while the fault carries the single message with
    // the node and the context, which callers fill with the offending key or value.
    for (const JtString& line : lines) text += line + "\n";
    post(VorInfo::VorWARN, text);
    addFault(_faults, {code, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
             message.utf8().c_str(), &_node, toVorString(context));
}

} // namespace

void ImportRun::assignProperties(JtNode& core, VorHierarchy& node, bool shared) {
    if (core.numProps() == 0) return;
    Reader reader(core, node, shared, _callbacks.property, _faults);
    reader.read();
    // apply has set this view already within read. It is noted with its node all the same, so that
    // it can be set again when the other nodes are there.
    if (VorPMIReference view; reader.startsElsewhere(view)) {
        _firstViews.emplace_back(&node);
        _firstViews.back().view = view;
    }
    if (reader.hasRefused) // those of a place lie in the file around it
        leaveOut(shared || _path.empty() || !_path.back().parent ? &node : _path.back().parent.get(),
                 LoadState::PROPERTIES, core);
    if (reader.marksOfSets) _sets.keepMarks(node, _path.size(), *reader.marksOfSets);
    // The sets are moved out of the reader, so this has to stay the last use of them.
    if (!reader.sets.empty()) _sets.create(node, core, _path.size(), std::move(reader.sets));
}
