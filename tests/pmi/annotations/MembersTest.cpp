/*
 * Writes to parts of PMI annotations through their public calls and compares the stored keys that
 * result. The usual path is to create an entity, let an adder hand out a member, change that
 * member, and then list the keys or read a value back. Handles are kept while siblings are
 * removed, so index shifts show up in the keys and in later writes. The Optimizing tests repeat
 * one look on several levels and compare the values that optimizeAnnotationProperties leaves.
 */
#include "Annotations.h"

#include <tuple>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

using Members = AnnotationFixture;

TEST_F(Members, ATextReachesItsItemsByIndex) {
    auto& note = create<VorPMINote>();
    VorPMIText& text = added(note, &VorPMINote::addText);
    text.addItem("gone");
    text.addItem("");
    // Index 1 is the second item. Once "gone" is unset it becomes index 0, which is why the
    // expected keys say Item[0].
    text.setItemSymbol(1, TextSymbolPHI);
    text.setItemBold(1, 1);
    text.setItemTextLineWidth(1, WidthMeasurementPIXELS, 2);
    VorPMIAnnotationOutline* outline = nullptr;
    text.addItemOutline(1, outline);
    text.unsetItem(0);
    // The outline was handed out while its item was at index 1. Writing through it now has to land
    // under Item[0]; a handle that remembered its old key would fail.
    outline->setColour("red", Visible);
    outline->setFillColour("blue", Visible);
    EXPECT_THAT(keysOf(note),
                ElementsAre("Text[0].Item[0].Outline.fillColour=blue", "Text[0].Item[0].Outline=*",
                            "Text[0].Item[0].bold=1*", "Text[0].Item[0].outlineColour=red",
                            "Text[0].Item[0].symbol=8", "Text[0].Item[0].textLineWidth.pixelWidth=2*",
                            "Text[0].Item[0]=*", "Text[0]=*"));

    // Starts as INT so that the failed call can be seen writing STRING into it. One item is left,
    // so index 1 is an error, while index 0 exists without a format and gives a warning.
    VorPMIUserValueDataType format = UserValueDataTypeINT;
    EXPECT_EQ(refusal([&] { return text.getItemFormat(1, format); }),
              "VorPMIText::getItemFormat( )\nSupplied index out of bounds\n");
    EXPECT_EQ(format, UserValueDataTypeSTRING);
    EXPECT_EQ(refusal([&] { return text.getItemFormat(0, format); }, VorInfo::VorWARN),
              "VorPMITextItem::getFormat( ).\nFailed to get format\n");
    text.unsetItemOutline(0);
    // The missing first letter lets the search match both the Outline keys and outlineColour.
    EXPECT_THAT(keysOf(note), Not(Contains(HasSubstr("utline"))));
}

TEST_F(Members, AFormatLeavesNothingBehind) {
    auto& note = create<VorPMINote>();
    VorPMITextFormat& format = added(note, &VorPMIAnnotation::addTextFormat);
    VorPMITextItem* item = nullptr;
    format.setStrikethrough(StrikethroughDOUBLE, Visible);
    format.setSubscript(SubscriptSUB, Visible);
    format.addItem(item, "x", Visible);
    // One call has to take the container, its settings and the nested item; a leftover child key
    // would keep the list from being empty.
    note.unsetTextFormat();
    EXPECT_THAT(keysOf(note), IsEmpty());
}

TEST_F(Members, ARowHasNoMoreCellsThanColumnsAndTheyKeepTheirValues) {
    auto& table = create<VorPMITable>();
    table.setRowCount(1, Visible);
    VorPMITableRow& row = added(table, &VorPMITable::addRow);
    VorPMITableCell* cell = nullptr;
    // addCell needs the column count as its limit. The row count alone is not enough, and after
    // setColumnCount(2) a third cell is refused.
    EXPECT_THAT(refusal([&] { return row.addCell(cell); }), HasSubstr("setColumnCount needs to be called"));
    table.setColumnCount(2, Visible);
    added(row, &VorPMITableRow::addCell).setMergeDown(1, Visible);
    VorPMITableValue& value = added(added(row, &VorPMITableRow::addCell), &VorPMITableCell::addCellValue);
    EXPECT_THAT(refusal([&] { return row.addCell(cell); }), HasSubstr("more cells then columns"));

    row.unsetCell(0);
    // The value belongs to what was the second cell, so after the removal it has to write under
    // Cell[0]. The first cell's merge must be gone from the list.
    value.setReference(12, 3, "", Visible);
    EXPECT_THAT(keysOf(table), ElementsAre("Row[0].Cell[0].CellValue[0].referenceRef=12 3 -1",
                                           "Row[0].Cell[0].CellValue[0]=*", "Row[0].Cell[0]=*", "Row[0]=*",
                                           "columnCount=2", "rowCount=1"));
}

