/*
 * Tests the parser with a small language of its own: a context is entered and left by its
 * patterns, and the actions inside it call back into the test. The fixture writes each text to a
 * file, parses it, and the callbacks append what they meet to one shared string, which is then
 * compared as a whole. That string outlives a single test and a single parse, so it must be
 * cleared wherever earlier output would be in the way. Further tests read from the parser inside a
 * callback, change patterns between two runs, or match an action without any context.
 */
#include "Library.h"
#include <Folder.h>

#include <quill/config/VorParserAction.h>
#include <quill/config/VorParserContext.h>
#include <quill/core/VorEntityPtr.h>

namespace {

std::string heard; // by the callbacks

/// A parser for small inventories: "shelf NAME ... end" with "bolts NUMBER" inside.
struct ParserTest : LibraryTest {
    using Control = VorParser::ParserControl;

    Folder folder;
    VorEntityPtr<VorParser> parser = VorEntityFactory::createParser();
    VorEntityPtr<VorParserContext> shelf =
        VorEntityFactory::createParserContext("shelf", "end", enter, leave);

    ParserTest() {
        // The string is global because the callbacks are plain functions without access to the
        // fixture, so it still holds what the test before has left.
        heard.clear();
        parser->addContext(shelf);
        shelf->addAction(VorEntityFactory::createParserAction("bolts", count));
        // "stock" has no callback and is the tail of "in stock". Where both could match, the
        // longer pattern has to win, or nothing would be heard.
        shelf->addAction(VorEntityFactory::createParserAction("stock", nullptr));
        shelf->addAction(VorEntityFactory::createParserAction("in stock", [](VorParser*) {
            heard += "stock ";
            return VorParser::VorPARSER_CONTINUE;
        }));
    }

    int parse(const std::string& text, const char* name = "text") {
        // The stream is a temporary that closes at the end of this statement, so the text is
        // complete in the file before the parser opens it.
        std::ofstream(folder / name, std::ios::binary) << text;
        return parser->parse((folder / name).c_str());
    }

