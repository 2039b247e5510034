#pragma once

#include <quill/export/ExportTree.h>

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class JtStorageLocation;

namespace quill {

/// Which file each node of an export has, and which older ones it may replace.
///
/// Files are told apart by pathOf() alone: one text for each, whatever directories and links lead there. Each
/// belongs to the first node that asks for it.
///
/// A new model replaces what lies under its names. One that is saved in place keeps the file of each node,
/// and new nodes get names that are free. A copy, which is all else that came from here, spares the files
/// that it came from and replaces those of an earlier copy with the same root name.
class FileOwners {
  public:
    enum Save { ofNewModel, inPlace, ofCopy };

    /// Without a directory, for a buffer, every name is free.
    FileOwners(const ExportTree& tree, const std::optional<std::filesystem::path>& directory);
    /// Tells which of the three this is, for a root of that name. Until then it is a new model.
    /// `fits` answers whether a file, named from the directory, has the name that a root called so gets.
    void begin(JtString rootName,
               const std::function<bool(const JtString& file, const JtString& name)>& fits);

    Save save() const { return _save; }
    long product() const { return _product; }                   ///< by which LastSave knows it
    const std::string& directory() const { return _directory; } ///< with "/" at its end; empty without one
    std::string pathOf(const std::filesystem::path& file);      ///< the same as SourceFile has

    /// Answers the node that the file belongs to: this one, unless another has asked before.
    int take(const std::string& path, int node);
    /// False when the file isn't free for the node, or differs from a taken one only in case: files may go to
    /// systems that ignore it.
    bool takeFree(const std::string& path, int node);
    /// With a model that is saved in place, files below that directory go with the root's.
    void ownAllBelow(const JtString& directory) { _partsOfRoot = _directory + directory.utf8(); }
    /// Whether it was free because nothing lay there. What somebody else puts there meanwhile stays.
    bool mustBeNew(const std::string& path) const { return _mustBeNew.contains(path); }

    /// The file that held a node until now, whether that is in the tree or not; empty when it isn't here.
    const std::string& pathBefore(int node) const { return _before[std::size_t(node)].file->path; }
    const std::string& pathBefore(const _VorHierarchy& node) { return findBefore(node).file->path; }
    /// Its name, from the directory, when it began with the node; else empty
    JtString nameBefore(int node) const;
    /// The node with which a file began until now; -1 for none.
    int firstNodeIn(const std::string& path) const;

    /// What new files say: for which root they were written, and whether as a copy.
    const JtString& mark() const { return _mark; }

  private:
    struct OldFile { ///< that the model came from, or went to
        std::string path;
        JtString name;  ///< from the directory
        int first = -1; ///< the node that it began with
    };
    struct Before {
        OldFile* file;
        bool isFirst = false;
    };
    Before findBefore(const _VorHierarchy& node); ///< a file of another product doesn't count
    Before findSource(const _VorHierarchy& node);
    OldFile& oldFile(const JtStorageLocation* location);
    std::string inRealDirectory(const std::filesystem::path& file);
    bool isFree(const std::string& path, int node);
    static JtString markAt(const std::string& path);

    const ExportTree& _tree;
    const long _product;
    const std::size_t _import; // that the root came with
    std::string _directory, _partsOfRoot;
    std::unordered_map<std::string, std::string> _directories; // by the ways that lead to them
    std::unordered_map<std::string, OldFile> _oldFiles;        // by path
    std::unordered_map<const JtStorageLocation*, OldFile*> _located;
    OldFile _elsewhere;          // stands for all that don't lie here
    std::vector<Before> _before; // by nodes
    std::unordered_map<std::string, int> _taken;
    std::unordered_set<std::string> _takenInAnyCase, _mustBeNew;
    Save _save = ofNewModel;
    JtString _mark;
    bool _isWhole = true;      // all of the model was read
    bool _hasNamesake = false; // whose files have the same mark: the root's has a number behind its name
};

} // namespace quill
