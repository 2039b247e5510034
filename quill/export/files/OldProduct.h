#pragma once

#include <quill/import/structure/NodeName.h>

#include <string>
#include <unordered_map>
#include <vector>

namespace quill {

class ExportTree;
class FileOwners;

/// The product whose root a new model replaces. The model takes the files to which the old root leads: each
/// node that of the one that stood in its place under its name. What only others here lead to is theirs.
class OldProduct {
  public:
    /// Files are named by their places. Without `handsOn`, any node may have any file of the old product.
    OldProduct(const ExportTree& tree, FileOwners& owners, const std::string& root, bool handsOn);

    /// Of the one that stood in the node's place; empty when there was none.
    const std::string& fileOf(int node) const;
    /// The node that is to get a file; -1 when there is none.
    int heirOf(const std::string& file) const;
    /// Whether a node that gets no file from another one may take this.
    bool isFreeFor(int node, const std::string& file);
    /// What the export replaces leads nowhere any more.
    void take(const std::string& file);

  private:
    struct Assembly {
        std::string file;
        int node; ///< that stands there now, or `gone`
    };
    struct File {
        NodeName::Kind kind;
        bool isOfProduct = false;
        int others = 0; ///< links there from files that stay
    };
    static constexpr int gone = -1;
    void handOn(const Assembly& old, std::vector<Assembly>& below);
    void findOthers();
    void countLinksOf(const std::string& file, int by);

    const ExportTree& _tree;
    FileOwners& _owners;
    std::unordered_map<std::string, File> _files;
    std::unordered_map<std::string, std::vector<std::string>> _links; // of files that nobody has taken yet
    std::unordered_map<int, std::string> _filesOfNodes;
    std::unordered_map<std::string, int> _heirs;
    bool _knowsOthers = false;
    bool _handsOn;
};

} // namespace quill
