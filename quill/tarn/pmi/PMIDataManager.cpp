/*
 * Gathers the PMI entities, associations and texts of a node and finds them again by number. The
 * first add settles whether CAD tags are kept, and with it what the end of an association refers
 * to: a direct id is looked up in the array of its class, any other in the list of end tags. Texts
 * share one list, in which pairs of positions name a key and its value.
 */
#include <quill/tarn/pmi/PMIDataManager.h>

#include <quill/tarn/base/text/UCS2Converter.h>

#include <utility>

int PMIDataManager::_translatingPMIGeneric = -1;
bool PMIDataManager::writeNewMasterNotationFormat = false;
Jt::SharedPtr<Jt::UCS2Converter> PMIDataManager::s_pUCS2Converter = new Jt::UCS2ConvUTF8;

namespace {

PMIClass classOf(int entityType) {
    static constexpr std::pair<int, PMIClass> classes[] = {
        {31, PMI_DESIGN_GROUP}, {43, PMI_NO_CLASS},   {44, PMI_NO_CLASS}, {48, PMI_EDGE},
        {49, PMI_FACE},         {50, PMI_VERTEX},     {52, PMI_WIRE},     {55, PMI_NODE},
        {98, PMI_MODEL_VIEW},   {100, PMI_CONTAINER}, {102, PMI_BODY}};
    for (const auto& [type, found] : classes)
        if (type == entityType) return found;
    return PMI_GENERIC;
}

// Null for a negative index too, which is tested before the cast would turn it into a huge one.
template <class Array> const typename Array::value_type* itemAt(const Array& array, int index) {
    return index >= 0 && std::size_t(index) < array.size() ? &array[std::size_t(index)] : nullptr;
}

} // namespace

// Later changes of the static flag have no effect here, so one manager never mixes both kinds of
// ids.
void PMIDataManager::beginAdding() {
    if (!std::exchange(_begun, true)) _hasCADTags = s_bPersistCADTags;
}

template <class Entity, class Record>
Entity& PMIDataManager::add(std::deque<Entity>& array, const Record& record, const JtCADTag& tag,
                            int nodeId) {
    beginAdding();
    Entity& entity = array.emplace_back();
    entity._record = record;
    if (_hasCADTags) entity._tag = tag;
    entity._nodeId = nodeId;
    // The properties move out of the copied record and into the entity one by one, which leaves
    // the record's own list empty.
    if constexpr (std::is_base_of_v<PMIPropData, Entity>)
        for (const PMIKeyValue& property : std::exchange(entity._record.properties, {}))
            entity.addProperty(property);
    return entity;
}

bool PMIDataManager::AddPMIDataGeneric(const Jt::PMIAttrGeneric& record, const JtCADTag& tag, int nodeId) {
    add(_generics, record, tag, nodeId);
    return true;
}

bool PMIDataManager::AddPMIDesignGroup(const Jt::PMIAttrDesignGroup& record, const JtCADTag& tag,
                                       int nodeId) {
    add(_designGroups, record, tag, nodeId);
    return true;
}

bool PMIDataManager::AddPMIModelView(const Jt::PMIAttrModelView& record, const JtCADTag& tag, int nodeId) {
    add(_modelViews, record, tag, nodeId);
    return true;
}

PMIAssociation::End PMIDataManager::endOf(const Jt::PMIAttrAssociation::End& end, const JtString* path) {
    PMITypedID id{classOf(end.entityType), end.id};
    if (_hasCADTags) {
        // The id now names a place in the end tags. The source is done before the destination, so
        // the first association gets 0 and 1, the second 2 and 3.
        id = {id.type, int(_endTags.size()), false};
        _endTags.push_back(end.tag);
    }
    return {id, end.nodeId, path ? *path : JtString()};
}

bool PMIDataManager::AddPMIAssociation(const Jt::PMIAttrAssociation& record, const JtString* sourcePath,
                                       const JtString* destinationPath) {
    // Has to come before the ends are made, since they depend on whether there are tags.
    beginAdding();
    _associations.push_back(
        {endOf(record.source, sourcePath), endOf(record.destination, destinationPath), record.reason});
    return true;
}

PMIStringPair PMIDataManager::pairOf(const JtString& key, const JtString& value) {
    beginAdding();
    // Equal texts aren't shared: the first pair is 0 and 1, the next 2 and 3, whichever list it
    // goes to.
    _strings.insert(_strings.end(), {key, value});
    return {int(_strings.size()) - 2, int(_strings.size()) - 1};
}

bool PMIDataManager::AddPMITextData(const JtString& key, const JtString& value) {
    _textData.push_back(pairOf(key, value));
    return true;
}

bool PMIDataManager::AddModelViewSortOrder(const JtString& key, const JtString& value) {
    _sortOrders.push_back(pairOf(key, value));
    return true;
}

// The reference may dangle once another text is added, since the vector can move its strings.
const JtString& PMIDataManager::GetString(int id) const {
    static const JtString none;
    const JtString* text = itemAt(_strings, id);
    return text ? *text : none;
}

const PMIEntity* PMIDataManager::pmiEntity(PMITypedID id) const {
    // The index of such an id counts end tags, so it would find an unrelated entity here.
    if (!id.direct) return nullptr;
    switch (id.type) {
    case PMI_GENERIC:
        return itemAt(_generics, id.index);
    case PMI_DESIGN_GROUP:
        return itemAt(_designGroups, id.index);
    case PMI_MODEL_VIEW:
        return itemAt(_modelViews, id.index);
    default:
        return nullptr;
    }
}

// The tag is overwritten in any case, with an empty one when nothing is found, and the result
// tells whether it has a value.
bool PMIDataManager::GetCADTagFromTypedID(PMITypedID id, JtCADTag& tag) const {
    if (id.direct) {
        tag = GetEntityCADTag(pmiEntity(id));
    } else {
        const JtCADTag* found = itemAt(_endTags, id.index);
        tag = found ? *found : JtCADTag();
    }
    return tag.kind() != JtCADTag::tNone;
}

JtCADTag PMIDataManager::GetEntityCADTag(const PMIEntity* entity) const {
    return entity ? entity->_tag : JtCADTag();
}
