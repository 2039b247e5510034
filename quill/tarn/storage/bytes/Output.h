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
    virtual void waitForDisk() {}
    virtual std::string takePlace() = 0; ///< answers the directory that changed, if any
};

/// Commits many files with the same promise for each, but waits for the disk once for several of them, and
/// for each directory only at the end.
class OutputBatch {
  public:
    OutputBatch() = default;
    OutputBatch(const OutputBatch&) = delete;
    ~OutputBatch(); ///< what was not committed leaves no trace

    void add(std::unique_ptr<Output> output, int number);
    bool isFull() const { return _waiting.size() >= mostOpen; }

    struct Failure {
        int number, code;
    };
    std::vector<Failure> commit(); ///< in the order in which they came

  private:
    static constexpr std::size_t mostOpen = 64;
    std::vector<std::pair<std::unique_ptr<Output>, int>> _waiting;
    std::set<std::string> _directories;
};

} // namespace Jt
