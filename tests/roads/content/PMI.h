/*
 * Fills a node with PMI by writing to the implementation classes directly, and describes such a
 * node as text. addPMI makes the entities through newPMI and its variants, and links them through
 * refer, by id and type and sometimes an index path. describePMI for an entity writes its
 * properties, references, layers and texts; the one for a node gathers these lines and adds what
 * the data manager holds. Items and entity lines are sorted, so the order in which they were
 * stored doesn't matter there.
 */
#pragma once

#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <algorithm>
#include <string>
#include <vector>

// PMI as the store has it, below the accessors: every way in which entities refer to each other.

namespace content {

// The new entity is dereferenced at once, so the type has to be one that createPMI can make for a
// node.
inline _VorPMIEntityImpl& newPMI(VorUnitHierarchy& node, VorEntity::TypeID type) {
    return *VorEntityFactory::createPMI(type, &node)->getImpl();
}

// The cast is unchecked: use it for types whose implementation is generic, and newPMI for the
// others, as for the views and the view set below.
inline _VorPMIGenericImpl& newGenericPMI(VorUnitHierarchy& node, VorEntity::TypeID type) {
    return static_cast<_VorPMIGenericImpl&>(newPMI(node, type));
}

// The reason is an output that is dropped here. The flag before the path tells whether there is
// one, so {0} passes true and the default passes false.
inline void refer(_VorPMIEntityImpl& from, int id, int type, const quill::pmi::IndexPath& at = {}) {
    int reason = -1;
    from.addReference(id, type, {}, reason, false, !at.empty(), at);
}

// The target is recorded by its id and type, not by pointer, so it has to have its final id by
// now.
inline void refer(_VorPMIEntityImpl& from, const _VorPMIEntityImpl& to,
                  const quill::pmi::IndexPath& at = {}) {
    refer(from, to.id(), to.referenceType(), at);
}

inline _VorPMIGenericImpl& newSectionGroup(VorUnitHierarchy& node, int planes, const char* type) {
    using namespace quill::pmi;
    auto& group = newGenericPMI(node, VorEntity::VorPMISECTIONGROUP);
    for (int i = 0; i < planes; ++i) {
        group.setKeyValue(itemKey("CLIP_POSITION", i), i, 0.0, 0.0, hidden);
        // The normals cycle through the axes: plane 0 faces x, plane 1 y, plane 2 z, and plane 3 x
        // again.
        group.setKeyValue(itemKey("CLIP_NORMAL", i), i % 3 == 0, i % 3 == 1, double(i % 3 == 2), visible);
    }
    // A null type leaves the property out altogether, which differs from an empty one.
    if (type) group.setProperty("CLIP_GEOMETRY_TYPE", type, hidden);
    return group;
}

inline void addPMI(VorUnitHierarchy& node) {
    using namespace quill::pmi;
    using E = VorEntity;
    auto& note = newGenericPMI(node, E::VorPMINOTE);
    note.setName("Zo\u00eb's note");
    // Key and value carry percent signs, brackets and a line break. describePMI doesn't escape
    // them, so this item may spread over two lines of its text.
    note.setProperty("%s%n [2000000000]", "two\nlines", hidden);
    note.addChildMember(E::VorPMIDISPLAYAREAGEOMETRYGROUP, "Area", 0);
    note.pmiData().texts.emplace_back().text = "deburr";
    // One line in two dimensions: the indices 0 and 2 bound its two points, (0, 0) and (1, 0.5).
    note.polylines = {.dimension = 2, .indices = {0, 2}, .vertices = {0, 0, 1, 0.5}};
    int reason = -1;
    // Called directly because refer passes false for the last flag.
    note.addReference(4, endVertex, {}, reason, true);
    refer(note, 7, endFace);
    VorEntityFactory::getLayerManager()->createLayer(12)->add(note.getEntity());

    auto& dimension = newGenericPMI(node, E::VorPMIDIMENSION);
    dimension.setKeyValue("value", 12.5, visible);
    // The pairs close a ring, 1-2, 2-3, 3-4, 4-1, so each edge is once the first and once the
    // second of a pair. The flag is false for the first pair alone.
    for (const auto& [first, second] : {std::pair{1, 2}, {2, 3}, {3, 4}, {4, 1}}) {
        VorPMIReference ends[2];
        End(first, endEdge).copyTo(ends[0]);
        End(second, endEdge).copyTo(ends[1]);
        dimension.addIntersectionReference(ends[0], ends[1], 5, first > 1);
    }

    auto &datum = newGenericPMI(node, E::VorPMIDATUMFEATURESYMBOL),
         &frame = newGenericPMI(node, E::VorPMIFEATURECONTROLFRAME),
         &composite = newGenericPMI(node, E::VorPMICOMPOSITEFEATURECONTROLFRAME),
         &region = newGenericPMI(node, E::VorPMIREGION);
    refer(datum, newPMI(node, E::VorPMIDATUMTARGET), {0});
    // Two references from the same frame to the same datum, which just their index paths tell
    // apart.
    refer(frame, datum, {0, 1, 0});
    refer(frame, datum, {1, 2, 1});
    // Each turn needs addSubEntity first, as it fills the pointer. The second sub entity has an
    // empty name, and the middle index of its path follows the loop.
    for (int i : {0, 1}) {
        VorPMIEntity* sub = nullptr;
        composite.addSubEntity(sub);
        genericImpl(sub)->setKeyValue("characteristic", i, visible);
        sub->getImpl()->setName(i ? "" : "first");
        refer(*sub->getImpl(), datum, {0, i, 0});
    }
    refer(region, 3, endEdge, {1, 0});
    refer(region, 9, endFace, {0});

    auto &symbol = newGenericPMI(node, E::VorPMICUTTINGPLANESYMBOL),
         &section = newGenericPMI(node, E::VorPMISECTION);
    section.setDerivesFrom(symbol.getEntity());
    // Three planes give one normal along each axis.
    auto& group = newSectionGroup(node, 3, "Corner");
    refer(group, 2, endNode);

    _VorPMIEntityImpl* views[2];
    for (auto& each : views) {
        auto& view = static_cast<_VorPMIModelViewImpl&>(newPMI(node, E::VorPMIMODELVIEW));
        view.record.eyePosition = {1, 2, 3};
        view.setProperty("modelViewStyle", "shaded", hidden);
        each = &view;
    }
    refer(*views[0], note);
    refer(*views[0], group);
    // Faces 1, 4, 7 and so on up to 28, ten in all.
    for (int face = 1; face < 30; face += 3) refer(*views[1], face, endFace); // some have the id of a plane
    auto &set = newPMI(node, E::VorPMIVIEWSET), &design = newPMI(node, E::VorPMIDESIGNGROUP);
    refer(set, *views[1]);
    refer(design, dimension);
    // Three references to the same id that differ in type, so the id alone can't identify the
    // target.
    for (int type : {43, 44, 45}) refer(design, 600, type);
    newGenericPMI(node, E::VorPMIUSERDEFINEDSYMBOL).pmiData().parentName = "Ours";

    _VorPMIModelViewListImpl& list = *VorEntityFactory::createModelViewList(&node)->getImpl();
    // A view set and a single view stand side by side as members, and the name holds a comma,
    // which must not be taken for a separator.
    list.addMember(*set.getEntity());
    list.addMember(*views[0]->getEntity());
    list.setName("front, back");
    list.setCurrent(1);
    node.AddPMITextData("standard", "ISO");
}

inline std::string describePMIEnd(const quill::pmi::End& end) {
    return std::to_string(end.id()) + "/" + std::to_string(end.type()) + end.path().utf8();
}

// Writes type, id and name, then sub entities in braces by calling itself, then the sorted items.
// What follows the early return needs the generic implementation.
inline std::string describePMI(_VorPMIEntityImpl& entity) {
    using std::to_string;
    std::string out = to_string(entity.type()) + " #" + to_string(entity.id()) + " " + entity.name().utf8();
    auto* generic = dynamic_cast<_VorPMIGenericImpl*>(&entity);
    for (int i = 0; generic && i < generic->numSubEntities(); ++i)
        if (VorPMIEntity* sub = nullptr; generic->getSubEntity(i, sub))
            out += " {" + describePMI(*sub->getImpl()) + "}";
    std::vector<std::string> items; // a file keeps no order of these
    // A table of properties is a matter of a second base class, hence the cast across. A star
    // marks a hidden value and an exclamation mark one with flags.
    if (const auto* table = dynamic_cast<const _VorPMIPropTableUser*>(&entity))
        for (const auto& [key, value] : table->entries())
            items.push_back(key->text().utf8() + "=" + value->text().utf8() + (value->hidden() ? "*" : "") +
                            (value->flags() ? "!" : ""));
    for (int kind : {0, 1, 2})
        for (const VorPMIAttrAssociation* record : entity.referenceList(kind)) {
            items.push_back(to_string(kind) + ":" + describePMIEnd(record->source) + ">" +
                            record->destinationText(*entity.ownerNode()).utf8() +
                            (record->origin ? " origin" : ""));
            // Added to the item of its reference before sorting, so that the two stay together.
            // The path {0, 1, 0} becomes "@0@1@0".
            for (int index : entity.indexPathOf(*record, kind)) items.back() += "@" + to_string(index);
        }
    std::ranges::sort(items);
    for (const std::string& item : items) out += " " + item;
    // Pairs are written in stored order, since they come after the sort.
    for (const auto& [first, second] : entity.intersectionPairs())
        out += " " + describePMIEnd(first->destination) + "x" + describePMIEnd(second->destination) +
               (first->origin ? " origin" : "");
    if (const _VorLayerManager* layers = _VorLayerManager::instance())
        for (const VorLayer* layer : layers->findLayersContainingEntity(entity.getEntity()))
            out += " layer " + to_string(quill::impl(*layer).id());
    if (!generic) return out;
    out += " in " + to_string(generic->pmiData().parentCode) + generic->pmiData().parentName.utf8();
    if (generic->derivesFrom()) out += " from " + to_string(generic->derivesFrom()->getImpl()->id());
    for (const Prim2dTextData& text : generic->pmiData().texts) out += " '" + text.text.utf8() + "'";
    // to_string gives six decimals, so 0.5 appears as 0.500000 and finer differences don't show.
    for (double value : generic->polylines.vertices) out += " " + to_string(value);
    return out;
}

/// Empty for a node without.
inline std::string describePMI(VorUnitHierarchy& node) {
    std::vector<std::string> lines;
    VorPMIEntity* entity = nullptr;
    for (int i = 0; i < node.numPMI(VorEntity::VorPMIENTITY); ++i)
        if (node.getPMI(i, entity, VorEntity::VorPMIENTITY)) lines.push_back(describePMI(*entity->getImpl()));
    // Sorts the entities before the lines of the manager are added, so those stay at the end in
    // their own order.
    std::ranges::sort(lines);
    const _VorPMIDataManager* manager = _VorUnitHierarchy::cast(&node)->get_VorPMIDataManager();
    // A manager without data makes the whole text empty, even when lines were gathered above.
    if (!manager || !manager->hasData()) return {};
    lines.push_back(std::to_string(manager->numPMIAssociation()) + " associations");
    for (const auto& handle : manager->modelViewLists()) {
        const _VorPMIModelViewListImpl& list = *handle->getImpl();
        lines.push_back((list.getCurrent() ? "current list " : "list ") + quill::utf8(list.getName()));
        for (const auto& member : list.members())
            lines.back() += " " + std::to_string(member->getImpl()->id());
    }
    for (const auto& [key, value] : manager->textData)
        lines.push_back(quill::utf8(key) + ": " + quill::utf8(value));
    std::string out;
    for (const std::string& line : lines) out += line + "\n";
    return out;
}

} // namespace content
