/*
 * Tests annotation behaviour that spans several calls: items in lists are added, linked, removed
 * and renumbered, and what belongs to them has to move or vanish with them. PMIs come from
 * create() of the shared fixture, and results are checked through the getters, through keysOf()
 * for the stored entries and through refusal() for messages. Compartments extends that fixture
 * with a frame of labelled and linked datums, whose state datums() condenses into one string. The
 * remaining tests cover rules on type codes, layers, validation values and completeness.
 */
#include "Annotations.h"

#include <quill/core/VorDebug.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <set>
#include <string>
#include <tuple>
#include <vector>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

using Annotation = AnnotationFixture;

TEST_F(Annotation, RemovingALeaderMovesTheOthersWhole) {
    auto& weld = create<VorPMILineWeld>();
    VorPMIReference first, second;
    // Leader i gets jog x = i and the ids i and i + 10, so each number shows which leader it came
    // from.
    for (int i = 0; i < 3; ++i) {
        weld.addLeader();
        weld.addLeaderJog(i, i, 0, 0, Visible);
        first.setEntityId(i);
        second.setEntityId(i + 10);
        weld.setLeaderReference(i, first, second, Visible);
    }
    // No accessor knows this key, but it lies under Leader[0] and has to go with that leader
    // instead of passing to its successor.
    weld.addAttrProperty("Leader[0].fromANewerWriter", "x", 0);
    // LeaderText begins with the same letters as Leader but is a list of its own and must keep its
    // index.
    added(weld, &VorPMILineWeld::addLeaderText);
    ASSERT_TRUE(weld.unsetLeader(0));
    // Index 0 is now the former leader 1. Both of its references go, while the former leader 2,
    // now at index 1, keeps 2 and 12.
    ASSERT_TRUE(weld.unsetLeaderReference(0));
    EXPECT_THAT(keysOf(weld), ElementsAre("LeaderText[0]=*", "Leader[0].Jog[0]=1 0 0", "Leader[0]=*",
                                          "Leader[1].Jog[0]=2 0 0", "Leader[1].Reference=2 0 -1",
                                          "Leader[1].Reference[1]=12 0 -1", "Leader[1]=*"));
}

TEST_F(Annotation, ALeaderEndsOnOneThingOrOnTwo) {
    auto& note = create<VorPMINote>();
    note.addLeader();
    VorPMIReference first, second;
    first.setEntityId(1);
    second.setEntityId(2);
    note.setLeaderReference(0, first, second, Visible);
    int id = 9, type = 9;
    VorString path;
    // The getter for a single reference refuses a leader that has two, and still clears id and
    // type, so the 9s do not survive.
    EXPECT_THAT(refusal([&] { return note.getLeaderReference(0, id, type, path); }),
                HasSubstr("please use overload"));
    EXPECT_EQ(std::pair(id, type), std::pair(0, 0));

    // Setting a single reference must also remove the second one. Otherwise the leader would still
    // count as having two and the next getter would refuse.
    note.setLeaderReference(0, 7, 49, "", Visible);
    EXPECT_TRUE(note.getLeaderReference(0, id, type, path));
    EXPECT_EQ(std::pair(id, type), std::pair(7, 49));
    EXPECT_TRUE(note.getLeaderReference(0, first, second));
    EXPECT_TRUE(!first.isEmpty() && second.isEmpty());
}

TEST_F(Annotation, TextsThatTheHostHoldsFollowTheirItem) {
    auto& dimension = create<VorPMIDimension>();
    VorPMIText* texts[2];
    // After the loop this points at the item of the second text, the one called "kept".
    VorPMITextItem* item = nullptr;
    for (int i : {0, 1}) {
        dimension.addDimensionText();
        dimension.addDimensionTextText(i, texts[i]);
        texts[i]->addItem(item, i ? "kept" : "gone", Visible);
    }
    ASSERT_TRUE(dimension.unsetDimensionText(0));
    // The pointer was obtained while its text was at index 1. Writing through it must now land
    // under DimensionText[0].
    item->setBold(1, Visible);
    // The new item takes index 1, where the surviving text used to be, and must not inherit that
    // text.
    dimension.addDimensionText();
    VorPMIText* found = nullptr;
    EXPECT_FALSE(dimension.getDimensionTextText(1, found));
    EXPECT_TRUE(dimension.getDimensionTextText(0, found) && found == texts[1]);
    EXPECT_THAT(keysOf(dimension),
                ElementsAre("DimensionText[0].Text.Item[0].bold=1",
                            "DimensionText[0].Text.Item[0].string=kept", "DimensionText[0].Text.Item[0]=*",
                            "DimensionText[0].Text=*", "DimensionText[0]=*", "DimensionText[1]=*"));
}

