#include "Evaluation.h"
#include "ObjectDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarUserHandler.h"
#include "QarZebEngine.h"
#include "SheetText.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

// Runs the files *.cases of this folder. They show what the language does, one line a case:
//
//     # a comment
//     with Length=20mm
//     2*Length => 40mm
//     Length + 3deg => error 1: units
//     --rule Result = 3 => 3
//     sheet Screws
//     | Length (mm) | Head |
//     | 20          | hex  |
//     Screws.MaxInColumn(2) => 0, warning: nothing but numbers
//     document
//     Formula.1.Activity => true
//
// The last " => " counts, and "\n" is a line end. Each case gets the parameters of all "with" lines of its file anew.
// The value of a rule is that of its parameter Result. An error is given by its line, 0 for none, and a part of its
// text; it is told once. Each case hears of the warnings that it names, and of no other. From the line "document" on,
// each case has a document with one object of each kind, anew.
namespace
{
struct Case {
    std::string location; // file:line
    std::vector<std::string> arguments;
    std::string expected, warning;
    std::vector<SheetText> sheets;
    bool hasObjects = false;
};

struct Outcome {
    std::string value, error, warnings;
};

// Notes the warnings that a user would see.
class Warnings : public QarUserHandler
{
  public:
    Warnings() : former_(QarUserHandler::Set(this)) {}
    Warnings(const Warnings&) = delete;
    ~Warnings() override { QarUserHandler::Set(former_); }

    int Show(const QarShown& shown) override
    {
        if (shown.kind != "Warning") return former_->Show(shown);
        text += std::string(shown.title.CastToCharPtr()) + ": " + shown.text.CastToCharPtr() + "\n";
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
    constexpr std::string_view arrow = " => ";
    constexpr std::string_view warning = ", warning: ";
    std::vector<std::string> parameters;
    std::vector<SheetText> sheets;
    std::vector<Case> cases;
    bool hasObjects = false;
    std::ifstream file(path);
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        const std::size_t end = line.rfind(arrow);
        if (line.empty() || line.starts_with('#')) continue;
        if (line.starts_with("with ")) {
            parameters.push_back(line.substr(5));
            continue;
        }
        if (line == "document") {
            hasObjects = true;
            continue;
        }
        if (line.starts_with("sheet ")) {
            sheets.emplace_back(line.substr(6));
            continue;
        }
        if (line.starts_with('|') && !sheets.empty()) {
            sheets.back().AddRow(line);
            continue;
        }
        Case next{path.filename().string() + ":" + std::to_string(number), {}, "", "", sheets, hasObjects};
        if (end == line.npos) {
            ADD_FAILURE() << next.location << ": no \" => \"";
            continue;
        }
        next.expected = WithLineEnds(line.substr(end + arrow.size()));
        if (const std::size_t comma = next.expected.find(warning); comma != line.npos) {
            next.warning = next.expected.substr(comma + warning.size());
            next.expected.resize(comma);
        }
        std::string text = line.substr(0, end);
        for (const char* option : {"--check", "--rule"}) {
            if (!text.starts_with(option)) continue;
            next.arguments.push_back(option);
            text = text.substr(std::min(text.size(), std::string_view(option).size() + 1));
        }
        next.arguments.push_back(WithLineEnds(text));
        next.arguments.insert(next.arguments.end(), parameters.begin(), parameters.end());
        cases.push_back(next);
    }
    return cases;
}

std::string Shown(const QarIZebParm_var& parameter)
{
    if (!parameter) return "";
    return parameter->IsSet() ? parameter->Show().CastToCharPtr() : "<unset>";
}

QarIZebParm_var ResultOfRule(const CommandLine& line)
{
    for (const QarIZebParm_var& parameter : line.parameters)
        if (parameter->Name() == "Result") return parameter;
    return NULL_var;
}

Outcome Run(const Case& test, QarDocument* document, const ObjectDocument* objects = nullptr)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const Warnings warnings;
    try {
        CommandLine line = CommandLine::Read(test.arguments);
        for (const SheetText& sheet : test.sheets) line.parameters.push_back(sheet.Make(*document));
        if (objects) objects->Offer(line);
        const QarIZebParm_var result = Evaluate(line);
        const std::string errors = RecordedErrors().CastToCharPtr();
        return {Shown(line.mode == CommandLine::Rule ? ResultOfRule(line) : result), errors, warnings.text};
    } catch (const QarError::ThrowSmartPtr& error) {
        return {"", std::string(RecordedErrors().CastToCharPtr()) + error->GetNLSMessage().CastToCharPtr(),
                warnings.text};
    }
}

Outcome RunCase(const Case& test)
{
    if (test.hasObjects) {
        const ObjectDocument objects;
        return Run(test, &objects.Get(), &objects);
    }
    if (test.sheets.empty()) return Run(test, nullptr);
    QarDocument* document = QarDocumentServices::New("QarPart");
    const Outcome outcome = Run(test, document);
    QarDocumentServices::Remove(document);
    return outcome;
}

// "error 2: text"
void ExpectError(const Case& test, const std::string& error)
{
    const std::size_t colon = test.expected.find(": ");
    const std::string line = test.expected.substr(6, colon - 6), text = test.expected.substr(colon + 2);
    EXPECT_NE(error, "") << test.location << ": no error";
    EXPECT_NE(error.find(text), error.npos) << test.location << ": " << error;
    const std::string lineText = line == "0" ? "Line " : "Line " + line + ":";
    EXPECT_EQ(error.find(lineText) != error.npos, line != "0") << test.location << ": " << error;
    EXPECT_EQ(error.find("Line "), error.rfind("Line ")) << test.location << ": " << error;
}

class Language : public testing::TestWithParam<std::filesystem::path>
{
  protected:
    static void SetUpTestSuite() { QarZebEngine::Init(NULL_var); }
    static void TearDownTestSuite() { QarZebEngine::End(); }
};

std::vector<std::filesystem::path> CaseFiles()
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(CASES_FOLDER))
        if (entry.path().extension() == ".cases") files.push_back(entry.path());
    return files;
}
} // namespace

TEST_P(Language, DoesWhatItsCasesShow)
{
    for (const Case& test : ReadCases(GetParam())) {
        const Outcome outcome = RunCase(test);
        if (test.expected.starts_with("error ")) {
            ExpectError(test, outcome.error);
        } else {
            EXPECT_EQ(outcome.error, "") << test.location;
            EXPECT_EQ(outcome.value, test.expected) << test.location;
        }
        const bool isToldAsExpected =
            test.warning.empty() ? outcome.warnings.empty() : outcome.warnings.find(test.warning) != std::string::npos;
        EXPECT_TRUE(isToldAsExpected) << test.location << ": " << outcome.warnings;
    }
}

INSTANTIATE_TEST_SUITE_P(, Language, testing::ValuesIn(CaseFiles()),
                         [](const auto& info) { return info.param.stem().string(); });
