/*
 * Checks how a colorbar with its levels and legends with their coloured strings turn into XML and
 * come back unchanged or tidied. Some tests build or change entities by calls and compare the text
 * of their property; others send plain strings through the reader and the writer with no entity
 * between them. An entity made from text gives out its parts only after _ensureCAE, so those tests
 * call it first. The last ones cover a legend shared by two entities, legends and levels added
 * again after removal, and the way through files as part of an assembly.
 */
#include "Cae.h"

#include <quill/cae/visuals/_VorCae.h>

#include <cmath>

namespace {

using CaeVisuals = CaeTest;
using V = VorCaeVisual;

std::string textOf(VorCae* cae) { return static_cast<_VorCae*>(cae)->_getProperty()->value().utf8(); }
// Only stores the text. Its colorbar and legends can't be reached until _ensureCAE has been called
// on the result.
VorEntityPtr<_VorCae> from(const std::string& text) {
    return new _VorCae(Jt::make<JtStringPropAtom>(text.c_str()));
}
std::string rewritten(const std::string& text) {
    // The reader returns null for text that it refuses, and the word "unreadable" stands for that
    // among the expected values.
    const auto visuals = quill::readCaeXml(text);
    return visuals ? quill::writeCaeXml(*visuals) : "unreadable";
}
std::string document(const std::string& inside) { return R"(<JT_CAE version="1.0">)" + inside + "</JT_CAE>"; }
// What the writer puts out for a colorbar or legend without a usable format of its own. Expected
// texts need it even where the input has no Format element.
const std::string floating = R"(<Format coord="ortho" position="0 0" extent="0 0 0 0"></Format>)";
std::string legend(const std::string& inside, const std::string& attributes = "") {
    return R"(<Legend format="description")" + attributes + ">" + floating + inside + "</Legend>";
}

TEST_F(CaeVisuals, HaveTheirText) {
    const VorEntityPtr<VorCae> cae = VorEntityFactory::createCAE();
    VorCaeColorbar* bar = VorEntityFactory::createCAEColorbar();
    VorCaeLegend *own = VorEntityFactory::createCAELegend(), *second = VorEntityFactory::createCAELegend();
    ASSERT_TRUE(cae->setColorbar(bar) && bar->setLegend(own) && cae->appendLegend(second));
    bar->setTitle("a > \"b\" &quot; <é>");
    bar->setDisplay(VorCaeColorbar::VorCAE_COLORBAR_LEFT);
    // Added out of order on purpose: the text lists levels by rising value, so 0.1 comes out with
    // id 0 and this one with id 1. The green of 0.5 is 127.5 of 255 and is cut off to 127.
    bar->addLevel(123456789, 1, 0.5f, 0);
    bar->addLevel(0.1, 0, 0, 0);
    // Index 1 is the level of 0.1, the second one added. Its sublevel must still be found under it
    // after the levels have been put in order.
    bar->addSubLevel(1, 0, 1, 0);
    own->setFormatPosition(3, -4);
    own->setFormatExtents(1, 2, 3, 4);
    // Both insertions below push this black string back. The two red ones in front share one Color
    // element, and a second Color follows only where the colour changes.
    own->appendString("c", 0, 0, 0);
    own->insertString(0, "a", 1, 0, 0);
    own->insertString(1, " b>&", 1, 0, 0);
    second->setFormat(V::VorCAE_FORMAT_PRIMITIVE);
    second->setFormatType(V::VorCAE_FORMAT_ANCHOR);
    second->setFormatCoord(V::VorCAE_FORMAT_WORLD);
    second->setFormatAnchor(0.1f, 1234567, -2);
    const std::string text = document(
        R"(<Colorbar display="left" level="smooth" format="description" title="a > &quot;b&quot; &amp;quot; &lt;é>">)"
        R"(<Legend format="description"><Format coord="ortho" position="3 -4" extent="1 2 3 4"></Format>)"
        R"(<Color R="255" G="0" B="0"></Color><Text>a</Text><Text> b>&amp;</Text>)"
        R"(<Color R="0" G="0" B="0"></Color><Text>c</Text></Legend>)"
        R"(<Level value="0.1" R="0" G="0" B="0" id="0"><Sublevel id="0" R="0" G="255" B="0"></Sublevel></Level>)"
        R"(<Level value="1.2345679e+08" R="255" G="127" B="0" id="1"></Level></Colorbar>)"
        R"(<Legend format="primitive"><Format type="anchor" coord_anchor="world" anchor="0.1 1.23457e+06 -2")"
        R"( coord="world" position="0 0" extent="0 0 0 0"></Format></Legend>)");
    EXPECT_EQ(textOf(cae), text);
    EXPECT_EQ(rewritten(text), text);
}

// Channels are cut off and not rounded, as the 127 above shows, so a fraction that lands just
// below its step would come back one lower, and lower again with each trip. Hence every red from 1
// to 255 has to come out as it went in.
TEST_F(CaeVisuals, NoColourFadesFromFileToFile) {
    for (int red = 1; red < 256; ++red) {
        const std::string text =
            document(legend("<Color R=\"" + std::to_string(red) + R"(" G="0" B="0"></Color><Text>a</Text>)"));
        ASSERT_EQ(rewritten(text), text);
    }
}

TEST_F(CaeVisuals, ReadWhatOthersWrite) {
    const std::string bar = R"(<Colorbar level="smooth" format="description">)" + floating;
    const std::string half = R"(color_value="normalized" R="0.5" G="0" B="1")";
    // Input on the left, what is written for it on the right. Among the rules: reading ends at a
    // second Colorbar, so the Legend behind it is lost as well; %20 is decoded in a title but not
    // in a Text, where &gt; too counts as plain characters; lists with too many or unreadable
    // numbers give zeros; a Level of " 2x" is 2, and its red of 999 costs it the whole colour;
    // sublevels are sorted by id.
    const std::pair<std::string, std::string> cases[] = {
        {"<?xml version=\"1.0\"?>\n <JT_CAE version=\"1\"/>", document("")},
        {document(R"(<Colorbar level="smooth"/><Legend title="a%20b"/><Legend title=""/>)"),
         document(bar + "</Colorbar>" + legend("", R"( title="a b")") + legend("", R"( title="")"))},
        {document("<Colorbar></Colorbar><Colorbar></Colorbar><Legend></Legend>"),
         document(bar + "</Colorbar>")},
        {document("<Legend><Color " + half + "/><Text>%20&gt;</Text></Legend>"),
         document(legend("<Color " + half + "></Color><Text>%20&amp;gt;</Text>"))},
        {document(R"(<Legend><Format position="1 2 3" extent="1 2 x 3 4"/></Legend>)"), document(legend(""))},
        {document(R"(<Colorbar><Level value=" 2x" R="999" G="0" B="0"><Sublevel id="1" R="1" G="1" B="1"/>)"
                  R"(<Sublevel id="0"/></Level></Colorbar>)"),
         document(bar + R"(<Level value="2" id="0"><Sublevel id="0" R="0" G="0" B="0"></Sublevel>)"
                        R"(<Sublevel id="1" R="1" G="1" B="1"></Sublevel></Level></Colorbar>)")},
        {R"(<JT_CAE version="1"><Legend title="open></Legend>)", document(legend("", R"( title="open")"))},
        {R"(<JT_CAE version="2.0"><Legend></Legend></JT_CAE>)", document("")},
        {document(R"(<Colorbar display="none"></Colorbar>)"), "unreadable"},
        {document(R"(<Legend><Color R="1"></Color></Legend>)"), "unreadable"},
        {"<Other></Other>", "unreadable"},
        {"", "unreadable"}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(rewritten(text), expected) << text;

    const std::string whole = textOf(caeVisuals());
    // Cuts the text at every length. The results don't matter here, only that the reader comes to
    // an end with each of them.
    for (std::size_t size = 0; size < whole.size(); ++size) rewritten(whole.substr(0, size));
    std::string endless = R"(<JT_CAE version="1">)";
    // 40,000 elements are opened and none is closed. A reader that went one call deeper for each
    // could run out of stack.
    for (int i = 0; i < 20'000; ++i) endless += "<Colorbar><Legend>";
    EXPECT_EQ(rewritten(endless), document(bar + legend("") + "</Colorbar>"));
}

TEST_F(CaeVisuals, KeepTheTextOfTheirFileUntilSomethingChanges) {
    // The short version number and the blank after the root are things that the writer would not
    // produce, so an unchanged text at the end proves that nothing was written anew.
    const std::string text =
        R"(<JT_CAE version="1"> <Colorbar><Legend><Text>a</Text></Legend></Colorbar></JT_CAE>)";
    const auto cae = from(text), twin = from(text);
    VorCaeColorbar* bar = nullptr;
    VorCaeLegend* legend = nullptr;
    EXPECT_FALSE(cae->getColorbar(bar));
    ASSERT_TRUE(cae->_ensureCAE() && cae->getColorbar(bar) && bar->getLegend(legend));
    // These set what is already there, so they succeed without counting as a change. The && needs
    // each of them to return true.
    EXPECT_TRUE(legend->setString(0, "a") && legend->setColor(0, 0, 0, 0) && bar->setTitle("") &&
                cae->setColorbar(bar));
    // Refused calls must not touch the text either. All of them run, because || goes on as long as
    // the result is false.
    EXPECT_FALSE(bar->setType(VorCaeColorbar::VorCaeColorbarType(0)) ||
                 legend->setFormat(V::VorCaeFormat(3)) || bar->addLevel(1, 1.5f, 0, 0) ||
                 legend->appendString("", 0, 0, 0) || bar->setFormatExtents(5, 1, 0, 0) ||
                 legend->removeString(1, 1) || cae->insertLegend(legend, 1));
    EXPECT_EQ(textOf(cae), text);

    // From here on the legend belongs to the colorbar of cae and to twin at once.
    ASSERT_TRUE(twin->_ensureCAE() && twin->appendLegend(legend));
    EXPECT_FALSE(twin->appendLegend(legend));
    // Makes twin produce its text before the change, so that a text kept too long would show up
    // below.
    textOf(twin);
    legend->setString(0, "changed");
    EXPECT_THAT(textOf(cae), HasSubstr("changed"));
    EXPECT_THAT(textOf(twin), HasSubstr("changed"));
    EXPECT_TRUE(twin->removeLegend(legend) && twin->clearLegends());
    EXPECT_THAT(textOf(twin), testing::Not(HasSubstr("changed")));
}

TEST_F(CaeVisuals, TakeALegendAndALevelAgainOnceTheyAreGone) {
    const auto cae = from(document(R"(<Colorbar><Level value="0" R="0" G="0" B="0"/></Colorbar>)" +
                                   legend("") + legend("") + legend("")));
    VorCaeColorbar* bar = nullptr;
    VorCaeLegend *last = nullptr, *found = nullptr;
    ASSERT_TRUE(cae->_ensureCAE() && cae->getColorbar(bar) && cae->getLegend(last, 2));
    // Holds a reference, so that the legend outlives its removal from the list and can be put in
    // again.
    const VorEntityPtr<VorCaeLegend> kept = last;
    EXPECT_FALSE(cae->insertLegend(last, 0));
    EXPECT_TRUE(cae->removeLegend(last) && cae->insertLegend(last, 1) && cae->getLegend(found, 1));
    EXPECT_EQ(found, last);
    // Five are asked for, but only two follow from index 1 on. The count is cut to what is there,
    // and since that takes the legend out, removing it by pointer then fails.
    EXPECT_TRUE(cae->removeLegend(1, 5) && !cae->removeLegend(last) && cae->appendLegend(last));

    const double unknown = std::nan("");
    // Equal to the 0 that is already there, so it is a duplicate. A NaN equals nothing, not even
    // itself, and is taken twice.
    EXPECT_FALSE(bar->addLevel(-0.0, 0, 0, 0));
    EXPECT_TRUE(bar->addLevel(unknown, 0, 0, 0) && bar->addLevel(unknown, 0, 0, 0));
    EXPECT_TRUE(bar->removeLevel(0, 2) && bar->addLevel(-0.0, 0, 0, 0));
    int count = 0;
    // One level from the text and two NaN make three; two were removed and one was added, which
    // leaves 2.
    EXPECT_TRUE(bar->getNumLevels(count) && count == 2);
}

TEST_F(CaeVisuals, GoThroughFilesWithTheirNodes) {
    const auto part = models::part("beam"), broken = models::part("broken");
    part->setCAE(caeVisuals());
    broken->setCAE(from(document(R"(<Colorbar display="none"></Colorbar>)")));
    VorEntityPtr<VorHierarchy> root = models::assembly("frame", {part, broken}).get();
    // The second trip starts from what the first one brought back, so a loss that builds up would
    // be seen.
    for (int trip = 0; trip < 2; ++trip) {
        root = again(root);
        auto* frame = static_cast<VorAssembly*>(root.get());
        EXPECT_EQ(describeCae(*static_cast<VorPart*>(frame->child(0))),
                  "colorbar σ > 0 in N/mm² -1.5 250\nlegend <max>\n");
        VorCae* cae = nullptr;
        EXPECT_TRUE(frame->getCAE(cae) && cae && !cae->hasColorbar()); // it tells of those below
        auto* second = static_cast<VorPart*>(frame->child(1));
        // cae still points to that of the frame here, so the call has to reset it to null when it
        // fails. The part goes on saying that it has a CAE, though its text can't be read.
        EXPECT_TRUE(second->hasCAE() && !second->getCAE(cae) && !cae);
    }
}

TEST_F(CaeVisuals, KeepTheirAssemblyFromBeingReduced) {
    // An assembly with a single child, which the reduction could otherwise replace by that child,
    // and its visuals would go with it.
    const auto frame = models::assembly("frame", {models::part("beam")});
    frame->setCAE(caeVisuals());
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    EXPECT_EQ(describeCae(*static_cast<VorUnitHierarchy*>(again(frame).get())), describeCae(*frame));
}

} // namespace