TEST_F(Annotation, GeneralAttributesOfOneNameShareItsBareKey) {
    // Adds six attributes: "mass" at 0, 2 and 4 with the values one, two and three, and in between
    // one attribute named after each value. Returns the value under the bare key "mass" after the
    // removals, or "none" if that key is gone.
    const auto bareKeyWithout = [&](std::initializer_list<int> removed, const char* overwritten = "") {
        auto& note = create<VorPMINote>();
        for (const char* value : {"one", "two", "three"})
            for (const char* name : {"mass", value})
                note.addGeneralAttribute(name, value, "", "", MeasureEnumNONE, DataTypeSTRING, 0, Visible);
        VorString value;
        int hidden = 0;
        note.getAttrProperty("GeneralAttribute[1]", value, hidden);
        // Puts a copy of record 1, which is named "one", over the given record, so that record no
        // longer counts as a "mass".
        if (*overwritten) note.addAttrProperty(overwritten, value, hidden);
        for (const int index : removed) EXPECT_TRUE(note.unsetGeneralAttribute(index));
        // Six records and the four bare keys mass, one, two and three make 10. Each removal takes
        // one record; the bare key goes with the last "mass", so removing all three leaves 10 - 3
        // - 1 = 6.
        EXPECT_EQ(note.numProperties(), 10 - int(removed.size()) - (removed.size() == 3));
        return note.getAttrProperty("mass", value, hidden) ? quill::utf8(value) : "none";
    };
    EXPECT_EQ(bareKeyWithout({0}), "three");
    EXPECT_EQ(bareKeyWithout({4}), "two");
    // Indices are given from high to low because each removal moves the later attributes down.
    EXPECT_EQ(bareKeyWithout({4, 0}), "two");
    EXPECT_EQ(bareKeyWithout({4, 2, 0}), "none");
    // Record 4 has been overwritten, so after removing 2 the last "mass" is the one at 0, with the
    // value "one". The answer has to come from the records as they are now.
    EXPECT_EQ(bareKeyWithout({2}, "GeneralAttribute[4]"), "one");
}

TEST_F(Annotation, BareKeysFollowGeneralAttributesThatComeAndGo) {
    auto& note = create<VorPMINote>();
    std::vector<std::pair<std::string, std::string>> model; // names and values
    // The fixed seed makes a failing step repeatable. Three out of five draws add an attribute, so
    // the list tends to grow, and six names ensure many duplicates.
    std::mt19937 random(1);
    for (int step = 0; step < 400; ++step) {
        if (random() % 5 < 3) {
            model.emplace_back(std::string(1, char('a' + random() % 6)), std::to_string(step));
            const auto& [name, value] = model.back();
            note.addGeneralAttribute(name.c_str(), value.c_str(), "", "", MeasureEnumNONE, DataTypeSTRING, 0,
                                     Visible);
        } else if (!model.empty()) {
            const std::size_t index = random() % model.size();
            ASSERT_TRUE(note.unsetGeneralAttribute(int(index)));
            model.erase(model.begin() + std::ptrdiff_t(index));
        }
        for (const char* name : {"a", "b", "c", "d", "e", "f"}) {
            // Searches from the back because the bare key holds the value of the latest attribute
            // with that name. If none is left, the key must be missing and the value empty.
            const auto known = std::find_if(model.rbegin(), model.rend(),
                                            [&](const auto& attribute) { return attribute.first == name; });
            VorString value;
            int hidden = 0;
            EXPECT_EQ(bool(note.getAttrProperty(name, value, hidden)), known != model.rend()) << step;
            ASSERT_EQ(quill::utf8(value), known == model.rend() ? "" : known->second) << step;
        }
    }
}

