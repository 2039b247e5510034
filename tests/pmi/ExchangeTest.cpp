#include "Store.h"

#include <quill/core/entities/Identifiers.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/exchange/OlderRecords.h>
#include <quill/pmi/exchange/Polylines.h>
#include <quill/pmi/exchange/StringConverter.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

#include <climits>
#include <random>

using namespace quill::pmi;

// Records that no export of ours writes

class Exchange : public StoreFixture {
  protected:
    Exchange() { PMIDataManager::s_bPersistCADTags = false; }

    void add(int code, const char* name, std::vector<PMIKeyValue> properties = {}) {
        core.AddPMIDataGeneric(
            {.typeCode = std::uint16_t(code), .typeName = name, .properties = std::move(properties)}, {}, 0);
    }
    void addPlane(const char* group, const char* normal, std::vector<PMIKeyValue> more = {}) {
        more.insert(more.end(), {{"CLIP_SECTION_GROUP_ID", group}, {"CLIP_NORMAL", normal}});
        add(codeSection, "Section", more);
    }
    void associate(int id, int type, int toId, int toType, int reason = 18) {
        core.AddPMIAssociation({{type, id}, {toType, toId}, reason}, nullptr, nullptr);
    }
    void import(FeatureReader* features = nullptr) {
        importPMIData(
            *part, core,
            {.manager = &_VorUnitHierarchy::cast(part)->ensurePMIDataManager(), .features = features});
    }
    _VorPMIGenericImpl& imported(int index, E::TypeID type = E::VorPMIGENERICENTITY) {
        VorPMIEntity* entity = nullptr;
        if (!part->getPMI(index, entity, type)) throw std::runtime_error("no such PMI");
        return *genericImpl(entity);
    }

    PMIDataManager core;
    const Messages warnings;
};

// The first group gets the id 7, which is the number of the second; and 1 is a section's id too.
TEST_F(Exchange, WithoutCADTagsGroupsGetFreeIdsAndKeepTheirOwnPlanesAndSymbols) {
    add(578, "CuttingPlaneSymbol");
    add(codeSection, "Section");
    addPlane("1", "0,0,1", {{"CLIP_DERIVES_FROM", "0"}, {"own", "kept"}});
    addPlane("1", "0,0,-1", {{"other", "dropped"}});
    addPlane("7", "0,0,1", {{"CLIP_GEOMETRY_TYPE", "Round"}});
    addPlane("7", "1,0,0", {{"CLIP_GEOMETRY_TYPE", "Corner"}});
    for (int plane : {2, 3, 4}) associate(plane, endGeneric, plane / 4, endNode);
    import();

    auto &first = imported(0, E::VorPMISECTIONGROUP), &second = imported(1, E::VorPMISECTIONGROUP);
    EXPECT_EQ(std::pair(first.id(), second.id()), std::pair(7, 8));
    EXPECT_EQ(contentOf(first), (Texts{"CLIP_GEOMETRY_TYPE=ParallelPlanes*", "CLIP_NORMAL[0]=0,0,1",
                                       "CLIP_NORMAL[1]=0,0,-1", "own=kept"}));
    EXPECT_EQ(*second.lookup("CLIP_GEOMETRY_TYPE"), "IntersectingPlanes");
    EXPECT_EQ(referencesOf(first, 2), Texts{"0/55/18"});
    EXPECT_EQ(referencesOf(second, 2), Texts{"1/55/18"});
    EXPECT_EQ(first.derivesFrom(), imported(0).getEntity());
    EXPECT_FALSE(imported(1).derivesFrom());
    for (const char* text : {"Invalid geometry type", "Setting to: ParallelPlanes", "Inconsistent"})
        EXPECT_NE(warnings.text().find(text), std::string::npos) << text;
}

TEST_F(Exchange, OlderCodesFindTheirClasses) {
    add(codeUserDefinedSymbol, "RefCylinder");
    add(36, "Weld");
    add(4711, "New");
    for (std::size_t values : {15, 9})
        core.AddPMIDataGeneric(
            {.typeCode = codeReferenceGeometry, .polygon = {.vertices = std::vector<float>(values)}}, {}, 0);
    import();
    int index = 0;
    for (auto type : {E::VorPMIREFERENCECYLINDER, E::VorPMILINEWELD, E::VorPMIUSERDEFINEDSYMBOL,
                      E::VorPMIREFERENCEPLANE, E::VorPMIUSERDEFINEDSYMBOL})
        EXPECT_EQ(imported(index++).type(), type);
}

