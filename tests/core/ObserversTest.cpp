#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/entities/Observers.h>

#include <gtest/gtest.h>

#include <functional>

namespace {

class Observer : public _VorObservingEntity {
  public:
    Observer(char name, Kind kind, std::string& told) : _VorObservingEntity(kind), _name(name), _told(told) {}
    void notify(VorEntity*, int) override {
        _told += _name;
        if (then) then();
    }
    VorEntity* entity() override { return belongsTo; }

    std::function<void()> then;
    VorEntity* belongsTo = nullptr;

  private:
    char _name;
    std::string& _told;
};

class Observers : public testing::Test {
  protected:
    std::string told;
    Observer layer{'A', Observer::layer, told}, setB{'B', Observer::structure, told},
        setC{'C', Observer::structure, told}, link{'D', Observer::link, told};
    _VorSubjectEntity subject;

    std::string notify() {
        told.clear();
        subject.notifyObservers(nullptr, Observer::destroyed);
        return told;
    }
};

TEST_F(Observers, AreToldNewestFirstAndStructureLast) {
    for (Observer* o : {&layer, &setB, &setC, &link, &layer}) subject.attach(o);
    EXPECT_EQ(notify(), "ADABC");
    subject.detach(&layer); // the latest of two
    subject.detach(&setB);
    subject.detach(&setB); // not there any more
    subject.detach(nullptr);
    EXPECT_EQ(notify(), "DAC");
}

TEST_F(Observers, MayLeaveInAnyNumberWhileTheyAreTold) {
    for (Observer* o : {&layer, &setB, &setB, &setB, &link}) subject.attach(o);
    link.then = [&] {
        for (Observer* o : {&layer, &setB, &setB, &link}) subject.detach(o);
    };
    EXPECT_EQ(notify(), "DB");
}

TEST_F(Observers, NameTheEntitiesOfOneClass) {
    const VorEntityPtr<VorEntityList> list = new _VorEntityList;
    layer.belongsTo = list;
    subject.attach(&layer);
    subject.attach(&link);
    EXPECT_EQ(subject.collectObserverEntities(VorEntity::VorLAYER), nullptr);
    const VorEntityPtr<VorEntityList> found = subject.collectObserverEntities(VorEntity::VorENTITYLIST);
    ASSERT_NE(found, nullptr);
    EXPECT_EQ(found->length(), 1);
    EXPECT_EQ((*found)[0], list);
}

TEST_F(Observers, WatchOnlyWhatCanBeWatched) {
    struct Node : VorRefCounted, _VorSubjectEntity {};
    const VorEntityPtr<Node> node = new Node;
    const VorEntityPtr<VorEntityList> list = new _VorEntityList;
    EXPECT_EQ(_VorSubjectEntity::fromEntity(node), static_cast<_VorSubjectEntity*>(node.get()));
    EXPECT_EQ(_VorSubjectEntity::fromEntity(list), nullptr);
    EXPECT_EQ(_VorSubjectEntity::fromEntity(nullptr), nullptr);
}

} // namespace