TEST_F(Annotation, ManyPropertiesAreReadByNumberWhileOthersComeAndGo) {
    auto& note = create<VorPMINote>();
    std::set<std::string> keys;
    for (int i = 0; i < 300; ++i) {
        keys.insert("key" + std::to_string(i));
        note.addAttrProperty(("key" + std::to_string(i)).c_str(), "value", 0);
    }
    // Collects the keys into a set, so the order of numbering does not matter, but a key returned
    // for two numbers makes the set too small.
    const auto readKeys = [&] {
        std::set<std::string> read;
        VorString key, value;
        int hidden = 0;
        for (int i = 0; i < note.numProperties(); ++i)
            if (note.getAttrProperty(i, key, value, hidden)) read.insert(quill::utf8(key));
        return read;
    };
    EXPECT_EQ(readKeys(), keys);
    // Reading between each change would expose a numbering kept from before the change: one key
    // more after setFont, the old 300 after unsetFont.
    for (int i = 0; i < 3; ++i) {
        note.setFont("font", Visible);
        EXPECT_EQ(readKeys().size(), keys.size() + 1);
        note.unsetFont();
        EXPECT_EQ(readKeys(), keys);
    }
}

TEST_F(Annotation, GeneralAttributesTakeAnyNameAndLeaveTheOthersAlone) {
    auto& note = create<VorPMINote>();
    // The names look like list items themselves. Removing attribute 0 must renumber the records
    // but leave the bare key "Hole[1]" as it is, and not turn it into "Hole[0]".
    for (const char* name : {"Hole[0]", "Hole[1]"})
        note.addGeneralAttribute(name, "%s;\n2", "mm", "", MeasureEnumLENGTH, DataTypeREAL, 1, Visible);
    note.addGeneralAttributeListValue(0, "gone", Visible);
    note.addGeneralAttributeListValue(1, "kept", Visible);
    ASSERT_TRUE(note.unsetGeneralAttribute(0));

    VorString name, value, unit, category;
    VorMeasureEnum measure;
    VorDataType type;
    int editable;
    ASSERT_TRUE(note.getGeneralAttribute(0, name, value, unit, category, measure, type, editable));
    EXPECT_EQ(name + value + unit, VorString("Hole[1]%s;\n2mm"));
    EXPECT_EQ(std::tuple(measure, type, editable), std::tuple(MeasureEnumLENGTH, DataTypeREAL, 1));
    // The wildcard stands for the encoded record of the attribute. Its list value has moved from
    // index 1 to 0 with it.
    EXPECT_THAT(keysOf(note),
                ElementsAre("GeneralAttribute[0].ListValue[0]=kept", testing::_, "Hole[1]=%s;\n2"));
    EXPECT_THAT(refusal([&] { return note.getGeneralAttributeListValue(0, -1, value); }),
                HasSubstr("Unable to get listValue."));
    EXPECT_THAT(refusal([&] { return note.unsetGeneralAttributeListValue(0, -1); }),
                HasSubstr("Invalid listIndex"));

    // A record that cannot be decoded does not give the name needed to find the bare key. The
    // removal is refused as a whole, and the list value stays.
    note.addAttrProperty("GeneralAttribute[0]", "damaged", 1);
    EXPECT_FALSE(note.unsetGeneralAttribute(0));
    EXPECT_THAT(keysOf(note), Contains("GeneralAttribute[0].ListValue[0]=kept"));
}

// Labels equal the ids of the links, so a link that strays to another datum shows at once, for
// example as "1>2". The frame is created by its member initializer before the constructor body
// fills it.
class Compartments : public AnnotationFixture {
  protected:
    // Two compartments with three primary datums each, linked to the ids 0, 1, 2 and 10, 11, 12.
    Compartments() {
        for (int tc : {0, 1}) {
            frame.addToleranceCompartment();
            for (int i : {0, 1, 2}) {
                frame.addToleranceCompartmentDatum(tc, PRIMARY);
                frame.setToleranceCompartmentDatumLabel(tc, PRIMARY, i, std::to_string(10 * tc + i).c_str(),
                                                        Visible);
                frame.setToleranceCompartmentDatumReference(tc, PRIMARY, i, 10 * tc + i, 34, "", -1);
            }
        }
    }
    /// "label>id" of each datum
    std::string datums(int tc, VorPMIFCFDatumGroup group = PRIMARY) {
        std::string text;
        // Starting from 0 yields an empty string if the compartment or the group has no datums.
        int count = 0, id, type;
        frame.numToleranceCompartmentDatum(tc, group, count);
        for (int i = 0; i < count; ++i) {
            VorString label, path;
            frame.getToleranceCompartmentDatumLabel(tc, group, i, label);
            // A datum without a link shows its label alone, and one without a label shows as ">8".
            const bool isLinked = frame.getToleranceCompartmentDatumReference(tc, group, i, id, type, path);
            text += quill::utf8(label) + (isLinked ? ">" + std::to_string(id) : "") + " ";
        }
        return text;
    }