// Each edge has one key, whatever else leads to it.
TEST_F(Exchange, OtherWritersHaveTheTwoOfAnIntersectionSideBySide) {
    const auto mark = [](const char* edge) {
        return "____QuillIntersectionReference___" + std::string(edge);
    };
    add(131, "Dimension",
        {{mark("1 48 5").c_str(), "2 48 5"},
         {mark("2 48 5").c_str(), "1 48 5"},
         {mark("3 48 5").c_str(), "ORIGIN 4 48 5"},
         {mark("4 48 5").c_str(), "ORIGIN 3 48 5"}});
    for (int edge : {1, 3, 2, 1, 4, 5}) associate(0, endGeneric, edge, endEdge, 5);
    import();
    const auto& note = imported(0);
    EXPECT_EQ(referencesOf(note), (Texts{"1/48/5", "5/48/5"}));
    ASSERT_EQ(note.numIntersectionPairs(), 2);
    const auto& [first, second] = note.intersectionPairs()[0];
    EXPECT_EQ(std::pair(first->destination.id(), second->destination.id()), std::pair(2, 1));
    EXPECT_TRUE(note.intersectionPairs()[1].origin->origin);
}

TEST_F(Exchange, ANumberThatNothingCameForIsLeftOut) {
    add(codeRegion, "Region", {{"Face[0]", "1 49 18"}, {"Face[2]", "2 49 18"}});
    associate(0, endGeneric, 2, endFace);
    import();
    EXPECT_EQ(referencesOf(imported(0), 2), Texts{"2/49/18@0"});
}

TEST_F(Exchange, WhatLeadsNowhereLeavesTheRestIntact) {
    add(776, "CompositeFeatureControlFrame",
        {{"FCF[2000000000].ToleranceCompartment[0].PrimaryDatum.Reference[0].datumRef", "1 49 18"},
         {"____QuillIntersectionReference___2 49 18", "ORIGIN"},
         {"____QuillIntersectionReference___3 49 18", "4 49 18"},
         {"LAYER", "none"},
         {"kept", "1"}});
    for (int face : {1, 2, 3}) associate(0, endGeneric, face, endFace);
    associate(50, endGeneric, 1, endFace);
    associate(50, endFolder, 1, endFace);
    associate(0, endGeneric, 50, endModelView);
    core.AddPMIModelView({}, {}, 0);
    for (const char* order : {"0 1", "x", "0"}) core.AddModelViewSortOrder("AdditionalExplicitOrder1", order);
    const Messages errors(VorInfo::VorERROR);
    import();
    EXPECT_EQ(contentOf(imported(0)), (Texts{"LAYER=none", "kept=1"}));
    EXPECT_EQ(referencesOf(imported(0)), Texts{"1/49/18"});
    EXPECT_EQ(part->numPMIAssociation(), 6);
    EXPECT_EQ(part->numPMIModelViewLists(), 1);
    EXPECT_TRUE(part->deletePMI(0, E::VorPMIENTITY) && part->DeletePMIAssociation(0, -1));
}

