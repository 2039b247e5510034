#pragma once

#include <quill/tarn/base/Vectors.h>

#include <string>

class JtBrep;
class _VorPart;

namespace quill {

/// The bodies that a part can have in place of a B-rep: all of them, or none and a line that says why. Such a
/// line beside bodies says why they are no solid.
std::string makeXTBodies(JtBrep& brep, _VorPart& part, JtVec<int>& bodies);

/// Whether such bodies have the faces of their B-rep in its order, as meshes that came with it do.
bool haveOrderOfJtBrep(const JtVec<int>& bodies);

} // namespace quill