    VorPMIFeatureControlFrame& frame = create<VorPMIFeatureControlFrame>();
};

TEST_F(Compartments, LinksStayWithTheirDatums) {
    // Removing one link must not move the others down: datum 2 keeps id 2 while datum 0 has none.
    frame.unsetToleranceCompartmentDatumReference(0, PRIMARY, 0);
    frame.setToleranceCompartmentDatumReference(0, PRIMARY, 1, 7, 34, "", -1);
    EXPECT_EQ(datums(0), "0 1>7 2>2 ");
    frame.unsetToleranceCompartmentDatum(0, PRIMARY, 1);
    EXPECT_EQ(datums(0), "0 2>2 ");
    // Datum 2 moves to index 0, so the new datum gets index 1. It starts without label and link,
    // and becomes ">8" with the next call.
    frame.unsetToleranceCompartmentDatum(0, PRIMARY, 0);
    frame.addToleranceCompartmentDatum(0, PRIMARY);
    frame.setToleranceCompartmentDatumReference(0, PRIMARY, 1, 8, 34, "", -1);
    EXPECT_EQ(datums(0), "2>2 >8 ");
    EXPECT_EQ(datums(1), "10>10 11>11 12>12 ");
    // The second compartment becomes number 0 with its links. The part then counts 3 associations,
    // so those of the removed compartment are gone from there as well.
    frame.unsetToleranceCompartment(0);
    EXPECT_EQ(datums(0), "10>10 11>11 12>12 ");
    EXPECT_EQ(part->numPMIAssociation(), 3);
    frame.unsetToleranceCompartment(0);
    EXPECT_THAT(keysOf(frame), IsEmpty());
}

TEST_F(Compartments, ARefusedLinkLeavesTheOldOne) {
    const char* const unwritablePath = // no tier may hold both kinds of identifier
        R"($$NGID<chain>="__CAD_ITEM_UID"\0a\0$$NGID<concat>="__PLM_INST_TH_UID"\0b\0\0)";
    // The old link may be given up only once the new one can be written; datum 1 has to read "1>1"
    // afterwards.
    EXPECT_FALSE(frame.setToleranceCompartmentDatumReference(0, PRIMARY, 1, 7, 34, unwritablePath, -1));
    EXPECT_EQ(datums(0), "0>0 1>1 2>2 ");
}

TEST_F(Compartments, AnyOtherGroupIsTheThird) {
    // 5 is not one of the named groups. It is treated as TERTIARY both when adding and when
    // linking, which is why reading that group finds the datum.
    const auto other = VorPMIFCFDatumGroup(5);
    frame.addToleranceCompartmentDatum(1, other);
    // Type 35 is refused and must leave the datum as it was; type 34 is then accepted for the same
    // one.
    EXPECT_FALSE(frame.setToleranceCompartmentDatumReference(1, other, 0, 4, 35, "", -1));
    frame.setToleranceCompartmentDatumReference(1, other, 0, 4, 34, "", -1);
    EXPECT_EQ(datums(1, TERTIARY), ">4 ");
}

TEST_F(Compartments, ADatumHasALabelOrATextLabel) {
    VorPMIText* text = nullptr;
    // Refused while the datum has its plain label from the constructor, and accepted once that
    // label is unset.
    EXPECT_FALSE(frame.addToleranceCompartmentDatumTextLabel(0, PRIMARY, 2, text));
    frame.unsetToleranceCompartmentDatumLabel(0, PRIMARY, 2);
    ASSERT_TRUE(frame.addToleranceCompartmentDatumTextLabel(0, PRIMARY, 2, text));
    // The datum with the text label moves from 2 to 1 and a new one takes index 2. The ban on a
    // plain label has to move along: index 1 refuses it, index 2 accepts it.
    frame.unsetToleranceCompartmentDatum(0, PRIMARY, 0);
    frame.addToleranceCompartmentDatum(0, PRIMARY);
    EXPECT_FALSE(frame.setToleranceCompartmentDatumLabel(0, PRIMARY, 1, "A", Visible));
    EXPECT_TRUE(frame.setToleranceCompartmentDatumLabel(0, PRIMARY, 2, "A", Visible));
}

