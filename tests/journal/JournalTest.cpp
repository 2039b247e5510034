/*
 * Runs library calls with the journal switched on and compares the text that lands in the file.
 * The Journal fixture supplies a path in a folder of its own, opens the journal there and hands
 * back the part of the file that one call added. Values builds on it, cutting a single parameter
 * or return value out of such an entry. Whether a journal is open, and how many inits are
 * outstanding, is state shared by the whole process, so tests have to leave it closed for the next
 * one.
 */
#include <quill/core/VorString.h>
#include <quill/core/VorVersion.h>
#include <quill/core/containers/_VorEntityStack.h>
#include <quill/journal/Call.h>

#include <Folder.h>
#include <Library.h>
#include <Xml.h>
#include <gmock/gmock.h>

#include <cstdlib>

using quill::Call;
using testing::HasSubstr;
using testing::Not;

namespace {

class Journal : public testing::Test {
  protected:
    // Inits are counted, and several tests leave one open, so this loops until none is left. It
    // runs before folder and path are destroyed, while the journal's place still exists.
    ~Journal() override {
        while (VorEntityFactory::initCount() > 0) VorEntityFactory::fini();
    }
    void start() {
        VorEntityFactory::init(VorEntityFactory::VorMARBEL_OFF, VorEntityFactory::VorENVIRONMENT_CURRENT,
                               path.c_str());
    }
    std::string read() { return contents(path); }
    // What one call added to the file.
    template <class F> std::string entry(F&& call) {
        // The journal is still open at both reads, so this relies on an entry having reached the
        // file by the time its Call is destroyed.
        const std::size_t before = read().size();
        call();
        return read().substr(before);
    }

    // Must stay ahead of path, whose initializer uses it; members are initialized in order of
    // declaration.
    const Folder folder;
    const std::string path = folder / "journal.xml";
};

TEST_F(Journal, IsWholeFromInitToFini) {
    // The second round opens the same path again after the last fini of the first.
    for (int run = 0; run < 2; ++run) {
        start();
        VorEntityFactory::init(); // counts, and is written like any call
        VorEntityFactory::fini();
        // The first fini only balances the nested init; this one brings the count to zero, and its
        // entry is expected right before the closing Journal tag.
        VorEntityFactory::fini();
        const std::string text = read();
        EXPECT_TRUE(isXml(text));
        EXPECT_THAT(
            text,
            HasSubstr(
                "traverseRootRefs=\"#id3\">\n<plm:Application id=\"id2\" name=\"Quill\" version=\"11."));
        // The root reference in the header, id3, is the entry of the outer init, so later calls
        // are numbered from id4.
        EXPECT_THAT(
            text, HasSubstr("</Header>\n<Function id=\"id3\" class=\"VorEntityFactory\" name=\"init\">\n"
                            "<Param use=\"input\" name=\"xtOption\" type=\"VorEntityFactory::marbelOption\" "
                            "value=\"VorEntityFactory::VorMARBEL_OFF\"/>\n"));
        EXPECT_THAT(text, HasSubstr("\n<VorEnvironment>\n"));
        EXPECT_TRUE(text.ends_with("name=\"fini\">\n</Function>\n</Journal>\n"));
    }
}

TEST_F(Journal, WithoutItsFileEverythingElseGoesOn) {
    std::ostringstream errors;
    std::streambuf* before = std::cerr.rdbuf(errors.rdbuf());
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_OFF, VorEntityFactory::VorENVIRONMENT_CURRENT,
                           "/no/such/folder/journal.xml");
    // Has to happen before errors goes out of scope, or std::cerr would keep writing to a
    // destroyed buffer.
    std::cerr.rdbuf(before);
    EXPECT_THAT(errors.str(), HasSubstr("Unable to open journal file."));
    EXPECT_FALSE(quill::journalOn);
    // The failed file does not undo the init: it still counts and still needs its fini.
    EXPECT_EQ(VorEntityFactory::initCount(), 1);
}

