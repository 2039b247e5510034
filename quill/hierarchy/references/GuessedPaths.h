#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <set>
#include <string>
#include <unordered_set>

class VorEntityList;
class VorHierarchy;
class _VorReference;

namespace quill {

/// A path may name a child that has left its assembly while the file with the path wasn't open. What has its
/// name elsewhere may be that child or another one, so nobody is led there without a word. While one of these
/// lives, each is told once, and gives a fault.
class GuessedPaths {
  public:
    explicit GuessedPaths(VorEntityList* faults);
    ~GuessedPaths();
    GuessedPaths(const GuessedPaths&) = delete;
    GuessedPaths& operator=(const GuessedPaths&) = delete;

    /// Of a path that has all its nodes, but hasn't been followed from the start by all that it says.
    static void tell(const _VorReference& path, VorHierarchy& start);
    /// Of one that had led through a node of that name: what has one of its identifiers may be another one.
    static void tellOther(const _VorReference& path, int link, const JtString& before, VorHierarchy& start);

    /// While one lives, nothing is told: its owner knows more of some nodes than the text that is followed.
    class Postponed {
      public:
        Postponed();
        ~Postponed();
        Postponed(const Postponed&) = delete;
        Postponed& operator=(const Postponed&) = delete;

        void settle(int link) { _settled.insert(link); } ///< whoever that leads to, nothing is left to tell
        void tell(const _VorReference& path, VorHierarchy& start) const; ///< of the others

      private:
        friend class GuessedPaths;
        Postponed* const _around;
        bool _isAny = false;
        std::set<int> _settled;
    };

  private:
    static void tellLost(const _VorReference& path, VorHierarchy& start, const std::set<int>& settled);
    static void say(const JtString& why, const JtString& said, const _VorReference& path,
                    VorHierarchy& start);

    VorEntityList* const _faults;
    GuessedPaths* const _around;
    std::unordered_set<std::string> _told;
};

} // namespace quill
