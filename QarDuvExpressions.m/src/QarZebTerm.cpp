#include "QarZebTerm.h"

#include "QarZebRaiseExc.h"

namespace
{
[[noreturn]] void RaiseInvalidType(std::source_location place = std::source_location::current())
{
    QarZebRaiseExc::Locate(place);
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

QarIZebTerm_var QarZebTerm::GetSubExpr(int) const { RaiseInvalidType(); }
void QarZebTerm::AddSubExpr(const QarIZebTerm_var&) { RaiseInvalidType(); }
void QarZebTerm::SetLocalVars(const QarListValQarBaseUnknown_var*) { RaiseInvalidType(); }
void QarZebTerm::SetPrototype(const QarIZebSignature_var&) { RaiseInvalidType(); }
void QarZebTerm::EvalSubTerm(int, const QarZebEvalContext*) { RaiseInvalidType(); }
void QarZebTerm::SetResult(const QarIZebInst_var&) { RaiseInvalidType(); }
