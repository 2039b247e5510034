#pragma once

#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/storage/JtStorageLocation.h>
#include <quill/tarn/storage/segments/CInfoSegment.h>

#include <functional>
#include <memory>

namespace Jt {
struct FileOfBatch;
class PackedFile;
} // namespace Jt

/// One file: the root of the graph that lies in it, and below another file's nodes the reference to it.
///
/// Opening reads and checks the structure; vertices, precise geometry and PMI are read when they are asked
/// for. After close() everything that was reached from here stays usable.
class JtPartition : public JtGroup {
  public:
    JT_TYPE(JtPartition, JtGroup)
    static constexpr std::uint32_t s_uOpenMark = 0x80000;

    explicit JtPartition(int = 0);
    explicit JtPartition(const Jt::SharedPtr<JtStorageLocation>& location);
    JtPartition(const JtPartition& other);
    ~JtPartition() override;

    bool setStorageLocation(const Jt::SharedPtr<JtStorageLocation>& location);
    const Jt::SharedPtr<JtStorageLocation>& storageLocation() const { return _location; }

    /// The file's root. A relative name is looked for as seen from the reference. Raises, or answers false
    /// with the error state set, when the file can't be read; no half-open partition comes back.
    static bool openPartition(const Jt::SharedPtr<JtStorageLocation>& location, JtPartition* reference,
                              Jt::SharedPtr<JtPartition>& out);

    /// Reads the file when there are no children yet. True when there is nothing (more) to read.
    bool ensurePartition(bool = false);
    void setNoOpen(bool on) { _noOpen = on; } ///< stays without children
    bool isOpen() const { return _status & s_uOpenMark; }
    std::uint32_t status() const { return _status; }
    void datastoreVersion(int& major, int& minor) const; ///< -1 while unknown
    /// Another number for a file with other content; 0 before it was read.
    std::uint64_t edition() const { return _edition; }
    /// The number that the system gives the open file, whatever lies at its place by now; 0 when none is.
    std::uint64_t fileNumber() const;

    /// Lets go of the file and of the children that were read from it; those that a caller put in stay.
    bool close();
    /// Keeps its nodes and stays open, but takes in all that they have not read, so that it needs the file no
    /// more.
    bool letFileGo();

    /// Writes the graph below in the version that is set; nested partitions become references. The new file
    /// takes the old one's place at the very end. False, with the reason in the error state, when that wasn't
    /// done: then the old file is whole.
    bool save();
    bool saveAs(const Jt::SharedPtr<JtStorageLocation>& location);
    /// Leaves the last steps to the caller, who may have more files. A small one is still to be written then:
    /// it will hold what the graph is now, whatever becomes of that.
    using Commit = std::function<void(Jt::FileOfBatch)>;
    bool saveAs(const Jt::SharedPtr<JtStorageLocation>& location, const Commit& commit);

    /// Reads no more of the file than its info segment. Raises when that can't be had.
    static void GetInfo(const Jt::SharedPtr<JtStorageLocation>& location, Jt::CInfoSegment& info);
    Jt::CInfoSegment& infoSegment() { return _info; }
    const Jt::CInfoSegment& infoSegment() const { return _info; }

    /// What another file says of this one: the text by which it is found from there, and the version it had.
    void setReference(const JtString& reference, int major, int minor);
    /// Looks for the file, once the properties of the reference are there.
    void resolveReference();

  private:
    class OpenFiles;
    void read();
    bool saveAs(const Jt::SharedPtr<JtStorageLocation>& location, std::uint64_t mostCopied,
                const Commit& commit);

    Jt::SharedPtr<JtStorageLocation> _location;
    Jt::SharedPtr<Jt::PackedFile> _file;
    Jt::SharedPtr<OpenFiles> _openFiles; // once it was read
    Jt::SharedPtr<Home> _contents;       // what the nodes of the file call their home
    Jt::SharedPtrVec<JtNode> _read;      // the children that came from the file
    Jt::CInfoSegment _info;
    std::uint32_t _status = 0;
    int _major = -1, _minor = -1;
    std::uint64_t _edition = 0;
    bool _noOpen = false;
};
