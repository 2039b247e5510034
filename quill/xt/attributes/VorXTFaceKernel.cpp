/*
 * Lets a host add, read, count and delete the attributes of a face given by its kernel tag.
 * Materials and texture images live in the face cache alone, while an XT material also stands for
 * the colour that the kernel keeps on the face. The two are compared before attributes are listed
 * or counted, and the kernel wins. The static methods wrap each request in an XTCall and pass it
 * to a short-lived KernelFace, which checks the tag and does the work.
 */
#include <quill/xt/VorXTFace.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/core/Borrowed.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/session/XTCall.h>
#include <quill/xt/topology/_VorXTTopology.h>

// The attributes of a face that is known by its kernel tag.

using namespace quill;

namespace {

constexpr auto xtMaterialType = VorEntity::VorXTMATERIAL;
constexpr char noAttrib[] = "VorAttrib provided is not valid.\n";

// Serves a single call: it takes the cache when it is made, and that may be null without a
// session, so each use tests it first. The method name only serves the warnings.
class KernelFace {
  public:
    KernelFace(int tag, const char* method) : _tag(tag), _method(method) {}

    int add(VorAttrib* attrib) const {
        if (!isValid()) return 0;
        if (!attrib) return warn(noAttrib);
        const bool isColor = attrib->isOfType(xtMaterialType);
        if (!isColor && !attrib->isOfType(VorEntity::VorMATERIAL) &&
            !attrib->isOfType(VorEntity::VorTEXIMAGE))
            return warn(attrib->typeIDName(), " is not supported for this method.\n");
        const Borrowed kept(attrib); // it may be the very one that it replaces, and held by the cache alone
        return (!isColor || paint(static_cast<_VorXTMaterial&>(*attrib))) && _cache &&
               _cache->putFaceAttrib(_tag, attrib);
    }

    int erase(const VorAttrib* attrib) const {
        if (!isKernelEntityOfClass(_tag, MB_CLASS_face)) return 0;
        if (!attrib) return warn(noAttrib);
        // Asked before the removal, since the cache may hold the last reference and attrib must
        // not be touched afterwards.
        const bool isColor = attrib->isOfType(xtMaterialType);
        if (!_cache) return 0;
        if (!_cache->removeFaceAttrib(_tag, attrib)) return warn("Delete Failed.\n");
        // The kernel's colour has to go as well, or the next syncXTMaterial would make a new
        // material from it.
        return !isColor || VorXT::removeEntityXTColor(_tag);
    }

    int get(int index, VorAttrib*& attrib, VorEntity::TypeID type) const {
        if (!isValid()) return 0;
        const xtFaceAttribsCache::Attribs all = attribs(type);
        const int count = int(all.size());
        // A bare pointer to what the cache holds: it lasts until the attribute is removed or
        // replaced, which a later sync may do. With two attributes, index 2 gives null and a
        // warning.
        attrib = index >= 0 && index < count ? all[std::size_t(index)].get() : nullptr;
        return attrib || warn("Invalid index : ", index, " not in range of [0,", count - 1, "]\n");
    }

    int count(VorEntity::TypeID type) const { return isValid() ? int(attribs(type).size()) : 0; }

  private:
    template <class... Text> int warn(const Text&... text) const {
        post(VorInfo::VorWARN, "VorXTFace::", _method, "()\n", text...);
        return 0;
    }

    bool isValid() const {
        return isKernelEntityOfClass(_tag, MB_CLASS_face) || warn("XT face provided is not valid.\n");
    }

    xtFaceAttribsCache::Attribs attribs(VorEntity::TypeID type) const {
        if (!_cache) return {};
        // Must precede the reading, so that a colour set directly in the kernel shows up as a
        // material, and one removed there no longer does.
        syncXTMaterial();
        return _cache->getFaceAttribs(_tag, type == VorEntity::VorATTRIB ? VorEntity::VorNONE : type);
    }

    bool paint(const _VorXTMaterial& material) const {
        const xtFaceAttribsCache::Attribs before =
            _cache ? _cache->getFaceAttribs(_tag, xtMaterialType) : xtFaceAttribsCache::Attribs();
        // A host that changed the cached material itself is not out of step: it is about to say so.
        if (_cache && (before.empty() || before[0].get() != &material)) syncXTMaterial();
        // The kernel is painted before the cache changes, so a failure here leaves the cached
        // material where it is.
        if (!material.paint(_tag)) return false;
        if (VorEntity* object = xtFaceOfKernelTag(_tag)) // whose own material may have gone: this one stays
            impl(*static_cast<VorXTFace*>(object)).ownsColor = false;
        if (_cache && _cache->hasFaceAttribs(_tag, xtMaterialType)) {
            // Makes room for the one that add stores next. This may be the same object, which then
            // survives only through the references held by the callers.
            _cache->removeFaceAttribsOfType(_tag, xtMaterialType);
            warn("Existing XTMaterial was found and replaced.\n");
        }
        return true;
    }

