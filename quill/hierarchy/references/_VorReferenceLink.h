#pragma once

#include <quill/hierarchy/VorReferenceLink.h>
#include <quill/tarn/base/text/JtString.h>

#include <cstddef>
#include <vector>

class _VorReference;

class _VorReferenceLink {
  public:
    /// Who keeps a reference in a table by its nodes learns when one of them changes.
    class Keeper {
      public:
        virtual void nodeChanged() = 0; ///< to another one, or none

      protected:
        ~Keeper() = default;
    };

    using RefIdType = VorHierarchy::VorRefIdType;
    using AbsIdType = VorReferenceLink::VorAbsIdType;
    static constexpr int refIdTypes = 8; ///< they count from 1

    _VorReferenceLink() = default;
    _VorReferenceLink(const _VorReferenceLink& other);
    _VorReferenceLink& operator=(const _VorReferenceLink&) = delete;
    ~_VorReferenceLink() {
        _keeper = nullptr;
        _reference = nullptr;
        setNode(nullptr);
    }
    void setKeeper(Keeper* keeper) { _keeper = keeper; } ///< copies have none
    Keeper* keeper() const { return _keeper; }

    static bool leadsTo(const VorHierarchy& node); ///< whether any link does
    static void leave(const VorHierarchy& node);   ///< its assembly
    /// The node was taken out of its assembly, or stands in something that was taken out. What comes under
    /// its name later is another one.
    static void noteDeletion(const VorHierarchy& node);
    static std::vector<_VorReference*> referencesBy(const VorHierarchy& node); ///< which have such a link

    VorHierarchy* node() const { return _node; }
    bool isOrphan() const { return _isOrphan; } ///< whether its node was destroyed
    /// Whether it was deleted before, and not with its whole model: then no other node is meant.
    bool isDead() const { return _isOrphan && _isDeleted; }
    // By their numbers: they may be gone, and others may have got their addresses.
    static constexpr long noNode = -1;
    static long numberOf(const VorHierarchy* node) { return node ? node->allocIndex() : noNode; }
    /// Of the first link: the node from which the path was resolved
    long context() const { return _context; }
    void setContext(long node) { _context = node; }
    void setContext(const VorHierarchy* node) { _context = numberOf(node); }
    long placed() const; ///< what stands at its node, or stood there before that was destroyed
    int setNode(VorHierarchy* node);
    void keepOnlyNames(); ///< of its node, for another one that has them
    /// The node's own identifier, else the one that was stored. Empty when there is none.
    const JtString& referenceId(RefIdType type) const;
    int setReferenceId(RefIdType type, const JtString& id);
    /// Of what a text has said of the node, it keeps what still holds.
    void bringUpToDate();
    /// Of what another link to its node says, it takes what the node can't say itself.
    void keepWhatIsSaid(const _VorReferenceLink& before);
    int getAbsoluteId(AbsIdType& type, JtString& id) const;
    int setAbsoluteId(AbsIdType type, const JtString& id);

    /// The same node when both have one, else the same identifiers.
    bool operator==(const _VorReferenceLink& other) const;

  private:
    friend class _VorReference;
    class Watch;
    void outliveNode();

    Keeper* _keeper = nullptr;
    _VorReference* _reference = nullptr; // that it belongs to; a link to look something up has none
    long _context = noNode;
    VorHierarchy* _node = nullptr;
    long _placedBefore = noNode; // by a node that was destroyed
    std::size_t _place = 0;      // among the links to that node
    JtString _ids[refIdTypes];
    bool _isOrphan = false, _isDeleted = false;
    AbsIdType _absoluteType = VorReferenceLink::VorABSID_UNKNOWN;
    JtString _absoluteId;
};
