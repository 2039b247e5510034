#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/motion/VorMotionExporter.h>
#include <quill/motion/VorMotionManager.h>
#include <quill/tarn/base/text/JtString.h>

namespace quill {

/// Where and how groups are written.
struct MotionExport {
    bool setPath(const VorString& directory);
    /// The paths of the file begin at the assembly. The group stays as it is.
    bool write(const VorMotionGroup* group, VorUnitHierarchy* assembly, const VorString& name) const;

    JtString path; ///< ends in a slash
    JtString animation;
    VorMotionManager::MotionFormat format = VorMotionManager::VorMotionFormat1;
};

} // namespace quill

class _VorMotionExporter final : public VorMotionExporter {
  public:
    quill::MotionExport settings;
    VorEntityPtr<VorUnitHierarchy> assembly;
};
