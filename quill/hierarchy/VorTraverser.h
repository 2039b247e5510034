#pragma once

#include <quill/core/VorRefCounted.h>

class VorClientData;
class VorHierarchy;

/// Walks a product structure depth first and calls the host before and after each node. An instance is a leaf
/// of the walk.
class QUILL_API VorTraverser : public VorRefCounted {
    VOR_CLASS(VorTraverser, VorTRAVERSER)

    /// The root has the depth 0. Any answer but 1 before a node leaves out what is below it; after a node it
    /// ends the walk.
    using CallbackFn = int (*)(VorHierarchy* node, int depth, VorClientData* info);

    virtual int setupPreActionCallback(CallbackFn preActionCB) = 0;
    virtual int setupPostActionCallback(CallbackFn postActionCB) = 0;
    virtual int traverseGraph(VorHierarchy* root, VorClientData* info) = 0;
};
