/*
 * Adds to a core material what it does not manage by itself: the inheritance of single fields, an
 * override path and a crosshatch pattern. Inheritance is collected in _inheritance and reaches the
 * flags of the core material in applyFieldScopes, so until then the two can differ. An override is
 * a path that is read from the owner node; it may be set before there is an owner, and
 * setOwnerNode binds it later. A pattern has to suit the owner node and ties the material to
 * shared scope.
 */
#include <quill/attributes/materials/_VorMaterial.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/core/Message.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/VorReferenceLink.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <algorithm>
#include <cmath>
#include <utility>

using namespace quill;

namespace {

constexpr const char* wrongPath =
    "Incorrectly specified path. Path should not contain the node of the material.\n";

// Where the core material keeps each of our fields.
constexpr int coreFields[] = {Jt::Material::AMBIENT,       Jt::Material::SPECULAR,
                              Jt::Material::EMISSION,      Jt::Material::DIFFUSE_COLOR,
                              Jt::Material::DIFFUSE_ALPHA, Jt::Material::BUMPINESS,
                              Jt::Material::REFLECTIVITY};

// Values outside the range leave both flags alone. Within it both are written, so a change from
// FINALIZE to SUPPRESS also clears the final flag, and a value that is neither clears both.
void markField(JtAttribute& core, int field, VorAttrib::VorFieldInheritanceType inheritance) {
    if (inheritance < VorAttrib::VorFIELD_INHERITANCE_UNSET ||
        inheritance > VorAttrib::VorFIELD_INHERITANCE_FINALIZE)
        return;
    core.setFieldFinal(field, inheritance == VorAttrib::VorFIELD_INHERITANCE_FINALIZE);
    core.setInhibit(field, inheritance == VorAttrib::VorFIELD_INHERITANCE_SUPPRESS);
}

bool startsAt(VorReference& path, const VorHierarchy* node) {
    VorReferenceLink* first = nullptr;
    VorHierarchy* firstNode = nullptr;
    return path.getLink(0, first) && first->getNode(firstNode) && firstNode == node;
}

} // namespace

_VorMaterial::_VorMaterial(VorFieldInheritanceType inheritanceType) : _VorAttrib(new Jt::Material) {
    std::fill_n(_inheritance, fieldCount, inheritanceType ? inheritanceType : VorFIELD_INHERITANCE_UNSET);
}

_VorMaterial::~_VorMaterial() = default;

Jt::Material* _VorMaterial::material() const { return static_cast<Jt::Material*>(getJtAttribute()); }

bool _VorMaterial::acceptsScope(Scope scope, TypeID) const {
    // Checked while the old pattern is still in place: setPattern sets the shared scope before it
    // stores the new one.
    if (!_pattern || scope == VorSHARED) return true;
    post(VorInfo::VorWARN, "VorAttrib::setScope()\n", "Cannot modify scope for VorMaterial with pattern\n");
    return false;
}

void _VorMaterial::applyFieldScopes() {
    Jt::Material& core = *material();
    // coreFields and _inheritance have to keep the same order, as one index serves both. The
    // features below depend on the flags written here, so this comes first.
    for (int i = 0; i < fieldCount; ++i) markField(core, coreFields[i], _inheritance[i]);

    if (_reflectivityUsed) markFeatures(attributes94);
    if (_bumpinessUsed) markFeatures(attributes100);
    if (core.fieldInhibitFlags()) markFeatures(attributes95);
    // With every field but the bumpiness final the whole material is, which older versions know too. Two
    // fields that nothing uses stand for that, and only as long as it holds.
    const bool allFinal = std::all_of(std::begin(coreFields), std::end(coreFields), [&](int field) {
        return field == Jt::Material::BUMPINESS || core.isFieldFinal(field);
    });
    // Fields 3 and 4 are written while the state holds and once more when it ends; otherwise they
    // stay as they were set. Say the six fields besides the bumpiness are final: both become final
    // too. When one of the six is released, allFinal is false but _wasAllFinal still true, so both
    // are cleared, and later passes leave them alone.
    if (allFinal || _wasAllFinal) core.setFieldFinal(3, allFinal), core.setFieldFinal(4, allFinal);
    _wasAllFinal = allFinal;
    if (core.fieldFinalFlags()) markFeatures(allFinal ? attributes95 : attributes100);
}

