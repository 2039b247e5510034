/*
 * Carries layers, layer filters, reference sets and text fonts over a stop of the library, for
 * entities that live longer than it does. keepWhatEnds walks the list of allocated entities and
 * copies what it finds into a table under the allocation number of the entity, with numbers and
 * names in place of pointers to layers and sets. bringBackWhatEnded takes the entries of a given
 * tree out of that table and makes their content anew through the managers. What isn't claimed
 * waits for the next keepWhatEnds, which adds to it or drops it with its entity, so that call has
 * to come while the managers still have their contents.
 */
#include <quill/export/content/EndedContent.h>

#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerFilter.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/Services.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/pmi/VorPMIGlyphSetTable.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/tarn/base/JtGUID.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <unordered_map>

// Layers, reference sets and fonts end with the library, though a host may keep the nodes. The next run
// begins without them, since a host may have kept nodes that it has forgotten. An export of the nodes brings
// theirs back.

namespace quill {
namespace {

struct Filter {
    JtString name;
    std::vector<int> layers, ofPlace; // some of them
    bool isDefault, isDefaultOfPlace, isOfPlace;
};
struct Member {
    // The allocation number of the member. Unlike a pointer it may outlive the entity:
    // bringBackSets then finds nothing under it and leaves the member out.
    long number;
    VorReferenceSet::DataHint hint;
};
struct Set {
    JtString name;
    std::vector<JtString> tags;
    std::vector<Member> members;
};

/// What one entity has had
struct Ended {
    std::vector<int> layers, ofPlace; // some of them
    std::vector<Filter> filters;
    // No value and an empty list differ: without a value bringBackLayers leaves the view alone,
    // with an empty list it still calls addLayers.
    std::optional<std::vector<int>> shown; // layers, of a model view
    std::vector<Set> sets;
    std::shared_ptr<PMIDataManager> fonts; // which its texts name by their numbers there

