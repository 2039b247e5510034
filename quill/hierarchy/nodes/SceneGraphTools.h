#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <vector>

class JtBrep;
class JtLibra;
class JtNode;
class JtShape;
class JtTopoMesh;
class JtWFRep;
class JtXTBrep;
class KivPartNode;

/// The same for the nodes of a scene graph.
void PrintJt(JtNode* node);

/// A shape that was taken out of a tree, and where it was.
struct MovedShape {
    Jt::SharedPtr<JtNode> parent, shape;
};

/// Moves every shape that is no tri-strip set out of the tree, into a copy of the groups that held it, so
/// that a simplifier works on tri-strip sets alone. False, and no tree, when there is none. Groups without
/// attributes and properties are left out of the copy.
bool seperateNonTSSFromTree(JtNode* root, Jt::SharedPtr<JtNode>& outTree, std::vector<MovedShape>& moved);
/// Moves the tri-strip sets into trees of their own, one for each kind of vertex records.
void seperateTriStripSetsByBindings(JtNode* root, std::vector<Jt::SharedPtr<JtNode>>& trees,
                                    std::vector<MovedShape>& moved);

// What a part node or a shape holds; null when it has none. It stays the node's.
JtBrep* getPartNodeBrep(KivPartNode* node);
JtLibra* getPartNodeLibra(KivPartNode* node);
JtWFRep* getPartNodeWFRep(KivPartNode* node);
JtXTBrep* getPartNodeXTBrep(KivPartNode* node);
JtTopoMesh* getShapeVertexMesh(JtShape* shape);
JtTopoMesh* getShapeTopoMesh(JtShape* shape);