// A field listed in coreFields waits in _inheritance for applyFieldScopes. Others have no place
// there and go straight to the core material.
void _VorMaterial::setFieldInheritance(unsigned coreField, VorFieldInheritanceType inheritance) {
    const auto found = std::find(std::begin(coreFields), std::end(coreFields), int(coreField));
    if (found == std::end(coreFields))
        markField(*material(), int(coreField), inheritance);
    else
        _inheritance[found - coreFields] = inheritance;
    const auto isFinal = [](VorFieldInheritanceType i) { return i == VorFIELD_INHERITANCE_FINALIZE; };
    // Seven fields without the bumpiness leave six. All seven final give 7 - 1 = 6 and count, but
    // five and the bumpiness give 6 - 1 = 5 and do not. Keeping this up to date lets
    // applyFieldScopes clear fields 3 and 4 once a field is released.
    _wasAllFinal = std::count_if(std::begin(_inheritance), std::end(_inheritance), isFinal) -
                       isFinal(_inheritance[bumpiness]) ==
                   fieldCount - 1;
}

bool _VorMaterial::setOverrideVertexColors(bool override) {
    return material()->setOverrideVertexColors(override);
}

void _VorMaterial::noteAsCopyOfColour() { _copied = digestOf(*this); }
// Holds as long as nothing that digestOf reads has changed, which includes name, properties and
// pattern. A digest of 0 counts as not noted.
bool _VorMaterial::isCopyOfColour() const { return _copied && _copied == digestOf(*this); }

// Absolute values keep channels of opposite sign from cancelling out. Otherwise two close
// materials could have sums far apart in proportion, and BucketFinder would look for them in the
// wrong cells. Alpha is left out.
std::array<double, 3> _VorMaterial::tint() const {
    const Jt::Material& m = *material();
    std::array<double, 3> sums{};
    for (const JtVec4f* color :
         {&m.ambientColor(), &m.diffuseColor(), &m.specularColor(), &m.emissionColor()})
        for (int i = 0; i < 3; ++i) sums[i] += std::abs(double((*color)[i]));
    return sums;
}

void _VorMaterial::leavePatternToNode() {
    if (!_pattern) return;
    // The name has to be taken first, as the exchange below leaves _pattern null. From then on
    // getPattern gives null and other scopes are accepted again.
    _patternName = _pattern->impl()->name;
    _patternInFile = std::exchange(_pattern, nullptr);
}

void _VorMaterial::setOwnerNode(VorHierarchy* node) {
    _owner = node;
    if (_owner && _override) bindPath(*_override, *_owner);
}

void _VorMaterial::releaseOwnerNode(const VorHierarchy* node) {
    // A node that lets go late, after the material has moved to another one, must not take away
    // the new owner.
    if (_owner == node) _owner = nullptr;
}

// An empty path counts as no override, so setting an empty reference is the way to remove one.
bool _VorMaterial::hasOverride() const { return _override && !_override->isEmpty(); }

bool _VorMaterial::getOverridePath(JtString& out, VorHierarchy& holder) const {
    out.clear();
    // Without its node it stays an override, or the material would cover all of its holder.
    if (hasOverride()) out = textOfPath(*_override, &holder);
    return !out.empty();
}

// Empty text leaves an earlier override in place, but text that is refused removes it. The path is
// not bound here; setOwnerNode or followOverride does that.
bool _VorMaterial::setOverridePath(const JtString& text) {
    if (text.empty()) return false;
    _override = std::make_unique<VorReference>();
    if (_override->setPath(toVorString(text))) return true;
    _override.reset();
    return false;
}

void _VorMaterial::followOverride() {
    if (_owner && hasOverride() && !resolvePath(*_override, *_owner)) bindPath(*_override, *_owner);
}

int VorMaterial::setOverride(const VorReference& reference) {
    Call call(this, className, "setOverride");
    if (call) call.in("reference", reference);
    _VorMaterial& material = impl(*this);
    auto path = std::make_unique<VorReference>();
    if (material._owner) {
        *path = reference;
        // Tried on a copy, which is then filled from the reference again so that the path is
        // stored as given. A path that starts at the owner is refused and the earlier override
        // stays. One that does not resolve is accepted, since its nodes may come later.
        if (path->resolve(material._owner, nullptr) && startsAt(*path, material._owner)) {
            post(VorInfo::VorERROR, "VorMaterial::setOverride( const VorReference& Reference )\n", wrongPath);
            return call.status(0);
        }
    }
    *path = reference;
    if (material.hasOverride() && path->isEmpty()) material.setIgnoreFlag(false); // it counts itself again
    material._override = std::move(path);
    if (material._owner) bindPath(*material._override, *material._owner);
    return call.status(1);
}

