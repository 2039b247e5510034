/*
 * Puts the kernel behind `XtGate`: `Gate` turns tags into entities, does the work inside
 * `succeeds` and hands results back through its arguments. `orderMeshes` keeps faces, mesher and
 * box of a tag list in `session().ahead`; later calls for the same list find them through
 * `aheadOf`, until `forgetMeshes` clears them. `init` and `fini` count their calls in the session,
 * so the kernel runs and the gate stays installed from the first start to the matching last end.
 */
#include <quill/marbel/Bridge.h>

#include <quill/marbel/bridge/Tessellation.h>
#include <quill/marbel/kernel/SavedForm.h>
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/XtGate.h>

using namespace marbel;

namespace {

/// Null for bodies of which nothing was ordered, or that have ended since.
const Session::Ahead* aheadOf(const JtVec<int>& tags) {
    // The whole tag list is the key, so one body out of an ordered list isn't found. The tags are
    // looked up again because the stored faces are bare pointers, which must not be used once a
    // body has gone.
    const auto found = session().ahead.find(tags);
    return found != session().ahead.end() &&
                   std::ranges::all_of(tags, [](int tag) { return kernel().find(tag); })
               ? &found->second
               : nullptr;
}

// The order matters: a face's index in this list becomes its face group in `tessellate`.
std::vector<Face*> facesIn(const JtVec<int>& tags) {
    if (const Session::Ahead* const ahead = aheadOf(tags)) return ahead->faces;
    std::vector<Face*> all;
    for (int tag : tags) {
        const std::vector<Face*> faces = marbel::facesIn(kernel().get(tag));
        all.insert(all.end(), faces.begin(), faces.end());
    }
    return all;
}

JtBox3d boxOf(const JtVec<int>& tags) {
    // A box that isn't valid is passed over and worked out from the bodies instead.
    if (const Session::Ahead* const ahead = aheadOf(tags); ahead && ahead->box->valid()) return *ahead->box;
    JtBox3d all;
    for (int tag : tags) all.extend(marbel::boxOf(kernel().get(tag)));
    return all;
}

/// The bodies are read on the thread that makes the meshes.
Session::Ahead readAhead(const JtVec<int>& tags) {
    // The faces are gathered at once, but the function given to the mesher runs later, so it
    // captures copies. The box is shared between that function and the returned entry, so neither
    // depends on the other's lifetime.
    const std::vector<Face*> faces = facesIn(tags);
    const auto box = std::make_shared<JtBox3d>();
    return {faces, Jt::make<Jt::BodyMesher>([faces, tags, box] {
                // A failure here costs only the box; the faces are still converted.
                succeeds([&] { *box = boxOf(tags); });
                return trimmedBodyOf(faces);
            }),
            box};
}

// Used by `tessellate` and `orderMeshes` alike, so shapes made at once and those made ahead have
// the same vertex fields.
std::uint64_t bindingsOf(const JtXTBrep::XtBrepTessParams& params) {
    using Jt::Bindings;
    return Bindings::tCoords | Bindings::tNormals | Bindings::tFlags |
           (params.textureCoordinates ? Bindings::channelWord(0, 2) : 0);
}

class Gate : public XtGate {
    bool receive(std::span<const std::uint8_t> bytes, JtVec<int>& bodies) override {
        // The assignment comes after loading, so `bodies` keeps its content if that is refused.
        return succeeds([&] { static_cast<std::vector<int>&>(bodies) = loadBodies(bytes); });
    }
    bool transmit(const JtVec<int>& bodies, bool, std::vector<std::uint8_t>& bytes) override {
        return succeeds([&] { bytes = saveBodies(bodies); });
    }
    void release(const JtVec<int>& bodies) override {
        // The last meshes may come from faces of these bodies. Entries in `ahead` can stay, since
        // `aheadOf` passes over them once a tag is gone.
        session().forgetLastMeshes();
        for (int tag : bodies)
            if (Entity* const body = as<Body>(kernel().find(tag))) kernel().remove(*body);
    }
    bool isPart(int tag) override {
        Entity* entity = kernel().find(tag);
        return as<Body>(entity) || as<Face>(entity) || as<Edge>(entity);
    }
    bool box(const JtVec<int>& tags, JtBox3f& box) override {
        return succeeds([&] {
            const JtBox3d all = ::boxOf(tags);
            // Bounds size and distance from the origin together, so the corners fit into floats,
            // which end near 3.4e38. A NaN fails the comparison too.
            require(all.valid() && all.diagonal() + length(all.centre()) < 1e30);
            box = {JtVec3f(all.min), JtVec3f(all.max)};
        });
    }
    bool faces(const JtVec<int>& tags, JtVec<int>& faces) override {
        return succeeds([&] { static_cast<std::vector<int>&>(faces) = tagsOf(facesIn(tags)); });
    }
    int facetBodies(const JtVec<int>& tags) override {
        return int(std::ranges::count_if(tags, [](int tag) {
            // Preset, so a tag for which the call sets no category isn't counted.
            int category = MB_GEOM_classic;
            return MB_TOPOL_categorise_geom(tag, {}, category), category != MB_GEOM_classic;
        }));
    }
    bool tessellate(const JtVec<int>& tags, const JtXTBrep::XtBrepTessParams& params,
                    Jt::SharedPtr<JtTriStripSet>& set, JtXTBrep::XtBrepTessError& errors) override {
        return succeeds([&] {
            const auto made = Jt::make<JtTriStripSet>(bindingsOf(params));
            const Session::Ahead* const ahead = aheadOf(tags);
            // `facesIn` answers the stored faces when there is an entry, so the face numbers of
            // its mesher fit this list.
            const std::vector<Face*> failed = marbel::tessellate(facesIn(tags), params, 1, made->topoMesh(),
                                                                 ahead ? ahead->meshes.get() : nullptr);
            errors.clear();
            // Faces without triangles are reported here and don't make the call fail. `set` is
            // replaced last, so a refusal leaves the caller's shape alone.
            for (const Face* face : failed) errors.push_back({face->tag, MB_NOT_TESSELLATED});
            set = made;
        });
    }
    void orderMeshes(const JtVec<int>& tags, const std::vector<JtXTBrep::XtBrepTessParams>& levels,
                     std::vector<Jt::MeshOrder>& orders) override {
        succeeds([&] {
            auto ahead = session().ahead.find(tags);
            // Ordering the same tags again uses the mesher that is there, rather than reading the
            // bodies twice.
            if (ahead == session().ahead.end()) ahead = session().ahead.emplace(tags, readAhead(tags)).first;
            // The first level decides the vertex fields for the whole order. Without levels, `at`
            // throws before anything is added to `orders`.
            Jt::MeshOrder order{ahead->second.meshes, bindingsOf(levels.at(0))};
            for (const auto& level : levels) order.levels.push_back(forEngine(level));
            orders.push_back(std::move(order));
        });
    }
    void forgetMeshes() override { session().ahead.clear(); }
    Jt::SharedPtr<Jt::UlpBrep<float>> ulp(const JtVec<int>& tags, double scale, double tolerance) override {
        Jt::SharedPtr<Jt::UlpBrep<float>> brep;
        succeeds([&] {
            // Bodies with facets are refused, as is a scale that can't be turned round; the answer
            // is then null.
            require(scale > 0 && !facetBodies(tags), MB_NOT_SUPPORTED);
            brep = Jt::toUlpBrep(trimmedBodyOf(facesIn(tags)), 1 / scale, tolerance);
        });
        return brep;
    }
};

} // namespace

