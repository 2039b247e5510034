/*
 * Tests a configuration as a tree of groups and items: how they are added, found, renamed, refused
 * and removed, and how the tree goes to a file and back. Some tests put groups of their own into a
 * format of the fixture's config and look at the outcome with saved(), load() and value(). Others
 * build a tree with newGroup and hold its parts in VorEntityPtr, so that a part can still be
 * compared after it was taken out. Searches go by token, depth first, and must follow a change of
 * the tree or of a token at once.
 */
#include "Configuring.h"

#include <quill/config/VorConfigGroup.h>
#include <quill/config/VorConfigLODPtrData.h>

#include <algorithm>
#include <climits>

using P = VorTessParams;

namespace {

// The begin token ends in " {\n", so a search must ask for "Plant {\n" and not for "Plant". The
// caller gets a bare pointer and either adds the group to a parent or holds it in a VorEntityPtr.
VorConfigGroup* newGroup(const char* name) {
    return VorEntityFactory::createConfigGroup((std::string(name) + " {\n").c_str(), "}\n", 0);
}

// What a host adds is read and written like the library's own settings.
TEST_F(ConfigTest, holdsSettingsOfTheHost) {
    VorConfigGroup* plant = newGroup("Plant");
    plant->addItem(VorEntityFactory::createIntConfigItem("line", 1, 1));
    plant->addItem(VorEntityFactory::createStringConfigItem("city", "Ulm", 0));
    EXPECT_EQ(config->formatGroup(1)->addGroup(plant), 1);
    // Created with 0 as its last argument, the group stays out of a saved file until a load has
    // read it.
    EXPECT_EQ(saved().find("Plant"), std::string::npos);
    config->load(file(start() + "Plant {\n\tcity = \"Bonn\"\n}\n"));
    // The file named only the city, so line keeps its 1 and is written along with it.
    EXPECT_NE(saved().find("Plant {\n\tline = 1\n\tcity = \"Bonn\"\n}\n"), std::string::npos);

    // Under a new name it is found in files too.
    plant->item(0)->setToken("row");
    plant->setBeginToken("Factory {\n");
    config->load(file(start() + "Factory {\n\trow = 4\n}\n"));
    EXPECT_EQ(value("row"), "4");
}

// Neither "Mail {" nor "}" ends in a line break, yet what is saved must read back as two separate
// groups.
TEST_F(ConfigTest, savesGroupsWhoseTokensHaveNoLineEnd) {
    const auto addGroups = [this](int port) {
        for (const char* token : {"Mail {", "Upload {"}) {
            VorConfigGroup* group = VorEntityFactory::createConfigGroup(token, "}", 1);
            group->addItem(
                VorEntityFactory::createIntConfigItem(token[0] == 'M' ? "mail" : "upload", port, 1));
            config->formatGroup(1)->addGroup(group);
        }
    };
    addGroups(8080);
    // Called for the file it writes; the text it returns is not needed here.
    saved();
    config = VorEntityFactory::createConfig();
    // The new configuration starts with 0, so an 8080 found below can only come from the file.
    addGroups(0);
    config->load((folder / "saved").c_str());
    for (const char* token : {"mail", "upload"}) EXPECT_EQ(value(token), "8080");
}

// The library's items leave out some parameters of a level.
TEST_F(ConfigTest, letsAHostReadMoreOfALevel) {
    VorConfigGroup* group = nullptr;
    VorConfigData* begin = nullptr;
    // An empty end token matches whatever end the group has.
    config->formatGroup(1)->findGroup(group, "LOD", "");
    group->getBeginData(begin);
    // The cast relies on the LOD group keeping its levels in its begin data. The items added below
    // point at the same levels, so a value read for one of them lands in the level that the
    // group's begin line has chosen.
    auto* levels = static_cast<VorConfigLODData*>(begin);
    // createConfigItem makes an item without a value, so setData has to supply one before the item
    // can read anything.
    const auto add = [group](const char* token, VorConfigData* value) {
        VorConfigItem* item = VorEntityFactory::createConfigItem(token, 0);
        item->setData(value);
        group->addItem(item);
    };
    add("Trim", new VorConfigLODBoolPtrData(levels, P::VorTESSELLATION_TRIM_SUPPRESS));
    add("Relative", new VorConfigLODIntPtrData(levels, P::VorTESSELLATION_RELATIVE_CHORDAL));
    add("Aspect", new VorConfigLODFloatPtrData(levels, P::VorTESSELLATION_MAX_ASPECT));
    const Messages warnings;
    config->load(
        file(start() + "LOD \"2\" {\n Trim = true\n Relative = 0\n Aspect = 1e-05.0\n Simplify = 7\n}\n"));

    // Files count levels from 1 and the list from 0: LOD "2" is entry 1, which is also the number
    // in the warning below.
    const auto& level = static_cast<P&>(*(*levels->levels())[1]);
    // Each variable starts with a value other than the expected one, so a getParameter that leaves
    // it untouched makes the test fail.
    int trim = 0, relative = 1;
    double aspect = 0, simplify = 1;
    level.getParameter(P::VorTESSELLATION_TRIM_SUPPRESS, trim);
    level.getParameter(P::VorTESSELLATION_RELATIVE_CHORDAL, relative);
    level.getParameter(P::VorTESSELLATION_MAX_ASPECT, aspect);
    level.getParameter(P::VorSIMPLIFIER_FRACTION, simplify);
    EXPECT_EQ(trim, 1);
    EXPECT_EQ(relative, 0);
    // The file has 1e-05.0, and the ".0" after the exponent must not spoil the number.
    EXPECT_EQ(aspect, 0.00001);
    EXPECT_EQ(simplify, 0); // refused
    EXPECT_NE(warnings.text().find("VorSIMPLIFIER_FRACTION for LOD: 1"), std::string::npos);
}

TEST_F(ConfigTest, sharesGroupsBetweenItsFormats) {
    VorConfigGroup *first = nullptr, *second = nullptr;
    VorConfigItem* item = nullptr;
    EXPECT_EQ(config->formatGroup(0)->findGroup(first, "OrmTranslator {\n", ""), 1);
    EXPECT_EQ(config->formatGroup(1)->findGroup(second, "OrmTranslator {\n", "}\n"), 1);
    EXPECT_EQ(first, second);
    // Begin and end token both count: "}\n" or an empty end finds the group, a different end does
    // not.
    EXPECT_EQ(config->formatGroup(1)->findGroup(second, "OrmTranslator {\n", "other"), 0);
    EXPECT_EQ(config->formatGroup(0)->findItem(item, "detectBrep"), 0);
    // There are two formats, 0 and 1; a number beyond them gives null.
    EXPECT_EQ(config->formatGroup(2), nullptr);
}

// What stands below a group comes before the next one.
TEST_F(ConfigTest, findsTheFirstGroupOfAName) {
    // In the end top holds branch, beside and last, in this order, and branch holds below. Two
    // groups are called bolt, so the answer depends on where they stand.
    const VorEntityPtr<VorConfigGroup> top = newGroup("top"), branch = newGroup("branch"),
                                       below = newGroup("bolt"), beside = newGroup("bolt"),
                                       last = newGroup("nut");
    const auto find = [&](const std::string& name) {
        VorConfigGroup* found = nullptr;
        top->findGroup(found, (name + " {\n").c_str(), "");
        return found;
    };
    for (VorConfigGroup* group : {branch.get(), beside.get(), last.get()}) top->addGroup(group);
    EXPECT_EQ(find("bolt"), beside);
    branch->addGroup(below);
    // below was added last but stands under branch, which comes before beside, so it wins.
    EXPECT_EQ(find("bolt"), below);
    below->setBeginToken("nut {\n");
    EXPECT_EQ(find("bolt"), beside);
    // With its new token below also comes before last, the group that was nut from the start.
    EXPECT_EQ(find("nut"), below);
    branch->deleteGroup(0);
    EXPECT_EQ(find("nut"), last);
    top->deleteGroup(last);
    EXPECT_EQ(find("nut"), nullptr);
    EXPECT_EQ(find("bolt"), beside);
}

// Its own come before those below, and what stands below a group before the next one.
TEST_F(ConfigTest, findsTheFirstItemOfAName) {
    const VorEntityPtr<VorConfigGroup> top = newGroup("top"), first = newGroup("first"),
                                       below = newGroup("below"), last = newGroup("last");
    // The return type is spelled out so that the bare pointer of the factory is held from the
    // moment it is returned.
    const auto newItem = [](const std::string& token) -> VorEntityPtr<VorConfigItem> {
        return VorEntityFactory::createBoolConfigItem(token.c_str(), 0, 1);
    };
    // Three items share one token: own goes into top itself, deep two levels down under first, and
    // late into last.
    const VorEntityPtr<VorConfigItem> own = newItem("bolt"), deep = newItem("bolt"), late = newItem("bolt");
    const auto find = [&](const char* token) {
        VorConfigItem* found = nullptr;
        top->findItem(found, token);
        return found;
    };
    for (VorConfigGroup* group : {first.get(), last.get()}) top->addGroup(group);
    first->addGroup(below);
    last->addItem(late);
    EXPECT_EQ(find("bolt"), late);
    // The same item may stand in a group twice. Taking out place 0 further down therefore leaves
    // one, and deep is still found.
    below->addItem(deep);
    below->addItem(deep);
    EXPECT_EQ(find("bolt"), deep);
    top->addItem(own);
    EXPECT_EQ(find("bolt"), own);
    own->setToken("nut");
    EXPECT_EQ(find("nut"), own);
    EXPECT_EQ(find("bolt"), deep);
    // Items outside the tree must not change the answer, neither while they exist nor when they
    // go.
    std::vector<VorEntityPtr<VorConfigItem>> elsewhere; // where many go by the name, too
    for (int i = 0; i < 20; ++i) elsewhere.push_back(newItem("bolt"));
    EXPECT_EQ(find("bolt"), deep);
    elsewhere.clear();
    below->deleteItem(0);
    EXPECT_EQ(find("bolt"), deep);
    // This takes below out together with the second deep, which leaves late as the first bolt.
    first->deleteGroup(0);
    EXPECT_EQ(find("bolt"), late);
    last->deleteItem(late);
    EXPECT_EQ(find("bolt"), nullptr);
}

// A group may not become its own descendant, directly or through a child. In a loop, the search
// for a missing name would have no end.
TEST_F(ConfigTest, refusesAGroupInsideItself) {
    const VorEntityPtr<VorConfigGroup> outer = newGroup("outer"), inner = newGroup("inner");
    VorConfigItem* item = nullptr;
    EXPECT_EQ(outer->addGroup(inner), 1);
    EXPECT_EQ(outer->addGroup(outer), 0);
    EXPECT_EQ(inner->addGroup(outer), 0);
    EXPECT_EQ(outer->addGroup(nullptr), 0);
    EXPECT_EQ(outer->findItem(item, "none"), 0);
    EXPECT_EQ(outer->addGroup(inner), 1); // twice the same is fine
}

TEST_F(ConfigTest, forgetsWhatWasTakenOut) {
    VorConfigGroup* group = newGroup("Plant");
    config->formatGroup(1)->addGroup(group);
    for (const char* token : {"one", "two", "three"})
        group->addItem(VorEntityFactory::createBoolConfigItem(token, 0, 1));
    // Place 1 is "two". Afterwards only places 0 and 1 are left, so place 2 is refused.
    EXPECT_EQ(group->deleteItem(1), 1);
    EXPECT_EQ(group->deleteItem(2), 0);
    EXPECT_EQ(group->deleteItem(nullptr), 0);
    const std::string text = start() + "Plant {\n one = true\n two = true\n three = true\n";
    config->load(file(text));
    // "two" has no item any more and gives an empty string, so the sum is "true" + "" + "true".
    EXPECT_EQ(value("one") + value("two") + value("three"), "truetrue");

    // The file has left the group open, and the parser remembers it.
    EXPECT_EQ(config->formatGroup(1)->deleteGroup(group), 1);
    // The text goes on where the last file stopped, inside Plant. It must not reach the group that
    // was just removed.
    EXPECT_EQ(config->load(file("one = false\n}\n")), 0); // read, but without a version line
    // These are the groups that format 1 has without Plant; the number must change if the library
    // gets another.
    EXPECT_EQ(config->formatGroup(1)->numGroups(), 5);
}

// The group holds the only reference to its end data. If the setter let go of the old value before
// taking the new one, setting the same value would destroy it; if it forgot to let go, the count
// would be 2.
TEST_F(ConfigTest, keepsAValueThatIsSetAgain) {
    VorConfigGroup* group = nullptr;
    VorConfigData *before = nullptr, *after = nullptr;
    config->formatGroup(0)->findGroup(group, "OrmTranslator {\n", "");
    group->getEndData(before);
    group->setEndData(before);
    group->getEndData(after);
    EXPECT_EQ(after->refCount(), 1);
}

TEST_F(ConfigTest, indentsOnlyAsDeepAsAReaderCanFollow) {
    const VorEntityPtr<VorConfigGroup> group = VorEntityFactory::createConfigGroup("{\n", "}\n", 1);
    const VorEntityPtr<VorConfigItem> item = VorEntityFactory::createIntConfigItem("item", 7, 1);
    group->addItem(item);
    // The second number counts the tabs of the whole text. A negative depth still leaves one tab,
    // and INT_MAX, to which no further level can be added without overflow, is held to 2000 in
    // all. Only the first pair names its type; the others take it from there.
    for (const auto& [depth, tabs] : {std::pair(-1, 1), {2, 5}, {INT_MAX, 2000}}) {
        std::ostringstream out;
        EXPECT_TRUE(group->_write(out, depth));
        EXPECT_EQ(std::ranges::count(out.str(), '\t'), tabs);
    }
}

// A file reaches a group or an item through its tokens, so the factory returns null when one of
// them is empty.
TEST_F(ConfigTest, needsNamesForGroupsAndItems) {
    EXPECT_EQ(VorEntityFactory::createConfigGroup("", "}", 1), nullptr);
    EXPECT_EQ(VorEntityFactory::createConfigGroup("{", "", 1), nullptr);
    EXPECT_EQ(VorEntityFactory::createConfigItem("", 1), nullptr);
    EXPECT_EQ(VorEntityFactory::createFPConfigItem("", 0.5, 1), nullptr);
}

} // namespace