TEST_F(Journal, AnyTextLeavesItReadable) {
    ::setenv("VOR_POST_EXPORT_EXE", "run \"a<b\" & \x01\xFF", 1);
    // The variable has to be in place while init runs; it is removed straight after so that later
    // tests do not inherit it.
    start();
    ::unsetenv("VOR_POST_EXPORT_EXE");
    const VorUTF16 odd[] = {'a', 0xD800, 0xFFFE, 0xFFFF,
                            1,   'z',    0}; // a lone surrogate, and what XML has no place for
    for (const VorString& text : {VorString("<&\"'>\t\r\n]]>\x7F \u6f22"), VorString(odd)})
        VorEntityFactory::journalComment(text);
    // Sends one value down both paths, as an input parameter and as a return value.
    const auto write = [](const auto& value) {
        Call call("Test", "call");
        if (call) call.in("value", value);
        return call.result(value);
    };
    // Three different troubles: a control character, a lone \xE9 that is not UTF-8, and
    // well-formed UTF-8 for U+FFFF, which XML excludes.
    for (const char* text : {"<\"&>\x02", "caf\xE9", "\xEF\xBF\xBF"}) {
        write(text);
        write(reinterpret_cast<const unsigned char*>(text));
    }
    write('\0');
    // The root element is closed by the last fini, so the file is not whole XML before this.
    VorEntityFactory::fini();
    EXPECT_TRUE(isXml(read()));
}

TEST(XmlText, ReplacesWhatNoFileCanHold) {
    // \xE9 opens a three-byte sequence, but z cannot continue it, so one replacement stands for
    // \xE9 and z survives. The final \xC3 lacks its second byte and is replaced too.
    EXPECT_EQ(quill::escapeXml("a\x01\u00e4\uFFFE\xE9z\xC3"), "a\uFFFD\u00e4\uFFFD\uFFFDz\uFFFD");
}

TEST_F(Journal, HoldsOnlyOutermostCalls) {
    start();
    EXPECT_EQ(entry([] { VorEntityFactory::journalComment("a<b&\"c\""); }),
              "<Function id=\"id4\" class=\"VorEntityFactory\" name=\"journalComment\">\n"
              "<Param use=\"input\" name=\"comment\" type=\"const VorString&amp;\" "
              "value=\"a&lt;b&amp;&quot;c&quot;\"/>\n</Function>\n");
    // Neither nested call is written or takes a number: outer is id5 and the next call id6. Inner
    // is left by an exception, and its destructor must still restore the nesting, or the status()
    // call below would count as nested.
    const std::string outer = entry([] {
        Call call("Outer", "call");
        VorEntityFactory::journalComment("inner");
        try {
            Call failing("Inner", "raises");
            throw 1;
        } catch (int) {
        }
    });
    EXPECT_EQ(outer, "<Function id=\"id5\" class=\"Outer\" name=\"call\">\n</Function>\n");
    EXPECT_THAT(entry([] { VorVersion::status(); }), HasSubstr("id=\"id6\""));
    const std::string ended = entry([] {
        Call call("Outer", "call");
        // The Inner temporary lives to the end of the full expression, so it is destroyed after
        // the outer status is set but before the outer Call. The outer entry must still get its
        // return and closing tag.
        call.status(Call("Inner", "livesOnUntilTheOuterHasItsStatus").status(1));
    });
    EXPECT_TRUE(ended.ends_with("<Return type=\"int\" value=\"Vor_OK\"/>\n</Function>\n"));
}

class Values : public Journal {
  protected:
    Values() { start(); }
    template <class T> std::string parameter(const T& value) {
        const std::string text = entry([&] {
            Call call("C", "f");
            if (call) call.in("p", value);
        });
        // 9 is the length of the searched text, so the result starts at the type attribute. It
        // stops before the tag's end, which suits values written as a single element.
        const std::size_t from = text.find("name=\"p\" ") + 9;
        return text.substr(from, text.find("/>", from) - from);
    }
    template <class T> std::string result(T value) {
        // The temporary Call ends with this statement, which completes the entry before it is read
        // back.
        const std::string text = entry([&] { Call("C", "f").result(value); });
        const std::size_t from = text.find("<Return ") + 8;
        return text.substr(from, text.find("</Function>", from) - from);
    }
};

