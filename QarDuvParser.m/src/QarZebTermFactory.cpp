/*
 * Turns the text of a formula, check, constraint, rule or set of equations into a term. A body
 * alone is parsed with a majordome from the caller, which then deduces the signature from what it
 * met. A text with declared parameters is put together with its mode word, name and body into one
 * definition, and parsed as a whole. Success is a null pointer, and failure a clone of the parse
 * error. The signature is deduced after the parse, and the renamed text is kept last, because it
 * goes into the finished procedure.
 */
#include "QarZebTermFactory.h"

#include "QarAssertion.h"
#include "QarErrorScope.h"
#include "QarIZebMKS.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebFormulaMagnitude.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordomeArg.h"
#include "QarZebMajordomeParm.h"
#include "QarZebProc.h"
#include "QarZebStream.h"
#include "QarZebTerm.h"
#include "QarZebTypeToKeep.h"

#include <algorithm>

QarZebTermFactory QarZebTermFactory::myFactory_;

namespace
{
using Context = QarZEBExpressionParseContext;

bool IsTraced() { return QarZebExprFactory::ExprFactory->ParseTrace(); }

// Bodies alone

const QarUnicodeString FormulaMode = "#ExpEd";

// The error is cloned because the context is a local variable of most callers and is gone when
// they return. After a failure the term is null, whatever the parse had put into it.
QarZebParseError* ParseBody(Context& context, QarZebMajordomeParm& majordome, const QarUnicodeString& mode,
                            const QarUnicodeString& body, QarIZebTerm_var& term)
{
    term = NULL_var;
    // The majordome is the caller's and may have served before. Signature and renamed text are
    // taken from it after the parse, so it has to start anew with each body.
    majordome.CleanMajordome();
    if (context.ParseEdit(mode, body, term)) return nullptr;
    term = NULL_var;
    return context.GetParseError()->Clone();
}

// The procedure keeps the text with its names replaced.
void KeepText(const QarIZebTerm_var& procedure, const QarZebMajordome& majordome)
{
    // A null term, or one that isn't a QarZebProc, is passed over without an error: it just keeps
    // no text.
    auto* implementation = QarCast<QarZebProc>(procedure);
    if (!implementation) return;
    implementation->SetText(majordome.TextRenamed());
    if (!IsTraced()) return;
    QarZebOStream::out << "> Deduced Signature   " << procedure->Signature()->Show() << myendl << "> Renamed body  "
                       << implementation->GetText() << myendl;
}

using ProcedureMaker = QarIZebTerm_var (QarZebTermFactory::*)(const QarIZebSignature_var&,
                                                              const QarIZebTerm_var&) const;

// The common path of checks, constraints, rules and sets of equations: they differ only in the
// mode word and in the member function that makes the procedure. VoidType stands where a formula
// has its expected type, as these have no value to fit.
QarZebParseError* ParseProcedure(const QarZebTermFactory& factory, Context& context, QarZebMajordomeParm& majordome,
                                 const char* mode, const QarUnicodeString& text, ProcedureMaker make,
                                 QarIZebTerm_var& term)
{
    QarIZebTerm_var body;
    term = NULL_var;
    if (QarZebParseError* error = ParseBody(context, majordome, mode, text, body)) return error;
    term = (factory.*make)(majordome.DeduceSignature(body, QarParmDictionary::VoidType), body);
    KeepText(term, majordome);
    return nullptr;
}

// Refuses a text that parses, but doesn't give a fitting value. Also reports the error.
QarZebParseError* Refuse(const QarVar<QarZebInvalidExpression>& error)
{
    if (IsTraced()) QarZebOStream::out << "> Parse ERROR  " << error->ToString() << myendl;
    error->Throw();
    // This counts on Throw coming back. The caller gets a clone, since the error itself may end
    // with the caller's variable.
    return error->GetParseError()->Clone();
}

// Whether the body's value fits. A variable without type gets the expected one.
bool Fits(QarZebMajordome& majordome, const QarIZebTerm_var& body, const QarIZebType_var& expected)
{
    const QarIZebType_var given = body->Node().ValueType(), base = expected->BaseType();
    if (QarZebExprServices::FulfillArgumentType(given, base)) return true;
    // Only an undetermined type gets this second chance. The majordome is asked first and changed
    // afterwards, so a body that doesn't fit leaves no expected type behind.
    if (!(given == QarZebContext::UndeterminedType) || !majordome.IsSupporting(body, base)) return false;
    majordome.SetExpectedType(body, base);
    return true;
}
} // namespace

