/*
 * Checks how faults are made, what they hold and how errors of the core layer are translated to
 * them. addFault builds a fault from a kind, a text, entities and a context, and puts it into the
 * host's list. The tests read everything back through the getters and use reference counts to see
 * who still holds the entities. The last test goes through a table of core errors, including
 * numbers that have no text of their own.
 */
#include <quill/core/Faults.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/tarn/base/Errors.h>

#include <Library.h>

namespace {

using Faults = LibraryTest;

// Three values that the first test reads back one by one, so a mix-up between them would show.
constexpr quill::FaultKind kind{VorFault::VorLOD_FAULT, VorFault::VorWARNING_SEVERITY,
                                VorFault::VorEXPORT_CATEGORY};

TEST_F(Faults, TellWhatHappenedToWhom) {
    const VorEntityPtr<VorEntityList> faults = new _VorEntityList;
    VorEntityPtr<VorEntityList> a = new _VorEntityList, b = new _VorEntityList;
    // Without a list the call does nothing and keeps no reference to a, as the count at the end
    // confirms.
    quill::addFault(nullptr, kind, "nobody listens", a);
    // The two numbers become the context text, joined by a colon. Of the entities a and b, the
    // first is also the one that getContextEntity() returns.
    quill::addFault(faults, kind, "bad level", a, {3, 7}, b);
    ASSERT_EQ(faults->length(), 1);

    const auto* fault = static_cast<VorFault*>((*faults)[0]);
    EXPECT_EQ(fault->getCode(), VorFault::VorLOD_FAULT);
    EXPECT_EQ(fault->getSeverity(), VorFault::VorWARNING_SEVERITY);
    EXPECT_EQ(fault->getCategory(), VorFault::VorEXPORT_CATEGORY);
    EXPECT_EQ(fault->getMessage(), "bad level");
    EXPECT_EQ(fault->getContextString(), "3:7");
    EXPECT_EQ(fault->getContextEntity(), a);

    VorEntityList* entities = nullptr;
    ASSERT_EQ(fault->getContextEntities(entities), 1);
    // Takes a reference before the faults are cleared. The final count of 2 for a is the test's
    // own pointer and its place in this list; a fault still holding it would add another.
    const VorEntityPtr<VorEntityList> mine = entities;
    faults->clear(); // the entities live on in the host's own list
    EXPECT_EQ(mine->length(), 2);
    EXPECT_EQ(a->refCount(), 2);
}

TEST_F(Faults, MayConcernNoEntity) {
    const VorEntityPtr<VorEntityList> faults = new _VorEntityList;
    quill::addFault(faults, kind, "no entity", nullptr, 0.5f);
    const auto* fault = static_cast<VorFault*>((*faults)[0]);
    // Starts with a real list to show that a fault without entities sets it to null as well as
    // answering 0.
    VorEntityList* entities = faults;
    EXPECT_EQ(fault->getContextString(), "0.5");
    EXPECT_EQ(fault->getContextEntity(), nullptr);
    EXPECT_EQ(fault->getContextEntities(entities), 0);
    EXPECT_EQ(entities, nullptr);
}

TEST_F(Faults, CopyIsEmpty) {
    const VorEntityPtr<VorFault> fault =
        quill::createFault(kind.code, kind.severity, kind.category, "text", nullptr, nullptr, "context");
    // Copying takes over neither code nor text, although the source has both.
    const VorEntityPtr<VorFault> copy = new VorFault(*fault);
    EXPECT_EQ(copy->getCode(), VorFault::VorUNSET_FAULT);
    EXPECT_TRUE(copy->getMessage().isEmpty());
    EXPECT_EQ(copy->getContextEntity(), nullptr);
}

TEST_F(Faults, TranslateFailuresOfTheCoreLayer) {
    struct Case {
        // An int, so that numbers without a named error fit in as well.
        int core;
        const char* text;
        VorFault::FaultCode code;
    };
    for (const Case& c : std::initializer_list<Case>{
             {JtREAD, "File read operation failed.", VorFault::VorFILE_OPEN_FAULT},
             {JtDISK_FULL, "No space left on device.", VorFault::VorFILE_DISKFULL_FAULT},
             {JtDIVISION_BY_ZERO, "Floating point divide by zero error.", VorFault::VorFLOATING_POINT_FAULT},
             {JtRUNNING, "Operation already running.", VorFault::VorUNKNOWN_FAULT},
             {27, "Unhandled exception case!", VorFault::VorUNKNOWN_FAULT},
             {39, "Unhandled exception case!", VorFault::VorUNKNOWN_FAULT},
             {-1, "Unhandled exception case!", VorFault::VorUNKNOWN_FAULT},
         }) {
        // The earlier text shows that the message is replaced in each case, even for an unknown
        // number. A known text doesn't promise a fault code of its own: JtRUNNING has one and
        // still maps to the unknown fault.
        VorString message("before");
        EXPECT_EQ(quill::coreErrorToFault(Jt::StdException(c.core, std::source_location::current()), message),
                  c.code);
        EXPECT_EQ(message, c.text);
    }
}

} // namespace
