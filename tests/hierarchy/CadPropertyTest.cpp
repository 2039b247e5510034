/*
 * Checks the CAD properties of parts and assemblies from two sides: through the setters and
 * getters of the nodes, and directly on a store that is not tied to a node. A store is filled by
 * its setters, by readProperty with the atoms found on a node, or by assignProperty with texts,
 * and gives its content back as node properties, annotation texts or view texts. Two tests feed
 * the output of one store into a second and compare what that one writes, so the written form and
 * its reader can change only together.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/tarn/graph/KivPartNode.h>

namespace {

using Store = _VorCADPropertyStore;

// The store is built without the part; readProperty merely gets the part as its last argument.
// Values set on the part are therefore tested apart from those set on the store.
class CadProperties : public LibraryTest {
  protected:
    // Answers "none" for a missing property and "no text" for a value that is no string atom, so a
    // failed comparison shows which of the two happened. The value stays in a local because atom
    // is a raw pointer into it.
    static std::string text(const JtPropBase& node, const char* key) {
        const auto value = node.propValue(JtString(key));
        const auto* atom = Jt::as<JtStringPropAtom>(value.get());
        return atom ? atom->value().utf8() : value ? "no text" : "none";
    }
    // Wraps the text in a temporary atom, which lives until readProperty has returned, and passes
    // on whether the store accepted it.
    bool read(const char* key, const char* value) {
        return store->readProperty(key, Jt::make<JtStringPropAtom>(value).get(), *part);
    }

    VorEntityPtr<VorPart> part = makePart("part");
    std::unique_ptr<Store> store = std::make_unique<Store>();
};

TEST_F(CadProperties, StatedAndComputedValuesAreKeptApart) {
    double mass = 1, x = 1, y = 1, z = 1;
    // The outputs start at 1 so that a getter that leaves them alone can be told from one that
    // sets them to 0.
    EXPECT_FALSE(part->getMass(mass, VorUnitHierarchy::VorDETERMINATION_CAD));
    EXPECT_TRUE(part->setMass(5, VorUnitHierarchy::VorDETERMINATION_ASSERTED));
    EXPECT_FALSE(part->getMass(mass, VorUnitHierarchy::VorDETERMINATION_CAD));
    // A mass of 5 is known, but as an asserted one. Asking for the CAD one fails and still
    // overwrites the output with 0, so callers must go by the result and not by the number.
    EXPECT_EQ(mass, 0);
    EXPECT_TRUE(part->getMass(mass, VorUnitHierarchy::VorDETERMINATION_ASSERTED));
    EXPECT_EQ(mass, 5);
    EXPECT_TRUE(part->setCenterOfGravity(1, 2, 3, VorUnitHierarchy::VorDETERMINATION_CAD));
    EXPECT_TRUE(part->getCenterOfGravity(x, y, z, VorUnitHierarchy::VorDETERMINATION_CAD));
    EXPECT_EQ(z, 3);
    EXPECT_FALSE(part->setCADPartName(""));
}

TEST_F(CadProperties, TheInterfaceCanBeSwitchedOff) {
    // One node has a CAD value before the switch goes off and the other has none, so the refusal
    // is checked for both states.
    auto other = makePart("other");
    part->setDensity(1, VorUnitHierarchy::VorDETERMINATION_CAD);
    _VorDebug::setOption(_VorDebug::VorCAD_PROPERTIES, 0);
    Messages errors(VorInfo::VorERROR);
    VorUnitHierarchy::VorMassUnits units{};
    EXPECT_FALSE(part->setDensity(2, VorUnitHierarchy::VorDETERMINATION_CAD));
    EXPECT_FALSE(other->setDensity(2, VorUnitHierarchy::VorDETERMINATION_CAD));
    EXPECT_NE(errors.text().find("semantic CAD API"), std::string::npos);
    EXPECT_FALSE(other->getMassUnits(units));
    // Validation data does not hang on the option: the version is accepted while the mass units of
    // the same node are refused.
    EXPECT_TRUE(other->setValidationVersion(1, 0));
    _VorDebug::setOption(_VorDebug::VorCAD_PROPERTIES, 1);
    EXPECT_TRUE(makePart("new")->getMassUnits(units));
}

TEST_F(CadProperties, CountsNeedAVersion) {
    auto assembly = makeAssembly("a");
    Messages errors(VorInfo::VorERROR);
    int count = 1, major = 0, minor = 0;
    // The same call succeeds further down, once the assembly has a validation version. A reader
    // cannot judge counts without knowing which version they follow, so the version has to come
    // first.
    EXPECT_FALSE(assembly->addValidationCount(VorAssembly::ChildInstance, 4));
    EXPECT_FALSE(assembly->addValidationCount(VorUnitHierarchy::Dimension, -1));
    VorUnitHierarchy::VorMassUnits units{};
    EXPECT_TRUE(assembly->getMassUnits(units)); // as for every node that was never given anything
    // The major number must be above 0 and the minor one must not be negative. Neither refused
    // call leaves a version behind, as the getter then shows.
    EXPECT_FALSE(assembly->setValidationVersion(0, 0));
    EXPECT_FALSE(assembly->setValidationVersion(1, -1));
    EXPECT_FALSE(assembly->getValidationVersion(major, minor));
    EXPECT_TRUE(assembly->setValidationVersion(3, 2));
    EXPECT_TRUE(assembly->addValidationCount(VorAssembly::ChildInstance, 4));
    EXPECT_TRUE(assembly->addValidationCount(VorUnitHierarchy::Dimension, 5));
    EXPECT_TRUE(assembly->getValidationCount(VorAssembly::ChildInstance, count));
    EXPECT_EQ(count, 4);
    // No count was given for tables, so the call fails and count drops from the 4 of the previous
    // call to 0.
    EXPECT_FALSE(assembly->getValidationCount(VorUnitHierarchy::Table, count));
    EXPECT_EQ(count, 0);
    EXPECT_TRUE(assembly->addValidationCentroid(VorAssembly::NotionalSolid, 1, 2, 3));
    // The first version stays: after 4.0 is offered to a node that has 3.2, the minor number is
    // still 2.
    assembly->setValidationVersion(4, 0);
    EXPECT_TRUE(assembly->getValidationVersion(major, minor));
    EXPECT_EQ(minor, 2);
}

TEST_F(CadProperties, TravelAsPropertiesOfANode) {
    const auto node = Jt::make<KivMetaDataNode>();
    // The node already has a mass under the same key. Writing has to replace "old" with "12.5"
    // instead of leaving the earlier value to be found.
    node->addProp(Jt::make<JtStringPropAtom>("CAD_MASS::"), Jt::make<JtStringPropAtom>("old"));
    store->setDouble(Store::mass, 12.5);
    // A third has no exact decimal form. It is written with 16 digits, which is enough to read the
    // same double back.
    store->setDouble(Store::volume, 1.0 / 3);
    store->setMassUnits(Store::massUnits, 4);
    store->setMomentOfInertia(Store::momentOfInertia, 1, 2, 3, 0, 0, 0.5);
    store->setCount(31, 5);
    store->writeProperties(*node);
    EXPECT_EQ(text(*node, "CAD_MASS::"), "12.5");
    EXPECT_EQ(text(*node, "CAD_VOLUME::"), "0.3333333333333333");
    EXPECT_EQ(text(*node, "CAD_MASS_UNITS::"), "kilograms");
    EXPECT_EQ(text(*node, "CAD_PMI_COUNT_DIMENSION"), "none"); // counts need a version
    // The second write goes onto the same node and adds what the first one held back. The version
    // appears twice, as the major number alone and as "3.1".
    store->setValidationVersion(3, 1);
    store->writeProperties(*node);
    EXPECT_EQ(text(*node, "PMI_FIDELITY_VERSION"), "3");
    EXPECT_EQ(text(*node, "CAD_FIDELITY_VERSION"), "3.1");

    const auto copy = std::make_unique<Store>();
    for (const JtPropBase::Prop& property : node->props()) {
        JtString key = static_cast<JtStringPropAtom*>(property.key.get())->value();
        // Some keys stand on the node with a closing "::", but readProperty expects them without
        // it: "CAD_MASS::" is cut to "CAD_MASS", while "CAD_FIDELITY_VERSION" has no suffix and
        // stays whole. The cut is made on a copy, so the key on the node keeps its form for the
        // comparison below.
        if (const int suffix = key.find("::"); suffix >= 0) key.remove(suffix);
        EXPECT_TRUE(copy->readProperty(key, property.value.get(), *part)) << key;
    }
    const auto second = Jt::make<KivMetaDataNode>();
    copy->writeProperties(*second);
    for (const JtPropBase::Prop& property : node->props()) {
        // A key the second store did not write yields null, hence the test of the pointer before
        // the atoms are compared by value.
        const auto value = second->propValue(property.key);
        EXPECT_TRUE(value && *value == *property.value);
    }
}

TEST_F(CadProperties, OddValuesOfAFileAreReadOrRefused) {
    // Unit names must match exactly, and a centre needs three numbers with nothing else between
    // them. A moment of inertia needs nine, read as a matrix row by row: the accepted one has 1, 2
    // and 3 on its diagonal, the refused one has 0.5 at the start of the second row but 0 in the
    // mirrored place. A version has at most two parts.
    struct {
        const char *key, *value;
        bool ok;
    } const cases[] = {
        {"CAD_FORCE_UNITS", "newton", true},
        {"CAD_FORCE_UNITS", "Newtons", false},
        {"CAD_MASS", "heavy", false},
        {"CAD_MASS", "", false},
        {"CAD_CENTER_OF_GRAVITY", "1 2 3", true},
        {"CAD_CENTER_OF_GRAVITY", "1 x 2 3", false},
        {"CAD_CENTER_OF_GRAVITY", "1 2", false},
        {"CAD_MOMENT_OF_INERTIA", "1 0 0 0 2 0 0 0 3", true},
        {"CAD_MOMENT_OF_INERTIA", "1 0 0 0.5 2 0 0 0 3", false},
        {"CAD_MOMENT_OF_INERTIA", "1 2 3", false},
        {"CAD_PMI_COUNT_CIRCLECENTER", "7", true},
        {"CAD_FIDELITY_VERSION", "3.1", true},
        {"CAD_FIDELITY_VERSION", "3.1.2", false},
        {"CAD_UNKNOWN", "1", false},
    };
    Messages errors(VorInfo::VorERROR), warnings;
    for (const auto& c : cases) EXPECT_EQ(read(c.key, c.value), c.ok) << c.key << " = " << c.value;
    // Comes from the row with "1 2 3": the warning says how many components were found.
    EXPECT_NE(warnings.text().find("3 of components for moment"), std::string::npos);

    double mass = 0;
    // An integer atom under a key that normally has a text is converted, here to 7.0, and reported
    // by a warning instead of being refused.
    EXPECT_TRUE(store->readProperty("CAD_MASS", Jt::make<JtInt32PropAtom>(7).get(), *part));
    EXPECT_TRUE(store->getDouble(Store::mass, mass));
    EXPECT_EQ(mass, 7);
    EXPECT_NE(warnings.text().find("Found 'int' value in CAD_MASS"), std::string::npos);
}

TEST_F(CadProperties, TravelAsTextsOfAnnotationsAndViews) {
    // The length and its unit are set separately but leave as one text, "12.5 millimeters". Each
    // list of points becomes one text too, in which every point is closed by a semicolon.
    store->setDouble(Store::polylineLength, 12.5);
    store->setUnits(Store::polylineLength, VorMILLIMETERS);
    store->addPoint(Store::associatedOrigins, 1, 2, 3);
    store->addPoint(Store::attachedOrigins, 1, 2, 3);
    store->addPoint(Store::attachedOrigins, 4, 5, 6);
    store->setCount(31, 2);
    // Camera points are written in pairs, with a comma inside a pair and a semicolon after it. The
    // depths 10, 0, 11, 1 thus give the pairs (10, 0) and (11, 1).
    for (double z : {10., 0., 11., 1.}) store->addPoint(Store::cameraPoints, 0, 0, z);
    const auto annotation = store->annotationProperties(), view = store->modelViewProperties();
    ASSERT_EQ(annotation.size(), 3u);
    EXPECT_EQ(annotation[0].value.utf8(), "12.5 millimeters");
    EXPECT_EQ(annotation[1].value.utf8(), "(1,2,3);");
    EXPECT_EQ(annotation[2].value.utf8(), "(1,2,3);(4,5,6);");
    ASSERT_EQ(view.size(), 2u);
    EXPECT_EQ(view[1].value.utf8(), "0 0 10,0 0 0;0 0 11,0 0 1;");

    const auto copy = std::make_unique<Store>();
    for (const auto* texts : {&annotation, &view})
        for (const Store::Text& text : *texts) EXPECT_TRUE(copy->assignProperty(text.key, text.value));
    double x = 0, y = 0, z = 0;
    // Indexes run over single points and not over pairs, from 0: index 2 is the first point of the
    // second pair, with z = 11, and index 4 lies just past the four points.
    EXPECT_TRUE(copy->getPoint(Store::cameraPoints, 2, x, y, z));
    EXPECT_EQ(z, 11);
    EXPECT_FALSE(copy->getPoint(Store::cameraPoints, 4, x, y, z));
    EXPECT_EQ(copy->modelViewProperties()[1].value, view[1].value);
    EXPECT_TRUE(copy->assignProperty("CAD_PMI_ASSOCIATED_GEOM_AREA", "12.5")); // passed over
    EXPECT_FALSE(copy->getDouble(Store::associatedArea, x));
    // readProperty takes this key, but assignProperty refuses it: the two ways in accept different
    // sets of keys.
    EXPECT_FALSE(copy->assignProperty("CAD_MASS", "1"));
}

TEST_F(CadProperties, KeysAreRecognised) {
    // The number is the length to look at: 8 covers "CAD_MASS" and leaves out the colons, -1 takes
    // the whole string. The match must be complete, so neither the colons nor a longer word such
    // as "CAD_MASSIVE" passes.
    EXPECT_TRUE(Store::isCadPropertyKey("CAD_MASS::", 8));
    EXPECT_FALSE(Store::isCadPropertyKey("CAD_MASS::", -1));
    EXPECT_FALSE(Store::isCadPropertyKey("CAD_MASSIVE", -1));
    // With a kind of entity given, the answer depends on it. A part may have a PMI count with a
    // freely chosen ending, whereas the count of child instances belongs to assemblies.
    EXPECT_TRUE(Store::isCadPropertyKey("CAD_PMI_COUNT_OF_MINE", VorEntity::VorPART, -1));
    EXPECT_FALSE(Store::isCadPropertyKey("CAD_CHILD_INSTANCE_COUNT", VorEntity::VorPART, -1));
    EXPECT_TRUE(Store::isCadPropertyKey("CAD_CHILD_INSTANCE_COUNT", VorEntity::VorASSEMBLY, -1));
    EXPECT_FALSE(Store::isCadPropertyKey("CAD_MV_COUNT", VorEntity::VorPMIMODELVIEW, -1));
    JtString found;
    // The search ignores case and returns the key in its proper spelling, but it does not strip a
    // suffix.
    EXPECT_TRUE(Store::findCadPropertyKey("cad_mass", found));
    EXPECT_EQ(found.utf8(), "CAD_MASS");
    EXPECT_FALSE(Store::findCadPropertyKey("cad_mass::", found));

    unsigned id = 0;
    EXPECT_TRUE(quill::unitHierarchyCountPropertyId(VorUnitHierarchy::Table, id));
    EXPECT_EQ(id, 50u);
    EXPECT_TRUE(quill::unitHierarchyCountPropertyId(VorUnitHierarchy::ModelView, id));
    EXPECT_EQ(id, 40u);
    EXPECT_FALSE(quill::unitHierarchyCountPropertyId(32, id));
}

TEST_F(CadProperties, SettingsOfThePMIView) {
    using enum VorUnitHierarchy::VorPMISortGrouping;
    using enum VorUnitHierarchy::VorPMISortNum;
    Messages errors(VorInfo::VorERROR), warnings;
    // An alphabetic sort needs a direction, so it is refused together with "none".
    EXPECT_FALSE(
        part->setPMISortMethod(VorUnitHierarchy::VorPMI_SORT_ALPHABETIC, VorUnitHierarchy::VorPMI_SORT_NONE));
    // Groupings must be filled from the first place on: the second is refused as long as the first
    // is empty. A custom grouping also needs a name, and the same kind may be used in more than
    // one place.
    EXPECT_FALSE(part->addPMISortGrouping(VorPMI_SORT_SECOND, VorPMI_SORT_PART_NAME, ""));
    EXPECT_TRUE(part->addPMISortGrouping(VorPMI_SORT_FIRST, VorPMI_SORT_PART_NAME, ""));
    EXPECT_FALSE(part->addPMISortGrouping(VorPMI_SORT_SECOND, VorPMI_SORT_ASSEMBLY_STRUCTURE, ""));
    EXPECT_FALSE(part->addPMISortGrouping(VorPMI_SORT_SECOND, VorPMI_SORT_CUSTOM, ""));
    EXPECT_TRUE(part->addPMISortGrouping(VorPMI_SORT_SECOND, VorPMI_SORT_CUSTOM, "mine"));
    EXPECT_TRUE(part->addPMISortGrouping(VorUnitHierarchy::VorPMISortNum(3), VorPMI_SORT_PART_NAME, ""));

    // The first call passes a count of 1, so it sees just 130. The second passes both entries and
    // is refused because of the model view type, and it also clears the list stored before: the
    // count goes from 1 to 0.
    int types[] = {130, VorEntity::VorPMIMODELVIEW}, count = 0, *excluded = nullptr;
    EXPECT_TRUE(part->setPMISortExcludes(1, types));
    EXPECT_TRUE(part->getPMISortExcludes(count, excluded));
    EXPECT_EQ(count, 1);
    // The getter hands out an array that belongs to the caller and has to go back through the
    // factory.
    VorEntityFactory::deleteMemory(excluded);
    EXPECT_FALSE(part->setPMISortExcludes(2, types));
    part->getPMISortExcludes(count, excluded);
    EXPECT_EQ(count, 0);
}

} // namespace
