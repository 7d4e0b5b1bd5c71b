/*
 * Tells the base class how a program is parsed, created and typed.
 */
#include "QarZebProgramFeat.h"

QAR_EXTENSION(QarZebProgramFeat, "Program", "QarZebRuleVol");

QarZebExpressionFeat::Kind QarZebProgramFeat::GetKind() const
{
    return {&QarZebTermFactory::ParseRule, &QarIZebRelationFactory::CreateProgram, QarZebContext::ProgramType};
}
