/*
 * Turns the headers, signatures and bodies that the grammar reads into procedures and signatures.
 * Parameters gather in header_, and naming that header completes it, either as a definition, whose
 * variables go to the majordome, or as a mere signature. Linking a body needs the definition_ that
 * its header has left. Bodies edited alone skip this and end up in editedBody_. Clear the
 * parameters before a new header, or it goes on with the signature of the last one.
 */
#include "QarDuvErrorManager.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebExprFactory.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordome.h"
#include "QarZebMethodFactory.h"
#include "QarZebParseErrors.h"
#include "QarZebSignature.h"
#include "QarZebTerm.h"
#include "QarZebTermFactory.h"
#include "QarZebTextUnits.h"

// The actions for headers of definitions, signatures and whole bodies.

namespace
{
using Context = QarZEBExpressionParseContext;

const QarZebExprFactory& Nodes() { return *QarZebExprFactory::ExprFactory; }
const QarZebMethodFactory& Signatures() { return QarZebMethodFactory::myFactory_; }
} // namespace

// Headers

void Context::ClearParamExs() { header_ = NULL_var; }

// Made at first use, without a name, so that a header without parameters gets its signature when
// it is named. Once ClearParamExs has let go of the handle, the next call makes a new one instead
// of changing the one already in use.
QarIZebSignature& Context::Header()
{
    if (!header_) header_ = Signatures().CreateExpressionSignature("");
    return *header_;
}

void Context::AddParamEx(const QarUnicodeString& name, QarIZebArg::Mode mode, const QarIZebType_var& type)
{
    Header().AddArgument(Signatures().CreateArg(name, type, mode));
}

void Context::NameHeader(const QarUnicodeString& name, const QarIZebType_var& result)
{
    Header().Rename(name);
    Header().SetReturnedArg(Signatures().CreateArg(result, QarIZebArg::Out));
}

// While its body is read, the declared parameters are the definition's variables.
void Context::MakeDefinition(const QarUnicodeString& name, const QarIZebType_var& result, const QarIZebType_var& kind)
{
    // Naming comes first because it creates the header where no parameter has; the procedure would
    // otherwise get a null one.
    NameHeader(name, result);
    definition_ = Nodes().CreateProcedure(header_, kind);
    majordome_.SetSignature(header_, definition_->FormalVars());
}

void Context::MakeFormula(const QarUnicodeString& name) { MakeDefinition(name, returnedType_, ValuationType); }
void Context::MakeRule(const QarUnicodeString& name) { MakeDefinition(name, QarParmDictionary::VoidType, ProgramType); }
void Context::MakeCheck(const QarUnicodeString& name)
{
    MakeDefinition(name, QarParmDictionary::VoidType, ConstraintType);
}
void Context::MakeConstraint(const QarUnicodeString& name)
{
    MakeDefinition(name, QarParmDictionary::VoidType, OptConstraintExpType);
}
void Context::MakeEquation(const QarUnicodeString& name)
{
    MakeDefinition(name, QarParmDictionary::VoidType, SetOfEquationType);
}

// Signatures

void Context::MakeSignature(const QarUnicodeString& name)
{
    NameHeader(name, returnedType_);
    signature_ = header_;
    majordome_.SetSignature(signature_, nullptr);
}

void Context::MakeListSignature(const QarUnicodeString& name)
{
    MakeSignature(name);
    signatures_.Append(signature_);
}

void Context::MakeListSignatureMethode(const QarUnicodeString& name)
{
    MakeListSignature(name);
    // This comes after the append, so it counts on the list holding the same signature and not a
    // copy.
    signature_->SetNotation(QarIZebSignature::MethodMode, nullptr);
}

void Context::MakeListSignatureEvent(const QarUnicodeString& name)
{
    MakeListSignature(name);
    signature_->SetNotation(QarIZebSignature::SignatureMode, nullptr);
}

// Bodies alone

void Context::MakeFormulaEdit(const QarIZebTerm_var& body) { editedBody_ = body; }
void Context::MakeEquationEdit(const QarIZebTerm_var& body) { editedBody_ = body; }

void Context::MakeRuleEdit(const QarIZebTerm_var& body)
{
    CheckUnitsForActions(body);
    editedBody_ = body;
}

void Context::MakeCheckEdit(const QarIZebTerm_var& body)
{
    CheckCondition(body);
    const bool isVariable = body->Node().AsVariable();
    // A bare variable is no comparison, so Tight becomes Tight == true. What still can't be
    // checked is reported with a change that puts " == true" at the end of the text: it replaces 0
    // characters at the position that equals the length.
    editedBody_ = isVariable ? MakeExprComparison(body, MakeExprBoolean(1), QarZeb::True) : body;
    if (!QarZebTermFactory::CanBeChecked(editedBody_))
        ParseFailed(new QarZebInvalidExpression(QarGetNlsString("QarZebErrors", "ComparisonMissing"), Lineno()),
                    {"", {{majordome_.Text().GetLengthInChar(), 0, " == true"}}});
}

void Context::CheckUnitsForActions(const QarIZebTerm_var& body)
{
    const auto declarationOf = [&](const QarIZebTerm_var& variable) {
        return QarZebDeclarationIn(majordome_.ParameterOf(variable));
    };
    QarUnicodeString mistake;
    int line = 0;
    {
        // The search leaves its mistakes with the error manager, and this scope forgets them at
        // its end. Message and line are therefore copied inside the braces, and the failure is
        // raised behind them.
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarZebFctExpr* call = QarZebFindMisfitCall(body->Node(), declarationOf);
        if (!call) return;
        mistake = QarDuvErrorManager::Instance()->ErrorList("QarJUXError").back()->GetNLSMessage();
        line = call->GetLineno();
    }
    ParseFailed(new QarZebNotParsable("", line), mistake);
}

// Bodies of definitions

// Calling the signature then evaluates the definition.
void Context::LinkBody(const QarIZebTerm_var& body)
{
    definition_->AddSubExpr(body);
    const QarIZebSignature_var signature = definition_->Signature();
    signature->SetInformation(majordome_.GetInformation());
    QarCast<QarZebSignature>(signature)->SetEvaluator(Nodes().CreateEvaluator(QarCast<QarZebTerm>(definition_)));
}

void Context::LinkRuleBody(const QarIZebTerm_var& body) { LinkBody(body); }
void Context::LinkEquationBody(const QarIZebTerm_var& body) { LinkBody(body); }

void Context::LinkCheckBody(const QarIZebTerm_var& body)
{
    CheckCondition(body);
    LinkBody(body);
}

void Context::LinkFormulaBody(const QarIZebTerm_var& body)
{
    LinkBody(body);
    const QarIZebType_var given = body->Node().ValueType();
    const QarIZebType_var declared = definition_->Signature()->ReturnedArg()->Type();
    // The value needs only to fit the base type of the declared one, and a body whose type is
    // undefined passes, as there is nothing to compare.
    if (!given->IsaKindOf(declared->BaseType()) && !(given == UndefinedType))
        ParseFailed(new QarZebTypeConflict(given->UserName(), declared->UserName(), Lineno()));
}
