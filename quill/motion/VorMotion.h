#pragma once

#include <quill/core/VorEntity.h>

class VorEntityList;
class VorReference;
class VorTransform;

/// The frames that one occurrence moves through. A motion belongs to its group and holds a reference on each
/// of its frames. Operations answer 1 for success and 0 for failure unless they answer a value.
class QUILL_API VorMotion : public VorEntity {
    VOR_CLASS(VorMotion, VorMOTION)

    const VorReference& getOccurrencePath() const;

    /// Behind the frames in use. A null frame is written to files as the identity.
    int addFrames(VorTransform** sequence, int numFrames);
    int numFrames() const;
    VorTransform* getFrame(int index) const;
    int getFrames(VorEntityList*& frames) const; ///< a new list; null when there are none
    /// Uses only so many frames, fewer than it holds. The others stay until frames are added.
    int setNumFrames(int numFrames);
};
