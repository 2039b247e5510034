#pragma once

#include <quill/export/ExportTree.h>
#include <quill/export/files/OldProduct.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <filesystem>
#include <functional>
#include <optional>
#include <unordered_map>
#include <unordered_set>

namespace quill {

/// Whose the files are that lie where an export goes. Some may belong to a larger product, of which only a
/// part was imported. So an export replaces what its model has read or written, unless that holds another of
/// its nodes. Only where nothing of the model has come from and nothing has gone, it is a new export over
/// an older one: it replaces all, unless an old root tells what belonged to that.
class FileOwners {
  public:
    /// Without a directory everything is free.
    FileOwners(const ExportTree& tree, const std::optional<std::filesystem::path>& directory);

    /// Whose a file is, which is named from the directory. A node may go into its own or one that is free.
    enum Owner { nobody, itself, otherNode, stranger };
    Owner ownerFor(int node, const JtString& file);
    Owner ownerAt(int node, const std::string& path);
    /// What came from a buffer was read from the file that it is to replace, when that has the same bytes.
    void lookForBuffer(int node, const JtString& file);
    /// The files that were found so, by the buffers' places
    const std::unordered_map<const JtStorageLocation*, Jt::SharedPtr<JtStorageLocation>>& buffers() const {
        return _buffers;
    }
    /// Those below a directory go with the root's file, whoever wrote them.
    void ownAllBelow(const JtString& directory);
    bool isRootNew() const { return _isRootNew; }
    /// From here on a new model spares what others have beside the product whose root it replaces. False when
    /// there is none.
    bool replaceProductOf(const JtString& root, bool handsOn);
    /// That of the node that stood where this one stands in such a product; else empty.
    JtString fileFromBefore(int node);
    /// The first one is the root's. False when a link leads from there to a file that has been taken by
    /// another name.
    bool take(const JtString& file);
    /// Whether two names, links or not, lead to one file.
    bool isSame(const JtString& a, const JtString& b) {
        return targetOf(_directory + a.utf8()) == targetOf(_directory + b.utf8());
    }
    /// The file in which the node was last, if it still lies there and the node hasn't got another name
    /// since. Named from the directory; empty when there is none that `isWanted`.
    JtString ownFile(const _VorHierarchy& node, const std::function<bool(const JtString& file)>& isWanted);
    /// The file of the root by which the model has been here before, when it gets another one now: then it is
    /// a copy. That may be the root of a model that it stands in, or that its nodes were taken out of.
    std::string rootBefore(const std::function<bool(const std::string& path)>& isNow);
    /// The model becomes a copy beside the one that it came from, which keeps these files. It replaces only
    /// those of an older copy.
    void leave(const std::vector<std::string>& files);
    bool isPoorerCopy() const { return !_left.empty(); }
    /// Whether it is one of those, which only a host can give away.
    bool isLeft(const std::string& path) { return _left.contains(placeOf(path)); }
    /// The root's file of such a copy, also when it isn't poorer any more; empty for the product itself.
    /// Known once the root has a file.
    const std::string& copy() const { return _copy; }
    bool isOfThis(const KnownFiles::Trip& trip) const { return trip.copy == _copy; }
    /// Whether that is the node's own file, as the node knows it.
    bool isOwn(const _VorHierarchy& node, const std::string& path);
    /// Whether it is still as the model has read or written it, and not for that node; or lies there though
    /// the model knows nothing of it.
    bool isOfAnother(const _VorHierarchy& node, const std::string& path);
    /// Nothing there has to do with the model.
    bool isNew() const { return _isNew; }
    /// Whether a file that the model has read or written holds something else now.
    bool hasNewsOfOthers(const std::string& path);
    /// Whether a new model finds it there though no old root tells whose it was, or a root that is called
    /// otherwise. It isn't one of the node's.
    bool mayBeOfOthers(const _VorHierarchy& node, const std::string& path);
    /// Whether it was that of a node that has left the model, and lies where other products may lead to it.
    bool isOfNodeGone(const std::string& path);
    /// Whether a way leads to the file from the directory of the export downwards.
    bool isBelow(const std::string& path) { return nameOf(path).has_value(); }
    /// Whether a directory is that of the export, or lies below it.
    bool liesHere(const std::string& directory) {
        return !_directory.empty() && placeOf(directory + "/").starts_with(_directory);
    }
    /// One text for each file, whatever way leads to its directory
    std::string placeOf(const std::string& path);
    /// The same, and where a link leads if the file is one: what SourceFile::pathOf answers, in a fraction of
    /// the time when many files lie in one directory.
    std::string targetOf(const std::string& path);
    /// Of the export, with "/" at its end; empty without one
    const std::string& directory() const { return _directory; }
    bool isTaken(const std::string& place) const { return _taken.contains(place); }

  private:
    static constexpr int nowhere = -1;
    struct Edition {
        Jt::SharedPtr<const KnownFile> file;
        int node;         ///< that the file began with, unless that is `nowhere` in the tree
        std::string copy; ///< as KnownFiles::Trip has it
    };
    /// From the directory of the export; nothing when the file doesn't lie below that.
    std::optional<std::string> nameOf(const std::string& path);
    std::optional<std::string> wayTo(const std::string& directory);
    void learn(const KnownFiles::Files& files, int node, const std::string& copy);
    bool areOthersHere();
    std::string copyWith(const std::string& root) const;

    const ExportTree& _tree;
    std::unordered_map<std::string, std::string> _directories;         // by the ways that lead to them
    std::unordered_map<std::string, std::optional<std::string>> _ways; // to them, from that of the export
    std::string _directory;
    std::unordered_map<std::string, std::vector<Edition>> _known; // by their places
    std::unordered_map<const JtStorageLocation*, Jt::SharedPtr<JtStorageLocation>> _buffers;
    std::unordered_set<std::string> _taken, _left;
    std::string _partsOfRoot, _copy;
    bool _isNew = true;
    bool _isRootNew = false;        ///< nothing has come from here, nor has the root gone here under its name
    std::optional<OldProduct> _old; // that a new model replaces
    std::optional<bool> _areOthersHere;
};

/// Whether a node is still called as a file calls its first node.
bool isCalledAs(const JtString& head, const _VorHierarchy& node);

} // namespace quill
