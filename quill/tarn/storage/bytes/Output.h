#pragma once

#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/bytes/Deflate.h>

#include <functional>
#include <memory>
#include <optional>
#include <set>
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
    virtual bool replaces() const { return false; } ///< something that was there when it began
    virtual void startToDisk() {}                   ///< which is to begin before somebody waits for it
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

/// Files that belong together. What is new takes its place at once; what replaces an older file waits beside
/// it for all the others, so that the old files are replaced together or not at all.
///
/// Many are written side by side, and the disk is waited for once for all of them. Few are held open at a
/// time.
class OutputBatch {
  public:
    OutputBatch() = default;
    OutputBatch(const OutputBatch&) = delete;
    ~OutputBatch(); ///< what has not taken its place leaves no trace

    /// With `mustBeNew`, a file that somebody else puts there meanwhile stays. With `isAwaited`, it waits as
    /// if it replaced one.
    void add(FileOfBatch file, int number, bool mustBeNew = false, bool isAwaited = false);
    bool isFull() const { return _added.size() >= mostOpen || _bytes >= mostBytes; }

    struct Failure {
        int number, code;
    };
    /// Begins to write what was added and to bring it to the disk. The caller goes on meanwhile, and hears of
    /// what failed before.
    std::vector<Failure> begin();
    std::vector<Failure> settle();  ///< the same, and waits until it is done
    void putLastFirst();            ///< of those that replace older ones, once they are settled
    std::vector<Failure> replace(); ///< the end of it, in the order in which they came
    void spareOldFiles();           ///< all of them stay, whatever is added; so they do after any failure

  private:
    struct Numbered {
        FileOfBatch file;
        int number;
        bool mustBeNew, isAwaited;
    };
    void write(std::vector<Numbered>& files);
    void wait();
    void waitForDirectories();

    static constexpr std::size_t mostOpen = 64;
    static constexpr std::uint64_t mostBytes = std::uint64_t(32) << 20;
    std::vector<Numbered> _added;
    std::uint64_t _bytes = 0; // of these

    // Not to be touched while some are written
    std::vector<std::pair<std::unique_ptr<Output>, int>> _replacing;
    std::vector<Failure> _failures; // that the caller hasn't heard of
    bool _sparing = false;
    std::set<std::string> _directories;
    std::optional<Background> _writing;
};

} // namespace Jt
