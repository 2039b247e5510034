#pragma once

#include <quill/hierarchy/VorReferenceLink.h>

class VorEntityList;
class VorReferenceMap;
class _VorReference;

/// Names one occurrence in a product structure: the chain of nodes from below a context down to the node
/// meant. Fill it link by link, from a list of nodes, or from text; resolve() then finds the nodes. Whoever
/// constructs a reference owns it.
class QUILL_API VorReference : public VorEntity {
  public:
    VOR_CLASS_TYPE(VorReference, VorREFERENCE)

    VorReference();
    ~VorReference() override;
    VorReference& operator=(const VorReference& otherReference); ///< copies the links
    int operator==(const VorReference& other) const;
    int operator!=(const VorReference& other) const { return !(*this == other); }

    int addLink(VorReferenceLink*& link);
    int getLink(int index, VorReferenceLink*& link) const;
    int numLinks() const;
    int getLastLinkNode(VorHierarchy*& node) const;

    /// A new list that the caller owns; only as far as links have nodes.
    int getPath(VorEntityList*& path) const;
    int getPath(VorString& path) const;
    int setPath(const VorString& path);
    /// Leave out the originals behind instances, which VorLayerManager wants in its paths.
    int setPath(VorEntityList* path);
    /// Finds the nodes below the context, with the help of the map when one is given. 1 when every link has
    /// one.
    int resolve(VorHierarchy* context, VorReferenceMap* referenceMap);

    virtual int isEmpty() const;
    virtual int clear();

    _VorReference* _ensureImpl();
    const _VorReference* impl() const { return _impl; }

  protected:
    VorReference(const VorReference& other);
    explicit VorReference(_VorReference* impl);

    _VorReference* _impl = nullptr;
};