// Few ids and types, so that they often meet
TEST_F(Exchange, AnyTangleOfRecordsCanBeReadWrittenAndDeleted) {
    const Messages errors(VorInfo::VorERROR);
    std::mt19937 random(5);
    const auto any = [&](const auto& list) { return list[random() % std::size(list)]; };
    constexpr int codes[] = {129, 132, 578, 582, 772, 773, 776, 784, 264, 272, 131, 0};
    constexpr int types[] = {99, 99, 36, 34, 35, 31, 98, 100, 100, 48, 49, 55}, reasons[] = {18, 18, 20, 73};
    constexpr int ids[] = {0, 1, 2, 3, -1, INT_MAX};
    const char* keys[] = {"CLIP_SECTION_GROUP_ID",
                          "CLIP_DERIVES_FROM",
                          "CLIP_POSITION",
                          "FCF[0]",
                          "Face[1]",
                          "style",
                          "FCF[0].ToleranceCompartment[1].Reference[2].datumRef",
                          "Area[2000000000].curveRef[0]",
                          "____QuillIntersectionReference___1 49 18",
                          "____QuillOriginReference___1 34 18",
                          "layer",
                          ""};
    const char* values[] = {"1", "2", "2147483647", "1 49 18", "1 34 18", "ORIGIN 1 48 18", "%s%n", ""};
    for (int round = 0; round < 300; ++round) {
        PMIDataManager::s_bPersistCADTags = round % 2;
        PMIDataManager in, out;
        const auto end = [&](int type) {
            Jt::PMIAttrAssociation::End made{type, any(ids)};
            quill::makeCADTag(made.id, type, made.tag);
            return made;
        };
        for (int i = 0; i < 8; ++i) {
            Jt::PMIAttrGeneric record{.typeCode = std::uint16_t(any(codes)),
                                      .typeName = i % 2 ? "Section" : ""};
            for (int k = 0; k < 5; ++k) record.properties.push_back({any(keys), any(values)});
            in.AddPMIDataGeneric(record, end(any(types)).tag, 0);
        }
        in.AddPMIDesignGroup({}, end(endFolder).tag, 0);
        in.AddPMIModelView({}, end(endModelView).tag, 0);
        for (int i = 0; i < 40; ++i)
            in.AddPMIAssociation({end(any(types)), end(any(types)), any(reasons)}, nullptr, nullptr);

        _VorPMIDataManager& manager = _VorUnitHierarchy::cast(part)->ensurePMIDataManager();
        importPMIData(*part, in, {.manager = &manager});
        IContainerInfo containers;
        ASSERT_TRUE(exportPMIData(manager, {}, out, containers, nullptr));
        while (part->deletePMI(0, E::VorPMIENTITY)) {
        }
        for (const auto& record : manager.associations()) ASSERT_FALSE(record->owner);
        part->DeletePMIAssociation(0, -1);
    }
}

TEST_F(Exchange, FeaturesGetTheirRecordsAndAssociationsAndNoOthers) {
    struct : FeatureReader {
        void readFeature(const PMIDataGeneric&, int id) override { seen.push_back(id); }
        void readAssociation(const End&, const End& target, const JtString&) override {
            seen.push_back(target.id());
        }
        std::vector<int> seen;
    } features;
    add(256, "Note");
    core.AddPMIDataGeneric({.typeCode = 32769, .parentCode = codeFeature}, {}, 0);
    associate(0, endGeneric, 5, endFace);
    associate(1, endFeature, 6, endFace);
    import(&features);
    EXPECT_EQ(features.seen, (std::vector{1, 6}));
    EXPECT_EQ(part->numPMI(E::VorPMIENTITY), 1);
    EXPECT_EQ(part->numPMIAssociation(), 1);
}

TEST_F(Exchange, TheLinesOfOlderRecordsComeIntoSpaceOrAreRefused) {
    for (const auto& [kind, floats, points, maps, x] : {std::tuple{PMI_DIMENSION, 4, 2, true, 11.f},
                                                        {PMI_DIMENSION, 6, 2, true, 1.f},
                                                        {PMI_DIMENSION, 10, 4, false, 0.f},
                                                        {PMI_DIMENSION, 4, 0, false, 0.f},
                                                        {PMI_SURFACE_FINISH, 10, 4, true, 0.f},
                                                        {PMI_REFERENCE_FRAME, 4, 2, false, 0.f}}) {
        PMI3dData entity;
        entity.frame = {10, 0, 0, 12, 0, 0, 10, 3, 0};
        entity.polylines = {.indices = {0, points}, .vertices = std::vector<float>(std::size_t(floats), 1)};
        entity.texts.emplace_back().data.polylines = {.primIndices = {0, 0}, .points = {1, 2}};
        Jt::PMIAttrGeneric record;
        EXPECT_EQ(mapOlderRecord(kind, entity, core, record), maps) << floats << " " << points;
        EXPECT_EQ(record.polylines.vertices.empty() ? 0 : record.polylines.vertices[0], x);
    }
}

