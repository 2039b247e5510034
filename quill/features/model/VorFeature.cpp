/*
 * Implements what all features have in common: the sub type, general attributes with their lists
 * of values, properties and associated geometry. The state lies in the implementation object, and
 * entries are appended and then read back by index from 0. Names of attributes and properties are
 * checked against the keys reserved for the sub type. Paths of geometry pass through the feature's
 * home, which follows them on the way in and gives their text on the way out. The getters set
 * their outputs on failure too.
 */
#include <quill/features/model/Calls.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/pmi/store/Codes.h>

using namespace quill;
using namespace quill::features;

namespace {

constexpr char noAttribute[] = "Supplied Index out of bounds\n";

} // namespace

// The feature owns its implementation object.
VorFeature::~VorFeature() { delete _impl; }

int VorFeature::setSubType(SubType subType) {
    // The number is stored unchecked, yet isReservedName later uses it as an index into the table
    // of sub types. It must be a real sub type, and changing it changes which names are reserved.
    _impl->subType = subType;
    return 1;
}

VorFeature::SubType VorFeature::getSubType() const {
    return Call(this, className, "getSubType").result(_impl->subType);
}

int VorFeature::getCadType() const {
    // The answer is the same for each feature; getSubType tells them apart.
    return Call(this, className, "getCadType").result(int(pmi::endFeature));
}

// General attributes

int VorFeature::addGeneralAttribute(const VorString& name, const VorString& value, const VorString& unit,
                                    const VorString& category, VorMeasureEnum dimensionality,
                                    VorDataType type, int editable) {
    Call call(this, className, "addGeneralAttribute");
    if (call) {
        call.in("name", name);
        call.in("value", value);
        call.in("unit", unit);
        call.in("category", category);
        call.in("dimensionality", dimensionality);
        call.in("type", type);
        call.in("editable", editable);
    }
    // An empty name is posted as an error here, ahead of the test for reserved names.
    if (name.isEmpty()) {
        post(VorInfo::VorERROR, "VorFeature::addGeneralAttribute( ).\n",
             "Supplied name is invalid, it must not be NULL or of length 0.\n");
        return call.status(0);
    }
    // Which names are refused depends on the sub type at this moment. Attributes added earlier are
    // not tested again when the sub type changes.
    if (_impl->isReservedName(core(name)))
        return refuse(call, "VorFeature::addGeneralAttribute( )\n",
                      "Cannot add a GeneralAttribute with reserved Name: ", "\"", name, "\"\n");
    // Equal names are not looked for, so adding one twice gives two entries. The list of values
    // starts empty and is filled through addGeneralAttributeListValue with this entry's index.
    _impl->generalAttributes.push_back({{name, value, unit, category, dimensionality, type, editable}, {}});
    return call.status(1);
}

int VorFeature::numGeneralAttributes() const {
    return Call(this, className, "numGeneralAttributes").result(countOf(_impl->generalAttributes));
}

int VorFeature::getGeneralAttribute(int index, VorString& name, VorString& value, VorString& unit,
                                    VorString& category, VorMeasureEnum& dimensionality, VorDataType& type,
                                    int& editable) const {
    Call call(this, className, "getGeneralAttribute");
    if (call) {
        call.in("index", index);
        call.out("name", name);
        call.out("value", value);
        call.out("unit", unit);
        call.out("category", category);
        call.out("dimensionality", dimensionality);
        call.out("type", type);
        call.out("editable", editable);
    }
    // Stands in for the entry when the index is bad, so each output gets a defined value: empty
    // texts, no measure, the string type and not editable.
    const pmi::GeneralAttribute none{{}, {}, {}, {}, MeasureEnumNONE, DataTypeSTRING, 0};
    const pmi::GeneralAttribute* found =
        itemAt(_impl->generalAttributes, index, "VorFeature::getGeneralAttribute( )\n", noAttribute);
    const pmi::GeneralAttribute& attribute = found ? *found : none;
    name = attribute.name;
    value = attribute.value;
    unit = attribute.unit;
    category = attribute.category;
    dimensionality = VorMeasureEnum(attribute.dimensionality);
    type = VorDataType(attribute.type);
    editable = attribute.editable;
    return call.status(found != nullptr);
}

int VorFeature::addGeneralAttributeListValue(int index, const VorString& listValue) {
    Call call(this, className, "addGeneralAttributeListValue");
    if (call) {
        call.in("index", index);
        call.in("listValue", listValue);
    }
    auto* attribute =
        itemAt(_impl->generalAttributes, index, "VorFeature::addGeneralAttributeListValue( )\n", noAttribute);
    // List values keep the order in which they were added, and that order is their listIndex.
    if (attribute) attribute->listValues.push_back(listValue);
    return call.status(attribute != nullptr);
}

