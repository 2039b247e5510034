/*
 * Takes triangle strips from a host, gives them back and simplifies them; each vertex may carry a
 * flag. On the way in, both addPrim forms pack the host's arrays into one PrimData for addData. On
 * the way out, both getInternal forms let read() fill a RecordArrays and hand its arrays over
 * through the Made helpers. The flag binding is one bit among the core shape's bindings:
 * applyVertexFlagBinding sets it and both getBindings forms read it back.
 */
#include <quill/shapes/sets/_VorTriStripSet.h>

#include <quill/journal/Call.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/vertices/PrimData.h>
#include <quill/shapes/vertices/VertexOutputs.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

using namespace quill;
using Jt::Bindings;

// VorNONE succeeds without touching the core, so it doesn't take off a flag binding that is
// already there. Other values than VorNONE and VorVERTEX get a warning and 0, also without a
// change.
int _VorTriStripSet::applyVertexFlagBinding(Binding vtxFlagBind) {
    const char* const heading = "VorEntityFactory::createTriStripSet()\n";
    if (vtxFlagBind == VorNONE) return 1;
    if (vtxFlagBind != VorVERTEX) {
        post(VorInfo::VorWARN, heading,
             "Only none or per vertex VtxFlagBindings are allowed, assuming none.\n");
        return 0;
    }
    JtVertexShape* core = getJtShape();
    // The OR keeps the binding bits that are already set; tFlags alone would drop them. A missing
    // core and a refused change both end in the warning below.
    if (core && core->setBindings(core->bindings() | Bindings::tFlags)) return 1;
    post(VorInfo::VorWARN, heading, "Unable to apply vertex flag bindings.\n");
    return 0;
}

int _VorTriStripSet::addPrim(float* verts, int vertCount, int* VertFlags, int VertFlagsCount, float* norms,
                             int normCount, float* colors, int colorCount, float* textureCoords[8],
                             int textureCoordsCount[8], unsigned int tessGrpId) {
    Call call(this, className, "addPrim");
    if (call) {
        noteArrays(call, verts, vertCount, norms, normCount, colors, colorCount);
        call.array("VertFlags", VertFlagsCount, VertFlags);
        call.in("VertFlagsCount", VertFlagsCount);
        call.in("textureCoords", describe(ChannelData{textureCoords, textureCoordsCount, bindings()}));
        // A null count array is noted with length 0, so that no entries are read from it.
        call.array("textureCoordsCount", textureCoordsCount ? Bindings::numChannels : 0, textureCoordsCount);
        call.in("tessGrpId", tessGrpId);
    }
    return call.status(addData({verts, vertCount, norms, normCount, colors, colorCount, textureCoords,
                                textureCoordsCount, true, VertFlags, VertFlagsCount},
                               tessGrpId));
}

int _VorTriStripSet::addPrim(float* verts, int vertCount, int* vertFlags, int vertFlagCount, float* norms,
                             int normCount, float* colors, int colorCount, float* textures, int TextureCount,
                             unsigned int tessGrpId) {
    Call call(this, className, "addPrim");
    if (call) {
        noteArrays(call, verts, vertCount, norms, normCount, colors, colorCount);
        call.array("vertFlags", vertFlagCount, vertFlags);
        call.in("vertFlagCount", vertFlagCount);
        call.array("textures", numValues(TextureCount, 2), textures);
        call.in("TextureCount", TextureCount);
        call.in("tessGrpId", tessGrpId);
    }
    // Only channel 0 is named and the language fills the rest with null and 0, so a single texture
    // array takes the same path as the form with channels.
    const float* const channels[Bindings::numChannels] = {textures};
    const int counts[Bindings::numChannels] = {TextureCount};
    // takesPairs is asked first, and && skips addData when it refuses, so a refused texture array
    // adds no primitive.
    return call.status(takesPairs(textures) &&
                       addData({verts, vertCount, norms, normCount, colors, colorCount, channels, counts,
                                true, vertFlags, vertFlagCount},
                               tessGrpId));
}

// The holders clear the host's variables, read() fills local arrays, and take() passes ownership
// on without copying numbers. The Call is declared after the holders and so is destroyed before
// them, while what it has noted still exists.
int _VorTriStripSet::getInternal(float*& verts, int& vertCount, int*& vertFlags, int& vertFlagCount,
                                 float*& norms, int& normCount, float*& colors, int& colorCount,
                                 float* textureCoords[8], int textureCoordsCount[8], int setNum) const {
    MadeArrays made(verts, vertCount, norms, normCount, colors, colorCount);
    MadeArray flags(vertFlags, vertFlagCount, 1);
    MadeChannels channels(textureCoords, textureCoordsCount, bindings());
    Call call(this, className, "getInternal");
    if (call) {
        made.note(call);
        channels.note(call, "textureCoords", "textureCoordsCount");
        call.in("setNum", setNum);
    }
    // take() writes into both channel arrays without a check, so a null one has to end the call
    // here.
    if (!channels.haveRoom()) return call.status(0);
    RecordArrays arrays;
    const int ok = read(setNum, arrays);
    // Done whether or not read() succeeded: an array that it left unfilled is null and gives a
    // count of 0.
    made.take(arrays);
    flags.take(arrays.flags, arrays.count);
    channels.take(arrays);
    return call.status(ok);
}

