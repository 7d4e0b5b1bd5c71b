/*
 * Provides a formula whose result is easy to predict, and helpers that build its parameters and
 * the relation in a document. MakeSum adds the inputs and the output to a new feature, and
 * Evaluate later reads them back through the relation.
 */
#include "SumRelation.h"

#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarMetaClass.h"
#include "QarStartUps.h"
#include "QarZebSpecKeys.h"

// Below formulas, so that all that is done for them is done for it.
QAR_EXTENSION(SumRelation, SumRelation::lateType);

QarZeb::Boolean SumRelation::Evaluate()
{
    ++evaluations_;
    // With 3 inputs stored but 2 found, the outputs keep their values. The attempt has already
    // been counted.
    if (InParameters()->Size() < Feature()->GetListSize(QARZEB_SPECKEY_relparamin)) return QarZeb::False;
    double sum = 0;
    for (const QarIZebParm_var input : *InParameters()) sum += ValueOf(input);
    for (const QarIZebParm_var output : *OutParameters()) output->Valuate(sum);
    return QarZebRelation::Evaluate();
}

QarIZebParm_var MakeLength(QarDocument& document, const char* name, double value)
{
    const QarIContainer_var container = document.Containers().front();
    const QarIZebParm_var length = QarIZebParmFactory_var(container)->CreateLength(name, value);
    document.GetLiteralsRoot()->Append(length);
    return length;
}

QarIZebRelation_var MakeSum(QarDocument& document, const char* name, std::initializer_list<QarIZebParm_var> inputs,
                            const QarIZebParm_var& output, const char* lateType)
{
    const QarIContainer_var container = document.Containers().front();
    // Declared below formulas whichever late type is given, so derived classes inherit the same
    // extensions.
    const QarISpecObject_var feature = QarStartUps::Declare(lateType, "RelationExpFct")->Instanciate(name, container);
    document.GetLiteralsRoot()->Append(feature);
    const QarIZebRelation_var relation = feature;
    for (const QarIZebParm_var& input : inputs) relation->Add(input, QarIZebArg::In);
    relation->Add(output, QarIZebArg::Out);
    // Comes after all parameters have been added, so that it finds them.
    QarIParmRestore_var(relation)->Restore();
    return relation;
}

double ValueOf(const QarIZebParm_var& parameter)
{
    // A missing or unset parameter counts as 0, so a sum never fails because of it.
    return parameter && parameter->IsSet() ? parameter->Value()->AsReal() : 0;
}