    // Takes the word after "shelf" as the name and marks a missing one: "(" with a name, "(?"
    // without.
    static Control enter(VorParser* parser) {
        VorString name;
        parser->getNext(name, 0);
        heard += "(" + std::string(name.length() ? "" : "?");
        return VorParser::VorPARSER_CONTINUE;
    }
    static Control leave(VorParser*) {
        heard += ") ";
        return VorParser::VorPARSER_CONTINUE;
    }
    // getNext passes over words that are no number: "bolts\tabout 14" gives 14.
    static Control count(VorParser* parser) {
        int number = 0;
        parser->getNext(number);
        heard += std::to_string(number) + " ";
        return VorParser::VorPARSER_CONTINUE;
    }
};

TEST_F(ParserTest, callsTheHostWherePatternsStand) {
    // What follows # on a line is a comment, so 13 is not heard. The rest gives "(", "12 ", "14 "
    // and ") " in turn.
    EXPECT_EQ(parse("shelf A\n bolts 12 # bolts 13\n bolts\tabout 14\nend\n"), 1);
    EXPECT_EQ(heard, "(12 14 ) ");
    heard.clear();
    // "in stock" is found although a line break stands between its words.
    parse("bolts 1 shelf B nuts in\n  stock end bolts 2\n"); // outside a shelf nothing counts
    EXPECT_EQ(heard, "(stock ) ");
}

TEST_F(ParserTest, beginsEachFileAfreshWhateverTheLastOneLeftOpen) {
    // The texts stop inside a shelf, right after a pattern, or close more than they opened. The
    // "(" heard afterwards proves that shelf B was entered anew and not taken for part of the old
    // one.
    for (const char* broken : {"shelf A\n bolts 1\n", "shelf A\nend", "shelf A bolts", "shelf A\nend\n",
                               "end\nend\n", "shelf A\nshelf"}) {
        parse(broken);
        heard.clear();
        EXPECT_EQ(parse("shelf B\n bolts 2\nend\n"), 1);
        EXPECT_EQ(heard, "(2 ) ") << "after " << broken;
    }
}

TEST_F(ParserTest, reportsLinesThatNothingMatches) {
    const Messages warnings;
    parse("shelf A\n\tnuts = 1\n bolts 2\nscrews # 3\n{ anything\nend\n");
    const std::string text = warnings.text();
    // The report gives the number of the line and the line itself with its tab.
    EXPECT_NE(text.find("line#2 :\n> \n\tnuts = 1\n"), std::string::npos) << text;
    // A line with a # behind its text and one that begins with { are passed over without a report.
    EXPECT_EQ(text.find("screws"), std::string::npos);
    EXPECT_EQ(text.find("anything"), std::string::npos);
    EXPECT_EQ(heard, "(2 ) ");
}

// getLast searches backwards through the text before the pattern and leaves it there, so several
// calls can read the same word: unit and last both get the x. The double passes over x to reach
// -1.5e-3, and the long takes the -3 at the end of that same number.
TEST_F(ParserTest, handsOutWhatStoodBeforeAPattern) {
    shelf->addAction(VorEntityFactory::createParserAction("metres", [](VorParser* parser) {
        double length = 0;
        VorString unit;
        char last = 0;
        long none = 5;
        EXPECT_EQ(parser->getLast(length), 1);
        EXPECT_EQ(parser->getLast(unit), 1);
        EXPECT_EQ(parser->getLast(last), 1);
        EXPECT_EQ(length, -0.0015);
        EXPECT_EQ(unit, VorString("x"));
        EXPECT_EQ(last, 'x');
        EXPECT_EQ(parser->getLast(none), 1);
        EXPECT_EQ(none, -3);
        return VorParser::VorPARSER_CONTINUE;
    }));
    parse("shelf A\n size=-1.5e-3 x metres\n end\n");
}

TEST_F(ParserTest, takesTheLastWordOfWhatAHostAdds) {
    VorString word;
    parser->addUnusedItem("two words ");
    // Blanks alone hold no word, so the last word still comes from the text before.
    parser->addUnusedItem("  ");
    EXPECT_EQ(parser->getLast(word), 1);
    EXPECT_EQ(word, VorString("words"));
    parser->clearUnusedItems();
    EXPECT_EQ(parser->getLast(word), 0);
}

TEST_F(ParserTest, readsOnInTheFile) {
    shelf->addAction(VorEntityFactory::createParserAction("read", [](VorParser* parser) {
        float real = 0;
        char character = 0;
        VorString text;
        int number = 5;
        EXPECT_EQ(parser->fileOk(), 1);
        // Passes over 1 and 2 together with the word between them, so that .5 is next.
        EXPECT_EQ(parser->skipNext(0, 2), 1);
        EXPECT_EQ(parser->getNext(real), 1);
        EXPECT_EQ(real, 0.5f);
        EXPECT_EQ(parser->getNext(character), 1);
        EXPECT_EQ(character, 'm');
        // With 1 the rest of the line is read, leading blank included; with 0 a single word.
        EXPECT_EQ(parser->getNext(text, 1), 1);
        EXPECT_EQ(text, VorString(" the rest"));
        EXPECT_EQ(parser->getNext(text, 0), 1);
        EXPECT_EQ(text.length(), 5000);
        // The long word was read without its line end, so the rest of that line is empty and the
        // next call gets "last".
        EXPECT_EQ(parser->getNext(text, 1), 1);
        EXPECT_EQ(text.length(), 0);
        EXPECT_EQ(parser->getNext(text, 1), 1);
        EXPECT_EQ(text, VorString("last"));
        EXPECT_EQ(parser->getNext(text, 1), 0);
        EXPECT_EQ(parser->getNext(number), 0);
        // A failed read sets the number to 0 and does not leave the 5.
        EXPECT_EQ(number, 0);
        EXPECT_EQ(parser->foundEOF(), 1);
        return VorParser::VorPARSER_CONTINUE;
    }));
    parse("shelf A read 1 and 2 .5m the rest\n" + std::string(5000, 'y') + "\nlast");
    // After parse the file is closed, but the parser still knows that it came to the end.
    EXPECT_EQ(parser->fileOk(), 0);
    EXPECT_EQ(parser->foundEOF(), 1);
}

TEST_F(ParserTest, canReadAnotherFileInTheMiddleOfOne) {
    std::ofstream(folder / "more") << "bolts 7\n";
    // Static, because a lambda used as a plain function pointer can't capture a local variable.
    static std::string more;
    more = (folder / "more").string();
    shelf->addAction(VorEntityFactory::createParserAction("include", [](VorParser* parser) {
        // The inner file has no shelf of its own, yet its bolts count: the context that is open
        // stays open. Afterwards the outer file goes on behind "include" with bolts 8.
        parser->parse(more.c_str());
        return VorParser::VorPARSER_CONTINUE;
    }));
    parse("shelf A\n include\n bolts 8\nend\n");
    EXPECT_EQ(heard, "(7 8 ) ");
}

TEST_F(ParserTest, followsPatternsThatChange) {
    const auto newAction = [](const char* pattern, ParserTest::Control (*callback)(VorParser*)) {
        return VorEntityPtr<VorParserAction>(VorEntityFactory::createParserAction(pattern, callback));
    };
    // The comma returns its right side, so the callback adds its letter and then tells the parser
    // to go on.
    const auto a =
        newAction("red nuts", [](VorParser*) { return heard += "a", VorParser::VorPARSER_CONTINUE; });
    const auto b =
        newAction("big nuts", [](VorParser*) { return heard += "b", VorParser::VorPARSER_CONTINUE; });
    const auto hear = [this](const char* text) {
        heard.clear();
        parse("shelf A " + std::string(text) + " end\n");
        return heard;
    };
    // The fixture has filled places 0 to 2, so a stands at 3 and 5 and b at 4. Being there twice
    // does not make a heard twice.
    for (VorParserAction* action : {a.get(), b.get(), a.get()}) shelf->addAction(action);
    EXPECT_EQ(hear("red nuts big nuts nuts"), "(ab) ");
    // Two blanks separate words just as one does, so a and b now have the same pattern and the one
    // that stands first is called.
    b->setRegExpr("red  nuts");
    EXPECT_EQ(shelf->matchAction("red nuts"), a);
    EXPECT_EQ(hear("red nuts big nuts"), "(a) ");
    shelf->deleteAction(3); // the first place of a
    EXPECT_EQ(shelf->matchAction("red nuts"), b);
    a->setRegExpr("nuts");
    // b takes "red nuts" as a whole. After "big", which nothing matches, the shorter pattern of a
    // gets the last word.
    EXPECT_EQ(hear("red nuts big nuts"), "(ba) ");
    shelf->deleteAction(a);
    EXPECT_EQ(hear("red nuts nuts"), "(b) ");
    // An action that was taken out can still be changed, but the shelf no longer answers to it.
    EXPECT_EQ(a->setRegExpr("red nuts"), 1);
    EXPECT_EQ(shelf->matchAction("nuts"), nullptr);
}

TEST_F(ParserTest, comparesWordsByItsDelimiters) {
    VorEntityPtr<VorParserAction> action = VorEntityFactory::createParserAction("two  words", nullptr);
    EXPECT_EQ(action->matchAction("\ttwo words\n"), 1); // before any file was read
    EXPECT_EQ(action->matchAction("two"), 0);
    EXPECT_EQ(action->matchAction(""), 0);
    // The action was never added to this parser, yet it follows the delimiters once a file is
    // parsed. With only the comma as delimiter, "two  words" is a single word including its two
    // blanks, so the text with one blank differs. When the parser is gone, blanks separate words
    // again.
    parser->setDelimiters(",");
    parse("shelf");
    EXPECT_EQ(action->matchAction("two words"), 0);
    EXPECT_EQ(action->matchAction(",two  words,"), 1);
    parser = nullptr;
    EXPECT_EQ(action->matchAction("two words"), 1);
    EXPECT_EQ(action->setRegExpr(""), 0);
}

} // namespace
