#pragma once

#include <quill/export/ExportRun.h>
#include <quill/import/structure/NodeName.h>

#include <string>
#include <unordered_map>
#include <vector>

class JtNode;

namespace quill {

/// Whether a file on the disk still holds the nodes that a new model has, by name and version, and leads to
/// the same files.
///
/// ORM_XLATR_DEBUG_UPDATE tells what is looked for, VOR_XLATR_DEBUG_UPDATE what is found.
class UpdateCheck {
  public:
    explicit UpdateCheck(ExportRun& run) : _run(run) {}
    bool isOutOfDate(const ExportRun::File& file);

  private:
    struct Candidate {
        int version;
        std::string file; ///< where it is only referred to
    };
    void expect(const ExportRun::File& file);
    bool matches(const JtNode& node, bool isRoot);
    bool take(const JtNode& node, const NodeName& name, bool isRoot);
    void traceFiles(int head) const;

    ExportRun& _run;
    std::unordered_map<JtString, std::vector<Candidate>> _expected;
};

} // namespace quill
