/*
 * Checks the JSON writer and parser against each other and against text from elsewhere. Values are
 * built in memory, written, parsed and compared, and malformed text must make the parser return
 * false. Asking a value for the wrong type throws instead.
 */
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/text/JSON.h>

#include <gtest/gtest.h>

#include <limits>

using namespace Jt::JSON;

namespace {

std::string text(const JSONArray& array) {
    std::string out;
    EXPECT_TRUE(JSONWriter::serialize(out, array));
    return out;
}

} // namespace

TEST(JSON, ReadsBackWhatItWrote) {
    JSONObject object;
    object.addMember("quote \" back \\ line\n\x01", "caf\u00E9 \U0001D11E");
    object.addMember("number", 0.1);
    JSONArray inner, array;
    inner.append(-3.0);
    array.append(inner);
    array.append(object);
    array.append(JSONObject());

    JSONValue read;
    // The text is a temporary that is gone after this statement, so read must own what it holds.
    ASSERT_TRUE(JSONParser(text(array)).array(read));
    EXPECT_EQ(text(read.array()), text(array));
    EXPECT_EQ(read.array()[1].object()["quote \" back \\ line\n\x01"].string(), "caf\u00E9 \U0001D11E");
    EXPECT_EQ(read.array()[1].object()["number"].number(), 0.1);
}

TEST(JSON, ReadsWhatOthersWrite) {
    JSONValue read;
    ASSERT_TRUE(
        JSONParser(" [ \"\\u00e9\\uD834\\uDD1E\\/\" , 1e3,null, {\"a\" : true, \"a\":[ ]} ]\n").array(read));
    EXPECT_EQ(read.array()[0].string(), "\u00E9\U0001D11E/");
    EXPECT_EQ(read.array()[1].number(), 1000);
    EXPECT_EQ(read.array()[3].object()["a"].kind(), JSONValue::tArray);
    EXPECT_EQ(read.array()[3].object()["missing"].kind(), JSONValue::tEmpty);
    EXPECT_THROW(read.array()[0].number(), Jt::StdException);
}

TEST(JSON, RefusesWhatIsNoArray) {
    for (const std::string bad :
         {"", "{}", "3", "[", "[1", "[1,]", "[1 2]", "[\"a]", "[\"\\q\"]", "[\"\\u12\"]", "{\"a\":1}",
          "[{\"a\"}]", "[{a:1}]", "[inf]", "[-]", "[1e999]", "[] []", "[\"\xC0\x80\"]"}) {
        JSONValue read;
        EXPECT_FALSE(JSONParser(bad).array(read)) << bad;
    }
    JSONValue read;
    EXPECT_TRUE(JSONParser(std::string(100, '[') + std::string(100, ']')).array(read));
    // A million open brackets must end in a refusal, not in recursion as deep as the input asks
    // for.
    EXPECT_FALSE(JSONParser(std::string(1000000, '[')).array(read));

    JSONArray infinite;
    infinite.append(std::numeric_limits<double>::infinity());
    std::string out;
    // JSON has no notation for infinity, so the writer reports failure.
    EXPECT_FALSE(JSONWriter::serialize(out, infinite));
}
