#pragma once

#include <quill/hierarchy/VorReferenceLink.h>
#include <quill/tarn/base/text/JtString.h>

#include <cstddef>

class _VorReferenceLink {
  public:
    using RefIdType = VorHierarchy::VorRefIdType;
    using AbsIdType = VorReferenceLink::VorAbsIdType;
    static constexpr int refIdTypes = 8; ///< they count from 1

    _VorReferenceLink() = default;
    _VorReferenceLink(const _VorReferenceLink& other);
    _VorReferenceLink& operator=(const _VorReferenceLink&) = delete;
    ~_VorReferenceLink() { setNode(nullptr); }

    /// How often a link has lost its node to another, or to none. What is looked up by the nodes of
    /// references is as good as new while this stays.
    static std::size_t numLosses;

    VorHierarchy* node() const { return _node; }
    int setNode(VorHierarchy* node);
    /// The node's own identifier, else the one that was stored. Empty when there is none.
    const JtString& referenceId(RefIdType type) const;
    int setReferenceId(RefIdType type, const JtString& id);
    int getAbsoluteId(AbsIdType& type, JtString& id) const;
    int setAbsoluteId(AbsIdType type, const JtString& id);

    /// The same node when both have one, else the same identifiers.
    bool operator==(const _VorReferenceLink& other) const;

  private:
    class Watch;
    void outliveNode();

    VorHierarchy* _node = nullptr;
    std::size_t _place = 0; // among the links to that node
    JtString _ids[refIdTypes];
    AbsIdType _absoluteType = VorReferenceLink::VorABSID_UNKNOWN;
    JtString _absoluteId;
};
