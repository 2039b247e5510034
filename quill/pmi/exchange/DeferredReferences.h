#pragma once

#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <deque>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quill::pmi {

/// An association of a file says only what it leads to. What it means to its owner (an origin, half of an
/// intersection, the second datum of a compartment) stands in keys of that owner, which wait here until the
/// association comes. Both are matched by the text of the reference.
class DeferredReferences {
  public:
    /// Whether a key of an entity of that class is such a one.
    static bool isReferenceKey(const JtString& key, VorEntity::TypeID type);

    void add(const JtString& key, const JtString& value);
    /// `path` is that of the destination as the file has it: the nodes may have more to say by now.
    void attach(VorPMIAttrAssociation& record, const JtString& path, _VorPMIGenericImpl& owner);

  private:
    // An edge may be in several intersections, but has only one key. The keys of its partners tell of the
    // rest.
    struct Half {
        Half* named = nullptr; // by its own key, if it has one
        bool origin = false;
        std::unordered_set<Half*> partners; // that it isn't paired with yet
        std::vector<VorPMIAttrAssociation*> waiting;
    };

    bool attachHalf(VorPMIAttrAssociation& record, const JtString& text, _VorPMIGenericImpl& owner);
    static bool attachIndexed(VorPMIAttrAssociation& record, const JtString& key, _VorPMIGenericImpl& owner);

    std::unordered_set<JtString> _origins;
    std::unordered_map<JtString, Half> _halves;
    Half* _lastWaiting = nullptr;
    std::unordered_map<JtString, std::deque<JtString>> _indexedKeys;
};

} // namespace quill::pmi
