#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "ScriptCases.h"
#include "TestBox.h"

#include <gtest/gtest.h>

// Runs the files *.cases of this folder. They show what scripts do, one line a case:
//
//     # a comment
//     result = 7 \ 2 => 3
//     x = 1 : result = x / 0 => error 2: Division by zero
//     MsgBox "Done" : result = 1 => 1, shows: Done
//
// The last " => " counts, and "\n" is a line end. The statements are the start of a subroutine, whose heading is
// line 1. Its argument `result` is an object with a member `Value`, which is what the case gives. An error is told by
// its line and a part of its text. Scripts also find the object `Box`.
namespace
{
struct Outcome {
    std::string value, error, shown;
};

std::string TextOf(const any& value)
{
    QarUnicodeString text;
    return SUCCEEDED(ReadVariant(*value, text, VARIANT_ALPHABOOL)) ? text.CastToCharPtr() : "<no text>";
}

Outcome RunCase(const ScriptCase& test)
{
    const Shown shown;
    const QarVar<Result> result = QarMake<Result>();
    Outcome outcome;
    try {
        const QarScriptCode code(("Sub main (result)\n" + test.statements).c_str());
        const any arguments[] = {result};
        code.Run(*code.Main(), arguments, {{"Box", MakeTestBox()}});
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        outcome.error = std::to_string(error->GetErrorLine()) + ": " + error->GetNLSDiagnostic().CastToCharPtr();
    }
    outcome.value = TextOf(result->value);
    outcome.shown = shown.text;
    return outcome;
}

// "error 2: text"
void ExpectError(const ScriptCase& test, const std::string& error)
{
    const std::size_t colon = test.expected.find(": ") + 2;
    EXPECT_EQ("error " + error.substr(0, error.find(": ") + 2), test.expected.substr(0, colon))
        << test.location << ": " << error;
    EXPECT_NE(error.find(test.expected.substr(colon)), error.npos) << test.location << ": " << error;
}

class Scripts : public testing::TestWithParam<std::filesystem::path>
{
};
} // namespace

TEST_P(Scripts, DoWhatTheirCasesShow)
{
    for (const ScriptCase& test : ReadScriptCases(GetParam())) {
        const Outcome outcome = RunCase(test);
        if (test.expected.starts_with("error ")) {
            ExpectError(test, outcome.error);
        } else {
            EXPECT_EQ(outcome.error, "") << test.location;
            EXPECT_EQ(outcome.value, test.expected) << test.location;
        }
        EXPECT_EQ(outcome.shown, test.shown) << test.location;
    }
}

INSTANTIATE_TEST_SUITE_P(, Scripts, testing::ValuesIn(ScriptCaseFiles()),
                         [](const auto& info) { return info.param.stem().string(); });

TEST(ScriptText, ThatIsDamagedGivesAShortError)
{
    const std::string word(100000, 'a');
    for (const std::string& text : {"x = \"" + word, "x = 1 " + word, word + " 2", "x = " + word + ".b"}) {
        const Outcome outcome = RunCase({"", text, "", ""});
        EXPECT_NE(outcome.error, "");
        EXPECT_LT(outcome.error.size(), 200u);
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
