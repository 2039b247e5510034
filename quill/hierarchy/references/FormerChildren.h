#pragma once

#include <quill/hierarchy/references/FormerNames.h>

#include <cstdint>
#include <memory>
#include <vector>

namespace quill {

class AwaitedNames;

/// What files that aren't open may call children of an assembly that have left it, or go by other names now.
/// No new child is to be taken for one of them, in later sessions either. They are known by their numbers, as
/// `_VorReferenceLink::numberOf` has them.
class FormerChildren {
  public:
    FormerChildren();
    ~FormerChildren();
    bool isEmpty() const { return !_tables; }

    // What becomes of them

    /// That child went by it, unless it is kept for another one. Without a child, a path goes on naming one
    /// that was never there.
    void keepName(const JtString& fullName, long child = _VorReferenceLink::noNode);
    /// It is that child's from now on, though it may go by another one itself.
    void giveName(const JtString& fullName, long child);
    /// Of a child that has had too many: files may still mean it, and find no other one.
    void forgetName(const JtString& fullName);
    void leave(long child, const std::vector<PathIds>& called);
    /// It is back, or another one goes by its names from now on.
    void comeBack(long child);
    /// Those of the edition before are this one's as well.
    void inherit(const _VorAssembly& before);

    /// A number that stands for the children in the first file of the assembly. Its next files keep that, as
    /// long as each is read before it is written: so long it remembers them. 0 while there is no file.
    std::int64_t origin() const { return _origin; }
    void setOrigin(std::int64_t number) { _origin = number; }
    /// The same of the first file with other children than that, or other names. It tells an assembly that
    /// goes on from one that was built anew in between. 0 while there is none.
    std::int64_t firstChange() const { return _firstChange; }
    void setFirstChange(std::int64_t number) { _firstChange = number; }

    // Whom a name or an identifier belongs to

    bool haveAnyLeft() const;                    ///< in earlier sessions as well
    bool hasName(long child) const;              ///< that was given to it
    bool isKept(const JtString& fullName) const; ///< for one that went by it, or may have
    /// Whether the name of a newcomer belongs to another one.
    bool isOthers(_VorHierarchy& newcomer, bool isIdNew);
    /// Whether files may call a child so that isn't here any more. It doesn't tell that from one with a lower
    /// id that never was.
    bool hasLeft(const JtString& fullName) const;
    /// The same of an identifier of another system. A newcomer of that name is the next one of who had it.
    bool hasLeft(VorHierarchy::VorRefIdType type, const JtString& id, const _VorHierarchy& newcomer) const;
    /// The next id behind all that are kept under the name. False when there is none.
    bool takeFreeId(const JtString& name, int& id);

    // What the file of the assembly says of them

    JtString spentIdsForFile() const;
    JtString goneIdsForFile(const _VorAssembly& now) const; ///< but for those that a child has again
    bool readSpentIds(const JtString& text);                ///< false when it says none
    void readGoneIds(const JtString& text);

    // Names that are for children still to come, and correspond to those that had them

    void await(const AwaitedNames& names);
    std::vector<AwaitedNames> awaited() const;
    std::vector<AwaitedNames> takeAwaited();

  private:
    struct Tables;
    const Tables& tables() const;
    Tables& make();
    std::unique_ptr<Tables> _tables; // few assemblies have any
    std::int64_t _origin = 0;
    std::int64_t _firstChange = 0;
};

/// Says of an assembly in a file what the origin of its children is.
inline constexpr char originKey[] = "CHILDREN_ORIGIN";
/// Says of it what they were when they first differed from that.
inline constexpr char firstChangeKey[] = "CHILDREN_CHANGE";
/// Says of it, by the names of its children, which ids are spent: no newcomer gets one that is lower. An
/// empty name stands for all that aren't there.
inline constexpr char spentIdsKey[] = "NEXT_CHILD_IDS";
/// Says with which identifiers of other systems children have left, and what these were called.
inline constexpr char goneIdsKey[] = "GONE_CHILD_IDS";

} // namespace quill
