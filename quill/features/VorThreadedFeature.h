#pragma once

#include <quill/features/VorFeature.h>

class VorThread;

/// Screw threads on faces that are there already. To be exported it needs a thread, a face and `Inside`.
class QUILL_API VorThreadedFeature : public VorFeature {
    VOR_CLASS(VorThreadedFeature, VorTHREADEDFEATURE)

    VOR_ENUM(VorThreadEntrySettingType, VorSTANDARD = 1, VorSTRAIGHT_PIPE, VorTAPERED_PIPE)

    int addThread(VorThread*& thread); ///< a new one, which the feature holds
    int numThreads() const;
    int getThread(int index, VorThread*& thread) const;

    /// The id is not negative. The path leads from an assembly to the part that has the face; a part's
    /// features lose it in a file.
    int addFace(int faceId, const VorString& path = VorString());
    int numFaces() const;
    int getFace(int index, int& faceId, VorString& path) const;
    int getFace(int index, int& faceId) const;

    VOR_FEATURE_VALUE(Inside, int)
    VOR_FEATURE_VALUE(Setting, VorThreadEntrySettingType) ///< VorSTANDARD by default
    VOR_FEATURE_VECTOR(Position)                          ///< the origin by default
    VOR_FEATURE_VECTOR(Direction)

    /// The entity at which the threads start, as a VorPMIReference names it.
    int setStart(int id, int type, const VorString& path = VorString());
    int getStart(int& id, int& type, VorString& path) const;
};
