#include "QarZebTerm.h"

#include "QarZebRaiseExc.h"

namespace
{
[[noreturn]] void RaiseInvalidType(int line)
{
    QarZebRaiseExc::Locate("QarDuvExpressions.m/src/QarZebTerm", line);
    QarZebRaiseExc::RaiseInvalidType();
}
} // namespace

QarUnicodeString QarZebTerm::Show() const
{
    QarZebOstrStream text;
    Gen(text, NULL_var);
    return text.GetText();
}

int QarZebTerm::ParameterCount() const
{
    QarListValQarBaseUnknown_var parameters;
    ListParameters(parameters);
    return parameters.Size();
}

QarIZebParm_var QarZebTerm::Parameter(int i) const
{
    QarListValQarBaseUnknown_var parameters;
    ListParameters(parameters);
    return parameters[i + 1];
}

QarIZebTerm_var QarZebTerm::GetSubExpr(int) const { RaiseInvalidType(101); }
void QarZebTerm::AddSubExpr(const QarIZebTerm_var&) { RaiseInvalidType(107); }
void QarZebTerm::SetLocalVars(const QarListValQarBaseUnknown_var*) { RaiseInvalidType(119); }
void QarZebTerm::SetPrototype(const QarIZebSignature_var&) { RaiseInvalidType(124); }
void QarZebTerm::EvalSubTerm(int, const QarZebEvalContext*) { RaiseInvalidType(132); }
void QarZebTerm::SetResult(const QarIZebInst_var&) { RaiseInvalidType(137); }
