#include "QarZebInstr.h"

#include "QarZebContext.h"
#include "QarZebRaiseExc.h"

QarZebInstr::QarZebInstr(const QarIZebSignature_var& signature, const QarIZebType_var& kind)
    : QarZebFctExpr(signature, kind, 0)
{
    if (!kind->IsaKindOf(QarZebContext::InstructionType)) QarZebRaiseExc::RaiseInvalidType();
}
