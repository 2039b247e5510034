#pragma once

#include <quill/core/LateLoad.h>
#include <quill/core/VorEntity.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

class JtPartition;
class JtStorageLocation;
class KivMetaDataNode;
class KivPartNode;
class VorHierarchy;
class VorString;
class _VorUnitHierarchy;

// What of a model is absent, and what brings it:
//
//   VorLateLoad::load  any call that needs shapes, XT bodies, PMI or features which wait in the file
//   readFileOf         a change, a reference or an export that needs a node whose own file was not read
//   loadRoot           loadPart and loadAssembly: any file that the node wasn't read from
//   LevelsOfFile       an export: levels of detail that the import left out, and that it can't make anew

namespace quill {

// import/LoadRoot.cpp defines these two.
/// Reads the file that a node only stands for. It joins what the host has given the node while it was away.
/// False when it can't be read, or doesn't fit.
bool readFileOf(_VorUnitHierarchy& unit);

/// Reads what the root of a file holds into an assembly or a part, beside what that holds already. False,
/// with a message where the file is at fault, when its root is no such node.
bool loadRoot(_VorUnitHierarchy& unit, const VorString& filename, const char* heading,
              const char* textForNoName);

/// A file that nodes were read from, as it was then. They share it.
class SourceFile : public Jt::RefCounted {
  public:
    /// A relative name counts from the current directory. Below a buffer, which lies nowhere, it stays as it
    /// is.
    explicit SourceFile(const JtPartition& file, bool liesSomewhere = true);
    /// One that nobody reads again
    explicit SourceFile(const Jt::SharedPtr<JtStorageLocation>& place);
    ~SourceFile() override;
    SourceFile(const SourceFile&) = delete;

    const Jt::SharedPtr<JtStorageLocation>& place() const { return _place; }
    const std::string& path() const;            ///< as pathOf() answers it
    bool isSame(const JtPartition& file) const; ///< nobody has written it anew meanwhile

    /// A text that two places have in common only when they are one file; empty when they are none.
    static std::string pathOf(const JtStorageLocation& place);
    /// The nodes of all models that still wait for something in the file at a place.
    static std::vector<_VorUnitHierarchy*> nodesWaitingFor(const JtStorageLocation& place);

  private:
    friend class LoadState;
    void add(_VorUnitHierarchy& node);
    _VorUnitHierarchy& remove(std::size_t number); ///< answers the one that takes the number

    Jt::SharedPtr<JtStorageLocation> _place;
    std::uint64_t _edition;
    mutable std::string _path; // once somebody has asked
    std::vector<_VorUnitHierarchy*> _waiting;
    std::multimap<std::string, SourceFile*>::iterator _awaited; // while any node waits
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

    /// Where content lies that the node waits for, or that it only stands for; else null
    const Jt::SharedPtr<SourceFile>& file() const { return _file; }

    // A node whose own file was not read: it was left out, wasn't there or couldn't be opened. All that is
    // known is what the file above says of it.

    bool isUnread() const { return bool(_reference); }
    const Jt::SharedPtr<JtPartition>& reference() const { return _reference; }
    void setUnread(const Jt::SharedPtr<JtPartition>& reference, const Jt::SharedPtr<SourceFile>& file);
    static bool anyUnread() { return numUnread > 0; }
    static bool anyUnreadAround(const VorHierarchy& node); ///< in its tree
    void setRead();
    /// The host has changed the node though its file couldn't be read.
    bool isChanged() const { return _isChanged; }
    void setChanged(bool on = true) { _isChanged = on; }

    // Content that waits in the file until somebody asks for it

    bool isWaiting() const { return _waiting != 0; }
    bool waitsFor(Content content) const { return (_waiting & content) != 0; }
    void leave(Content content, const Jt::SharedPtr<SourceFile>& file);
    void finish(Content content);
    bool isLoading() const { return _isLoading; }
    void setLoading(bool on) { _isLoading = on; }
    /// All of the node comes at once, since it couldn't be told from others later.
    bool comesAtOnce() const { return _comesAtOnce; }
    void setComesAtOnce() { _comesAtOnce = true; }

    /// Files that were not read may hold the node too, as copies with the same mark. Empty for most.
    const JtString& copyMark() const { return _copyMark; }
    void setCopyMark(const JtString& mark) { _copyMark = mark; }

    /// The files whose content has joined that of the node, by path as SourceFile::pathOf answers it, with
    /// their editions
    std::unordered_map<std::string, std::uint64_t> joined;

    // Where each kind is found: the place of its levels of detail in the file, or bytes that are still packed
    int levels = -1;
    Jt::SharedPtr<KivMetaDataNode> pmi;
    Jt::SharedPtr<KivPartNode> xtBodies;

    bool isLost() const { return _isLost || _isAway; } ///< some content can't be had
    void setLost() { _isLost = true; }
    /// The file isn't there. The node goes on waiting for it, and the next export looks again.
    bool isAway() const { return _isAway; }
    void setAway(bool on) { _isAway = on; }

    // What the options of the import didn't want. It is in the file for as long as nobody replaces that.

    enum Kind : unsigned {
        LEVELS = 1, ///< of detail, as far as they are meshes
        PRECISE = 2,
        SOLIDS = 4,
        LIGHT_FORM = 8,
        PMI = 16,
        FEATURES = 32,
        NODES = 64,
        SHAPES = 128, ///< of the host's own, beside precise geometry
        PROPERTIES = 256,
        RESULTS = 512, ///< of CAE
    };
    struct LeftOut {
        unsigned kinds = 0;
        bool hasFinest = false; ///< the model has the finest one, or its equal
        int annotated = -1;     ///< where PMI and features lie together, and nobody has looked which of both
        Jt::SharedPtr<SourceFile> file;
    };
    const LeftOut& leftOut() const { return _leftOut; }
    void leaveOut(unsigned kinds, const Jt::SharedPtr<SourceFile>& file, bool hasFinest = false);
    void setLeftOut(const LeftOut& known) { _leftOut = known; }
    void leaveAnnotations(int number) { _leftOut.annotated = number; } ///< among the content of the file

  private:
    static inline int numUnread = 0;
    void enterFile(const Jt::SharedPtr<SourceFile>& file);
    void leaveFile();

    _VorUnitHierarchy* const _node;
    Jt::SharedPtr<SourceFile> _file;
    Jt::SharedPtr<JtPartition> _reference;
    LeftOut _leftOut;
    JtString _copyMark;
    std::size_t _number = 0; // among the nodes that wait for the file
    int _waiting = 0;
    bool _isLoading = false, _comesAtOnce = false, _isLost = false, _isAway = false, _isChanged = false;
};

} // namespace quill
