#include <quill/core/VorSanitizeString.h>

#include <Library.h>

namespace {

VorString cleansed(const char* name) {
    VorString text = name;
    VorSanitizeString::GetSanitizedFileName(text);
    return text;
}

// The host's set stays for the life of the process, so all of it is one story, and ends with our own.
TEST(Cleansing, HostsCharactersGoBeforeOurOwn) {
    VorEntityFactory::init();
    EXPECT_EQ(cleansed("part 1/rev A.jt"), VorString("part_1_rev_A_jt"));
    EXPECT_EQ(cleansed("Az_09\u00b1\u00e4"), VorString("Az_09_\u00e4"));
    VorString ours, set;
    EXPECT_TRUE(VorSanitizeString::GetCharactersToBeSanitized(ours));
    EXPECT_EQ(ours.length(), 65);

    VorSanitizeString::SetCharactersToBeSanitized("ab_");
    EXPECT_EQ(cleansed("abc.ab"), VorString("__c.__"));
    VorEntityFactory::fini();
    VorEntityFactory::init();
    EXPECT_EQ(cleansed("abc.ab"), VorString("__c.__"));

    VorSanitizeString::SetCharactersToBeSanitized(VorString());
    EXPECT_FALSE(VorSanitizeString::GetCharactersToBeSanitized(set));
    EXPECT_EQ(cleansed("a b"), VorString("a b"));
    VorSanitizeString::SetCharactersToBeSanitized(ours);
    VorEntityFactory::fini();
}

} // namespace
