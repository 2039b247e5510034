#pragma once

class JtTopoMesh;

/// Joins triangles into longer strips.
class JtTriStripperEngine {
  public:
    /// Gives the target the source's triangles, pool and groups in longer strips, each triangle as wound
    /// before. False, and the target as it was, when the source has no strips.
    bool apply(JtTopoMesh& target, const JtTopoMesh& source) const;
};
