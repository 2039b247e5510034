/*
 * Checks the texts an exporter collects for the info segment of a file, the property lists it
 * keeps for nodes, and the faults reported for PMI strings that can't be stored unchanged. Info
 * properties go into the exporter first, then quill::writeInfoSegment puts them into a partition,
 * where textOf looks them up by key. The JT version set in JtLib and the list in
 * quill::pmiStringConversionErrors are global, so they have to be set before the calls that depend
 * on them.
 */
#include "Library.h"

#include <quill/attributes/VorProperty.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorFault.h>
#include <quill/core/VorVersion.h>
#include <quill/core/environment/ExportState.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/storage/JtPartition.h>

namespace {

class InfoSegmentTest : public LibraryTest {
  protected:
    VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();

    // Holds the property until the call returns, so that a test can pass a newly created one
    // inline. The result is 1 when the property is taken and 0 when it is refused.
    int add(VorProperty* property) {
        const VorEntityPtr<VorProperty> alive = property;
        return exporter->addInfoSegmentProp(property);
    }
};

// Looks the value up with a temporary atom that carries just the key. "(none)" stands for a
// missing key as well as for a value that isn't a string atom.
std::string textOf(const JtPartition& partition, const char* key) {
    const JtStringPropAtom atom{JtString(key)};
    const auto* value = Jt::as<const JtStringPropAtom>(partition.infoSegment().find(&atom));
    return value ? value->value().utf8() : "(none)";
}

TEST_F(InfoSegmentTest, TakesEachKeyOnceAndNoneOfItsOwn) {
    EXPECT_EQ(add(VorEntityFactory::createProperty("MyKey", VorString("abc"))), 1);
    EXPECT_EQ(add(VorEntityFactory::createProperty("Number", 42)), 1);
    EXPECT_EQ(add(VorEntityFactory::createProperty("Share", 0.5f)), 1);
    EXPECT_EQ(add(VorEntityFactory::createProperty("Day", 2024, 1, 29, 8, 5, 0)), 1);
    EXPECT_EQ(exporter->addInfoSegmentPropTranslator("Press", "2.1"), 1);
    {
        // The exact text is compared after the first refusal, before the later ones can add to it.
        const Messages warnings;
        EXPECT_EQ(add(VorEntityFactory::createProperty("MyKey", VorString("other"))), 0);
        EXPECT_EQ(warnings.text(), "WARNING: VorCADExporter::addInfoSegmentProp( ).\n"
                                   "Unable to add info segment property because key already exists.\n");
        EXPECT_EQ(add(VorEntityFactory::createProperty("JT_PROP_TARN_BUILD", VorString("mine"))), 0);
        EXPECT_EQ(exporter->addInfoSegmentPropTranslator("Press", "2.2"), 0);
        EXPECT_EQ(exporter->addInfoSegmentProp(nullptr), 0);
    }
    // what a file gets
    const quill::InfoTexts& texts = static_cast<_VorCADExporter&>(*exporter).infoTexts();
    const auto partition = Jt::make<JtPartition>();
    JtLib::setVersion(9, 5);
    quill::writeInfoSegment(*partition, texts);
    // Months are passed counting from 0 and written counting from 1, so 2024, 1, 29 becomes
    // "2024-02-29". "abc" and "2.1" show that a refused duplicate leaves the first value in place,
    // and one translator call fills both the name and the version key.
    const std::pair<const char*, std::string> rows[] = {{"MyKey", "abc"},
                                                        {"Number", "42"},
                                                        {"Share", "0.5"},
                                                        {"Day", "2024-02-29 08:05:00"},
                                                        {"JT_PROP_TRANSLATOR_NAME", "Press"},
                                                        {"JT_PROP_TRANSLATOR_VERSION", "2.1"},
                                                        {"JT_PROP_QUILL_VERSION", VorVersion::version()},
                                                        {"JT_PROP_ISO_VERSION", "14306:2012"},
                                                        {"JT_PROP_MARBEL_VERSION", "(none)"}};
    for (const auto& [key, text] : rows) EXPECT_EQ(textOf(*partition, key), text) << key;

    const auto newer = Jt::make<JtPartition>();
    // writeInfoSegment gets no version argument, so this has to come first. The same texts then
    // give an ISO entry for 9.5 and none for 10.5.
    JtLib::setVersion(10, 5);
    quill::writeInfoSegment(*newer, texts);
    EXPECT_EQ(textOf(*newer, "JT_PROP_ISO_VERSION"), "(none)");
}

TEST_F(InfoSegmentTest, KeepsListsOfPropertiesForAllNodes) {
    auto& impl = static_cast<_VorCADExporter&>(*exporter);
    const VorEntityPtr<VorProperty> property = VorEntityFactory::createProperty("Plant", VorString("North"));
    _VorEntityList list, kept;
    list.append(property.get());
    EXPECT_EQ(impl.cpPrtConfigPropList(list), 1);
    impl.getPrtConfigPropList(kept);
    ASSERT_EQ(kept.length(), 1);
    EXPECT_EQ(kept[0], property.get());
    // An empty list replaces the kept one instead of adding nothing to it: the call returns 0, and
    // reading into the already filled "kept" leaves it empty.
    list.clear();
    EXPECT_EQ(impl.cpPrtConfigPropList(list), 0);
    impl.getPrtConfigPropList(kept);
    EXPECT_EQ(kept.length(), 0);
}

TEST_F(InfoSegmentTest, ReportsPMITextsThatAFileCanOnlyHoldReduced) {
    const Messages warnings;
    // No list is set yet, so this call adds no fault; that is why the list holds one entry after
    // two calls.
    quill::registerPMIStringFault(JtString("5\u00B0"), "5?");
    const VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList(0);
    quill::pmiStringConversionErrors = faults;
    quill::registerPMIStringFault(JtString("5\u00B0"), "5?");
    // Reset before the first ASSERT, so that a failing check can't leave the global pointing to
    // this test's list.
    quill::pmiStringConversionErrors = nullptr;
    ASSERT_EQ(faults->length(), 1);
    EXPECT_EQ(static_cast<VorFault*>((*faults)[0])->getContextString(),
              VorString("original:\"5\u00B0\"   persisted:\"5?\""));
    EXPECT_NE(warnings.text().find("Unable to persist PMI string"), std::string::npos);
}

} // namespace
