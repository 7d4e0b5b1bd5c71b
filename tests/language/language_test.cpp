#include "CaseFile.h"
#include "Evaluation.h"
#include "ObjectDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIParmPublisher.h"
#include "QarZebEngine.h"
#include "SheetText.h"
#include "ShownBoxes.h"

#include <gtest/gtest.h>

// Runs the files *.cases of this folder. They show what the language does. Besides cases, they have lines that hold for
// all below them:
//
//     with Length=20mm
//     2*Length => 40mm
//     Length + 3deg => error 1: units
//     --rule Result = 3 => 3
//     sheet Screws
//     | Length (mm) | Head |
//     | 20          | hex  |
//     Screws.MaxInColumn(2) => 0, shows: nothing but numbers
//     document
//     Formula.1.Activity => true
//
// Each case gets the parameters of the "with" lines anew. The value of a rule is that of its parameter Result. From the
// line "document" on, each case has a document with one object of each kind, anew.
namespace
{
// What the lines above a case say.
struct Surroundings {
    // False for a line that is none of them.
    bool Read(const std::string& line);

    std::vector<std::string> parameters;
    std::vector<SheetText> sheets;
    bool hasObjects = false;
};

bool Surroundings::Read(const std::string& line)
{
    if (line.starts_with("with "))
        parameters.push_back(line.substr(5));
    else if (line.starts_with("sheet "))
        sheets.emplace_back(line.substr(6));
    else if (line.starts_with('|') && !sheets.empty())
        sheets.back().AddRow(line);
    else if (line == "document")
        hasObjects = true;
    else
        return false;
    return true;
}

// As qareval gets them.
std::vector<std::string> Arguments(std::string text, const std::vector<std::string>& parameters)
{
    std::vector<std::string> arguments;
    for (const std::string option : {"--check ", "--rule "}) {
        if (!text.starts_with(option)) continue;
        arguments.push_back(option.substr(0, option.size() - 1));
        text.erase(0, option.size());
    }
    arguments.push_back(text);
    arguments.insert(arguments.end(), parameters.begin(), parameters.end());
    return arguments;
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

Outcome Run(const std::string& text, const Surroundings& around, QarDocument* document,
            const ObjectDocument* objects = nullptr)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    const ShownBoxes user;
    const auto shown = [&] { return std::string(user.text.CastToCharPtr()); };
    try {
        CommandLine line = CommandLine::Read(Arguments(text, around.parameters));
        for (const SheetText& sheet : around.sheets) line.parameters.push_back(sheet.Make(*document));
        if (objects) objects->Offer(line);
        const QarIZebParm_var result = Evaluate(line);
        const std::string errors = RecordedErrors().CastToCharPtr();
        return {Shown(line.mode == CommandLine::Rule ? ResultOfRule(line) : result), errors, shown()};
    } catch (const QarError::ThrowSmartPtr& error) {
        return {"", std::string(RecordedErrors().CastToCharPtr()) + error->GetNLSMessage().CastToCharPtr(), shown()};
    }
}

Outcome RunCase(const std::string& text, const Surroundings& around)
{
    if (around.hasObjects) {
        const ObjectDocument objects;
        return Run(text, around, &objects.Get(), &objects);
    }
    if (around.sheets.empty()) return Run(text, around, nullptr);
    QarDocument* document = QarDocumentServices::New("QarPart");
    const Outcome outcome = Run(text, around, document);
    QarDocumentServices::Remove(document);
    return outcome;
}

class Language : public testing::TestWithParam<std::filesystem::path>
{
  protected:
    static void SetUpTestSuite() { QarZebEngine::Init(NULL_var); }
    static void TearDownTestSuite() { QarZebEngine::End(); }
};
} // namespace

TEST_P(Language, DoesWhatItsCasesShow)
{
    Surroundings around;
    for (const CaseLine& line : ReadCaseFile(GetParam()))
        if (line.expected || !around.Read(line.text)) ExpectOutcome(line, RunCase(line.text, around));
}

INSTANTIATE_TEST_SUITE_P(, Language, testing::ValuesIn(CaseFiles()),
                         [](const auto& info) { return info.param.stem().string(); });
