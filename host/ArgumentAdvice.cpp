/*
 * Tells how a formula given as an argument can be written into the text instead. A temporary
 * document is filled with the arguments that can be read, and the argument is then looked at as a
 * formula over its root. There are three ends: nothing for what is no formula, its wrong units if
 * it has some, or else the body to write in place of the name.
 */
#include "ArgumentAdvice.h"

#include "MeantFormula.h"
#include "ParameterText.h"
#include "QarDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarLineEnds.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebParmServices.h"

namespace
{
// Formulas are looked for in documents, so this one holds the arguments that can be read.
class ArgumentDocument
{
  public:
    explicit ArgumentDocument(const std::vector<std::string>& arguments)
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        for (const std::string& argument : arguments) {
            try {
                const QarIZebParm_var read = ReadParameter(QarUnicodeString(std::string_view(argument)));
                const bool hasPlainValue = read->IsSet() && QarZebExprServices::HoldsPlainValue(*read);
                // One without a plain value is created all the same, with an empty text, so that a
                // formula can still refer to its name and type.
                QarZebParmServices::BasicParameterCreation(read->Type()->Name(), read->Name(),
                                                           hasPlainValue ? read->Show() : "", Root());
            } catch (...) { // what is wrong with it is told when its turn comes
            }
        }
    }
    ArgumentDocument(const ArgumentDocument&) = delete;
    ~ArgumentDocument() { QarDocumentServices::Remove(document_); }

    QarIParmPublisher_var Root() const { return document_->GetLiteralsRoot(); }

  private:
    QarDocument* const document_ = QarDocumentServices::New("QarPart");
};
} // namespace

std::string AdviceOnArgument(const QarUnicodeString& argument, const std::vector<std::string>& all)
{
    const ArgumentDocument document(all);
    const std::optional<MeantFormula> formula = MeantFormula::Read(argument, document.Root());
    if (!formula) return "";
    const QarUnicodeString wrongUnits = formula->FindWrongUnits();
    if (wrongUnits.GetLengthInChar()) return std::string(". As a formula: ") + wrongUnits.CastToCharPtr();
    const std::string body = QarInOneLine(formula->Body()).CastToCharPtr();
    const bool isList = formula->Type()->IsaKindOf(QarParmDictionary::ListType); // methods can't stand behind a bracket
    // The brackets hold the body together where the name stood: with a + 2mm for b, 3 * b becomes
    // 3 * (a + 2mm).
    return "; to compute it, write " + (isList ? body : "(" + body + ")") + " instead of " +
           ReadDeclaration(argument).name.CastToCharPtr() + " in the text";
}