TEST_F(Annotation, ADatumKeepsItsTargetsApartFromItsReferences) {
    auto& datum = create<VorPMIDatumFeatureSymbol>();
    // The type decides the list: 35 belongs among the targets and 49 among the references, and
    // each method refuses the other's type.
    EXPECT_THAT(refusal([&] { return datum.addReference(1, 35, "", -1); }), HasSubstr("AddDatumTarget"));
    EXPECT_FALSE(datum.addDatumTargetReference(1, 49, "", -1));
    datum.addReference(9, 49, "", -1);
    for (int id : {1, 2, 3}) datum.addDatumTargetReference(id, 35, "", -1);
    // Of the targets 1, 2 and 3 the last two move down, so index 1 gives id 3 and index 2 is past
    // the end. The reference with id 9 is in the other list and does not move.
    ASSERT_TRUE(datum.unsetDatumTargetReference(0));

    int id, type, reason;
    VorString path;
    EXPECT_TRUE(datum.getDatumTargetReference(1, id, type, path) && id == 3);
    EXPECT_FALSE(datum.getDatumTargetReference(2, id, type, path));
    ASSERT_TRUE(datum.getReference(0, id, type, path, reason));
    // The reason was passed as -1 and comes back as 18.
    EXPECT_EQ(std::tuple(id, type, reason), std::tuple(9, 49, 18));
}

TEST_F(Annotation, AWeldIncorporatesOneFinish) {
    auto& weld = create<VorPMILineWeld>();
    VorPMISurfaceFinish *finish = nullptr, *again = nullptr;
    EXPECT_FALSE(weld.getSurfaceFinish(again) || weld.unsetSurfaceFinish());
    ASSERT_TRUE(weld.addSurfaceFinish(finish));
    // A second finish is refused and the output stays null, so the caller does not receive the
    // first one by accident.
    EXPECT_FALSE(weld.addSurfaceFinish(again) || again);
    EXPECT_TRUE(weld.getSurfaceFinish(again) && again == finish);
    EXPECT_TRUE(weld.unsetSurfaceFinish() && !weld.getSurfaceFinish(again));
}

TEST_F(Annotation, EachKindTakesItsOwnTypeCodes) {
    // Joins code and name of the type and of its parent, for example "777Weld 256Note".
    const auto codes = [](const VorPMIGenericEntity& entity) {
        int code, parent;
        VorString name, parentName;
        entity.getPMIType(code, name);
        entity.getParentPMIType(parent, parentName);
        return std::to_string(code) + quill::utf8(name) + " " + std::to_string(parent) +
               quill::utf8(parentName);
    };
    auto& note = create<VorPMINote>();
    // A refused code or an empty name must leave the type set before, so 777 stays in force. The
    // note's own type, 256, then serves as the parent.
    EXPECT_TRUE(note.setPMIType(777, "Weld") && !note.setPMIType(259, "x") && !note.setPMIType(256, ""));
    EXPECT_EQ(codes(note), "777Weld 256Note");
    note.setPMIType(256, "Plain");
    EXPECT_EQ(codes(note), "256Plain 1PMI");
    EXPECT_FALSE(create<VorPMISpotWeld>().setPMIType(8, "x"));
    auto& symbol = create<VorPMIUserDefinedSymbol>();
    // Codes are kept in 16 unsigned bits: 70000 - 65536 = 4464, and -1 becomes 65535.
    symbol.setPMIType(70000, "Mine");
    symbol.setParentPMIType(-1, "Ours");
    EXPECT_EQ(codes(symbol), "4464Mine 65535Ours");
}

