#pragma once

#include <quill/export/ExportRun.h>
#include <quill/import/structure/NodeName.h>

#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

class JtNode;
class JtPartition;

namespace quill {

/// Whether a file on the disk still holds the nodes that a new model has, by their names, versions and
/// places, and is the one that the last save of the product gave them. Where several files begin with nodes
/// of one name, nothing tells which is whose.
///
/// ORM_XLATR_DEBUG_UPDATE tells what is looked for, VOR_XLATR_DEBUG_UPDATE what is found.
class UpdateCheck {
  public:
    explicit UpdateCheck(ExportRun& run);
    bool isOutOfDate(const ExportRun::File& file);

  private:
    using Candidate = std::pair<int, bool>; ///< its version, and whether it stands in another file
    bool isOurs(const ExportRun::File& file, const JtPartition& onDisk) const;
    JtString pathOf(const JtPartition& file) const;
    JtString nameOf(int node) const;
    JtString nameOfParent(int node) const;    ///< empty for the root
    bool expect(const ExportRun::File& file); ///< false when it names one of several namesakes
    bool take(const JtNode& node, const NodeName& name);
    void traceFiles(int head) const;

    ExportRun& _run;
    std::unordered_map<JtString, std::set<std::string>> _files; // by the names that they begin with
    std::unordered_set<JtString> _lastSave;                     // its files, and what stands above them
    std::unordered_map<JtString, std::vector<Candidate>> _expected;
};

} // namespace quill
