/*
 * Works out which attributes are in force at a node. The path is gathered from the node up through
 * the first parent of each, then walked from the root down. On the way each kind of attribute
 * competes for one slot of the state, and transforms are also multiplied into a placement.
 */
#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/graph/attributes/TexImage.h>

namespace {

int slotOf(const JtAttribute& attribute) {
    // The index here is the slot number, so the order must agree with the positions in JtState:
    // JtXform stands at 1, which XFORM has to equal.
    static const JtType* const types[JtState::POSITIONS] = {
        &Jt::Material::classTypeID(),  &JtXform::classTypeID(),         &Jt::TexImage::classTypeID(),
        &JtLightSet::classTypeID(),    &JtShaderEffects::classTypeID(), &JtLineStyle::classTypeID(),
        &Jt::PaletteMap::classTypeID()};
    for (int slot = 0; slot < JtState::POSITIONS; ++slot)
        if (attribute.isA(*types[slot])) return slot;
    return -1;
}

} // namespace

JtAttribute* JtState::attribute(int position) const {
    return position >= 0 && position < POSITIONS ? _slots[position].get() : nullptr;
}

// From the top downwards: a lower attribute takes the place of an upper one, unless that is final or the only
// one of the two that carries the wanted palette index.
Jt::SharedPtr<JtState> JtNode::state(int, std::uint32_t paletteIndex) const {
    std::vector<const JtNode*> path;
    for (const JtNode* node = this; node; node = node->numParents() ? node->parent(0) : nullptr)
        path.push_back(node);

    const auto state = Jt::make<JtState>();
    for (auto node = path.rbegin(); node != path.rend(); ++node) {
        JtMatrix4d own;
        for (const auto& attribute : (*node)->_attributes) {
            const std::uint32_t palette = attribute->paletteIndex();
            const int slot = slotOf(*attribute);
            if (slot < 0 || (attribute->stateFlags() & JtAttribute::s_uIgnoreFlag)) continue;
            if (palette != JtAttribute::noPalette && palette != paletteIndex) continue;
            // Done before the contest for the slot, so a transform that loses to a final one above
            // still moves the node. Transforms A, then B, below a placement R give B * A * R.
            if (slot == JtState::XFORM) own = static_cast<const JtXform&>(*attribute).matrix() * own;
            if (const JtAttribute* upper = state->_slots[slot].get()) {
                // Only a mark on every field holds the slot; a partly final attribute is replaced
                // whole.
                const bool upperWins = upper->fieldFinalFlags() == upper->allFields() &&
                                       !(attribute->stateFlags() & JtAttribute::s_uForceAccumFlag);
                // The force flag doesn't override this one.
                const bool upperFitsBetter =
                    upper->paletteIndex() != JtAttribute::noPalette && palette == JtAttribute::noPalette;
                if (upperWins || upperFitsBetter) continue;
            }
            state->_slots[slot] = attribute;
        }
        state->_placement = own * state->_placement;
    }
    return state;
}
