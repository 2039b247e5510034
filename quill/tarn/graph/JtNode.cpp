/*
 * Maintains the links of a scene graph in which a node can stand below several parents. Children
 * are held by shared pointers and parents by plain back pointers, so a change to a child list goes
 * with addParent() or dropParent() on the child. Inserting and replacing ask holds() first and
 * refuse a link that would close a cycle. Departed parents may be merely noted in _goneParents, so
 * code that reads the parents calls reconcileParents() beforehand. Destruction and deep copies
 * work through lists kept per thread instead of recursing.
 */
#include <quill/tarn/graph/JtNode.h>

#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/graph/LookAhead.h>

#include <algorithm>
#include <limits>
#include <unordered_map>
#include <unordered_set>
#include <vector>

// _parents is left out, since the parents of the other node don't hold this copy. Each shared
// child gets one more parent entry, which the destructor takes back.
JtNode::JtNode(const JtNode& other)
    : JtPropBase(other), _children(other._children), _attributes(other._attributes), _home(other._home),
      _bounds(other._bounds) {
    for (const auto& child : _children) child->addParent(this);
}

// Children go one after the other, not each within the destructor of its parent: a graph may be deeper than
// the stack allows.
JtNode::~JtNode() {
    using Children = Jt::Few<Jt::SharedPtr<JtNode>>;
    // Set while an outermost destructor runs on this thread. In a chain A, B, C, releasing B from
    // A enters this destructor again, which moves C to the list and returns; the loop of A then
    // releases C, so the calls never nest deeper than that.
    static thread_local Children* waiting = nullptr;
    if (waiting) {
        for (auto& child : _children) {
            // The back pointer has to go before the child is moved away, because the child may
            // outlive this node through another parent.
            child->dropParent(this);
            waiting->push_back(std::move(child));
        }
        return;
    }
    Children below;
    waiting = &below;
    while (!_children.empty()) {
        Jt::lookAhead<Jt::Access::write>(_children, _children.size() - 1, -1);
        _children.pop()->dropParent(this);
        while (!below.empty()) {
            Jt::lookAhead<Jt::Access::write>(below, below.size() - 1, -1);
            below.pop();
        }
    }
    waiting = nullptr;
}

// A copy that is made deep within another one waits for its turn, so that the depth of the graph doesn't
// matter.
void JtNode::_makeDeep() {
    struct Pass {
        std::unordered_map<const JtNode*, Jt::SharedPtr<JtNode>> copies;
        std::vector<JtNode*> waiting;
    };
    static thread_local Pass* running = nullptr;
    // Only the outermost call does the work; a copy's own call, made from the loop below, merely
    // queues it.
    if (running) return running->waiting.push_back(this);
    Pass pass;
    running = &pass;
    // Clears the pointer even when a clone fails with an exception; otherwise the next deep copy
    // on this thread would queue itself in a pass that no longer exists.
    struct Leave {
        ~Leave() { running = nullptr; }
    } leave;

    pass.waiting.push_back(this);
    while (!pass.waiting.empty()) {
        JtNode& node = *pass.waiting.back();
        pass.waiting.pop_back();
        for (auto& child : node._children) {
            // Keyed by the original. If a node stands twice below a parent, the first place makes
            // the copy and the second finds it here, so shared parts stay shared among the copies.
            Jt::SharedPtr<JtNode>& copy = pass.copies[child.get()];
            if (!copy) {
                copy = child.clone();
                if (!copy) Jt::throwStdException(JtNOT_SUPPORTED);
                copy->_makeDeep();
            }
            // Must come before the assignment below, which may release the last reference to the
            // original.
            child->dropParent(&node);
            copy->addParent(&node);
            child = copy;
        }
    }
}

// --- children

JtNode* JtNode::child(int i) const {
    if (i >= 0 && i < numChildren()) return _children[std::size_t(i)].get();
    Jt::makeStdException(JtREPORT);
    return nullptr;
}

bool JtNode::holds(const JtNode* node) const {
    if (node == this) return true;
    if (!node || _children.empty()) return false;
    // Upwards from the node: few nodes stand above one, many may stand below.
    std::unordered_set<const JtNode*> seen;
    std::vector<const JtNode*> open{node};
    while (!open.empty()) {
        const JtNode* at = open.back();
        open.pop_back();
        // Without this the walk could climb through a parent that has already let go of the node.
        at->reconcileParents();
        for (const JtNode* parent : at->_parents) {
            if (parent == this) return true;
            // Each ancestor is expanded once, however many paths lead to it.
            if (seen.insert(parent).second) open.push_back(parent);
        }
    }
    return false;
}

bool JtNode::insertChild(const Jt::SharedPtr<JtNode>& node, int position) {
    if (position == atEnd) position = numChildren();
    // A position equal to the count appends. The last test prevents cycles: putting A below B,
    // when B already stands below A, makes A->holds(B) climb from B to A and refuse. The null test
    // comes first because holds() is called on the node.
    if (!node || position < 0 || position > numChildren() || numChildren() >= maxChildren() ||
        node->holds(this)) {
        Jt::throwStdError(node ? JtARGUMENT : JtNULL);
        return false;
    }
    _children.insert(std::size_t(position), node);
    node->addParent(this);
    return true;
}

