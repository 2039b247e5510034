#pragma once

#include <quill/tarn/storage/bytes/Deflate.h>

#include <memory>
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
    virtual void waitForDisk() {}
    virtual void rest() {} ///< holds nothing open until it takes its place
    /// Answers the directory that changed, if any. With `mayGoBack`, what was there is kept until this object
    /// goes.
    virtual std::string takePlace(bool mayGoBack) = 0;
    virtual void goBack() {} ///< what was there is there again, or nothing

  protected:
    bool _mustBeNew = false; ///< fails when there is a file by now
    bool _isAwaited = false; ///< an older file leads there, though it replaces nothing
};

/// Files that belong together. What is new takes its place at once; what replaces an older file waits beside
/// it for all the others, so that the old files are replaced together or not at all.
///
/// The disk is waited for once for several files. Few are held open at a time.
class OutputBatch {
  public:
    OutputBatch() = default;
    OutputBatch(const OutputBatch&) = delete;
    ~OutputBatch(); ///< what has not taken its place leaves no trace

    /// With `mustBeNew`, a file that somebody else puts there meanwhile stays. With `isAwaited`, it waits as
    /// if it replaced one.
    void add(std::unique_ptr<Output> output, int number, bool mustBeNew = false, bool isAwaited = false);
    bool isFull() const { return _added.size() >= mostOpen; }

    struct Failure {
        int number, code;
    };
    std::vector<Failure> settle();  ///< brings to the disk what was added
    void putLastFirst();            ///< of those that replace older ones, once they are settled
    std::vector<Failure> replace(); ///< the end of it, in the order in which they came
    void spareOldFiles();           ///< all of them stay, whatever is added; so they do after any failure

  private:
    using Numbered = std::pair<std::unique_ptr<Output>, int>;
    void waitForDirectories();

    static constexpr std::size_t mostOpen = 64;
    std::vector<Numbered> _added, _replacing;
    bool _sparing = false;
    std::set<std::string> _directories;
};

} // namespace Jt
