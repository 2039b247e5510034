#pragma once

#include <quill/hierarchy/references/_VorReferenceLink.h>

// The text form of references: tiers of tokens, a separator after each token and one more at the end. A tier
// begins with a header, $$NGID<method>="key", and gives one identifier a link. chain starts a tier at the
// first link, concat goes on in it with another kind of identifier, absolute gives the identifier of a whole
// occurrence.

namespace quill {

inline const JtString ngidSeparator = "\\0";         // a backslash and the digit
inline const JtString escapedSeparator = "&amp;#92"; // in an identifier that holds one
inline const JtString noPath = "\\0\\0";             // where a text has to be
inline const JtString ngidStart = "$$NGID<";
inline const JtString escapedStart = "&amp;#36$NGID<"; // of an identifier that begins like a header
inline const JtString absoluteKey = "__PLM_CTXABSOCC_UID";

/// The property that an identifier lives under names it in paths too. Types count from 1.
const JtString& ngidKey(_VorReferenceLink::RefIdType type);

/// The kinds of identifiers, by shorter names.
namespace ngid {
using Type = _VorReferenceLink::RefIdType;
inline constexpr Type unknownType = VorHierarchy::VorREFID_UNKNOWN, itemPDM = VorHierarchy::VorITEM_REFID_PDM,
                      itemCAD = VorHierarchy::VorITEM_REFID_CAD,
                      instancePDM = VorHierarchy::VorINST_REFID_PDM,
                      instanceCAD = VorHierarchy::VorINST_REFID_CAD,
                      itemName = VorHierarchy::VorITEM_REFID_NAME,
                      cloneStable = VorHierarchy::VorINST_CLONE_PDM,
                      subset = VorHierarchy::VorINST_CSID_SUBSET, member = VorHierarchy::VorINST_CSID_MEMBER;
} // namespace ngid

} // namespace quill
