/*
 * Compiles a short text about an item x, and for some programs a result y, and keeps the compiled
 * form for later use. The constructor takes a matching evaluator out of ready_ or compiles a new
 * one, RunOn assigns the values and evaluates, and the destructor puts the evaluator back. In
 * between, the evaluator isn't in ready_, so a nested use of the same text gets another one. If
 * the text is refused, the evaluator stays null, and RunOn must not be called.
 */
#include "QarZebCompiledText.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIZebExpression.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarLineEnds.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarZebEngine.h"
#include "QarZebInnerEvaluation.h"
#include "QarZebParseErrors.h"
#include "QarZebParseException.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
QarUnicodeString AsWritten(const QarIZebType_var& type) { return QarZebValueServices::AsWritten(type->Name()); }

// Also gives the nodes their units, which they lose with their values.
bool HasFittingUnits(const QarIZebEvaluator_var& evaluator)
{
    QarIZebMKSUnit_var unit;
    return evaluator->CheckMagnitude(unit, nullptr);
}

// The message of the error, without line number if the text has only one line: the text around it has other numbers.
QarUnicodeString Described(const QarJUXError& error, const QarUnicodeString& text)
{
    const auto* parseError = QarCast<QarZebParseException>(&error);
    const bool hasLines = QarLastLine(text.Units()) > 1;
    return parseError && !hasLines ? parseError->GetParseError()->text : error.GetNLSMessage();
}
} // namespace

// Never destroyed, as the types that it holds.
std::vector<QarZebCompiledText::Made>& QarZebCompiledText::ready_ = *new std::vector<Made>;

bool QarZebCompiledText::Made::IsFromSame(const Made& other) const
{
    // The parser version belongs to the key, as the same text may compile differently under
    // another one.
    return kind == other.kind && item == other.item && result == other.result && version == other.version &&
           text == other.text;
}

// For an item type A and a result type B, an expression gets "(x : #In A) : B" and the other kinds
// get "(x : #In A, y : #Out B) : VoidType" with a line end. Without a result, the part with y
// falls away.
QarUnicodeString QarZebCompiledText::Made::Declaration() const
{
    const QarUnicodeString x = "(x : #In " + AsWritten(item);
    if (kind == Expression) return x + ") : " + AsWritten(result);
    return x + (result ? ", y : #Out " + AsWritten(result) : QarUnicodeString()) + ") : VoidType\n";
}

const char* QarZebCompiledText::Made::Example() const
{
    // Has to agree with Declaration: y may only appear if there is a result to declare it.
    if (kind == Program) return result ? "y = 2*x" : "x.Append(5)";
    return kind == Condition ? "x > 5" : "2*x";
}

QarZebCompiledText::QarZebCompiledText(Kind kind, const QarIType_var& item, const QarIType_var& result,
                                       const QarUnicodeString& text)
    : made_{kind, item, result, text, QarJuxParserVersion, NULL_var}
{
    // Ends here before anything is looked up or compiled. The evaluator stays null, so the
    // destructor keeps nothing.
    if (nesting_.IsEndless()) {
        error_ = QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EndlessText");
        return;
    }
    // Also spans the call of Compile, which reads the errors while this scope is still open.
    const QarErrorScope errors(QarErrorScope::Forget);
    const auto found = std::ranges::find_if(ready_, [&](const Made& kept) { return kept.IsFromSame(made_); });
    if (found == ready_.end()) {
        Compile();
        return;
    }
    // Has to be copied before the erase, which makes found invalid.
    made_.evaluator = found->evaluator;
    ready_.erase(found);
    // The answer was already true when the text was compiled; the call is repeated for the units
    // of the nodes.
    HasFittingUnits(made_.evaluator);
}

QarZebCompiledText::~QarZebCompiledText()
{
    constexpr std::size_t few = 16;

    if (!made_.evaluator) return;
    made_.evaluator->DeleteLayers();
    // A used entry is taken out and comes back at the end, so the front holds the one unused for
    // longest. With 16 kept, that one goes before the new one is added.
    if (ready_.size() == few) ready_.erase(ready_.begin());
    ready_.push_back(made_);
}

void QarZebCompiledText::Compile()
{
    const QarIZebRelationFactory_var factory = QarParmDictionary::GetVolatileFactory();
    const QarUnicodeString declaration = made_.Declaration();
    QarIZebExpression_var compiled;
    switch (made_.kind) {
    case Condition:
        compiled = factory->CreateConstraint("", "", declaration, made_.text);
        break;
    case Expression:
        compiled = factory->CreateFunctionalExpression("", "", declaration, made_.text);
        break;
    case Program:
        compiled = factory->CreateProgram("", "", declaration, made_.text);
        break;
    }
    // Both tests have to pass, so a text that compiles but whose units don't fit gets no evaluator
    // either.
    if (compiled->CanBeEvaluated() && HasFittingUnits(compiled)) made_.evaluator = compiled;
    const auto refused = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
    if (!refused.empty()) error_ = Described(*refused.front(), made_.text) + TellVariables(*refused.front());
}

// Advice for a text that doesn't compile: to call its item x, or how to use other values.
QarUnicodeString QarZebCompiledText::TellVariables(const QarJUXError& error) const
{
    const QarString& catalog = QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName;
    const bool givesValue = made_.kind == Program && made_.result;
    // A program with a result is searched for y, which it has to set, and the others for x. So the
    // text "2*x" as such a program gets the advice with the example "y = 2*x".
    if (QarFindWord(made_.text.Units(), givesValue ? u"y" : u"x") == std::u16string_view::npos)
        return QarGetNlsString(catalog, "ItemIsX", {made_.Example()});
    const bool isAboutOther = QarCast<QarZebNonExistingVariable>(&error);
    return isAboutOther ? QarGetNlsString(catalog, "OtherValue") : QarUnicodeString();
}

bool QarZebCompiledText::RunOn(const QarIZebParm_var& x, const QarIZebParm_var& y,
                               const QarZebEvalContext* context) const
{
    // Has to exist before the evaluation, as it is asked afterwards whether that failed.
    const QarZebInnerEvaluation inner(context);
    // The positions follow Declaration: x is 0 and y, if there is one, is 1.
    made_.evaluator->Assign(0, x);
    if (y) made_.evaluator->Assign(1, y);
    made_.evaluator->Evaluate(context);
    return !inner.HasFailed();
}
