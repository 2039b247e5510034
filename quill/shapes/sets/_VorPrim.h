/*
 * Keeps the behaviour of five kinds of solid sets in one base without virtual methods, and joins
 * it by a template to each public interface. A host's virtual call lands in PrimOf, which passes
 * its arguments unchanged to the _VorPrim method of the same name. The kind handed to the
 * constructor is what tells the five apart.
 */
#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/VorBoxSet.h>
#include <quill/shapes/VorCylinderSet.h>
#include <quill/shapes/VorPyramidSet.h>
#include <quill/shapes/VorSphereSet.h>
#include <quill/shapes/VorTriPrismSet.h>
#include <quill/tarn/graph/JtAggPrimSet.h>

/// What the five sets of solids share.
class _VorPrim {
  public:
    struct Kind;
    // Needed because _VorPrim doesn't derive from VorEntity; the two meet only in PrimOf.
    static _VorPrim* cast(VorEntity* entity); ///< null for anything but a primitive set

    int init(VorPrim::Binding colBinding, VorPrim::Binding texBinding);
    JtAggPrimSet* _getJtPrimSet() const;
    int applyMaterial(); ///< onto the core set, for as long as it is written
    void unapplyMaterial();

    int getBindings(VorPrim::Binding& cBind, VorPrim::Binding& tBind) const;
    int addSet(float* origins, int originCount, float* parameters, int parameterCount, float* colors,
               int colorCount);
    int getInternal(float*& origins, int& originCount, float*& parameters, int& parameterCount,
                    float*& colors, int& colorCount, int setNum) const;
    int numOfSets() const;
    int setMaterial(VorMaterial* material);
    int getMaterial(VorMaterial*& material) const;
    int tessellate(VorTriStripSet*& tessResult);

  protected:
    // self is the very object under construction, seen through its public interface. PrimOf lists
    // Public first, so that base is complete by the time this constructor runs.
    _VorPrim(VorPrim& self, VorEntity::TypeID kind);
    // Protected and not virtual: a set can't be deleted through a _VorPrim pointer, only through
    // its full type or public interface.
    ~_VorPrim();

  private:
    template <class... T> int fail(const char* method, const T&... why) const;

    // The way back to the public side, which this class doesn't inherit. It refers to the object
    // itself and so owns nothing.
    VorPrim& _self;
    const Kind& _kind;
    Jt::SharedPtr<JtAggPrimSet> _core;
    VorEntityPtr<VorMaterial> _material;
};

template <class Public, VorEntity::TypeID kind> class PrimOf final : public Public, public _VorPrim {
  public:
    PrimOf() : _VorPrim(*this, kind) {}

    // The qualified name matters in each of these overrides: without it the method would call
    // itself without end.
    int getBindings(VorPrim::Binding& c, VorPrim::Binding& t) const override {
        return _VorPrim::getBindings(c, t);
    }
    int addSet(float* o, int no, float* p, int np, float* c, int nc) override {
        return _VorPrim::addSet(o, no, p, np, c, nc);
    }
    int getInternal(float*& o, int& no, float*& p, int& np, float*& c, int& nc, int set) const override {
        return _VorPrim::getInternal(o, no, p, np, c, nc, set);
    }
    int numOfSets() const override { return _VorPrim::numOfSets(); }
    int setMaterial(VorMaterial* material) override { return _VorPrim::setMaterial(material); }
    int getMaterial(VorMaterial*& material) const override { return _VorPrim::getMaterial(material); }
    int tessellate(VorTriStripSet*& result) override { return _VorPrim::tessellate(result); }
};

using _VorBoxSet = PrimOf<VorBoxSet, VorEntity::VorBOXSET>;
using _VorCylinderSet = PrimOf<VorCylinderSet, VorEntity::VorCYLINDERSET>;
using _VorPyramidSet = PrimOf<VorPyramidSet, VorEntity::VorPYRAMIDSET>;
using _VorSphereSet = PrimOf<VorSphereSet, VorEntity::VorSPHERESET>;
using _VorTriPrismSet = PrimOf<VorTriPrismSet, VorEntity::VorTRIPRISMSET>;

namespace quill {
/// One solid of a core set, in new arrays that the caller releases; a black one comes without a colour.
int Jt2Vor_PrimSet(const JtAggPrimSet::Primitive* primitive, float*& origins, int& originCount,
                   float*& parameters, int& parameterCount, float*& colors, int& colorCount);
} // namespace quill
