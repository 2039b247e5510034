#pragma once

#include <quill/attributes/VorCrosshatchPattern.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/pmi/PMIProperties.h>

class VorUnitHierarchy;
class _VorPMIEntityImpl;

namespace quill::pmi {

/// A crosshatch pattern as a value of a section: a file has its name, and the section the pattern itself,
/// which goes along to another node.
class PatternAtom final : public PMIPropAtom {
  public:
    PatternAtom(VorCrosshatchPattern& pattern, bool hidden);
    static const PatternAtom* cast(const PMIPropAtom* value) {
        return dynamic_cast<const PatternAtom*>(value);
    }
    /// What a file gets of any value. It may end on another thread, where no pattern may.
    static PMIPropAtomPtr toWrite(const PMIPropAtomPtr& value);

    const VorEntityPtr<VorCrosshatchPattern> pattern;
};

/// Lets a section that came from a file refer to those patterns of its node that it names.
void findPatterns(_VorPMIEntityImpl& section);
/// Gives a node the patterns of a section that is about to move there. False, with a message, when the node
/// has a different one of that name. Other entities have none.
bool bringPatterns(_VorPMIEntityImpl& section, VorUnitHierarchy& node);

} // namespace quill::pmi
