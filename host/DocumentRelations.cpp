/*
 * Finds, makes, edits and shows the relations below one root feature. Formulas, rules, checks and
 * laws are made through Make, as scripts make them. Constraints, symmetric relations, actions and
 * reactions come from the factory or a helper and then go through Place, which names them and puts
 * them into the document. Where a body is read here, that happens before anything is made or
 * changed, so a wrong text leaves the document as it was. Modify and Show hand actions and
 * reactions on to ModifyAction and ShowAction.
 */
#include "DocumentRelations.h"

#include "DocumentActions.h"
#include "DocumentTables.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarErrorScope.h"
#include "QarFeatureNames.h"
#include "QarIContainer.h"
#include "QarIJuxActivable.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIParmValuator.h"
#include "QarMsgCatalog.h"
#include "QarSpecObject.h"
#include "QarStatusOf.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebParmServices.h"
#include "QarZebPlaceRelation.h"
#include "QarZebValueServices.h"
#include "QarosRelationExt.h"
#include "QarosRelationsImpl.h"
#include "Refused.h"
#include "RelationText.h"
#include "any.h"

#include <memory>

QarListValQarISpecObject_var DocumentRelations::All() const
{
    QarListValQarISpecObject_var relations;
    // Whatever implements QarIJuxActivable counts as a relation, here as in Find and OwnerOf.
    QarIParmPublisher_var(root_)->GetAllChildren(QarIJuxActivable::ClassName(), relations);
    return relations;
}

QarISpecObject_var DocumentRelations::Find(const QarUnicodeString& name, QarNameForm form) const
{
    const QarISpecObject_var usual =
        QarZebFindChild(QarZebParmServices::GetCurrentRelationSet(root_), name, IID_QarIJuxActivable, form);
    // The wider search runs only when the relation set has no such name.
    const QarISpecObject_var other = usual ? NULL_var : QarZebFindKnowledgeObjectBelow(root_, name, form);
    // The wider search can also find other kinds of feature, such as a script. The conversion
    // leaves them out, and the result is then null, because usual is null whenever other isn't.
    return QarIJuxActivable_var(other) ? other : usual;
}

QarIZebRelationExp_var DocumentRelations::WithText(const QarISpecObject_var& feature)
{
    const QarISpecObject_var action = ActionOf(feature);
    // Without an action the feature itself is converted, which gives null when it holds no
    // expression.
    return action ? action : feature;
}

QarISpecObject_var DocumentRelations::OwnerOf(const QarISpecObject_var& parameter)
{
    // The conversion gives null when the father isn't a relation. The parameter itself must not be
    // null.
    return QarIJuxActivable_var(parameter->GetFather());
}

QarListValQarISpecObject_var DocumentRelations::SymmetricWith(const QarIZebParm_var& parameter)
{
    if (!parameter) return {};
    // The list belongs to the caller, hence the unique_ptr, and there may be none at all.
    const std::unique_ptr<QarListValQarBaseUnknown_var> readers(parameter->ImpactedRelations(1));
    QarListValQarBaseUnknown_var relations = readers ? *readers : QarListValQarBaseUnknown_var();
    // A symmetric relation can be among those that read the parameter or be the one that computes
    // it, so both are looked at. This may append null, which the loop skips.
    relations.Append(parameter->Relation());
    QarListValQarISpecObject_var tied;
    for (const QarIZebRelation_var relation : relations)
        if (relation && relation->Type() == QarZebContext::RelationSymType) tied.Append(relation);
    return tied;
}

// Making

void DocumentRelations::AddFormula(const QarIZebParm_var& output, const QarUnicodeString& body) const
{
    // The output is passed along because the body of a formula doesn't name it.
    Make(ReadRelation(QarZebContext::RelationExpFctType, body, root_, output));
}

QarIZebRelationExp_var DocumentRelations::AddRule(const QarUnicodeString& body) const
{
    return Make(ReadRelation(QarZebContext::RelationExpPgType, body, root_));
}

void DocumentRelations::AddCheck(const QarUnicodeString& body) const
{
    Make(ReadRelation(QarZebContext::RelationExpCtrType, body, root_));
}

QarUnicodeString DocumentRelations::NameOfNextCheck() const
{
    QarFeatureNames& names = *QarFeatureNames::Around(QarCast<QarSpecObject>(root_));
    // The name is built on the catalogue's word for this kind of relation, not on the internal
    // name of the type.
    return names.NextName(QarGetNlsString("QarFeatureNames", QarZebContext::RelationExpCtrType->Name()));
}

void DocumentRelations::AddLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result,
                               const QarUnicodeString& body) const
{
    const QarosLaw_var law = Make(ReadLaw(variable, result, body, root_));
    // The law gets a formal parameter for each of the two, under the name and type of the real
    // one. The temporary any objects live until the end of the full expression, so their strings
    // are still there during the call.
    for (const QarIZebParm_var& formal : {variable, result})
        QarRethrow(law->CreateFormalParameter(any(formal->Name())->bstrVal, any(formal->Type()->Name())->bstrVal));
}

// Makes the relation as scripts do, so that a recorded session has the call.
QarIZebRelationExp_var DocumentRelations::Make(const QarZebParsedBody& text) const
{
    constexpr bool isRecursive = true;
    return QarMake<QarosRelationsImpl>(root_, isRecursive)->Make(text);
}

void DocumentRelations::AddConstraint(const QarUnicodeString& body) const
{
    constexpr double precision = 1e-8; // of comparisons in the language, too
    constexpr int priority = 1;

    const QarZebParsedBody text = ReadRelation(QarZebContext::OptConstraintType, body, root_);
    const QarIZebRelation_var constraint = Factory().CreateOptimizationConstraint("", "", precision, priority, text);
    constraint->SetSynchronous(QarZeb::True); // else it waits for an optimiser
    Place(constraint);
}