TEST_F(Members, ADatumReferenceKeepsItsReasonAndOneKindOfLabel) {
    auto& group = added(create<VorPMIFeatureControlFrame>(), &VorPMIFeatureControlFrame::addPrimary);
    auto& datum = added(group, &VorPMIFeatureControlFrameDatumGroup::addDatum);
    int id, type, reason;
    VorString path;
    // Without a reference the getter returns 0 and still sets the three numbers to -1, which keeps
    // the reason 0 set below apart from no reason.
    EXPECT_FALSE(datum.getReference(id, type, path, reason));
    EXPECT_EQ(std::tuple(id, type, reason), std::tuple(-1, -1, -1));
    datum.setReference(7, 34, "", 0, Visible);
    EXPECT_TRUE(datum.getReference(id, type, path, reason));
    EXPECT_EQ(std::tuple(id, type, reason), std::tuple(7, 34, 0));

    VorPMIText* text = nullptr;
    // A plain label and a text label exclude each other. The && chains run left to right, so the
    // order is part of the test: unsetLabel has to come before addTextLabel can succeed.
    EXPECT_TRUE(datum.setLabel("", Visible) && !datum.addTextLabel(text));
    EXPECT_TRUE(datum.unsetLabel() && datum.addTextLabel(text) && !datum.setLabel("A", Visible));
}

TEST_F(Members, ADisplayAreaKeepsWordsAndASortedList) {
    auto& note = create<VorPMINote>();
    auto& group = added(note, &VorPMIAnnotation::addDisplayAreaGeometryGroup);
    // Parallel to numbers, in mixed order. The stored string groups them as PL, PG and T with
    // ascending numbers, so polylines 9 and 3 become "PL 3 9"; the pair of UnsetComponent and 5 is
    // dropped.
    VorPMIGeometryComponent kinds[] = {PolygonComponent, PolylineComponent, PolylineComponent, TextComponent,
                                       UnsetComponent};
    unsigned numbers[] = {4, 9, 3, 0, 5};
    group.setGeometry(5, kinds, numbers, Visible);
    group.setPurpose(ReadingDirection, Visible);
    group.setRotationAxes(Vertical, Visible);
    // This removes the entry written for Vertical, as the list below has no rotationAxes key.
    group.setRotationAxes(VerticalHorizontal, Visible);
    EXPECT_THAT(keysOf(note), ElementsAre("DisplayAreaGeometryGroup[0].Geometry=PL 3 9 PG 4 T 0",
                                          "DisplayAreaGeometryGroup[0].purpose=ReadingDirection",
                                          "DisplayAreaGeometryGroup[0]=*"));
    for (const auto& [key, value] : note.getImpl()->entries()) EXPECT_EQ(value->flags(), 0x10000u);

    // Written past the setter, in a spelling that the getter cannot convert. It then replaces None
    // with VerticalHorizontal, the value that is stored as no entry.
    note.addAttrProperty("DisplayAreaGeometryGroup[0].rotationAxes", "vertical", 0);
    VorPMIRotationAxes axes = None;
    EXPECT_THAT(refusal([&] { return group.getRotationAxes(axes); }, VorInfo::VorWARN),
                HasSubstr("Unable to convert"));
    EXPECT_EQ(axes, VerticalHorizontal);

    // The count and both pointers start uninitialised and are used whatever the getter returns, so
    // it must set them on failure too.
    const auto read = [&](const char* text) {
        note.addAttrProperty("DisplayAreaGeometryGroup[0].Geometry", text, 0);
        unsigned count, *ids;
        VorPMIGeometryComponent* types;
        std::string found = group.getGeometry(count, types, ids) ? "ok" : "bad";
        for (unsigned i = 0; i < count; ++i)
            found += " " + std::to_string(types[i]) + ":" + std::to_string(ids[i]);
        VorEntityFactory::deleteMemory(types);
        VorEntityFactory::deleteMemory(ids);
        return found;
    };
    EXPECT_EQ(read("PL 3 9 T 0"), "ok 0:3 0:9 2:0");
    // The 5 comes before a kind and x is no number, so the result is bad, yet PG 6 is still handed
    // out as 1:6.
    EXPECT_EQ(read("5 PG 6 x"), "bad 1:6");
    EXPECT_EQ(read("PL"), "bad");
}

