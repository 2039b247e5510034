#pragma once

#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <unordered_map>
#include <vector>

namespace quill {

/// Makes long strips, on all cores. It remembers what it made: sets over one mesh, as equal levels of detail
/// have, go on sharing one, and no mesh is stripped twice.
class Restripper {
  public:
    using Mesh = Jt::SharedPtr<JtTopoMesh>;

    /// Gives all strip and polygon sets below these nodes longer strips.
    void restrip(const std::vector<Jt::SharedPtr<JtNode>>& nodes);
    /// The same for those that hold each triangle by itself. False when a set is empty.
    bool joinSingleTriangles(JtNode& node);

    void prepare(const std::vector<Mesh>& meshes); ///< that are going to be asked for
    void forget() { _done.clear(); }

  private:
    struct Place {
        JtNode* parent;
        int index;
    };
    static void collect(JtNode& node, std::vector<Place>& places);
    bool replace(const std::vector<Place>& places);

    std::unordered_map<Mesh, Mesh> _done; // null where there are no triangles
};

} // namespace quill
