/*
 * Writes the manager's filters and layers to a text file for reading by people. Each filter is
 * printed with its layers and their members nested in it, and the layers that are in no filter
 * follow. Lists are sorted on the way out, so the text depends little on the order in which things
 * were created.
 */
#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Margin.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/pmi/VorPMIEntity.h>

#include <algorithm>

using namespace quill;

namespace {

// Sorts a copy of the list and leaves the manager's own order alone. Items with equal keys stay in
// list order.
template <class List, class Key> auto sortedBy(const List& items, Key&& key) {
    std::vector<typename List::value_type> list(items.begin(), items.end());
    std::stable_sort(list.begin(), list.end(), [&](const auto& a, const auto& b) { return key(a) < key(b); });
    return list;
}

std::vector<VorLayer*> byNumber(const auto& layers) {
    return sortedBy(layers, [](const VorLayer* layer) { return impl(*layer).id(); });
}

void printMember(std::ostream& out, VorEntity* member, int level) {
    out << margin(level) << "Entity Type: " << member->typeIDName() << "\n";
    if (const auto* pmi = dynamic_cast<const VorPMIEntity*>(member)) {
        VorString name;
        pmi->getName(name);
        out << margin(level + 1) << "Name:" << name << " Id:" << pmi->getId()
            << " CadType:" << pmi->getCadType() << "\n";
    }
    if (!member->isOfSubType(VorEntity::VorHIERARCHY)) return;
    auto* node = static_cast<VorHierarchy*>(member);
    // An instance is shown with the name and number of what it places, if there is something,
    // although the type line above still names the instance.
    if (node->isOfType(VorEntity::VorINSTANCE))
        if (VorHierarchy* original = static_cast<VorInstance*>(node)->original()) node = original;
    int id = -1;
    // Set again because a failed getId may have written to it; -1 stands for no number.
    if (!node->getId(id)) id = -1;
    out << margin(level + 1) << "Name:" << node->name() << " Id:" << id << "\n";
}

void printLayer(std::ostream& out, const VorLayer* layer, int level) {
    const auto& members = impl(*layer).members();
    out << margin(level) << "Layer { \n";
    out << margin(level + 1) << "Layer number: " << impl(*layer).id() << "\n";
    out << margin(level + 1) << "Number of entities = " << members.size() << "\n";
    // Sorted by type name alone, so members of one type keep the order they have in the layer.
    for (VorEntity* member : sortedBy(members, [](VorEntity* m) { return core(m->typeIDName()); }))
        printMember(out, member, level + 1);
    out << margin(level) << "} # end Layer\n";
}

void printFilter(std::ostream& out, const _VorLayerFilter& filter, int level) {
    out << margin(level) << "LayerFilter { \n";
    out << margin(level + 1) << "LayerFilter name = " << filter.nameText() << "\n";
    if (filter.isNodeDefault())
        out << margin(level + 1) << "ACTIVELAYERFILTER = " << filter.nameText() << "\n";
    out << margin(level + 1) << "Number of layers = " << filter.layers().size() << "\n";
    // A layer in two filters is printed in full under both.
    for (const VorLayer* layer : byNumber(filter.layers())) printLayer(out, layer, level + 1);
    out << margin(level) << "} # end LayerFilter\n";
}

} // namespace

int _VorLayerManager::print(const VorString& file) const {
    std::ofstream out;
    if (!openFileStream(out, core(file))) return 0;
    out << "# Vor ascii Layer Manager v1.0\n";
    out << "# file: " << file << "\n\n";
    out << "VorLayerManager {\n";
    out << margin(1) << "Number of Layer Filters = " << _filters.size() << "\n";
    for (VorLayerFilter* filter :
         sortedBy(_filters, [](VorLayerFilter* f) { return quill::impl(*f).nameText(); }))
        printFilter(out, quill::impl(*filter), 2);
    // Layers with a filter were printed above, so only the others are left.
    for (const VorLayer* layer : byNumber(_layers))
        if (quill::impl(*layer).filters.empty()) printLayer(out, layer, 2);
    out << "} # end VorLayerManager\n";
    // Closed before the test, since buffered text may fail to reach the disk only at this point.
    // The result is then 0, as for a file that can't be opened.
    out.close();
    return !out.fail();
}

int VorLayerManager::print(const VorString& file) const {
    return static_cast<const _VorLayerManager*>(this)->print(file);
}
