/*
 * Wraps a core JtShaderEffects and passes the environment map, bump map and Phong settings through
 * to it. No setting is kept on this side: setters and getters reach the same core object through
 * effectsOf, so a getter shows what the core holds. Setters return status 0 and post a warning
 * when the core refuses a value.
 */
#include <quill/attributes/materials/_VorShaderEffects.h>

#include <quill/core/Message.h>
#include <quill/tarn/graph/attributes/Attributes.h>

using namespace quill;

// The base gets the new core object first, because effects() in the body fetches it from there.
// Any enable other than 0 counts as on.
_VorShaderEffects::_VorShaderEffects(int enable) : _VorAttrib(new JtShaderEffects) {
    effects()->setEnable(enable != 0);
}

JtShaderEffects* _VorShaderEffects::effects() const {
    // The cast isn't checked. It holds because the constructor puts a JtShaderEffects there, and
    // it would break if the attribute were replaced by another kind.
    return static_cast<JtShaderEffects*>(getJtAttribute());
}

namespace {
// Takes a const object but gives a core that can be changed, so that getters and setters can share
// it. It relies on each VorShaderEffects being a _VorShaderEffects.
JtShaderEffects& effectsOf(const VorShaderEffects& e) {
    return *static_cast<const _VorShaderEffects&>(e).effects();
}
} // namespace

int VorShaderEffects::getEnvMap(int& channel, float& reflectivity) const {
    Call call(this, className, "getEnvMap");
    if (call) call.out("channel", channel), call.out("reflectivity", reflectivity);
    channel = effectsOf(*this).envMapChannel();
    reflectivity = effectsOf(*this).envMapReflectivity();
    return call.status(1);
}

int VorShaderEffects::setEnvMap(int channel, float reflectivity) {
    Call call(this, className, "setEnvMap");
    if (call) call.in("channel", channel), call.in("reflectivity", reflectivity);
    JtShaderEffects& core = effectsOf(*this);
    // The reflectivity is tried only after the channel was accepted.
    if (core.setEnvMapChannel(channel) && core.setEnvMapReflectivity(reflectivity)) return call.status(1);
    post(VorInfo::VorWARN, "VorShaderEffects::setEnvMap()\n",
         " Fail to the set the env map channel and reflectivity.\n");
    return call.status(0);
}

int VorShaderEffects::getBumpMap(int& channel, VorBumpMapNormalInterp& normal, float& bumpiness) const {
    Call call(this, className, "getBumpMap");
    if (call) call.out("channel", channel), call.out("normal", normal), call.out("bumpiness", bumpiness);
    const JtShaderEffects& core = effectsOf(*this);
    channel = core.bumpMapChannel();
    // The core knows only a yes or no for tangent space, so anything else reads back as object
    // space.
    normal = core.tanSpaceBumpMap() ? VorTANGENT_SPACE : VorOBJECT_SPACE;
    bumpiness = core.bumpiness();
    return call.status(1);
}

int VorShaderEffects::setBumpMap(int channel, VorBumpMapNormalInterp normal, float bumpiness) {
    Call call(this, className, "setBumpMap");
    if (call) call.in("channel", channel), call.in("normal", normal), call.in("bumpiness", bumpiness);
    JtShaderEffects& core = effectsOf(*this);
    // The first refusal ends the attempt, and the normal space below is then left alone.
    if (!core.setBumpMapChannel(channel) || !core.setBumpiness(bumpiness)) {
        post(VorInfo::VorWARN, "VorShaderEffects::setBumpMap()\n",
             "Fail to set the channel and bumpiness.\n");
        return call.status(0);
    }
    // The cast turns a negative value into a large one, so one comparison covers both ends. A
    // value out of range leaves the space as it was, and the call still succeeds.
    if (unsigned(normal) <= VorOBJECT_SPACE) core.setTanSpaceBumpMap(normal == VorTANGENT_SPACE);
    return call.status(1);
}

int VorShaderEffects::getPhongShading(int& trueFalse) const {
    Call call(this, className, "getPhongShading");
    if (call) call.out("trueFalse", trueFalse);
    trueFalse = effectsOf(*this).phongShading();
    return call.status(1);
}

int VorShaderEffects::setPhongShading(int trueFalse) {
    Call call(this, className, "setPhongShading");
    if (call) call.in("trueFalse", trueFalse);
    // Any number other than 0 switches it on, so 5 is passed to the core as true.
    if (effectsOf(*this).setPhongShading(trueFalse != 0)) return call.status(1);
    post(VorInfo::VorWARN, " VorShaderEffects::setPhongShading() \n", "Fail to enable the phone shading. \n");
    return call.status(0);
}
