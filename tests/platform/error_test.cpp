/*
 * Checks how an error travels: raised and caught by class, cloned, given a text, and kept as the
 * last error; and how a fatal assertion reports itself. MakeError supplies one derived error with
 * a known text and detail, which the tests look for at the far end. The last error and the
 * assertion handler outlive the calls that set them, so those tests clear or restore them at the
 * end.
 */
#include "QarAssertion.h"
#include "QarError.h"

#include <gtest/gtest.h>

#include <string>

namespace
{
class TestError : public QarError
{
    QAR_ERROR(TestError, QarError)
  public:
    int detail = 0;
};

class TestDerivedError : public TestError
{
    QAR_ERROR(TestDerivedError, TestError)
};

class TestOtherError : public QarError
{
    QAR_ERROR(TestOtherError, QarError)
};

TestDerivedError* MakeError()
{
    // No test deletes this object; the raw pointer goes straight to Throw, raise or QarTake.
    auto* error = new TestDerivedError;
    error->Setup("Out of paint.", 0);
    error->detail = 5;
    return error;
}

std::string assertion;
} // namespace

TEST(Error, ReachesTheHandlersOfItsBases)
{
    void (*const raises[])() = {[] { QarError::Throw(MakeError(), "paint.cpp", 12); }, [] { MakeError()->raise(); }};
    for (const auto raise : raises) {
        try {
            // Handlers are tried in order, so the unrelated class stands first, where a match that
            // is too wide would show. The rethrow hands the same error on to the outer handler.
            try {
                raise();
            } catch (const TestOtherError::ThrowSmartPtr&) {
                FAIL() << "no base of the error";
            } catch (const TestError::ThrowSmartPtr& error) {
                EXPECT_EQ(error->detail, 5);
                throw;
            }
        } catch (const QarError::ThrowSmartPtr& error) {
            EXPECT_EQ(error->GetNLSMessage(), "Out of paint.");
            EXPECT_STREQ(error->IsA(), "TestDerivedError");
        }
    }
}

TEST(Error, CloneHasTheSameClassAndContent)
{
    const QarVar<QarError> error = QarTake<QarError>(MakeError());
    const QarVar<QarError> clone = QarTake(error->CloneSelf());
    EXPECT_FALSE(clone == error);
    EXPECT_EQ(clone->GetNLSMessage(), "Out of paint.");
    ASSERT_TRUE(QarCast<TestDerivedError>(clone));
    EXPECT_EQ(QarCast<TestDerivedError>(clone)->detail, 5);
}

TEST(Error, AlwaysHasAText)
{
    const QarUnicodeString unexpected = "An unexpected error occurred.";
    EXPECT_EQ(QarMake<TestError>()->GetNLSMessage(), unexpected);
    EXPECT_EQ(QarMake<QarError>("NoSuchKey", "NoSuchCatalog")->GetNLSDiagnostic(), unexpected);
}

TEST(Error, LastErrorStaysUntilItIsForgotten)
{
    // The variable made here dies with the statement, so the stored error can't rely on it. Two
    // reads show that reading doesn't use it up.
    QarError::QarSetLastError(E_FAIL, QarTake<QarError>(MakeError()).operator->());
    for (int i = 0; i < 2; ++i) EXPECT_EQ(QarTake(QarError::QarGetLastError(E_FAIL))->GetNLSMessage(), "Out of paint.");
    QarError::QarCleanLastError();
    EXPECT_EQ(QarError::QarGetLastError(E_FAIL), nullptr);
}

TEST(Error, FatalAssertionTellsTheHandler)
{
    const auto check = [](int value) { QAR_ASSERT(value > 1); };
    check(2);
    const QarAssertionHandler former = QarSetAssertionHandler([](const char* text, const char*, int) {
        assertion = text;
        // Leaving by an exception keeps the process alive, so the text can be checked here.
        throw 1;
    });
    EXPECT_THROW(check(1), int);
    EXPECT_EQ(assertion, "AssertionFailed:value > 1");
    QarSetAssertionHandler([](const char*, const char*, int) {});
    EXPECT_DEATH(check(1), "AssertionFailed:value > 1.*error_test.cpp") << "a handler that returns changes nothing";
    QarSetAssertionHandler(former);
}