TEST_F(Exchange, AnOlderSpotWeldHasItsDirectionsAsKeysAndItsLabelAsText) {
    PMI3dData weld;
    weld.label = "W1";
    weld.approachDirection = {0, 0.5f, -1};
    Jt::PMIAttrGeneric record;
    ASSERT_TRUE(mapOlderRecord(PMI_SPOT_WELD, weld, core, record));
    EXPECT_EQ(record.properties.at(0), (PMIKeyValue{"Quill PMI Mapping", "PMIAttrSw"}));
    EXPECT_EQ(record.properties.at(1), (PMIKeyValue{"PMI_PROP_APPROACH_DIR", "0.000000 0.500000 -1.000000"}));
    EXPECT_EQ(std::tuple(record.typeCode, record.referenceType, record.texts.at(0).text, record.textHeight),
              std::tuple(4, 42, JtString("W1"), 1.f));
}

TEST_F(Exchange, OpaqueLinesLoseOnlyTheirAlphaAndDamagedOnesAreNotLoaded) {
    const PMIPolylineSet lines{.dimension = 2,
                               .flags = PMIPolylineSet::hasRGBA | PMIPolylineSet::hasWidths,
                               .opaque = true,
                               .indices = {0, 1, 2},
                               .vertices = {0, 1, 2, 3},
                               .groupEnds = {2, 3},
                               .widths = {4, -1},
                               .colours = {1, 0, 0, 1, 0, 0.5, 0, 1}};
    Jt::PMIPolylineData stored = exportVisualPolylineData(lines);
    const PMIPolylineSet back = loadPMIPolylineData(stored);
    EXPECT_EQ(back.flags, PMIPolylineSet::hasRGB | PMIPolylineSet::hasWidths);
    EXPECT_EQ(back.colours, (std::vector<double>{1, 0, 0, 0, 0.5, 0}));
    EXPECT_EQ(back.widths, lines.widths);
    stored.indices.back() = 2000000000;
    EXPECT_TRUE(loadPMIPolylineData(stored).indices.empty());
}

TEST_F(Exchange, DrawingsThatPointOutsideTheirArraysAreLeftOutWithAWarning) {
    Jt::PMIAttrGeneric sound{.typeCode = 256, .typeName = "Note"};
    sound.polygon = {.dimension = 2,
                     .primTypes = {1, 0},
                     .primIndices = {0, 3},
                     .vertIndices = {0, 1, 2},
                     .vertices = {0, 0, 1, 0, 0, 1}};
    sound.polylines = {.dimension = 2, .indices = {0, 1, 2}, .vertices = {0, 0, 1, 1}};
    sound.texts.emplace_back().polylines = {.polyDim = 2, .primIndices = {0, 1, 2}, .points = {0, 0, 1, 1}};
    std::vector<Jt::PMIAttrGeneric> records(4, sound);
    records[0].polygon.vertIndices[1] = 3;
    records[1].polylines.indices[1] = -1;
    records[2].texts[0].polylines.primIndices[1] = 2000000000;
    for (int i = 0; i < 4; ++i) {
        records[std::size_t(i)].label = std::to_string(i).c_str();
        core.AddPMIDataGeneric(records[std::size_t(i)], {}, 0);
    }
    import();

    for (int i = 0; i < 4; ++i) {
        _VorPMIGenericImpl& entity = imported(i);
        EXPECT_EQ(entity.pmiData().polygon.primIndices.empty(), i == 0);
        EXPECT_EQ(entity.polylines.indices.empty(), i == 1);
        EXPECT_EQ(entity.pmiData().texts.at(0).polylines.primIndices.empty(), i == 2);
        const std::string warning = "Damaged visual data of PMI \"" + std::to_string(i);
        EXPECT_EQ(warnings.text().find(warning) == std::string::npos, i == 3);
    }
}

TEST_F(Exchange, BytesThatAreNoUTF8StayWithinTheirDestination) {
    const StringConverterScope scope(true);
    const char bytes[] = "a\xFF"
                         "bc";
    JtString::Unit units[4] = {1, 1, 1, 1};
    int length = 0;
    ASSERT_TRUE(
        PMIDataManager::s_pUCS2Converter->MBStoUCS2(units, units + 3, bytes, std::end(bytes), length));
    EXPECT_EQ(JtString(units, length), "a_");
    EXPECT_EQ(units[2] + 2 * units[3], 2);
    EXPECT_NE(warnings.text().find("Unrecognised multi-byte"), std::string::npos);
}
