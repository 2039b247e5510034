#pragma once

#include <quill/pmi/exchange/ReferenceRoles.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <deque>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quill::pmi {

/// An association of a file says only what it leads to. What it means to its owner (an origin, half of an
/// intersection, the second datum of a compartment) stands in keys of that owner. Both wait here until all
/// associations have come.
class DeferredReferences {
  public:
    /// Whether a key of an entity of that class is such a one.
    static bool isReferenceKey(const JtString& key, VorEntity::TypeID type);

    void add(const JtString& key, const JtString& value);
    /// In the order of the file. `path` is that of the destination as the file has it: the nodes may have
    /// more to say by now.
    void add(VorPMIAttrAssociation& record, const JtString& path);
    /// The same for one that else is a member of a model view; false when it is that.
    bool addToView(VorPMIAttrAssociation& record, const JtString& path);
    void attachTo(_VorPMIGenericImpl& owner);
    /// One that no key says anything about.
    static void attachPlain(VorPMIAttrAssociation& record, _VorPMIGenericImpl& owner);

  private:
    struct Waiting {
        VorPMIAttrAssociation* record;
        JtString text;
        Waiting* partner = nullptr; // in an intersection
        bool origin = false;        // of the intersection
    };
    struct Half {
        JtString partner;
        bool origin, isUsed = false;
    };

    std::size_t attachByRole(_VorPMIGenericImpl& owner);
    void pairUp(std::size_t first);
    bool pair(Waiting& a, Waiting& b);
    bool attachNumbered(const Waiting& waiting, _VorPMIGenericImpl& owner);

    std::vector<Waiting> _waiting;
    ReferenceRoles _roles;
    std::unordered_set<JtString> _origins;
    std::unordered_map<JtString, int> _toViews;
    std::unordered_map<JtString, Half> _halves;
    std::unordered_map<JtString, std::deque<JtString>> _numberedKeys;
};

} // namespace quill::pmi
