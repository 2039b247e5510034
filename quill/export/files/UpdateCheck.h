#pragma once

#include <quill/export/ExportRun.h>

#include <unordered_map>
#include <unordered_set>

class JtNode;

namespace quill {

/// Whether a file on the disk still holds the nodes that the model has, each in its version. Nodes are known
/// by their names; ids count only among namesakes, since those that the library issues vary from run to run.
///
/// ORM_XLATR_DEBUG_UPDATE tells what is looked for, VOR_XLATR_DEBUG_UPDATE what is found.
class UpdateCheck {
  public:
    explicit UpdateCheck(ExportRun& run);
    bool isOutOfDate(const ExportRun::File& file);

  private:
    struct Candidate {
        int version;
        int id;
        JtString file;     ///< where it is only referred to
        JtString assembly; ///< in which it stands
    };
    using Names = std::unordered_set<JtString>;

    JtString placeOf(const Jt::SharedPtr<JtStorageLocation>& file) const;
    JtString assemblyName(const JtString& name, int id) const;
    void expect(const ExportRun::File& file);
    bool matches(const JtNode& node, const JtString& assembly, int depth);
    bool take(const JtNode& node, const JtString& property, const JtString& assembly, int depth);
    const Names& namesakesIn(int file);
    void traceFiles(int head) const;

    ExportRun& _run;
    Names _namesakes; // in the model
    std::unordered_map<int, Names>
        _oldNamesakes; // in the files that are there, read before they are replaced
    const Names* _namesakesAbove = nullptr;
    std::unordered_map<JtString, std::vector<Candidate>> _expected;
};

} // namespace quill
