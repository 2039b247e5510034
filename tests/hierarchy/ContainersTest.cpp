/*
 * Checks three helpers around the node graph: the table that counts parts by name, the stack that
 * assembles a structure, and the traversers. For the walks, a Trace object travels through the
 * traverser as client data to static callbacks, which append to its text, so that order and depth
 * of a whole walk can be compared as one string. The return values of the callbacks steer the
 * walk: 0 from the one before a node skips what lies below it, 0 from the one after a node ends
 * the walk.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityStack.h>
#include <quill/hierarchy/nodes/_VorTraverser.h>
#include <quill/hierarchy/part/_VorPartTable.h>

#include <stdexcept>

namespace {

class Tables : public LibraryTest {};

TEST_F(Tables, APartTableCountsUnderItsName) {
    auto first = makePart("bolt"), second = makePart("bolt");
    VorEntityPtr<_VorPartTable> table = new _VorPartTable;
    EXPECT_EQ(table->add(first), 1);
    // The second part of that name raises the count to 2, but the entry keeps the first part,
    // which exists and remove then return. Names are compared with case, so "Bolt" starts again at
    // 1, and nElements counts the two names and not the three additions.
    EXPECT_EQ(table->add("bolt", second), 2);
    EXPECT_EQ(table->add("Bolt", second), 1);
    EXPECT_EQ(table->add(nullptr), -1);
    EXPECT_EQ(table->exists("bolt"), first);
    EXPECT_EQ(table->numInstances("bolt"), 2);
    EXPECT_EQ(table->nElements(), 2);
    EXPECT_EQ(table->remove("bolt"), first);
    EXPECT_EQ(table->exists("bolt"), nullptr);

    // From here on parts of one name stand side by side. Each add answers 1 although numInstances
    // finds both, and remove returns null but takes out the first, so that the second is found
    // next.
    table->useJtPtrVec();
    EXPECT_EQ(table->add("bolt", first), 1);
    EXPECT_EQ(table->add("bolt", second), 1);
    EXPECT_EQ(table->exists("bolt"), first);
    EXPECT_EQ(table->numInstances("bolt"), 2);
    EXPECT_EQ(table->remove("bolt"), nullptr);
    EXPECT_EQ(table->exists("bolt"), second);
    EXPECT_EQ(table->nElements(), 2);
}

TEST_F(Tables, AStackBuildsAStructureAndPassesARefusalOn) {
    VorEntityPtr<VorEntityStack> stack = VorEntityFactory::createEntityStack();
    auto top = makeAssembly("top"), sub = makeAssembly("sub");
    auto part = makePart("part");
    stack->push(top);
    stack->push(sub);
    stack->push(part);
    // Works from the top of the stack down: first the part goes into "sub", then "sub" into "top",
    // which alone remains.
    EXPECT_TRUE(stack->combineEntities());
    EXPECT_TRUE(stack->combineEntities());
    EXPECT_EQ(part->parent(), sub);
    EXPECT_EQ(sub->parent(), top);
    stack->push(sub); // stands there already
    EXPECT_FALSE(stack->combineEntities());
    // The refused child has been taken off the stack all the same; the one entry left is "top".
    EXPECT_EQ(stack->size(), 1);
}

// What a walk saw: the name and depth of each node, with a sign for before and after.
class Trace : public VorClientData {
  public:
    std::string text;
    // Names of nodes at which a callback returns 0 or throws. The empty default matches none of
    // the named nodes in these walks.
    const char* stopBefore = "";
    const char* stopAfter = "";
    const char* raiseAt = "";

    // The entry is written before the callback throws or returns, so the node at which a walk is
    // cut short still shows in the text. The cast relies on a Trace being passed as client data.
    static int before(VorHierarchy* node, int depth, VorClientData* data) {
        Trace& trace = *static_cast<Trace*>(data);
        trace.text += "+" + nameOf(node) + std::to_string(depth);
        if (nameOf(node) == trace.raiseAt) throw std::runtime_error("host");
        return nameOf(node) != trace.stopBefore;
    }
    static int after(VorHierarchy* node, int depth, VorClientData* data) {
        Trace& trace = *static_cast<Trace*>(data);
        trace.text += "-" + nameOf(node) + std::to_string(depth);
        return nameOf(node) != trace.stopAfter;
    }

  private:
    static std::string nameOf(VorHierarchy* node) {
        std::ostringstream out;
        out << node->name();
        return out.str();
    }
};

class Walks : public LibraryTest {
  protected:
    // A gets the children P and i, where i is an instance of S, and S gets the child Q. Both
    // traversers share the callbacks, so their texts differ only by how they treat the instance.
    Walks() {
        a->addChild(p);
        a->addChild(i);
        s->addChild(q);
        for (VorTraverser* walk : {plain.get(), through.get()}) {
            walk->setupPreActionCallback(Trace::before);
            walk->setupPostActionCallback(Trace::after);
        }
    }
    std::string walk(VorTraverser& traverser, int expected = 1) {
        trace->text.clear();
        EXPECT_EQ(traverser.traverseGraph(a, trace), expected);
        return trace->text;
    }

    // The order of these members matters: i is made from s, so s has to be declared before it.
    VorEntityPtr<VorAssembly> a = makeAssembly("A"), s = makeAssembly("S");
    VorEntityPtr<VorPart> p = makePart("P"), q = makePart("Q");
    VorEntityPtr<VorInstance> i = makeInstance(s);
    VorEntityPtr<Trace> trace = new Trace;
    VorEntityPtr<VorTraverser> plain = VorEntityFactory::createTraverser();
    VorEntityPtr<VorTraverser> through = new _VorTraverseInstances;
};

TEST_F(Walks, GoDepthFirstAndThroughInstancesWhenAsked) {
    // S1 is the instance, which shows the name of its original. The plain walk ends there; the
    // other goes on to S itself at depth 2 and Q at depth 3.
    EXPECT_EQ(walk(*plain), "+A0+P1-P1+S1-S1-A0");
    EXPECT_EQ(walk(*through), "+A0+P1-P1+S1+S2+Q3-Q3-S2-S1-A0");
}

TEST_F(Walks, ACallbackPrunesOrStops) {
    trace->stopBefore = "A";
    // Only the children are skipped: A still gets its call afterwards, and the walk counts as
    // complete with 1.
    EXPECT_EQ(walk(*plain), "+A0-A0");
    trace->stopBefore = "";
    trace->stopAfter = "P";
    // The walk ends at once with 0: the instance is not visited and A gets no call afterwards.
    EXPECT_EQ(walk(*plain, 0), "+A0+P1-P1");
    EXPECT_FALSE(plain->setupPreActionCallback(nullptr));
}

TEST_F(Walks, CallbacksMayTakeNodesOut) {
    // Static, because the lambdas must not capture anything if they are to serve as plain function
    // pointers.
    static std::string seen;
    const auto remove = [](VorHierarchy* node, int depth, VorClientData*) {
        seen += std::to_string(depth);
        auto* above = static_cast<VorAssembly*>(node->parent());
        // The root has no parent to be taken from, so it just lets the walk go on.
        return above ? above->removeChild(node) : 1;
    };
    const auto goOn = [](VorHierarchy*, int, VorClientData*) { return 1; };
    for (const bool before : {true, false}) {
        const VorEntityPtr<VorAssembly> root = makeAssembly("root"), inner = makeAssembly("inner");
        for (const char* name : {"P1", "P2", "P3"}) inner->addChild(makePart(name));
        root->addChild(inner);
        root->addChild(makePart("P4"));
        seen.clear();
        plain->setupPreActionCallback(before ? remove : goOn);
        plain->setupPostActionCallback(before ? goOn : remove);
        EXPECT_EQ(plain->traverseGraph(root, nullptr), 1);
        // Removed before their visit: root 0, inner 1, its three parts 2, P4 1. Removed after it:
        // the three parts 2, inner 1, P4 1, root 0. Both show that taking a node out neither skips
        // its siblings nor hides the children of an assembly that has just been removed.
        EXPECT_EQ(seen, before ? "012221" : "222110");
        EXPECT_EQ(root->numChildren() + inner->numChildren(), 0);
    }
}

TEST_F(Walks, ACallbackThatRaisesLeavesNoDepthBehind) {
    trace->raiseAt = "P";
    EXPECT_THROW(plain->traverseGraph(a, trace), std::runtime_error);
    trace->raiseAt = "";
    // The same traverser is used again after the exception. Had it kept the depth it was at, A
    // would not be shown with 0.
    EXPECT_EQ(walk(*plain), "+A0+P1-P1+S1-S1-A0");
}

} // namespace
