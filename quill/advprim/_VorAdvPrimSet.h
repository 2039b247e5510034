#pragma once

#include <quill/advprim/VorAdvPrimSet.h>
#include <quill/attributes/VorMaterial.h>
#include <quill/tarn/precise/AecShape.h>

#include <set>
#include <span>
#include <unordered_map>
#include <vector>

class _VorAdvPrimSet final : public VorAdvPrimSet {
  public:
    explicit _VorAdvPrimSet(Jt::SharedPtr<Jt::AecShape> shape) : _coreShape(std::move(shape)) {}
    int init(); ///< gives it an empty shape

    // The tables of a set around the shape of a file, in this order. The first raises when the primitives
    // can't be read; the second takes the attributes off the shape.
    void _importPrimitives();
    void _importAttributes(VorEntityList* faults);

    /// A shape for a file: the primitives, copies of their materials, and a map that says which face has
    /// which. Null when the set has no shape.
    Jt::SharedPtr<Jt::AecShape> buildPrimSetPalette(VorEntityList* faults);

  private:
    friend class VorAdvPrimSet;

    struct PrimContent {
        TypeID primType;
        unsigned numFaces;
        std::uint32_t attrib = JtAttribute::noPalette; // the one that it was given last
    };
    struct AttribContent {
        VorEntityPtr<VorMaterial> material;
        std::set<VorAdvPrimHandle> primHdls;
    };

    static PrimContent contentOf(const Jt::AecPrimitive<double>& primitive);
    /// All or none, after the messages. Each item that isn't null gets its handle.
    bool store(std::span<VorEntity* const> items, VorAdvPrimHandle* handles);
    const AttribContent* attribAt(int index, const char* heading) const; ///< null after a message

    Jt::SharedPtr<Jt::AecShape> _coreShape;
    std::vector<PrimContent> _primContents;     // by their handles
    std::vector<AttribContent> _attribContents; // the place of each is its palette index in a file
    std::unordered_map<const VorAttrib*, std::uint32_t> _attribIndices;
};

namespace quill {
inline _VorAdvPrimSet& impl(VorAdvPrimSet& set) { return static_cast<_VorAdvPrimSet&>(set); }
inline const _VorAdvPrimSet& impl(const VorAdvPrimSet& set) {
    return static_cast<const _VorAdvPrimSet&>(set);
}
} // namespace quill
