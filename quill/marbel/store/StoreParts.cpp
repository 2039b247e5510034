/*
 * Carries bodies between the store and the kernel, and inspects or wraps entities of the store.
 * MBL_PART_prepare_xt copies a store body into the kernel and works on the copy there;
 * MBL_STORE_create_part_xt copies the other way. Both call linkBodies, which notes the kernel
 * body's tag and the time on the store body, and later calls find the kernel body, or tell whether
 * the store body has changed, from that note. The pairs from pairsOf tell the caller which store
 * entity matches which kernel entity.
 */
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Inspection.h>
#include <quill/marbel/model/Session.h>

using namespace marbel;

namespace {

// With this in options.general[0], a preparation leaves a general body as it is and skips
// makeManifold.
constexpr int keepGeneralBodies = 50552;
constexpr double usualTolerance = 1e-5; // what a preparation takes in unless it is told otherwise

/// By rising tag of the copy, so that the order doesn't depend on addresses.
std::vector<MBL_pair> pairsOf(const Table::Copies& copies, bool fromStore) {
    std::vector<MBL_pair> pairs;
    for (const auto& [original, copy] : copies) switch (original->cls) {
        case MBL_CLASS_body:
        case MBL_CLASS_face:
        case MBL_CLASS_loop:
        case MBL_CLASS_fin:
        case MBL_CLASS_edge:
        case MBL_CLASS_vertex:
            pairs.push_back(fromStore ? MBL_pair{original->tag, copy->tag}
                                      : MBL_pair{copy->tag, original->tag});
        }
    // MBL_PART_prepare_xt depends on this order too: it looks up kernel tags in the pairs by
    // binary search.
    std::ranges::sort(pairs, {}, fromStore ? &MBL_pair::kernel : &MBL_pair::store);
    return pairs;
}

// A storeTag that answers 0 leaves that side of the fault unset, so a finding may name two
// entities, one or none.
template <class StoreTag> MBL_fault faultOf(const Finding& finding, StoreTag storeTag) {
    MBL_fault fault{finding.state};
    if (const int tag = storeTag(finding.first)) fault.first = {tag};
    if (const int tag = storeTag(finding.second)) fault.second = {tag};
    put(finding.point, fault.point);
    return fault;
}

void giveCurves(Body& body) {
    const Contents all(body);
    for (const Face* face : all.faces) require(!face->mesh() || face->mesh()->complete, MB_MESH_OPEN);
    // An edge with a curve of its own or on one of its fins is left alone. The others get a
    // straight one from stretchOf, and an edge for which there is none fails the whole call.
    for (Edge* edge : all.edges) {
        if (edge->curve.geometry ||
            std::ranges::any_of(all.fins.at(edge), [](const Fin* fin) { return fin->curve.geometry; }))
            continue;
        const auto straight = stretchOf(*edge);
        require(bool(straight), MB_BROKEN_BODY);
        link(*edge, edge->curve.geometry, &kernel().makeGeometry(straight->shape->record));
        edge->curve.sense = true;
        edge->range[0] = edge->range[1] = 0;
    }
}

void linkBodies(Body& inStore, const Body& inKernel) {
    inStore.kernelBody = inKernel.tag;
    inStore.linked = store().now();
}

Body& kernelBodyOf(int body) { return kernel().get<Body>(store().get<Body>(body).kernelBody); }

// Wraps a free face in a body with one region, one shell and one facade. A mesh face without loops
// has no border and so encloses a solid; other faces bound a region that isn't solid.
Body& bodyAround(Face& face) {
    require(face.holders.empty());
    Body& body = store().make<Body>();
    Region& region = append(body, body.regions, store().make<Region>());
    Shell& shell = append(region, region.shells, store().make<Shell>());
    Facade& facade = append(shell, shell.facades, store().make<Facade>());
    link(facade, facade.face, &face);
    region.solid = face.mesh() && face.loops.empty();
    facade.sense = !region.solid; // a solid lies behind its faces
    complete(store(), body);
    return body;
}

std::span<const int> listOf(int n, const int* tags) { return require(n > 0 && tags), std::span(tags, n); }

} // namespace

int MBL_PART_prepare_xt(int tag, const MBL_prepare_options& options, MBL_prepare_result& result) {
    return storeCall([&] {
        Body& original = store().get<Body>(tag);
        require(options.tolerance >= 0);
        Table::Copies copies;
        Body& body = static_cast<Body&>(kernel().copy(original, copies));
        Draft draft(kernel(), body);
        // The pairs are taken before the later steps can change the copy, so they describe the
        // body as it was copied.
        MBL_prepare_result made{{}, pairsOf(copies, true)};
        body.partition = session().storePartition;
        complete(kernel(), body);
        giveCurves(body);
        if (options.manifold && options.general[0] != keepGeneralBodies && typeOf(body) == MB_BODY_general)
            makeManifold(kernel(), body);
        // The repair tolerance counts only when repair is asked for, and the larger one wins: 1e-5
        // with a repair tolerance of 1e-3 gives 1e-3 with repair and 1e-5 without.
        for (const Finding& finding :
             absorbGaps(body, std::max(options.tolerance, options.repair ? options.repairTolerance : 0)))
            made.faults.push_back(faultOf(finding, [&](const Entity* entity) {
                // Findings name kernel entities, but the caller knows those of the store. An
                // entity outside the pairs gives 0.
                const auto pair = std::ranges::lower_bound(made.pairs, tagOf(entity), {}, &MBL_pair::kernel);
                return pair != made.pairs.end() && pair->kernel == tagOf(entity) ? pair->store : 0;
            }));
        draft.keep();
        // Linked last, after the steps that can refuse, so a failed preparation leaves an earlier
        // link and its time in place.
        linkBodies(original, body);
        ++session().changes.made;
        result = std::move(made);
    });
}