void MarbelSupt::init(bool) {
    // Never deleted, so the gate stays usable while other statics are being destroyed.
    static Gate& gate = *new Gate;
    if (session().starts++) return;
    // The kernel must run before the gate lets calls through; `fini` undoes both in reverse order.
    startKernel();
    XtGate::install(&gate);
}

void MarbelSupt::fini(bool) {
    // An end without a start does nothing. After two starts, the first end only lowers the count
    // to 1.
    if (!session().starts || --session().starts) return;
    XtGate::install(nullptr);
    stopKernel();
}

int Jt::XtUtil::SaveFile(int n, const int* bodies, const char* name, bool) {
    return succeeds([&] {
        require(n > 0 && bodies && name);
        // An empty name becomes "part". The cut at 200 bytes comes before the ending is added, so
        // the ending is kept. "../a b.1" is saved as "___a_b_1.x_b".
        std::string file = std::string(*name ? name : "part").substr(0, 200);
        for (char& c : file) // a part's name must not lead into another folder
            if (static_cast<unsigned char>(c) < 127 && !std::isalnum(c) && c != '-') c = '_';
        saveBodies({bodies, std::size_t(n)}, file + ".x_b");
    });
}

Jt::SharedPtr<Jt::Ferit> Jt::FeritXtUtil::GenerateFeritFromXTBrep(JtXTBrep*, const FeritGenOption&,
                                                                  JtVec<int>&, bool) {
    return nullptr;
}
