#include "QarZebTermFactory.h"

#include "ExpressionGrammar.h"
#include "QarAssertion.h"
#include "QarDuvErrorManager.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordomeArg.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParseErrors.h"
#include "QarZebProc.h"
#include "QarZebScanner.h"
#include "QarZebStream.h"
#include "QarZebUnitErrors.h"
#include "QarZebUsrFactory.h"

#include <array>
#include <clocale>
#include <cmath>

QarZebTermFactory QarZebTermFactory::myFactory_;

namespace
{
using Context = QarZEBExpressionParseContext;

bool IsTraced() { return QarZebExprFactory::ExprFactory->ParseTrace(); }

// Bodies alone

QarZebParseError* ParseBody(Context& context, QarZebMajordomeParm& majordome, const char* mode,
                            const QarUnicodeString& body, QarIZebTerm_var& term)
{
    term = NULL_var;
    majordome.CleanMajordome();
    if (context.ParseEdit(mode, body, term)) return nullptr;
    term = NULL_var;
    return context.GetParseError()->Clone();
}

// The procedure keeps the text with its names replaced.
void KeepText(const QarIZebTerm_var& procedure, const QarZebMajordome& majordome)
{
    auto* implementation = QarCast<QarZebProc>(procedure);
    if (!implementation) return;
    implementation->SetText(majordome.TextRenamed());
    if (!IsTraced()) return;
    QarZebOStream::out << "> Deduced Signature   " << procedure->Signature()->Show() << myendl << "> Renamed body  "
                       << implementation->GetText() << myendl;
}

using ProcedureMaker = QarIZebTerm_var (QarZebTermFactory::*)(const QarIZebSignature_var&,
                                                              const QarIZebTerm_var&) const;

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

// What a text of a wrong kind gets. Whoever parses tells of it.
QarZebParseError* Refuse(const QarVar<QarZebInvalidExpression>& error)
{
    if (IsTraced()) QarZebOStream::out << "> Parse ERROR  " << error->ToString() << myendl;
    error->Throw();
    return error->GetParseError()->Clone();
}

// Whether the body's value fits. A variable without type gets the expected one.
bool Fits(QarZebMajordome& majordome, const QarIZebTerm_var& body, const QarIZebType_var& expected)
{
    const QarIZebType_var given = body->ReturnedArg()->Type(), base = expected->BaseType();
    if (QarZebExprServices::FulfillArgumentType(given, base)) return true;
    if (!(given == QarZebContext::UndeterminedType) || !majordome.IsSupporting(body, base)) return false;
    majordome.SetExpectedType(body, base);
    return true;
}
} // namespace

QarZebParseError* QarZebTermFactory::ParseFormula(QarZebMajordomeParm& majordome, const QarIZebType_var& expected,
                                                  const QarUnicodeString& text, QarIZebTerm_var& term) const
{
    QarIZebTerm_var body;
    term = NULL_var;
    Context context(*this, majordome);
    if (QarZebParseError* error = ParseBody(context, majordome, "#ExpEd", text, body)) return error;
    if (!Fits(majordome, body, expected))
        return Refuse(
            QarMake<QarZebInvalidExpression>(body->ReturnedArg()->Type()->UserName(), expected->UserName(), 0));

    // A variable alone has no variables of its own.
    QarIZebTerm_var holder = body;
    if (!body->FormalVars()) {
        holder = Bloc();
        holder->AddSubExpr(body);
    }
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

QarZebParseError* QarZebTermFactory::ParseSetOfEquations(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                                         Context* context, QarIZebTerm_var& term) const
{
    QAR_ASSERT(context);
    return ParseProcedure(*this, *context, majordome, "#EquEd", body, &QarZebTermFactory::SetOfEquations, term);
}

// Texts that declare their parameters

namespace
{
QarZebParseError* ParseDefinition(Context& context, const char* mode, const QarUnicodeString& name,
                                  const QarUnicodeString& parameters, const QarUnicodeString& body,
                                  QarIZebTerm_var& term)
{
    term = NULL_var;
    const QarUnicodeString space = " ";
    if (context.ParseExpression(mode + space + name + space + parameters + " {\n" + body + "\n}", term)) return nullptr;
    term = NULL_var;
    return context.GetParseError()->Clone();
}

QarZebParseError* ParseDefinition(const QarZebTermFactory& factory, const char* mode, const QarUnicodeString& name,
                                  const QarUnicodeString& parameters, const QarUnicodeString& body,
                                  QarIZebTerm_var& term)
{
    QarZebMajordomeArg majordome;
    Context context(factory, majordome);
    return ParseDefinition(context, mode, name, parameters, body, term);
}
} // namespace

QarZebParseError* QarZebTermFactory::ParseFormula(const QarUnicodeString& name, const QarUnicodeString&,
                                                  const QarUnicodeString& parameters, const QarUnicodeString& body,
                                                  QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, "#Exp", name, parameters, body, term);
}

