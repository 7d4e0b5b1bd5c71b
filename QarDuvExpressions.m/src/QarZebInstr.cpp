#include "QarZebInstr.h"

#include "QarZebContext.h"
#include "QarZebRaiseExc.h"

QarZebInstr::QarZebInstr(const QarIZebSignature_var& signature, const QarIZebType_var& kind)
    : QarZebFctExpr(signature, kind, 0)
{
    if (kind->IsaKindOf(QarZebContext::InstructionType)) return;
    QarZebRaiseExc::Locate();
    QarZebRaiseExc::RaiseInvalidType();
}

void QarZebInstr::AddSubExpr(const QarIZebTerm_var& term)
{
    QarZebFctExpr::AddSubExpr(term);
    parts_.clear();
    for (const QarIZebTerm_var part : *SubExpressions()) parts_.push_back(&part->Node());
}

QarZebTerm& QarZebInstr::Part(int i) const
{
    if (i < 0 || i >= static_cast<int>(parts_.size())) GetSubExpr(i); // raises
    return *parts_[i];
}
