#pragma once

#include <quill/attributes/LookNodes.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/import/content/TextureImport.h>
#include <quill/tarn/graph/Shapes.h>

#include <array>
#include <map>
#include <optional>
#include <vector>

class _VorWire;

namespace quill {

/// A file keeps no materials with faces and wires. They get those of their meshes, which lie on them, or
/// those that the file has for them alone.
class Looks {
  public:
    /// Reads the shapes only when they have attributes and there is a choice.
    Looks(const Jt::SharedPtrVec<JtShape>& shapes, TextureCache& textures, VorEntityList* faults);

    std::vector<_VorBrep::Look> ofFaces(const JtBrep& brep);
    /// Each wire has its curve at the same place.
    void dress(const _VorBrep::Wires& wires, const std::vector<const JtBrepXYZCurve*>& curves);

  private:
    void dress(_VorWire& wire, std::size_t shape);
    void readAll() const; ///< raises when one can't be had
    const _VorBrep::Look& lookOf(std::size_t shape);
    void findStrips();
    int shapeOf(const JtBrepXYZCurve& curve);
    std::size_t nearestTo(const JtBrepXYZCurve& curve) const;

    Jt::SharedPtrVec<JtShape> _shapes; // one for each set of attributes
    bool _areListed = false;           // they say themselves what looks so
    std::vector<std::optional<_VorBrep::Look>> _looks;
    using Ends = std::array<float, 6>;
    static constexpr std::size_t several = ~std::size_t();
    std::optional<std::map<Ends, std::size_t>> _strips; // the shape of those that begin and end there
    TextureCache& _textures;
    VorEntityList* const _faults;
};

} // namespace quill
