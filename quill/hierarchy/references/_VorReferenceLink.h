#pragma once

#include <quill/core/entities/Observers.h>
#include <quill/hierarchy/VorReferenceLink.h>
#include <quill/tarn/base/text/JtString.h>

class _VorReferenceLink : public _VorObservingEntity {
  public:
    using RefIdType = VorHierarchy::VorRefIdType;
    using AbsIdType = VorReferenceLink::VorAbsIdType;
    static constexpr int refIdTypes = 8; ///< they count from 1

    _VorReferenceLink() : _VorObservingEntity(link) {}
    _VorReferenceLink(const _VorReferenceLink& other);
    ~_VorReferenceLink() override { setNode(nullptr); }

    VorHierarchy* node() const { return _node; }
    int setNode(VorHierarchy* node);
    /// The node's own identifier, else the one that was stored. Empty when there is none.
    const JtString& referenceId(RefIdType type) const;
    int setReferenceId(RefIdType type, const JtString& id);
    int getAbsoluteId(AbsIdType& type, JtString& id) const;
    int setAbsoluteId(AbsIdType type, const JtString& id);

    /// The same node when both have one, else the same identifiers.
    bool operator==(const _VorReferenceLink& other) const;

    void notify(VorEntity* subject, int event) override;

  private:
    VorHierarchy* _node = nullptr;
    JtString _ids[refIdTypes];
    AbsIdType _absoluteType = VorReferenceLink::VorABSID_UNKNOWN;
    JtString _absoluteId;
};
