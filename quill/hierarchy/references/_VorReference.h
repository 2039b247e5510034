#pragma once

#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

/// The links behind a reference, from the top down.
class _VorReference {
  public:
    _VorReference() = default;
    _VorReference(const _VorReference& other);
    _VorReference& operator=(const _VorReference& other);
    virtual ~_VorReference();

    int numLinks() const { return int(_links.size()); }
    _VorReferenceLink& link(int index) const; ///< unchecked
    int addLink(VorReferenceLink*& link);
    int insertLink(int index, VorReferenceLink*& link); ///< before an existing one
    int getLink(int index, VorReferenceLink*& link) const;
    int getLastLinkNode(VorHierarchy*& node) const;
    virtual int clear();
    virtual bool isEmpty() const { return _links.empty(); }
    bool operator==(const _VorReference& other) const;

    int getPath(VorEntityList*& list) const;
    int setPath(VorEntityList* list);
    int resolve(VorHierarchy* context, VorReferenceMap* map);

    /// The path as text, the form in which files hold references. A reference that was made from plain text
    /// with `byName` gives it back the same way.
    int getPath(JtString& text, bool byName) const;
    int setPath(const JtString& text, bool byName);
    bool getCadIdPath(JtString& text) const; ///< the names alone, one behind the other

    /// The same text as pieces that end in a zero unit, the form of motion files.
    int getPathAsNGIDBuffer(std::vector<JtString::Unit>& buffer) const;
    int setPathFromNGIDBuffer(const JtString::Unit* buffer, std::size_t length);

    /// Its links get the nodes and identifiers of the other one, and stay those that a host may know.
    void lead(const _VorReference& now);
    void setKeeper(_VorReferenceLink::Keeper* keeper); ///< of all links

  private:
    void append(VorReferenceLink* link);

    std::vector<VorReferenceLink*> _links; // owned
    bool _byName = false;
};

/// With what is meant inside the last node.
class _VorPMIReference : public _VorReference {
  public:
    int clear() override;
    bool isEmpty() const override { return entityType == 0 && !hasEntityId && _VorReference::isEmpty(); }

    int entityType = 0;
    bool hasEntityId = false;
    int entityId = 0;
};
