#pragma once

#include <quill/tarn/graph/attributes/ByValue.h>

#include <cstddef>
#include <unordered_set>
#include <vector>

class JtNode;

namespace quill {

/// Gives a core node each attribute once. Thousands may stand on one, for nodes below.
class PlacedAttributes {
  public:
    explicit PlacedAttributes(JtNode& node) : _node(node) {}
    bool add(JtAttribute* attribute); ///< false for none, and for one that the node has
    /// The same for what stands in the file in the attribute's place
    bool add(const JtAttribute& attribute, Jt::SharedPtr<JtAttribute> forFile);
    /// Of materials that equal each other, one is enough.
    bool addMaterial(JtAttribute* material);

  private:
    bool isNew(const JtAttribute& attribute);
    bool hasEqual(const JtAttribute& material);

    JtNode& _node;
    std::unordered_set<const JtAttribute*> _replaced;
    // Once there are many
    std::unordered_set<const JtAttribute*> _placed;
    Jt::SetByValue<JtAttribute> _materials;
};

void removeAttributes(JtNode& node, std::vector<const JtAttribute*> gone);

} // namespace quill
