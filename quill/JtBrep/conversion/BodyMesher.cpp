/*
 * Turns one trimmed body into meshes in two stages: a conversion that is kept between calls, and a
 * tessellation for the parameters of a request. A conversion begun for the box is taken up by
 * convert(), which both fill() and prepare() go through. Meshes made ahead wait in _ready until a
 * fill() with equal parameters and bindings takes them. Nothing here locks, so one body must be
 * used by one thread at a time.
 */
#include <quill/JtBrep/conversion/BodyMesher.h>

#include <quill/JtBrep/conversion/BodyConversion.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/mesh/Bindings.h>

#include <algorithm>
#include <map>
#include <tuple>

namespace Jt {
namespace {

// Exact equality, without tolerance: a mesh made ahead serves only a request with the very same
// numbers.
bool same(const JtBrepTessParams& a, const JtBrepTessParams& b) {
    const auto values = [](const JtBrepTessParams& p) {
        return std::tuple(p.angularTol(), p.chordalTol(), p.lengthTol(), p.angleThresh(), p.aspectThresh(),
                          p.minEdgeLength(), p.trimSuppression(), p.tessLogicType());
    };
    return values(a) == values(b);
}

} // namespace

BodyMesher::BodyMesher(TrimmedBody body, double scale) : _body(std::move(body)), _scale(scale) {}
BodyMesher::BodyMesher(std::function<TrimmedBody()> read) : _read(std::move(read)) {}
BodyMesher::~BodyMesher() = default;

JtBox3d BodyMesher::box() {
    return guarded([&] {
        auto begun = std::make_unique<quill::BodyConversion>(_body);
        const JtBox3d box = begun->box();
        // Kept only once the box is found, so a failure leaves no half-begun conversion behind.
        _conversion = std::move(begun);
        return box;
    });
}

std::vector<std::uint32_t> BodyMesher::fill(const SharedPtr<JtTopoMesh>& mesh,
                                            const JtBrepTessParams& params) {
    // Comes first, since it raises again what prepare() swallowed when the conversion failed.
    convert(mesh->bindings());
    const auto ready = std::ranges::find_if(_ready, [&](const Ready& each) {
        return same(each.params, params) && each.mesh->bindings() == mesh->bindings();
    });
    if (ready == _ready.end()) return tessellateBody(_converted, params, mesh);
    // Each prepared mesh is handed out once; a second equal request tessellates anew.
    const Ready taken = std::move(*ready);
    _ready.erase(ready);
    if (!mesh->setVtxRecPool(taken.mesh->vtxRecPool()) || !mesh->adopt(PrimArrays(taken.mesh->prims())))
        throwStdExceptionFromErrorState();
    return taken.failed;
}

bool BodyMesher::isReady() const {
    return !_ready.empty() &&
           std::ranges::all_of(_ready, [](const Ready& each) { return each.failed.empty(); });
}

/// Once more when textures need the parameters that a first conversion has given up.
void BodyMesher::convert(std::uint64_t bindings) {
    const bool isTextured = Bindings(bindings).channel(0) > 0;
    // Without textures any conversion will do; with them only one that kept the parameters.
    if (_converted && (_keepsParameters || !isTextured)) return;
    if (_read) { // which is asked again if it fails
        _body = _read();
        // Cleared after the call has returned, so that a reader that raises stays in place.
        _read = nullptr;
    }
    guarded([&] {
        auto conversion = std::move(_conversion);
        // The one begun for the box was not told to keep parameters, so textures can't use it.
        if (!conversion || isTextured)
            conversion = std::make_unique<quill::BodyConversion>(_body, isTextured);
        _converted = conversion->run(_scale, 0);
        _keepsParameters = conversion->keepsParameters();
    });
    // No later request can need another conversion then. Otherwise the body stays for a textured
    // one.
    if (_keepsParameters) _body = {};
}

void BodyMesher::prepare(std::uint64_t bindings, const std::vector<JtBrepTessParams>& levels) {
    try {
        convert(bindings);
        for (const JtBrepTessParams& params : levels) {
            const auto mesh = make<JtTriStripTopoMesh>(bindings);
            // A level is stored only when its tessellation is done; if one raises, those before it
            // remain.
            _ready.push_back({params, mesh, tessellateBody(_converted, params, mesh, 1)});
        }
    } catch (const StdException&) { // whoever asks for the mesh hears why
    }
}

void meshSideBySide(const std::vector<MeshOrder>& orders) {
    // Orders for the same body come together in one task, so no two threads touch its conversion
    // or its list of ready meshes.
    std::map<const BodyMesher*, std::vector<const MeshOrder*>> ofBody;
    for (const MeshOrder& order : orders) ofBody[order.body.get()].push_back(&order);
    std::vector<const std::vector<const MeshOrder*>*> bodies;
    for (const auto& [body, own] : ofBody) bodies.push_back(&own);
    parallel(bodies.size(), std::size_t(quill::meshThreads()), [&](std::size_t i) {
        for (const MeshOrder* order : *bodies[i]) order->body->prepare(order->bindings, order->levels);
    });
}

} // namespace Jt
