#include "DocumentRelations.h"

#include "Evaluation.h"
#include "QarErrorScope.h"
#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarZebChildParameter.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParser.h"
#include "QarZebTermFactory.h"

#include <memory>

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

// Making and editing

namespace
{
// Finds the parameters of a document that a text names, each when the parser asks for it.
class NamedParameters : public QarZebMajordomeParm
{
  public:
    // They join the candidates.
    NamedParameters(const QarISpecObject_var& root, QarListValQarBaseUnknown_var& candidates)
        : QarZebMajordomeParm(&candidates, QarZeb::True, root), root_(root), candidates_(candidates)
    {
    }

    QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded) override
    {
        QarUnicodeString key = name;
        if (!decoded) DecodeParameterName(name, position, key);
        const QarIZebParm_var parameter = QarZebFindChild(root_, key, IID_QarIZebParm);
        if (parameter && FindUsed(key) < 0) candidates_.Append(parameter);
        return QarZebMajordomeParm::FindParameter(name, position, decoded);
    }

  private:
    const QarISpecObject_var root_;
    QarListValQarBaseUnknown_var& candidates_;
};

std::string Mistakes() { return RecordedErrors().Strip(3, '\n').CastToCharPtr(); }

// The output is what a formula computes.
QarZebParseError* Parse(const QarIZebType_var& kind, const QarIZebParm_var& output, const QarUnicodeString& body,
                        QarZebMajordomeParm& names)
{
    const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
    QarIZebTerm_var term;
    if (kind == QarZebContext::RelationExpFctType) return factory.ParseFormula(names, output->Type(), body, term);
    if (kind == QarZebContext::RelationExpCtrType) return factory.ParseCheck(names, body, term);
    if (kind == QarZebContext::OptConstraintType) return factory.ParseOptConstraint(names, body, term);
    return factory.ParseRule(names, body, term);
}
} // namespace

void DocumentRelations::Read(const QarIZebType_var& kind, const QarIZebParm_var& output, const QarUnicodeString& body,
                             Parameters& candidates) const
{
    const QarErrorScope errors(QarErrorScope::Forget);
    NamedParameters names(root_, candidates);
    const std::unique_ptr<QarZebParseError> error(Parse(kind, output, body, names));
    if (error) throw UnreadableRelation(Mistakes());
}

void DocumentRelations::Place(const QarIZebRelation_var& relation) const
{
    QarJuxServices::AddToCurrentRelationSet(relation, root_);
    if (const QarIZebRelationExp_var text = relation) text->CheckMagnitude();
}

void DocumentRelations::AddFormula(const QarIZebParm_var& output, const QarUnicodeString& body) const
{
    Parameters candidates;
    Read(QarZebContext::RelationExpFctType, output, body, candidates);
    Place(Factory()->CreateFormula("", "", "", output, &candidates, body, root_, QarZeb::True));
}

void DocumentRelations::AddRule(const QarUnicodeString& body) const
{
    Parameters candidates;
    Read(QarZebContext::RelationExpPgType, NULL_var, body, candidates);
    Place(Factory()->CreateProgram("", "", "", &candidates, body, root_, QarZeb::True));
}

void DocumentRelations::AddCheck(const QarUnicodeString& body) const
{
    Parameters candidates;
    Read(QarZebContext::RelationExpCtrType, NULL_var, body, candidates);
    Place(Factory()->CreateCheck("", "", "", &candidates, body, root_, QarZeb::True));
}

void DocumentRelations::AddConstraint(const QarUnicodeString& body) const
{
    constexpr double precision = 1e-8; // of comparisons in the language, too
    constexpr int priority = 1;

    Parameters candidates;
    Read(QarZebContext::OptConstraintType, NULL_var, body, candidates);
    const QarIZebRelation_var relation =
        Factory()->CreateOptimizationConstraint("", "", precision, priority, &candidates, body, root_, QarZeb::True);
    relation->SetSynchronous(QarZeb::True); // else it waits for an optimiser
    Place(relation);
}

// It takes the name under which it shall be activated only once it exists.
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

void DocumentRelations::Modify(const QarIZebRelation_var& relation, const QarUnicodeString& body) const
{
    const QarIZebRelationExp_var text = relation;
    if (!text) throw UnreadableRelation(std::string(relation->Name().CastToCharPtr()) + " has no text");
    Parameters candidates = *relation->Parameters();
    const Parameters& outputs = *relation->OutParameters();
    Read(relation->Type(), outputs.Size() ? QarIZebParm_var(outputs[1]) : NULL_var, body, candidates);
    const auto editor = QarZebParser::Create(text, root_, 0);
    QarErrorScope errors(QarErrorScope::HandOn);
    if (editor->Validate(body, &candidates)) return;
    const std::string mistakes = Mistakes();
    errors.Close(QarErrorScope::Forget);
    if (!mistakes.empty()) throw UnreadableRelation(mistakes); // else the editor has told the user itself
}

QarIZebRelationFactory_var DocumentRelations::Factory() const { return root_->GetFeatContainer(); }

// Texts

QarUnicodeString DocumentRelations::Show(const QarIZebRelation_var& relation)
{
    const auto isOfKind = [&](const QarIZebType_var& kind) {
        return QarZebExprServices::IsKind(relation->Type(), kind);
    };
    QarUnicodeString line = relation->Name() + ": ";
    if (isOfKind(QarZebContext::RelationExpFctType) || isOfKind(QarZebContext::RelationSymType))
        for (const QarIZebParm_var output : *relation->OutParameters())
            line += QarZebExprServices::NameInText(output, relation->Root()) + " = ";
    const QarIZebRelationExp_var text = relation;
    return line + (text ? text->Body(QarZeb::False, relation->Root()) : relation->Show());
}
