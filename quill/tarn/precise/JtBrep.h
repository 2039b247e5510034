#pragma once

#include <quill/tarn/base/JtBase.h>

class KivPartNode;

/// Boundary representation of a part. It holds nothing yet: whoever asks is told so.
class JtBrep : public JtBase {
  public:
    JT_TYPE(JtBrep, JtBase)
    static Jt::SharedPtr<JtBrep> partBrep(const KivPartNode* node); ///< null when the node has none

    int numRegionsOnBrep() const { return 0; }
};

/// Curves in space without faces.
class JtWFRep : public JtBase {
  public:
    JT_TYPE(JtWFRep, JtBase)
    static Jt::SharedPtr<JtWFRep> partWFRep(const KivPartNode* node);

    int numEdges() const { return 0; }
};

/// An older lightweight form.
class JtLibra : public JtBase {
  public:
    JT_TYPE(JtLibra, JtBase)
    static Jt::SharedPtr<JtLibra> partLibra(const KivPartNode* node);

    int numFaces() const { return 0; }
    int numEdges() const { return 0; }
};

namespace Jt {

/// A packed form that is handed on as it came.
class Ferit : public JtBase {
  public:
    JT_TYPE(Ferit, JtBase)
    int numEntries() const { return 0; }
};

} // namespace Jt