class Optimizing : public AnnotationFixture {
  protected:
    /// The keys that have a value.
    static Texts valuesOf(const VorPMIGenericEntity& entity) {
        Texts values = keysOf(entity);
        // Ending in =* means there is no value, so containers go but font=b* stays. The text umber
        // matches both Number and number.
        std::erase_if(values, [](const std::string& text) {
            return text.ends_with("=*") || text.find("umber") != text.npos ||
                   text.find("Count=") != text.npos;
        });
        return values;
    }
    // setWidth is overloaded; each parameter's type picks one overload when the same &T::setWidth
    // is passed twice.
    template <class T>
    static void setWidths(T& line, int (T::*named)(const VorString&, VorPMIPropertyVisibility),
                          int (T::*measured)(VorWidthMeasurementType, double, VorPMIPropertyVisibility)) {
        (line.*named)("thin", Visible);
        (line.*measured)(WidthMeasurementMETERS, 1, Visible);
        (line.*measured)(WidthMeasurementPIXELS, 2, Visible);
    }

    /// A table of one row. Each text is a font, or empty for none; there may be fewer columns than cells.
    Texts optimizedFonts(const char* ofTable, const Texts& ofColumns, const char* ofRow,
                         const Texts& ofCells) {
        auto& table = create<VorPMITable>();
        const auto give = [](VorPMITableMember& member, std::size_t number, const std::string& font) {
            member.setNumber(unsigned(number), Visible);
            if (!font.empty()) member.setFont(font.c_str(), Visible);
        };
        table.setFont(ofTable, Visible);
        // The count follows the cells, not the columns, because addCell refuses cells beyond it. A
        // cell may thus lack a column of its own.
        table.setColumnCount(unsigned(ofCells.size()), Visible);
        table.setRowCount(1, Visible);
        for (std::size_t i = 0; i < ofColumns.size(); ++i)
            give(added(table, &VorPMITable::addColumn), i, ofColumns[i]);
        VorPMITableRow& row = added(table, &VorPMITable::addRow);
        give(row, 0, ofRow);
        for (std::size_t i = 0; i < ofCells.size(); ++i)
            give(added(row, &VorPMITableRow::addCell), i, ofCells[i]);
        EXPECT_TRUE(table.optimizeAnnotationProperties());
        return valuesOf(table);
    }
};

TEST_F(Optimizing, TextsKeepOnlyWhatDiffersFromTheLevelAbove) {
    auto& note = create<VorPMINote>();
    EXPECT_FALSE(note.optimizeAnnotationProperties());
    note.setFont("a", Visible);
    note.setTextLineWidth(WidthMeasurementMETERS, 1, Visible);
    // Text 0 repeats the note's font a and loses it, while its second item keeps b. Text 1 keeps
    // b, so there the first item must keep a and the second one is dropped.
    for (const char* font : {"a", "b"}) {
        VorPMIText& text = added(note, &VorPMINote::addText);
        text.setFont(font, Visible);
        for (int i : {0, 1}) {
            text.addItem("");
            text.setItemFont(i, i ? "b" : "a");
        }
        if (*font == 'a') text.setTextLineWidth(WidthMeasurementMETERS, 1, Visible); // not a whole width
    }
    EXPECT_TRUE(note.optimizeAnnotationProperties());
    EXPECT_THAT(valuesOf(note), ElementsAre("Text[0].Item[1].font=b*", "Text[0].textLineWidth.meterWidth=1",
                                            "Text[1].Item[0].font=a*", "Text[1].font=b", "font=a",
                                            "textLineWidth.meterWidth=1"));
}

