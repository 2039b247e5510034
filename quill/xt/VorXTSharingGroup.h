#pragma once

#include <quill/core/VorEntity.h>

class VorEntityList;
class VorPart;

/// Parts that an export writes with one block of XT data, when they go into one file. A part is in one group
/// at most, and leaves it when it dies. The manager owns the group, and ends it when its last part dies.
class QUILL_API VorXTSharingGroup : public VorEntity {
    VOR_CLASS(VorXTSharingGroup, VorXTSHARINGGROUP)

    int num() const;
    int get(VorEntityList*& parts) const; ///< into the caller's list or a new one; 0 for an empty group
    int get(int index, VorPart*& part) const;
    int find(VorPart* part, int& index, int startAt = 0) const;

    /// Bodies that a host built and bodies from files lie in different partitions of the kernel, and can't
    /// share.
    int add(VorPart* part);
    int add(VorEntityList* Parts); ///< up to the first that is refused

    int remove(VorPart* part);
    int remove(int startAt, int count); ///< only a negative count reaches the last member
    int clear();
};
