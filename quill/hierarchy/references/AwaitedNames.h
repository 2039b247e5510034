#pragma once

#include <quill/hierarchy/references/FormerNames.h>

#include <memory>
#include <span>
#include <vector>

namespace quill {

struct AwaitedChild {
    long number; ///< of the one that was there before
    JtString fullName, name, itemName;
    std::vector<PathIds> ids; ///< what it may be called
    std::size_t end;          ///< one past those below it, which follow
};

/// What other files may call nodes below an assembly that was replaced in its file alone, and that have no
/// counterpart in the next one: a host may fill that afterwards.
class AwaitedNames {
  public:
    using Children = std::vector<const AwaitedChild*>;

    /// Of these children of an assembly, and of what they hold
    AwaitedNames(const _VorAssembly& from, std::span<VorHierarchy* const> children);
    const Children& children() const { return _children; }
    AwaitedNames below(const AwaitedChild& child) const;
    AwaitedNames only(Children children) const { return {_all, std::move(children)}; }

  private:
    using All = std::shared_ptr<const std::vector<AwaitedChild>>;
    AwaitedNames(All all, Children children) : _all(std::move(all)), _children(std::move(children)) {}
    static Children among(const std::vector<AwaitedChild>& all, std::size_t begin, std::size_t end);

    All _all;
    Children _children;
};

/// Before the assembly is written: gives its children the names of those that they correspond to, as
/// `replaceChild` does for those that are there before. What nobody came for is awaited on. Answers whether
/// any have come; then files may have been read that they refer to.
bool settleAwaitedNames(_VorAssembly& assembly);

} // namespace quill