    // ofPlace needs no test, since keepLayers puts a number there only if the layer is in layers
    // too.
    bool isAny() const { return !layers.empty() || !filters.empty() || shown || !sets.empty() || fonts; }
};

using All = std::unordered_map<long, Ended>; // by the number of the entity
All& all() {
    static All& known = *new All; // a host may release its nodes last of all
    return known;
}

std::vector<int> numbersOf(const auto& layers) {
    std::vector<int> numbers;
    for (const VorLayer* layer : layers) numbers.push_back(impl(*layer).id());
    return numbers;
}

// Adds to what an earlier run may have left in ended. Filters belong to nodes, so an annotation or
// a wire comes with a null node and gets none.
void keepLayers(VorEntity& entity, VorHierarchy* node, Ended& ended) {
    _VorLayerManager* const manager = _VorLayerManager::instance();
    if (!manager || (!manager->numLayers() && !manager->numLayerFilters())) return;
    // Before those of an earlier run: an annotation is on one layer only, the last that it was given.
    const std::vector<VorLayer*> layers = manager->findLayersContainingEntity(&entity);
    const std::vector<int> numbers = numbersOf(layers);
    // With layer 3 now and 7 from an earlier run the list becomes 3, 7. bringBackLayers adds in
    // this order, so 7 is given last.
    ended.layers.insert(ended.layers.begin(), numbers.begin(), numbers.end());
    for (const VorLayer* layer : layers)
        if (impl(*layer).isOfPlace(&entity)) ended.ofPlace.push_back(impl(*layer).id());
    if (const auto* shown = manager->layersOfView(&entity)) ended.shown = numbersOf(*shown);
    if (!node) return;
    for (const VorLayerFilter* filter : manager->findLayerFiltersForNode(node))
        ended.filters.push_back({impl(*filter).nameText(), numbersOf(impl(*filter).layers()),
                                 numbersOf(impl(*filter).layersSaid(true)),
                                 filter == manager->defaultSaid(node, false),
                                 filter == manager->defaultSaid(node, true), impl(*filter).isOfPlace});
}

void keepSets(VorAssembly& assembly, Ended& ended) {
    _VorReferenceSetManager* const manager = _VorReferenceSetManager::instance();
    for (int i = 0; manager && i < manager->numReferenceSets(&assembly); ++i) {
        const auto& set = static_cast<const _VorReferenceSet&>(*manager->getReferenceSet(i, &assembly));
        Set& kept = ended.sets.emplace_back(Set{set.nameText(), set.tags(), {}});
        for (const _VorReferenceSet::Member& member : set.members())
            kept.members.push_back(
                {member.entity->allocIndex(), member.part ? member.hint : VorReferenceSet::VorNOHINT});
    }
}

void keepFonts(_VorPMIGenericImpl& entity, std::shared_ptr<PMIDataManager>& fonts, Ended& ended) {
    const auto isInFont = [](const Prim2dTextData& text) { return text.font < 0; };
    // Texts that still carry numbers from an earlier run keep the fonts of that run, since the
    // numbers mean nothing in a new table. An entity without a negative font number needs no
    // fonts.
    if (ended.fonts || std::ranges::none_of(entity.pmiData().texts, isInFont)) return;
    if (!fonts) fonts = std::make_shared<PMIDataManager>();
    VorPMIGlyphSetTable::_registerTextFonts(entity.pmiData(), *fonts, nullptr, nullptr);
    ended.fonts = fonts;
}

/// Adds fonts of an earlier run to those of this one. Answers the new names of those whose names are taken.
std::unordered_map<JtString, JtString> addFonts(const PMIDataManager& fonts) {
    std::unordered_map<JtString, JtString> renamed;
    // Registered fonts count downwards from -1: three fonts have the numbers -1, -2 and -3.
    for (int font = -1; font >= -fonts.numFonts(); --font) {
        std::vector<std::uint16_t> codes;
        std::vector<PMIPolygonData> glyphs;
        fonts.GetFont(font, codes, glyphs);
        JtString name = fonts.GetFontName(font);
        Jt::PolygonData known;
        // A name is taken if this run knows one of the codes under it with another outline. Equal
        // outlines and unknown codes are no conflict, so the same font from two runs keeps its
        // name.
        for (std::size_t i = 0; i < codes.size(); ++i) {
            JtGUID guid;
            // The GUID is made last, and only for a real conflict. If that fails, the next
            // conflicting glyph tries again, and with none left the old name stays.
            if (!PMIDataManager::s_GetFontGlyph(name, codes[i], known) || known == glyphs[i].polygon ||
                !guid.createGUID())
                continue;
            // One conflict renames the whole font. The answer has the new name under the old one,
            // for _remapFontIndices to look up.
            name = renamed[fonts.GetFontName(font)] = guid.toString();
            break;
        }
        PMIDataManager now;
        int number = 0;
        now.CreateNewFont(name, number);
        for (std::size_t i = 0; i < codes.size(); ++i)
            now.AddGlyphToFont(number, codes[i], glyphs[i].polygon);
        VorPMIGlyphSetTable::_registerUID(toVorString(name));
    }
    return renamed;
}

/// Those of a tree that may be on layers or in sets, by their numbers
std::unordered_map<long, VorEntity*> entitiesOf(const std::vector<VorHierarchy*>& nodes) {
    std::unordered_map<long, VorEntity*> found;
    for (VorHierarchy* node : nodes) {
        found.emplace(node->allocIndex(), node);
        const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(node);
        if (const _VorPMIDataManager* pmi = unit ? unit->get_VorPMIDataManager() : nullptr)
            for (const auto kind : {_VorPMIEntityImpl::generic, _VorPMIEntityImpl::folder,
                                    _VorPMIEntityImpl::modelView, _VorPMIEntityImpl::container})
                for (const _VorPMIEntityImpl* entity : pmi->entities(kind))
                    found.emplace(entity->getEntity()->allocIndex(), entity->getEntity());
        const _VorPart* const part = _VorPart::cast(node);
        // A brep that reports its wires as still in the file adds none, and what was kept for such
        // wires stays in the table.
        if (part && part->brep() && !part->brep()->areWiresInFile())
            for (VorWire& wire : part->brep()->wires()) found.emplace(wire.allocIndex(), &wire);
    }
    return found;
}

void bringBackLayers(VorEntity& entity, const Ended& ended) {
    _VorLayerManager* const manager = _VorLayerManager::inUse();
    if (!manager) return;
    for (const int number : ended.layers) {
        VorLayer* const layer = manager->createLayer(number);
        // createLayer may answer a layer that the host has filled since, so membership is looked
        // up first. The mark for the place is set only where the entity was added here; what the
        // host said itself stays.
        if (impl(*layer).members().contains(&entity) || !layer->add(&entity)) continue;
        if (std::ranges::count(ended.ofPlace, number)) impl(*layer).setOfPlace(&entity);
    }
    if (ended.shown) {
        const VorEntityPtr<_VorEntityList> layers = new _VorEntityList;
        for (const int number : *ended.shown) layers->append(manager->createLayer(number));
        manager->addLayers(static_cast<VorPMIModelView*>(&entity), layers);
    }
    auto* const node = dynamic_cast<VorHierarchy*>(&entity);
    // Asked before the loop, which sets defaults itself: asked within it, a filter restored as
    // default could keep the next one from becoming the default of the place.
    const bool hasDefault = // that the host has made since
        node && std::ranges::any_of(manager->findLayerFiltersForNode(node), [](const VorLayerFilter* filter) {
            return impl(*filter).isNodeDefault();
        });
    for (const Filter& filter : ended.filters) {
        // Has to come before createLayerFilter, after which the filter exists either way. A filter
        // that the host has made anew keeps its own isOfPlace.
        const bool isKnown = manager->filterNamed(node, filter.name);
        VorLayerFilter* const now = manager->createLayerFilter(node, toVorString(filter.name));
        if (!isKnown) impl(*now).isOfPlace = filter.isOfPlace;
        for (const int number : filter.layers)
            if (VorLayer* layer = manager->createLayer(number); !impl(*now).holds(layer)) {
                now->add(layer);
                if (std::ranges::count(filter.ofPlace, number)) impl(*now).setOfPlace(layer);
            }
        if (filter.isDefault && !hasDefault) now->setDefault(1);
        if (filter.isDefaultOfPlace && !hasDefault) manager->setDefaultOfPlace(node, now);
    }
}

void bringBackSets(VorAssembly& assembly, const Ended& ended,
                   const std::unordered_map<long, VorEntity*>& entities) {
    _VorReferenceSetManager& manager = *_VorReferenceSetManager::instance();
    for (const Set& kept : ended.sets) {
        // A set of the same name that exists already is completed instead of doubled: only missing
        // tags and members are added.
        VorReferenceSet* set = nullptr;
        if (!manager.findByName(&assembly, kept.name, set))
            set = manager.createReferenceSet(&assembly, toVorString(kept.name));
        auto* const now = static_cast<_VorReferenceSet*>(set);
        if (!now) continue;
        for (const JtString& tag : kept.tags)
            if (!std::ranges::count(now->tags(), tag)) now->addTag(tag);
        for (const Member& member : kept.members)
            if (const auto found = entities.find(member.number);
                found != entities.end() && now->find(found->second) < 0)
                now->addMember(found->second, member.hint);
    }
}

} // namespace

bool hasAnythingEnded() { return !all().empty(); }

void bringBackWhatEnded(const std::vector<VorHierarchy*>& nodes) {
    // Complete before anything is restored, because a set may name members from anywhere in the
    // tree.
    const auto entities = entitiesOf(nodes);
    std::unordered_map<const PMIDataManager*, std::unordered_map<JtString, JtString>> renamedFonts;
    for (const auto& [number, entity] : entities) {
        // Taking the entry out makes sure that a second export doesn't add the same content again.
        // The handle keeps the data alive until the end of this turn.
        const auto found = all().extract(number);
        if (found.empty()) continue;
        const Ended& ended = found.mapped();
        bringBackLayers(*entity, ended);
        if (auto* assembly = dynamic_cast<VorAssembly*>(entity)) bringBackSets(*assembly, ended, entities);
        if (!ended.fonts) continue;
        const auto [fonts, isNew] = renamedFonts.try_emplace(ended.fonts.get());
        // The first entity of a run registers its fonts; those after it reuse the renamings.
        if (isNew) fonts->second = addFonts(*ended.fonts);
        VorPMIGlyphSetTable::_remapFontIndices(
            pmi::genericImpl(static_cast<VorPMIEntity*>(entity))->pmiData(), *ended.fonts, fonts->second);
    }
}

void keepWhatEnds() {
    // The table starts empty and gets back only entries whose entity is still allocated, so those
    // of released entities go with before.
    All before = std::exchange(all(), {});
    std::shared_ptr<PMIDataManager> fonts;
    for (VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation()) {
        auto* const node = dynamic_cast<VorHierarchy*>(entity);
        auto* const annotation = dynamic_cast<VorPMIEntity*>(entity);
        // Nodes, annotations and wires are what entitiesOf looks for later; an entry of another
        // kind would stay unclaimed.
        if (!node && !annotation && !entity->isOfType(VorEntity::VorWIRE)) continue;
        const auto known = before.find(entity->allocIndex());
        Ended ended = known == before.end() ? Ended() : std::move(known->second);
        keepLayers(*entity, node, ended);
        if (auto* assembly = dynamic_cast<VorAssembly*>(entity)) keepSets(*assembly, ended);
        if (_VorPMIGenericImpl* generic = pmi::genericImpl(annotation)) keepFonts(*generic, fonts, ended);
        // An entry without content would make hasAnythingEnded answer true for nothing.
        if (ended.isAny()) all()[entity->allocIndex()] = std::move(ended);
    }
}

} // namespace quill
