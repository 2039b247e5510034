/*
 * Carries a dump through the entities under a body or any part of it. walk hands one wanted entity
 * to write as its real class and doesn't descend by itself; below walks whatever stands directly
 * under an entity. open comes before the first walk and close after the last. The first error
 * stays in _error, makes walk pass over everything that follows, and comes out of close.
 */
#include <quill/xt/dumps/Dump.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/Message.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/UnitNames.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <locale>

using namespace quill;

namespace {

/// Calls `f` with the entity as what it is.
template <class F> void asItsClass(const VorXTEntity& entity, F&& f) {
    // The casts are unchecked and rest on typeID alone. Whatever has no case is taken for
    // geometry, so a new class that isn't geometry needs a case here and an overload of under.
    switch (entity.typeID()) {
    case VorEntity::VorXTBODY:
        return f(static_cast<const _VorXTBody&>(entity));
    case VorEntity::VorXTREGION:
        return f(static_cast<const _VorXTRegion&>(entity));
    case VorEntity::VorXTSHELL:
        return f(static_cast<const _VorXTShell&>(entity));
    case VorEntity::VorXTFACADE:
        return f(static_cast<const _VorXTFacade&>(entity));
    case VorEntity::VorXTFACE:
        return f(static_cast<const _VorXTFace&>(entity));
    case VorEntity::VorXTLOOP:
        return f(static_cast<const _VorXTLoop&>(entity));
    case VorEntity::VorXTFIN:
        return f(static_cast<const _VorXTFin&>(entity));
    case VorEntity::VorXTEDGE:
        return f(static_cast<const _VorXTEdge&>(entity));
    case VorEntity::VorXTSPOKE:
        return f(static_cast<const _VorXTSpoke&>(entity));
    case VorEntity::VorXTVERTEX:
        return f(static_cast<const _VorXTVertex&>(entity));
    case VorEntity::VorXTENTITYMONIKER:
        return f(static_cast<const _VorXTEntityMoniker&>(entity));
    default:
        return f(static_cast<const VorXTGeometry&>(entity));
    }
}

using Entities = std::vector<const VorXTEntity*>;

// Keeps the order of its arguments, which is the order in which below walks. A single pointer goes
// in even when it is null: an edge without vertices gives its curve and two nulls, which walk
// skips.
template <class... Part> Entities listOf(const Part&... parts) {
    Entities all;
    const auto append = [&](const auto& part) {
        if constexpr (requires { part.begin(); })
            for (const auto& entity : part) all.push_back(entity);
        else
            all.push_back(part);
    };
    (append(parts), ...);
    return all;
}

Entities under(const _VorXTBody& body) { return listOf(body.regions); }
Entities under(const _VorXTRegion& region) { return listOf(region.shells); }
Entities under(const _VorXTShell& shell) { return listOf(shell.facades, shell.edges, shell.vertex); }
// A face whose two sides are both held by shells is reached once through each facade, where
// _VorXTBody::faces() gives it once.
Entities under(const _VorXTFacade& facade) { return listOf(facade.face); }
Entities under(const _VorXTFace& face) { return listOf(face.surface, face.loops, face.monikers); }
Entities under(const _VorXTLoop& loop) { return listOf(loop.fins, loop.vertex); }
Entities under(const _VorXTFin& fin) { return listOf(fin.curve, fin.edge); }
Entities under(const _VorXTEdge& edge) { return listOf(edge.curve, edge.start, edge.end); }
Entities under(const _VorXTSpoke& spoke) { return listOf(spoke.vertex); }
Entities under(const _VorXTVertex& vertex) { return listOf(vertex.point); }
Entities under(const _VorXTEntityMoniker&) { return {}; }
Entities under(const VorXTGeometry& built) {
    return listOf(geometryOf(built).surface, geometryOf(built).curve);
}

} // namespace

bool Dump::open(const VorString& outputFile, const char* defaultName) {
    // The classic locale gives a decimal point and no thousands separators, whatever the program
    // has set. With 16 digits 0.1 is written as 0.1, where 17 would give 0.10000000000000001.
    _out.imbue(std::locale::classic());
    _out.precision(16);
    return openFileStream(_out, core(outputFile.isEmpty() ? VorString(defaultName) : outputFile));
}

int Dump::close() {
    // Closing writes out what is still buffered, which can fail, so the stream is checked
    // afterwards.
    _out.close();
    failed();
    return _error;
}

bool Dump::failed() {
    // An error that is already there isn't replaced by that of the stream.
    if (!_error && !_out) _error = xtBadArgument;
    return _error;
}

void Dump::walk(const VorXTEntity* entity) {
    if (!entity || failed() || !wants(*entity)) return;
    asItsClass(*entity, [&]<class T>(const T& typed) {
        if constexpr (std::is_same_v<T, VorXTGeometry>) {
            const XTClass& cls = xtClassOf(typed.typeID());
            const std::unique_ptr<XTValues> values = cls.values ? cls.values() : nullptr;
            // The values are fetched before anything is written. If that fails, this geometry is
            // left out and the error stops the walks after it. A class without values is written
            // with a null pointer.
            if (!values || !(_error = values->ask(tagOf(&typed)))) write(typed, cls, values.get());
        } else {
            write(typed);
        }
    });
}

void Dump::below(const VorXTEntity& entity) {
    asItsClass(entity, [&](const auto& typed) {
        for (const VorXTEntity* lower : under(typed)) walk(lower);
    });
}

double Dump::scale(const char* owner) const {
    int ignored = 0;
    return xtScale(_units, owner, _method, ignored);
}

std::string Dump::unitsName() const {
    JtString name;
    // VorUNKNOWN goes out under whatever name unitName left, without a warning; other units
    // without a name become meters.
    if (unitName(_units, name, true) || _units == VorUNKNOWN) return name.utf8();
    post(VorInfo::VorWARN, "VorXTBody::", _method, "\n", "Unknown units, assuming 'meters'.\n");
    return "meters";
}

std::array<JtVec4f, 4> Dump::colorsOf(const VorMaterial& material) {
    const Jt::Material& colors = *impl(material).material();
    return {colors.ambientColor(), colors.diffuseColor(), colors.specularColor(), colors.emissionColor()};
}

void Dump::join(const XTField& field, const char* separator) {
    std::visit(
        [&](const auto* value) {
            // A range goes on to the join that sets the separator between its elements; a single
            // value is written bare.
            if constexpr (requires { value->begin(); })
                join(*value, separator);
            else
                _out << *value;
        },
        field.value);
}
