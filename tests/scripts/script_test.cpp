#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarUserHandler.h"

#include <filesystem>
#include <fstream>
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
// its line and a part of its text.
namespace
{
struct Case {
    std::string location; // file:line
    std::string statements, expected, shown;
};

struct Outcome {
    std::string value, error, shown;
};

class Result : public QarBaseDispatch
{
    QAR_CLASS(Result, QarBaseUnknown, QarBaseDispatch)
  public:
    HRESULT InvokeByName(const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
                         VARIANT* result) override
    {
        QarUnicodeString member = name;
        member.ToLower();
        if (member != "value") return DISP_E_MEMBERNOTFOUND;
        const bool isPut = kind & DISPATCH_PROPERTYPUT;
        if (count != (isPut ? 1 : 0)) return DISP_E_BADPARAMCOUNT;
        if (isPut)
            value = any(arguments[0]);
        else if (result)
            ConvertAnyToVariant(value, *result);
        return S_OK;
    }

    any value;
};

// Notes what the user would see.
class Shown : public QarUserHandler
{
  public:
    Shown() : former_(QarUserHandler::Set(this)) {}
    Shown(const Shown&) = delete;
    ~Shown() override { QarUserHandler::Set(former_); }

    int Show(const QarShown& shown) override
    {
        text += std::string(text.empty() ? "" : "\n") + shown.text.CastToCharPtr();
        return Yes;
    }

    std::string text;

  private:
    QarUserHandler* former_;
};

std::string WithLineEnds(std::string text)
{
    for (std::size_t i = 0; (i = text.find("\\n", i)) != text.npos; ++i) text.replace(i, 2, 1, '\n');
    return text;
}

std::vector<Case> ReadCases(const std::filesystem::path& path)
{
    constexpr std::string_view arrow = " => ", shows = ", shows: ";
    std::vector<Case> cases;
    std::ifstream file(path);
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        if (line.empty() || line.starts_with('#')) continue;
        Case next{path.filename().string() + ":" + std::to_string(number), "", "", ""};
        const std::size_t end = line.rfind(arrow);
        if (end == line.npos) {
            ADD_FAILURE() << next.location << ": no \" => \"";
            continue;
        }
        next.statements = WithLineEnds(line.substr(0, end));
        next.expected = WithLineEnds(line.substr(end + arrow.size()));
        if (const std::size_t comma = next.expected.find(shows); comma != line.npos) {
            next.shown = next.expected.substr(comma + shows.size());
            next.expected.resize(comma);
        }
        cases.push_back(next);
    }
    return cases;
}

std::string TextOf(const any& value)
{
    QarUnicodeString text;
    return SUCCEEDED(ReadVariant(*value, text, VARIANT_ALPHABOOL)) ? text.CastToCharPtr() : "<no text>";
}

Outcome RunCase(const Case& test)
{
    const Shown shown;
    const QarVar<Result> result = QarMake<Result>();
    Outcome outcome;
    try {
        const QarScriptCode code(("Sub main (result)\n" + test.statements).c_str());
        const any arguments[] = {result};
        code.Run(*code.Main(), arguments, {});
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        outcome.error = std::to_string(error->GetErrorLine()) + ": " + error->GetNLSDiagnostic().CastToCharPtr();
    }
    outcome.value = TextOf(std::exchange(result->value, any())); // which may be the object itself
    outcome.shown = shown.text;
    return outcome;
}

// "error 2: text"
void ExpectError(const Case& test, const std::string& error)
{
    const std::size_t colon = test.expected.find(": ") + 2;
    EXPECT_EQ("error " + error.substr(0, error.find(": ") + 2), test.expected.substr(0, colon))
        << test.location << ": " << error;
    EXPECT_NE(error.find(test.expected.substr(colon)), error.npos) << test.location << ": " << error;
}

std::vector<std::filesystem::path> CaseFiles()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(CASES_FOLDER))
        if (entry.path().extension() == ".cases") files.push_back(entry.path());
    return files;
}

class Scripts : public testing::TestWithParam<std::filesystem::path>
{
};
} // namespace

TEST_P(Scripts, DoWhatTheirCasesShow)
{
    for (const Case& test : ReadCases(GetParam())) {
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

INSTANTIATE_TEST_SUITE_P(, Scripts, testing::ValuesIn(CaseFiles()),
                         [](const auto& info) { return info.param.stem().string(); });
