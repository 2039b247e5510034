#pragma once

#include <quill/JtBrep/conversion/TrimmedBody.h>

#include <functional>
#include <memory>

namespace quill {
class BodyConversion;
}

namespace Jt {
struct MeshOrder;

/// Makes the meshes of one body, which is converted for the first of them. Lengths come out multiplied by
/// `scale`; absolute ones among the parameters are meant after that.
class BodyMesher : public RefCounted {
  public:
    explicit BodyMesher(TrimmedBody body, double scale = 1);
    explicit BodyMesher(std::function<TrimmedBody()> read); ///< on the thread that makes the meshes
    ~BodyMesher() override;

    /// That of the faces, as boxOf() has it, for who asks before the body is converted. What is found out for
    /// it serves the meshes.
    JtBox3d box();
    bool isConverted() const { return bool(_converted); }

    /// Fills an empty mesh: face group i gets face i. Answers the faces that got no triangles, by rising
    /// number.
    std::vector<std::uint32_t> fill(const SharedPtr<JtTopoMesh>& mesh, const JtBrepTessParams& params);

    bool isReady() const; ///< what was ordered is there, with triangles for every face

  private:
    friend void meshSideBySide(const std::vector<MeshOrder>& orders);

    struct Ready {
        JtBrepTessParams params;
        SharedPtr<JtTopoMesh> mesh;
        std::vector<std::uint32_t> failed;
    };
    void convert(std::uint64_t bindings);
    void prepare(std::uint64_t bindings, const std::vector<JtBrepTessParams>& levels);

    std::function<TrimmedBody()> _read;
    TrimmedBody _body; // as long as it may have to be converted
    const double _scale = 1;
    std::unique_ptr<quill::BodyConversion> _conversion; // begun for the box
    SharedPtr<UlpBrep<float>> _converted;
    bool _keepsParameters = true; // that
    std::vector<Ready> _ready;    // made ahead
};

/// Meshes that a body is going to be asked for.
struct MeshOrder {
    SharedPtr<BodyMesher> body;
    std::uint64_t bindings = 0;
    std::vector<JtBrepTessParams> levels;
};

/// Many small bodies, each on one thread; fill() then takes what is ready.
void meshSideBySide(const std::vector<MeshOrder>& orders);

} // namespace Jt