int _VorTriStripSet::getInternal(float*& verts, int& vertCount, int*& vertFlags, int& vertFlagCount,
                                 float*& norms, int& normCount, float*& colors, int& colorCount,
                                 float*& textures, int& textureCount, int setNum) const {
    MadeArrays made(verts, vertCount, norms, normCount, colors, colorCount);
    MadeArray flags(vertFlags, vertFlagCount, 1);
    MadePairs pairs(textures, textureCount);
    Call call(this, className, "getInternal");
    if (call) {
        made.note(call);
        pairs.note(call);
        call.in("setNum", setNum);
    }
    RecordArrays arrays;
    const int ok = read(setNum, arrays);
    made.take(arrays);
    flags.take(arrays.flags, arrays.count);
    // pairs.take() stands on the left so that it runs even when read() failed. If it refuses the
    // dimension the result is 0, but the other arrays have already been handed over and are the
    // host's to free.
    return call.status(pairs.take(arrays, "VorTriStripSet - getInternal\n", "D coordinates.\n") && ok);
}

int _VorTriStripSet::getBindings(Binding& vtxFlagBind, Binding& nbind, Binding& cbind,
                                 Channels textureCoordinateDimensions[8]) const {
    vtxFlagBind = nbind = cbind = VorNONE;
    if (textureCoordinateDimensions)
        std::fill_n(textureCoordinateDimensions, Bindings::numChannels, VorNO_CHANNEL_BINDINGS);
    ChannelList dims{textureCoordinateDimensions};
    Call call(this, className, "getBindings");
    if (call) {
        call.out("vtxFlagBind", vtxFlagBind);
        call.out("nbind", nbind);
        call.out("cbind", cbind);
        call.out("TextureCoordinateDimensions", dims, "textureCoordinateDimensions");
    }
    // The inherited form has no parameter for flags, so their binding is added afterwards, and
    // only on success; a failure leaves it at VorNONE.
    const int ok = getBindings(nbind, cbind, textureCoordinateDimensions);
    if (ok && Bindings(bindings()).flags()) vtxFlagBind = VorVERTEX;
    return call.status(ok);
}

int _VorTriStripSet::getBindings(Binding& vtxFlagBind, Binding& nbind, Binding& cbind, Binding& tbind) const {
    Call call(this, className, "getBindings");
    if (call) {
        call.out("vtxFlagBind", vtxFlagBind);
        call.out("nbind", nbind);
        call.out("cbind", cbind);
        call.out("tbind", tbind);
    }
    // Only the flag binding is cleared here; the other three are left to the inherited
    // getBindings.
    vtxFlagBind = VorNONE;
    const int ok = getBindings(nbind, cbind, tbind);
    if (ok && Bindings(bindings()).flags()) vtxFlagBind = VorVERTEX;
    return call.status(ok);
}

// Builds a new set instead of replacing this one's core. outTSS stays null on every early return,
// which is how a caller learns of a failure.
void _VorTriStripSet::simplify(VorTriStripSet*& outTSS, float epsilon, float creaseAngle,
                               float lodselectionratio) {
    Call call(this, className, "simplify");
    if (call) {
        call.out("outTSS", outTSS);
        call.in("epsilon", epsilon);
        call.in("creaseAngle", creaseAngle);
        call.in("lodselectionratio", lodselectionratio);
    }
    outTSS = nullptr;
    if (!getJtShape()) return;
    const Jt::SharedPtr simplifier = new JtCollocateSimplifier;
    simplifier->setCollocationRatio(epsilon);
    simplifier->setCreaseAngle(creaseAngle);
    simplifier->setSelectionRatio(lodselectionratio);
    Jt::SharedPtr<JtNode> result;
    simplifier->apply(getJtShape(), result);
    if (!result) return;
    // The answer may be a parent node or the shape itself: with children the first is taken,
    // without them the node. Another kind of node gives null.
    auto* core = Jt::as<JtTriStripSet>(result->numChildren() ? result->firstChild() : result.get());
    if (!core) return;
    auto* set = new _VorTriStripSet;
    // core is a raw pointer into what result holds, so init() has to run before result goes out of
    // scope.
    set->init(core);
    outTSS = set;
}

// Runs the core through a decimation simplifier and initialises this same set with the outcome,
// where simplify() makes a new one. A failure before init() returns 0 and leaves the set with its
// old core.
int _VorTriStripSet::createVertexNormals() {
    Call call(this, className, "createVertexNormals");
    if (!getJtShape()) return call.status(0);
    const Jt::SharedPtr simplifier = new JtDecimationSimplifier;
    simplifier->setCreaseAngle(15);
    simplifier->setComplexityTarget(1);
    simplifier->setSelectionRatio(1);
    simplifier->setSelfIntersectCheck(false);
    Jt::SharedPtr<JtNode> result;
    if (!simplifier->apply(getJtShape(), result) || !result) {
        post(VorInfo::VorWARN, "\n simp.apply() failed.\n");
        return call.status(0);
    }
    // The strips are expected below a parent here: a result without children gives 0, where
    // simplify() would take the node itself.
    auto* core = result->numChildren() ? Jt::as<JtTriStripSet>(result->firstChild()) : nullptr;
    return call.status(core && init(core));
}

// The first facet of a primitive answers for the whole primitive. tessGrpId is written only on
// success, so with a 0 it keeps what the caller had in it.
int _VorTriStripSet::getTessGrpId(unsigned int iPrim, unsigned int& tessGrpId) const {
    Call call(this, className, "getTessGrpId");
    if (call) {
        call.in("iPrim", iPrim);
        call.out("tessGrpId", tessGrpId);
    }
    const char* const heading = "VorTriStripSet::getTessGrpId()\n";
    const auto mesh = topoMesh();
    if (!mesh) {
        post(VorInfo::VorERROR, heading, "Error accessing topomesh\n");
        return call.status(0);
    }
    const Jt::FacetHandle facet = mesh->firstFacetOnPrim(iPrim);
    if (!facet.valid()) {
        post(VorInfo::VorERROR, heading, "Invalid iPrim value\n");
        return call.status(0);
    }
    tessGrpId = facet.group;
    return call.status(1);
}