    /// The kernel's colour counts, whoever changed it.
    void syncXTMaterial() const {
        _VorXTMaterial::Color rgba;
        // Translucency alone doesn't make a face coloured: the colour attribute must be there and
        // readable.
        const bool coloured = VorXT::checkEntityForColor(_tag) && _VorXTMaterial::colorOf(_tag, rgba);
        // Needs a cache, which both callers check. If the cached material is red and the kernel
        // says blue, red is dropped and a blue one made below; if the kernel has no colour, it is
        // only dropped. A match returns early, so pointers already handed out stay good.
        if (const auto cached = _cache->getFaceAttribs(_tag, xtMaterialType); !cached.empty()) {
            if (coloured && static_cast<const _VorXTMaterial&>(*cached[0]).hasColor(rgba)) return;
            _cache->removeFaceAttribsOfType(_tag, xtMaterialType);
            warn(coloured ? "XTMaterial was out of sync for MB_FACE_t: "
                          : "XTMaterial was dropped from MB_FACE_t: ",
                 _tag, ".\n");
        }
        if (!coloured) return;
        auto* material = new _VorXTMaterial;
        // The colour is set before the material is handed over, because the cache compares what it
        // takes with what the face already has.
        material->setColorValues(rgba);
        _cache->addFaceAttribs(_tag, {material});
    }

    int _tag;
    const char* _method;
    xtFaceAttribsCache* _cache = xtFaceAttribsCache::instance();
};

} // namespace

int VorXTFace::addAttrib(MB_FACE_t mbFace, VorAttrib* attrib, int& error) {
    XTCall call(className, "addAttrib", given("mbFace", mbFace), given("attrib", attrib), reported(error));
    return call.status(KernelFace(mbFace, "addAttrib").add(attrib));
}

int VorXTFace::deleteAttrib(MB_FACE_t mbFace, int index, int& error, TypeID type) {
    XTCall call(className, "deleteAttrib", given("mbFace", mbFace), given("index", index), reported(error),
                given("type", type));
    const KernelFace face(mbFace, "deleteAttrib");
    VorAttrib* attrib = nullptr;
    // The index counts within the given type only, so the same number can mean another attribute
    // under another type. The lookup has already synced the face, and erase then works on the
    // pointer it found.
    return call.status(face.get(index, attrib, type) && face.erase(attrib));
}

int VorXTFace::deleteAttrib(MB_FACE_t mbFace, VorAttrib* attrib, int& error) {
    XTCall call(className, "deleteAttrib", given("mbFace", mbFace), given("attrib", attrib), reported(error));
    return call.status(KernelFace(mbFace, "deleteAttrib").erase(attrib));
}

int VorXTFace::getAttrib(MB_FACE_t mbFace, int index, VorAttrib*& attrib, int& error, TypeID type) {
    XTCall call(className, "getAttrib", given("mbFace", mbFace), given("index", index),
                answered("attrib", attrib), reported(error), given("type", type));
    return call.status(KernelFace(mbFace, "getAttrib").get(index, attrib, type));
}

int VorXTFace::numAttribs(MB_FACE_t mbFace, int& error, TypeID type) {
    XTCall call(className, "numAttribs", given("mbFace", mbFace), reported(error), given("type", type));
    return call.result(KernelFace(mbFace, "numAttribs").count(type));
}

int VorXTFace::getXTMaterial(MB_FACE_t mbFace, VorXTMaterial*& xtMaterial, int& error) {
    XTCall call(className, "getXTMaterial", given("mbFace", mbFace), answered("xtMaterial", xtMaterial),
                reported(error));
    const KernelFace face(mbFace, "getXTMaterial");
    VorAttrib* attrib = nullptr;
    // Counting first avoids the warning about an invalid index on a face without colour. Such a
    // face answers success with a null material.
    if (face.count(xtMaterialType)) face.get(0, attrib, xtMaterialType);
    xtMaterial = static_cast<VorXTMaterial*>(attrib);
    return call.status(1);
}

int VorXTFace::setXTMaterial(MB_FACE_t mbFace, VorXTMaterial* xtMaterial, int& error) {
    XTCall call(className, "setXTMaterial", given("mbFace", mbFace), given("xtMaterial", xtMaterial),
                reported(error));
    const KernelFace face(mbFace, "setXTMaterial");
    if (xtMaterial) return call.status(face.add(xtMaterial));
    VorAttrib* attrib = nullptr;
    // A null material means removal, which also strips the colour from the kernel. A face that has
    // none is already as wanted and counts as success.
    return call.status(!face.count(xtMaterialType) ||
                       (face.get(0, attrib, xtMaterialType) && face.erase(attrib)));
}
