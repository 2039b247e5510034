/*
 * Checks properties, the table that holds them and the filter that holds some of them back. A
 * property has a key, a value and a visibility, and the form of its key depends on whether it is
 * visible. The table looks properties up by key and counts them by visibility; the counts follow
 * the property filter, which isn't passed to it but acts from outside. Dates can carry an offset
 * from UTC and are read as UTC or local time, so those tests set the time zone of the whole
 * process for a while. The long test compares a table with a plain vector after each change.
 */
#include <attributes/AttributesTest.h>

#include <quill/attributes/properties/_VorPropTable.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/Atoms.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <ctime>

namespace {

using PropertyTest = AttributesTest;
using Property = VorEntityPtr<VorProperty>;

// Months count from 0 and days from 1, so {2020, 1, 29} is the 29th of February. The output
// operator makes failed comparisons readable.
struct Date {
    short year, month, day, hour, minute, second;
    bool operator==(const Date&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Date& d) {
        return out << d.year << '/' << d.month << '/' << d.day << ' ' << d.hour << ':' << d.minute << ':'
                   << d.second;
    }
};

// Reading without the isUTC argument gives local time, with it UTC. Both helpers need a property
// that holds a date, as they don't look at the result of the call.
Date local(const VorProperty& property) {
    VorString key;
    Date d;
    property.getInternal(key, d.year, d.month, d.day, d.hour, d.minute, d.second);
    return d;
}

Date utc(const VorProperty& property, int& isUTC) {
    VorString key;
    Date d;
    property.getInternal(key, d.year, d.month, d.day, d.hour, d.minute, d.second, isUTC);
    return d;
}

// The last argument marks the given time as UTC.
Property createUtcDate(const Date& d) {
    return VorEntityFactory::createProperty("Date", d.year, d.month, d.day, d.hour, d.minute, d.second, 0, 1,
                                            1);
}

// The machine's own time, for as long as it lives.
class TimeZone {
  public:
    explicit TimeZone(const char* rule) {
        setenv("TZ", rule, 1);
        // Makes the C library take up the changed variable. The zone belongs to the whole process,
        // so one such object at a time is enough.
        tzset();
    }
    ~TimeZone() {
        unsetenv("TZ");
        tzset();
    }
};

TEST_F(PropertyTest, KeepsTheKeyAndLooksItUpByVisibility) {
    // A visible key is cut at the double colon and stored as "Color::", though it reads back as
    // "Color". The hidden one keeps its rest, with semicolons in place of the colons: "Color;;x".
    Property visible = VorEntityFactory::createProperty("Color::x", "red", 0, 1);
    Property hidden = VorEntityFactory::createProperty("Color::x", 7, 1, 0);
    _VorPropTable table;
    table.addProp(visible);
    table.addProp(hidden);

    VorString key, text;
    int number = 0;
    EXPECT_EQ(visible->getInternal(key, text), 1);
    EXPECT_EQ(key, "Color");
    EXPECT_EQ(text, "red");
    EXPECT_EQ(hidden->getInternal(key, number), 1);
    EXPECT_EQ(key, "Color;;x");
    // Reading with the wrong type fails, reports it and leaves the key empty.
    EXPECT_EQ(hidden->getInternal(key, text), 0);
    EXPECT_TRUE(key.isEmpty());
    EXPECT_TRUE(said("Property's type is not STRING"));

    VorProperty* found = nullptr;
    EXPECT_EQ(table.getProp("Color", found), 0);
    EXPECT_EQ(table.getProp("Color::", found), 1);
    EXPECT_EQ(found, visible);
    EXPECT_EQ(table.getProp("Color;;x", found), 1);
    // The key sought follows the visibility: once hidden, the same property is found under "Color"
    // without the colons.
    visible->setVisibility(VorProperty::VorHIDDEN_SHARED);
    EXPECT_EQ(table.getProp("Color", found), 1);
    EXPECT_EQ(visible->setVisibility(VorProperty::Visibility(4)), 0);

    // With two properties the valid positions are 0 and 1, so these lie just outside at either
    // end.
    EXPECT_EQ(table.deleteProp(-1), 0);
    EXPECT_EQ(table.deleteProp(2), 0);
    EXPECT_EQ(table.deleteProp("Color"), 1);
    EXPECT_EQ(table.numProps(), 1);
}

TEST_F(PropertyTest, RefusesImpossibleDates) {
    // Each date is wrong in one field, just past its limit: years run from 1900 to 2999, months
    // from 0 to 11, days from 1 to 31, hours to 23, minutes and seconds to 59.
    const Date refused[] = {{1899, 0, 1, 0, 0, 0},  {3000, 0, 1, 0, 0, 0},  {2020, 12, 1, 0, 0, 0},
                            {2020, 0, 0, 0, 0, 0},  {2020, 0, 32, 0, 0, 0}, {2020, 0, 1, -1, 0, 0},
                            {2020, 0, 1, 24, 0, 0}, {2020, 0, 1, 0, 60, 0}, {2020, 0, 1, 0, 0, 60}};
    for (const Date& d : refused) EXPECT_FALSE(createUtcDate(d)) << d;
    EXPECT_TRUE(createUtcDate({2020, 1, 31, 0, 0, 0})); // the length of a month isn't looked at
    EXPECT_TRUE(said("Invalid date specified."));
}

TEST_F(PropertyTest, TurnsUtcIntoLocalTimeAndBack) {
    // In these POSIX rules the sign is reversed: XXX-1 is an hour ahead of UTC, so 23:30 on 31
    // January becomes 0:30 on 1 February. XXX3:20 is behind, and 2:00 on 1 March less 3:20 is
    // 22:40 on 29 February, as 2020 is a leap year.
    const struct {
        const char* zone;
        Date utc, local;
    } cases[] = {
        {"XXX-1", {2020, 0, 31, 23, 30, 0}, {2020, 1, 1, 0, 30, 0}},
        {"XXX-5:45", {2020, 11, 31, 20, 0, 1}, {2021, 0, 1, 1, 45, 1}},
        {"XXX3:20", {2020, 2, 1, 2, 0, 0}, {2020, 1, 29, 22, 40, 0}},
        {"XXX-1YYY,M3.5.0,M10.5.0/3",
         {1950, 6, 1, 12, 0, 0},
         {1950, 6, 1, 14, 0, 0}}, // summer time as in 2000
        {"XXX-1", {2500, 0, 1, 0, 0, 0}, {2500, 0, 1, 1, 0, 0}},
        {"XXX0", {1970, 0, 1, 0, 0, 0}, {1970, 0, 1, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        // Has to live through both the making and the reading of the date, since each may turn to
        // the local zone.
        const TimeZone zone(c.zone);
        const Property property = createUtcDate(c.utc);
        int isUTC = 0;
        EXPECT_EQ(local(*property), c.local) << c.zone;
        EXPECT_EQ(utc(*property, isUTC), c.utc) << c.zone;
        EXPECT_EQ(isUTC, 1);
    }
    EXPECT_TRUE(quill::versionContent.features() & quill::utcDates);
}

TEST_F(PropertyTest, IgnoresOffsetsThatNoPlaceHas) {
    // Not a number, far too large, or more than a day: such an offset is dropped. The time stays
    // as written and is no longer called UTC.
    for (float offset : {std::nanf(""), 1e30f, -1e30f, 25.0f, -99.0f}) {
        const KivDatePropAtom atom(2020, 0, 1, 12, 0, 0, offset);
        Date d;
        // Starts at 1 so that the expected 0 shows that the call has set it.
        int isUTC = 1;
        quill::readDateAtom(&atom, true, d.year, d.month, d.day, d.hour, d.minute, d.second, isUTC);
        EXPECT_EQ(d, (Date{2020, 0, 1, 12, 0, 0})) << offset;
        EXPECT_EQ(isUTC, 0);
    }
    const Property read = quill::createDateProperty("Date", 2020, 0, 1, 12, 0, 0, 0, 1, 1, 1e30f);
    int isUTC = 1;
    EXPECT_EQ(utc(*read, isUTC), (Date{2020, 0, 1, 12, 0, 0}));
    EXPECT_EQ(isUTC, 0);
}

TEST_F(PropertyTest, ReadsBackDatesThatLeaveTheirYearWithLocalTime) {
    // The local year is outside the accepted range while the UTC time is within it. 19:00 on the
    // last day of 1899 at offset -5 is midnight UTC at the start of 1900, and 0:59 in the year
    // 3000 at offset 1 is 23:59 in 2999.
    const struct {
        Date local;
        float offset;
        Date utc;
    } cases[] = {{{1899, 11, 31, 19, 0, 0}, -5, {1900, 0, 1, 0, 0, 0}},
                 {{3000, 0, 1, 0, 59, 0}, 1, {2999, 11, 31, 23, 59, 0}}};
    for (const auto& [d, offset, expected] : cases) {
        const Property read = quill::createDateProperty("Date", d.year, d.month, d.day, d.hour, d.minute,
                                                        d.second, 0, 1, 1, offset);
        ASSERT_TRUE(read);
        int isUTC = 0;
        EXPECT_EQ(utc(*read, isUTC), expected);
    }
}

// The first two differ only in the argument before visibility, which doesn't count for equality.
TEST_F(PropertyTest, ComparesKeyValueAndVisibilityOnly) {
    const Property a = VorEntityFactory::createProperty("Mass", 1.5f, 0, 1);
    const Property late = VorEntityFactory::createProperty("Mass", 1.5f, 1, 1);
    const Property number = VorEntityFactory::createProperty("Mass", 1, 0, 1);
    const Property hidden = VorEntityFactory::createProperty("Mass", 1.5f, 0, 0);
    EXPECT_TRUE(*a == *late);
    EXPECT_FALSE(*a == *number);
    EXPECT_FALSE(*a == *hidden);
}

// A long table finds its properties in other ways than a short one, whatever happens to them meanwhile.
TEST_F(PropertyTest, ComeFromALongTableAsFromAShortOne) {
    constexpr int many = 700;
    _VorPropTable table;
    std::vector<Property> expected;
    // The 300 keys come round again, so a key usually occurs more than once, and every eleventh
    // property has the colons. Building _VorProperty directly keeps the key as written here.
    const auto add = [&](int i) {
        const std::string key = "key" + std::to_string(i % 300) + (i % 11 ? "" : "::");
        expected.push_back(new _VorProperty(key.c_str(), Jt::make<JtInt32PropAtom>(i).get(),
                                            VorProperty::Visibility(i % 4), false));
        table.addProp(expected.back());
    };
    const auto check = [&](int i) {
        const std::string key = "key" + std::to_string(i % 300) + (i % 3 ? "::" : "");
        // The plain scan defines the right answer: of several properties with one key, the first
        // in the table.
        const auto first = std::ranges::find_if(
            expected, [&](const Property& p) { return quill::impl(*p).jtKey() == JtString(key); });
        VorProperty* found = nullptr;
        EXPECT_EQ(table.getProp(key.c_str(), found), first != expected.end()) << key;
        EXPECT_EQ(found, first == expected.end() ? nullptr : first->get()) << key;
        const auto kind = VorProperty::Visibility(i % 4);
        EXPECT_EQ(table.numProps(kind), std::ranges::count_if(expected, [&](const Property& p) {
                      return quill::impl(*p).visibility() == kind;
                  }));
    };
    // Checked after each addition, so the change from a short to a long table is passed on the
    // way.
    for (int i = 0; i < many; ++i) add(i), check(i);
    for (int i = 0; i < many; ++i) {
        const auto at = std::size_t(i * 31) % expected.size();
        // Half the steps change a visibility behind the table's back, a quarter add, and an eighth
        // each delete by position and by key. Additions and deletions balance, so the table stays
        // about 700 long.
        if (i % 2) {
            expected[at]->setVisibility(VorProperty::Visibility(i / 2 % 4));
        } else if (i % 4) {
            add(i);
        } else if (i % 8) {
            table.deleteProp(int(at));
            expected.erase(expected.begin() + std::ptrdiff_t(at));
        } else { // the first of that key
            const JtString key = quill::impl(*expected[at]).jtKey();
            table.deleteProp(quill::toVorString(key));
            expected.erase(std::ranges::find_if(
                expected, [&](const Property& p) { return quill::impl(*p).jtKey() == key; }));
        }
        check(i * 7);
    }
    EXPECT_TRUE(std::ranges::equal(table, expected, {}, {}, [](const Property& p) { return p.get(); }));
    const Property one = VorEntityFactory::createProperty("same", 1),
                   other = VorEntityFactory::createProperty("same", 2);
    // One property is in the table twice. Deleting the last entry must leave the first one to be
    // found.
    for (VorProperty* each : {one.get(), other.get(), one.get()}) table.addProp(each);
    table.deleteProp(table.numProps() - 1);
    VorProperty* first = nullptr;
    EXPECT_TRUE(table.getProp("same::", first) && first == one);
    const VorEntityPtr<VorPropertyFilter> filter = VorEntityFactory::createPropertyFilter();
    const int before = table.numProps(VorProperty::VorPUBLIC_SHARED);
    // Each filter added should lower the count by the public properties with that key, which the
    // inner loop counts one by one. Removing the filters must bring the old count back, so a count
    // that is kept must follow the filter both ways.
    for (int i = 0, left = before; i < 300; ++i) {
        const std::string key = "key" + std::to_string(i);
        for (const VorProperty* prop : table)
            left -= quill::impl(*prop).visibility() == VorProperty::VorPUBLIC_SHARED &&
                    quill::impl(*prop).key() == JtString(key);
        filter->addFilter(key.c_str());
        EXPECT_EQ(table.numProps(VorProperty::VorPUBLIC_SHARED), left);
    }
    // Makes sure that the filters held something back at all.
    EXPECT_LT(table.numProps(VorProperty::VorPUBLIC_SHARED), before);
    while (filter->numFilters()) filter->removeFilter(0);
    EXPECT_EQ(table.numProps(VorProperty::VorPUBLIC_SHARED), before);
}

TEST_F(PropertyTest, FilterHoldsBackWhatItListsOrAllElse) {
    VorPropertyFilter* filter = VorEntityFactory::createPropertyFilter();
    ASSERT_TRUE(filter);
    EXPECT_EQ(filter->isFiltered("Color::"), 0);
    filter->addFilter("Color");
    // The key is stored with colons added, so findKey needs that form, and a property under plain
    // "Color" isn't held back.
    EXPECT_EQ(filter->filterKey(0), "Color::");
    EXPECT_EQ(filter->findKey("Color"), -1);
    EXPECT_EQ(filter->isFiltered("Color::"), 1);
    EXPECT_EQ(filter->isFiltered("Color"), 0);

    _VorPropTable table;
    table.addProp(VorEntityFactory::createProperty("Color", "red", 0, 1));
    table.addProp(VorEntityFactory::createProperty("Size", "big", 0, 1));
    // The count without a kind takes in everything; the one by visibility leaves out what the
    // filter holds back, here Color.
    EXPECT_EQ(table.numProps(), 2);
    EXPECT_EQ(table.numProps(VorProperty::VorPUBLIC_SHARED), 1);

    // Turns the list round: what is listed gets through and the rest is held back.
    filter->setFilterDirection(0);
    EXPECT_EQ(filter->isFiltered("Color::"), 0);
    EXPECT_EQ(filter->isFiltered("Size::"), 1);
    EXPECT_EQ(filter->isFiltered("Color"), 1);
    EXPECT_EQ(filter->isFiltered(""), 0);
    EXPECT_EQ(filter->removeFilter(1), 0);
    EXPECT_TRUE(filter->filterKey(-1).isEmpty());

    filter->addFilter("Size::"); // as getProp answers it
    EXPECT_EQ(filter->isFiltered("Size::"), 0);
}

} // namespace
