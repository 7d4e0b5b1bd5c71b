/*
 * Builds the signatures of functions, methods, operators and attributes, and the arguments and
 * parameters that go with them. The signatures come from Make, which gets kind, notation and
 * result as a Shape and the argument types in order. Comparisons for equality, assignments,
 * attributes and copies also get their evaluator here; the other signatures leave without one
 * being set. Arguments and parameters come from the shared expression factory, which must exist
 * before the first call that needs it.
 */
#include "QarZebMethodFactory.h"

#include "QarParmDictionary.h"
#include "QarZebEvaluatorBase.h"
#include "QarZebExprFactory.h"
#include "QarZebFvar.h"
#include "QarZebSignature.h"
#include "QarZebStdEval.h"

// Make reaches CreateResult through this instance, as it is no member itself.
QarZebMethodFactory QarZebMethodFactory::myFactory_;

namespace
{
const QarZebExprFactory& Factory() { return *QarZebExprFactory::ExprFactory; }

// A null result leaves the signature without a returned argument.
struct Shape {
    QarIZebType_var kind;
    QarIZebSignature::Mode notation;
    QarIZebType_var result;
};

// With the arguments a1, a2 and so on; a null type leaves its argument out.
QarVar<QarZebSignature> Make(const QarUnicodeString& name, const Shape& shape,
                             std::initializer_list<QarIZebType_var> argumentTypes,
                             QarIZebArg::Mode firstMode = QarIZebArg::In)
{
    const auto signature = QarMake<QarZebSignature>(shape.kind, name, NULL_var);
    if (shape.result) signature->SetReturnedArg(QarZebMethodFactory::myFactory_.CreateResult(shape.result));
    // Callers pass at most two types; a third would need a name here first.
    constexpr const char* names[] = {"a1", "a2"};
    int i = 0;
    for (const QarIZebType_var& type : argumentTypes) {
        // Only the first argument can differ from In, which the target of an assignment needs.
        const QarIZebArg::Mode mode = i == 0 ? firstMode : QarIZebArg::In;
        // The index also counts a type that is left out: an operator with a null left type has one
        // argument, named "a2".
        if (type) signature->AddArgument(Factory().CreateArg(type, names[i], mode));
        ++i;
    }
    signature->SetNotation(shape.notation, nullptr);
    return signature;
}

// What the operators share; they differ in name, result and operands.
Shape OperatorTo(const QarIZebType_var& result)
{
    return {QarZebContext::OperatorType, QarIZebSignature::OperatorMode, result};
}
} // namespace

// The signature starts without arguments, whatever the function is to take; they have to be added
// to what comes back.
QarIZebSignature_var QarZebMethodFactory::CreateFunction(const QarUnicodeString& name, const QarIZebType_var& result,
                                                         int) const
{
    return Make(name, {FunctionType, QarIZebSignature::FunctionMode, result}, {});
}

// The owner becomes the first argument, "a1", so the object that the method is called on comes
// before arguments added later.
QarIZebSignature_var QarZebMethodFactory::CreateMethod(const QarUnicodeString& name, const QarIZebType_var& result,
                                                       const QarIZebType_var& owner, int) const
{
    return Make(name, {MethodType, QarIZebSignature::MethodMode, result}, {owner});
}

// A null left or right type makes an operator with a single operand.
QarIZebSignature_var QarZebMethodFactory::CreateOperator(const QarUnicodeString& name, const QarIZebType_var& result,
                                                         const QarIZebType_var& left,
                                                         const QarIZebType_var& right) const
{
    return Make(name, OperatorTo(result), {left, right});
}

// The result is Boolean whatever the operand types are. No evaluator is set, unlike in
// CreateComparison.
QarIZebSignature_var QarZebMethodFactory::CreateComparator(const QarUnicodeString& name, const QarIZebType_var& left,
                                                           const QarIZebType_var& right) const
{
    return Make(name, OperatorTo(QarParmDictionary::BooleanType), {left, right});
}

QarIZebSignature_var QarZebMethodFactory::CreateComparison(const QarIZebType_var& left, const QarIZebType_var& right,
                                                           QarZeb::Boolean equal) const
{
    // The same flag picks the name here and the evaluator below, so that the two cannot disagree.
    const auto signature = Make(equal ? "==" : "<>", OperatorTo(QarParmDictionary::BooleanType), {left, right});
    signature->SetEvaluator(
        QarMake<QarZebEvaluatorBase>(equal ? QarZebEvaluatorBase::Equal : QarZebEvaluatorBase::Different));
    return signature;
}

