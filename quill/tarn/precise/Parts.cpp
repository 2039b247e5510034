#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtLibra.h>

// The representations that a part node holds, read or not yet.
Jt::SharedPtr<JtBrep> JtBrep::partBrep(const KivPartNode* node) { return node ? node->brep() : nullptr; }
Jt::SharedPtr<JtWFRep> JtWFRep::partWFRep(const KivPartNode* node) { return node ? node->wfRep() : nullptr; }
Jt::SharedPtr<JtLibra> JtLibra::partLibra(const KivPartNode* node) { return node ? node->libra() : nullptr; }
