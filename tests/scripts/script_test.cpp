/*
 * Runs scripts and compares their value, error and shown messages with what is expected. RunCase
 * is the common path: it runs the statements with a fresh result object and box, and gathers the
 * outcome. The case files are run twice, as they stand and joined to one line. Further tests cover
 * long texts, line counting and random numbers.
 */
#include "CaseFile.h"
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarScriptInOneLine.h"
#include "QarZebParseException.h"
#include "QarZebValueServices.h"
#include "QarosBox.h"
#include "Result.h"
#include "ShownBoxes.h"

#include <chrono>
#include <gtest/gtest.h>

// Runs the files *.cases of this folder. They show what scripts do, from statements.cases on:
//
//     result = 7 \ 2 => 3
//     x = 1 : result = x / 0 => error 2: Division by zero
//     MsgBox "Done" : result = 1 => 1, shows: Done
//
// The statements are the start of a subroutine, whose heading is line 1. Its argument `result` is an object with a
// member `Value`, which is what the case gives. Scripts also find the object `Box`.
namespace
{
std::string TextOf(const any& value)
{
    QarUnicodeString text;
    return SUCCEEDED(ReadVariant(*value, text, VARIANT_ALPHABOOL)) ? text.CastToCharPtr() : "<no text>";
}

Outcome RunCase(const std::string& statements)
{
    const ShownBoxes user;
    const QarVar<Result> result = QarMake<Result>();
    QarUnicodeString failure;
    try {
        const QarScriptCode code(("Sub main (result)\n" + statements).c_str());
        const any arguments[] = {result};
        code.Run(*code.Main(), arguments, {{"Box", MakeTestBox()}});
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        failure = QarZebParseException::errmsg({error->GetNLSDiagnostic(), error->GetErrorLine(), QarZeb::False});
    }
    // Has to come while user exists and before its text is read, so that delayed messages are
    // noted for this script.
    QarZebValueServices::ShowDelayedMessages();
    return {TextOf(result->value), failure.CastToCharPtr(), user.text.CastToCharPtr()};
}

class Scripts : public testing::TestWithParam<std::filesystem::path>
{
    void SetUp() override
    {
        // Takes the messages that earlier tests left waiting, so that they don't count as shown by
        // the first case.
        const ShownBoxes ofOtherTests;
        QarZebValueServices::ShowDelayedMessages();
    }
};
} // namespace

TEST_P(Scripts, DoWhatTheirCasesShow)
{
    for (const CaseLine& line : ReadCaseFile(GetParam())) ExpectOutcome(line, RunCase(line.text));
}

TEST_P(Scripts, DoTheSameInOneLine)
{
    for (const CaseLine& line : ReadCaseFile(GetParam())) {
        // A case on one line would only repeat the other test.
        if (line.text.find('\n') == line.text.npos) continue;
        const Outcome expected = RunCase(line.text);
        if (!expected.error.empty()) continue; // some errors are about lines
        const QarUnicodeString joined = QarScriptInOneLine(line.text.c_str());
        const Outcome outcome = RunCase(joined.CastToCharPtr());
        // No error is expected here, so an error text in front of the value spoils the match and
        // shows up in the failure.
        EXPECT_EQ(outcome.error + outcome.value, expected.value) << line.location << "\n" << joined.CastToCharPtr();
    }
}

// Names each test by its file without extension: statements.cases gives "statements".
INSTANTIATE_TEST_SUITE_P(, Scripts, testing::ValuesIn(CaseFiles()),
                         [](const auto& info) { return info.param.stem().string(); });

TEST(ScriptText, ThatIsDamagedGivesAShortError)
{
    const std::string word(100000, 'a');
    for (const std::string& text : {"x = \"" + word, "x = 1 " + word, word + " 2", "x = " + word + ".b"}) {
        const Outcome outcome = RunCase(text);
        EXPECT_NE(outcome.error, "");
        EXPECT_LT(outcome.error.size(), 250u);
    }
}

// What takes ever longer with each line or round would need minutes here.
TEST(ScriptText, TakesLittleTimeAlsoWhenItIsLong)
{
    std::string headings, calls;
    for (int i = 0; i < 100000; ++i) headings += "\nSub a" + std::to_string(i);
    // a0 calls a1 and so on, up to a49999, which calls the a50000 that texts adds below. main is
    // empty, so these are read but not run.
    for (int i = 0; i < 50000; ++i)
        calls += "\nEnd Sub\nSub a" + std::to_string(i) + " (x)\na" + std::to_string(i + 1) + " x";
    // Each round adds 31 characters, up to 12.4 million, so copying the whole text in each round
    // would take far too long.
    const std::string loop = "For i = 1 To 400000 : text = text & \"a line of the text, and its end\" : Next";
    const std::string texts[] = {headings, calls + "\nEnd Sub\nSub a50000 (x)\nx = 1", loop + "\nEnd Sub\nDim text",
                                 "On Error Resume Next\n" + loop};
    for (const std::string& text : texts) {
        const auto start = std::chrono::steady_clock::now();
        RunCase(text);
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)) << text.substr(0, 100);
    }
}

TEST(ScriptText, CountsLinesHoweverTheyEnd)
{
    for (const std::string end : {"\n", "\r\n", "\r"}) {
        const std::string text = "Sub main" + end + "x = 1 + _" + end + "2" + end + end + "x = 1 / 0" + end + "End Sub";
        const QarScriptCode code(text.c_str());
        try {
            code.Run(*code.Main(), {}, {});
            ADD_FAILURE() << "no error";
        } catch (const QarScriptError::ThrowSmartPtr& error) {
            EXPECT_EQ(error->GetErrorLine(), 5);
        }
    }
}

TEST(RandomNumbers, AreNotChangedByAScriptThatRunsMeanwhile)
{
    struct Watched : Result {
        HRESULT InvokeByName(const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
                             VARIANT* result) override
        {
            // Runs in the midst of an assignment to p and sets another seed.
            RunCase("Randomize 6");
            return Result::InvokeByName(name, kind, arguments, count, result);
        }
    };
    const QarVar<Watched> parameter = QarMake<Watched>();
    const any arguments[] = {parameter};
    // After the second Randomize 5 the series starts again: p = Rnd uses up its first number, and
    // the last statement compares y with the second. They are equal when the inner script has left
    // this series alone.
    const QarScriptCode code("Sub main (p)\nRandomize 5\nx = Rnd\ny = Rnd\nRandomize 5\np = Rnd\np = y = Rnd");
    code.Run(*code.Main(), arguments, {});
    EXPECT_EQ(TextOf(parameter->value), "True");
}
