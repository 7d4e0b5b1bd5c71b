/*
 * Runs a program that may call itself. The outermost run uses the program, and a nested one uses a
 * copy kept for its depth, so that it doesn't work on the variables of a run that is still going
 * on.
 */
#include "QarZebProgramRuns.h"

#include "QarIZebParmFactory.h"
#include "QarNesting.h"
#include "QarParmDictionary.h"
#include "QarZebSetting.h"

void QarZebProgramRuns::Run(QarZebExpressionFeat& program, QarListValQarBaseUnknown_var& arguments,
                            const QarZebEvalContext* context)
{
    const QarNesting nesting(depth_);
    if (depth_ == 1) {
        const QarZebSetting<Copies> ownCopies(copies_, {}); // they hold what they ran on
        return program.QarZebExpressionFeat::Run(&arguments, NULL_var, context);
    }
    const QarIZebFunction_var copy = CopyFor(depth_, program); // held: the program may change its own text
    copy->Run(&arguments, NULL_var, context);
}

QarIZebFunction_var QarZebProgramRuns::CopyFor(int depth, QarZebExpressionFeat& program)
{
    const QarIZebSignature_var signature = program.Signature();
    // Copies made under another signature no longer match the program.
    if (copied_ != signature) copies_.clear();
    copied_ = signature;
    // Depth 1 needs no copy, so depth 2 takes copies_[0] and depth 3 copies_[1].
    const std::size_t place = depth - 2;
    while (copies_.size() <= place) copies_.push_back(program.CopyBy(QarParmDictionary::GetVolatileFactory()));
    return copies_[place];
}
