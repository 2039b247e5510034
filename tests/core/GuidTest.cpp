#include <quill/core/VorGuidManager.h>
#include <quill/core/VorXTMonikerGuid.h>
#include <quill/core/entities/_VorGuidManagerImpl.h>

#include <Library.h>

namespace {

const char* const text = "{01234567-89ab-cdef-0123-456789abcdef}";

class Guids : public LibraryTest {
  protected:
    VorGuid* create(VorEntity::TypeID type, const char* guid) { return manager.createGuid(type, guid); }
    VorGuidManager& manager = *VorEntityFactory::getGuidManager();
};

TEST_F(Guids, EachTextIsRegisteredOnce) {
    VorGuid* moniker = create(VorEntity::VorXTMONIKERGUID, text);
    ASSERT_TRUE(moniker);
    const std::string longer = std::string(text) + "-and-more";
    EXPECT_EQ(create(VorEntity::VorXTMONIKERGUID, text), moniker);
    EXPECT_EQ(create(VorEntity::VorXTMONIKERGUID, longer.c_str()), moniker);
    EXPECT_EQ(create(VorEntity::VorXTMONIKERGUID, longer.c_str()), moniker);
    EXPECT_EQ(manager.numGuids(VorEntity::VorXTMONIKERGUID), 1);

    VorGuid* found = moniker;
    EXPECT_FALSE(manager.findGuid(longer.c_str(), found));
    EXPECT_EQ(found, nullptr);
    EXPECT_TRUE(manager.findGuid(text, found));
    EXPECT_EQ(found, moniker);

    VorGuid* plain = create(VorEntity::VorGUID, "abc");
    EXPECT_EQ(create(VorEntity::VorXTMONIKERGUID, "abc"), plain);
}

TEST_F(Guids, MonikersTakeOnlyTheCanonicalForm) {
    Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(create(VorEntity::VorXTMONIKERGUID, "01234567-89ab-cdef-0123-456789abcdef"));
    EXPECT_FALSE(create(VorEntity::VorPART, text));
    EXPECT_EQ(errors.text(), "");
    EXPECT_FALSE(create(VorEntity::VorXTMONIKERGUID, "{01234567-89AB-cdef-0123-456789abcdef}"));
    EXPECT_NE(errors.text().find("Input GUID string is not valid."), std::string::npos);
    EXPECT_EQ(manager.numGuids(VorEntity::VorGUID), 0);
}

TEST_F(Guids, AreCountedByKind) {
    create(VorEntity::VorGUID, "first");
    VorGuid* moniker = create(VorEntity::VorXTMONIKERGUID, text);
    create(VorEntity::VorGUID, "last");
    EXPECT_EQ(manager.numGuids(VorEntity::VorGUID), 3);
    EXPECT_EQ(manager.guid(1, VorEntity::VorGUID), moniker);
    EXPECT_EQ(manager.guid(0, VorEntity::VorXTMONIKERGUID), moniker);
    EXPECT_EQ(manager.guid(1, VorEntity::VorXTMONIKERGUID), nullptr);
    EXPECT_EQ(manager.guid(-1, VorEntity::VorGUID), nullptr);
}

TEST_F(Guids, ListingsStayReadableWhateverTheApplicationIsCalled) {
    std::ostringstream out;
    int status = 7;
    create(VorEntity::VorGUID, "plain");
    EXPECT_TRUE(manager.impl()->printXML(out, &status, 0));
    EXPECT_EQ(out.str(), "");
    static_cast<VorXTMonikerGuid*>(create(VorEntity::VorXTMONIKERGUID, text))->setAppName("A \"<&>\"");
    EXPECT_TRUE(manager.impl()->printXML(out, &status, 0));
    EXPECT_EQ(out.str(), std::string("<GuidTable>\n<XTMonikerGuid id=\"guid1\" guid=\"") + text +
                             "\" application=\"A &quot;&lt;&amp;>&quot;\"/>\n</GuidTable>\n");
    out.setstate(std::ios::failbit);
    EXPECT_FALSE(manager.impl()->printXML(out, &status, 0));
    EXPECT_EQ(status, 1001);
}

} // namespace
