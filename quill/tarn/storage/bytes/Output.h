#pragma once

#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/bytes/Deflate.h>

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class JtStorageLocation;

namespace Jt {

/// Where the bytes of a file go. Nothing of it is at its place before commit(), and never any of it without.
class Output {
  public:
    /// Raises with the reason when nothing can be written there.
    static std::unique_ptr<Output> create(const JtStorageLocation* target);
    virtual ~Output() = default;
    virtual void write(ByteSpan bytes) = 0;
    void commit();

  private:
    friend class OutputBatch;
    virtual void startToDisk() {} ///< which is to begin before somebody waits for it
    virtual void waitForDisk() {}
    virtual void rest() {} ///< holds nothing open until it takes its place
    /// Answers the directory that changed, if any. With `mayGoBack`, what was there is kept until this object
    /// goes.
    virtual std::string takePlace(bool mayGoBack) = 0;
    virtual void goBack() {} ///< what was there is there again, or nothing

  protected:
    bool _mustBeNew = false; ///< fails when there is a file by now
};

/// What goes into a batch: a file that is written, or is to be as soon as its turn comes.
struct FileOfBatch {
    std::unique_ptr<Output> output;
    std::function<std::unique_ptr<Output>()> write; ///< on any thread
    std::uint64_t bytes = 0;                        ///< that it holds until then
};

/// Files that belong together. Each waits beside its place for all the others, and they take their places
/// together or not at all.
///
/// Many are written side by side, and the disk is waited for once for all of them. Few are held open at a
/// time. What has not taken its place leaves no trace.
class OutputBatch {
  public:
    /// With `mustBeNew`, a file that somebody else puts there meanwhile stays.
    void add(FileOfBatch file, int number, bool mustBeNew = false);
    bool isFull() const { return _added.size() >= mostOpen || _bytes >= mostBytes; }

    /// Begins to write what was added and to bring it to the disk, while the caller goes on.
    void begin();
    void putLastFirst(); ///< it takes its place before the others

    struct Failure {
        int number, code;
    };
    /// Ends it, in the order in which the files came. After any failure all places are as they were.
    std::vector<Failure> replace();

  private:
    struct Numbered {
        FileOfBatch file;
        int number;
        bool mustBeNew;
    };
    void write(std::vector<Numbered>& files);
    void wait();

    static constexpr std::size_t mostOpen = 64;
    static constexpr std::uint64_t mostBytes = std::uint64_t(32) << 20;
    std::vector<Numbered> _added;
    std::uint64_t _bytes = 0; // of these

    // Not to be touched while some are written
    std::vector<std::pair<std::unique_ptr<Output>, int>> _waiting;
    std::vector<Failure> _failures;
    std::optional<Background> _writing; // which goes first
};

} // namespace Jt
