#pragma once

#include <quill/tarn/base/memory/Scratch.h>
#include <quill/tarn/graph/JtPropBase.h>

namespace Jt {

/// Numbers atoms by what they say, in the order in which they are met, so that the same model gives the same
/// file however its atoms are shared. Gives the numbers of each pair's key and value, and answers one atom
/// for each number.
Scratch<const JtPropAtom*> numberAtoms(std::span<const JtPropBase::Prop* const> pairs,
                                       Array<std::uint32_t>& keys, Array<std::uint32_t>& values);

} // namespace Jt