QarZebParseError* QarZebTermFactory::ParseCheck(const QarUnicodeString& name, const QarUnicodeString&,
                                                const QarUnicodeString& parameters, const QarUnicodeString& body,
                                                QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, "#Chk", name, parameters, body, term);
}

QarZebParseError* QarZebTermFactory::ParseOptConstraint(const QarUnicodeString& name, const QarUnicodeString&,
                                                        const QarUnicodeString& parameters,
                                                        const QarUnicodeString& body, QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, "#Con", name, parameters, body, term);
}

QarZebParseError* QarZebTermFactory::ParseRule(const QarUnicodeString& name, const QarUnicodeString&,
                                               const QarUnicodeString& parameters, const QarUnicodeString& body,
                                               QarIZebTerm_var& term) const
{
    return ParseDefinition(*this, "#Prog", name, parameters, body, term);
}

QarZebParseError* QarZebTermFactory::ParseSetOfEquations(const QarUnicodeString& name, const QarUnicodeString&,
                                                         const QarUnicodeString& parameters,
                                                         const QarUnicodeString& body, Context* context,
                                                         QarIZebTerm_var& term) const
{
    QAR_ASSERT(context);
    return ParseDefinition(*context, "#Equ", name, parameters, body, term);
}

// Signatures

QarZebParseError* QarZebTermFactory::ParseSignature(const QarUnicodeString& name, const QarUnicodeString& declaration,
                                                    QarIZebSignature_var& signature) const
{
    QarZebMajordomeArg majordome;
    Context context(*this, majordome);
    signature = NULL_var;
    if (context.ParseSignature(name + " " + declaration, signature)) return nullptr;
    signature = NULL_var;
    return context.GetParseError()->Clone();
}

QarZebParseError* QarZebTermFactory::ParseDictionary(const QarUnicodeString& text,
                                                     QarListValQarBaseUnknown_var*& signatures) const
{
    QAR_ASSERT(signatures);
    QarZebMajordomeArg majordome;
    Context context(*this, majordome);
    QarListValQarBaseUnknown_var* parsed = nullptr;
    const bool isParsed = context.ParseDictionary(text, parsed);
    // Those before an error, too.
    for (const QarBaseUnknown_var& signature : *parsed) signatures->Append(signature);
    return isParsed ? nullptr : context.GetParseError()->Clone();
}

namespace
{
// As a declaration has to write it.
QarUnicodeString Written(const QarUnicodeString& name)
{
    QarZebCppParseType word;
    const bool isPlain = QarZebScanner(name).NextWord(word) == NAME && word.length == name.GetLengthInChar();
    return isPlain ? name : "`" + name + "`";
}
} // namespace

QarUnicodeString QarZebTermFactory::ComputeInternalSignature(const QarIZebSignature_var& signature) const
{
    QAR_ASSERT(signature);
    const auto* arguments = signature->Prototype();
    QarUnicodeString text = "(";
    if (!arguments) return text;
    for (const QarIZebArg_var argument : *arguments) {
        const QarIZebArg::Mode mode = argument->GetMode();
        if (text.GetLengthInChar() > 1) text += ",";
        text += Written(argument->Name()) + " :  ";
        text += mode == QarIZebArg::In ? "#In " : mode == QarIZebArg::Out ? "#Out " : "#InOut ";
        text += Written(argument->Type()->Name());
    }
    return text + ") : " + Written(signature->ReturnedArg()->Type()->Name()) + "\n";
}

// Types and values of texts

namespace
{
const auto& FormulaMagnitudes()
{
    // Never destroyed: statics of other libraries may still ask.
    static const auto& magnitudes = *[] {
        constexpr std::array names = {"LENGTH",   "ANGLE",         "TIME",      "MASS",     "VOLUME",   "DENSITY",
                                      "AREA",     "INERTIAMOMENT", "ENERGY",    "FORCE",    "MASSFLOW", "INERTIA",
                                      "MOMENT",   "PRESSURE",      "RSTIFNES",  "TEMPRTRE", "LINEMASS", "TSTIFNES",
                                      "VOL_FLOW", "COURANT",       "FREQUENCY", "POWER",    "VOLTAGE",  "RESISTANCE"};
        auto* found = new std::vector<QarIZebMagnitude_var>;
        for (const char* name : names)
            if (const QarIZebMagnitude_var magnitude = QarParmDictionary::FindType(name)) found->push_back(magnitude);
        return found;
    }();
    return magnitudes;
}

// The magnitude that the unit has the name of, else the first that is equal.
QarIZebType_var MagnitudeOf(const QarIZebMKSUnit_var& unit)
{
    if (!unit->IsKnown()) return NULL_var;
    const QarUnicodeString name = unit->Name();
    for (const QarIZebMagnitude_var& magnitude : FormulaMagnitudes())
        if (magnitude->Name() == name) return magnitude;
    for (const QarIZebMagnitude_var& magnitude : FormulaMagnitudes())
        if (magnitude->MKS()->IsEqual(unit)) return magnitude;
    return NULL_var;
}

bool GivesValue(const QarIZebTerm_var& term)
{
    const QarIZebType_var kind = term->Type();
    return kind->IsaKindOf(QarZebContext::FunctionnalExprType) || kind->IsaKindOf(QarZebContext::FormalVarType) ||
           kind->IsaKindOf(QarZebContext::PredicateType) || kind == QarZebContext::ExprType; // an attribute
}
} // namespace

