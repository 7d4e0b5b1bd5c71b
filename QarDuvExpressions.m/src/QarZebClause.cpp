#include "QarZebClause.h"

#include "QarZebContext.h"
#include "QarZebRaiseExc.h"

QarZebClause::QarZebClause(const QarIZebSignature_var& signature, const QarIZebType_var& kind)
    : QarZebFctExpr(signature, kind, 0)
{
    if (!kind->IsaKindOf(QarZebContext::ClauseType)) QarZebRaiseExc::RaiseInvalidType();
}

void QarZebClause::Add(const QarIZebFvar_var& variable)
{
    const bool isLocal = variable && !variable->IsOutside() && locals_.Locate(variable);
    if (!isLocal) QarZebFctExpr::Add(variable);
}

void QarZebClause::SetLocalVars(const QarListValQarBaseUnknown_var* variables)
{
    locals_ = variables ? *variables : QarListValQarBaseUnknown_var();
}

void QarZebClause::ListOwnVariables(std::vector<QarZebFvar*>& variables) const
{
    QarZebFctExpr::ListOwnVariables(variables);
    for (const QarBaseUnknown_var& local : locals_)
        if (auto* variable = QarCast<QarZebFvar>(local)) variables.push_back(variable);
}