bool JtNode::removeChild(int i) {
    if (i < 0 || i >= numChildren()) {
        Jt::makeStdException(JtREPORT);
        return false;
    }
    _children.remove(std::size_t(i))->dropParent(this);
    return true;
}

// A node that isn't a child gives index -1, which the other overload reports and refuses.
bool JtNode::removeChild(const JtNode* node) { return removeChild(findChild(node)); }

int JtNode::findChild(const JtNode* node) const {
    for (int i = 0; i < numChildren(); ++i)
        if (_children[std::size_t(i)].get() == node) return i;
    return -1;
}

bool JtNode::replaceChild_(int i, const Jt::SharedPtr<JtNode>& node) {
    if (!node || i < 0 || i >= numChildren() || node->holds(this)) {
        Jt::throwStdError(node ? JtARGUMENT : JtNULL);
        return false;
    }
    // Keeps the old child alive until its back pointer is removed. The child limit needs no test
    // here, as the count stays the same.
    const Jt::SharedPtr<JtNode> gone = std::exchange(_children[std::size_t(i)], node);
    node->addParent(this);
    gone->dropParent(this);
    return true;
}

bool JtNode::removeAllChildren() {
    for (auto gone = std::move(_children); !gone.empty(); gone.pop()->dropParent(this))
        Jt::lookAhead<Jt::Access::write>(gone, gone.size() - 1, -1);
    return true;
}

JtNode* JtNode::parent(int i) const {
    reconcileParents();
    if (i >= 0 && std::size_t(i) < _parents.size()) return _parents[std::size_t(i)];
    Jt::makeStdException(JtREPORT);
    return nullptr;
}

// A part that stands at a hundred thousand places has as many parents. Searching the list for each one that
// leaves would take the square of that. They mostly go from the last to the first; others that left are
// collected and taken out together.
void JtNode::dropParent(JtNode* parent) const {
    constexpr std::size_t shortList = 16;
    // The quick way is barred while departures are pending, since the last entry may be one that
    // is already noted as gone.
    if (!_goneParents && !_parents.empty() && _parents.back() == parent) {
        _parents.pop();
        return;
    }
    if (_parents.size() <= shortList && !_goneParents) {
        const auto at = std::find(_parents.begin(), _parents.end(), parent);
        if (at != _parents.end()) _parents.remove(std::size_t(at - _parents.begin()));
        return;
    }
    if (!_goneParents) _goneParents = std::make_unique<std::vector<JtNode*>>();
    _goneParents->push_back(parent);
    // Waits until half the list has left: with 100 parents the pass runs at the 50th note. Its
    // linear cost is thus spread over many departures.
    if (_goneParents->size() * 2 >= _parents.size()) reconcileParents();
}

void JtNode::reconcileParents() const {
    if (!_goneParents) return;
    Jt::PointerMap<int> gone;
    for (JtNode* parent : *_goneParents) ++gone.add(parent).first;
    Jt::Few<JtNode*> left;
    for (JtNode* parent : _parents) {
        int* const times = gone.find(parent);
        // A parent has one entry for each place it gives this node, so only as many entries go as
        // were noted, the earliest first. From P, Q, P with P noted once, Q, P remains, in the old
        // order.
        if (!times || (*times)-- <= 0) left.push_back(parent);
    }
    _parents = std::move(left);
    _goneParents.reset();
}

int JtGroup::maxChildren() const { return std::numeric_limits<int>::max(); }

// --- attributes

JtAttribute* JtNode::attribute(int i) const {
    if (i >= 0 && i < numAttributes()) return _attributes[std::size_t(i)].get();
    Jt::makeStdException(JtREPORT);
    return nullptr;
}

bool JtNode::appendAttribute(const Jt::SharedPtr<JtAttribute>& attribute, void*) {
    return insertAttribute(numAttributes(), attribute);
}

bool JtNode::insertAttribute(int i, const Jt::SharedPtr<JtAttribute>& attribute, void*) {
    if (!attribute || i < 0 || i > numAttributes()) {
        Jt::throwStdError(attribute ? JtINDEX : JtNULL);
        return false;
    }
    _attributes.insert(std::size_t(i), attribute);
    return true;
}

int JtNode::findAttribute(const JtAttribute* attribute) const {
    for (int i = 0; i < numAttributes(); ++i)
        if (_attributes[std::size_t(i)].get() == attribute) return i;
    return -1;
}

bool JtNode::removeAttribute(int i, int) {
    if (i < 0 || i >= numAttributes()) {
        Jt::makeStdException(JtREPORT);
        return false;
    }
    _attributes.remove(std::size_t(i));
    return true;
}

bool JtNode::removeAttribute(const JtAttribute* attribute, int) {
    return removeAttribute(findAttribute(attribute));
}

bool JtNode::removeAttribute(const JtType& type, int) {
    for (int i = 0; i < numAttributes(); ++i)
        if (_attributes[std::size_t(i)]->isA(type)) return removeAttribute(i);
    // Finding no such attribute returns false without a report, unlike a bad index.
    return false;
}

bool JtNode::removeAllAttributes() {
    _attributes.clear();
    return true;
}

bool JtNode::getMinimumJTVersion(int& major, int& minor) const {
    major = 9;
    minor = 0;
    return true;
}
