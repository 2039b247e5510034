#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <map>
#include <string>
#include <unordered_map>

class VorHierarchy;

namespace quill {

/// The assemblies and parts of all models by the files that they came from. Each file that is read by itself
/// may name some of those again, or hold copies of them.
class NodesByFile {
  public:
    using Nodes = std::map<long, VorHierarchy*>; ///< by their numbers: the oldest first

    /// Made for the first search. From then on it follows every node.
    static const NodesByFile& all();
    /// Around any change of the file or mark that a node has
    static void remove(VorHierarchy& node);
    static void add(VorHierarchy& node);

    const Nodes& of(const std::string& place) const; ///< which came from the file there
    const Nodes& copiesOf(const JtString& mark) const;

  private:
    template <class F> static void forEachList(VorHierarchy& node, F&& call);

    std::unordered_map<std::string, Nodes> _nodes;
    std::unordered_map<JtString, Nodes> _copies;
};

} // namespace quill
