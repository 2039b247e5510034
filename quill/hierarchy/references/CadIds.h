#pragma once

#include <quill/hierarchy/VorCADID.h>
#include <quill/tarn/base/text/JtString.h>

#include <functional>
#include <unordered_map>
#include <vector>

class VorHierarchy;
class _VorAssembly;

/// The text that names a node among its siblings, taken apart: "bracket.part;0;3:" is a part of that name,
/// version 0, id 3. Everything but the name and the last colon may be missing.
class _DecomposeCADID {
  public:
    using NodeType = DecomposeCADID::NodeType;
    using enum DecomposeCADID::NodeType;
    using enum DecomposeCADID::Fields;

    _DecomposeCADID() = default;
    explicit _DecomposeCADID(const JtString& cadId) { create(cadId); }

    int create(const JtString& cadId); ///< as many fields as the text has; 0 when it is none
    int compare(const _DecomposeCADID& other, int fields) const;

    /// On failure `name` is of no use.
    static bool isCADID(const JtString& text, int fields, JtString& name, NodeType& type, int& version,
                        int& id);
    static bool isCADID(const JtString& text, int fields);

    NodeType type = NO_TYPE;
    JtString name;
    int version = -1;
    int id = -1;
};

/// For a node that stays the same in its next version: "bracket.part;3:"
JtString withoutVersion(const JtString& cadId);

/// A path of such texts from a root down, one behind the other.
class _DecomposeCADIDPath {
  public:
    /// False when there is none. A name may hold a colon as long as what stands before it is no id of its
    /// own.
    static bool DecomposePathString(const JtString& path, std::vector<JtString>& components);
    static bool DecomposePathString(const JtString& path, std::vector<_DecomposeCADID>& ids);
};

/// Searches below one root by such paths. Many of them share what it learns, so that they don't pass all the
/// siblings each time. Good as long as nothing there moves or changes its name.
class _CadIdSearch {
  public:
    using Nodes = std::vector<VorHierarchy*>;

    /// Fields that have to be the same. What comes first in the list is preferred.
    std::vector<int> demands = {_DecomposeCADID::ALL,
                                _DecomposeCADID::NAME | _DecomposeCADID::TYPE | _DecomposeCADID::ID,
                                _DecomposeCADID::NAME | _DecomposeCADID::ID, _DecomposeCADID::NAME};
    std::function<bool(const Nodes&)> isWanted; ///< of the ways from the root down; null takes the first

    /// The nodes from the root down; empty when there is no such way.
    Nodes find(VorHierarchy& root, const JtString& path);

  private:
    Nodes findWay(VorHierarchy& root, const std::vector<_DecomposeCADID>& ids, int fields);
    /// In the order of the assembly; all that match in these fields are among them.
    const Nodes& children(const _VorAssembly& assembly, const _DecomposeCADID& wanted, int fields);

    std::unordered_map<const _VorAssembly*, std::unordered_map<JtString, Nodes>> _assemblies;
};
