/*
 * Checks how long entities live, how they are chained by age and what they know of their classes.
 * Lifetimes are read from the counter that each Thing is given, and from counts taken in
 * destructors. The chain of allocations is shared by the whole process, so its test compares with
 * the tail it found at the start. Class names depend on the factory being started, so the last
 * test goes through two starts and stops.
 */
#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityPtr.h>

#include <Library.h>

namespace {

using Part = Thing<VorEntity::VorPART>;

// Derives from VorEntity directly, which gives the table below an entity that isn't reference
// counted.
struct Layer : VorEntity {
    ~Layer() override = default;
    TypeID typeID() const override { return VorLAYER; }
};

TEST(Entity, LivesAsLongAsSomebodyHoldsIt) {
    int alive = 0;
    VorEntityPtr<Part> first = new Part(alive);
    {
        VorEntityPtr<Part> second = first;
        EXPECT_EQ(first->refCount(), 2);
        first.reset();
        EXPECT_EQ(alive, 1);
    }
    EXPECT_EQ(alive, 0);
}

TEST(Entity, CanBeDiscardedWithoutAReference) {
    int alive = 0;
    Part* part = new Part(alive);
    Messages warnings;
    // The count is still 0, as nobody has taken a reference. The call warns and leaves the entity
    // alive, while unref() below ends it.
    part->unrefNoDelete();
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(warnings.text(), "WARNING: VorRefCounted::unrefNoDelete()\n"
                               "attempting to unreference zero reference count entity.\n");
    part->unref();
    EXPECT_EQ(alive, 0);
}

TEST(Entity, DiesOnceAlthoughObserversHoldItMeanwhile) {
    struct Watched : VorRefCounted {
        int& deaths;
        explicit Watched(int& deaths) : deaths(deaths) {}
        ~Watched() override {
            ++deaths;
            // Takes the count up and back down to 0 inside the destructor. That second fall to 0
            // must not delete the object again, or deaths would be 2.
            const VorEntityPtr<VorRefCounted> observer = this;
        }
    };
    int deaths = 0;
    VorEntityPtr<Watched> watched = new Watched(deaths);
    watched.reset();
    EXPECT_EQ(deaths, 1);
}

TEST(Entity, IsListedFromOldestToNewest) {
    int alive = 0;
    const VorEntity* const before = VorEntity::tailAllocation();
    const VorEntityPtr<Part> first = new Part(alive);
    VorEntityPtr<Part> second = new Part(alive);
    // The copy takes neither the index nor the count of its source: it is third in age and has one
    // reference.
    const VorEntityPtr<Part> copy = new Part(*first); // an object of its own
    EXPECT_EQ(second->allocIndex(), first->allocIndex() + 1);
    EXPECT_EQ(copy->allocIndex(), first->allocIndex() + 2);
    EXPECT_EQ(copy->refCount(), 1);
    // Takes the middle one out of the chain, so its neighbours first and copy must now point to
    // each other.
    second.reset();
    EXPECT_EQ(first->prevAllocation(), before);
    EXPECT_EQ(first->nextAllocation(), copy);
    EXPECT_EQ(copy->prevAllocation(), first);
    EXPECT_EQ(VorEntity::tailAllocation(), copy);
}

TEST(Entity, KnowsItsBaseClassesWhileTheLibraryRuns) {
    int alive = 0;
    const VorEntityPtr<Part> part = new Part(alive);
    const VorEntityPtr<Thing<VorEntity::VorFAULT>> fault = new Thing<VorEntity::VorFAULT>(alive);
    const VorEntityPtr<Thing<VorEntity::VorCLIENTDATA>> data = new Thing<VorEntity::VorCLIENTDATA>(alive);
    const Layer layer;
    struct Case {
        const VorEntity* entity;
        // An int, so that the table can also hold numbers without a named type; they are cast at
        // the call.
        int type;
        int expected;
    };
    const Case cases[] = {
        {part, VorEntity::VorUNITHIERARCHY, 1},
        {part, VorEntity::VorHIERARCHY, 1},
        {part, VorEntity::VorENTITY, 1},
        {part, VorEntity::VorPART, 0}, // a class is no sub-type of itself
        {part, VorEntity::VorASSEMBLY, 0},
        {part, VorEntity::VorREFCOUNTED, 1},
        {part, 0, 0},
        {part, 116, 0},
        {fault, VorEntity::VorCLIENTDATA, 1},
        {data, VorEntity::VorCLIENTDATA, 1}, // what a host derives from it has no number of its own
        {&layer, VorEntity::VorREFCOUNTED, 0},
        {&layer, VorEntity::VorENTITY, 1},
    };
    for (int start = 0; start < 2; ++start) {
        // In the second round this shows that fini() took the names away again.
        EXPECT_TRUE(part->typeIDName().isEmpty());
        VorEntityFactory::init();
        for (const Case& c : cases)
            EXPECT_EQ(c.entity->isOfSubType(VorEntity::TypeID(c.type)), c.expected)
                << c.entity->typeIDName() << c.type;
        EXPECT_EQ(part->typeIDName(), "VorPart");
        EXPECT_EQ(part->parentTypeID(), VorEntity::VorUNITHIERARCHY);
        VorEntityFactory::fini();
    }
    // Asked after the last fini(), so this answer doesn't depend on the library running.
    EXPECT_EQ(part->isOfSubType(VorEntity::VorREFCOUNTED), 1);
}

} // namespace
