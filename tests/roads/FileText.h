/*
 * Turns a JT file into text that can be compared: of() opens the partition and print() descends
 * from it, with a line for each node and each attribute, indented by two more blanks per level.
 */
#pragma once

#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/storage/JtPartition.h>

#include <sstream>

// What a file holds, line by line, to see in which way two of them differ.

namespace fileText {

inline void print(const JtPropBase& holder, std::ostream& out) {
    for (const JtPropBase::Prop& prop : holder.props()) {
        out << " ";
        prop.key->print(out);
        // A key that isn't valid is marked by "~", so two holders that differ in nothing else
        // still give different texts.
        out << (prop.key->isValid() ? "=" : "~");
        prop.value->print(out);
    }
}

inline void print(const JtNode& node, const std::string& indent, std::ostream& out) {
    out << indent << node.type().name();
    print(node, out);
    // Three of the six bounds are enough to tell sizes apart: the least x and the greatest x and
    // y.
    for (float bound : {node.bounds().box.min[0], node.bounds().box.max[0], node.bounds().box.max[1]})
        out << " " << bound;
    if (const auto* shape = Jt::as<JtShape>(&node)) out << " of " << shape->numTriangles();
    out << "\n";
    for (const auto& attribute : node.attributes()) {
        out << indent << "  has " << attribute->type().name() << " " << attribute->stateFlags() << " "
            << attribute->fieldFinalFlags() << " " << attribute->fieldInhibitFlags();
        if (const auto* material = Jt::as<Jt::Material>(attribute.get()))
            out << " " << material->diffuseColor()[0];
        print(*attribute, out);
        out << "\n";
    }
    for (const auto& child : node.children()) print(*child, indent + "  ", out);
}

inline std::string of(const std::string& path) {
    Jt::SharedPtr<JtPartition> partition;
    JtPartition::openPartition(Jt::make<JtFSStorageLocation>(JtString(path)), nullptr, partition);
    std::ostringstream out;
    // A path that yields no partition gives an empty text.
    if (partition) print(*partition, "", out);
    return out.str();
}

} // namespace fileText
