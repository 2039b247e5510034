#pragma once

#include <quill/core/VorString.h>
#include <quill/core/VorUnits.h>
#include <quill/motion/VorMotionGroup.h>

class VorHierarchy;

/// Owns all groups of motions, and writes and reads them as motion files. The frames that hosts give to nodes
/// directly (VorHierarchy::addFrames) are in none of the groups that it lists.
class QUILL_API VorMotionManager : public VorEntity {
    VOR_CLASS(VorMotionManager, VorMOTIONMANAGER)

    /// Formats 1 and 2 find an occurrence by the names of its nodes, format 4 by all their identifiers, and
    /// format 3 both ways. Formats 3 and 4 tell the units of the context; format 4 is compressed.
    VOR_ENUM(MotionFormat, VorMotionFormat1, VorMotionFormat2, VorMotionFormat3, VorMotionFormat4)

    VorMotionGroup* createMotionGroup(VorUnitHierarchy* context, VorMotionGroup::MatrixType groupType);
    int destroy(VorMotionGroup* motionGroup);
    int numMotionGroups() const;
    VorMotionGroup* getMotionGroup(int index) const;

    /// Writes "filename.lkm", by default named after the context, with "_" for what file names must not hold.
    /// Motions that move nothing are left out. 0 also when one is missing that a file can't tell from
    /// another.
    int exportMotionGroup(VorMotionGroup* group, const VorString& outputDirectory, MotionFormat format,
                          const VorString& filename) const;
    /// A new group; null when the file can't be read. A message names each motion that finds no node. The
    /// frames are in the units of the file: nothing is converted.
    VorMotionGroup* importMotionGroup(VorHierarchy* context, const VorString& fileName, VorUnits& units);
};