int VorMaterial::setOverride(VorEntityList* pathToDestNode) {
    Call call(this, className, "setOverride");
    if (call) call.in("pathToDestNode", pathToDestNode);
    post(VorInfo::VorWARN, "VorMaterial::setOverride( VorEntityList* )\n",
         "Deprecated. Use VorMaterial::setOverride( const VorReference& ) instead.\n");
    _VorMaterial& material = impl(*this);
    if (material._owner && pathToDestNode && pathToDestNode->length() > 0 &&
        (*pathToDestNode)[0] == material._owner) {
        post(VorInfo::VorERROR, "VorMaterial::setOverride( VorEntityList* )\n", wrongPath);
        return call.status(0);
    }
    if (!material._override) material._override = std::make_unique<VorReference>();
    return call.status(material._override->setPath(pathToDestNode));
}

int VorMaterial::getOverride(VorReference& pathToDestNode, int resolve) const {
    Call call(this, className, "getOverride");
    if (call) {
        call.out("pathToDestNode", pathToDestNode);
        call.in("resolve", resolve);
    }
    const _VorMaterial& material = impl(*this);
    pathToDestNode.clear();
    if (!material.hasOverride()) return call.status(0);
    VorHierarchy* const owner = material._owner;
    if (!owner || !resolve)
        post(VorInfo::VorWARN, "VorMaterial::getOverride( VorReference& )\n",
             "Unable to determine context node.\n");
    else if (!resolvePath(*material._override, *owner))
        post(VorInfo::VorWARN, "VorMaterial::getOverride( VorReference& )\n",
             "Unable to resolve override.\n");
    // An override that could not be resolved is still handed out, with a warning and status 1. The
    // status is 0 only when there is no override.
    pathToDestNode = *material._override;
    if (owner) leadPastGone(pathToDestNode, *owner);
    return call.status(1);
}

int VorMaterial::getOverride(VorEntityList*& pathToDestNode) const {
    Call call(this, className, "getOverride");
    if (call) call.out("pathToDestNode", pathToDestNode);
    post(VorInfo::VorWARN, "VorMaterial::getOverride( VorEntityList*& )\n",
         "Deprecated. Use VorMaterial::getOverride( VorReference& ) instead.\n");
    const _VorMaterial& material = impl(*this);
    pathToDestNode = nullptr;
    if (!material.hasOverride()) return call.status(0);
    VorHierarchy* const owner = material._owner;
    if (owner && resolvePath(*material._override, *owner)) {
        // A list needs the nodes themselves, so here an unresolved path is an error. The copy
        // keeps leadPastGone from changing the stored override.
        VorReference path;
        path = *material._override;
        leadPastGone(path, *owner);
        if (path.getPath(pathToDestNode)) return call.status(1);
    }
    post(VorInfo::VorERROR, "VorMaterial::getOverride( VorEntityList*& )\n",
         owner ? "Unable to resolve override.\n" : "Unable to determine context node.\n");
    return call.status(0);
}

int VorMaterial::setPattern(VorCrosshatchPattern* pattern) {
    Call call(this, className, "setPattern");
    if (call) call.in("pattern", pattern);
    _VorMaterial& material = impl(*this);
    if (pattern) {
        const bool hasLines = pattern->impl()->hasLines();
        if (!hasLines)
            post(VorInfo::VorWARN, "VorMaterial::setPattern( ).\n",
                 "Unable to set pattern as VorCrosshatchPattern has no lines.\n");
        const bool fits = !material._owner || quill::addPatternToNode(*material._owner, pattern);
        if (!fits)
            post(VorInfo::VorWARN, "VorMaterial::setPattern( ).\n",
                 "Unable to set pattern as VorMaterial owner has conflicting pattern.\n");
        if (!hasLines || !fits) return call.status(0);
        setScope(VorSHARED);
    }
    // Null removes the pattern and leaves the scope as it is. The two lines below drop what
    // leavePatternToNode may have kept, or the old name would outlive its pattern.
    material._pattern = pattern;
    material._patternInFile = nullptr;
    material._patternName.clear();
    return call.status(1);
}

int VorMaterial::getPattern(VorCrosshatchPattern*& pattern) const {
    Call call(this, className, "getPattern");
    if (call) call.out("pattern", pattern);
    pattern = impl(*this)._pattern;
    // The status is 1 even without a pattern, so callers have to test the pointer.
    return call.status(1);
}

int VorMaterial::operator==(const VorMaterial& otherMaterial) const {
    return equalAttribs(*this, "otherMaterial", otherMaterial);
}
