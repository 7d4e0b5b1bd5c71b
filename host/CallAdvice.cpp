/*
 * Works out what a user could write instead when an argument is a formula, or when a text can't be
 * read. ArgumentAdvice turns the readable arguments into parameters of a temporary document, and
 * On looks for the formula over its root. AdviceOnText first offers a declaration for a parameter
 * that doesn't fit; without one, HowToChoose tries whether a formula that chooses between values
 * can be told as a rule. An empty text means that there is no advice.
 */
#include "CallAdvice.h"

#include "MeantFormula.h"
#include "ParameterText.h"
#include "QarDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIZebParmFactory.h"
#include "QarLineEnds.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebParmServices.h"
#include "QarZebTakeOutChoice.h"
#include "RelationText.h"
#include "ValueAdvice.h"

// Formulas are looked for in documents, so this one holds the arguments that can be read.
class ArgumentAdvice::Document
{
  public:
    explicit Document(const std::vector<std::string>& arguments)
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        for (const std::string& argument : arguments) {
            // Caught for each argument, so that one that can't be read doesn't keep the later ones
            // out of the document.
            try {
                const QarIZebParm_var read = ReadParameter(QarUnicodeString(std::string_view(argument)));
                const bool hasPlainValue = read->IsSet() && QarZebExprServices::HoldsPlainValue(*read);
                QarZebParmServices::BasicParameterCreation(read->Type()->Name(), read->Name(),
                                                           hasPlainValue ? read->Show() : "", Root());
            } catch (...) { // what is wrong with it is told when its turn comes
            }
        }
    }
    Document(const Document&) = delete;
    ~Document() { QarDocumentServices::Remove(document_); }

    QarIParmPublisher_var Root() const { return document_->GetLiteralsRoot(); }

  private:
    QarDocument* const document_ = QarDocumentServices::New("QarPart");
};

// Just a reference is kept, and the first call of On reads it, so the caller's vector has to live
// until then.
ArgumentAdvice::ArgumentAdvice(const std::vector<std::string>& arguments) : arguments_(arguments) {}
// Defined here, where Document is complete: with the header alone, the unique_ptr couldn't delete
// it.
ArgumentAdvice::~ArgumentAdvice() = default;

std::string ArgumentAdvice::On(const QarUnicodeString& argument)
{
    if (!document_) document_ = std::make_unique<const Document>(arguments_);
    const std::optional<MeantFormula> formula = MeantFormula::Read(argument, document_->Root());
    if (!formula) return "";
    const QarUnicodeString wrongUnits = formula->FindWrongUnits();
    // Wrong units come first: a formula that has them gets no advice to move it into the text.
    if (wrongUnits.GetLengthInChar()) return std::string(". As a formula: ") + wrongUnits.CastToCharPtr();
    const std::string body = QarInOneLine(formula->Body()).CastToCharPtr();
    const bool isList = formula->Type()->IsaKindOf(QarParmDictionary::ListType); // methods can't stand behind a bracket
    return "; to compute it, write " + (isList ? body : "(" + body + ")") + " instead of " +
           ReadDeclaration(argument).name.CastToCharPtr() + " in the text";
}

// For a formula that chooses between values, as other languages have them.
static std::string HowToChoose(const QarUnicodeString& formula, const QarListValQarBaseUnknown_var& parameters)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebBodyReader read = ReaderOver(parameters, QarZebContext::RelationExpFctType);
    for (const QarUnicodeString& chosen : QarZebChosenValues(formula)) {
        const QarZebParsedBody value = read("(" + chosen + ")");
        // A chosen value that can be read by itself tells the type that Result needs. One that
        // can't is passed over, as the next may do.
        if (!value.term) continue;
        const QarIZebType_var type = QarIZebParm_var(value.parameters[value.parameters.Size()])->Type();
        const QarIZebParm_var result = QarParmDictionary::GetVolatileFactory()->CreateParm(type, "Result");
        QarListValQarBaseUnknown_var candidates = parameters;
        candidates.Append(result);
        QarZebMajordomeParm names(&candidates, QarZeb::True, NULL_var);
        // The whole formula is read again, now with Result among the parameters. If this type
        // gives no rule, the next chosen value is tried. For a length, the advice is to add
        // Result: Length.
        const QarZebParsedBody choice(value.kind, names, result, formula);
        if (choice.isToldAsRule)
            return "Write --rule " + AsArgument(choice.told) + ", and add " + AsArgument("Result: " + type->Name());
    }
    return "";
}

std::string AdviceOnText(const QarZebParsedBody& text, const QarListValQarBaseUnknown_var& parameters)
{
    if (text.unfit.parameter) return "Or write " + AsArgument(DeclarationOfFit(text.unfit));
    return text.kind.IsFormula() ? HowToChoose(text.text, parameters) : "";
}
