/*
 * Takes the rows that the sources have entered through one cycle per test. hostFor() makes an
 * entity in the shared part, Host finds the object to call and the table that keeps its values,
 * and makeItems() fills the lists on the way to the row's key. The tests then call the row's
 * write, read and unset, and compare the table's keys before and after. Valid calls use index 1,
 * which is why lists get two items. One test also writes the part to a file and reads the values
 * back from there.
 */
#include "Walk.h"

#include "../../roads/Road.h"

#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>

#include <algorithm>
#include <sstream>

using namespace quill;
using namespace quill::pmi;

namespace walk {

// Hexadecimal digits keep the whole value, so two doubles show alike only when they are equal.
std::string show(double number) { return (std::ostringstream() << std::hexfloat << number).str(); }
std::string show(const VorString& text) { return utf8(text); }
std::string show(const Numbers& point) { return show(point.x) + " " + show(point.y) + " " + show(point.z); }

// A static inside the function exists from its first use on, so rows can be entered from the
// static initialisers of several sources in whatever order these run.
std::vector<std::unique_ptr<Row>>& rows() {
    static std::vector<std::unique_ptr<Row>> all;
    return all;
}

std::map<VorEntity::TypeID, void (*)(VorEntity&)>& preparations() {
    static std::map<VorEntity::TypeID, void (*)(VorEntity&)> all;
    return all;
}

// Takes ownership of the row. The result is there so that a static constant can be initialised
// with the call.
bool enter(Row* row) { return rows().emplace_back(row) != nullptr; }

// Tries 3, 2 and 1 for a number that the row can store and that isn't its default, and falls back
// to 0 untested. With a default of 3, no list of known words and no refusal, it answers 2.
int Row::otherNumber() const {
    const auto isTaken = [&](int number) {
        const auto word = std::ranges::find(cells.words.known, number, &Word<int>::value);
        const bool isStored = cells.words.known.empty() || (word != cells.words.known.end() && word->text);
        return isStored && !(cells.standard && cells.standard.x == number) &&
               !(cells.refuses.test && cells.refuses.test(number));
    };
    int number = 3;
    while (number > 0 && !isTaken(number)) --number;
    return number;
}

} // namespace walk

namespace {

using walk::Row;
using walk::rows;
using walk::Shown;
using E = VorEntity;

/// An object of a row's class, and the entity in whose table its keys lie.
struct Host {
    static E::TypeID entityTypeFor(E::TypeID type) {
        if (isMember(type)) return E::VorPMITABLE;
        static const std::map<E::TypeID, E::TypeID> standIns = {
            {E::VorPMIANNOTATION, E::VorPMINOTE},
            {E::VorPMIREFERENCEGEOMETRY, E::VorPMIREFERENCEPOINT},
            {E::VorPMICROSSHATCHPATTERN, E::VorPMICROSSHATCH}};
        return standIns.contains(type) ? standIns.at(type) : type;
    }
    // Asks by making a member and deleting it; a table member counts as one whatever the factory
    // answers.
    static bool isMember(E::TypeID type) {
        VorPMIMember* member = createPMIMember(type);
        const bool is = member || type == E::VorPMITABLEMEMBER;
        delete member;
        return is;
    }

    /// Makes what the entity doesn't have yet.
    Host(VorPMIEntity& holder, E::TypeID type) : entity(&holder), object(&holder) {
        _VorPMIGenericImpl* data = genericImpl(&holder);
        table = data;
        // Without generic data the holder must be a model view, as the cast relies on it.
        if (!data) table = static_cast<VorPMIModelView&>(holder).getImpl();
        if (isMember(type)) {
            if (type == E::VorPMITABLEMEMBER) type = E::VorPMITABLECELL;
            table->setKeyValue("columnCount", 2, Visible);
            table->setProperty("Member", {}, Hidden);
            object = data->getChildMember(type, "Member");
            prefix = "Member.";
        } else if (VorPMICrosshatchPattern* pattern = nullptr; type == E::VorPMICROSSHATCHPATTERN) {
            // An entity read from a file can have its pattern already; adding another would leave
            // the stored one untested.
            object = data->getCrosshatchPattern(pattern) ? pattern : data->addCrosshatchPattern();
        }
    }

    /// Gives the lists two items each, and answers the path of the second.
    std::string makeItems(const ItemList* list) const {
        // Outer lists come first. For b inside a this makes a[0], a[1], a[1].b[0] and a[1].b[1],
        // and answers "a[1].b[1]."; a list with fixed choices gets no items, and its second choice
        // goes into the path.
        if (!list) return prefix;
        const std::string path = makeItems(list->in);
        if (!list->choices.empty()) return path + list->choices[1] + ".";
        for (const char* item : {"[0]", "[1]"})
            table->setProperty(JtString(path + list->key + item), {}, Hidden);
        return path + list->key + "[1].";
    }

    // Each key with its hidden flag, so that comparing two of these maps finds stray keys, lost
    // keys and changed visibility.
    std::map<std::string, bool> keys() const {
        std::map<std::string, bool> hidden;
        for (const auto& [key, value] : table->entries()) hidden[key->text().utf8()] = value->hidden();
        return hidden;
    }