QarIZebSignature_var QarZebMethodFactory::CreateAffectation(const QarIZebType_var& target,
                                                            const QarIZebType_var& source, QarZeb::Boolean cast) const
{
    // The target is the first argument and the only one with mode Out; the assignment itself gives
    // no value, hence the void result.
    const auto signature = Make("=", OperatorTo(QarParmDictionary::VoidType), {target, source}, QarIZebArg::Out);
    signature->SetEvaluator(
        QarMake<QarZebEvaluatorBase>(cast ? QarZebEvaluatorBase::AssignCast : QarZebEvaluatorBase::Assign));
    return signature;
}

QarIZebSignature_var QarZebMethodFactory::CreateAttribute(const QarUnicodeString& name, const QarIZebType_var& type,
                                                          const QarIZebType_var& owner) const
{
    const auto signature = Make(name, {OperatorType, QarIZebSignature::AttributeMode, type}, {owner});
    // Attributes made here share this one function, so it must learn from elsewhere which
    // attribute is meant. QarZebParmAttr::Run puts the name into the context for that.
    signature->SetEvaluator(QarMake<QarZebEvaluatorFct>(&_zebattrval_, nullptr));
    return signature;
}

QarIZebSignature_var QarZebMethodFactory::CreatePredicateOperator(const QarUnicodeString& name) const
{
    // Both operands and the result are Boolean.
    return CreateComparator(name, QarParmDictionary::BooleanType, QarParmDictionary::BooleanType);
}

QarIZebSignature_var QarZebMethodFactory::CreateExpressionSignature(const QarUnicodeString& name) const
{
    // The null type makes Make skip the returned argument, so ReturnedArg has nothing to offer
    // until one is set.
    return Make(name, {OperatorType, QarIZebSignature::FunctionMode, NULL_var}, {});
}

QarIZebArg_var QarZebMethodFactory::CreateArg(const QarIZebType_var& type, QarIZebArg::Mode mode) const
{
    return CreateArg("", type, mode);
}

QarIZebArg_var QarZebMethodFactory::CreateArg(const QarUnicodeString& name, const QarIZebType_var& type,
                                              QarIZebArg::Mode mode) const
{
    return Factory().CreateArg(type, name, mode);
}

QarIZebArg_var QarZebMethodFactory::CreateResult(const QarIZebType_var& type) const
{
    // Results are named alike, so the string is built once, at the first call.
    static const QarUnicodeString name = "rc";
    return Factory().CreateArg(type, name, QarIZebArg::Out);
}

// The copy is a function in kind and notation, whatever the original was. The original needs a
// returned argument, because its type is read without a test.
QarIZebSignature_var QarZebMethodFactory::Copy(const QarIZebSignature_var& signature) const
{
    const auto* original = QarCast<QarZebSignature>(signature);
    // Another implementation of the interface cannot be copied and gives null.
    if (!original) return NULL_var;
    const auto copy = Make(original->Name(), {FunctionType, QarIZebSignature::FunctionMode, NULL_var}, {});
    copy->SetReturnedArg(CreateResult(original->ReturnedArg()->Type()));
    // Added one by one instead of through Make, which would rename them to "a1" and "a2", allows
    // two at most and does not keep the modes.
    for (const QarIZebArg_var argument : *original->Prototype())
        copy->AddArgument(CreateArg(argument->Name(), argument->Type(), argument->GetMode()));
    copy->SetEvaluator(original->Evaluator());
    return copy;
}

// Parameters

QarIZebParm_var QarZebMethodFactory::CreateParm(const QarIZebInst_var& value, QarZeb::Boolean constant) const
{
    return CreateParm("", value, constant);
}

QarIZebParm_var QarZebMethodFactory::CreateParm(const QarUnicodeString& name, const QarIZebInst_var& value,
                                                QarZeb::Boolean constant) const
{
    // Without a value there is no type to make a variable parameter from, so the result is a
    // constant even when none was asked for.
    if (!value || constant) return Factory().CreateConstantParm(value, name, QarZeb::True);
    const QarIZebParm_var parameter = CreateParm(name, value->Type());
    // The parameter takes the type of the value first, then the value itself; null comes back if
    // the factory makes none.
    if (parameter) parameter->Valuate(value);
    return parameter;
}

QarIZebParm_var QarZebMethodFactory::CreateParm(const QarUnicodeString& name, const QarIZebType_var& type) const
{
    // The new parameter gets a type but no value here.
    return Factory().CreateParm(type, name, QarZebFvar::Outside);
}