TEST_F(Optimizing, OutlinesAreComparedSideBySide) {
    using Outline = VorPMIAnnotationOutline;
    using Side = VorPMIAnnotationOutlineStyle;
    auto& note = create<VorPMINote>();
    Outline& outer = added(note, &VorPMIAnnotation::addOutline);
    Outline& inner = added(added(note, &VorPMINote::addText), &VorPMIText::addOutline);
    for (Outline* outline : {&outer, &inner}) {
        outline->setColour("red", Visible);
        outline->setStyle(LineStyleDASHED, Visible);
        setWidths<Outline>(*outline, &Outline::setWidth, &Outline::setWidth);
    }
    // This blue side is why the inner outline has to keep its red: without it the inner left side
    // would turn blue. Style and widths agree on both outlines, so the inner copies go.
    added(outer, &Outline::addLeft).setColour("blue", Visible);
    setWidths<Side>(added(inner, &Outline::addTop), &Side::setWidth, &Side::setWidth);
    setWidths<Side>(added(inner, &Outline::addLeft), &Side::setWidth, &Side::setWidth);
    note.addAttrProperty("Text[0].Outline.Left.glow", "1", 0); // of a newer version
    EXPECT_TRUE(note.optimizeAnnotationProperties());
    EXPECT_THAT(valuesOf(note), ElementsAre("Outline.Left.colour=blue", "Text[0].Outline.Left.glow=1",
                                            "Text[0].outlineColour=red", "outlineColour=red",
                                            "outlineStyle=5", "outlineWidth.meterWidth=1",
                                            "outlineWidth.name=thin", "outlineWidth.pixelWidth=2"));
    // Top held nothing but repeated widths, so it vanishes as a member too.
    Side* side = nullptr;
    EXPECT_FALSE(inner.getTop(side));
}

TEST_F(Optimizing, NoCellOfATableChangesItsLook) {
    // Column 0 repeats the table's font and is dropped. Both cells agree with what their columns
    // then give, so they are dropped as well.
    EXPECT_THAT(optimizedFonts("t", {"t", "c"}, "", {"t", "c"}), ElementsAre("Column[1].font=c", "font=t"));
    // Both columns already give c, so the row's font and cell 0's go. Cell 1 has to keep t, or it
    // would take its column's c.
    EXPECT_THAT(optimizedFonts("t", {"c", "c"}, "c", {"c", "t"}),
                ElementsAre("Column[0].font=c", "Column[1].font=c", "Row[0].Cell[1].font=t", "font=t"));
    // The second cell would fall back on the table's font.
    for (const Texts& columns : {Texts{"c", ""}, Texts{"c"}})
        EXPECT_THAT(optimizedFonts("t", columns, "c", {"", "c"}),
                    ElementsAre("Column[0].font=c", "Row[0].font=c", "font=t"));
}

TEST_F(Optimizing, ATablesOutlinesCountColumnsThatAreNotThere) {
    for (const char* count : {"1", "2", "-1"}) {
        auto& table = create<VorPMITable>();
        // Written as text because -1 does not fit the unsigned setter.
        table.addAttrProperty("columnCount", count, 0);
        table.setRowCount(1, Visible);
        added(added(table, &VorPMITable::addColumn), &VorPMITableMember::addOutline)
            .setColour("red", Visible);
        added(added(table, &VorPMITable::addRow), &VorPMITableMember::addOutline).setColour("red", Visible);
        EXPECT_TRUE(table.optimizeAnnotationProperties());
        // With a count of 1 the one column covers the whole row, so one of the two equal colours
        // goes. Otherwise both stay. Testing the first character puts "-1" on the side of "2".
        EXPECT_EQ(valuesOf(table).size(), *count == '1' ? 1u : 2u) << count;
    }
}

} // namespace
