#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/graph/attributes/JtAttribute.h>

#include <algorithm>
#include <memory>
#include <vector>

class JtPartition;
class JtState;

/// A node of the scene graph. It owns its children and attributes; a node may stand below several parents,
/// which it knows but doesn't own. A missing child or attribute is null or false and a report, never an
/// exception.
class JtNode : public JtPropBase {
  public:
    JT_TYPE(JtNode, JtPropBase)
    static constexpr int atEnd = -1;

    JtNode() = default;
    /// Shares the children, copies the lists of attributes and properties; nobody is its parent yet.
    JtNode(const JtNode& other);
    /// Nodes and meshes of its own below it; what stands at several places is copied once. Attributes stay
    /// shared.
    void _makeDeep() override;
    ~JtNode() override;

    // Children
    int numChildren() const { return int(_children.size()); }
    JtNode* child(int i) const;
    JtNode* firstChild() const { return child(0); }
    /// False for a null node, a bad position, a node that holds this one, and where no (further) child may
    /// stand.
    bool insertChild(const Jt::SharedPtr<JtNode>& node, int position = atEnd);
    bool appendChild(const Jt::SharedPtr<JtNode>& node) { return insertChild(node); }
    bool removeChild(int i);
    bool removeChild(const JtNode* node);
    int findChild(const JtNode* node) const; ///< -1 when it is no child
    bool replaceChild_(int i, const Jt::SharedPtr<JtNode>& node);
    bool removeAllChildren();
    const Jt::Few<Jt::SharedPtr<JtNode>>& children() const { return _children; }
    int numParents() const {
        if (_goneParents) reconcileParents();
        return int(_parents.size());
    }
    JtNode* parent(int i) const;
    virtual int maxChildren() const { return 0; }
    bool holds(const JtNode* node) const; ///< the node itself or anything below it

    /// For who has checked a whole graph already: no question is asked.
    void linkChild(Jt::SharedPtr<JtNode> node) {
        JtNode& child = *node;
        _children.push_back(std::move(node));
        child.addParent(this);
    }
    /// Each side of such a link by itself, for threads that build a graph together.
    template <class Items, class F> void takeChildren(const Items& items, F&& node) {
        _children.append(items, node);
    }
    template <class Items, class F> void takeParents(const Items& items, F&& node) {
        _parents.append(items, node);
    }
    void linkAttribute(Jt::SharedPtr<JtAttribute> attribute) { _attributes.push_back(std::move(attribute)); }

    // Attributes; the additional pointers and numbers have no effect
    int numAttributes() const { return int(_attributes.size()); }
    JtAttribute* attribute(int i) const;
    bool appendAttribute(const Jt::SharedPtr<JtAttribute>& attribute, void* = nullptr);
    bool insertAttribute(int i, const Jt::SharedPtr<JtAttribute>& attribute, void* = nullptr);
    int findAttribute(const JtAttribute* attribute) const; ///< -1 when it isn't there
    bool removeAttribute(int i, int = 0);
    bool removeAttribute(const JtAttribute* attribute, int = 0);
    bool removeAttribute(const JtType& type, int = 0); ///< the first one of that kind
    template <class F> void removeAttributesIf(F&& isGone) {
        const auto kept = std::remove_if(_attributes.begin(), _attributes.end(),
                                         [&](const auto& each) { return isGone(*each); });
        _attributes.erase(std::size_t(kept - _attributes.begin()), std::size_t(_attributes.end() - kept));
    }
    bool removeAllAttributes();
    const Jt::Few<Jt::SharedPtr<JtAttribute>>& attributes() const { return _attributes; }

    /// The attributes in force here: those of this node and of all above it along first parents. With a
    /// palette index those that carry it win over general ones. Null never comes back.
    Jt::SharedPtr<JtState> state(int = 1, std::uint32_t paletteIndex = JtAttribute::noPalette) const;

    /// The partition that it was read in; null when there was none, or when that is gone.
    JtPartition* partition() const { return _home ? _home->partition : nullptr; }

    /// What all nodes of one file share. The partition takes itself out when it goes.
    struct Home : Jt::RefCounted {
        JtPartition* partition = nullptr;
    };
    void setHome(Jt::SharedPtr<Home> home) { _home = std::move(home); }

    bool getMinimumJTVersion(int& major, int& minor) const;

    // Bounds, in this node's own coordinates: what stands below is placed by its transforms, this node's own
    // one doesn't count. Nested partitions aren't opened for it. Without extent below, a node keeps the
    // bounds it had.
    JtBox3f bBox();                             ///< brought up to date
    JtBox3f bBoxRaw(int = 1);                   ///< as stored; computed when there are none yet
    void setBBox(const JtBox3f& box);           ///< stays until the next one is set
    float area();                               ///< of all surfaces below, brought up to date
    static constexpr unsigned s_uBoxesOnly = 1; ///< for update(): areas take several times as long
    bool update(unsigned what = 255);
    bool computeState() { return update(); }

    /// Polygons below, lowest and highest count. False when it can't tell.
    bool numPolygons(int& low, int& high) const;

    /// Bounds as a file holds them.
    struct Bounds {
        JtBox3f box;
        float area = 0;
        bool given = false; ///< set by a caller, not computed
        bool known() const { return box.valid(); }
        bool operator==(const Bounds&) const = default;
    };
    const Bounds& bounds() const { return _bounds; }
    void setBounds(const Bounds& bounds) { _bounds = bounds; }

  protected:
    /// Bounds of what this node holds itself; without extent by default.
    virtual void ownBounds(Bounds&, bool /*withArea*/) const {}

  private:
    struct BoundsPass;
    struct PolygonPass;
    void addParent(JtNode* parent) const { _parents.push_back(parent); }
    void dropParent(JtNode* parent) const;
    void reconcileParents() const;

    Jt::Few<Jt::SharedPtr<JtNode>> _children;
    Jt::Few<Jt::SharedPtr<JtAttribute>> _attributes;
    mutable Jt::Few<JtNode*> _parents; // in the order in which they took this node in,
    mutable std::unique_ptr<std::vector<JtNode*>> _goneParents; // less these: see dropParent()
    Jt::SharedPtr<Home> _home;
    Bounds _bounds;
};

/// Any number of children.
class JtGroup : public JtNode {
  public:
    JT_TYPE(JtGroup, JtNode)
    int maxChildren() const override;
};

/// Its children are levels of detail, the finest first.
class JtRangeLOD : public JtGroup {
  public:
    JT_TYPE(JtRangeLOD, JtGroup)
};

/// A place for one child that may stand at others too.
class JtInstance : public JtNode {
  public:
    JT_TYPE(JtInstance, JtNode)
    int maxChildren() const override { return 1; }
};

/// The attributes in force at a node, a slot for each kind.
class JtState : public Jt::RefCounted {
  public:
    enum Position { MATERIAL, XFORM, TEXTURE, LIGHTS, SHADER, LINE_STYLE, PALETTE_MAP, POSITIONS };
    static constexpr int s_iPosMtl = MATERIAL, s_iPosPalMap = PALETTE_MAP;

    JtAttribute* attribute(int position) const;                ///< null for an empty slot
    const JtMatrix4d& placement() const { return _placement; } ///< all transforms, multiplied

  private:
    friend class JtNode;
    Jt::SharedPtr<JtAttribute> _slots[POSITIONS];
    JtMatrix4d _placement;
};
