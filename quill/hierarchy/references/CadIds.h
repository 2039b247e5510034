#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <vector>

/// The text that names a node among its siblings, taken apart: "bracket.part;0;3:" is a part of that name,
/// version 0, id 3. Everything but the name and the last colon may be missing.
class DecomposeCADID {
  public:
    enum NodeType : int { ASSEMBLY = 0, PART = 1, NO_TYPE = 3 };
    /// Which fields a text must have, or a comparison looks at.
    enum Fields : int {
        NAME = 0x1,
        TYPE = 0x10,
        VERSION = 0x100,
        ID = 0x1000,
        ALL = NAME | TYPE | VERSION | ID
    };

    DecomposeCADID() = default;
    explicit DecomposeCADID(const JtString& cadId) { create(cadId); }

    int create(const JtString& cadId); ///< as many fields as the text has; 0 when it is none
    int compare(const DecomposeCADID& other, int fields) const;

    /// On failure `name` is of no use.
    static bool isCADID(const JtString& text, int fields, JtString& name, NodeType& type, int& version,
                        int& id);
    static bool isCADID(const JtString& text, int fields);

    NodeType type = NO_TYPE;
    JtString name;
    int version = -1;
    int id = -1;
};

/// A path of such texts from a root down, one behind the other.
class DecomposeCADIDPath {
  public:
    /// False when there is none. A name may hold a colon as long as what stands before it is no id of its
    /// own.
    static bool DecomposePathString(const JtString& path, std::vector<JtString>& components);
    static bool DecomposePathString(const JtString& path, std::vector<DecomposeCADID>& ids);
};
