#pragma once

#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/motion/MotionFile.h>

#include <vector>

class _VorMotionGroup;

/// Reads one motion file onto a model. The frames that it made live at least as long as it does.
class _VorMotionImporter {
  public:
    /// The group is made once the whole file is read, and stays when one of its records can't be applied.
    /// With `legacy` it becomes the group of the nodes' own frames, where every record needs a node of its
    /// own.
    bool loadMotion(const VorString& fileName, VorHierarchy* root, VorMotionGroup*& group, bool legacy);
    /// The same for a file in memory; the name is for messages.
    bool loadMotion(std::span<const std::uint8_t> bytes, const JtString& name, VorHierarchy* root,
                    VorMotionGroup*& group, bool legacy);

    VorUnits units() const { return _units; }

  private:
    bool _applyPartData(const quill::MotionFile& file, _VorMotionGroup& group, bool legacy);

    std::vector<VorEntityPtr<VorTransform>> _matrices;
    VorUnits _units = VorUNKNOWN;
};
