/*
 * Runs broken, endless and deeply nested scripts and checks how they end. RunText wraps statements
 * in a subroutine, runs them with a clock and a box, and turns the outcome into text. DamagedTexts
 * makes its scripts by cutting up and mixing the texts of the case files, with seeded random
 * numbers, so that a seed repeats its series. The clock is needed because the damage can produce
 * endless loops.
 */
#include "CaseFile.h"
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarosBox.h"
#include "RandomSeries.h"
#include "Result.h"
#include "ShownBoxes.h"
#include "TestButton.h"

#include <algorithm>
#include <random>
#include <regex>
#include <stdexcept>

// Whatever a text is, it ends with a value or an error: nothing hangs, crashes or fills the stack.
namespace
{
// Ends scripts that go on for too long: loops and subroutines press it. They can't handle this error.
QarBaseDispatch_var MakeClock()
{
    // The count belongs to this one clock, so each RunText starts anew; the 1001st press throws.
    return QarMake<TestButton>([presses = 0]() mutable {
        if (++presses > 1000) throw std::length_error("too long");
    });
}

// What it gives, or its error.
std::string RunText(const std::string& statements)
{
    const ShownBoxes user;
    const QarVar<Result> result = QarMake<Result>();
    const std::string text = "Sub main (result)\n" + statements;
    try {
        const QarScriptCode code(text.c_str());
        const any arguments[] = {result};
        code.Run(*code.Main(), arguments, {{"Clock", MakeClock()}, {"Box", MakeTestBox()}});
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        const int line = error->GetErrorLine();
        const auto lineEnds = std::ranges::count_if(text, [](char c) { return c == '\n' || c == '\r'; });
        if (line < 1 || line > lineEnds + 1) return "error in line " + std::to_string(line);
        return "error: " + std::string(error->GetNLSDiagnostic().CastToCharPtr());
    }
    QarUnicodeString value;
    return SUCCEEDED(ReadVariant(*result->value, value)) ? value.CastToCharPtr() : "";
}

std::string Repeat(const std::string& part, int count)
{
    std::string text;
    for (int i = 0; i < count; ++i) text += part;
    return text;
}

class DamagedTexts
{
  public:
    explicit DamagedTexts(int seed) : random_(seed) {}

    std::string Step()
    {
        statements_ = Pick();
        // Runs one to four times, as Below(4) gives 0 to 3.
        for (int i = Below(4); i >= 0; --i) Damage();
        // Comes after the damage, which could otherwise destroy the calls of the clock.
        statements_ = WithClock(statements_);
        const std::string outcome = RunText(statements_);
        // A value or an ordinary error gives an empty string; only a line number outside the text
        // is reported.
        return outcome.starts_with("error in line") ? outcome + "\n" : "";
    }
    std::string Steps() const { return statements_; }

  private:
    // end must not be 0. Where the size of statements_ is passed, 1 is added, which also admits
    // the place behind the last character.
    std::size_t Below(std::size_t end) { return random_() % end; }

    static const std::vector<std::string>& Texts()
    {
        static const std::vector<std::string> texts = [] {
            std::vector<std::string> texts;
            for (const auto& file : CaseFiles())
                for (const CaseLine& line : ReadCaseFile(file)) texts.push_back(line.text);
            return texts;
        }();
        return texts;
    }
    const std::string& Pick() { return Texts()[Below(Texts().size())]; }

    void Damage()
    {
        // position is at most the size, so substr and erase do not throw, and they shorten a
        // length that reaches past the end.
        const std::size_t position = Below(statements_.size() + 1), length = Below(8);
        const std::string part = statements_.substr(position, length);
        switch (Below(5)) {
        case 0:
            statements_.erase(position, length);
            break;
        case 1:
            statements_.insert(Below(statements_.size() + 1), part);
            break;
        case 2:
            statements_.erase(position, length);
            statements_.insert(Below(statements_.size() + 1), part);
            break;
        case 3:
            statements_.resize(position);
            statements_ += Pick();
            break;
        case 4:
            statements_.insert(position, 1, static_cast<char>(Below(256)));
            break;
        }
    }