int VorFeature::numGeneralAttributeListValues(int index) const {
    Call call(this, className, "numGeneralAttributeListValues");
    const auto* attribute = itemAt(_impl->generalAttributes, index,
                                   "VorFeature::numGeneralAttributeListValues( )\n", noAttribute);
    // A bad index gives 0, just like an attribute without list values.
    return call.result(attribute ? countOf(attribute->listValues) : 0);
}

int VorFeature::getGeneralAttributeListValue(int index, int listIndex, VorString& listValue) const {
    Call call(this, className, "getGeneralAttributeListValue");
    if (call) {
        call.in("index", index);
        call.in("listIndex", listIndex);
        call.out("listValue", listValue);
    }
    const char* const heading = "VorFeature::getGeneralAttributeListValue( )\n";
    const auto* attribute = itemAt(_impl->generalAttributes, index, heading, noAttribute);
    // The second lookup is skipped when the first finds nothing, so a bad index is not also
    // reported as a bad listIndex.
    const VorString* found =
        attribute ? itemAt(attribute->listValues, listIndex, heading, "Supplied ListIndex out of bounds\n")
                  : nullptr;
    listValue = found ? *found : VorString();
    return call.status(found != nullptr);
}

// Properties

int VorFeature::addProperty(const VorString& key, const VorString& value, int hidden) {
    Call call(this, className, "addProperty");
    if (call) {
        call.in("key", key);
        call.in("value", value);
        call.in("hidden", hidden);
    }
    const char* const heading = "VorFeature::addProperty( )\n";
    if (key.isEmpty()) return refuse(call, heading, "Cannot add a property with empty Key\n");
    // Properties obey the same reserved names as general attributes, so "GeneralAttribute1" is
    // refused here as well. A property and an attribute may still share a name, since neither list
    // is compared with the other.
    if (_impl->isReservedName(core(key)))
        return refuse(call, heading, "Cannot add a property with reserved Key: ", "\"", key, "\"\n");
    _impl->properties.push_back({core(key), core(value), hidden});
    return call.status(1);
}

int VorFeature::numProperty() const {
    return Call(this, className, "numProperty").result(countOf(_impl->properties));
}

int VorFeature::getProperty(int index, VorString& key, VorString& value, int& hidden) const {
    Call call(this, className, "getProperty");
    if (call) {
        call.in("index", index);
        call.out("key", key);
        call.out("value", value);
        call.out("hidden", hidden);
    }
    const PMIKeyValue* found =
        itemAt(_impl->properties, index, "VorFeature::getProperty( )\n", "Supplied Index is out of bounds\n");
    // When nothing is found, the texts become empty and hidden becomes 0.
    key = found ? toVorString(found->key) : VorString();
    value = found ? toVorString(found->value) : VorString();
    hidden = found ? found->hidden : 0;
    return call.status(found != nullptr);
}

// Associated geometry

int VorFeature::addAssociatedGeometry(int id, int type, const VorString& path) {
    Call call(this, className, "addAssociatedGeometry");
    if (call) {
        call.in("id", id);
        call.in("type", type);
        call.in("path", path);
    }
    // Only the type is checked; the id is stored as given.
    if (type != pmi::endEdge && type != pmi::endFace && type != pmi::endWire)
        return refuse(call, "VorFeature::addAssociatedGeometry( )\n",
                      "Features can only associate to edges,faces and wires\n");
    // The path is followed at once if the home has a node. Otherwise it is kept as text, and
    // settle follows it when the feature gets its node.
    _impl->associatedGeometry.push_back({id, type, _impl->home->follow(core(path))});
    return call.status(1);
}

int VorFeature::numAssociatedGeometry() const {
    return Call(this, className, "numAssociatedGeometry").result(countOf(_impl->associatedGeometry));
}

int VorFeature::getAssociatedGeometry(int index, int& id, int& type, VorString& path) const {
    Call call(this, className, "getAssociatedGeometry");
    if (call) {
        call.in("index", index);
        call.out("id", id);
        call.out("type", type);
        call.out("path", path);
    }
    const auto* found = itemAt(_impl->associatedGeometry, index, "VorFeature::getAssociatedGeometry( )\n",
                               "Supplied Index value is out of bounds.\n");
    id = found ? found->id : 0;
    type = found ? found->type : 0;
    // The home turns the followed path back into text, so callers never see the links inside.
    path = found ? _impl->home->textOf(found->path) : VorString();
    return call.status(found != nullptr);
}

int VorFeature::getAssociatedGeometry(int index, int& id, int& type) const {
    Call call(this, className, "getAssociatedGeometry");
    if (call) {
        call.in("index", index);
        call.out("id", id);
        call.out("type", type);
    }
    VorString path;
    // The longer overload does the lookup and sets id and type. An entry with a path still
    // succeeds here, with a warning that the path has been left out. On a bad index the path is
    // empty, so this warning is not added.
    const int found = getAssociatedGeometry(index, id, type, path);
    if (!path.isEmpty())
        post(VorInfo::VorWARN, "VorFeature::getAssociatedGeometry( )\n",
             "Targetted geometry has Path information please use other overload\n");
    return call.status(found);
}