int MBL_STORE_create_part_xt(int storeTag, int kernelBody, const MBL_part_options&, int& body,
                             std::vector<MBL_pair>& pairs) {
    return storeCall(storeTag, [&] {
        Body& original = kernel().get<Body>(kernelBody);
        Table::Copies copies;
        Body& copy = static_cast<Body&>(store().copy(original, copies));
        pairs = pairsOf(copies, false);
        // These say something of the kernel's faces only.
        for (const auto& [from, twin] : copies)
            if (const Attrib* attrib = as<Attrib>(twin);
                attrib &&
                (attrib->def->record.name == MB_ATT_cached || attrib->def->record.name == MB_ATT_faceGroup))
                store().remove(*twin);
        // Here the copy is the store's body, so the roles are the reverse of those in a
        // preparation. The time is noted after the attributes above have gone.
        linkBodies(copy, original);
        body = copy.tag;
    });
}

int MBL_PART_prepare_xt_r_f(MBL_prepare_result& result, int) { return result = {}, MB_OK; }
int MBL_STORE_create_part_xt_r_f(std::vector<MBL_pair>& pairs, int) { return MB_MEMORY_free(pairs); }
int MBL_ENTITY_track_r_f(std::vector<MBL_pair>& tracking, int) { return MB_MEMORY_free(tracking); }

int MBL_PART_ask_xt(int body, int& kernelBody) {
    // Looks the noted tag up in the kernel instead of repeating it, since the body may have been
    // deleted there after linking.
    return storeCall([&] { kernelBody = tagOf(kernel().find(store().get<Body>(body).kernelBody)); });
}

int MBL_PART_ask_edited(int tag, bool& edited) {
    return storeCall([&] {
        const Body& body = store().get<Body>(tag);
        // A body that was never linked, or was detached, counts as edited.
        edited = !body.kernelBody || body.edited > body.linked;
    });
}

int MBL_PART_ask_disjoint_xt(int body, bool& disjoint) {
    return storeCall([&] { disjoint = isDisjoint(kernelBodyOf(body)); });
}

int MBL_PART_disjoin_xt(int body, const MB_options&, std::vector<int>& kernelBodies) {
    return storeCall([&] {
        kernelBodies = tagsOf(split(kernel(), kernelBodyOf(body)));
        // One body was there before, so a split into 3 adds 2.
        session().changes.made += kernelBodies.size() - 1;
    });
}

int MBL_PART_detach_xt(int body, const MB_options&) {
    return storeCall([&] { store().get<Body>(body).kernelBody = 0; });
}

int MBL_TOPOL_repair(int n, const int* entities, const MBL_repair_options& options, std::vector<int>& bodies,
                     std::vector<MBL_pair>& tracking) {
    return storeCall([&] {
        // A pass of its own over the whole list, so that one refused entity stops the call before
        // a body is made around any face.
        for (int tag : listOf(n, entities))
            require(inspect(store().get(tag), options.tolerance).empty(), MB_NOT_MENDED);
        std::vector<int> sound;
        for (int tag : listOf(n, entities)) {
            Face* face = as<Face>(store().find(tag));
            sound.push_back(face ? bodyAround(*face).tag : store().get<Body>(tag).tag);
        }
        bodies = std::move(sound);
        tracking.clear();
    });
}

int MBL_TOPOL_inspect(int n, const int* entities, const MBL_inspect_options&,
                      std::vector<MBL_fault>& faults) {
    return storeCall([&] {
        std::vector<MBL_fault> found;
        for (int tag : listOf(n, entities)) {
            std::vector<Finding> all = inspect(store().get(tag), usualTolerance);
            std::ranges::copy(findTurnedFaces(store().get(tag)), std::back_inserter(all));
            // These entities belong to the store, so their own tags serve without a lookup in
            // pairs.
            for (const Finding& finding : all) found.push_back(faultOf(finding, tagOf));
        }
        faults = std::move(found);
    });
}

int MBM_BODY_output_preprocess(int body, const MBM_options&) {
    // The lookup comes first, so that a wrong tag gets its own error and not the refusal.
    return kernelCall([&] { kernel().get<Body>(body), throw Refusal{MB_NOT_SUPPORTED}; });
}