// Unlike the procedures below, a formula has to give a value of the expected type. The term stays
// null until that is settled, so a refused formula never leaves a half-finished one.
QarZebParseError* QarZebTermFactory::ParseFormula(QarZebMajordomeParm& majordome, const QarIZebType_var& expected,
                                                  const QarUnicodeString& text, QarIZebTerm_var& term) const
{
    QarIZebTerm_var body;
    term = NULL_var;
    Context context(*this, majordome);
    // Has to come before the parse, which can then take the expected type into account.
    context.Expect(expected);
    if (QarZebParseError* error = ParseBody(context, majordome, FormulaMode, text, body)) return error;
    if (!Fits(majordome, body, expected)) {
        const auto error = QarMake<QarZebInvalidExpression>(context.TypeName(body), expected->UserName(), 0);
        // Only a real value where an integer is expected gets advice on decimals. In other cases
        // the advice is empty and the message stays as it was.
        const bool hasDecimals = expected->IsaInteger() && body->Node().ValueType()->IsaReal();
        const QarUnicodeString howToCutOff = hasDecimals ? context.HowToCutOff(body) : QarUnicodeString();
        error->SetText(error->GetParseError()->text + howToCutOff);
        // The change is offered only where the value is whole anyway, so that cutting off loses
        // nothing. Both positions count in the given text: with 5 characters, "int(" goes in at 0
        // and ")" at 5, and neither replaces a character.
        if (howToCutOff.GetLengthInChar() && QarZebIsAlwaysWhole(body->Node()))
            error->GetParseError()->changes = {{0, 0, "int("}, {text.GetLengthInChar(), 0, ")"}};
        // Comes last because its message takes the place of the whole text, including any advice
        // on decimals.
        if (const QarZebWayOut name = context.InsteadOfText(body->Node(), expected)) error->SetText(name.message);
        return Refuse(error);
    }

    // The signature declares the variables below a node: a body that is a variable needs a node around it.
    QarIZebTerm_var holder = body;
    if (body->Node().AsVariable()) {
        holder = Bloc();
        holder->AddSubExpr(body);
    }
    // The formula gets the body itself. The node around a single variable serves only to deduce
    // the signature.
    term = FunctionalExpression(majordome.DeduceSignature(holder, expected), body);
    KeepText(term, majordome);
    return nullptr;
}

QarZebParseError* QarZebTermFactory::ParseCheck(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                                QarIZebTerm_var& term) const
{
    Context context(*this, majordome);
    return ParseProcedure(*this, context, majordome, "#ChkEd", body, &QarZebTermFactory::Constraint, term);
}

// Makes the same kind of term as a check, by way of Constraint. Only the mode word differs, and
// with it what the parser is asked to read.
QarZebParseError* QarZebTermFactory::ParseOptConstraint(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                                        QarIZebTerm_var& term) const
{
    Context context(*this, majordome);
    return ParseProcedure(*this, context, majordome, "#ConEd", body, &QarZebTermFactory::Constraint, term);
}

QarZebParseError* QarZebTermFactory::ParseRule(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                               QarIZebTerm_var& term) const
{
    Context context(*this, majordome);
    return ParseProcedure(*this, context, majordome, "#ProgEd", body, &QarZebTermFactory::Program, term);
}

// The others build the context on the majordome that they are given. Here the caller passes both,
// and they have to belong together: the context parses, but the signature comes from the
// majordome.
QarZebParseError* QarZebTermFactory::ParseSetOfEquations(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                                         Context* context, QarIZebTerm_var& term) const
{
    QAR_ASSERT(context);
    return ParseProcedure(*this, *context, majordome, "#EquEd", body, &QarZebTermFactory::SetOfEquations, term);
}

// Texts that declare their parameters

