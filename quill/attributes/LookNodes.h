#pragma once

#include <quill/tarn/graph/Shapes.h>

#include <vector>

class VorAttrib;

namespace quill {

/// Looks of precise geometry that no mesh of a file shows. A part has a shape without anything to be seen for
/// each of them, with its attributes and a list of the faces or wires that look so.
class LookNodes {
  public:
    enum Of { faces, xtFaces, wires };

    using Look = std::vector<VorAttrib*>;
    /// Whether the meshes of these looks tell them all. They join those with nearly the same colours,
    /// whatever else differs.
    static bool areToldByMeshes(const std::vector<Look>& lookOfEach);
    /// One for each face or wire. XT materials are left out: the kernel bodies have those.
    static void append(JtNode& part, Of kind, const std::vector<Look>& lookOfEach);

    /// Empty when the file says nothing of that kind.
    static Jt::SharedPtrVec<JtShape> below(JtNode& part, Of kind);
    /// For each face or wire the place of its look among those, or -1.
    static JtVec<int> read(const Jt::SharedPtrVec<JtShape>& looks, std::size_t count);
};

/// Whether a part of a file has a texture or room for one, so that new meshes need coordinates for it.
bool isTextured(const JtNode& part);

} // namespace quill
