#pragma once

#include <quill/core/VorEntity.h>

class VorPart;
class VorXTSharingGroup;

/// All sharing groups; VorXTEntityFactory::getXTSharingManager answers it. An import adds the groups that it
/// finds.
class QUILL_API VorXTSharingManager : public VorEntity {
    VOR_CLASS(VorXTSharingManager, VorXTSHARINGMANAGER)

    VorXTSharingGroup* createGroup();
    int numGroups() const;
    VorXTSharingGroup* getGroup(int index) const;
    int findGroup(VorPart* Part, VorXTSharingGroup*& Group) const;
    int deleteGroup(VorXTSharingGroup* group);
    int deleteGroup(int startAt, int count); ///< only a negative count reaches the last group
};
