#include "DocumentRelations.h"

#include "QarDuvErrorManager.h"
#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"
#include "QarZebParseException.h"
#include "QarZebParser.h"
#include "RelationText.h"

QarListValQarISpecObject_var DocumentRelations::All() const
{
    QarListValQarISpecObject_var relations;
    if (const QarIParmPublisher_var set = QarZebParmServices::GetCurrentRelationSet(root_))
        set->GetDirectChildren(QarIZebRelation::ClassName(), relations);
    return relations;
}

QarIZebRelation_var DocumentRelations::Find(const QarUnicodeString& name) const
{
    return QarZebFindChild(QarZebParmServices::GetCurrentRelationSet(root_), name, IID_QarIZebRelation);
}

namespace
{
// The names of a relation and of one of its parameters.
struct OwnName {
    explicit OwnName(const QarUnicodeString& path)
        : end(path.SearchSubString("\\", path.GetLengthInChar(), 2)),
          relation(path.SubString(0, std::max(end, 0))),
          parameter(path.SubString(end + 1, -1))
    {
    }

    int end;
    QarUnicodeString relation, parameter;
};
} // namespace

QarIZebParm_var DocumentRelations::FindParameter(const QarUnicodeString& path) const
{
    const OwnName name(path);
    return QarZebFindChild(Find(name.relation), name.parameter, IID_QarIZebParm);
}

void DocumentRelations::MakeMessage(const QarUnicodeString& path) const
{
    const OwnName name(path);
    const QarIZebCheck_var check = Find(name.relation);
    if (check && name.parameter == "warning") check->GetWarningMessageParameter();
}

// Making

void DocumentRelations::AddFormula(const QarIZebParm_var& output, const QarUnicodeString& body) const
{
    Parameters candidates;
    ReadRelation(QarZebContext::RelationExpFctType, output, body, root_, candidates);
    Place(Factory()->CreateFormula("", "", "", output, &candidates, body, root_, QarZeb::True));
}

void DocumentRelations::AddRule(const QarUnicodeString& body) const
{
    Parameters candidates;
    ReadRelation(QarZebContext::RelationExpPgType, NULL_var, body, root_, candidates);
    Place(Factory()->CreateProgram("", "", "", &candidates, body, root_, QarZeb::True));
}

void DocumentRelations::AddCheck(const QarUnicodeString& body) const
{
    Parameters candidates;
    ReadRelation(QarZebContext::RelationExpCtrType, NULL_var, body, root_, candidates);
    Place(Factory()->CreateCheck("", "", "", &candidates, body, root_, QarZeb::True));
}

void DocumentRelations::AddConstraint(const QarUnicodeString& body) const
{
    constexpr double precision = 1e-8; // of comparisons in the language, too
    constexpr int priority = 1;

    Parameters candidates;
    ReadRelation(QarZebContext::OptConstraintType, NULL_var, body, root_, candidates);
    const QarIZebRelation_var constraint =
        Factory()->CreateOptimizationConstraint("", "", precision, priority, &candidates, body, root_, QarZeb::True);
    constraint->SetSynchronous(QarZeb::True); // else it waits for an optimiser
    Place(constraint);
}

void DocumentRelations::AddLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result,
                               const QarUnicodeString& body) const
{
    Parameters candidates, formal = {variable, result};
    ReadRelation(QarZebContext::LawType, NULL_var, body, root_, candidates);
    const QarIZebRelation_var law = Factory()->CreateLaw("", "", "", &candidates, &formal, body, root_, QarZeb::True);
    Place(law);
    Edit(law, body, candidates); // tells whether it is a function of one variable
}

// Its name can only be given when it exists and has tried to be active.
void DocumentRelations::AddSymmetric(const QarIZebParm_var& output, const QarIZebParm_var& input,
                                     const LinearLaw& law) const
{
    QarIZebRelation_var relation;
    {
        const QarErrorScope nameless(QarErrorScope::Forget);
        relation = Factory()->CreateSymetricalRelation("", "", "", input, output, law.factor, law.offset);
    }
    QarISpecObject_var(relation)->SetAutoNameFather(root_);
    Place(relation);
    relation->Activate();
}

void DocumentRelations::Place(const QarIZebRelation_var& relation) const
{
    // The automatic name may be that of a parameter.
    const QarISpecObject_var feature = relation;
    while (QarZebFindChild(root_, feature->GetDisplayName(), IID_QarIZebParm)) feature->SetAutoNameFather(root_);
    QarJuxServices::AddToCurrentRelationSet(relation, root_);
    if (const QarIZebRelationExp_var text = relation) text->CheckMagnitude();
}

// Editing

// Null when there is none any more.
static QarIZebParm_var Output(const QarIZebRelation_var& relation)
{
    const QarListValQarBaseUnknown_var& outputs = *relation->OutParameters();
    return outputs.Size() ? QarIZebParm_var(outputs[1]) : NULL_var;
}

void DocumentRelations::Modify(const QarIZebRelation_var& relation, const QarUnicodeString& body) const
{
    if (!QarIZebRelationExp_var(relation))
        throw UnreadableRelation(std::string(relation->Name().CastToCharPtr()) + " has no text");
    Parameters candidates = *relation->Parameters();
    ReadRelation(relation->Type(), Output(relation), body, root_, candidates);
    Edit(relation, body, candidates);
}

void DocumentRelations::Edit(const QarIZebRelationExp_var& relation, const QarUnicodeString& body,
                             Parameters& candidates) const
{
    const QarErrorScope errors(QarErrorScope::HandOn);
    QarZebParser::Create(relation, root_, 0)->Validate(body, &candidates);
    // These are for whoever has a text read.
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList(QarZebParseException::ClassName()))
        QarShowError(error->ToString(), "", "");
}

QarIZebRelationFactory_var DocumentRelations::Factory() const { return root_->GetFeatContainer(); }

// Texts

// What a relation of that kind computes stands beside its text.
static bool ComputesOutput(const QarIZebType_var& kind)
{
    return kind == QarZebContext::RelationExpFctType || kind == QarZebContext::RelationSymType;
}

// As FindParameter has it, for one that belongs to a relation.
static QarUnicodeString PathOf(const QarISpecObject_var& parameter, const QarIParmPublisher_var& root)
{
    const QarIZebRelation_var owner = parameter ? parameter->GetFather() : QarISpecObject_var();
    const QarUnicodeString name = QarZebExprServices::NameInText(parameter, root);
    return owner ? owner->Name() + "\\" + name : name;
}

QarUnicodeString DocumentRelations::Show(const QarIZebRelation_var& relation)
{
    const QarIParmPublisher_var root = relation->Root();
    QarUnicodeString line = relation->Name() + ": ";
    if (ComputesOutput(relation->Type())) line += PathOf(Output(relation), root) + " = ";
    const QarIZebRelationExp_var text = relation;
    return line + (text ? text->Body(QarZeb::True, root) : relation->Show());
}
