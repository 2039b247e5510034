/*
 * Checks the helpers that turn exceptions of the core layer into plain results. callCore answers
 * whether an object came out and no error was thrown, and the last error can be read from
 * JtErrorState afterwards. The report functions write an error message and, when they are given a
 * list, add a fault to it.
 */
#include <quill/core/CoreCalls.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/storage/JtPartition.h>

#include <Library.h>

using namespace quill;

namespace {

class Made : public JtBase {};

TEST(CoreCalls, SucceedOnlyWithAnObjectAndNoError) {
    Jt::SharedPtr<Made> out = new Made;
    EXPECT_TRUE(callCore(out, [](auto& made) { made = new Made; }));
    EXPECT_TRUE(out);
    // out still holds the object of the call before. It is emptied although the function sets
    // nothing, so an old object can't pass for a new one.
    EXPECT_FALSE(callCore(out, [](auto&) {}));
    EXPECT_FALSE(out);
    EXPECT_FALSE(callCore(out, [](auto& made) {
        // Set before the throw, yet dropped: a failure never hands out a half-finished object.
        made = new Made;
        Jt::throwStdError(JtCORRUPT_FILE);
    }));
    EXPECT_FALSE(out);
    EXPECT_FALSE(callCore(out, [](auto& made) {
        made = new Made;
        Jt::throwStdException(JtREAD);
    }));
    EXPECT_FALSE(out);
    EXPECT_EQ(JtErrorState::error()->code(), JtREAD);
}

TEST(CoreCalls, MissingFilesRaiseNothing) {
    Jt::SharedPtr<JtPartition> root = new JtPartition;
    EXPECT_FALSE(openPartitionFile("/no/such/folder", "part.jt", nullptr, root));
    EXPECT_FALSE(root);
    EXPECT_EQ(JtErrorState::error()->code(), JtNO_FILE);
}

class CoreReports : public LibraryTest {};

TEST_F(CoreReports, BecomeMessagesAndFaults) {
    VorEntityPtr<VorEntityList> faults = new _VorEntityList;
    Messages errors(VorInfo::VorERROR);
    const Jt::StdException exception(JtREAD, std::source_location::current());
    reportException("import", faults, VorFault::VorIMPORT_CATEGORY, nullptr, exception);
    reportUnknownException("import", faults, VorFault::VorIMPORT_CATEGORY, nullptr);
    reportUnknownException("import", nullptr, VorFault::VorIMPORT_CATEGORY, nullptr);
    // The search for the next "ERROR" starts at 1 to pass over the one at the front, which cuts
    // off the later reports.
    EXPECT_EQ(errors.text().substr(0, errors.text().find("ERROR", 1)),
              "ERROR: import\nException occurred in call hierachy: File read operation failed.\n");
    // Three reports but two faults, as the last call had no list.
    ASSERT_EQ(faults->length(), 2);
    const VorFault& fault = static_cast<VorFault&>(*(*faults)[0]);
    EXPECT_EQ(fault.getCode(), VorFault::VorFILE_OPEN_FAULT);
    EXPECT_EQ(fault.getSeverity(), VorFault::VorEXCEPTION_SEVERITY);
    EXPECT_EQ(fault.getContextString(), VorString("import"));
}

} // namespace
