#pragma once

#include <quill/hierarchy/VorPMIReference.h>
#include <quill/tarn/base/text/JtString.h>

class JtPropAtom;
class JtPropBase;
class VorHierarchy;

namespace quill {

/// How a viewer is to sort the PMI of an assembly or a part, and which model view it shows first. Files keep
/// that as properties; the core node keeps them, since a node may be built from it once more.
class PMIViewImport {
  public:
    explicit PMIViewImport(const JtPropBase& core) : _core(core) {}

    /// True when the property speaks of the view; it then is no property of the node.
    bool take(const JtString& key, const JtPropAtom& value);
    void apply(VorHierarchy& node) const;
    /// The view of another node that it first shows, to be set again once all nodes have come: a namesake may
    /// have been the first.
    bool startsElsewhere(VorPMIReference& view) const;

  private:
    bool readModelView(VorPMIReference& view) const;

    const JtPropBase& _core;
    const JtString* _sortMethod = nullptr;
    const JtString* _groupings[3] = {};
    const JtString* _excludedTypes = nullptr;
    const JtPropAtom* _modelView = nullptr;
    const JtString* _modelViewPath = nullptr;
    bool _any = false;
};

} // namespace quill