// Two classes with different type ids, so that a Leaf held as Node* shows whether the declared or
// the actual class gets written.
class Node : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(Node, VorHIERARCHY)
};
class Leaf : public Node {
  public:
    VOR_CLASS_TYPE(Leaf, VorPART)
};

TEST_F(Values, ReadAsTheirTypesSay) {
    // Floats are written with the digits their own type needs; widened to double, 0.1f would show
    // as 0.10000000149011612.
    EXPECT_EQ(parameter(0.1f), "type=\"float\" value=\"0.1\"");
    EXPECT_EQ(parameter(1.0 / 3), "type=\"double\" value=\"0.3333333333333333\"");
    EXPECT_EQ(parameter(1e-10), "type=\"double\" value=\"1e-10\"");
    EXPECT_EQ(parameter(100.0), "type=\"double\" value=\"100\"");
    EXPECT_EQ(parameter(true), "type=\"bool\" value=\"true\"");
    EXPECT_EQ(parameter('<'), "type=\"char\" value=\"<\"");
    EXPECT_EQ(parameter(static_cast<const char*>(nullptr)), "type=\"const char*\" value=\"NULL\"");
    // \xFF never occurs in UTF-8. Here the value is left out and flagged by an extra attribute,
    // whereas escapeXml puts in U+FFFD.
    EXPECT_EQ(parameter(static_cast<const char*>("\xFF")),
              "type=\"const char*\" value=\"\" encoding=\"unknown\"");
    EXPECT_EQ(parameter(VorInfo::VorWARN), "type=\"VorInfo::Streams\" value=\"VorInfo::VorWARN\"");
    EXPECT_EQ(parameter(VorInfo::Streams(17)), "type=\"VorInfo::Streams\" value=\"UNKNOWN (17)\"");
    EXPECT_EQ(parameter(VorEntity::VorPART), "type=\"VorEntity::TypeID\" value=\"VorEntity::VorPART\"");

    // A bool reads 1 as a return value but true as a parameter.
    EXPECT_EQ(result(true), "type=\"bool\" value=\"1\"/>\n");
    EXPECT_EQ(result(VorString("<")), "type=\"VorString\" value=\"&lt;\"/>");
    EXPECT_EQ(result(VorEntity::TypeID(116)), "type=\"VorEntity::TypeID\" value=\"VorEntity::VorNONE\"/>\n");
}

TEST_F(Values, EntitiesShowTheirNumberAndClass) {
    VorEntityPtr<Leaf> leaf = new Leaf;
    const std::string number = "value=\"" + std::to_string(leaf->allocIndex()) + "\"";
    EXPECT_EQ(parameter(static_cast<Node*>(leaf.get())), "type=\"Node*\" " + number);
    // A return value names the actual class first, VorPart from Leaf's type id, and the declared
    // one as baseType. A null pointer has no actual class, so just the declared type remains.
    EXPECT_EQ(result<Node*>(leaf), "type=\"VorPart*\" baseType=\"Node*\" " + number + "/>\n");
    EXPECT_EQ(result<Node*>(nullptr), "type=\"Node*\" value=\"NULL\"/>\n");
    EXPECT_EQ(parameter(leaf), "type=\"VorEntityPtr&lt;Leaf&gt;&amp;\" " + number);
    EXPECT_THAT(entry([&] { leaf->refCount(); }),
                HasSubstr("class=\"VorRefCounted\" name=\"refCount\" pointer=\"" +
                          std::to_string(leaf->allocIndex()) + "\" context=\"VorPart\">"));
}

