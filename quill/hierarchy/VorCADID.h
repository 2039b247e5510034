#pragma once

#include <quill/core/VorString.h>

/// What a file calls a node, "bolt.prt;3;2:", taken apart.
class QUILL_API DecomposeCADID {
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
    explicit DecomposeCADID(const VorString& cadId) { create(cadId); }

    int create(const VorString& cadId); ///< as many fields as the text has; 0 when it is none
    int compare(const DecomposeCADID& other, int fields) const;

    /// On failure `name` is of no use.
    static bool isCADID(const VorString& text, int fields, VorString& name, NodeType& type, int& version,
                        int& id);
    static bool isCADID(const VorString& text, int fields);

    NodeType type = NO_TYPE;
    VorString name;
    int version = -1;
    int id = -1;
};