TEST_F(Annotation, LiesOnOneLayer) {
    auto& note = create<VorPMINote>();
    int layer = -1;
    EXPECT_FALSE(note.getLayer(layer) || note.setLayer(-1));
    // A note that already has a layer refuses another one; the first must be unset before the next
    // is set.
    EXPECT_TRUE(note.setLayer(4) && !note.setLayer(5));
    EXPECT_TRUE(note.getLayer(layer) && layer == 4);
    EXPECT_TRUE(note.unsetLayer() && !note.getLayer(layer));
    EXPECT_THAT(keysOf(note), IsEmpty());
    // With this option at 0 the layer is stored as a plain "layer" entry of the annotation itself.
    _VorDebug::setOption(_VorDebug::VorLAYER_MANAGER, 0);
    note.setLayer(6);
    EXPECT_THAT(keysOf(note), ElementsAre("layer=6"));
}

TEST_F(Annotation, ValidationValuesNeedAVersionAndSoundNumbers) {
    using A = VorPMIAnnotation;
    auto& note = create<VorPMINote>();
    // Has to come before setValidationVersion: without a version on the part the values are
    // refused.
    EXPECT_THAT(refusal([&] { return note.addValidationOrigin(A::AttachedOrigin, 1, 2, 3); }),
                HasSubstr("no validation version"));
    part->setValidationVersion(1, 0);
    // NaN is not less than 0, so the check has to be written in a way that refuses it as well.
    EXPECT_EQ(refusal([&] { return note.addValidationArea(A::AttachedArea, NAN, VorMETERS); }),
              "VorPMIAnnotation::addValidationArea( )\nArea should not be less than 0.\n");
    EXPECT_FALSE(note.addValidationLength(A::PolylineLength, 1, VorUNKNOWN) ||
                 note.addValidationLength(A::PolylineLength, 1, VorUnits(26)) ||
                 note.addValidationLength(A::VorValidationLengthType(5), 1, VorMETERS));

    // Two rounds show the difference: a second length of the same type replaces the first, while a
    // second origin is added behind it.
    for (double x : {1, 2}) {
        note.addValidationLength(A::AttachedLength, x, VorINCHES);
        note.addValidationOrigin(A::AttachedOrigin, x, 0, 0);
    }
    double length, x, y, z;
    VorUnits unit;
    int count;
    EXPECT_TRUE(note.getValidationLength(A::AttachedLength, length, unit) && length == 2 &&
                unit == VorINCHES);
    EXPECT_TRUE(note.numValidationOrigins(A::AttachedOrigin, count) && count == 2);
    EXPECT_TRUE(note.getValidationOrigin(A::AttachedOrigin, 1, x, y, z) && x == 2);
    EXPECT_FALSE(note.getValidationOrigin(A::AttachedOrigin, 2, x, y, z) ||
                 note.getValidationOrigin(A::AttachedOrigin, -1, x, y, z));
}

TEST_F(Annotation, ValidateNamesTheFirstThingThatIsMissing) {
    const std::pair<E::TypeID, const char*> cases[] = {
        {E::VorPMIDIMENSION, "VorPMIDimension is missing attribute type"},
        {E::VorPMIFASTENER, "VorPMIFastener is missing attribute position"},
        {E::VorPMILOCATOR, "VorPMILocator is missing attribute coordinate plane"},
        {E::VorPMIEMARKING, "VorPMIeMarking is missing attribute type"}};
    // Each entity is fresh, so the message names the first attribute that validate() looks for and
    // misses.
    for (const auto& [type, line] : cases) {
        const VorPMIEntity* entity = make(type);
        EXPECT_EQ(refusal([&] { return entity->validate(); }),
                  std::string("VorPMIEntity::validate( )\n") + line + "\n");
    }
    // A callout dimension passes without anything having been set.
    EXPECT_TRUE(make(E::VorPMICALLOUTDIMENSION)->validate());
    auto& weld = create<VorPMISpotWeld>();
    weld.setType(TypeRESISTANCE, Visible);
    // The type alone is not enough for a spot weld; it passes once the position is set too.
    EXPECT_FALSE(weld.validate());
    weld.setPosition(0, 0, 0, Visible);
    EXPECT_TRUE(weld.validate());

    auto& region = create<VorPMIRegion>();
    region.addArea();
    region.addArea();
    // Only area 0 gets a type, so the message has to name index 1. This shows that validate() goes
    // on past the first area.
    region.setAreaType(0, AreaCIRCULAR, Visible);
    EXPECT_THAT(refusal([&] { return region.validate(); }), HasSubstr("on area with index 1\n"));
}

} // namespace
