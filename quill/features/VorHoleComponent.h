/*
 * Describes the bore as one element of a hole: its measures are plain pairs of setter and getter,
 * while threads are made by the component itself, handed out by addThread and found again by
 * index.
 */
#pragma once

#include <quill/core/VorEnum.h>
#include <quill/features/VorHoleElement.h>

class VorThread;

/// The bore of a hole.
class QUILL_API VorHoleComponent : public VorHoleElement {
    VOR_CLASS(VorHoleComponent, VorHOLECOMPONENT)

    VOR_ENUM(VorHoleExtentType, VorUNSET, VorTHROUGH_ALL, VorTHROUGH_NEXT, VorFROM_TO, VorFINITE)

    VOR_FEATURE_VALUE(Extent, VorHoleExtentType) ///< not VorUNSET; VorFINITE needs a length
    VOR_FEATURE_VALUE(Diameter, double)
    VOR_FEATURE_VALUE(Length, double)
    VOR_FEATURE_VALUE(TaperAngle, double) ///< 0 to pi/2
    VOR_FEATURE_VALUE(BlindHoleAngle, double)

    int addThread(VorThread*& thread);
    int numThreads() const;
    int getThread(int index, VorThread*& thread) const;
};
