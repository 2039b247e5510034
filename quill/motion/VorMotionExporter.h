#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorAssembly;
class VorHierarchy;
class VorTransform;

/// Writes the frames that were given to nodes directly (VorHierarchy::addFrames) as a motion file, which
/// VorCADImporter::loadMotion reads. Instances have frames of their own. Operations answer 1 for success and
/// 0 for failure unless they answer a value.
class QUILL_API VorMotionExporter : public VorRefCounted {
    VOR_CLASS(VorMotionExporter, VorMOTIONEXPORTER)

    /// As those of VorMotionManager and VorMotionGroup
    VOR_ENUM(MotionFormat, VorMotionFormat1, VorMotionFormat2, VorMotionFormat3, VorMotionFormat4)
    VOR_ENUM(MatrixType, MTNEXP_ABSOLUTE, MTNEXP_DELTA)

    int addFrames(VorHierarchy* node, VorTransform** sequence, int numFrames);
    int resetMotionList(VorHierarchy* node);

    int setExportPath(const VorString& path);
    /// Where the paths of the file begin; the exporter holds a reference on it. Frames that were read from a
    /// file bring their own.
    void setCurrentAssembly(VorAssembly* assm);
    VorHierarchy* currentAssembly();
    void setMotionFormat(MotionFormat version);
    MotionFormat getMotionFormat();
    int initAnimation(const VorString& aname); ///< the names of files end in "_aname" from now on

    /// Without a name the file is named after the current assembly.
    int exportMotion(MatrixType option, const VorString& sFileName);
};
