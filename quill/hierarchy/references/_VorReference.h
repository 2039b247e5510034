#pragma once

#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/tarn/base/text/JtString.h>

#include <memory>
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
    std::unique_ptr<_VorReference> copyFirst(int links) const; ///< with what they know of nodes that are gone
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

    /// A reference names a place. Where `replaceChild` has given that to another node, these are the ways on
    /// until the old one is back.
    using Heirs = std::vector<std::unique_ptr<_VorReference>>;
    const Heirs& heirs() const { return _heirs; }
    std::vector<VorHierarchy*> endsOfHeirs() const; ///< of theirs as well, whether or not they are in a model
    /// Of an heir: the link of the reference before whose node was replaced.
    int firstNew() const { return _firstNew; }
    /// In that assembly. Answers the heirs that end with it, which may hold references that are still to be
    /// handed on.
    Heirs bequeath(std::unique_ptr<_VorReference> heir, int firstNew, const VorHierarchy& assembly);
    /// The nodes of these links were back in that assembly, and have left it. Answers the heirs for them but
    /// those in other trees: what a host does with an old edition beside a model is no business of that.
    Heirs takeHeirs(int firstLink, int lastLink, const VorHierarchy& assembly);
    int indexOf(const _VorReferenceLink& link) const;
    /// Of an heir: takes the place of the one before, which it answers, if nothing of that can come back.
    Heirs takeGoneBefore();
    void becomeHeir(const _VorReference& heir); ///< its links stay those that a host may know
    /// Who keeps it in a table learns of its heirs as well, those to come included.
    void setKeeper(_VorReferenceLink::Keeper* keeper);
    /// A host may hold thousands of editions of one place. Those up to this one stand in other trees than the
    /// one below that root.
    const _VorReference& lastBeside(const VorHierarchy& root) const;
    void dropHeirs(); ///< it has been given another way
    void lookAgain(); ///< one of its nodes may stand elsewhere than before

  private:
    int resolveText(VorHierarchy* context, VorReferenceMap* map);
    void bindCloneStable(VorHierarchy& context);
    void append(VorReferenceLink* link);
    _VorReference& addHeir(Heirs::iterator before, std::unique_ptr<_VorReference> heir, int firstNew);
    void copyHeirs(const _VorReference& other);
    bool isBeside(const VorHierarchy& root, int link) const;
    bool standsBeside(const VorHierarchy& assembly) const;
    void lookAgainFrom(const _VorReference& edition);

    std::vector<VorReferenceLink*> _links; // owned
    Heirs _heirs;                          // by their first new links
    _VorReference *_heirOf = nullptr, *_first = this;
    mutable const _VorReference* _lastBeside = this; // of the first edition
    mutable long _root = _VorReferenceLink::noNode;  // beside which that stands
    int _generation = 0, _firstNew = 0;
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
