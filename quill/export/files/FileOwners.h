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

namespace Jt {
class CInfoSegment;
}

namespace quill {

/// Which files an export may replace, and which its nodes keep.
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
    /// What each of the new files says: for which root it was written, and whether as a copy.
    const JtString& mark() const { return _mark; }
    static JtString markIn(const Jt::CInfoSegment& info); ///< empty for a file of somebody else
    static JtString markOfProduct(const JtString& rootName);

    /// The file that began with a node until now, named from the directory; empty when there is none here.
    JtString fileOf(int node) const;
    /// Whether a node may get a file of that name.
    bool isFree(int node, const JtString& file);
    /// With a model that is saved in place, files below that directory go with the root's.
    void ownAllBelow(const JtString& directory) { _partsOfRoot = _directory + directory.utf8(); }
    bool take(const JtString& file); ///< false when a link leads from there to one that was taken already
    /// Whether two names, links or not, lead to one file.
    bool isSame(const JtString& a, const JtString& b);

    /// Whether it was free because nothing lay there. What somebody else puts there meanwhile stays.
    bool mustBeNew(const std::string& place) const { return _mustBeNew.contains(place); }
    /// The file that held a node until now; empty when that isn't here.
    const std::string& placeBefore(int node) const;
    const std::string& placeBefore(const _VorHierarchy& node); ///< whether it is in the tree or not
    /// The node with which a file began until now; -1 for none.
    int firstNodeIn(const std::string& place) const;

    /// One text for each file, whatever way leads to its directory. A link is a file of its own there, and
    /// the file that it leads to in the second form.
    std::string placeOf(const std::string& path);
    std::string targetOf(const std::string& path);
    const std::string& directory() const { return _directory; } ///< with "/" at its end; empty without one

  private:
    static constexpr int nowhere = -1;
    struct File { ///< that the model came from, or went to
        std::string place;
        JtString name;       ///< from the directory
        int first = nowhere; ///< the node that it begins with
    };
    struct Before {
        int place = nowhere; ///< among those files
        bool isFirst = false;
    };
    Before findBefore(const _VorHierarchy& node);
    int numberOf(const JtStorageLocation* file); ///< `nowhere` for one that lies elsewhere
    const std::string& placeOf(const Before& before) const;
    static JtString markAt(const std::string& path);

    const ExportTree& _tree;
    std::string _directory, _partsOfRoot;
    std::unordered_map<std::string, std::string> _directories; // by the ways that lead to them
    std::vector<File> _files;
    std::unordered_map<const JtStorageLocation*, int> _numbers;
    std::unordered_map<std::string, int> _byPlace;
    std::vector<Before> _before; // by nodes
    std::unordered_set<std::string> _taken, _mustBeNew;
    Save _save = ofNewModel;
    JtString _mark;
    bool _isWhole = true; // all of the model was read
};

} // namespace quill
