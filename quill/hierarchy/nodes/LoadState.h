#pragma once

#include <quill/core/LateLoad.h>
#include <quill/tarn/base/SharedPtr.h>

#include <cstdint>
#include <string>
#include <vector>

class JtPartition;
class JtStorageLocation;
class KivMetaDataNode;
class KivPartNode;
class _VorUnitHierarchy;

namespace quill {

/// A file that nodes were read from, as it was then. They share it.
class SourceFile : public Jt::RefCounted {
  public:
    /// A relative name counts from the current directory. Below a buffer, which lies nowhere, it stays as it
    /// is.
    explicit SourceFile(const JtPartition& file, bool liesSomewhere = true);
    ~SourceFile() override;
    SourceFile(const SourceFile&) = delete;

    const Jt::SharedPtr<JtStorageLocation>& place() const { return _place; }
    bool isSame(const JtPartition& file) const; ///< nobody has written it anew meanwhile

    /// The nodes of all models that still wait for something in the file at a place, whatever its names are.
    static std::vector<_VorUnitHierarchy*> nodesWaitingFor(const JtStorageLocation& place);

  private:
    friend class LoadState;
    Jt::SharedPtr<JtStorageLocation> _place;
    std::uint64_t _edition;
    std::string _path; // without links
    std::vector<_VorUnitHierarchy*> _waiting;
};

/// What of an assembly or a part has not been read, and where that lies. Everything that reads sets it, and
/// everything that writes asks it: a node that was not read is not an empty node.
class LoadState {
  public:
    using Content = VorLateLoad::Content;
    static const LoadState nothing;

    explicit LoadState(_VorUnitHierarchy* node = nullptr);
    ~LoadState();
    LoadState(const LoadState&) = delete;

    // A node whose own file was not read: it was left out, wasn't there or couldn't be opened. All that is
    // known is what the file above says of it.

    bool isUnread() const { return bool(_reference); }
    const Jt::SharedPtr<JtPartition>& reference() const { return _reference; }
    void setUnread(const Jt::SharedPtr<JtPartition>& reference, bool liesSomewhere);
    static bool anyUnread() { return numUnread > 0; }
    void setRead();
    /// The host has changed the node though its file couldn't be read.
    bool isChanged() const { return _isChanged; }
    void setChanged() { _isChanged = true; }

    // Content that waits in the file until somebody asks for it

    bool isWaiting() const { return _waiting != 0; }
    bool waitsFor(Content content) const { return (_waiting & content) != 0; }
    void leave(Content content, const Jt::SharedPtr<SourceFile>& file);
    void finish(Content content);
    const SourceFile* file() const { return _file.get(); }
    bool isLoading() const { return _isLoading; }
    void setLoading(bool on) { _isLoading = on; }
    /// All of the node comes at once, since it couldn't be told from others later.
    bool comesAtOnce() const { return _comesAtOnce; }
    void setComesAtOnce() { _comesAtOnce = true; }

    // Where each kind is found: the place of its levels of detail in the file, or bytes that are still packed
    int levels = -1;
    Jt::SharedPtr<KivMetaDataNode> pmi;
    Jt::SharedPtr<KivPartNode> xtBodies;

    bool isLost() const { return _isLost; } ///< some content can't be had any more
    void setLost() { _isLost = true; }

  private:
    static inline int numUnread = 0;
    void enterFile();
    void leaveFile();

    _VorUnitHierarchy* const _node;
    Jt::SharedPtr<SourceFile> _file;
    Jt::SharedPtr<JtPartition> _reference;
    std::size_t _place = 0; // among the nodes that wait for the file
    int _waiting = 0;
    bool _isLoading = false, _comesAtOnce = false, _isLost = false, _isChanged = false;
};

} // namespace quill
