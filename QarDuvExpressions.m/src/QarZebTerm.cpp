#include "QarZebTerm.h"

#include "QarZebRaiseExc.h"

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

QarIZebTerm_var QarZebTerm::GetSubExpr(int) const { QarZebRaiseExc::RaiseInvalidType(); }
void QarZebTerm::AddSubExpr(const QarIZebTerm_var&) { QarZebRaiseExc::RaiseInvalidType(); }
void QarZebTerm::SetLocalVars(const QarListValQarBaseUnknown_var*) { QarZebRaiseExc::RaiseInvalidType(); }
void QarZebTerm::SetPrototype(const QarIZebSignature_var&) { QarZebRaiseExc::RaiseInvalidType(); }
void QarZebTerm::EvalSubTerm(int, const QarZebEvalContext*) { QarZebRaiseExc::RaiseInvalidType(); }
void QarZebTerm::SetResult(const QarIZebInst_var&) { QarZebRaiseExc::RaiseInvalidType(); }
