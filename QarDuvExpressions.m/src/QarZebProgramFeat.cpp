#include "QarZebProgramFeat.h"

QAR_EXTENSION(QarZebProgramFeat, "QarZebRuleVol");

QarZebExpressionFeat::Kind QarZebProgramFeat::GetKind() const
{
    return {&QarZebTermFactory::ParseRule, &QarIZebRelationFactory::CreateProgram};
}
