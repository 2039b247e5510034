#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class JtPartition;
class JtStorageLocation;

namespace quill {

/// Which files lead to which, by any number of others, and to marked copies. It opens them, and reads no
/// content.
class FileLinks {
  public:
    void follow(const Jt::SharedPtr<JtPartition>& from);
    /// Another file lies there now: if the old one was followed, the next call of followNew() does it again.
    void noteNew(const Jt::SharedPtr<JtStorageLocation>& place);
    void followNew();
    bool know(const std::string& file) const { return _known.contains(file); } ///< whether it was followed
    bool lead(const std::string& from, const std::unordered_set<std::string>& files) const {
        return !files.empty() && leadingTo({files.begin(), files.end()}).contains(from);
    }
    std::unordered_set<std::string> leadingTo(std::vector<std::string> files) const;
    /// Those of them with content that may refer to nodes further down, or that lead to such a file.
    std::unordered_set<std::string> referringTo(const std::vector<std::string>& files) const;

  private:
    std::unordered_set<std::string> _known, _referring;
    std::unordered_map<std::string, std::vector<std::string>> _above;
    std::vector<Jt::SharedPtr<JtStorageLocation>> _new;
};

} // namespace quill
