/*
 * Gives a part something, takes it away again and compares the files with those of a part that
 * never had it. A Gift is a pair of edits, where take has to undo all of give; another case is one
 * more entry in gifts. The method change carries an edit through a file: it reads the plate, edits
 * it and writes it to the same folder.
 */
#include "Models.h"
#include "Road.h"

#include <functional>

// What a host gives to a part and takes away again leaves nothing in the file.

namespace {

using F = VorEntityFactory;

// Creates an entity only if the part has none of the type, so that give and take reach the same
// one. T has to be the class that belongs to the type, as the cast does not check it.
template <class T> T& pmi(VorPart& part, VorEntity::TypeID type) {
    VorPMIEntity* found = nullptr;
    if (!part.getPMI(0, found, type)) found = F::createPMI(type, &part);
    return static_cast<T&>(*found);
}

struct Gift {
    const char* name;
    std::function<void(VorPart&)> give, take;
};

const Gift gifts[] = {
    {"a coarser level", [](VorPart& part) { part.addPolyShape(models::square(2), 3); },
     [](VorPart& part) { EXPECT_TRUE(part.deletePolyShape(3, 0)); }},
    {"points of a cylinder",
     [](VorPart& part) {
         const double points[] = {0, 0, 0, 1, 0, 0, 1, 1, 0};
         pmi<VorPMIReferenceCylinder>(part, VorEntity::VorPMIREFERENCECYLINDER).setCylinderPoints(3, points);
     },
     [](VorPart& part) {
         pmi<VorPMIReferenceCylinder>(part, VorEntity::VorPMIREFERENCECYLINDER).unsetCylinderPoints();
     }},
};

class TakenAway : public RoadTest {
  protected:
    static VorEntityPtr<VorPart> plate() {
        const auto part = models::part("plate");
        // The plate has its cylinder from the start. Otherwise the gift of points would create
        // one, and take would leave it behind.
        pmi<VorPMIReferenceCylinder>(*part, VorEntity::VorPMIREFERENCECYLINDER).setName("pin");
        return part;
    }
    void change(const std::string& below, const std::function<void(VorPart&)>& edit) {
        const VorEntityPtr<VorHierarchy> part = read(below + "/plate.jt");
        ASSERT_TRUE(part);
        edit(static_cast<VorPart&>(*part));
        EXPECT_TRUE(write(part, below));
        EXPECT_EQ(messages, "");
    }
};

TEST_F(TakenAway, LeavesNothingInTheFile) {
    const auto nothing = [](VorPart&) {};
    ASSERT_TRUE(write(plate(), "plain"));
    // Makes two trips, as each case below does, so that what reading and writing do by themselves
    // is the same on both sides.
    for (int trip = 0; trip < 2; ++trip) change("plain", nothing);
    for (const Gift& gift : gifts) {
        SCOPED_TRACE(gift.name);
        const auto both = [&](VorPart& part) { gift.give(part), gift.take(part); };
        for (const bool atOnce : {false, true}) {
            ASSERT_TRUE(write(plate(), "out"));
            // At once, the first trip gives and takes and the second does nothing. Otherwise each
            // trip does one of the two.
            change("out", atOnce ? both : gift.give);
            change("out", atOnce ? nothing : gift.take);
            EXPECT_TRUE(files("out") == files("plain")) << (atOnce ? "at once" : "after a file");
        }
    }
}

} // namespace