// The stack may have held the only reference; the entry still names what it gave away.
TEST_F(Values, PoppedEntitiesAreNamed) {
    VorEntityPtr<VorEntityStack> stack = new _VorEntityStack;
    Leaf* leaf = new Leaf;
    // Read while the leaf surely exists; after pop() the raw pointer may dangle.
    const long number = leaf->allocIndex();
    stack->push(leaf);
    EXPECT_THAT(
        entry([&] { stack->pop(); }),
        HasSubstr("<Return type=\"VorPart*\" baseType=\"VorEntity*\" value=\"" + std::to_string(number)));
}

// A host's variable may hold anything before a getter has set it, and after one that failed.
TEST_F(Values, OutputsAreFollowedOnlyOnceTheyAreSet) {
    for (const int ok : {1, 0}) {
        // Following address 8 would crash, and so would reading 99999 elements from it, so the
        // test fails loudly if an unset output is touched.
        Node* node = reinterpret_cast<Node*>(8);
        int count = 99999;
        float* values = reinterpret_cast<float*>(8);
        float two[] = {1, 0.5f};
        const std::string text = entry([&] {
            Call call("C", "get");
            if (call) {
                // The variables are registered before they are set: the entry shows them once as
                // input, without following them, and again as output with what they hold at the
                // end.
                call.out("node", node);
                call.outArray("values", &count, &values);
            }
            // Leaves before the assignments, so the bad pointers are still there when the entry is
            // completed; the status is what keeps them from being followed.
            if (!ok) return call.status(0);
            node = nullptr;
            count = 2;
            values = two;
            return call.status(1);
        });
        EXPECT_THAT(text, HasSubstr("use=\"input\" name=\"node\" type=\"Node*\" value=\"NULL\""));
        EXPECT_THAT(text, HasSubstr("use=\"input\" name=\"values\" type=\"float*\" value=\"\""));
        EXPECT_THAT(text, HasSubstr("use=\"output\" name=\"values\" type=\"float*\" value=\"" +
                                    std::string(ok ? "1 0.5" : "") + "\""));
        EXPECT_THAT(text, HasSubstr(ok ? "Vor_OK" : "Vor_ERROR"));
        // Recording must not change the caller's variable, even though a failed call's input is
        // written as NULL.
        EXPECT_EQ(node, ok ? nullptr : reinterpret_cast<Node*>(8));
    }
}

} // namespace

struct Span {
    float from, to;
};
namespace quill {
// Tells the journal how to write a Span: hasFields turns it into nested Field elements, in the
// order listed here, instead of a value attribute.
JournalValue describe(const Span& span) {
    return {.type = "Span",
            .text = "",
            .hasFields = true,
            .fields = {{"from", describe(span.from)}, {"to", describe(span.to)}}};
}
} // namespace quill

namespace {

TEST_F(Values, ArraysListTheirElements) {
    const VorString texts[] = {"x", "", "<"};
    const Span spans[] = {{1, 2}};
    const std::string text = entry([&] {
        Call call("C", "f");
        if (!call) return;
        call.array("texts", 3, texts);
        call.array("spans", 1, spans);
        // A null array with a count of 3 must not be read; it gives an empty value.
        call.array("none", 3, static_cast<Node**>(nullptr));
    });
    // Quotes around the elements keep the empty second one visible among the three.
    EXPECT_THAT(text, HasSubstr("type=\"VorString*\" value=\"&quot;x&quot; &quot;&quot; &quot;&lt;&quot;\""));
    EXPECT_THAT(text, HasSubstr("name=\"spans\" type=\"Span*\">\n<Field name=\"spans[0]\" type=\"Span\">\n"
                                "<Field name=\"from\" type=\"float\" value=\"1\"/>\n"
                                "<Field name=\"to\" type=\"float\" value=\"2\"/>\n</Field>\n</Param>\n"));
    EXPECT_THAT(text, HasSubstr("name=\"none\" type=\"Node**\" value=\"\"/>"));
}

} // namespace
