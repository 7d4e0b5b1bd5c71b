/*
 * Tests the text streams, with their margins and captured traces, and the steps that are
 * registered while an execution session runs. A session goes from Start to Flush, and both it and
 * the captured output are state outside the tests, so each test ends what it began. TestController
 * writes down the steps it is told of, with their depth.
 */
#include "QarZebExecutionManager.h"
#include "QarZebStream.h"

#include <gtest/gtest.h>

using Manager = QarZebExecutionManager;
using Internal = QarZebExecutionManagerInternal;

TEST(Stream, LinesBeginWithTheMargin)
{
    QarZebOstrStream stream;
    stream << "if " << 1 << myendl;
    stream.AddMargin(2);
    stream << 0.25 << " = " << QarUnicodeString("a") << myendl << myendl;
    stream.AddMargin(-2);
    stream << "end";
    // The margin is written with the first text of a line, not at its end: a change after myendl
    // counts for the next line, and an empty line stays empty.
    EXPECT_EQ(stream.GetText(), "if 1\n  0.25 = a\n\nend");
}

TEST(Stream, TracesCanBeCaptured)
{
    QarUnicodeString text;
    QarZebOStream::Capture(&text);
    QarZebOStream::out << "> solving: " << myendl;
    // Ends the capture, which writes to a local variable that must not be used after the test.
    QarZebOStream::Capture(nullptr);
    QarZebOStream::out << "to standard output" << myendl;
    EXPECT_EQ(text, "> solving: \n");
}

namespace
{
// Writes down what it hears, and refuses steps without source.
class TestController : public QarZebExecutionController
{
    QAR_CLASS(TestController, QarZebExecutionController)
  public:
    ~TestController() override { heard += "gone"; }
    QarZeb::Boolean ValidExecutionStep(const QarIZebType_var&, const QarBaseUnknown_var& source) override
    {
        return !!source;
    }
    void RegisterExecutionStep(QarZebExecutionStep* step) override { Note("+", step); }
    void UnregisterExecutionStep(QarZebExecutionStep* step) override { Note("-", step); }

    // Static, because it is read after the controller is gone.
    static inline std::string heard;

  private:
    void Note(const char* what, QarZebExecutionStep* step) { heard += what + std::to_string(step->GetDepth()) + " "; }
};
} // namespace

TEST(ExecutionSteps, NestWhileASessionRuns)
{
    const QarBaseUnknown_var source = QarMake<QarNotification>();
    EXPECT_FALSE(Manager::NeedToRegister(Manager::StepLevel1));
    EXPECT_FALSE(Manager::RegisterExecutionStep(NULL_var, source));

    {
        // The block drops the test's own reference, so "gone" shows when the session lets go of
        // the controller.
        const auto controller = QarMake<TestController>();
        Internal::Start(2, controller);
    }
    EXPECT_TRUE(Manager::NeedToRegister(Manager::StepLevel2));
    EXPECT_FALSE(Manager::NeedToRegister(Manager::StepLevel3));
    // Refused by the controller for want of a source, so nothing is noted.
    EXPECT_FALSE(Manager::RegisterExecutionStep(NULL_var, NULL_var));
    auto* outer = Manager::RegisterExecutionStep(NULL_var, source);
    auto* inner = Manager::RegisterExecutionStep(NULL_var, source);
    Manager::UnregisterExecutionStep(inner);
    Manager::UnregisterExecutionStep(outer);
    auto* open = Manager::RegisterExecutionStep(NULL_var, source);
    // Closes the step left open, noted as "-0", and only then releases the controller.
    Internal::Flush();
    Manager::UnregisterExecutionStep(open); // whoever opened it doesn't know that the session ended
    EXPECT_EQ(TestController::heard, "+0 +1 -1 -0 +0 -0 gone");

    Internal::Start(0, nullptr);
    EXPECT_EQ(Internal::LevelOfDetails(), 2) << "kept from the session before";
    Internal::Flush();
}
