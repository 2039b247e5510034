#pragma once

#include <quill/core/containers/Entities.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/FormerNames.h>

#include <unordered_map>
#include <vector>

namespace quill {
class AwaitedNames;
struct AwaitedChild;
class ChildIndex;
using NextIds = std::unordered_map<JtString, int>; ///< by the names that they go with
} // namespace quill

class _VorAssembly : public VorAssembly, public _VorHierarchy, public _VorUnitHierarchy {
  public:
    _VorAssembly();
    ~_VorAssembly() override;

    static _VorAssembly* cast(const VorHierarchy* node) {
        _VorHierarchy* block = _VorHierarchy::cast(node);
        return block && block->type() == VorASSEMBLY ? static_cast<_VorAssembly*>(block) : nullptr;
    }

    const quill::Entities& children() const { return _children; }
    /// As addChild does, but reads nothing for it. False, with a message, when that child can't stand here.
    bool append(VorHierarchy* child, bool isInFile = false);
    int findChild(const VorHierarchy* node) const; ///< -1 when it is no child
    quill::ChildIndex& childIndex() const;
    /// A path goes on naming a child that was never there. No new node is to be taken for it.
    void keepName(const JtString& name, const VorHierarchy* whose = nullptr) const;
    void keepFormerName(const JtString& name, const VorHierarchy& whose) const; ///< but of one who left
    /// Of a child that has had too many: files that aren't open may still mean it, and find no other one.
    void keepForgottenName(const JtString& name) const;
    /// No child gets the name of one that has left the other assembly, either.
    void keepNamesGoneFrom(const _VorAssembly& other) const;
    bool isNameKeptFor(_VorHierarchy& child) const; ///< which has had it here
    bool isNameKept(_VorHierarchy& newcomer, bool isIdNew) const;
    bool skipKeptIds(const JtString& name, int& id) const; ///< false when none of that name is kept
    /// For the names of children that have left: files that aren't open may still mean these by lower ids. So
    /// none of them is issued again, in later sessions either. An empty name stands for all that aren't
    /// there.
    quill::NextIds nextIds() const;
    void keepNextIds(const quill::NextIds& ids);
    /// Whether files may call a child so that isn't here any more. It doesn't tell that from one with a lower
    /// id that never was.
    bool hasLeft(const JtString& fullName) const;
    /// The same of an identifier of another system. A newcomer of that name is the next one of who had it.
    bool hasLeft(VorRefIdType type, const JtString& id, const _VorHierarchy& newcomer) const;
    const quill::GoneIds& goneIds() const; ///< with which children have left, in earlier sessions as well
    void keepGoneIds(const quill::GoneIds& ids);
    bool hasFormerNames() const { return bool(_keptNames); } ///< false when no child can have had any
    bool isFormerName(const JtString& fullName) const;       ///< whether a child may have gone by it before
    /// These names are for children that are still to come, and correspond to those that had them.
    void await(const quill::AwaitedNames& names) const;
    std::vector<quill::AwaitedNames> awaited() const;
    std::vector<quill::AwaitedNames> takeAwaited() const;
    void keepGone(const quill::AwaitedChild& child) const; ///< which has no counterpart
    void forgetGone(const quill::AwaitedChild& child) const;
    quill::ChildIndex* madeChildIndex() const { return _childIndex.get(); } ///< null until somebody asked
    /// Whether its children are all that it is meant to have. One that never had any may stand for a file
    /// that was not read.
    bool isComplete() const { return _isComplete; }
    void setComplete() { _isComplete = true; }

  private:
    friend class VorAssembly;
    void adopt(VorHierarchy& child, unsigned rank, bool isInFile = false);
    void keepIdsBehind(const JtString& name) const;
    bool isSpent(const _VorHierarchy& newcomer) const;
    void keepNamesOf(_VorHierarchy& child) const;
    void keepIdsOfGone(const std::vector<quill::PathIds>& all) const;
    static void letGo(_VorHierarchy& child);
    static void noteDeletion(VorHierarchy& child, bool isAlone);

    quill::Entities _children;
    unsigned _nextRank = 0;
    mutable std::unique_ptr<quill::ChildIndex> _childIndex;
    struct KeptNames;
    mutable std::unique_ptr<KeptNames> _keptNames;
    bool _isComplete = false;
    bool _isDeleted = false; ///< or stands in something that was taken out of the model
};
