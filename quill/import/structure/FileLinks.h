#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quill {

class SourceFile;

/// Which files lead to which, by any number of others, and to marked copies. It opens them, and reads no
/// content.
class FileLinks {
  public:
    using Files = std::vector<Jt::SharedPtr<SourceFile>>;
    explicit FileLinks(Files from); ///< and from all that lies below these
    bool lead(const std::string& from, const std::unordered_set<std::string>& files) const {
        return !files.empty() && leadingTo({files.begin(), files.end()}).contains(from);
    }
    std::unordered_set<std::string> leadingTo(std::vector<std::string> files) const;

  private:
    Files filesIn(const SourceFile& source);

    std::unordered_map<std::string, std::vector<std::string>> _above;
};

} // namespace quill