// The factory activates the relation before it has a name. Errors are dropped then, and told when it is activated
// again.
void DocumentRelations::AddSymmetric(const QarIZebParm_var& output, const QarIZebParm_var& input,
                                     const LinearLaw& law) const
{
    QarIZebRelation_var relation;
    {
        // The braces matter: this scope has to end before Activate below, whose errors are the
        // ones to be told.
        const QarErrorScope nameless(QarErrorScope::Forget);
        // The factory takes the input before the output, the other way round from this method.
        relation = Factory().CreateSymetricalRelation("", "", "", input, output, law.factor, law.offset);
    }
    relation->SetUserAccess(QarIZebNaming::AccessFull); // lets the user switch it off
    Place(relation);
    // The factory has left the relation active. Switching it off first makes the next call a new
    // activation, now that the relation has its name and place.
    relation->Desactivate();
    relation->Activate(); // and tells what is wrong
}

void DocumentRelations::AddTable(const QarUnicodeString& file) const { ::AddTable(file, root_); }

void DocumentRelations::AddAction(const QarUnicodeString& name, const QarUnicodeString& arguments,
                                  const QarUnicodeString& body) const
{
    Place(MakeAction(name, arguments, body, root_));
}

void DocumentRelations::AddReaction(const QarIZebParm_var& parameter, const QarUnicodeString& body) const
{
    const QarISpecObject_var reaction = MakeReaction(parameter, body, root_);
    Place(reaction);
    QarIParmRestore_var(reaction)->Restore();
}

void DocumentRelations::Place(const QarISpecObject_var& feature) const
{
    // The order is name, place, check. For a reaction it is the text of its action that is
    // checked, and a feature without text is passed over.
    QarZebNameRelation(feature, root_);
    QarZebPlaceRelation(feature, root_);
    if (const QarIZebRelationExp_var text = WithText(feature)) text->CheckMagnitude();
}

// Editing

// Whether relations of that kind compute a parameter that their text doesn't name.
static bool HasUnnamedOutput(const QarIZebType_var& kind)
{
    // The body "2*Height" of a formula doesn't say that it computes Width, whereas a rule names
    // its outputs in its text.
    return kind == QarZebContext::RelationExpFctType || kind == QarZebContext::RelationSymType;
}

// The parameter that the relation computes; null when that is deleted.
static QarIZebParm_var Output(const QarIZebRelation_var& relation)
{
    const QarListValQarBaseUnknown_var& outputs = *relation->OutParameters();
    // These lists count from 1.
    return outputs.Size() ? QarIZebParm_var(outputs[1]) : NULL_var;
}

// Refuses "Width = 2*Height" as text for the formula of Width: the user has copied the line that shows it.
static void RefuseCopiedOutput(const QarIZebParm_var& output, const QarUnicodeString& body)
{
    const auto [name, type, value] = ReadDeclaration(body);
    // "Width = 2*Height" gives the name Width and the value "2*Height", and is refused if Width is
    // the output. A value that begins with "=" comes from a comparison such as "Width == 3", which
    // is a body in its own right.
    const bool isValue = value && !value->Units().starts_with(u'=');
    // Back quotes are taken off first, so that a name written in them is recognised too.
    if (isValue && QarIsSameName(QarZebValueServices::SuppressBackQuote(name), output->Name()))
        throw Refused("leave out " + InQuotes(name + " ="));
}

void DocumentRelations::Modify(const QarISpecObject_var& feature, const QarUnicodeString& body) const
{
    // Actions and reactions leave here; the rest is for relations that hold their own text.
    if (const QarIJuxAction_var action = ActionOf(feature)) return ModifyAction(action, body, root_);
    const std::string name = feature->GetDisplayName().CastToCharPtr();
    const QarIZebRelationExp_var relation = feature;
    if (!relation) throw Refused(name + " has no text; delete it and make it anew");
    // May be null, which matters only for the kinds that don't name their output; a rule without
    // outputs can still be modified.
    const QarIZebParm_var output = Output(relation);
    if (HasUnnamedOutput(relation->Type())) {
        if (!output) throw Refused(name + " has no parameter to compute");
        RefuseCopiedOutput(output, body);
    }
    const QarosRelation_var scripted = relation;
    // The new text is read completely before Take is called, so an error in it leaves the relation
    // with its old one.
    QarCast<QarosRelationExt>(scripted)->Take(ReadRelation(relation, body));
}

QarZebRelationFactory& DocumentRelations::Factory() const
{
    return *QarZebRelationFactory::Of(root_->GetFeatContainer());
}

// Texts

QarUnicodeString DocumentRelations::Show(const QarISpecObject_var& feature) const
{
    const QarIZebRelation_var relation = feature;
    // What isn't a relation in this sense also goes to ShowAction, not only actions.
    if (!relation || QarIJuxAction_var(relation)) return ShowAction(feature, root_);
    // The output and the names in the body are both written as seen from the relation's own root,
    // so that they match within the line.
    const QarIParmPublisher_var root = relation->Root();
    QarUnicodeString line = BeforeProgram(feature->GetDisplayName()) + StateOf(feature) + ": ";
    if (HasUnnamedOutput(relation->Type())) line += QarZebExprServices::NameForReader(Output(relation), root) + " = ";
    if (const QarIDesignTable_var table = relation) return line + FileOf(table);
    const QarIZebRelationExp_var text = relation;
    // A relation that holds no expression describes itself.
    return line + (text ? text->Body(QarZeb::True, root) : relation->Show());
}