QarZebParseError* QarZebTermFactory::FormulaType(QarZebMajordomeParm& majordome, const QarUnicodeString& body,
                                                 QarIZebType_var& type, QarIZebTerm_var& term) const
{
    Context context(*this, majordome);
    if (QarZebParseError* error = ParseBody(context, majordome, "#ExpEd", body, term)) return error;
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarZebEvalContextSimple evaluation(QarZebEvalContext::SourceExpression);
        term->CheckMagnitude(&evaluation);
    }
    type = term->ReturnedArg()->Type();
    if (const QarIZebMKS_var value = term->Result())
        if (const QarIZebType_var magnitude = MagnitudeOf(value->GetMKS())) type = magnitude;
    if (GivesValue(term)) return nullptr;
    return Refuse(QarMake<QarZebInvalidExpression>(QarGetNlsString("QarZebErrors", "FunctionalExpression"), 0));
}

namespace
{
// Whether the function belongs to the mathematical ones and only computes: those of random numbers have a memory.
bool OnlyComputes(const QarIZebSignature_var& function)
{
    QarListValQarBaseUnknown_var mathematical;
    QarGlobalFunctions::GetTypeDictionary()->ListSignatures("QarPackageMethodMath", mathematical);
    return mathematical.Locate(function) && function->PrototypeSize() && function->ReturnedArg()->Type()->IsaReal();
}

// Reads what a text computes. It comes out of data: it may call nothing that has an effect.
class QuantityContext : public Context
{
  public:
    using Context::Context;

    QarIZebTerm_var MakeExprAttribute(const QarIZebTerm_var&, const QarUnicodeString& name) override { Refuse(name); }
    QarIZebTerm_var MakeExprMethod(const QarIZebTerm_var&, const QarUnicodeString& name) override { Refuse(name); }
    QarIZebTerm_var MakeExprFunction(const QarUnicodeString& name) override
    {
        const QarIZebTerm_var call = Context::MakeExprFunction(name);
        if (!OnlyComputes(call->Signature())) Refuse(name);
        return call;
    }

  private:
    [[noreturn]] void Refuse(const QarUnicodeString& name)
    {
        ParseFailed(new QarZebNonExistingVariable(name, Lineno()));
    }
};
} // namespace

QarIZebInst_var QarZebTermFactory::ParseAndEval(const QarUnicodeString& text,
                                                const QarIZebMagnitude_var& magnitude) const
{
    QarUnicodeString pointed = text;
    if (*std::localeconv()->decimal_point == ',') pointed.ReplaceAll(",", ".");
    const QarErrorScope errors(QarErrorScope::HandOn);
    QarZebMajordomeArg majordome;
    QuantityContext context(*this, majordome);
    QarIZebTerm_var body;
    if (!context.ParseEdit("#ExpEd", pointed, body)) return NULL_var;

    const QarZebEvalContextSimple evaluation(QarZebEvalContext::SourceExpression);
    body->Eval(&evaluation);
    body->CheckMagnitude(&evaluation);
    const QarIZebInst_var value = body->Result()->Value();
    const bool isQuantity = value && value->Type()->IsaReal() && std::isfinite(value->AsReal());
    if (!isQuantity || QarDuvErrorManager::Instance()->ErrorCount("QarJUXError")) return NULL_var;
    if (!magnitude) return value;

    const QarIZebMKSUnit_var measured = QarIZebMKS_var(body->Result())->GetMKS();
    const bool isPlain = !context.HasDimension() && measured->IsEqual(QarParmDictionary::RealType->MKS());
    if (isPlain) return QarZebUsrFactory::Current()->Bind(magnitude->Unit()->ConvertToMKS(value->AsReal()));
    if (measured->IsEqual(magnitude->MKS())) return value;
    QarZebAssignMKS(measured->Name(), magnitude->MKS()->Name(), "").Throw();
    return NULL_var;
}