    VorPMIEntity* entity;
    VorEntity* object;
    _VorPMIPropTableUser* table;
    std::string prefix;
};

class Rows : public RoadTest {
  protected:
    VorPMIEntity* make(E::TypeID type) { return VorEntityFactory::createPMI(type, part); }
    static E::TypeID holderOf(E::TypeID type) {
        if (type == E::VorPMIPARAMETERDIMENSION) return E::VorPMICALLOUTDIMENSION;
        return type == E::VorPMIPARAMETERFITDESIGNATION ? E::VorPMICALLOUTFITDESIGNATION : type;
    }
    Host hostFor(E::TypeID type) {
        VorPMIEntity* entity = make(Host::entityTypeFor(holderOf(type)));
        // The parameter kinds exist as sub entities of a callout, so the callout is made first.
        if (holderOf(type) != type) genericImpl(entity)->addSubEntity(entity);
        const Host host(*entity, type);
        if (walk::preparations().contains(type)) walk::preparations()[type](*host.object);
        return host;
    }
    static std::string nameOf(const Row& row) { return std::string(row.cells.owner) + "::" + row.cells.stem; }

    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
    Messages errors{VorInfo::VorERROR}, warnings{VorInfo::VorWARN};
};

TEST_F(Rows, EachKeepsItsValueUnderItsKeyAndNowhereElse) {
    for (const auto& row : rows()) {
        SCOPED_TRACE(nameOf(*row));
        const Host host = hostFor(row->home.type);
        const std::string key = host.makeItems(row->cells.in) + row->cells.key;
        const auto before = host.keys();
        if (before.contains(key)) continue; // a preparation has set it
        EXPECT_EQ(row->read(*host.object, 1), row->shownDefault());

        const Shown written = row->write(*host.object, 1, Hidden);
        ASSERT_TRUE(written);
        EXPECT_EQ(row->read(*host.object, 1), written);
        auto expected = before;
        // Keys of rows that take no visibility are expected with the flag they have. If such a key
        // is missing, [] yields false, and the comparison still fails on the key.
        for (const std::string& suffix : row->suffixes())
            expected[key + suffix] = row->takesVisibility() || host.keys()[key + suffix];
        EXPECT_EQ(host.keys(), expected);

        EXPECT_TRUE(row->unset(*host.object, 1));
        EXPECT_EQ(row->read(*host.object, 1), row->shownDefault());
        EXPECT_EQ(host.keys(), before);

        if (!row->cells.standard) continue;
        row->write(*host.object, 1, Visible);
        // Setting the default has to remove the key, not store the default under it.
        EXPECT_TRUE(row->writeDefault(*host.object, 1));
        EXPECT_EQ(host.keys(), before);
    }
}

TEST_F(Rows, EachComesBackFromAFile) {
    struct Written {
        int id;
        E::TypeID type;
        Shown value;
    };
    std::vector<Written> all;
    for (const auto& row : rows()) {
        const Host host = hostFor(row->home.type);
        host.makeItems(row->cells.in);
        row->write(*host.object, 1, Visible);
        // One entry per row, in the order of rows(): the loop below pairs them by index.
        all.push_back({host.entity->getId(), host.entity->typeID(), row->read(*host.object, 1)});
    }
    ASSERT_TRUE(write(part));
    const VorEntityPtr<VorHierarchy> again = read("out/part.jt");
    ASSERT_TRUE(again);
    for (std::size_t i = 0; i < all.size(); ++i) {
        const Row& row = *rows()[i];
        SCOPED_TRACE(nameOf(row));
        VorPMIEntity* entity = nullptr;
        static_cast<VorPart&>(*again).findPMI(all[i].id, holderOf(all[i].type), entity);
        // findPMI was asked for the callout; the value lies in its first sub entity.
        if (entity && holderOf(all[i].type) != all[i].type) genericImpl(entity)->getSubEntity(0, entity);
        ASSERT_TRUE(entity);
        EXPECT_EQ(row.read(*Host(*entity, row.home.type).object, 1), all[i].value);
    }
}

TEST_F(Rows, NoTwoOfAClassOrOfItsBasesShareAKey) {
    for (const auto& row : rows()) {
        const Host host = hostFor(row->home.type);
        const std::string key = host.makeItems(row->cells.in) + row->cells.key + row->suffixes()[0];
        for (const auto& other : rows()) {
            if (other == row || std::string_view(other->cells.key) != row->cells.key) continue;
            if (other->home.type != row->home.type && !host.object->isOfSubType(other->home.type)) continue;
            // The whole path counts: the same key in two lists, or used as "a" and as "a[0]", is
            // no clash.
            EXPECT_NE(host.makeItems(other->cells.in) + other->cells.key + other->suffixes()[0], key)
                << nameOf(*row) << " and " << nameOf(*other);
        }
    }
}

TEST_F(Rows, IndicesOutsideTheirListsChangeNothing) {
    for (const auto& row : rows()) {
        if (!row->cells.in) continue;
        SCOPED_TRACE(nameOf(*row));
        const Host host = hostFor(row->home.type);
        host.makeItems(row->cells.in);
        const auto before = host.keys();
        // Just below, just past and far past a list of two items.
        for (const int index : {-1, 2, 2'000'000'000}) {
            const Messages said(VorInfo::VorERROR);
            EXPECT_FALSE(row->write(*host.object, index, Visible) || row->read(*host.object, index) ||
                         row->unset(*host.object, index));
            EXPECT_NE(said.text().find("out of"), std::string::npos);
        }
        EXPECT_EQ(host.keys(), before);
    }
}

TEST_F(Rows, ObjectsWithoutDataFail) {
    for (const auto& row : rows()) {
        SCOPED_TRACE(nameOf(*row));
        VorEntity* empty = row->home.withoutData(*hostFor(row->home.type).object);
        if (!empty) continue;
        EXPECT_FALSE(row->write(*empty, 0, Visible));
        EXPECT_EQ(row->unset(*empty, 0), row->cells.noData.unset.answer);
        // With no data the row's own table says whether get still succeeds; if so, it has to give
        // the default.
        EXPECT_EQ(row->read(*empty, 0), row->cells.noData.get.answer ? row->shownDefault() : std::nullopt);
        destroy(empty);
    }
    EXPECT_EQ((errors.text() + warnings.text()).find('{'), std::string::npos);
}

} // namespace
