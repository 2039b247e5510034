#pragma once

#include <quill/hierarchy/VorHierarchy.h>

class _VorReferenceLink;

/// One step of a reference. It stands for a node, directly or by the identifiers under which other systems
/// know it. When the node is destroyed the link keeps its identifiers. Links belong to their reference and
/// live until it is cleared, assigned, given another path or destroyed.
class QUILL_API VorReferenceLink : public VorEntity {
  public:
    VOR_CLASS_TYPE(VorReferenceLink, VorREFERENCELINK)
    VOR_ENUM(VorAbsIdType, VorABSID_UNKNOWN, VorOCC_ABS_CONTEXT)

    int getNode(VorHierarchy*& node) const;
    int setNode(VorHierarchy* node); ///< null takes the node off
    int getReferenceId(VorHierarchy::VorRefIdType type, VorString& id) const;
    int setReferenceId(VorHierarchy::VorRefIdType type, const VorString& id); ///< an empty id removes it
    /// An identifier of the whole occurrence rather than of one step.
    int getAbsoluteId(VorAbsIdType& type, VorString& id) const;
    int setAbsoluteId(VorAbsIdType type, const VorString& id);

  private:
    friend class _VorReference;
    VorReferenceLink();
    explicit VorReferenceLink(const VorReferenceLink& other);
    VorReferenceLink& operator=(const VorReferenceLink&) = delete;
    ~VorReferenceLink() override;

    _VorReferenceLink* _impl;
};