namespace
{
// With mode #Chk, name C, parameters P and body B, the parsed text is "#Chk C P {", then B, then
// "}", each on its own line. The line break before the closing brace keeps it apart from the last
// line of the body.
QarZebParseError* ParseDefinition(const QarZebTermFactory& factory, Context& context, std::u16string_view mode,
                                  const QarUnicodeString& name, const QarUnicodeString& parameters,
                                  const QarUnicodeString& body, QarIZebTerm_var& term)
{
    const std::u16string_view parts[] = {mode,    u" ",         name.Units(), u" ", parameters.Units(),
                                         u" {\n", body.Units(), u"\n}"};
    std::u16string text;
    // The 30 covers what is added to parameters and body: 7 characters of spaces, braces and line
    // breaks, up to 5 of the mode word, and so at least 18 for the name. A longer name only makes
    // the string grow.
    text.reserve(parameters.GetLengthInChar() + body.GetLengthInChar() + 30);
    for (const std::u16string_view part : parts) text += part;
    const bool isParsed = context.ParseExpression(QarUnicodeString(text), term);
    QarZebParseError* error = isParsed ? nullptr : context.GetParseError()->Clone();
    const bool mayHoldStatements = std::ranges::count(parameters.Units(), u'{'); // which nobody sees who reads the body
    QarIZebSignature_var declared;
    // The whole text may parse although a brace in the parameters has already opened the body.
    // Parsed alone, they have to be a signature and nothing else. Only the error counts here; the
    // declared signature is dropped. After a failed parse the first error stands.
    if (isParsed && mayHoldStatements) error = factory.ParseSignature(name, parameters, declared);
    if (error) term = NULL_var;
    return error;
}

// For definitions that need nothing from the caller's context: majordome and context last for this
// one parse.
QarZebParseError* ParseDefinition(const QarZebTermFactory& factory, std::u16string_view mode,
                                  const QarUnicodeString& name, const QarUnicodeString& parameters,
                                  const QarUnicodeString& body, QarIZebTerm_var& term)
{
    QarZebMajordomeArg majordome;
    Context context(factory, majordome);
    return ParseDefinition(factory, context, mode, name, parameters, body, term);
}
} // namespace

// The unnamed second text plays no part in the parse, here and in the four functions that follow.
// Their mode words lack the "Ed" of those for bodies alone.
QarZebParseError* QarZebTermFactory::ParseFormula(const QarUnicodeString& name, const QarUnicodeString&,
                                                  const QarUnicodeString& parameters, const QarUnicodeString& body,
                                                  QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, u"#Exp", name, parameters, body, term);
}

QarZebParseError* QarZebTermFactory::ParseCheck(const QarUnicodeString& name, const QarUnicodeString&,
                                                const QarUnicodeString& parameters, const QarUnicodeString& body,
                                                QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, u"#Chk", name, parameters, body, term);
}

QarZebParseError* QarZebTermFactory::ParseOptConstraint(const QarUnicodeString& name, const QarUnicodeString&,
                                                        const QarUnicodeString& parameters,
                                                        const QarUnicodeString& body, QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, u"#Con", name, parameters, body, term);
}

QarZebParseError* QarZebTermFactory::ParseRule(const QarUnicodeString& name, const QarUnicodeString&,
                                               const QarUnicodeString& parameters, const QarUnicodeString& body,
                                               QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, u"#Prog", name, parameters, body, term);
}

// The only definition parsed in the caller's context, which therefore must not be null.
QarZebParseError* QarZebTermFactory::ParseSetOfEquations(const QarUnicodeString& name, const QarUnicodeString&,
                                                         const QarUnicodeString& parameters,
                                                         const QarUnicodeString& body, Context* context,
                                                         QarIZebTerm_var& term) const
{
    QAR_ASSERT(context);
    return ParseDefinition(*this, *context, u"#Equ", name, parameters, body, term);
}

// What a text gives

namespace
{
// The first three tests also accept derived kinds, while the last one asks for exactly that type.
bool GivesValue(const QarIZebTerm_var& term)
{
    const QarIZebType_var kind = term->Type();
    return kind->IsaKindOf(QarZebContext::FunctionnalExprType) || kind->IsaKindOf(QarZebContext::FormalVarType) ||
           kind->IsaKindOf(QarZebContext::PredicateType) || kind == QarZebContext::ExprType; // an attribute
}
} // namespace

// Parses without an expected type and tells which one the formula has. When the text parses but
// gives no value, type and term are already set, so the caller has to go by the returned error and
// not by a null term.
QarZebParseError* QarZebTermFactory::FormulaType(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                                 QarIZebType_var& type, QarIZebTerm_var& term) const
{
    Context context(*this, majordome);
    if (QarZebParseError* error = ParseBody(context, majordome, FormulaMode, body, term)) return error;
    {
        // The inner block ends this scope before Refuse can report: errors from checking the
        // magnitudes are forgotten, but not the one below.
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarZebEvalContextSimple evaluation(QarZebEvalContext::SourceExpression);
        term->CheckMagnitude(&evaluation);
    }
    type = term->Node().ValueType();
    // The type of the node is the fallback. It gives way only if there is a result and a magnitude
    // is found for its unit.
    if (const QarIZebMKS_var value = term->Result())
        if (const QarIZebType_var magnitude = QarZebFormulaMagnitude(value->GetMKS())) type = magnitude;
    if (GivesValue(term)) return nullptr;
    return Refuse(QarMake<QarZebInvalidExpression>(QarGetNlsString("QarZebErrors", "FunctionalExpression"), 0));
}
