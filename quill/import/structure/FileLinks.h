#pragma once

#include <quill/core/system/Files.h>
#include <quill/tarn/base/SharedPtr.h>

#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class JtStorageLocation;
class _VorUnitHierarchy;

namespace quill {

class SourceFile;

/// Which files lead to which, by any number of others, and to marked copies. It opens them, and reads no
/// content.
class FileLinks {
  public:
    /// Looks at all that lies below these nodes' files. Others may have written some anew since the last
    /// time.
    void follow(const std::vector<_VorUnitHierarchy*>& unread);
    using Files = std::vector<Jt::SharedPtr<SourceFile>>;
    void follow(Files from);
    bool lead(const std::string& from, const std::unordered_set<std::string>& files) const {
        return !files.empty() && leadingTo({files.begin(), files.end()}).contains(from);
    }
    std::unordered_set<std::string> leadingTo(std::vector<std::string> files) const;

  private:
    Files filesIn(const SourceFile& source);

    struct Followed {
        std::optional<FileStamp> stamp; ///< none when it wasn't there
        Files next;
    };
    std::unordered_map<std::string, Followed> _known;
    std::unordered_map<std::string, std::vector<std::string>> _above;
};

} // namespace quill
