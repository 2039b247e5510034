#pragma once

#include <quill/quill.h>

#include <initializer_list>
#include <sstream>
#include <string>
#include <vector>

// Motions lie in files of their own, beside those of the model.

namespace content {

inline void setPath(VorReference& path, std::initializer_list<VorHierarchy*> nodes) {
    path.clear();
    for (VorHierarchy* node : nodes) {
        VorReferenceLink* link = nullptr;
        path.addLink(link);
        link->setNode(node);
    }
}

inline VorTransform* movedBy(double x) {
    VorTransform* frame = VorEntityFactory::createTransform();
    frame->translate(x, 0.0, 0.0);
    return frame;
}

/// One frame for each of these places along x
inline VorMotion* addMotion(VorMotionGroup& group, std::initializer_list<VorHierarchy*> nodes,
                            const std::vector<double>& places) {
    VorReference path;
    setPath(path, nodes);
    VorMotion* motion = group.addMotion(path);
    for (const double x : places) {
        VorTransform* frame = movedBy(x);
        motion->addFrames(&frame, 1);
    }
    return motion;
}

/// A group in which every child of the assembly moves in a way of its own.
inline VorMotionGroup* addMotions(VorAssembly& root,
                                  VorMotionGroup::MatrixType type = VorMotionGroup::MTNEXP_ABSOLUTE) {
    VorMotionGroup* group = VorEntityFactory::getMotionManager()->createMotionGroup(&root, type);
    for (int i = 0; i < root.numChildren(); ++i)
        addMotion(*group, {&root, root.child(i)}, {0.1 * i, i + 1.5, -7});
    return group;
}

/// A line a motion: the names and ids of its nodes, and where each frame puts it along x.
inline std::string describeMotions(const VorMotionGroup& group) {
    std::ostringstream text;
    for (int m = 0; m < group.numMotions(); ++m) {
        VorMotion* motion = nullptr;
        group.getMotion(m, motion);
        const VorReference& path = motion->getOccurrencePath();
        for (int i = 0; i < path.numLinks(); ++i) {
            VorReferenceLink* link = nullptr;
            VorHierarchy* node = nullptr;
            int id = 0;
            if (path.getLink(i, link) && link->getNode(node) && node && node->getId(id))
                text << "/" << node->name() << id;
            else
                text << "/?";
        }
        for (int i = 0; i < motion->numFrames(); ++i) {
            float* matrix = nullptr;
            motion->getFrame(i)->getTElements(matrix);
            text << " " << matrix[12];
            VorEntityFactory::deleteMemory(matrix);
        }
        text << "\n";
    }
    return text.str();
}

} // namespace content
