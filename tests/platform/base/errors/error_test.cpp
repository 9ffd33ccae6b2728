/*
 * Checks how raised error codes travel as exceptions and when the user gets to see a box. The
 * fixture installs a box that counts its calls and answers Retry a set number of times, and a
 * helper turns whatever was thrown into a plain code. The tests then combine boxes, retries,
 * expected codes and quiet scopes and compare the code with the count.
 */
#include "platform/base/errors/error.h"

#include <gtest/gtest.h>

#include <cerrno>

#include "platform/base/errors/expected_error.h"

namespace {

// Gives 0 when the work returns normally, so a retried error that comes back reads as 0 here.
int Raised(const std::function<void()>& work) {
    try {
        work();
    } catch (const ProgramError& error) {
        return error.code();
    }
    return 0;
}

struct Errors : testing::Test {
    int boxes = 0;
    int retries = 0;  // how often the user says Retry before Cancel
    Errors() {
        Error_SetBox([this](const std::u16string& text, bool can_retry) {
            EXPECT_FALSE(text.empty());
            ++boxes;
            // True means Retry. An error that cannot be retried uses up none of the retries,
            // because the right side is then not evaluated.
            return can_retry && retries-- > 0;
        });
    }
    // The box captures this fixture, so it must be gone before the fixture is.
    ~Errors() { Error_SetBox(nullptr); }
};

}  // namespace

TEST_F(Errors, AreShownOnceAndAlwaysHaveACode) {
    EXPECT_EQ(Raised([] { Error(530); }), 530);
    EXPECT_EQ(Raised([] { ErrorLongJmp(527); }), 527);
    EXPECT_EQ(boxes, 1);                     // passing on shows nothing
    EXPECT_EQ(Raised([] { Error(0); }), 1);  // 0 would read as "no error"
}

TEST_F(Errors, RetryReturnsAndCancelThrowsWithoutASecondBox) {
    retries = 2;
    int attempts = 0;
    EXPECT_EQ(Raised([&] {
                  for (;; ++attempts) Error(127, 1);
              }),
              127);
    // Two boxes are answered with Retry and the third with Cancel, which throws before the counter
    // rises again.
    EXPECT_EQ(attempts, 2);
    EXPECT_EQ(boxes, 3);
    Error_SetBox(nullptr);  // nobody there to answer
    EXPECT_EQ(Raised([] { Error(127, 1); }), 127);
}

TEST_F(Errors, WhoExpectsOneHidesNoOther) {
    const ErrorExpected damage(523);
    { const ErrorExpected inner(101); }
    // The inner expectation has ended by now without taking the outer one for 523 with it.
    EXPECT_EQ(Raised([] { Error(523); }), 523);
    EXPECT_EQ(boxes, 0);
    retries = 1;
    EXPECT_EQ(Raised([] { Error(518, 1); }), 0);
    EXPECT_EQ(boxes, 1);
}

TEST_F(Errors, SomeAreSilentAndQuietScopesNest) {
    for (int code : {101, 134, 534}) EXPECT_EQ(Raised([&] { Error(code); }), code);
    {
        ErrorQuiet outer;
        { ErrorQuiet inner; }
        // The inner scope is over but the outer still holds. With no box to answer Retry, the
        // error is thrown.
        EXPECT_EQ(Raised([] { Error(524, 1); }), 524);
    }
    EXPECT_EQ(boxes, 0);
    EXPECT_EQ(Raised([] { Error(524); }), 524);
    EXPECT_EQ(boxes, 1);
}

TEST_F(Errors, ATryEndsAllButTheGravest) {
    EXPECT_FALSE(Error_Try([] { Error(530); }));
    EXPECT_TRUE(Error_Try([] {}));
    EXPECT_EQ(boxes, 0);
    // Unlike 530 above, this code passes through the try and reaches the helper.
    EXPECT_EQ(Raised([] { Error_Try([] { Error(702); }); }), 702);
}

TEST_F(Errors, LevelsDecideWhatCallersMayClear) {
    for (int code : {101, 102, 103, 104, 105, 125, 126, 163, 164, 209, 520, 532})
        EXPECT_LT(ErrorLevel(code), 5) << code;
    for (int code : {161, 518, 519, 524}) EXPECT_EQ(ErrorLevel(code), 5) << code;
    EXPECT_EQ(ErrorLevel(702), 6);
    EXPECT_EQ(ErrorLevel(601), 7);
}

TEST_F(Errors, NeverEndAsSuccess) {
    EXPECT_EQ(Error_ExitCode(0), 0);
    // An exit status keeps only the low eight bits: 601 - 512 = 89. For 512 these bits are 0,
    // which would mean success, so 1 is used.
    EXPECT_EQ(Error_ExitCode(601), 89);
    EXPECT_EQ(Error_ExitCode(512), 1);
}

TEST_F(Errors, FileErrorsBecomeTheirCodes) {
    struct {
        int system, dos, raised;
    } cases[] = {{ENOENT, 2, 521}, {ENOTDIR, 3, 521}, {EMFILE, 4, 533}, {EACCES, 5, 509},  {EROFS, 5, 509},
                 {ENOSPC, 8, 530}, {EDQUOT, 8, 530},  {EBUSY, 32, 532}, {EEXIST, 80, 520}, {EIO, 31, 524}};
    // Each system error is first stored as a DOS number and then raised as a program code: ENOSPC
    // becomes 8 and then 530. ENOENT and ENOTDIR keep different numbers but raise the same 521.
    for (const auto& row : cases) {
        DBErrorDosSet(row.system);
        EXPECT_EQ(DBErrorDosCode(), row.dos);
        EXPECT_EQ(Raised([] { DBErrorDos(0); }), row.raised);
    }
    DBErrorDosClear();
    EXPECT_EQ(DBErrorDosCode(), 0);
}
