#include <quill/core/TypeRegistry.h>
#include <quill/core/VorEntityPtr.h>

#include <gtest/gtest.h>

namespace {

class Thing : public VorRefCounted {
    VOR_CLASS_TYPE(Thing, VorPART)
  public:
    explicit Thing(bool& alive) : _alive(alive) { _alive = true; }
    ~Thing() override { _alive = false; }

  private:
    bool& _alive;
};

TEST(Entity, LivesAsLongAsSomebodyHoldsIt) {
    bool alive = false;
    VorEntityPtr<Thing> first = new Thing(alive);
    {
        VorEntityPtr<Thing> second = first;
        EXPECT_EQ(first->refCount(), 2);
        first.reset();
        EXPECT_TRUE(alive);
    }
    EXPECT_FALSE(alive);
}

} // namespace
