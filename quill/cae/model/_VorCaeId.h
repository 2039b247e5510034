#pragma once

#include <quill/cae/VorCaeId.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/shapes/VorShape.h>
#include <quill/shapes/VorTessGroup.h>
#include <quill/tarn/base/memory/Few.h>

#include <array>
#include <cfloat>
#include <cstdint>

namespace quill {

inline constexpr int noCaeNumber = 0x7FFFFFFF;

/// The numbers of an id, and of a vertex record in a file
struct CaeKey {
    int element = noCaeNumber, node = noCaeNumber;

    bool hasElement() const { return element != noCaeNumber; }
    bool hasNode() const { return node != noCaeNumber; }
    std::uint64_t bits() const { return std::uint64_t(unsigned(element)) << 32 | unsigned(node); }
};

/// The geometry of an id: a shape for a node; for an element, primitives of a shape or a tessellation group.
struct CaeSource {
    VorEntityPtr<VorShape> shape;
    Jt::Few<unsigned> prims;
    VorEntityPtr<VorTessGroup> group; ///< says both, as they are when it is asked
};

bool takesCaeIds(const VorEntity& shape);

/// The shapes of a node. Hosts get this list itself, and change it without a word.
class CaeShapes final : public _VorEntityList {
  public:
    int append(const VorEntityList& list) override { return ++changes, _VorEntityList::append(list); }
    int append(VorEntity* entity) override { return ++changes, _VorEntityList::append(entity); }
    int insert(int index, VorEntity* entity) override {
        return ++changes, _VorEntityList::insert(index, entity);
    }
    int remove(int startAt, int num) override { return ++changes, _VorEntityList::remove(startAt, num); }
    int replace(int index, VorEntity* entity) override {
        return ++changes, _VorEntityList::replace(index, entity);
    }
    int clear() override { return ++changes, _VorEntityList::clear(); }

    static inline std::uint64_t changes = 0; ///< of all such lists
};

} // namespace quill

class _VorCaeId final : public VorCaeId {
  public:
    using Location = std::array<float, 3>;

    _VorCaeId(quill::CaeKey key, const float* location, quill::CaeSource source);

    bool hasNodeLocation() const {
        return location[0] != FLT_MAX && location[1] != FLT_MAX && location[2] != FLT_MAX;
    }
    Jt::Few<const VorShape*> allShapes() const; ///< an element has one
    Jt::Few<unsigned> elementPrims() const;

    const quill::CaeKey key;
    const Location location;

  private:
    friend class VorCaeId;
    _VorEntityList& shapeList() const;

    // Few ids of millions are ever asked for their list. A node's shape moves there then.
    mutable quill::CaeSource _source;
    mutable VorEntityPtr<_VorEntityList> _shapes;
};