    static std::string WithClock(const std::string& text)
    {
        static const std::regex ends("\\b(next|wend|loop|end +(sub|function))\\b", std::regex::icase);
        // "Do\nLoop" becomes "Do\n\nClock.Tick\nLoop\nClock.Tick": a press before each closing
        // word, so that rounds of loops and ends of subroutines count.
        return std::regex_replace(text, ends, "\nClock.Tick\n$1") + "\nClock.Tick";
    }

    std::mt19937 random_;
    std::string statements_;
};
} // namespace

TEST(DamagedTexts, EndWithAValueOrAnError) { RunRandomSeries<DamagedTexts>({10, 200}, {200, 1000}); }

TEST(EndlessTexts, EndThoughTheyHandleErrors)
{
    // The clock's error has to get past Resume Next, or the loop would never end.
    EXPECT_EQ(RunText("On Error Resume Next\nDo\nClock.Tick\nLoop"), "error: A number or a text is too large.");
}

TEST(DeepTexts, EndWithAValueOrAnError)
{
    constexpr int deepest = QarScriptCode::deepest;
    constexpr const char* tooDeep = "error: Too many calls, blocks, arrays or parentheses inside each other.";
    // For example, nested("result = ", "(", 2, "1", ")") gives "result = ((1))".
    const auto nested = [](const char* begin, const char* open, int count, const char* inside, const char* close) {
        return begin + Repeat(open, count) + inside + Repeat(close, count);
    };

    EXPECT_EQ(RunText(nested("result = ", "(", deepest, "1", ")")), "1");
    EXPECT_EQ(RunText(nested("result = ", "(", deepest + 1, "1", ")")), tooDeep);
    EXPECT_EQ(RunText(nested("", "If 1 Then\n", deepest, "result = 1\n", "End If\n")), "1");
    EXPECT_EQ(RunText(nested("", "If 1 Then\n", deepest + 1, "result = 1\n", "End If\n")), tooDeep);
    // Nothing is closed here, so the depth must be noticed on the way in, before the missing ends.
    for (const char* open : {"-", "Not ", "2^-", "Abs(", "result.Value("})
        EXPECT_EQ(RunText("result = " + Repeat(open, deepest + 1)), tooDeep) << open;
    for (const char* open : {"If 1 Then ", "For i = 1 To 2\n", "For Each x In y\n", "While 1\n", "Do\n"})
        EXPECT_EQ(RunText(Repeat(open, deepest + 1)), tooDeep) << open;

    // Long is not deep.
    constexpr int many = 10000;
    EXPECT_EQ(RunText("result = 1" + Repeat("+1", many)), std::to_string(many + 1));
    EXPECT_EQ(RunText("If 0 Then\n" + Repeat("ElseIf 0 Then\n", many) + "Else\nresult = 1\nEnd If"), "1");
    EXPECT_EQ(RunText("result = result" + Repeat(".Value", many)), "error: \"Value\" is no object.");

    // Calls in the midst of everything else.
    const std::string call = nested("f = ", "(1 + ", deepest, "f()", ")") + "\n";
    // f calls itself from the deepest parentheses inside the deepest blocks, so the limit must
    // hold for calls and nesting together.
    EXPECT_EQ(
        RunText("result = f()\nEnd Sub\nFunction f\n" + nested("", "If 1 Then\n", deepest, call.c_str(), "End If\n")),
        tooDeep);

    // Objects that start the script again.
    const QarScriptCode code("Sub main (button)\nbutton.Press\nEnd Sub");
    // Declared before run, which captures it by reference. The button in turn is made with run, so
    // that pressing it starts the script again.
    QarBaseDispatch_var button;
    const auto run = [&] {
        const any arguments[] = {button};
        code.Run(*code.Main(), arguments, {});
    };
    button = QarMake<TestButton>(run);
    EXPECT_THROW(run(), QarScriptError::ThrowSmartPtr);
}
